#pragma once

#include <cstdint>
#include <vector>

#include "base/measuring/trace_context.h"
#include "engine/draw/renderers/renderer.h"
#include "quality/visual_part.h"

namespace ZoMobile {

enum class ZoVisualKind : int { Player, Bot, Npc, Effect };

/// Sits on the root of every remote player, bot, NPC and effect. The performance manager shows, hides and
/// slows down what is below through it.
class ZoPerformanceVisual final : public Component {
public:
    ZoVisualKind Kind = ZoVisualKind::Player;
    bool ProtectedEffect = false;  ///< never culled by distance
    bool SkillEffect = false;      ///< hidden when the player wants to see no skills
    TraceContext SkillTrace;       ///< what an effect was made for
    float BodyHeight = 2;          ///< in metres

    /// Adds it, or takes over the one that is there. Null while the current client has no manager.
    static ZoPerformanceVisual* Attach(SceneObject& actor, ZoVisualKind kind, bool protectedEffect = false,
                                       bool skillEffect = false);

    bool Visible() const { return budget_.visible; }
    void Apply(const VisualBudget& budget);
    /// Looks again for what is below; to be called when an actor was put together anew.
    void Refresh();
    /// Hidden by a skill, whatever the distance says.
    bool StealthHidden() const { return stealthHidden_; }
    void SetStealthHidden(bool hidden);
    /// It is visible again after it was hidden.
    Event<> Shown;

    /// The space that it takes, for the question whether a camera sees it.
    Bounds Box() const;
    /// As of the last Refresh.
    int AnimatedSkeletonCount() const { return skeletons_; }

    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class ZoPerformanceManager;
    /// Nobody looks at this world: the parts rest, and nothing else changes.
    void Rest();
    void Tell(const VisualBudget& budget);
    void ShowRenderers(bool shown);

    std::vector<Ref<Renderer>> renderers_;
    std::vector<Ref<VisualPart>> parts_;
    VisualBudget budget_, told_;
    int skeletons_ = 0;
    bool stealthHidden_ = false, collected_ = false;
    // The manager's memory of it.
    std::size_t place_ = 0;  ///< in its list
    bool inDistance_ = true;
    float lastInFrustum_ = 0, nextRefresh_ = 0;
};

/// For worn things that want to know cheaply whether their actor is hidden right now.
class ZoHiddenCheck {
public:
    bool Hidden(const SceneObject& owner);

private:
    Ref<ZoPerformanceVisual> visual_;
    float next_ = 0;
};

}  // namespace ZoMobile
