#pragma once

#include <map>
#include <string>

#include "engine/draw/material.h"
#include "engine/draw/mesh.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// The counters that stand in front of vendors.
class ZoMerchantCounters {
public:
    static constexpr std::string_view Sell = "sell", Gold = "gold", Buy = "buy";
    static std::string_view KindOf(std::int8_t state, bool premium) {
        return state == 1 ? Buy : premium ? Gold : Sell;
    }

    /// In the owner's scene; null where there is no such model.
    static SceneObject* Create(std::string_view kind, const SceneObject& owner);
    static void Place(SceneObject& counter, const SceneObject& owner);

    struct Model {
        Ref<Mesh> mesh;
        Ref<Material> material;
    };
    using Models = std::map<std::string, Model, std::less<>>;
    /// Parts that are no sound mesh are left out. Throws JsonError.
    static Models Read(std::string_view json);
};

}  // namespace ZoMobile
