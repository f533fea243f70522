/*
 * Looks up skills and items in tables read from JSON sources, and derives attack, defense and
 * damage from them. Each table is loaded on first use and kept unchanged, so the pointers handed
 * out stay valid while the program runs.
 */
#include "realm/world/rules.h"

#include <algorithm>

#include "base/files.h"
#include "realm/folders.h"

namespace ZoMobile::Realm {

namespace {

std::string Source(const char* name) {
    // The name is simply appended to the folder, so it must begin with a slash.
    auto text = Files::ReadText(AssetSources().string() + name);
    if (!text) throw DataError(std::string(name) + " is missing in " + AssetSources().string());
    return *text;
}

std::map<std::uint32_t, Tools::ItemSource> ReadItems() {
    std::map<std::uint32_t, Tools::ItemSource> items;
    // If an id occurs twice, the later entry wins.
    for (auto& item : Tools::ReadItemSources(Source("/ZoItemTooltipData.items.json")).items)
        items[item.id] = std::move(item);
    return items;
}

template <class Map>
auto Find(const Map& map, std::uint32_t id) {
    auto found = map.find(id);
    return found == map.end() ? nullptr : &found->second;
}

}  // namespace

const Tools::SkillSource* FindSkill(std::uint32_t id) {
    static const auto skills =
        Tools::SkillsById(ReadJson<Tools::SkillSources>(Source("/UI/ZO/skill_main_current.skills.json")));
    return Find(skills, id);
}

const Tools::ItemSource* FindItem(std::uint32_t id) {
    static const auto items = ReadItems();
    // Clears the last three digits, so 170101005 finds 170101000.
    return Find(items, id / 1000 * 1000);
}

int UpgradeOf(std::uint32_t item) {
    const int variant = int(item % 1000);
    // Variants repeat in tens: 1 and 11 are +1, 10 and 20 are +10.
    return variant ? (variant - 1) % 10 + 1 : 0;
}

/// Each step of an upgrade adds a tenth.
static std::uint16_t Sum(const Hero& hero, int bare, int Tools::ItemSource::*value) {
    // Stops before the bag, so only worn items count. An attack of 55 at +3 adds 55 * 13 / 10 =
    // 71.
    for (std::size_t place = 0; place < BagStart; ++place)
        if (const Tools::ItemSource* item = FindItem(hero.items[place].Id))
            bare += item->*value * (10 + UpgradeOf(hero.items[place].Id)) / 10;
    return static_cast<std::uint16_t>(bare);
}
std::uint16_t AttackOf(const Hero& hero) { return Sum(hero, 120, &Tools::ItemSource::attack); }
std::uint16_t DefenseOf(const Hero& hero) { return Sum(hero, 40, &Tools::ItemSource::defense); }

int DamageOf(const Tools::SkillSource& skill) {
    // Negative life is damage; healing counts as 0.
    int damage = skill.life ? std::max(-skill.life->first, 0) : 0;
    if (skill.blow) damage += PlainDamage * skill.blow->power / 100;
    // Cut off per arrow: power 75 gives 33, and five arrows 165.
    if (skill.arrows) damage += PlainDamage * skill.arrows->power / 100 * skill.arrows->count;
    return damage;
}

ZoItemSlot NewItem(std::uint32_t id, std::uint16_t count) {
    const Tools::ItemSource* item = FindItem(id);
    return {.Id = id, .Duration = static_cast<std::int16_t>(item ? item->durability : 1), .Count = count};
}

}  // namespace ZoMobile::Realm
