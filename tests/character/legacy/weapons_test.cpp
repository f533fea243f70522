/*
 * Follows a weapon from its item number to the hand: the visual map names the model, the slots
 * decide which hand may hold it, plug tables and grip profiles place it, and glows or materials
 * are added at the end. The tests write small tables first and then equip through Hold, or call a
 * single stage directly. Lines that cannot be used are expected to be skipped, with the next table
 * or a default taking over, and what cannot be held has to be told in the log.
 */
#include "character/legacy/grips/grip_solver.h"
#include "character/legacy/grips/socket_frames.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/renderers/particle_system.h"
#include "tests/character/legacy/older_rig.h"

namespace ZoMobile {
namespace {

using enum ZoGripHand;
using Manager = WeaponAttachmentManager;
using Entry = ZoWeaponGripProfile::Entry;
using OlderWeapons = OlderRig;

TEST_F(OlderWeapons, TheEightCasesPassForTheFigure) {
    // Stops here if the count is wrong, since a loop over an empty list would pass without
    // checking anything.
    ASSERT_EQ(Samples::All().size(), 8u);
    for (const auto& which : Samples::All()) {
        Manager::Apply(actor, Samples::EquipmentFor(which), 12, which.ClassId);
        const auto result = Samples::EvaluateLive(which, actor, 12);
        // A case can pass and still carry a warning in its text, so both are asked for.
        EXPECT_TRUE(result.Pass && result.Detail.find("WARN") == std::string::npos)
            << which.Id << ": " << result.Detail;
    }
    // With empty hands the first case has to fail, which shows that the check looks at the actor
    // and not at the sample.
    Hold(0);
    EXPECT_THAT(Samples::EvaluateLive(Samples::All()[0], actor, 12).Detail,
                testing::HasSubstr("FAIL live right grip"));
    ZoWeaponGripProfile profile;
    // The first call adds twelve entries, and the second finds them there and adds none.
    EXPECT_EQ(Samples::EnsureTemplates(&profile), 12);
    EXPECT_EQ(Samples::EnsureTemplates(&profile), 0);
}

TEST_F(OlderWeapons, WhatCannotBeHeldIsReported) {
    // The fourth field leads to the model's name: 19999000 becomes 1_9999_00_0, and there is no
    // such model. The other lines give a shield for the wrong hand and a two-handed sword.
    Write("ZoItemVisualMap.txt",
          "B,112501000,0,16001000,2\nB,100150000,0,19999000,1\nB,100110000,0,12201000,3\nB,100120000,0,"
          "11101000,0\n");
    Hold(Samples::SampleShield);
    EXPECT_TRUE(log.Has("ZO_SLOT_RESOLVER: shield rejected from right hand item=112501000"));
    Hold(Samples::SampleSword);
    EXPECT_TRUE(log.Has("ZO_PIVOT_VALIDATOR: id=100150000 CharacterCleanWeapons/1_9999_00_0 missing; "));
    EXPECT_TRUE(log.Has("ZOMOBILE_WEAPON: converted model missing 1_9999_00_0 item=100150000"));
    // Without a model no grip may be recorded, or later steps would take the hand for occupied.
    EXPECT_FALSE(appearance->TryGetGrip(Right));
    Hold(Samples::SampleTwoHandSword, Samples::SampleDagger);
    EXPECT_TRUE(log.Has("two-hand right with occupied left slot item=100120000"));
    // Seven entries end before the left hand, which is entry 7.
    EXPECT_EQ(EquipmentSlotResolver::Resolve(std::array<std::uint32_t, 7>{}, true, 12, 0).Error,
              "equipment array missing hand slots");
}

TEST_F(OlderWeapons, PlugsFallBackFromTableToTableAndBrokenLinesAreAbsent) {
    // This table is asked first, but nan makes its line useless, so the sword has to be found in
    // the next table.
    Write("ZoPanelWeaponPlugs.txt", "1_2101_00_0,12,nan,0,0,0,0,0,1,1,1,1,0,0\n");
    // Neither race line may change the height: it stays at 1.800. The sword's scale of 0, 0.5, 0
    // turns into 1, 0.5, 1, as a zero would flatten the model. The dagger's line has no number and
    // counts as absent.
    Write("ZoWeaponPlugs.txt",
          "race,12,x,0.2\nrace,300,x,2\n1_2101_00_0,,0.1,0,0,0,0,0,1,0,0.5,0,1\n"
          "1_3001_00_0,,0,0,0,0,0,0,1,1,10,1,0\n1_2201_00_0,,0,0,0,0,0,0,1,20,20,20,0\n1_1101_00_0,,x\n");
    Hold(Samples::SampleSword);
    EXPECT_TRUE(log.Has("plug=raw/panelDirect mirrorX=True height=1.800 worldScale=(1.00, 0.50, 1.00)"));
    Hold(Samples::SampleStaff);
    // The table says 1, 10, 1, and the result is held to 2.5 on all three axes.
    EXPECT_THAT(appearance->TryGetGripBase(Right)->scale, IsAt(Vec3(2.5f)));
    Hold(Samples::SampleTwoHandSword);
    EXPECT_TRUE(log.Has("oversized model limited 1_2201_00_0"));
    Hold(Samples::SampleDagger, Samples::SampleDagger);
    // Both hands hold the same dagger, yet the missing line is reported once.
    EXPECT_EQ(Logged("Client plug missing 1_1101_00_0"), 1);
    EXPECT_EQ(appearance->TryGetGrip(Left)->Family, ZoGripFamily::DualDagger);
}

TEST_F(OlderWeapons, AModelsFileTellsTheRaceOfItsActor) {
    SceneObject& other = SceneObject::Make("Other");
    // The object's own name says nothing about a race, so 12 has to come from the model copied
    // below it.
    AssetStore::Load<ObjectTemplate>("ZoAvatars/Models/Race12_Plate")->Copy(&other);
    EXPECT_EQ(other.Add<ZoWeaponAppearance>().ResolveActorRace(), 12);
}

TEST_F(OlderWeapons, APriestsShieldStandsOffTheBody) {
    Hold(0, Samples::SampleShield, 201);
    const Vec3 usual = Held(Left).Position();
    const Quat upright = Held(Left).Rotation();
    // Class 212 moves the shield by 0.025 along x and tilts it by 3.5 degrees against the same
    // shield with class 201.
    Hold(0, Samples::SampleShield, 212);
    EXPECT_THAT(Held(Left).Position(), IsAt(usual - Vec3(0.025f, 0, 0)));
    EXPECT_NEAR(AngleBetween(upright, Held(Left).Rotation()), 3.5f, 0.1f);
    ZoWeaponGripLiveTuner::RefreshEquipped();
    EXPECT_NEAR(AngleBetween(upright, Held(Left).Rotation()), 3.5f, 0.1f) << "the tilt is not added twice";

    SceneObject& plug = *Held(Left).Parent();
    plug.Add<ZoShieldForearmAnchor>().Initialize(&Bone("LeftElbow"), &Bone("LeftWrist"), Vec3(0), 1, actor,
                                                 0.1f);
    // Initialize places the plug at once, with no frame in between. The 1 puts it at the wrist end
    // of the forearm, and the offset moves it 0.1 along x.
    EXPECT_THAT(plug.Position(), IsAt(Bone("LeftWrist").Position() - Vec3(0.1f, 0, 0)));
}

TEST_F(OlderWeapons, TheAuthoredBowStandsInAndGetsItsMaterialsBack) {
    constexpr std::uint32_t authored = 191326168;
    // The item number is looked up in two parts: 191326168 is 191326000 from the B line and 168
    // from the E line.
    Write("ZoItemVisualMap.txt", "B,191326000,1,17999000,4\nE,1,168,0,200,0,0,0,0\n");
    // A bow under the reserved name already hangs at the wrist. Hold has to switch this one on.
    SceneObject& bow = AssetStore::Load<ObjectTemplate>("ZoWeapons/1_7001_00_0")->Copy(&Bone("LeftWrist"));
    bow.SetName(std::string(ZoWeaponAppearance::AuthoredBow));
    const Renderer& renderer = *bow.GetBelow<MeshRenderer>();
    const auto shared = renderer.Materials();
    Hold(0, authored);
    EXPECT_TRUE(bow.Active());
    EXPECT_EQ(renderer.Materials()[0]->Vector("_EmissionColor").r, 1.7f);
    // The glow must go onto a material of the bow's own. Written into the shared one, it would
    // light up whatever else uses it.
    EXPECT_FALSE(shared[0]->Keyword("_EMISSION"));
    EXPECT_EQ(bow.AllBelow<ParticleSystem>().size(), 2u);
    Hold(0);
    EXPECT_FALSE(bow.Active());
    EXPECT_EQ(renderer.Materials(), shared);
    // The bow is switched off by now, so the search has to take in inactive objects as well.
    EXPECT_FALSE(bow.GetBelow<ParticleSystem>(Among::All));

    bow.SetPosition({-0.3f, 1, 0.1f});
    ZoWeaponAppearance::MoveAuthoredBowToRight(actor);
    EXPECT_EQ(bow.Parent(), &Bone("RightWrist"));
    // The place is mirrored to the other side: x changes its sign, while height and depth stay.
    EXPECT_THAT(bow.Position(), IsAt(Vec3(0.3f, 1, 0.1f)));
}

TEST_F(OlderWeapons, TheFirstElementThatCountsGlows) {
    // Fire counts from 64 on, or from less if the rarity is 4. Fire at 70 goes before ice at 200,
    // so the order decides and not the strength. Poison borrows the pictures of ice, and the last
    // resource gets no glow however strong the element is.
    const std::pair<ZoItemVisualDatabase::Visual, std::string> cases[] = {
        {{.Fire = 63}, ""},
        {{.Fire = 64}, "fire"},
        {{.Fire = 1, .Rarity = 4}, "fire"},
        {{.Fire = 70, .Ice = 200}, "fire"},
        {{.Poison = 99}, "ice"},
        {{.ResourceId = 16930200, .Fire = 99}, ""}};
    for (const auto& [visual, pictures] : cases) {
        Hold(Samples::SampleSword);
        SceneObject& helper = SceneObject::Make("Icosphere", &Held(Right));
        helper.Add<MeshRenderer>().mesh = Held(Right).GetBelow<MeshRenderer>()->mesh;
        // A hidden helper mesh now stands before the weapon's own. The glow has to come out the
        // same in spite of it.
        helper.SetSiblingIndex(0);
        helper.SetActive(false);
        appearance->ApplyElementGlow(Held(Right), visual);
        const auto* layer = actor->GetBelow<ParticleSystem>();
        EXPECT_EQ(layer ? layer->Owner().Name() : "",
                  pictures.empty() ? "" : "ZoItemFX_" + pictures + "_billboard");
    }
}

TEST_F(OlderWeapons, ASurfaceIsMadeTwoSidedForOneWeaponAlone) {
    Hold(Samples::SampleSword);
    const Renderer& renderer = *Held(Right).GetBelow<MeshRenderer>();
    // A Ref keeps the shared material at hand after the renderer has been given its own, so that
    // the two can be compared.
    const Ref<Material> shared = renderer.Materials()[0];
    ZoWeaponAppearance::PrepareQestrelSurface(Held(Right));
    EXPECT_EQ(renderer.Materials()[0]->Number("_Cull"), float(Cull::None));
    EXPECT_EQ(renderer.Materials()[0]->MainPicture(), shared->MainPicture());
    EXPECT_NE(shared->Number("_Cull"), float(Cull::None));
}

TEST_F(OlderWeapons, TheDiagnosedItemIsToldAgainOnceItHasSettled) {
    constexpr std::uint32_t diagnosed = 910144081;
    Write("ZoItemVisualMap.txt", "B,910144000,0,12101000,1\n");
    Hold(diagnosed);
    Hold(diagnosed);
    Pass(0.6);
    // Each of the two equips is told, but the report after settling comes once for both.
    EXPECT_EQ(Logged("phase=equip path=legacy actor=PreviewCharacter_Older race=12 class=201 hand=Right"), 2);
    EXPECT_EQ(Logged("phase=settled"), 1);
}

TEST_F(OlderWeapons, TheOldestPlacementUndoesTheSocketsScale) {
    // The first line has eleven fields. The second has ten and has to be dropped.
    Write("ZoWeaponPlacements.txt", "Blade,0.1,0,0,0,0,0,1,1,1,1\nshort,0.1,0,0,0,0,0,1,1,1\n");
    SceneObject &socket = SceneObject::Make("Socket"), &plug = SceneObject::Make("Plug", &socket);
    socket.SetLocalScale(Vec3(2));
    appearance->ApplyLegacyPlacement(plug, SceneObject::Make("Mesh", &plug), socket, "blade", false, false);
    // The socket doubles everything below it, so the plug gets half of each value: 0.1 becomes
    // 0.05 and 1 becomes 0.5. The name is found in spite of its small first letter.
    EXPECT_THAT(plug.LocalPosition(), IsAt(Vec3(0.05f, 0, 0)));
    EXPECT_THAT(plug.LocalScale(), IsAt(Vec3(0.5f)));
    EXPECT_FALSE(ZoWeaponAppearance::TryGetPlacement("short"));
}

TEST_F(OlderWeapons, JointsAreFoundWithABrokenSkeletonAndWithTipsOfOneName) {
    Write("ZoSourceLocomotion/upc_aurenth_rm.json", "{\"joints\": [");
    // With the skeleton file cut off, joint 12 still has to be found, while joint 14 has no match.
    // Two questions, one report.
    EXPECT_EQ(Manager::ResolveJoint(actor, 12, 12), &Bone("End_Site.001"));
    EXPECT_FALSE(Manager::ResolveJoint(actor, 12, 14));
    EXPECT_EQ(Logged("skeleton upc_aurenth_rm is broken"), 1);
    Write("ZoSourceLocomotion/upc_aurenth_ba.json",
          R"({"joints": [{"name": "Head", "parent": -1}, {"name": "End_Site", "parent": 0}]})");
    // Several tips in the actor are called End_Site and differ by a number. The parent decides:
    // this one hangs on the head.
    EXPECT_EQ(Manager::ResolveJoint(actor, 11, 1), &Bone("End_Site.002"));
}

TEST_F(OlderWeapons, SocketFramesGoByTheModelsJobFirst) {
    // Lines may end in a carriage return, and the job may have blanks around it or be in capitals.
    // It can be a name, a class number or any.
    Write("WeaponGripProfiles/ZoClientSocketFrames.txt",
          "12,any,S,0,0,0,2\r12, PRIEST "
          ",S,1,0,0,0\n12,1,S,0,1,0,0\n12,Paladin,S,0,0,0,1\n12,Any,T,0,0,0,0.05\n");
    EXPECT_EQ(ZoClientSocketFrames::TryGet(actor, 12, 203, "S")->w, 1);
    EXPECT_EQ(ZoClientSocketFrames::TryGet(actor, 12, 201, "S")->y, 1);
    // The class is still 201, but the model's name now says priest, and that goes before the
    // class.
    SceneObject::Make("Native_12_priest", actor);
    EXPECT_EQ(ZoClientSocketFrames::TryGet(actor, 12, 201, "S")->x, 1);
    // A rotation of length 0.05 is too close to zero to give a direction, so the line is refused
    // and reported.
    EXPECT_FALSE(ZoClientSocketFrames::TryGet(actor, 12, 201, "T"));
    EXPECT_EQ(Logged("invalid Client socket frame"), 1);
}

TEST_F(OlderWeapons, TheMostExactGripEntryWins) {
    using enum ZoGripFamily;
    // The question below is the same but for the family: item 7, class 101, race 1, right hand. A
    // matching job beats a matching family, and of two equals the first wins. The item number
    // beats stem, family, job, class and race together. A dagger entry also serves two daggers,
    // unless one is made for them. In the last case the wrong hand, a scale of 4.5, a disabled
    // entry and another race leave nothing.
    const Entry sword{.family = Sword}, warrior{.job = ZoGripJob::Warrior};
    const struct {
        std::vector<Entry> entries;
        ZoGripFamily asked;
        int best;
    } cases[] = {
        {{sword, warrior}, Sword, 1},
        {{warrior, warrior}, Sword, 0},
        {{{.resourceStem = "STEM", .family = Sword, .job = ZoGripJob::Warrior, .classId = 101, .race = 1},
          {.itemId = 7}},
         Sword,
         1},
        {{{}, {.family = Dagger}}, DualDagger, 1},
        {{{.family = Dagger}, {.family = DualDagger}}, DualDagger, 1},
        {{{.hand = Left}, {.scaleMultiplier = {1, 4.5f, 1}}, {.enabled = false}, {.race = 2}}, Sword, -1}};
    for (const auto& [entries, asked, best] : cases) {
        const ZoWeaponGripProfile profile{entries};
        const Entry* found = profile.FindBest(7, "stem", asked, 101, 1, Right);
        // FindBest returns a pointer into the profile's own entries, so the difference is the
        // index. The profile has to outlive it.
        EXPECT_EQ(found ? found - profile.Entries.data() : -1, best);
    }
    // An entry with a race that is no number is left out without taking the rest of the file
    // along.
    Write("WeaponGripProfiles/ZoWeaponGripProfiles.json", R"({"entries": [{"race": "x"}, {"race": 3}]})");
    EXPECT_EQ(ZoWeaponGripProfile::Active()->Entries.size(), 1u);
}

TEST_F(OlderWeapons, TheSolverLaysTheAnchorOnItsTarget) {
    Hold(Samples::SampleSword);
    SceneObject &model = Held(Right), &plug = *model.Parent();
    // The anchor sits 0.3 up the model, and the solver has to move the model until that point lies
    // on the target. The target is given in the space of the plug's parent, so the result is
    // measured there.
    Entry entry{.mode = ZoGripMode::AlignModelGrip,
                .gripAnchorLocalPosition = {0, 0.3f, 0},
                .targetLocalPosition = {0.1f, 0, 0},
                .targetLocalEuler = {0, 0, 40}};
    std::string error;
    ASSERT_TRUE(ZoWeaponGripSolver::Apply(&entry, &plug, &model, error));
    const SceneObject& anchor = *model.Child("ZO_GripCalibrationAnchor");
    EXPECT_THAT(TransformPoint(plug.Parent()->ToLocal(), anchor.Position()), IsAt(Vec3(0.1f, 0, 0)));
    EXPECT_LT(AngleBetween(anchor.Rotation(), plug.Parent()->Rotation() * FromEuler({0, 0, 40})), 0.1f);
    // Naming an anchor that the model does not have must fail with a message and not fall back to
    // the position above.
    entry.gripAnchorPath = "Hilt";
    EXPECT_FALSE(ZoWeaponGripSolver::Apply(&entry, &plug, &model, error));
    EXPECT_EQ(error, "Item grip anchor path was not found: Hilt");
}

TEST_F(OlderWeapons, StoredAnglesAreMigratedOnceAndKeptInBounds) {
    // Values as an earlier run may have stored them. The first reading replaces both: 10 becomes
    // 32, and the switch goes off.
    Settings::SetFloat("ZoWeaponGripInwardYaw", 10);
    Settings::SetInt("ZoWeaponFacingSocketYaw", 1);
    EXPECT_EQ(Manager::GripInwardYawDegrees(), 32);
    EXPECT_FALSE(Manager::FacingSocketYawEnabled());
    Manager::SetFacingSocketYawEnabled(true);
    // What is set after the migration has to last, so the migration must not run a second time.
    EXPECT_TRUE(Manager::FacingSocketYawEnabled());
    Manager::SetGripDaggerRollDegrees(-100);
    EXPECT_EQ(Manager::GripDaggerRollDegrees(), -80);
    Manager::SetRawPlugOnly(true);
    // With the raw plug alone in force, the pitch reads as 0.
    EXPECT_EQ(Manager::GripDownPitchDegrees(), 0);
}

}  // namespace
}  // namespace ZoMobile
