/*
 * Reads the cape rows from a counted binary file and hands out the table from the content.
 */
#include "windows/party/clan/cape_table.h"

#include "base/log.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "net/byte_buffer.h"

namespace ZoMobile {

std::vector<CapeRow> ReadCapeTable(ByteSpan file) {
    std::vector<CapeRow> rows;
    try {
        ZoByteBuffer in(file);
        // Braces evaluate from left to right, which keeps the reads in the file's field order. A
        // file that ends inside a row throws before the row is added, so the earlier ones remain.
        for (int left = in.ReadUInt16(); left > 0; --left)
            rows.push_back({in.ReadUInt16(), in.ReadUInt32(), in.ReadUInt32(), in.ReadUInt8(), in.ReadUInt8(),
                            in.ReadZoString()});
    } catch (const ShortRead& error) {
        Log::Warn("ZOMOBILE_CAPE: {}", error.what());
    }
    return rows;
}

const std::vector<CapeRow>& CapeTable() {
    static LazyTable<std::vector<CapeRow>> table{[] {
        if (const auto file = ZoContentResources::Load<DataAsset>("UI/ZO/cape_shop"))
            return ReadCapeTable(file->Data());
        Log::Warn("ZOMOBILE_CAPE: cape_shop.bytes yok");
        return std::vector<CapeRow>();
    }};
    return *table;
}

}  // namespace ZoMobile
