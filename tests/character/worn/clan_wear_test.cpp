/*
 * Dresses figures in capes and armbands and checks what hangs on them afterwards: which mesh and
 * pictures are chosen, where they sit, how the cloth swings and what reaches the log. Cape tests
 * go through ZoCapeAppearance::Apply and then read the cape object, its material or its cloth;
 * armband tests do the same with ZoClanArmbandAppearance. Tables and meshes of their own are
 * delivered before the first wear that reads them. Frames moves time on, so checks of motion and
 * of repeated attempts come after it.
 */
#include "actors/visual_scale.h"
#include "catalogs/new_character_set.h"
#include "character/rig/shown_skins.h"
#include "character/worn/armor_mount.h"
#include "character/worn/clan/armband_appearance.h"
#include "character/worn/clan/cape_appearance.h"
#include "character/worn/clan/cape_cloth.h"
#include "character/worn/clan/cape_content.h"
#include "character/worn/clan/socket_binder.h"
#include "character/worn/wings/wing_appearance.h"
#include "tests/character/worn/worn_rig.h"
#include "tools/drawing/model.h"
#include "tools/worn/sheets.h"

namespace ZoMobile {
namespace {

struct Capes : WornTest {
    // Null means that no cape hangs on the actor after the call. A changed setting destroys the
    // old cape, so a plain pointer from an earlier call must not be used again; a Ref turns false
    // instead.
    static SceneObject* Wear(SceneObject& actor, int id, int race = 12, int red = 0) {
        ZoCapeAppearance::Apply(actor, std::int16_t(id), std::uint8_t(red), 0, 0, std::uint8_t(race));
        return CapeOf(actor);
    }
    static SceneObject* CapeOf(SceneObject& actor) { return actor.Get<ZoCapeAppearance>()->Cape(); }
    static const Material& LookOf(SceneObject* cape) { return *cape->GetBelow<Renderer>()->Materials()[0]; }
    static ZoCapeCloth& ClothOf(SceneObject& actor) { return *actor.GetBelow<ZoCapeCloth>(); }
};

TEST_F(Capes, TheMeshGoesByShapeAndRace) {
    // Cape 9 has two rows and the later one counts, giving shape 3. The row of 11 has a field too
    // many and is not taken, and 4 is no shape, so both fall back to shape 1.
    Deliver("ZoCapeShapes.txt", "# note\n7,1\r\n8, 2\n9,1\n9,3\n10,4\n11,2,0\n");
    const std::tuple<int, int, const char*> cases[] = {{7, 12, "cloak_012"}, {8, 8, "cloak_112"},
                                                       {9, 20, "cloak_201"}, {9, 0, "cloak_201"},
                                                       {10, 6, "cloak_006"}, {11, 9, "cloak_013"}};
    // The first digit of the stem is the shape less one, the other two come from the race: 8 gives
    // 12, 9 gives 13, while 0 and 20 both give 01. So cape 8, of shape 2, on race 8 is cloak_112.
    for (const auto& [cloak, race, stem] : cases)
        EXPECT_EQ(CapeContent::MeshStemFor(cloak, std::uint8_t(race)), stem);
    EXPECT_THAT(log.Lines(),
                testing::ElementsAre(testing::EndsWith("invalid Cloak.tbl shape=4 for cape=10"),
                                     testing::EndsWith("no Cloak.tbl shape for cape=11 race=9")));
}

TEST_F(Capes, OnlyAChangeBuildsAnotherAndTheMarkStays) {
    SceneObject& actor = Figure();
    // Set before there is a cape, so the mark has to outlive both the first building and the
    // rebuilding below.
    ZoCapeAppearance::ApplyClanMark(actor, Texture::White());
    const Ref<SceneObject> first = Wear(actor, 10302);
    ASSERT_TRUE(first);
    // The last two digits of 10302 choose the base picture, 02, and the two before them the
    // pattern, 03.
    EXPECT_EQ(LookOf(first.Get()).MainPicture(), AssetStore::Load<Texture>("ZoCapes/cloak_c_02"));
    EXPECT_EQ(LookOf(first.Get()).Picture("_PatternTex"), AssetStore::Load<Texture>("ZoCapes/cloak_m_03"));
    EXPECT_NEAR(LookOf(first.Get()).Vector("_MarkRect").y, 0.55058f, 1e-5f);
    EXPECT_EQ(first, Wear(actor, 10302));

    SceneObject* dyed = Wear(actor, 10302, 12, 255);
    EXPECT_FALSE(first);
    EXPECT_EQ(LookOf(dyed).Vector("_CapeTint"), Vec4(1, 0, 0, 1));
    EXPECT_EQ(LookOf(dyed).Number("_MarkEnabled"), 1);
    // This works on the cape as it hangs: dyed is a plain pointer and is read again right after,
    // so no rebuild may happen here.
    ZoCapeAppearance::ApplyClanMark(actor, nullptr);
    EXPECT_EQ(LookOf(dyed).Number("_MarkEnabled"), 0);

    EXPECT_FALSE(Wear(actor, -1));
    EXPECT_FALSE(actor.FindBelow("ZoCapePin"));
    EXPECT_EQ(Told("ZOMOBILE_CAPE"), 0);
}

TEST_F(Capes, WhatIsMissingIsStoodInForAndToldOnce) {
    Deliver("ZoCapePlugs.txt", "CLOAK_012,13,0,0.1,0.1,0,0,0,1,1,1,1,../ZoCapes/cloak_101\n");
    SceneObject& actor = Figure();
    // Base 55 and border 88 do not exist: the base is replaced by cloak_c_01, the pattern merely
    // switched off. The mesh becomes cloak_001, but the pin still goes to joint 13, as the row for
    // cloak_012 says.
    SceneObject* cape = Wear(actor, 8855);
    ASSERT_TRUE(cape && cape->Child("cloak_001"));
    EXPECT_EQ(actor.FindBelow("ZoCapePin")->Parent(), RigOf(actor).TryResolveVisibleJoint(13));
    EXPECT_EQ(LookOf(cape).MainPicture(), AssetStore::Load<Texture>("ZoCapes/cloak_c_01"));
    EXPECT_EQ(LookOf(cape).Number("_PatternEnabled"), 0);
    // Two seconds in which an attempt repeated every frame would push the counts past 1.
    Frames(20, 0.1);
    for (const char* line : {"missing client mesh cloak_012 for cape=8855 race=12",
                             "missing base C_55 for id=8855", "missing border M_88 for id=8855"})
        EXPECT_EQ(Told(line), 1) << line;
}

TEST_F(Capes, WithoutAnyMeshNothingIsTriedAgain) {
    AssetStore::Unmount(Tests::Assets());
    EXPECT_FALSE(Wear(SceneObject::Make("Actor"), 1));
    Frames(20, 0.1);
    EXPECT_EQ(Told("converted cloak mesh missing for cape 1"), 1);
    EXPECT_EQ(Told("ZoCapeShapes table missing"), 1);
}

TEST_F(Capes, WithoutShouldersItHangsBehindTheNeck) {
    // The joint field holds x, which is no number, so the row names no joint. What is left is the
    // part called Neck at 1.5: the cape is expected 0.03 above it and 0.17 behind.
    Deliver("ZoCapePlugs.txt", "cloak_012,x,0,0,0,0,0,0,1,1,1,1,\n");
    SceneObject& actor = SceneObject::Make("Actor");
    Part(actor, "Neck", {0, 1.5f, 0});
    SceneObject* cape = Wear(actor, 1);
    EXPECT_LT(glm::distance(cape->Position(), Vec3(0, 1.53f, -0.17f)), 1e-5f);
    EXPECT_LT(cape->Forward().z, -0.999f);
}

TEST_F(Capes, FollowsItsWearerOntoAnotherModel) {
    SceneObject& actor = Figure();
    Wear(actor, 1);
    ExchangeModel(actor);
    Frames();
    RigOf(actor).TryPlayAction("SitDown", false, true);
    Frames(20, 0.1);
    ASSERT_TRUE(CapeOf(actor));
    // Sitting lowers the neck, so a cape that kept to the standing pose would hang too high.
    EXPECT_LT(CapeOf(actor)->Position().y, 1);
    EXPECT_LT(
        glm::distance(CapeOf(actor)->Position(), RigOf(actor).TryResolveVisibleJoint("Neck")->Position()),
        0.2f);
}

TEST_F(Capes, SwingBehindEveryRaceAndStayOutOfItsBack) {
    for (const auto& [race, classId] :
         {std::pair(1, 101), {2, 102}, {3, 103}, {4, 104}, {11, 201}, {12, 202}, {13, 203}}) {
        SCOPED_TRACE(race);
        SceneObject& actor = Figure(race, classId);
        std::string error;
        ZoCleanArmorMount::TryApply(&actor, *ZoNewCharSet::EquipmentFor(std::uint16_t(classId)), error);
        ZoWingAppearance::Apply(actor, Dawn);  // which are no part of the back
        Wear(actor, 300, race);
        const ClothGrid& grid = *ClothOf(actor).Grid();
        constexpr float Margin = 0.035f;
        const Vec3 onShoulders = grid.Rest()[12];
        // Greater z is farther behind the wearer. The resting point may lie from Margin inside the
        // back to 0.045 behind it: with the back at 0.10, that is 0.065 to 0.145.
        EXPECT_NEAR(grid.BodyBack(onShoulders.y) - Margin, onShoulders.z - 0.04f, 0.04f);

        Frames(2);
        float deepest = -1;
        // Walks for three seconds and returns the mean z of the hem point 42; at 4.5 each step is
        // 0.15 long. deepest lives outside, so it keeps the worst overlap with the back from both
        // walks.
        auto hemAt = [&](float speed) {
            float behind = 0;
            for (int frame = 0; frame < 90; ++frame) {
                actor.SetPosition(actor.Position() + Vec3(0, 0, speed / 30));
                Frames(1, 1.0 / 30);
                // The limit of its stretch comes last, and may pull it back a little.
                for (int point = ClothGrid::Fixed + 2; point < ClothGrid::Count; point += ClothGrid::Width)
                    deepest = std::max(deepest,
                                       grid.BodyBack(grid.Positions()[point].y) - grid.Positions()[point].z);
                behind += grid.Positions()[42].z / 90;
            }
            return behind;
        };
        const float running = hemAt(4.5f);
        EXPECT_GT(running, grid.Rest()[42].z + 0.15f);
        hemAt(-1.5f);
        EXPECT_LT(deepest, Margin);
        EXPECT_EQ(grid.Positions()[14], grid.Rest()[14]);

        // Nine metres in one frame is a jump, not a walk. The cloth must be exactly at rest
        // afterwards instead of trailing behind by that distance.
        actor.SetPosition(actor.Position() + Vec3(9, 0, 0));
        Frames();
        EXPECT_EQ(grid.Positions(), grid.Rest());
        actor.Destroy();
    }
    EXPECT_EQ(Told("ZOMOBILE_CAPE"), 0);
}

TEST_F(Capes, HangDownWhileTheWearerKeepsToItsPlace) {
    // Who digs bends the neck by sixty degrees in every blow.
    for (const char* action : {"breath", "attack_Twoblunt0_A"}) {
        SCOPED_TRACE(action);
        SceneObject& actor = Figure(1, 101);
        Wear(actor, 102, 1);
        const ClothGrid::Points& points = ClothOf(actor).Grid()->Positions();
        float flattest = 1;
        for (int frame = 0; frame < 600; ++frame) {
            if (frame % 84 == 0) RigOf(actor).TryPlayAction(action);
            Frames();
            // The points are in the space of the cape, which tilts with the neck, so the line from
            // hem to shoulders is turned into the world first. Its y over its length is 1 when the
            // cloth hangs straight; the limit of 0.2 is about 12 degrees below level.
            const Vec3 hanging = TransformDirection(CapeOf(actor)->ToWorld(), points[12] - points[42]);
            flattest = std::min(flattest, hanging.y / glm::length(hanging));
        }
        EXPECT_GT(flattest, 0.2f);  // level is 0
        actor.Destroy();
    }
}

TEST_F(Capes, FitTheirWearerAtAnySize) {
    SceneObject& actor = Figure();
    auto& size = actor.Add<ZoVisualScaleApplier>();
    const SceneObject* cape = Wear(actor, 1);
    const Vec3 place = cape->LocalPosition(), scale = cape->LocalScale();
    // The second cape is put on at double size. Its local place and scale must come out as before,
    // because the scale of the wearer is applied on top of them.
    size.SetStateScale(2);
    cape = Wear(actor, 2);
    EXPECT_LT(glm::distance(cape->LocalPosition(), place), 1e-3f);
    EXPECT_LT(glm::distance(cape->LocalScale(), scale), 1e-4f);
}

TEST_F(Capes, PutOnInAnyPoseHangStraightAfterwards) {
    SceneObject& actor = Figure(1, 101);
    RigOf(actor).TryPlayAction("attack_Twoblunt0_A");
    Frames(40);
    const SceneObject& neck = *RigOf(actor).TryResolveVisibleJoint("Neck");
    const Vec3 bent = neck.Position();
    const SceneObject* cape = Wear(actor, 1, 1);
    EXPECT_LT(glm::distance(neck.Position(), bent), 1e-4f);  // nobody sees it measured
    // Below 0.7 is a tilt of more than 45 degrees, above 0.99 one of about 8 at most. A cape
    // fitted as if the bent neck were at rest would be upright now and askew once the action
    // stops.
    EXPECT_LT(cape->Up().y, 0.7f);
    RigOf(actor).StopAction();
    Frames(60);
    EXPECT_GT(cape->Up().y, 0.99f);
}

TEST_F(Capes, AMeshThatIsNoGridStaysStiff) {
    MeshData mesh;
    // Both sheets lie on the same places: 88 vertices, but 44 distinct points of 4 by 11. The
    // message says 44, so doubled vertices count once.
    for (int twice = 0; twice < 2; ++twice)
        Tools::AddSheet(mesh, 4, 11, [](int column, int row) {
            return Tools::SheetPoint{Vec3(column, -row, 0), {}};
        });
    Tools::Model model;
    model.AddMesh(model.AddNode({.name = "Cloth"}), mesh, {model.AddMaterial({})});
    Deliver("ZoCapes/cloak_001.glb", model.Glb());
    SceneObject& actor = Figure();
    EXPECT_TRUE(Wear(actor, 1));
    Frames(3);
    EXPECT_EQ(Told("expected 45 cloth points, found 44"), 1);
    EXPECT_FALSE(ClothOf(actor).Grid());
}

TEST_F(Capes, OnlyThoseInSightMoveAndNoMoreThanTheBudget) {
    auto wearer = [&](Vec3 place) {
        SceneObject& actor = SceneObject::Make("Actor");
        actor.SetPosition(place);
        Wear(actor, 1);
        return &ClothOf(actor);
    };
    // A client in the back comes first, and looks the other way.
    Deliver("scenes/World_Back.scene.json", R"({"objects": []})");
    World& back = Scenes::Load("World_Back", LoadMode::Additive).InWorld();
    ZoCapeCloth* inBack = nullptr;
    {
        World::Scope inside(back);
        Eye({0, 1, 0}).SetRotation(FromEuler({0, 180, 0}));
        inBack = wearer({0, 0, -10});
    }
    back.SetShown(false);
    Eye({0, 1, 0});
    // Each of the four lacks something else: its world is hidden, it is too far off at 31, it
    // stands behind the eye, or its renderer is culled.
    std::vector unseen{inBack, wearer({0, 0, 31}), wearer({0, 0, -10}), wearer({0, 0, 5})};
    unseen.back()->Owner().Get<Renderer>()->Hide(HiddenByCulling);
    std::vector<ZoCapeCloth*> seen;
    for (int i = 0; i < 49; ++i) seen.push_back(wearer({0, 0, 10}));
    Frames(3);
    EXPECT_EQ(std::ranges::count(unseen, false, &ZoCapeCloth::AtRest), 0);
    // 49 stand in sight and 48 may move, so exactly one is left at rest.
    EXPECT_EQ(std::ranges::count(seen, false, &ZoCapeCloth::AtRest), 48);

    back.SetShown(true);
    // Freezing two leaves 47 in front, and the one in the back world, now shown, makes 48. That
    // fills the budget exactly, so nobody unfrozen has to wait.
    for (int i : {0, 1}) seen[i]->SetFrozen(true);
    Frames(3);
    EXPECT_TRUE(seen[0]->AtRest());
    EXPECT_FALSE(inBack->AtRest() || seen.back()->AtRest());
}

// Finds the band worn now, or null. Apply must have run on the actor before, because the component
// is dereferenced without a check.
struct Armbands : WornTest {
    static SceneObject* BandOf(SceneObject& actor) { return actor.Get<ZoClanArmbandAppearance>()->Armband(); }
};

TEST_F(Armbands, TellTheGradeAndLeadersGlow) {
    // Grade 6 shows nothing with flag 0, but shows as 1 and glows with flag 3. Ranking 3 glows
    // without any flag, ranking 6 does not, and clan 0 shows nothing even with flag 3.
    const struct {
        std::uint8_t clan, grade, flag, ranking;
        int shown;
        bool glows;
    } cases[] = {{0, 1, 3, 1, 0, false}, {1, 6, 0, 0, 0, false}, {1, 6, 3, 0, 1, true},
                 {1, 2, 0, 3, 2, true},  {1, 2, 0, 6, 2, false}, {1, 5, 2, 0, 5, false}};
    SceneObject& actor = Figure();
    for (const auto& c : cases) {
        ZoClanArmbandAppearance::Apply(actor, c.clan, c.grade, 12, c.flag, c.ranking);
        // No change of the settings brings one that was refused.
        ZoVisualSizeSettings::Changed();
        // The name ends in the grade shown, as in clanaddon_012_2, so its last character less '0'
        // is the number. No band counts as 0.
        EXPECT_EQ(BandOf(actor) ? BandOf(actor)->Name().back() - '0' : 0, c.shown);
        EXPECT_EQ(actor.FindBelow("ClanRankFx") != nullptr, c.glows);
    }
    EXPECT_EQ(Told("ZOMOBILE_CLAN_ARM"), 0);
}

TEST_F(Armbands, AreSharedAndStayOnTheJointOfTheirRow) {
    Deliver("ZoClanArmbands/ZoClanArmPlugs.txt", "clanaddon_012_2,9,0,0,0,0,0,0,1,1,1,1,band_2,band_2\n");
    SceneObject &actor = Figure(), &other = Figure();
    for (SceneObject* wearer : {&actor, &other}) ZoClanArmbandAppearance::Apply(*wearer, 1, 2, 12);
    // Held as a Ref, because the exchange of the model destroys this band and the last check has
    // to see that.
    const Ref<SceneObject> band = BandOf(actor);
    EXPECT_EQ(band->GetBelow<MeshRenderer>()->mesh, BandOf(other)->GetBelow<MeshRenderer>()->mesh);
    EXPECT_EQ(band->GetBelow<Renderer>()->Materials(), BandOf(other)->GetBelow<Renderer>()->Materials());
    RigOf(actor).TryPlayAction("SitDown", false, true);
    Frames(20, 0.1);
    ASSERT_TRUE(band);
    EXPECT_LT(glm::distance(band->Position(), RigOf(actor).TryResolveVisibleJoint(9)->Position()), 0.01f);
    ExchangeModel(actor);
    Frames(6, 0.1);
    EXPECT_TRUE(!band && BandOf(actor));
}

TEST_F(Armbands, BrokenContentShowsNothingAndIsToldOnce) {
    const std::string lists =
        R"({"p": [0,0,0, 1,0,0, 0,1,0], "n": [0,0,1, 0,0,1, 0,0,1], "u": [0,0, 1,0, 0,1])";
    SceneObject& actor = Figure();
    // Three vertices allow the indices 0 to 2. The faults are an index of 3, a triangle short of a
    // corner, a negative index, no indices, and JSON that never closes. Each has its own grade, so
    // its line can be counted alone.
    for (int grade = 1; const std::string& mesh : {lists + R"(, "i": [0,1,3]})", lists + R"(, "i": [0,1]})",
                                                   lists + R"(, "i": [0,1,-1]})", lists + "}", lists}) {
        Deliver(fmt::format("ZoClanArmbands/band_{}.json", grade), mesh);
        ZoClanArmbandAppearance::Apply(actor, 1, std::uint8_t(grade), 12);
        Frames(12, 0.1);
        EXPECT_FALSE(BandOf(actor));
        EXPECT_EQ(Told(fmt::format("mesh/texture missing for clanaddon_012_{}", grade++)), 1);
    }
    ZoClanArmbandAppearance::Apply(actor, 1, 1, 77);
    Frames(12, 0.1);
    EXPECT_EQ(Told("Client plug missing clanaddon_077_1"), 1);
}

TEST_F(Armbands, OnAnOlderModelSocketsGoToTheirJointsAndThePlayerChoosesThePart) {
    SceneObject& actor = SceneObject::Make("Old");
    SceneObject &elbow = Part(actor, "RightElbow", {1, 0, 0}),
                &wrist = Part(elbow, "RightWrist", {0.3f, 0, 0});
    SceneObject& leftElbow = Part(actor, "LeftElbow", {-1, 0, 0});
    Part(leftElbow, "LeftWrist");
    Part(actor, "Neck");
    SceneObject &onElbow = Part(actor, "ZO_SOCKET_10", {1.4f, 0, 0}),
                &onWrist = Part(elbow, "ZO_SOCKET_12", {0.5f, 0, 0}), &shield = Part(actor, "ZO_SOCKET_5"),
                &farWrist = Part(actor, "ZO_SOCKET_7"), &farNeck = Part(actor, "ZO_SOCKET_13", {0, 0.5f, 0});
    // Brings the setting to 1 whatever it was before: from 0 this adds 1, from 1 it adds nothing.
    ZoVisualSizeSettings::NudgeClanArmbandPart(1 - ZoVisualSizeSettings::ClanArmbandPart());
    ZoClanArmbandAppearance::Apply(actor, 1, 2, 12);
    // Places count from the parent. Socket 10 is 0.4 from its elbow and snaps to it, 12 is 0.2
    // from the wrist and moves under it, 13 is 0.5 from the neck and stays. Socket 7 stays at a
    // distance of 1, though 5 goes to its elbow over the same distance.
    EXPECT_EQ(onElbow.Position(), elbow.Position());
    EXPECT_TRUE(onWrist.Parent() == &wrist && shield.Parent() == &leftElbow);
    EXPECT_TRUE(farWrist.Parent() == &actor && farNeck.Parent() == &actor);
    EXPECT_EQ(Told("BIND_SKIP: actor=Old socket=ZO_SOCKET_7 wrist=LeftWrist dist=1.000"), 1);
    EXPECT_EQ(BandOf(actor)->Parent(), &onElbow);
    ZoVisualSizeSettings::NudgeClanArmbandPart(1);
    EXPECT_EQ(BandOf(actor)->Parent(), &onWrist);

    ZoClientSocketBinder::Rebind(actor);
    SceneObject* bow = ZoClientSocketBinder::BowSocket(actor, false);
    // 1.5 is the elbow at 1 plus 0.5, the place where ZO_SOCKET_12 stood before it was bound.
    EXPECT_EQ(bow->Position(), Vec3(1.5f, 0, 0));
    EXPECT_EQ(bow, ZoClientSocketBinder::BowSocket(actor, false));
    // The source hangs on the actor, as ZO_SOCKET_5 did before binding took it to the left elbow.
    EXPECT_EQ(ZoClientSocketBinder::SourceSocket(actor, "ZO_SOCKET_5")->Parent(), &actor);
    EXPECT_FALSE(ZoClientSocketBinder::SourceSocket(actor, "ZO_SOCKET_10"));
}

}  // namespace
}  // namespace ZoMobile
