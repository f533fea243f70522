#pragma once

#include <functional>
#include <string>

#include "base/async/routine.h"
#include "base/event.h"
#include "engine/scene/scene.h"

namespace ZoMobile {

/// Loads scenes by name, also those that came with the patched content.
class ZoSceneLoader {
public:
    /// How far it is, 0 to 1, and what to tell the player; after a failure 0 and the reason.
    using Progress = std::function<void(float, const std::string&)>;

    /// `activated` is called once the scene is there, and never after a failure. A single load ends all other
    /// scenes then, unless clients are open: of those next to them only the login goes.
    static Routine Load(std::string scene, LoadMode mode, Progress progress = nullptr,
                        std::function<void()> activated = nullptr);

    // What a loading screen shows. Only worlds are announced.
    enum class Step { OpeningBundle, ReadingScene };
    static Event<const std::string&> OnWorldLoading, OnWorldActivated;
    static Event<Step, float, const std::string&> OnProgress;
    /// With the reason.
    static Event<const std::string&> OnFailed;
};

}  // namespace ZoMobile
