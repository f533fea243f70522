#pragma once

#include "realm/world/beings.h"
#include "tools/tables/item_source.h"
#include "tools/tables/skill_source.h"

namespace ZoMobile::Realm {

// What skills and items do, from the sources of the client's own tables. Null for what stands in none.

const Tools::SkillSource* FindSkill(std::uint32_t id);
/// Variants are what their base is.
const Tools::ItemSource* FindItem(std::uint32_t id);

/// +1 to +10; 0 for what has not been upgraded.
int UpgradeOf(std::uint32_t item);
/// What a hero's clothes and weapons make of it.
std::uint16_t AttackOf(const Hero& hero);
std::uint16_t DefenseOf(const Hero& hero);

/// Of a blow without a skill.
constexpr int PlainDamage = 45;
/// 0 for skills that do none.
int DamageOf(const Tools::SkillSource& skill);

// Items that the realm hands out; what they are stands in the client's item table.
constexpr std::uint32_t GoldItem = 900'000'000;
constexpr std::uint32_t LifePotion = 389'010'000, ManaPotion = 389'030'000;
constexpr std::uint32_t Bow = 170'101'000, Arrow = 391'010'000, SoulStone = 379'062'000;
constexpr std::uint32_t ExtensionItem = 800'022'000;

/// Whole, as when it was bought.
ZoItemSlot NewItem(std::uint32_t id, std::uint16_t count = 1);

}  // namespace ZoMobile::Realm
