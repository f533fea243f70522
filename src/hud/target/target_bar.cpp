/*
 * Shows the selected target with its name, frame, rank mark and life, and colours the life by what
 * the target suffers from. OnFrame compares the selection, the frame, the life style and the HUD's
 * width with what is on display and redoes just the part that changed; a new selection goes
 * through Show, LayOut and Fit. Life is read from the target and requested anew when it grows old.
 * Magic events arrive through Bind and fill the ailments, from which StyleOfLife picks a bar.
 */
#include "hud/target/target_bar.h"

#include <cmath>

#include "actors/network_target.h"
#include "autohunt/genie_window.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "catalogs/combat_skill_rules.h"
#include "control/targets/target_selector.h"
#include "core/client_instance.h"
#include "hud/hud_layout.h"
#include "hud/share.h"
#include "hud/target/clearance.h"
#include "hud/target/player_action_row.h"
#include "hud/target/target_look.h"
#include "hud/target/target_parts.h"
#include "quality/player_focus.h"
#include "session/self/magic.h"
#include "ui/hud_actions.h"
#include "ui/hud_place.h"
#include "ui/layout/uif_atlas.h"
#include "world/entities/plates/rank_marks.h"

namespace ZoMobile {

namespace {

constexpr float Scale = 1.5f, MonsterScale = 1.3f, OtherScale = 1.15f;
/// Styles of life: monsters, then those with a long bar, then players by what they suffer.
constexpr int LongBars = 4, PlayerBars = 8;
constexpr float RequestEvery = 2, TouchMargin = 8;
// Added to PlayerBars these give an index into the styles, so a burned target uses 8 + 2 = 10.
// They must stay below 5, the number of player states that Build collects.
enum { Burned = 2, Weakened = 3, Slowed = 4 };

void RemovePrototypeFrame(SceneObject& parent) {
    for (SceneObject* child : parent.Children()) {
        // The return ends the search among these children after one hit; the callers still go on
        // with their other branches.
        if (child->Name() == "TargetFrame") return child->Destroy();
        RemovePrototypeFrame(*child);
    }
}

}  // namespace

ZoTargetBar::ZoTargetBar() = default;
ZoTargetBar::~ZoTargetBar() = default;

// ---- Building

void ZoTargetBar::OnCreated() {
    try {
        Build();
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_TARGETBAR: {}", error.what());
        // Without a view OnFrame returns at once and VisibleTopHeight reports 0, so a layout that
        // fails leaves no bar instead of a broken one.
        view_ = nullptr;
    }
}

void ZoTargetBar::Build() {
    view_ = MakeHudLayout(TargetBarParts(ZoUif::Open("UI/ZO/re_target_framebar")), *this, Scale,
                          {.finish = CutRim});
    UiRect& panel = view_->Root();
    panel.Owner().SetName("ZoTargetBar");
    panel.SetPlace(Place::At(Corner::Top, {0, -4}, panel.Size()));
    StandOnHud(panel, HudPlace::TargetBar);
    name_ = view_->Get<Label>("name");
    health_ = view_->Get<Label>("Text_Health");
    drops_ = view_->Element("Btn_Drops");
    // The empty space above the name, which Fit later pushes out over the edge of the HUD. A name
    // at -20 gives 20 - 4.5 = 15.5.
    if (name_) topInset_ = std::max(-name_->Rectangle().Position().y - 3 * Scale, 0.0f);

    constexpr struct {
        const char *group, *styles;
        int count;
    } groups[] = {{"base_mon_hp_level", "grpg_level_", 4},
                  {"base_mon_hp_level_long", "grpg_level_", 4},
                  {"base_player_hp_state", "state_", 5}};
    // The order of the groups fixes the indices: 0 to 3 for monsters, 4 to 7 for long bars, 8 to
    // 12 for players. LongBars and PlayerBars depend on it.
    std::size_t next = 0;
    for (const auto& [group, styles, count] : groups)
        for (const LayoutPart& part : view_->Part(group).Rows(styles, count)) styles_[next++] = part;
    for (const LayoutPart& part : styles_)
        if (part.Object()) part.Object()->SetActive(false);
    for (int frame = 0; frame < Frames; ++frame) view_->Active("frame_" + std::to_string(frame), false);

    mark_ =
        &AddImage(panel, "NpRankMark", Place::At(Corner::TopLeft, {6, -4}, Vec2(24)), {.keepAspect = true});
    // A child that fills the mark, so it moves and disappears together with it.
    ring_ = &AddImage(*mark_, "NpRankFrame", Place::Fill());

    view_->Click("Btn_Drops", [this] {
        // The target may be gone by the time of the tap, so it is asked for again.
        if (Who()) HudActions::Run(HudAction::TargetDrops, {Who()->DisplayName(), Who()->DropProtoId});
    });
    if (auto* image = view_->Get<Image>("Btn_Drops")) image->SetTouchMargin(TouchMargin);
    AddClearButton();
    playerActions_ = &BuildPlayerActions(*view_, Scale);
    StandOnHud(*UiRect::Of(*playerActions_), HudPlace::TargetBar);
    RemovePrototypeFrame(Owner());
    panel.Owner().SetActive(false);
}

void ZoTargetBar::AddClearButton() {
    ImageStyle look{.color = {0.08f, 0.1f, 0.14f, 0.9f}};
    if (const auto sheet = ZoUifAtlas::Load("UI/ZO/re_skill04", true)) {
        // Fractions of the sheet pick the same picture at whatever resolution: on one of 1024
        // pixels it runs from about 979 to 1013.
        const Vec2 low = sheet->Size() * 0.95605f, size = sheet->Size() * 0.98926f - low;
        look = {.sprite = Sprite::Make(sheet, {low.x, low.y, size.x, size.y})};
    }
    AddButton(view_->Root(), "ClearTarget", Place::At(Corner::TopRight, {-3, -3 - topInset_}, Vec2(28)), look,
              look.sprite ? "" : "X", {.size = 16},
              [] {
                  // The bar is not hidden here; OnFrame does that once the focus holds no target.
                  if (auto* selector = TargetSelector::Current()) selector->SetTarget(nullptr);
              })
        .Target()
        ->SetTouchMargin(TouchMargin);
}

// Tells other windows how much of the upper edge is taken. With the HUD's top at 720 and the
// lowest drawn point at 610.5 it is 110 + 4 = 114.
float ZoTargetBar::VisibleTopHeight() {
    const auto* bar = ZoClientInstance<ZoTargetBar>::Current();
    const bool seen = bar && bar->view_ && bar->view_->Object()->ActiveInHierarchy();
    if (!seen) return 0;
    const UiRect& hud = *UiRect::Of(bar->Owner());
    const auto drawn = DrawnArea(hud, *bar->view_->Object());
    return drawn ? std::ceil(hud.Area().Max().y - drawn->y) + 4 : 0;
}

// ---- Following the selection

void ZoTargetBar::OnFrame() {
    if (!view_) return;
    AvoidGenie();
    SceneObject* selected = PlayerFocus::Of(InWorld()).target.Get();
    auto* life = selected ? selected->Get<IDamageable>() : nullptr;
    // A selected object without life counts as no selection.
    if (!life) selected = nullptr;
    // The second condition hides a panel that is still showing although the stored target is
    // already empty.
    if (selected != target_.Get() || (!selected && view_->Object()->Active())) Show(selected);
    if (!selected) return;

    const NetworkTarget* who = Who();
    // Both can change while the target stays the same, for instance when an ailment runs out.
    if (TargetLook::Frame(who) != frame_ || StyleOfLife() != style_) LayOut();
    if (name_) name_->SetColor(TargetLook::NameColor(who));
    if (drops_) drops_->SetActive(TargetLook::HasDrops(who));
    if (UiRect::Of(Owner())->Width() != width_) Fit();
    // Asks again when neither an update nor a request of its own has happened for 2 seconds, so
    // regular updates make polling unnecessary.
    if (who && Clock::Time() >= nextRequest_ && Clock::Time() - who->LastHealthUpdateTime() >= RequestEvery)
        RequestLife(false);
    // Until a networked target has reported its life, the bar stays full and the numbers blank, as
    // Show left them.
    if (!who || who->HasHP()) FollowLife(*life);
    life_.Tick(Clock::FrameTime());
    TurnRing();
}

void ZoTargetBar::AvoidGenie() {
    constexpr float checkEvery = 0.1f;
    const UiRect* hud = UiRect::Of(Owner());
    if (!hud || !view_->Object()->ActiveInHierarchy() || Clock::UnscaledTime() < nextGenieCheck_) return;
    nextGenieCheck_ = Clock::UnscaledTime() + checkEvery;
    auto* genie = ZoClientInstance<ZoGenieWindow>::Current();
    const UiRect* quick = genie ? genie->QuickWindow() : nullptr;
    // The drawn area is gathered just when there is a quick window in sight to compare it with.
    const auto bar =
        quick && quick->Owner().ActiveInHierarchy() ? DrawnArea(*hud, *view_->Object()) : std::nullopt;
    const auto way = bar ? WayClearOf(*bar, hud->AreaOf(*quick), hud->Area()) : std::nullopt;
    if (!way) return;
    const Flat toParent = UiRect::Of(*quick->Owner().Parent())->ToScreen().Inverse() * hud->ToScreen();
    // The way is an offset in HUD units, but mapping it as a point also adds the origin, which is
    // taken off again. With a scale of 2 and an origin of 30, a way of 10 maps to 50 and leaves
    // 20.
    genie->ShiftQuick(toParent * *way - toParent.origin);
}

const NetworkTarget* ZoTargetBar::Who() const { return target_ ? target_->Get<NetworkTarget>() : nullptr; }

void ZoTargetBar::Show(SceneObject* target) {
    target_ = target;
    view_->Object()->SetActive(target);
    if (!target) return;
    // Clears what was known of the previous target, so that its numbers do not appear under the
    // new name and the first reading is not shown as a slide.
    hp_ = most_ = 0;
    lifeKnown_ = false;
    playerActions_->SetActive(Who() && !Who()->IsNpc);
    LayOut();
    if (Who()) RequestLife(true);
}

void ZoTargetBar::LayOut() {
    const NetworkTarget* who = Who();
    // Frame and style are kept as the measure for OnFrame, which lays out again as soon as either
    // differs.
    frame_ = TargetLook::Frame(who);
    style_ = StyleOfLife();
    for (int frame = 0; frame < Frames; ++frame)
        view_->Active("frame_" + std::to_string(frame), frame == frame_);
    for (int style = 0; style < Styles; ++style)
        if (SceneObject* part = styles_[static_cast<std::size_t>(style)].Object())
            part->SetActive(style == style_);
    const LayoutPart& style = styles_[static_cast<std::size_t>(style_)];
    life_.Use(style.Picture(1), style.Picture(2));
    // An unknown maximum gives a full bar. Otherwise the new bar takes over the current share at
    // once: 300 of 1200 is 0.25.
    life_.Set(most_ < 1 ? 1 : float(hp_) / float(most_));
    ShowNumbers();
    if (name_) name_->SetText(who ? TargetLook::Name(*who) : target_->Get<IDamageable>()->DisplayName());
    ShowRank();
    Fit();
}

void ZoTargetBar::ShowRank() {
    const NetworkTarget* who = Who();
    RankMarks::Mark mark;
    if (who && !who->IsNpc) {
        constexpr std::uint8_t NoRank = 255;
        // A king is given 0, outside the range below, and so carries the mark of the nation
        // whatever the monthly rank. Ranks from 1 to 200 have marks of their own.
        const int rank = who->IsKing() ? 0 : who->MonthlyNpRank;
        mark = rank >= 1 && rank <= 200 ? RankMarks::Resolve(NoRank, who->MonthlyNpRank)
                                        : RankMarks::Mark{RankMarks::Nation(who->Nation)};
    }
    mark_->SetSprite(mark.sprite);
    mark_->Owner().SetActive(bool(mark.sprite));
    ring_->Owner().SetActive(mark.animated);
    // No step equals -1, so TurnRing sets a picture on its next run.
    ringStep_ = -1;
    const SceneObject* place = view_->Part("frame_" + std::to_string(frame_)).Element("mark_pos");
    if (!place) return;
    const Rect panel = view_->Root().Area(), area = view_->Root().AreaOf(*UiRect::Of(*place));
    // The distance between the two upper left corners; y is negative downwards. A frame without a
    // marked spot leaves the mark where it was.
    mark_->Rectangle().SetPosition({area.x - panel.x, area.Max().y - panel.Max().y});
}

void ZoTargetBar::TurnRing() {
    constexpr float Step = 0.12f;
    if (!ring_->Owner().ActiveInHierarchy()) return;
    const int step = static_cast<int>(Clock::UnscaledTime() / Step) % RankMarks::Frames;
    // The sprite is changed when the step does, not on every frame: at 1.3 seconds the step is 10,
    // before the remainder is taken.
    if (step != std::exchange(ringStep_, step)) ring_->SetSprite(RankMarks::Frame(step));
}

void ZoTargetBar::Fit() {
    constexpr float Margins = 16;
    UiRect& panel = view_->Root();
    width_ = UiRect::Of(Owner())->Width();
    // The usual scale, unless the HUD is too narrow: a width of 400 and a panel of 480 allow (400
    // - 16) / 480 = 0.8.
    const float scale = std::min(TargetLook::IsMonster(Who()) ? MonsterScale : OtherScale,
                                 (width_ - Margins) / panel.Width());
    panel.SetScale(scale);
    // Moves the panel up by its scaled inset, so that the name and not the empty space above it
    // sits near the upper edge.
    panel.SetPosition({0, scale * topInset_ - 1});
}

// ---- Life

void ZoTargetBar::FollowLife(IDamageable& life) {
    const int hp = life.CurrentHP(), most = life.MaxHP();
    // The first reading passes even if it equals the cleared values, because the bar has yet to be
    // set.
    if (lifeKnown_ && hp == hp_ && most == most_) return;
    hp_ = hp;
    most_ = most;
    const float share = Share(hp, most);
    // The first reading jumps into place; later ones follow as a visible change.
    if (std::exchange(lifeKnown_, true))
        life_.Follow(share, TargetLook::IsMonster(Who()));
    else
        life_.Set(share);
    ShowNumbers();
}

void ZoTargetBar::ShowNumbers() {
    const NetworkTarget* who = Who();
    // NPCs other than monsters show no numbers, nor does a target whose maximum is unknown.
    const bool secret = most_ < 1 || (who && who->IsNpc && !TargetLook::IsMonster(who));
    auto number = [](int value) { return Grouped(std::max(value, 0), NumberStyle::Turkish); };
    if (health_) health_->SetText(secret ? "" : number(hp_) + "/" + number(most_));
}

// Needs a networked target, which both callers check. The next time is set even without a session,
// so OnFrame does not try again on each frame.
void ZoTargetBar::RequestLife(bool atOnce) {
    if (Session()) Session()->Magic().RequestTargetHP(Who()->Id, atOnce);
    nextRequest_ = Clock::Time() + RequestEvery;
}

// ---- What it suffers from

void ZoTargetBar::Bind(TarrowOnlineSession& session) {
    // The entries are keyed by target ids of the earlier session and must not colour targets of
    // the new one.
    ailments_.clear();
    Listen(session.Magic().OnMagicProcess, [this](const MagicProcessInfo& magic) { TakeMagic(magic); });
}

// Effects are noted for whichever target they hit, so one selected later shows its ailment too.
void ZoTargetBar::TakeMagic(const MagicProcessInfo& magic) {
    constexpr int Effect = 3, SlowingBuff = 6;
    const auto* skill = ZoSkillCatalog::TryGet(magic.SkillId);
    if (magic.Stage != Effect || magic.TargetId < 0 || !skill || !ZoCombatSkillRules::IsAttack(*skill))
        return;
    const int damage = ZoCombatSkillRules::Type3Duration(*skill),
              curse = ZoCombatSkillRules::Type4Duration(*skill);
    const bool burns = damage > 0 && skill->Type3TimeDamage < 0;
    if (!burns && curse < 1) return;
    // Burning goes before a curse when a skill brings both.
    const int state = burns ? Burned : skill->Type4BuffType == SlowingBuff ? Slowed : Weakened;
    // The duration in the message counts if it is at least 1; otherwise the skill's own does. A
    // message with 0 and a burn of 10 seconds lasts until 10 seconds from now.
    const int seconds = magic.DurationSeconds >= 1 ? magic.DurationSeconds : burns ? damage : curse;
    // There is one entry per target, and the latest effect replaces the one before.
    ailments_[magic.TargetId] = {state, Clock::Time() + float(seconds)};
}

// Needs a networked target. An entry that has run out, or whose target is dead, is dropped when it
// is looked up; others stay until their target is asked about or a session is bound.
int ZoTargetBar::Ailment() {
    auto found = ailments_.find(Who()->Id);
    if (found == ailments_.end()) return 0;
    if (Who()->IsAlive() && found->second.until > Clock::Time()) return found->second.state;
    ailments_.erase(found);
    return 0;
}

int ZoTargetBar::StyleOfLife() {
    const NetworkTarget* who = Who();
    // Without network data there is nothing to tell the kinds apart, so the plain player bar is
    // used.
    if (!who) return PlayerBars;
    const bool monster = TargetLook::IsMonster(who);
    const int state = !who->IsNpc || monster ? Ailment() : 0;
    // A monster with this frame keeps its long bar even while it suffers, since the coloured bars
    // belong to the player styles.
    if (monster && TargetLook::Frame(who) == 2) return LongBars;
    const bool shown = state > 0 && styles_[static_cast<std::size_t>(PlayerBars + state)].Object();
    // An ailing monster borrows a player bar. If the layout lacks that state, the plain bar of its
    // kind is shown.
    return shown ? PlayerBars + state : monster ? 0 : PlayerBars;
}

}  // namespace ZoMobile
