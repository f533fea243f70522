#pragma once

#include <limits>

#include "actors/targets.h"

namespace ZoMobile {

class TarrowOnlineSession;

/// What every player, bot, NPC and monster of a world carries: who it is, whether the user may attack it, and
/// its life as the server tells it. The world's synchroniser fills it in; everybody else reads it.
class NetworkTarget final : public Component, public ITargetable {
public:
    std::uint16_t Id = 0;  ///< the server's; a bot's is 5000 or more
    bool IsNpc = false, IsMonster = false, IsGm = false;
    std::uint8_t Level = 0;
    std::uint8_t Nation = 0;   ///< 1 or 2, 0 for none
    std::uint16_t ClanId = 0;  ///< 0 for none
    std::int16_t CapeId = 0;
    std::uint8_t TotalNpRank = 255, MonthlyNpRank = 255;  ///< 255 for none

    // Of NPCs and things.
    static constexpr std::uint8_t Gate = 50, GateLever = 55;  ///< NPC types
    std::uint8_t NpcType = 0, ObjectType = 0;
    std::uint16_t ObjectEventId = 0;
    std::uint16_t DropProtoId = 0;  ///< the kind of monster
    std::uint8_t GateState = 0;     ///< 0 closed

    /// The server reported its death, and no return since.
    bool Dead = false;

    /// Makes it selectable: a trigger as high as the body, by which taps find it. `ownNation` is the user's,
    /// 0 while that is not known.
    void Init(std::string name, float bodyHeight, std::uint8_t ownNation);
    void SetName(std::string name) { name_ = std::move(name); }

    /// What kind of target the server takes it for: 1 a monster, 3 and 4 a player; 0 before it has said so.
    std::uint8_t ServerPrototype() const { return serverPrototype_; }
    void SetServerPrototype(std::uint8_t kind) {
        if (kind >= 1 && kind <= 4) serverPrototype_ = kind;
    }

    /// A report of its life. One that comes late does not revive the dead.
    void SetHP(int hp, int max);
    bool HasHP() const { return hasHP_; }
    /// It has come back; how much life it has now is not known yet.
    void Revive() {
        if (!IsAlive()) hasHP_ = Dead = false;
    }
    /// On the game clock.
    float LastHealthUpdateTime() const { return healthAt_; }

    /// Nobody can select or hit what hides.
    bool StealthHidden() const { return stealthHidden_; }
    void SetStealthHidden(bool hidden);

    bool IsKing() const { return CapeId == 97 || CapeId == 98; }
    /// Kinds that both nations attack, and whose level is not shown.
    bool IsAnybodysFoe() const { return DropProtoId >= 19067 && DropProtoId <= 19072; }
    /// Part of a castle.
    bool IsCswStructure() const { return NpcType == Gate || (NpcType >= 60 && NpcType <= 68); }

    bool IsAlive() const override { return !Dead && (!hasHP_ || hp_ > 0); }
    int CurrentHP() const override { return hp_; }
    int MaxHP() const override { return maxHp_; }
    const std::string& DisplayName() const override { return name_; }
    SceneObject& DamageOrigin() const override { return Owner(); }
    void ApplyDamage(int, SceneObject*) override {}
    bool IsHostile() const override;
    /// Of the user's party. Where everybody fights, such a one can be struck, too, but only on purpose.
    bool IsComrade() const;
    /// A player whom help can reach.
    bool IsFriend() const { return !IsNpc && (IsComrade() || !IsHostile()); }
    float BodyHeight() const { return bodyHeight_; }
    float AimHeight() const override { return aimHeight_; }

    void OnEnabled() override;
    void OnDisabled() override { Targetables::Unregister(*this); }

    /// The place in the town where players of one nation fight: 1 or 2, 0 outside both.
    static int ArenaOf(Vec3 position);

private:
    bool IsHostileInSiege(TarrowOnlineSession& session) const;
    bool IsHostileByNation() const;
    /// Players fight here whatever their nations.
    bool SameNationPvp(TarrowOnlineSession& session) const;

    std::string name_;
    float bodyHeight_ = 1.8f, aimHeight_ = 1;
    int hp_ = 1, maxHp_ = 1;
    float healthAt_ = -std::numeric_limits<float>::infinity();
    std::uint8_t ownNation_ = 0, serverPrototype_ = 0;
    bool hasHP_ = false, stealthHidden_ = false;
};

}  // namespace ZoMobile
