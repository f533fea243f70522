#pragma once

#include <memory>

#include "effects/weapons/item_fx_source.h"

namespace ZoMobile {

inline namespace Engine {
class BoardRenderer;
}
class SparkRenderer;

/// Sparks that a weapon's effect throws from within its mesh.
class ZoFarholtTailFx final : public Component {
public:
    /// `dependent` ones grow with the mesh.
    void Configure(const ZoFarholtItemFxSource::Part& part, const Bounds& bounds, const Frames& textures,
                   bool dependent);
    void OnAfterAnimation() override;

private:
    void Emit();

    ZoFarholtItemFxSource::Part part_;
    Bounds bounds_;
    float scale_ = 1;
    Ref<SparkRenderer> sparks_;
};

/// A board or a small mesh that flickers within a weapon's effect mesh.
class ZoFarholtTailShapeFx final : public Component {
public:
    struct Shape;
    void Configure(const ZoFarholtItemFxSource::Part& part, const Bounds& bounds, int bundle);
    void OnAfterAnimation() override;

private:
    void PoseBoard(SceneObject& visual, float age) const;
    void PoseShape(SceneObject& visual, float age) const;

    ZoFarholtItemFxSource::Part part_;
    Bounds bounds_;
    Frames frames_;
    std::shared_ptr<const Shape> shape_;
    Ref<BoardRenderer> renderer_;
    float born_ = 0;
};

}  // namespace ZoMobile
