/*
 * Moves the times of up to five clips on and blends their tracks into one pose for the objects
 * below the player. AdvanceAll goes through the enabled players: Advance moves the times, then
 * Sample binds newly set clips to objects, sums their weighted values in joints_ and writes the
 * averages to the objects. Inputs share joints_, so that clips which move the same object meet in
 * one entry.
 */
#include "engine/draw/clip_player.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "engine/draw/drawing.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

static std::vector<ClipPlayer*> running;

void ClipPlayer::OnEnabled() { running.push_back(this); }
void ClipPlayer::OnDisabled() { std::erase(running, this); }

void ClipPlayer::Play(Ref<AnimationClip> clip, bool loops) {
    // Clears all inputs, so speed is back at 1 as well and has to be set after this call.
    inputs = {};
    inputs[0] = {.clip = std::move(clip), .weight = 1, .loops = loops};
}

void ClipPlayer::AdvanceAll() {
    // Worlds are few, so each is asked once.
    static std::vector<const World*> visible;
    visible.clear();
    for (const World* world : World::All())
        if (Drawing::Visible(*world)) visible.push_back(world);
    for (ClipPlayer* player : running) {
        // Time goes on even for a player in a world that nobody sees, so its pose is right when
        // the world appears.
        player->Advance();
        if (std::find(visible.begin(), visible.end(), &player->InWorld()) != visible.end()) player->Sample();
    }
}

void ClipPlayer::Advance() {
    const float passed = unscaled ? Clock::UnscaledFrameTime() : Clock::FrameTime();
    for (Input& input : inputs) {
        if (!input.clip) continue;
        const float length = input.clip->Length();
        input.time += passed * input.speed;
        // Rounding down also wraps times that run backwards. With a length of 2, time 5 becomes 1
        // and -0.5 becomes 1.5. A clip of length 0 goes to the clamp, which spares the division by
        // zero.
        if (input.loops && length > 0)
            input.time -= std::floor(input.time / length) * length;
        else
            input.time = std::clamp(input.time, 0.0f, length);
    }
}

// Finds the object of each track by its path. This happens when the input's clip changes, so an
// object that comes under a path later stays unnoticed until then.
void ClipPlayer::Bind(int input) {
    Binding& binding = bindings_[input];
    const AnimationClip& clip = *inputs[input].clip;
    binding.clip = clip.InstanceId();
    binding.joints.clear();
    binding.hints.assign(clip.Tracks().size(), 0);
    for (const ClipTrack& track : clip.Tracks()) {
        SceneObject* object = Owner().Path(track.path);
        auto known = std::find_if(joints_.begin(), joints_.end(),
                                  [&](const Joint& joint) { return object && joint.object == object; });
        // New joints go to the end, so the places that other inputs have noted stay right.
        if (object && known == joints_.end()) known = joints_.insert(known, Joint{.object = object});
        binding.joints.push_back(object ? int(known - joints_.begin()) : -1);
    }
}

void ClipPlayer::Sample() {
    // Emptying the weights is enough: the first value of a kind overwrites what the last pose left
    // behind.
    for (Joint& joint : joints_) joint.weights = {};
    for (int i = 0; i < Most; ++i) {
        const Input& input = inputs[i];
        const AnimationClip* clip = input.clip.Get();
        if (!clip || input.weight <= 0) continue;
        if (bindings_[i].clip != clip->InstanceId()) Bind(i);
        Binding& binding = bindings_[i];
        for (std::size_t track = 0; track < clip->Tracks().size(); ++track) {
            if (binding.joints[track] < 0) continue;
            Joint& joint = joints_[binding.joints[track]];
            const ClipTrack& from = clip->Tracks()[track];
            Vec4 value = from.At(input.time, binding.hints[track]) * input.weight;
            // Adds the weight and tells by the old sum whether this is the first value of its kind
            // for the joint.
            const bool first = std::exchange(joint.weights[int(from.kind)],
                                             joint.weights[int(from.kind)] + input.weight) == 0;
            switch (from.kind) {
                case ClipTrack::Kind::Position:
                    joint.position = first ? Vec3(value) : joint.position + Vec3(value);
                    break;
                case ClipTrack::Kind::Rotation:
                    // A quaternion and its negative are the same turn, but opposite signs would
                    // cancel out in the sum. Values are therefore brought to the side of those
                    // already added.
                    if (!first && glm::dot(joint.rotation, value) < 0) value = -value;
                    joint.rotation = first ? value : joint.rotation + value;
                    break;
                case ClipTrack::Kind::Scale:
                    joint.scale = first ? Vec3(value) : joint.scale + Vec3(value);
                    break;
            }
        }
    }
    for (const Joint& joint : joints_) {
        SceneObject* object = joint.object.Get();
        if (!object) continue;
        const auto& weights = joint.weights;
        // Dividing by the sum means that weights need not add up to 1: x = 2 at weight 0.5 and x =
        // 8 at 0.25 give 3 / 0.75 = 4. What no track moves keeps its value.
        if (weights[0] > 0) object->SetLocalPosition(joint.position / weights[0]);
        if (weights[1] > 0) {
            const Vec4 turn = glm::normalize(joint.rotation);
            // The sum holds x, y, z, w, while the constructor takes w first.
            object->SetLocalRotation(Quat(turn.w, turn.x, turn.y, turn.z));
        }
        if (weights[2] > 0) object->SetLocalScale(joint.scale / weights[2]);
    }
}

}  // namespace Engine
}  // namespace ZoMobile
