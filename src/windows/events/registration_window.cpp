#include "windows/events/registration_window.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "content/content_resources.h"
#include "engine/draw/renderers/sprite.h"
#include "session/events/border.h"
#include "session/session.h"
#include "ui/hud_place.h"
#include "ui/taskbar.h"
#include "ui/widgets/destroy_children.h"
#include "ui/widgets/drag_handle.h"
#include "ui/widgets/item_icons.h"

namespace ZoMobile {

namespace {

constexpr float W = 494, TopH = 196, BarH = 56, StripH = 128, ExtraH = 40, FootH = 107;
constexpr Color Caption = Rgb(0xF4A870), DullCaption = Rgb(0x967864);

Image& Outlined(Image& image, Color edge) {
    image.Owner().Add<Outline>().Set(edge, {1.5f, -1.5f});
    return image;
}

Button& AddHit(Parent parent, std::string name, const Place& place, std::function<void()> click) {
    constexpr Color Clear{1, 1, 1, 0};
    Button& button = AddButton(parent, std::move(name), place, {}, std::move(click));
    button.SetLook(ControlColors{Clear, Clear, {1, 1, 1, 0.3f}, Clear, Clear, 0});
    return button;
}

std::string Share(const BorderDefenceState& state, int count) {
    const int total = state.DorvakCount + state.AurenthCount;
    if (!state.HasCounts) return "—";
    return std::to_string(total == 0 ? 0 : RoundToInt(float(count) * 100 / float(total))) + "%";
}

}  // namespace

ZoBorderDefenceWindow::ZoBorderDefenceWindow() : frame_(FreePanel("", "ZOMOBILE_BORDER")) {}

const BorderDefenceState& ZoBorderDefenceWindow::State() const {
    return IsTolvenn() ? Session()->Border().Tolvenn() : Session()->Border().BorderDefence();
}

void ZoBorderDefenceWindow::Bind(TarrowOnlineSession& session) {
    Listen(IsTolvenn() ? session.Border().OnTolvennChanged : session.Border().OnBorderDefenceChanged,
           [this] { Refresh(); });
    Listen(session.Schedule().OnEventRewards, [this](const EventRewardInfo& table) {
        if (table.LocalId != RewardId()) return;
        rewards_ = table;
        stale_ = true;
        Refresh();
    });
    Refresh();
}

void ZoBorderDefenceWindow::AskForRewards() {
    if (rewards_ || Clock::UnscaledTime() < nextRewardRequest_) return;
    nextRewardRequest_ = Clock::UnscaledTime() + 5;
    Session()->Schedule().RequestEventRewards(RewardId());
}

void ZoBorderDefenceWindow::Refresh() {
    const BorderDefenceState& state = State();
    if (!state.RegistrationOpen || state.InArena) return frame_.Hide();
    AskForRewards();
    if (!state.Message.empty() && state.Message != lastMessage_)
        ZoTaskbar::Notify(lastMessage_ = state.Message);
    LayoutView* view = frame_.View();
    if (!view) return;
    if (std::exchange(stale_, false)) Build(view->Root());
    SetShown(view, true);
    dorvakShare_->SetText(Share(state, state.DorvakCount));
    aurenthShare_->SetText(Share(state, state.AurenthCount));
    caption_->SetText(state.Joined ? "Cancel" : "Join");
    joinSpot_.Show(join_->Owner(), state.Joined);
    caption_->SetColor(state.PendingRequest != 0 || SecondsLeft(state.RegistrationUntil) < 1 ? DullCaption
                                                                                             : Caption);
}

void ZoBorderDefenceWindow::OnFrame() {
    if (!frame_.Visible() || !Session()) return;
    if (const int left = SecondsLeft(State().RegistrationUntil); std::exchange(shownSeconds_, left) != left)
        timer_->SetText(MinutesAndSeconds(left));
    AskForRewards();
}

std::vector<ZoBorderDefenceWindow::RewardRow> ZoBorderDefenceWindow::RowsFor(bool winner) const {
    using Info = EventRewardInfo;
    constexpr std::pair<Info::Total, const char*> Totals[] = {
        {Info::NationalPoints, "NP"}, {Info::Experience, "Exp"}, {Info::Gold, "Gildra"}, {Info::Cash, "TC"}};
    if (!rewards_) return {{0, "Ödül bilgisi bekleniyor"}};
    std::vector<RewardRow> rows;
    for (const Info::Entry& entry : rewards_->Items)
        if (entry.Winner == winner)
            rows.push_back({entry.ItemId, ZoItemTooltipCatalog::DisplayName(entry.ItemId), entry.Count});
    for (const auto& [total, name] : Totals)
        if (const std::uint32_t amount = (winner ? rewards_->WinnerTotals : rewards_->LoserTotals)[total])
            rows.push_back({0, name, amount});
    if (rows.empty()) rows.push_back({0, "Ödül yok"});
    return rows;
}

// ---- The panel

Place ZoBorderDefenceWindow::At(float x, float y, float width, float height) const {
    return Place::TopLeft(Vec2(x, y) * scale_, Vec2(width, height) * scale_);
}

Image& ZoBorderDefenceWindow::Piece(UiRect& panel, const std::string& art, float y, float height) const {
    const auto texture = ZoContentResources::Load<Texture>("UI/ZO/border/" + art);
    return AddImage(panel, art, At(0, y, W, height),
                    {.sprite = texture ? Sprite::Whole(texture) : nullptr,
                     .color = Color(texture ? 1.0f : 0.0f),
                     .touch = true});
}

Label& ZoBorderDefenceWindow::Write(Parent parent, std::string text, const Place& place, float size,
                                    Color color, bool fits) const {
    return AddShadowed(parent, "E", place, std::move(text),
                       {.size = std::max(9.0f, RoundEven(scale_ * size)),
                        .color = color,
                        .wrap = fits,
                        .smallestSize = fits ? std::max(7, RoundToInt(scale_ * 10)) : 0});
}

void ZoBorderDefenceWindow::Build(UiRect& panel) {
    const bool first = !timer_;
    const Vec2 position = first ? Vec2(0, -60) : panel.Position();
    DestroyChildren(panel.Owner());
    panel.Owner().SetName(IsTolvenn() ? "ZoTolvennWindow" : "ZoBorderDefenceWindow");
    scale_ = Clamp(RoomAround(panel).y * 0.86f / 751, 0.35f, 0.9f);

    Image& top = Piece(panel, "bd_top", 0, TopH);
    timer_ = &Write(top, "", At(187, 22, 108, 36), 26, Color(1));
    shownSeconds_ = -1;
    Write(top, IsTolvenn() ? "Tolvenn Mountain" : "Border Defence War", At(70, 84, 354, 38), 28,
          Rgb(0xECE8DC));
    dorvakShare_ = &Write(top, "", At(159, 124, 78, 38), 25, Rgb(0xF2AAB0));
    aurenthShare_ = &Write(top, "", At(303, 124, 96, 38), 25, Rgb(0xB8C4FF));
    AddHit(top, "BorderExpand", At(356, 14, 46, 50), [this] {
        expanded_ = !expanded_;
        stale_ = true;
        Refresh();
    });

    float y = TopH;
    if (expanded_) {
        y = Section(panel, "Winner", Rgb(0x2CE82C), RowsFor(true), y);
        y = Section(panel, "Loser", Rgb(0xEC5474), RowsFor(false), y);
    }
    Image& foot = Piece(panel, "bd_foot", y, FootH);
    caption_ = &Write(foot, "", At(117, 15, 270, 65), 30, Caption);
    join_ = &AddHit(foot, "BorderJoin", At(117, 15, 270, 65), [this] {
        BorderFamily& border = Session()->Border();
        IsTolvenn() ? border.RequestTolvennRegistration(!State().Joined)
                    : border.RequestBorderRegistration(!State().Joined);
    });

    panel.SetPlace(Place::At(Corner::Top, position, Vec2(W, y + FootH) * scale_));
    MakeMovable(panel, top, "ZoBorder");
    if (first)
        StandOnHud(panel, HudPlace::Registration, "ZoBorder.X");
    else
        panel.SetPosition(position);
    panel.Owner().SetSiblingIndex(-1);
}

float ZoBorderDefenceWindow::Section(UiRect& panel, const char* title, Color color,
                                     const std::vector<RewardRow>& rows, float y) const {
    constexpr int MostItems = 3;
    auto strip = [&](float top, float height, Color fill) -> Image& {
        return Outlined(AddImage(panel, "E", At(10, top, W - 20, height), {.color = fill, .touch = true}),
                        {color.r, color.g, color.b, 0.55f});
    };
    Write(Piece(panel, "bd_bar", y, BarH), title, Place::Fill(), 32, color);
    Image& items = strip(y + BarH, StripH, {0.07f, 0.065f, 0.05f, 0.96f});
    int drawn = 0;
    std::vector<std::string> totals;
    std::string message;
    for (const RewardRow& row : rows) {
        const std::string count = Grouped(row.count, NumberStyle::Turkish);
        if (row.item == 0 && row.count != 0) totals.push_back(row.name + " " + count);
        if (row.item == 0 && row.count == 0 && message.empty()) message = row.name;
        if (row.item == 0 || drawn == MostItems) continue;
        const float x = 156 * float(drawn++);
        Image& box =
            Outlined(AddImage(items, "E", At(54 + x, 8, 70, 70), {.color = {0, 0, 0, 0.85f}}), Rgb(0xC4A048));
        if (Ref<Sprite> icon = ZoItemIcons::Get(row.item))
            AddImage(box, "E", At(3, 3, 64, 64), {.sprite = icon});
        if (row.count > 1) Write(box, count, At(0, 46, 66, 22), 17, Color(1)).SetAlign(Corner::BottomRight);
        Write(items, row.name, At(14 + x, 82, 150, 42), 15, Rgb(0xE8E6DE), true);
    }
    if (drawn == 0) Write(items, message, At(0, 0, W, StripH), 20, Rgb(0xC8C4BA));
    y += BarH + StripH;
    if (totals.empty()) return y;
    Write(strip(y, ExtraH, {0.05f, 0.045f, 0.035f, 0.96f}), Join(totals, "   •   "), At(8, 0, 478, ExtraH),
          18, Rgb(0xFFE696), true);
    return y + ExtraH;
}

}  // namespace ZoMobile
