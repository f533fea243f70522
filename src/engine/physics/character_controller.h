#pragma once

#include "engine/physics/collider.h"

namespace ZoMobile {
inline namespace Engine {

/// What a character touched on its way; bits.
enum Contact : unsigned { NoContact = 0, SideContact = 1, AboveContact = 2, BelowContact = 4 };

/// A standing capsule that walks: it slides along walls, follows the ground up to a slope and climbs low
/// steps. Falling is up to the caller, who moves it down. Disable it around a teleport.
class CharacterController final : public Collider {
public:
    Vec3 Center() const { return center_; }
    float Radius() const { return radius_; }
    float Height() const { return height_; }
    void Set(Vec3 center, float radius, float height);

    float steepest = 45;  ///< the slope in degrees that it still walks up
    float highestStep = 0.3f;

    /// Moves its object, and tells what it touched as bits of Contact.
    unsigned Move(Vec3 motion);
    /// Whether the last move ended on the ground.
    bool Grounded() const { return contacts_ & BelowContact; }

    template <class V>
    void Fields(V& field) {
        field("center", center_);
        field("radius", radius_);
        field("height", height_);
        field("steepest", steepest);
        field("highestStep", highestStep);
    }

private:
    Shape LocalShape() const override;
    struct Body;
    /// Out of what it stands in; gives the contacts.
    unsigned PushOut(Body& body) const;

    Vec3 center_{0};
    float radius_ = 0.5f, height_ = 2;
    unsigned contacts_ = NoContact;
};

}  // namespace Engine
}  // namespace ZoMobile
