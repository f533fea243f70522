#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/scene/fields.h"

namespace ZoMobile {
inline namespace Engine {

/// Component types by the names that scene and template files use. A type that declares
/// `template <class V> void Fields(V& field)` has its fields read from the file before it is created (see
/// base/record.h and fields.h), and copied with its object. Only registered types can be copied.
class ComponentTypes {
public:
    template <std::derived_from<Component> T>
    static void Register(const std::string& name) {
        Register({name, &ComponentKind::Of<T>(), [] { return std::unique_ptr<Component>(new T); },
                  [](Component& component, const JsonValue& json) {
                      if constexpr (JsonRecord<T>) FromJson(json, static_cast<T&>(component));
                  },
                  fields::Copy<T>, fields::StartLoads<T>});
    }
    /// Throws DataError for an unknown name or a field of a wrong kind.
    static Component& Add(SceneObject& object, std::string_view name, const JsonValue& fields);

private:
    friend class ObjectBuilder;
    friend class Preload;
    struct Type {
        std::string name;
        const ComponentKind* kind = nullptr;
        std::unique_ptr<Component> (*make)() = nullptr;
        void (*read)(Component&, const JsonValue&) = nullptr;
        void (*copy)(Component& from, Component& to, const fields::Counterparts&) = nullptr;
        void (*startLoads)(Component&, const JsonValue&, fields::Loads&) = nullptr;
    };
    static void Register(Type type);
    static const Type* Find(std::string_view name);
    static const Type& Named(std::string_view name);
    /// Null when the type is not registered.
    static const Type* Of(const Component& component);
};

}  // namespace Engine
}  // namespace ZoMobile
