/*
 * Finds what belongs to an item's number. The number is searched for in sorted binary tables, the
 * row found there gives an effect's number, and that leads to an effect parsed from JSON. A part
 * of such an effect then names the pictures that Frames and TailAtlas load. The lookups share
 * `tables`, and a missing table or row gives an empty answer instead of an error.
 */
#include "effects/weapons/item_fx_source.h"

#include <map>

#include "base/log.h"
#include "base/record.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"

namespace ZoMobile {

namespace {

using Source = ZoFarholtItemFxSource;

Ref<DataAsset> File(const char* name) {
    return ZoContentResources::Load<DataAsset>(std::string(Source::Root) + name);
}

struct Tables {
    Ref<DataAsset> itemFx, reverseModes, knownItems;
    std::map<int, Source::Effect> effects;
};

Tables Read() {
    Tables tables{File("item_fx"), File("reverse_modes"), File("known_items"), {}};
    try {
        // Parsed into a list of its own first, so an error half way leaves the map empty while the
        // binary tables stay usable.
        std::vector<Source::Effect> effects;
        if (auto file = File("effects")) {
            const JsonValue json = ParseJson(file->Text());
            JsonFieldReader{json}("effects", effects);
        }
        for (const auto& effect : effects) tables.effects[effect.id] = effect;
    } catch (const JsonError&) {  // no weapon has an effect then
    }
    return tables;
}
LazyTable<Tables> tables{Read};

/// The item's row in a table that begins with its count and is sorted by item; empty when there is none.
ByteSpan Find(const Ref<DataAsset>& table, std::uint32_t item, std::size_t rowSize) {
    if (!table || table->Data().size() < 4) return {};
    const ByteSpan rows = ByteSpan(table->Data()).subspan(4);
    const std::int64_t count = ReadAt<std::int32_t>(table->Data(), 0);
    // 16 bytes hold two rows of six after the count, so a count of 3 gives no row at all. A
    // negative count passes here but leaves the loop nothing to search.
    if (count > std::int64_t(rows.size() / rowSize)) return {};
    for (std::int64_t low = 0, high = count - 1; low <= high;) {
        const std::int64_t middle = low + (high - low) / 2;
        const ByteSpan row = rows.subspan(std::size_t(middle) * rowSize, rowSize);
        const auto id = ReadAt<std::uint32_t>(row, 0);
        if (id == item) return row;
        if (id > item)
            high = middle - 1;
        else
            low = middle + 1;
    }
    return {};
}

}  // namespace

FxLook Source::Part::Look() const {
    const bool light = (src == 2 || src == 3 || src == 5) && (dst == 2 || (src == 3 && dst == 4));
    return {BlendOfCode(src), BlendOfCode(dst), light};
}

bool Source::HasRow(std::uint32_t item) { return !Find(tables->knownItems, item, 4).empty(); }

const Source::Effect* Source::TryGet(std::uint32_t item) {
    // Four bytes of item, then two for the effect. Null also when the row names an effect that the
    // JSON lacks.
    const ByteSpan row = Find(tables->itemFx, item, 6);
    return row.empty() ? nullptr : TryGetEffect(ReadAt<std::uint16_t>(row, 4));
}

const Source::Effect* Source::TryGetEffect(int effect) {
    const auto found = tables->effects.find(effect);
    return found == tables->effects.end() ? nullptr : &found->second;
}

int Source::ReverseMode(std::uint32_t item) {
    const ByteSpan row = Find(tables->reverseModes, item, 5);
    return row.empty() ? 0 : row[4];
}

Frames Source::Frames(const Part& part) {
    constexpr int MostFrames = 64;
    if (part.tex.empty() || part.numTex > MostFrames) return {};
    ZoMobile::Frames frames;
    for (int i = 0; i < part.numTex; ++i) {
        auto frame = LoadFxPicture(fmt::format("{}Textures/{}{:04}", Root, part.tex, i));
        // One missing picture gives up the whole sequence, so callers can index up to numTex.
        if (!frame) return {};
        frame->wrap = TextureWrap::Repeat;
        frames.push_back(std::move(frame));
    }
    return frames;
}

Ref<Texture> Source::TailAtlas(const Part& part) {
    // The name carries the count: "spark" with 8 pictures is "spark_atlas_8".
    if (part.numTex <= 1 || part.src != 5 || part.dst != 2) return nullptr;
    return LoadFxPicture(fmt::format("{}TailAtlases/{}_atlas_{}", Root, part.tex, part.numTex));
}

}  // namespace ZoMobile
