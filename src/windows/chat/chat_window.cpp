/*
 * Connects the session's chat with the history and the panel, and sends what the player types.
 * Incoming events become history entries and set changed_, and the panel is redrawn from them once
 * after the frame's animations. A typed line goes through Submit to Say, which picks chat room,
 * command, private partner or current channel; the field is emptied only when Say returns true. A
 * private message to a new partner waits in askedPartner_ and waitingMessage_ until the session
 * answers or the request runs out. The panel may be missing if its layout fails, while lines are
 * still collected.
 */
#include "windows/chat/chat_window.h"

#include <fmt/format.h>

#include "base/clock.h"
#include "base/log.h"
#include "base/text.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "control/walking/joystick_layout.h"
#include "core/client_context.h"
#include "engine/platform/input.h"
#include "session/self/self.h"
#include "session/social/chat.h"
#include "session/social/chat_rooms.h"
#include "ui/hud_parts.h"
#include "ui/information/information_box.h"
#include "ui/marks.h"
#include "windows/chat/chat_panel.h"
#include "windows/chat/user_list.h"

namespace ZoMobile {

static constexpr const char *PartnerMissing = "Özel mesaj hedefi bulunamadı.",
                            *HowToNamePartner = "PM için @oyuncuadi mesaj yazın.";

ZoChatWindow::ZoChatWindow() = default;
ZoChatWindow::~ZoChatWindow() = default;

void ZoChatWindow::OnCreated() {
    // Comes before the panel, because muting decides which lines are kept even when no panel can
    // be made.
    ChatPanel::Restore(history_);
    auto* canvas = Owner().GetAbove<Canvas>(Among::All);
    if (!canvas) return;
    try {
        panel_ = std::make_unique<ChatPanel>(canvas->Root(), [this](const std::string& id) { OnButton(id); });
    } catch (const std::exception& error) {
        // panel_ stays null from here on; the frame methods and Submit check for it.
        return Log::Warn("ZOMOBILE_CHAT_UIF: {}", error.what());
    }
    users_ = std::make_unique<ChatUserList>(*panel_, *this);
    for (std::string_view key : ChatHistory::ListenKeys) ShowListening(key);
    ShowChannel();
    if (InputField* input = panel_->Input()) {
        // Editing also ends when the field merely loses the focus, and that must not send the
        // line.
        Listen(input->OnEnded, [this, input](const std::string&) {
            if (input->EndedWithDone()) Submit();
        });
        panel_->Send()->SetClick([this, input] {
            input->StartEditing();
            Submit();  // a command may ask in a field of its own
        });
    }
    // Others keep beside it.
    if (auto* box = HudParts::Current<ZoInformationBox>()) box->StandBeside(&panel_->Ground());
    if (auto* stick = ZoClientContext::Find<ZoJoystickLayout>()) stick->Avoid(&panel_->Ground().Rectangle());
}

void ZoChatWindow::OnDestroyed() {
    // The list was given a reference to the panel, so it goes first.
    users_ = nullptr;
    panel_ = nullptr;
}

void ZoChatWindow::Bind(TarrowOnlineSession& session) {
    Forget();
    ChatFamily& chat = session.Chat();
    Listen(chat.OnChatReceived, [this](std::uint8_t type, const std::string& sender,
                                       const std::string& message) { HearLine(type, sender, message); });
    // The same line is reported twice: OnChatReceived stores it, and this event adds nation,
    // authority and rank. Complete finds only a line that is stored already.
    Listen(chat.OnChatReceivedEx,
           [this](std::uint8_t type, std::uint8_t nation, std::int16_t, const std::string& sender,
                  const std::string& message,
                  std::uint8_t authority) { Complete(type, nation, sender, message, authority); });
    Listen(chat.OnLootNotice, [this](const std::string& name, std::uint32_t item, std::int8_t) {
        const int rarity = ZoItemTooltipCatalog::ItemTypeOf(item);
        const std::uint32_t color = rarity == 0 ? 0xFFFFFF : ZoItemTooltipCatalog::ItemTypeColor(rarity);
        // The catalog's colour has red in its lowest byte, while the tag wants red first: 0x64C8FF
        // becomes "FFC864".
        const std::uint32_t red = color & 0xFF, green = color >> 8 & 0xFF, blue = color >> 16 & 0xFF;
        HearNotice(ChatFamily::LootText(name, item), fmt::format("{:02X}{:02X}{:02X}", red, green, blue),
                   item);
    });
    Listen(chat.OnUpgradeNotice,
           [this](const std::string& name, std::uint32_t item, bool success, std::int8_t) {
               HearNotice(ChatFamily::UpgradeText(name, item, success), success ? "8080FF" : "FF40FF", item);
           });
    Listen(chat.OnChatTargetSelected,
           [this](bool found, const std::string& name) { OnPartnerAnswer(found, name); });
    Listen(chat.OnPrivatePartnerLost, [this](const std::string&, const std::string& message) {
        if (!message.empty()) OnPartnerLost(message);
    });
    Listen(chat.OnPrivateMessageSent, [this](const std::string& partner, const std::string& message) {
        Hear({ChatType::Private, "→ " + partner, message});
    });
    // System lines that arrived before the binding are heard now, after Forget has emptied the
    // history.
    for (const std::string& line : chat.RecentSystemChat()) HearLine(ChatType::System, "", line);
}

void ZoChatWindow::Unbind() { Forget(); }

// Drops all that belongs to one session, including a message still waiting for its partner. The
// chosen channel and the muting stay.
void ZoChatWindow::Forget() {
    history_.Clear();
    askedPartner_.clear();
    waitingMessage_.clear();
    partner_.clear();
    changed_ = true;
}

void ZoChatWindow::OnFrame() {
    // After 5 seconds without an answer the request is expired through the session. If that
    // returns false, the window answers itself with "not found", since otherwise askedPartner_
    // would block private messages for good.
    constexpr float Patience = 5;
    // The session may have forgotten the request with its connection, and says nothing then.
    if (!askedPartner_.empty() && Session() && Clock::RealSeconds() - askedAt_ >= Patience &&
        !Session()->Chat().ExpirePrivateTarget(Patience))
        OnPartnerAnswer(false, "");
    const bool enter = Input::KeyPressed(Key::Return) || Input::KeyPressed(Key::KeypadEnter);
    // A text field that is selected takes the key itself, unless the look has hidden it.
    const InputField* selected = CanvasInput::Selected();
    // False when nothing is selected, or when the selected field cannot be used at present; then
    // Enter opens the chat line.
    const bool taken = selected && selected->UsableNow();
    if (enter && panel_ && !taken && ZoClientContext::HasManualInput()) panel_->FocusInput();
}

void ZoChatWindow::OnAfterAnimation() {
    if (!panel_) return;
    panel_->Tick();
    if (InWorld().Shown()) users_->Tick();
    // However many lines came in during a frame, the text is laid out once.
    if (std::exchange(changed_, false)) panel_->Show(history_);
}

// ---- Hearing

void ZoChatWindow::Hear(ChatHistory::Entry entry) {
    history_.Add(std::move(entry));
    changed_ = true;
}

/// Who found something, in a text of the server: the word before "has obtained".
static std::string_view Finder(std::string_view text) {
    // "Ali Veli has obtained a ring" gives "Veli". Where no word stands directly before the
    // phrase, as after a double blank, the search goes on to the next occurrence. Without any
    // earlier blank, npos + 1 is 0 and the whole beginning is the word.
    constexpr std::string_view obtained = " has obtained ";
    for (std::size_t at = text.find(obtained); at != std::string_view::npos;
         at = text.find(obtained, at + 1)) {
        const std::string_view before = text.substr(0, at);
        const std::string_view word = before.substr(before.find_last_of(" \t") + 1);
        if (!word.empty()) return word;
    }
    return "";
}

void ZoChatWindow::HearLine(std::uint8_t type, const std::string& sender, const std::string& message) {
    constexpr std::uint8_t LastType = 35;
    constexpr std::string_view self = "<selfname>";
    // Muted lines are dropped here, so unmuting later does not bring them back.
    if (type == 0 || type > LastType || message.empty() || !history_.Hears(type)) return;
    std::string text = message;
    if (text.find(self) != std::string::npos) {
        // The name is tried in this order: the finder in the text, the sender, the player's own.
        // It is copied because Finder returns a view into text, which is replaced below.
        std::string name(Finder(text));
        if (name.empty()) name = sender;
        if (name.empty() && Session() && Session()->Self().HasSelfInfo())
            name = Session()->Self().SelfInfo().Name;
        text = Replaced(text, self, WithoutMarks(name));
    }
    Hear({type, sender, std::move(text)});
}

void ZoChatWindow::HearNotice(std::string text, std::string_view color, std::uint32_t item) {
    // Write leaves a line of this type uncoloured when it has marks, so the colour given here is
    // the one seen. Marks within the text are removed first, or they could end the colour early.
    Hear({ChatType::DeathNotice, "", fmt::format("<color=#{}>{}</color>", color, WithoutMarks(text)), item});
}

void ZoChatWindow::Complete(std::uint8_t type, std::uint8_t nation, const std::string& sender,
                            const std::string& message, std::uint8_t authority) {
    constexpr int LastRank = 200;
    ChatHistory::Entry* entry = history_.FindLatest(type, sender, message);
    // Null when the line was muted, or is no longer among the newest three.
    if (!entry) return;
    entry->nation = nation;
    entry->authority = authority;
    const std::uint8_t rank = Session()->Chat().LastChatRank;
    // An icon already set is kept, and ranks outside 1 to 200 give none. Rank 7 is stored as
    // 0x80000007, which the panel tells from an item by the top bit.
    if (entry->icon == 0 && !sender.empty() && rank >= 1 && rank <= LastRank)
        entry->icon = ChatHistory::RankIcon | rank;
    changed_ = true;
}

// ---- Saying

bool ZoChatWindow::SubmitLine(std::string_view text) {
    // Replaces whatever is being typed. True means that the line was handed to Submit, not that it
    // was sent; one that Say refuses remains in the field.
    auto* window = ZoClientContext::Find<ZoChatWindow>();
    if (!window || !window->panel_ || !window->panel_->Input() || IsBlank(text)) return false;
    window->panel_->Input()->SetText(text);
    window->Submit();
    return true;
}

void ZoChatWindow::Submit() {
    InputField* input = panel_ ? panel_->Input() : nullptr;
    if (!input || !Session()) return;
    // A copy, since Say passes views of it on and NamePartner sets the field's text while still
    // using them.
    const std::string line(Trimmed(input->Text()));
    if (line.empty()) return;
    if (Say(line)) input->SetText("");
}

// The result tells Submit whether to empty the field. A '/' line that RunCommand does not take,
// and a lone "@", fall through and are treated as ordinary text.
bool ZoChatWindow::Say(std::string_view line) {
    if (line.starts_with('\\')) return SayInRoom(Trimmed(line.substr(1)));
    if (line.starts_with('/') && RunCommand && RunCommand(line)) return true;
    if (line.starts_with('@') && line.size() > 1) return NamePartner(line.substr(1));
    if (channel_ == ChatType::Private) return SayToPartner(line);
    return Session()->Chat().SendChat(channel_, line);
}

bool ZoChatWindow::SayInRoom(std::string_view line) {
    // Counts as done even outside a room: the player is told, and the field is emptied.
    if (!line.empty() && !Session()->ChatRooms().SayInChatRoom(line))
        ZoInformationBox::Write("Bir sohbet odasında değilsin.", 0xFF3B3B);
    return true;
}

bool ZoChatWindow::NamePartner(std::string_view line) {
    std::size_t blank = line.find(' ');
    // After "@ Ali" the blank comes first; the whole rest is then taken as the name, with no
    // message. "@Ali merhaba" gives the name "Ali" and the message "merhaba".
    if (blank == 0) blank = std::string_view::npos;
    const std::string_view name = Trimmed(line.substr(0, blank));
    const std::string_view message = blank == std::string_view::npos ? "" : Trimmed(line.substr(blank));
    if (name.empty()) return false;
    channel_ = ChatType::Private;
    ShowChannel();
    if (!message.empty()) return AskForPartner(name, message);
    // A message may stand where the name belongs.
    Hint(ChatType::Private, HowToNamePartner);
    // Leaves "@Ali " ready for a message. The false below matters, because true would make Submit
    // empty the field again.
    panel_->Input()->SetText(fmt::format("@{} ", name));
    return false;
}

bool ZoChatWindow::SayToPartner(std::string_view line) {
    ChatFamily& chat = Session()->Chat();
    // One request at a time; the new line stays in the field until the pending one is settled.
    if (!askedPartner_.empty()) return false;
    if (partner_.empty()) {
        Hint(ChatType::Private, HowToNamePartner);
        return false;
    }
    // The session's target can differ from the partner remembered here. Only when they agree is
    // the line sent at once; otherwise the partner is asked for again and the line waits.
    if (SameIgnoringCase(chat.CurrentPrivateTarget(), partner_))
        return chat.SendChat(ChatType::Private, line, this);
    return AskForPartner(partner_, line);
}

bool ZoChatWindow::AskForPartner(std::string_view name, std::string_view message) {
    // While somebody else is being asked for, that one's message keeps waiting.
    if (!Session()->Chat().SelectChatTarget(name)) return false;
    askedPartner_ = name;
    waitingMessage_ = message;
    askedAt_ = Clock::RealSeconds();
    return true;
}

void ZoChatWindow::OnPartnerAnswer(bool found, const std::string& name) {
    // Ignores answers nobody waits for, and a found player other than the one asked for. A failure
    // is accepted under any name, as OnFrame reports one with an empty name.
    if (askedPartner_.empty() || (found && !SameIgnoringCase(name, askedPartner_))) return;
    // Both are cleared before anything else happens, so the request is closed and a new one can
    // begin.
    const std::string asked = std::exchange(askedPartner_, "");
    const std::string message = std::exchange(waitingMessage_, "");
    if (found) {
        partner_ = name;
        if (!message.empty()) Session()->Chat().SendChat(ChatType::Private, message, this);
        return;
    }
    Hint(ChatType::Private, PartnerMissing);
    // What was meant for one partner must not go to the one before.
    const bool again = SameIgnoringCase(asked, partner_);
    if (!again) partner_.clear();
    // A failed new partner is put back with the name, as "@Ali merhaba", so that sending it again
    // asks for Ali. For the known partner the message alone is enough.
    TakeBack(again ? message : fmt::format("@{} {}", asked, message));
}

void ZoChatWindow::OnPartnerLost(const std::string& message) {
    Hint(ChatType::Private, PartnerMissing);
    // SendChat is given this window as the whisperer; a message begun elsewhere is not put into
    // this field.
    if (channel_ == ChatType::Private && Session()->Chat().LastWhisperer() == this) TakeBack(message);
}

void ZoChatWindow::TakeBack(const std::string& text) {
    // Only an empty field is filled, so what was typed meanwhile is not lost.
    if (panel_ && panel_->Input() && panel_->Input()->Text().empty()) panel_->Input()->SetText(text);
}

// ---- Buttons

void ZoChatWindow::OnButton(const std::string& id) {
    constexpr std::string_view check = "btn_check_";
    // The list of players gets the first chance at a tap; only what it declines is looked at here.
    if (users_->OnButton(id)) return;
    for (const ChatKind& channel : ChatKind::Channels())
        if (id == channel.button) return SetChannel(channel.type);
    if (id == "btn_filter") return panel_->ToggleFilter();
    if (id == "btn_scroll_up") return panel_->Scroll(1);
    if (id == "btn_scroll_down") return panel_->Scroll(-1);
    if (id == "btn_option") {
        panel_->NextLook();
        panel_->Save(history_, "Mode");
    } else if (id == "btn_chat_lock") {
        panel_->ToggleLock();
        panel_->Save(history_, "Locked");
    } else if (id.starts_with(check))
        ToggleListening(id.substr(check.size()));
}

void ZoChatWindow::SetChannel(std::uint8_t type) {
    const std::string_view key = ChatKind::Of(type).listen;
    // A muted channel cannot be chosen, as its lines would not be seen; the player gets a hint and
    // the channel stays as it was.
    if (!history_.Hears(key)) return Hint(ChatType::Normal, fmt::format("Blocked {} messages.", key));
    channel_ = type;
    ShowChannel();
    InputField* input = panel_->Input();
    if (!input) return;
    // The private channel begins with "@" for the name. On leaving it only a lone "@" is removed,
    // so text already written survives the change.
    if (type == ChatType::Private && !input->Text().starts_with('@')) input->SetText("@");
    if (type != ChatType::Private && input->Text() == "@") input->SetText("");
    panel_->FocusInput();
    // After focusing, so that typing goes on behind the "@" or the text already there.
    input->CaretToEnd();
}

void ZoChatWindow::ShowChannel() {
    for (const ChatKind& channel : ChatKind::Channels())
        panel_->CheckChannel(channel.button, channel.type == channel_);
    panel_->SetHint(std::string(ChatKind::Of(channel_).hint) + " | mesaj yaz...");
}

/// The party's key is longer on its button.
void ZoChatWindow::ToggleListening(std::string_view button) {
    const std::string_view key = button == "party_force" ? "party" : button;
    history_.SetHears(key, !history_.Hears(key));
    ShowListening(key);
    // The name has to match the one Save builds, "Listen." and the key, or the change would not be
    // stored.
    panel_->Save(history_, "Listen." + std::string(key));
    // Write tests the muting again, so lines already kept vanish or return with the next drawing.
    changed_ = true;
}

void ZoChatWindow::ShowListening(std::string_view key) {
    // The reverse of the mapping in ToggleListening; a change to one needs the same change in the
    // other.
    const std::string_view button = key == "party" ? "party_force" : key;
    panel_->Check("btn_check_" + std::string(button), history_.Hears(key));
}

}  // namespace ZoMobile
