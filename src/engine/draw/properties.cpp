/*
 * Gives each shader value's name a small number and keeps values in a flat list under those
 * numbers. A Property looks its name up in one table shared by the whole program and adds it at
 * first use; from then on a PropertySet compares numbers only. The JSON reader chooses a value's
 * type by its JSON form and stores it through the same Set calls that code uses.
 */
#include "engine/draw/properties.h"

#include <deque>
#include <functional>
#include <map>

#include "engine/scene/fields.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// An id is an index into `names`, so both must grow together. The deque keeps the references that
// Property::Name() hands out valid while further names are added.
struct Names {
    std::map<std::string, int, std::less<>> ids;
    std::deque<std::string> names;
};

// Made at the first call, so that static Property constants in other files can be built in any
// order.
Names& KnownNames() {
    static Names names;
    return names;
}

std::string_view OneName(std::string_view name) {
    if (name == "_MainTex") return "_BaseMap";
    if (name == "_MainTex_ST") return "_BaseMap_ST";
    if (name == "_Color") return "_BaseColor";
    return name;
}

}  // namespace

Property::Property(std::string_view name) {
    Names& known = KnownNames();
    // Must come before the lookup: "_Color" and "_BaseColor" then get one id, and Name() answers
    // "_BaseColor" for both.
    name = OneName(name);
    auto found = known.ids.find(name);
    if (found == known.ids.end()) {
        found = known.ids.emplace(name, static_cast<int>(known.names.size())).first;
        known.names.emplace_back(name);
    }
    id_ = found->second;
}

const std::string& Property::Name() const { return KnownNames().names[id_]; }

void PropertySet::Put(Property property, PropertyValue value) {
    // Replacing the value in place keeps at most one entry for a property, so Find may stop at the
    // first match.
    for (Entry& entry : entries_)
        if (entry.property == property) {
            entry.value = std::move(value);
            return;
        }
    entries_.push_back({property, std::move(value)});
}

void PropertySet::Remove(Property property) {
    std::erase_if(entries_, [&](const Entry& entry) { return entry.property == property; });
}

void FromJson(const JsonValue& json, PropertySet& values) {
    for (const auto& [name, value] : json.Entries()) {
        if (value.IsText()) {
            Ref<Texture> picture;
            FromJson(value, picture);
            if (picture) {
                picture->wrap = TextureWrap::Repeat;
                picture->mipmaps = true;
            }
            values.Set(name, picture);
        } else if (value.IsArray()) {
            const auto& numbers = value.Items();
            if (numbers.empty() || numbers.size() > 4) throw JsonError(name + ": not one to four numbers");
            // Parts that are not given keep these values: [0.5, 0.2] becomes (0.5, 0.2, 0, 1), and
            // a colour of three numbers is opaque.
            Vec4 vector(0, 0, 0, 1);
            for (std::size_t i = 0; i < numbers.size(); ++i) vector[int(i)] = float(numbers[i].AsNumber());
            values.Set(name, vector);
        } else {
            values.Set(name, float(value.AsNumber()));
        }
    }
}

}  // namespace Engine
}  // namespace ZoMobile
