/*
 * Checks and sends the player's answers to account prompts, and turns the server's prompt packets
 * into OnAccountSecurityDialog. The kind raised there has to come back through SendSealPassword,
 * where AnswerTo picks the operation from it. Nothing is remembered between prompt and answer, so
 * the dialog must keep the kind itself.
 */
#include "session/entry/security.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "session/session.h"
#include "session/social/chat.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t VarlockAcademy = 0xB6, VarlockSupport = 0xBB, VarlockTagInfo = 0xD1;

enum Tag : std::uint8_t {
    TagSealOld = 7,
    TagSealNew = 8,
    TagSealCancel = 9,
    TagSealInitNew = 10,
    TagSealInitConfirm = 11,
    TagPhoneSubmit = 12,
    TagPhoneCancel = 13
};

// 40 goes both ways: the offer arrives under it and an acceptance is sent with it. 41 is only
// sent.
constexpr std::uint8_t phoneOffer = 40, phoneDecline = 41;
constexpr std::uint8_t wrongOldPassword = 21;

/// The operation that answers a prompt; 0 when it is none.
std::uint8_t AnswerTo(std::uint8_t kind) {
    // Several prompts share one answer: 20 and 21 both lead to 7. Kinds without a case, such as
    // 24, get 0, which makes SendSealPassword refuse.
    switch (kind) {
        case 20:
        case wrongOldPassword:
            return TagSealOld;
        case 22:
        case 23:
        case 26:
            return TagSealNew;
        case 30:
        case 32:
        case 35:
            return TagSealInitNew;
        case 31:
            return TagSealInitConfirm;
        default:
            return 0;
    }
}

}  // namespace

bool SecurityFamily::IsSealPassword(std::string_view text) {
    return text.size() == SealPasswordLength &&
           std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

bool SecurityFamily::RequestSealPasswordChange() {
    return link_.Session().Chat().SendChat(ChatType::Normal, "+seal");
}

bool SecurityFamily::SendSealPassword(std::uint8_t kind, std::string_view password) {
    std::uint8_t answer = AnswerTo(kind);
    // The checks run left to right and stop at the first failure, so a false from them means that
    // nothing was sent.
    return answer && IsSealPassword(password) && link_.MayPlay() &&
           link_.Send(Varlock, VarlockTagInfo, answer, GameText{password});
}

bool SecurityFamily::SendTag(std::uint8_t operation) {
    return link_.MayPlay() && link_.Send(Varlock, VarlockTagInfo, operation);
}

bool SecurityFamily::CancelSealPassword() { return SendTag(TagSealCancel); }
bool SecurityFamily::CancelPhoneNumber() { return SendTag(TagPhoneCancel); }

bool SecurityFamily::SendPhoneNumber(std::string_view phone) {
    // Trimmed before the test, so that a number of nothing but blanks counts as empty.
    phone = Trimmed(phone);
    return !phone.empty() && link_.MayPlay() &&
           link_.Send(Varlock, VarlockTagInfo, TagPhoneSubmit, GameText{phone});
}

bool SecurityFamily::AnswerPhoneOffer(bool accept) {
    return link_.MayPlay() && link_.Send(Varlock, VarlockAcademy, accept ? phoneOffer : phoneDecline);
}

bool SecurityFamily::SendSupportReport(std::uint8_t category, std::string_view subject,
                                       std::string_view message) {
    // Both texts are measured and sent as given; unlike the phone number they are not trimmed.
    constexpr int longestSubject = 25, longestMessage = 40;
    return category <= 1 && !IsBlank(subject) && !IsBlank(message) && TextLength(subject) <= longestSubject &&
           TextLength(message) <= longestMessage && link_.MayPlay() &&
           link_.Send(Varlock, VarlockSupport, category, LatinText{subject}, LatinText{message});
}

bool SecurityFamily::HandleAccountSecurityVarlock(ZoByteBuffer& in) {
    // A false can come after one or two bytes were read.
    if (in.Size() < 2 || in.ReadUInt8() != VarlockAcademy) return false;
    std::uint8_t kind = in.ReadUInt8();
    // Kinds 36 to 39 and 41 fall between the ranges and are left to others.
    bool ours = kind == phoneOffer || (kind >= 20 && kind <= 35) || (kind >= 42 && kind <= 46);
    if (!ours) return false;
    // Only these two kinds have a detail byte; for the rest, or where it is absent, the detail is
    // 0.
    bool counts = (kind == wrongOldPassword || kind == phoneOffer) && in.Remaining() > 0;
    OnAccountSecurityDialog(kind, counts ? in.ReadUInt8() : std::uint8_t{0});
    return true;
}

void SecurityFamily::HandleCaptcha(ZoByteBuffer&) {
    Log::Info("ZOMOBILE_SESSION: captcha paketi alindi, yanitlanmadan devam ediliyor (stub dogrulandi)");
}

}  // namespace ZoMobile
