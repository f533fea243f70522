/*
 * Whenever a scene has loaded, its world is searched for renderers with a material that has the
 * deep colour, and the world's surroundings get a function that tells which veil an eye sees
 * through. That function keeps the renderers found, so a call only tests boxes and, inside a box,
 * triangles. A scene without water leaves veilAt as it was.
 */
#include "world/terrain/under_water.h"

#include <vector>

#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/surroundings.h"
#include "engine/scene/scene.h"
#include "engine/scene/world.h"

namespace ZoMobile {

namespace {

constexpr float FarthestSeen = 30;
/// What has these colours is water.
const char *const Shallow = "_Shallow", *const Deep = "_Deep";

// Twice the signed area of the triangle from the origin to a and b; the sign tells the side on
// which b lies.
float Turned(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

/// How high a triangle lies over a place; none when no one does.
std::optional<float> HeightOver(const Mesh& mesh, Vec3 place) {
    const MeshData& data = mesh.Data();
    const auto flat = [&](Vec3 point) { return Vec2(point.x - place.x, point.z - place.z); };
    for (std::size_t i = 0; i + 2 < data.indices.size(); i += 3) {
        const Vec3 a = data.vertices[data.indices[i]], b = data.vertices[data.indices[i + 1]],
                   c = data.vertices[data.indices[i + 2]];
        // Each corner weighs as much as the triangle opposite to it. For corners (0, 0), (4, 0),
        // (0, 4) and the place (1, 1) the shares are 8, 4, 4, so the parts are 0.5, 0.25, 0.25.
        // Dividing by the signed sum makes them positive inside for either winding.
        const Vec3 shares{Turned(flat(b), flat(c)), Turned(flat(c), flat(a)), Turned(flat(a), flat(b))};
        const float area = shares.x + shares.y + shares.z;
        // A triangle seen edge-on has no area; dividing by 1 keeps the numbers finite until the
        // test below rejects it.
        const Vec3 parts = shares / (area == 0 ? 1 : area);
        const float height = parts.x * a.y + parts.y * b.y + parts.z * c.y;
        // The first triangle that fits wins, not the lowest, so the order of the indices decides
        // where surfaces lie over each other.
        if (area != 0 && parts.x >= 0 && parts.y >= 0 && parts.z >= 0 && height > place.y) return height;
    }
    return {};
}

std::optional<Veil> VeilOf(const MeshRenderer& water, Vec3 eye) {
    const Bounds box = water.Box();
    const bool below = eye.y < box.Max().y && eye.x > box.Min().x && eye.x < box.Max().x &&
                       eye.z > box.Min().z && eye.z < box.Max().z;
    if (!below || !water.mesh || water.Materials().empty() || !water.Materials()[0]) return {};
    // The mesh is in the water's own space: the eye goes there, only its height is replaced, and
    // the result goes back to the world's.
    Vec3 over = TransformPoint(water.Owner().ToLocal(), eye);
    const auto height = HeightOver(*water.mesh, over);
    if (!height) return {};
    over.y = *height;
    const Material& material = *water.Materials()[0];
    return Veil{glm::mix(Vec3(material.Vector(Deep)), Vec3(material.Vector(Shallow)), 0.2f), FarthestSeen,
                TransformPoint(water.Owner().ToWorld(), over).y};
}

void LookInto(World& world) {
    std::vector<Ref<MeshRenderer>> waters;
    for (MeshRenderer* renderer : world.FindAll<MeshRenderer>())
        for (const Ref<Material>& material : renderer->Materials())
            if (material && material->Has(Deep)) waters.emplace_back(renderer);
    if (waters.empty()) return;
    world.Part<Surroundings>().veilAt = [waters = std::move(waters)](Vec3 eye) {
        std::optional<Veil> veil;
        for (const auto& water : waters)
            if (!veil && water && !water->Hidden()) veil = VeilOf(*water, eye);
        return veil;
    };
}

}  // namespace

void UnderWater::Bootstrap() {
    static Subscription loads;
    // Ends the subscription of an earlier call, so that a scene is not looked into twice.
    loads.End();
    loads = Scenes::OnLoaded.Subscribe([](Scene& scene, LoadMode) { LookInto(scene.InWorld()); });
}

}  // namespace ZoMobile
