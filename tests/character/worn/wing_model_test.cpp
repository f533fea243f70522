/*
 * Builds wing files in memory, delivers them as content and checks the model that
 * ZoWingModel::Create makes of them, or that it makes none. Most tests start from the small valid
 * wing of Plain and change what they are about. Movement comes either from channels inside the
 * wing file or from a motion delivered beside it under the same name, which has to be there before
 * Make. The expected poses are worked out from the time that Frames has let pass.
 */
#include "character/worn/wings/wing_model.h"

#include "base/record.h"
#include "quality/performance_visual.h"
#include "tests/character/worn/worn_rig.h"
#include "tools/worn/wing_writer.h"

namespace ZoMobile {
namespace {

using Tools::WingSource;

struct WingModels : WornTest {
    /// Two joints, the second a metre to the right, and a triangle on both.
    static WingSource Plain() {
        // The second value of a node is the index of its parent. The piece names nodes 1 and 2 as
        // its bones, and GetJoint counts in that list: joint 0 is Arm and joint 1 is Tip.
        WingSource wing{.nodes = {{"Root"}, {"Arm", 0}, {"Tip", 1, {.position = {1, 0, 0}}}},
                        .materials = {{-1}}};
        wing.pieces.push_back({.mesh = {.vertices = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}},
                                        .normals = std::vector(3, Vec3(0, 0, 1)),
                                        .uvs = std::vector(3, Vec2(0)),
                                        .skin = std::vector(3, SkinWeights{{0, 1, 0, 0}, {0.3f, 0.7f, 0, 0}}),
                                        .indices = {0, 1, 2},
                                        .bindPoses = {Mat4(1), Mat4(1)}},
                               .bones = {1, 2}});
        return wing;
    }
    /// The arm turns by a degree a frame, and stands as high as it has turned, in centimetres.
    void DeliverMotion(const std::string& file, const std::string& tip = "tip") {
        const Quat none(1, 0, 0, 0);
        // Only joint 0 turns, and the tip inherits it. The names differ from those of the nodes in
        // case alone and still match. The tip stands at 2 here but at 1 in Plain, which tells
        // whose places are used.
        const MotionHeader header{
            .rate = 30,
            .n = 151,
            .rotJ = {0},
            .joints = {MakeMotionJoint("ARM", -1, Vec3(0), none), MakeMotionJoint(tip, 0, {2, 0, 0}, none)},
            .actions = {{1, "idle", 10, 40, 30},
                        {0, "move", 40, 100, 30},
                        {3, "act", 100, 120, 30},
                        {5, "death", 120, 150, 30}}};
        std::vector<MotionFrame> frames;
        for (float frame = 0; frame <= 150; ++frame)
            frames.push_back({{0, frame / 100, 0}, {FromEuler({0, frame, 0})}});
        Deliver("ZoWingMotion/" + file + ".json", WriteJson(header));
        Deliver("ZoWingMotion/" + file + "_data.bytes", PackMotion(frames));
    }
    ZoWingModel* Make(const std::string& file, const Bytes& bytes) {
        Deliver("ZoWings/" + file + ".bytes", bytes);
        return ZoWingModel::Create(file, parent);
    }
    static float Yaw(const ZoWingModel& model) {
        return DeltaAngle(0, ToEuler(model.GetJoint(1)->Rotation()).y);
    }

    SceneObject& parent = SceneObject::Make("Parent");
};

TEST_F(WingModels, TheFileIsReadAsItIsWrittenDown) {
    ByteWriter out;
    auto floats = [&](std::initializer_list<float> numbers) {
        for (float number : numbers) out.Put(number);
    };
    // Put together by hand and not by WingSource, so a mistake shared by writer and reader would
    // still show. The picture is not an image and bytes follow the end, yet the model must be
    // built.
    out.Append(AsBytes("ZOWG")).Put(1).Put(1).Append(Bytes{1, 0, 'A'}).Put(-1);
    floats({1, 2, 3, 0, 1, 0, 0, 2, 2, 2});
    out.Put(1).Put(3).Append(AsBytes("bad"));
    out.Put(1).Put(0).Append(Bytes(6, 9));
    floats({0.5f, 0.25f, 1, 1});
    out.Put(1).Put(0).Put(-1).Put(1).Put(3);
    floats({0, 0, 1, 0, 1, 0, 0.5f, 0.75f});
    out.Put(0).Put(0).Put(0).Put(0);
    out.Put(1).Put(0).Append(Bytes{0, 0}).Put(0).Append(AsBytes("more"));

    ZoWingModel* model = Make("one", out.Data());
    ASSERT_TRUE(model);
    const auto& piece = *parent.Path("ZoWing_one/A/A_mesh")->Get<MeshRenderer>();
    // The vertex (0, 0, 1) is doubled to (0, 0, 2), turned half round about y to (0, 0, -2) and
    // moved by (1, 2, 3), which gives (1, 2, 1).
    EXPECT_LT(glm::distance(piece.Box().center, Vec3(1, 2, 1)), 1e-5f);
    EXPECT_EQ(piece.mesh->Data().uvs[0], Vec2(0.5f, 0.75f));
    EXPECT_EQ(piece.Materials()[0]->Vector("_Color"), Vec4(0.5f, 0.25f, 1, 1));
    EXPECT_EQ(Told("one parca=A materyal yok (index=-1/1), ilk materyal kullanildi"), 1);
    EXPECT_FALSE(model->GetJoint(0) || model->GetJoint(-1) || piece.castsShadows);
    EXPECT_EQ(model->Duration(), 0);

    const auto& again = *ZoWingModel::Create("one", parent)->Owner().GetBelow<MeshRenderer>();
    EXPECT_TRUE(again.mesh == piece.mesh && again.Materials() == piece.Materials());
}

TEST_F(WingModels, BrokenFilesLeaveNothingBehind) {
    // Plain has nodes 0 to 2, vertices 0 to 2 and bones 0 and 1, so the wrong indices lie just
    // outside. A node may not be its own parent, and a bone out of range is refused even where its
    // weight is 0.
    const std::function<void(WingSource&)> faults[] = {
        [](auto& wing) { wing.version = 3; },
        [](auto& wing) { wing.nodes[1].parent = 1; },
        [](auto& wing) { wing.pieces[0].node = 3; },
        [](auto& wing) { wing.pieces[0].bones[1] = -1; },
        [](auto& wing) { wing.pieces[0].mesh.indices[2] = 3; },
        [](auto& wing) { wing.pieces[0].mesh.indices.push_back(0); },
        [](auto& wing) { wing.pieces[0].mesh.skin[0].bones[3] = 2; },
        [](auto& wing) { wing.channels.push_back({.node = 3}); }};
    int count = 0;
    for (const auto& fault : faults) {
        WingSource wing = Plain();
        fault(wing);
        EXPECT_FALSE(Make("w" + std::to_string(++count), wing.File())) << count;
    }
    Bytes file = Plain().File();
    for (std::size_t size = 0; size < file.size(); ++size)
        EXPECT_THROW(WingFile::Parse("cut", ByteSpan(file).first(size)), std::runtime_error);
    EXPECT_FALSE(Make("cut", Bytes(file.begin(), file.end() - 1)));
    // The count of nodes follows the four letters and the version, lowest byte first. Byte 11 is
    // its highest, so 3 becomes 0x7F000003, far more than the file can hold.
    file[11] = 0x7F;
    EXPECT_FALSE(Make("many", file));
    file[0] = 'X';
    EXPECT_FALSE(Make("other", file));
    EXPECT_FALSE(ZoWingModel::Create("../ZoWings/fh_dawn", parent));

    EXPECT_TRUE(parent.Children().empty());
    // The eight faults and cut, many and other make 11. The name with ../ is told as missing
    // instead and does not count here.
    EXPECT_EQ(Told("failed to build"), count + 3);
    for (const char* line :
         {"w1: unsupported ZOWG version", "other: bad magic", "missing Resources/ZoWings/../"})
        EXPECT_EQ(Told(line), 1) << line;
}

TEST_F(WingModels, ChannelsGoRoundAndWaitWhileNobodyLooks) {
    WingSource wing = Plain();
    wing.channels = {{1, WingSource::Channel::Position, false, {0.5f, 2.5f}, {Vec4(0), Vec4(2, 0, 0, 0)}},
                     {1, WingSource::Channel::Scale, true, {0, 1, 4}, {Vec4(1), Vec4(3), Vec4(9)}}};
    ZoWingModel& model = *Make("keys", wing.File());
    const SceneObject& arm = *model.GetJoint(0);
    auto& visual = parent.Add<ZoPerformanceVisual>();
    visual.Refresh();
    EXPECT_EQ(parent.GetBelow<SkinnedRenderer>()->mesh->Data().skin[0].bones[0], 1) << "the heaviest first";
    Frames(1, 0);
    // At 1.5 seconds the position is half way between its keys at 0.5 and 2.5, so x is 1. The
    // scale is stepped and keeps the 3 of its key at 1 until 4.
    Frames(15, 0.1);
    EXPECT_NEAR(arm.Position().x, 1, 0.01f);
    EXPECT_EQ(arm.LocalScale().x, 3);
    // A negative rate holds the time still, so it is 1.5 again when the rate returns.
    model.PlaybackRate = -1;
    Frames(5, 0.1);
    model.PlaybackRate = 1;
    visual.Apply({.visible = false});
    Frames(32, 0.1);
    EXPECT_NEAR(arm.Position().x, 1, 0.01f);
    // Time ran on unseen: 1.5 and 3.2 make 4.7, which is 0.7 after a round of 4. From there x is
    // 0.2 and the scale that of the first key.
    visual.Apply({});
    EXPECT_NEAR(arm.Position().x, 0.2f, 0.01f);
    EXPECT_EQ(arm.LocalScale().x, 1);
    World::Current().SetShown(false);
    Frames(5, 0.1);
    EXPECT_NEAR(arm.Position().x, 0.2f, 0.01f);

    World::Current().SetShown(true);
    visual.Apply({.sampleInterval = 0.25f});
    // The hidden half second counts too, so the first of these frames is at 1.3, where x is 0.8.
    // The other two fall within the interval of 0.25 and leave the pose alone.
    Frames(3, 0.1);
    EXPECT_NEAR(arm.Position().x, 0.8f, 0.01f) << "far away, as seldom as its wearer";
    visual.Apply({});
    Frames(1, 0.01);
    EXPECT_NEAR(arm.Position().x, 1.01f, 0.005f);
}

TEST_F(WingModels, MotionsFadeIntoEachOtherAndKeepTheBeat) {
    DeliverMotion("beat");
    ZoWingModel& model = *Make("beat", Plain().File());
    ASSERT_TRUE(model.UsesNativeMotion());
    Frames(1, 0);
    // The model as it came stands for the first frame of standing, 10.
    Frames(4, 0.1);
    EXPECT_NEAR(Yaw(model), 12, 0.1f);
    EXPECT_EQ(model.GetJoint(1)->LocalPosition(), Vec3(1, 0, 0));
    model.SetAction(WingMoving);
    EXPECT_NEAR(Yaw(model), 12, 0.1f);
    Frames(1, 0.1);
    model.SetAction(WingMoving);
    // Standing was 0.4 through its second, so moving starts 0.4 into its 60 frames, at 64. A tenth
    // of a second later it is at 67, less the first frame 10 is 57. The second call must not start
    // it over.
    EXPECT_NEAR(Yaw(model), (12 + 57) / 2.0f, 0.1f) << "half way to four tenths of the other";
    model.SetAction(WingOneShot);
    Frames(1, 0.1);
    model.SetAction(WingHit);  // which it lacks
    EXPECT_EQ(model.NativeMotion()->ActionId(), WingIdle);
    EXPECT_EQ(model.NativeMotion()->Elapsed(), 0);
    model.SetAction(WingDeath);
    Frames(25, 0.1);
    // Death lasts one second and then holds its last frame: 150 less 10 is 140.
    EXPECT_NEAR(Yaw(model), 140, 0.1f);
}

TEST_F(WingModels, TheSecondVersionTakesPlacesFromItsMotionToo) {
    WingSource wing = Plain();
    wing.version = 2;
    wing.nodes[0].place = {FromEuler({30, 0, 0}), {0, 5, 0}, Vec3(3)};
    parent.SetPosition({10, 0, 0});
    DeliverMotion("native");
    ZoWingModel& model = *Make("native", wing.File());
    model.SetAction(WingDeath);
    Frames(15, 0.1);
    EXPECT_NEAR(Yaw(model), 150, 0.1f);
    // The arm stands 1.5 high at frame 150, and the tip, 2 to its right, is turned by 150 degrees
    // to (-1.732, 0, -1). The place of the root in the wing file has no part in it.
    EXPECT_LT(glm::distance(model.GetJoint(1)->Position(), Vec3(10 - std::sqrt(3.0f), 1.5f, -1)), 0.01f);

    // No node is called Other, so the motion is not used, but the model is still made.
    DeliverMotion("misfit", "Other");
    EXPECT_FALSE(Make("misfit", wing.File())->UsesNativeMotion());
}

}  // namespace
}  // namespace ZoMobile
