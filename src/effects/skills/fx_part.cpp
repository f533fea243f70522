/*
 * Keeps the time and place of one part of an effect. Begin copies what it needs from the launch
 * and starts the clock; a derived class then calls Advance each frame and, when that returns an
 * age, asks Turn and PlaceAt where to put itself. Advance recycles the part at the end of its
 * life.
 */
#include "effects/skills/fx_part.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "engine/draw/drawing.h"

namespace ZoMobile {

const ZoSkillFxPartExtra& FxPart::Extra() const {
    static const ZoSkillFxPartExtra none;
    return extra_ ? *extra_ : none;
}

void FxPart::Begin(const PartLaunch& launch, float life) {
    extra_ = launch.part.Extra;
    anchor_ = launch.anchor;
    // A reference to a destroyed anchor reads as null, so this flag tells a lost anchor, which
    // ends the part, from none at all.
    hadAnchor_ = launch.anchor;
    heading_ = launch.anchor ? launch.heading : nullptr;
    destination_ = launch.destination;
    rotation_ = launch.rotation;
    origin_ = launch.start;
    anchorOffset_ = launch.anchor ? origin_ - launch.anchor->Position() : Vec3(0);
    velocity_ = rotation_ * VectorOf(Extra().velocity);
    acceleration_ = rotation_ * VectorOf(Extra().acceleration);
    born_ = Clock::Time();
    delay_ = std::max(launch.part.Start, 0.0f);
    life_ = life;
    Owner().SetLocalPosition(origin_);
    Owner().SetLocalRotation(NoTurn);
    Owner().SetLocalScale(Vec3(1));
}

std::optional<float> FxPart::Advance() {
    const float age = Clock::Time() - born_ - delay_;
    if (age >= life_ || (hadAnchor_ && !anchor_)) {
        Recycle();
        return {};
    }
    if (!Drawing::Visible(InWorld())) return {};
    if (age >= 0) return age;
    // Whoever bends its flight adds to where it stands, and its first sparks are born on the way from there.
    Owner().SetPosition(PlaceAt(0, 0, Turn()));
    return {};
}

Quat FxPart::Turn() const {
    const Vec3 flat = heading_ ? heading_->Forward() * Vec3(1, 0, 1) : Vec3(0);
    // The turn is relative to the launch: a heading that still faces as rotation_ does gives no
    // turn. One that looks straight up or down has no flat direction.
    return glm::dot(flat, flat) < 1e-4f ? NoTurn : LookRotation(flat) * glm::inverse(rotation_);
}

Vec3 FxPart::PlaceAt(float age, float flown, const Quat& turn) const {
    const Vec3 moved = Travelled(velocity_, acceleration_, age);
    // An anchor outranks a destination.
    if (anchor_) return anchor_->Position() + turn * (anchorOffset_ + moved);
    return (destination_ ? glm::mix(origin_, *destination_, Clamp01(flown)) : origin_) + moved;
}

}  // namespace ZoMobile
