/*
 * Finds the height of the ground by casting rays straight down. A query tries the overlays first,
 * then the terrain colliders listed for the point's 32-unit cell, then the single collider of a
 * town without a marker. The index of cells belongs to the current world, is built by the first
 * query that needs it, and is thrown out when the terrain marker is switched on or off or its
 * children change. Floors and bridges are found apart from this, with a physics ray over all
 * layers that keeps the hit nearest to the server's height.
 */
#include "world/terrain/ground.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>
#include <unordered_map>
#include <vector>

#include "actors/network_target.h"
#include "base/clock.h"
#include "base/measuring/timing.h"
#include "engine/physics/character_controller.h"
#include "engine/physics/physics.h"
#include "world/terrain/terrain_marker.h"

namespace ZoMobile {

namespace {

// Rays start at y = 500 and go down 2000, so only surfaces between 500 and -1500 are found.
constexpr float Top = 500, Depth = 2000;
constexpr float CellSize = 32;
constexpr float Lift = 0.03f;  ///< keeps things from sinking into the surface

// Floor, not a plain cast: x = -1 must fall in cell -1, while a cast would put it in cell 0 with 0
// to 31.
int CellOf(float coordinate) { return static_cast<int>(std::floor(coordinate / CellSize)); }
std::uint64_t KeyOf(int x, int z) {
    // Each half goes through 32 unsigned bits first, or the sign of a negative z would spill over
    // x. Cell (-1, 2) gives 0xFFFFFFFF00000002.
    return std::uint64_t{static_cast<std::uint32_t>(x)} << 32 | static_cast<std::uint32_t>(z);
}

/// The walkable surfaces of one world.
class GroundCache {
public:
    static GroundCache& Here() { return World::Current().Part<GroundCache>(); }

    bool Find(float x, float z, float& height) {
        Discover();
        // The first source that is hit wins, even if a later one lies higher there.
        return FindOverlay(x, z, height) || FindTerrain(x, z, height) || Hit(legacy_, x, z, height);
    }
    void AddOverlay(Collider& collider) {
        if (std::find(overlays_.begin(), overlays_.end(), &collider) == overlays_.end())
            overlays_.emplace_back(&collider);
    }
    void Invalidate() {
        // The old cells stay until the next query; clearing the wait as well lets that query
        // rebuild them at once.
        indexed_ = false;
        nextTry_ = 0;
    }

private:
    template <class T>
    static bool Hit(const Ref<T>& surface, float x, float z, float& height) {
        const Collider* collider = surface.Get();
        if (!collider || !collider->Running()) return false;
        const RayHit hit = collider->Raycast({{x, Top, z}, {0, -1, 0}}, Depth);
        if (hit) height = hit.point.y;
        return bool(hit);
    }

    bool FindOverlay(float x, float z, float& height) {
        // Backwards, so the newest is asked first and erasing a destroyed one moves only entries
        // already visited.
        for (std::size_t i = overlays_.size(); i-- > 0;) {
            const Collider* collider = overlays_[i].Get();
            if (!collider) {
                overlays_.erase(overlays_.begin() + static_cast<std::ptrdiff_t>(i));
                continue;
            }
            const Bounds box = collider->WorldBounds();
            // Spares the ray for overlays that lie elsewhere.
            const bool above =
                std::abs(x - box.center.x) <= box.extents.x && std::abs(z - box.center.z) <= box.extents.z;
            if (above && Hit(overlays_[i], x, z, height)) return true;
        }
        return false;
    }

    bool FindTerrain(float x, float z, float& height) const {
        if (!marker_) return false;
        // One cell is enough, since Index lists a collider in each cell its box touches.
        const auto cell = cells_.find(KeyOf(CellOf(x), CellOf(z)));
        if (cell == cells_.end()) return false;
        return std::any_of(cell->second.begin(), cell->second.end(),
                           [&](const auto& surface) { return Hit(surface, x, z, height); });
    }

    void Discover() {
        // A filled index holds while its marker lives. Otherwise the search runs at most once a
        // second, however many queries come; the old town never fills the cells, so it is looked
        // up again at that pace.
        if ((indexed_ && marker_) || Clock::UnscaledTime() < nextTry_) return;
        nextTry_ = Clock::UnscaledTime() + 1;
        cells_.clear();
        legacy_ = nullptr;
        const World& world = World::Current();
        marker_ = world.Find<WorldTerrainMarker>();
        if (marker_) {
            for (MeshCollider* collider : marker_->Owner().AllBelow<MeshCollider>()) Index(*collider);
        } else if (const SceneObject* town = world.FindNamed("Ground_Havelmere_RealTerrain")) {
            legacy_ = town->Get<MeshCollider>();  // the old town has no marker
        }
        // Colliders without a mesh are not indexed. If that leaves no cells, the search is
        // repeated a second later.
        indexed_ = !cells_.empty();
    }

    void Index(MeshCollider& collider) {
        if (!collider.Mesh()) return;
        const Bounds box = collider.WorldBounds();
        const Vec3 low = box.Min(), high = box.Max();
        // A box from x = -10 to 40 is listed in columns -1, 0 and 1.
        for (int x = CellOf(low.x); x <= CellOf(high.x); ++x)
            for (int z = CellOf(low.z); z <= CellOf(high.z); ++z) cells_[KeyOf(x, z)].emplace_back(&collider);
    }

    std::unordered_map<std::uint64_t, std::vector<Ref<MeshCollider>>> cells_;
    std::vector<Ref<Collider>> overlays_;
    Ref<WorldTerrainMarker> marker_;
    Ref<MeshCollider> legacy_;
    float nextTry_ = 0;
    bool indexed_ = false;
};

}  // namespace

bool WorldGround::IsActor(const Collider& collider) {
    return dynamic_cast<const CharacterController*>(&collider) ||
           collider.Owner().GetAbove<NetworkTarget>(Among::All);
}

bool WorldGround::TryGetHeight(float x, float z, float& height) {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::Ground);
    height = 0;
    return GroundCache::Here().Find(x, z, height);
}

// Samples the middle and then two opposite points along each axis. `reach` must be above 0, as the
// slope is divided by it.
std::optional<WorldGround::Rest> WorldGround::TryRest(float x, float z, float reach) {
    constexpr float steepest = 1, mostLift = 0.15f;
    Rest rest;
    if (!TryGetHeight(x, z, rest.height)) return {};
    // Returns the slope along one axis and, on the way, raises rest.lift. With a reach of 2 and
    // sides at 1.1 and 1.3 the slope is 0.2 / 4 = 0.05.
    const auto rise = [&](float east, float north) {
        float low = 0, high = 0;
        if (!TryGetHeight(x - east, z - north, low) || !TryGetHeight(x + east, z + north, high)) return 0.0f;
        const float slope = (high - low) / (2 * reach);
        // Steeper than 45 degrees counts as a step: this axis stays level and adds no lift.
        if (std::abs(slope) > steepest) return 0.0f;
        // The lift so far is the lower bound, so the second axis can only raise it, and it is
        // never negative. Sides averaging 1.2 around a middle of 1.0 lift by 0.2; with a reach of
        // 2 the limit is 0.3.
        rest.lift = std::clamp((low + high) / 2 - rest.height, rest.lift, mostLift * reach);
        return slope;
    };
    const float east = rise(reach, 0), north = rise(0, reach);
    // The normal of a plane that rises by `east` per unit of x and `north` per unit of z; two
    // zeros give straight up.
    rest.up = glm::normalize(Vec3(-east, 1, -north));
    return rest;
}

bool WorldGround::TryGetStructureHeight(float x, float z, float serverY, float terrainY, float& height) {
    height = terrainY;
    // Closer to the terrain than 0.3 the terrain itself is meant, and above 20 no structure is
    // looked for.
    if (serverY < terrainY + 0.3f || serverY > terrainY + 20) return false;
    std::array<RayHit, 16> hits;
    // Starts a little above the server's height, so a floor slightly higher is still met, and ends
    // at the terrain.
    const float top = serverY + 1.5f;
    const std::size_t count =
        Physics::Here().RaycastAll({{x, top, z}, {0, -1, 0}}, top - terrainY, hits, {.layers = AllLayers});
    bool found = false;
    for (const RayHit& hit : std::span(hits).first(count)) {
        const float y = hit.point.y;
        // With the terrain at 10 and the server at 14, only hits above 10.2 and up to 14.7 count.
        if (y <= terrainY + 0.2f || y > serverY + 0.7f) continue;
        // The hit nearest to the server's height wins, not the highest, so a bridge overhead
        // doesn't replace the floor below it.
        if (found && std::abs(y - serverY) >= std::abs(height - serverY)) continue;
        if (IsActor(*hit.collider)) continue;
        height = y;
        found = true;
    }
    return found;
}

Vec3 WorldGround::PlaceOnTerrain(Vec3 position) {
    float terrain = 0, surface = 0;
    if (!TryGetHeight(position.x, position.z, terrain)) return position;
    // The result can be ignored: without a structure, `surface` holds the terrain's height.
    TryGetStructureHeight(position.x, position.z, position.y, terrain, surface);
    return {position.x, surface + Lift, position.z};
}

void WorldGround::AddOverlay(Collider& collider) { GroundCache::Here().AddOverlay(collider); }
void WorldGround::Invalidate() { GroundCache::Here().Invalidate(); }

void WorldTerrainMarker::OnEnabled() { WorldGround::Invalidate(); }
void WorldTerrainMarker::OnDisabled() { WorldGround::Invalidate(); }
void WorldTerrainMarker::OnChildrenChanged() { WorldGround::Invalidate(); }

}  // namespace ZoMobile
