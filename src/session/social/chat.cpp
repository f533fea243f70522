/*
 * Sends chat lines, keeps the newest system lines and agrees with the server on a private partner.
 * SelectChatTarget puts a name in pendingPrivateTarget_, and ReadChatTarget fills
 * currentPrivateTarget_ once the server says yes; SendChat whispers only with a confirmed partner
 * and no request pending. askedPartners_ remembers requests beyond ExpirePrivateTarget, so that
 * late answers can be told from current ones. The last whisper is kept for LosePartner to hand
 * back when the partner turns out to be gone.
 */
#include "session/social/chat.h"

#include "base/clock.h"
#include "base/text.h"
#include "session/entry/heartbeat.h"
#include "session/read_message.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::size_t RecentSystemLines = 100;
constexpr int MaxChatPayload = 131;

// What a client says about its private partner.
constexpr std::uint8_t SelectPartner = 1;
constexpr std::uint8_t BlockPrivateChat = 2;

}  // namespace

bool ChatFamily::SendChat(std::uint8_t type, std::string_view message, const void* speaker) {
    std::string_view text = Trimmed(message);
    if (text.empty() || !link_.MayPlay()) return false;
    if (type == ChatType::Private && (currentPrivateTarget_.empty() || !pendingPrivateTarget_.empty()))
        return false;
    auto payload = ZoByteBuffer::Of(type, GameText{text});
    // Measured after packing, so the type byte counts towards the 131 as well.
    if (payload.Size() > MaxChatPayload) return false;
    link_.SendPayload(WizChat, payload);
    if (type != ChatType::Private) return true;
    lastWhisper_ = text;
    lastWhisperer_ = speaker;
    lastWhisperAt_ = Clock::RealSeconds();
    OnPrivateMessageSent(currentPrivateTarget_, lastWhisper_);
    return true;
}

void ChatFamily::PublishSystemChat(std::string_view message) {
    if (IsBlank(message)) return;
    // The 101st line pushes out the oldest.
    if (recentSystemChat_.size() == RecentSystemLines) recentSystemChat_.pop_front();
    std::string text(message);
    recentSystemChat_.push_back(text);
    OnChatReceived(ChatType::System, "", text);
}

bool ChatFamily::SelectChatTarget(std::string_view name) {
    std::string_view partner = Trimmed(name);
    if (partner.empty() || TextLength(partner) > MaxIdSize || !pendingPrivateTarget_.empty() ||
        !link_.MayPlay())
        return false;
    pendingPrivateTarget_ = newestPartner_ = partner;
    pendingPrivateSince_ = Clock::RealSeconds();
    // The old partner goes at once: a whisper typed before the answer must not reach the wrong
    // person.
    currentPrivateTarget_.clear();
    lastWhisper_.clear();
    askedPartners_.Add(pendingPrivateTarget_);
    return link_.Send(WizChatTarget, SelectPartner, GameText{partner});
}

bool ChatFamily::ExpirePrivateTarget(float seconds) {
    if (pendingPrivateTarget_.empty() || Clock::RealSeconds() - pendingPrivateSince_ < seconds) return false;
    // newestPartner_ and the entry in askedPartners_ stay, so a late yes for this name still makes
    // it the partner.
    pendingPrivateTarget_.clear();
    OnChatTargetSelected(false, "");
    OnPrivateTargetSelected(false, "", 0, 0);
    return true;
}

bool ChatFamily::SetPrivateChatBlocked(bool blocked) {
    if (!link_.MayPlay()) return false;
    privateChatBlocked_ = blocked;
    return link_.Send(WizChatTarget, BlockPrivateChat, blocked);
}

void ChatFamily::ForgetPrivateChat() {
    currentPrivateTarget_.clear();
    pendingPrivateTarget_.clear();
    askedPartners_.Clear();
    privateChatBlocked_ = false;
}

void ChatFamily::HandleChatTarget(ZoByteBuffer& in) {
    // An answer that could not be read counts as a refusal, or the pending name would block
    // whispers and further requests until it expired.
    if (ReadMessage("ZOMOBILE_CHAT_TARGET", [&] { ReadChatTarget(in); })) return;
    currentPrivateTarget_.clear();
    pendingPrivateTarget_.clear();
    OnChatTargetSelected(false, "");
    OnPrivateTargetSelected(false, "", 0, 0);
}

void ChatFamily::ReadChatTarget(ZoByteBuffer& in) {
    if (in.ReadUInt8() != SelectPartner) return;
    int result = in.ReadInt16();
    std::string name = result != 0 ? in.ReadZoText() : "";
    const auto asked = askedPartners_.Take(
        link_.Session().Heartbeat().AnsweredBefore(),
        [&](const std::string& partner) { return name.empty() || SameIgnoringCase(name, partner); });
    // A yes must name the newest partner. After a request for A was given up and B asked for, a
    // yes for A is not ok, and the next line drops it while B is still owed.
    const bool ok = result == 1 && !name.empty() && SameIgnoringCase(name, newestPartner_);
    if (asked && askedPartners_.Newest() && !ok) return;  // a late word on somebody who was given up
    // No request and no name: this is about the current partner. LosePartner has to run before the
    // target is overwritten below, since it takes the name from there.
    if (!asked && name.empty()) LosePartner();
    pendingPrivateTarget_.clear();
    currentPrivateTarget_ = ok ? name : "";
    OnChatTargetSelected(ok, name);
    bool detailed = in.Remaining() >= 2;
    std::uint8_t rank = detailed ? in.ReadUInt8() : 0;
    OnPrivateTargetSelected(ok, name, rank, detailed ? in.ReadUInt8() : 0);
}

/// Whispers have no answer, unless there is nobody to hear them.
void ChatFamily::LosePartner() {
    const std::string partner = std::exchange(currentPrivateTarget_, "");
    const bool unheard = lastWhisperAt_ >= link_.Session().Heartbeat().AnsweredBefore();
    if (!partner.empty()) OnPrivatePartnerLost(partner, unheard ? lastWhisper_ : "");
}

void ChatFamily::HandleVarlockMessage(ZoByteBuffer& in) {
    ReadMessage("ZOMOBILE_VARLOCK_MESSAGE", [&] { ReadVarlockMessage(in); });
}

void ChatFamily::ReadVarlockMessage(ZoByteBuffer& in) {
    constexpr std::uint8_t Notice = 0xBC, Box = 0xBE, NoticeOrBox = 0xE4;
    constexpr std::uint32_t NoticeColor = 0xFFF2AB;
    std::uint8_t operation = in.ReadUInt8();
    if (operation == Notice) return Tell(in.ReadZoText(), NoticeColor);
    // Only NoticeOrBox carries this extra byte; the && keeps it from being read for other
    // operations, which would shift the fields after it.
    bool box = operation == Box || (operation == NoticeOrBox && in.ReadUInt8() != 0);
    std::string text = in.ReadZoText();
    // The top byte is dropped: 0xFFFFF2AB becomes 0xFFF2AB.
    if (!box) return Tell(text, in.ReadUInt32() & 0xFFFFFF);
    std::string title = std::move(text);
    text = in.ReadZoText();
    OnMessageBox(title, text, operation == Box ? 0 : in.ReadUInt8());
}

}  // namespace ZoMobile
