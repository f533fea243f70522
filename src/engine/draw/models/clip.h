#pragma once

#include <string>
#include <vector>

#include "base/object.h"
#include "engine/scene/space.h"

namespace ZoMobile {
inline namespace Engine {

class SceneObject;

/// What one object does over time: where it goes, how it turns or how it grows.
struct ClipTrack {
    enum class Kind : std::uint8_t { Position, Rotation, Scale };

    std::string path;  ///< of the object below the one that the clip plays on, "a/b"; "" is that one itself
    Kind kind = Kind::Position;
    bool steps = false;        ///< jumps from value to value
    std::vector<float> times;  ///< growing
    std::vector<Vec4> values;  ///< one for each time; a rotation as x, y, z, w

    /// `hint` is kept by the caller, and makes the next reading near this time quick.
    Vec4 At(float time, std::uint32_t& hint) const;
    void WriteTo(LocalPlacement& place, float time, std::uint32_t& hint) const;
};

/// A motion of the objects below one, by their paths.
class AnimationClip final : public Object {
public:
    /// Throws DataError for tracks whose lists do not fit.
    AnimationClip(std::string name, std::vector<ClipTrack> tracks);

    const std::string& Name() const { return name_; }
    float Length() const { return length_; }
    const std::vector<ClipTrack>& Tracks() const { return tracks_; }

    /// Poses what is below the object as the clip has it at that time.
    void Sample(SceneObject& root, float time) const;

private:
    std::string name_;
    std::vector<ClipTrack> tracks_;
    float length_ = 0;
};

}  // namespace Engine
}  // namespace ZoMobile
