
/*
 * Attaches weapon, armour and rank effects to a bare object and checks their boards, sparks and
 * materials, as well as what remains after they are hidden, broken or removed. The client's assets
 * are mounted behind the test's folder, so a test can put its own file in place of a shipped one
 * and leave the others alone. Effects that change a model's materials must give back the very ones
 * it had before.
 */
#include "effects/weapons/weapon_fx.h"
#include "actors/network_target.h"
#include "effects/skills/fx_spawn.h"
#include "effects/skills/fx_tables.h"
#include "effects/weapons/element_fx.h"
#include "effects/weapons/item_fx_source.h"
#include "effects/weapons/rank_aura.h"
#include "effects/weapons/rebirth_glow.h"
#include "effects/weapons/sparks.h"
#include "effects/weapons/windforce_hit.h"
#include "effects/weapons/worn_effects.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/renderers/particle_system.h"
#include "quality/performance_visual.h"
#include "tests/effects/fx_rig.h"
#include "tests/folders.h"

namespace ZoMobile {

namespace {

constexpr std::uint32_t BurningSword = 149111007, StormBow = 170801000, GlowingShield = 179101299;
const std::string Own = "ZoItemFX/FarholtAll/", Sword = "1_2201_00_0", Windforce = "1_8042_00_0";

/// Our own content, below what a test writes.
class WeaponFx : public FxRig {
protected:
    // Mounted behind, the shipped files serve only where the test has not written one under the
    // same path.
    WeaponFx() { AssetStore::MountBehind(Tests::Assets()); }
    static MeshRenderer& Model(SceneObject& parent, const char* shader, Ref<Texture> picture = nullptr) {
        auto& renderer = SceneObject::Make("Model", &parent).Add<MeshRenderer>();
        renderer.SetMaterial(Material::Make(shader));
        renderer.Materials()[0]->Set("_BaseMap", picture);
        return renderer;
    }
    static float Emission(const Renderer& renderer) {
        return renderer.Materials()[0]->Vector("_EmissionColor").r;
    }
    SceneObject& plug = At({});
};

TEST_F(WeaponFx, EverySkillOfOursHasEffectsThatCanBeDrawn) {
    ZoSkillCatalog::Reset();
    std::vector<int> effects = {10002, 10036, 10039, 30002, 30745, 10100, 10101};
    for (int classId : {101, 102, 103, 104})
        for (const auto& skill : ZoSkillCatalog::For(classId, 80, {})) {
            EXPECT_GT(skill.TargetFx, 0) << skill.Name;
            effects.insert(effects.end(),
                           {skill.CasterFx, skill.CasterFxSecond, skill.ProjectileFx, skill.TargetFx});
        }
    // Guards against an empty catalog, with which the loops would pass without looking at
    // anything.
    ASSERT_GT(effects.size(), 80u);
    for (int effect : effects) {
        std::vector<FxHandle> parts;
        SpawnEffect(effect, {.collect = &parts});
        // Each table row must give one part. A picture or mesh that fails to load would make the
        // number of parts smaller.
        EXPECT_EQ(parts.size(), SkillFxTables::PartsOf(effect).size()) << effect;
    }
    EXPECT_EQ(Logged("ZOMOBILE_SKILL"), 0);
}

TEST_F(WeaponFx, ABladeBurnsUntilThePlayerDoesWithoutAndHasItsOwnHit) {
    SceneObject* effect = ZoFarholtWeaponFx::TryAttach(plug, Sword, BurningSword);
    ASSERT_TRUE(effect);
    Pass(0.3);
    const auto shells = Shown("blade_fire");
    ASSERT_EQ(shells.size(), 3u);
    // The shells play the same pictures but not in step, so two of them differ at any one look.
    EXPECT_NE(shells[0]->picture, shells[1]->picture);
    EXPECT_FALSE(effect->GetBelow<SparkRenderer>()->Sparks().empty());
    WornEffects::PlayHit(plug, At({0, 0, 2}), 1);
    Pass(0.05);
    EXPECT_EQ(Shown("blast_fire").size(), 1u);
    for (bool hidden : {true, false}) {
        Choose([&](auto& options) { options.hideItemGlow = hidden; });
        // No frame runs in between: the setting must reach the effect at once, in both directions.
        EXPECT_EQ(effect->Active(), !hidden);
    }
    EXPECT_FALSE(ZoFarholtWeaponFx::TryAttach(plug, Sword, BurningSword - 1));
    // Here the item is not asked for its effect, since the effect's number is given directly.
    EXPECT_TRUE(ZoFarholtWeaponFx::TryAttach(plug, "1_6930_20_0", 1, 12120));
}

TEST_F(WeaponFx, BrokenFilesLeaveNothingBehind) {
    // The index -1 points at no vertex, and both kinds of effect must refuse the mesh.
    Text("ZoItemFX/ClientOfficial/" + Sword, R"({"p":[0,0,0,1,0,0,0,1,0],"u":[0,0,1,0,0,1],"i":[0,1,-1]})");
    EXPECT_FALSE(ZoFarholtWeaponFx::TryAttach(plug, Sword, BurningSword));
    EXPECT_FALSE(ZoOfficialWeaponFx::TryAttach(plug, Sword, "fire"));
    Files::Replace(
        content.Path() / "ZoItemFX/FarholtWindforce/windforce_fx.json",
        R"({"itemIds":[5],"mainFrames":3,"tailBundles":2,"tailMaxParticles":-1,"tailSize":[1,1],"tailLife":[1,1],"tailColors":[-1]})");
    EXPECT_FALSE(ZoFarholtWeaponFx::TryAttach(plug, Windforce, 5));
    EXPECT_EQ(Logged("could not be mounted"), 1);
    // An attempt that fails halfway must also remove the objects it had already put below the
    // plug.
    EXPECT_TRUE(plug.Children().empty());
}

TEST_F(WeaponFx, ABurstOfAbsurdSizeAndATailThatPointsOutsideShowNothing) {
    // The number of particles has to be checked before memory is set aside for them. The second
    // hit adds no further line to the log.
    Files::Replace(
        content.Path() / "ZoItemFX/FarholtWindforce/windforce_hit.json",
        R"({"parts":[{"maxParticles":2000000000,"size":[1,1],"particleLife":[1,1],"colors":[-1]}]})");
    for (int hit = 0; hit < 2; ++hit) ZoFarholtWindforceHitFx::Spawn({}, NoTurn);
    EXPECT_FALSE(World::Current().Find<ZoFarholtWindforceHitFx>());
    EXPECT_EQ(Logged("without a sound number"), 1);

    // Each vertex has five numbers, three for the place and two for the picture, so both meshes
    // have three vertices. An index of 3 is one too many.
    Files::Replace(content.Path() / (Own + "shapes.json"), R"({"shapes":[
        {"key":"good","parts":[{"mesh":{"v":[0,0,0,0,0,1,0,0,1,0,0,1,0,0,1],"i":[0,1,2]},"tex":["blade_ice_0000"]}]},
        {"key":"bad","parts":[{"mesh":{"v":[0,0,0,0,0,1,0,0,1,0,0,1,0,0,1],"i":[0,1,3]},"tex":["star_ice_0000"]}]}]})");
    Files::Replace(content.Path() / (Own + "effects.json"),
                   R"({"effects":[{"id":7,"main":{"tex":"blade_fire_","numTex":1},
        "tails":[{"type":3,"shape":"good"},{"type":3,"shape":"bad"}]}]})");
    ASSERT_TRUE(ZoFarholtWeaponFx::TryAttach(plug, Sword, 1, 7));
    // One tail makes two boards, and the broken tail does not take the good one with it.
    EXPECT_EQ(Shown("blade_ice").size(), 2u);
    EXPECT_TRUE(Shown("star_ice").empty());
}

TEST_F(WeaponFx, ATableThatIsShorterThanItSaysKnowsNobody) {
    // The table promises three ids and holds two, so none of it counts, not even the 1 that is
    // there.
    File(Own + "known_items", ByteWriter().Put(3).Put(1u).Put(2u).Data());
    File(Own + "reverse_modes",
         ByteWriter().Put(2).Put(1u).Put(std::uint8_t{2}).Put(0xFFFFFFFFu).Put(std::uint8_t{4}).Data());
    EXPECT_FALSE(ZoFarholtItemFxSource::HasRow(1));
    // The largest id must be read as unsigned. An id that the table lacks has mode 0.
    EXPECT_EQ(ZoFarholtItemFxSource::ReverseMode(0xFFFFFFFF), 4);
    EXPECT_EQ(ZoFarholtItemFxSource::ReverseMode(0), 0);
}

TEST_F(WeaponFx, SparksKeepToTheirPoolAndARateBelowNoughtStandsStill) {
    Files::Replace(content.Path() / (Own + "effects.json"),
                   R"({"effects":[{"id":7,"main":{"tex":"blade_fire_","numTex":7,"texFps":-9},
        "tails":[{"type":1,"tex":"star_ice_","numTex":1,"num":500,"numCreate":60,"plife":[9,9],"size":[1,1],"dir":[0,0,1],"pvel":2},
                 {"type":1,"tex":"missing","numTex":1},{"type":2,"tex":"blade_ice_","numTex":2,"texFps":4,"life":1}]}]})");
    SceneObject* effect = ZoFarholtWeaponFx::TryAttach(plug, Sword, 1, 7);
    ASSERT_TRUE(effect);
    // Three shells for the blade and two objects for each tail; the tail without a picture makes
    // none.
    EXPECT_EQ(effect->Children().size(), 3 + 2 + 2u);
    Pass(0.4);
    const auto sparks = effect->GetBelow<SparkRenderer>()->Sparks();
    // The row asks for 500 sparks with a life of 9 s, yet the pool stops at 100.
    ASSERT_EQ(sparks.size(), 100u);
    EXPECT_AT(sparks[0].speed, 0, 0, -2);
    // A negative rate neither runs backwards nor leaves the row of pictures: the first one stays.
    EXPECT_TRUE(Shown("blade_fire").at(0)->picture->name.ends_with("0000"));
    // At four pictures a second the second one shows from 0.25 s to 0.5 s. Then the tail has
    // played through, so at 0.6 s it is gone.
    EXPECT_EQ(Shown("blade_ice_0001").size(), 2u);
    Pass(0.2);
    EXPECT_TRUE(Shown("blade_ice").empty());
}

TEST_F(WeaponFx, ElementsHaveThreePassesButBowsOneAndOneSwordTwoTails) {
    auto parts = [&](const char* stem, const char* element) {
        const SceneObject* root = ZoOfficialWeaponFx::TryAttach(plug, stem, element);
        // -1 keeps "no effect" apart from an effect without children.
        return root ? int(root->Children().size()) : -1;
    };
    EXPECT_EQ(parts("1_2101_00_0", "ice"), 3);
    EXPECT_EQ(parts("1_7001_00_0", "poison"), 1);
    EXPECT_EQ(parts("1_2741_00_0", "lightning"), 5);
    EXPECT_EQ(parts("1_2101_00_0", "wind"), -1);
    Pass(0.3);
    EXPECT_FALSE(plug.GetBelow<ParticleSystem>()->Particles().empty());
    EXPECT_TRUE(Shown("ice/main").at(2)->picture->name.ends_with("04"));  // eight frames a second
    EXPECT_EQ(ZoOfficialWeaponFx::TryGetUiFrames("1_7001_00_0", "fire")->framesPerSecond, 20);
    EXPECT_EQ(ZoOfficialWeaponFx::TryGetUiFrames("1_2101_00_0", "fire"),
              ZoOfficialWeaponFx::TryGetUiFrames(Sword, "fire"));
}

TEST_F(WeaponFx, TheWindforcePulsesBurstsAndGivesTheBowItsMaterialsBack) {
    MeshRenderer& bow = Model(plug, "Lit");
    const auto before = bow.Materials();
    SceneObject* effect = ZoFarholtWeaponFx::TryAttach(plug, Windforce, StormBow);
    ASSERT_TRUE(effect);
    // The model's own emission is read after 2, 4 and 6 s, so the pulse has to follow time and not
    // the number of frames.
    for (float level : {0.5f, 0.25f, 0.25f}) {
        Pass(2, 0.1);
        EXPECT_NEAR(Emission(bow), level, 0.01f);
    }
    Choose([](auto& options) { options.hideItemGlow = true; });
    // The glow goes out at once, yet the hit below still bursts: hiding the glow does not hide
    // hits.
    EXPECT_EQ(Emission(bow), 0);
    WornEffects::PlayHit(plug, At({0, 0, 2}), 1);
    Pass(0.2);
    const Ref<SceneObject> burst = World::Current().FindNamed("FarholtWindforceHitFX_32002");
    EXPECT_FALSE(burst->Get<SparkRenderer>()->Sparks().empty());
    Pass(1);
    // The burst destroys itself within 1.2 s, and the reference then reads as empty.
    EXPECT_FALSE(burst);
    effect->Destroy();
    // The same materials must come back, not copies of them.
    EXPECT_EQ(bow.Materials(), before);
}

TEST_F(WeaponFx, RebornGearSharesItsGlowMapDarkensBelowItAndIsRestored) {
    // Written by the test, this table gives the shield mode 2 and leaves the sword without one.
    File(Own + "reverse_modes", ByteWriter().Put(1).Put(GlowingShield).Put(std::uint8_t{2}).Data());
    const auto picture = Texture::Make(1024, 8, Bytes(1024 * 8 * 4));
    MeshRenderer &first = Model(plug, "Lit", picture), &second = Model(plug, "Unlit", picture);
    const auto before = second.Materials();
    for (MeshRenderer* renderer : {&first, &second})
        ZoRebirthGlow::Apply(*renderer, GlowingShield, ZoRebirthGlow::Armor);
    const Ref<Material> glow = second.Materials()[0];
    // Both models wear one picture, so the glow map is made once and shared.
    EXPECT_EQ(glow->Picture("_EmissionMap"), first.Materials()[0]->Picture("_EmissionMap"));
    // The map is not simply the picture's size: 1024 wide becomes 512, and 8 high becomes 16.
    EXPECT_EQ(glow->Picture("_EmissionMap")->Size(), Vec2(512, 16));
    EXPECT_EQ(Emission(second), 1);
    // The unlit model is blackened below its glow. With the glow hidden it has to turn white
    // again, or it would stay black.
    EXPECT_EQ(glow->Vector("_BaseColor"), Vec4(0, 0, 0, 1));
    Choose([](auto& options) { options.hideItemGlow = true; });
    Pass(0.01);
    EXPECT_EQ(Emission(second), 0);
    EXPECT_EQ(glow->Vector("_BaseColor"), Vec4(1));
    // An item without a mode takes the glow away and brings the first materials back.
    ZoRebirthGlow::Apply(second, BurningSword, ZoRebirthGlow::Armor);
    EXPECT_EQ(second.Materials(), before);
}

TEST_F(WeaponFx, AurasAreForTheTenBestWhoLiveAndOnlyWhenAskedFor) {
    // Without the setting not even the component is added.
    ZoRankAura::Apply(plug, 1);
    EXPECT_FALSE(plug.Get<ZoRankAura>());
    Settings::SetInt("ZO.RankAura", 1);
    // Each call replaces the aura before it, so the counts do not add up. Rank 11 clears the
    // layers of rank 4, and rank 10 brings them back.
    for (auto [rank, layers] : {std::pair(1, 7u), {4, 6u}, {11, 0u}, {10, 6u}}) {
        ZoRankAura::Apply(plug, std::uint8_t(rank));
        EXPECT_EQ(Shown().size(), layers) << rank;
    }
    Pass(1.1);
    ZoRankAura::Apply(plug, 5);
    EXPECT_EQ(Shown().back()->color.a, 1);
    plug.Add<NetworkTarget>().Dead = true;
    // Death is noticed in the next frame, without another call to Apply.
    Pass(0.01);
    EXPECT_TRUE(Shown().empty());
}

TEST_F(WeaponFx, ANewAuraDoesNotGiveAwayWhoSneaks) {
    Settings::SetInt("ZO.RankAura", 1);
    // The player is hidden before the aura exists, so the new layers have to take over a state
    // that was set earlier.
    ZoPerformanceVisual::Attach(plug, ZoVisualKind::Player)->SetStealthHidden(true);
    ZoRankAura::Apply(plug, 1);
    // Shown lists hidden boards as well. Without this check the loop could pass with no layer at
    // all.
    ASSERT_FALSE(Shown().empty());
    for (const BoardRenderer* layer : Shown()) EXPECT_TRUE(layer->Hidden());
}

}  // namespace

}  // namespace ZoMobile
