/*
 * Answers what the player can read about quests by joining text tables with the quest states,
 * kills and inventory of the session. Load reads five tables into maps keyed by id, and the
 * lookups go from a quest to its helper row and from there to its guide or exchange. Eligible
 * picks the rows that an NPC offers now; Goals turns wanted items and hunts into counted lines.
 * Without a session no quest counts as taken and nothing as owned, while texts and rewards can
 * still be read.
 */
#include "windows/quests/quest_catalog.h"

#include <algorithm>
#include <array>
#include <unordered_map>

#include "base/log.h"
#include "base/text.h"
#include "catalogs/combat_skill_rules.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "catalogs/lazy_table.h"
#include "catalogs/npc_tables.h"
#include "catalogs/table_rows.h"
#include "session/items/items.h"
#include "session/quests/quests.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

using Catalog = ZoQuestHelperCatalog;
using Row = Catalog::Row;

// Source holds the hints for Want by position and may be shorter than it.
struct Exchange {
    std::vector<Catalog::Reward> Want, Give;
    std::vector<std::string> Source;
};
struct Guide {
    std::string title, summary;
};
// Up to four kinds of monster that share one kill count. Ids of 0 or less are empty places, and a
// group with fewer than 1 kill is unused.
struct HuntGroup {
    std::array<int, 4> monsters;
    int kills;
};
struct Description {
    std::string hint, image;
};

template <class Value>
using ById = std::unordered_map<int, Value>;

// byNpc keeps the full rows in file order, byQuest one full row for each quest, and forJournal one
// that may come from a short line. imageByRow goes by the row number of quest_npc_desc, descByNpc
// by the NPC's id; the two must not be mixed up.
struct Tables {
    ById<std::vector<Row>> byNpc;
    ById<Row> byQuest, forJournal;
    ById<Guide> guides;
    ById<std::array<HuntGroup, 4>> targets;
    ById<Exchange> exchanges;
    ById<std::string> imageByRow;
    ById<Description> descByNpc;
};

template <class Value>
const Value* Find(const ById<Value>& table, int id) {
    const auto found = table.find(id);
    return found == table.end() ? nullptr : &found->second;
}

/// Lines with fewer fields are left out. One for which `take` throws costs only itself.
void ReadRows(const std::string& name, char separator, std::size_t fields,
              const std::function<void(const TableRow&)>& take) {
    const std::string path = "UI/ZO/" + name;
    const auto rows = separator == '\t' ? ReadTabTable(path) : ReadTable(path, separator);
    // A missing file only leaves its map empty; the other tables are still read.
    if (!rows) return Log::Warn("ZOMOBILE_QUEST: {}.txt yok", name);
    for (const TableRow& row : *rows) {
        // In tab tables a line that does not start with a number, such as a heading, is passed
        // over without a warning.
        if (row.Size() < fields || (separator == '\t' && !row.TryNumber<int>(0))) continue;
        try {
            take(row);
        } catch (const DataError& error) {
            Log::Warn("ZOMOBILE_QUEST: {}: {}: {}", name, row.Line(), error.what());
        }
    }
}

// Reads "item:count" pieces, so "900000000:500,900001000:20" gives 500 coins and 20 experience. A
// piece that lacks a number or has a third part is dropped.
std::vector<Catalog::Reward> Pairs(std::string_view text) {
    std::vector<Catalog::Reward> pairs;
    for (std::string_view piece : Split(text, ',')) {
        const TableRow pair(piece, ':');
        const auto item = pair.TryNumber<std::uint32_t>(0);
        const auto count = pair.TryNumber<int>(1);
        if (item && count && pair.Size() == 2) pairs.push_back({*item, *count});
    }
    return pairs;
}

// Files one helper line under up to three maps. The journal's copy is taken before the later
// fields are read, so its Npc, Class, Nation, Exp, Prereq, Guide and Exchange stay 0.
void TakeHelper(Tables& tables, const TableRow& line) {
    auto byte = [&](std::size_t field) { return static_cast<std::uint8_t>(line.Number<int>(field)); };
    auto word = [&](std::size_t field) { return static_cast<std::uint16_t>(line.Number<int>(field)); };
    Row row{.Index = line.Number<std::uint32_t>(0),
            .Status = byte(1),
            .Level = byte(6),
            .Quest = word(2),
            .Talk = line.Number<int>(3),
            .NpcMain = line.Number<int>(4)};

    // The journal prefers a row under way that has a talk, then another row with a talk, then
    // whatever there is. Among equals the first stays, as only a higher rank replaces it. Rows
    // with talk 0, then status 0 and talk 10, then status 1 and talk 20 end with the third.
    auto rank = [](const Row& of) { return of.Talk <= 0 ? 0 : of.Status == QuestState::UnderWay ? 2 : 1; };
    if (Row& kept = tables.forJournal.try_emplace(row.Quest, row).first->second; rank(row) > rank(kept))
        kept = row;
    // Shorter lines serve the journal only; they are neither offered nor used for guides and
    // exchanges.
    if (line.Size() < 13) return;

    row.Npc = word(7);
    row.Class = byte(8);
    row.Nation = byte(9);
    row.Exp = line.Number<std::int64_t>(10);
    row.Prereq = word(11);
    row.Guide = line.Number<int>(12);
    row.Exchange = line.Size() > 13 ? line.Number<int>(13) : 0;
    tables.byNpc[row.Npc].push_back(row);
    // The first row of a quest stands for it until one under way turns up; the first of those then
    // stays.
    Row& first = tables.byQuest.try_emplace(row.Quest, row).first->second;
    if (row.Status == QuestState::UnderWay && first.Status != QuestState::UnderWay) first = row;
}

Tables Load() {
    Tables tables;
    ReadRows("quest_helper", ' ', 7, [&](const TableRow& row) { TakeHelper(tables, row); });
    ReadRows("quest_guide", '\t', 2, [&](const TableRow& row) {
        tables.guides[row.Number<int>(0)] = {std::string(row.Text(1)),
                                             std::string(row.Size() > 2 ? row.Text(2) : "")};
    });
    // 21 fields are the id and four groups of five: four monsters and their kills. The first group
    // takes fields 1 to 5, the second 6 to 10.
    ReadRows("quest_monster", ' ', 21, [&](const TableRow& row) {
        std::array<HuntGroup, 4> groups;
        std::size_t field = 1;
        for (HuntGroup& group : groups) {
            for (int& monster : group.monsters) monster = row.Number<int>(field++);
            group.kills = row.Number<int>(field++);
        }
        // Cut to 16 bits like the table number that Goals hands to Hunt, so that both sides agree.
        tables.targets[static_cast<std::uint16_t>(row.Number<int>(0))] = groups;
    });
    ReadRows("quest_exchange", '\t', 4, [&](const TableRow& row) {
        const auto hints = Split(row.Text(3), '|');
        tables.exchanges[row.Number<int>(0)] = {
            Pairs(row.Text(1)), Pairs(row.Text(2)), {hints.begin(), hints.end()}};
    });
    ReadRows("quest_npc_desc", '\t', 6, [&](const TableRow& row) {
        const auto npc = row.TryNumber<int>(1);
        if (!npc) return;
        // For a repeated row number the last image counts, while the next line keeps the first
        // description of an NPC.
        if (!row.Text(5).empty()) tables.imageByRow[row.Number<int>(0)] = row.Text(5);
        tables.descByNpc.try_emplace(*npc, Description{std::string(row.Text(4)), std::string(row.Text(5))});
    });
    return tables;
}

LazyTable<Tables> tables{Load};

const QuestsFamily::QuestEntry* EntryOf(TarrowOnlineSession* session, std::uint16_t quest) {
    if (!session) return nullptr;
    const auto& quests = session->Quests().Quests();
    const auto found = quests.find(quest);
    return found == quests.end() ? nullptr : &found->second;
}

/// 0 for classes that see the rows of all.
int ClassGroup(int classId) { return int(ZoCombatSkillRules::LineOf(classId)); }

// Uses the quest's row in byQuest, so a row under way decides the exchange if there is one.
const Exchange* ExchangeOf(std::uint16_t quest) {
    const Row* row = Find(tables->byQuest, quest);
    return row ? Find(tables->exchanges, row->Exchange) : nullptr;
}

// `field` chooses title or summary. An empty text counts as missing, so callers need to test only
// for nullopt.
std::optional<std::string> GuideText(const Row* row, std::string Guide::*field) {
    const Guide* guide = row ? Find(tables->guides, row->Guide) : nullptr;
    return guide && !(guide->*field).empty() ? std::optional(guide->*field) : std::nullopt;
}

// Adds one goal for each used group of `table`. The kills come from the session's entry for
// `quest`, which may have another number than the table. Without such a table nothing is added.
void Hunt(TarrowOnlineSession* session, std::uint16_t quest, std::uint16_t table,
          std::vector<Catalog::Goal>& goals) {
    const auto* groups = Find(tables->targets, table);
    const auto* entry = EntryOf(session, quest);
    for (std::size_t g = 0; groups && g < groups->size(); ++g) {
        const HuntGroup& group = (*groups)[g];
        if (group.kills < 1) continue;
        // Kills are matched by group number, so unused groups still take up their place. Surplus
        // kills are cut off: 5 of 3 reads as 3/3.
        Catalog::Goal goal{.Have = entry ? std::min<int>(entry->Kills[g], group.kills) : 0,
                           .Need = group.kills};
        for (const int monster : group.monsters) {
            if (monster <= 0) continue;
            if (const Description* known = Find(tables->descByNpc, monster)) {
                // Image and hint are filled separately, each from the first monster that has one.
                if (goal.Image.empty()) goal.Image = known->image;
                if (goal.Source.empty()) goal.Source = known->hint;
            }
            const std::string* name = ZoNpcNameTable::Find(monster, true);
            // A name already found in the joined text is not added again, so several ids with the
            // same name show it once.
            if (name && goal.Name.find(*name) == std::string::npos)
                goal.Name += (goal.Name.empty() ? "" : " / ") + *name;
        }
        if (goal.Name.empty()) goal.Name = "#" + std::to_string(group.monsters[0]);
        goals.push_back(std::move(goal));
    }
}

}  // namespace

std::string Catalog::Goal::Line() const { return fmt::format("{} : {}/{}", Name, Have, Need); }

// A quest given up counts as not taken, which lets Eligible offer it again.
std::uint8_t Catalog::State(TarrowOnlineSession* session, std::uint16_t quest) {
    const auto* entry = EntryOf(session, quest);
    return entry && entry->State != QuestState::GivenUp ? entry->State : QuestState::NotTaken;
}

std::vector<std::uint16_t> Catalog::Running(TarrowOnlineSession* session) {
    std::vector<std::uint16_t> running;
    if (session)
        for (const auto& [id, quest] : session->Quests().Quests())
            if (quest.State == QuestState::UnderWay || quest.State == QuestState::Ready)
                running.push_back(id);
    return running;
}

// A row is offered only while the quest is in the very state the row names, so one quest can have
// different rows for before, during and after the work. Without the player's own data the list is
// empty, since level, class and nation can't be compared.
std::vector<Row> Catalog::Eligible(TarrowOnlineSession* session, std::uint16_t npc) {
    constexpr int EveryClass = 5, BothNations = 3;
    std::vector<Row> offered;
    const auto* rows = Find(tables->byNpc, npc);
    if (!session || !session->Self().HasSelfInfo() || !rows) return offered;
    const SelfPlayerInfo& self = session->Self().SelfInfo();
    const int group = ClassGroup(self.ClassId);
    for (const Row& row : *rows) {
        const std::uint8_t state = State(session, row.Quest);
        // Experience matters only at exactly the row's level: at level 10 with 500, a row for
        // level 10 and 600 is held back, but one for level 9 passes whatever its Exp.
        if (row.Level > self.Level || (row.Level == self.Level && row.Exp > self.Exp)) continue;
        if (group != 0 && row.Class != EveryClass && row.Class != group) continue;
        if (row.Nation != BothNations && row.Nation != self.Nation) continue;
        // Completed quests are left out even if a row names that state.
        if (state == QuestState::Completed || state != row.Status) continue;
        if (row.Prereq != 0 && State(session, row.Prereq) != QuestState::Completed) continue;
        // The first fitting row in file order wins for each quest.
        if (std::ranges::count(offered, row.Quest, &Row::Quest) == 0) offered.push_back(row);
    }
    return offered;
}

std::optional<std::string> Catalog::Title(const Row& row) { return GuideText(&row, &Guide::title); }
std::optional<std::string> Catalog::TitleOf(std::uint16_t quest) {
    return GuideText(Find(tables->byQuest, quest), &Guide::title);
}
std::optional<std::string> Catalog::SummaryOf(std::uint16_t quest) {
    return GuideText(Find(tables->byQuest, quest), &Guide::summary);
}

// NpcMain is a row number of quest_npc_desc, not the id of an NPC, hence imageByRow.
std::string Catalog::NpcImageOf(std::uint16_t quest) {
    const Row* row = Find(tables->byQuest, quest);
    const std::string* image = row ? Find(tables->imageByRow, row->NpcMain) : nullptr;
    return image ? *image : "";
}

// The row may come from a short line; only Index, Status, Level, Quest, Talk and NpcMain are
// filled in.
const Row* Catalog::FindHelper(std::uint16_t quest) { return Find(tables->forJournal, quest); }

// Goals follow the order of the wanted items. A list of "900005000:120,1:3" gives the groups of
// hunting table 120 and then three of item 1.
std::vector<Catalog::Goal> Catalog::Goals(TarrowOnlineSession* session, std::uint16_t quest) {
    std::vector<Goal> goals;
    bool hunted = false;
    const Exchange* exchange = ExchangeOf(quest);
    for (std::size_t i = 0; exchange && i < exchange->Want.size(); ++i) {
        const auto [item, count] = exchange->Want[i];
        // Only the first hunt in the list is expanded; std::exchange marks it as done, and further
        // ones are skipped.
        if (item != MonsterItem)
            goals.push_back({.Item = item,
                             .Name = ItemName(item),
                             .Source = i < exchange->Source.size() ? exchange->Source[i] : "",
                             .Have = std::min(count, Owned(session, item)),
                             .Need = count});
        else if (!std::exchange(hunted, true))
            Hunt(session, quest, static_cast<std::uint16_t>(count), goals);
    }
    // If the exchange names no hunt, or there is no exchange, the hunting table with the quest's
    // own number is tried.
    if (!hunted) Hunt(session, quest, quest, goals);
    return goals;
}

std::vector<Catalog::Reward> Catalog::Rewards(std::uint16_t quest) {
    const Exchange* exchange = ExchangeOf(quest);
    return exchange ? exchange->Give : std::vector<Reward>{};
}

std::optional<std::string> Catalog::Progress(TarrowOnlineSession* session, std::uint16_t quest) {
    std::vector<std::string> lines;
    for (const Goal& goal : Goals(session, quest)) lines.push_back(goal.Line());
    return lines.empty() ? std::nullopt : std::optional(Join(lines, "\n"));
}

// Coins and experience are given as item numbers but are named here, before the item catalogue is
// asked. An item without a name there appears as its number, such as "#123".
std::string Catalog::ItemName(std::uint32_t item) {
    if (item == CoinItem) return "Coin";
    if (item == ExpItem) return "EXP";
    return ZoItemTooltipCatalog::BasicNameOrNull(item).value_or("#" + std::to_string(item));
}

int Catalog::Owned(TarrowOnlineSession* session, std::uint32_t item) {
    if (!session) return 0;
    const ZoInventory& inventory = session->Items().Inventory();
    // Gold is unsigned and can exceed an int, so it is capped before the cast; otherwise a large
    // sum could turn negative.
    if (item == CoinItem) return static_cast<int>(std::min<std::uint32_t>(inventory.Gold(), INT32_MAX));
    int owned = 0;
    // Starts at InventInvent, so slots before it do not count; the costume slots between
    // InventTavisk and InventMbag are skipped as well.
    for (int index = ZoInventory::InventInvent; index < ZoInventory::Total; ++index) {
        const bool costume = index >= ZoInventory::InventTavisk && index < ZoInventory::InventMbag;
        // A slot that holds the item counts as at least one, even where its count is 0.
        if (const ZoItemSlot& slot = inventory.Slots()[index]; !costume && slot.Id == item)
            owned += std::max<int>(1, slot.Count);
    }
    return owned;
}

}  // namespace ZoMobile
