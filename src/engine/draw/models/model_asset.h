#pragma once

#include <vector>

#include "engine/draw/material.h"
#include "engine/draw/mesh.h"
#include "engine/draw/models/clip.h"
#include "engine/scene/templates.h"

namespace ZoMobile {
inline namespace Engine {

struct ModelData;

/// All that a model file holds. The same path also loads as an ObjectTemplate (the whole figure), as an
/// AnimationClip (its first motion) or as a Mesh (its first one).
class ModelAsset final : public Object {
public:
    /// Takes pixels, meshes and tracks over: copying them would cost the main thread a frame.
    ModelAsset(std::string name, ModelData&& data);

    Ref<ObjectTemplate> figure;
    std::vector<Ref<Mesh>> meshes;
    std::vector<Ref<Material>> materials;
    std::vector<Ref<AnimationClip>> clips;
    /// None when there is no such motion.
    Ref<AnimationClip> Clip(std::string_view name) const;

    static void RegisterReaders();

private:
    void Build(SceneObject& root, const ModelData& data) const;
};

}  // namespace Engine
}  // namespace ZoMobile
