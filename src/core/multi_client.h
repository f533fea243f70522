#pragma once

#include <span>
#include <string>
#include <string_view>

#include "core/client_slot.h"
#include "core/zone_changes.h"

namespace ZoMobile {

class ZoMultiClientPanel;

/// Up to three clients side by side, each with an account and a world of its own. One is in front; the others
/// stay connected and hunt on, unseen and unheard. Whether a world's client is in front, and whether it takes
/// input, is told by the world itself (World::Shown, World::TakesInput).
class ZoMultiClient final : public Component {
public:
    static constexpr int Capacity = 3;

    static ZoMultiClient* Instance();
    static ZoMultiClient& Ensure();

    // Any of these may be asked before there is a client.
    static bool HasRetainedWorlds() { return Count() > 0; }
    static bool MultipleAccounts() { return Count() > 1; }
    /// The client whose world or session it is, or null.
    static ClientSlot* For(const Component& component);
    static ClientSlot* For(const Ref<TarrowOnlineSession>& session);
    /// The session lives on when its world goes.
    static bool Retains(const Ref<TarrowOnlineSession>& session);
    /// Also while it is typed in other letters.
    static bool AccountAlreadyOpen(std::string_view account);

    /// For the world bridge: the active session has this world now, and a new client is in front. Throws when
    /// there are too many.
    static void RegisterWorld(WorldBridge& bridge);
    /// The server moves the character to another zone: acknowledges that, and loads the scene when it is its
    /// turn. False when the world belongs to no client; then the bridge has to do both.
    static bool ChangeZone(WorldBridge& bridge, const std::string& scene);

    /// The login page loads a new client's world; until that has ended, no other client comes, goes or moves.
    static void BeginLoginWorld() { Ensure().loginWorldPending_ = true; }
    static void EndLoginWorld();

    static void ToggleAccounts();
    /// Back to the login, or to the next client.
    static void CloseForeground();

    std::span<const Ref<ClientSlot>> Slots() const { return slots_; }
    ClientSlot* Foreground() const { return foreground_.Get(); }
    /// The one that the player has put in front, also while another one has the screen for its move.
    ClientSlot* Played() const { return zones_.returnTo_ ? zones_.returnTo_.Get() : foreground_.Get(); }
    /// A client comes, goes or moves right now.
    bool Busy() const { return changing_ || loginWorldPending_; }
    ZoneChanges& Zones() { return zones_; }
    /// For the accounts panel.
    std::string Message;

    // Each does nothing while it cannot be done.
    void AddAccount();
    void Select(ClientSlot* slot);
    void Close(ClientSlot* slot);

    void OnCreated() override;
    void OnFrame() override;
    void OnAfterAnimation() override;
    void OnLowMemory() override;
    void OnQuit() override;
    void OnDestroyed() override;

private:
    friend class ZoneChanges;
    struct Change;
    static int Count() { return Instance() ? static_cast<int>(Instance()->slots_.size()) : 0; }
    ClientSlot& AddSlot(const Ref<TarrowOnlineSession>& session);
    /// None leaves the screen to the login, which prepares a new client.
    void PutInFront(Ref<ClientSlot> slot);
    void PresentWorlds();
    void FilmPreviews();
    Routine Adding();
    Routine Closing(Ref<ClientSlot> slot);
    Routine LoadLogin(bool& loaded);

    std::vector<Ref<ClientSlot>> slots_;
    Ref<ClientSlot> foreground_;
    bool changing_ = false, loginWorldPending_ = false, quitting_ = false;
    ZoneChanges zones_{*this};
    Ref<ZoMultiClientPanel> panel_;
};

}  // namespace ZoMobile
