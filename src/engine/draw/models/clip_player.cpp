/*
 * Moves the times of playing clips on and poses a skeleton's joints from them. AdvanceAll goes
 * through the enabled players, lets time pass for each and calls Sample for those in a visible
 * world. Sample first calls Bind if the clips or the skeleton have changed, then writes a single
 * clip straight into the joints or blends several through Mix. A binding's tracks stand in the
 * same order as its clip's tracks, and the loops step through both together.
 */
#include "engine/draw/models/clip_player.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "engine/draw/drawing.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// AdvanceAll walks this list, so no player may be enabled or disabled while it does.
std::vector<ClipPlayer*> running;

/// What the clips together want of one joint.
struct Mix {
    std::array<Vec4, 3> sums{};  ///< by ClipTrack::Kind, as the weights
    std::array<float, 3> weights{};

    void Add(ClipTrack::Kind kind, Vec4 value, float weight) {
        Vec4& sum = sums[int(kind)];
        // A rotation and its negative are the same turn, but opposite signs would cancel in the
        // sum. The first one meets a sum of zero and is taken as it is.
        if (kind == ClipTrack::Kind::Rotation && glm::dot(sum, value) < 0) value = -value;
        sum += value * weight;
        weights[int(kind)] += weight;
    }
    void WriteTo(LocalPlacement& joint) const {
        // Weights need not sum to 1: positions 2 and 6 with weights 1 and 3 give 20 / 4 = 5.
        // Rotations are normalized instead of divided, and a kind without weight leaves the
        // joint's value alone.
        if (weights[0] > 0) joint.position = Vec3(sums[0]) / weights[0];
        if (weights[1] > 0) {
            const Vec4 turn = glm::normalize(sums[1]);
            joint.rotation = Quat(turn.w, turn.x, turn.y, turn.z);
        }
        if (weights[2] > 0) joint.scale = Vec3(sums[2]) / weights[2];
    }
};

}  // namespace

void ClipPlayer::OnEnabled() { running.push_back(this); }
void ClipPlayer::OnDisabled() { std::erase(running, this); }

void ClipPlayer::Play(Ref<AnimationClip> clip, bool loops) {
    // This also puts times and speeds back to their defaults. The bindings stay until Sample sees
    // that the clip is another one.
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
        // Time passes for unseen players too, so a figure that comes into view is where its clip
        // should be by then.
        player->Advance(player->unscaled ? Clock::UnscaledFrameTime() : Clock::FrameTime());
        if (std::find(visible.begin(), visible.end(), &player->InWorld()) != visible.end()) player->Sample();
    }
}

void ClipPlayer::Advance(float seconds) {
    for (Input& input : inputs) {
        if (!input.clip) continue;
        const float length = input.clip->Length();
        input.time += seconds * input.speed;
        // At length 2, a time of 5 becomes 1 and one of -0.5 becomes 1.5, so a negative speed
        // loops as well. A clip of length 0 must not get here, as it would divide by zero; it is
        // clamped to 0.
        if (input.loops && length > 0)
            input.time -= std::floor(input.time / length) * length;
        else
            input.time = std::clamp(input.time, 0.0f, length);
    }
}

void ClipPlayer::Bind() {
    std::vector<Ref<SceneObject>> objects;
    for (const Input& input : inputs)
        if (input.clip)
            for (const ClipTrack& track : input.clip->Tracks())
                objects.emplace_back(Owner().Path(track.path));
    skeleton_ = Skeleton::For(objects);
    // Walks the objects in the order in which they were gathered, so both loops must pass over the
    // same inputs. Clips without weight are bound too, and can be faded in without a new search.
    auto object = objects.begin();
    for (int i = 0; i < Most; ++i) {
        bindings_[i] = {.clip = inputs[i].clip.Id()};
        if (!inputs[i].clip || !skeleton_) continue;
        bindings_[i].tracks.resize(inputs[i].clip->Tracks().size());
        for (auto& track : bindings_[i].tracks) track.joint = skeleton_->IndexOf(object++->Get());
    }
}

void ClipPlayer::Sample() {
    // A skeleton that was never there has id 0 and asks for no search by itself; the clip ids
    // below do.
    bool bound = skeleton_ || skeleton_.Id() == 0;  // it has not ended
    int weighing = 0, last = 0;
    for (int i = 0; i < Most; ++i) {
        if (!Weighs(i)) continue;
        bound &= bindings_[i].clip == inputs[i].clip.Id();
        ++weighing;
        last = i;
    }
    if (!bound) Bind();
    if (!skeleton_) return;
    if (weighing == 1) return SampleAlone(last);

    // Shared by all players to keep its memory, so it is filled anew for each.
    static std::vector<Mix> mixes;
    mixes.assign(skeleton_->Locals().size(), {});
    for (int i = 0; i < Most; ++i) {
        if (!Weighs(i)) continue;
        const Input& input = inputs[i];
        const ClipTrack* track = input.clip->Tracks().data();
        for (auto& [joint, hint] : bindings_[i].tracks) {
            if (joint >= 0)
                mixes[std::size_t(joint)].Add(track->kind, track->At(input.time, hint), input.weight);
            ++track;
        }
    }
    skeleton_->Repose([](std::span<LocalPlacement> joints) {
        for (std::size_t i = 0; i < joints.size(); ++i) mixes[i].WriteTo(joints[i]);
    });
}

/// Mostly a figure does one thing, and then there is nothing to mix.
void ClipPlayer::SampleAlone(int input) {
    // The weight does not matter here, since dividing by it in a mix would take it out again.
    skeleton_->Repose([&](std::span<LocalPlacement> joints) {
        const float time = inputs[input].time;
        const ClipTrack* track = inputs[input].clip->Tracks().data();
        for (auto& [joint, hint] : bindings_[input].tracks) {
            if (joint >= 0) track->WriteTo(joints[std::size_t(joint)], time, hint);
            ++track;
        }
    });
}

}  // namespace Engine
}  // namespace ZoMobile
