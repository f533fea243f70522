/*
 * Builds and places what the buff bar shows: the panel, its cards, the ornament and the tip.
 * OnCreated makes the panel that the other methods draw on. LayOut runs after the list has changed
 * and sets size and places, while ShowTime and RefreshTip only renew what changes with the clock.
 * Taps on a card lead back to cancelling and extending, and drags move the whole panel, whose
 * place is kept in the settings.
 */
#include <fmt/core.h>

#include "base/log.h"
#include "base/settings.h"
#include "catalogs/combat_skill_rules.h"
#include "catalogs/items/consumable_catalog.h"
#include "hud/buffs/buff_bar.h"
#include "hud/buffs/buff_card.h"
#include "ui/hud_place.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/plain_parts.h"
#include "ui/widgets/skill_icons.h"

namespace ZoMobile {

namespace {

constexpr int CardWidth = 48, CardHeight = 64, TubeGap = 21, MaxVisible = 18;
constexpr const char *PositionXPref = "ZoActiveBuffBarLeftX", *PositionYPref = "ZoActiveBuffBarLeftY";

}  // namespace

// Both early returns leave panel_ and canvas_ empty, which Bind and BeginExtend take as the sign
// to do nothing.
void ZoActiveBuffBar::OnCreated() {
    if (!ZoContentResources::Load<DataAsset>("UI/ZO/re_hpbar"))
        return Log::Warn("ZOMOBILE_BUFF_BAR: re_hpbar UIF bulunamadi");
    auto* canvas = Owner().GetAbove<Canvas>(Among::All);
    if (!canvas) return;
    canvas_ = &canvas->Root();
    // Places count from the top left corner with y upwards, so -225 lies 225 units below the top.
    const Vec2 position(Settings::GetFloat(PositionXPref, 8), Settings::GetFloat(PositionYPref, -225));
    panel_ = &AddElement(*canvas_, "ZoActiveBuffBar", Place::At(Corner::TopLeft, position, {384, 192}));
    RaiseAbove(*panel_, 1);
    StandOnHud(*panel_, HudPlace::Buffs, PositionXPref);
    panel_->Owner().SetActive(false);
    picker_.Picked = [this](std::uint32_t skill) { Extend(skill); };
}

// Cards, ornament and tip are children of the panel, but the picker hangs on the canvas and has to
// be destroyed by itself.
void ZoActiveBuffBar::OnDestroyed() {
    DestroyElements(panel_);
    picker_.Destroy();
}

void ZoActiveBuffBar::AddCard(Buff& buff) {
    auto& input = AddBuffCard(*panel_, buff);
    // Captures the id and not the buff, whose address changes when active_ grows. With the picker
    // open, any tap chooses the buff. Otherwise the first tap of a double tap has already toggled
    // the tip when the second one cancels.
    input.Click = [this, skill = buff.skillId](int taps) {
        picker_.IsOpen() ? Extend(skill) : taps == 2 ? Cancel(skill) : ToggleTip(skill);
    };
    // Drags come in screen pixels, the panel stands in canvas units: 30 pixels at a factor of 1.5
    // are 20 units. The lower bound prevents a division by zero.
    input.Drag = [this](Vec2 pixels) { Move(pixels / std::max(canvas_->Factor(), 0.01f)); };
    input.EndDrag = [this] {
        Settings::SetFloat(PositionXPref, panel_->Position().x);
        Settings::SetFloat(PositionYPref, panel_->Position().y);
        Settings::Save();
    };
}

// Prefers the item used within the last five seconds, then the first item for this skill that has
// an icon, then the skill's own picture. The result can be empty if none of them has one.
Ref<Sprite> ZoActiveBuffBar::IconOf(const Skill& skill) {
    constexpr float Recent = 5;
    if (auto used = recentItems_.find(skill.Id);
        used != recentItems_.end() && Clock::Time() - used->second.at < Recent)
        if (auto icon = ZoItemIcons::Get(used->second.item)) return icon;
    for (std::uint32_t item : ZoConsumableCatalog::ItemsFor(skill.Id))
        if (auto icon = ZoItemIcons::Get(item)) return icon;
    // Only a sprite that was made stays in the cache; an empty entry is tried again at the next
    // call.
    Ref<Sprite>& own = icons_[skill.Id];
    if (!own)
        if (auto texture = ZoSkillIcons::Get(skill)) own = Sprite::Whole(texture);
    return own;
}

void ZoActiveBuffBar::ShowTime(const Buff& buff) {
    constexpr float BlinksBelow = 10;
    buff.time->SetText(buff.untimed ? "" : ZoCombatSkillRules::SecondsLabel(buff.SecondsLeft()));
    // Alternates every half second near the end: 9.7 seconds give 19, which is odd and dim, 9.4
    // give 18 and full brightness. A pending cancel overrides the blinking.
    const bool dim = buff.Remaining() <= BlinksBelow && int(buff.Remaining() * 2) % 2 == 1;
    buff.card->SetAlpha(Clock::Time() < buff.cancelPendingUntil ? 0.55f : dim ? 0.35f : 1);
}

void ZoActiveBuffBar::LayOut() {
    // As many cards as fit, up to eight: a canvas 320 wide leaves 304, and 304 / 48 gives 6
    // columns.
    const int columns = Clamp(int(std::min(canvas_->Size().x - 16, 400.0f)) / CardWidth, 1, 8);
    const int count = static_cast<int>(active_.size());
    // Rounds up: 10 cards in 8 columns need 17 / 8 = 2 rows.
    const int rows = (std::min(count, MaxVisible) + columns - 1) / columns;
    panel_->SetSize(Vec2(columns * CardWidth + TubeGap, rows * CardHeight));
    if (!tube_) tube_ = &AddImage(*panel_, "Tube", Place::TopLeft(0, 2, 19, 41), {.sprite = BuffTube()});
    for (int i = 0; i < count; ++i) {
        const UiGroup& card = *active_[std::size_t(i)].card;
        // Cards past the eighteenth are hidden but stay in the list, and appear when earlier ones
        // go.
        card.Owner().SetActive(i < MaxVisible);
        // With 8 columns, card 9 (counted from 0) stands at x = 48 + 21 = 69 and y = -64.
        card.Rectangle().SetPosition(Vec2(i % columns * CardWidth + TubeGap, -(i / columns) * CardHeight));
    }
    // A place that was stored on a larger screen would leave no card to drag it back by.
    Move(Vec2(0));
    RefreshTip();
    ShowPanel();
}

void ZoActiveBuffBar::ShowPanel() {
    panel_->Owner().SetActive(!active_.empty() && Session() && Session()->Stage() == SessionStage::InWorld);
}

// Keeps the whole panel on the canvas, with y between 0 at the top and minus the free height. If
// the panel is larger than the canvas, the free room counts as 0 and it sticks to the top left.
void ZoActiveBuffBar::Move(Vec2 by) {
    const Vec2 to = panel_->Position() + by, room = canvas_->Size() - panel_->Size();
    panel_->SetPosition(
        {Clamp(to.x, 0.0f, std::max(room.x, 0.0f)), Clamp(to.y, -std::max(room.y, 0.0f), 0.0f)});
}

void ZoActiveBuffBar::ToggleTip(std::uint32_t skillId) {
    constexpr float TipSeconds = 4;
    if (!tip_) {
        tip_ = &AddImage(
            *panel_, "BuffTip",
            {.anchorMin = Corner::TopLeft, .anchorMax = Corner::TopLeft, .pivot = Corner::BottomLeft},
            {.color = {0, 0, 0, 0.6f}});
        tipText_ = &Outlined(
            AddLabel(
                *tip_, "Text", Place::Fill(8, 0, 8, 0), "",
                {.size = 15, .color = Rgb(0xA89EFF), .align = Corner::Left, .bold = true, .wrap = false}),
            {0, 0, 0, 0.85f});
    }
    // A second tap on the same card sets 0, for which RefreshTip finds no buff and hides the tip.
    tipSkill_ = tipSkill_ == skillId ? 0 : skillId;
    tipUntil_ = Clock::Time() + TipSeconds;
    // Has to come before RefreshTip, which leaves an inactive tip alone.
    ShowInFront(tip_->Owner());
    RefreshTip();
}

void ZoActiveBuffBar::RefreshTip() {
    if (!tip_ || !tip_->Owner().Active()) return;
    const Buff* buff = Find(tipSkill_);
    if (!buff || Clock::Time() >= tipUntil_) {
        tipSkill_ = 0;
        return tip_->Owner().SetActive(false);
    }
    const int left = buff->SecondsLeft();
    // 59 seconds read "59 sec", 125 read "2 min 5 sec".
    const std::string time = buff->untimed ? "-"
                             : left < 60   ? fmt::format("{} sec", left)
                                           : fmt::format("{} min {} sec", left / 60, left % 60);
    tipText_->SetText(fmt::format("[{}] Remaining Time : {}", NameOf(tipSkill_), time));
    // The width follows the text, so the text must be set first.
    tip_->Rectangle().SetSize({tipText_->PreferredWidth() + 16, 24});
    tip_->Rectangle().SetPosition(buff->card->Rectangle().Position() + 2.0f);
}

void ZoActiveBuffBar::RefreshPicker() {
    if (!picker_.IsOpen()) return;
    // These pointers into active_ last only for this call; the picker keeps skill ids and labels,
    // not the buffs.
    std::vector<const Buff*> candidates;
    for (const Buff& buff : active_)
        if (CanExtend(buff)) candidates.push_back(&buff);
    picker_.Refresh(candidates);
}

}  // namespace ZoMobile
