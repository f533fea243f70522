/*
 * Builds the information box from its layout and shows lines and tabs in it. The layout tree is
 * flattened to one level, then the buttons are wired, a fixed set of rows is made to fit the text
 * area, and the stored place is restored. ShowRows fills those rows from the information channel,
 * counted back from the newest line by scrolled_. Scroll only moves that offset and sets
 * rowsChanged_; ShowRows brings it back into range. The other two channels open in the notice
 * popup, which calls ShowTabs when it closes.
 */
#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "core/client_instance.h"
#include "ui/hud_place.h"
#include "ui/information/information_box.h"
#include "ui/information/information_popups.h"
#include "ui/layout/layout_view.h"
#include "ui/touch_ui.h"
#include "ui/widgets/drag_relay.h"

namespace ZoMobile {

namespace {

constexpr const char* Layout = "UI/ZO/re_information_box";

struct Tab {
    InfoChannel channel;
    const char* button;
};
// Flatten knows the tab buttons by these names, and ShowTabs walks the same list to light them.
constexpr Tab tabs[] = {{InfoChannel::Notice, "btn_notice"},
                        {InfoChannel::Merchant, "btn_Merchant"},
                        {InfoChannel::Information, "btn_information"}};

// Images with these names are gathered in ground_ and destroyed when the box first docks beside
// the chat.
bool IsGround(std::string_view id) {
    return SameIgnoringCase(id, "img_background") || SameIgnoringCase(id, "img_background2");
}

/// Everything lies side by side on the panel, however deep it stands in the layout.
void Flatten(ZoUif::Node node, std::vector<ZoUif::Node>& flat) {
    // A button goes onto the panel whole, with its pictures and captions still below it.
    if (node.type == ZoUif::NodeType::Button) {
        // The buttons for older lines have names, that for newer ones has none.
        if (node.id.empty()) node.id = "btn_scroll_Down";
        // A chosen tab shows picture 2 where it has one.
        auto picture = [](std::uint32_t state) {
            return [state](const ZoUif::Node& child) {
                return child.type == ZoUif::NodeType::Image && child.reserved == state;
            };
        };
        const bool tab = std::ranges::any_of(
            tabs, [&](const Tab& known) { return SameIgnoringCase(node.id, known.button); });
        // Picture 1 has to go before picture 2 takes its number, or two would bear it. The search
        // below needs no check, since a picture 2 was just found and the erasure leaves it alone.
        if (tab && std::ranges::any_of(node.children, picture(2))) {
            std::erase_if(node.children, picture(1));
            std::ranges::find_if(node.children, picture(2))->reserved = 1;
        }
        return flat.push_back(std::move(node));
    }
    // Taken out before the node is moved, so that the children do not hang below it and lie on the
    // panel as well.
    const auto children = std::exchange(node.children, {});
    // It may be a frame of several pictures.
    const std::string ground = IsGround(node.id) ? node.id : "";
    const bool corner = SameIgnoringCase(node.id, "img_sizechange"),
               rows = SameIgnoringCase(node.id, "text_message");
    // The rows made in AddRows stand here, and the layout's own text would show among them.
    if (rows) node.text.clear();
    // Other containers are dropped themselves; only their children go on. Those of the size corner
    // are left out.
    if (corner || rows || node.type == ZoUif::NodeType::Image) flat.push_back(std::move(node));
    if (!corner)
        for (ZoUif::Node child : children) {
            // Unnamed pieces of a ground frame inherit its name, so that Build finds them as
            // ground too.
            if (child.id.empty() && child.type == ZoUif::NodeType::Image) child.id = ground;
            Flatten(std::move(child), flat);
        }
}

}  // namespace

// Without a canvas nothing is built. An exception on the way is logged and clears view_, and
// ShowTabs then does nothing.
void ZoInformationBox::Build() {
    auto* canvas = Owner().GetAbove<Canvas>(Among::All);
    if (!canvas) return;
    canvas = &canvas->Root();
    try {
        ZoUif::Node layout = ZoUif::Open(Layout);
        // The old children are moved out first, because Flatten appends to the very list that
        // would otherwise be walked.
        for (const ZoUif::Node& node : std::exchange(layout.children, {})) Flatten(node, layout.children);

        const float height = static_cast<float>(std::max(layout.rect.height, 2));
        // The box takes about three tenths of the canvas height, within limits. For a layout 200
        // high, a canvas of 720 gives 1.08, while one of 1080 would give 1.62 and is held at 1.4.
        // The least height of 2 above keeps the division from zero.
        const float scale = Clamp(canvas->Size().y * 0.3f / height, 0.7f, 1.4f) * ZoTouchUi::ScaleBoost();
        const float narrow = ZoTouchUi::Active() ? 0.75f : 1;
        view_ = std::make_unique<LayoutView>(
            layout, *canvas,
            LayoutStyle{.scale = {narrow * scale, scale},
                        .cut = SpriteCut::Inset,
                        .mayLackPictures = true,
                        .bare = LayoutStyle::Bare{.button = {0.2f, 0.13f, 0.1f, 0.8f}, .image = Color(0)}});
        // Has to exist before ShowTabs runs, which asks it for the open channel.
        notices_ = std::make_unique<NoticePopup>(*this, [this] { ShowTabs(); });
        message_ = std::make_unique<MessagePopup>(scale);

        SceneObject& root = view_->Root().Owner();
        root.SetName("ZoInformationBox");
        // Its own canvas, so that new lines redraw no more than the box.
        RaiseAbove(root, 0);
        StandOnHud(view_->Root(), HudPlace::Information);
        root.Add<Clip>();
        // Unseen, but it takes touches, so the box can be dragged by its empty parts. Dock later
        // gives it the colour of the chat.
        surface_ = &root.Add<Image>();
        surface_->SetColor(Color(0));
        surface_->SetTakesTouches(true);
        root.Add<DragRelay>().Dragged = [this](Vec2 moved) { Move(moved); };

        BuildButtons(scale);
        if (SceneObject* area = view_->Element("text_message")) AddRows(*area, scale);
        for (Image* image : root.AllBelow<Image>(Among::All))
            if (IsGround(image->Owner().Name())) ground_.emplace_back(&image->Owner());
        // Comes after the parts are made, since a stored collapsed state hides them at once.
        Restore();
        ShowTabs();
    } catch (const std::exception& error) {
        Log::Error("ZOMOBILE_INFOBOX_UIF: {}", error.what());
        view_ = nullptr;
    }
}

void ZoInformationBox::BuildButtons(float scale) {
    for (Button* button : view_->Root().Owner().AllBelow<Button>(Among::All)) {
        const auto texts = button->Owner().AllBelow<Label>(Among::All);
        if (texts.empty()) continue;
        texts[0]->Rectangle().SetPlace(Place::Fill());
        // At least 9, however small the box.
        texts[0]->SetStyle({.size = std::max(9.0f, RoundEven(scale * 10)), .fits = true});
        // Others are its shadow, and would read double.
        for (std::size_t i = 1; i < texts.size(); ++i) texts[i]->Owner().Destroy();
    }
    // Positive steps go to older lines, negative ones to newer.
    view_->Click("btn_scroll_Up", [this] { Scroll(3); });
    view_->Click("btn_scroll_Down", [this] { Scroll(-3); });
    view_->Click("btn_notice", [this] { ToggleNotices(InfoChannel::Notice); });
    view_->Click("btn_Merchant", [this] { ToggleNotices(InfoChannel::Merchant); });
    // This channel has no popup: its tab closes the notices and goes back to the newest line.
    view_->Click("btn_information", [this] {
        notices_->Close();
        Scroll(-scrolled_);
    });
    view_->Click("btn_msgwnd_lock", [this] { Collapse(!collapsed_); });
    if (SceneObject* corner = view_->Element("img_sizechange")) {
        Image& handle = corner->GetOrAdd<Image>();
        // Without a picture a plain coloured patch marks the corner.
        if (!handle.GetSprite()) handle.SetColor({0.8f, 0.7f, 0.4f, 0.8f});
        // The touch area is 40 by 40 whatever the size of the picture.
        Image& touch = AddImage(*corner, "Touch", Place::At(Corner::Center, {0, 0}, {40, 40}),
                                {.color = Color(0), .touch = true});
        touch.Owner().Add<DragRelay>().Dragged = [this](Vec2 moved) { Resize(moved); };
    }
}

void ZoInformationBox::AddRows(SceneObject& area, float scale) {
    const float size = std::max(10.0f, RoundEven(scale * 11 * ZoTouchUi::FontBoost()));
    const float height = std::max(17.0f, scale * 20 * ZoTouchUi::FontBoost());
    const float icon = std::min(scale * 20, height);
    // With rows 20 high an area of 130 holds 6. There are at least 3, and the clip cuts off what
    // does not fit.
    const int count = std::max(3, static_cast<int>(UiRect::Of(area)->Height() / height));
    area.GetOrAdd<Clip>();
    for (int i = 0; i < count; ++i) {
        UiRect& row = AddElement(area, "InfoLine_" + std::to_string(i),
                                 Place::Row(height * static_cast<float>(i), height));
        Image& picture =
            AddImage(row, "Icon", Place::At(Corner::Left, {0, 0}, Vec2(icon)), {.keepAspect = true});
        Label& text = AddLabel(row, "Text", Place::Fill(), "",
                               {.size = size, .align = Corner::Left, .wrap = false, .tags = true});
        text.Owner().Add<Outline>().Set({0, 0, 0, 0.8f}, {1, -1});
        // Hidden until ShowRows has a line for it.
        row.Owner().SetActive(false);
        rows_.push_back({&row.Owner(), &picture, &text});
    }
}

void ZoInformationBox::ShowRows() {
    const auto& lines = Lines(InfoChannel::Information);
    const int count = static_cast<int>(lines.size()), rows = static_cast<int>(rows_.size());
    // Limited here because Scroll adds without looking, and because the number of lines may have
    // changed since.
    scrolled_ = Clamp(scrolled_, 0, std::max(0, count - rows));
    for (int i = 0; i < rows; ++i) {
        const Row& row = rows_[static_cast<std::size_t>(i)];
        const int number = count - scrolled_ - rows + i;
        row.object->SetActive(number >= 0);
        if (number < 0) continue;
        const Line& line = lines[static_cast<std::size_t>(number)];
        row.icon->SetSprite(line.icon);
        row.icon->SetEnabled(bool(line.icon));
        // The text begins one row height further in beside an icon, which is never wider than
        // that.
        row.text->Rectangle().SetPlace(
            Place::Fill(line.icon ? row.object->Get<UiRect>()->Height() : 0, 0, 0, 0));
        row.text->SetColor(Rgb(line.color));
        row.text->SetText(line.text);
    }
}

void ZoInformationBox::Scroll(int lines) {
    scrolled_ += lines;
    rowsChanged_ = true;
}

void ZoInformationBox::ToggleNotices(InfoChannel channel) {
    // A second press on the open tab closes it. Close calls ShowTabs itself through its callback.
    if (notices_->Channel() == channel) return notices_->Close();
    // The channel stays unread if the popup could not be shown.
    if (notices_->Open(channel)) unread_[static_cast<int>(channel)] = false;
    ShowTabs();
}

void ZoInformationBox::ShowTabs() {
    if (!view_) return;
    const InfoChannel chosen = notices_->Channel().value_or(InfoChannel::Information);
    for (const Tab& tab : tabs) {
        auto* button = view_->Get<Button>(tab.button);
        if (!button) continue;
        // An unread channel lights its tab only while blink_ is set, so it flashes as that
        // changes.
        const bool blinks = blink_ && unread_[static_cast<int>(tab.channel)];
        view_->Check(tab.button, tab.channel == chosen || blinks);
        if (auto* caption = button->Owner().GetBelow<Label>(Among::All))
            caption->SetAlpha(tab.channel == chosen ? 1 : 0.5f);
    }
}

}  // namespace ZoMobile
