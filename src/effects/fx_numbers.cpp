/*
 * Converts numbers from effect files into vectors, turns, colours, frame indices and fades, with a
 * fallback for short or unusable input. The key tracks find the two keys around a moment through
 * KeysAt and blend between them.
 */
#include "effects/fx_numbers.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"

namespace ZoMobile {

namespace {

Quat TurnAt(const float* n) {
    // The numbers come as x y z w, but the constructor wants w first. One close to zero cannot be
    // normalised and counts as no turn.
    const Quat turn(n[3], n[0], n[1], n[2]);
    return glm::dot(turn, turn) > 1e-4f ? glm::normalize(turn) : NoTurn;
}

// Points into the track's own numbers, so it must not outlive the track or a change to them.
struct KeyPair {
    const float *from, *to;
    float share;
};
std::optional<KeyPair> KeysAt(const KeyTrack& track, float frame, std::size_t width) {
    if (track.n < 1) return {};
    // At a rate of 15, frame 11 lies at 5.5: halfway between keys 5 and 6. Times outside the track
    // hold its first or last key.
    const float at = Clamp(track.rate * frame / 30, 0.0f, float(track.n - 1));
    const int from = std::min(WholePart(at), track.n - 1), to = std::min(from + 1, track.n - 1);
    // The track may hold fewer numbers than n promises; callers then use their fallback.
    if (std::size_t(to) >= track.d.size() / width) return {};
    return KeyPair{&track.d[std::size_t(from) * width], &track.d[std::size_t(to) * width],
                   Clamp01(at - float(from))};
}

}  // namespace

Vec2 PairOf(const Numbers& n) { return n.size() < 2 ? Vec2(0) : Vec2(n[0], n[1]); }
Vec3 VectorOf(const Numbers& n, Vec3 fallback) { return n.size() < 3 ? fallback : Vec3(n[0], n[1], n[2]); }
Quat RotationOf(const Numbers& n) { return n.size() < 4 ? NoTurn : TurnAt(n.data()); }
Color ColorOfCode(std::int64_t code) { return Rgb(std::uint32_t(code), float(code >> 24 & 0xFF) / 255); }

std::optional<float> DecimalOf(std::string_view text) {
    const auto number = ParseNumber(text);
    // Stays below the largest float, so the conversion cannot overflow. NaN fails the comparison
    // as well.
    return number && std::abs(*number) < 3e38 ? std::optional(float(*number)) : std::nullopt;
}

// Negative values and NaN give 0, and the cap keeps the cast within the range of int.
int WholePart(float value) { return value > 0 ? int(std::min(value, 2e9f)) : 0; }

std::size_t FrameAt(float seconds, float rate, std::size_t count) {
    // Starts over after the last frame: 1.25 seconds at 10 a second is 12, which is frame 4 of 8.
    return count > 1 && rate > 0 && std::isfinite(rate) ? std::size_t(WholePart(seconds * rate)) % count : 0;
}

float Wrapped(float value, float length) {
    // Rounding down wraps negative values upwards, so -1 in a length of 4 gives 3. The length must
    // not be 0.
    return Clamp(value - length * std::floor(value / length), 0.0f, length);
}

// Here `life` includes both fades, unlike the Life of a bundle's part. The smaller share counts:
// age 3 of 4 with a fadeOut of 2 gives 0.5.
float FadeAt(float age, float life, float fadeIn, float fadeOut) {
    const float risen = fadeIn > 0 ? age / fadeIn : 1;
    return Clamp01(fadeOut > 0 ? std::min(risen, (life - age) / fadeOut) : risen);
}

Quat TurnXyz(Vec3 radians) {
    // The rightmost factor acts first, so the order is x, y, z.
    return glm::angleAxis(radians.z, ForwardAxis) * glm::angleAxis(radians.y, UpAxis) *
           glm::angleAxis(radians.x, RightAxis);
}
Quat TurnEuler(Vec3 radians) { return radians == Vec3(0) ? NoTurn : FromEuler(glm::degrees(radians)); }

Vec3 KeyTrack::Vector(float frame, Vec3 fallback) const {
    const auto keys = KeysAt(*this, frame, 3);
    auto at = [](const float* key) { return Vec3(key[0], key[1], key[2]); };
    return keys ? glm::mix(at(keys->from), at(keys->to), keys->share) : fallback;
}

Quat KeyTrack::Rotation(float frame, const Quat& fallback) const {
    const auto keys = KeysAt(*this, frame, 4);
    // Both keys are normalised before blending, so raw values from a file need not have unit
    // length.
    return keys ? Between(TurnAt(keys->from), TurnAt(keys->to), keys->share) : fallback;
}

}  // namespace ZoMobile
