#pragma once

#include <array>
#include <functional>
#include <optional>

#include "catalogs/skill_catalog.h"
#include "engine/scene/component.h"
#include "engine/scene/space.h"

namespace ZoMobile {

/// Lets the user aim a skill at a spot on the ground: by dragging the finger that pressed the skill, by a
/// tap, or with the mouse. A mark shows the spot. It stands on the own character.
class ZoGroundSkillTarget final : public Component {
public:
    using Skill = ZoSkillCatalog::Skill;

    /// `cast` gets the spot.
    void Begin(const Skill& skill, std::function<void(Vec3)> cast);
    void Cancel();
    bool IsAiming() const { return cast_ != nullptr; }
    bool IsDragging() const { return IsAiming() && pointer_.has_value(); }

    // Moves of the finger that pressed the skill, in pixels.
    void BeginDrag(int pointer, Vec2 pixel);
    void Drag(int pointer, Vec2 pixel);
    void Release(int pointer, Vec2 pixel, bool cancelled);
    /// Whether a tap on the world belongs to the aiming.
    bool Tap(Vec2 pixel);

    /// In range, on open ground, with nothing between.
    static bool Valid(const SceneObject& actor, const Skill& skill, Vec3 point);
    /// Not on a bridge or a roof.
    static bool LiesOnGround(Vec3 point, float tolerance = 1);

    void OnFrame() override;
    void OnDisabled() override { Cancel(); }
    void OnFocus(bool focused) override;
    void OnPause(bool paused) override;

private:
    std::optional<float> Range() const;
    std::optional<Vec3> AimAt(Vec2 pixel, float most) const;
    std::optional<Vec3> AimAhead(float most) const;
    Vec3 FirstAim(float most) const;
    Vec3 Within(Vec3 point, float most) const;
    bool MayGoOn() const;
    void Preview();
    void Commit();
    void ShowMark();
    void MoveMark();

    Skill skill_;
    std::function<void(Vec3)> cast_;
    std::optional<int> pointer_;
    std::optional<Vec3> first_;                 ///< until the finger moves; the camera may not see it
    Vec2 pressedAt_{0}, dragFrom_{0}, aim_{0};  ///< pixels
    Vec3 point_{0};
    bool valid_ = false;
    float beganAt_ = 0;

    // The mark: its middle, and lights that circle around an area.
    Ref<SceneObject> mark_, center_;
    std::array<Ref<SceneObject>, 8> lights_;
    float radius_ = 0, turn_ = 0;
};

}  // namespace ZoMobile
