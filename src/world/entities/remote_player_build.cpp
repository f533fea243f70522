#include "actors/network_target.h"
#include "actors/visual_scale.h"
#include "base/clock.h"
#include "base/log.h"
#include "character/armor_mount.h"
#include "character/character_prefabs.h"
#include "character/character_rig.h"
#include "character/weapon_mount.h"
#include "quality/performance_visual.h"
#include "session/party.h"
#include "session/self.h"
#include "session/session.h"
#include "session/zones.h"
#include "world/entities/nameplate.h"
#include "world/entities/placeholders.h"
#include "world/entities/remote_entity_mover.h"
#include "world/entities/remote_players.h"
#include "world/entities/remote_rest_pose.h"
#include "world/ground.h"

// How the actor of a player is put together: a step a frame, each named for the log.

namespace ZoMobile {

namespace {

/// What it wears, but for what it does not want to be seen in.
std::vector<std::uint32_t> ArmorOf(const PlayerSpawnInfo& info) {
    AppearanceItems worn = info.EquippedItemIds.value_or(AppearanceItems{});
    if (info.HideHelmet) worn[0] = 0;
    if (info.HideTavisk) return {worn.begin(), worn.end()};
    return ZoCleanArmorMount::WithTavisk(worn, info.HideHelmet ? 0 : info.TaviskHelmetItemId,
                                         info.TaviskTopItemId, info.Race, info.ClassId);
}

void PutOnArmor(SceneObject& actor, const PlayerSpawnInfo& info) {
    if (std::string error; !ZoCleanArmorMount::TryApply(&actor, ArmorOf(info), error))
        Log::Warn("CLEAN_REMOTE_ARMOR: {}", error);
}

void TakeWeapons(SceneObject& actor, const PlayerSpawnInfo& info) {
    const AppearanceItems worn = info.EquippedItemIds.value_or(AppearanceItems{});
    if (std::string error; !ZoCleanWeaponMount::TryApply(&actor, worn, error))
        Log::Warn("CLEAN_REMOTE_WEAPON: {}", error);
}

}  // namespace

Routine RemotePlayers::MakeActor(PlayerSpawnInfo info) {
    step_ = "Gövde iskeleti / bind eşleştirme";
    newActor_ = &SceneObject::Make("OnlinePlayer_" + std::to_string(info.UserId) + "_" + info.Name);
    const Ref<SceneObject> actor = newActor_;
    actor->SetPosition(WorldGround::PlaceOnTerrain(info.Position));
    std::string error;
    if (!ZoCleanCharacterPrefabs::TryInstantiate(actor.Get(), info.Race, info.ClassId, error)) {
        Log::Error("CLEAN_REMOTE_CHARACTER: {}", error);
        AddPlaceholderBody(*actor);
    } else {
        step_ = "Zırh parçalarını bağla";
        co_await NextFrame();
        PutOnArmor(*actor, info);
        step_ = "Silahları bağla";
        co_await NextFrame();
        TakeWeapons(*actor, info);
    }
    step_ = "Nick / klan / hedef bilgisini hazırla";
    co_await NextFrame();
    actor->Add<ZoVisualScaleApplier>();
    actor->Add<RemoteEntityMover>().Init(0);
    actor->Add<ZoRemoteRestPose>();
    ZoNameplate::Attach(*actor, ZoNameplate::HeadHeight(*actor, 1.8f));
    actor->Add<NetworkTarget>();
    Describe(*actor, info);
    ZoPerformanceVisual::Attach(*actor, info.IsBot() ? ZoVisualKind::Bot : ZoVisualKind::Player);
}

Routine RemotePlayers::UpdateActor(Ref<SceneObject> actor, PlayerSpawnInfo info) {
    step_ = "Silahları bağla";
    auto& mover = *actor->Get<RemoteEntityMover>();
    if (mover.Dead()) {
        mover.Revive();
        // The way it lay down was held for good.
        if (auto* rig = actor->Get<ZoCleanCharacterRig>()) {
            rig->SetIdleAction("breath");
            rig->StopAction();
        }
    }
    Describe(*actor, info);
    if (actor->Get<ZoCleanCharacterRig>()) {
        PutOnArmor(*actor, info);
        co_await NextFrame();
        TakeWeapons(*actor, info);
    }
    if (auto* visual = actor->Get<ZoPerformanceVisual>()) visual->Refresh();
}

void RemotePlayers::Describe(SceneObject& actor, const PlayerSpawnInfo& info) const {
    const SelfFamily& self = session_->Self();
    const std::uint8_t ownNation = self.HasSelfInfo() ? self.SelfInfo().Nation : 0;

    auto& target = *actor.Get<NetworkTarget>();
    target.Id = info.UserId;
    target.Level = info.Level;
    target.Nation = info.Nation;
    target.TotalNpRank = info.TotalNpRank;
    target.MonthlyNpRank = info.MonthlyNpRank;
    target.ClanId = info.ClanId;
    target.CapeId = info.CapeId;
    target.IsGm = info.IsGm;
    target.Revive();
    target.Init(info.Name, ZoNameplate::HeadHeight(actor, 1.8f) - 0.15f, ownNation);

    auto& plate = *actor.Get<ZoNameplate>();
    const bool siege = session_->Zones().SelectedZone() == 30;
    const bool enemy = siege ? target.IsHostile() : ownNation && info.Nation != ownNation;
    plate.Set(info.ClanName, info.Name, enemy ? ZoNameplate::EnemyColor : ZoNameplate::FriendlyColor);
    plate.SetRank(info.TotalNpRank, info.MonthlyNpRank);
    plate.SetClanDuty(info.ClanId ? info.ClanFame : 0);
    plate.SetRebirthLevel(info.RebirthLevel);
    plate.SetCoverTitle(info.CoverTitleId);
    plate.SetPlayerId(info.UserId);
    bool leader = false;
    const bool member = session_->Party().TryGetPartyRole(info.UserId, leader);
    plate.SetPartyRole(member, leader);
}

}  // namespace ZoMobile
