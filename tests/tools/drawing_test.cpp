/*
 * Checks the drawing tools by exact values at three levels: single pixels of a small painting, the
 * period of the cloud field, and a model that is written to bytes and decoded again. The painting
 * test builds up layers in order, so its later expectations rest on what was painted before. The
 * model test keeps its inputs in local variables and compares the decoded data with them, which
 * also pins the order of nodes.
 */
#include <gtest/gtest.h>

#include "engine/draw/models/model_data.h"
#include "tools/drawing/model.h"
#include "tools/drawing/painting.h"

using namespace ZoMobile;
using namespace ZoMobile::Tools;

TEST(Painting, ShapesHaveSoftEdgesAndLieOverEachOther) {
    Painting picture(16, 16, Rgb(0x000000));
    picture.Paint(Box({4, 4, 8, 8}), Rgb(0xFFFFFF));
    // Measured at its middle, pixel (9, 9) lies about 2.1 from (8, 8), so inside the ring between
    // radii 1 and 3. Half red over white gives (1, 0.5, 0.5).
    picture.Paint(Without(Disc({8, 8}, 3), Disc({8, 8}, 1)), Rgb(0xFF0000, 0.5f));
    EXPECT_EQ(picture.At(3, 3), Rgb(0x000000));
    // The box's last two numbers are a size: 4 + 8 = 12, so row 11 is the last one covered.
    EXPECT_EQ(picture.At(4, 11), Rgb(0xFFFFFF));
    EXPECT_EQ(picture.At(9, 9), Color(1, 0.5f, 0.5f, 1));
    // Half a pixel of height covers row 0 by half, which turns black into mid grey.
    picture.Paint(Box({0, 0, 16, 0.5f}), Rgb(0xFFFFFF));
    EXPECT_EQ(picture.At(1, 0), Color(0.5f, 0.5f, 0.5f, 1));
}

TEST(Painting, CloudsRepeat) {
    // The period of 4 holds on both axes and below zero: y = 1.5 must equal y = -2.5.
    for (float x : {0.0f, 0.25f, 3.75f})
        EXPECT_FLOAT_EQ(Clouds({x, 1.5f}, 4, 3), Clouds({x + 4, 1.5f - 4}, 4, 3));
}

TEST(Model, ComesOutOfItsFileAsItWasBuilt) {
    Model model;
    const Quat turn = FromEuler({10, 20, 30});
    int root = model.AddNode({.name = "Root", .position = {1, 2, 3}, .rotation = turn});
    int arm = model.AddNode({.name = "Arm", .parent = root, .scale = {1, 2, 1}});
    int skin = model.AddMaterial({.name = "Skin", .color = {1, 0.5f, 0, 1}, .texture = Painting(2, 4).Png()});
    MeshData mesh;
    mesh.vertices = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
    mesh.uvs = {{0, 0}, {0, 1}, {1, 0}};
    mesh.indices = {0, 1, 2};
    mesh.skin.resize(3, {.weights = {1, 0, 0, 0}});
    mesh.bindPoses = {Placement({4, 5, 6}, turn, Vec3(1))};
    model.AddMesh(root, mesh, {skin}, {arm});
    ClipTrack wave{.path = "Root/Arm",
                   .kind = ClipTrack::Kind::Rotation,
                   .times = {0, 1},
                   .values = {{0, 0, 0, 1}, {0, 1, 0, 0}}};
    model.AddClip("wave", {wave});

    ModelData read = DecodeModel({"model.glb", model.Glb()});
    // Stops here on a wrong count, before the indexing below could run past the end.
    ASSERT_EQ(read.nodes.size(), 2u);
    EXPECT_EQ(read.nodes[0].position, Vec3(1, 2, 3));
    EXPECT_LT(AngleBetween(read.nodes[0].rotation, turn), 0.1f);
    EXPECT_EQ(read.nodes[1].parent, root);
    EXPECT_EQ(read.nodes[1].scale, Vec3(1, 2, 1));
    EXPECT_EQ(read.nodes[0].bones, std::vector<int>{arm});
    ASSERT_EQ(read.figures.size(), 1u);
    EXPECT_EQ(read.figures[0].mesh.vertices, mesh.vertices);
    EXPECT_EQ(read.figures[0].mesh.uvs, mesh.uvs);
    EXPECT_EQ(read.figures[0].mesh.indices, mesh.indices);
    EXPECT_EQ(read.figures[0].mesh.bindPoses, mesh.bindPoses);
    EXPECT_EQ(read.surfaces[0].color, Color(1, 0.5f, 0, 1));
    EXPECT_EQ(read.pictures[0].pixels.height, 4);
    ASSERT_EQ(read.motions.size(), 1u);
    EXPECT_EQ(read.motions[0].tracks[0].path, wave.path);
    EXPECT_EQ(read.motions[0].tracks[0].values, wave.values);
}
