#pragma once

#include <glm/mat4x4.hpp>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/json.h"
#include "base/vectors.h"
#include "engine/draw/texture.h"

namespace ZoMobile {
inline namespace Engine {

/// The name of a shader's value, like "_BaseMap", as a number that is quick to compare. Each part of the
/// content calls the main picture "_MainTex" or "_BaseMap" and its tint "_Color" or "_BaseColor": they are
/// one.
class Property {
public:
    Property(std::string_view name);
    Property(const char* name) : Property(std::string_view(name)) {}
    Property(const std::string& name) : Property(std::string_view(name)) {}
    const std::string& Name() const;
    friend bool operator==(Property a, Property b) { return a.id_ == b.id_; }

private:
    int id_;
};

/// A number, a vector, several vectors (four are a matrix), or a picture.
using PropertyValue = std::variant<float, Vec4, std::vector<Vec4>, Ref<Texture>>;

/// Values by name: of a material, of one renderer over its materials, or of a whole world below them.
class PropertySet {
public:
    void Set(Property property, float value) { Put(property, value); }
    void Set(Property property, const Vec4& value) { Put(property, value); }
    void Set(Property property, const glm::mat4& value) {
        Put(property, std::vector<Vec4>{value[0], value[1], value[2], value[3]});
    }
    void Set(Property property, std::vector<Vec4> values) { Put(property, std::move(values)); }
    void Set(Property property, Ref<Texture> texture) { Put(property, std::move(texture)); }
    void Remove(Property property);
    void Clear() { entries_.clear(); }

    bool Empty() const { return entries_.empty(); }
    const PropertyValue* Find(Property property) const {
        for (const Entry& entry : entries_)
            if (entry.property == property) return &entry.value;
        return nullptr;
    }

private:
    struct Entry {
        Property property;
        PropertyValue value;
    };
    void Put(Property property, PropertyValue value);

    std::vector<Entry> entries_;
};

/// Numbers, lists of numbers, and pictures by their path. Pictures on things in a world repeat and have
/// smaller copies for the distance.
void FromJson(const JsonValue& json, PropertySet& values);

}  // namespace Engine
}  // namespace ZoMobile
