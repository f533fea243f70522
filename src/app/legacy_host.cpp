/*
 * Answers the questions of the older avatar rig with the classes of the present client.
 * HostLegacyRig hands one ClientHost to LegacyHost, and the rig reaches the session, the target
 * selector, the skill motions and the weapon effects through its overrides. The host has no
 * fields: most calls are passed straight on, and only the redressing of the own player writes to
 * the session.
 */
#include "app/legacy_host.h"

#include <algorithm>

#include "character/legacy/legacy_rig.h"
#include "control/targets/target_selector.h"
#include "core/game_session.h"
#include "effects/skills/native_animations.h"
#include "effects/skills/skill_animation_player.h"
#include "effects/weapons/rebirth_glow.h"
#include "effects/weapons/weapon_fx.h"
#include "effects/weapons/weapon_shell.h"
#include "effects/weapons/windforce_fx.h"
#include "world/entities/players/player_appearance.h"

namespace ZoMobile {

namespace {

class ClientHost final : public LegacyHost {
    // The player's own figure is known by its PlayerAppearance component; a null pointer becomes
    // false.
    bool IsOwnPlayer(const SceneObject& actor) const override { return actor.Get<PlayerAppearance>(); }
    void RedressOwnPlayer(SceneObject& actor, std::uint8_t race, std::uint16_t classId,
                          std::span<const std::uint32_t> equipment) const override {
        // Call this only for an actor that IsOwnPlayer accepts, since the PlayerAppearance at the
        // end is used without a check.
        GameSession& client = GameSession::Current();
        auto& worn = client.EquippedItemIds;
        // A missing or shorter list is made anew at the length of the equipment, while a longer
        // one is kept. With 14 entries worn and 8 given, the first 8 are overwritten and the last
        // 6 stay as they were.
        if (!worn || worn->size() < equipment.size()) worn.emplace(equipment.size());
        std::ranges::copy(equipment, worn->begin());
        client.Race = race;
        client.ClassId = classId;
        // Comes last because it is given no arguments: items, race and class must already stand in
        // the session.
        actor.Get<PlayerAppearance>()->RefreshEquipment();
    }
    bool HasHostileTarget() const override {
        const TargetSelector* selector = TargetSelector::Current();
        // A null pointer passes through dynamic_cast as null, so no selector, no target and a
        // target that is not ITargetable all end in false.
        const auto* target = dynamic_cast<const ITargetable*>(selector ? selector->CurrentTarget() : nullptr);
        return target && target->IsHostile();
    }

    bool HasSkillMotions(const SceneObject& actor) const override {
        return actor.Get<ZoSkillAnimationPlayer>();
    }
    bool IsSkillMotionPlaying(const SceneObject& actor) const override {
        // An actor without the component counts as playing nothing.
        const auto* skills = actor.Get<ZoSkillAnimationPlayer>();
        return skills && skills->IsSkillMotionPlaying();
    }
    Ref<AnimationClip> MotionClip(std::uint8_t race, int motion) const override {
        return ZoNative2383AnimationCatalog::Resolve(race, motion);
    }

    bool HasOwnEffect(std::uint32_t item) const override { return ZoFarholtWeaponFx::HasSourceRow(item); }
    SceneObject* AttachOwnEffect(SceneObject& parent, const std::string& stem,
                                 std::uint32_t item) const override {
        return ZoFarholtWeaponFx::TryAttach(parent, stem, item);
    }
    SceneObject* AttachElementEffect(SceneObject& parent, const std::string& stem,
                                     const std::string& element) const override {
        return ZoOfficialWeaponFx::TryAttach(parent, stem, element);
    }
    bool IsWindforce(const std::string& stem) const override {
        return ZoFarholtWindforceFx::IsWindforce(stem);
    }
    bool IsEffect(const SceneObject& object) const override {
        // Looks upwards for one of three effect components, so a piece inside an effect is
        // recognised and not only its root.
        return object.GetAbove<ZoOfficialWeaponFxAnimator>(Among::All) ||
               object.GetAbove<ZoFarholtWeaponFx>(Among::All) ||
               object.GetAbove<ZoFarholtWindforceFx>(Among::All);
    }
    void Glow(Renderer& renderer, std::uint32_t item, Surface surface) const override {
        // Every surface other than Armor is treated as a weapon.
        ZoRebirthGlow::Apply(renderer, item,
                             surface == Surface::Armor ? ZoRebirthGlow::Armor : ZoRebirthGlow::Weapon);
    }
};

}  // namespace

void HostLegacyRig() {
    // Static, because the host is passed on by reference and must still exist after this function
    // returns.
    static const ClientHost host;
    LegacyHost::Use(host);
}

}  // namespace ZoMobile
