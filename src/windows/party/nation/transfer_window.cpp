/*
 * Lets the player choose the looks of the account's characters before they change nation, then
 * sends them together. The server's list opens the window and fills two copies: edit_, which the
 * arrows change through Step, and original_, from which btn_init restores it. Refresh redraws the
 * rows from edit_ after each change. Confirm asks once more before sending, and Result reports
 * what the server made of it.
 */
#include "windows/party/nation/transfer_window.h"

#include <fmt/format.h>

#include "ui/information/information_box.h"
#include "ui/widgets/questions.h"

namespace ZoMobile {

namespace {

constexpr std::size_t Rows = 4;
constexpr int FaceCount = 5, HairCount = 8;
constexpr const char* Traits[] = {"race", "face", "hair"};
constexpr std::uint32_t Notice = 0xFFF2AB, Green = 0x7EE787, Red = 0xF87171;

// In C++ the remainder of a negative number is not positive, hence the second step: -1 of 5 gives
// -1, then 4, and 4 stays. At the other end 5 gives 0.
int Around(int position, int count) { return (position % count + count) % count; }

}  // namespace

ZoNationTransferWindow::ZoNationTransferWindow()
    : ZoWindow({.resource = "UI/ZO/re_move_chr_select",
                .order = 2,
                .touchScale = 1.3f,
                .tag = "ZOMOBILE_NATIONTRANSFER_UIF"}) {}

// Races 1 and 6 in nation 1, and 11 and 14 in the other, come back unchanged. The rest turn within
// 2 to 4 or 12 to 13: race 4 with step 1 goes from position 2 round to 0 and gives 2, and race 12
// with step -1 gives 13. A race outside its nation's range counts as the lowest one before the
// step, so 3 in nation 2 with step 1 becomes 13.
std::uint8_t ZoNationTransferWindow::CycleRace(std::uint8_t race, std::uint8_t nation, int step) {
    const bool first = nation == 1;
    if (first ? race == 1 || race == 6 : race == 11 || race == 14) return race;
    const int lowest = first ? 2 : 12, count = first ? 3 : 2;
    const int position = race >= lowest && race < lowest + count ? race - lowest : 0;
    return std::uint8_t(lowest + Around(position + step, count));
}

// The returned text is a literal and outlives the call; an unlisted number gives "N/A".
const char* ZoNationTransferWindow::RaceName(std::uint8_t race) {
    constexpr std::pair<int, const char*> names[] = {
        {1, "Arch Ormhal"}, {2, "Ormhal"},         {3, "Wrinkle Ormhal"}, {4, "Puri Ormhal"}, {6, "Ysgar"},
        {11, "Barbarian"},  {12, "Aurenth Erkek"}, {13, "Aurenth Kadın"}, {14, "Ondrel"}};
    for (auto [number, name] : names)
        if (number == race) return name;
    return "N/A";
}

void ZoNationTransferWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.Names().OnNationTransferOpen, [this](const std::vector<Character>& characters) {
        if (characters.empty()) return ZoInformationBox::Write("Hesapta aktarılacak karakter yok.", Notice);
        // The window must be open before Refresh writes to its view. If it does not open, both
        // lists keep what they held.
        if (!Open()) return;
        edit_ = original_ = characters;
        Refresh();
    });
    Listen(session.Names().OnNationTransferResult,
           [this](std::uint8_t code, bool war) { Result(code, war); });
}

void ZoNationTransferWindow::Build(LayoutView& view) {
    view.Click("btn_exit", [this] { Close(); });
    view.Click("btn_ok", [this] { Confirm(); });
    view.Click("btn_init", [this] {
        edit_ = original_;
        Refresh();
    });
    for (std::size_t row = 0; row < Rows; ++row)
        for (const char* trait : Traits) {
            // Row and trait are captured by value, as the loop variables are gone when a click
            // comes. Rows count from 0, as in "btn0_race_prev".
            view.Click(fmt::format("btn{}_{}_prev", row, trait), [=, this] { Step(row, trait, -1); });
            view.Click(fmt::format("btn{}_{}_next", row, trait), [=, this] { Step(row, trait, 1); });
        }
}

void ZoNationTransferWindow::Refresh() {
    for (std::size_t row = 0; row < Rows; ++row) {
        const bool used = row < edit_.size();
        // An unused row works on a default character, so the lines below need no second case; show
        // hides and empties its texts.
        const Character c = used ? edit_[row] : Character();
        auto show = [&](const char* what, const std::string& text) {
            const std::string id = fmt::format("str{}_{}", row, what);
            View().Active(id, used);
            View().Text(id, used ? text : "");
        };
        show("ID", fmt::format("{}  ({})", c.Name, c.NewNation == 1 ? "Dorvak" : "Aurenth"));
        show("race", RaceName(c.NewRace));
        // Faces and hair styles are stored from 0 and shown from 1. Only the low byte of Hair is
        // the style.
        show("face", fmt::format("Yüz {}", c.Face + 1));
        show("hair", fmt::format("Saç {}", (c.Hair & 0xFF) + 1));
        for (const char* trait : Traits)
            for (const char* way : {"prev", "next"})
                View().Active(fmt::format("btn{}_{}_{}", row, trait, way), used);
    }
}

void ZoNationTransferWindow::Step(std::size_t row, std::string_view what, int step) {
    // A row without a character has nothing to change, and its index would lie outside edit_.
    if (row >= edit_.size()) return;
    Character& c = edit_[row];
    if (what == "race") c.NewRace = CycleRace(c.NewRace, c.NewNation, step);
    if (what == "face") c.Face = std::uint8_t(Around(c.Face + step, FaceCount));
    // Turns the low byte within 0 to 7 and keeps the upper bits: 0x00112207 with step 1 becomes
    // 0x00112200.
    if (what == "hair")
        c.Hair = (c.Hair & ~0xFFu) | std::uint32_t(Around(int(c.Hair & 0xFF) + step, HairCount));
    Refresh();
}

void ZoNationTransferWindow::Confirm() {
    if (!Session() || edit_.empty()) return;
    ZoNpcMenusConfirm::Ask(
        "Hesaptaki tüm karakterler karşı ulusa aktarılacak ve oyundan çıkılacak. Devam edilsin mi?",
        [self = Ref<ZoNationTransferWindow>(this)] {
            // The answer may come after the window is gone, so the question holds a Ref and looks
            // at it first. The session is looked up anew for the same reason, and edit_ is read as
            // it stands at the moment of the answer.
            if (!self) return;
            const bool sent = self->Session() && self->Session()->Names().RequestNationTransfer(self->edit_);
            ZoInformationBox::Write(sent ? "Lütfen bekle..." : "İstek gönderilemedi.", Notice);
        });
}

void ZoNationTransferWindow::Result(std::uint8_t code, bool war) {
    constexpr std::uint8_t moved = 0, inClan = 2, king = 3, transformed = 6, noScroll = 7;
    // The text with the bare number stays for codes not named below.
    std::string text = fmt::format("Ulus değiştirilemedi ({}).", code);
    if (code == moved) text = "Ulus değiştirildi. Yeniden giriş yapman gerekiyor.";
    if (code == inClan) text = "Hesapta klan üyesi bir karakter var; önce klandan ayrılmalı.";
    if (code == king) text = "Kral ulus değiştiremez.";
    if (code == transformed) text = "Dönüşümdeyken ulus değiştirilemez.";
    if (code == noScroll) text = "Çantanda Nation Transfer parşömeni yok.";
    // A running war outranks the text of whatever code came with it; the colour still follows the
    // code.
    ZoInformationBox::Write(war ? "Savaş sürerken ulus değiştirilemez." : text, code == moved ? Green : Red);
    // After the remaining refusals the window stays open with the choices made.
    if (war || code == moved || code == noScroll) Close();
}

}  // namespace ZoMobile
