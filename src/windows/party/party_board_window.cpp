/*
 * Shows the party board page by page and lets the player filter it, answer an entry, or post,
 * change and delete their own. The three drop lists write into one filter, which Query sends; the
 * answer comes back through Listed, which replaces the held rows and redraws them. The row buttons
 * keep only an index into those rows, and joining, whispering and automatic entry all work from
 * them. The two dialogs share BuildDialog and Send, which tell them apart by the frame's address.
 */
#include "windows/party/party_board_window.h"

#include <fmt/format.h>

#include "base/numbers.h"
#include "base/text.h"
#include "session/entry/heartbeat.h"
#include "session/party/party.h"
#include "session/self/self.h"
#include "ui/information/information_box.h"
#include "ui/marks.h"
#include "windows/party/class_icons.h"
#include "windows/social/social_window.h"

namespace ZoMobile {

namespace {

// Rows also numbers the entries across pages. LevelReach and FullParty serve both the texts in
// Render and the test in AutoEnter, so what a row promises and what automatic entry accepts change
// together.
constexpr int Rows = 12, LevelBands = 10, LongestMessage = 15, LevelReach = 8, FullParty = 8;
constexpr const char* Types[] = {"Hepsi", "Kişi", "Parti"};
// The index is the drop-list entry, the value is the zone code sent in the filter and received in
// rows. The order must therefore match the layout's str_List_ entries: code 21 is entry 3.
constexpr std::uint8_t Locs[] = {0, 1, 2, 21, 11, 12, 71, 72, 61, 62, 63, 64, 30, 73, 35};
constexpr std::string_view ByType = "group_state", ByZone = "group_location", ByLevel = "group_level";

/// In the order of their bits.
constexpr struct {
    const char *name, *shortName, *button;
} families[] = {{"Savaşçı", "Sav", "btn_warrior"},
                {"Rogue", "Rog", "btn_rogue"},
                {"Büyücü", "Büy", "btn_mage"},
                {"Rahip", "Rah", "btn_priest"}};
constexpr int Families = std::size(families);

void Error(std::string_view text) { ZoInformationBox::Write(text, 0xFF3B3B); }
void Notice(std::string_view text) { ZoInformationBox::Write(text, 0xFFF2AB); }

// Gives 0 for a class outside the four families, which makes it match no mask and lets ClassName
// use it as its guard before indexing.
int ClassBit(std::uint16_t classId) {
    const int family = ClassFamily(classId);
    return family >= 0 && family < Families ? 1 << family : 0;
}

std::string ClassName(std::uint16_t classId) {
    return ClassBit(classId) ? families[ClassFamily(classId)].name : "Ysgar";
}

// Mask 5 has bits 0 and 2 set and gives "Sav Büy"; all four bits give "Hepsi".
std::string Wanted(int mask) {
    std::vector<std::string> names;
    for (int i = 0; i < Families; ++i)
        if (mask >> i & 1) names.push_back(families[i].shortName);
    return names.size() == Families ? "Hepsi" : Join(names, " ");
}

std::string PageStrip(int page, int pages) {
    constexpr int Shown = 9;
    // Keeps the current page in the middle where it can, and the strip full near the end. Pages
    // count from zero here: page 10 of 20 starts at 6 and shows 7 to 15 with [11], page 18 starts
    // at 11 and shows 12 to 20. With fewer than nine pages the outer max brings the negative start
    // back to 0.
    const int first = std::max(0, std::min(pages - Shown, page - Shown / 2));
    std::vector<std::string> numbers;
    for (int p = first; p < std::min(pages, first + Shown); ++p)
        numbers.push_back(p == page ? fmt::format("[{}]", p + 1) : std::to_string(p + 1));
    return Join(numbers, " ");
}

void Localize(const LayoutView& view) {
    view.Translate({{"Party Board", "Parti Panosu"},
                    {"Member", "Üye"},
                    {"Status", "Durum"},
                    {"Message", "Mesaj"},
                    {"Character Name", "Karakter"},
                    {"Class", "Sınıf"},
                    {"Location", "Bölge"},
                    {"Level", "Seviye"},
                    {"Number", "No"},
                    {"All", "Hepsi"},
                    {"81 and above", "81 ve üstü"},
                    {"Register Party", "Parti kaydı"},
                    {"Members needed", "Aranan sınıflar"},
                    {"Enter message", "Mesaj yaz"},
                    {"(Must be between 1 and 15 letters long.)", "(1 ile 15 harf arası)"}});
}

WindowLayout LayoutOf(const std::string& ending, int order) {
    return {.resource = "UI/FarholtZO/Menu/ak_re_partyboard" + ending,
            .order = order,
            .maxScale = 1.4f,
            .offset = {0, order > 1 ? 40 : 0},
            .tag = "ZOMOBILE_PARTYBBS_UIF"};
}

std::string Entry(int number) { return "str_List_" + std::to_string(number); }

}  // namespace

// Each callback hands over its own frame, by which BuildDialog later knows whether the class
// buttons belong to it.
ZoPartyBoardWindow::ZoPartyBoardWindow()
    : ZoWindow(LayoutOf("", 1)),
      leader_(LayoutOf("_message", 2), [this](LayoutView& view) { BuildDialog(view, leader_); }),
      solo_(LayoutOf("_message_2", 2), [this](LayoutView& view) { BuildDialog(view, solo_); }) {}

void ZoPartyBoardWindow::Bind(TarrowOnlineSession& session) {
    // A page still noted from before would keep Listed from taking over the page number of the
    // next answer.
    asked_.Clear();
    Listen(session.PartyBoard().OnPartyBoardList,
           [this](std::uint16_t page, int pages, const auto& rows) { Listed(page, pages, rows); });
    Listen(session.PartyBoard().OnPartyBoardResult, [](std::uint8_t operation, bool ok) {
        const bool deleted =
            operation == PartyBoardFamily::BbsDelete || operation == PartyBoardFamily::BbsPartyDelete;
        if (ok) Notice(deleted ? "Parti panosundaki kaydın silindi." : "Parti panosuna kaydedildin.");
    });
}

// ---- The board

void ZoPartyBoardWindow::Build(LayoutView& view) {
    Localize(view);
    // Runs before the drop lists are wired, so the type entries carry the same words that Labels
    // writes on the closed button.
    for (int i = 0; const char* type : Types) view.Part(ByType).Text(Entry(i++), type);
    auto drop = [&](std::string_view button, std::string_view group, int count,
                    std::function<void(int)> pick) {
        view.Active(group, false);
        view.Click(button, [this, group] { Drop(group); });
        for (int i = 0; i < count; ++i)
            view.Part(group).Click(Entry(i), [=, this] {
                // The filter has to change before Labels reads it and Query sends it. The search
                // starts again at page 0, because the old page number belongs to the old filter's
                // result. The handler holds its own copy of pick, since the one passed to drop
                // ends with that call.
                pick(i);
                Drop({});
                Labels();
                Query(0);
            });
    };
    drop("btn_state", ByType, std::size(Types), [this](int i) { filter_.Type = std::uint8_t(i); });
    // Two values are kept: the entry's index for the label and its zone code for the filter.
    drop("btn_location", ByZone, std::size(Locs), [this](int i) { filter_.Zone = Locs[location_ = i]; });
    drop("btn_level", ByLevel, LevelBands, [this](int i) { filter_.Level = std::uint8_t(i); });
    for (int row = 0; row < Rows; ++row)
        view.Click(fmt::format("btn_{:02}", row), [this, row] {
            // A tap on a blank row below the last entry clears the selection, so selected_ never
            // points past rows_.
            selected_ = row < std::ssize(rows_) ? row : -1;
            Render();
        });
    view.Click("btn_search", [this] { Query(0); });
    view.Click("btn_refresh", [this] { Query(filter_.Page); });
    view.Click("btn_page_up", [this] { Query(filter_.Page + 1); });
    view.Click("btn_page_down", [this] { Query(filter_.Page - 1); });
    view.Click("btn_party", [this] { Request(Selected()); });
    view.Click("btn_whisper", [this] {
        Selected() ? ZoSocialWindow::Whisper(Selected()->Name) : Error("Önce listeden bir satır seç.");
    });
    view.Click("btn_autosearch", [this] { AutoEnter(); });
    view.Click("btn_add", [this] { Register(false); });
    view.Click("btn_adjust", [this] { Register(true); });
    view.Click("btn_delete", [this] {
        // DeletePartyBoard is reached only if an own row was found, and a row can only be found
        // through a live session, so Session() needs no test here.
        if (!Mine()) return Error("Panoda kaydın yok.");
        Session()->PartyBoard().DeletePartyBoard(InParty(), filter_);
    });
}

void ZoPartyBoardWindow::OnOpened() {
    // Paints what is already held, so the window isn't blank while the answer to the query is on
    // its way.
    Labels();
    Render();
    Query(filter_.Page);
}

void ZoPartyBoardWindow::OnClosed() {
    // The dialogs are frames of their own and would otherwise stay on screen without the board.
    leader_.Hide();
    solo_.Hide();
}

void ZoPartyBoardWindow::Drop(std::string_view group) {
    // The same button a second time closes its list; an empty group closes whichever is open. At
    // most one list is visible.
    openDrop_ = group == openDrop_ ? std::string_view() : group;
    for (std::string_view each : {ByType, ByZone, ByLevel}) View().Active(each, each == openDrop_);
}

std::string ZoPartyBoardWindow::DropLabel(std::string_view group, int entry) {
    const auto* label = View().Part(group).Get<Label>(Entry(entry));
    return label ? label->Text() : "Hepsi";
}

void ZoPartyBoardWindow::Labels() {
    View().Text("text_state", Types[filter_.Type]);
    View().Text("text_location", DropLabel(ByZone, location_));
    View().Text("text_level", DropLabel(ByLevel, filter_.Level));
}

void ZoPartyBoardWindow::Query(int page) {
    // The page moves at once, before the answer, so quick taps add up. With five pages, one more
    // tap on the last asks for 4 again instead of 5. A page is noted as asked only if the request
    // went out.
    filter_.Page = static_cast<std::uint16_t>(Clamp(page, 0, pages_ - 1));
    if (Session() && Session()->PartyBoard().RequestPartyBoard(filter_)) asked_.Add(filter_.Page);
}

void ZoPartyBoardWindow::Listed(std::uint16_t page, int pages, const std::vector<PartyBoardRow>& rows) {
    // Follows the selected entry by name, as it may have moved to another row. This must come
    // before rows_ is replaced, since Selected() points into the old rows.
    const auto kept =
        Selected() ? std::ranges::find(rows, Selected()->Name, &PartyBoardRow::Name) : rows.end();
    selected_ = kept == rows.end() ? -1 : static_cast<int>(kept - rows.begin());
    rows_ = rows;
    shownPage_ = page;
    // Who turns pages faster than they come goes on from the last one asked for.
    asked_.Take(Session()->Heartbeat().AnsweredBefore());
    // If page 3 arrives while 4 is still awaited, filter_.Page stays 4 and the next tap asks for
    // 5, although the screen shows 3.
    if (!asked_.Newest()) filter_.Page = page;
    pages_ = pages;
    if (Visible()) Render();
}

std::string ZoPartyBoardWindow::ZoneName(std::uint8_t zone) {
    const auto found = std::ranges::find(Locs, zone);
    // Zone 0 and codes outside the table appear as bare numbers; the others borrow the wording of
    // the drop list.
    return zone == 0 || found == std::end(Locs) ? std::to_string(zone) : DropLabel(ByZone, int(found - Locs));
}

void ZoPartyBoardWindow::Render() {
    for (int r = 0; r < Rows; ++r) {
        // Rows past the end keep these empty cells, which wipe the texts of a longer page before.
        std::array<std::string, 8> cells;
        if (r < std::ssize(rows_)) {
            const PartyBoardRow& row = rows_[r];
            const int level = row.Level;
            // The number runs on across pages: the first row of page 2, counted from zero, is 25.
            // Class is a mask of wanted families in a party's row but a class id in a player's. A
            // party of level 60 shows 52~68, one of level 5 shows 1~13.
            cells = {std::to_string(r + shownPage_ * Rows + 1),
                     row.Party ? "Parti" : "Kişi",
                     row.Message,
                     row.Name,
                     row.Party ? Wanted(row.Class) : ClassName(row.Class),
                     ZoneName(row.Zone),
                     row.Party ? fmt::format("{}~{}", std::max(1, level - LevelReach), level + LevelReach)
                               : std::to_string(level),
                     row.Party ? fmt::format("{}/{}", row.Members, FullParty) : "-"};
        }
        // The layout numbers its texts down the columns: row 3 of column 2 is 3 + 12 * 2, text_27.
        for (int c = 0; std::string & cell : cells)
            View().Text(fmt::format("text_{:02}", r + Rows * c++), std::move(cell));
        const std::string button = fmt::format("btn_{:02}", r);
        View().Check(button, r == selected_);
        if (auto* image = View().Get<Image>(button))
            image->SetColor(r == selected_ ? Color(1, 0.85f, 0.4f, 1) : Color(1));
    }
    View().Text("string_page", PageStrip(shownPage_, pages_));
}

// ---- Joining

const PartyBoardRow* ZoPartyBoardWindow::Selected() const {
    // The pointer goes into rows_ and is good only until the next Listed.
    return selected_ < 0 ? nullptr : &rows_[selected_];
}
bool ZoPartyBoardWindow::InParty() const { return Session() && Session()->Party().InParty(); }

bool ZoPartyBoardWindow::IsOwn(const PartyBoardRow& row) const {
    return Session() && !row.Name.empty() && SameIgnoringCase(row.Name, Session()->Self().SelfInfo().Name);
}

const PartyBoardRow* ZoPartyBoardWindow::Mine() const {
    // Looks through the rows of the page last received.
    for (const PartyBoardRow& row : rows_)
        if (IsOwn(row)) return &row;
    return nullptr;
}

void ZoPartyBoardWindow::Request(const PartyBoardRow* row) {
    if (!row) return Error("Önce listeden bir satır seç.");
    if (IsOwn(*row)) return Error("Başka bir satır seç.");
    // A player's entry gets an invitation straight away, even from someone already in a party. A
    // party's entry only opens a whisper to its leader, who has to do the inviting.
    if (!row->Party) {
        const bool sent = Session() && Session()->Party().SendPartyInvite(row->Name);
        return Notice(sent ? "Parti daveti gönderildi: " + WithoutMarks(row->Name)
                           : "Parti daveti gönderilemedi.");
    }
    if (InParty()) return Error("Zaten bir partidesin.");
    ZoSocialWindow::Whisper(row->Name);
    Notice("Parti lideri " + WithoutMarks(row->Name) + " ile fısıltı açıldı; katılmak istediğini yaz.");
}

void ZoPartyBoardWindow::AutoEnter() {
    if (InParty()) return Error("Zaten bir partidesin.");
    if (Session()) {
        const SelfPlayerInfo& self = Session()->Self().SelfInfo();
        // Takes the first row that fits. A Rogue has bit 2, so mask 6 fits and mask 5 doesn't; at
        // level 60 an entry of level 52 still fits and 51 doesn't. A class with bit 0 finds
        // nothing.
        for (const PartyBoardRow& row : rows_)
            if (row.Party && (row.Class & ClassBit(self.ClassId)) &&
                std::abs(row.Level - self.Level) <= LevelReach && row.Members < FullParty)
                return Request(&row);
    }
    Error("Panoda uygun parti yok.");
}

// ---- The own entry

void ZoPartyBoardWindow::BuildDialog(LayoutView& view, WindowFrame& dialog) {
    Localize(view);
    view.Edit("edit_message", {.limit = LongestMessage});
    view.Click("btn_cencel", [&dialog] { dialog.Hide(); });
    view.Click("btn_ok", [this, &dialog] { Send(dialog); });
    // Only the leader's dialog goes on to the class buttons.
    if (&dialog == &solo_) return;
    view.Active("btn_ysgar", false);
    view.Active("btn_ondrel", false);
    for (int i = 0; i < Families; ++i)
        view.Click(families[i].button, [this, i] {
            wantedMask_ ^= 1 << i;
            SyncMask();
        });
}

void ZoPartyBoardWindow::Register(bool change) {
    const PartyBoardRow* mine = change ? Mine() : nullptr;
    if (change && !mine) return Error("Panoda kaydın yok.");
    changing_ = change;
    WindowFrame& dialog = InParty() ? leader_ : solo_;
    // The mask and the field are filled after the dialog is up, so a dialog that can't be shown
    // leaves the last mask alone.
    if (!dialog.Show()) return;
    // A single player's entry has a class there, and no mask.
    wantedMask_ = mine && mine->Party ? mine->Class : 0;
    SyncMask();
    if (auto* field = dialog.View()->Get<InputField>("edit_message"))
        field->SetText(mine ? mine->Message : "");
}

void ZoPartyBoardWindow::SyncMask() {
    // wantedMask_ is the truth and the button checks follow it, both after a tap and when Register
    // loads an entry.
    for (int i = 0; i < Families; ++i) leader_.Check(families[i].button, wantedMask_ >> i & 1);
}

void ZoPartyBoardWindow::Send(WindowFrame& dialog) {
    const auto* field = dialog.View()->Get<InputField>("edit_message");
    // Trimmed first, so blanks alone count as empty. A missing field ends in the same error, and
    // each error leaves the dialog open for another try.
    const std::string_view message = field ? Trimmed(field->Text()) : "";
    if (message.empty() || TextLength(message) > LongestMessage)
        return Error("Mesaj 1 ile 15 harf arasında olmalı.");
    if (&dialog == &leader_ && wantedMask_ == 0) return Error("Aranan sınıfları seç.");
    if (Session() && &dialog == &leader_)
        Session()->PartyBoard().RegisterPartyWanted(wantedMask_, message, filter_, changing_);
    else if (Session())
        Session()->PartyBoard().RegisterPartyBoard(message, filter_);
    dialog.Hide();
}

}  // namespace ZoMobile
