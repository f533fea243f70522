/*
 * Leads the player through the server's dialog about the item lock password and the phone number.
 * The server drives it: each code it sends is looked up in Steps and becomes an input prompt, a
 * yes or no question or a closing message. What the player enters goes back through Confirm. While
 * a prompt waits, owesAnswer_ is set, and OnFrame uses it to tell the server when the prompt went
 * away without an answer.
 */
#include "windows/items/bag/seal_password_window.h"

#include <fmt/format.h>

#include "base/log.h"
#include "session/entry/security.h"
#include "ui/hud_parts.h"
#include "ui/information/information_box.h"
#include "ui/widgets/count_prompt.h"
#include "ui/widgets/questions.h"

namespace ZoMobile {

namespace {

constexpr std::uint32_t NewsColor = 0x9BE7FF, RefusalColor = 0xFF8080;

// Decides what Dialog does with a step: Password and Phone open the prompt, PhoneOffer asks yes or
// no, and Result ends the dialog with a message.
enum class Kind { Password, Phone, PhoneOffer, Result };
// The text is a format string, so a literal brace in it would have to be doubled. Texts without {}
// ignore the number.
struct Step {
    std::uint8_t code;
    Kind kind;
    const char* text;  ///< {} stands for the number that comes with the step
};
// Found by code, so the order does not matter, but a code listed twice would yield its first row
// only. Codes that are not listed, such as 41, are ignored.
constexpr Step Steps[] = {
    {20, Kind::Password, "Mevcut eşya kilit şifren (8 hane)"},
    {21, Kind::Password, "Şifre yanlış, kalan hak: {}"},
    {22, Kind::Password, "Yeni eşya kilit şifren (8 hane)"},
    {23, Kind::Password, "Geçersiz: 8 rakam olmalı"},
    {24, Kind::Result, "Eşya kilit şifren değiştirildi."},
    {25, Kind::Result, "Çok fazla hatalı deneme; 5 dakika sonra tekrar dene."},
    {26, Kind::Password, "Yeni şifre eskisiyle aynı olamaz"},
    {27, Kind::Result, "Şifre kaydedilemedi (sunucu hatası)."},
    {30, Kind::Password, "İlk kurulum: eşya kilit şifren (8 hane)"},
    {31, Kind::Password, "Şifreyi tekrar gir"},
    {32, Kind::Password, "Uyuşmadı; yeni şifreyi tekrar gir"},
    {33, Kind::Result, "Eşya kilit şifren kaydedildi. Eşya kilitlerken bunu kullan."},
    {34, Kind::Result, "Şifre kaydedilemedi (sunucu hatası)."},
    {35, Kind::Password, "Geçersiz: 8 rakam, 12345678 olamaz"},
    {40, Kind::PhoneOffer, "Hesap güvenliği için telefon numarası eklemek ister misin? (Kalan teklif: {})"},
    {42, Kind::Phone, "Telefon numaran (5xx...)"},
    {43, Kind::Phone, "Geçersiz numara: 5 ile başlayan 10 hane yaz"},
    {44, Kind::Phone, "Bu numara başka hesapta kayıtlı; farklı numara yaz"},
    {45, Kind::Result, "Telefon numaran kaydedildi, ödülün hesabına eklendi."},
    {46, Kind::Result, "Telefon numarası kaydedilemedi (sunucu hatası)."}};

}  // namespace

ZoSealPasswordWindow::ZoSealPasswordWindow() = default;
ZoSealPasswordWindow::~ZoSealPasswordWindow() = default;

// Shows no prompt itself. It only sends the request, and the prompt appears once the server's
// first step reaches Dialog. That needs an existing window to listen, hence the first check.
void ZoSealPasswordWindow::Open() {
    if (!HudParts::Current<ZoSealPasswordWindow>()) return;
    const auto& session = GameSession::Current().ActiveSession();
    if (session && session->Security().RequestSealPasswordChange())
        ZoInformationBox::Write("Eşya kilit şifresi: sunucu adımı bekleniyor...", NewsColor);
    else
        ZoInformationBox::Write("Eşya kilit şifresi isteği gönderilemedi.", RefusalColor);
}

void ZoSealPasswordWindow::Bind(TarrowOnlineSession& session) {
    // Comes first so that a prompt from an earlier session closes without OnFrame sending a
    // cancellation to the new one.
    Dismiss();
    Listen(session.Security().OnAccountSecurityDialog,
           [this](std::uint8_t code, std::uint8_t extra) { Dialog(code, extra); });
}

void ZoSealPasswordWindow::Dialog(std::uint8_t code, std::uint8_t extra) {
    const Step* step = std::ranges::find(Steps, code, &Step::code);
    if (step == std::end(Steps)) return;
    // The text is known only at run time, which fmt must be told. The byte is written as a number:
    // code 21 with extra 2 ends in "kalan hak: 2".
    const std::string text = fmt::format(fmt::runtime(step->text), extra);
    if (step->kind == Kind::Result) {
        // A result may arrive while a prompt is still open; nothing more is owed then.
        Dismiss();
        ZoInformationBox::Write(text, NewsColor);
    } else if (step->kind == Kind::PhoneOffer) {
        // Makes one handler for each answer. The player may reply much later, so the handler
        // checks that the window and its session still exist.
        auto answer = [self = Ref<ZoSealPasswordWindow>(this)](bool accept) {
            return [self, accept] {
                if (self && self->Session()) self->Session()->Security().AnswerPhoneOffer(accept);
            };
        };
        ZoNpcMenusConfirm::Ask(text, answer(true), answer(false));
    } else {
        Ask(code, step->kind == Kind::Phone, text);
    }
}

void ZoSealPasswordWindow::Ask(std::uint8_t code, bool phone, const std::string& title) {
    constexpr int LongestPhoneNumber = 14;
    try {
        // Created at the first step that needs it and reused afterwards.
        if (!prompt_) prompt_ = ZoClientCountPrompt::OnCanvas([this] { Confirm(); });
    } catch (const std::exception& error) {
        // Returns before owesAnswer_ is set. Otherwise OnFrame would use a prompt that does not
        // exist.
        return Log::Error("ZOMOBILE_SEALPASS_UIF: {}", error.what());
    }
    // Confirm sends this code along with the password, so that the entry is tied to the step that
    // asked for it.
    step_ = code;
    phoneStep_ = phone;
    owesAnswer_ = true;
    prompt_->AskSecret(title, phone ? LongestPhoneNumber : SecurityFamily::SealPasswordLength, !phone);
}

void ZoSealPasswordWindow::Confirm() {
    if (!Session()) return;
    SecurityFamily& security = Session()->Security();
    const std::string& text = prompt_->Input().Text();
    // Wrong entries are turned down here without being sent. The answer is still owed, as it is
    // when sending fails below.
    if (!phoneStep_ && !SecurityFamily::IsSealPassword(text))
        return ZoInformationBox::Write("Şifre 8 rakam olmalı.", RefusalColor);
    // Dismiss after sending clears the debt; otherwise the hidden prompt would look like a
    // cancellation to OnFrame.
    if (phoneStep_ ? security.SendPhoneNumber(text) : security.SendSealPassword(step_, text))
        return Dismiss();
    ZoInformationBox::Write(phoneStep_ ? "Numara gönderilemedi." : "Şifre gönderilemedi.", RefusalColor);
}

void ZoSealPasswordWindow::Dismiss() {
    // Clearing the flag is what sets this apart from the player closing the prompt.
    owesAnswer_ = false;
    if (prompt_) prompt_->Hide();
}

void ZoSealPasswordWindow::OnFrame() {
    // owesAnswer_ is set only once prompt_ exists, so testing it first also guards the pointer.
    // Past this line the prompt was hidden by something other than Dismiss.
    if (!owesAnswer_ || prompt_->Visible()) return;
    // Cleared before sending, so that the cancellation goes out once and not in every frame.
    owesAnswer_ = false;
    if (Session())
        phoneStep_ ? Session()->Security().CancelPhoneNumber() : Session()->Security().CancelSealPassword();
}

}  // namespace ZoMobile
