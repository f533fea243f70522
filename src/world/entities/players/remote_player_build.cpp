/*
 * Puts together or renews the actor of another player as a routine that pauses for a frame between
 * its parts. MakeActor creates the figure, dresses it and adds movement, rest pose, effect and
 * nameplate; UpdateActor keeps the actor and refreshes its description and clothes. Both go
 * through PutOn for the clothes and Describe for target and nameplate. Then names the coming step
 * in step_, which the build loop uses for its trace and its error log.
 */
#include "actors/network_target.h"
#include "actors/visual_scale.h"
#include "base/log.h"
#include "character/character_prefabs.h"
#include "character/rig/character_rig.h"
#include "character/worn/figure_look.h"
#include "quality/performance_visual.h"
#include "session/events/siege.h"
#include "session/party/party.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "world/entities/placeholders.h"
#include "world/entities/plates/clan_marks.h"
#include "world/entities/plates/nameplate.h"
#include "world/entities/players/remote_genie_effect.h"
#include "world/entities/players/remote_players.h"
#include "world/entities/players/remote_rest_pose.h"
#include "world/entities/remote_entity_mover.h"
#include "world/terrain/ground.h"

// How the actor of a player is put together: a step a frame, each named for the log.

namespace ZoMobile {

namespace {

/// What is new on a figure must be hidden with it.
void PutOn(const DressingStep& step, SceneObject& actor, const PlayerSpawnInfo& info) {
    step.putOn(actor, FigureLook::Of(info), "CLEAN_REMOTE");
    if (auto* visual = actor.Get<ZoPerformanceVisual>()) visual->Refresh();
}

}  // namespace

void RemotePlayers::PutOnArmor(SceneObject& actor, const PlayerSpawnInfo& info) {
    // Armor is the first dressing step. UpdateActor counts on this order when it puts armor on
    // here and goes on from the second step.
    PutOn(DressingSteps().front(), actor, info);
}

Wait RemotePlayers::Then(const char* step) {
    // Set before the pause, so the name already fits when the routine goes on and an error in that
    // step is logged under it.
    step_ = step;
    return NextFrame();
}

// The info is taken by value because the routine lives on over many frames, while the record it
// came from may change.
Routine RemotePlayers::MakeActor(PlayerSpawnInfo info) {
    // Held in newActor_ from the first moment, so that an unfinished figure can be hidden and, on
    // a cancellation, destroyed.
    newActor_ = &SceneObject::Make("OnlinePlayer_" + std::to_string(info.UserId) + "_" + info.Name);
    const Ref<SceneObject> actor = newActor_;
    actor->SetPosition(WorldGround::PlaceOnTerrain(info.Position));
    if (std::string error;
        auto* rig = ZoCleanCharacterPrefabs::TryInstantiate(actor.Get(), info.Race, info.ClassId, error)) {
        // ZoFootSettle looks for the child by this name and does nothing without it.
        rig->ModelRoot()->Parent()->SetName("CharacterModel");
        ZoCleanCharacterPrefabs::SeatByPose(*rig->ModelRoot()->Parent(), *actor);
    } else {
        Log::Error("CLEAN_REMOTE_CHARACTER: {}", error);
        // A figure that could not be made does not end the build: the player gets a placeholder
        // and still has a name and can be selected.
        AddPlaceholderBody(*actor);
    }
    for (const DressingStep& step : DressingSteps()) {
        co_await Then(step.name);
        PutOn(step, *actor, info);
    }
    actor->Add<RemoteEntityMover>().Init(info.Yaw);
    actor->Add<ZoVisualScaleApplier>();
    actor->Add<ZoRemoteRestPose>().SetRestState(info.RestState == RestStates::Sitting);
    // Added switched off, so its OnFrame does not start the light; CatchUp sets the real state
    // after the build.
    actor->Add<ZoRemoteGenieEffect>().SetActive(false);
    // Its name shows, and it can be selected, only when it is seen itself.
    co_await Then("Nick / klan / hedef bilgisini hazırla");
    // The plate must be there before Describe, which writes to it without a check. It is measured
    // after dressing, when the figure is complete.
    ZoNameplate::Attach(*actor, ZoNameplate::HeadHeight(*actor, 1.8f));
    Describe(*actor, info);
    ZoPerformanceVisual::Attach(*actor, info.IsBot() ? ZoVisualKind::Bot : ZoVisualKind::Player);
}

Routine RemotePlayers::UpdateActor(Ref<SceneObject> actor, PlayerSpawnInfo info) {
    auto& mover = *actor->Get<RemoteEntityMover>();
    // A player who was dead and is not any more must rise before he is moved or dressed.
    if (mover.Dead() && !info.Dead) {
        mover.Revive();
        // The way it lay down was held for good.
        if (auto* rig = actor->Get<ZoCleanCharacterRig>()) {
            rig->SetIdleAction("breath");
            rig->StopAction();
        }
    }
    // Near enough, the mover covers the way by itself; beyond that distance it would be seen
    // rushing across the map.
    if (PlanarDistance(actor->Position(), info.Position) > RemoteEntityMover::RespawnSnapDistance)
        mover.Snap(info.Position);
    Describe(*actor, info);
    // Description and armor come in the first step, without a pause; the other clothes follow one
    // a frame.
    PutOnArmor(*actor, info);
    for (const DressingStep& step : DressingSteps().subspan(1)) {
        co_await Then(step.name);
        PutOn(step, *actor, info);
    }
}

void RemotePlayers::WriteName(SceneObject& actor, const PlayerSpawnInfo& info) const {
    const std::uint8_t ownNation = session_->Self().OwnNation();
    const bool siege = session_->Zones().SelectedZone() == CswProtocol::CastleZone;
    // In the castle zone sides are not nations, so the target decides. Elsewhere another nation is
    // an enemy, but with an own nation of 0, not yet known, nobody is.
    const bool enemy =
        siege ? actor.Get<NetworkTarget>()->IsHostile() : ownNation && info.Nation != ownNation;
    actor.Get<ZoNameplate>()->Set(info.ClanName, info.Name,
                                  enemy ? ZoNameplate::EnemyColor : ZoNameplate::FriendlyColor);
}

void RemotePlayers::Describe(SceneObject& actor, const PlayerSpawnInfo& info) const {
    // Asked before GetOrAdd, after which the target is always there.
    const bool isNew = !actor.Get<NetworkTarget>();
    auto& target = actor.GetOrAdd<NetworkTarget>();
    target.Id = info.UserId;
    target.Level = info.Level;
    target.Nation = info.Nation;
    target.TotalNpRank = info.TotalNpRank;
    target.MonthlyNpRank = info.MonthlyNpRank;
    target.ClanId = info.ClanId;
    target.CapeId = info.CapeId;
    target.IsGm = info.IsGm;
    if (!info.Dead) target.Revive();
    // Measured once: a giant's size comes and goes.
    const float height = isNew ? ZoNameplate::HeadHeight(actor, 1.8f) - 0.15f : target.BodyHeight();
    target.Init(info.Name, height, session_->Self().OwnNation());

    // After Init, since in the castle zone the color of the name depends on the target.
    WriteName(actor, info);
    ShowClanMark(actor, *session_, info);
    auto& plate = *actor.Get<ZoNameplate>();
    plate.SetRank(info.TotalNpRank, info.MonthlyNpRank);
    // Without a clan a duty left in the info must not show, so 0 is passed.
    plate.SetClanDuty(info.ClanId ? info.ClanFame : 0);
    plate.SetRebirthLevel(info.RebirthLevel);
    plate.SetCoverTitle(info.CoverTitleId);
    plate.SetPlayerId(info.UserId);
    bool leader = false;
    const bool member = session_->Party().TryGetPartyRole(info.UserId, leader);
    plate.SetPartyRole(member, leader);
}

}  // namespace ZoMobile
