/*
 * Keeps a notice board on which single heroes look for a party and parties look for members. A
 * request other than the list first changes the hero's own entry and is acknowledged; then, as for
 * a plain list, a page is shown. The page filter follows the entry in the same buffer, so each
 * operation has to read exactly its own fields before it. Rows are kept newest first, and paging
 * counts just the rows that pass the filter.
 */
#include <algorithm>

#include "realm/party/parties.h"
#include "session/party/party_board.h"

namespace ZoMobile::Realm {

namespace {

using Bbs = PartyBoardFamily;

/// Who looks for a party, and which parties look for whom.
class PartyBoard final : public Feature {
public:
    explicit PartyBoard(GameWorld& world) : Feature(world) {
        On(WizPartyBbs, 0, &PartyBoard::Hear);
        rows_ = {{1, 21, 1, "Bestrin", "Takım arıyorum", 102, 47, false},
                 {1, 21, 3, "Korhen", "Köprüde av var", 1 | 8, 33, true}};
        const char* const far[] = {"Ondrec",  "Halvard", "Mirelda", "Tessarin", "Yorvan",  "Belisar",
                                   "Cendrin", "Dalvia",  "Erkut",   "Ferzan",   "Gulvera", "Hadrik"};
        // Numbered from 1, with each third a party: Mirelda, the third, becomes a party of 3 in
        // zone 1 at level 32, and Hadrik, the twelfth, a party of 6 in zone 71 at level 86.
        for (int i = 0; const char* name : far) {
            const bool party = ++i % 3 == 0;
            rows_.push_back({1, u8(i % 2 ? 1 : 71), u8(party ? 2 + i / 3 : 1), name,
                             party ? "Yer var" : "Akşama kadar", u16(party ? 3 + i : 101 + i % 4),
                             i16(14 + 6 * i), party});
        }
    }

private:
    void Hear(Hero& hero, ZoByteBuffer& in) {
        const u8 operation = in.ReadUInt8();
        const bool wanted = operation == Bbs::BbsWanted || operation == Bbs::BbsPartyChange;
        if (operation != Bbs::BbsList) {
            // The old entry goes before a new one is put in, so a name stands on the board once.
            // For operations that enter nothing, this removal is the whole change.
            const auto removed = std::erase_if(rows_, [&](const auto& row) { return row.Name == hero.name; });
            const bool enters = wanted || operation == Bbs::BbsRegister;
            if (enters) rows_.insert(rows_.begin(), ReadEntry(hero, in, wanted));
            hero.Say(WizPartyBbs, u8(0), operation, enters || removed > 0);
        }
        // Braces evaluate their parts from left to right, which fixes the reading order. As
        // arguments of an ordinary call, the four reads could happen in another order.
        ShowPage(hero, {in.ReadUInt16(), in.ReadUInt8(), in.ReadUInt8(), in.ReadUInt8()});
    }

    PartyBoardRow ReadEntry(const Hero& hero, ZoByteBuffer& in, bool wanted) {
        // A party sends the classes it looks for, a single hero is listed with the own class. The
        // two forms also differ in the bytes skipped before the message, so both lines have to
        // agree on which form it is.
        const u16 classes = wanted ? in.ReadUInt16() : hero.characterClass;
        wanted ? in.Skip(2) : in.SByte();
        const auto members = u8(world_.Get<Parties>().MembersWith(hero).size());
        return {hero.nation, hero.zone, members, hero.name, in.ReadZoText(), classes, hero.level, wanted};
    }

    void ShowPage(Hero& hero, PartyBoardFilter filter) {
        constexpr int PerPage = 12, LastBand = 9;
        ZoByteBuffer page;
        int found = 0;
        u16 shown = 0;
        for (const PartyBoardRow& row : rows_) {
            // A filter of 0 lets everything pass. Type 1 means single heroes and 2 parties. Levels
            // fall into bands of ten: 1 to 10 is band 1, 47 is band 5, and from 81 on it is band
            // 9, however high.
            if ((filter.Type && filter.Type != 1 + row.Party) || (filter.Zone && filter.Zone != row.Zone) ||
                (filter.Level && filter.Level != std::min(LastBand, (row.Level + 9) / 10)))
                continue;
            // Matches on other pages are still counted, since the total is needed below. With 12
            // to a page, matches 0 to 11 are page 0 and match 12 opens page 1.
            if (found++ / PerPage != filter.Page) continue;
            ++shown;
            page.Append(ZoByteBuffer::Of(row.Nation, u8(0), GameText{row.Name}, row.Class, u16(0), row.Level,
                                         u8(row.Party ? 3 : 2), ShortGameText{row.Message}, row.Zone,
                                         row.Members)
                            .View());
        }
        // The last field is the number of pages, rounded up: 14 matches give 25 / 12 = 2, and none
        // give 0.
        hero.Say(WizPartyBbs, u8(0), Bbs::BbsList, u8(1), filter.Page, shown, page.View(),
                 i32((found + PerPage - 1) / PerPage));
    }

    std::vector<PartyBoardRow> rows_;
};

}  // namespace

void AddPartyBoard(GameWorld& world) { world.Install<PartyBoard>(); }

}  // namespace ZoMobile::Realm
