#pragma once

#include <array>
#include <map>
#include <memory>

#include "core/session_follower.h"
#include "hud/state/falling_fill.h"
#include "ui/layout/layout_view.h"

namespace ZoMobile {

class NetworkTarget;
struct IDamageable;
struct MagicProcessInfo;

/// Whom the player has selected: name, life and what it suffers from, at the top of the screen.
class ZoTargetBar final : public SessionFollower {
public:
    /// How far it reaches down, for what hangs below it; 0 while it is hidden.
    static float VisibleTopHeight();

    ZoTargetBar();
    ~ZoTargetBar() override;
    void OnCreated() override;
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { ailments_.clear(); }

    void Build();
    void AddClearButton();
    /// Null hides the bar.
    void Show(SceneObject* target);
    /// The frame and bar that suit the target now.
    void LayOut();
    void Fit();
    /// The mark of a player who leads by national points, or of its nation.
    void ShowRank();
    void TurnRing();
    /// Pushes the quick bar of the automatic hunt out of the way.
    void AvoidGenie();
    void FollowLife(IDamageable& life);
    void ShowNumbers();
    void RequestLife(bool atOnce);
    void TakeMagic(const MagicProcessInfo& magic);

    const NetworkTarget* Who() const;
    /// Which of the styles shows its life.
    int StyleOfLife();
    /// Forgotten when it ends, or with the life of the target.
    int Ailment();

    /// A skill that goes on working on somebody.
    struct Suffering {
        int state = 0;
        float until = 0;
    };

    static constexpr int Frames = 12, Styles = 13;
    std::unique_ptr<LayoutView> view_;
    std::array<LayoutPart, Styles> styles_;
    Ref<Label> name_, health_;
    Ref<SceneObject> drops_, playerActions_;
    float topInset_ = 0;
    Ref<Image> mark_, ring_;
    int ringStep_ = -1;

    Ref<SceneObject> target_;
    int frame_ = -1, style_ = -1;
    FallingFill life_;
    int hp_ = 0, most_ = 0;
    bool lifeKnown_ = false;
    float nextRequest_ = 0, nextGenieCheck_ = 0, width_ = 0;
    std::map<int, Suffering> ailments_;
};

}  // namespace ZoMobile
