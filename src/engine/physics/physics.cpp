/*
 * Answers ray, sphere and box queries against the colliders of a world, whose boxes stand in a
 * Bullet tree. Changed colliders are put on a list by Await, and SortIn brings them into the tree
 * at the start of the next query. Along walks the tree and passes on colliders whose box, layer
 * and trigger setting fit; the casts then test the exact shape and keep the nearest hit, or
 * several through NearestHits. The queries of one Physics share a stack for the walk, so no
 * visitor may start another query on it.
 */
#include "engine/physics/physics.h"

#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <BulletCollision/CollisionDispatch/btCollisionWorld.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>

#include <algorithm>

#include "base/measuring/timing.h"
#include "engine/physics/character_controller.h"
#include "engine/physics/library_types.h"
#include "engine/physics/navigation.h"
#include "engine/physics/solid.h"
#include "engine/scene/component_types.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

/// Fills the caller's room. Once that is full, what is nearer takes the place of the farthest.
class NearestHits {
public:
    NearestHits(std::span<RayHit> room, float distance) : room_(room), reach_(room.empty() ? 0 : distance) {}

    /// Only what is nearer counts any more.
    float Reach() const { return reach_; }
    std::size_t Count() const { return count_; }
    // The room is a heap with the farthest hit in front. With room for two, 7 and 3 fill it and
    // the reach becomes 7; a hit at 5 then replaces the 7 and the reach becomes 5. The new hit is
    // not compared with the farthest, so callers must test only as far as Reach().
    void Add(const RayHit& hit) {
        if (!hit || room_.empty()) return;
        if (count_ == room_.size())
            std::ranges::pop_heap(room_, {}, &RayHit::distance);
        else
            ++count_;
        room_[count_ - 1] = hit;
        std::ranges::push_heap(room_.first(count_), {}, &RayHit::distance);
        if (count_ == room_.size()) reach_ = room_.front().distance;
    }

private:
    std::span<RayHit> room_;
    float reach_;
    std::size_t count_ = 0;
};

}  // namespace

struct Physics::Inner {
    btDbvt tree;  ///< the boxes around all colliders
    // Not owned: a collider must be taken out with Remove before it dies. One listed twice does no
    // harm, as SortIn inserts it the first time and updates it the second.
    std::vector<Collider*> waiting;
    // Kept, so that queries allocate nothing.
    btAlignedObjectArray<const btDbvtNode*> stack;
};

Physics::Physics() : inner_(std::make_unique<Inner>()) {}
Physics::~Physics() = default;

void Physics::Await(Collider& collider) {
    collider.waiting_ = true;
    inner_->waiting.push_back(&collider);
}

// Both marks are cleared on the way, so a second call does nothing and a later Await starts
// afresh.
void Physics::Remove(Collider& collider) {
    if (collider.leaf_) inner_->tree.remove(std::exchange(collider.leaf_, nullptr));
    if (std::exchange(collider.waiting_, false)) std::erase(inner_->waiting, &collider);
}

// A collider with a leaf is moved within the tree, and a new one gets its leaf, whose data leads
// Visit back to the collider.
void Physics::SortIn() {
    for (Collider* collider : inner_->waiting) {
        collider->waiting_ = false;
        Bounds box = collider->WorldBounds();
        btDbvtVolume volume = btDbvtVolume::FromMM(As<btVector3>(box.Min()), As<btVector3>(box.Max()));
        if (collider->leaf_)
            inner_->tree.update(collider->leaf_, volume);
        else
            collider->leaf_ = inner_->tree.insert(volume, collider);
    }
    inner_->waiting.clear();
}

// Hands the tree's leaves to a visitor. The cast holds because SortIn stores a plain Collider
// pointer as the leaf's data.
template <class Visitor>
struct Visit final : btDbvt::ICollide {
    explicit Visit(Visitor& visitor) : visitor(visitor) {}
    void Process(const btDbvtNode* leaf) override { visitor(*static_cast<Collider*>(leaf->data)); }
    Visitor& visitor;
};

// The direction must have length 1, as distances are counted along it. The walk covers the full
// distance even after a hit; visitors shorten only their own exact tests.
template <class Visitor>
void Physics::Along(const Ray& ray, float radius, float distance, CastFilter filter, Visitor visitor) {
    const auto measured = ZoRuntimeTiming::Measure(FrameMarker::Physics);
    Vec3 direction = ray.direction;
    if (direction == Vec3(0)) return;
    SortIn();
    auto chosen = [&](Collider& collider) {
        bool seen = filter.layers & LayerBit(collider.Owner().Layer());
        if (seen && (!collider.trigger_ || filter.triggers == Triggers::Include)) visitor(collider);
    };
    Visit<decltype(chosen)> visit(chosen);
    btVector3 inverse;
    unsigned int signs[3];
    for (int axis = 0; axis < 3; ++axis) {
        // A large number stands in for 1 / 0, since infinity times zero would put NaN into the box
        // test. The signs tell which side of a box the ray comes to first.
        inverse[axis] = direction[axis] == 0 ? BT_LARGE_FLOAT : 1 / direction[axis];
        signs[axis] = inverse[axis] < 0;
    }
    btVector3 thick(radius, radius, radius);
    // Each box grows by the radius on all sides: with 0.5, one from 1 to 2 is tested as 0.5 to
    // 2.5. Near its corners this lets through more than the sphere touches, which the exact test
    // sorts out.
    inner_->tree.rayTestInternal(inner_->tree.m_root, As<btVector3>(ray.origin),
                                 As<btVector3>(ray.At(distance)), inverse, signs, distance, -thick, thick,
                                 inner_->stack, visit);
}

RayHit Physics::Raycast(const Ray& ray, float distance, CastFilter filter) {
    // Made length 1 here, so a caller's direction of length 5 does not stretch the distance.
    Ray straight{ray.origin, Normalized(ray.direction)};
    RayHit nearest;
    Along(straight, 0, distance, filter, [&](Collider& collider) {
        // Only what is nearer counts any more.
        float reach = nearest ? nearest.distance : distance;
        // Colliders come in the tree's order, not by distance. After a hit at 4, the next ones are
        // tested only up to 4.
        if (RayHit hit = collider.Hit(straight.origin, straight.direction, reach)) nearest = hit;
    });
    return nearest;
}

std::size_t Physics::RaycastAll(const Ray& ray, float distance, std::span<RayHit> hits, CastFilter filter) {
    Ray straight{ray.origin, Normalized(ray.direction)};
    NearestHits nearest(hits, distance);
    Along(straight, 0, distance, filter, [&](Collider& collider) {
        // Misses are handed over too, and Add drops them.
        nearest.Add(collider.Hit(straight.origin, straight.direction, nearest.Reach()));
    });
    return nearest.Count();
}

RayHit Physics::SphereCast(const Ray& ray, float radius, float distance, CastFilter filter) {
    Ray straight{ray.origin, Normalized(ray.direction)};
    RayHit nearest;
    Along(straight, radius, distance, filter, [&](Collider& collider) {
        float reach = nearest ? nearest.distance : distance;
        if (RayHit hit = Sweep(collider, straight, radius, reach)) nearest = hit;
    });
    return nearest;
}

std::size_t Physics::SphereCastAll(const Ray& ray, float radius, float distance, std::span<RayHit> hits,
                                   CastFilter filter) {
    Ray straight{ray.origin, Normalized(ray.direction)};
    NearestHits nearest(hits, distance);
    Along(straight, radius, distance, filter,
          [&](Collider& collider) { nearest.Add(Sweep(collider, straight, radius, nearest.Reach())); });
    return nearest.Count();
}

bool Physics::Blocked(Vec3 from, Vec3 to, CastFilter filter) {
    float distance = glm::distance(from, to);
    // The distance is measured before Raycast normalizes the direction, so the ray ends at `to`
    // and what stands behind it does not count.
    return static_cast<bool>(Raycast({from, to - from}, distance, filter));
}

// Moves a sphere along the ray against one collider. Bullet gives the hit as a share of the way:
// 0.25 of 8 m is a distance of 2, travelled by the sphere's centre.
RayHit Physics::Sweep(Collider& collider, const Ray& ray, float radius, float distance) {
    struct Nearest final : btCollisionWorld::ConvexResultCallback {
        btScalar addSingleResult(btCollisionWorld::LocalConvexResult& hit, bool inWorld) override {
            // Lowering this makes Bullet pass over farther hits, such as those of a mesh's other
            // triangles, and makes hasHit() true.
            m_closestHitFraction = hit.m_hitFraction;
            btVector3 turned =
                inWorld ? hit.m_hitNormalLocal
                        : hit.m_hitCollisionObject->getWorldTransform().getBasis() * hit.m_hitNormalLocal;
            normal = Ours(turned);
            point = Ours(hit.m_hitPointLocal);
            return hit.m_hitFraction;
        }
        Vec3 normal{0}, point{0};
    } nearest;
    btSphereShape sphere(radius);
    btTransform from(btQuaternion::getIdentity(), As<btVector3>(ray.origin));
    btTransform to(btQuaternion::getIdentity(), As<btVector3>(ray.At(distance)));
    // The object and the shape last only for this call, so the callback copies what it needs from
    // a hit. If AsSolid has no solid to offer, this never runs and the result is no hit.
    auto sweep = [&](btCollisionShape& shape, const btTransform& place) {
        btCollisionObject object;
        object.setCollisionShape(&shape);
        object.setWorldTransform(place);
        btCollisionWorld::objectQuerySingle(&sphere, from, to, &object, &shape, place, nearest, 0);
    };
    AsSolid(collider.Place(), std::ref(sweep));
    if (!nearest.hasHit()) return {};
    return {nearest.point, nearest.normal, nearest.m_closestHitFraction * distance, &collider};
}

// Goes by boxes alone and without a filter: the visitor also gets triggers and colliders of every
// layer, and must test the exact shape itself if that matters.
void Physics::Within(const Bounds& box, const std::function<void(Collider&)>& visitor) {
    const auto measured = ZoRuntimeTiming::Measure(FrameMarker::Physics);
    SortIn();
    Visit visit(visitor);
    btDbvtVolume volume = btDbvtVolume::FromMM(As<btVector3>(box.Min()), As<btVector3>(box.Max()));
    inner_->tree.collideTVNoStackAlloc(inner_->tree.m_root, volume, inner_->stack, visit);
}

void RegisterPhysics() {
    ComponentTypes::Register<BoxCollider>("BoxCollider");
    ComponentTypes::Register<SphereCollider>("SphereCollider");
    ComponentTypes::Register<CapsuleCollider>("CapsuleCollider");
    ComponentTypes::Register<MeshCollider>("MeshCollider");
    ComponentTypes::Register<CharacterController>("CharacterController");
    RegisterNavigation();
}

}  // namespace Engine
}  // namespace ZoMobile
