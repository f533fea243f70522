#pragma once

#include <deque>
#include <map>
#include <unordered_map>

#include "base/event.h"
#include "base/object.h"
#include "windows/social/hub/roster.h"
#include "windows/social/hub/store.h"

namespace ZoMobile {

class SocialHubManager;
class TarrowOnlineSession;

enum class SocialHubLinkState : std::uint8_t { Offline, Joining, Online, Unsupported };

/// One session's membership in the hub: it joins, stays alive, paces its requests, and files what it hears in
/// the store of the session's character.
class SocialHubLink {
public:
    static constexpr int LongestText = 120;

    SocialHubLink(SocialHubManager& manager, Ref<TarrowOnlineSession> session);
    ~SocialHubLink();
    SocialHubLink(const SocialHubLink&) = delete;

    const Ref<TarrowOnlineSession> Session;
    SocialHubStore* Store = nullptr;  ///< none until the character is known
    SocialHubRoster Roster;
    SocialHubLinkState State = SocialHubLinkState::Offline;
    SocialHubStatus Status;

    void Step();

    int TextMax() const { return Status.TextMax != 0 ? Status.TextMax : LongestText; }
    float SayCooldown() const;
    bool SendGlobal(std::string_view text);

    // The directory (link_directory.cpp).
    void SetRosterQuery(std::string_view search, std::uint8_t filter);
    void NeedRoster(int first, int last);
    const SocialHubPlayer* TryGetProfile(std::string_view name) const;
    void RequestProfile(std::string_view name);

    // Private lines (link_private.cpp). They are chat lines to a partner whom the server has confirmed.
    bool PmBusy() const { return !pmName_.empty(); }
    SocialHubStore::Thread OpenThread(std::string_view name);
    bool SendPm(std::string_view name, std::string_view text);
    void MarkPmRead(const std::string& name);

private:
    bool Active() const;
    bool Ready() const;
    bool Send(const ZoByteBuffer& frame) const;
    void Touch() const;
    /// For the player, if this is the link in front; false, so that a refusal can end with it.
    bool Notice(const std::string& text) const;

    void FollowCharacter(const std::string& name);
    void StepMembership(double now);
    void SendHello(double now);
    void JoinAgainSoon();
    void HandleState(const SocialHubStatus& status);
    void HandleLines(const std::vector<SocialHubLine>& lines, int online);
    void HandleSay(const SocialHubSayResult& result);

    void PumpRequests(double now);
    void HandlePage(const SocialHubPage& page);
    void HandleLookup(const std::vector<SocialHubPlayer>& players);
    void Remember(SocialHubPlayer player);

    void Probe(SocialPmThread& thread);
    void ProbeShownThread(double now);
    void StepPrivate(double now);
    void ForgetPartnerRequest();
    void Reject(const std::string& target, const std::string& text, const std::string& reason);
    void HandlePmTarget(bool ok, const std::string& name, std::uint8_t rank, std::uint8_t authority);
    void HandlePmLost(const std::string& partner, const std::string& text);
    void HandlePm(const std::string& sender, const std::string& text, std::uint8_t rank,
                  std::uint8_t authority);
    void HandlePmSent(const std::string& target, const std::string& text);

    SocialHubManager& manager_;
    std::vector<Subscription> subscriptions_;

    // On the real-time clock.
    double helloAt_ = 0, stateAt_ = 0, pingAt_ = 0, retryAt_ = 0, listAt_ = 0, lookupAt_ = 0, sayAt_ = 0,
           sayReadyAt_ = 0, pmAt_ = 0, probeAt_ = 0;
    int helloCount_ = 0;
    std::uint16_t nextRequest_ = 0, sayTag_ = 0;
    std::deque<std::pair<std::uint16_t, std::string>> said_;  ///< lines that wait for their results, by tag
    std::string pmName_, pmText_;  ///< who was asked for, and what waits to be said then

    std::map<std::uint16_t, int> pages_;  ///< requests under way, and the roster's generation of each
    std::map<int, double> pageAsked_;
    std::deque<int> pageQueue_;
    std::vector<std::string> lookupQueue_, readQueue_;
    std::unordered_map<std::string, SocialHubPlayer> profiles_;  ///< by names in small letters
};

}  // namespace ZoMobile
