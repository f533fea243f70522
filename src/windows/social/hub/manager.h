#pragma once

#include <map>
#include <memory>

#include "engine/scene/component.h"
#include "windows/social/hub/link.h"

namespace ZoMobile {

/// Keeps every session of the process in the social hub, with a link each, and the stores of their
/// characters. All that can be asked of it means the link of the client in front, and does nothing without
/// one.
class SocialHubManager final : public Component {
public:
    static constexpr const char* StillJoining = "Global sohbete bağlanılıyor, birazdan tekrar dene.";

    static SocialHubManager* Instance() { return instance.Get(); }
    // Start-up hooks.
    static void ResetStatics() { instance = nullptr; }
    /// With the hub's screen, for the life of the process.
    static void Bootstrap();

    bool InWorld() const;
    SocialHubLinkState State() const { return active_ ? active_->State : SocialHubLinkState::Offline; }
    SocialHubStore* Store() const { return active_ ? active_->Store : nullptr; }
    const SocialHubRoster* Roster() const { return active_ ? &active_->Roster : nullptr; }
    int Online() const { return active_ ? active_->Status.Online : 0; }
    int TextMax() const { return active_ ? active_->TextMax() : SocialHubLink::LongestText; }
    int MinLevel() const { return active_ ? active_->Status.MinLevel : 0; }
    std::uint8_t OwnZone() const;
    bool PmBusy() const { return active_ && active_->PmBusy(); }
    float SayCooldown() const { return active_ ? active_->SayCooldown() : 0; }

    // What the screen shows counts as read.
    bool GlobalVisible() const { return globalVisible_; }
    void SetGlobalVisible(bool visible);
    const std::string& PmVisible() const { return pmVisible_; }
    void SetPmVisible(std::string name);

    /// Whether it went out; else a notice may say why not.
    bool SendGlobal(std::string_view text);

    void SetRosterQuery(std::string_view search, std::uint8_t filter);
    /// The rows that are seen.
    void NeedRoster(int first, int last);
    void RefreshRoster();
    const SocialHubPlayer* TryGetProfile(std::string_view name) const;
    void RequestProfile(std::string_view name);

    bool IsBlocked(std::string_view name) const { return Store() && Store()->IsBlocked(name); }
    bool IsMuted(std::string_view name) const { return Store() && Store()->IsMuted(name); }
    /// Whether the list has changed.
    bool SetBlocked(const std::string& name, bool on);
    bool SetMuted(const std::string& name, bool on);

    SocialHubStore::Thread OpenThread(std::string_view name);
    /// Whether it went out or waits for its partner.
    bool SendPm(std::string_view name, std::string_view text);
    void MarkPmRead(const std::string& name);
    void CloseThread(std::string_view name);

    /// Once a frame at most.
    Event<> Changed;
    Event<const SocialHubLine&> GlobalArrived;
    Event<const SocialPmThread&, const std::string&> PmArrived;
    Event<const std::string&> Notice, SayRejected;
    /// For whom, and what.
    Event<const std::string&, const std::string&> PmRejected;

    void OnCreated() override { instance = this; }
    void OnFrame() override;
    void OnDestroyed() override;

private:
    friend class SocialHubLink;
    void SyncLinks();
    SocialHubStore& StoreFor(const std::string& owner);
    void Rename(SocialHubStore& store, const std::string& name);
    void SaveLists();

    static inline Ref<SocialHubManager> instance;
    std::map<std::string, SocialHubStore> stores_;  ///< by names in small letters
    std::vector<std::unique_ptr<SocialHubLink>> links_;
    std::vector<Ref<TarrowOnlineSession>> wanted_;
    SocialHubLink* active_ = nullptr;
    double nextStep_ = 0;
    bool dirty_ = false, globalVisible_ = false;
    std::string pmVisible_;
};

}  // namespace ZoMobile
