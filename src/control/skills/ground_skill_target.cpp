/*
 * Turns pointer positions into a spot on the ground for a skill and hands that spot to a callback
 * at most once. Begin stores skill and callback, the input methods and OnFrame set the pixel aimed
 * at, Preview turns it into a spot with a verdict, and Commit checks again and calls back. The
 * stored callback is also the state: aiming lasts while it is set, and Cancel ends it by clearing
 * it. Spots are pulled into range and snapped to whole metres before they are judged, so the mark
 * shows the very spot that is handed on.
 */
#include "control/skills/ground_skill_target.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

#include "actors/local_player.h"
#include "actors/network_target.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "control/planar.h"
#include "control/skills/skill_range.h"
#include "control/targets/target_selector.h"
#include "core/client_context.h"
#include "effects/skills/skill_fx.h"
#include "engine/draw/camera.h"
#include "engine/physics/physics.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"
#include "quality/layers.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/taskbar.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

namespace {

const Ref<TarrowOnlineSession>& Session() { return GameSession::Current().ActiveSession(); }

// Empty where the terrain has no height. OnGround then keeps the height it was given, while
// LiesOnGround refuses the point.
std::optional<float> GroundAt(Vec3 point) {
    float height = 0;
    if (!WorldGround::TryGetHeight(point.x, point.z, height)) return {};
    return height;
}

Vec3 OnGround(Vec3 point) { return {point.x, GroundAt(point).value_or(point.y), point.z}; }

// A camera that looks straight down has no horizontal part in its forward direction; its up
// direction then points to the top of the screen and is taken instead. Without a camera the answer
// is +Z, so the result can always be used as a direction.
Vec3 FlatForward(const Camera* camera) {
    if (camera)
        for (Vec3 way : {camera->Owner().Forward(), camera->Owner().Up()})
            if (way = Planar(way); glm::length(way) >= 0.01f) return Normalized(way);
    return {0, 0, 1};
}

/// Open ground under a pixel: nothing lies over it, but for people.
std::optional<Vec3> GroundUnder(const Camera& camera, Vec2 pixel) {
    constexpr float farthest = 600;
    std::array<RayHit, 64> room;
    const std::size_t count =
        Physics::Here().RaycastAll(camera.RayThrough(pixel), farthest, room, {.layers = AllLayers});
    const RayHit* nearest = nullptr;
    for (std::size_t i = 0; i < count; ++i) {
        const SceneObject& object = room[i].Object();
        // The order of the hits is not relied on: the loop itself keeps the smallest distance
        // among those that are not people.
        if (nearest && room[i].distance >= nearest->distance) continue;
        if (!object.GetAbove<NetworkTarget>() && !object.GetAbove<LocalPlayer>()) nearest = &room[i];
    }
    // Only the nearest hit counts, and it must be within half a metre of the terrain. A roof 3 m
    // up is refused; the ray is not followed to the ground below it.
    if (!nearest || !ZoGroundSkillTarget::LiesOnGround(nearest->point, 0.5f)) return {};
    return nearest->point;
}

}  // namespace

// ---- Aiming

void ZoGroundSkillTarget::Begin(const Skill& skill, std::function<void(Vec3)> cast) {
    // Must come before the assignments, since it clears the callback; it also removes the mark of
    // an aiming that still goes on.
    Cancel();
    skill_ = skill;
    cast_ = std::move(cast);
    beganAt_ = Clock::UnscaledTime();
    // Needs skill_ set, because its type and radius decide whether the mark gets lights.
    ShowMark();
}

void ZoGroundSkillTarget::Cancel() {
    cast_ = nullptr;
    pointer_.reset();
    first_.reset();
    valid_ = false;
    if (mark_) mark_->Destroy();
}

std::optional<float> ZoGroundSkillTarget::Range() const { return ZoSkillRange::Maximum(skill_, nullptr); }

bool ZoGroundSkillTarget::Valid(const SceneObject& actor, const Skill& skill, Vec3 point) {
    // The sight line runs a metre above both ends, so that unevenness at the feet does not count
    // as an obstacle.
    const Vec3 chest(0, 1, 0);
    return ZoSkillRange::Contains(skill, nullptr, actor.Position(), point) && LiesOnGround(point) &&
           !Physics::Here().Blocked(actor.Position() + chest, point + chest,
                                    {.layers = LayerBit(MapObjectLayer) | LayerBit(DecorLayer)});
}

bool ZoGroundSkillTarget::LiesOnGround(Vec3 point, float tolerance) {
    const auto ground = GroundAt(point);
    // With ground at 10 and a tolerance of 1, a point at 11 passes and one at 11.2 does not.
    return ground && std::abs(*ground - point.y) <= tolerance;
}

/// Pulls it into range, onto a whole metre and onto the ground: the server knows whole metres only.
Vec3 ZoGroundSkillTarget::Within(Vec3 point, float most) const {
    // Rounding moves a point by up to 0.5 on each axis, so by up to 0.707 diagonally. With a range
    // of 10 the point is held to 9.28 and is still within 10 after rounding.
    constexpr float rounding = 0.72f;
    const Vec3 from = Owner().Position();
    Vec3 way = Planar(point - from);
    const float length = glm::length(way), limit = std::max(most - rounding, 0.0f);
    // A way of no length cannot be normalized. This matters when the limit is 0, for ranges up to
    // 0.72.
    if (length < 0.01f) way = FlatForward(ZoClientContext::Camera());
    if (length > limit) point = from + Normalized(way) * limit;
    // The height is read after rounding, since on a slope the shifted point lies higher or lower.
    return OnGround({RoundEven(point.x), point.y, RoundEven(point.z)});
}

std::optional<Vec3> ZoGroundSkillTarget::AimAt(Vec2 pixel, float most) const {
    const Camera* camera = ZoClientContext::Camera();
    if (!camera || most <= 0) return {};
    if (const auto ground = GroundUnder(*camera, pixel)) return Within(*ground, most);
    // Else where the ray meets the height of the own feet, or as far as possible that way.
    const Vec3 from = Owner().Position();
    const float height = GroundAt(from).value_or(from.y);
    const Ray ray = camera->RayThrough(pixel);
    // Steps along the ray down to the height of the feet: from a camera at 20 to feet at 5 with a
    // direction of -0.5 it takes 30. A level ray gets -1, and like a plane behind the camera it
    // goes to the branch below.
    const float way = std::abs(ray.direction.y) < 1e-5f ? -1 : (height - ray.origin.y) / ray.direction.y;
    Vec3 point = ray.At(way);
    if (way <= 0) {
        const Vec3 across = Planar(ray.direction);
        point = from + (glm::length(across) < 0.01f ? FlatForward(camera) : Normalized(across)) * most;
        // Set before OnGround, which keeps this height where there is no terrain.
        point.y = height;
        point = OnGround(point);
    }
    return Within(point, most);
}

/// What the camera looks at, a little below the middle of the screen.
std::optional<Vec3> ZoGroundSkillTarget::AimAhead(float most) const {
    const Camera* camera = ZoClientContext::Camera();
    if (!camera) return {};
    const auto ground = GroundUnder(*camera, Device::Current().screenSize * Vec2(0.5f, 0.42f));
    // A spot at the own feet is no use as a start; FirstAim then goes on to its last choice.
    if (!ground || glm::length(Planar(*ground - Owner().Position())) < 0.5f) return {};
    const Vec3 point = Within(*ground, most);
    if (!Valid(Owner(), skill_, point)) return {};
    return point;
}

Vec3 ZoGroundSkillTarget::FirstAim(float most) const {
    const auto* selector = Owner().Get<TargetSelector>();
    if (const NetworkTarget* target = selector ? selector->CurrentNetworkTarget() : nullptr)
        return target->Owner().Position();
    if (const auto ahead = AimAhead(most)) return *ahead;
    // Half the range, but no more than 6 m: a range of 8 gives 4, one of 20 gives 6. Preview still
    // passes the result through Within.
    return Owner().Position() + FlatForward(ZoClientContext::Camera()) * std::min(most / 2, 6.0f);
}

void ZoGroundSkillTarget::Preview() {
    // Cleared first, so that after each early exit or failed aim Commit refuses to cast.
    valid_ = false;
    if (!mark_) return;
    const auto most = Range();
    const auto point = !most ? std::nullopt : first_ ? Within(*first_, *most) : AimAt(aim_, *most);
    if (point) {
        point_ = *point;
        valid_ = Valid(Owner(), skill_, point_);
    }
    // A spot behind an obstacle still shows its mark if it lies on the ground, so a visible mark
    // does not promise a cast.
    mark_->SetActive(point && (valid_ || LiesOnGround(point_, 1)));
    if (mark_->Active() && center_) center_->SetPosition(point_);
}

void ZoGroundSkillTarget::Commit() {
    // point_ keeps its old spot when Preview finds none, hence the look at valid_ as well.
    const bool good = valid_ && Valid(Owner(), skill_, point_);
    // Taken out before Cancel clears it. Cancel has to run before the call, or it would end an
    // aiming that the callback begins.
    const auto cast = std::move(cast_);
    Cancel();
    if (good)
        cast(point_);
    else
        ZoTaskbar::Report("Alan seçilemedi: zemin, engel veya menzil sınırı.");
}

// ---- Fingers and mouse

void ZoGroundSkillTarget::BeginDrag(int pointer, Vec2 pixel) {
    const auto most = Range();
    if (!IsAiming() || !most) return;
    pressedAt_ = pixel;
    pointer_ = pointer;
    if (!ZoClientContext::Camera()) return Cancel();
    // Preview places the mark here, and the first Drag reads that place to learn where the mark
    // stands on the screen.
    first_ = FirstAim(*most);
    Preview();
}

void ZoGroundSkillTarget::Drag(int pointer, Vec2 pixel) {
    const Camera* camera = ZoClientContext::Camera();
    if (!IsDragging() || pointer != *pointer_ || !camera) return;
    if (std::exchange(first_, std::nullopt)) {
        // A spot that cannot be seen is taken up at the own feet.
        const Vec3 seen = camera->ToScreen(point_);
        // A point behind the camera has no usable place on the screen, so its depth is tested too.
        const bool onScreen = seen.z > 0 && camera->Pixels().Contains(Vec2(seen));
        dragFrom_ = Vec2(onScreen ? seen : camera->ToScreen(Owner().Position()));
    }
    // The finger moves the spot, wherever it came down.
    aim_ = pixel + dragFrom_ - pressedAt_;
}

void ZoGroundSkillTarget::Release(int pointer, Vec2 pixel, bool cancelled) {
    if (!IsDragging() || pointer != *pointer_) return;
    if (cancelled) return Cancel();
    // One that only trembled casts where the skill was aimed at first.
    if (!first_) Drag(pointer, pixel);
    // Judges the last position of the finger, not that of the latest frame.
    Preview();
    Commit();
}

// The answer tells whether the tap was taken, not whether a skill was cast. During a drag a second
// finger's tap is taken without effect.
bool ZoGroundSkillTarget::Tap(Vec2 pixel) {
    if (!IsAiming()) return false;
    if (!IsDragging()) {
        aim_ = pixel;
        Preview();
        Commit();
    }
    return true;
}

bool ZoGroundSkillTarget::MayGoOn() const {
    // Seconds on the unscaled clock, so that a slowed game does not stretch them.
    constexpr float patience = 45;
    if (!ZoClientContext::HasManualInput() || !Session() || Session()->Stage() != SessionStage::InWorld)
        return false;
    const SelfFamily& self = Session()->Self();
    const auto rightButton = [](const InputEvent& event) {
        return event.kind == InputEvent::Kind::PointerDown && event.button == PointerButton::Right;
    };
    return self.HasSelfInfo() && self.SelfInfo().HP > 0 && Clock::UnscaledTime() - beganAt_ <= patience &&
           !Input::KeyPressed(Key::Escape) &&
           std::none_of(Input::Events().begin(), Input::Events().end(), rightButton);
}

void ZoGroundSkillTarget::OnFrame() {
    if (!IsAiming()) return;
    if (!MayGoOn()) return Cancel();
    if (!IsDragging()) {
        // Preview is not reached here, so on a phone the mark stays hidden until a drag begins.
        if (Device::Current().phone) return;  // there a tap says where
        aim_ = Input::PointerPosition();
    }
    // Done during a drag even when the finger rests, because the character or the camera may have
    // moved.
    Preview();
    MoveMark();
}

void ZoGroundSkillTarget::OnFocus(bool focused) {
    if (!focused) Cancel();
}
void ZoGroundSkillTarget::OnPause(bool paused) {
    if (paused) Cancel();
}

// ---- The mark

void ZoGroundSkillTarget::ShowMark() {
    constexpr int firstNation = 10039, secondNation = 10036, circling = 30002;
    mark_ = &SceneObject::Make("ZO_RegionAim");
    auto place = [this](std::string name, int effect) {
        SceneObject& object = SceneObject::Make(std::move(name), mark_.Get());
        object.SetPosition(Owner().Position());
        ZoSkillFxRenderer::PlayPersistentEffect(effect, object, true);
        return &object;
    };
    const bool first =
        Session() && Session()->Self().HasSelfInfo() && Session()->Self().SelfInfo().Nation == 1;
    center_ = place("Nation", first ? firstNation : secondNation);
    const int type = skill_.PrimaryType;
    // With a radius of 1 the ring of MoveMark would shrink to its middle, so such a skill gets no
    // lights.
    const bool area = skill_.AreaRadius > 1 && (type == 3 || type == 4 || type == 7);
    for (std::size_t i = 0; i < lights_.size(); ++i)
        lights_[i] = area ? place("Region_" + std::to_string(i), circling) : nullptr;
    radius_ = turn_ = 0;
    mark_->SetActive(false);
}

void ZoGroundSkillTarget::MoveMark() {
    constexpr float turnRate = 0.87266463f;  // 50 degrees a second
    // The ring opens by one metre a frame: a radius of 5 gives 1, 2, 3 and then stays at 4.
    radius_ = std::min(radius_ + 1, std::max(float(skill_.AreaRadius) - 1, 0.0f));
    turn_ += turnRate * Clock::FrameTime();
    for (std::size_t i = 0; i < lights_.size(); ++i) {
        if (!lights_[i]) continue;
        // Eight lights an eighth of a circle apart; light 2 runs 90 degrees ahead of light 0.
        const float angle = float(i) * std::numbers::pi_v<float> / 4 + turn_;
        // Each light takes its own ground height, so the ring follows a slope.
        lights_[i]->SetPosition(
            OnGround(point_ + Vec3(std::cos(angle) * radius_, 0, std::sin(angle) * radius_)));
    }
}

}  // namespace ZoMobile
