/*
 * Turns skill descriptions into the tab-separated text tables of the client. ForClassSkills
 * spreads each skill over both nations and the classes of its line and makes the ids; SkillsById
 * collects these with the skills of items and refuses an id used twice. WriteSkillTables walks
 * that map, so its rows come in order of id, and writes a main row for each skill and further rows
 * for its kinds of effect.
 */
#include "tools/tables/skill_source.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>

#include "base/text.h"

namespace ZoMobile::Tools {

namespace {

int MoralOf(const SkillSource& skill) {
    static const std::map<std::string_view, int> morals = {
        {"self", 1}, {"friend", 2}, {"party", 4}, {"foe", 7}, {"ground", 10}, {"fallen", 25}, {"buff", 240}};
    auto found = morals.find(skill.on);
    if (found == morals.end()) throw DataError(skill.name + " cannot be used on " + skill.on);
    return found->second;
}

/// The first kind of effect leads; the client knows two of each skill.
std::vector<int> TypesOf(const SkillSource& skill) {
    std::vector<int> types;
    if (skill.blow) types.push_back(1);
    if (skill.arrows) types.push_back(2);
    if (skill.life) types.push_back(3);
    if (skill.buff) types.push_back(4);
    if (skill.revives) types.push_back(5);
    // A skill on "buff" may do without any part, since making a buff last longer is its effect.
    if ((types.empty() && skill.on != "buff") || types.size() > 2)
        throw DataError(skill.name + " has no effect, or too many");
    // Zeros fill the free places: blow and life give 1 and 3, a buff alone gives 4 and 0.
    types.resize(2);
    return types;
}

int Tenths(float seconds) { return static_cast<int>(std::lround(seconds * 10)); }

std::string MainRow(std::uint32_t id, const SkillSource& skill) {
    // Columns count from 0, and those not set below stay "0", so the row has its full width of 37.
    std::array<std::string, 37> columns;
    columns.fill("0");
    auto set = [&](std::size_t column, std::int64_t value) { columns[column] = std::to_string(value); };
    const auto types = TypesOf(skill);
    set(0, id);
    // Goes in as it is, so neither name nor text may hold a tab or a line break.
    columns[2] = skill.name;
    columns[3] = skill.text;
    set(4, skill.castMotion);
    set(5, skill.releaseMotion);
    set(7, skill.effects.cast);
    set(8, skill.effects.from);
    set(9, skill.effects.release);
    set(11, skill.flight);
    set(12, skill.effects.hit);
    set(13, skill.effects.on);
    set(14, MoralOf(skill));
    set(15, skill.required);
    set(16, skill.category);
    set(17, skill.mana);
    set(21, skill.useItem);
    set(22, Tenths(skill.cast));
    set(23, Tenths(skill.cooldown));
    set(28, types[0]);
    set(29, types[1]);
    set(30, skill.range);
    std::string row = Join({columns.begin(), columns.end()}, "\t") + "\n";
    return row;
}

/// Calls with a line, a skill and its id, for every class that has it.
template <class Visitor>
void ForClassSkills(const SkillSources& sources, Visitor visit) {
    // Nation 100, class 5 and number 505 make the id 105505, so numbers must stay below 1000 to
    // keep clear of the next class. A class that a skill names but its line lacks is not visited.
    for (const SkillLine& line : sources.lines)
        for (std::uint32_t nation : {100u, 200u})
            for (std::uint32_t code : line.classes)
                for (const SkillSource& skill : line.skills)
                    if (skill.classes.empty() || std::ranges::count(skill.classes, code))
                        visit(line, skill, (nation + code) * 1000 + skill.number);
}

}  // namespace

std::map<std::uint32_t, SkillSource> SkillsById(const SkillSources& sources) {
    std::map<std::uint32_t, SkillSource> skills;
    auto add = [&](std::uint32_t id, const SkillSource& skill) {
        // emplace keeps the first skill and reports the second, where an assignment would replace
        // it unseen.
        if (!skills.emplace(id, skill).second)
            throw DataError(skill.name + " has the number of another skill");
    };
    ForClassSkills(sources,
                   [&](const SkillLine&, const SkillSource& skill, std::uint32_t id) { add(id, skill); });
    for (const SkillSource& skill : sources.items) add(skill.number, skill);
    return skills;
}

std::string SkillIconName(const SkillLine& line, const SkillSource& skill) {
    return fmt::format("skillicon_{}_{:03}", line.name, skill.number);
}

std::map<std::string, Bytes> WriteSkillTables(const SkillSources& sources) {
    std::string main, blows, arrows, ranges, life, buffs, uses, icons;
    for (const auto& [id, skill] : SkillsById(sources)) {
        main += MainRow(id, skill);
        if (skill.blow) {
            std::vector<int> motions = skill.blow->motions;
            // Counted before resize, which fills the list up to three or cuts it; the motion 4
            // alone gives count 1 and then 4, 0, 0.
            const std::size_t count = motions.size();
            motions.resize(3);
            blows += fmt::format("{}\t{}\t{}\t{}\t{}\t{}\n", id, skill.blow->delay, count, motions[0],
                                 motions[1], motions[2]);
        }
        if (skill.arrows) {
            arrows += fmt::format("{}\t{}\t0\n", id, skill.arrows->count);
            ranges += fmt::format("{}\t{}\n", id, skill.arrows->rangePercent);
        }
        // The radius of an area stands in this table whatever the skill does.
        if (skill.life || skill.radius) {
            // A radius without life takes the default values: radius 5 gives 0, 1, 0, 0, 5 after
            // the id.
            const SkillLife change = skill.life.value_or(SkillLife());
            life += fmt::format("{}\t{}\t{}\t{}\t{}\t{}\n", id, change.seconds, change.mana ? 2 : 1,
                                change.first, change.each, skill.radius);
        }
        if (skill.buff) buffs += fmt::format("{}\t{}\t{}\t0\n", id, skill.buff->seconds, skill.buff->kind);
    }
    for (const SkillSource& skill : sources.items)
        if (skill.useItem) uses += fmt::format("{}\t{}\n", skill.useItem, skill.number);
    // The icon's name needs the line, which SkillsById drops, so the classes are gone through
    // again; skills of items get no row.
    ForClassSkills(sources, [&](const SkillLine& line, const SkillSource& skill, std::uint32_t id) {
        icons += fmt::format("{}\t{}\n", id, SkillIconName(line, skill));
    });

    std::map<std::string, Bytes> files;
    auto add = [&](const char* name, const std::string& text) {
        files[fmt::format("UI/ZO/{}.txt", name)] = Bytes(text.begin(), text.end());
    };
    add("skill_main_current", main);
    add("skill_type1_current", blows);
    add("skill_type2_current", arrows);
    add("skill_type2_range_source", ranges);
    add("skill_type3_current", life);
    add("skill_type4_current", buffs);
    add("skill_icon_sources", icons);
    add("consumable_item_magic", uses);
    return files;
}

}  // namespace ZoMobile::Tools
