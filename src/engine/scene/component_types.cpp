#include "engine/scene/component_types.h"

#include <map>

namespace ZoMobile {
inline namespace Engine {

// Readers of assets may register and look up at any time of the start, so these are made on first use.
template <class Type>
static auto& ByName() {
    static std::map<std::string, Type, std::less<>> types;
    return types;
}
template <class Type>
static auto& ByKind() {
    static std::unordered_map<const ComponentKind*, const Type*> types;
    return types;
}

void ComponentTypes::Register(Type type) {
    std::string name = type.name;
    const ComponentKind* kind = type.kind;
    ByKind<Type>()[kind] = &(ByName<Type>()[name] = std::move(type));
}

const ComponentTypes::Type* ComponentTypes::Find(std::string_view name) {
    auto found = ByName<Type>().find(name);
    return found == ByName<Type>().end() ? nullptr : &found->second;
}

const ComponentTypes::Type& ComponentTypes::Named(std::string_view name) {
    if (const Type* type = Find(name)) return *type;
    throw DataError("there is no component type " + std::string(name));
}

const ComponentTypes::Type* ComponentTypes::Of(const Component& component) {
    auto found = ByKind<Type>().find(&component.Kind());
    return found == ByKind<Type>().end() ? nullptr : found->second;
}

Component& ComponentTypes::Add(SceneObject& object, std::string_view name, const JsonValue& fields) {
    const Type& type = Named(name);
    auto component = type.make();
    Component& added = *component;
    // Its fields stand before it is created, as for those of files.
    object.Attach(std::move(component), *type.kind, [&] { type.read(added, fields); });
    return added;
}

}  // namespace Engine
}  // namespace ZoMobile
