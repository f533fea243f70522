/*
 * Times two basic costs of the engine: a step of the frame loop with many components, and a ray
 * cast down on a large terrain. Both tests take the shortest of seven rounds and compare
 * Allocations() before and after to prove that the repeated work allocates nothing. They reset the
 * frame loop at both ends, so that neither measures the other's objects.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "engine/physics/physics.h"
#include "engine/scene/frame_loop.h"
#include "tests/bench/allocations.h"

namespace ZoMobile {

namespace {

/// The shortest of some rounds, in seconds each time.
template <class Work>
double Shortest(int times, Work work) {
    // Whatever else the machine does can only lengthen a round, so the minimum comes nearest to
    // the true cost. The start value is far above what a round takes.
    double shortest = 1e9;
    for (int round = 0; round < 7; ++round) {
        auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < times; ++i) work();
        shortest = std::min(shortest,
                            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return shortest / times;
}

struct Quiet : Component {
    int value = 0;
};
struct Busy : Component {
    int frames = 0;
    void OnFrame() override { ++frames; }
};

}  // namespace

TEST(SceneBench, ComponentsWithoutAFrameCallbackCostNothing) {
    FrameLoop::Reset();
    // The component type travels as an empty type_identity value, because a lambda with auto
    // parameters can deduce it from an argument.
    auto add = [](auto type, int count) {
        for (int i = 0; i < count; ++i) SceneObject::Make("object").Add<typename decltype(type)::type>();
    };
    add(std::type_identity<Busy>(), 500);
    // New components get one step outside the timing, so that work due only once after adding them
    // isn't measured.
    FrameLoop::Step();
    double few = Shortest(200, FrameLoop::Step);
    add(std::type_identity<Quiet>(), 4500);
    FrameLoop::Step();
    double many = Shortest(200, FrameLoop::Step);
    // Read after many steps, when buffers that grow with the number of components have reached
    // their size.
    std::size_t before = Allocations();
    FrameLoop::Step();
    EXPECT_EQ(Allocations(), before);
    add(std::type_identity<Busy>(), 4500);
    double all = Shortest(200, FrameLoop::Step);
    std::printf(
        "a frame: %.1f us with 500 callbacks, %.1f us with 4500 quiet components more, %.1f us with 5000\n",
        few * 1e6, many * 1e6, all * 1e6);
    // Machines are never quite still; were the quiet ones walked, it would be several times as much.
    EXPECT_LT(many, few * 1.5 + 2e-6);
    FrameLoop::Reset();
}

TEST(SceneBench, ARayAgainstALargeTerrainIsShortWork) {
    FrameLoop::Reset();
    constexpr std::uint32_t Side = 500;  // 500 x 500 squares of two triangles
    std::vector<Vec3> vertices;
    std::vector<std::uint32_t> indices;
    for (std::uint32_t z = 0; z <= Side; ++z)
        for (std::uint32_t x = 0; x <= Side; ++x)
            vertices.emplace_back(x * 2.0f, 10 * std::sin(x * 0.1f) * std::cos(z * 0.07f), z * 2.0f);
    for (std::uint32_t z = 0; z < Side; ++z) {
        for (std::uint32_t x = 0; x < Side; ++x) {
            // A row has Side + 1 = 501 vertices, so b lies one row behind a. For x = 0, z = 1 that
            // gives a = 501 and b = 1002. Both triangles share the edge from a + 1 to b, and with
            // it the same vertices, which leaves no gap between them.
            std::uint32_t a = z * (Side + 1) + x, b = a + Side + 1;
            indices.insert(indices.end(), {a, b, a + 1, a + 1, b, b + 1});
        }
    }
    auto start = std::chrono::steady_clock::now();
    auto mesh = CollisionMesh::Make(std::move(vertices), std::move(indices));
    double built = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    auto& terrain = SceneObject::Make("terrain").Add<MeshCollider>();
    terrain.SetMesh(mesh);

    std::int64_t rays = 0, hits = 0;
    auto cast = [&](auto ray) {
        ++rays;
        // The remainders scatter the rays without a random generator, the same way in each run.
        // They stay below 1000, the side of the terrain (500 squares of 2). The first ray falls at
        // x = 79.19, z = 47.40.
        float x = static_cast<float>(rays * 7919 % 99991) / 100,
              z = static_cast<float>(rays * 104729 % 99989) / 100;
        hits += bool(ray(Ray{{x, 500, z}, {0, -1, 0}}));
    };
    auto against = [&](const Ray& ray) { return terrain.Raycast(ray, 2000); };
    auto among = [&](const Ray& ray) { return Physics::Here().Raycast(ray, 2000); };
    // One cast through the world comes before the count, so that whatever a first query sets up
    // falls outside the timing and the allocation check.
    cast(among);
    std::size_t before = Allocations();
    double one = Shortest(10000, [&] { cast(against); });
    double world = Shortest(10000, [&] { cast(among); });
    EXPECT_EQ(Allocations(), before);
    EXPECT_EQ(hits, rays) << "no ray slips through a seam";
    std::printf(
        "a ray down on 500,000 triangles: %.2f us, through the world's colliders %.2f us (built in %.2f s)\n",
        one * 1e6, world * 1e6, built);
    FrameLoop::Reset();
}

}  // namespace ZoMobile
