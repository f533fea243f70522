/*
 * Walks from an element up through its parents; one enabled group with an alpha of exactly 0 hides
 * it, while a disabled group is passed over.
 */
#include "engine/canvas/seen.h"

#include "engine/canvas/cover.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

bool IsSeen(const SceneObject& element) {
    if (!element.ActiveInHierarchy()) return false;
    for (const SceneObject* object = &element; object; object = object->Parent())
        if (const auto* group = object->Get<UiGroup>(); group && group->Enabled() && group->Alpha() == 0)
            return false;
    return true;
}

}  // namespace Engine
}  // namespace ZoMobile
