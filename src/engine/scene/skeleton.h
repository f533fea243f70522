#pragma once

#include <span>
#include <vector>

#include "base/object.h"
#include "engine/scene/space.h"

namespace ZoMobile {
inline namespace Engine {

class SceneObject;

/// Objects that are posed and drawn together, such as the joints of a figure, with their placements side by
/// side in memory. They stay scene objects like all others, but whoever poses or reads all of them here
/// touches none of them.
///
/// It ends when one of its joints is destroyed or gets another parent, or when it becomes part of a larger
/// one. Whoever keeps it in a Ref then asks again.
class Skeleton final : public Object {
public:
    /// One that has all of these; those that are null don't count. Null without any.
    static Skeleton* For(std::span<const Ref<SceneObject>> joints);

    /// Parents come before their children. -1 for an object that is no joint of it.
    int IndexOf(const SceneObject* joint) const;

    /// Lets `change` write the local placements of all joints. Nobody's OnMoved hears of it.
    template <class Change>
    void Repose(Change&& change) {
        change(std::span(locals_));
        Moved();
    }
    std::span<const LocalPlacement> Locals() const { return locals_; }
    /// As SceneObject::ToWorld of each; computed when read.
    std::span<const Mat4> ToWorld() const;

private:
    friend class SceneObject;
    explicit Skeleton(std::vector<SceneObject*> joints);
    void Moved();
    /// Works out where a joint stands, and gives the top that it hangs on. Null for a top, which stands like
    /// any other object, as does every joint while the tops are asked.
    const SceneObject* Place(const SceneObject& joint, Mat4& toWorld) const;
    /// Gives the joints their placements back, and ends.
    void Dissolve();

    /// A joint that hangs on something else.
    struct Top {
        SceneObject* object;
        int joint;
        std::uint32_t version = 0;  ///< of its placement, when ToWorld was computed
    };
    std::vector<LocalPlacement> locals_;
    std::vector<int> parents_;
    mutable std::vector<Mat4> toWorld_;
    mutable std::vector<Top> tops_;
    mutable bool stale_ = true, asksTops_ = false;
    mutable std::uint64_t asked_ = 0;  ///< SceneObject::changes_ when the tops were asked last
    std::vector<SceneObject*> joints_;
};

}  // namespace Engine
}  // namespace ZoMobile
