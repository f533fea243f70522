/*
 * Tests the figure behind the login page: its axe, its movement and its life beside the page. The
 * tests put small model files in place of the real ones before Create reads them, so the expected
 * numbers can be worked out by hand. Create gives nothing when a file it needs is broken.
 */
#include "login/page/login_stage.h"
#include "engine/draw/camera.h"
#include "engine/draw/models/clip_player.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/scene/component_types.h"
#include "tests/login/selection_rig.h"
#include "world/entities/npcs/npc_model.h"

namespace ZoMobile {

class LoginStage : public SelectionTest {
protected:
    static std::string Text(ByteWriter& out) { return std::string(AsText(out.Data())); }
    /// An axe of one triangle on joint 10, twice as large, an arm's length up and in front.
    void PutAxe() {
        ByteWriter plug, mesh;
        // Name length, name, a zero and joint 10. The position, a 4 by 4 matrix and the scale of 2
        // follow.
        plug.Put(3).Append(AsBytes("axe")).Put(0).Put(10);
        for (float value : {0.0f, 0.5f, -0.25f}) plug.Put(value);
        // Every fifth of the 16 values is 1, which makes the identity matrix.
        for (int i = 0; i < 16; ++i) plug.Put(i % 5 == 0 ? 1.0f : 0.0f);
        for (int i = 0; i < 3; ++i) plug.Put(2.0f);
        mesh.Put(0).Put(0).Put(0).Put(3).Put(3).Put(0).Put(0);
        // The floats count up from 0, eight to a vertex, so vertex 0 lies at (0, 1, 2).
        for (int i = 0; i < 3 * 8; ++i) mesh.Put(float(i));
        for (std::uint16_t index : {0, 1, 2}) mesh.Put(index);
        PutFile("UI/ZO/intro1098_axe_plug.bytes", Text(plug));
        PutFile("UI/ZO/intro1098_axe_mesh.bytes", Text(mesh));
    }
};

TEST_F(LoginStage, TheAxeHangsOnItsJoint) {
    PutFile("FarholtMobs/1098001.object.json", R"({"name": "Warrior", "children": [{"name": "joint_10"}]})");
    PutAxe();
    ASSERT_TRUE(ZoLogin1098Stage::Create(canvas.Owner()));
    SceneObject& axe = Named("Axe");
    EXPECT_EQ(axe.Parent()->Name(), "joint_10");
    // The position (0, 0.5, -0.25) is doubled by the scale and its z changes sign, which gives (0,
    // 1, 0.5). The vertices have z turned as well but are not scaled.
    EXPECT_EQ(axe.LocalPosition(), Vec3(0, 1, 0.5f));
    EXPECT_EQ(axe.Get<MeshRenderer>()->mesh->Data().vertices[0], Vec3(0, 1, -2));

    PutFile("UI/ZO/intro1098_axe_plug.bytes", "cut");
    EXPECT_FALSE(ZoLogin1098Stage::Create(canvas.Owner()));
}

TEST_F(LoginStage, TheFigureMovesAsItsModelSays) {
    // The type must be known before the model is read, or its component could not be made from the
    // name.
    ComponentTypes::Register<ZoNpcImportedAsset>("ZoNpcImportedAsset");
    PutFile("FarholtMobs/1098001.object.json",
            R"({"name": "Warrior",
                "components": [{"type": "ZoNpcImportedAsset", "clips": ["FarholtMobs/101", "FarholtMobs/102"]}]})");
    ASSERT_TRUE(ZoLogin1098Stage::Create(canvas.Owner()));
    const auto* player = Named("Intro").Get<ClipPlayer>();
    ASSERT_TRUE(player);
    // The model lists two clips, and the first one is played.
    EXPECT_EQ(player->inputs[0].clip, AssetStore::Load<AnimationClip>("FarholtMobs/101"));
}

TEST_F(LoginStage, RestsAndGoesWithThePage) {
    PutFile("FarholtMobs/1098001.object.json", R"({"name": "Warrior"})");
    device.screenSize = {2400, 1080};
    SceneObject& page = SceneObject::Make("Page");
    auto picture = ZoLogin1098Stage::Create(page);
    // The picture keeps the shape of the screen: 768 * 2400 / 1080 is 1706.7, rounded to 1707.
    EXPECT_EQ(picture->Width(), 1707);
    Camera& camera = *Named("Login1098Stage").GetBelow<Camera>();
    page.SetActive(false);
    // The stage notices the state of its page during a frame, so one has to pass after hiding it
    // and again after destroying it.
    Frame();
    EXPECT_FALSE(camera.Enabled());
    page.Destroy();
    Frame();
    EXPECT_FALSE(World::Current().FindNamed("Login1098Stage"));
}

}  // namespace ZoMobile
