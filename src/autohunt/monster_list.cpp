/*
 * Restricts the hunt to at most three kinds of monsters, known by prototype number. The main
 * window edits through AddTargetFilter and DeleteFilter, the quick bar through button ids, and
 * both work on the same rows and the same row count. Admits reads only rows within that count, so
 * an edit has to keep the count in step with the rows it fills or moves.
 */
#include "autohunt/monster_list.h"

#include <algorithm>
#include <optional>

#include "actors/network_target.h"

namespace ZoMobile {

namespace {

// The position in this array is the row index, so the order must follow the rows.
constexpr std::string_view RowButtons[] = {"btn_TargetOneOn", "btn_TargetTwoOn", "btn_TargetSamOn"};

// Players and prototype 0 give no row. A nameless monster of prototype 150 is listed as "150".
std::optional<GenieTargetFilter> RowFor(const NetworkTarget* target) {
    if (!target || !target->IsNpc || !target->DropProtoId) return std::nullopt;
    const std::string& name = target->DisplayName();
    return GenieTargetFilter{target->DropProtoId, name.empty() ? std::to_string(target->DropProtoId) : name,
                             true};
}

}  // namespace

bool GenieMonsterList::Admits(std::uint16_t prototype) const {
    bool restricted = false;
    for (int i = 0; i < std::min(targetRows, Most); ++i) {
        const GenieTargetFilter& row = targetFilters[std::size_t(i)];
        // An empty row neither admits nor restricts. With 150 as the only filled row, 151 is
        // refused; with no filled row, everything is admitted.
        if (!row.On || !row.ProtoId) continue;
        if (row.ProtoId == prototype) return true;
        restricted = true;
    }
    return !restricted;
}

GenieMonsterList::Outcome GenieMonsterList::AddTargetFilter(const NetworkTarget* target) {
    const auto added = RowFor(target);
    if (!added) return {false, "Önce bir canavar seç, sonra + bas"};
    for (int i = 0; i < Most; ++i) {
        GenieTargetFilter& row = targetFilters[std::size_t(i)];
        if (row.On && row.ProtoId == added->ProtoId) return {false, "Bu canavar zaten listede"};
        if (row.On) continue;
        row = *added;
        // Filling index 1 while the count is 1 raises it to 2, or Admits would not read the new
        // row. Refilling a lower row leaves the count alone.
        targetRows = std::max(targetRows, i + 1);
        return {true, row.Name + " listeye eklendi"};
    }
    return {false, "Liste dolu (en fazla 3 canavar)"};
}

bool GenieMonsterList::DeleteFilter(int selected) {
    auto isOn = [this](int row) { return row >= 0 && row < Most && targetFilters[std::size_t(row)].On; };
    // Searches from the bottom up and ends at -1 when no row is on.
    if (!isOn(selected))
        for (selected = Most - 1; selected >= 0 && !isOn(selected);) --selected;
    if (selected < 0) return false;
    // Deleting the first of A, B, C gives B, C, C, because the flag and number of the last row are
    // merely copied; clearing the back removes that double.
    std::move(targetFilters.begin() + selected + 1, targetFilters.end(), targetFilters.begin() + selected);
    targetFilters.back() = {};
    // At least one row stays in use, even with an empty list.
    targetRows = std::max(1, int(std::ranges::count(targetFilters, true, &GenieTargetFilter::On)));
    return true;
}

bool GenieMonsterList::HandleTargetClick(std::string_view id, const NetworkTarget* target) {
    if (id == "btn_TargetOneAdd") {
        if (targetFilters[0].On && targetRows < Most) targetRows = 2;
    } else if (id == "btn_TargetTwoAdd") {
        if (targetFilters[1].On) targetRows = Most;
    } else if (id == "btn_TargetOneReturn") {
        targetRows = 1;
        // A, B, C become B, C and an empty row, and the count of 1 leaves only B in force. If the
        // second row is off, nothing moves and the first keeps its monster.
        if (PullUp(0)) PullUp(1);
    } else if (id == "btn_TargetTwoReturn") {
        targetRows = 2;
        PullUp(1);
    } else if (const auto* button = std::ranges::find(RowButtons, id); button != std::end(RowButtons)) {
        CaptureOrClear(std::size_t(button - RowButtons), target);
    } else {
        return false;
    }
    return true;
}

bool GenieMonsterList::PullUp(std::size_t row) {
    if (!targetFilters[row + 1].On) return false;
    targetFilters[row] = std::exchange(targetFilters[row + 1], {});
    return true;
}

void GenieMonsterList::CaptureOrClear(std::size_t row, const NetworkTarget* target) {
    // Rows fill from the top and clear from the bottom: a row needs a filled one above it to be
    // changed, and a filled one below it prevents clearing.
    if (row > 0 && !targetFilters[row - 1].On) return;
    if (!targetFilters[row].On)
        targetFilters[row] = RowFor(target).value_or(targetFilters[row]);
    else if (row + 1 == Most || !targetFilters[row + 1].On)
        targetFilters[row] = {};
}

bool GenieMonsterList::IsTargetFilterOn(std::string_view id) const {
    const auto* button = std::ranges::find(RowButtons, id);
    return button != std::end(RowButtons) && targetFilters[std::size_t(button - RowButtons)].On;
}

bool GenieMonsterList::IsHiddenTargetRow(std::string_view id, int shownRows) {
    return (shownRows < 2 && (id == "TargetTwo" || id == "str_NameTwo" || id.starts_with("btn_TargetTwo"))) ||
           (shownRows < 3 && (id == "TargetSam" || id == "str_NameSam" || id.starts_with("btn_TargetSam")));
}

}  // namespace ZoMobile
