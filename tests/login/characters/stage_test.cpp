/*
 * Tests the stage on which the characters of an account stand, walk and are filmed, and the figure
 * shown during creation. Opening the stage comes first and building the figures second, because
 * they are put on the seats of the place that was opened. Positions are read from the joints of
 * the finished figures, after a frame has passed. The last test checks how a figure is measured
 * for a portrait.
 */
#include "catalogs/items/item_visuals.h"
#include "catalogs/new_character_set.h"
#include "character/rig/character_rig.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/renderers/particle_system.h"
#include "login/characters/character_create_view.h"
#include "login/characters/preview_figure.h"
#include "login/characters/select_stage.h"
#include "login/characters/select_world.h"
#include "tests/login/selection_rig.h"

namespace ZoMobile {

class Stage : public SelectionTest {
protected:
    Stage() : root(SceneObject::Make("PreviewWorld")), stage(root.Add<SelectStage>()) {}

    // Runs both routines to their end and then one frame, so a test finds the figures in place.
    // Status texts are kept in order, with the latest at the back.
    void Open(std::vector<CharacterSlot> slots) {
        auto status = [this](const std::string& text) { said.push_back(text); };
        Finish(stage.Start(stage.Open(2, status)));
        Finish(stage.Start(stage.BuildFigures(std::move(slots), status)));
        Frame();
    }
    SceneObject* Figure(std::string_view name) { return root.FindBelow(name); }
    Vec3 Seat(int seat) { return root.Get<ZoChrSelectWorld>()->GetSeat(seat).position; }

    SceneObject& root;
    SelectStage& stage;
    std::vector<std::string> said;
};

// Slot 1 is empty, slot 2 has a race without a model and slot 4 is past the four seats, so two
// figures remain. The status still counts to 4/4, by seats and not by figures. A figure keeps its
// slot number: Tolga stands on seat 3.
TEST_F(Stage, FiguresStandOnTheirSeats) {
    const CharacterSlot unknown = Character("Nobody", 77, 201, 1);
    Open({Character("Selvora", 13, 205, 72),
          {},
          unknown,
          Character("Tolga", 11, 201, 12),
          Character("Fifth", 12, 201, 1)});
    EXPECT_EQ(said.back(), "Karakter hazırlanıyor: 4/4");
    EXPECT_FALSE(Figure("PreviewCharacter_2_Nobody"));
    EXPECT_FALSE(Figure("PreviewCharacter_4_Fifth"));
    for (auto [name, seat] : {std::pair("PreviewCharacter_0_Selvora", 0), {"PreviewCharacter_3_Tolga", 3}}) {
        SceneObject* figure = Figure(name);
        ASSERT_TRUE(figure) << name;
        const Vec3 hips = figure->FindBelow("Hips")->Position();
        EXPECT_NEAR(hips.x, Seat(seat).x, 0.01f);
        EXPECT_NEAR(hips.z, Seat(seat).z, 0.01f);
        // The lower ankle decides the height, since a pose may lift one foot.
        const float ankle = std::min(figure->FindBelow("LeftAnkle")->Position().y,
                                     figure->FindBelow("RightAnkle")->Position().y);
        EXPECT_NEAR(ankle, Seat(seat).y + 0.03f, 0.01f);
        EXPECT_LT(figure->FindBelow("Head")->Position().y - ankle, 1.51f);
    }
    stage.Close();
    EXPECT_FALSE(Figure("PreviewCharacter_0_Selvora"));
}

// The axe gets parts named like joints of the body. If they were taken for the holder's own, the
// offset of (1, 1, 1) would push the figure off its seat. The file has to be in place before the
// stage loads the weapon.
TEST_F(Stage, AnAxeHeadIsNoMeasureForItsHolder) {
    const std::uint32_t axe = ZoNewCharSet::EquipmentFor(201)->at(6);
    PutFile("CharacterCleanWeapons/" + ZoItemVisualDatabase::TryGet(axe)->ResourceStem() + ".object.json",
            R"({"children": [{"name": "1-Hips", "position": [1, 1, 1]}, {"name": "Head"}]})");
    Open({Character("Selvora", 12, 201, 72, {0, 0, 0, 0, 0, 0, axe, 0})});
    // Makes sure that the changed axe was really loaded, without which the distance below would
    // prove nothing.
    ASSERT_TRUE(Figure("1-Hips"));
    const Vec3 hips = Figure("Hips")->Position();
    EXPECT_NEAR(PlanarDistance(hips, Seat(0)), 0, 0.01f);
}

TEST_F(Stage, APhoneShowsOnlyTheChosenOne) {
    // Set before the stage opens, so that the figures are built for a phone.
    device.phone = true;
    Open({Character("Selvora", 13, 205, 72), Character("Tolga", 11, 201, 12)});
    stage.Focus(1, true);
    EXPECT_FALSE(Figure("PreviewCharacter_0_Selvora")->Active());
    EXPECT_TRUE(Figure("PreviewCharacter_1_Tolga")->Active());
}

TEST_F(Stage, TheChosenOneWalksToTheCameraAndStops) {
    Open({Character("Selvora", 13, 205, 72)});
    stage.Focus(0, true);
    SceneObject& figure = *Figure("PreviewCharacter_0_Selvora");
    const auto& rig = *figure.GetBelow<ZoCleanCharacterRig>();
    const Vec3 eye = root.GetBelow<Camera>()->Owner().Position(), start = figure.Position();
    auto away = [&] {
        return glm::length(Vec2(eye.x, eye.z) - Vec2(figure.Position().x, figure.Position().z));
    };

    // The result is how long the walk takes, in seconds. The 10 and 80 frames of 0.02 below add up
    // to just these 1.8.
    EXPECT_FLOAT_EQ(stage.WalkIn(0), 1.8f);
    EXPECT_EQ(rig.CurrentActionName(), "walk");
    for (int i = 0; i < 10; ++i) Frame(0.02);
    EXPECT_NEAR(glm::length(figure.Position() - start), 0.27f, 0.03f);
    for (int i = 0; i < 80; ++i) Frame(0.02);
    // Measured on the ground, without height: the figure stops 2.2 short of the camera and goes
    // from walking to breathing.
    EXPECT_NEAR(away(), 2.2f, 0.05f);
    EXPECT_EQ(rig.CurrentActionName(), "breath");

    stage.Focus(0, true);
    Frame(0.02);
    EXPECT_NEAR(glm::length(figure.Position() - start), 0, 0.05f) << "refused, and back at the seat";

    stage.SetFilmed(false);
    // Without filming there is no walk, and 0 tells the caller that there is nothing to wait for.
    EXPECT_EQ(stage.WalkIn(0), 0);
}

TEST_F(Stage, TheCreationShowsWhatWasChosenLast) {
    ZoCharacterCreateView view([] {}, [](const NewCharacter&) {});
    // Gives 0 while no figure stands there, so WaitFor can go on asking during a load.
    auto shown = [] {
        SceneObject* figure = World::Current().FindNamed("CreationCharacter");
        return figure ? int(figure->GetBelow<ZoCleanCharacterRig>()->ClassId()) : 0;
    };
    view.Show(2);
    Click("btn_class_rogue");
    WaitFor([&] { return shown() == 202; });
    view.Hide();
    // Hiding the view in the middle of a load must not keep the next Show from getting its figure,
    // nor bring back the rogue.
    view.Show(2);  // begins to load the warrior
    view.Hide();
    view.Show(2);
    WaitFor([&] { return shown() == 201; });
}

TEST_F(Stage, GlowsDoNotMoveTheCameraOfAPortrait) {
    SceneObject& figure = SceneObject::Make("Figure");
    figure.Add<MeshRenderer>().mesh =
        Mesh::Make({.vertices = {{0, 0, 0}, {1, 0, 0}, {0, 2, 0}}, .indices = {0, 1, 2}});
    auto& sparks = SceneObject::Make("Sparks", &figure);
    sparks.SetPosition({0, 9, 0});
    sparks.Add<ParticleSystem>();
    // The mesh ends at y = 2 and the sparks sit at 9. If they counted, the box would reach up to
    // them and the camera would move away.
    EXPECT_EQ(FigureBox(figure, true)->Max().y, 2);
}

}  // namespace ZoMobile
