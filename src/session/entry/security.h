#pragma once

#include <string_view>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

/// The password of sealed items, the account's phone number, and reports to the support.
class SecurityFamily {
public:
    explicit SecurityFamily(SessionLink& link) : link_(link) {}

    static constexpr int SealPasswordLength = 8;
    static bool IsSealPassword(std::string_view text);

    bool RequestSealPasswordChange();
    /// Answers the prompt of that kind.
    bool SendSealPassword(std::uint8_t kind, std::string_view password);
    bool CancelSealPassword();
    bool SendPhoneNumber(std::string_view phone);
    bool CancelPhoneNumber();
    bool AnswerPhoneOffer(bool accept);
    /// Category 0 or 1, a subject of at most 25 characters and a message of at most 40.
    bool SendSupportReport(std::uint8_t category, std::string_view subject, std::string_view message);

    bool HandleAccountSecurityVarlock(ZoByteBuffer& in);
    void HandleCaptcha(ZoByteBuffer& in);

    /// The dialog that the server asks for, and its detail: tries or offers that are left.
    Event<std::uint8_t, std::uint8_t> OnAccountSecurityDialog;

private:
    bool SendTag(std::uint8_t operation);

    SessionLink& link_;
};

}  // namespace ZoMobile
