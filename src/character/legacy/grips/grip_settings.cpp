/*
 * Keeps the weapon grip preferences in Settings and builds rotations from them. Three constants
 * hold an angle's key, default and limit, and the public angle getters and setters forward to
 * them. The rotation builders go through those getters at each call, so a stored change shows when
 * they next run. Reading can also write: the first read of a setting may reset it and leave a
 * marker.
 */
#include "character/legacy/grips/grip_settings.h"

#include "base/log.h"
#include "base/numbers.h"
#include "base/settings.h"

namespace ZoMobile {

namespace {

constexpr float NoAngle = 0.01f;

struct Angle {
    std::string_view key;
    float usual, widest;
    std::string_view migrated;  ///< what was stored before this key was set does not count

    float Get() const {
        // An unset marker means that the stored value is dropped: a yaw of 10 saved without it
        // becomes 32. This stands before the raw plug test, so the reset happens even while that
        // switch makes the result nought.
        if (!migrated.empty() && Settings::GetInt(migrated) == 0) Set(usual);
        return GripSettings::RawPlugOnly() ? 0 : Settings::GetFloat(key, usual);
    }
    void Set(float degrees) const {
        Settings::SetFloat(key, Clamp(degrees, -widest, widest));
        // Setting marks the key too, or the next Get would put the default over the new value.
        if (!migrated.empty()) Settings::SetInt(migrated, 1);
        Settings::Save();
    }
};
constexpr Angle Pitch{GripSettings::GripDownPitchKey, 24, 60, ""};
constexpr Angle Yaw{GripSettings::GripInwardYawKey, 32, 60, "ZoWeaponGripInwardYaw_v3"};
constexpr Angle Roll{GripSettings::GripDaggerRollKey, 40, 80, "ZoWeaponGripDaggerRoll_v1"};

void Store(std::string_view key, bool on) {
    Settings::SetInt(key, on);
    Settings::Save();
}

Quat About(Vec3 axis, float degrees) {
    return std::abs(degrees) < NoAngle ? Legacy::NoTurn : glm::angleAxis(glm::radians(degrees), axis);
}

}  // namespace

bool GripSettings::RawPlugOnly() { return Settings::GetInt(RawPlugOnlyKey) != 0; }
void GripSettings::SetRawPlugOnly(bool on) { Store(RawPlugOnlyKey, on); }
float GripSettings::GripDownPitchDegrees() { return Pitch.Get(); }
void GripSettings::SetGripDownPitchDegrees(float degrees) { Pitch.Set(degrees); }
float GripSettings::GripInwardYawDegrees() { return Yaw.Get(); }
void GripSettings::SetGripInwardYawDegrees(float degrees) { Yaw.Set(degrees); }
float GripSettings::GripDaggerRollDegrees() { return Roll.Get(); }
void GripSettings::SetGripDaggerRollDegrees(float degrees) { Roll.Set(degrees); }
bool GripSettings::BoneChildSwordEnabled() { return Settings::GetInt(BoneChildSwordKey, 1) != 0; }
void GripSettings::SetBoneChildSwordEnabled(bool on) { Store(BoneChildSwordKey, on); }

bool GripSettings::FacingSocketYawEnabled() {
    EnsureFacingYawBaseline();
    return Settings::GetInt(FacingSocketYawKey) != 0;
}

void GripSettings::SetFacingSocketYawEnabled(bool on) {
    // The baseline has to come first, or a later read would run it and switch off what was just
    // chosen.
    EnsureFacingYawBaseline();
    Store(FacingSocketYawKey, on);
}

void GripSettings::EnsureFacingYawBaseline() {
    if (Settings::GetInt(FacingSocketYawBaselineKey) != 0) return;
    Settings::SetInt(FacingSocketYawKey, 0);
    Store(FacingSocketYawBaselineKey, true);
    Log::Info(
        "ZO_GRIP: FacingSocketYaw forced OFF (Tessel +90X baseline). Toggle via ZO/Weapon Grip/Aşama 2 Axis "
        "Debug if needed.");
}

Quat GripSettings::GripDownPitchLocal() { return About({1, 0, 0}, GripDownPitchDegrees()); }

Quat GripSettings::GripDaggerRollLocal(bool leftHand) {
    return About({0, 0, 1}, GripDaggerRollDegrees() * (leftHand ? 1 : -1));
}

void GripSettings::ApplyInwardTowardBody(SceneObject* weapon, const SceneObject* actor, bool leftHand) {
    // Multiplying from the left turns about the actor's up axis in world space. It adds to the
    // present turn, so a second call turns the weapon further.
    if (weapon && actor)
        weapon->SetRotation(About(actor->Up(), GripInwardYawDegrees() * (leftHand ? -1 : 1)) *
                            weapon->Rotation());
}

}  // namespace ZoMobile
