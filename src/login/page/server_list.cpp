#include <algorithm>
#include <array>

#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "engine/canvas/elements.h"
#include "login/page/login_screen.h"
#include "login/page/server_page.h"
#include "ui/touch_ui.h"

namespace ZoMobile {

static constexpr int MostServers = 20;
static constexpr float RowHeight = 16;  ///< of rows that the layout does not have
static constexpr Vec2 PageSize{1024, 768};

void FinishServerRow(const ZoUif::Node& node, SceneObject& element) {
    if (!StartsIgnoringCase(node.id, "Btn_list_")) return;
    auto* button = element.Get<Button>();
    if (!button) return;
    button->SetLook(ControlColors{.highlighted = {1, 0.92f, 0.65f, 1}});
    for (const ZoUif::Node& child : node.children) {
        if (child.type != ZoUif::NodeType::Image || child.reserved != 0) continue;
        UiRect& rect = *UiRect::Of(element);
        rect.SetPosition(rect.Position() + Vec2(child.rect.x - node.rect.x, node.rect.y - child.rect.y));
        rect.SetSize({child.rect.width, child.rect.height});
    }
}

namespace {

class ServerList final : public ServerPage {
public:
    ServerList(ZoLoginScreen& login, const LayoutPart& group, bool hasRows)
        : ServerPage(login), group_(group.Object()) {
        for (const char* id : {"Btn_Connect", "btn_connect", "Btn_OK"})
            if (auto* button = connect_ ? nullptr : group.Get<Button>(id)) connect_ = button;
        if (connect_) {
            connect_->SetClick([this] {
                Log::Info("ZOMOBILE_ZOLOGIN: Connect/Oyna clicked server={} count={} btn=True", chosen_,
                          servers_.size());
                Connect();
            });
            Log::Info("ZOMOBILE_ZOLOGIN: Connect button bound: {}", connect_->Owner().Name());
        } else {
            Log::Warn("ZOMOBILE_ZOLOGIN: Connect/Oyna butonu bulunamadi");
        }
        if (hasRows)
            BindRows(group);
        else
            BuildRows(group);
    }

    void Show(bool shown) override { group_->SetActive(shown); }
    bool Shown() const override { return group_->Active(); }
    std::string Fail(const std::string& error) override { return error; }

private:
    struct Row {
        Ref<SceneObject> row;
        Ref<Label> name;
        std::vector<Ref<SceneObject>> parts;  ///< seen with the row
        Ref<SceneObject> frame;               ///< around the chosen one
    };

    void BindRows(const LayoutPart& group) {
        for (int n = 1; n <= MostServers; ++n) {
            std::string number = std::to_string(n);
            Row row{.row = group.Element("Btn_list_" + number), .name = group.Get<Label>("server_" + number)};
            for (const char* arrow : {"server_img_left_", "server_img_right_"})
                row.parts.emplace_back(group.Element(arrow + number));
            if (row.name) {
                textColor_ = row.name->GetColor();
                row.parts.emplace_back(&row.name->Owner());
            }
            group.Click("Btn_list_" + number, [this, n] { Tap(n - 1); });
            rows_.push_back(std::move(row));
        }
        Enlarge();
    }

    void BuildRows(const LayoutPart& group) {
        SceneObject* area = group.Element("List_Server");
        int count =
            area ? Clamp(static_cast<int>(UiRect::Of(*area)->Height() / RowHeight), 1, MostServers) : 0;
        for (int i = 0; i < count; ++i) {
            Image& row = AddImage(*area, "ServerRow_" + std::to_string(i + 1),
                                  Place::Row(static_cast<float>(i) * RowHeight, RowHeight),
                                  {.color = {0, 0, 0, 0.01f}, .touch = true});
            Button& button = row.Owner().Add<Button>();
            button.SetLook(PlainLook{});
            button.SetClick([this, i] { Tap(i); });
            Label& name =
                AddLabel(row, "Label", Place::Fill(), "", {.size = 13, .align = Corner::Left, .wrap = false});
            rows_.push_back({.row = &row.Owner(), .name = &name, .parts = {}, .frame = AddFrame(row)});
        }
        // In the corner of the screen, however wide that is.
        group_->SetParent(&login_.InCanvas().Owner(), Keep::Local);
        UiRect& rect = *UiRect::Of(*group_);
        rect.SetPlace(Place::At(Corner::TopLeft, {0, 0}, rect.Size()));
        rect.SetScale(ZoTouchUi::Active() ? 1.3f : 1);
    }

    static SceneObject* AddFrame(Image& row) {
        UiRect& frame = AddElement(row, "Sel", Place::Fill());
        for (const Place& edge :
             {Place::Between({0, 1}, {1, 1}, {0, -1}), Place::Between({0, 0}, {1, 0}, {0, 0}, {0, 1}),
              Place::Between({0, 0}, {0, 1}, {0, 0}, {1, 0}), Place::Between({1, 0}, {1, 1}, {-1, 0})})
            AddImage(frame, "Line", edge, {.color = Rgb(0x00FF00)});
        return &frame.Owner();
    }

    /// To a size that can be read and hit, inside the page.
    void Enlarge() {
        UiRect& rect = *UiRect::Of(*group_);
        Rect box = rect.AreaWithAllBelow();
        if (box.width <= 0 || box.height <= 0) return;
        float scale = std::min(ZoTouchUi::Active() ? 1.3f : 1.15f,
                               0.96f * std::min(PageSize.x / box.width, PageSize.y / box.height));
        Vec2 half = box.Size() * scale / 2.0f, middle = box.Center() + rect.Position();
        middle.x = Clamp(middle.x, half.x, std::max(half.x, PageSize.x - half.x));
        middle.y = Clamp(middle.y, half.y - PageSize.y, std::min(-half.y, 0.0f));
        rect.SetScale(scale);
        rect.SetPosition(middle - box.Center() * scale);
    }

    void OnList() override {
        login_.PlaceStatus(login_.Page(), Place::At(Corner::TopLeft, {348, -708}, {650, 28}), Corner::Center,
                           15);
        login_.Say("Sunucu seçin");
        // Without rows the first one can still be entered.
        servers_.resize(std::min(servers_.size(), std::max<std::size_t>(rows_.size(), 1)));
        chosen_ = servers_.empty() ? -1 : 0;
    }

    void Redraw() override {
        if (connect_) connect_->SetUsable(!busy_);
        for (std::size_t i = 0; i < rows_.size(); ++i) {
            const Row& row = rows_[i];
            bool used = i < servers_.size(), chosen = static_cast<int>(i) == chosen_;
            if (row.row) row.row->SetActive(used);
            for (const auto& part : row.parts)
                if (part) part->SetActive(used);
            if (row.frame) row.frame->SetActive(chosen);
            if (!row.name) continue;
            row.name->SetText(used ? servers_[i].Name : "");
            row.name->SetColor(chosen ? Rgb(0x00FF00) : textColor_);
        }
    }

    Ref<SceneObject> group_;
    Ref<Button> connect_;
    std::vector<Row> rows_;
    Color textColor_{1};
};

}  // namespace

std::unique_ptr<ServerPage> MakeServerList(ZoLoginScreen& login, const LayoutPart& page) {
    for (const char* id : {ServerRowsGroup, ServerAreaGroup})
        if (LayoutPart group = page.Part(id); group.Object())
            return std::make_unique<ServerList>(login, group, id == ServerRowsGroup);
    return nullptr;
}

}  // namespace ZoMobile
