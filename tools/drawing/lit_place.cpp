/*
 * Builds a mesh out of curved sheets and bakes the light into the colours of its corners. The
 * shape methods all go through AddSheet, which appends corners and indices by material; blocks and
 * columns also leave simple solids behind, which serve only to cast shadows. Build then runs
 * LightAt for each corner, and LightAt asks Blocked whether rays meet a solid. Since a solid can
 * shade sheets that were added before it, all shapes, lamps and the ambient light must be in place
 * before Build.
 */
#include "tools/drawing/lit_place.h"

#include <algorithm>
#include <cmath>
#include <future>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>

#include "base/numbers.h"

namespace ZoMobile::Tools {

static constexpr float Pi = glm::pi<float>();

// ---- Shapes

void LitPlace::AddSheet(const Surface& surface, const std::function<Vec3(float, float)>& place, float cell) {
    constexpr float Step = 0.001f;
    // Measures the sheet along its middle line as 16 straight pieces, which follows a curve
    // closely enough to choose the number of cells.
    auto length = [&](bool alongU) {
        float sum = 0;
        Vec3 last = place(alongU ? 0 : 0.5f, alongU ? 0.5f : 0);
        for (int i = 1; i <= 16; ++i) {
            const float at = float(i) / 16;
            const Vec3 next = place(alongU ? at : 0.5f, alongU ? 0.5f : at);
            sum += glm::length(next - last);
            last = next;
        }
        return sum;
    };
    const float across = length(true), up = length(false);
    // Rounding up keeps cells at or below the wanted size: 2 m with cells of 0.35 m gives 6
    // columns and so 7 corners in a row. Light is worked out at corners only, so smaller cells
    // give finer shadows and more work in Build.
    const int columns = std::max(1, int(std::ceil(across / cell))),
              rows = std::max(1, int(std::ceil(up / cell)));
    const auto first = static_cast<std::uint32_t>(corners_.size());
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column) {
            const float u = float(column) / float(columns), v = float(row) / float(rows);
            // Keeps the second sample of the slope at or below 1, so place is never asked for
            // anything outside its range.
            const float u0 = std::min(u, 1 - Step), v0 = std::min(v, 1 - Step);
            // The v step comes first in the product: u along +x and v along +y give a normal along
            // -z. Steps of a thousandth make a product of about a millionth, which the factor
            // lifts before it is normalized.
            const Vec3 normal = Normalized(
                glm::cross(place(u0, v0 + Step) - place(u0, v0), place(u0 + Step, v0) - place(u0, v0)) *
                1e5f);
            // With a tile size the picture keeps its scale in metres on sheets of different
            // lengths; otherwise it stretches once from 0 to 1.
            const Vec2 uv = surface.tile > 0 ? Vec2(u * across, v * up) / surface.tile : Vec2(u, v);
            corners_.push_back({place(u, v), normal, uv, surface});
        }
    indices_.resize(std::max(indices_.size(), std::size_t(surface.material) + 1));
    auto& indices = indices_[std::size_t(surface.material)];
    const auto width = static_cast<std::uint32_t>(columns + 1);
    for (std::uint32_t row = 0; row < std::uint32_t(rows); ++row)
        for (std::uint32_t column = 0; column < std::uint32_t(columns); ++column) {
            const std::uint32_t at = first + row * width + column;
            // Both triangles go round in the same sense as the product for the normal, so the
            // front and the lit side agree.
            indices.insert(indices.end(), {at, at + width, at + 1, at + 1, at + width, at + width + 1});
        }
}

// Four sides and the top get sheets; the underside gets none, though the solid still stops light
// there.
void LitPlace::AddBlock(const Surface& surface, Vec3 low, Vec3 high) {
    const Vec3 size = high - low;
    auto face = [&](Vec3 corner, Vec3 right, Vec3 up) {
        AddSheet(surface, [=](float u, float v) { return corner + right * u + up * v; });
    };
    const Vec3 x(size.x, 0, 0), y(0, size.y, 0), z(0, 0, size.z);
    face(low, x, y);
    face(low + x, z, y);
    face(low + x + z, -x, y);
    face(low + z, -z, y);
    face(low + y, x, z);
    solids_.push_back({low, high});
}

void LitPlace::AddColumn(const Surface& surface, Vec3 foot, const std::vector<Vec2>& profile, int sides) {
    for (std::size_t i = 0; i + 1 < profile.size(); ++i) {
        const Vec2 low = profile[i], high = profile[i + 1];
        // One turn divided by sides at the wider end. A segment narrowing from radius 1 to 0.5 is
        // measured at 0.75, so 16 sides become 12 columns there. The lower limit keeps the cell
        // above zero when both radii are 0.
        const float cell = std::max(0.02f, 2 * Pi * std::max(low.y, high.y) / float(sides));
        AddSheet(
            surface,
            [=](float u, float v) {
                const float turn = u * 2 * Pi, radius = glm::mix(low.y, high.y, v);
                return foot +
                       Vec3(std::sin(turn) * radius, glm::mix(low.x, high.x, v), -std::cos(turn) * radius);
            },
            cell);
        // The solid stays a little inside the narrower end, so that the surface does not shade
        // itself. A segment that ends in a point gets a solid without width, which blocks nothing.
        const float thin = std::min(low.y, high.y) * 0.97f;
        solids_.push_back({foot + Vec3(-thin, std::min(low.x, high.x), -thin),
                           foot + Vec3(thin, std::max(low.x, high.x), thin), thin});
    }
}

// Makes the two faces and the inner underside. The outer side gets no sheet, and no solid is
// added, so an arch casts no shadow.
void LitPlace::AddArch(const Surface& surface, Vec3 middle, float inner, float outer, float depth,
                       bool alongZ) {
    auto at = [=](float turn, float radius, float in) {
        const float across = -std::cos(turn * Pi) * radius;
        // The swap for alongZ is a quarter turn and not a mirror image, so the sheets keep their
        // fronts.
        return middle + Vec3(alongZ ? -in : across, std::sin(turn * Pi) * radius, alongZ ? across : in);
    };
    const float half = depth / 2;
    AddSheet(surface, [=](float u, float v) { return at(u, glm::mix(inner, outer, v), -half); });
    // u runs backwards here to make the far face look away from the near one.
    AddSheet(surface, [=](float u, float v) { return at(1 - u, glm::mix(inner, outer, v), half); });
    AddSheet(surface, [=](float u, float v) { return at(u, inner, glm::mix(half, -half, v)); });
}

// ---- Light

bool LitPlace::Blocked(Vec3 from, Vec3 direction, float most) const {
    // The tiny addend avoids a division by zero for rays along an axis.
    const Vec3 inverse = 1.0f / (direction + Vec3(1e-7f));
    for (const Solid& solid : solids_) {
        const Vec3 a = (solid.low - from) * inverse, b = (solid.high - from) * inverse;
        const Vec3 near = glm::min(a, b), far = glm::max(a, b);
        // The ray is inside the box where it is between all three pairs of planes. Starting at 0
        // and ending at most leaves out solids behind the start or past the target; a start inside
        // a solid counts as blocked.
        const float enter = std::max({near.x, near.y, near.z, 0.0f}),
                    leave = std::min({far.x, far.y, far.z, most});
        if (enter >= leave) continue;
        if (solid.radius == 0) return true;
        // The nearest point to the axis decides for a round one.
        const Vec2 axis = Vec2(solid.low.x + solid.high.x, solid.low.z + solid.high.z) * 0.5f;
        const Vec2 start = Vec2(from.x, from.z) - axis, way(direction.x, direction.z);
        const float nearest =
            Clamp(-glm::dot(start, way) / std::max(glm::dot(way, way), 1e-6f), enter, leave);
        if (glm::length(start + way * nearest) < solid.radius) return true;
    }
    return false;
}

Color LitPlace::LightAt(const Corner& corner, std::uint32_t seed) const {
    // Advances the local copy of the seed, so a corner gets the same rays in each run. The upper
    // 24 bits give a number from 0 to just below 1.
    auto random = [&seed] {
        seed = seed * 1664525u + 1013904223u;
        return float(seed >> 8) / float(1 << 24);
    };
    auto direction = [&] {
        // An even spread of heights gives an even spread over the sphere.
        const float y = random() * 2 - 1, turn = random() * 2 * Pi, radius = std::sqrt(1 - y * y);
        return Vec3(std::cos(turn) * radius, y, std::sin(turn) * radius);
    };
    // Lifts the start off the surface, which would otherwise be blocked by its own solid.
    const Vec3 from = corner.place + corner.normal * 0.02f;

    constexpr int Rays = 32;
    constexpr float Near = 2.2f;
    int open = 0;
    for (int i = 0; i < Rays; ++i)
        if (!Blocked(from, Normalized(direction() * 0.999f + corner.normal), Near)) ++open;
    Vec3 light = ambient * (float(open) / Rays);

    for (const Lamp& lamp : lamps) {
        constexpr int Samples = 6;
        const Vec3 way = lamp.at - corner.place;
        const float away = glm::length(way), facing = glm::dot(way, corner.normal) / std::max(away, 0.01f);
        // Skips nothing visible: at a facing of -0.2 the term below is 0.15 - 0.17, which clamps
        // to 0, and at the range fall is 0.
        if (away >= lamp.range || facing <= -0.2f) continue;
        int seen = 0;
        for (int i = 0; i < Samples; ++i) {
            // Aiming at different points around the lamp makes the edges of shadows soft, since
            // only some of the rays are blocked there.
            const Vec3 to = lamp.at + direction() * lamp.size - from;
            const float most = glm::length(to);
            if (!Blocked(from, to / most, most - lamp.size)) ++seen;
        }
        const float fall = 1 - away / lamp.range;
        light += Vec3(lamp.color) * (fall * fall / (0.3f + away * away * 0.12f)) *
                 Clamp01(facing * 0.85f + 0.15f) * (float(seen) / Samples);
    }
    light = glm::mix(light, Vec3(1), corner.surface.glow);
    // From amounts of light to colours of the screen.
    const Vec3 shown = glm::pow(1.0f - glm::exp(-light * 1.2f), Vec3(1 / 2.2f));
    return Color(shown, 1) * corner.surface.tint;
}

MeshData LitPlace::Build(int materials) const {
    MeshData mesh;
    // Sized before the workers start, since they write into it while this thread fills the other
    // lists. Each worker takes every fourth corner, so no two touch the same element.
    mesh.tints.resize(corners_.size());
    constexpr std::size_t Workers = 4;
    std::vector<std::future<void>> workers;
    for (std::size_t worker = 0; worker < Workers; ++worker)
        workers.push_back(std::async(std::launch::async, [&, worker] {
            for (std::size_t i = worker; i < corners_.size(); i += Workers)
                mesh.tints[i] = LightAt(corners_[i], static_cast<std::uint32_t>(i) * 2654435761u);
        }));
    for (const Corner& corner : corners_) {
        mesh.vertices.push_back(corner.place);
        mesh.normals.push_back(corner.normal);
        mesh.uvs.push_back(corner.uv);
    }
    // Waits for the tints and passes on an exception from a worker.
    for (auto& worker : workers) worker.get();
    for (std::size_t material = 0; material < std::size_t(materials); ++material) {
        const auto first = static_cast<std::uint32_t>(mesh.indices.size());
        // A material without sheets still gets an empty part, so that part numbers match material
        // numbers. The count must exceed the highest material used, as indices beyond it are not
        // copied.
        if (material < indices_.size())
            mesh.indices.insert(mesh.indices.end(), indices_[material].begin(), indices_[material].end());
        mesh.parts.push_back({first, static_cast<std::uint32_t>(mesh.indices.size()) - first});
    }
    return mesh;
}

}  // namespace ZoMobile::Tools
