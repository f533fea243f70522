#pragma once

#include "engine/physics/placed_shape.h"
#include "engine/scene/component.h"
#include "engine/scene/scene_object.h"

struct btDbvtNode;

namespace ZoMobile {
inline namespace Engine {

class Collider;
class Physics;

/// What a cast found; reads as false when that is nothing.
struct RayHit {
    Vec3 point{0}, normal{0};
    float distance = 0;
    Collider* collider = nullptr;

    explicit operator bool() const { return collider != nullptr; }
    SceneObject& Object() const;
};

/// A shape that casts can hit. Its size follows the scale of its object; a moved one is hit at its new place
/// at once. A trigger is only hit by casts that ask for triggers.
class Collider : public Component {
public:
    bool Trigger() const { return trigger_; }
    void SetTrigger(bool trigger) { trigger_ = trigger; }

    /// The nearest hit with this collider alone, whatever its layer. A ray that starts inside a box, sphere
    /// or capsule does not hit it.
    RayHit Raycast(const Ray& ray, float distance) const;
    Bounds WorldBounds() const;

    void OnEnabled() override;
    void OnDisabled() override;
    void OnPlaceChanged() override { Changed(); }

protected:
    /// In the object's own space.
    struct Shape {
        PlacedShape::Kind kind = PlacedShape::Box;
        Vec3 center{0}, halfSize{0};
        float radius = 0, height = 0;  ///< of a capsule, with its ends
        int axis = 1;                  ///< none for a sphere, which has no length
        const CollisionMesh* mesh = nullptr;
    };
    virtual Shape LocalShape() const = 0;
    /// To be called after every change of the shape.
    void Changed();

    bool trigger_ = false;

private:
    friend class Physics;
    friend class CharacterController;
    const PlacedShape& Place() const;
    /// `direction` has a length of 1.
    RayHit Hit(Vec3 origin, Vec3 direction, float distance) const;

    mutable PlacedShape placed_;
    mutable bool stale_ = true;
    bool waiting_ = false;  ///< for its world to sort it in
    Physics* physics_ = nullptr;
    btDbvtNode* leaf_ = nullptr;
};

class BoxCollider final : public Collider {
public:
    Vec3 Center() const { return center_; }
    Vec3 Size() const { return size_; }
    void Set(Vec3 center, Vec3 size);

    template <class V>
    void Fields(V& field) {
        field("center", center_);
        field("size", size_);
        field("trigger", trigger_);
    }

private:
    Shape LocalShape() const override;
    Vec3 center_{0}, size_{1};
};

class SphereCollider final : public Collider {
public:
    Vec3 Center() const { return center_; }
    float Radius() const { return radius_; }
    void Set(Vec3 center, float radius);

    template <class V>
    void Fields(V& field) {
        field("center", center_);
        field("radius", radius_);
        field("trigger", trigger_);
    }

private:
    Shape LocalShape() const override;
    Vec3 center_{0};
    float radius_ = 0.5f;
};

class CapsuleCollider final : public Collider {
public:
    Vec3 Center() const { return center_; }
    float Radius() const { return radius_; }
    float Height() const { return height_; }  ///< from end to end
    int Axis() const { return axis_; }        ///< 0 to 2 for x, y, z
    void Set(Vec3 center, float radius, float height, int axis = 1);

    template <class V>
    void Fields(V& field) {
        field("center", center_);
        field("radius", radius_);
        field("height", height_);
        field("axis", axis_);
        field("trigger", trigger_);
    }

private:
    Shape LocalShape() const override;
    Vec3 center_{0};
    float radius_ = 0.5f, height_ = 2;
    int axis_ = 1;
};

class MeshCollider final : public Collider {
public:
    const Ref<CollisionMesh>& Mesh() const { return mesh_; }
    void SetMesh(Ref<CollisionMesh> mesh);

    template <class V>
    void Fields(V& field) {
        field("mesh", mesh_);
        field("trigger", trigger_);
    }

private:
    Shape LocalShape() const override;
    Ref<CollisionMesh> mesh_;
};

}  // namespace Engine
}  // namespace ZoMobile
