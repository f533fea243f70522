/*
 * Measures posing 300 animated figures and building the draw list for them, without drawing
 * anything. Figure builds a template with bones and skinned parts, Walk makes a clip that turns
 * each of its bones, and the test plays that clip on copies of the template. It also checks that
 * repeated frames take almost no memory, and that figures out of view cost much less than those in
 * view.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "base/clock.h"
#include "engine/draw/drawing.h"
#include "engine/draw/gpu/draw_list.h"
#include "engine/draw/models/clip_player.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/templates.h"
#include "tests/bench/allocations.h"

namespace ZoMobile {

namespace {

constexpr int Figures = 300, Bones = 40, Parts = 3;

/// A chain of bones that hold three skinned parts, as the figures of a busy place have.
Ref<ObjectTemplate> Figure(const Ref<Material>& material) {
    return ObjectTemplate::Build("Figure", [&](SceneObject& root) {
        std::vector<Ref<SceneObject>> bones;
        MeshData data;
        for (int i = 0; i < Bones; ++i) {
            // Each bone carries up to three others: bones 1 to 3 hang on bone 0, bone 4 on bone 1,
            // and bone 39 on bone 12.
            SceneObject* above = i ? bones[std::size_t(i - 1) / 3].Get() : &root;
            bones.emplace_back(&SceneObject::Make("Bone" + std::to_string(i), above));
            bones.back()->SetLocalPosition({0, 0.1f, 0});
            data.bindPoses.emplace_back(1);
            data.vertices.emplace_back(0.2f * float(i % 2), 0.05f * float(i), 0);
            // One vertex for each bone, moved by that bone alone with full weight.
            data.skin.push_back({.bones = {std::uint16_t(i)}, .weights = {1, 0, 0, 0}});
        }
        data.indices = {0, 1, 2};
        const auto mesh = Mesh::Make(data);
        for (int i = 0; i < Parts; ++i) {
            auto& part = SceneObject::Make("Part", &root).Add<SkinnedRenderer>();
            part.mesh = mesh;
            part.SetBones(bones);
            part.SetMaterial(material);
        }
    });
}

Ref<AnimationClip> Walk(const SceneObject& figure) {
    std::vector<ClipTrack> tracks;
    // The braces make a list of the one part that GetBelow returns. One is enough, as all parts
    // share the same bones.
    for (SkinnedRenderer* part : {figure.GetBelow<SkinnedRenderer>(Among::All)})
        for (const auto& bone : part->Bones()) {
            std::string path = bone->Name();
            // Climbs to the figure but leaves it out, so that the path also fits its copies: bone
            // 4 becomes "Bone0/Bone1/Bone4".
            for (SceneObject* above = bone->Parent(); above != &figure; above = above->Parent())
                path = above->Name() + "/" + path;
            ClipTrack track{.path = path, .kind = ClipTrack::Kind::Rotation};
            for (int key = 0; key < 30; ++key) {
                // The angle runs from 0 to 14 twice within the 30 keys, so the pose keeps
                // changing.
                const Quat turn = FromEuler({float(key % 15), 0, 5});
                track.times.push_back(float(key) / 30);
                track.values.emplace_back(turn.x, turn.y, turn.z, turn.w);
            }
            tracks.push_back(std::move(track));
        }
    return MakeAsset<AnimationClip>("Walk", std::move(tracks));
}

template <class Work>
double Microseconds(Work work) {
    std::vector<double> times;
    for (int round = 0; round < 51; ++round) {
        auto start = std::chrono::steady_clock::now();
        work();
        times.push_back(
            std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count());
    }
    // Puts the median of the 51 times at index 25 without sorting the rest.
    std::nth_element(times.begin(), times.begin() + 25, times.end());
    return times[25];
}

}  // namespace

TEST(DrawBench, ThreeHundredFiguresUpToTheFinishedDrawList) {
    FrameLoop::Reset();
    Drawing::Register();
    Clock::Manual clock;
    auto& camera = SceneObject::Make("Camera").Add<Camera>();
    SceneObject::Make("Sun").Add<Light>();
    const auto figure = Figure(Material::Make("Lit"));
    const auto walk = Walk(figure->Root());
    for (int i = 0; i < Figures; ++i) {
        SceneObject& copy = figure->Copy();
        // Rows of twenty in front of the camera: figure 45 stands at x -5, z 17.
        copy.SetPosition({float(i % 20) - 10, 0, float(i / 20) + 15});
        copy.Add<ClipPlayer>().Play(walk);
    }
    DrawList list;
    auto pose = [&] {
        clock.Frame();
        ClipPlayer::AdvanceAll();
    };
    auto build = [&] { list.Build(camera); };
    // One round before counting, so that memory which later rounds use again is already there.
    pose();
    build();
    // One entry for each part of each figure, 900 in all, which proves that none was left out of
    // view.
    ASSERT_EQ(list.Size(), std::size_t(Figures) * Parts);

    // Each of the two measurements below grows a vector to 51 times, seven allocations if it
    // doubles, so 14 of the 30 allowed are the test's own.
    const std::size_t before = Allocations();
    const double posing = Microseconds(pose);
    const double both = Microseconds([&] {
        pose();
        build();
    });
    // The times of the rounds are all that was kept.
    EXPECT_LT(Allocations() - before, 30u);
    // Turned round by half a circle, the camera has all figures behind it.
    camera.Owner().SetRotation(FromEuler({0, 180, 0}));
    const double unseen = Microseconds(build);
    std::printf(
        "%d figures of %d bones and %d parts: %.0f us posed, %.0f us to the draw list, %.0f us unseen\n",
        Figures, Bones, Parts, posing, both, unseen);
    // Posing is part of both, so the difference is the price of building the list with everybody
    // in view.
    EXPECT_LT(unseen, (both - posing) / 3);
    FrameLoop::Reset();
}

}  // namespace ZoMobile
