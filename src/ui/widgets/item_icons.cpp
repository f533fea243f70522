/*
 * Finds an item's picture as a 45 pixel cutout of a sheet and keeps it by item id, either plain or
 * enlarged threefold. Get asks its cache first; on a miss Create has FindCell turn the id into a
 * sheet and a cell number, by way of an override or the item's visual, and cuts the sprite.
 * GetSharp builds on Get and enlarges what that returns. The caches and the index tables stay
 * until Reset drops them.
 */
#include "ui/widgets/item_icons.h"

#include <optional>
#include <set>
#include <string>
#include <unordered_map>

#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/items/item_visuals.h"
#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"
#include "content/content_resources.h"
#include "engine/canvas/effects.h"
#include "engine/canvas/label.h"
#include "engine/scene/scene_object.h"
#include "ui/widgets/icon_sharpen.h"

namespace ZoMobile {

namespace {

// The grid steps by 64 pixels, but only the upper left 45 x 45 of a cell is cut out.
constexpr int CellSize = 64, ShownSize = 45;
const std::string Folder = "UI/ItemIcons/";

struct Cell {
    int sheet, number;
};
struct Index {
    std::unordered_map<std::string, Cell> cells;                ///< by the name of the item's model
    std::unordered_map<std::uint32_t, std::int32_t> overrides;  ///< base item to the resource that it shows
};
struct Icons {
    std::unordered_map<std::uint32_t, Ref<Sprite>> plain, sharp;
    std::set<std::uint32_t> missing;
};
LazyTable<Icons> icons;

Index LoadIndex() {
    Index index;
    if (auto rows = ReadTabTable(Folder + "itemicon_overrides"))
        for (const TableRow& row : *rows) {
            auto item = row.TryNumber<std::uint32_t>(0);
            auto resource = row.TryNumber<std::int32_t>(1);
            // A row of another width or with an unreadable number is skipped; of two for one item
            // the later wins.
            if (row.Size() == 2 && item && resource) index.overrides[*item] = *resource;
        }
    auto rows = ReadTabTable(Folder + "itemicons_index");
    if (!rows) Log::Warn("ZOMOBILE_ITEMICON: itemicons_index bulunamadi");
    for (const TableRow& row : rows.value_or(std::vector<TableRow>())) {
        auto sheet = row.TryNumber<int>(1), number = row.TryNumber<int>(2);
        if (row.Size() == 3 && sheet && number) index.cells[std::string(row.Text(0))] = {*sheet, *number};
    }
    return index;
}

LazyTable<Index> cellIndex{LoadIndex};

std::optional<Cell> FindCell(std::uint32_t itemId) {
    const Index& index = *cellIndex;
    auto cell = [&](const std::string& stem) {
        auto found = index.cells.find(stem);
        return found == index.cells.end() ? std::nullopt : std::optional(found->second);
    };
    // Items that differ only in their last three digits share an override: 120005 looks for
    // 120000. If its resource has no cell, the item's own visual decides.
    if (auto known = index.overrides.find(itemId / 1000 * 1000); known != index.overrides.end())
        if (auto found = cell(ZoItemVisualDatabase::StemOf(known->second))) return found;
    auto visual = ZoItemVisualDatabase::TryGet(itemId);
    return visual ? cell(LowerInvariant(visual->ResourceStem())) : std::nullopt;
}

Ref<Sprite> Create(std::uint32_t itemId) {
    auto cell = FindCell(itemId);
    if (!cell) return nullptr;
    auto sheet = ZoContentResources::Load<Texture>(Folder + "itemicons_" + std::to_string(cell->sheet));
    const int columns = sheet ? sheet->Width() / CellSize : 0;
    if (columns == 0 || cell->number < 0) return nullptr;
    // Cells are numbered from the upper left, pixels from the lower left.
    const int row = cell->number / columns, x = cell->number % columns * CellSize;
    if (row > sheet->Height() / CellSize) return nullptr;
    // On a sheet of 512 x 512, number 13 is row 1, column 5: x is 320 and y is 512 - 64 - 45 =
    // 403. A last row cut short still serves while 45 pixels of it are there; otherwise y is
    // negative.
    const int y = sheet->Height() - row * CellSize - ShownSize;
    if (y < 0) return nullptr;
    return Sprite::Make(sheet, {float(x), float(y), ShownSize, ShownSize});
}

}  // namespace

void StyleCount(Label& label, float scale) {
    TextStyle style = label.Style();
    style.size = RoundEven(13 * scale);
    style.bold = true;
    style.wrap = false;
    label.SetStyle(style);
    label.SetColor({1, 0.96f, 0.78f, 1});
    label.Owner().GetOrAdd<Outline>().Set({0, 0, 0, 1}, {1.4f, -1.4f});
}

Ref<Sprite> ZoItemIcons::Get(std::uint32_t itemId) {
    if (!itemId) return nullptr;
    if (auto known = icons->plain.find(itemId); known != icons->plain.end()) return known->second;
    if (auto icon = Create(itemId)) return icons->plain[itemId] = icon;
    // Failures are not kept in the cache, so the next call tries again; the set holds the log to
    // one line for an item and twelve in all.
    constexpr std::size_t mostReports = 12;
    if (icons->missing.size() < mostReports && icons->missing.insert(itemId).second)
        Log::Warn("ZOMOBILE_ITEMICON_MISSING: item={} base={}", itemId, itemId / 1000 * 1000);
    return nullptr;
}

Ref<Sprite> ZoItemIcons::GetSharp(std::uint32_t itemId) {
    if (!itemId) return nullptr;
    if (auto known = icons->sharp.find(itemId); known != icons->sharp.end()) return known->second;
    auto icon = Get(itemId);
    if (!icon) return nullptr;
    constexpr int factor = 3;
    auto large = ZoIconSharpen::Upscale(icon->Picture(), icon->Pixels(), factor, 0.55f);
    // What cannot be enlarged is kept as the plain icon, so that it is not tried again.
    if (!large) return icons->sharp[itemId] = icon;
    large->ReleasePixels();
    return icons->sharp[itemId] = Sprite::Whole(large);
}

void ZoItemIcons::Reset() {
    icons.Reset();
    cellIndex.Reset();
}

}  // namespace ZoMobile
