#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "character/worn/armor_mount.h"
#include "quality/visual_part.h"

namespace ZoMobile {

struct WeaponPlug;

/// Asked of an actor: whoever lets it sit answers.
class Sitter {
public:
    virtual ~Sitter() = default;
    virtual bool IsSitting() const = 0;
};

/// Shows what a character holds in its hands: entries 6, right, and 7, left, of the appearance.
class ZoCleanWeaponMount final : public OnlyWhileSeen {
public:
    static constexpr int AfterAnimationOrder = HeldThingsOrder - 1;

    /// False with the reason. The same weapons on the same hands cost nothing.
    static bool TryApply(SceneObject* actor, Appearance equipment, std::string& error);
    /// True when all that the hands need is loaded; ask once a frame.
    static bool TryPrepare(Appearance equipment);
    /// What was last put into the hands, or empty.
    const std::vector<std::uint32_t>& EquippedItemIds() const { return equipment_; }

    /// Puts the weapons on anew when a hand was exchanged under them.
    void OnAfterAnimation() override;
    void OnDestroyed() override { Clear(); }

    /// Reads the catalog of weapons again at the next use; a new run of the client starts so.
    static void Reset();

private:
    struct Hand {
        Ref<SceneObject> bone, anchor;
        bool holds = false;  ///< even if what it held went with its bone
    };
    struct Grip;
    Grip VisibleGrip(int joint) const;
    Grip JointGrip(int joint, bool mirrored) const;
    bool Apply(Appearance equipment, std::string& error);
    void MountOne(std::uint32_t item, bool left);
    void PlaceMesh(SceneObject& plugObject, const std::string& stem, const WeaponPlug& plug);
    /// The drawn bone that would hold it now.
    SceneObject* HoldingBone(std::uint32_t item, bool left) const;
    bool HandsUnchanged(Appearance equipment) const;
    void Clear();

    Ref<ZoCleanCharacterRig> rig_;
    Ref<SceneObject> modelRoot_;
    std::vector<std::uint32_t> equipment_;
    std::array<Hand, 2> hands_;  ///< right, left
    bool applied_ = false;
};

}  // namespace ZoMobile
