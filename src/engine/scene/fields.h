#pragma once

#include <any>
#include <concepts>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/record.h"
#include "engine/assets/asset_store.h"
#include "engine/scene/scene_object.h"

// What components may have as fields of scene and template files, besides what base/record.h reads:
// vectors and colours as lists of numbers, turns as Euler angles, assets by their path, and objects and
// components of the same file by the path of the object ("" is a template's root).
//
// Fields of type Ref<T> need the whole definition of T where the component is registered.

namespace ZoMobile {
inline namespace Engine {

void FromJson(const JsonValue& json, Vec2& value);
void FromJson(const JsonValue& json, Vec3& value);
void FromJson(const JsonValue& json, Vec4& value);
void FromJson(const JsonValue& json, Quat& value);
void FromJson(const JsonValue& json, Rect& value);

namespace fields {

/// An object of the file that is being read; none, with a warning, when it is not there.
SceneObject* ObjectAt(const std::string& path);
void WarnOfMissing(const std::string& path);

template <class T>
constexpr bool IsAsset =
    std::derived_from<T, Object> && !std::derived_from<T, Component> && !std::same_as<T, SceneObject>;

/// What stands in a copy for the objects and components of the original.
using Counterparts = std::unordered_map<std::uint64_t, Object*>;

template <class T>
void Follow(const Counterparts&, T&) {}
template <class T>
void Follow(const Counterparts& counterparts, Ref<T>& reference) {
    if constexpr (!IsAsset<T>) {
        auto found = counterparts.find(reference.Id());
        if (found != counterparts.end()) reference = dynamic_cast<T*>(found->second);
    }
}
template <class T>
void Follow(const Counterparts& counterparts, std::vector<Ref<T>>& references) {
    for (Ref<T>& reference : references) Follow(counterparts, reference);
}

struct Taker {
    std::vector<std::any> values;
    template <class T>
    void operator()(std::string_view, T& value) {
        values.emplace_back(value);
    }
};
struct Giver {
    std::vector<std::any>& values;
    const Counterparts& counterparts;
    std::size_t next = 0;
    template <class T>
    void operator()(std::string_view, T& value) {
        value = std::any_cast<T&&>(std::move(values[next++]));
        Follow(counterparts, value);
    }
};

/// Each tells whether its asset has come.
using Loads = std::vector<std::function<bool()>>;

/// Starts to load the assets that a component's fields name.
struct Loader {
    const JsonValue& json;
    Loads& loads;
    template <class T>
    void operator()(std::string_view name, T& value) {
        if (const JsonValue* found = json.Find(name)) Start(*found, value);
    }
    template <class T>
    void Start(const JsonValue&, T&) {}
    template <class T>
    void Start(const JsonValue& path, Ref<T>&) {
        if constexpr (IsAsset<T>)
            if (path.IsText())
                loads.push_back([load = AssetStore::LoadAsync<T>(path.AsString())] { return load.Done(); });
    }
    template <class T>
    void Start(const JsonValue& paths, std::vector<Ref<T>>&) {
        Ref<T> none;
        if (paths.IsArray())
            for (const JsonValue& path : paths.Items()) Start(path, none);
    }
};

template <class T>
void StartLoads(Component& component, const JsonValue& json, Loads& loads) {
    if constexpr (JsonRecord<T>) {
        Loader loader{json, loads};
        static_cast<T&>(component).Fields(loader);
    }
}

template <class T>
void Copy(Component& from, Component& to, const Counterparts& counterparts) {
    if constexpr (JsonRecord<T>) {
        Taker taker;
        static_cast<T&>(from).Fields(taker);
        Giver giver{taker.values, counterparts};
        static_cast<T&>(to).Fields(giver);
    }
}

}  // namespace fields

template <class T>
void FromJson(const JsonValue& json, Ref<T>& value) {
    const std::string& path = json.AsString();
    if constexpr (fields::IsAsset<T>) {
        value = path.empty() ? nullptr : AssetStore::Load<T>(path);
        if (!value && !path.empty()) fields::WarnOfMissing(path);
    } else {
        SceneObject* object = fields::ObjectAt(path);
        if constexpr (std::same_as<T, SceneObject>)
            value = object;
        else
            value = object ? object->Get<T>() : nullptr;
    }
}

}  // namespace Engine
}  // namespace ZoMobile
