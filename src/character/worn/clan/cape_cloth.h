#pragma once

#include <optional>

#include "character/worn/clan/cloth_grid.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

inline namespace Engine {
class MeshRenderer;
}

/// Asked of an actor: whoever knows better how it gets on than its places tell.
struct CapeMovementSource {
    virtual ~CapeMovementSource() = default;
    /// Nothing while it does not move the actor.
    virtual std::optional<CapeMovement> CapeMovementNow() const = 0;
};

/// Moves the mesh of a cape like cloth, while it is near and in view. Else it shows the shape it was made in.
class ZoCapeCloth final : public Component {
public:
    static constexpr int AfterAnimationOrder = WornThingsOrder + 1;
    static constexpr int MaxCapesPerFrame = 48;
    static constexpr float MaxDistance = 30;

    /// Measures the body as it stands. A mesh that is no grid of 45 points is logged, and stays stiff.
    void Init(SceneObject& body, SceneObject& pin);
    void SetFrozen(bool frozen);
    /// Whether a cape there in the current world is moved in this frame; each yes counts against the budget.
    static bool IsVisible(Vec3 position);

    bool AtRest() const { return atRest_; }
    /// Null for a stiff one.
    const ClothGrid* Grid() const { return grid_ ? &*grid_ : nullptr; }

    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    /// Finds the point of each vertex; nothing when they are no grid.
    std::optional<ClothGrid::Points> Weld(std::span<const Vec3> vertices);
    void BuildBodyProfile();
    void SnapToRest();
    void WriteMesh();
    CapeMovement MovementIn(float frameTime);

    Ref<SceneObject> body_, pin_;
    Ref<MeshRenderer> renderer_;
    Ref<CapeMovementSource> sourceMotion_;
    std::vector<std::uint8_t> meshToParticle_;
    bool frozen_ = false, atRest_ = true;

    float lastFrameTime_ = 0, previousFrameTime_ = 0, accumulated_ = 0;
    Vec3 lastBodyPosition_{0};
    Mat4 previousPin_{1}, olderPin_{1};
    int pinHistory_ = 0;  ///< how many of those two are known
    std::optional<ClothGrid> grid_;
};

}  // namespace ZoMobile
