#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/scene/space.h"

namespace ZoMobile {

// Numbers as the files of effects hold them.

using Numbers = std::vector<float>;
/// Each 0xAARRGGBB, written with or without a sign.
using ColorCodes = std::vector<std::int64_t>;

/// The first two, three or four; the fallback when there are fewer.
Vec2 PairOf(const Numbers& numbers);
Vec3 VectorOf(const Numbers& numbers, Vec3 fallback = Vec3(0));
Quat RotationOf(const Numbers& numbers);
Color ColorOfCode(std::int64_t code);
/// Nothing for a text that is no finite number.
std::optional<float> DecimalOf(std::string_view text);

/// The whole part, from 0 on; what is no number counts as 0.
int WholePart(float value);
/// Frames go round. A rate that is negative or no number counts as 0.
std::size_t FrameAt(float seconds, float rate, std::size_t count);
/// Into 0 to `length`.
float Wrapped(float value, float length);
/// The way after so many seconds.
template <class T>
T Travelled(T velocity, T acceleration, float seconds) {
    return (velocity + acceleration * (seconds / 2)) * seconds;
}
/// The opacity at an age; the fades lie within the life.
float FadeAt(float age, float life, float fadeIn, float fadeOut);

constexpr Vec3 RightAxis(1, 0, 0), UpAxis(0, 1, 0), ForwardAxis(0, 0, 1);
constexpr Quat NoTurn(1, 0, 0, 0);
/// About x first, then y, then z; in radians.
Quat TurnXyz(Vec3 radians);
/// About z first, then x, then y.
Quat TurnEuler(Vec3 radians);

/// Places, sizes (three numbers a key) or turns (four) over time.
struct KeyTrack {
    int n = 0;
    float rate = 0;  ///< keys in 30 frames
    Numbers d;

    bool Runs(std::size_t width) const { return n >= 1 && rate > 0 && d.size() >= width; }
    bool Complete(std::size_t width) const { return Runs(width) && d.size() / width >= std::size_t(n); }
    /// The frames that so many keys take.
    float Frames(int keys) const { return n >= 1 && rate > 0 ? float(keys) * 30 / rate : 0; }
    /// The fallback without keys, and where their numbers are missing.
    Vec3 Vector(float frame, Vec3 fallback) const;
    Quat Rotation(float frame, const Quat& fallback) const;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("n", n);
        field("rate", rate);
        field("d", d);
    }
};

/// Where something rests, and the tracks that move it.
struct KeyedPlacement {
    Numbers pos, rot;
    std::optional<Numbers> scale;
    KeyTrack posKey, rotKey, scaleKey;

    Vec3 RestScale() const { return scale ? VectorOf(*scale) : Vec3(1); }

    template <class Visitor>
    void Fields(Visitor& field) {
        field("pos", pos);
        field("rot", rot);
        field("scale", scale);
        field("posKey", posKey);
        field("rotKey", rotKey);
        field("scaleKey", scaleKey);
    }
};

}  // namespace ZoMobile
