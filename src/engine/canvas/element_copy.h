#pragma once

#include <unordered_map>

#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

/// While a subtree is copied: which new object stands for which old one, so that controls find their own
/// parts again. Children are copied before their parents.
struct ElementCopy {
    static inline std::unordered_map<std::uint64_t, SceneObject*> twins;

    /// A part outside of the subtree stands for itself.
    template <class T>
    static T* TwinOf(const Ref<T>& original) {
        if (!original) return nullptr;
        auto twin = twins.find(original->Owner().InstanceId());
        return twin == twins.end() ? original.Get() : twin->second->template Get<T>();
    }
};

}  // namespace Engine
}  // namespace ZoMobile
