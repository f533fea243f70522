/*
 * Connects one game session to the social hub and keeps the store of the character being played up
 * to date. Step has to be called again and again: it follows the character, then moves State from
 * Offline through Joining to Online, or to Unsupported when no answer comes. What the server sends
 * arrives through the subscriptions made in the constructor, and the handlers change the store and
 * State and call Touch to mark the manager dirty. Several links may exist, but only the active one
 * shows notices.
 */
#include "windows/social/hub/link.h"

#include <cmath>

#include "base/clock.h"
#include "base/text.h"
#include "session/self/names.h"
#include "session/self/self.h"
#include "session/session.h"
#include "session/social/chat.h"
#include "session/social/social_hub.h"
#include "windows/social/hub/manager.h"

namespace ZoMobile {

using namespace SocialHubProtocol;
using enum SocialHubLinkState;

namespace {

// Hellos go out at 0, 6 and 12 seconds, and at 18 without an answer the hub counts as unsupported
// and is tried every 90 seconds. SilenceSeconds leaves room for two pings, at 25 and 50, before
// the link joins anew.
constexpr double HelloTimeout = 6, HelloGap = 3.2, PingSeconds = 25, SilenceSeconds = 70,
                 UnsupportedRetry = 90, SayPatience = 4;
constexpr int HelloTries = 3;

std::string Reason(const SocialHubSayResult& result, int minLevel) {
    // A wait of 0 is shown as one second.
    const int wait = std::max<int>(1, result.WaitSeconds);
    switch (result.Code) {
        case SayFast:
            return fmt::format("Çok hızlı yazıyorsun. {} sn sonra tekrar dene.", wait);
        case SayMuted:
            return "Susturulduğun için yazamazsın.";
        case SayLevel:
            return fmt::format("Global sohbet için en az {}. seviye gerekir.", minLevel);
        case SayInvalid:
            return "Mesaj boş ya da çok uzun.";
        case SayWord:
            return "Mesaj sohbet kurallarına aykırı; gönderilmedi.";
        case SayNotJoined:
            return "Bağlantı yenileniyor, tekrar dene.";
        case SayPrison:
            return "Hapisteyken global sohbete yazamazsın.";
        case SayRepeat:
            return "Aynı mesajı art arda gönderemezsin.";
        case SayFlood:
            return fmt::format("Çok fazla mesaj gönderdin. {} sn beklemelisin.", wait);
        default:
            return "Mesaj gönderilemedi.";
    }
}

/// A type of its own, so that a link knows its own filter again.
struct BlockedBy {
    const SocialHubLink* link;
    // The store is looked up on each call, so the filter follows a change of character.
    bool operator()(const std::string& name) const { return link->Store && link->Store->IsBlocked(name); }
};

}  // namespace

SocialHubLink::SocialHubLink(SocialHubManager& manager, Ref<TarrowOnlineSession> session)
    : Session(std::move(session)), manager_(manager) {
    SocialHubFamily& hub = Session->SocialHub();
    ChatFamily& chat = Session->Chat();
    // Without a store there is nobody to hear anything.
    auto hear = [this](auto& event, auto handler) {
        // The handlers capture this, so the destructor has to end every subscription. std::invoke
        // lets member functions and lambdas be passed alike, with the link as first argument.
        subscriptions_.push_back(manager_.Listen(event, [this, handler](const auto&... args) {
            if (Store) std::invoke(handler, this, args...);
        }));
    };
    hear(hub.OnSocialHubState, &SocialHubLink::HandleState);
    hear(hub.OnSocialHubLines, &SocialHubLink::HandleLines);
    hear(hub.OnSocialHubSayResult, &SocialHubLink::HandleSay);
    hear(hub.OnSocialHubPage, &SocialHubLink::HandlePage);
    hear(hub.OnSocialHubLookup,
         [](SocialHubLink* link, auto, const auto& players) { link->HandleLookup(players); });
    hear(chat.OnPrivateMessageReceived, &SocialHubLink::HandlePm);
    hear(chat.OnPrivateMessageSent, &SocialHubLink::HandlePmSent);
    hear(chat.OnPrivateTargetSelected, &SocialHubLink::HandlePmTarget);
    hear(chat.OnPrivatePartnerLost, &SocialHubLink::HandlePmLost);
    hear(hub.OnPrivateThreadRead, [](SocialHubLink* link, const std::string& name) {
        if (link->Store->MarkRead(name)) link->Touch();
    });
    hear(Session->Names().OnNameChangeResult,
         [](SocialHubLink* link, std::uint8_t code, const std::string& name) {
             if (code == NamesFamily::Renamed && !name.empty()) link->manager_.Rename(*link->Store, name);
         });
    chat.ChatSenderBlocked = BlockedBy{this};
}

SocialHubLink::~SocialHubLink() {
    for (Subscription& subscription : subscriptions_) subscription.End();
    if (!Session) return;
    auto& blocked = Session->Chat().ChatSenderBlocked;
    // Another link on the same session may have put in its own filter since; only this link's
    // filter is removed.
    if (const auto* own = blocked.target<BlockedBy>(); own && own->link == this) blocked = nullptr;
}

bool SocialHubLink::Active() const { return manager_.active_ == this; }
bool SocialHubLink::Ready() const { return Session->SocialHub().SocialHubReady(); }
bool SocialHubLink::Send(const ZoByteBuffer& frame) const {
    return Session->SocialHub().SendSocialHub(frame);
}
void SocialHubLink::Touch() const { manager_.dirty_ = true; }

bool SocialHubLink::Notice(const std::string& text) const {
    // The result is false every time, so that a refusal can be written as one return statement.
    if (Active()) manager_.Notice(text);
    return false;
}

// ---- Membership

void SocialHubLink::Step() {
    const double now = Clock::RealSeconds();
    if (Session->Stage() != SessionStage::InWorld || !Session->Self().HasSelfInfo()) {
        // Once everything has been reset, further steps outside the world do nothing and do not
        // mark the manager dirty.
        if (State == Offline && !PmBusy()) return;
        State = Offline;
        helloCount_ = 0;
        // Nobody will say any more whether it was heard.
        for (const auto& [tag, text] : std::exchange(said_, {}))
            if (Active()) manager_.SayRejected(text);
        ForgetPartnerRequest();
        return Touch();
    }
    // This must come before the rest, because the steps below use Store, which is null until a
    // character is known.
    FollowCharacter(Session->Self().SelfInfo().Name);
    // Private messages do not wait for the hub to be ready; membership does.
    StepPrivate(now);
    if (!Ready()) return;
    if (Active()) ProbeShownThread(now);
    StepMembership(now);
}

void SocialHubLink::FollowCharacter(const std::string& name) {
    if (Store && Store->IsOwn(name)) return;
    ForgetPartnerRequest();
    Store = &manager_.StoreFor(name);
    Roster.SetQuery("", 0);
    Roster.MarkStale();
    profiles_.clear();
    pageQueue_.clear();
    lookupQueue_.clear();
    // Starting from Offline makes StepMembership send a hello with the new store's own epoch and
    // last sequence number. Queued requests and profiles of the previous character are dropped
    // above.
    State = Offline;
    Touch();
}

void SocialHubLink::StepMembership(double now) {
    // Online lasts only while HandleState keeps renewing stateAt_; after 70 silent seconds the
    // link joins again.
    if (State == Offline || (State == Online && now - stateAt_ >= SilenceSeconds)) {
        State = Joining;
        helloCount_ = 1;
        SendHello(now);
        Touch();
    } else if (State == Online) {
        if (now >= pingAt_) {
            pingAt_ = now + PingSeconds;
            Send(BuildPing());
        }
        PumpRequests(now);
    } else if (State == Unsupported) {
        if (now < retryAt_) return;
        retryAt_ = now + UnsupportedRetry;
        // State stays Unsupported while asking; a status that says joined moves it to Online.
        SendHello(now);
    } else if (now - helloAt_ >= HelloTimeout) {
        if (helloCount_ < HelloTries) {
            ++helloCount_;
            return SendHello(now);
        }
        State = Unsupported;
        retryAt_ = now + UnsupportedRetry;
        Touch();
    }
}

void SocialHubLink::SendHello(double now) {
    // The time is set whether or not the frame could be sent, so a failed hello uses up a try and
    // is not repeated at every step.
    helloAt_ = now;
    Send(BuildHello(Store->Epoch(), Store->LastSeq()));
}

void SocialHubLink::JoinAgainSoon() {
    State = Joining;
    helloCount_ = 0;
    // Moves the last hello back so that 6 seconds have passed 3.2 seconds from now. A hello that
    // is older still keeps its time, and the next one then comes even sooner. The count of 0
    // allows three full tries.
    helloAt_ = std::min(helloAt_, Clock::RealSeconds() - (HelloTimeout - HelloGap));
}

void SocialHubLink::HandleState(const SocialHubStatus& status) {
    Status = status;
    stateAt_ = Clock::RealSeconds();
    // The epoch is matched before anything else, also when the status says that the link has not
    // joined.
    Store->SyncEpoch(status.Epoch);
    if (!status.Joined) {
        JoinAgainSoon();
    } else if (State != Online) {
        State = Online;
        pingAt_ = stateAt_ + PingSeconds;
        Roster.MarkStale();
        // Pages asked for before joining are forgotten, so they can be requested again.
        pageAsked_.clear();
    }
    Touch();
}

// ---- The global chat

void SocialHubLink::HandleLines(const std::vector<SocialHubLine>& lines, int online) {
    // A negative online count marks lines that are not live. These leave the count alone, are not
    // passed as unseen and are not announced.
    const bool live = online >= 0, seen = Active() && manager_.GlobalVisible();
    if (live) Status.Online = static_cast<std::uint16_t>(online);
    for (const SocialHubLine& line : lines)
        if (Store->AddGlobal(line, live && !seen) && live && Active()) manager_.GlobalArrived(line);
    Touch();
}

float SocialHubLink::SayCooldown() const {
    return static_cast<float>(std::max(0.0, sayReadyAt_ - Clock::RealSeconds()));
}

bool SocialHubLink::SendGlobal(std::string_view text) {
    const double now = Clock::RealSeconds();
    if (State == Unsupported) return Notice("Sunucu global sohbeti henüz desteklemiyor.");
    if (State != Online) return Notice(SocialHubManager::StillJoining);
    // Rounded up, so 1.2 seconds left are shown as 2 and the player is not told to write too
    // early.
    if (now < sayReadyAt_) return Notice(fmt::format("{} sn sonra yazabilirsin.", std::ceil(SayCooldown())));
    // One message at a time waits for its result; after 4 seconds without one, the next may go out
    // anyway.
    if (!said_.empty() && now - sayAt_ < SayPatience) return false;
    text = FirstUnits(text, TextMax());
    if (!Send(BuildSay(++sayTag_, text))) return Notice("Bağlantı şu an hazır değil.");
    // The text is kept until its result comes, so that a rejected message can be handed back to
    // the manager.
    said_.emplace_back(sayTag_, text);
    sayAt_ = now;
    return true;
}

void SocialHubLink::HandleSay(const SocialHubSayResult& result) {
    const auto said = std::ranges::find(said_, result.Tag, &std::pair<std::uint16_t, std::string>::first);
    if (said == said_.end()) return;
    const std::string text = said->second;
    // Removes earlier messages along with this one. With tags 5, 6 and 7 waiting, a result for 6
    // leaves only 7. The text was copied before, because said points into the erased part.
    said_.erase(said_.begin(), said + 1);  // results come in order
    Touch();
    if (result.Code == SayOk) {
        sayReadyAt_ = Clock::RealSeconds() + Status.SayIntervalMs / 1000.0;
        return;
    }
    // Without a wait in the result, an earlier cooldown stays as it was.
    if (result.WaitSeconds != 0) sayReadyAt_ = Clock::RealSeconds() + result.WaitSeconds;
    if (result.Code == SayNotJoined) JoinAgainSoon();
    Notice(Reason(result, Status.MinLevel));
    if (Active()) manager_.SayRejected(text);
}

}  // namespace ZoMobile
