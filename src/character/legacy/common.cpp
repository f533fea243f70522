/*
 * Gives the older rig its shared searches through models and its guarded arithmetic for turns and
 * scales. The searches by name and the full listing all run through First, so they share one
 * order: a parent before its children, and one child's whole branch before the next child. The
 * arithmetic replaces values that cannot be divided by with neutral ones, so that a broken
 * transform does not spread.
 */
#include "character/legacy/common.h"

#include <algorithm>
#include <limits>

#include "base/numbers.h"
#include "character/rig/motion_source.h"
#include "content/content_resources.h"
#include "engine/draw/models/model_asset.h"

namespace ZoMobile::Legacy {

std::string_view RaceKey(std::uint8_t race) {
    // The Ysgar came after this rig.
    const std::string_view key = ZoCleanMotionSource::KeyForRace(race);
    return key == "upc_ysgar" ? "" : key;
}

bool IsAmong(std::string_view name, std::initializer_list<std::string_view> names) {
    return std::ranges::count(names, name) > 0;
}

SceneObject* First(const SceneObject& root, const std::function<bool(const SceneObject&)>& match) {
    if (match(root)) return const_cast<SceneObject*>(&root);
    for (const SceneObject* child : root.Children())
        if (SceneObject* found = First(*child, match)) return found;
    return nullptr;
}

// The match refuses every object, so First never stops early and the list holds the whole tree in
// search order.
std::vector<SceneObject*> Everything(const SceneObject& root) {
    std::vector<SceneObject*> all;
    First(root, [&](const SceneObject& object) {
        all.push_back(const_cast<SceneObject*>(&object));
        return false;
    });
    return all;
}

SceneObject* FindExactly(const SceneObject& root, std::string_view name) {
    return First(root, [&](const SceneObject& object) { return object.Name() == name; });
}

SceneObject* FindNamed(const SceneObject& root, std::string_view name) {
    return First(root, [&](const SceneObject& object) { return SameIgnoringCase(object.Name(), name); });
}

// The index is widened before 1 is added, so the largest int does not overflow. Without the test
// for an empty name, index 11 would look for an object called "12-".
SceneObject* FindNumberedBone(const SceneObject& root, int index, std::string_view name) {
    return name.empty() ? nullptr
                        : FindNamed(root, std::to_string(std::int64_t{index} + 1) + "-" + std::string(name));
}

bool LiesIn(const SceneObject& object, std::initializer_list<std::string_view> starts) {
    for (const SceneObject* above = &object; above; above = above->Parent())
        for (std::string_view start : starts)
            if (above->Name().starts_with(start)) return true;
    return false;
}

// The actor's own animator is taken without asking for names, because LiesIn climbs past the actor
// and a parent's name could otherwise rule it out.
Animator* AnimatorOutside(const SceneObject& actor, std::initializer_list<std::string_view> starts) {
    for (Animator* animator : actor.AllBelow<Animator>(Among::All))
        if (&animator->Owner() == &actor || !LiesIn(animator->Owner(), starts)) return animator;
    return nullptr;
}

int NativeRace(const SceneObject& root, std::initializer_list<std::string_view> outside) {
    for (const SceneObject* object : Everything(root)) {
        if (!object->Name().starts_with("Native_") || LiesIn(*object, outside)) continue;
        // The underscore of the prefix is what makes a second part to read. A part that is no
        // number, or does not fit an int, sends the search on to the next object.
        const auto race = ParseInteger(Split(object->Name(), '_')[1]);
        if (race && std::in_range<int>(*race)) return int(*race);
    }
    return 0;
}

std::vector<Ref<AnimationClip>> ClipsBelow(std::string_view path) {
    std::vector<Ref<AnimationClip>> clips;
    for (const auto& model : ZoContentResources::LoadAll<ModelAsset>(path))
        clips.insert(clips.end(), model->clips.begin(), model->clips.end());
    return clips;
}

void Place(SceneObject& object, Vec3 position, const Quat& rotation, Vec3 scale) {
    object.SetLocalPosition(position);
    object.SetLocalRotation(rotation);
    object.SetLocalScale(scale);
}

// A length that is not a number fails the first comparison, and an infinite one the second. A
// usable one is divided out: 0, 0, 0, 2 has length 2 and becomes 0, 0, 0, 1, which is no turn.
Quat UnitTurnOf(Vec4 v) {
    const float length = glm::length(v);
    return length >= std::numeric_limits<float>::epsilon() && std::isfinite(length) ? TurnOf(v / length)
                                                                                    : NoTurn;
}

bool Finite(Vec3 v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }

float AbsScale(float value) { return std::abs(value) > 0.0001f ? std::abs(value) : 1; }

// With an actor at 2 and a bone at 0.5 this gives 2 * (1 / 0.5) = 4, and 4 below that bone comes
// out as 2 again. Signs are dropped, so a mirrored axis gives a positive scale.
Vec3 ScaleOfActor(const SceneObject& actor, const SceneObject& bone) {
    Vec3 scale;
    for (int axis = 0; axis < 3; ++axis)
        scale[axis] = AbsScale(actor.WorldScale()[axis]) * AbsReciprocal(bone.WorldScale()[axis]);
    return scale;
}

}  // namespace ZoMobile::Legacy
