/*
 * Keeps one link per wanted session and one store per character name, and passes the screen's
 * calls to the link in front. OnFrame matches the links to the sessions and steps them five times
 * a second, while changes gather in dirty_ and go out as one Changed event per frame. Links point
 * into stores_, so a store must keep its address for as long as a link uses it. Without a link in
 * front, requests do nothing and queries give a default.
 */
#include "windows/social/hub/manager.h"

#include <algorithm>

#include "base/clock.h"
#include "base/settings.h"
#include "base/text.h"
#include "core/game_session.h"
#include "core/multi_client.h"
#include "session/self/kept.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "windows/social/hub/view.h"

namespace ZoMobile {

void SocialHubManager::Bootstrap() {
    if (instance) return;
    SceneObject& hub = Scenes::MakePersistent("ZO Social Hub");
    hub.Add<SocialHubManager>();
    hub.Add<SocialHubView>();
}

void SocialHubManager::OnDestroyed() {
    // Cleared first, so that nothing called while the links are destroyed can reach one through
    // active_.
    active_ = nullptr;
    while (!links_.empty()) links_.pop_back();
}

void SocialHubManager::OnFrame() {
    constexpr double StepSeconds = 0.2;
    if (const double now = Clock::RealSeconds(); now >= nextStep_) {
        nextStep_ = now + StepSeconds;
        SyncLinks();
        for (auto& link : links_) link->Step();
    }
    // The flag is reset before the event, so a change made by a handler is reported in the next
    // frame.
    if (std::exchange(dirty_, false)) Changed();
}

void SocialHubManager::SyncLinks() {
    auto isWanted = [this](const Ref<TarrowOnlineSession>& session) {
        return session && std::find(wanted_.begin(), wanted_.end(), session) != wanted_.end();
    };
    const ZoMultiClient* clients = ZoMultiClient::Instance();
    if (clients)
        for (const auto& slot : clients->Slots())
            if (slot->Session && !slot->Closing) wanted_.push_back(slot->Session);
    const Ref<TarrowOnlineSession> front = clients && clients->Foreground()
                                               ? clients->Foreground()->Session
                                               : GameSession::InFront()->ActiveSession();
    // The session in front is kept even if its slot is closing, since the loop above leaves such
    // slots out.
    if (front && !isWanted(front)) wanted_.push_back(front);

    if (std::erase_if(links_, [&](const auto& link) { return !isWanted(link->Session); }) > 0) {
        // The erased link may have been the active one, so the pointer must not outlive this step.
        // The active link is found again below.
        active_ = nullptr;
        dirty_ = true;
    }
    SocialHubLink* active = nullptr;
    for (const auto& session : wanted_) {
        auto link = std::find_if(links_.begin(), links_.end(),
                                 [&](const auto& known) { return known->Session == session; });
        if (link == links_.end()) link = links_.insert(link, std::make_unique<SocialHubLink>(*this, session));
        // The pointer stays good while links_ grows, because the vector moves only the owning
        // pointers and not the links.
        if (session == front) active = link->get();
    }
    wanted_.clear();
    if (std::exchange(active_, active) != active) dirty_ = true;
}

SocialHubStore& SocialHubManager::StoreFor(const std::string& owner) {
    // An existing store is returned as it is. The saved lists are read on each call, but fill only
    // a store that is new.
    return stores_
        .try_emplace(LowerInvariant(owner), owner, Settings::GetText(KeptUnder(Kept::BlockedPlayers, owner)),
                     Settings::GetText(KeptUnder(Kept::MutedPlayers, owner)))
        .first->second;
}

void SocialHubManager::Rename(SocialHubStore& store, const std::string& name) {
    // A name that already has a store is left alone, and so is a change that affects only case.
    if (stores_.contains(LowerInvariant(name))) return;
    // The node is taken out under the old owner's name, so this must come before Owner changes.
    // Moving the node instead of copying the store keeps the links' pointers to it valid.
    auto known = stores_.extract(LowerInvariant(store.Owner));
    known.key() = LowerInvariant(name);
    store.Owner = name;
    stores_.insert(std::move(known));
}

void SocialHubManager::SaveLists() {
    // Needs a store; SetBlocked and SetMuted check for one before they call this.
    const SocialHubStore& store = *Store();
    Settings::SetText(KeptUnder(Kept::BlockedPlayers, store.Owner), store.BlockedList());
    Settings::SetText(KeptUnder(Kept::MutedPlayers, store.Owner), store.MutedList());
    Settings::Save();
    dirty_ = true;
}

bool SocialHubManager::InWorld() const {
    return Store() && active_->Session && active_->Session->Stage() == SessionStage::InWorld;
}

std::uint8_t SocialHubManager::OwnZone() const {
    constexpr std::uint8_t Town = 21;
    return active_ ? active_->Session->Zones().SelectedZone() : Town;
}

void SocialHubManager::SetGlobalVisible(bool visible) {
    globalVisible_ = visible;
    // Only a count that was not already zero makes the screen update.
    if (visible && Store() && std::exchange(Store()->GlobalUnread, 0) != 0) dirty_ = true;
}

void SocialHubManager::SetPmVisible(std::string name) {
    // HandlePm compares senders with this name to decide whether a new line counts as read. An
    // empty name means that no thread is shown, and marks nothing.
    pmVisible_ = name;
    MarkPmRead(name);
}

bool SocialHubManager::SendGlobal(std::string_view text) {
    text = Trimmed(text);
    if (text.empty()) return false;
    if (active_) return active_->SendGlobal(text);
    // Only the missing link is reported here; an empty text fails without a notice.
    Notice(StillJoining);
    return false;
}

void SocialHubManager::SetRosterQuery(std::string_view search, std::uint8_t filter) {
    if (active_) active_->SetRosterQuery(search, filter);
}

void SocialHubManager::NeedRoster(int first, int last) {
    if (active_) active_->NeedRoster(first, last);
}

void SocialHubManager::RefreshRoster() {
    if (active_) active_->Roster.MarkStale();
}

const SocialHubPlayer* SocialHubManager::TryGetProfile(std::string_view name) const {
    return active_ ? active_->TryGetProfile(name) : nullptr;
}

void SocialHubManager::RequestProfile(std::string_view name) {
    if (active_) active_->RequestProfile(name);
}

bool SocialHubManager::SetBlocked(const std::string& name, bool on) {
    if (!Store() || !Store()->SetBlocked(name, on)) return false;
    // Blocking also closes the player's thread, and lifting the block does not bring it back.
    if (on) Store()->CloseThread(Trimmed(name));
    SaveLists();
    return true;
}

bool SocialHubManager::SetMuted(const std::string& name, bool on) {
    if (!Store() || !Store()->SetMuted(name, on)) return false;
    SaveLists();
    return true;
}

SocialHubStore::Thread SocialHubManager::OpenThread(std::string_view name) {
    return active_ ? active_->OpenThread(name) : nullptr;
}

bool SocialHubManager::SendPm(std::string_view name, std::string_view text) {
    return active_ && active_->SendPm(name, text);
}

void SocialHubManager::MarkPmRead(const std::string& name) {
    if (active_) active_->MarkPmRead(name);
}

void SocialHubManager::CloseThread(std::string_view name) {
    if (Store() && Store()->CloseThread(name)) dirty_ = true;
}

}  // namespace ZoMobile
