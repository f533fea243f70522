/*
 * Turns an attach point and a weapon kind into a hand, the hand into a joint number, and the
 * number into a bone of the model. The number is looked up in the race's skeleton, with common
 * bone names and the animator's roles to fall back on. Other functions size a plug for the actor
 * or make the frame it hangs in. Skeletons and the profile are shared by all callers, read when
 * first needed and not dropped here.
 */
#include "character/legacy/weapons/plug_set.h"

#include <algorithm>

#include "base/log.h"
#include "catalogs/items/weapon_types.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"

namespace ZoMobile {

namespace {

using namespace Legacy;
using Plugs = ZoTesselPlugSet;

// An empty value marks a skeleton that could not be read, so its file is not tried again at each
// lookup.
LazyTable<ByStem<std::optional<Plugs::SkeletonDesc>>> skeletons;

// A missing file gives nothing without a word; only a broken one is logged.
std::optional<Plugs::SkeletonDesc> ReadSkeleton(std::string_view raceKey) {
    const auto file = ZoContentResources::Load<DataAsset>("ZoSourceLocomotion/" + std::string(raceKey));
    std::optional<Plugs::SkeletonDesc> joints;
    try {
        if (file) {
            const JsonValue json = ParseJson(file->Text());
            FromJson(json["joints"], joints);
        }
    } catch (const JsonError& error) {
        Log::Warn("ZOMOBILE_WEAPON: skeleton {} is broken: {}", raceKey, error.what());
        return std::nullopt;
    }
    return joints;
}

SceneObject* FindBone(const SceneObject& root, int index, std::string_view name) {
    SceneObject* numbered = FindNumberedBone(root, index, name);
    // An empty name identifies no bone, so the search ends with the number.
    return numbered || name.empty() ? numbered : FindNamed(root, name);
}

// A bone without an end site serves as its own tip; null stays null.
SceneObject* TipOf(SceneObject* bone) {
    SceneObject* tip = bone ? Plugs::FindDirectEndSite(*bone) : nullptr;
    return tip ? tip : bone;
}

SceneObject* FindUsualBone(const SceneObject& root, Joint joint, HumanBone role) {
    SceneObject* bone = FindBone(root, joint, JointNames[joint]);
    return bone ? bone : Animator::BoneBelow(root, role);
}

LazyTable<std::optional<CharacterSkeletonProfile>> profile{[]() -> std::optional<CharacterSkeletonProfile> {
    auto entries =
        ReadEntries<CharacterSkeletonProfile::Entry>("WeaponGripProfiles/CharacterSkeletonProfile");
    return entries ? std::optional(CharacterSkeletonProfile{std::move(*entries)}) : std::nullopt;
}};

}  // namespace

// The kind comes before the attach point: a bow at point 1 still goes left. A shield reaches the
// forearm only by the left branch, so at point 2 it gives LeftForearm but at point 1 Right. The
// inventory slot decides for point 0 and has no say at 1 or 3.
Plugs::PlugHand Plugs::ResolveHand(std::uint8_t attachPoint, int kind, bool inventoryLeftSlot) {
    // Attach points: 0 either hand, 1 right, 2 left; 3 and 4 the same for what needs both.
    if (kind == BowKind || kind == LongBowKind) return Left;
    if (kind == CrossbowKind || attachPoint == 1 || attachPoint == 3) return Right;
    if (attachPoint == 2 || attachPoint == 4 || inventoryLeftSlot)
        return kind == ShieldKind ? LeftForearm : Left;
    return Right;
}

// The actor's own scale is divided out because it acts again on what hangs below it. A height of
// 1.98 with plug scale 1 and actor scale 1.1 gives 1.1 / 1.1 = 1. The sign is dropped, and a scale
// near zero counts as 1 to avoid the division.
float Plugs::FScale(float heightMeters, float plugScaleY, float chrScaleY) {
    return heightMeters / UsualHeight * plugScaleY /
           (std::abs(chrScaleY) > 0.00001f ? std::abs(chrScaleY) : 1);
}

void Plugs::ApplyReCalcMatrix(SceneObject* plug, Vec3 position, const Quat& rotation, float fScale) {
    // The offset grows with the plug: 0.1 at a scale of 1.1 becomes 0.11, which keeps the grip at
    // the same spot of a larger hand.
    if (plug) Place(*plug, position * fScale, rotation, Vec3(fScale));
}

SceneObject* Plugs::CreateVantorJointFrame(SceneObject* joint, const SceneObject* actorRoot,
                                           const std::string& name, OwnedObjects* owned) {
    if (!joint || !actorRoot) return nullptr;
    SceneObject& frame = SceneObject::Make(name, joint);
    const Vec3 scale = ScaleOfActor(*actorRoot, *joint);
    // Scale acts before the turn, and the quarter turn lays the frame's y along the joint's z. So
    // y and z change places: (1, 2, 3) is set as (1, 3, 2).
    Place(frame, Vec3(0), FromEuler({90, 0, 0}), {scale.x, scale.z, scale.y});
    if (owned) owned->emplace_back(&frame);
    return &frame;
}

SceneObject* Plugs::ResolveJoint(const SceneObject* actorRoot, std::uint8_t race, int jointIndex) {
    if (!actorRoot || jointIndex < 0) return nullptr;
    const SceneObject& root = *actorRoot;
    if (const auto joint =
            RaceKey(race).empty() ? std::nullopt : TryGetJointName(RaceKey(race), jointIndex)) {
        // End sites share one name, so a search by name could hit the wrong limb. One that its
        // number does not find is sought below its parent instead, and the parent itself serves if
        // it has none.
        SceneObject* bone = FindNumberedBone(root, jointIndex, joint->name);
        if (!bone && !SameIgnoringCase(joint->name, EndSite))
            bone = FindNamed(root, joint->name);
        else if (!bone && joint->parentIndex >= 0)
            bone = TipOf(FindBone(root, joint->parentIndex, joint->parentName));
        if (bone) return bone;
    }
    // Reached without a skeleton as well as when its joint is not in the model. Joints other than
    // these three have no usual name to try.
    switch (jointIndex) {
        case RightTipJoint:
            return TipOf(FindUsualBone(root, RightWristJoint, HumanBone::RightHand));
        case LeftTipJoint:
            return TipOf(FindUsualBone(root, LeftWristJoint, HumanBone::LeftHand));
        case LeftElbowJoint:
            return FindUsualBone(root, LeftElbowJoint, HumanBone::LeftLowerArm);
        default:
            return nullptr;
    }
}

std::optional<Plugs::JointName> Plugs::TryGetJointName(std::string_view raceKey, int index) {
    const SkeletonDesc* joints = TryLoadSkeleton(raceKey);
    // A negative index turns into a huge unsigned number, so one comparison guards both ends. The
    // parent below is tested alike: -1 gives an empty parent name.
    if (!joints || std::size_t(index) >= joints->size()) return std::nullopt;
    const auto& [name, parent] = (*joints)[std::size_t(index)];
    if (name.empty()) return std::nullopt;
    return JointName{name, parent,
                     std::size_t(parent) < joints->size() ? (*joints)[std::size_t(parent)].name : ""};
}

const Plugs::SkeletonDesc* Plugs::TryLoadSkeleton(std::string_view raceKey) {
    // A failed read is stored too, so the second Find has an entry either way.
    if (!skeletons->Find(raceKey)) skeletons->Put(raceKey, ReadSkeleton(raceKey));
    const auto& known = *skeletons->Find(raceKey);
    return known ? &*known : nullptr;
}

SceneObject* Plugs::FindDirectEndSite(const SceneObject& parent) {
    for (SceneObject* child : parent.Children())
        if (ContainsIgnoringCase(child->Name(), EndSite)) return child;
    return nullptr;
}

// ---- The profile

const CharacterSkeletonProfile* CharacterSkeletonProfile::Active() { return *profile ? &**profile : nullptr; }

CharacterSkeletonProfile::Entry CharacterSkeletonProfile::DefaultFor(std::uint8_t race) {
    return {.race = race, .sourceNote = "Tessel LooksJoints fallback"};
}

CharacterSkeletonProfile::Entry CharacterSkeletonProfile::Find(std::uint8_t race) const {
    // The race's own entry wins over the general one of race 0; with neither, the built-in joints
    // apply.
    for (std::uint8_t wanted : {race, std::uint8_t(0)})
        if (auto found = std::ranges::find(Entries, wanted, &Entry::race); found != Entries.end())
            return *found;
    return DefaultFor(race);
}

int CharacterSkeletonProfile::JointFor(std::uint8_t race, int hand) const {
    const Entry entry = Find(race);
    // A hand that is neither Right nor LeftForearm counts as left.
    return hand == Plugs::Right         ? entry.rightHandJoint
           : hand == Plugs::LeftForearm ? entry.shieldJoint
                                        : entry.leftHandJoint;
}

}  // namespace ZoMobile
