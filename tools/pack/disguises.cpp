/*
 * Packs a JSON list of disguises into a binary table: the count, then for each row its numbers and
 * two texts with their lengths.
 */
#include "base/json.h"
#include "base/text.h"
#include "tools/pack/recipes.h"

namespace ZoMobile::Tools {

Bytes MakeDisguises(ByteSpan source) {
    const JsonValue rows = ParseJson(AsText(source));
    ByteWriter out;
    out.Put(std::uint16_t(rows.Items().size()));
    // Ids follow the order of the rows from 1, so inserting a row renumbers those after it.
    std::uint32_t id = 0;
    for (const JsonValue& row : rows.Items()) {
        out.Put(++id)
            .Put(std::uint32_t(row["item"].AsInteger()))
            .Put(std::uint32_t(row["skill"].AsInteger()));
        out.Put(std::uint8_t(row["level"].AsInteger())).Put(std::uint8_t{0});
        for (const char* key : {"name", "note"}) {
            // Converted first, because the length written is that of the Latin text.
            const std::string text = LatinFromText(row[key].AsString());
            out.Put(std::uint16_t(text.size())).Append(AsBytes(text));
        }
    }
    return out.Release();
}

}  // namespace ZoMobile::Tools
