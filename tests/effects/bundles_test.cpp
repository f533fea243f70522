
/*
 * Checks effect bundles from their bytes to what is seen in the scene. BundleBytes writes records
 * field by field, and the first tests give them straight to the parser. The tests on the Bundles
 * fixture put bundles, meshes, pictures and tables in place as files, let time pass with Pass and
 * look at the boards and particles that result. Since Pass adds up within a test, the expected
 * values depend on the order of the steps.
 */
#include "effects/bundles/fx_player.h"
#include "effects/bundles/map_fx.h"
#include "engine/draw/renderers/particle_system.h"
#include "engine/scene/scene.h"
#include "tests/effects/fx_rig.h"

namespace ZoMobile {

namespace {

using Bundle = ZoQ5FxBundle;

Bytes Path(std::string text) {
    // The path field has a fixed 260 bytes; resize fills the rest with zeros.
    text.resize(260);
    return {text.begin(), text.end()};
}

/// A file of records that start after 1 s, fade in and out for 0.5 s and live 2 s between, at (1, 2, 3).
struct BundleBytes : ByteWriter {
    // The leading number is not a count of the records that follow: with the default 1, a test
    // below appends ten and expects all ten.
    explicit BundleBytes(int manyRecords = 1) { Put(manyRecords).Append(Bytes(9)); }
    // Writes the part that the record types share, whose length depends on the version: 8 bytes
    // more from version 3 on, 4 more below version 2, and a tail of 0, 4 or 264 bytes. A wrong
    // length would shift everything after it.
    BundleBytes& Head(int type, std::uint8_t kind, std::uint8_t version) {
        Put(type).Put(1.0f).Put(kind).Put(version).Put(2.0f).Append(
            Bytes((version >= 3 ? 8 : 0) + 1 + 36 + 1));
        Put(1.0f)
            .Put(2.0f)
            .Put(3.0f)
            .Put(3)
            .Put(10.0f)
            .Append(Path("a\\b/c"))
            .Append(Bytes(version < 2 ? 4 : 0));
        Put(3).Put(2).Put(0.5f).Put(0.5f).Append(Bytes(version >= 4 ? 264 : version >= 2 ? 4 : 0));
        return *this;
    }
    BundleBytes& Board(std::uint8_t version = 2) {
        Head(2, 0, version).Append(Bytes(4)).Put(6.0f).Put(7.0f).Append(Bytes(5));
        return *this;
    }
    BundleBytes& Particles(int colors) {
        Head(1, 3, 2)
            .Put(2'000'000'000)
            .Put(0.25f)
            .Append(Bytes(8 + 24 + 8))
            .Put(2)
            .Append(Bytes(12 + 12 + 12))
            .Put(9.0f);
        // A negative number of colours is written as it stands but followed by no colours, which
        // makes a damaged record.
        Put(std::uint8_t{1}).Put(colors).Append(Bytes(std::size_t(std::max(colors, 0)) * 4 + 1));
        return *this;
    }
    BundleBytes& Mesh() {
        Head(3, 1, 2).Append(Path("fx/obj/ring.Q5SHAPE")).Append(Bytes(21));
        return *this;
    }
};

TEST(BundleFile, EveryVersionOfARecordLeadsToTheNext) {
    BundleBytes file;
    file.Board(1).Board(3).Board(4).Particles(2).Mesh();
    // The newest of each kind, with all that was ever added.
    file.Head(1, 11, 2).Append(Bytes(4 + 8 + 8 + 24 + 8 + 4 + 12 + 16 + 2 + 12 + 40));
    file.Head(2, 9, 2).Append(Bytes(17 + 1 + 16 + 91));
    file.Head(3, 9, 2).Append(Bytes(260 + 21 + 17 + 12 + 263));
    file.Head(4, 3, 2).Append(Bytes(17 + 6));
    // The last board is the proof: it comes out whole only if the length of each of the nine
    // records before it was read correctly.
    const auto parts = Bundle::Parse(file.Board().Data()).Parts;
    ASSERT_EQ(parts.size(), 10u);
    // The path a\b/c becomes b__c: both slashes separate, and the last folder and the name remain.
    for (const auto& part : parts)
        EXPECT_TRUE(part.TexKey == "b__c" && part.Src == Blend::SourceColor && part.FadeIn == 0.5f);
    EXPECT_EQ(parts[3].ParticleSize, Vec2(0.25f));
    EXPECT_EQ(parts[3].ParticleGravity, 9);
    // The mesh path fx/obj/ring.Q5SHAPE is shortened in the same way and loses its ending.
    EXPECT_EQ(parts[4].ShapeKey, "obj__ring");
    EXPECT_EQ(parts[9].BoardSize, Vec2(6, 7));
}

TEST(BundleFile, DamageKeepsWhatCameBefore) {
    auto count = [](const Bytes& file) { return Bundle::Parse(file).Parts.size(); };
    EXPECT_EQ(count(BundleBytes().Board().Particles(-1).Board().Data()), 1u);
    // No length is known for type 5, so the sound board behind it cannot be reached either.
    EXPECT_EQ(count(BundleBytes().Board().Head(5, 0, 2).Board().Data()), 1u);
    Bytes cut = BundleBytes().Board().Board().Data();
    // One missing byte costs the second board but not the first.
    cut.pop_back();
    EXPECT_EQ(count(cut), 1u);
    // Here 0 leads and 28 more bytes stand before the records; one board of the two is expected.
    BundleBytes few(0);
    few.Append(Bytes(7 * 4));
    EXPECT_EQ(count(few.Board().Board().Data()), 1u);
    // The head takes 4 + 9 = 13 bytes, so 12 are too few even for that, and this throws instead of
    // giving an empty bundle.
    EXPECT_THROW(count(Bytes(12)), ShortRead);
}

using Bundles = FxRig;

TEST_F(Bundles, MeshFilesThatPointOutsideAreRefused) {
    for (const Bytes& file :
         {MeshFile(-8), MeshFile(4, -1), MeshFile(4, 0x7FFFFFFF), MeshFile(4, 3, 3), Bytes(3)})
        EXPECT_THROW(ReadEffectMesh(file, false), DataError);
    EXPECT_TRUE(ReadEffectMesh(MeshFile(513), false));
    EXPECT_THROW(ReadEffectMesh(MeshFile(513), true), DataError);

    Pictures("ZoPathosFX/tex/b__c");
    File("ZoPathosFX/fxb/broken", BundleBytes().Board().Mesh().Data());
    File("ZoPathosFX/mesh/obj__ring", MeshFile(4, 3, 3));
    // The board of this bundle is sound, yet nothing is built, because the mesh beside it is
    // refused. The bundle is asked for twice and the failure is logged once.
    EXPECT_TRUE(ZoQ5FxPlayer::Create(At({}), "Fx", {"broken", "broken"}).Owner().Children().empty());
    EXPECT_EQ(Logged("PARSE_FAIL"), 1);
}

TEST_F(Bundles, ABoardKeepsItsTimelineAndGivesWayToTheOptionWhileParticlesGoOn) {
    Pictures("ZoPathosFX/tex/b__c", 3);
    File("ZoPathosFX/fxb/box", BundleBytes().Board().Particles(0).Data());
    // There is no bundle called none, and the box after it must still play.
    auto& player = ZoQ5FxPlayer::Create(At({}), "Fx", {"none", "box"}, true, true);
    Pass(0.9);
    EXPECT_TRUE(Shown().empty());
    // Now at 1.25 s, 0.25 s after the start: half of the fade of 0.5 s, hence 0.5, and at 10
    // pictures a second the third one, 0002.
    Pass(0.35);
    const BoardRenderer& board = *Shown().at(0);
    EXPECT_AT(Vec3(board.color), 0.5f, 0.5f, 0.5f);
    EXPECT_TRUE(board.picture->name.ends_with("0002"));
    // The record says z = 3; the last argument of Create turns it round.
    EXPECT_AT(board.Owner().Position(), 1, 2, -3);
    Choose([](auto& options) { options.hideItemGlow = true; });
    Pass(0.5);
    EXPECT_TRUE(Shown().empty());
    EXPECT_FALSE(World::Current().Find<ParticleSystem>()->Particles().empty());
    Choose([](auto& options) { options.hideItemGlow = false; });
    // Now at 3.75 s. The board faded in until 1.5, stood until 3.5 and is halfway through fading
    // out; the time it was hidden has counted as well.
    Pass(2);
    EXPECT_NEAR(board.color.a, 0.5f, 0.01f);
    Pass(0.3);
    EXPECT_TRUE(Shown().empty());
    // The particles are gone at once, and the board has to wait out its first second again.
    player.Restart();
    EXPECT_TRUE(World::Current().Find<ParticleSystem>()->Particles().empty());
    Pass(1.1);
    EXPECT_EQ(Shown().size(), 1u);
}

TEST_F(Bundles, CosmeticsAreDrawnTowardsTheCameraAndPlayTheirTracks) {
    Pictures("ZoPathosFX/tex/t");
    File("ZoPathosFX/mesh/m", MeshFile());
    Text("ZoCosmetics/fx/wing",
         R"({"parts":[{"type":2,"textureKey":"t","radius":50},{"type":2,"textureKey":"t","radius":-1},
        {"type":3,"textureKey":"t","numTex":1,"meshKey":"m","meshFps":6.5,"meshLoop":true,"scaleAcc":[0,1,0],
         "shape":{"posKey":{"n":2,"rate":15,"d":[0,0,0,4,0,0]},"rotKey":{"n":6,"rate":30,"d":[1]}}},
        {"type":2,"textureKey":"t","numTex":1,"texFps":1}]})");
    SceneObject& actor = At({});
    auto& player = ZoQ5FxPlayer::Create(actor, "Fx", {"cos:wing"});
    Pass(2);
    player.TickCosmetic(actor);
    const auto boards = Shown();
    // Four parts, three boards: the last part has one picture at 1 a second, which is over after 2
    // s.
    ASSERT_EQ(boards.size(), 3u);
    EXPECT_AT(boards[0]->Owner().Position(), 0, 0, -9.4f);
    EXPECT_AT(boards[1]->Owner().Position(), 0, 0, 1);
    // 6.5 frames a second for 2 s make 13, and 13 in a loop of 6 is frame 1. At 30 a second that
    // is half a step of the position keys, which run at 15, so x is halfway from 0 to 4.
    EXPECT_AT(boards[2]->Owner().Position(), 2, 0, 0);  // frame 13 of 6
    EXPECT_NEAR(boards[2]->Owner().LocalScale().y, 121, 0.1);
    EXPECT_EQ(boards[2]->picture->wrap, TextureWrap::Clamp);
}

TEST_F(Bundles, SparksHeadTheirWayAlsoWhereZPointsTheOtherWay) {
    Pictures("ZoPathosFX/tex/t");
    Bundle::Part sparks;
    sparks.Type = Bundle::Particle;
    sparks.TexKey = "t";
    sparks.ParticleLife = Vec2(1);
    sparks.ParticleVelocity = 5;
    sparks.ParticleRangeMax = {0.1f, 0, 0};
    // The direction has length 5 and the speed is 5, so the velocity is exactly (0, 3, 4) once the
    // direction is normalised.
    sparks.ParticleEmitDir = {0, 3, 4};
    auto bundle = std::make_shared<Bundle>();
    bundle->Parts = {sparks};
    for (bool mirrored : {false, true}) {
        auto& player = ZoQ5FxPlayer::Create(At({}), "Fx", {}, false, mirrored);
        player.Build(bundle);
        Pass(0.1);
        EXPECT_AT(player.Owner().GetBelow<ParticleSystem>()->Particles().front().velocity, 0, 3,
                  mirrored ? -4 : 4);
    }
}

TEST_F(Bundles, SmokeMarksTheWayOfAHandButNotALeapAcrossTheMap) {
    Pictures("ZoPathosFX/tex/meny_04__meny_01_");
    SceneObject& hand = At({});
    ZoQ5FxPlayer::Create(hand, "Fx", {}).AddPathosSmokeTrail("blue");
    auto puffs = [] { return World::Current().Find<ParticleSystem>()->Particles(); };
    Pass(0.02);
    hand.SetPosition({1, 0, 0});
    Pass(0.01);
    // A hand that moves 1 in a single step leaves puffs along the way, not just one at its end.
    EXPECT_EQ(puffs().size(), 13u);
    hand.SetPosition({300, 0, 0});
    Pass(0.01);
    // The leap to 300 must not be filled with puffs, nor leave one at its far end.
    for (const Particle& puff : puffs()) EXPECT_LT(puff.position.x, 2);
}

TEST_F(Bundles, TwoPicturesOfOneNameDoNotShareAMaterial) {
    Pictures("ZoPathosFX/tex/glow", 2);
    const auto first = ZoQ5FxPlayer::LoadTexture("glow0000"), second = ZoQ5FxPlayer::LoadTexture("glow0001");
    // Gives both pictures the same name after loading, so a material looked up by name would show
    // the wrong picture.
    second->name = first->name;
    auto added = [](const Ref<Texture>& picture) {
        return ZoQ5FxPlayer::SharedMaterial(picture, Blend::One, Blend::One);
    };
    EXPECT_EQ(added(first).Get(), added(first).Get());
    EXPECT_EQ(added(first)->MainPicture().Get(), first.Get());
    EXPECT_EQ(added(second)->MainPicture().Get(), second.Get());
}

TEST_F(Bundles, AMapBuildsSixNearSpotsAtATimeInEachWorld) {
    std::string table =
        "# lamps\nshort\t0\t0\t0\t0\t0\t0\t1\nbad\t0\t0\t0\t0\t0\t0\t1\tabc\nfar\t0\t0\t500\t0\t0\t0\t1\t1\n";
    // Ten rows that count, with an extra column and a Windows line end. The rows above must yield
    // nothing: one is too short, one has letters for a number, one is far away.
    for (int i = 0; i < 10; ++i) table += "lamp\t1\t2\t3\t0\t0\t0\t0\t100\tmore\r\n";
    Text("ZoMapFx/town", table);
    SceneObject& old = SceneObject::Make("Old");
    ZoMapFx::Ensure("town", "Old");
    // A second call for the same map must not build it again; ten players are expected below, not
    // twenty.
    ZoMapFx::Ensure("town");
    EXPECT_FALSE(old.Active());
    auto playing = [] { return World::Current().FindAll<ZoQ5FxPlayer>(); };
    Pass(0.1);
    EXPECT_EQ(playing().size(), 6u);
    // The four spots left over from the first six follow in the next round.
    Pass(0.5);
    ASSERT_EQ(playing().size(), 10u);
    EXPECT_AT(playing()[0]->Owner().WorldScale(), 20, 20, 20);
    Choose([](auto& options) { options.hideItemGlow = true; });
    Pass(0.6);
    EXPECT_TRUE(playing().empty());

    // The first world already has its map effects, so finding one here shows that they are kept
    // per world.
    World::Scope second(Scenes::Create("World_Second").InWorld());
    ZoMapFx::Ensure("town");
    EXPECT_TRUE(World::Current().Find<ZoMapFx>());
}

}  // namespace

}  // namespace ZoMobile
