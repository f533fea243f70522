#pragma once

#include <optional>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// Where a tap means something else as soon as an answer has come: start and stop, join and leave. The second
/// of two quick taps was meant for what stood there before, and must not take the first one back.
class ChangingSpot {
public:
    /// Whenever it is drawn: the button that stands there, and what a tap on it means. For a moment after a
    /// change it hears nothing, though it looks as always.
    void Show(SceneObject& button, int meaning);

private:
    std::optional<int> meaning_;
    double hearsFrom_ = 0;
};

}  // namespace ZoMobile
