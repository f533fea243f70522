#pragma once

#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// Empties an element whose content is made anew.
inline void DestroyChildren(SceneObject& parent) {
    const std::vector<SceneObject*> children(parent.Children().begin(), parent.Children().end());
    for (SceneObject* child : children) child->Destroy();
}

}  // namespace ZoMobile
