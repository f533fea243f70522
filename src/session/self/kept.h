#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace ZoMobile {

/// What the settings keep for each character. All of it stands in this one list, so that it stays with a
/// character that gets another name.
enum class Kept : std::uint8_t {
    Hotbar,
    FirstHotbar,  ///< from before slots could be moved
    HotbarInOrder,
    HotbarMovedUp,
    HotbarButtons,
    Hunt,
    SkippedLoot,
    BlockedPlayers,
    MutedPlayers,
    TimedItemsTold,
    BlockedExchanges,
    End
};

/// The key of one value, or the start of several that go on with a point.
std::string KeptUnder(Kept what, std::string_view character);
void RenameKept(std::string_view character, std::string_view to);

/// A list of items that the player does not want: at most 300, and never gold.
std::vector<std::uint32_t> KeptItems(Kept what, std::string_view character);
void KeepItems(Kept what, std::string_view character, const std::vector<std::uint32_t>& items);

}  // namespace ZoMobile
