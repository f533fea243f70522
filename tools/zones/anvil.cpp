/*
 * Stacks a stone foot, iron blocks and an ember-coloured ball in local coordinates, then writes
 * them as a single mesh.
 */
#include <cmath>

#include "tools/zones/files.h"
#include "tools/zones/masonry.h"

namespace ZoMobile::Tools {

/// A mesh of its own, which towns place among their objects.
void AddAnvil(Pack& pack) {
    constexpr Vec3 stone{0.8f, 0.78f, 0.75f}, iron{0.36f, 0.38f, 0.44f}, ember{1.6f, 0.95f, 0.35f};
    constexpr Surface all = Surface::Stone;
    Masonry m;
    m.Stand({}, 0);
    m.Column(all, {0, 0, 0}, 0.25f, 1.5f, 1.4f, 8, stone);
    m.Column(all, {0, 0.25f, 0}, 0.3f, 1.1f, 1, 8, stone);
    m.Block(all, {-0.65f, 0.55f, -0.4f}, {0.65f, 0.8f, 0.4f}, iron);
    m.Block(all, {-0.3f, 0.8f, -0.22f}, {0.3f, 1.25f, 0.22f}, iron);
    m.Block(all, {-0.85f, 1.25f, -0.36f}, {0.7f, 1.65f, 0.36f}, iron);
    m.Block(all, {0.7f, 1.4f, -0.2f}, {1.05f, 1.63f, 0.2f}, iron);
    m.Block(all, {1.05f, 1.5f, -0.09f}, {1.35f, 1.61f, 0.09f}, iron);
    // The client makes what lies above 2.6 metres glow.
    constexpr int rings = 6;
    constexpr float radius = 0.45f;
    // Six stacked rings approximate a ball from 2.7 to 3.6 metres, wholly above the glowing
    // height. The extra 0.01 keeps the radii at the poles from shrinking to nothing.
    for (int i = 0; i < rings; ++i) {
        const float from = 3.1416f * float(i) / rings, to = 3.1416f * float(i + 1) / rings;
        m.Column(all, {0, 3.15f - radius * std::cos(from), 0}, radius * (std::cos(from) - std::cos(to)),
                 0.01f + radius * std::sin(from), 0.01f + radius * std::sin(to), 12, ember);
    }
    Masonry::Chunk& chunk = m.Chunks().begin()->second;
    // Only the Stone triangles of the first chunk are kept, so the pieces above must all use that
    // surface and stay within one chunk.
    chunk.mesh.indices = chunk.triangles[std::size_t(all)];
    AddMesh(pack, "Zones/anvil", chunk.mesh);
}

}  // namespace ZoMobile::Tools
