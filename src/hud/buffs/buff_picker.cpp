/*
 * Shows a panel of buttons, one for each buff that can be extended, and reports the chosen skill
 * through Picked. Open sets the place and the time limit but draws no buttons; the Refresh that
 * follows does, and must be called repeatedly to renew the times and to close the panel when its
 * time is over. The buttons are rebuilt only when the list of skills changes.
 */
#include "hud/buffs/buff_picker.h"

#include "catalogs/combat_skill_rules.h"
#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

static Label& AddWords(Parent parent, const char* name, const Place& place, const char* text, float size) {
    return Outlined(AddLabel(parent, name, place, text, {.size = size, .bold = true, .wrap = false}));
}

void BuffPicker::Open(Canvas& canvas, const UiRect* anchor) {
    constexpr float PickSeconds = 15;
    // The panel is made once and then only hidden and shown, so later calls skip this.
    if (!panel_) {
        Image& panel = AddImage(canvas, "ZoDurationPick", {.pivot = Corner::Bottom},
                                {.color = {0.05f, 0.06f, 0.09f, 0.92f}, .touch = true});
        RaiseAbove(Outlined(panel, {1, 0.82f, 0.25f, 0.9f}), 3);
        panel_ = &panel.Rectangle();
    }
    const UiRect& screen = canvas.Rectangle();
    // Counted from the middle of the screen: at a height of 600, 170 - 300 puts the panel's lower
    // edge 130 below it. An anchor replaces this with a point 6 units above its top edge.
    anchor_ = {0, 170 - screen.Height() / 2};
    if (anchor) {
        const Rect area = screen.AreaOf(*anchor);
        anchor_ = Vec2(area.Center().x, area.Max().y + 6) - screen.Area().Center();
    }
    until_ = Clock::Time() + PickSeconds;
    drawn_.reset();
    ShowInFront(panel_->Owner());
}

// Only hides the panel, so the button whose tap closes it is not destroyed during its own
// callback.
void BuffPicker::Close() {
    drawn_.reset();
    if (panel_) panel_->Owner().SetActive(false);
}

void BuffPicker::Destroy() { DestroyElements(panel_); }

void BuffPicker::Refresh(const std::vector<const Buff*>& candidates) {
    if (Clock::Time() >= until_) return Close();
    std::vector<std::uint32_t> skills;
    for (const Buff* buff : candidates) skills.push_back(buff->skillId);
    // Stores the new list and compares it with the old one. After Open or Close the old one is
    // unset, which differs even from an empty list, so the text for no candidates is drawn too.
    if (std::exchange(drawn_, skills) != skills) Rebuild(candidates);
    // The index fits both lists, because Rebuild makes one label per candidate in the same order
    // and a changed order also forces a rebuild.
    for (std::size_t i = 0; i < candidates.size(); ++i)
        times_[i]->SetText(ZoCombatSkillRules::SecondsLabel(candidates[i]->SecondsLeft()));
}

void BuffPicker::Rebuild(const std::vector<const Buff*>& candidates) {
    constexpr int Cell = 50, MostColumns = 12;
    while (!panel_->Owner().Children().empty()) panel_->Owner().Children().back()->Destroy();
    times_.clear();
    const Vec2 screen = UiRect::Of(*panel_->Owner().Parent())->Size();
    const int count = static_cast<int>(candidates.size());
    // The 66 units leave room for the close button and the margins. A screen 400 wide gives 334 /
    // 50 = 6 columns, fewer if there are fewer buffs; the lower bound of 1 also avoids a division
    // by zero below.
    const int columns = std::max(std::min({int(screen.x - 66) / Cell, MostColumns, count}), 1);
    const int rows = std::max((count + columns - 1) / columns, 1);
    for (int i = 0; i < count; ++i) {
        const Buff& buff = *candidates[std::size_t(i)];
        const Ref<Sprite>& icon = buff.icon->GetSprite();
        Button& button =
            AddButton(*panel_, "Pick_" + std::to_string(buff.skillId),
                      Place::TopLeft(Vec2(i % columns, i / columns) * float(Cell) + 4.0f, Vec2(46)),
                      {.sprite = icon, .color = icon ? Color(1) : Color(0.25f, 0.27f, 0.34f, 1)},
                      [this, skill = buff.skillId] { Picked(skill); });
        times_.emplace_back(&AddWords(button, "Time", Place::TopLeft(0, 30, 46, 16), "", 12));
    }
    if (count == 0)
        AddWords(*panel_, "None", Place::TopLeft(6, 4, 214, 46), "Uzatılacak buff yok, skill bas", 14);
    // Without candidates the button stands behind the text, which ends at 6 + 214 = 220.
    const float closeAt = count == 0 ? 224 : float(columns * Cell + 4);
    Button& close = AddButton(*panel_, "Close", Place::TopLeft(closeAt, 4, 46, 46),
                              {.color = {0.45f, 0.1f, 0.1f, 0.95f}}, [this] { Close(); });
    AddWords(close, "Text", Place::Fill(), "X", 22);

    const Vec2 size(closeAt + Cell, rows * Cell + 4), half = screen / 2.0f;
    // The lower bound wins if the panel is larger than the screen and the bounds cross, a case in
    // which std::clamp is undefined.
    auto within = [](float value, float low, float high) { return std::max(std::min(value, high), low); };
    panel_->SetSize(size);
    // The pivot is the middle of the lower edge, so x keeps half the width free on both sides and
    // y the full height above, each with a margin of 4.
    panel_->SetPosition({within(anchor_.x, size.x / 2 + 4 - half.x, half.x - size.x / 2 - 4),
                         within(anchor_.y, 4 - half.y, half.y - size.y - 4)});
}

}  // namespace ZoMobile
