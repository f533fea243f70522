#pragma once

#include "character/legacy/grips/grip_profile.h"

namespace ZoMobile {

/// Objects that their maker has to destroy again.
using OwnedObjects = std::vector<Ref<SceneObject>>;

/// Where the classic client hangs weapons, and how such a joint is found in a model.
struct ZoTesselPlugSet {
    enum PlugHand : int { Right, Left, LeftForearm };
    struct JointDesc {
        std::string name;
        int parent = -1;

        template <class Visitor>
        void Fields(Visitor& field) {
            field("name", name);
            field("parent", parent);
        }
    };
    using SkeletonDesc = std::vector<JointDesc>;

    static PlugHand ResolveHand(std::uint8_t attachPoint, int kind, bool inventoryLeftSlot);
    /// By hand; the same for all races.
    static std::array<int, 3> LooksJoints(std::uint8_t /*race*/) {
        return {Legacy::RightTipJoint, Legacy::LeftTipJoint, Legacy::LeftElbowJoint};
    }
    static int LooksJointIndex(std::uint8_t race, PlugHand hand) { return LooksJoints(race)[hand]; }
    static int LooksJointIndex(std::uint8_t race, std::uint8_t attachPoint, int kind,
                               bool inventoryLeftSlot) {
        return LooksJointIndex(race, ResolveHand(attachPoint, kind, inventoryLeftSlot));
    }

    /// Plugs are made for a character of this height.
    static constexpr float UsualHeight = 1.8f;
    static float FScale(float heightMeters, float plugScaleY, float chrScaleY);
    static void ApplyReCalcMatrix(SceneObject* plug, Vec3 position, const Quat& rotation, float fScale);
    static Mat4 LocalPlugMatrix(Vec3 position, const Quat& rotation, float fScale) {
        return Placement(position * fScale, rotation, Vec3(fScale));
    }
    /// A frame on the joint, turned a quarter about x, with the actor's scale.
    static SceneObject* CreateVantorJointFrame(SceneObject* joint, const SceneObject* actorRoot,
                                               const std::string& name, OwnedObjects* owned);

    /// The bone for a joint of the race's skeleton; the three that hold weapons are found without that too.
    static SceneObject* ResolveJoint(const SceneObject* actorRoot, std::uint8_t race, int jointIndex);
    struct JointName {
        std::string name;
        int parentIndex = -1;
        std::string parentName;
    };
    static std::optional<JointName> TryGetJointName(std::string_view raceKey, int index);
    /// Null when it is missing or broken.
    static const SkeletonDesc* TryLoadSkeleton(std::string_view raceKey);
    static SceneObject* FindDirectEndSite(const SceneObject& parent);
};

/// Which joints of a race hold weapons, where the content says so.
struct CharacterSkeletonProfile {
    struct Entry {
        std::uint8_t race = 0;  ///< 0 for all that have no entry
        std::string skeletonKey;
        int rightHandJoint = Legacy::RightTipJoint, leftHandJoint = Legacy::LeftTipJoint,
            shieldJoint = Legacy::LeftElbowJoint;
        std::string rightBoneHint = "ZO_SOCKET_12", leftBoneHint = "ZO_SOCKET_7",
                    shieldBoneHint = "ZO_SOCKET_5";
        std::string sourceNote = "Tessel UPC looks defaults";
        ZoGripVerification verification = ZoGripVerification::ClientVerified;

        template <class Visitor>
        void Fields(Visitor& field) {
            field("race", race);
            field("skeletonKey", skeletonKey);
            field("rightHandJoint", rightHandJoint);
            field("leftHandJoint", leftHandJoint);
            field("shieldJoint", shieldJoint);
            field("rightBoneHint", rightBoneHint);
            field("leftBoneHint", leftBoneHint);
            field("shieldBoneHint", shieldBoneHint);
            field("sourceNote", sourceNote);
            field("verification", verification);
        }
    };
    std::vector<Entry> Entries;

    /// That of the content, or null.
    static const CharacterSkeletonProfile* Active();
    Entry Find(std::uint8_t race) const;
    static Entry DefaultFor(std::uint8_t race);
    int JointFor(std::uint8_t race, int hand) const;
};

}  // namespace ZoMobile
