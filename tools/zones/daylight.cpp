/*
 * Finds how much sun and sky reach a point by casting rays at one fixed set of triangles, and
 * shares numbered work among four background tasks.
 */
#include "tools/zones/daylight.h"

#include <array>
#include <atomic>
#include <glm/geometric.hpp>

#include "base/async/background.h"
#include "engine/physics/triangles.h"

namespace ZoMobile::Tools {

Daylight::Daylight(std::vector<Vec3> vertices, std::vector<std::uint32_t> indices, Vec3 toSun)
    : around_(CollisionMesh::Prepare(std::move(vertices), std::move(indices))), toSun_(toSun) {}

// The ray ends at `way * length`, so `length` is a distance when `way` has length 1.
bool Daylight::Blocked(Vec3 from, Vec3 way, float length) const {
    return around_->Raycast(from, from + way * length).has_value();
}

float Daylight::Sun(Vec3 place) const { return Blocked(place, toSun_, 120) ? 0.0f : 1.0f; }

float Daylight::Sky(Vec3 place, Vec3 normal) const {
    // Steep ways count like flat ones; they are spread around the normal's half of the sky.
    static constexpr std::array<Vec3, 8> ways = {
        Vec3(0.1f, 0.99f, 0.05f), {0.62f, 0.75f, 0.2f},  {-0.3f, 0.75f, 0.59f}, {-0.45f, 0.75f, -0.48f},
        {0.3f, 0.4f, -0.86f},     {0.8f, 0.35f, -0.48f}, {0.25f, 0.3f, 0.92f},  {-0.92f, 0.33f, 0.18f}};
    float open = 0, all = 0;
    for (Vec3 way : ways) {
        way = glm::normalize(way + normal * 0.35f);
        const float weight = glm::dot(way, normal);
        // Ways that graze the surface or point below it say nothing about its sky and are left out
        // of both sums.
        if (weight <= 0.05f) continue;
        all += weight;
        if (!Blocked(place, way, 7)) open += weight;
    }
    return all > 0 ? open / all : 1;
}

// Returns once all four tasks are taken, which it must: they use `next` and `work` by reference.
// Numbers are handed out in order but may finish in another.
void Spread(int count, const std::function<void(int)>& work) {
    std::atomic<int> next = 0;
    std::array<BackgroundTask<int>, 4> tasks;
    for (auto& task : tasks)
        task = InBackground([&] {
            for (int number; (number = next++) < count;) work(number);
            return 0;
        });
    for (auto& task : tasks) task.Take();
}

}  // namespace ZoMobile::Tools
