#pragma once

#include "engine/scene/component.h"
#include "hud/state/sliding_fill.h"
#include "hud/state/state_icons.h"

namespace ZoMobile {

class CharacterStats;
class LayoutView;

/// The player's panel in the upper left corner: name and level, life and mana, where the character is, and a
/// row of icons.
class ZoStateBar final : public Component {
public:
    static constexpr float Scale = 1.65f;

    // Those of the current client, beside which other windows put small icons of their own; null while they
    // cannot be seen.
    static UiRect* FpsRect();
    static UiRect* ReporterRect();
    /// How many private messages wait.
    static void ShowUnread(int total);

    ZoStateBar();
    ~ZoStateBar() override;
    void OnCreated() override;
    void OnFrame() override;

private:
    void Build();
    void PrepareAilments();
    void AddWebsite();
    void MoveContentToCorner();
    /// Beside what covers the edge of a phone's screen.
    void StayInSight();
    void BindStats();
    void ShowLife(int now, int most);
    void ShowMana(int now, int most);
    /// What ails the character colours its life.
    void ShowStatus();
    void ShowIdentity();
    void ShowBurning();
    void ShowLocation();

    std::unique_ptr<LayoutView> view_;
    Ref<CharacterStats> stats_;
    Rect safeArea_;
    SlidingFill life_, mana_, burning_;
    int shownBurning_ = -1;
    std::string_view status_;  ///< the bar that takes the place of the plain one
    int level_ = -1;           ///< as it is shown
    std::string name_;
    Ref<Label> location_;
    double locationAt_ = 0;
    StateIcons icons_;
};

}  // namespace ZoMobile
