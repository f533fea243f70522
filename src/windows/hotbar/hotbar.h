#pragma once

#include <functional>
#include <string>
#include <vector>

#include "control/skills/skill_casting.h"
#include "control/targets/world_taps.h"
#include "engine/canvas/elements.h"
#include "windows/hotbar/hotbar_pages.h"

namespace ZoMobile {

class CombatController;
class ZoCombatButtonGraphic;

/// The hotbar at the lower right of the world: pages of skills and items, the buttons of a fight, and the way
/// to the skill window. One for each client; see HudParts.
class ZoHotbar final : public SessionFollower, public TapShield {
public:
    using Skill = ZoSkillCatalog::Skill;

    // Stored.
    static bool Shown();
    static void ToggleShown();

    // What was chosen elsewhere goes into the slot that is tapped next, or that has waited for it.
    void ChooseSkill(const Skill& skill);
    std::uint32_t ChosenSkill() const { return chosenSkill_; }
    void ForgetWaitingSlot() { waiting_ = -1; }
    /// A skill that is dragged out of its window is chosen, and stays so when it is dropped beside the slots.
    void BeginSkillDrag(std::uint32_t skillId);
    void EndSkillDrag();
    bool DraggingSkill() const { return draggingSkill_; }
    Event<> OnChoiceChanged;
    /// False for what no slot can use.
    static bool SelectInventoryItem(std::uint32_t itemId);
    bool AssignSkill(std::uint32_t skillId, int slot);
    bool AssignItem(std::uint32_t itemId, int slot);
    /// An item without a skill of its own can still be put on by its slot.
    bool CanHotbarEquip(std::uint32_t itemId) const;

    bool Covers(Vec2 pixel) const override;

    void Press(int slot);
    /// The slot that was pressed within the last two seconds, or null.
    const UiRect* JustPressed() const;
    /// Before the next frame, with everything as it is then.
    void Redraw() { stale_ = true; }

    // ---- For the elements on it

    /// So many more fingers are on them. While any is, the bar stays as it is: a tap would be lost with it.
    void Hold(int fingers) { held_ += fingers; }
    /// A finger came down on a slot whose skill is aimed at the ground.
    bool BeginAiming(int slot, const PointerEvent& event);
    bool Editing() const { return editing_; }
    Vec2 Within(Vec2 position, float size) const;
    void Move(int slot, const std::string& control, Vec2 position);

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    static constexpr Rect Whole{-300, -285, 600, 570};  ///< from its middle
    static constexpr Vec2 AttackHome{220, -145}, TargetHome{268, -15};
    static constexpr float Margin = 12;

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { LoadPages(); }
    void LoadPages();
    void FindFighter();
    void Choose(std::uint32_t skill, std::uint32_t item);
    HotbarSlot* Slot(int index);
    Skill SkillOf(const HotbarSlot& slot) const;
    void Turn(int pages);
    void SelectWheelTarget();
    void Attack();
    // Where it stands; hotbar_place.cpp.
    struct Spot {
        float scale = 1;
        Vec2 middle{0};
        friend bool operator==(const Spot&, const Spot&) = default;
    };
    struct Stand {
        Spot now, home;
        Vec2 tools{0}, arrows{0}, editing{0};  ///< how far those buttons have gone from their homes
        friend bool operator==(const Stand&, const Stand&) = default;
    };
    static Rect At(const Spot& spot, const Rect& part);
    Rect Needed() const;
    /// True when it stands elsewhere now: then what was put far away has to find its place again.
    bool Place();
    /// An element's middle as it is drawn: what the player has put beside the bar stays there while that
    /// makes way.
    Vec2 Seen(Vec2 position, float size) const;
    /// The same for a button, which may never have been moved from its home on the bar.
    Vec2 ControlPlace(const std::string& name, Vec2 home, Vec2 size);
    /// The other way round, for what has been put there.
    Vec2 Kept(Vec2 seen) const;

    // Drawing; hotbar_view.cpp.
    struct Wait {
        std::uint32_t skill;
        Ref<Image> fill;
        Ref<Label> label;
        int shown = -1;
    };
    struct Count {
        std::vector<std::uint32_t> items;
        Ref<Label> label;
        int shown;
    };
    void Build();
    void BuildSlot(int index, const HotbarSlot& slot);
    /// How many are left of what the slot uses up.
    void AddCount(SceneObject& element, const HotbarSlot& slot, const Skill& skill);
    void AddRepeatMark(SceneObject& element, float size, bool runs);
    void AddWait(SceneObject& element, std::uint32_t skill, float size);
    void BuildFight();
    void BuildPageControls();
    Button& AddControl(const std::string& name, Vec2 home, Vec2 size, const ImageStyle& style,
                       std::function<void()> click);
    Button& AddTextControl(const std::string& name, const char* text, Vec2 home, float width,
                           std::function<void()> click);
    Button& AddWheelButton(const std::string& name, Vec2 home, float size, std::function<void()> click);
    void AddPageArrow(const std::string& name, Vec2 home, int pages);
    Label& AddControlLabel(const std::string& name, std::string text, float font, Vec2 home, Vec2 size);
    int CountOf(const std::vector<std::uint32_t>& items) const;
    void ShowWaits();
    void ShowCounts();
    void ShowFight();

    // Editing; hotbar_editing.cpp.
    void BuildEditing();
    void ToggleEditing();
    void AddSlot(HotbarSlot slot, const char* notice);
    void AddRepeated(ZoCombatSkillRules::Repeated kind);
    void RemoveSlot();
    void Resize(float by);
    void ChangeShape();
    void Nudge(Vec2 by);
    void SelectControl(const std::string& control);
    std::string SizeLabel();

    Ref<UiRect> panel_;
    HotbarPages pages_;
    bool loaded_ = false;
    Ref<SkillCasting> casting_;
    Ref<CombatController> combat_;
    bool stale_ = true;
    int held_ = 0;
    std::vector<Wait> waits_;
    std::vector<Count> counts_;
    Ref<ZoCombatButtonGraphic> targetBadge_;
    Ref<Image> attackArt_;
    Ref<Label> attackText_;

    std::uint32_t chosenSkill_ = 0, chosenItem_ = 0;
    int pressed_ = -1;
    double pressedAt_ = 0;
    int waiting_ = -1;  ///< a slot that was tapped while it was empty
    bool draggingSkill_ = false;
    Stand stand_;

    bool editing_ = false;
    int editedSlot_ = -1;
    std::string editedControl_;
};

}  // namespace ZoMobile
