/*
 * Takes a character from the start button into a loaded world. StartGame checks the choice, Select
 * waits out the figure's walk, SendSelection asks the server, and Selected passes an accepted
 * answer to EnterWorld, which fills the GameSession and starts LoadWorld. waiting_ is set from
 * WaitFor until the answer, and loadingWorld_ from EnterWorld until a load fails, so neither step
 * runs twice at once. A load that does not activate its scene opens the selection again with the
 * reason.
 */
#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "content/client_profile.h"
#include "core/multi_client.h"
#include "core/scene_loader.h"
#include "core/world_scenes.h"
#include "login/characters/character_selection.h"
#include "login/loading/loading_screen.h"
#include "login/page/login_controller.h"
#include "session/entry/entry.h"
#include "session/self/zones.h"
#include "session/session.h"

namespace ZoMobile {

void CharacterSelection::StartGame() {
    bool hasSession = bool(login_->Session());
    Log::Info("ZOMOBILE_START_BUTTON: clicked slot={} waiting={} session={}", highlighted_,
              TrueOrFalse(waiting_), TrueOrFalse(hasSession));
    if (Busy() || !hasSession) return;
    if (SessionEnded()) return SetStatus("HATA: " + login_->Session()->StatusMessage());
    if (highlighted_ < 0 || highlighted_ >= static_cast<int>(slots_.size()))
        return SetStatus("Gecerli bir karakter secin");
    const CharacterSlot& slot = slots_[static_cast<std::size_t>(highlighted_)];
    if (slot.IsEmpty) return SetStatus("Once bir karakter olusturun");
    const EntryFamily& entry = login_->Session()->Entry();
    if (entry.InGame() && entry.SelectedCharacterName() == slot.CharId) {  // but its world was not loaded
        // The server already has this character in the game, so it is not asked again. WaitFor is
        // passed over, which is why chosen_ is set here.
        chosen_ = slot;
        return EnterWorld();
    }
    float walk = stage_ ? stage_->WalkIn(highlighted_) : 0;
    // Must come before Select starts, since that sends nothing unless waiting_ is set.
    WaitFor(slot);
    Start(Select(walk));
}

void CharacterSelection::WaitFor(const CharacterSlot& slot) {
    chosen_ = slot;
    waiting_ = true;
    delayShown_ = false;
    waitingSince_ = Clock::RunningSeconds();
    if (view_) view_->SetBusy(true, true);
}

Routine CharacterSelection::Select(float delay) {
    // Kept for comparison after the wait. A new login meanwhile puts another session in its place,
    // and this choice must not be sent to that one.
    Ref<TarrowOnlineSession> session = login_->Session();
    if (delay > 0) co_await RealSeconds(delay);
    // The player may have gone back meanwhile.
    if (waiting_ && session == login_->Session()) SendSelection();
}

void CharacterSelection::SendSelection() {
    // Counts afresh from the request, so the seconds of the walk are not part of the wait for the
    // server.
    waitingSince_ = Clock::RunningSeconds();
    ZoLoadingScreen::BeginEntering(chosen_.CharId);
    login_->Session()->Entry().SelectCharacter(chosen_.CharId);
    // Should the answer come during the call above, waiting_ is already cleared and its text
    // stays.
    if (waiting_) SetStatus("Karakter seciliyor: " + chosen_.CharId);
}

void CharacterSelection::Selected(bool accepted, const std::string& message) {
    // An answer that nobody waits for any more, such as a second one, must not start a world.
    if (!waiting_) return;
    waiting_ = false;
    if (accepted) return EnterWorld();
    ZoLoadingScreen::Abort("Seçim hatası: " + message);
    // After a switch from within the game the player has not seen the others yet.
    if (!opened_) {
        opening_ = Start(Open("Secim hatasi: " + message));
        return;
    }
    Highlight(highlighted_);
    SetStatus("Secim hatasi: " + message);
}

void CharacterSelection::EnterWorld() {
    cosmetics_.Stop();
    GameSession& client = GameSession::Current();
    client.CharacterName = chosen_.CharId;
    client.ClanName.clear();
    client.Race = chosen_.Race;
    client.ClassId = chosen_.Class;
    client.EquippedItemIds.emplace(chosen_.EquippedItemIds.begin(), chosen_.EquippedItemIds.end());
    client.IsOnlineConfirmed = false;
    if (loadingWorld_) return;
    loadingWorld_ = true;
    ZoMultiClient::BeginLoginWorld();
    Log::Info(
        "ZOMOBILE_START_GAME: sunucu karakteri onayladi, asenkron sahne yukleniyor - char={} race={} "
        "class={}",
        chosen_.CharId, chosen_.Race, chosen_.Class);
    Start(LoadWorld());
}

Routine CharacterSelection::LoadWorld() {
    if (stage_) stage_->Close();
    co_await NextFrame();
    Ref<TarrowOnlineSession> session = login_->Session();
    int zone = session->Zones().SelectedZone();
    std::string scene = ZoClientProfile::WorldScene(zone, WorldSceneOf(zone));
    Log::Info("ZOMOBILE_LOAD_WORLD_SCENE: zone={} scene={}", zone, scene);

    GameSession& client = GameSession::Current();
    // Set before the load and withdrawn below if that fails.
    client.SetActiveSession(session);
    // Stays false both when the session has failed, so that no load begins, and when the loader
    // ends without activating the scene. Both go on with the recovery below.
    bool activated = false;
    // The loading screen tells why; a new load would begin it afresh.
    if (session->Stage() != SessionStage::Failed)
        co_await ZoSceneLoader::Load(
            scene, LoadMode::Single,
            [this](float part, const std::string& message) {
                // The loader's own message goes first; without one, a part of 0.42 reads "Dunya
                // yukleniyor: %42".
                SetStatus(!message.empty() ? message
                                           : fmt::format("Dunya yukleniyor: %{}", RoundToInt(part * 100)));
            },
            [&] {
                activated = true;
                // Empties the controller's reference, so that it no longer pumps the session and
                // does not disconnect it when the login scene is destroyed.
                login_->HandOverSession();
                ZoMultiClient::EndLoginWorld();
            });
    if (activated) co_return;

    ZoMultiClient::EndLoginWorld();
    loadingWorld_ = false;
    // Another session may have become the active one during the load; that one is left alone.
    if (client.ActiveSession() == session) client.SetActiveSession(nullptr);
    opening_ = Start(Open("Dunya sahnesi acilamadi / indirilemedi: " + scene));
}

}  // namespace ZoMobile
