/*
 * Builds settings keys from a fixed start and a character's name, moves them when that name
 * changes, and stores item lists under them as numbers with commas between. Reading a list filters
 * it, while writing stores it as given.
 */
#include "session/self/kept.h"

#include <algorithm>
#include <iterator>

#include "base/numbers.h"
#include "base/settings.h"
#include "base/text.h"
#include "session/items/item_slot.h"

namespace ZoMobile {

namespace {

struct Key {
    std::string_view start;
    bool anyCase = false;
};
// The rows must stand in the order of Kept, whose values index them. The assertion below compares
// only the counts, so two swapped rows would compile and mix up the stored values.
constexpr Key Keys[] = {{"ZoMobile.Hotbar.v2."},
                        {"ZoMobile.SkillSlot."},
                        {"ZO.HotbarGrid.v1."},
                        {"ZO.HotbarGrid.v2."},
                        {"ZoMobile.Hotbar.Controls.v1."},
                        {"ZoGenie."},
                        {"ZO.DropBlock."},
                        {"ZO.Hub.Block.", true},
                        {"ZO.Hub.Mute.", true},
                        {"ZO.TempItems.Skip."},
                        {"ZO.ChaoticBlock."}};
static_assert(std::size(Keys) == std::size_t(Kept::End));

}  // namespace

std::string KeptUnder(Kept what, std::string_view character) {
    const Key& key = Keys[std::size_t(what)];
    // With anyCase, "Abc" and "ABC" share one key.
    return std::string(key.start) + (key.anyCase ? LowerInvariant(character) : std::string(character));
}

void RenameKept(std::string_view character, std::string_view to) {
    for (std::size_t i = 0; i < std::size(Keys); ++i)
        Settings::Move(KeptUnder(Kept(i), character), KeptUnder(Kept(i), to));
    Settings::Save();
}

std::vector<std::uint32_t> KeptItems(Kept what, std::string_view character) {
    constexpr std::size_t most = 300;
    std::vector<std::uint32_t> items;
    const std::string stored = Settings::GetText(KeptUnder(what, character));
    for (std::string_view piece : Split(stored, ',')) {
        // The wide type lets numbers beyond 32 bits be seen and dropped instead of wrapping. Text
        // that is no number becomes 0 and is dropped too: "5,x,5,7" gives 5 and 7.
        const std::int64_t id = ParseInteger(piece).value_or(0);
        if (id > 0 && id <= 0xFFFFFFFF && id != GoldItemId && items.size() < most &&
            std::ranges::count(items, id) == 0)
            items.push_back(static_cast<std::uint32_t>(id));
    }
    return items;
}

void KeepItems(Kept what, std::string_view character, const std::vector<std::uint32_t>& items) {
    std::vector<std::string> ids;
    for (std::uint32_t id : items) ids.push_back(std::to_string(id));
    Settings::SetText(KeptUnder(what, character), Join(ids, ","));
    Settings::Save();
}

}  // namespace ZoMobile
