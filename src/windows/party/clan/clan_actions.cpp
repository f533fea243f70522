/*
 * Carries out the clan page's buttons. An action checks the selection and the player's rank, then
 * either sends at once or first opens a dialog. The dialogs are built from layout groups that
 * TakeDialogs has set aside, so it has to run before them; a yes-or-no question falls back to a
 * message box if its group is missing. Requests end in Sent, which reports whether they went out,
 * while the server's own answer comes later through ShowResult. Both write to one status line that
 * Tick empties.
 */
#include "windows/party/clan/clan_actions.h"

#include <fmt/format.h>

#include "actors/network_target.h"
#include "base/clock.h"
#include "base/text.h"
#include "control/targets/target_selector.h"
#include "session/party/clan.h"
#include "session/party/clan_sub.h"
#include "session/party/party.h"
#include "session/self/self.h"
#include "ui/taskbar.h"
#include "ui/widgets/message_box.h"
#include "windows/character/pages/page_parts.h"
#include "windows/party/clan/clan_window.h"
#include "windows/social/social_window.h"

namespace ZoMobile {

namespace {

using Node = ZoUif::Node;
using NodeType = ZoUif::NodeType;

std::string ClanError(std::uint8_t code) {
    constexpr std::pair<int, const char*> texts[] = {{0, "Yetkin yok."},
                                                     {2, "Oyuncu bulunamadı veya çevrimdışı."},
                                                     {3, "Hedef ölü."},
                                                     {4, "Farklı ırk."},
                                                     {5, "Hedef bu klanda değil / zaten bir klanda."},
                                                     {6, "Klan lideri değilsin."},
                                                     {7, "Geçersiz klan."},
                                                     {8, "Klan dolu."},
                                                     {9, "Kendini seçemezsin."},
                                                     {11, "Davet reddedildi."},
                                                     {12, "Bu haritada klan işlemi yapılamaz."},
                                                     {23, "Oyuncu zaten yardımcı."},
                                                     {24, "Yardımcı kontenjanı dolu."}};
    for (const auto& [known, text] : texts)
        if (known == code) return text;
    return fmt::format("İşlem başarısız (kod {}).", code);
}

/// Empty where there is nothing to say.
std::string ResultText(std::uint8_t sub, std::uint8_t result) {
    // The order matters. Handing over and the memo have a text for each result, and a join with
    // result 0 is an invitation sent, which ClanError would report as a lack of rights.
    const bool done = result == 1;
    if (sub == ClanSub::HandedOver)
        return done ? "Klan liderliği devredildi." : fmt::format("Devir başarısız (kod {}).", result);
    if (sub == ClanSub::Memo) return done ? "Memo güncellendi." : "Memo kaydedilemedi.";
    if (sub == ClanSub::Joined && result == 0) return "Davet gönderildi.";
    if (sub == ClanSub::Left && done) return "Klandan ayrıldın.";
    if (sub == ClanSub::Disbanded && done) return "Klan dağıtıldı.";
    // Other successes stay silent, as does NoResult.
    return done || result == ClanFamily::NoResult ? "" : ClanError(result);
}

/// Leaves it a text of its own, and nothing else.
void PrepareField(Node& edit, bool lines) {
    // The text is inset by 4 at the sides and 2 above and below, so a field of 200 by 20 leaves
    // 192 by 16. A single-line field uses its first String child of some size instead. That
    // rectangle is copied before the children are replaced, and the common id lets OpenDialog find
    // the field in each group.
    ZoUif::Area area{edit.rect.x + 4, edit.rect.y + 2, edit.rect.width - 8, edit.rect.height - 4};
    const auto own = std::ranges::find_if(edit.children, [](const Node& child) {
        return child.type == NodeType::String && child.rect.width > 0 && child.rect.height > 0;
    });
    if (!lines && own != edit.children.end()) area = own->rect;
    edit.id = "dialog_input";
    edit.children = {{.type = NodeType::String, .rect = area, .fontHeight = 12}};
}

}  // namespace

// Returns true if the id belongs to an action and the button has been bound. The handler copies
// the method pointer, since the table is local to this call.
bool ClanActions::BindClanAction(std::string_view id, Button& button) {
    constexpr std::pair<std::string_view, void (ClanActions::*)()> actions[] = {
        {"btn_clan_appoint", &ClanActions::AppointSelected},
        {"btn_clan_transfer", &ClanActions::TransferSelected},
        {"btn_Clan_party", &ClanActions::PartySelected},
        {"btn_clan_whisper", &ClanActions::WhisperSelected},
        {"btn_clan_admit", &ClanActions::InviteTarget},
        {"btn_clan_remove", &ClanActions::RemoveSelected},
        {"btn_clan_memo", &ClanActions::OpenMemoDialog},
        {"btn_clan_notice", &ClanActions::OpenNoticeDialog}};
    for (const auto& action : actions)
        if (action.first == id) return button.SetClick([this, run = action.second] { (this->*run)(); }), true;
    return false;
}

// ---- Who may

const ClanMemberInfo* ClanActions::RequireSelection() {
    // Tells the player what is lacking before it returns null, so callers just leave. The pointer
    // leads to the window's member data, which is why actions that wait for an answer copy the
    // name.
    const ClanMemberInfo* member = window_.SelectedMemberInfo();
    if (!member) ShowStatus("Önce listeden bir üye seç.");
    return member;
}

// Uses the session without a check, so OpenNoticeDialog makes sure of one first.
bool ClanActions::RequireChief(const char* refusal) {
    const bool chief = window_.Session()->Clan().IsClanChief();
    if (!chief) ShowStatus(refusal);
    return chief;
}

bool ClanActions::IsSelf(const ClanMemberInfo& member) const {
    // Compares addresses, not names: a member must be the clan's own entry, as a copy would never
    // match. If there is no own entry, nobody counts as the player.
    return &member == window_.OwnClan()->OwnEntry();
}

bool ClanActions::RequireOther(const ClanMemberInfo& member) {
    if (IsSelf(member)) ShowStatus("Kendini seçemezsin.");
    return !IsSelf(member);
}

// ---- The actions

void ClanActions::AppointSelected() {
    const ClanMemberInfo* member = RequireSelection();
    if (!member || !RequireChief() || !RequireOther(*member)) return;
    // The name is copied because the request runs after the player has answered, when the member
    // list may have changed. The duty at the time of asking decides between removing and
    // appointing a deputy.
    const std::string name = member->Name;
    if (member->DutyCode == ClanDuty::ViceChief)
        Ask(
            name + " yardımcılıktan alınsın mı?",
            [name](ClanFamily& clan) { return clan.SendClanOfficer(name); },
            "Yardımcılık kaldırma isteği gönderildi.");
    else
        Ask(
            name + " klan yardımcısı yapılsın mı?",
            [name](ClanFamily& clan) { return clan.SendClanViceChief(name); },
            "Yardımcı atama isteği gönderildi.");
}

void ClanActions::TransferSelected() {
    const ClanMemberInfo* member = RequireSelection();
    if (!member || !RequireChief()) return;
    // The deputy check also rules out the chief's own entry, so RequireOther isn't needed here.
    if (member->DutyCode != ClanDuty::ViceChief || !member->IsOnline)
        return ShowStatus("Liderlik yalnız çevrimiçi bir yardımcıya devredilebilir.");
    Ask(
        "Klan liderliği " + member->Name + " adlı oyuncuya devredilsin mi?",
        [name = member->Name](ClanFamily& clan) { return clan.SendClanHandover(name); },
        "Devir isteği gönderildi.");
}

void ClanActions::PartySelected() {
    const ClanMemberInfo* member = RequireSelection();
    if (!member || !RequireOther(*member)) return;
    if (!member->IsOnline) return ShowStatus(member->Name + " çevrimdışı.");
    // An invitation can go without a question or a rank, as long as the member is someone else and
    // online.
    Sent(window_.Session()->Party().SendPartyInvite(member->Name),
         "Parti daveti gönderildi: " + member->Name);
}

void ClanActions::WhisperSelected() {
    if (const ClanMemberInfo* member = RequireSelection(); member && RequireOther(*member))
        ZoSocialWindow::Whisper(member->Name);
}

// Works on the player targeted in the world, not on the one selected in the list. NPCs, id 0 and
// the player's own id are refused, as is having no selector or target.
void ClanActions::InviteTarget() {
    const auto& session = window_.Session();
    if (!session) return;
    ClanFamily& clan = session->Clan();
    if (!clan.IsClanChief() && !clan.IsClanViceChief())
        return ShowStatus("Davet için lider veya yardımcı olmalısın.");
    const TargetSelector* selector = TargetSelector::Current();
    const NetworkTarget* target = selector ? selector->CurrentNetworkTarget() : nullptr;
    if (!target || target->IsNpc || target->Id == 0 || target->Id == session->Self().OwnUserId())
        return ShowStatus("Davet için yakındaki bir oyuncuyu hedef al.");
    Sent(clan.SendClanInvite(target->Id), "Klan daveti gönderildi: " + target->DisplayName());
}

// One button has three meanings. With another member selected it removes that member, which only
// the chief may do. With nobody or oneself selected it leaves the clan, which for the chief means
// disbanding it. A member who isn't the chief but has someone else selected gets the refusal and
// isn't asked about leaving.
void ClanActions::RemoveSelected() {
    if (!window_.OwnClan()) return;
    const ClanMemberInfo* member = window_.SelectedMemberInfo();
    if (member && !IsSelf(*member)) {
        if (RequireChief("Üye çıkarmayı yalnız klan lideri yapabilir."))
            Ask(
                member->Name + " klandan çıkarılsın mı?",
                [name = member->Name](ClanFamily& clan) { return clan.SendClanKick(name); },
                "Çıkarma isteği gönderildi.");
    } else if (window_.OwnClan()->IsClanChief()) {
        Ask("Lider klandan ayrılırsa klan dağılır. Klan dağıtılsın mı?", &ClanFamily::SendClanLeave,
            "Dağıtma isteği gönderildi.");
    } else {
        // Whoever has become the chief meanwhile would end the clan.
        Ask(
            "Klandan ayrılmak istiyor musun?",
            [](ClanFamily& clan) { return !clan.IsClanChief() && clan.SendClanLeave(); },
            "Ayrılma isteği gönderildi.");
    }
}

void ClanActions::OpenMemoDialog() {
    if (!window_.OwnClan()) return;
    const ClanMemberInfo* own = window_.OwnClan()->OwnEntry();
    // The field starts with the current memo, or empty without an own entry. An emptied memo is
    // sent too, unlike a blank notice. The request may refer to the text because Send runs it
    // before returning.
    OpenDialog({"group_memo", own ? own->Memo : "", ClanFamily::LongestMemo},
               [this](const std::string* memo) {
                   if (memo)
                       Send([&](ClanFamily& clan) { return clan.SendClanMemo(*memo); }, "Memo kaydedildi.");
               });
}

void ClanActions::OpenNoticeDialog() {
    if (!window_.Session() || !RequireChief("Duyuruyu yalnız klan lideri yazabilir.")) return;
    auto confirm = [this](const std::string* notice) {
        // Blank text is refused before anything is sent, so the notice can't be emptied this way.
        if (!notice || IsBlank(*notice)) return ShowStatus("Duyuru boş olamaz.");
        Send([&](ClanFamily& clan) { return clan.SendClanNotice(*notice); }, "Duyuru gönderildi.");
    };
    if (!OpenDialog({"group_notice", window_.Session()->Clan().ClanNotice(), ClanFamily::LongestNotice, true},
                    confirm))
        confirm(nullptr);
}

void ClanActions::Send(const Request& request, const std::string& sentText) {
    // A missing session counts as not sent, and the request isn't called then.
    Sent(window_.Session() && request(window_.Session()->Clan()), sentText);
}

void ClanActions::Sent(bool sent, const std::string& text) {
    ShowStatus(sent ? text : "Sunucuya gönderilemedi.");
}

// ---- Dialogs

void ClanActions::TakeDialogs(Node& layout) {
    // The rectangle is kept because OpenDialog frames its groups with it and ShowStatus subtracts
    // its origin. The groups are moved out of the layout, so they are no longer part of what the
    // page shows.
    source_ = layout.rect;
    for (const char* id : {"group_purge", "group_notice", "group_memo"})
        if (auto group = TakeNode(layout, id)) dialogNodes_[id] = std::move(*group);
}

void ClanActions::Ask(const std::string& question, Request request, std::string sentText) {
    // The question can outlast the window, so the reference is tested before anything of this
    // object is used. The default argument lets the same function serve the dialog, which passes a
    // text, and the message box, which passes nothing.
    auto confirm = [=, this, window = Ref<ZoClanWindow>(&window_)](const std::string* = nullptr) {
        if (window) Send(request, sentText);
    };
    if (!OpenDialog({"group_purge", question}, confirm))
        ZoUifMessageBox::Show("Klan", question, "Evet", "Hayır", confirm);
}

// Closes the open dialog even if the new group is unknown, for which it returns false. confirm
// receives the typed text, or null if the group has no field.
bool ClanActions::OpenDialog(const Dialog& dialog, std::function<void(const std::string*)> confirm) {
    CloseDialog();
    const auto group = dialogNodes_.find(dialog.group);
    if (group == dialogNodes_.end()) return false;
    // The children are copied, so the stored group stays whole and can be opened again. The
    // changes below come before the view is built from this copy.
    Node layout{.rect = source_, .children = group->second.children};
    TakeNode(layout, "text_warning");
    ForEachNode(layout, [&](Node& node) {
        if (node.type == NodeType::Edit) PrepareField(node, dialog.lines);
        if (node.type != NodeType::Button) return;
        // A button keeps its images alone, and those lose whatever they contain.
        std::erase_if(node.children, [](const Node& child) { return child.type != NodeType::Image; });
        for (Node& picture : node.children) picture.children.clear();
    });
    dialog_ = std::make_unique<LayoutView>(layout, *page_, ZoClanWindow::Style(9));
    dialog_->Object()->SetName("ClanActionDialog");
    dialog_->Object()->Add<Image>().SetStyle({.color = {0, 0, 0, 0.45f}, .touch = true});
    dialog_->Text("str_purge", dialog.text);

    auto count = [this](const std::string& text) {
        dialog_->Text("text_byte", std::to_string(TextLength(text)));
    };
    // Counts the starting text by hand, because the field's handler is subscribed only after
    // SetText.
    count(dialog.text);
    const Ref<InputField> field = dialog_->Get<InputField>("dialog_input");
    if (field) {
        dialog_->Edit("dialog_input", {.limit = dialog.limit, .lines = dialog.lines});
        field->Owner().Get<Image>()->SetColor({0, 0, 0, 0.35f});
        field->SetText(dialog.text);
        field->OnChanged.Subscribe(count);
        field->StartEditing();
    }
    dialog_->OnClick.Subscribe([this, field, confirm](const std::string& id) {
        // The text is read before CloseDialog, which gives up the view that holds the field. A
        // click closes the dialog whatever its id, but only one ending in "_ok" confirms.
        const std::optional<std::string> typed = field ? std::optional(field->Text()) : std::nullopt;
        CloseDialog();
        if (id.ends_with("_ok")) confirm(typed ? &*typed : nullptr);
    });
    return true;
}

void ClanActions::CloseDialog() { dialog_ = nullptr; }

// ---- The status line

void ClanActions::ShowResult(std::uint8_t sub, std::uint8_t result) {
    if (const std::string text = ResultText(sub, result); !text.empty()) ShowStatus(text);
}

void ClanActions::ShowStatus(const std::string& text) {
    constexpr float Stay = 5;
    // With the page closed the text goes to the taskbar. Otherwise one label is made at the first
    // need and used again.
    if (!window_.PageOpen()) return ZoTaskbar::Notify(text);
    if (!status_)
        status_ = &AddLabel(*page_, "clan_action_status",
                            Place::TopLeft(float(24 - source_.x), float(486 - source_.y), 510, 20), "",
                            {.size = 12, .color = {1, 0.85f, 0.45f, 1}});
    status_->SetText(text);
    status_->Owner().SetSiblingIndex(-1);
    // Each new text starts the 5 seconds afresh, so one shown at 100 is emptied after 105.
    statusUntil_ = Clock::UnscaledTime() + Stay;
}

void ClanActions::Tick() {
    // Empties the text but keeps the label for the next message.
    if (status_ && Clock::UnscaledTime() > statusUntil_) status_->SetText("");
}

}  // namespace ZoMobile
