#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {
inline namespace Engine {

struct CanvasNode;
class UiRect;

/// What all components of a canvas share: a change reaches the canvas, which redraws what changed and no
/// more.
class CanvasPart : public Component {
public:
    /// The rectangle of its object. Made when there is none yet; a new one fills its parent.
    UiRect& Rectangle() const;

    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

protected:
    friend class CanvasDrawing;
    friend class UiRect;
    enum class Change {
        Look,   ///< this element only
        Place,  ///< and everything below it
        Tree    ///< what there is to draw, or its order
    };
    void Changed(Change change) const;
    /// Enters itself into what the canvas keeps of its object.
    virtual void Join(CanvasNode& node) = 0;
};

}  // namespace Engine
}  // namespace ZoMobile
