#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/scene_object.h"
#include "quality/visual_part.h"

namespace ZoMobile {

/// The band on the right arm that tells the grade of its wearer's clan.
class ZoClanArmbandAppearance final : public OnlyWhileSeen {
public:
    static constexpr int AfterAnimationOrder = WornThingsOrder;

    /// From flag 3 on a clan counts as one of the first grade. Those and the five best glow.
    static void Apply(SceneObject& actor, std::uint16_t clan, std::uint8_t grade, std::uint8_t race,
                      std::uint8_t flag, std::uint8_t ranking);
    /// Leaves the glow as it is.
    static void Apply(SceneObject& actor, std::uint16_t clan, std::uint8_t grade, std::uint8_t race);

    /// Grade 0 is none. The same again costs nothing.
    void Set(std::uint8_t grade, std::uint8_t race);
    SceneObject* Armband() const { return armband_.Get(); }

    void OnCreated() override;
    void OnAfterAnimation() override;
    void OnDestroyed() override { Clear(); }

private:
    static constexpr int RightElbow = 10;

    void Clear();
    void Build();
    void Rebuild();
    void SyncGlow();
    /// For a figure without a rig: 0 upper arm, 1 forearm, 2 hand.
    SceneObject* ResolveSocket(int part) const;

    std::uint8_t activeGrade_ = 0, activeRace_ = 0;
    int activePart_ = -1, joint_ = RightElbow;
    bool rankGlow_ = false;
    float nextBoneCheck_ = 0;
    Ref<SceneObject> armband_, attachedBone_, placedMesh_, glowObject_;
    std::string placedMeshName_;
};

}  // namespace ZoMobile
