#include <gtest/gtest.h>
#include <tiny_gltf.h>

#include "tools/drawing/model.h"
#include "tools/drawing/picture.h"

using namespace ZoMobile;
using namespace ZoMobile::Tools;

TEST(Picture, ShapesHaveSoftEdgesAndLieOverEachOther) {
    Picture picture(16, 16, Rgb(0x000000));
    picture.Paint(Box({4, 4, 8, 8}), Rgb(0xFFFFFF));
    picture.Paint(Without(Disc({8, 8}, 3), Disc({8, 8}, 1)), Rgb(0xFF0000, 0.5f));
    EXPECT_EQ(picture.At(3, 3), Rgb(0x000000));
    EXPECT_EQ(picture.At(4, 11), Rgb(0xFFFFFF));
    EXPECT_EQ(picture.At(9, 9), Color(1, 0.5f, 0.5f, 1));
    picture.Paint(Box({0, 0, 16, 0.5f}), Rgb(0xFFFFFF));
    EXPECT_EQ(picture.At(1, 0), Color(0.5f, 0.5f, 0.5f, 1));
}

TEST(Picture, CloudsRepeat) {
    for (float x : {0.0f, 0.25f, 3.75f})
        EXPECT_FLOAT_EQ(Clouds({x, 1.5f}, 4, 3), Clouds({x + 4, 1.5f - 4}, 4, 3));
}

TEST(Model, IsWrittenAsGltfSeesIt) {
    Model model;
    int root = model.AddNode({.name = "Root", .position = {1, 2, 3}});
    int arm = model.AddNode({.name = "Arm", .parent = root});
    int skin = model.AddMaterial({.name = "Skin", .texture = Picture(2, 2, Color(1)).Png()});
    MeshData mesh;
    mesh.vertices = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
    mesh.uvs = {{0, 0}, {0, 1}, {1, 0}};
    mesh.indices = {0, 1, 2};
    mesh.skin.resize(3, {.weights = {1, 0, 0, 0}});
    mesh.bindPoses = {Mat4(1)};
    model.AddMesh(root, mesh, {skin}, {arm});
    model.AddClip("wave",
                  {{.node = arm, .times = {0, 1}, .rotations = {Quat(1, 0, 0, 0), Quat(0, 0, 1, 0)}}});

    Bytes glb = model.Glb();
    tinygltf::Model read;
    std::string error, warning;
    ASSERT_TRUE(tinygltf::TinyGLTF().LoadBinaryFromMemory(&read, &error, &warning, glb.data(),
                                                          static_cast<unsigned>(glb.size())))
        << error;
    EXPECT_EQ(warning, "");
    EXPECT_EQ(read.nodes[0].translation, (std::vector<double>{-1, 2, 3}));
    EXPECT_EQ(read.nodes[0].children, std::vector<int>{arm});
    EXPECT_EQ(read.images[0].width, 2);
    EXPECT_EQ(read.animations[0].channels[0].target_node, arm);
    const auto& accessor = read.accessors[std::size_t(read.meshes[0].primitives[0].indices)];
    const auto& view = read.bufferViews[std::size_t(accessor.bufferView)];
    const auto* indices =
        reinterpret_cast<const std::uint32_t*>(read.buffers[0].data.data() + view.byteOffset);
    EXPECT_EQ(std::vector<std::uint32_t>(indices, indices + 3), (std::vector<std::uint32_t>{0, 2, 1}));
}
