#pragma once

#include "engine/draw/renderers/mesh_renderer.h"
#include "quality/hidden_by.h"

namespace ZoMobile {

/// On what hangs on a figure and is no measure for it, such as wings.
struct NoPartOfBody {
    virtual ~NoPartOfBody() = default;
};

/// Whether a skin is part of how its figure looks, even if nobody sees the figure right now.
inline bool IsShownSkin(const SkinnedRenderer* skin) {
    return skin && skin->Enabled() && !skin->Hidden(HiddenAsUnposed) && !skin->Hidden(HiddenByArmor) &&
           skin->mesh && skin->Owner().ActiveInHierarchy();
}

inline std::vector<SkinnedRenderer*> ShownSkins(const SceneObject& figure) {
    auto skins = figure.AllBelow<SkinnedRenderer>();
    std::erase_if(skins, [](const SkinnedRenderer* skin) { return !IsShownSkin(skin); });
    return skins;
}

}  // namespace ZoMobile
