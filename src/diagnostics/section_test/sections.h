#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/scene.h"

namespace ZoMobile {

inline namespace Engine {
class Camera;
}

/// Something that costs time in a frame, and how it is switched off for a while. `On` gives back exactly what
/// `Off` took; both leave alone what is gone.
struct Section {
    std::string Name;
    std::function<void()> Off, On;
};
using Sections = std::vector<Section>;

/// Of the current world. Those of the resolution change `holdScale`, which the caller keeps in force.
void AddDisplaySections(Sections& sections, Camera* camera, float& holdScale);
void AddTerrainSections(Sections& sections, const Scene& scene);
/// Never `host`, nor what it stands in.
void AddObjectSections(Sections& sections, const Scene& scene, const SceneObject& host);

}  // namespace ZoMobile
