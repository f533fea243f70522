/*
 * Maps a class number to an icon index by family and nation, and loads the sprite for that index
 * on demand into one shared table.
 */
#include "windows/party/class_icons.h"

#include <array>

#include "catalogs/combat_skill_rules.h"
#include "catalogs/lazy_table.h"
#include "character/character_class.h"
#include "content/content_resources.h"

namespace ZoMobile {

int ClassFamily(std::uint16_t classId) {
    return IsYsgar(classId) ? ClassFamilies - 1 : int(ZoCombatSkillRules::LineOf(classId)) - 1;
}

int ClassIconIndex(std::uint16_t classId) {
    // The hundreds give the nation: 2xx with family 2 leads to icon 7.
    const int family = ClassFamily(classId), nation = classId / 100;
    return family < 0 || nation < 1 || nation > 2 ? -1 : family + (nation - 1) * ClassFamilies;
}

Ref<Sprite> ClassIcon(int index) {
    static LazyTable<std::array<Ref<Sprite>, ClassIcons>> icons;
    if (index < 0 || index >= ClassIcons) return nullptr;
    Ref<Sprite>& icon = (*icons)[index];
    // A failed load leaves the slot empty, so the next call tries again.
    if (!icon)
        if (auto texture = ZoContentResources::Load<Texture>("UI/ZO/class_" + std::to_string(index)))
            icon = Sprite::Whole(texture);
    return icon;
}

}  // namespace ZoMobile
