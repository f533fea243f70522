/*
 * Reads the binary item table into three maps: bases, variants and sets. ReadItemTable checks the
 * header, then reads the three sections one after the other, and since nothing in the file marks
 * where a row begins, the readers must take each field in exact file order. Keep decides under
 * which keys a variant can be found. Errors are thrown, so the caller gets a whole table or none.
 */
#include "catalogs/items/item_table.h"

#include <algorithm>

#include "base/text.h"

namespace ZoMobile {

namespace {

// Checked before memory is reserved, so that a broken count fails early.
constexpr std::uint32_t MostBasics = 100'000, MostExtensions = 200'000, MostSets = 10'000;
constexpr int RowsOfTables = 1000;  ///< rows from here on belong to one base item

/// One cut off by the end of the file is taken as far as it goes; whatever had to follow then fails.
std::string ReadText(ByteReader& in) {
    // The length counts bytes, not characters.
    std::size_t length = in.U16();
    std::string_view bytes = AsText(in.Take(std::min(length, in.Remaining())));
    bool plain = std::all_of(bytes.begin(), bytes.end(), [](char c) { return c < 0x80; });
    return plain ? std::string(bytes) : FromUtf16(ToUtf16(bytes));  // broken characters become "�"
}

// The array's size decides how much is read, so resizing an array in item_table.h changes the file
// layout that is expected.
template <class T, std::size_t N>
void ReadAll(ByteReader& in, std::array<T, N>& values) {
    for (T& value : values) value = in.Read<T>();
}

ItemBasic ReadBasic(ByteReader& in) {
    ItemBasic row;
    row.Id = in.U32();
    // The order of this list is the order in the file; moving an entry puts values into the wrong
    // fields.
    for (auto* value : {&row.ExtTable, &row.Kind, &row.Slot, &row.Race, &row.RequiredClass, &row.Countable,
                        &row.Grade, &row.RequiredLevel, &row.HighestLevel})
        *value = in.U8();
    ReadAll(in, row.RequiredStats);
    row.RequiredRank = in.U8();
    row.RequiredTitle = in.U8();
    for (auto* value :
         {&row.AttackPower, &row.AttackDelay, &row.Range, &row.Weight, &row.MaxDurability, &row.Defense})
        *value = in.I16();
    row.Name = ReadText(in);
    row.Description = ReadText(in);
    return row;
}

ItemExtension ReadExtension(ByteReader& in, int version) {
    ItemExtension row;
    row.Table = in.U8();
    row.Id = in.U16();
    row.Attribute = in.U8();
    ReadAll(in, row.Combat);
    ReadAll(in, row.Element);
    ReadAll(in, row.Bonus);
    ReadAll(in, row.Need);
    row.Header = ReadText(in);
    row.Description = ReadText(in);
    // Rows of version 2 end before this field and keep base 0.
    if (version >= 3) row.Base = in.U32();
    return row;
}

ItemSetBonus ReadSet(ByteReader& in) {
    ItemSetBonus row;
    row.Id = in.U32();
    ReadAll(in, row.Values);
    row.Name = ReadText(in);
    return row;
}

// Stores a variant under the base it names, under base 0 for sharing, or both. Row 1005 of table 7
// for base 123456000 gets the key of that base, table 7 and row 5, which is where Find looks for
// item 123456005.
void Keep(ItemTable& table, ItemExtension row) {
    auto key = [&](std::uint32_t base) {
        return ItemTable::ExtensionKey(base, row.Table, row.Id % RowsOfTables);
    };
    if (row.Id >= RowsOfTables) {
        // A row from 1000 on without a base has no item to belong to and is dropped.
        if (row.Base) table.extensions.insert_or_assign(key(row.Base), std::move(row));
        return;
    }
    // A row from 1000 on wins over this one, wherever it stands in the file.
    if (row.Base) table.extensions.try_emplace(key(row.Base), row);
    // The shared entry comes last because it moves the row away, which the copy above still needs.
    table.extensions.insert_or_assign(key(0), std::move(row));
}

}  // namespace

ItemTable ReadItemTable(ByteSpan file) {
    ByteReader in(file);
    if (AsText(in.Take(4)) != "ZTTI") throw DataError("ZO tooltip veri sürümü");
    int version = in.U16();
    if (version != 2 && version != 3) throw DataError("ZO tooltip veri sürümü");
    std::uint32_t basics = in.U32(), extensions = in.U32(), sets = in.U32();
    if (basics > MostBasics || extensions > MostExtensions || sets > MostSets)
        throw DataError("ZO tooltip veri sayısı");

    ItemTable table;
    // Row sizes with both texts empty: 4 + 9 + 5 + 2 + 12 + 4 = 36 and 4 + 28 + 9 + 26 + 16 + 4 =
    // 87, the latter without the base that version 3 adds. They must follow changes to the
    // readers.
    constexpr std::size_t smallestBasic = 36, smallestExtension = 87;
    table.basics.reserve(in.Count(basics, smallestBasic));
    for (; basics; --basics) {
        ItemBasic row = ReadBasic(in);
        // When an id occurs twice, the later row stays.
        table.basics.insert_or_assign(row.Id, std::move(row));
    }
    table.extensions.reserve(in.Count(extensions, smallestExtension));
    for (; extensions; --extensions) Keep(table, ReadExtension(in, version));
    for (; sets; --sets) {
        ItemSetBonus row = ReadSet(in);
        table.sets.insert_or_assign(row.Id, std::move(row));
    }
    // Bytes left over mean that counts or layout do not match the file, so the rows read cannot be
    // relied on.
    if (!in.AtEnd()) throw DataError("ZO tooltip veri sonu");
    return table;
}

}  // namespace ZoMobile
