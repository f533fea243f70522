#pragma once

#include <memory>

#include "catalogs/items/item_visuals.h"
#include "character/legacy/grips/shield_anchors.h"
#include "character/legacy/weapons/plug_set.h"
#include "character/legacy/weapons/plug_tables.h"
#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {

/// Shows what an actor of the older kind holds in its hands, and hides the weapons that its model came with.
class ZoWeaponAppearance final : public Component, public WeaponPlugTables {
public:
    static constexpr float PriestShieldClearanceMeters = 0.025f, PriestShieldLowerTiltDegrees = 3.5f;
    /// What the objects are called that models may come with.
    static constexpr std::string_view AuthoredSword = "Weapon_Sword_1_0001",
                                      AuthoredBow = "Weapon_Bow_1_0001";
    /// Models that are treated apart.
    static constexpr std::string_view QestrelStem = "1_2741_00_0", UnlitBowStem = "1_6930_20_0",
                                      HeadOnlyStem = "1_4621_00_0";

    /// One weapon in a hand.
    struct GripAttachment {
        std::uint32_t ItemId = 0;
        std::string Stem;
        ZoGripFamily Family = ZoGripFamily::Any;
        ZoGripHand Hand = ZoGripHand::Right;
        Ref<SceneObject> Plug, ItemRoot, JointFrame;
        Quat BaseJointFrameRotation{1, 0, 0, 0};
        std::string SocketName;
        LocalPlacement Base;  ///< of the plug, before any grip profile
        Ref<ZoShieldForearmAnchor> ShieldAnchor;
        Ref<ZoShieldLowerClearance> ShieldClearance;
    };

    /// An actor with a rig of today's kind gets its weapons from that. Race or class 0 keep the earlier ones.
    static void Apply(SceneObject* actor, Appearance equipment, std::uint8_t race, std::uint16_t classId);
    /// Takes down all that it made before.
    void SetEquipment(Appearance equipment);
    void Equip(std::uint32_t itemId, bool left, const Animator* animator);
    void HideAuthoredWeapons();

    const std::vector<std::uint32_t>& EquippedItemIds() const { return equipment_; }
    std::uint8_t ActorRace() const { return race_; }
    std::uint16_t ActorClassId() const { return classId_; }
    /// Unless it was told, what the name of its model says: "Race12_…".
    std::uint8_t ResolveActorRace() const;
    float ClientHeightMeters() const { return HeightOfRace(ResolveActorRace()); }
    float ClientHeightRatio() const { return ClientHeightMeters() / ZoTesselPlugSet::UsualHeight; }
    static bool IsPriestClass(std::uint16_t classId) {
        return ZoWeaponGripProfile::JobFor(classId) == ZoGripJob::Priest;
    }

    /// Null for an empty hand.
    const GripAttachment* TryGetGrip(ZoGripHand hand) const;
    std::optional<LocalPlacement> TryGetGripBase(ZoGripHand hand) const;
    void ApplyGripProfile(const GripAttachment& attachment) const;
    void RefreshGripProfiles() const;

    // What shines; see weapon_glow.cpp.
    /// True when the weapon got an effect of the item or of its element, false with a plain glow or none.
    bool ApplyElementGlow(SceneObject& weapon, const ZoItemVisualDatabase::Visual& visual,
                          SceneObject* officialFxParent = nullptr);
    struct ParticleLayer {
        std::string textureName;
        Color tint{1};
        float size = 0, rate = 0, lifetime = 0, speed = 0;
    };
    void CreateElementParticles(SceneObject& anchor, const Bounds& bounds, const ParticleLayer& layer);
    static void ApplyRebirthGlow(SceneObject& weapon, std::uint32_t itemId);
    /// Lets it be seen from both sides.
    static void PrepareQestrelSurface(SceneObject& instance);

    // For tools and scenes; see weapon_placement.cpp.
    /// By the placement table, and so that the socket's scale does not count.
    void ApplyLegacyPlacement(SceneObject& plug, SceneObject& instance, const SceneObject& socket,
                              std::string_view stem, bool shield, bool hasNativeModel) const;
    /// Mirrors the bow that the model came with from the left hand to the right.
    static void MoveAuthoredBowToRight(SceneObject* actor);

    void OnDestroyed() override { TakeDown(); }

    template <class Visitor>
    void Fields(Visitor& field) {
        field("actorRace", race_);
        field("actorClassId", classId_);
    }

private:
    /// How a weapon came to lie where it does.
    struct Origin {
        Ref<SceneObject> joint;
        int jointIndex = 0;
        ClientPlug plug;
        std::string source;
        bool nativeModel = false;
    };
    void TakeDown();
    void StandInAuthoredBow(const ZoItemVisualDatabase::Visual& visual);
    SceneObject* FindBone(int kind, ZoTesselPlugSet::PlugHand hand, const Animator* animator) const;
    void PlacePlug(SceneObject& plug, SceneObject& instance, const std::string& stem, Origin& origin) const;
    void LimitSize(SceneObject& plug, const SceneObject& instance, const std::string& stem) const;
    ZoGripFamily FamilyOf(std::uint32_t itemId, ZoTesselPlugSet::PlugHand hand) const;
    void LogLegacyWeaponDiag(std::string_view phase, const GripAttachment& attachment,
                             const Origin& origin) const;
    Routine LogLegacyWeaponDiagSettled(GripAttachment attachment, Origin origin);

    OwnedObjects attached_, createdFx_;
    std::vector<Ref<SceneObject>> hiddenAuthoredWeapons_, authoredFallbacks_;
    /// What an authored bow wore before it was made to glow.
    std::vector<std::pair<Ref<Renderer>, std::vector<Ref<Material>>>> authoredMaterials_;
    std::vector<GripAttachment> grips_;
    std::vector<std::uint32_t> equipment_;
    std::uint8_t race_ = 0;
    std::uint16_t classId_ = 0;
};

}  // namespace ZoMobile
