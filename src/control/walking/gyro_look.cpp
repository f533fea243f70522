/*
 * Turns the phone's tilt into camera steps, measured against a level attitude taken from the first
 * good reading. The settings are read once and kept in memory, and storing them also raises a
 * calibration number, by which each GyroLook notices that it must take a new level. Follow is
 * meant for each frame and returns only the change since the last one; Release gives up the sensor
 * and the level. One holder at a time is shared by all instances.
 */
#include "control/walking/gyro_look.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "engine/platform/device.h"

namespace ZoMobile {

static std::optional<ZoCameraMotionSettings::Values> known;
/// Whose sensor it is: clients side by side take it from each other.
static const GyroLook* sensorHolder = nullptr;

const ZoCameraMotionSettings::Values& ZoCameraMotionSettings::Current() {
    if (known) return *known;
    auto flag = [](const char* key, int start) { return Settings::GetInt(key, start) != 0; };
    // Stored numbers out of range are brought back into it, as Set does before storing.
    auto factor = [](const char* key) { return Clamp(Settings::GetFloat(key, 1), 0.1f, 3.0f); };
    return known.emplace(Values{.enabled = flag("ZoCamera.Gyro", 0),
                                .invertX = flag("ZoCamera.GyroInvertX", 0),
                                .invertY = flag("ZoCamera.GyroInvertY", 0),
                                .onlyFreeLook = flag("ZoCamera.GyroLookOnly", 1),
                                .horizontal = factor("ZoCamera.GyroX"),
                                .vertical = factor("ZoCamera.GyroY")});
}

void ZoCameraMotionSettings::Set(Values values) {
    // Without a sensor it is stored as off, whatever was asked for.
    values.enabled = values.enabled && Supported();
    values.horizontal = Clamp(values.horizontal, 0.1f, 3.0f);
    values.vertical = Clamp(values.vertical, 0.1f, 3.0f);
    known = values;
    Settings::SetInt("ZoCamera.Gyro", values.enabled);
    Settings::SetFloat("ZoCamera.GyroX", values.horizontal);
    Settings::SetFloat("ZoCamera.GyroY", values.vertical);
    Settings::SetInt("ZoCamera.GyroInvertX", values.invertX);
    Settings::SetInt("ZoCamera.GyroInvertY", values.invertY);
    Settings::SetInt("ZoCamera.GyroLookOnly", values.onlyFreeLook);
    Calibrate();
    Settings::Save();
}

bool ZoCameraMotionSettings::Supported() { return Device::Current().phone && Device::Current().attitude; }

// The next Current reads the stored settings again.
void ZoCameraMotionSettings::ResetStatics() { known.reset(); }

void GyroLook::HoldSensor(bool hold) {
    const bool ran = sensorHolder != nullptr;
    if (hold)
        sensorHolder = this;
    else if (sensorHolder == this)
        sensorHolder = nullptr;
    // The device is told only when use begins or ends; a change of holder leaves the sensor
    // running.
    if (const bool runs = sensorHolder != nullptr; runs != ran) Device::Current().UseAttitudeSensor(runs);
}

void GyroLook::Release() {
    HoldSensor(false);
    level_.reset();
}

Vec2 GyroLook::Follow(bool freeLook) {
    const auto& settings = ZoCameraMotionSettings::Current();
    const auto attitude = Device::Current().attitude;
    const bool on = settings.enabled && ZoCameraMotionSettings::Supported();
    HoldSensor(on);
    const bool follows = on && (freeLook || !settings.onlyFreeLook);
    // Turned over, the phone is level in another way.
    if (const int turns = Device::Current().screenTurns; std::exchange(screenTurns_, turns) != turns)
        level_.reset();
    // The squared length is about 1 for a proper rotation. The negated test also turns away NaN,
    // for which each comparison is false. A bad reading while following keeps the level.
    const float size = follows ? glm::dot(*attitude, *attitude) : 0;
    if (!(size >= 0.5f && std::isfinite(size))) {
        if (!follows) level_.reset();
        return Vec2(0);
    }
    const Quat held = glm::normalize(*attitude);
    if (!level_ || calibration_ != ZoCameraMotionSettings::Calibration()) {
        level_ = held;
        calibration_ = ZoCameraMotionSettings::Calibration();
        // The new level starts with no turn applied, so the camera stays still in this frame.
        applied_ = Vec2(0);
        return Vec2(0);
    }
    Quat tilt = glm::inverse(*level_) * held;
    // A quaternion and its negative are the same rotation; the one with positive w gives the
    // shorter angle.
    if (tilt.w < 0) tilt = -tilt;
    const float angle = std::min(glm::degrees(glm::angle(tilt)), 90.0f);
    // Without a noticeable angle the axis has no meaning.
    const Vec3 axis = angle < 0.001f ? Vec3(0) : glm::axis(tilt);
    const Vec2 wanted(axis.y * angle * settings.horizontal * (settings.invertX ? -1.0f : 1.0f),
                      axis.x * angle * settings.vertical * (settings.invertY ? -1.0f : 1.0f));
    // Smoothly, and 120 degrees a second at most.
    const float frame = std::min(Clock::UnscaledFrameTime(), 0.05f);
    // Goes a share of the remaining way that fits the frame's length. At 60 frames a second that
    // is about 18 percent: with 20 degrees to go 3.6, which the limit cuts to 2.
    Vec2 step = (wanted - applied_) * (1 - std::exp(-12 * frame));
    if (const float length = glm::length(step); length > 120 * frame) step *= 120 * frame / length;
    // Steps under 0.01 degrees are not counted as applied, so slow tilts add up until they show.
    if (glm::dot(step, step) < 0.0001f) return Vec2(0);
    applied_ += step;
    return step;
}

}  // namespace ZoMobile
