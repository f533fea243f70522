/*
 * Reads a binary table of disguises once, on first use, and hands out copies of the rows that
 * belong to one item.
 */
#include "catalogs/disguises.h"

#include "base/bytes.h"
#include "base/log.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"

namespace ZoMobile {

static std::vector<Disguise> LoadTable() {
    std::vector<Disguise> rows;
    const auto file = ZoContentResources::Load<DataAsset>("UI/ZO/disguise_ring");
    if (!file) {
        Log::Warn("ZOMOBILE_TRANSFORM: disguise_ring.bytes yok");
        return rows;
    }
    ByteReader in(file->Data());
    // Each text is a 16-bit length followed by that many Latin bytes.
    auto text = [&] { return TextFromLatin(AsText(in.Take(in.U16()))); };
    try {
        // The fields must be read in the order of the file; braces guarantee evaluation from left
        // to right, which function arguments would not.
        for (int left = in.U16(); left > 0; --left)
            rows.push_back({in.U32(), in.U32(), in.U32(), in.U8(), in.U8(), text(), text()});
    } catch (const ShortRead& error) {
        // Complete rows read before the data ran out are kept.
        Log::Warn("ZOMOBILE_TRANSFORM: {}", error.what());
    }
    return rows;
}

std::vector<Disguise> DisguisesOf(std::uint32_t item) {
    static LazyTable<std::vector<Disguise>> table{LoadTable};
    std::vector<Disguise> rows;
    for (const Disguise& row : *table)
        if (item != 0 && row.Item == item) rows.push_back(row);
    return rows;
}

}  // namespace ZoMobile
