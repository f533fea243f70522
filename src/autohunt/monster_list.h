#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace ZoMobile {

class NetworkTarget;

struct GenieTargetFilter {
    std::uint16_t ProtoId = 0;  ///< 0 matches nothing
    std::string Name{};
    bool On = false;
};

/// The kinds of monsters to which the hunt is restricted; with none in force it takes all.
struct GenieMonsterList {
    static constexpr int Most = 3;

    std::array<GenieTargetFilter, Most> targetFilters;
    int targetRows = 1;  ///< in use: 1 to 3

    bool Admits(std::uint16_t prototype) const;

    // The main window's edits. The target may be null.
    struct Outcome {
        bool changed = false;
        std::string status;
    };
    Outcome AddTargetFilter(const NetworkTarget* target);
    /// The selected row if that is on, else the last one that is. False when none is on.
    bool DeleteFilter(int selected);

    // The quick bar's row buttons.
    /// False for the id of any other button.
    bool HandleTargetClick(std::string_view id, const NetworkTarget* target);
    bool IsTargetFilterOn(std::string_view id) const;
    static bool IsHiddenTargetRow(std::string_view id, int shownRows);

private:
    void CaptureOrClear(std::size_t row, const NetworkTarget* target);
    /// The next row takes its place, if that is on.
    bool PullUp(std::size_t row);
};

}  // namespace ZoMobile
