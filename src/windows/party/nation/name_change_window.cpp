/*
 * Leads a renaming from the typed name to the server's answer, for the own character or the clan.
 * A server dialog or a used scroll ends in OpenFor, which sets clanMode_ and shows an empty field.
 * Ask checks the name, keeps it in pendingName_ and puts the question in check_; Answer then sends
 * the kept name by the request that clanMode_ picks. The outcome comes later through the session's
 * result events, which choose a text and show it in result_.
 */
#include "windows/party/nation/name_change_window.h"

#include <fmt/format.h>

#include "base/text.h"
#include "session/self/names.h"
#include "session/self/self.h"
#include "ui/hud_parts.h"
#include "ui/information/information_box.h"

namespace ZoMobile {

namespace {

constexpr std::uint32_t NameScroll = 800032000, ClanNameScroll = 800086000, Notice = 0xFFF2AB;
constexpr int LongestName = 20;
constexpr const char* LeaderOnly = "Klan adını yalnız klan lideri değiştirebilir.";

WindowLayout FrameOf(const char* layout, int order) {
    return {.resource = std::string("UI/ZO/") + layout,
            .order = order,
            .maxScale = 1.3f,
            .touchScale = 1.8f,
            .tag = "ZOMOBILE_NAMECHANGE_UIF"};
}

// The frame has to be shown before its view is used. False tells the caller that nothing appeared,
// so that it can use another way.
bool ShowText(WindowFrame& frame, const std::string& text) {
    if (!frame.Show()) return false;
    frame.View()->Text("text_01", text);
    if (auto* label = frame.View()->Get<Label>("text_01")) label->SetAlign(Corner::Center);
    return true;
}

// Keeps a code point when its upper and lower case differ or when it is a digit from 0 to 9; ı, İ
// and ß are named so that they pass whatever the case mapping does with them. "Ab_1 ı" becomes
// "Ab1ı": the underscore and the space have no case and drop out, as do letters of scripts without
// case.
std::string LettersAndDigits(std::string_view text) {
    std::string kept;
    for (char32_t c : ToCodePoints(text)) {
        std::string one;
        AppendCodePoint(one, c);
        const bool letter = UpperInvariant(one) != LowerInvariant(one) || c == U'ı' || c == U'İ' || c == U'ß';
        if (letter || (c >= '0' && c <= '9')) kept += one;
    }
    return kept;
}

}  // namespace

ZoNameChangeWindow::ZoNameChangeWindow()
    : ZoWindow(FrameOf("re_idchange", 4)),
      check_(FrameOf("re_id_check", 5),
             [this](LayoutView& view) {
                 // Whatever is clicked here other than btn_ok counts as no.
                 Listen(view.OnClick, [this](const std::string& id) { Answer(id == "btn_ok"); });
             }),
      result_(FrameOf("re_id", 5), [this](LayoutView& view) {
          Listen(view.OnClick, [this](const std::string&) { result_.Hide(); });
      }) {}

bool ZoNameChangeWindow::IsScroll(std::uint32_t itemId) {
    return itemId == NameScroll || itemId == ClanNameScroll;
}

// True means that the item is a scroll and a window exists, even when OpenFor then declines, for
// instance because the player has no clan.
bool ZoNameChangeWindow::OpenForItem(std::uint32_t itemId) {
    auto* window = IsScroll(itemId) ? HudParts::Current<ZoNameChangeWindow>() : nullptr;
    if (window) window->OpenFor(itemId == ClanNameScroll);
    return window != nullptr;
}

void ZoNameChangeWindow::Bind(TarrowOnlineSession& session) {
    NamesFamily& names = session.Names();
    Listen(names.OnNameChangeDialog, [this] { OpenFor(false); });
    Listen(names.OnClanNameChangeDialog, [this] { OpenFor(true); });
    Listen(names.OnNameChangeResult,
           [this](std::uint8_t code, const std::string& name) { NameResult(code, name); });
    Listen(names.OnClanNameChangeResult,
           [this](std::uint8_t code, const std::string& name) { ClanResult(code, name); });
}

void ZoNameChangeWindow::Build(LayoutView& view) {
    view.Click("btn_cancel", [this] { Close(); });
    view.Click("btn_ok", [this] { Ask(); });
    view.Edit("edit_id", {.limit = LongestName, .letters = LetterSet::Latin});
    // The filter runs on each change and writes its result back into the same field; the quiet
    // setter is there so that this does not set off the listener again.
    if (auto* field = view.Get<InputField>("edit_id"))
        Listen(field->OnChanged,
               [field](const std::string& text) { field->SetTextQuietly(LettersAndDigits(text)); });
}

void ZoNameChangeWindow::OpenFor(bool clan) {
    if (!Session() || !Session()->Self().HasSelfInfo()) return;
    // Only the lack of a clan is caught here. Whether a member is the leader is left to the
    // server, whose code 4 gives the same text.
    if (clan && Session()->Self().SelfInfo().ClanId == 0) return Message(LeaderOnly);
    clanMode_ = clan;
    // A question left from before must go: answered now, it would send the old pendingName_ under
    // the new clanMode_.
    check_.Hide();
    result_.Hide();
    if (!Open()) return;
    View().Text("text_explanation",
                clan ? "Klanın yeni adını gir. (En çok 20 karakter; kullanımda olan bir ad seçilemez.)"
                     : "Değiştirmek istediğin yeni karakter adını gir. (En çok 20 karakter)");
    if (auto* field = View().Get<InputField>("edit_id")) field->SetText("");
}

void ZoNameChangeWindow::Ask() {
    auto* field = View().Get<InputField>("edit_id");
    const std::string name(field ? Trimmed(field->Text()) : "");
    // The length is taken after trimming, so spaces at the ends do not count towards the 20.
    if (name.empty() || TextLength(name) > LongestName) return Message("Geçersiz ad.");
    // Kept apart from the field, so that Answer sends the name the question showed, whatever the
    // field holds by then.
    pendingName_ = name;
    ShowText(check_,
             fmt::format("{} adı \"{}\" olarak değiştirilsin mi?", clanMode_ ? "Klan" : "Karakter", name));
}

void ZoNameChangeWindow::Answer(bool yes) {
    check_.Hide();
    if (!yes) return;
    // A missing session and a request that returns false end in the same message. Success here
    // means only that the request went out; NameResult or ClanResult brings the outcome.
    if (Session() && (clanMode_ ? Session()->Names().RequestClanNameChange(pendingName_)
                                : Session()->Names().RequestNameChange(pendingName_)))
        ZoInformationBox::Write("Lütfen bekle...", Notice);
    else
        Message("İstek gönderilemedi.");
}

void ZoNameChangeWindow::NameResult(std::uint8_t code, const std::string& name) {
    switch (code) {
        case 1:
            return Message("Çantanda Scroll of Identity yok.");
        case 2:
            return Message("Bu ad kullanılamaz; başka bir ad dene.");
        case 3:
            // Success closes the window only in character mode, so a clan name being typed is not
            // lost to a late answer. The other codes leave it open for another try.
            if (!clanMode_) Close();
            return Message("Tebrikler. Karakter adın \"" + name + "\" olarak değiştirildi.");
        case 4:
            return Message("Klandayken ad değiştiremezsin.");
        case 5:
            return Message("Kral ad değiştiremez.");
        default:
            return Message(fmt::format("Ad değiştirilemedi ({}).", code));
    }
}

void ZoNameChangeWindow::ClanResult(std::uint8_t code, const std::string& name) {
    switch (code) {
        case 1:
            return Message("Çantanda Clan Name Scroll yok.");
        case 2:
            return Message("Bu klan adı kullanılamaz; başka bir ad dene.");
        case 4:
            return Message(LeaderOnly);
        // Success is 16 for clans, while it is 3 for characters; a 3 here falls to the default
        // text with its number.
        case 16:
            if (clanMode_) Close();
            return Message("Tebrikler. Klan adı \"" + name + "\" olarak değiştirildi.");
        default:
            return Message(fmt::format("Klan adı değiştirilemedi ({}).", code));
    }
}

void ZoNameChangeWindow::Message(const std::string& text) {
    if (!ShowText(result_, text)) ZoInformationBox::Write(text, Notice);
}

}  // namespace ZoMobile
