#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "base/record.h"

namespace ZoMobile::Tools {

struct SkillBlow {
    int power = 100;  ///< percent of a plain blow
    int delay = 650;  ///< milliseconds before the next action
    std::vector<int> motions;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("power", power);
        field("delay", delay);
        field("motions", motions);
    }
};
struct SkillArrows {
    int power = 100, count = 1;
    int rangePercent = 0;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("power", power);
        field("count", count);
        field("rangePercent", rangePercent);
    }
};
/// Life, or mana, given or taken at once and each second.
struct SkillLife {
    int first = 0, each = 0, seconds = 0;
    bool mana = false;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("first", first);
        field("each", each);
        field("seconds", seconds);
        field("mana", mana);
    }
};
struct SkillBuff {
    int kind = 0, seconds = 0;  ///< a new buff of the same kind replaces the old one
    template <class Visitor>
    void Fields(Visitor& field) {
        field("kind", kind);
        field("seconds", seconds);
    }
};

/// Effects of assets/plans/effects/skills.json; 0 for none.
struct SkillEffects {
    int cast = 0, release = 0, hit = 0;
    int from = 1, on = 1;  ///< joints of the caster and the target; -1 is at the feet

    template <class Visitor>
    void Fields(Visitor& field) {
        field("cast", cast);
        field("release", release);
        field("hit", hit);
        field("from", from);
        field("on", on);
    }
};

/// A skill as assets/UI/ZO/skill_main_current.skills.json tells it. What it does stands in one part for each
/// kind of effect. Times are in seconds, distances in metres.
struct SkillSource {
    std::uint32_t number = 0;  ///< within its class; the whole id for skills of items
    std::string name, text;
    std::vector<std::uint32_t> classes;  ///< of its line; all when there are none
    std::string on = "self";  ///< foe, friend, party, fallen, self, ground; buff makes one last longer
    int category = 0, required = 0;
    int mana = 0, range = 0, radius = 0;
    float cast = 0, cooldown = 0;
    std::uint32_t useItem = 0;
    int castMotion = -1, releaseMotion = 0;
    int flight = 0;  ///< the effect that flies to the target
    SkillEffects effects;
    std::optional<SkillBlow> blow;
    std::optional<SkillArrows> arrows;
    std::optional<SkillLife> life;
    std::optional<SkillBuff> buff;
    bool revives = false;
    std::string icon;  ///< a brush of skill_icons.cpp
    std::vector<std::string> colors;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("number", number);
        field("name", name);
        field("text", text);
        field("classes", classes);
        field("on", on);
        field("category", category);
        field("required", required);
        field("mana", mana);
        field("range", range);
        field("radius", radius);
        field("cast", cast);
        field("cooldown", cooldown);
        field("useItem", useItem);
        field("castMotion", castMotion);
        field("releaseMotion", releaseMotion);
        field("flight", flight);
        field("effects", effects);
        field("blow", blow);
        field("arrows", arrows);
        field("life", life);
        field("buff", buff);
        field("revives", revives);
        field("icon", icon);
        field("colors", colors);
    }
};

/// A class with what it can become; both nations have the same skills.
struct SkillLine {
    std::string name;
    std::vector<std::uint32_t> classes;
    std::vector<SkillSource> skills;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("name", name);
        field("classes", classes);
        field("skills", skills);
    }
};

struct SkillSources {
    std::vector<SkillLine> lines;
    std::vector<SkillSource> items;  ///< what using an item does

    template <class Visitor>
    void Fields(Visitor& field) {
        field("lines", lines);
        field("items", items);
    }
};

/// Every skill by its id.
std::map<std::uint32_t, SkillSource> SkillsById(const SkillSources& sources);
/// "skillicon_warrior_505", shared by all classes of a line.
std::string SkillIconName(const SkillLine& line, const SkillSource& skill);

/// The tables by the path where the client looks for them.
std::map<std::string, Bytes> WriteSkillTables(const SkillSources& sources);

}  // namespace ZoMobile::Tools
