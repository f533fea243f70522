/*
 * Makes simple meshes in two ways: flat faces are put together from quads, and round bodies are
 * swept around the y axis from a list of rings that gives their outline. Each shape is built at
 * its first request and held in a static, so callers share one mesh and a change to it shows
 * wherever it is used.
 */
#include "engine/draw/shapes.h"

#include <glm/gtc/constants.hpp>

namespace ZoMobile {
inline namespace Engine {

namespace {

/// Four corners, clockwise from the front; the first is its lower left.
void AddQuad(MeshData& data, Vec3 lowerLeft, Vec3 up, Vec3 right) {
    // Read before the corners are added, so that the indices below count from this quad's own
    // first vertex.
    const auto first = static_cast<std::uint32_t>(data.vertices.size());
    for (Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)}) {
        data.vertices.push_back(lowerLeft + right * corner.x + up * corner.y);
        // The normal follows from the order of the two edges: up y and right x give -z. Swapping
        // them would turn the face inside out. Edges that are parallel or zero have no normal.
        data.normals.push_back(glm::normalize(glm::cross(up, right)));
        data.uvs.push_back(corner);
    }
    for (std::uint32_t corner : {0, 1, 2, 0, 2, 3}) data.indices.push_back(first + corner);
}

// Two rings in the same place with different normals make a hard edge; a radius of 0 closes the
// body.
struct Ring {
    float radius, height;
    Vec2 normal;  ///< outwards and up
};

/// A body turned around the y axis, from its lowest ring to the highest.
Ref<Mesh> Turned(const std::vector<Ring>& rings, const char* name) {
    constexpr int around = 24;
    MeshData data;
    for (std::size_t i = 0; i < rings.size(); ++i) {
        // The last step repeats the place of the first with another u, 0 instead of 1, so that the
        // picture does not run backwards across the seam. A ring thus has 25 vertices for 24
        // sides.
        for (int step = 0; step <= around; ++step) {
            const float share = float(step) / around, angle = share * glm::two_pi<float>();
            const Vec3 outwards(std::sin(angle), 0, std::cos(angle));
            data.vertices.push_back(outwards * rings[i].radius + Vec3(0, rings[i].height, 0));
            data.normals.push_back(outwards * rings[i].normal.x + Vec3(0, rings[i].normal.y, 0));
            // Divides by the number of rings less one, so at least two are needed.
            data.uvs.emplace_back(1 - share, float(i) / float(rings.size() - 1));
        }
    }
    constexpr std::uint32_t row = around + 1;
    for (std::uint32_t i = 0; i + 1 < rings.size(); ++i)
        for (std::uint32_t step = 0; step < around; ++step) {
            const std::uint32_t at = i * row + step;
            // Both triangles look outwards as long as the rings go from low to high; the reverse
            // order would flip them.
            for (std::uint32_t corner : {at, at + 1, at + row, at + 1, at + row + 1, at + row})
                data.indices.push_back(corner);
        }
    auto mesh = Mesh::Make(std::move(data));
    mesh->name = name;
    return mesh;
}

/// Rings of a ball of 1 m, cut in the middle and pulled apart.
std::vector<Ring> BallRings(float apart) {
    constexpr int steps = 12;
    std::vector<Ring> rings;
    for (int i = 0; i <= steps; ++i) {
        const float angle = (float(i) / steps - 0.5f) * glm::pi<float>();
        const Vec2 normal(std::cos(angle), std::sin(angle));
        // The middle step, 6 of 12, passes both tests and gives two rings, 14 in all. With `apart`
        // at 1 they lie at heights -0.5 and 0.5 and the strip between them is the capsule's wall,
        // while the poles reach -1 and 1. With 0 they coincide. The number of steps must stay even
        // for this.
        if (i <= steps / 2) rings.push_back({normal.x / 2, normal.y / 2 - apart / 2, normal});
        if (i >= steps / 2) rings.push_back({normal.x / 2, normal.y / 2 + apart / 2, normal});
    }
    return rings;
}

}  // namespace

Ref<Mesh> Shapes::Cube() {
    static const Ref<Mesh> cube = [] {
        MeshData data;
        const Vec3 x(1, 0, 0), y(0, 1, 0), z(0, 0, 1), low(-0.5f);
        // Each face has four vertices of its own, 24 in all, because the normals differ at shared
        // corners. The two edges are chosen so that their cross product points out of the cube.
        AddQuad(data, low, y, x);
        AddQuad(data, low + x, y, z);
        AddQuad(data, low + x + z, y, -x);
        AddQuad(data, low + z, y, -z);
        AddQuad(data, low + y, z, x);
        AddQuad(data, low + z, -z, x);
        auto mesh = Mesh::Make(std::move(data));
        mesh->name = "Cube";
        return mesh;
    }();
    return cube;
}

Ref<Mesh> Shapes::Quad() {
    static const Ref<Mesh> quad = [] {
        MeshData data;
        AddQuad(data, {-0.5f, -0.5f, 0}, {0, 1, 0}, {1, 0, 0});
        auto mesh = Mesh::Make(std::move(data));
        mesh->name = "Quad";
        return mesh;
    }();
    return quad;
}

Ref<Mesh> Shapes::Sphere() {
    static const Ref<Mesh> sphere = Turned(BallRings(0), "Sphere");
    return sphere;
}

Ref<Mesh> Shapes::Capsule() {
    static const Ref<Mesh> capsule = Turned(BallRings(1), "Capsule");
    return capsule;
}

Ref<Mesh> Shapes::Cylinder() {
    // The rings at the rim appear twice, once with the normal of the lid and once with that of the
    // wall, which keeps the edge sharp.
    static const Ref<Mesh> cylinder = Turned({{0, -1, {0, -1}},
                                              {0.5f, -1, {0, -1}},
                                              {0.5f, -1, {1, 0}},
                                              {0.5f, 1, {1, 0}},
                                              {0.5f, 1, {0, 1}},
                                              {0, 1, {0, 1}}},
                                             "Cylinder");
    return cylinder;
}

}  // namespace Engine
}  // namespace ZoMobile
