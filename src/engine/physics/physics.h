#pragma once

#include <memory>
#include <span>

#include "engine/physics/collider.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

using LayerMask = std::uint32_t;
constexpr LayerMask LayerBit(int layer) { return LayerMask{1} << layer; }
constexpr LayerMask AllLayers = ~LayerMask{0};
/// Casts see all layers but this one, unless they name their layers.
constexpr int UnseenLayer = 2;

enum class Triggers { Ignore, Include };

struct CastFilter {
    LayerMask layers = AllLayers & ~LayerBit(UnseenLayer);
    Triggers triggers = Triggers::Ignore;
};

/// The colliders of one world, for queries: nothing moves by itself here. Changes of colliders and of their
/// places count from the next query on.
class Physics {
public:
    Physics();
    ~Physics();
    static Physics& Of(World& world) { return world.Part<Physics>(); }
    /// Of the current world.
    static Physics& Here() { return Of(World::Current()); }

    RayHit Raycast(const Ray& ray, float distance, CastFilter filter = {});
    /// The nearest hit of each collider, in no order; the nearest colliders, if there is no room for all.
    /// Gives their number.
    std::size_t RaycastAll(const Ray& ray, float distance, std::span<RayHit> hits, CastFilter filter = {});
    RayHit SphereCast(const Ray& ray, float radius, float distance, CastFilter filter = {});
    std::size_t SphereCastAll(const Ray& ray, float radius, float distance, std::span<RayHit> hits,
                              CastFilter filter = {});
    /// Whether anything stands between two points.
    bool Blocked(Vec3 from, Vec3 to, CastFilter filter = {});

private:
    friend class Collider;
    friend class CharacterController;
    void Await(Collider& collider);
    void Remove(Collider& collider);
    void SortIn();
    /// Calls `hit` with all colliders whose boxes a thick ray meets, until it says no.
    template <class Visitor>
    void Along(const Ray& ray, float radius, float distance, CastFilter filter, Visitor visitor);
    void Within(const Bounds& box, const std::function<void(Collider&)>& visitor);
    static RayHit Sweep(Collider& collider, const Ray& ray, float radius, float distance);

    struct Inner;
    std::unique_ptr<Inner> inner_;
};

/// Makes the colliders known to scene and template files.
void RegisterPhysics();

}  // namespace Engine
}  // namespace ZoMobile
