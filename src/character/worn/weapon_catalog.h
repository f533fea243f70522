#pragma once

#include <string>
#include <vector>

#include "base/record.h"

namespace ZoMobile {

/// How a weapon's model lies in a hand, in the space in which weapons are made: mirrored in x, and for a
/// character of 1.8 m.
struct WeaponPlug {
    std::string stem;
    bool nativeCharacter = false;  ///< the model brings its own placement and motion
    int joint = 0;
    std::vector<float> position, rotation, scale;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("stem", stem);
        field("nativeCharacter", nativeCharacter);
        field("joint", joint);
        field("position", position);
        field("rotation", rotation);
        field("scale", scale);
    }
    bool WellFormed() const { return position.size() == 3 && rotation.size() == 4 && scale.size() == 3; }
};

struct WeaponPlugs {
    int schema = 1;
    std::vector<WeaponPlug> entries;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("schema", schema);
        field("entries", entries);
    }
};

}  // namespace ZoMobile
