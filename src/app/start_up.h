#pragma once

namespace ZoMobile {

enum class StartPhase {
    BeforeWindow,      ///< what goes on in the background while the window opens
    BeforeScenes,      ///< statics and caches start clean
    BeforeFirstScene,  ///< what has to be there for every scene
    AfterFirstScene    ///< services, and the windows that wait for a world
};

/// Runs what belongs to a phase, in the order of the one list in start_up.cpp. An error in one is logged, and
/// the others go on.
void StartUp(StartPhase phase);

}  // namespace ZoMobile
