
/*
 * Plays skills and single effects from small tables and checks what stands in the world after a
 * given time: boards, sparks, meshes and arrows. A skill step or SpawnEffect turns table rows into
 * parts, carriers move those parts along, and finished parts go back to pools from which later
 * effects take them. Several tests therefore keep hold of a board and check that its former user
 * no longer touches it. Tables have to be written before the effects that need them are spawned.
 */
#include "effects/skills/skill_fx.h"
#include "effects/skills/fx_carriers.h"
#include "effects/skills/fx_preloader.h"
#include "effects/skills/fx_spawn.h"
#include "effects/skills/fx_tables.h"
#include "engine/draw/renderers/particle_system.h"
#include "engine/physics/collider.h"
#include "quality/player_focus.h"
#include "tests/effects/fx_rig.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

namespace {

using Fx = ZoSkillFxRenderer;
constexpr std::uint32_t Bolt = 1, Buff = 2, Volley = 3, PlainArrows = 4, Storm = 5;
constexpr int Cast = 11, Flight = 12, Hit = 13, Other = 20;

// Makes one row of the visuals table. Kind 1 gives particles, 2 a board, 3 a mesh shape and 4 a
// board on the ground. The fixed 10 is the frame rate, so one frame lasts 0.1 s.
std::string Row(int id, std::string_view picture, float life, std::string_view extra = "", int kind = 2,
                float start = 0, int frames = 1) {
    return fmt::format("{}\t{}\t{}\t{}\t10\t{}\t{}\t0\t0\t0\t1\t1\t{}\t{}\n", id, kind, picture, frames,
                       start, life, picture, extra);
}

class SkillFx : public FxRig {
protected:
    SkillFx() {
        for (const char* name : {"cast", "flight", "hit", "other"})
            Pictures(std::string("ZoEffects/Textures/") + name);
        Table();
        // Of several speeds for one effect the last usable one holds: 10 replaces 25, and -3 is
        // passed over.
        Text("ZoEffects/fx_projectile_speed_2383", "12\t25\n12\t10\n12\t-3\n");
        ZoSkillCatalog::Use(
            {{.Id = Bolt,
              .CasterPart = -1,
              .ProjectileFx = Flight,
              .TargetFx = Hit,
              .TargetPart = -1,
              .Moral = 7},
             {.Id = Buff, .CasterFx = Cast, .CasterPart = -1, .TargetFx = Hit, .Moral = 1},
             {.Id = Volley,
              .CasterPart = -1,
              .ProjectileFx = Flight,
              .PrimaryType = 2,
              .Moral = 7,
              .ProjectileCount = 4},
             {.Id = PlainArrows, .CasterPart = -1, .PrimaryType = 2, .Moral = 7, .ProjectileCount = 3},
             {.Id = Storm, .TargetFx = Hit, .Moral = 10}});
    }
    ~SkillFx() override { ZoSkillCatalog::Reset(); }
    // The file is replaced as a whole, so the three basic rows are written each time. A further
    // row with one of their ids adds a part to that effect instead of replacing it.
    void Table(const std::string& more = Row(Other, "other", 5)) {
        Text("ZoEffects/fx_visuals_2383",
             Row(Cast, "cast", 1) + Row(Flight, "flight", 0) + Row(Hit, "hit", 9) + more);
    }
    // Hits land one unit above the target's position, so bolts fly level at height 0. At speed 10
    // the 10 units take 1 s.
    Ref<SceneObject> caster = &At({0, 0, 0}), target = &At({0, -1, 10});
};

TEST_F(SkillFx, OverridesReplaceWholeEffectsAndBadRowsCostOnlyThemselves) {
    // Effect 8 keeps b, d and g. The short row, the row with a column too many (e) and the one
    // with an unreadable life (f) are dropped, while g survives an unreadable number in the column
    // after its life.
    Table(Row(7, "a", 1) + Row(8, "b", 1) + Row(7, "c", 1) + Row(8, "d", 1) + "8\t2\tshort\n" +
          Row(8, "e", 1, "\t") +
          "8\t2\tf\t1\t1\t0\tabc\t0\t0\t0\t1\t1\t\t\n8\t2\tg\t1\t1\t0\t1\tabc\t0\t0\t1\t1\t\t\r\n" +
          Row(9, "h", 1) + Row(9, "i", 1, "{broken"));
    Text("ZoEffects/fx_hit_overrides_2383", Row(7, "x", 1));
    // Rows here win over the hit overrides, which win over the plain table. Effect 7 becomes y and
    // z, with nothing left of a, c or x.
    Text("ZoEffects/fx_region_2383", Row(7, "y", 1) + Row(7, "z", 1));
    auto prefixes = [](int id) {
        std::string all;
        for (const auto& part : SkillFxTables::PartsOf(id)) all += part.Prefix;
        return all;
    };
    EXPECT_EQ(prefixes(7), "yz");
    EXPECT_EQ(prefixes(8), "bdg");
    // One broken JSON text costs effect 9 all its parts, including the sound row h. Asking twice
    // still logs the failure once.
    EXPECT_EQ(prefixes(9) + prefixes(9), "");
    EXPECT_EQ(Logged("PARSE_FAIL: 9"), 1);
    EXPECT_EQ(SkillFxTables::SpeedOf(Flight), 10);
}

TEST_F(SkillFx, StepsThatComeTwiceOrAloneShowOnce) {
    struct Case {
        std::uint32_t skill;
        std::vector<std::pair<std::uint8_t, double>> steps;  // each, and the time after it
        std::size_t flying, hits;
    };
    // Stage 2 launches and stage 3 lands. A second launch after 0.2 s is swallowed, after 0.5 s it
    // counts, and a cast in between lets it through at once. A landing soon after the bolt's own
    // hit adds nothing, but one that comes alone or 5 s after the launch sends a bolt of its own.
    for (const Case& c : std::vector<Case>{{Bolt, {{2, 0.2}, {2, 0.1}}, 1, 0},
                                           {Bolt, {{2, 0.5}, {2, 0.1}}, 2, 0},
                                           {Bolt, {{2, 1.2}, {3, 0.1}}, 0, 1},
                                           {Bolt, {{3, 0.1}}, 1, 0},
                                           {Bolt, {{2, 5}, {3, 0.1}}, 1, 1},
                                           {Bolt, {{2, 0.1}, {1, 0}, {2, 0.1}}, 2, 0},
                                           {Buff, {{2, 1}, {3, 0.1}}, 0, 1},
                                           {Storm, {{3, 0.1}}, 0, 0},
                                           {Bolt, {{4, 0.1}}, 0, 0}}) {
        for (auto [stage, wait] : c.steps) {
            Fx::Play(c.skill, caster.Get(), target.Get(), stage);
            Pass(wait, 0.05);
        }
        EXPECT_EQ(Shown("flight").size(), c.flying) << c.skill << " " << c.steps[0].second;
        EXPECT_EQ(Shown("hit").size(), c.hits) << c.skill << " " << c.steps[0].second;
        // Hits live for 9 s, so 12 s clear the world for the next case.
        Pass(12, 0.25);
    }
}

TEST_F(SkillFx, AVolleyFansOutAndArrowsWithoutAnEffectFlyOnAnArc) {
    Fx::Play(Volley, caster.Get(), target.Get(), 2);
    Pass(0.5);
    std::vector<long> degrees;
    // The caster stands at the origin, so atan2 of x and z gives each bolt's angle from straight
    // ahead.
    for (auto* board : Shown("flight"))
        degrees.push_back(
            std::lround(glm::degrees(std::atan2(board->Owner().Position().x, board->Owner().Position().z))));
    // The bolts are 15 degrees apart and the second flies straight, so four of them reach further
    // to one side.
    EXPECT_EQ(degrees, (std::vector<long>{-15, 0, 15, 30}));

    Fx::Play(PlainArrows, caster.Get(), target.Get(), 2);
    Pass(0.1);
    const auto arrows = World::Current().FindAll<ZoArrowFallback>();
    ASSERT_EQ(arrows.size(), 3u);
    // The middle arrow is halfway after 0.1 s and above the straight line, on which it would be at
    // height 0 or below.
    EXPECT_AT(arrows[1]->Owner().Position(), 0, 0.4f, 5);
    Pass(0.4);
    EXPECT_FALSE(World::Current().FindNamed("ArrowFallback"));
}

TEST_F(SkillFx, ABoltFollowsItsTargetAndLandsWhenEverybodyHasGone) {
    Fx::Play(Bolt, caster.Get(), target.Get(), 2);
    target->SetPosition({4, -1, 10});
    Pass(0.5);
    // The moved target bends the path without making it longer in time: after half of the 1 s the
    // bolt is halfway to x = 4.
    EXPECT_AT(Shown("flight").at(0)->Owner().Position(), 2, 0, 5);
    caster->Destroy();
    target->Destroy();
    Pass(0.6);
    // With the target destroyed, the bolt lands where it was aimed at launch, not at the place the
    // target had moved to.
    EXPECT_AT(Shown("hit").at(0)->Owner().Position(), 0, 0, 10);
}

TEST_F(SkillFx, SparksThatBeginOnTheWayAreBornWhereTheirBoltIs) {
    // This adds a particle part to the bolt that begins 0.193 s into the flight, between two
    // frames.
    Table(Row(Flight, "flight", 0, R"({"particle":{"max":99,"life":[1],"createCount":9}})", 1, 0.193f));
    Fx::Play(Bolt, caster.Get(), target.Get(), 2);
    target->SetPosition({4, -1, 10});
    Pass(0.22);
    const auto sparks = World::Current().Find<ParticleSystem>()->Particles();
    ASSERT_FALSE(sparks.empty());
    // The bolt's x runs from 0 to 4 in 1 s, so it is 0.77 at 0.193 s and 0.88 at 0.22 s. Sparks
    // born at the launch point would be near 0.
    for (const Particle& spark : sparks) EXPECT_NEAR(spark.position.x, 0.85, 0.1);
}

TEST_F(SkillFx, ASecondCastReplacesTheFirstButNotWhoeverHasItsObjectNow) {
    Fx::Play(Buff, caster.Get(), nullptr, 1);
    Pass(0.5);
    Fx::Play(Buff, caster.Get(), nullptr, 1);
    Pass(0.1);
    ASSERT_EQ(Shown("cast").size(), 1u);
    // Holding the board itself lets the end of the test show that the pool gave out the same one
    // again.
    const Ref<BoardRenderer> board = Shown("cast")[0];
    Pass(1);
    // The cast picture's 1 s is over, so its board is free and this effect takes it. The next cast
    // must replace only its own earlier effect and leave the board to its new user.
    SpawnEffect(Other, {});
    Fx::Play(Buff, caster.Get(), nullptr, 1);
    Pass(0.1);
    EXPECT_EQ(Shown("other"), std::vector{board.Get()});
}

TEST_F(SkillFx, AShortBoardEndsOnTheWayAndItsCarrierLetsGoOfIt) {
    // This part is seen from 0.1 s to 0.4 s of a flight that lasts 1 s, so its board returns to
    // the pool while the carrier is still moving.
    Table(Row(Flight, "cast", 0.3f, "", 2, 0.1f) + Row(Other, "other", 5));
    Fx::Play(Bolt, caster.Get(), target.Get(), 2);
    Pass(0.39);
    const Ref<BoardRenderer> board = Shown("cast").at(0);
    EXPECT_AT(board->Owner().Position(), 0, 0, 3.9f);
    Pass(0.05);
    target->SetPosition({4, -1, 10});
    SpawnEffect(Other, {});
    Pass(0.2);
    ASSERT_EQ(Shown("other"), std::vector{board.Get()});
    // The board now belongs to an effect at the origin. Had the carrier kept hold of it, it would
    // have been dragged towards the target.
    EXPECT_AT(board->Owner().Position(), 0, 0, 0);
}

TEST_F(SkillFx, AGroundBoardFadesGrowsHoldsItsLastFrameAndEndsWithItsAnchor) {
    Pictures("ZoEffects/Textures/ring", 3);
    // The row claims 8 frames but only 3 pictures exist, so the last one has to be held.
    Table(Row(
        Other, "ring", 0.5f,
        R"({"fadeIn":0.2,"fadeOut":0.3,"groundGap":0.5,"sizeVelocityX":2,"sourceBlend":5,"destinationBlend":6})",
        4, 0, 8));
    Fx::PlayStandaloneEffect(Other, *caster);
    caster->SetPosition({1, 0, 0});
    Pass(0.1);
    const BoardRenderer& board = *Shown("ring").at(0);
    // Halfway through the fade-in of 0.2 s.
    EXPECT_NEAR(board.color.a, 0.5f, 0.01f);
    EXPECT_EQ(board.Materials()[0]->Blending().target, Blend::One);
    Pass(0.75);
    EXPECT_NEAR(board.color.a, 0.5f, 0.01f);
    EXPECT_TRUE(board.picture->name.ends_with("0002"));
    EXPECT_AT(board.Owner().Position(), 1, 0.54f, 0);
    EXPECT_AT(board.Owner().Forward(), 0, -1, 0);
    // The width grows by 2 a second: 1 + 2 * 0.85 = 2.7.
    EXPECT_AT(board.Owner().LocalScale(), 2.7f, 1, 1);
    caster->Destroy();
    Pass(0.01);
    EXPECT_TRUE(Shown().empty());
}

TEST_F(SkillFx, WhatLiesOnTheGroundLeansWithTheSlope) {
    auto& hill = SceneObject::Make("Hill").Add<MeshCollider>();
    // The hill rises 1 for every 2 along x and passes through the origin, where the effect is
    // played.
    hill.SetMesh(CollisionMesh::Make({{-50, -25, -50}, {-50, -25, 50}, {50, 25, 50}, {50, 25, -50}},
                                     {0, 1, 2, 0, 2, 3}));
    WorldGround::AddOverlay(hill);
    Table(Row(Other, "other", 5, "{}", 4) +
          Row(Other, "cast", 5, R"({"fixedRotation":true,"angles":[90,0,0]})") +
          Row(Other, "hit", 5, R"({"fixedRotation":true,"angles":[0,0,0]})"));
    Fx::PlayStandaloneEffect(Other, *caster);
    Pass(0.02);
    // Boards that lie down face into the slope: (1, -2, 0) divided by the root of 5 is (0.447,
    // -0.894, 0). A fixed turn of 90 degrees about x counts as lying; the board without a turn
    // stays upright.
    for (const char* lies : {"other", "cast"})
        EXPECT_AT(Shown(lies).at(0)->Owner().Forward(), 0.447f, -0.894f, 0);
    EXPECT_AT(Shown("hit").at(0)->Owner().Forward(), 0, 0, 1);
}

TEST_F(SkillFx, WhatIsFarOrUnwantedIsLeftOutButMarksAndTheAnvilStay) {
    Table(Row(Other, "other", 0) + Row(10101, "cast", 1) + Row(10002, "hit", 2));
    PlayerFocus::Of(World::Current()).self = caster;
    // Place and time are the same as in the fourth call, which differs only in its owner. This one
    // is dropped for lying behind the camera, and the one owned by the player himself is kept.
    SpawnEffect(Hit, {.origin = {0, 0, -50}});
    SpawnEffect(Hit, {.origin = {0, 0, 900}});
    // Both ends are far away, but the path passes close to the player, so the flight is kept. It
    // and the player's own hit make the two boards.
    SpawnEffect(Flight, {.origin = {-900, 0, 5}, .destination = Vec3(900, 0, 5)});
    SpawnEffect(Hit, {.origin = {0, 0, -50}, .owner = caster.Get()});
    EXPECT_EQ(World::Current().FindAll<BoardRenderer>().size(), 2u);
    Fx::PlayHit(nullptr, *target, 1, 999);  // the usual one, as long as its one frame
    Pass(0.05);
    // The second hit picture comes from row 10002, since 999 is unknown. Its one frame ends after
    // 0.1 s although the row gives it a life of 2 s.
    EXPECT_EQ(Shown("hit").size(), 2u);
    Pass(0.1);
    EXPECT_EQ(Shown("hit").size(), 1u);

    Choose([](auto& options) { options.hideSkillFx = true; });
    Fx::Play(Buff, caster.Get(), nullptr, 1);
    Fx::PlayAnvilResult(1, {0, 0, 3});
    SceneObject& mark = Fx::PlayPersistentEffect(Other, *target, true);
    Pass(0.9);
    // Shown counts hidden boards too, so a count of one means that the cast of Buff made no board
    // at all; the one here is the anvil's, from row 10101.
    EXPECT_EQ(Shown("cast").size(), 1u);
    // A hit that was already there is hidden, not removed.
    EXPECT_TRUE(Shown("hit").at(0)->Hidden());
    EXPECT_FALSE(Shown("other").at(0)->Hidden());
    mark.Destroy();
    // The mark has no life of its own and goes when its object is destroyed.
    EXPECT_TRUE(Shown("other").empty());
}

TEST_F(SkillFx, ShapesPlayTheirTracksAndABrokenMeshIsToldOnce) {
    Table(Row(Other, "orb", 9, R"({"meshFps":30,"meshLoop":true,"unitScale":[2,2,2]})", 3) +
          Row(21, "bad", 1, "", 3));
    // The first entry in the list of pictures is empty, and the shape still has to find t0. The
    // second mesh is written below with an index of 3 for three vertices.
    Text("ZoEffects/shape_visuals",
         "orb\t0\tgood\t,t0\t0\t0\t1\t0\t5\t2\r\nbad\t0\tbroken\tt0\t0\t0\t0\t0\t5\t2\n");
    Text("ZoEffects/shape_motion_2383", "orb\t{\"posKey\":{\"n\":2,\"rate\":1.5,\"d\":[0,0,0,4,0,0]}}");
    Bytes tiled = MeshFile();
    const Bytes beyond = ByteWriter().Put(3.0f).Release();
    // The file ends with 6 bytes of indices, and before them stand the 8 bytes of the last
    // vertex's two picture coordinates. The first of these becomes 3, beyond the picture's edge,
    // so the picture must repeat.
    std::ranges::copy(beyond, tiled.end() - 14);  // the last vertex's place in the picture
    File("ZoEffects/Meshes/good", tiled);
    File("ZoEffects/Meshes/broken", MeshFile(4, 3, 3));
    Pictures("ZoEffects/ShapeTextures/t", 1, 1);
    for (int effect : {Other, 21, 21}) SpawnEffect(effect, {});
    Pass(1.5);  // frame 45 of 20
    ASSERT_EQ(Shown().size(), 1u);
    // The two keys are 30 / 1.5 = 20 frames apart. Looped, frame 45 is frame 5, a quarter of the
    // way from 0 to 4, so x is 1.
    EXPECT_AT(Shown()[0]->Owner().Position(), 1, 2, 0);
    EXPECT_EQ(Shown()[0]->picture->wrap, TextureWrap::Repeat);
    EXPECT_EQ(Logged("MESH_PARSE_FAIL: broken mesh index"), 1);
}

TEST_F(SkillFx, ParticlesAreBornOnTheirShapeGatherAndThinOutAtOnce) {
    // All sparks start at the shape's one vertex, (0, 5, 0).
    Table(Row(
        Other, "other", 3,
        R"({"emitterShape":{"vertices":[0,5,0]},"particle":{"max":500,"life":[0.5],"createCount":2,"createDelay":0,)"
        R"("emitType":2,"gather":[1,0,0],"velocity":2}})",
        1));
    SpawnEffect(Other, {});
    ParticleSystem* system = World::Current().Find<ParticleSystem>();
    ASSERT_TRUE(system);
    Choose([](auto& options) { options.particles = ZoDetail::High; });
    Pass(1);
    // 50 sparks that live 0.5 s mean 100 births a second. A delay of 0 thus does not mean two in
    // each frame, which at 0.01 s would leave 100 alive.
    EXPECT_NEAR(double(system->Particles().size()), 50, 2);
    EXPECT_AT(system->Particles().front().velocity, 2, 0, 0);
    EXPECT_NEAR(system->Particles().front().position.y, 5, 0.01);
    Choose([](auto& options) {
        // The lower detail is chosen together with turning preserveVisualQuality off.
        options.preserveVisualQuality = false;
        options.particles = ZoDetail::Low;
    });
    Pass(1);
    EXPECT_LT(system->Particles().size(), 30u);
    World::Current().SetShown(false);
    Pass(0.1);
    // Hiding the world clears the sparks within a few frames, without waiting for their lives to
    // end.
    EXPECT_TRUE(system->Particles().empty());
    Pass(1.5);
    // The effect's 3 s ran on while the world was hidden, so the emitter is back in its pool.
    EXPECT_EQ(FxPools::Current().emitters.Idle(), 1u);
    World::Current().SetShown(true);
}

TEST_F(SkillFx, AnEmitterOfOneSparkShowsItHoweverFastTheFramesAre) {
    // The single birth is due at 0.1 s, exactly when the emitter ends. Whichever frame length is
    // used, the frame that ends it must still bring out the spark.
    Table(Row(Other, "other", 0.1f,
              R"({"particle":{"max":9,"life":[0.5],"createCount":1,"createDelay":0.1}})", 1));
    for (double step : {0.01, 0.02, 1.0 / 60, 1.0 / 30, 0.05}) {
        SpawnEffect(Other, {});
        Pass(0.2, step);
        EXPECT_EQ(World::Current().Find<ParticleSystem>()->Particles().size(), 1u) << step;
        Pass(1, 0.1);
    }
}

TEST_F(SkillFx, BoardsAndParticlesOfOnePictureAreOneDrawAndPoolsAreBounded) {
    SceneObject::Make("Upkeep").Add<SkillFxUpkeep>();
    // Both parts use one picture, and their blends have to agree as well for them to be drawn
    // together.
    Table(Row(Other, "other", 1) +
          Row(Other, "other", 1,
              R"({"sourceBlend":5,"destinationBlend":2,"particle":{"max":9,"life":[0.5],"createCount":9}})",
              1));
    for (int i = 0; i < 70; ++i) SpawnEffect(Other, {.origin = {0, 0, float(i) / 3}});
    Pass(0.2);
    DrawList list;
    list.Build(*camera);
    ASSERT_EQ(list.Size(), 1u);
    // A square takes 6 indices, so the 70 boards alone would need 420. More than 840 shows that
    // the sparks are in the same draw.
    EXPECT_GT(list[0].part.indexCount, 2 * 70 * 6u);
    Pass(2, 0.1);
    // 70 of each were in use, but the pools keep only 64 sequences and 24 emitters and let the
    // rest go.
    EXPECT_EQ(FxPools::Current().sequences.Idle(), 64u);
    EXPECT_EQ(FxPools::Current().emitters.Idle(), 24u);
    Choose([](auto& options) { options.effectPooling = false; });
    // Turning pooling off must empty the pools too, which is why idle renderers are searched as
    // well.
    EXPECT_TRUE(World::Current().FindAll<Renderer>(Among::All).empty());
}

TEST_F(SkillFx, WhatWasPreparedNeedsNoFileAnyMore) {
    ZoSkillFxPreloader::Skill(Buff);
    Choose([](auto& options) { options.hideSkillFx = true; });
    // While effects are hidden the preloader waits: a hundred ticks ask for no file.
    for (int i = 0; i < 100; ++i) ZoSkillFxPreloader::Tick();
    EXPECT_EQ(ZoAsyncResourceCache::PendingCount(), 0);
    Choose([](auto& options) { options.hideSkillFx = false; });
    // Frames run along with the ticks until the preloader has finished its work.
    while (ZoSkillFxPreloader::Busy()) {
        ZoSkillFxPreloader::Tick();
        FrameLoop::Step();
    }
    std::filesystem::remove_all(content.Path() / "ZoEffects");
    for (int effect : {Cast, Hit, Other}) SpawnEffect(effect, {});
    Pass(0.1);
    // Buff uses Cast and Hit, so these two appear with the folder gone. Other was not prepared and
    // shows nothing.
    EXPECT_EQ(Shown().size(), 2u);
}

}  // namespace

}  // namespace ZoMobile
