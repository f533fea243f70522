/*
 * Keeps the list of open clients and decides which one is seen, heard and gets input. A world
 * registers itself, which finds or makes the slot of its session and puts it in front unless a
 * zone change is under way. Adding and closing run as routines under a shared flag that holds
 * others back. Each frame pumps sessions without a running bridge, serves zone changes, presents
 * the worlds again and arms the previews, which follow their cameras after animation.
 */
#include "core/multi_client.h"

#include <algorithm>

#include "base/errors.h"
#include "base/text.h"
#include "core/accounts_panel.h"
#include "core/scene_loader.h"
#include "session/entry/account.h"
#include "session/self/zones.h"
#include "session/session.h"

namespace ZoMobile {

static Ref<ZoMultiClient> instance;

ZoMultiClient* ZoMultiClient::Instance() { return instance.Get(); }

ZoMultiClient& ZoMultiClient::Ensure() {
    if (!instance) instance = &Scenes::MakePersistent("ZO Multi Client").Add<ZoMultiClient>();
    return *instance;
}

// ---- Who is there

ClientSlot* ZoMultiClient::For(const Component& component) {
    if (instance)
        for (const auto& slot : instance->slots_)
            if (slot->Owns(component.InWorld())) return slot.Get();
    return nullptr;
}

ClientSlot* ZoMultiClient::For(const Ref<TarrowOnlineSession>& session) {
    if (instance && session)
        for (const auto& slot : instance->slots_)
            if (slot->Session == session) return slot.Get();
    return nullptr;
}

// A closing client no longer counts, though its slot may still be listed.
bool ZoMultiClient::Retains(const Ref<TarrowOnlineSession>& session) {
    ClientSlot* slot = For(session);
    return slot && !slot->Closing;
}

bool ZoMultiClient::AccountAlreadyOpen(std::string_view account) {
    account = Trimmed(account);
    return instance && !account.empty() && std::ranges::any_of(instance->slots_, [&](const auto& slot) {
               return !slot->Closing && SameIgnoringCase(slot->Session->Account().AccountName(), account);
           });
}

// ---- Worlds come and change

void ZoMultiClient::RegisterWorld(WorldBridge& bridge) {
    ZoMultiClient& clients = Ensure();
    // GameSession::Current() depends on the current world. A new world has no client yet, so it
    // yields the one in front, whose session the login has set.
    World::Scope scope(bridge.InWorld());
    Ref<TarrowOnlineSession> session = GameSession::Current().ActiveSession();
    if (!session) return;
    ClientSlot* slot = For(session);
    if (!slot) slot = &clients.AddSlot(session);
    slot->EnterWorld(bridge);
    // Asked after the world has been entered. While zones_ still moves the slot, it stays
    // suspended and is not put in front here.
    slot->Suspended = clients.zones_.Moves(*slot);
    if (slot->Suspended) return;
    clients.Message.clear();
    clients.loginWorldPending_ = false;
    clients.PutInFront(slot);
}

ClientSlot& ZoMultiClient::AddSlot(const Ref<TarrowOnlineSession>& session) {
    if (slots_.size() >= Capacity) throw ArgumentError("Multi-client capacity exceeded");
    auto slot = MakeAsset<ClientSlot>();
    auto taken = [&](int number) {
        return std::ranges::any_of(slots_, [&](const auto& other) { return other->Number == number; });
    };
    // Takes the lowest free number: with 1 and 3 open, the new client gets 2. The slot is not in
    // the list yet, so it does not collide with itself.
    for (slot->Number = 1; taken(slot->Number);) ++slot->Number;
    slot->Session = session;
    // The session object in front becomes this client's own and stays with it when another comes
    // to the front.
    slot->Identity = GameSession::InFront();
    slots_.push_back(slot);
    return *slot;
}

bool ZoMultiClient::ChangeZone(WorldBridge& bridge, const std::string& scene) {
    ClientSlot* slot = For(bridge);
    if (!slot || scene.empty()) return false;
    // True means that the request is dealt with, so a closing client counts as handled without an
    // acknowledgement or a queued load.
    if (slot->Closing) return true;  // it goes nowhere any more
    slot->Session->Zones().SendZoneChangeAck(1);
    instance->zones_.Enqueue(*slot, scene);
    return true;
}

void ZoMultiClient::EndLoginWorld() {
    if (instance) instance->loginWorldPending_ = false;
}

// ---- Who is in front

void ZoMultiClient::PutInFront(Ref<ClientSlot> slot) {
    foreground_ = slot;
    // Before the session changes, so that whoever hears of the change finds the worlds already
    // shown and hidden. A null slot hides them all and starts a new GameSession.
    PresentWorlds();
    GameSession::PutInFront(slot ? slot->Identity : nullptr);
}

void ZoMultiClient::PresentWorlds() {
    // Nobody gets input while a client is added or closed or the overview is open; the client in
    // front stays visible.
    bool input = !changing_ && !(panel_ && panel_->OverviewVisible());
    for (const auto& slot : slots_) {
        bool inFront = slot == foreground_;
        slot->Present(inFront, inFront && input && !slot->Suspended);
    }
}

// ---- Clients come, go and change places

/// Holds others back while one of these runs.
struct ZoMultiClient::Change {
    ZoMultiClient& clients;
    explicit Change(ZoMultiClient& clients) : clients(clients) { clients.changing_ = true; }
    ~Change() { clients.changing_ = false; }
};

Routine ZoMultiClient::LoadLogin(bool& loaded) {
    co_await ZoSceneLoader::Load(
        "Login", LoadMode::Additive, [this](float, const std::string& text) { Message = text; },
        [&loaded] { loaded = true; });
}

void ZoMultiClient::AddAccount() {
    if (!Busy() && slots_.size() < Capacity && foreground_) Start(Adding());
}

Routine ZoMultiClient::Adding() {
    Change change(*this);
    Message = "Yeni hesap açılıyor…";
    Ref<ClientSlot> before = foreground_;
    // Gives the login a new GameSession to fill, so that it does not overwrite that of the client
    // that was in front.
    PutInFront(nullptr);
    bool loaded = false;
    co_await LoadLogin(loaded);
    if (loaded) {
        Message = "İkinci/üçüncü hesabınla giriş yap. Diğer hesapların bağlı kalır.";
    } else {
        PutInFront(before);
        Message = "Giriş ekranı yüklenemedi.";
    }
}

void ZoMultiClient::Select(ClientSlot* slot) {
    if (Busy() || !slot || slot->Closing || slot->Suspended) return;
    // Another account was about to be added.
    if (Scene* login = Scenes::Named("Login")) Scenes::Unload(*login);
    Message.clear();
    // Hidden before the switch, because an open overview would deny the chosen client input.
    if (panel_) panel_->HideOverview();
    PutInFront(slot);
}

void ZoMultiClient::Close(ClientSlot* slot) {
    if (!Busy() && slot && !slot->Closing) Start(Closing(slot));
}

// Takes a Ref by value, which keeps hold of the slot across the wait and after it has left the
// list.
Routine ZoMultiClient::Closing(Ref<ClientSlot> slot) {
    Change change(*this);
    // From here on OnFrame no longer pumps the session, and Retains and AccountAlreadyOpen ignore
    // the client.
    slot->Closing = true;
    zones_.Forget(*slot);
    slot->Session->Disconnect();
    slot->Preview.Drop();
    // The slot is still in the list, so a size of 1 means that it is the last.
    if (slots_.size() == 1 && !Scenes::Named("Login")) {
        // First, so that there is always something to see.
        PutInFront(nullptr);
        bool loaded = false;
        co_await LoadLogin(loaded);
    }
    // Gone from the list first: the last world to end lets the screen sleep again.
    std::erase(slots_, slot);
    slot->UnloadWorlds();
    // If the login was loaded above, foreground_ is already null and this is skipped, which keeps
    // the GameSession that the login may have begun to fill. Otherwise the first remaining client
    // follows.
    if (slot == foreground_) PutInFront(slots_.empty() ? nullptr : slots_.front());
    DestroyAsset(slot);
}

void ZoMultiClient::CloseForeground() {
    if (instance && instance->foreground_) return instance->Close(instance->Foreground());
    // Clients are open but none is in front, as while an account is being added; loading the login
    // anew would be wrong for them. Only without any is the session in front ended directly.
    if (HasRetainedWorlds()) return;
    GameSession& client = *GameSession::InFront();
    if (client.ActiveSession()) client.ActiveSession()->Disconnect();
    client.SetActiveSession(nullptr);
    Scenes::Load("Login");
}

void ZoMultiClient::ToggleAccounts() {
    if (instance && instance->panel_) instance->panel_->ToggleOverview();
}

// ---- Life

void ZoMultiClient::OnCreated() {
    panel_ = &Owner().Add<ZoMultiClientPanel>();
    // What the login makes goes with it.
    Listen(Scenes::OnLoaded, [](Scene& scene, LoadMode) {
        if (scene.Name() == "Login") Scenes::SetActive(scene);
    });
}

void ZoMultiClient::OnFrame() {
    // Goes through a copy, as pumping may handle messages that change the list. A session is
    // pumped here only while its bridge is gone or not running.
    for (const auto& slot : std::vector(slots_))
        if (!slot->Closing && !(slot->Bridge && slot->Bridge->Running())) slot->Session->Pump();
    if (!Busy()) zones_.Serve();
    // Repeated each frame, so that a change of Suspended or of the overview takes effect without a
    // call from whoever made it.
    PresentWorlds();
    FilmPreviews();
}

void ZoMultiClient::FilmPreviews() {
    bool looking = panel_ && panel_->OverviewVisible();
    for (const auto& slot : slots_) {
        Scene* scene = slot->InScene();
        if (looking && scene && !slot->Closing && !slot->Suspended)
            slot->Preview.Arm(*scene);
        else
            slot->Preview.Rest();
    }
}

void ZoMultiClient::OnAfterAnimation() {
    for (const auto& slot : slots_) slot->Preview.Follow();
}

void ZoMultiClient::OnLowMemory() {
    // Hidden first, since FilmPreviews would otherwise make the dropped pictures again in the next
    // frame.
    if (panel_) panel_->HideOverview();
    for (const auto& slot : slots_) slot->Preview.Drop();
    Message = "Telefon belleği azaldı; canlı önizlemeler kapatıldı. Hesap bağlantıları korunuyor.";
}

void ZoMultiClient::OnQuit() {
    // Tells OnDestroyed that the sessions have been disconnected already.
    quitting_ = true;
    for (const auto& slot : slots_) slot->Session->Disconnect();
}

void ZoMultiClient::OnDestroyed() {
    for (const auto& slot : slots_) {
        if (!quitting_) slot->Session->Disconnect();
        slot->Preview.Drop();
    }
    slots_.clear();
    // Leaves a new, empty session in front, so that InFront() does not keep the last client's.
    GameSession::PutInFront(nullptr);
}

}  // namespace ZoMobile
