#pragma once

#include <functional>
#include <vector>

#include "tools/drawing/model.h"

namespace ZoMobile::Tools {

/// A building whose light and shadow are worked out once and stay on its surfaces, so that drawing it costs
/// next to nothing. Sizes are in metres.
class LitPlace {
public:
    struct Surface {
        int material = 0;  ///< of the model, in the order of adding
        float tile = 1;    ///< how far its picture reaches before it repeats; 0 spreads it over the whole
        Color tint{1};
        float glow = 0;  ///< shines by itself, whatever light falls on it
    };
    struct Lamp {
        Vec3 at{0};
        Color color{1};
        float range = 10;
        float size = 0.3f;  ///< larger ones have softer shadows
    };
    Vec3 ambient{0.1f};
    std::vector<Lamp> lamps;

    /// A sheet by its places for u and v from 0 to 1; the front looks to where u × v points.
    void AddSheet(const Surface& surface, const std::function<Vec3(float u, float v)>& place,
                  float cell = 0.35f);
    void AddBlock(const Surface& surface, Vec3 low, Vec3 high);
    /// Turned around an upright axis; the profile has heights and radii from the foot up.
    void AddColumn(const Surface& surface, Vec3 foot, const std::vector<Vec2>& profile, int sides = 16);
    /// Half a ring over `middle`, across x or along z.
    void AddArch(const Surface& surface, Vec3 middle, float inner, float outer, float depth, bool alongZ);

    /// One part for each material.
    MeshData Build(int materials) const;

private:
    struct Corner {
        Vec3 place, normal;
        Vec2 uv;
        Surface surface;
    };
    struct Solid {
        Vec3 low, high;
        float radius = 0;  ///< of upright cylinders; 0 for boxes
    };
    bool Blocked(Vec3 from, Vec3 direction, float most) const;
    Color LightAt(const Corner& corner, std::uint32_t seed) const;

    std::vector<Corner> corners_;
    std::vector<std::vector<std::uint32_t>> indices_;  ///< by material
    std::vector<Solid> solids_;
};

}  // namespace ZoMobile::Tools
