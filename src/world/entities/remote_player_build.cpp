/*
 * Puts player actors together in coroutines that stop for a frame between steps. MakeActor builds
 * a new figure from body to nameplate; UpdateActor changes the gear and marks of one already
 * standing there. Both use the same helpers for armor, weapons and wings, and Describe copies the
 * announcement into NetworkTarget and ZoNameplate, so it needs both on the actor.
 * RemotePlayers::Build drives the steps.
 */
#include "actors/network_target.h"
#include "actors/visual_scale.h"
#include "base/log.h"
#include "character/character_prefabs.h"
#include "character/rig/character_rig.h"
#include "character/worn/adornments.h"
#include "character/worn/armor_mount.h"
#include "character/worn/weapon_mount.h"
#include "quality/performance_visual.h"
#include "session/events/siege.h"
#include "session/party/party.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "world/entities/clan_marks.h"
#include "world/entities/nameplate.h"
#include "world/entities/placeholders.h"
#include "world/entities/remote_entity_mover.h"
#include "world/entities/remote_genie_effect.h"
#include "world/entities/remote_players.h"
#include "world/entities/remote_rest_pose.h"
#include "world/terrain/ground.h"

// How the actor of a player is put together: a step a frame, each named for the log.

namespace ZoMobile {

namespace {

/// What is new on a figure must be hidden with it.
void Collect(SceneObject& actor) {
    // The check is needed because MakeActor attaches ZoPerformanceVisual as its last act, after
    // armor and weapons have come through here.
    if (auto* visual = actor.Get<ZoPerformanceVisual>()) visual->Refresh();
}

void TakeWeapons(SceneObject& actor, const PlayerSpawnInfo& info) {
    // A placeholder body has no rig to hang weapons on.
    if (!actor.Get<ZoCleanCharacterRig>()) return;
    const AppearanceItems worn = info.EquippedItemIds.value_or(AppearanceItems{});
    if (std::string error; !ZoCleanWeaponMount::TryApply(&actor, worn, error))
        Log::Warn("CLEAN_REMOTE_WEAPON: {}", error);
    Collect(actor);
}

void TakeWings(SceneObject& actor, const PlayerSpawnInfo& info) {
    ZoWingAppearance::Apply(actor, info.WingItemId);
    ZoCosmeticAppearance::Apply(actor, info.FairyItemId, info.TattooItemId);
}

}  // namespace

void RemotePlayers::PutOnArmor(SceneObject& actor, const PlayerSpawnInfo& info) {
    if (!actor.Get<ZoCleanCharacterRig>()) return;
    const auto armor = ZoCleanArmorMount::AsShown(
        info.EquippedItemIds.value_or(AppearanceItems{}),
        {info.TaviskHelmetItemId, info.TaviskTopItemId, info.HideHelmet, info.HideTavisk}, info.Race,
        info.ClassId);
    // A failed mount is logged and the build goes on, so the player still appears.
    if (std::string error; !ZoCleanArmorMount::TryApply(&actor, armor, error))
        Log::Warn("CLEAN_REMOTE_ARMOR: {}", error);
    Collect(actor);
}

Wait RemotePlayers::Then(const char* step) {
    // Set before the wait, so an exception in what follows it is logged by Build under the right
    // name.
    step_ = step;
    return NextFrame();
}

// info is taken by value: the coroutine frame must hold its own copy across the waits, while new
// messages may change the record.
Routine RemotePlayers::MakeActor(PlayerSpawnInfo info) {
    // newActor_ is what HideWhileBuilding hides and CancelBuild destroys, until FinishBuild hands
    // the actor to the record.
    newActor_ = &SceneObject::Make("OnlinePlayer_" + std::to_string(info.UserId) + "_" + info.Name);
    const Ref<SceneObject> actor = newActor_;
    actor->SetPosition(WorldGround::PlaceOnTerrain(info.Position));
    if (std::string error;
        auto* rig = ZoCleanCharacterPrefabs::TryInstantiate(actor.Get(), info.Race, info.ClassId, error)) {
        rig->ModelRoot()->Parent()->SetName("CharacterModel");
        co_await Then("Zırh parçalarını bağla");
        PutOnArmor(*actor, info);
        co_await Then("Silahları bağla");
        TakeWeapons(*actor, info);
    } else {
        Log::Error("CLEAN_REMOTE_CHARACTER: {}", error);
        AddPlaceholderBody(*actor);
    }
    co_await Then("Hareket / pelerin / klan aksesuarı");
    actor->Add<RemoteEntityMover>().Init(0);
    actor->Add<ZoVisualScaleApplier>();
    // SetRestState tries to apply the pose at once and looks for the rig on the owner, so the body
    // has to come first.
    actor->Add<ZoRemoteRestPose>().SetRestState(info.RestState == Sitting);
    actor->Add<ZoRemoteGenieEffect>().SetActive(false);
    WearClan(*actor, info, info.Race);
    co_await Then("Pathos bağla");
    ZoPathosAppearance::Apply(*actor, info.LeftPathosItemId, info.RightPathosItemId);
    co_await Then("Kanat / peri bağla");
    TakeWings(*actor, info);
    // Its name shows, and it can be selected, only when it is seen itself.
    co_await Then("Nick / klan / hedef bilgisini hazırla");
    ZoNameplate::Attach(*actor, ZoNameplate::HeadHeight(*actor, 1.8f));
    // Describe dereferences the nameplate and the target, so both are attached before it.
    actor->Add<NetworkTarget>();
    Describe(*actor, info);
    ZoPerformanceVisual::Attach(*actor, info.IsBot() ? ZoVisualKind::Bot : ZoVisualKind::Player);
}

// newActor_ is not set here, so the figure stays in sight while its parts change. One beyond the
// snap distance is moved here; a nearer one is left to CatchUp.
Routine RemotePlayers::UpdateActor(Ref<SceneObject> actor, PlayerSpawnInfo info) {
    auto& mover = *actor->Get<RemoteEntityMover>();
    if (mover.Dead()) {
        mover.Revive();
        // The way it lay down was held for good.
        if (auto* rig = actor->Get<ZoCleanCharacterRig>()) {
            rig->SetIdleAction("breath");
            rig->StopAction();
        }
    }
    if (PlanarDistance(actor->Position(), info.Position) > RemoteEntityMover::RespawnSnapDistance)
        mover.Snap(info.Position);
    Describe(*actor, info);
    PutOnArmor(*actor, info);
    co_await Then("Silahları bağla");
    TakeWeapons(*actor, info);
    co_await Then("Pelerin / klan aksesuarını bağla");
    WearClan(*actor, info, info.Race);
    co_await Then("Pathos bağla");
    ZoPathosAppearance::Apply(*actor, info.LeftPathosItemId, info.RightPathosItemId);
    co_await Then("Kanat / peri / dinlenme / Genie durumunu uygula");
    TakeWings(*actor, info);
    Collect(*actor);
}

void RemotePlayers::WriteName(SceneObject& actor, const PlayerSpawnInfo& info) const {
    const std::uint8_t ownNation = session_->Self().OwnNation();
    const bool siege = session_->Zones().SelectedZone() == CswProtocol::CastleZone;
    // In the castle zone the target decides who is hostile, elsewhere the nation does. An own
    // nation of 0 makes nobody an enemy there: 1 against 2 gives EnemyColor, 0 against 2 gives
    // FriendlyColor.
    const bool enemy =
        siege ? actor.Get<NetworkTarget>()->IsHostile() : ownNation && info.Nation != ownNation;
    actor.Get<ZoNameplate>()->Set(info.ClanName, info.Name,
                                  enemy ? ZoNameplate::EnemyColor : ZoNameplate::FriendlyColor);
}

// The target fields are filled first, since WriteName may ask the target whether it is hostile.
void RemotePlayers::Describe(SceneObject& actor, const PlayerSpawnInfo& info) const {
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
    target.Init(info.Name, ZoNameplate::HeadHeight(actor, 1.8f) - 0.15f, session_->Self().OwnNation());

    WriteName(actor, info);
    ShowClanMark(actor, *session_, info);
    auto& plate = *actor.Get<ZoNameplate>();
    plate.SetRank(info.TotalNpRank, info.MonthlyNpRank);
    // Fame without a clan counts as none: ClanId 0 with ClanFame 3 gives duty 0.
    plate.SetClanDuty(info.ClanId ? info.ClanFame : 0);
    plate.SetRebirthLevel(info.RebirthLevel);
    plate.SetCoverTitle(info.CoverTitleId);
    plate.SetPlayerId(info.UserId);
    bool leader = false;
    const bool member = session_->Party().TryGetPartyRole(info.UserId, leader);
    plate.SetPartyRole(member, leader);
}

}  // namespace ZoMobile
