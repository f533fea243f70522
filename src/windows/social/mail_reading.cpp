/*
 * Shows one letter in the reading window and handles what its buttons ask for. ShowLetter runs
 * when the body has come, finds the letter's row and keeps a copy in current_, which the buttons
 * then use. Taking the attachment is a request that is noted in taking_; OnItemTaken matches the
 * answer to it and empties the letter in the lists.
 */
#include "base/numbers.h"
#include "base/text.h"
#include "session/entry/heartbeat.h"
#include "ui/widgets/long_text.h"
#include "ui/widgets/merchant_slot.h"
#include "windows/social/mail_window.h"

namespace ZoMobile {

void ZoMailWindow::BuildReading(LayoutView& view) {
    view.Translate({{"Sent by :", "Gönderen :"}, {"Attached item :", "Ek item :"}});
    if (auto* text = view.Get<Label>("str_mailtext")) text->SetAlign(Corner::TopLeft);
    view.Click("btn_close", [this] { reading_.Hide(); });
    view.Click("btn_receive_item", [this] {
        // While a request for this letter is still due, further taps do nothing. It is noted after
        // RequestLetterItem has accepted it, so a refused one does not block the next tap.
        const auto asked = [this](std::uint32_t id) { return id == current_->Id; };
        if (!Session() || taking_.StillDue(Session()->Heartbeat().AnsweredBefore(), asked)) return;
        if (Session()->Letters().RequestLetterItem(current_->Id)) taking_.Add(current_->Id);
    });
    view.Click("btn_remove", [this] { AskToDelete("Bu mektup silinsin mi?", {current_->Id}); });
    view.Click("btn_remail", [this] {
        reading_.Hide();
        // "Re: " counts towards the limit too, so a long subject loses its end.
        Begin(current_->Sender, std::string(FirstUnits("Re: " + current_->Subject, LongestSubject)));
    });
}

void ZoMailWindow::ShowLetter(std::uint32_t id, const std::string& body) {
    const Letter* found = nullptr;
    // The inbox is searched first, and the first match stays.
    for (const List* list : {&fresh_, &history_})
        if (const auto row = std::ranges::find(list->letters, id, &Letter::Id);
            !found && row != list->letters.end())
            found = &*row;
    // A refreshed list may no longer hold the letter that is open; its copy then serves.
    if (!found && current_ && current_->Id == id) found = &*current_;
    if (!found || !reading_.Show()) return;
    // Only now, so that its buttons always mean the letter that is seen.
    const Letter letter = *found;
    // Kept as a copy, since the next list that arrives replaces the rows.
    current_ = letter;

    LayoutView& view = *reading_.View();
    view.Text("str_mailsubject", letter.Subject);
    view.Text("str_sendername", letter.Sender);
    ShowLongText(view.Get<Label>("str_mailtext"), body);
    view.Text("str_mailmoney", letter.Coins ? Grouped(letter.Coins) : "-");
    view.Text("str_itemcount", letter.Count >= 2 ? std::to_string(letter.Count) : "");
    if (MerchantSlot* slot = view.Slot("area_mailitem")) slot->Set(letter.ItemId, letter.Count);
    // One of the two buttons is shown: a letter with a gift has to be emptied before it can be
    // deleted from here.
    view.Active("btn_receive_item", letter.HasGift());
    view.Active("btn_remove", !letter.HasGift());
    RequestList();
}

void ZoMailWindow::OnItemTaken(int result) {
    enum { Taken = 1, BagFull = -2, TooHeavy = -5 };
    // The player may read another letter by now.
    const auto id = taking_.Take(Session()->Heartbeat().AnsweredBefore());
    if (result != Taken)
        return Complain(result == BagFull    ? "Çantanda boş yer yok."
                        : result == TooHeavy ? "Ağırlık sınırı aşıldığı için item alınamadı."
                                             : "Item alınamadı.");
    Confirm("Mektuptaki ek çantana alındı.");
    // Emptied here at once, so that the gift is not offered again while the new list is on its
    // way.
    for (List* list : {&fresh_, &history_})
        for (Letter& letter : list->letters)
            if (letter.Id == id) letter.ItemId = letter.Coins = letter.Count = 0;
    // Closes the reading window if it is still about this letter; another one stays open.
    if (current_ && current_->Id == id) {
        current_->ItemId = current_->Coins = current_->Count = 0;
        reading_.Hide();
    }
    RequestList();
}

}  // namespace ZoMobile
