/*
 * Sets up the actor of the own character and keeps its figure and clothes in line with the
 * client's race, class and inventory. EnsureLocalPlayer finds or makes the actor and adds what it
 * lacks, so it can be called again. From then on the component checks each frame for a new
 * session, race or class, and listens for equipment and helmet changes in between. All of these
 * lead to RefreshEquipment, which first lets RefreshModel provide the right figure and then
 * dresses it.
 */
#include "world/entities/players/player_appearance.h"

#include "actors/character_stats.h"
#include "actors/local_player.h"
#include "actors/visual_scale.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/vector_text.h"
#include "character/character_prefabs.h"
#include "character/legacy/legacy_rig.h"
#include "character/rig/character_rig.h"
#include "character/worn/figure_look.h"
#include "character/worn/pathos_appearance.h"
#include "core/client_context.h"
#include "engine/physics/character_controller.h"
#include "engine/scene/scene.h"
#include "quality/player_focus.h"
#include "session/items/items.h"
#include "session/nearby/helmet.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "world/entities/placeholders.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

namespace {

// Inventory slots, counted on from 42: CostumeHelmet is 43, Tattoo is 48. The order matters, since
// a name put in between shifts those after it.
enum CostumeSlot { Wing = 42, CostumeHelmet, LeftPathos, RightPathos, CostumeTop, Fairy, Tattoo };

/// Where a character stands before the server has said so.
Vec3 DefaultSpawn(const std::string& scene) {
    if (scene.find("Havelmere") != std::string::npos) return {815.9f, 4.74f, 530.79f};
    if (scene.find("Grestan") != std::string::npos) return {1669, 20, 1071};
    return {1024, 20, 1024};
}

SceneObject& MakePlayer() {
    SceneObject& actor = SceneObject::Make("Player_Clean");
    const auto& session = GameSession::Current().ActiveSession();
    // The server's position counts only once there is a session that has received one; until then
    // the scene's name decides.
    const bool placed = session && session->Zones().HasServerSpawnPosition();
    actor.SetPosition(WorldGround::PlaceOnTerrain(placed ? session->Zones().ServerSpawnPosition()
                                                         : DefaultSpawn(actor.InScene().Name())));
    Log::Info("CLEAN_CHARACTER: missing scene player prefab; created clean actor at {}",
              VectorText(actor.Position()));
    return actor;
}

}  // namespace

SceneObject& PlayerAppearance::EnsureLocalPlayer() {
    SceneObject* known = World::Current().FindTagged(LocalPlayer::Tag);
    SceneObject& actor = known ? *known : MakePlayer();
    actor.SetTag(std::string(LocalPlayer::Tag));
    PlayerFocus::Of(actor.InWorld()).self = &actor;
    if (!actor.Get<CharacterController>()) actor.Add<CharacterController>().Set({0, 1, 0}, 0.35f, 2);
    auto& scale = actor.GetOrAdd<ZoVisualScaleApplier>();
    // A size outside 0.2 to 5 is taken for an import in other units and normalized. The sign is
    // dropped, so a mirrored actor is judged by its size alone.
    if (const float size = std::abs(actor.WorldScale().y); size < 0.2f || size > 5)
        scale.NormalizeImportedPlayerScale();
    actor.GetOrAdd<CharacterStats>();
    // Runs on every call, for a known actor too, and finds the controller, the scale and the stats
    // already in place.
    if (FurnishLocalPlayer) FurnishLocalPlayer(actor);
    actor.GetOrAdd<PlayerAppearance>();
    return actor;
}

void PlayerAppearance::OnStarted() { OnFrame(); }

void PlayerAppearance::OnFrame() {
    FollowInventory();
    const GameSession& client = GameSession::Current();
    // While no figure could be made this asks again every frame; the wait in RefreshModel keeps
    // that to one attempt a second.
    if (!model_ || client.Race != race_ || client.ClassId != class_) RefreshEquipment();
}

void PlayerAppearance::FollowInventory() {
    const auto& session = GameSession::Current().ActiveSession();
    if (session == session_) return;
    session_ = session;
    // Both subscriptions end before the check for no session, so that nothing from the old one
    // dresses the figure after a logout.
    inventory_.End();
    helmet_.End();
    if (!session) return;
    inventory_ = Listen(session->Items().Inventory().Changed, [this](bool equipment) {
        if (equipment) RefreshEquipment();
    });
    helmet_ = Listen(session->Helmet().OnHelmetChanged, [this](std::uint16_t id, bool, bool) {
        if (session_ && id == session_->Self().OwnUserId()) RefreshEquipment();
    });
    // It may have come before anybody listened.
    if (session->Items().Inventory().Loaded()) RefreshEquipment();
}

bool PlayerAppearance::RefreshModel() {
    const GameSession& client = GameSession::Current();
    // The present figure still fits, so the caller goes on to dress it without building anything.
    if (model_ && client.Race == race_ && client.ClassId == class_) return true;
    if (Clock::UnscaledTime() < nextTry_) return false;
    std::string error;
    // Should the new figure be broken, the old one is taken up again as it stands here.
    if (auto* old = ZoCleanCharacterRig::ReadyOn(Owner())) old->TrySampleAction("breath", 0);
    auto* rig = ZoCleanCharacterPrefabs::TryInstantiate(&Owner(), client.Race, client.ClassId, error);
    if (!rig) {
        // Unscaled time, so a slowed or paused game does not stretch the wait.
        nextTry_ = Clock::UnscaledTime() + 1;
        // The old figure goes on moving.
        if (std::string lost; model_ && !Owner().Get<ZoCleanCharacterRig>()->IsReady())
            ZoCleanCharacterRig::TryAttach(&Owner(), model_->Child("ModelRoot"), race_, class_, lost);
        // A failure that repeats with the same text ends here, so the log gets one line and not
        // one a second. A new text goes on to be logged.
        if (std::exchange(error_, error) == error) return false;
        Log::Error("CLEAN_CHARACTER: {}", error);
        if (!model_ && !placeholder_) placeholder_ = &AddPlaceholderBody(Owner());
        return false;
    }
    // The old figure and the placeholder go only now that the new rig exists; a failed attempt
    // leaves them standing.
    for (const auto& old : {model_, placeholder_})
        if (old) old->Destroy();
    model_ = rig->ModelRoot()->Parent();
    // race_ is 0 until the first success, so a figure that came with the actor is looked for just
    // that once.
    if (!race_) RemoveOlderFigure(Owner(), *model_);
    race_ = client.Race;
    class_ = client.ClassId;
    if (auto* pathos = Owner().Get<ZoPathosAppearance>()) pathos->Refresh();
    return true;
}

void PlayerAppearance::RefreshEquipment() {
    GameSession& client = GameSession::Current();
    // Race and class are 0 until the client knows them, and no figure can be chosen before that.
    if (!client.Race || !client.ClassId || !RefreshModel()) return;
    FigureLook look{.race = client.Race, .classId = client.ClassId};
    if (session_) {
        look.costume.hideHelmet = session_->Helmet().HideHelmet();
        look.costume.hideCostume = session_->Helmet().HideTavisk();
        if (session_->Self().HasSelfInfo())
            look.Adorn(session_->Self().SelfInfo()).clan = session_->Self().SelfInfo();
    }
    if (session_ && session_->Items().Inventory().Loaded()) {
        ZoInventory& inventory = session_->Items().Inventory();
        const AppearanceItems worn = inventory.EquippedForAppearance();
        // Kept in the client and not here, so that the look below still has its equipment when
        // this runs without a loaded inventory.
        client.EquippedItemIds.emplace(worn.begin(), worn.end());
        look.costume.helmet = inventory.Slot(CostumeHelmet).Id;
        look.costume.top = inventory.Slot(CostumeTop).Id;
        look.leftPathos = inventory.Slot(LeftPathos).Id;
        look.rightPathos = inventory.Slot(RightPathos).Id;
        look.wing = inventory.Slot(Wing).Id;
        look.fairy = inventory.Slot(Fairy).Id;
        look.tattoo = inventory.Slot(Tattoo).Id;
    }
    // The lists may differ in length; the shorter one sets how much is copied, and the remaining
    // places of the look stay as they were.
    if (const auto& worn = client.EquippedItemIds)
        std::copy_n(worn->begin(), std::min(worn->size(), look.equipment.size()), look.equipment.begin());
    DressFigure(Owner(), look, "CLEAN");
}

}  // namespace ZoMobile
