#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// The premium warehouse has a layout of its own kind, a tree in JSON, of which only the left part is shown.
struct VipLayout {
    static constexpr int SlotArea = 3, KeyArea = 19;
    struct Area {
        int type;
        std::string id;
        Rect rect;  ///< from the upper left corner, y down
    };
    std::vector<Area> areas;  ///< in the order of the tree
    /// Pictures that are seen while no key is active.
    std::vector<Ref<SceneObject>> locks;

    /// Puts its pictures, texts and close button on the panel. Throws when it is no such layout.
    static VipLayout Build(std::string_view json, SceneObject& panel, const std::function<void()>& close);
};

}  // namespace ZoMobile
