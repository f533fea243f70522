#include "session/self/kept.h"

#include <iterator>

#include "base/settings.h"
#include "base/text.h"

namespace ZoMobile {

namespace {

struct Key {
    std::string_view start;
    bool anyCase = false;
};
constexpr Key Keys[] = {{"ZoMobile.Hotbar.v2."}, {"ZoMobile.SkillSlot."},          {"ZO.HotbarGrid.v1."},
                        {"ZO.HotbarGrid.v2."},   {"ZoMobile.Hotbar.Controls.v1."}, {"ZoGenie."},
                        {"ZO.DropBlock."},       {"ZO.Hub.Block.", true},          {"ZO.Hub.Mute.", true},
                        {"ZO.TempItems.Skip."}};
static_assert(std::size(Keys) == std::size_t(Kept::End));

}  // namespace

std::string KeptUnder(Kept what, std::string_view character) {
    const Key& key = Keys[std::size_t(what)];
    return std::string(key.start) + (key.anyCase ? LowerInvariant(character) : std::string(character));
}

void RenameKept(std::string_view character, std::string_view to) {
    for (std::size_t i = 0; i < std::size(Keys); ++i)
        Settings::Move(KeptUnder(Kept(i), character), KeptUnder(Kept(i), to));
    Settings::Save();
}

}  // namespace ZoMobile
