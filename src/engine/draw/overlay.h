#pragma once

#include <cstdint>
#include <vector>

#include "engine/draw/gpu/gpu_name.h"
#include "engine/draw/texture.h"

namespace ZoMobile {
inline namespace Engine {

class Material;

/// What a canvas hands to the renderer: triangles in pixels from the lower left corner of the screen, in
/// drawing order, with one batch for each run of equal state. Kept by its maker and drawn again as long as it
/// does not change.
struct OverlayVertex {
    Vec2 position{0};
    Vec2 uv{0};
    Vec2 maskUv{0};
    float picture = 0;  ///< 0 for its batch's texture, else the number of one of the others, from 1
    /// Unclamped, so that tints above 1 brighten.
    Color color{1};
};

struct OverlayBatch {
    Ref<Texture> texture;    ///< none draws plain colour
    Ref<Texture> mask;       ///< its opacity at maskUv multiplies; none means no mask
    Ref<Material> material;  ///< none draws as pictures and texts are drawn
    Rect clip{};             ///< in pixels; empty means the whole screen
    std::uint32_t firstIndex = 0, indexCount = 0;

    /// Without a material, neighbours of other textures are drawn in the same call.
    static constexpr std::size_t MostOthers = 11;
    std::vector<Ref<Texture>> others;
};

struct OverlayList {
    std::vector<OverlayVertex> vertices;
    std::vector<std::uint32_t> indices;
    std::vector<OverlayBatch> batches;
    /// Grows with each change; the renderer uploads only then.
    std::uint64_t version = 0;

    /// The renderer's own copy.
    mutable GpuMesh gpu;
};

}  // namespace Engine
}  // namespace ZoMobile
