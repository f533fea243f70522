#pragma once

#include "control/skills/skill_casting.h"
#include "ui/window.h"

namespace ZoMobile {

class SkillSheet;
class ZoHotbar;

/// The skills of the own class by their trees, with the points to spend there. Taps and drags put skills on
/// the hotbar.
class ZoSkillWindow final : public ZoWindow {
public:
    using Skill = ZoSkillCatalog::Skill;
    ZoSkillWindow();
    ~ZoSkillWindow() override;

    void OnFrame() override;

private:
    /// The trees that points are spent in.
    static constexpr int FirstTree = 5, MasterTree = 8, PageSize = 8;

    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void OnOpened() override;
    void OnClosed() override;
    void AddQuickPoints(UiRect& window);

    /// Before the next frame, unless a skill is being dragged out of it.
    void Redraw() { stale_ = true; }
    void Render();
    void DrawPoints(const SkillSheet& sheet);
    void DrawTabs(const SkillSheet& sheet);
    void DrawSkills(const SkillSheet& sheet);
    void DrawCell(const SkillSheet& sheet, const Skill& skill, int cell);
    void DrawChosen(const SkillSheet& sheet);
    void DrawQuestions(const SkillSheet& sheet);
    void ShowStatus();
    /// A click that changes what the window shows.
    std::function<void()> Then(std::function<void()> change);

    /// Free ones for 0.
    int Points(int tree) const;
    int Level() const;
    int Room(int tree) const;
    bool CanAddSkillPoint(int tree) const { return Points(0) > 0 && Room(tree) > 0; }
    void AllocateSkillPoints(int tree, int count);
    std::string TreeName(int tree) const;
    std::uint32_t Chosen() const;
    void Say(std::string message);

    Ref<SkillCasting> casting_;
    int tree_ = 0, page_ = 0;  ///< tree 0 are skills that come with the level
    int spending_ = 0;         ///< the tree that is asked about, or 0
    bool askingReset_ = false, stale_ = false;
    std::array<int, 10> shownPoints_{};  ///< and the level
    ZoUif::Node layout_;
    Ref<UiRect> sheet_;
    Ref<ZoHotbar> hotbar_;
    Ref<Label> message_, duration_;
    float nextStatus_ = 0;
};

}  // namespace ZoMobile
