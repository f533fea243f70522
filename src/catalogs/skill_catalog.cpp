/*
 * Builds the skill table from one main text table and six side tables, and answers questions about
 * it: the skills of a class, the skill behind a consumable, and the icon files to try. Loading
 * first creates a skill for each valid main row; side rows then only add to skills that exist, in
 * the order in which their tables are listed. The map has no order of its own, so searches and
 * lists order their results by id. Icon names come from a separate lazy table.
 */
#include "catalogs/skill_catalog.h"

#include <fmt/format.h>

#include <algorithm>
#include <unordered_map>

#include "base/text.h"
#include "catalogs/combat_skill_rules.h"
#include "catalogs/items/consumable_catalog.h"
#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"

namespace ZoMobile {

namespace {

using Skill = ZoSkillCatalog::Skill;
using Table = std::unordered_map<std::uint32_t, Skill>;

using IconNames = std::unordered_map<std::uint32_t, std::string>;

// The two ranges overlap from 400001 to 499999. They serve different tests: the first bounds the
// list in For, the second the potions in IsRecoveryPotion.
constexpr std::uint32_t LastClassSkill = 499'999, FirstItemSkill = 400'001;

// An unreadable or missing number reads as 0, so only the columns that are checked separately can
// make a row invalid.
int Number(const TableRow& row, std::size_t column) { return row.TryNumber<int>(column).value_or(0); }
int Positive(const TableRow& row, std::size_t column) { return std::max(Number(row, column), 0); }

// ---- The main table

std::optional<Skill> ReadSkill(const TableRow& row) {
    constexpr std::size_t columns = 37;
    const auto id = row.TryNumber<std::uint32_t>(0);
    // Without an id, a requirement and a category the row is dropped. Zeros in their place would
    // make a skill that is open to everyone.
    const auto required = row.TryNumber<int>(15), category = row.TryNumber<int>(16);
    if (row.Size() != columns || !id || !required || !category) return std::nullopt;
    Skill skill;
    skill.Id = *id;
    skill.Name = row.Text(2);
    skill.Description = row.Text(3);
    skill.CastAnimation = Number(row, 4);
    skill.ReleaseAnimation = Number(row, 5);
    skill.CasterFx = Number(row, 7);
    skill.CasterPart = Number(row, 8);
    skill.CasterFxSecond = Number(row, 9);
    skill.ProjectileFx = Number(row, 11);
    skill.TargetFx = Number(row, 12);
    skill.TargetPart = Number(row, 13);
    skill.Moral = Number(row, 14);
    skill.Required = *required;
    // Only the last digit counts, so 25 becomes category 5. For uses it as an index into the skill
    // points.
    skill.Category = *category % 10;
    skill.Mana = Number(row, 17);
    skill.UseItem = static_cast<std::uint32_t>(Positive(row, 21));
    skill.CastTime = Number(row, 22);
    skill.Cooldown = Number(row, 23);
    skill.PrimaryType = Number(row, 28);
    skill.SecondaryType = Number(row, 29);
    skill.Range = Number(row, 30);
    return skill;
}

// ---- What the kinds of effect add

void AddBlow(Skill& skill, const TableRow& row) {
    constexpr std::size_t columns = 6, firstMotion = 3;
    constexpr int mostMotions = 3, lastMotion = 154;
    if (row.Size() < columns) return;
    auto isMotion = [&](int motion) { return motion >= 1 && motion <= lastMotion; };
    skill.ActionDelay = Number(row, 1);
    // At most three motions are read. A count of 0 or less still gives one motion if the first
    // motion column holds a valid one; a count of 5 is cut to 3, and motions outside 1 to 154 are
    // left out.
    int count = std::min(Number(row, 2), mostMotions);
    if (count <= 0) count = isMotion(Number(row, firstMotion)) ? 1 : 0;
    // A second row for the same skill replaces the motions instead of extending them.
    skill.ComboAnimations.clear();
    for (int i = 0; i < count; ++i)
        if (int motion = Number(row, firstMotion + std::size_t(i)); isMotion(motion))
            skill.ComboAnimations.push_back(motion);
}

void AddArrows(Skill& skill, const TableRow& row) {
    skill.ProjectileCount = std::max(Number(row, 1), 1);
    skill.Type2SuccessType = Number(row, 2);
}

void AddRestoring(Skill& skill, const TableRow& row) {
    skill.Type3Duration = Positive(row, 1);
    skill.Type3DirectType = Number(row, 2);
    skill.Type3FirstDamage = Number(row, 3);
    skill.Type3TimeDamage = Number(row, 4);
    skill.AreaRadius = Positive(row, 5);
}

void AddBuff(Skill& skill, const TableRow& row) {
    skill.Type4Duration = Positive(row, 1);
    skill.Type4BuffType = Positive(row, 2);
    // The larger radius wins: 8 from the restoring table and 5 from this one leave 8.
    skill.AreaRadius = std::max(skill.AreaRadius, Number(row, 3));
}

void AddRange(Skill& skill, const TableRow& row) { skill.Type2RangePercent = Positive(row, 1); }

void ReplaceTargetEffect(Skill& skill, const TableRow& row) {
    // Here 0 is a valid replacement if it is written out, so the number is tested for being
    // readable, not for its value.
    if (auto effect = row.TryNumber<int>(1); effect && row.Size() == 2) skill.TargetFx = *effect;
}

struct SideTable {
    const char* path;
    void (*add)(Skill&, const TableRow&);
};
// The order matters for the area radius. AddRestoring overwrites it and AddBuff keeps the larger
// value, so with these two swapped the radius of a buff would be lost.
constexpr SideTable SideTables[] = {
    {"UI/ZO/skill_type1_current", AddBlow},       {"UI/ZO/skill_type2_current", AddArrows},
    {"UI/ZO/skill_type3_current", AddRestoring},  {"UI/ZO/skill_type4_current", AddBuff},
    {"UI/ZO/skill_type2_range_source", AddRange}, {"UI/ZO/skill_source_fx_overrides", ReplaceTargetEffect},
};

Table Load() {
    Table table;
    auto rows = ReadTabTable("UI/ZO/skill_main_current");
    if (!rows) return table;
    for (const TableRow& row : *rows)
        if (auto skill = ReadSkill(row)) table.insert_or_assign(skill->Id, std::move(*skill));
    // A missing side table is passed over, and its fields keep their earlier values.
    for (const SideTable& side : SideTables) {
        auto more = ReadTabTable(side.path);
        if (!more) continue;
        for (const TableRow& row : *more) {
            auto id = row.TryNumber<std::uint32_t>(0);
            auto skill = id && row.Size() >= 2 ? table.find(*id) : table.end();
            if (skill != table.end()) side.add(skill->second, row);
        }
    }
    return table;
}

LazyTable<Table> loaded{Load};

const Table& All() { return *loaded; }

/// The row with the smallest id that fits.
template <class Test>
const Skill* First(const Test& fits) {
    const Skill* first = nullptr;
    // The id is compared before the test runs, which saves calls. The walk must still cover the
    // whole map, because its order says nothing about the ids.
    for (const auto& [id, skill] : All())
        if ((!first || id < first->Id) && fits(skill)) first = &skill;
    return first;
}

}  // namespace

const Skill* ZoSkillCatalog::TryGet(std::uint32_t id) {
    auto found = All().find(id);
    return found == All().end() ? nullptr : &found->second;
}

bool ZoSkillCatalog::Empty() { return All().empty(); }

std::string_view ZoSkillCatalog::LoadedName(std::uint32_t id) {
    // Asking for a name here must not start a read, so a table that is not loaded yet gives an
    // empty name.
    if (!loaded.IsRead()) return {};
    const Skill* skill = TryGet(id);
    return skill ? std::string_view(skill->Name) : std::string_view();
}

std::vector<Skill> ZoSkillCatalog::For(int classId, int level, std::span<const std::uint8_t> skillPoints) {
    std::vector<Skill> skills;
    for (const auto& [id, row] : All()) {
        // The thousands of the id are the class: skill 105520 belongs to class 105.
        if (id > LastClassSkill || int(id / 1000) != classId) continue;
        const auto category = std::size_t(row.Category);
        if (row.Category != 0 && (row.Category < 5 || row.Category > 8)) continue;
        // Category 0 is measured against the character's level, categories 5 to 8 against the
        // points at that same index. If the span is too short, the points count as 0.
        const int reached = row.Category == 0               ? level
                            : category < skillPoints.size() ? skillPoints[category]
                                                            : 0;
        skills.push_back(row);
        // The flag is set on the copy, so the shared table does not depend on any one character.
        skills.back().Unlocked = reached >= row.Required;
    }
    std::sort(skills.begin(), skills.end(), [](const Skill& a, const Skill& b) { return a.Id < b.Id; });
    return skills;
}

// ---- Kinds of skills

bool ZoSkillCatalog::IsRecovery(const Skill& skill, bool mana) {
    constexpr int life = 1, manaType = 2;
    // Life may also come back over time alone, but mana needs a first amount above 0.
    return ZoCombatSkillRules::HasType(skill, 3) && skill.Type3DirectType == (mana ? manaType : life) &&
           (skill.Type3FirstDamage > 0 || (!mana && skill.Type3TimeDamage > 0));
}

bool ZoSkillCatalog::IsRecoveryPotion(const Skill& skill) {
    return skill.Id >= FirstItemSkill && skill.UseItem != 0 && skill.Moral == ZoCombatSkillRules::OnSelf &&
           skill.PrimaryType == 3 && skill.SecondaryType == 0 &&
           (skill.Type3DirectType == 1 || skill.Type3DirectType == 2) && skill.Type3FirstDamage > 0;
}

bool ZoSkillCatalog::UsesGroundPoint(const Skill& skill) {
    return ZoCombatSkillRules::IsAreaOnGround(skill) && !ZoCombatSkillRules::IsStomp(skill);
}

const Skill* ZoSkillCatalog::TryGetConsumable(std::uint32_t itemId, bool mana) {
    auto restores = [&](const Skill& skill) {
        return skill.Moral == ZoCombatSkillRules::OnSelf && IsRecovery(skill, mana);
    };
    const Skill* known = ZoConsumableCatalog::TryGetSkill(itemId);
    // The skill from the consumable catalog is taken only if it is bound to no item or to this
    // one, and restores what was asked for. Otherwise the lowest matching id in the table decides.
    if (known && (known->UseItem == 0 || known->UseItem == itemId) && restores(*known)) return known;
    return First([&](const Skill& skill) { return skill.UseItem == itemId && restores(skill); });
}

// ---- Pictures

static IconNames LoadIconNames() {
    IconNames names;
    auto rows = ReadTabTable("UI/ZO/skill_icon_sources");
    if (!rows) return names;
    for (const TableRow& row : *rows) {
        auto id = row.TryNumber<std::uint32_t>(0);
        if (row.Size() != 2 || !id) continue;
        std::string_view name = row.Text(1);
        // The name becomes part of a path in IconPaths. Without slashes, backslashes and dots it
        // can only mean an entry directly in the icon folder.
        if (name.starts_with("skillicon_") && name.find_first_of("/\\.") == name.npos)
            names.insert_or_assign(*id, name);
    }
    return names;
}

static LazyTable<IconNames> iconNames{LoadIconNames};

// The paths go from the best match to the placeholder. Skill 105557 has number 57 and group 1055,
// so after a listed name come "skillicon_57_1055" and "skillicon_57_1050". A group that already
// ends in 0 gives the same path twice.
std::vector<std::string> ZoSkillCatalog::IconPaths(const Skill& skill) {
    std::vector<std::string> paths;
    auto add = [&](std::string_view name) { paths.push_back(fmt::format("ZoSkillIcons/{}", name)); };
    const std::uint32_t number = skill.Id % 100, group = skill.Id / 100;
    auto addNumbered = [&](std::uint32_t from) { add(fmt::format("skillicon_{:02}_{:04}", number, from)); };
    if (auto named = iconNames->find(skill.Id); named != iconNames->end()) add(named->second);
    addNumbered(group);
    addNumbered(group / 10 * 10);
    // The same skill of another class.
    if (const Skill* alias = First([&](const Skill& other) {
            return other.Id != skill.Id && other.Id % 100 == number &&
                   SameIgnoringCase(other.Name, skill.Name);
        }))
        addNumbered(alias->Id / 100);
    add("skillicon_noimage");
    return paths;
}

void ZoSkillCatalog::Use(std::vector<Skill> rows) {
    // An empty table has to be put in first, otherwise the access in the loop would read the
    // files. If rows share an id, the last one stays.
    loaded.Use({});
    for (Skill& row : rows) loaded->insert_or_assign(row.Id, std::move(row));
}

void ZoSkillCatalog::Reset() {
    loaded.Reset();
    iconNames.Reset();
}

}  // namespace ZoMobile
