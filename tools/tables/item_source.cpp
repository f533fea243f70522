/*
 * Turns the JSON that describes the items into tables for the client: one binary item table and
 * several files beside it. ReadItemSources parses and checks the text, RowsOf flattens the result
 * into rows, and WriteItemTable puts those rows into bytes. WriteItemSideTables starts from the
 * sources again, not from the rows, so both ways look up upgrades through UpgradesOf and count
 * variants as block plus step. An unknown name or a list that is too long raises a DataError.
 */
#include "tools/tables/item_source.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <cmath>

#include "base/numbers.h"
#include "base/text.h"

namespace ZoMobile::Tools {

namespace {

constexpr std::uint8_t UpgradedType = 5;
constexpr int Steps = 10;

template <class T>
T Tenths(float value) {
    return static_cast<T>(std::lround(value * 10));
}

/// "1_2201_00_0" as the number that the tables have for it.
std::int64_t ResourceOf(const std::string& model) {
    // The four groups take fixed places in one number: 1_2201_00_0 gives 10,000,000 + 2,201,000 +
    // 0 + 0 = 12,201,000.
    auto groups = Split(model, '_');
    auto number = [&](std::size_t group) {
        auto value = group < groups.size() ? ParseInteger(groups[group]) : std::nullopt;
        if (!value || groups.size() != 4) throw DataError("no model name: " + model);
        return *value;
    };
    return number(0) * 10'000'000 + number(1) * 1000 + number(2) * 10 + number(3);
}

// Null means that the item names no upgrades; a name that is not in the map throws instead. The
// pointer leads into sources, so it holds only as long as they do.
const UpgradeSource* UpgradesOf(const ItemSources& sources, const ItemSource& item) {
    if (item.upgrades.empty()) return nullptr;
    auto found = sources.upgrades.find(item.upgrades);
    if (found == sources.upgrades.end()) throw DataError(item.name + ": no upgrades " + item.upgrades);
    return &found->second;
}

ItemBasic BasicRow(const ItemSources& sources, const ItemSource& item) {
    ItemBasic row;
    row.Id = item.id;
    const UpgradeSource* upgrades = UpgradesOf(sources, item);
    row.ExtTable = static_cast<std::uint8_t>(upgrades ? upgrades->table : 0);
    row.Kind = static_cast<std::uint8_t>(item.kind);
    row.Slot = static_cast<std::uint8_t>(item.slot);
    row.Race = static_cast<std::uint8_t>(item.set);
    row.RequiredClass = static_cast<std::uint8_t>(item.forClass);
    row.Countable = static_cast<std::uint8_t>(item.stacks);
    row.RequiredLevel = static_cast<std::uint8_t>(item.level);
    row.RequiredStats = item.stats;
    row.AttackPower = static_cast<std::int16_t>(item.attack);
    row.AttackDelay = static_cast<std::int16_t>(item.delay);
    row.Range = Tenths<std::int16_t>(item.range);
    row.Weight = Tenths<std::int16_t>(item.weight);
    row.MaxDurability = static_cast<std::int16_t>(item.durability);
    row.Defense = static_cast<std::int16_t>(item.defense);
    row.Name = item.name;
    row.Description = item.text;
    return row;
}

// The gain is multiplied by the step, so each row holds the whole sum: with attack 3, step 1 has 3
// and step 10 has 30. Blocks 0 and 10 give the ids 1 to 10 and 11 to 20.
void AddSteps(const UpgradeSource& upgrades, std::vector<ItemExtension>& rows) {
    for (int block : upgrades.blocks)
        for (int step = 1; step <= Steps; ++step) {
            ItemExtension row;
            row.Table = static_cast<std::uint8_t>(upgrades.table);
            row.Id = static_cast<std::uint16_t>(block + step);
            row.Attribute = UpgradedType;
            row.Combat[0] = static_cast<std::int16_t>(upgrades.attack * step);
            row.Combat[4] = static_cast<std::int16_t>(upgrades.durability * step);
            row.Combat[6] = static_cast<std::int16_t>(upgrades.defense * step);
            rows.push_back(row);
        }
}

// Places beyond the given values keep what the row had, while a longer list throws rather than
// writing past the array.
template <class T, std::size_t N>
void Fill(std::array<T, N>& row, const std::vector<int>& values, int times = 1) {
    if (values.size() > N) throw DataError("too many values");
    for (std::size_t i = 0; i < values.size(); ++i) row[i] = static_cast<T>(values[i] * times);
}

ItemExtension OwnRow(const ItemSource& item, const ItemBasic& basic) {
    ItemExtension row;
    row.Table = basic.ExtTable;
    row.Id = 1000;  // a lower one would hold for every item of its table
    row.Base = item.id;
    row.Attribute = static_cast<std::uint8_t>(item.type);
    Fill(row.Bonus, item.bonus);
    Fill(row.Element, item.element);
    return row;
}

/// A row for each choice of two pieces or more.
void AddSet(const std::string& family, const std::vector<int>& each, std::vector<ItemSetBonus>& rows) {
    // One bit for each piece. Together they make 6674, less than the 10,000 between two families,
    // so the ids of neighbouring families cannot meet.
    constexpr unsigned Pieces[] = {0x10, 0x200, 0x2, 0x800, 0x1000};
    for (unsigned choice = 0; choice < 1 << std::size(Pieces); ++choice) {
        if (std::popcount(choice) < 2) continue;
        ItemSetBonus& row = rows.emplace_back();
        row.Id = static_cast<std::uint32_t>(ParseInteger(family).value_or(0)) * 10000;
        // Bit i of the choice adds piece i: for family 100, choice 5 takes 0x10 and 0x2, so the id
        // is 1,000,000 + 18.
        for (std::size_t i = 0; i < std::size(Pieces); ++i) row.Id += (choice >> i & 1) * Pieces[i];
        // The first piece does not count, so three pieces give twice the values and all five give
        // four times.
        Fill(row.Values, each, std::popcount(choice) - 1);
    }
}

// The length goes first and there is no end mark; it has 16 bits, so a text must stay under 65,536
// bytes.
void PutText(ByteWriter& out, const std::string& text) {
    out.Put(static_cast<std::uint16_t>(text.size())).Append(AsBytes(text));
}
template <class T, std::size_t N>
void PutAll(ByteWriter& out, const std::array<T, N>& values) {
    for (T value : values) out.Put(value);
}
std::uint32_t CountOf(std::size_t size) { return static_cast<std::uint32_t>(size); }

Bytes WritePrices(const ItemSources& sources) {
    // The rows are gathered apart because their count stands before them and is known only once
    // items without a price are left out.
    ByteWriter rows;
    std::uint32_t count = 0;
    for (const ItemSource& item : sources.items) {
        if (!item.price) continue;
        const UpgradeSource* upgrades = UpgradesOf(sources, item);
        constexpr std::uint8_t sellsForLess = 0;
        rows.Put(item.id).Put(item.price).Put(sellsForLess);
        rows.Put(static_cast<std::uint8_t>(upgrades ? upgrades->table : 0));
        ++count;
    }
    ByteWriter factors;
    std::uint32_t factorCount = 0;
    // One entry for each upgrade row, not for each item: table 2, block 10 and step 3 give the key
    // 2013 and the value 4.
    for (const auto& [name, upgrades] : sources.upgrades)
        for (int block : upgrades.blocks)
            for (int step = 1; step <= Steps; ++step, ++factorCount)
                factors.Put(CountOf(std::size_t(upgrades.table * 1000 + block + step)))
                    .Put(static_cast<std::uint8_t>(1 + step));
    return ByteWriter()
        .Append(AsBytes("ZOIP"))
        .Put(std::uint16_t{1})
        .Put(count)
        .Append(rows.Data())
        .Put(factorCount)
        .Append(factors.Data())
        .Data();
}

/// How far upgraded each variant of an item is.
Bytes WriteLevels(const ItemSources& sources) {
    // The map sorts by id and keeps one entry per id, so the count is taken from it afterwards.
    // Item 121101000 with block 10 would have level 3 at 121101013.
    std::map<std::uint32_t, std::uint8_t> levels;
    for (const ItemSource& item : sources.items)
        if (const UpgradeSource* upgrades = UpgradesOf(sources, item))
            for (int block : upgrades->blocks)
                for (int step = 1; step <= Steps; ++step)
                    levels[item.id + std::uint32_t(block + step)] = static_cast<std::uint8_t>(step);
    ByteWriter out;
    out.Append(AsBytes("ZOPL")).Put(std::uint16_t{1}).Put(CountOf(levels.size()));
    for (auto [id, level] : levels) out.Put(id).Put(level);
    return out.Release();
}

Bytes Copied(std::string_view text) { return {text.begin(), text.end()}; }

/// Over what the item has already.
void ReadValues(const JsonValue& entry, ItemSource& item) {
    FromJson(entry, item);
    // The item written back as JSON serves as the list of known names, which catches a misspelt
    // one. "like" is let through because it is no field of the item.
    const JsonValue known = ToJson(item);
    for (const auto& [value, json] : entry.Entries())
        if (value != "like" && !known.Find(value)) throw DataError("there is no value " + value);
}

ItemSource ReadItem(const JsonValue& entry, const JsonValue& shared) {
    ItemSource item;
    try {
        // The shared values go in first so that the entry's own can replace them. This is one
        // level deep: a "like" within the shared item passes the check but is not followed.
        if (const JsonValue* like = entry.Find("like")) {
            const JsonValue* found = shared.Find(like->AsString());
            if (!found) throw DataError("no shared item " + like->AsString());
            ReadValues(*found, item);
        }
        ReadValues(entry, item);
        // Checked after both readings, since the id may come from either. Block plus step is added
        // to it later, so 121101000 passes and 121101003 does not.
        if (item.id % 1000 != 0) throw DataError("the last three digits of an id are variants");
        return item;
    } catch (const DataError& error) {
        const JsonValue& which = entry[entry.Find("id") ? "id" : "name"];
        throw DataError("item " + ToJsonText(which) + ": " + error.what());
    }
}

}  // namespace

ItemSources ReadItemSources(std::string_view json) {
    JsonValue root = ParseJson(json);
    ItemSources sources;
    FromJson(root["upgrades"], sources.upgrades);
    if (const JsonValue* sets = root.Find("sets")) FromJson(*sets, sources.sets);
    for (const JsonValue& entry : root["items"].Items())
        sources.items.push_back(ReadItem(entry, root["shared"]));
    return sources;
}

ItemRows RowsOf(const ItemSources& sources) {
    ItemRows rows;
    for (const ItemSource& item : sources.items) {
        rows.basics.push_back(BasicRow(sources, item));
        // Only an item with something of its own gets this row. basics.back() is the row just
        // added for it, so the basic row must come first.
        if (item.type || !item.bonus.empty() || !item.element.empty())
            rows.extensions.push_back(OwnRow(item, rows.basics.back()));
        if (!item.worn.empty())
            Fill(rows.sets.emplace_back(ItemSetBonus{.Id = item.id, .Name = item.name}).Values, item.worn);
    }
    for (const auto& [family, each] : sources.sets) AddSet(family, each, rows.sets);
    for (const auto& [name, upgrades] : sources.upgrades) AddSteps(upgrades, rows.extensions);
    return rows;
}

// Written field by field, so the order here is the format and padding of the structs never gets
// in. All three counts stand before the first row.
Bytes WriteItemTable(const ItemRows& rows) {
    ByteWriter out;
    out.Append(AsBytes("ZTTI")).Put(std::uint16_t{3});
    out.Put(CountOf(rows.basics.size())).Put(CountOf(rows.extensions.size())).Put(CountOf(rows.sets.size()));
    for (const ItemBasic& row : rows.basics) {
        out.Put(row.Id);
        for (std::uint8_t value : {row.ExtTable, row.Kind, row.Slot, row.Race, row.RequiredClass,
                                   row.Countable, row.Grade, row.RequiredLevel, row.HighestLevel})
            out.Put(value);
        PutAll(out, row.RequiredStats);
        out.Put(row.RequiredRank).Put(row.RequiredTitle);
        for (std::int16_t value :
             {row.AttackPower, row.AttackDelay, row.Range, row.Weight, row.MaxDurability, row.Defense})
            out.Put(value);
        PutText(out, row.Name);
        PutText(out, row.Description);
    }
    for (const ItemExtension& row : rows.extensions) {
        out.Put(row.Table).Put(row.Id).Put(row.Attribute);
        PutAll(out, row.Combat);
        PutAll(out, row.Element);
        PutAll(out, row.Bonus);
        PutAll(out, row.Need);
        PutText(out, row.Header);
        PutText(out, row.Description);
        out.Put(row.Base);
    }
    for (const ItemSetBonus& row : rows.sets) {
        out.Put(row.Id);
        PutAll(out, row.Values);
        PutText(out, row.Name);
    }
    return out.Release();
}

std::map<std::string, Bytes> WriteItemSideTables(const ItemSources& sources) {
    constexpr int onBody = 5;
    // Raised before use, so the first elemental weapon gets 901. The numbers follow the order of
    // the items, and a new one in between moves those after it.
    int ownTable = 900;
    std::string visuals, weapons;
    JsonValue names = JsonValue::Array();
    for (const ItemSource& item : sources.items) {
        const UpgradeSource* upgrades = UpgradesOf(sources, item);
        // A weapon of an element shows it by a table of its own.
        const bool elemental = item.IsWeapon() && !item.element.empty();
        // The element wins over the upgrades: such a weapon refers to its own table here even if
        // it has variants.
        const int table = elemental ? ++ownTable : upgrades ? upgrades->table : 0;
        if (!item.model.empty())
            visuals += fmt::format("B,{},{},{},{}\n", item.id, table, ResourceOf(item.model),
                                   item.IsWeapon() ? item.slot : onBody);
        if (elemental) {
            std::vector<int> element = item.element;
            element.resize(4);
            visuals += fmt::format("E,{},0,0,{},{},{},{},{}\n", table, element[0], element[1], element[2],
                                   element[3], item.type);
        }
        if (item.IsWeapon())
            weapons +=
                fmt::format("{},{},,{},{}\n", item.id, item.weapon, item.kind, Tenths<int>(item.weight));
        JsonValue name;
        name.Set("id", std::int64_t{item.id});
        name.Set("name", item.name);
        names.Add(std::move(name));
    }
    JsonValue nameTable;
    nameTable.Set("items", std::move(names));
    return {{"ZoItemVisualMap.csv", Copied(visuals)},
            {"ZoWeaponTypes.csv", Copied(weapons)},
            {"EquipmentNames.json", Copied(ToJsonText(nameTable))},
            {"ZoItemPlus.bytes", WriteLevels(sources)},
            {"UI/ZO/item_price.bytes", WritePrices(sources)}};
}

}  // namespace ZoMobile::Tools
