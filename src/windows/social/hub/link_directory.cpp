/*
 * Turns the rows on view into paged list requests, and names into look-up requests, each kind
 * spaced by its own timer. NeedRoster and RequestProfile only queue; PumpRequests sends at most
 * one request of each kind per call, once its gap has passed. HandlePage and HandleLookup take the
 * answers, and both feed the profiles_ cache that TryGetProfile reads. A page answer counts only
 * while its request number is in pages_, so a new query voids the answers to the old one.
 */
#include <algorithm>

#include "base/clock.h"
#include "base/text.h"
#include "windows/social/hub/link.h"

// The directory of players and look-ups of single ones, at the pace that the server allows.

namespace ZoMobile {

using namespace SocialHubProtocol;

namespace {

constexpr double ListGap = 0.36, LookupGap = 0.62, AskAgain = 3;
constexpr int PagesAtOnce = 3;
constexpr std::size_t MostRequests = 16, MostLookups = 16, MostProfiles = 400;

}  // namespace

void SocialHubLink::SetRosterQuery(std::string_view search, std::uint8_t filter) {
    if (!Roster.SetQuery(search, filter)) return;
    // With pages_ emptied, answers still under way for the old query find no entry in HandlePage
    // and are dropped. Emptying pageAsked_ lets the same page numbers be asked for at once,
    // without the AskAgain wait.
    pageQueue_.clear();
    pages_.clear();
    pageAsked_.clear();
    Touch();
}

void SocialHubLink::NeedRoster(int first, int last) {
    if (State != SocialHubLinkState::Online) return;
    const int from = std::max(first, 0) / PageSize;
    // At most three pages are considered per call: if the rows span pages 4 to 9, only 4, 5 and 6
    // are.
    const int to = std::min(std::max(last, 0) / PageSize, from + PagesAtOnce - 1);
    for (int page = from; page <= to; ++page) {
        if (!Roster.Needs(page) || std::count(pageQueue_.begin(), pageQueue_.end(), page) > 0) continue;
        auto asked = pageAsked_.find(page);
        if (asked == pageAsked_.end() || Clock::RealSeconds() - asked->second >= AskAgain)
            pageQueue_.push_back(page);
    }
}

void SocialHubLink::PumpRequests(double now) {
    if (!pageQueue_.empty() && now >= listAt_) {
        const int page = pageQueue_.front();
        pageQueue_.pop_front();
        // A page that is no longer needed leaves the queue without using up the gap.
        if (Roster.Needs(page)) {
            if (pages_.size() > MostRequests) pages_.clear();
            pages_[++nextRequest_] = Roster.Generation();
            pageAsked_[page] = now;
            listAt_ = now + ListGap;
            Send(BuildList(nextRequest_, static_cast<std::uint16_t>(page * PageSize), PageSize,
                           Roster.Filter(), Roster.Search()));
        }
    }
    if (!lookupQueue_.empty() && now >= lookupAt_) {
        lookupAt_ = now + LookupGap;
        Send(BuildLookup(++nextRequest_, lookupQueue_));
        lookupQueue_.erase(
            lookupQueue_.begin(),
            lookupQueue_.begin() + std::min<std::ptrdiff_t>(std::ssize(lookupQueue_), LookupMax));
    }
}

void SocialHubLink::HandlePage(const SocialHubPage& page) {
    const auto request = pages_.extract(page.Request);
    if (!request) return;
    Status.Online = page.Online;
    Roster.Apply(request.mapped(), page);
    for (SocialHubPlayer player : page.Players) {
        // Pages tell no clans.
        if (const SocialHubPlayer* known = TryGetProfile(player.Name)) player.Clan = known->Clan;
        Remember(std::move(player));
    }
    Touch();
}

const SocialHubPlayer* SocialHubLink::TryGetProfile(std::string_view name) const {
    auto known = name.empty() ? profiles_.end() : profiles_.find(LowerInvariant(name));
    return known == profiles_.end() ? nullptr : &known->second;
}

void SocialHubLink::RequestProfile(std::string_view name) {
    name = Trimmed(name);
    if (State != SocialHubLinkState::Online || name.empty() || lookupQueue_.size() >= MostLookups) return;
    for (const std::string& queued : lookupQueue_)
        if (SameIgnoringCase(queued, name)) return;
    lookupQueue_.emplace_back(name);
}

void SocialHubLink::HandleLookup(const std::vector<SocialHubPlayer>& players) {
    for (const SocialHubPlayer& player : players) {
        Remember(player);
        const auto thread = Store->FindThread(player.Name);
        if (!thread) continue;
        // A player who is offline keeps the last Info, but HasInfo turns false.
        thread->HasInfo = player.Online;
        if (player.Online) thread->Info = player;
        ++thread->Revision;
    }
    Touch();
}

void SocialHubLink::Remember(SocialHubPlayer player) {
    // The whole cache goes once it holds more than 400 players, which also ends the life of
    // pointers from TryGetProfile.
    if (profiles_.size() > MostProfiles) profiles_.clear();
    SocialHubPlayer& place = profiles_[LowerInvariant(player.Name)];
    place = std::move(player);
}

}  // namespace ZoMobile
