/*
 * Reads values between the keys of a clip's tracks and puts them on objects. The AnimationClip
 * constructor refuses lists that do not fit, and At relies on that; WriteTo changes the one part
 * of a placement that its track is about, and Sample does so for a whole tree of objects.
 */
#include "engine/draw/models/clip.h"

#include <algorithm>

#include "base/errors.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

Vec4 ClipTrack::At(float time, std::uint32_t& hint) const {
    const std::size_t last = times.size() - 1;
    if (hint > last || times[hint] > time) hint = 0;
    // After this, `hint` is the last key not later than `time`. With keys at 0, 1, 2 and 5 and a
    // time of 3, hint 0 steps to 1, the search finds 5 at place 3, and one less is 2.
    if (hint < last && times[hint + 1] <= time) {
        ++hint;  // mostly the next one
        if (hint < last && times[hint + 1] <= time)
            hint = std::uint32_t(std::upper_bound(times.begin(), times.end(), time) - times.begin()) - 1;
    }
    const Vec4& from = values[hint];
    if (hint == last || steps || time <= times[hint]) return from;
    // The time lies strictly between the two keys here, so keys at equal times cannot make this
    // divide by zero.
    const float share = (time - times[hint]) / (times[hint + 1] - times[hint]);
    Vec4 to = values[hint + 1];
    if (kind != Kind::Rotation) return from + (to - from) * share;
    if (glm::dot(from, to) < 0) to = -to;  // the short way round
    return glm::normalize(from + (to - from) * share);
}

void ClipTrack::WriteTo(LocalPlacement& place, float time, std::uint32_t& hint) const {
    const Vec4 value = At(time, hint);
    switch (kind) {
        case Kind::Position:
            place.position = Vec3(value);
            break;
        case Kind::Rotation:
            place.rotation = Quat(value.w, value.x, value.y, value.z);
            break;
        case Kind::Scale:
            place.scale = Vec3(value);
            break;
    }
}

AnimationClip::AnimationClip(std::string name, std::vector<ClipTrack> tracks)
    : name_(std::move(name)), tracks_(std::move(tracks)) {
    for (ClipTrack& track : tracks_) {
        // At takes one from the size and searches by halves, so it needs at least one key and
        // sorted times.
        if (track.times.empty() || track.values.size() != track.times.size() ||
            !std::is_sorted(track.times.begin(), track.times.end()))
            throw DataError("a track of clip '" + name_ + "' has no value for each of its times");
        length_ = std::max(length_, track.times.back());
        // At returns a key's rotation as it stands, so it is brought to length 1 here; one of
        // length 0 stays as it is.
        if (track.kind == ClipTrack::Kind::Rotation)
            for (Vec4& turn : track.values)
                if (const float length = glm::length(turn); length > 0) turn /= length;
    }
}

void AnimationClip::Sample(SceneObject& root, float time) const {
    for (const ClipTrack& track : tracks_) {
        SceneObject* object = root.Path(track.path);
        if (!object) continue;
        std::uint32_t hint = 0;
        // Starts from what the object has now, so the two parts that the track leaves alone are
        // written back unchanged.
        LocalPlacement place{object->LocalRotation(), object->LocalPosition(), object->LocalScale()};
        track.WriteTo(place, time, hint);
        object->SetLocalPosition(place.position);
        object->SetLocalRotation(place.rotation);
        object->SetLocalScale(place.scale);
    }
}

}  // namespace Engine
}  // namespace ZoMobile
