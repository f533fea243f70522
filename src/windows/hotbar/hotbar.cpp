/*
 * Runs the hotbar: it loads the pages of the current character, decides what a pressed slot does,
 * and fills slots with skills or items chosen elsewhere. Session events, the fighter's signals and
 * the player's choices mostly just mark the bar as stale, and OnFrame() rebuilds it once no finger
 * is held on it. A choice waits in chosenSkill_ or chosenItem_ for the next tapped slot, while
 * waiting_ remembers an empty slot that was tapped first. The panel and the fighter can both be
 * absent, so methods check for them before use.
 */
#include "windows/hotbar/hotbar.h"

#include <algorithm>

#include "actors/character_stats.h"
#include "base/clock.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "catalogs/items/consumable_catalog.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "control/skills/ground_skill_target.h"
#include "control/skills/skill_supplies.h"
#include "control/targets/combat_controller.h"
#include "control/targets/target_selector.h"
#include "engine/canvas/canvas.h"
#include "session/items/items.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/hud_parts.h"
#include "ui/hud_place.h"
#include "ui/taskbar.h"
#include "ui/ui_canvas.h"
#include "windows/character/skill_window.h"
#include "windows/hotbar/skill_name_popup.h"
#include "windows/items/bag/equipping.h"

namespace ZoMobile {

namespace {

// The player's choice is stored under this key; under another one Shown() would fall back to
// visible.
constexpr const char* ShownSetting = "ZO.Hotbar.Visible";

}  // namespace

// ---- Life

void ZoHotbar::OnCreated() {
    Canvas* canvas = Owner().GetAbove<Canvas>();
    if (!canvas) return;
    panel_ = &AddElement(canvas->Root(), "ZoSkillHotbar", Place::At(Corner::Center, {0, 0}, Whole.Size()));
    RaiseAbove(*panel_, ZoUiCanvas::Hotbar);
    // A build under a resting finger would lose its tap, so then the bar is just marked and
    // OnFrame() builds it later. Otherwise it is built only if Place() finds that it has moved.
    StandOnHud(*panel_, HudPlace::Hotbar, "", [this] {
        if (held_)
            Redraw();
        else if (Place())
            Build();
    });
    LoadPages();
    if (auto* hud = Owner().Get<HudHost>()) hud->SetMobileSkillWheelActive(true);
}

void ZoHotbar::OnDestroyed() {
    if (auto* hud = Owner().Get<HudHost>()) hud->SetMobileSkillWheelActive(false);
}

void ZoHotbar::Bind(TarrowOnlineSession& session) {
    Listen(session.Self().OnSelfInfoReceived, [this](const SelfPlayerInfo&) { LoadPages(); });
    // A change in the bag alters the numbers on the slots, not their layout, so no rebuild is
    // asked for.
    Listen(session.Items().Inventory().Changed, [this](bool) { ShowCounts(); });
    Listen(session.Magic().OnSkillRequested, [this](std::uint32_t skill, std::int16_t, std::uint8_t) {
        if (casting_) ZoSkillNamePopup::OnStep(casting_->Owner(), skill);
    });
    Listen(session.Magic().OnMagicProcess, [this, &session](const MagicProcessInfo& step) {
        constexpr int FirstShown = 1, LastShown = 3;  // casting, flying, hitting
        // Steps of other casters arrive here too. The caster's id is cut to 16 bits to compare it
        // with the player's own.
        if (casting_ && std::uint16_t(step.CasterId) == session.Self().OwnUserId() &&
            step.Stage >= FirstShown && step.Stage <= LastShown)
            ZoSkillNamePopup::OnStep(casting_->Owner(), step.SkillId);
    });
    // The player's info may have come before these listeners were added.
    LoadPages();
}

void ZoHotbar::LoadPages() {
    const bool known = Session() && Session()->Self().HasSelfInfo();
    std::string character = known ? Session()->Self().SelfInfo().Name : "";
    Redraw();
    // The first call has to load even if the names match, as two empty names do before a character
    // is known; loaded_ tells it apart from later calls.
    const bool same = std::exchange(loaded_, true) && character == pages_.Character();
    if (!same) pages_.Load(std::move(character));
    if (known) pages_.TakeClass(Session()->Self().SelfInfo().ClassId);
    // Repeated info about the same character must not end an edit or drop a choice. What follows
    // clears what belonged to the previous character, repeated skills included.
    if (same) return;
    editing_ = false;
    editedControl_.clear();
    editedSlot_ = waiting_ = -1;
    Choose(0, 0);
    if (casting_) casting_->Repeats().StopAll();
}

void ZoHotbar::FindFighter() {
    SkillCasting* casting = SkillCasting::Current();
    // Asked on each frame, because the fighter can appear or be replaced after the bar was made.
    // With none at hand, the last one is kept.
    if (!casting || casting_ == casting) return;
    casting_ = casting;
    combat_ = casting->Owner().Get<CombatController>();
    Listen(casting->OnSkillsChanged, [this] { Redraw(); });
    Listen(casting->Repeats().OnChanged, [this] { Redraw(); });
    Redraw();
}

void ZoHotbar::OnFrame() {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::SkillLoop);
    FindFighter();
    if (!panel_) return;
    if (panel_->Owner().Active() != Shown()) panel_->Owner().SetActive(Shown());
    // The test of held_ comes first, so the mark survives until the last finger is lifted. Several
    // Redraw() calls between two frames cost one build.
    if (!held_ && std::exchange(stale_, false)) {
        Place();
        Build();
    }
    ShowWaits();
    ShowFight();
}

// ---- On the screen

bool ZoHotbar::Shown() { return Settings::GetInt(ShownSetting, 1) != 0; }

void ZoHotbar::ToggleShown() {
    Settings::SetInt(ShownSetting, !Shown());
    Settings::Save();
}

/// Around each button, too: a finger that just misses it does not mean the world.
bool ZoHotbar::Covers(Vec2 pixel) const {
    if (!panel_ || !panel_->Running()) return false;
    const Vec2 at = panel_->FromScreen(pixel);
    for (const SceneObject* child : panel_->Owner().Children()) {
        const UiRect* rect = UiRect::Of(*child);
        if (!rect || !child->Active() || !child->Get<Button>()) continue;
        const Vec2 size = rect->Size(), away = glm::abs(at - rect->Position());
        // The margin comes from the width for both directions: a button 50 wide gets the minimum
        // of 18 and reaches 43 from its middle, one 100 wide gets 30 and reaches 80.
        const float margin = std::max(size.x * 0.3f, 18.0f);
        if (away.x <= size.x / 2 + margin && away.y <= size.y / 2 + margin) return true;
    }
    return false;
}

Vec2 ZoHotbar::Within(Vec2 position, float size) const {
    if (!panel_) return position;
    const Rect screen = panel_->AreaOf(panel_->InCanvas()->Root().Rectangle());
    // Half the element plus Margin keeps it wholly on the screen: with size 80 its middle stays 52
    // from each edge.
    const Vec2 margin(size / 2 + Margin), low = screen.Min() + margin, high = screen.Max() - margin;
    return {Clamp(position.x, low.x, high.x), Clamp(position.y, low.y, high.y)};
}

// ---- Slots

HotbarSlot* ZoHotbar::Slot(int index) {
    // An index of -1 stands for no slot and gives null, as does one beyond the page. The pointer
    // leads into the page's own list, so do not keep it across a page turn.
    auto& slots = pages_.Shown();
    return index >= 0 && index < int(slots.size()) ? &slots[std::size_t(index)] : nullptr;
}

ZoHotbar::Skill ZoHotbar::SkillOf(const HotbarSlot& slot) const {
    const Skill* ofItem = slot.item ? ZoConsumableCatalog::TryGetSkill(slot.item) : nullptr;
    // The item's skill counts only while it is the one stored in the slot. It is marked as
    // unlocked, since the item brings it and the player need not have learned it.
    if (ofItem && ofItem->Id == slot.skill) {
        Skill skill = *ofItem;
        skill.Unlocked = true;
        return skill;
    }
    const Skill* own = casting_ && slot.skill ? casting_->Find(slot.skill) : nullptr;
    // An Id of 0 tells callers that there is no usable skill, which also holds for a slot with
    // mere equipment.
    return own ? *own : Skill();
}

const UiRect* ZoHotbar::JustPressed() const {
    if (!panel_ || Clock::RealSeconds() - pressedAt_ >= 2) return nullptr;
    // The names count from one: pressed_ 0 looks for SkillSlot_1.
    const SceneObject* slot = panel_->Owner().Child("SkillSlot_" + std::to_string(pressed_ + 1));
    return slot ? UiRect::Of(*slot) : nullptr;
}

// The order of the tests decides what a tap means: editing first, then placing what was chosen,
// then the slot's own content, and last an empty slot. Without a fighter a tap does nothing.
void ZoHotbar::Press(int index) {
    HotbarSlot* slot = Slot(index);
    if (!slot || !casting_) return;
    pressed_ = index;
    pressedAt_ = Clock::RealSeconds();
    if (editing_) {
        editedControl_.clear();
        editedSlot_ = index;
        Redraw();
        return ZoTaskbar::Notify("Slot " + std::to_string(index + 1) +
                                 " seçildi; sürükle veya boyutunu değiştir.");
    }
    if (chosenSkill_) {
        AssignSkill(chosenSkill_, index);
        return;
    }
    if (chosenItem_) {
        // An item with a skill can be placed at any time, equipment only while the item window is
        // seen on the HUD.
        const bool wanted = ZoConsumableCatalog::TryGetSkill(chosenItem_) ||
                            SeenOnHud(panel_->InCanvas()->Root(), HudPlace::ItemWindow);
        if (wanted && AssignItem(chosenItem_, index)) return;
        // An item that is gone, or that was forgotten with the closed bag, keeps no slot from working.
        Choose(0, 0);
    }
    // Such a slot switches its repetition on or off; a second press stops it.
    if (slot->repeated != ZoCombatSkillRules::Repeated::None)
        return casting_->Repeats().Toggle(slot->repeated);
    if (const Skill skill = SkillOf(*slot); skill.Id) {
        ZoSkillNamePopup::OnPressed(casting_->Owner(), skill.Id);
        casting_->Use({.skill = skill, .item = slot->item});
    } else if (slot->item) {
        // An empty text means that there is nothing to report.
        const std::string refusal = EquipFromBag(Session().Get(), slot->item);
        if (!refusal.empty()) ZoTaskbar::Notify(refusal);
    } else {
        // ChooseSkill() fills this slot as soon as an unlocked skill is picked.
        waiting_ = index;
        casting_->SetMessage("Skill listesinden veya envanterden bir eşya seç.");
        ZoTaskbar::Notify(casting_->Message());
        if (auto* skills = HudParts::Current<ZoSkillWindow>()) skills->Open();
    }
}

bool ZoHotbar::BeginAiming(int index, const PointerEvent& event) {
    const HotbarSlot* slot = Slot(index);
    // While the player edits or places something, the touch has to stay a tap for Press().
    if (!slot || !casting_ || editing_ || chosenSkill_ || chosenItem_) return false;
    const Skill skill = SkillOf(*slot);
    if (!skill.Id || !ZoSkillCatalog::UsesGroundPoint(skill)) return false;
    // A second finger must not cast again while the first one is still aiming.
    if (auto* aim = casting_->Owner().Get<ZoGroundSkillTarget>(); aim && aim->IsDragging()) return true;
    // The drag starts only if the skill was accepted, but the result is true either way, because
    // the slot does hold a ground skill.
    if (casting_->Use({.skill = skill, .item = slot->item}))
        if (auto* aim = casting_->Owner().Get<ZoGroundSkillTarget>())
            aim->BeginDrag(event.pointer, event.position);
    return true;
}

// ---- Filling them

void ZoHotbar::Choose(std::uint32_t skill, std::uint32_t item) {
    chosenSkill_ = skill;
    chosenItem_ = item;
    Redraw();
    OnChoiceChanged();
}

void ZoHotbar::BeginSkillDrag(std::uint32_t skillId) {
    draggingSkill_ = true;
    Choose(skillId, 0);
}

void ZoHotbar::EndSkillDrag() {
    draggingSkill_ = false;
    // A slot that took the skill has cleared the choice, so the notice appears only when the skill
    // was dropped elsewhere.
    if (chosenSkill_) ZoTaskbar::Notify("Skill seçildi; skill yuvasına dokunabilirsin.");
}

void ZoHotbar::ChooseSkill(const Skill& skill) {
    Choose(skill.Id, 0);
    if (skill.Unlocked && waiting_ >= 0) {
        // The waiting slot is forgotten before the attempt, so a refusal does not leave it
        // waiting.
        AssignSkill(skill.Id, std::exchange(waiting_, -1));
        return;
    }
    const std::string message =
        skill.Unlocked ? "Şimdi çarktaki bir skill yuvasına dokun." : "Bu skill henüz açık değil.";
    if (casting_) casting_->SetMessage(message);
    ZoTaskbar::Notify(skill.Name + " [" + std::to_string(skill.Id) + "]: " + message);
}

bool ZoHotbar::AssignSkill(std::uint32_t skillId, int index) {
    HotbarSlot* slot = Slot(index);
    const Skill* skill = casting_ ? casting_->Find(skillId) : nullptr;
    // Pages belong to a character, so nothing is stored before one is known. This refusal is
    // silent and keeps the choice.
    if (!slot || !skillId || pages_.Character().empty()) return false;
    // A missing fighter ends here as well, since skill is then null; below, casting_ can be used
    // without a check.
    if (!skill || !skill->Unlocked) {
        // Else no slot would work until another skill is placed.
        Choose(0, 0);
        if (casting_) casting_->SetMessage("Bu skill henüz açık değil.");
        ZoTaskbar::Notify("Bu skill henüz açık değil.");
        return false;
    }
    // Press() looks at all three fields, so each is written, or the slot's former content would
    // still act.
    slot->skill = skillId;
    slot->item = 0;
    slot->repeated = ZoCombatSkillRules::Repeated::None;
    pages_.Save();
    Choose(0, 0);
    waiting_ = -1;
    const std::string message = skill->Name + " " + std::to_string(index + 1) + ". slota eklendi.";
    casting_->SetMessage(message);
    ZoTaskbar::Notify(message + " [" + std::to_string(skillId) + "]");
    return true;
}

bool ZoHotbar::AssignItem(std::uint32_t itemId, int index) {
    HotbarSlot* slot = Slot(index);
    const Skill* skill = ZoConsumableCatalog::TryGetSkill(itemId);
    // At least one has to be in the bag. On a refusal the choice stays, and Press() clears it
    // before using the slot normally.
    if (!slot || editing_ || pages_.Character().empty() ||
        SkillSupplies::CountBagItem(Session().Get(), itemId) < 1 || (!skill && !CanHotbarEquip(itemId)))
        return false;
    slot->skill = skill ? skill->Id : 0;
    slot->item = itemId;
    slot->repeated = ZoCombatSkillRules::Repeated::None;
    pages_.Save();
    Choose(0, 0);
    waiting_ = -1;
    Redraw();
    ZoTaskbar::Notify((skill ? skill->Name : "Eşya") + " slota eklendi.");
    return true;
}

bool ZoHotbar::SelectInventoryItem(std::uint32_t itemId) {
    auto* hotbar = ZoClientInstance<ZoHotbar>::Current();
    const Skill* skill = ZoConsumableCatalog::TryGetSkill(itemId);
    if (!hotbar || (!skill && !hotbar->CanHotbarEquip(itemId))) return false;
    hotbar->Choose(0, itemId);
    ZoTaskbar::Notify((skill ? skill->Name : "Eşya") +
                      " seçildi; envanterin solundaki bir slota dokun veya sürükle.");
    return true;
}

bool ZoHotbar::CanHotbarEquip(std::uint32_t itemId) const {
    // Equippable items are worn one at a time, so what stacks is ruled out before the player's
    // info is consulted.
    if (!Session() || !Session()->Self().HasSelfInfo() || ZoItemTooltipCatalog::IsStackable(itemId))
        return false;
    return IsEquippable(itemId, Session()->Self().SelfInfo());
}

// ---- Buttons

void ZoHotbar::Turn(int pages) {
    pages_.Turn(pages);
    // These refer to slots of the old page. A chosen skill or item stays, so the player can pick
    // it, turn the page and then tap. While editing, the first slot of the new page is selected,
    // if it has one.
    editedControl_.clear();
    waiting_ = -1;
    editedSlot_ = editing_ && !pages_.Shown().empty() ? 0 : -1;
    Build();  // at once: who has a finger on the old page does not mean the new one
}

void ZoHotbar::SelectWheelTarget() {
    auto* selector = TargetSelector::Current();
    if (!selector) return;
    selector->SelectNearestEnemy();
    // The search may find nobody, and a target that is no longer alive is reported as none.
    const IDamageable* target = selector->CurrentTarget();
    ZoTaskbar::Report(target && target->IsAlive() ? "Hedef: " + target->DisplayName()
                                                  : "Yakında düşman hedef yok.");
}

void ZoHotbar::Attack() {
    if (combat_) combat_->TryBasicAttack();
}

}  // namespace ZoMobile
