/*
 * Runs the mail window: an inbox, a history with ticks for deleting, and a tab for writing, with
 * side windows for reading, addresses and the alarm. Taps send requests through the session, and
 * the answers come back as events, which fill the lists and redraw them. Rows are built once and
 * look their letter up by page and position, so turning a page needs no new handlers. Bind
 * attaches a session after Unbind has cleared what belonged to the last one. Draw also puts the
 * page number and the ticks in order, so it has to follow each change of a list.
 */
#include "windows/social/mail_window.h"

#include <fmt/format.h>

#include "base/numbers.h"
#include "session/items/items.h"
#include "session/self/self.h"
#include "session/social/friends.h"
#include "ui/hud_parts.h"
#include "ui/information/information_box.h"
#include "ui/widgets/merchant_slot.h"
#include "ui/widgets/questions.h"

namespace ZoMobile {

namespace {

// MaxLetters is just shown as the total beside the inbox's count; nothing here enforces it.
constexpr int PerPage = 5, MaxLetters = 20;
constexpr const char* TooManyToDelete = "En çok 5 mektup birlikte silinebilir.";

/// The two lists call the same things by other names.
struct ListIds {
    const char *rows, *subject, *date, *sender, *item, *hit, *page, *dateWord;
};
constexpr ListIds Inbox{"group_mail0", "str_subject", "str_date", "str_sendretext",
                        "area_item",   "area_mail",   "str_page", "Tarih"};
constexpr ListIds History{"group_remove_mail0", "str_remove_subject", "str_remove_date", "str_remove_sender",
                          "area_remove_item",   "area_remove_mail",   "str_remove_page", "Alındı"};

}  // namespace

// Rounded up, and at least 1, so an empty list reads "1/1": 5 letters make one page, 6 make two.
int ZoMailWindow::List::Pages() const { return std::max((int(letters.size()) + PerPage - 1) / PerPage, 1); }

// Null past the end, which is how the callers tell an empty row. Page 1, row 2 is index 7.
const Letter* ZoMailWindow::List::At(std::size_t row) const {
    const std::size_t index = std::size_t(page * PerPage) + row;
    return index < letters.size() ? &letters[index] : nullptr;
}

WindowLayout ZoMailWindow::Layout(const char* suffix, int order, Vec2 offset) {
    return {.resource = std::string("UI/FarholtZO/Menu/ak_re_mailsystem") + suffix,
            .order = order,
            .maxScale = 1.6f,
            .offset = offset,
            .tag = "ZOMOBILE_MAIL_UIF"};
}

void ZoMailWindow::Complain(const std::string& text) { ZoInformationBox::Write(text, 0xFF3B3B); }
void ZoMailWindow::Confirm(const std::string& text) { ZoInformationBox::Write(text, 0x5AFF5A); }

// The way in for other windows; without a current mail window nothing happens.
void ZoMailWindow::Compose(const std::string& recipient, const std::string& subject) {
    if (auto* window = HudParts::Current<ZoMailWindow>()) window->Begin(recipient, subject);
}

// ---- Life

ZoMailWindow::ZoMailWindow()
    : ZoWindow(Layout("", 1, {0, 20})),
      reading_(Layout("_read", 2, {0, 20}), [this](LayoutView& view) { BuildReading(view); }),
      addresses_(Layout("_list", 2, {260, 20})),
      alarm_(Layout("_alarm", 3, {0, 120}), [this](LayoutView& view) {
          view.Click("btn_ok", [this] { alarm_.Hide(); });
          view.Translate({{"Hello", "Merhaba"}, {"A new mail has arrived.", "Yeni bir mektubun var."}});
          // The layout names a key of a keyboard; the text put in its place names the path through
          // the menu.
          for (Label* label : view.Object()->AllBelow<Label>(Among::All))
              if (label->Text().starts_with("Press L")) label->SetText("Menü → Posta ile okuyabilirsin.");
      }) {}

void ZoMailWindow::Bind(TarrowOnlineSession& session) {
    // Letters, ticks and open requests of an earlier session must not mix with those of the new
    // one.
    Unbind();
    LettersFamily& letters = session.Letters();
    Listen(letters.OnLetterUnread, [this](int count, bool arrived) { Announce(count, arrived); });
    Listen(letters.OnLetterList, [this](bool history, const std::vector<Letter>& list) {
        (history ? history_ : fresh_).letters = list;
        // The list is stored even while the window is closed; Draw then tidies the ticks and
        // leaves the view alone.
        Draw(history);
    });
    Listen(letters.OnLetterRead, [this](std::uint32_t id, const std::string& body) { ShowLetter(id, body); });
    Listen(letters.OnLetterSent, [this](std::int8_t result) { OnSent(result); });
    Listen(letters.OnLetterItemTaken, [this](std::int8_t result) { OnItemTaken(result); });
    // The ticks go at once, the rows when the requested list arrives.
    Listen(letters.OnLettersDeleted, [this](const std::vector<std::uint32_t>& ids) {
        for (std::uint32_t id : ids) checks_.erase(id);
        RequestList();
    });
    Listen(letters.OnLetterError,
           [](std::int8_t code) { Complain(code == -3 ? TooManyToDelete : "Mektup açılamadı."); });
    Listen(session.Items().Inventory().Changed, [this](bool) { DrawWriting(); });
    Listen(session.Friends().OnFriendsChanged, [this] { ListAddresses(); });
    // Letters may have come while the connection was lost.
    const auto ask = [this](SessionStage) {
        Session()->Letters().RequestLetterUnread();
        RequestList();
    };
    Listen(session.OnStageChanged, ask);
    // Called directly as well, because the stage may have been reached before the listener was
    // there.
    ask(session.Stage());
}

void ZoMailWindow::Unbind() {
    fresh_.letters.clear();
    history_.letters.clear();
    checks_.clear();
    current_.reset();
    taking_.Clear();
    sending_.Clear();
    reading_.Hide();
    // With the letters gone, this empties the rows of the open tab and sets its page back to the
    // first.
    Draw(tab_ == Tab::History);
}

void ZoMailWindow::OnFrame() {
    // The hint gives way as soon as the message is being edited or has text. Checked each frame,
    // so no handler has to keep it up to date.
    if (Visible() && hint_)
        hint_->SetEnabled(tab_ == Tab::Write && message_ && message_->Text().empty() && !message_->Editing());
}

void ZoMailWindow::Build(LayoutView& view) {
    BuildRows(view, false);
    BuildRows(view, true);
    BuildWriting(view);
    view.Text("str_remove_pagemailcount", "Hepsini seç");
    view.Translate({{"Mail", "Posta"}});
    // By id, since each tab may have its own copy of a button.
    Listen(view.OnClick, [this](const std::string& id) { Click(id); });
}

void ZoMailWindow::BuildRows(LayoutView& view, bool history) {
    const ListIds& ids = history ? History : Inbox;
    List& list = history ? history_ : fresh_;
    // The handlers below hold a reference to this list, which is a member and so stays in place
    // when its letters are replaced.
    list.rows = view.Rows(ids.rows, PerPage);
    for (std::size_t i = 0; i < list.rows.size(); ++i) {
        const LayoutPart& row = list.rows[i];
        // Asks for the body and shows nothing yet; ShowLetter opens the reading window when the
        // answer comes. The letter is looked up at the tap, so the row may have changed since it
        // was built.
        const auto read = [this, &list, i] {
            if (const Letter* letter = list.At(i); letter && Session())
                Session()->Letters().RequestLetterRead(letter->Id);
        };
        // Blanked once here; Draw does not write to these two.
        row.Text("str_count", "");
        row.Text("str_remove_count", "");
        row.Click(ids.hit, read);
        if (MerchantSlot* slot = row.Slot(ids.item)) {
            // The item's picture opens the letter too, just like the rest of the row.
            slot->Tap = read;
            slot->Owner().SetSiblingIndex(-1);
        }
        // The history alone can be ticked, so inbox rows stop here.
        SceneObject* tick = history ? row.Element("btn_check") : nullptr;
        if (!tick) continue;
        tick->SetSiblingIndex(-1);
        row.Click("btn_check", [this, i] {
            // A toggle: erase gives 0 when the letter was not ticked, and then it is inserted.
            if (const Letter* letter = history_.At(i); letter && !checks_.erase(letter->Id))
                checks_.insert(letter->Id);
            Draw(true);
        });
    }
}

// A letter being written is found again; from the history the window goes back to the inbox.
void ZoMailWindow::OnOpened() { Select(tab_ == Tab::Write ? Tab::Write : Tab::New); }

void ZoMailWindow::OnClosed() {
    // The side windows are separate layouts and would stay on the screen without this.
    reading_.Hide();
    addresses_.Hide();
    HidePicker();
}

// ---- Tabs and lists

void ZoMailWindow::Click(const std::string& id) {
    if (id == "btn_pre" || id == "btn_remove_pre") return Turn(-1);
    if (id == "btn_next" || id == "btn_remove_next") return Turn(1);
    if (id == "btn_close" || id == "btn_remove_close") return Close();
    // A button without an id leads back to the inbox, except on the writing tab, where it does
    // nothing. The reading window has its own btn_receive_item, handled in its own view.
    if (id == "btn_receive_item" || (id.empty() && tab_ != Tab::Write)) return Select(Tab::New);
    if (id == "btn_remove_item") return Select(Tab::History);
    // One button with two meanings: it opens the writing tab first, and sends once that tab is
    // open.
    if (id == "btn_mailsend") return tab_ == Tab::Write ? Send() : Select(Tab::Write);
    if (id == "btn_address_list") return ToggleAddresses();
    if (id == "btn_remove_delete") return DeleteTicked();
    if (id == "btn_remove_check_all") return TickPage();
}

void ZoMailWindow::Select(Tab tab) {
    tab_ = tab;
    View().Active("group_receive_item", tab == Tab::New);
    View().Active("group_remove_item", tab == Tab::History);
    View().Active("group_mailsend", tab == Tab::Write);
    HidePicker();
    if (tab == Tab::Write) return DrawWriting();
    addresses_.Hide();
    // The known letters are drawn first, so the tab is not blank until the requested list arrives.
    Draw(tab == Tab::History);
    RequestList();
}

void ZoMailWindow::RequestList() {
    // A closed window asks for nothing; Select asks again when it is opened.
    if (Visible() && Session()) Session()->Letters().RequestLetterList(tab_ == Tab::History);
}

void ZoMailWindow::Turn(int pages) {
    (tab_ == Tab::New ? fresh_ : history_).page += pages;
    Draw(tab_ != Tab::New);
}

void ZoMailWindow::Draw(bool history) {
    const ListIds& ids = history ? History : Inbox;
    List& list = history ? history_ : fresh_;
    // A list can shrink under an open page: from 11 letters to 5, page index 2 becomes 0.
    list.page = Clamp(list.page, 0, list.Pages() - 1);
    // Ticks of letters that have left the history would still be counted and sent for deletion.
    // This stands before the test for visibility, so it also happens while the window is closed.
    std::erase_if(checks_,
                  [&](std::uint32_t id) { return !std::ranges::count(history_.letters, id, &Letter::Id); });
    if (!Visible()) return;
    View().Text(ids.page, fmt::format("{}/{}", list.page + 1, list.Pages()));
    if (!history) View().Text("str_mailcount", fmt::format("Mektup {}/{}", list.letters.size(), MaxLetters));
    for (std::size_t i = 0; i < list.rows.size(); ++i) {
        const LayoutPart& row = list.rows[i];
        const Letter* letter = list.At(i);
        if (row.Object()) row.Object()->SetActive(letter);
        if (!letter) continue;
        // Read as six decimal digits, two each for year, month and day; the "20" before the year
        // is added in the text.
        const std::uint32_t date = letter->Date;
        row.Text(ids.subject, letter->Subject);
        row.Text(ids.date, fmt::format("{} : 20{:02}-{:02}-{:02}", ids.dateWord, date / 10000 % 100,
                                       date / 100 % 100, date % 100));
        row.Text(ids.sender, "Gönderen : " + letter->Sender);
        row.Text("str_eliminateday", fmt::format("{} gün", letter->DaysLeft));
        if (MerchantSlot* slot = row.Slot(ids.item)) slot->Set(letter->ItemId, letter->Count);
        row.Check("btn_check", checks_.contains(letter->Id));
    }
}

void ZoMailWindow::TickPage() {
    std::vector<std::uint32_t> ids;
    for (std::size_t i = 0; i < PerPage && history_.At(i); ++i) ids.push_back(history_.At(i)->Id);
    // Ticks the whole page unless it is ticked already. With 2 of 5 ticked the first press gives
    // 5, the next gives 0. Ticks on other pages stay as they are.
    const bool all = std::ranges::all_of(ids, [&](std::uint32_t id) { return checks_.contains(id); });
    for (std::uint32_t id : ids) all ? void(checks_.erase(id)) : void(checks_.insert(id));
    Draw(true);
}

void ZoMailWindow::DeleteTicked() {
    if (checks_.empty()) return Complain("Silinecek mektup seç.");
    // Tested before the question, so the player does not confirm something that cannot be sent.
    // Ticks can add up over several pages.
    if (checks_.size() > LettersFamily::MostDeleted) return Complain(TooManyToDelete);
    std::string question = fmt::format("{} mektup silinsin mi?", checks_.size());
    // Unlike the reading window, this way can delete letters with a gift, so the question tells
    // how many would be lost.
    const auto gifts = std::ranges::count_if(history_.letters, [this](const Letter& letter) {
        return checks_.contains(letter.Id) && letter.HasGift();
    });
    if (gifts) question += fmt::format("\n{} mektubun alınmamış eki de silinir.", gifts);
    AskToDelete(question, {checks_.begin(), checks_.end()});
}

void ZoMailWindow::AskToDelete(const std::string& question, std::vector<std::uint32_t> ids) {
    // The answer may come much later. The handler therefore owns its copy of the ids, so ticks
    // changed meanwhile do not matter, and it tests window and session before using them.
    ZoRebirthWindow::Ask("Posta", question, "Evet", "Hayır",
                         [self = Ref<ZoMailWindow>(this), session = Session(), ids = std::move(ids)] {
                             if (session) session->Letters().DeleteLetters(ids);
                             // Closes the reading window if it shows one of the letters being
                             // deleted.
                             if (self && self->current_ && std::ranges::count(ids, self->current_->Id))
                                 self->reading_.Hide();
                         });
}

void ZoMailWindow::Announce(int count, bool arrived) {
    // Without a new arrival this is the answer to Bind's question about unread letters, and 0 is
    // passed over in silence. A new letter refreshes an inbox that is in view; otherwise the alarm
    // comes up.
    if (!arrived) {
        if (count > 0) Complain(fmt::format("Okunmamış {} mektubun var. (Menü → Posta)", count));
    } else if (Visible() && tab_ == Tab::New) {
        RequestList();
    } else if (alarm_.Show()) {
        alarm_.View()->Text("str_username", Session()->Self().SelfInfo().Name);
    }
}

}  // namespace ZoMobile
