/*
 * Places the camera once a frame, after animation, behind a pivot over the target's feet. Turn
 * first gathers yaw and pitch from drags, the eye and the gyro; then the distance is shortened
 * before obstacles, and the resulting point is kept off the ground and the water. Last, whatever
 * still stands between camera and pivot is hidden, for which the camera must already be in its new
 * place. The yaw of the view and the yaw of the walking direction are separate, so that looking
 * around need not bend the character's path.
 */
#include "control/walking/camera_rig.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "actors/local_player.h"
#include "base/clock.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "control/walking/camera_drag.h"
#include "core/client_context.h"
#include "engine/draw/surroundings.h"
#include "engine/physics/physics.h"
#include "engine/scene/world.h"
#include "quality/hidden_by.h"
#include "quality/layers.h"
#include "quality/visual_sizes.h"
#include "world/terrain/ground.h"
#include "world/terrain/looks/terrain_looks.h"

namespace ZoMobile {

namespace {

constexpr float Thickness = 0.25f, Nearest = 0.6f, GroundClearance = 0.4f, WaterClearance = 0.25f;
constexpr float LowestPitch = -15, HighestPitch = 60;

// Rounding down brings negative angles into range as well: -30 becomes 330.
float Wrapped(float degrees) { return degrees - std::floor(degrees / 360) * 360; }

// Where the ground's height is unknown, no point counts as below it.
bool IsBelowGround(Vec3 point) {
    float ground = 0;
    return WorldGround::TryGetHeight(point.x, point.z, ground) && point.y < ground + GroundClearance;
}

}  // namespace

const std::uint32_t ThirdPersonCameraRig::MapObjects = LayerBit(MapObjectLayer);

void ThirdPersonCameraRig::SetTarget(Ref<SceneObject> target) {
    // A way locked for the former target means nothing to the next one.
    if (target_ != target) wayLocked_ = false;
    target_ = std::move(target);
}

Vec3 ThirdPersonCameraRig::GetForward() const {
    return FromEuler({0, wayLocked_ ? wayYaw_ : yaw_, 0}) * Vec3(0, 0, 1);
}
Vec3 ThirdPersonCameraRig::GetRight() const {
    return FromEuler({0, wayLocked_ ? wayYaw_ : yaw_, 0}) * Vec3(1, 0, 0);
}

void ThirdPersonCameraRig::OnAfterAnimation() {
    if (!target_) return gyro_.Release();
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::Camera);
    Turn();
    const Vec3 pivot = target_->Position() + Vec3(0, pivotHeight_, 0);
    const Quat turn = FromEuler({pitch_, yaw_, 0});
    const Vec3 backwards = turn * Vec3(0, 0, -1);
    const float distance = FreeDistance(pivot, backwards, ZoVisualSizeSettings::Of(VisualSize::Camera));
    // Water comes last, as lifting the camera out of the ground may leave it just above the
    // surface. HideWhatCovers reads this position.
    Owner().SetPosition(OffTheWater(AboveGround(pivot, backwards, distance)));
    Owner().SetRotation(turn);
    HideWhatCovers(pivot);
}

void ThirdPersonCameraRig::TurnBy(float yaw, float pitch) {
    yaw_ = Wrapped(yaw_ + yaw);
    pitch_ = Clamp(pitch_ + pitch, LowestPitch, HighestPitch);
}

void ThirdPersonCameraRig::Turn() {
    if (!drag_) drag_ = ZoClientContext::Find<CameraDragArea>();
    if (!eye_) eye_ = ZoClientContext::Find<FreeLookEye>();
    // Taken even when it goes unused below; otherwise drags made meanwhile would pile up and swing
    // the camera later in one go.
    const Vec2 dragged = drag_ ? drag_->TakeDelta() : Vec2(0);
    const auto* player = target_->Get<LocalPlayer>();
    const bool looks = eye_ && eye_->IsHeld();
    // Only the first frame of looking stores the yaw; later ones would let the way follow the
    // view.
    if (looks && !std::exchange(wayLocked_, true)) wayYaw_ = yaw_;
    // After the eye is let go, the lock lasts until the character stops, so that it does not
    // swerve in the middle of its walk.
    if (!looks && !(player && player->IsMoving())) wayLocked_ = false;

    if (!ZoClientContext::HasManualInput()) return gyro_.Release();
    if (looks) {
        // The cap keeps a long frame from throwing the view around: at 90 degrees a second, no
        // frame turns by more than 4.5.
        const Vec2 stick = eye_->LookStick() * std::min(Clock::UnscaledFrameTime(), 0.05f);
        TurnBy(stick.x * 90, -stick.y * 65);
    } else {
        // By pixels, not by time: a drag of 100 to the side turns by 25 degrees.
        TurnBy(dragged.x * 0.25f, -dragged.y * 0.2f);
    }
    const Vec2 tilt = gyro_.Follow(looks);
    TurnBy(tilt.x, -tilt.y);
}

// Parts below the target in the scene count as the target, so its own colliders neither stop the
// camera nor get hidden.
bool ThirdPersonCameraRig::IsTarget(const SceneObject& object) const {
    return target_ == &object || object.IsBelow(*target_);
}

float ThirdPersonCameraRig::FreeDistance(Vec3 pivot, Vec3 backwards, float wanted) const {
    std::array<RayHit, 64> hits;
    // A sphere rather than a ray keeps some room between the camera and walls that it passes
    // closely.
    const std::size_t count = Physics::Here().SphereCastAll({pivot, backwards}, Thickness, wanted, hits,
                                                            {.layers = collisionMask_});
    float free = wanted;
    // Hits come in no order that this relies on, so the smallest distance is searched for. One at
    // 0.2 counts as 0.6, which keeps the camera out of the character.
    for (std::size_t i = 0; i < count; ++i)
        if (!IsTarget(hits[i].Object())) free = std::min(free, Clamp(hits[i].distance, Nearest, wanted));
    return free;
}

Vec3 ThirdPersonCameraRig::AboveGround(Vec3 pivot, Vec3 backwards, float distance) {
    const Vec3 wanted = pivot + backwards * distance;
    if (!IsBelowGround(wanted)) return wanted;
    float clear = 0, buried = distance;
    // Halves the stretch between a clear and a buried point. Eight rounds narrow a distance of 8
    // down to about 0.03, and the clear end is used.
    for (int halving = 0; halving < 8; ++halving) {
        const float middle = (clear + buried) / 2;
        (IsBelowGround(pivot + backwards * middle) ? buried : clear) = middle;
    }
    Vec3 place = pivot + backwards * clear;
    // The pivot itself was not tested. If it is too low as well, the search ends near it, and only
    // this lifts the camera.
    if (float ground = 0; WorldGround::TryGetHeight(place.x, place.z, ground))
        place.y = std::max(place.y, ground + GroundClearance);
    return place;
}

/// Nothing is drawn right before the camera. Closer above the water it would look through a hole in it.
Vec3 ThirdPersonCameraRig::OffTheWater(Vec3 place) const {
    // Looks for a surface a little below the camera. With its top at 10, a camera at 10.1 rises to
    // 10.25; one that is under the top stays where it is.
    const auto& veilAt = InWorld().Part<Surroundings>().veilAt;
    const auto below = veilAt ? veilAt(place - Vec3(0, WaterClearance, 0)) : std::nullopt;
    if (below && below->top <= place.y) place.y = below->top + WaterClearance;
    return place;
}

void ThirdPersonCameraRig::HideWhatCovers(Vec3 pivot) {
    static const Property inSight(TerrainLooks::InSight);
    InWorld().Part<Surroundings>().shaderValues.Set(inSight, Vec4(pivot, 1));
    const Vec3 way = pivot - Owner().Position();
    std::array<RayHit, 64> hits;
    const float distance = glm::length(way);
    // A camera right at the pivot has no direction to cast in, and dividing by that length would
    // fail.
    const std::size_t count = distance > 0.01f
                                  ? Physics::Here().RaycastAll({Owner().Position(), way / distance}, distance,
                                                               hits, {.layers = collisionMask_})
                                  : 0;
    std::vector<Ref<Renderer>> covering;
    for (std::size_t i = 0; i < count; ++i)
        if (auto* renderer = IsTarget(hits[i].Object()) ? nullptr : hits[i].Object().GetBelow<Renderer>())
            covering.emplace_back(renderer);
    if (covering.empty() && hidden_.empty()) return;
    // Shows the old ones before hiding the new: a renderer in both lists would end up visible the
    // other way round.
    for (const auto& renderer : hidden_)
        if (renderer) renderer->Hide(HiddenByCamera, false);
    for (const auto& renderer : covering) renderer->Hide(HiddenByCamera);
    hidden_ = std::move(covering);
}

void ThirdPersonCameraRig::OnFocus(bool focused) {
    if (!focused) gyro_.Release();
}

void ThirdPersonCameraRig::OnDisabled() {
    gyro_.Release();
    // With no further frames to update the list, these renderers would stay hidden.
    for (const auto& renderer : hidden_)
        if (renderer) renderer->Hide(HiddenByCamera, false);
    hidden_.clear();
}

}  // namespace ZoMobile
