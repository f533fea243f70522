/*
 * Fills the writing tab of the letter box and carries a letter from the form to the server's
 * answer. The attached item is held as a bag position together with the id seen there, and
 * DrawWriting drops the pair once the bag no longer agrees. Send checks the form and asks for
 * confirmation; the letter leaves from the callback of that question, which also puts its text
 * into sending_. OnSent takes that text out again to decide whether the form may be emptied.
 */
#include <fmt/format.h>

#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/items/equipment_names.h"
#include "session/entry/heartbeat.h"
#include "session/items/items.h"
#include "session/items/storage_items.h"
#include "session/self/self.h"
#include "session/social/friends.h"
#include "ui/widgets/merchant_slot.h"
#include "ui/widgets/questions.h"
#include "windows/social/mail_window.h"

namespace ZoMobile {

constexpr const char *Recipient = "edit_receivername", *Subject = "edit_subject", *Message = "edit_text";
constexpr const char *NotToOneself = "Kendine mektup gönderemezsin.", *NotThisItem = "Bu item gönderilemez.",
                     *TooPoor = "Posta ücreti için yeterli Gildra yok.", *NotSent = "Mektup gönderilemedi.";

void ZoMailWindow::BuildWriting(LayoutView& view) {
    writing_ = view.Part("group_mailsend");
    writing_.Edit(Recipient, {.limit = 20});
    writing_.Edit(Subject, {.limit = LongestSubject});
    writing_.Edit(Message, {.limit = 128, .lines = true});
    message_ = writing_.Get<InputField>(Message);
    hint_ = writing_.Get<Label>("str_warning");
    writing_.Text("str_warning", "Mesajını buraya yaz");
    writing_.Text("str_count", "");
    writing_.Text("str_mailmoney", "Posta ücreti : " + Grouped(ItemFee) + " Gildra");
    writing_.Translate({{"To :", "Alıcı :"}, {"Title :", "Konu :"}});
    // The fee already stands in str_mailmoney, so labels that begin with "Mail Fee" would show it
    // a second time.
    if (SceneObject* group = writing_.Object())
        for (Label* label : group->AllBelow<Label>(Among::All))
            if (label->Text().starts_with("Mail Fee")) label->SetEnabled(false);
    if (MerchantSlot* slot = writing_.Slot("area_item")) {
        slot->Tap = [this] { TogglePicker(); };
        slot->LongPress = [this] { Attach(-1); };
    }
}

// A missing field reads as empty and blanks are trimmed, so Send complains of either as of a field
// left unfilled.
std::string ZoMailWindow::Typed(const char* field) {
    const auto* input = writing_.Get<InputField>(field);
    return input ? std::string(Trimmed(input->Text())) : "";
}

void ZoMailWindow::Type(const char* field, std::string_view text) {
    if (auto* input = writing_.Get<InputField>(field)) input->SetText(text);
}

void ZoMailWindow::Begin(const std::string& recipient, const std::string& subject) {
    // Set before Open, so that whatever runs while the window opens already finds the writing tab.
    // It stays set when Open fails.
    tab_ = Tab::Write;
    if (!Open()) return;
    Type(Recipient, recipient);
    Type(Subject, subject);
    Type(Message, "");
    // Takes off an item left from an earlier letter.
    Attach(-1);
    Select(Tab::Write);
}

// ---- The item

ZoItemSlot ZoMailWindow::BagItem(int position) const {
    // An empty slot stands in for a missing session or a negative position, so callers can pass
    // attachPos_ without checking it.
    return Session() && position >= 0 ? Session()->Items().Inventory().BagSlot(position) : ZoItemSlot{};
}

void ZoMailWindow::DrawWriting() {
    if (!Visible() || tab_ != Tab::Write) return;
    // Compares the id alone: a changed count is simply redrawn, while a slot that now holds
    // another item loses the attachment. The item is not followed when it moves to another slot.
    if (BagItem(attachPos_).Id != attachItem_) {
        attachPos_ = -1;
        attachItem_ = 0;
    }
    if (MerchantSlot* slot = writing_.Slot("area_item")) slot->Set(attachItem_, BagItem(attachPos_).Count);
    if (picker_ && picker_->Active())
        for (std::size_t i = 0; i < pickerSlots_.size(); ++i) pickerSlots_[i]->Show(BagItem(int(i)));
}

void ZoMailWindow::TogglePicker() {
    if (picker_ && picker_->Active()) return HidePicker();
    // Built on the first opening and then only shown and hidden. If picker_ is null again, the
    // slots of the former one are dropped before new ones are added.
    if (!picker_) {
        picker_ = &AddImage(View().Root(), "BagPicker", Place::TopLeft(18, 150, 350, 232),
                            {.color = {0.05f, 0.04f, 0.03f, 0.96f}, .touch = true})
                       .Owner();
        picker_->Add<Outline>().Set({0.784f, 0.627f, 0.314f, 1}, {1, -1});
        pickerSlots_.clear();
        for (int i = 0; i < ZoInventory::HaveMax; ++i) {
            // Seven to a row, 48 apart and 44 wide. Slot 9 is column 2, row 1, and so lies at
            // (104, 56).
            const Place place = Place::TopLeft(Vec2(i % 7, i / 7) * 48.0f + 8.0f, Vec2(44));
            MerchantSlot& slot = MerchantSlot::Attach(
                AddImage(*picker_, fmt::format("Slot{}", i), place, {.color = {1, 1, 1, 0.08f}}).Owner());
            slot.Tap = [this, i] { Attach(i); };
            pickerSlots_.emplace_back(&slot);
        }
        AddLabel(*picker_, "Hint", Place::TopLeft(8, 202, 334, 24),
                 "Gönderilecek itemi seç (yuvaya uzun bas: kaldır)",
                 {.size = 12, .color = {0.902f, 0.824f, 0.627f, 1}, .align = Corner::Left});
    }
    // Must come before DrawWriting, which fills the slots only while the picker is active.
    picker_->SetActive(true);
    picker_->SetSiblingIndex(-1);
    DrawWriting();
}

void ZoMailWindow::HidePicker() {
    if (picker_) picker_->SetActive(false);
}

void ZoMailWindow::Attach(int position) {
    const ZoItemSlot item = BagItem(position);
    // Ids from GoldItemId upwards and items with an expiration are refused. A refusal also clears
    // what was attached before, and an id of 0 clears it without a complaint.
    const bool refused = item.Id >= GoldItemId || item.Expiration != 0;
    if (refused) Complain(NotThisItem);
    attachItem_ = refused ? 0 : item.Id;
    attachPos_ = attachItem_ ? position : -1;
    HidePicker();
    DrawWriting();
}

// ---- The recipient

void ZoMailWindow::ToggleAddresses() {
    if (addresses_.Visible()) return addresses_.Hide();
    if (!Session() || !addresses_.Show()) return;
    // The list is drawn at once from the friends already held, not after an answer.
    Session()->Friends().RequestFriendList();
    ListAddresses();
}

void ZoMailWindow::ListAddresses() {
    constexpr std::size_t MostRows = 10;
    if (!addresses_.Visible()) return;
    SceneObject* list = addresses_.View()->Element("list_address");
    if (!list) return;
    // Walks a copy of the children, because destroying rows may change the list itself. Children
    // with other names stay.
    for (SceneObject* row : std::vector(list->Children().begin(), list->Children().end()))
        if (row->Name().starts_with("Addr")) row->Destroy();

    const std::vector<FriendInfo>& friends = Session()->Friends().Friends();
    auto place = [](std::size_t row) { return Place::TopLeft(4, 4 + 20 * float(row), 148, 19); };
    if (friends.empty())
        AddLabel(*list, "Addr0", place(0), "(arkadaş yok)",
                 {.size = 13, .color = {0.5f, 0.5f, 0.5f, 1}, .align = Corner::Left});
    // The tenth row starts at 184; friends after it are not listed and have to be typed. Each
    // button keeps its own copy of the name, as the friend list may change before the tap.
    for (std::size_t i = 0; i < std::min(friends.size(), MostRows); ++i)
        AddButton(
            *list, fmt::format("Addr{}", i), place(i), {.color = Color(0)}, friends[i].Name,
            {.size = 13, .color = Rgb(friends[i].Online() ? 0x00FF00 : 0xC8C8C8), .align = Corner::Left},
            [this, name = friends[i].Name] {
                Type(Recipient, name);
                addresses_.Hide();
            });
}

// ---- Sending

void ZoMailWindow::Send() {
    if (!Session()) return;
    const std::string recipient = Typed(Recipient), subject = Typed(Subject), message = Typed(Message);
    // The checks stop at the first failure, so the player is told of one thing at a time and the
    // form stays as it was.
    if (recipient.empty()) return Complain("Alıcı yok.");
    if (SameIgnoringCase(recipient, Session()->Self().SelfInfo().Name)) return Complain(NotToOneself);
    if (subject.empty()) return Complain("Konu yaz.");
    if (message.empty()) return Complain("Mesajını yaz.");
    if (attachPos_ < 0) return Complain("Bu sunucuda mektupla birlikte bir item göndermek zorunlu.");
    if (Session()->Items().Inventory().Gold() < ItemFee) return Complain(TooPoor);

    const ZoItemSlot item = BagItem(attachPos_);
    const std::string question =
        fmt::format("{} adlı oyuncuya\n{}{} ve {} Gildra ücretle\nmektup gönderilsin mi?", recipient,
                    EquipmentNameCatalog::NameOf(item.Id),
                    item.Count >= 2 ? fmt::format(" x{}", item.Count) : "", Grouped(ItemFee));
    // The texts are captured by value: what is sent is what the question was about, even if the
    // form is edited meanwhile.
    ZoRebirthWindow::Ask(
        "Posta", question, "Gönder", "Vazgeç", [=, session = Session(), position = attachPos_] {
            // The bag may have changed under the question, and a letter takes the whole
            // stack.
            if (!session) return;
            if (session->Items().Inventory().BagSlot(position) != item) return Complain(NotSent);
            // Only a letter that SendLetter accepted is noted, since OnSent takes one text out for
            // each answer.
            if (session->Letters().SendLetter(recipient, subject, message, position, item.Id))
                sending_.Add(message);
        });
}

void ZoMailWindow::OnSent(int result) {
    // Taken before the result is looked at, so that a refusal uses up its entry too and the next
    // answer meets its own text.
    const auto sent = sending_.Take(Session()->Heartbeat().AnsweredBefore());
    switch (result) {
        case 1:
            Confirm("Mektup gönderildi. (" + Grouped(ItemFee) + " Gildra)");
            // The player may write the next letter by now.
            if (Typed(Message) != sent) return;
            // The recipient is kept for a further letter. The refusals below leave the whole form,
            // so the player can correct it and send again.
            Type(Subject, "");
            Type(Message, "");
            return Attach(-1);
        case -2:
            return Complain("Alıcının posta kutusu dolu.");
        case -3:
            return Complain(TooPoor);
        case -6:
            return Complain(NotToOneself);
        case -32:
            return Complain(NotThisItem);
        default:
            Complain(NotSent);
    }
}

}  // namespace ZoMobile
