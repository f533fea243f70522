/*
 * Fills the hotbar's panel with slots, fight buttons and page controls, and keeps their changing
 * parts current. Build empties the panel and lays out the shown page, and along the way it stores
 * the labels and images that will change in waits_, counts_, targetBadge_, attackArt_ and
 * attackText_. ShowWaits, ShowCounts and ShowFight later write to just those, so they depend on a
 * Build that came before. Slots are told apart by index and the other controls by name, and a
 * HotbarTouch on each carries that key.
 */
#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/items/consumable_catalog.h"
#include "content/content_resources.h"
#include "control/skills/skill_supplies.h"
#include "control/targets/combat_controller.h"
#include "control/targets/target_selector.h"
#include "effects/skills/fx_preloader.h"
#include "engine/canvas/cover.h"
#include "session/session.h"
#include "ui/hud_actions.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/skill_icons.h"
#include "windows/hotbar/combat_badge.h"
#include "windows/hotbar/hotbar.h"
#include "windows/hotbar/hotbar_art.h"
#include "windows/hotbar/hotbar_touch.h"

// What the hotbar shows. It is built anew when something on it has changed; times and numbers are written
// into what stands there.

namespace ZoMobile {

namespace {

using ZoCombatSkillRules::Repeated;

constexpr Color Black(0, 0, 0, 0.9f), Selected(1, 0.77f, 0.42f, 1), Choosing(1, 0.94f, 0.65f, 1);

Place Centered(Vec2 position, Vec2 size) { return Place::At(Corner::Center, position, size); }
// Gives whole font sizes with a lower bound: a cooldown text on a slot of 40 comes to 11.2 and is
// lifted to 12, on a slot of 60 it comes to 16.8 and becomes 17.
float Rounded(float size, float least = 0) { return std::max(least, RoundEven(size)); }

Label& AddText(Parent parent, const char* name, std::string text, const Place& place, float size,
               const Color& color, bool bold = false) {
    Label& label =
        AddLabel(parent, name, place, std::move(text),
                 {.size = size, .color = color, .align = Corner::Center, .bold = bold, .wrap = false});
    // The dark outline keeps light text legible over bright pictures.
    label.Owner().Add<Outline>().Set(Black, {1, -1});
    return label;
}

/// The first letters, for what has no picture.
std::string Initials(std::string_view name) { return std::string(FirstUnits(name, 3)); }

// An item's picture goes before the skill's. Without a picture the skill's first letters stand in,
// or a plus sign when there is no skill.
void AddIcon(SceneObject& element, const HotbarSlot& slot, const ZoSkillCatalog::Skill& skill) {
    Ref<Sprite> icon;
    if (slot.item)
        icon = ZoItemIcons::GetSharp(slot.item);
    else if (const auto picture = skill.Id ? ZoSkillIcons::Get(skill) : nullptr)
        icon = Sprite::Whole(picture);
    if (icon) {
        // The clip has the slot's own shape and a Mask, so the picture below it is cut to that
        // shape. AddRepeatMark finds the picture by the path of these two names, so they must
        // change together.
        Image& clip = AddImage(element, "SkillIconClip", Centered({0, 0}, Vec2(0.8f * slot.size)),
                               {.sprite = HotbarArt::Mask(slot.shape)});
        clip.Owner().Add<Mask>();
        AddImage(clip, "SkillIcon", Place::Fill(), {.sprite = icon});
    } else {
        AddText(element, "Name", skill.Id ? Initials(skill.Name) : "+",
                Centered({0, 0}, Vec2(0.66f * slot.size)), 14, Color(1));
    }
}

}  // namespace

// The loop takes children from the back until none is left, so it relies on Destroy removing a
// child from the list at once.
void ZoHotbar::Build() {
    while (!panel_->Owner().Children().empty()) panel_->Owner().Children().back()->Destroy();
    // Both lists point at labels that were just destroyed. BuildSlot fills them again, so they
    // must be empty before the first slot is built.
    waits_.clear();
    counts_.clear();
    const auto& slots = pages_.Shown();
    // Effects are loaded ahead for the skills of the shown page, before one of them is cast.
    for (const HotbarSlot& slot : slots) ZoSkillFxPreloader::Skill(slot.skill);
    for (std::size_t i = 0; i < slots.size(); ++i) BuildSlot(int(i), slots[i]);
    BuildFight();
    BuildPageControls();
    BuildEditing();
    // A repeated skill ends with its last slot.
    for (Repeated kind : {Repeated::Minor, Repeated::Sorvel, Repeated::CryEcho})
        if (casting_ && !pages_.Has(kind)) casting_->Repeats().Stop(kind);
}

// ---- Slots

void ZoHotbar::BuildSlot(int index, const HotbarSlot& slot) {
    const Skill skill = SkillOf(slot);
    const float size = slot.size;
    // The slot being edited keeps its own colour even while a skill or item waits to be placed;
    // that waiting choice colours all the other slots.
    const Color tint = editing_ && editedSlot_ == index ? Selected
                       : chosenSkill_ || chosenItem_    ? Choosing
                                                        : Color(1);
    // With a premium frame the button itself is just a dark ground in the slot's shape, and the
    // frame is added after the icon so that it lies over it. The tint and the button's press
    // colours then belong to the frame. Without one, the button's own picture is the frame and
    // takes the tint.
    const Ref<Sprite> rim = HotbarArt::PremiumFrame(slot.shape);
    Button& button = AddButton(*panel_, "SkillSlot_" + std::to_string(index + 1),
                               Centered(Seen(slot.position, size), Vec2(size)),
                               {.sprite = rim ? HotbarArt::Mask(slot.shape) : HotbarArt::Frame(slot.shape),
                                .color = rim ? Color(0.035f, 0.045f, 0.065f, 0.88f) : tint,
                                .touchAlpha = 0.1f},
                               [this, index] { Press(index); });
    SceneObject& element = button.Owner();
    // The touch part needs the way back to the hotbar and the slot's index; controls made by
    // AddControl give it a name instead.
    auto& touch = element.Add<HotbarTouch>();
    touch.hotbar = this;
    touch.slot = index;
    AddIcon(element, slot, skill);
    if (rim)
        button.SetTarget(
            &AddImage(element, "PremiumSlotFrame", Place::Fill(), {.sprite = rim, .color = tint}));
    // An empty slot has nothing to wait for, and a slot of the Minor kind shows no cooldown.
    if (skill.Id && slot.repeated != Repeated::Minor) AddWait(element, skill.Id, size);
    if (slot.repeated != Repeated::None)
        AddRepeatMark(element, size, casting_ && casting_->Repeats().Runs(slot.repeated));
    // The repeat mark and the numbers come after the icon, the rim and the cooldown disc, so these
    // do not cover them.
    AddCount(element, slot, skill);
    AddText(element, "Number", std::to_string(index + 1), Centered({0.4f * size, -0.39f * size}, {22, 14}),
            10, {1, 0.82f, 0.42f, 1});
}

// Gathers the items whose stock the slot shows: the item placed there, or else what the catalog
// lists for the skill together with its UseItem.
void ZoHotbar::AddCount(SceneObject& element, const HotbarSlot& slot, const Skill& skill) {
    std::vector<std::uint32_t> items;
    if (slot.item) {
        items = {slot.item};
    } else if (skill.Id) {
        // UseItem is added only if the list lacks it, because CountOf adds up every entry: with 7
        // listed twice, the stock of 7 would count double.
        items = ZoConsumableCatalog::ItemsFor(skill.Id);
        if (skill.UseItem && std::find(items.begin(), items.end(), skill.UseItem) == items.end())
            items.push_back(skill.UseItem);
    }
    // A skill that uses no items gets no number, which differs from a 0 for items that have run
    // out.
    if (items.empty()) return;
    const int count = CountOf(items);
    Label& label = AddText(element, "Count", std::to_string(count),
                           Centered({0.28f * slot.size, -0.27f * slot.size}, {30, 18}), 12, Color(1));
    // The number just written is kept with the label, so ShowCounts leaves it alone until the
    // stock changes.
    counts_.push_back({items, &label, count});
}

// Makes an empty disc and an empty text, and remembers them with the skill's id. ShowWaits gives
// them their content, so a new slot shows no cooldown until its next call.
void ZoHotbar::AddWait(SceneObject& element, std::uint32_t skill, float size) {
    Wait wait{.skill = skill};
    // At 0.82 of the slot the disc reaches just past the icon's 0.8 and so darkens the whole
    // picture.
    wait.fill = &AddImage(element, "CooldownFill", Centered({0, 0}, Vec2(0.82f * size)),
                          {.sprite = HotbarArt::Disc(),
                           .color = {0.05f, 0.06f, 0.1f, 0.72f},
                           .reveal = Reveal::Clockwise,
                           .amount = 0});
    wait.label = &AddText(element, "CooldownText", "", Centered({0, 0}, {0.9f * size, 0.45f * size}),
                          Rounded(0.28f * size, 12), {1, 0.95f, 0.55f, 1}, true);
    waits_.push_back(wait);
}

// Must follow AddIcon, because it looks the picture up by its path. A slot with letters in place
// of a picture has none to dim and gets just the label.
void ZoHotbar::AddRepeatMark(SceneObject& element, float size, bool runs) {
    if (SceneObject* icon = element.Path("SkillIconClip/SkillIcon"))
        icon->Get<Image>()->SetAlpha(runs ? 0.35f : 1);
    // The strip never gets lower than 11: a slot of 40 would give 9.6, a slot of 60 gives 14.4.
    const float height = std::max(11.0f, 0.24f * size);
    AddText(element, "AutoLabel", "AUTO",
            {.anchorMin = {0, 0},
             .anchorMax = {1, 0},
             .pivot = Corner::Bottom,
             .position = {0, 1},
             .size = {0, height}},
            Rounded(0.19f * size, 9), runs ? Color(0.45f, 1, 0.5f, 1) : Color(1, 0.92f, 0.6f, 1), true);
    if (!runs) return;
    const float side = std::max(12.0f, 0.3f * size);
    UiRect& tick = AddElement(element, "AutoTick", Place::At(Corner::TopRight, {-2, -2}, Vec2(side)));
    // Two bars make the tick. Both are held by their left end at the same point and turned about
    // it, so they meet there at any size: on a slot of 60 the side is 18, and the bars are 7.56
    // and 14.4 long and 3.6 thick.
    for (auto [length, turn] : {std::pair(0.42f, 135.0f), {0.8f, 50.0f}})
        AddImage(tick, "bar",
                 {.anchorMin = {0.38f, 0.18f},
                  .anchorMax = {0.38f, 0.18f},
                  .pivot = Corner::Left,
                  .size = {length * side, std::max(2.5f, 0.2f * side)}},
                 {.color = {0.35f, 1, 0.4f, 1}})
            .Rectangle()
            .SetTurn(turn);
}

// ---- Buttons

Button& ZoHotbar::AddControl(const std::string& name, Vec2 home, Vec2 size, const ImageStyle& style,
                             std::function<void()> click) {
    // The name is the key of a control: ControlPlace gets it together with the home place, and the
    // touch part hands the same name back when the control is edited.
    Button& button =
        AddButton(*panel_, name, Centered(ControlPlace(name, home, size), size), style, std::move(click));
    auto& touch = button.Owner().Add<HotbarTouch>();
    touch.hotbar = this;
    touch.control = name;
    return button;
}

void ZoHotbar::BuildFight() {
    // While the hotbar is edited, a tap chooses the button for its size.
    auto add = [this](const char* name, Vec2 home, void (ZoHotbar::*action)()) -> Button& {
        // The click keeps the name as a bare pointer, so add must be given string literals, which
        // outlive the button. With touchAlpha at 0 while editing, the clear parts of the ring can
        // be touched too.
        Button& button =
            AddControl(name, home, Vec2(pages_.ControlSize(name)),
                       {.sprite = HotbarArt::Ring(), .color = Color(0), .touchAlpha = editing_ ? 0 : 0.1f},
                       [this, name, action] { editing_ ? SelectControl(name) : (this->*action)(); });
        button.SetLook(ControlColors{
            .highlighted = {1, 0.95f, 0.82f, 1}, .pressed = {0.65f, 0.69f, 0.74f, 1}, .fadeSeconds = 0.08f});
        return button;
    };
    // Lays a drawn badge over the button and makes it the part that takes the press colours, in
    // place of the ring.
    auto badge = [](Button& button, bool target) -> ZoCombatButtonGraphic& {
        SceneObject& object = AddElement(button, "CombatBadge", Place::Fill()).Owner();
        auto& graphic = object.Add<ZoCombatButtonGraphic>();
        graphic.SetTarget(target);
        button.SetTarget(&graphic);
        return graphic;
    };

    Button& target = add("AutoTarget", TargetHome, &ZoHotbar::SelectWheelTarget);
    // Kept so that ShowFight can colour it by the state of the target.
    targetBadge_ = &badge(target, true);
    float size = pages_.ControlSize("AutoTarget");
    AddText(target, "Label", "HEDEF", Centered({0, -0.3f * size}, {0.9f * size, 0.2f * size}),
            Rounded(0.15f * size), {0.96f, 0.87f, 0.66f, 1}, true);

    Button& attack = add("BasicAttack", AttackHome, &ZoHotbar::Attack);
    size = pages_.ControlSize("BasicAttack");
    // The old picture went with the old panel. If the art cannot be loaded this stays empty, the
    // drawn badge is used instead, and ShowFight changes no picture.
    attackArt_ = nullptr;
    if (const auto art = ZoContentResources::Load<Sprite>("UI/Combat/attack_off")) {
        attackArt_ = &AddImage(attack, "AttackState", Place::Fill(), {.sprite = art, .keepAspect = true});
        attack.SetTarget(attackArt_.Get());
    } else {
        badge(attack, false);
    }
    // The words for "off" are just a start; ShowFight writes the real state and colour.
    attackText_ =
        &AddText(attack, "State", "ATAK KAPALI", Centered({0, -0.32f * size}, {0.8f * size, 0.16f * size}),
                 Rounded(0.1f * size), Color(1), true);
}

// Unlike the fight buttons these show their ring, in a warmer colour while the hotbar is edited.
Button& ZoHotbar::AddWheelButton(const std::string& name, Vec2 home, float size,
                                 std::function<void()> click) {
    return AddControl(name, home, Vec2(size),
                      {.sprite = HotbarArt::Ring(),
                       .color = editing_ ? Color(1, 0.9f, 0.66f, 1) : Color(1),
                       .touchAlpha = editing_ ? 0 : 0.1f},
                      std::move(click));
}

void ZoHotbar::BuildPageControls() {
    // Both are shifts added to the fixed home places. The arrows and the counter share one shift,
    // so they move as a group and stay 50 apart, at 5, 55 and 105.
    const Vec2 tools = stand_.tools, arrows = stand_.arrows;
    Button& tree =
        AddWheelButton("SkillTree", Vec2(-250, 150) + tools, 46, [] { HudActions::Run(HudAction::Skills); });
    AddText(tree, "WheelLabel", "SKILL", Place::Fill(3), 10, Color(1));
    AddPageArrow("PreviousSkillPage", Vec2(5, 155) + arrows, -1);
    // Pages are counted from 0, so the first one reads as 1.
    AddControlLabel("PageCounter",
                    std::to_string(pages_.Page() + 1) + " / " + std::to_string(HotbarPages::Count), 16,
                    Vec2(55, 155) + arrows, {40, 28});
    AddPageArrow("NextSkillPage", Vec2(105, 155) + arrows, 1);
    AddTextControl("EditMode", editing_ ? "BİTİR" : "DÜZEN", Vec2(-250, 205) + tools, 76,
                   [this] { ToggleEditing(); });
}

// A negative number of pages goes back, a positive one forward; Turn gets it as it is.
void ZoHotbar::AddPageArrow(const std::string& name, Vec2 home, int pages) {
    const Ref<Sprite> art = HotbarArt::PageArrow();
    Button& button = AddWheelButton(name, home, 58, [this, pages] { Turn(pages); });
    // Without the art the ring stays visible and a plain sign stands in it.
    if (!art) {
        AddText(button, "WheelLabel", pages < 0 ? "<" : ">", Place::Fill(3), 10, Color(1));
        return;
    }
    Image& arrow = AddImage(button, "PageChevron", Place::Fill(), {.sprite = art, .keepAspect = true});
    // One picture serves both ways: it is drawn for going back and mirrored for going forward.
    if (pages > 0) arrow.Rectangle().SetScale(Vec2(-1, 1));
    // The ring turns invisible but remains the button's own image, while the chevron takes over
    // the press colours.
    button.Owner().Get<Image>()->SetAlpha(0);
    button.SetTarget(&arrow);
    button.SetLook(ControlColors{
        .highlighted = {1, 0.92f, 0.72f, 1}, .pressed = {0.65f, 0.7f, 0.8f, 1}, .fadeSeconds = 0.08f});
}

// A label without a button, yet one that can be edited like the controls. Its ground is almost
// clear and takes touches only while editing, so in play it does not catch them.
Label& ZoHotbar::AddControlLabel(const std::string& name, std::string text, float font, Vec2 home,
                                 Vec2 size) {
    Image& ground = AddImage(*panel_, "HotbarLabel_" + name, Centered(ControlPlace(name, home, size), size),
                             {.color = Color(1, 1, 1, 0.01f), .touch = editing_});
    auto& touch = ground.Owner().Add<HotbarTouch>();
    touch.hotbar = this;
    touch.control = name;
    return AddText(ground, "WheelLabel", std::move(text), Place::Fill(), font, Color(1));
}

Button& ZoHotbar::AddTextControl(const std::string& name, const char* text, Vec2 home, float width,
                                 std::function<void()> click) {
    Button& button =
        AddControl(name, home, {width, 30}, {.color = {0.07f, 0.09f, 0.11f, 0.95f}}, std::move(click));
    // Only the object is renamed; the touch part keeps the plain name, by which editing knows the
    // control.
    button.Owner().SetName("HotbarEdit_" + name);
    button.Owner().Add<Outline>().Set({0.58f, 0.43f, 0.24f, 0.9f}, {1, -1});
    AddText(button, "WheelLabel", text, Place::Fill(2), 12, Color(1));
    return button;
}

// ---- What changes on it

int ZoHotbar::CountOf(const std::vector<std::uint32_t>& items) const {
    int count = 0;
    for (std::uint32_t item : items) count += SkillSupplies::CountBagItem(Session().Get(), item);
    return count;
}

// The bag is counted on each call, but a text is written only when its number differs from the one
// shown.
void ZoHotbar::ShowCounts() {
    for (Count& view : counts_) {
        const int count = CountOf(view.items);
        if (count == view.shown || !view.label) continue;
        view.shown = count;
        view.label->SetText(std::to_string(count));
    }
}

void ZoHotbar::ShowWaits() {
    // A rest of 0.02 seconds or less counts as over.
    constexpr float over = 0.02f;
    if (!casting_) return;
    for (Wait& view : waits_) {
        if (!view.fill || !view.label) continue;
        const auto [left, whole] = casting_->WaitFor(view.skill);
        const bool waits = left > over;
        // The disc shows the share still to wait: 3 of 12 seconds give 0.25. The lower bound on
        // the whole keeps a length of zero from dividing by zero.
        view.fill->SetAmount(waits ? Clamp01(left / std::max(whole, 0.05f)) : 0);
        // Tenths count below a second; they are told apart from seconds by their sign.
        const int shown = !waits ? -1 : left < 1 ? -2 - RoundToInt(left * 10) : int(std::ceil(left));
        if (shown == view.shown) continue;
        view.shown = shown;
        view.label->SetText(!waits     ? ""
                            : left < 1 ? Fixed(RoundEven(left * 10) / 10, 1)
                                       : std::to_string(shown));
    }
}

void ZoHotbar::ShowFight() {
    const auto* selector = TargetSelector::Current();
    const IDamageable* target = selector ? selector->CurrentTarget() : nullptr;
    // The colour for editing goes before the green of a living target; a dead target looks the
    // same as none.
    if (targetBadge_)
        targetBadge_->SetColor(editing_ && editedControl_ == "AutoTarget" ? Color(1, 0.78f, 0.42f, 1)
                               : target && target->IsAlive()              ? Color(0.55f, 1, 0.65f, 1)
                                                                          : Color(1));
    const bool attacks = combat_ && combat_->IsAutoAttacking();
    if (attackText_) {
        attackText_->SetText(attacks ? "ATAK AÇIK" : "ATAK KAPALI");
        attackText_->SetColor(attacks ? Color(1, 0.86f, 0.4f, 1) : Color(0.84f, 0.86f, 0.89f, 1));
    }
    if (!attackArt_) return;
    // Index 0 is the picture for off, 1 the one for on. They outlive every Build, and one that
    // failed to load is tried again on the next call, while the button keeps the picture it has.
    static Ref<Sprite> art[2];
    auto& shown = art[attacks];
    if (!shown)
        shown = ZoContentResources::Load<Sprite>(attacks ? "UI/Combat/attack_on" : "UI/Combat/attack_off");
    if (shown) attackArt_->SetSprite(shown);
}

}  // namespace ZoMobile
