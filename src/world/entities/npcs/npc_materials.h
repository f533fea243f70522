#pragma once

#include <span>
#include <string>
#include <string_view>

#include "engine/draw/material.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// Dresses NPC models that came without materials of their own with pictures of the costume folders, which it
/// finds by the names of the model, its parts and their materials.
class ZoNpcModelMaterials {
public:
    /// Without a stem the model's name counts. A part without a costume turns grey, unless it brings a
    /// picture or colours of its own.
    static void Fix(SceneObject& model, std::string_view stem = {});
    /// `part` is the number of the renderer plus that of its material. None when nothing fits.
    static Ref<Texture> ResolveTexture(const std::string& stem, std::string_view materialName,
                                       std::string_view rendererName, std::span<const Ref<Texture>> folder,
                                       std::size_t part);
    /// One for all who wear that picture, or none.
    static Ref<Material> SharedMaterial(const Ref<Texture>& texture);
};

}  // namespace ZoMobile
