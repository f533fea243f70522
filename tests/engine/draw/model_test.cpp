/*
 * Checks models from the file to the screen. A small pole with two bones and two clips is written
 * as a binary model into a temporary folder, loaded through the asset store and then posed, drawn,
 * measured or hit. Other tests cover names, pictures beside a model and materials, and damaged or
 * excessive files, which must be refused. The fixture starts drawing, mounts the folder and sets
 * up a camera and a light; the loop is reset before the store.
 */
#include <gmock/gmock.h>

#include "base/clock.h"
#include "base/crypto.h"
#include "base/files.h"
#include "base/log.h"
#include "engine/assets/asset_store.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/draw/light.h"
#include "engine/draw/models/clip_player.h"
#include "engine/draw/models/model_asset.h"
#include "engine/draw/models/model_data.h"
#include "engine/draw/pictures.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/renderers/sprite.h"
#include "engine/draw/shapes.h"
#include "engine/physics/collision_mesh.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/scene.h"
#include "tests/engine/draw/screen.h"
#include "tools/drawing/model.h"

namespace ZoMobile {
namespace {

/// A pole of two bones, the upper one at 1 m, that bows to the east within a second. The file may list the
/// upper one first.
Bytes BowingPole(bool topFirst = false) {
    Tools::Model model;
    const int body = model.AddNode({.name = "Body"});
    const int foot = model.AddNode({.name = "Foot", .parent = body});
    const int top = model.AddNode({.name = "Top", .parent = foot, .position = {0, 1, 0}});
    const Bytes red = WritePng(1, 1, Bytes{255, 0, 0, 255});
    const int paint = model.AddMaterial({.name = "Paint", .texture = red});
    MeshData mesh;
    // Stacks two cubes, 0.4 wide and 1 high: the first from 0 to 1 m, the second from 1 to 2 m.
    for (int part = 0; part < 2; ++part) {
        const MeshData& cube = Shapes::Cube()->Data();
        const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
        for (std::size_t i = 0; i < cube.vertices.size(); ++i) {
            mesh.vertices.push_back(cube.vertices[i] * Vec3(0.4f, 1, 0.4f) + Vec3(0, 0.5f + float(part), 0));
            mesh.normals.push_back(cube.normals[i]);
            mesh.uvs.push_back(cube.uvs[i]);
            // Each cube follows one bone with full weight. When the top comes first in the list,
            // the index is flipped: the lower cube then uses 1 and the upper one 0.
            mesh.skin.push_back({.bones = {std::uint16_t(topFirst != part)}, .weights = {1, 0, 0, 0}});
        }
        // The second cube's indices start at 0 again, so they are moved past the vertices already
        // added.
        for (std::uint32_t index : cube.indices) mesh.indices.push_back(first + index);
    }
    // A bind pose undoes the rest placement of its bone. The foot rests at the origin and needs
    // nothing; the top rests at 1 m and is moved down by 1.
    mesh.bindPoses = {Mat4(1), Placement({0, -1, 0}, Quat(1, 0, 0, 0), Vec3(1))};
    std::vector bones = {foot, top};
    // Bones and bind poses belong together by position, so both lists are turned round, and the
    // indices above already expect it.
    if (topFirst) {
        std::ranges::reverse(bones);
        std::ranges::reverse(mesh.bindPoses);
    }
    model.AddMesh(body, mesh, {paint}, bones);
    // Minus 90 degrees about z turns what points up to the east. The clip below takes rotations as
    // x, y, z, w, so its first value means no turn.
    const Quat bowed = FromEuler({0, 0, -90});
    model.AddClip("Bow", {{.path = "Body/Foot/Top",
                           .kind = ClipTrack::Kind::Rotation,
                           .times = {0, 1},
                           .values = {{0, 0, 0, 1}, {bowed.x, bowed.y, bowed.z, bowed.w}}}});
    // Without a kind the values are positions: the foot rises by 2 m within a second.
    model.AddClip("Rise", {{.path = "Body/Foot", .times = {0, 1}, .values = {Vec4(0), Vec4(0, 2, 0, 0)}}});
    return model.Glb();
}

class Models : public testing::Test {
protected:
    // The folder, clock and screen are members and exist before this runs. The camera stands 4 m
    // off at a height of 1 m, level with the joint of the pole.
    Models() {
        Drawing::Register();
        Drawing::Start();
        Files::Replace(folder.Path() / "models/pole.glb", BowingPole());
        AssetStore::Mount(folder.Path());
        auto& camera = SceneObject::Make("Camera").Add<Camera>();
        camera.Owner().SetPosition({0, 1, -4});
        camera.clear = ClearTo::Color;
        SceneObject::Make("Sun").Add<Light>().Owner().SetRotation(FromEuler({30, 20, 0}));
    }
    ~Models() override {
        FrameLoop::Reset();
        AssetStore::Reset();
    }

    Files::TemporaryFolder folder;
    Clock::Manual clock;
    TestScreen screen;
};

TEST_F(Models, FiguresBendWithTheirBonesAndClips) {
    auto model = AssetStore::Load<ModelAsset>("models/pole");
    ASSERT_TRUE(model);
    SceneObject& figure = model->figure->Copy();
    auto& player = figure.Add<ClipPlayer>();
    player.Play(model->Clip("Bow"), false);
    FrameLoop::Step();
    screen.Save("pole_straight");
    // This pixel lies above the middle of the picture, on the upper half of the straight pole.
    // After the bow it must be empty.
    EXPECT_GT(screen.At(160, 160).r, 0.3f);

    // Four steps of 0.3 seconds pass the end of the one second clip. Played without repeating, it
    // holds its last pose.
    for (int frame = 0; frame < 4; ++frame) {
        clock.Pass(0.3);
        FrameLoop::Step();
    }
    screen.Save("pole_bowed");
    EXPECT_THAT(screen.At(160, 160), IsColor(Color(0, 0, 0, 1)));
    EXPECT_GT(screen.At(200, 120).r, 0.3f);

    // What is drawn can be read: the top's upper end lies 1 m to the east now.
    figure.SetPosition({0, 0, 100});
    std::vector<Vec3> pose;
    figure.GetBelow<SkinnedRenderer>()->ReadPose(pose);
    float east = 0;
    for (const Vec3& vertex : pose) east = std::max(east, vertex.x);
    // The top is 1 m long and its joint stays above the foot, so lying flat it ends at x = 1.
    EXPECT_NEAR(east, 1, 0.001);
}

TEST_F(Models, TheirBoxFollowsTheBoneThatCarriesThem) {
    for (bool topFirst : {false, true}) {
        const std::string path = "models/pole" + std::to_string(topFirst);
        Files::Replace(folder.Path() / (path + ".glb"), BowingPole(topFirst));
        SceneObject& figure = AssetStore::Load<ObjectTemplate>(path)->Copy();
        figure.Path("Body/Foot")->SetLocalPosition({3, 0, 0});
        figure.Path("Body/Foot/Top")->SetLocalRotation(FromEuler({0, 0, -90}));
        // The box at rest reaches (0.2, 2, 0.2) and moves 3 m with the foot. The turn of the top
        // does not change it, and neither does the order in which the file lists the bones.
        EXPECT_LT(glm::distance(figure.GetBelow<SkinnedRenderer>()->Box().Max(), Vec3(3.2f, 2, 0.2f)), 0.001f)
            << topFirst;
    }
}

TEST_F(Models, PicturesBesideThemMayHaveAnyName) {
    Tools::Model model;
    // The name is written as in a link: %C3%B6 is ö, %20 a blank and %25 the percent sign. It must
    // be decoded to find the file below, which lies in the model's own folder.
    const int paint = model.AddMaterial({.picture = "G%C3%B6vde%20100%25.png"});
    model.AddMesh(model.AddNode({.name = "Body"}), Shapes::Cube()->Data(), {paint});
    Files::Replace(folder.Path() / "models/cube.glb", model.Glb());
    Files::Replace(folder.Path() / "models/Gövde 100%.png", WritePng(1, 1, Bytes{255, 0, 0, 255}));
    EXPECT_TRUE(AssetStore::Load<ModelAsset>("models/cube")->materials[0]->Picture("_BaseMap"));
}

TEST_F(Models, AreAlsoThereToBeHit) {
    auto solid = AssetStore::Load<CollisionMesh>("models/pole");
    ASSERT_TRUE(solid);
    // The same file also loads as a solid. Its bounds are those of both cubes at rest.
    EXPECT_EQ(solid->LocalBounds().Max(), Vec3(0.2f, 2, 0.2f));
}

TEST_F(Models, ClipsMixByWeightAndAreSampledAtOnce) {
    auto model = AssetStore::Load<ModelAsset>("models/pole");
    SceneObject& figure = AssetStore::Load<ObjectTemplate>("models/pole")->Copy();
    auto& player = figure.Add<ClipPlayer>();
    player.inputs[0] = {.clip = model->Clip("Rise"), .weight = 1, .time = 0};
    player.inputs[1] = {.clip = model->Clip("Rise"), .weight = 3, .time = 1};
    // Weights need not add up to 1: height 0 with weight 1 and height 2 with weight 3 give 6 / 4 =
    // 1.5. Sampling poses the bones at once, without a step of the loop.
    player.Sample();
    SceneObject* foot = figure.Path("Body/Foot");
    EXPECT_NEAR(foot->LocalPosition().y, 1.5f, 1e-5);

    // A clip can also pose a figure without a player: a quarter of the way is 0.5 m.
    model->Clip("Rise")->Sample(figure, 0.25f);
    EXPECT_NEAR(foot->LocalPosition().y, 0.5f, 1e-5);
}

TEST_F(Models, UnseenWorldsKeepTheirTimeWithoutPosing) {
    auto model = AssetStore::Load<ModelAsset>("models/pole");
    Scene& far = Scenes::Create("World_Far");
    // While the scope lasts, new objects belong to the far world, including the camera made at the
    // end.
    World::Scope scope(far.InWorld());
    SceneObject& figure = model->figure->Copy();
    auto& player = figure.Add<ClipPlayer>();
    player.Play(model->Clip("Rise"), false);
    far.InWorld().SetShown(false);
    SceneObject* foot = figure.Path("Body/Foot");
    for (int frame = 0; frame < 2; ++frame) {
        clock.Pass(0.25);
        FrameLoop::Step();
    }
    // Twice 0.25 seconds have passed for the player, but the bones were not moved while nobody
    // looked.
    EXPECT_NEAR(player.inputs[0].time, 0.5f, 1e-5);
    EXPECT_EQ(foot->LocalPosition().y, 0);
    EXPECT_FALSE(figure.GetBelow<SkinnedRenderer>()->SeenLastFrame());

    // A camera that draws into a texture counts as looking, even though the world is not shown. No
    // time passes before the next step, so the foot jumps to the place for 0.5 seconds, which is 1
    // m.
    SceneObject::Make("Film").Add<Camera>().target = RenderTexture::Make(8, 8);
    FrameLoop::Step();
    EXPECT_NEAR(foot->LocalPosition().y, 1, 1e-5);
}

TEST_F(Models, BrokenFilesAreRefused) {
    Log::SetLowestLevel(LogLevel::Error);  // each refusal is a warning
    const Bytes file = BowingPole();
    // The first length is less than the file's 12 byte header, the second ends early on, and the
    // third lacks only the last 100 bytes.
    for (std::size_t length : {std::size_t(10), std::size_t(200), file.size() - 100})
        EXPECT_EQ(AssetStore::Decode<ModelAsset>({"cut.glb", Bytes(file.begin(), file.begin() + length)}),
                  nullptr);
    // Each number of the file's description made huge in turn: refused or read, but never beyond the data.
    std::string text(AsText(file));
    const std::size_t end = text.find("BIN");
    // The description begins at byte 20, after the file header of 12 bytes and the chunk header of
    // 8, and ends before the binary chunk.
    for (std::size_t at = 20; at < end; ++at) {
        // Only the first digit of a number that does not start with 0 is replaced, so the text
        // keeps its length and stays valid JSON: 120 becomes 920.
        if (text[at] < '1' || text[at] > '9' ||
            (text[at - 1] != ':' && text[at - 1] != ',' && text[at - 1] != '['))
            continue;
        std::string changed = text;
        changed[at] = '9';
        // The result is not compared, as both outcomes are allowed; what counts is that decoding
        // ends in an orderly way.
        AssetStore::Decode<ModelAsset>({"changed.glb", Bytes(changed.begin(), changed.end())});
    }
    Log::SetLowestLevel(LogLevel::Info);
}

TEST_F(Models, MaterialsAndScenesComeFromFiles) {
    Files::Replace(folder.Path() / "paint/dot.png", WritePng(1, 1, Bytes{0, 255, 0, 255}));
    Files::Replace(folder.Path() / "paint/green.material.json",
                   R"({"shader": "Unlit", "values": {"_MainTex": "paint/dot", "_Color": [1, 0.5, 1, 1]}})");
    Files::Replace(folder.Path() / "sign.object.json", R"({"components": [
        {"type": "MeshRenderer", "mesh": "models/pole", "materials": ["paint/green"]}]})");
    AssetStore::Load<ObjectTemplate>("sign")->Copy();
    FrameLoop::Step();
    // The green of the picture is multiplied by the colour of the material, 1 * 0.5. The shader
    // takes no light, so the value comes out exactly.
    EXPECT_THAT(screen.At(160, 120), IsColor(Color(0, 0.5f, 0, 1)));
    // The sprite must hold the very texture that the store hands out for the same path, not a
    // second copy.
    EXPECT_EQ(AssetStore::Load<Sprite>("paint/dot")->Picture(), AssetStore::Load<Texture>("paint/dot"));
}

// Lists of a map's floors, leaves and props go by these names.
TEST_F(Models, MaterialsAndPicturesKeepTheirNames) {
    Files::Replace(folder.Path() / "paint/leaf.001.material.json", R"({"shader": "Unlit"})");
    // Only the ending of the file is taken off; the .001 belongs to the name.
    EXPECT_EQ(AssetStore::Load<Material>("paint/leaf.001")->name, "leaf.001");
    const std::string text = R"({"asset": {"version": "2.0"},
        "images": [{"name": "tree_leaf", "uri": "data:image/png;base64,)" +
                             ToBase64(WritePng(1, 1, Bytes(4))) + R"("}],
        "textures": [{"source": 0}],
        "materials": [{"pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}}]})";
    // The picture lies inside the description itself, and the texture and material have no names.
    // The image's name must therefore travel through both to the picture of the material.
    const auto model = AssetStore::Decode<ModelAsset>({"tree.gltf", Bytes(text.begin(), text.end())});
    EXPECT_EQ(model->materials.at(0)->MainPicture()->name, "tree_leaf");
}

TEST(ModelFiles, ThatWouldEatTheStackOrTheMemoryAreRefused) {
    // Returns "read" when the model decodes, and otherwise the message of the error. Comparing the
    // message makes sure that the intended limit refused the file and not some other fault in the
    // text.
    auto refusal = [](const std::string& members) -> std::string {
        const std::string text = R"({"asset": {"version": "2.0"}, )" + members + "}";
        try {
            DecodeModel({"hostile.gltf", Bytes(text.begin(), text.end())});
            return "read";
        } catch (const std::exception& error) {
            return error.what();
        }
    };
    // Makes a line of nodes in which each has the next one as its only child, so the depth equals
    // the length.
    auto chain = [](int length) {
        std::string nodes = R"("nodes": [)";
        for (int i = 1; i < length; ++i) nodes += R"({"children": [)" + std::to_string(i) + "]},";
        return nodes + "{}]";
    };
    // Lets any number of images use one stored picture, so a short file asks for many pixels. A
    // start above 0 pushes the view past its buffer, as its length is already the whole of it.
    auto pictures = [](const Bytes& png, int count, std::size_t start = 0) {
        const std::string length = R"("byteLength": )" + std::to_string(png.size());
        std::string text = R"("buffers": [{"uri": "data:application/octet-stream;base64,)" + ToBase64(png) +
                           R"(", )" + length + R"(}], "bufferViews": [{"buffer": 0, "byteOffset": )" +
                           std::to_string(start) + ", " + length + R"(}], "images": [)";
        // The count is already lowered inside the loop, so the last image sees 0 and closes the
        // list.
        while (count--)
            text += std::string(R"({"bufferView": 0, "mimeType": "image/png"})") + (count ? "," : "]");
        return text;
    };
    // Each part reuses the same 9000 indices of one byte. Three parts make 27,000 of them, while
    // 500 would unfold to 4.5 million from the same small buffer.
    auto partsOfOneList = [](int count) {
        std::string text = R"("buffers": [{"uri": "data:application/octet-stream;base64,)" +
                           ToBase64(Bytes(9000)) + R"(", "byteLength": 9000}],
            "bufferViews": [{"buffer": 0, "byteLength": 9000}], "nodes": [{"mesh": 0}], "accessors": [
                {"bufferView": 0, "componentType": 5126, "type": "VEC3", "count": 3},
                {"bufferView": 0, "componentType": 5121, "type": "SCALAR", "count": 9000}],
            "meshes": [{"primitives": [)";
        while (count--)
            text += std::string(R"({"attributes":{"POSITION":0},"indices":1})") + (count ? "," : "");
        return text + "]}]";
    };
    EXPECT_EQ(refusal(partsOfOneList(3)), "read");
    EXPECT_EQ(refusal(partsOfOneList(500)), "a model that unfolds too far");
    // The brackets stand in a member with no meaning for the model, so the reader of the JSON
    // itself must stop at the depth.
    EXPECT_EQ(refusal(R"("extras": )" + std::string(16'000, '[') + std::string(16'000, ']')),
              "JSON nested too deeply");
    EXPECT_EQ(refusal(chain(200)), "read");
    EXPECT_EQ(refusal(chain(1000)), "the nodes of a model hang too deep");
    // Four bytes for each of 1024 by 1024 pixels. Two such images are about 2 million pixels, and
    // 70 are about 73 million.
    const Bytes large = WritePng(1024, 1024, Bytes(4 << 20));
    EXPECT_EQ(refusal(pictures(large, 2)), "read");
    EXPECT_EQ(refusal(pictures(large, 70)), "a model with too many pixels");
    EXPECT_EQ(refusal(pictures(large, 1, 1'000'000)), "a view of a model lies outside its buffer");
}

}  // namespace
}  // namespace ZoMobile
