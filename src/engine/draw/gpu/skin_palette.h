#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/scene/skeleton.h"

namespace ZoMobile {
inline namespace Engine {

class DrawList;
class Mesh;

/// The matrices that take a mesh into the world, one for each of its bones. Skins that hang on the same bones
/// in the same way, as the parts of a figure do, share one, and a draw list holds it once.
class SkinPalette {
public:
    /// Where a bone is missing, `instead` counts. Null when all are.
    static std::shared_ptr<SkinPalette> For(const Mesh& mesh, std::span<const Ref<SceneObject>> bones,
                                            SceneObject& instead);
    ~SkinPalette();

    /// False once its skeleton has ended, and for a mesh that is bound in another way.
    bool Fits(const Mesh& mesh) const;
    Mat4 At(const Mesh& mesh, std::size_t bone) const { return At(mesh, skeleton_->ToWorld(), bone); }
    /// The uppermost bone carries the whole figure; files list them in any order.
    Mat4 AtTop(const Mesh& mesh) const { return At(mesh, top_); }
    /// Where its first bone stands in the list.
    int PutInto(DrawList& list, const Mesh& mesh);

private:
    struct Key {
        std::uint64_t skeleton = 0, bindPoses = 0;
        std::uint64_t instead = 0;  ///< only with missing bones
        std::vector<int> joints;    ///< of the skeleton, for each bone
        auto operator<=>(const Key&) const = default;
    };
    struct Shared;
    Mat4 At(const Mesh& mesh, std::span<const Mat4> joints, std::size_t bone) const;

    Key key_;
    std::size_t top_ = 0;
    Ref<Skeleton> skeleton_;
    Ref<SceneObject> instead_;
    std::uint64_t listed_ = 0;  ///< the last building of a list that has it
    int first_ = 0;
};

}  // namespace Engine
}  // namespace ZoMobile
