#pragma once

#include "control/skills/skill_casting.h"
#include "ui/window.h"

namespace ZoMobile {

/// The skills of the own class by their trees, with the points to spend there. Taps and drags put skills on
/// the hotbar.
class ZoSkillWindow final : public ZoWindow {
public:
    using Skill = ZoSkillCatalog::Skill;
    ZoSkillWindow();

    void OnFrame() override;

private:
    /// The trees that points are spent in.
    static constexpr int FirstTree = 5, MasterTree = 8, PageSize = 8;

    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void OnOpened() override;
    void BuildPoints(LayoutView& view);
    void BuildTabs(LayoutView& view);
    void BuildSkills(LayoutView& view);

    void Redraw();
    void ShowPoints();
    void ShowSkills();
    void ShowSelected();
    void ShowStatus();

    /// Free ones for 0.
    int Points(int tree) const;
    int Level() const;
    int Room(int tree) const;
    bool CanAddSkillPoint(int tree) const { return Points(0) > 0 && Room(tree) > 0; }
    void AllocateSkillPoints(int tree, int count);
    std::string TreeName(int tree);
    std::vector<const Skill*> Listed() const;
    void Select(int cell);
    void Say(std::string message);

    Ref<SkillCasting> casting_;
    int tree_ = 0, page_ = 0;  ///< tree 0 are skills that come with the level
    int spending_ = 0;         ///< the tree that is asked about, or 0
    std::uint32_t selected_ = 0;
    float nextStatus_ = 0;
};

}  // namespace ZoMobile
