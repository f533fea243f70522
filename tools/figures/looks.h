#pragma once

#include <map>
#include <string>
#include <vector>

#include "tools/figures/bones.h"

namespace ZoMobile::Tools {

// What a hand may change about the figures, as it stands in assets/plans/figures/figures.json.

/// "#rrggbb".
struct Hue {
    Vec3 color{1};
};
void FromJson(const JsonValue& json, Hue& value);

struct RaceLook {
    std::string motions;  ///< the motion data it shares
    Hue skin, marks;      ///< marks are painted on the face; as the skin for none
    float ears = 0;       ///< how pointed
    float age = 0;        ///< wrinkles, 0 to 1
    bool female = false;
    Proportions proportions;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("motions", motions);
        field("skin", skin);
        field("marks", marks);
        field("ears", ears);
        field("age", age);
        field("female", female);
        field("proportions", proportions);
    }
};

struct FigureLook {
    int race = 0;
    std::string hair, beard;  ///< styles; see hair.cpp
    Hue hairColor, eyes, shirt, trousers;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("race", race);
        field("hair", hair);
        field("beard", beard);
        field("hairColor", hairColor);
        field("eyes", eyes);
        field("shirt", shirt);
        field("trousers", trousers);
    }
};

struct ArmorLook {
    std::string cut;  ///< which bodies; see armor.cpp
    Hue main, second, trim;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("cut", cut);
        field("main", main);
        field("second", second);
        field("trim", trim);
    }
};

struct WeaponLook {
    std::string kind;  ///< see weapons.cpp
    Hue main, second, trim;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("kind", kind);
        field("main", main);
        field("second", second);
        field("trim", trim);
    }
};

struct Looks {
    Proportions everyone;                         ///< factors on top of each race's own
    std::map<std::string, RaceLook> races;        ///< by number
    std::map<std::string, FigureLook> figures;    ///< by template
    std::map<std::string, FigureLook> townsfolk;  ///< NPCs, by the name of their model
    std::map<std::string, ArmorLook> armor;       ///< by the start of the models' names, without the race
    std::map<std::string, WeaponLook> weapons;    ///< by model

    template <class Visitor>
    void Fields(Visitor& field) {
        field("everyone", everyone);
        field("races", races);
        field("figures", figures);
        field("townsfolk", townsfolk);
        field("armor", armor);
        field("weapons", weapons);
    }
};

}  // namespace ZoMobile::Tools
