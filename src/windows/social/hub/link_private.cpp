/*
 * Carries private lines between the session's chat and the threads of the store, with at most one
 * partner request under way per link. The request lives in pmName_ and pmText_: a name alone is a
 * probe, a name with a text is a line that waits for the partner. It ends in HandlePmTarget with
 * an answer, in StepPrivate by timeout, or in ForgetPartnerRequest, and each takes both fields out
 * before doing anything else. A text that cannot go out ends in Reject, which marks the thread and
 * tells the player.
 */
#include "base/clock.h"
#include "base/text.h"
#include "session/session.h"
#include "session/social/chat.h"
#include "session/social/social_hub.h"
#include "windows/social/hub/manager.h"
#include "windows/social/local_time.h"

// Private lines. A request for a partner carries a text, or only finds out whether the partner is there.

namespace ZoMobile {

using enum SocialPresence;

namespace {

constexpr double PmTimeout = 6, ProbeGap = 5;
constexpr float SessionPatience = 5;
constexpr const char* Unanswered = "Sunucu yanıt vermedi, mesaj gönderilemedi.";
constexpr const char* NotThere = " çevrimiçi değil; mesaj gönderilmedi.";

}  // namespace

SocialHubStore::Thread SocialHubLink::OpenThread(std::string_view name) {
    if (!Store) return nullptr;
    if (Store->IsBlocked(Trimmed(name))) {
        Notice("Bu oyuncu engelli. Önce engeli kaldır.");
        return nullptr;
    }
    auto thread = Store->OpenThread(name);
    if (!thread) return nullptr;
    Probe(*thread);
    RequestProfile(thread->Name);
    Touch();
    return thread;
}

void SocialHubLink::Probe(SocialPmThread& thread) {
    if (PmBusy() || !Ready()) return;
    ChatFamily& chat = Session->Chat();
    // The chat's current partner needs no request, so the thread is Online at once and the link
    // stays free.
    if (SameIgnoringCase(chat.CurrentPrivateTarget(), thread.Name)) {
        thread.Presence = Online;
    } else if (chat.SelectChatTarget(thread.Name)) {
        pmName_ = thread.Name;
        pmText_.clear();
        pmAt_ = Clock::RealSeconds();
        // Only Unknown turns to Checking. A thread known as Offline or Refusing keeps that until
        // the answer comes.
        if (thread.Presence == Unknown) thread.Presence = Checking;
    }
}

void SocialHubLink::ProbeShownThread(double now) {
    if (PmBusy() || now < probeAt_) return;
    const auto thread = Store->FindThread(manager_.PmVisible());
    if (!thread || thread->Presence != Unknown) return;
    // The gap starts even if Probe then finds the link not ready, so a shown thread is tried at
    // most once in five seconds.
    probeAt_ = now + ProbeGap;
    Probe(*thread);
    Touch();
}

bool SocialHubLink::SendPm(std::string_view name, std::string_view text) {
    name = Trimmed(name);
    text = FirstUnits(Trimmed(text), LongestText);
    if (!Store || text.empty() || name.empty()) return false;
    if (!Ready()) return Notice("Bağlantı şu an hazır değil.");
    ChatFamily& chat = Session->Chat();
    if (PmBusy()) {
        // One text at a time can wait. If only a probe is under way for the same name, as just
        // after OpenThread, the text joins it below: no second request is made, and pmAt_ still
        // counts from the probe.
        if (!pmText_.empty()) return false;
        if (!SameIgnoringCase(pmName_, name)) return Notice("Önceki istek sürüyor, birazdan tekrar dene.");
    } else if (SameIgnoringCase(chat.CurrentPrivateTarget(), name)) {
        return chat.SendChat(ChatType::Private, text, this);
    } else if (chat.SelectChatTarget(name)) {
        pmName_ = name;
        pmAt_ = Clock::RealSeconds();
    } else {
        return Notice("Özel mesaj şu an gönderilemiyor, tekrar dene.");
    }
    pmText_ = text;
    return true;
}

void SocialHubLink::HandlePmTarget(bool ok, const std::string& name, std::uint8_t rank,
                                   std::uint8_t authority) {
    const std::string asked = std::exchange(pmName_, ""), text = std::exchange(pmText_, "");
    // With no request of this link under way, the answer concerns the partner it names, and there
    // is no text to send.
    const std::string& partner = asked.empty() ? name : asked;
    const bool accepted = ok && SameIgnoringCase(name, partner);
    if (const auto thread = Store->FindThread(partner)) {
        // An empty name means that the partner is not there. A name without acceptance, or one
        // other than the name asked for, means Refusing.
        thread->Presence = accepted ? Online : name.empty() ? Offline : Refusing;
        if (accepted) thread->SetRank(rank, authority);
        // The thread takes over the server's spelling of the name, which may differ from the typed
        // one in case.
        if (accepted && !asked.empty()) thread->Name = name;
        ++thread->Revision;
    }
    Touch();
    if (text.empty()) return;
    if (!accepted)
        Reject(asked, text, asked + (name.empty() ? NotThere : " özel mesaj kabul etmiyor."));
    else if (!Session->Chat().SendChat(ChatType::Private, text, this))
        Reject(asked, text, "Mesaj gönderilemedi.");
}

void SocialHubLink::HandlePmLost(const std::string& partner, const std::string& text) {
    if (const auto thread = Store->FindThread(partner)) {
        thread->Presence = Offline;
        ++thread->Revision;
    }
    Touch();
    if (text.empty()) return;
    // The text goes back with the rejection only if the chat has this link as its last whisperer.
    // Otherwise the event carries an empty text, though the reason is still shown.
    Reject(partner, Session->Chat().LastWhisperer() == this ? text : "", partner + NotThere);
}

void SocialHubLink::StepPrivate(double now) {
    for (const std::string& name : std::exchange(readQueue_, {}))
        Session->SocialHub().NotifyPrivateThreadRead(name);
    if (!PmBusy() || now - pmAt_ < PmTimeout) return;
    // Forgotten first, so that the session's word of it is not taken for the server's.
    const std::string asked = std::exchange(pmName_, ""), text = std::exchange(pmText_, "");
    Session->Chat().ExpirePrivateTarget(SessionPatience);
    // Back at Unknown, the thread can be probed again by ProbeShownThread, which passes over
    // Checking.
    if (const auto thread = Store->FindThread(asked); thread && thread->Presence == Checking)
        thread->Presence = Unknown;
    if (!text.empty()) Reject(asked, text, Unanswered);
    Touch();
}

/// The session forgets it too: else it would refuse every later request.
void SocialHubLink::ForgetPartnerRequest() {
    if (!PmBusy()) return;
    const std::string asked = std::exchange(pmName_, ""), text = std::exchange(pmText_, "");
    if (const auto thread = Store->FindThread(asked); thread && thread->Presence == Checking)
        thread->Presence = Unknown;
    Session->Chat().ExpirePrivateTarget(0);
    if (!text.empty()) Reject(asked, text, Unanswered);
}

void SocialHubLink::Reject(const std::string& target, const std::string& text, const std::string& reason) {
    Store->MarkFailed(Store->FindThread(target), reason);
    Notice(reason);
    // A link in the background still marks its thread as failed, but raises no event for the
    // screen.
    if (Active()) manager_.PmRejected(target, text);
}

void SocialHubLink::HandlePm(const std::string& sender, const std::string& text, std::uint8_t rank,
                             std::uint8_t authority) {
    if (sender.empty() || Store->IsBlocked(sender)) return;
    // A line counts as read on arrival only if this link is in front and its thread is on screen.
    // The session is then told at the next StepPrivate, through readQueue_.
    const bool shown = Active() && SameIgnoringCase(manager_.PmVisible(), sender);
    const auto thread = Store->AddPm(sender, text, false, !shown, LocalTime::Now());
    if (!thread) return;
    thread->Presence = Online;
    thread->SetRank(rank, authority);
    if (shown)
        readQueue_.push_back(thread->Name);
    else if (Active())
        manager_.PmArrived(*thread, text);
    Touch();
}

void SocialHubLink::HandlePmSent(const std::string& target, const std::string& text) {
    const auto thread = Store->AddPm(target, text, true, false, LocalTime::Now());
    if (!thread) return;
    thread->Presence = Online;
    Touch();
}

void SocialHubLink::MarkPmRead(const std::string& name) {
    if (!Store || name.empty()) return;
    if (Store->MarkRead(name)) Touch();
    // The session is told even if the store had nothing left to mark.
    Session->SocialHub().NotifyPrivateThreadRead(name);
}

}  // namespace ZoMobile
