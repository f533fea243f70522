#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/text.h"
#include "catalogs/appearance_hands.h"
#include "character/legacy/joints.h"
#include "engine/draw/animator/animator.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

using Appearance = std::span<const std::uint32_t>;

/// What all parts of the older rig share. Searches in models look at inactive
/// objects too, depth first, and begin with the root itself.
namespace Legacy {

inline constexpr std::string_view SpeedParameter = "Speed", LocomotionState = "Locomotion",
                                  AttackState = "Attack";
inline const Quat NoTurn{1, 0, 0, 0}, HalfTurn{0, 0, 1, 0};

/// The name of a race's files below "ZoSourceLocomotion/"; empty for a race without any.
std::string_view RaceKey(std::uint8_t race);

/// 0 where the equipment ends before that place.
inline std::uint32_t ItemIn(Appearance equipment, int place) {
    return std::size_t(place) < equipment.size() ? equipment[std::size_t(place)] : 0;
}
inline bool HasBothHands(Appearance equipment) { return equipment.size() > AppearanceHands::LeftHand; }
bool IsAmong(std::string_view name, std::initializer_list<std::string_view> names);

SceneObject* First(const SceneObject& root, const std::function<bool(const SceneObject&)>& match);
/// The root and all below it.
std::vector<SceneObject*> Everything(const SceneObject& root);
SceneObject* FindExactly(const SceneObject& root, std::string_view name);
/// In any case.
SceneObject* FindNamed(const SceneObject& root, std::string_view name);
/// Models may call joint 11 "12-RightWrist".
SceneObject* FindNumberedBone(const SceneObject& root, int index, std::string_view name);
/// Whether its own name, or that of an object above it, begins with one of these.
bool LiesIn(const SceneObject& object, std::initializer_list<std::string_view> starts);
/// The actor's own, or else the first below it that does not lie in one of these.
Animator* AnimatorOutside(const SceneObject& actor, std::initializer_list<std::string_view> starts);
/// The 12 of the first "Native_12_…" that does not lie in one of these; 0 without one.
int NativeRace(const SceneObject& root, std::initializer_list<std::string_view> outside = {});

/// Every clip of the models at and below a path.
std::vector<Ref<AnimationClip>> ClipsBelow(std::string_view path);

void Place(SceneObject& object, Vec3 position, const Quat& rotation, Vec3 scale);
/// From x, y, z, w, as it is.
inline Quat TurnOf(Vec4 v) { return {v.w, v.x, v.y, v.z}; }
/// The same with length 1; no turn for what has no length, or no finite one.
Quat UnitTurnOf(Vec4 v);
inline Quat UnitTurn(const Quat& q) { return UnitTurnOf({q.x, q.y, q.z, q.w}); }
inline float Squared(Vec3 v) { return glm::dot(v, v); }
bool Finite(Vec3 v);
// Of a scale: what is next to nothing counts as 1.
float AbsScale(float value);
inline float AbsReciprocal(float value) { return 1 / AbsScale(value); }
inline float Reciprocal(float value) { return std::abs(value) > 0.0001f ? 1 / value : 1; }
/// Along each axis of a bone, what cancels its scale and leaves the actor's.
Vec3 ScaleOfActor(const SceneObject& actor, const SceneObject& bone);

/// Rows of a table by the stems of models, in any case.
template <class Row>
class ByStem {
public:
    void Put(std::string_view stem, Row row) { rows_.insert_or_assign(LowerInvariant(stem), std::move(row)); }
    const Row* Find(std::string_view stem) const {
        const auto found = rows_.find(LowerInvariant(stem));
        return found == rows_.end() ? nullptr : &found->second;
    }
    std::size_t Size() const { return rows_.size(); }

private:
    std::map<std::string, Row> rows_;
};

template <class... Components>
void Remove(SceneObject& actor) {
    for (Component* component : std::initializer_list<Component*>{actor.Get<Components>()...}) {
        if (!component) continue;
        component->SetEnabled(false);
        component->Destroy();
    }
}

// What comes after the animator, in the order in which one corrects the other.
enum PoseStep : int { RestLegsStep = PoseOrder, LocomotionStep, WeaponPoseStep, BowIdleStep };

}  // namespace Legacy
}  // namespace ZoMobile
