/*
 * Keeps the private conversations of a client and moves messages between the session, the whisper
 * window and the inbox. Lines in both directions pass through Append, which redraws the thread on
 * screen or rebuilds the inbox. A message goes out only to a partner the server has confirmed:
 * Send asks and holds the text, PartnerAnswered delivers it, and Tick gives up when no answer
 * comes. A filled pendingName_ marks the one request under way. Opening is offered to the social
 * hub first, and the hub's threads fill the inbox when its store is there.
 */
#include "windows/social/overlay/conversations.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "base/text.h"
#include "engine/scene/scene.h"
#include "music/chime.h"
#include "session/social/chat.h"
#include "session/social/social_hub.h"
#include "ui/taskbar.h"
#include "windows/social/hub/store.h"
#include "windows/social/hub/view.h"
#include "windows/social/local_time.h"
#include "windows/social/overlay/inbox.h"
#include "windows/social/overlay/player_menu.h"
#include "windows/social/overlay/whisper_window.h"
#include "windows/social/social_window.h"

namespace ZoMobile {

namespace {

constexpr const char* HiddenKey = "ZO.PM.Hidden";
constexpr const char* PartnerMissing = "PM hedefi çevrimiçi değil veya mesaj kabul etmiyor.";
// In seconds. PartnerPatience limits a request made here, and PollSeconds is the pause between two
// looks at the hub.
constexpr float PartnerPatience = 5, PollSeconds = 0.3f;
/// Longer than any window waits for a partner of its own.
constexpr float AbandonedAfter = 8;

}  // namespace

// The tighter side decides the scale: a surface of 630 by 440 gives min(1.5, 2) = 1.5, kept
// between 1 and 2. It is worked out once, so a later change of size does not alter it.
Conversations::Conversations(SocialOverlay& overlay)
    : overlay_(overlay),
      scale_(Clamp(std::min(overlay.Surface->Size().x / 420, overlay.Surface->Size().y / 220), 1.0f, 2.0f)),
      inboxHidden_(Settings::GetInt(HiddenKey) != 0) {}

// Defined here because the header only declares WhisperWindow and PmInbox, and unique_ptr needs
// the whole types to delete them.
Conversations::~Conversations() = default;

Conversation* Conversations::Find(std::string_view name) {
    for (Conversation& conversation : conversations_)
        if (SameIgnoringCase(conversation.Name, name)) return &conversation;
    return nullptr;
}

// A new thread goes to the back. The list never moves its elements, so active_ and the references
// held by callers survive the addition.
Conversation& Conversations::Thread(std::string_view name) {
    Conversation* known = Find(name);
    return known ? *known : conversations_.emplace_back(Conversation{std::string(name)});
}

// The address is compared first: active_ is set only after window_ was made, so a match means that
// the window exists.
bool Conversations::OnScreen(const Conversation& conversation) const {
    return &conversation == active_ && window_->Shown();
}

int Conversations::Unread() const {
    int unread = 0;
    for (const Conversation& conversation : conversations_) unread += conversation.Unread;
    return unread;
}

// ---- Hearing

void Conversations::Append(Conversation& conversation, const std::string& text, bool outgoing) {
    conversation.Lines.push_back({OnOneLine(text), outgoing, LocalTime::Now()});
    // The 65th line pushes out the oldest.
    if (conversation.Lines.size() > Conversation::MaxMessages) conversation.Lines.pop_front();
    // A line that is seen at once is not unread and changes nothing in the inbox.
    if (OnScreen(conversation)) return window_->Draw(conversation);
    if (!outgoing) ++conversation.Unread;
    RebuildInbox();
}

void Conversations::Received(const std::string& sender, const std::string& text, std::uint8_t rank,
                             std::uint8_t authority) {
    Conversation& conversation = Thread(sender);
    conversation.Rank = rank;
    // An authority of 0 does not wipe out one that is already known, whereas the rank is always
    // replaced.
    if (authority != 0) conversation.Authority = authority;
    Append(conversation, text, false);
    // Nobody could tell whom it is for while the client is in the back.
    if (World::Current().Shown()) ZoChime::Message();
    if (OnScreen(conversation)) return;
    // Forgets the last signature, so that the next poll rebuilds the inbox even if the hub's
    // threads look the same.
    hubSignature_ = 0;
    if (!SocialHubView::Available())
        ZoTaskbar::Notify("Yeni özel mesaj: " + sender + " • Açmak için dokun",
                          [sender] { ZoSocialWindow::OpenWhisper(sender); });
}

void Conversations::Sent(const std::string& recipient, const std::string& text) {
    if (!recipient.empty()) Append(Thread(recipient), text, true);
}

void Conversations::Read(const std::string& name) {
    Conversation* conversation = Find(name);
    if (conversation && std::exchange(conversation->Unread, 0) != 0) RebuildInbox();
}

// ---- Opening and closing

void Conversations::OpenWhisper(std::string_view name) {
    name = Trimmed(name);
    if (name.empty() || SocialHubView::OpenPm(name)) return;
    if (!window_)
        window_ = std::make_unique<WhisperWindow>(
            *overlay_.Surface, scale_,
            WhisperWindow::Buttons{[this] { Send(); }, [this] { Minimise(); }, [this] { Close(); }});
    // The composer is shared by all threads, so its text must be put away before active_ changes.
    // Opening the same thread again stores the text and loads it back.
    if (active_) active_->Draft = window_->Composer().Text();
    active_ = &Thread(name);
    window_->Composer().SetText(active_->Draft);
    active_->Unread = 0;
    if (auto* session = overlay_.Session()) session->SocialHub().NotifyPrivateThreadRead(active_->Name);
    // Shown before the inbox is rebuilt, because OnScreen needs a visible window to leave this
    // thread out.
    window_->Show();
    overlay_.Menu->Hide();
    window_->Draw(*active_);
    RebuildInbox();
}

void Conversations::OpenWithPartner(const std::string& name) {
    OpenWhisper(name);
    auto* session = overlay_.Session();
    // The empty message means that the answer only confirms the partner and sends nothing.
    if (session && pendingName_.empty() && !SameIgnoringCase(session->Chat().CurrentPrivateTarget(), name))
        AskForPartner(std::string(Trimmed(name)), "");
}

void Conversations::OpenFromHud() {
    if (SocialHubView::OpenInbox()) return;
    // Searched from the back: the thread begun last among those with unread lines wins, and
    // without any, simply the one begun last.
    const auto unread =
        std::find_if(conversations_.rbegin(), conversations_.rend(),
                     [](const Conversation& conversation) { return conversation.Unread > 0; });
    if (unread != conversations_.rend()) return OpenWhisper(unread->Name);
    if (!conversations_.empty()) return OpenWhisper(conversations_.back().Name);
    // Toggled only when hidden; otherwise this would hide it.
    if (inboxHidden_) ToggleInbox();
    ZoTaskbar::Notify("Henüz özel mesaj yok. Bir oyuncuya @ad yazarak mesaj gönderebilirsin.");
}

void Conversations::Minimise() {
    window_->Hide();
    RebuildInbox();
}

void Conversations::Close() {
    // active_ is cleared before its conversation is removed, or it would point to a destroyed
    // element. The lines and the draft go with it.
    const Conversation* closed = std::exchange(active_, nullptr);
    conversations_.remove_if([closed](const Conversation& conversation) { return &conversation == closed; });
    Minimise();
}

// ---- Saying

void Conversations::Send() {
    auto* session = overlay_.Session();
    const std::string message(Trimmed(window_->Composer().Text()));
    // While a request is pending nothing more is sent, as there is room for one held message. The
    // typed text stays in the composer.
    if (!session || !active_ || message.empty() || !pendingName_.empty()) return;
    const std::string& name = active_->Name;
    // Both must match: the target may have been changed elsewhere in the session since this
    // partner was confirmed, and then the server is asked again.
    if (SameIgnoringCase(name, confirmedName_) &&
        SameIgnoringCase(name, session->Chat().CurrentPrivateTarget()))
        return Deliver(name, message);
    ZoTaskbar::Notify(AskForPartner(name, message) ? "Hedef doğrulanıyor..." : "PM hedefi seçilemedi.");
}

// Needs a session, which both callers check. Nothing is marked as pending if the chat refuses the
// request.
bool Conversations::AskForPartner(const std::string& name, std::string message) {
    if (!overlay_.Session()->Chat().SelectChatTarget(name)) return false;
    pendingName_ = name;
    pendingMessage_ = std::move(message);
    pendingSince_ = Clock::RealSeconds();
    return true;
}

void Conversations::PartnerAnswered(bool ok, const std::string& name, std::uint8_t rank,
                                    std::uint8_t authority) {
    // A success under another name belongs to someone else's request. A refusal is taken as ours
    // whatever name it carries.
    if (pendingName_.empty() || (ok && !SameIgnoringCase(name, pendingName_))) return;
    pendingName_.clear();
    const std::string message = std::exchange(pendingMessage_, "");
    if (!ok) return ZoTaskbar::Notify(PartnerMissing);
    confirmedName_ = name;
    Conversation& conversation = Thread(name);
    conversation.Rank = rank;
    if (authority != 0) conversation.Authority = authority;
    if (!message.empty())
        Deliver(name, message);
    else if (OnScreen(conversation))
        window_->Draw(conversation);
}

void Conversations::PartnerLost(const std::string& name, const std::string& message) {
    const Conversation* conversation = Find(name);
    if (message.empty() || !conversation || !OnScreen(*conversation)) return;
    ZoTaskbar::Notify(PartnerMissing);
    // Gives the text back only if it was sent from here and the composer is empty, so that newer
    // typing is not overwritten.
    if (overlay_.Session()->Chat().LastWhisperer() == this && window_->Composer().Text().empty())
        window_->Composer().SetText(message);
}

void Conversations::Deliver(const std::string& recipient, const std::string& message) {
    auto* session = overlay_.Session();
    if (!session || !session->Chat().SendChat(ChatType::Private, message, this))
        return ZoTaskbar::Notify("Mesaj gönderilemedi.");
    // The player may have written on while the partner was asked for.
    Conversation& conversation = Thread(recipient);
    // The active thread has its text in the composer even while the window is hidden; the others
    // have it in Draft.
    const bool open = &conversation == active_;
    if (Trimmed(open ? window_->Composer().Text() : conversation.Draft) != message) return;
    open ? window_->Composer().SetText("") : conversation.Draft.clear();
}

// With no confirmed name, the next Send asks the server again.
void Conversations::ForgetPartner() {
    pendingName_.clear();
    pendingMessage_.clear();
    confirmedName_.clear();
}

// ---- The inbox

void Conversations::ToggleInbox() {
    inboxHidden_ = !inboxHidden_;
    Settings::SetInt(HiddenKey, inboxHidden_);
    Settings::Save();
    RebuildInbox();
}

void Conversations::RebuildInbox() {
    // The hub's threads are those of the client in front.
    if (!overlay_.Surface->InWorld().Shown()) return;
    std::vector<PmInbox::Entry> entries;
    if (const SocialHubStore* store = SocialHubView::HubStore()) {
        // A hub thread gets a conversation here if it has none, because inbox entries point to
        // one.
        for (const auto& thread : store->Threads) {
            if (thread->Unread == 0) continue;
            Conversation& conversation = Thread(thread->Name);
            // It began in another world.
            if (!conversation.Rank) conversation.Rank = thread->Rank;
            if (!conversation.Authority) conversation.Authority = thread->Authority;
            entries.push_back({&conversation, thread->Unread});
        }
    } else {
        for (auto newest = conversations_.rbegin(); newest != conversations_.rend(); ++newest)
            if (!OnScreen(*newest)) entries.push_back({&*newest, newest->Unread});
    }
    // The empty list is still passed on below, which is how an inbox already on screen learns that
    // it is hidden.
    if (inboxHidden_) entries.clear();
    if (!inbox_ && !entries.empty())
        inbox_ = std::make_unique<PmInbox>(*overlay_.Surface, scale_,
                                           [this](const std::string& name) { OpenWhisper(name); });
    if (inbox_) inbox_->Show(entries, lit_);
}

void Conversations::PollHub() {
    // 1 stands for no hub and counting starts from 2 with one, so an empty hub differs from a
    // missing one. Names, their order and the unread counts all enter the sum.
    std::size_t signature = 1;
    if (const SocialHubStore* store = SocialHubView::HubStore()) {
        signature = 2 + store->Threads.size();
        for (const auto& thread : store->Threads)
            signature = std::hash<std::string>{}(thread->Name) + signature * 31 + thread->Unread * 7;
    }
    if (std::exchange(hubSignature_, signature) != signature)
        RebuildInbox();
    else if (inbox_)
        inbox_->Settle();
}

void Conversations::Tick() {
    // Whoever asked may have gone with the last zone, and the session takes no request while one is open.
    if (auto* session = overlay_.Session()) session->Chat().ExpirePrivateTarget(AbandonedAfter);
    if (!pendingName_.empty() && Clock::RealSeconds() - pendingSince_ >= PartnerPatience) {
        // The session may have forgotten the request with its connection, and says nothing then.
        if (!overlay_.Session()->Chat().ExpirePrivateTarget(PartnerPatience))
            PartnerAnswered(false, "", 0, 0);
    }
    if (!overlay_.Surface->InWorld().Shown()) {
        // The first poll after the client comes to the front again then rebuilds the inbox.
        hubSignature_ = 0;
        return;
    }
    const float now = Clock::UnscaledTime();
    if (const Vec2 size = overlay_.Surface->Size(); std::exchange(canvasSize_, size) != size) RebuildInbox();
    // Flips once a second: 4.9 is lit, 5.1 is not. Blink is called on the change, not on each
    // frame.
    if (const bool lit = static_cast<int>(now) % 2 == 0; std::exchange(lit_, lit) != lit && inbox_)
        inbox_->Blink(lit);
    if (now >= nextPollAt_) {
        nextPollAt_ = now + PollSeconds;
        PollHub();
    }
    if (window_ && window_->Shown()) window_->Tick(overlay_.Dialogs.ModalShown());
}

}  // namespace ZoMobile
