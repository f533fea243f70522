#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/material.h"
#include "engine/draw/mesh.h"
#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {

// What all effects are drawn with.

inline namespace Engine {
class Camera;
}

using Frames = std::vector<Ref<Texture>>;

/// The factor for a blend code of a file, 1 to 10; one for any other.
Blend BlendOfCode(int code);

struct FxLook {
    Blend source = Blend::SourceAlpha, target = Blend::One;
    bool alphaFromColor = false;  ///< dark parts of the picture are clear
    bool writesDepth = false;
    int order = 0;  ///< 0: added light comes after all that covers

    friend auto operator<=>(const FxLook&, const FxLook&) = default;
};
/// Shared by everybody, so that what looks alike is drawn in one go; renderers bring the picture.
Ref<Material> FxMaterial(const FxLook& look);
/// A picture of an effect, with smaller copies for the distance; none when it is missing.
Ref<Texture> LoadFxPicture(const std::string& path);
/// Lets the pictures go on beyond their edges if the mesh asks for places there. Otherwise they end, or one
/// edge would shine through at the opposite one.
void RepeatFor(const Mesh& mesh, const Frames& pictures);

/// The file of a mesh is broken; what() tells in which part: "mesh name", "mesh bounds" or "mesh index".
Ref<Mesh> ReadEffectMesh(ByteSpan file, bool withinSkillLimits);

/// The one that shows the current client's world; else the foremost of this world's that sees the usual
/// layer.
Camera* EffectCamera();
/// Too far, out of sight, or in a world that nobody sees: nothing needs to be made ready for it.
bool Unseen(const Renderer& renderer);

}  // namespace ZoMobile
