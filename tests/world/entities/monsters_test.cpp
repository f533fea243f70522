/*
 * Loads the models of monsters and townsfolk, binds their clips to fresh copies and checks how
 * those clips move them. The fixture mounts the assets, and Make turns a picture number into a
 * bound copy, leaving that model's clips in a field for the test to read next. From there a test
 * samples a clip by hand, lets frames pass through the animator binder, or plays clips for
 * pictures. One test mounts a small folder of its own to check where motions are looked for.
 */
#include <gmock/gmock.h>

#include "base/files.h"
#include "catalogs/lazy_table.h"
#include "catalogs/npc_tables.h"
#include "engine/assets/asset_store.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/draw/light.h"
#include "engine/draw/models/model_asset.h"
#include "tests/engine/draw/screen.h"
#include "tests/engine/scene/scene_rig.h"
#include "tests/folders.h"
#include "world/entities/npcs/npc_animator_binder.h"
#include "world/entities/npcs/npc_model.h"
#include "world/entities/npcs/npc_visuals.h"

namespace ZoMobile {

/// The monsters and townsfolk that come with the client. With ZO_PICTURES set to a folder, they can be looked
/// at there.
struct Monsters : SceneTest {
    Monsters() {
        Drawing::Register();
        Drawing::Start();
        AssetStore::Mount(Tests::Assets());
        // The tables are shared by the whole process, so what an earlier test read from another
        // folder must not answer here.
        LazyTables::ResetAll();
    }
    ~Monsters() override {
        FrameLoop::Reset();
        AssetStore::Reset();
        LazyTables::ResetAll();
    }
    // Pictures below 1000 are asked for as monsters, so 101 passes true and 1001 false, and the
    // number serves as the prototype too. A picture without a model throws and ends the test. A
    // failed bind is only noted, and the copy is still returned.
    SceneObject& Make(int picture, Vec3 place = Vec3(0)) {
        const auto model = ZoNpcVisualCatalog::Get(picture, picture, picture < 1000);
        if (!model) throw DataError("no monster " + std::to_string(picture));
        SceneObject& monster = model->Copy();
        monster.SetPosition(place);
        clips = AssetStore::Load<ModelAsset>(model->Name())->clips;
        EXPECT_TRUE(ZoNpcAnimatorBinder::Bind(monster, clips));
        return monster;
    }
    // Belongs to the last figure made: each Make replaces it, so a test with several figures must
    // use it before making the next.
    std::vector<Ref<AnimationClip>> clips;
};

// The clips run on the spot, so a paw that stands must travel backwards about as fast as the body
// would go forwards. Each clip is sampled in pairs 5 ms apart, and the share of its length in
// which the paw does so is measured.
TEST_F(Monsters, PawsOnTheGroundDoNotSlide) {
    struct {
        const char* clip;
        float speed;
    } gaits[] = {{"walk", 1.35f}, {"run", 4.5f}};
    for (int picture : {101, 102, 103}) {
        SceneObject& monster = Make(picture);
        for (const auto& gait : gaits) {
            const auto clip = *std::find_if(clips.begin(), clips.end(),
                                            [&](const auto& one) { return one->Name() == gait.clip; });
            const SceneObject* paw = monster.FindBelow("BackLeft2");
            int standing = 0;
            constexpr float step = 0.005f;
            for (float time = 0; time < clip->Length(); time += step) {
                clip->Sample(monster, time);
                const Vec3 before = paw->Position();
                clip->Sample(monster, time + step);
                const Vec3 moved = (paw->Position() - before) / step;
                // For the walk the paw's z speed must lie within 0.162 of -1.35, for the run
                // within 0.54 of -4.5. The bound on y leaves out a paw that is being lifted or set
                // down.
                if (std::abs(moved.z + gait.speed) < 0.12f * gait.speed && std::abs(moved.y) < 0.1f)
                    ++standing;
            }
            // A clip of 1 s gives about 200 samples, of which more than 100 must stand in a walk
            // but only more than 26 in a run.
            EXPECT_GT(float(standing) * step / clip->Length(), gait.speed > 2 ? 0.13f : 0.5f)
                << picture << " " << gait.clip;
        }
    }
}

TEST_F(Monsters, WhoDiesUnseenLiesWhenItIsSeenAgain) {
    SceneObject& villager = Make(1001);
    auto& binder = *villager.Get<ZoNpcAnimatorBinder>();
    Frame(0.1f);
    binder.SetVisualBudget({.visible = false});
    ASSERT_TRUE(binder.PlayDeath());
    for (int i = 0; i < 30; ++i) Frame(0.1f);
    EXPECT_GT(villager.FindBelow("Head")->Position().y, 1.4f) << "nothing is posed meanwhile";
    binder.SetVisualBudget({.visible = true});
    // No frame passes between the new budget and this look, so SetVisualBudget itself has to bring
    // the pose up to date, three seconds into the death.
    EXPECT_LT(villager.FindBelow("Head")->Position().y, 0.5f);
}

// The pole's own file has nothing but a name, so a binder can only come from the clips in the
// folder called after it.
TEST_F(Monsters, MotionsMayLieInTheModelsOwnFolder) {
    const Files::TemporaryFolder content;
    const std::string villager = ZoNpcVisualCatalog::Get(1001, 1001, false)->Name();
    Files::Replace(content.Path() / "ZoNpcModels/pole.object.json", R"({"name": "Pole"})");
    // The villager's bytes are fetched while the client's assets are still mounted, before the
    // temporary folder is.
    Files::Replace(content.Path() / "ZoNpcModels/pole/moves.glb",
                   AsText(AssetStore::ReadFile(villager + ".glb").value()));
    AssetStore::Mount(content.Path());
    SceneObject& actor = SceneObject::Make("Actor");
    NpcModel{.figure = AssetStore::Load<ObjectTemplate>("ZoNpcModels/pole")}.PutOn(actor);
    EXPECT_TRUE(actor.GetBelow<ZoNpcAnimatorBinder>());
}

// Expects nothing beyond what Make checks; the result is for the eye. Each row is one figure, each
// column one clip.
TEST_F(Monsters, Pictures) {
    TestScreen screen{1280, 720};
    auto& camera = SceneObject::Make("Camera").Add<Camera>();
    camera.clear = ClearTo::Color;
    camera.background = {0.55f, 0.6f, 0.62f, 1};
    camera.Owner().SetPosition({0, 3.2f, -7.5f});
    camera.Owner().SetRotation(FromEuler({20, 0, 0}));
    camera.fieldOfView = 40;
    SceneObject& sun = SceneObject::Make("Sun");
    sun.Add<Light>();
    sun.SetRotation(FromEuler({45, 30, 0}));
    std::vector<Ref<SceneObject>> monsters;
    const char* shown[] = {"idle", "walk", "run", "attack0", "death"};
    const int pictures[] = {1001, 1002, 101, 102, 103};
    for (int i = 0; i < 5; ++i)
        for (int j = 0; j < 5; ++j) {
            // Columns stand 1.8 apart and rows 2 apart, from z 7 at the back to -1 in front. The
            // backmost row is moved 0.9 sideways, so its figures look through the gaps of the
            // next.
            SceneObject& monster =
                Make(pictures[i], {-3.6f + 1.8f * float(j) + (i ? 0 : 0.9f), 0, 7.0f - 2.0f * float(i)});
            monster.SetRotation(FromEuler({0, 125, 0}));
            for (const auto& clip : clips)
                if (clip->Name() == shown[j]) monster.Get<ClipPlayer>()->Play(clip, j < 3);
            monsters.emplace_back(&monster);
        }
    // The times add up: the pictures show the clips after 0.3, 0.45 and 1.45 seconds.
    for (const auto& [name, seconds] :
         {std::pair("monsters", 0.3f), {"monsters later", 0.15f}, {"monsters at last", 1.0f}}) {
        Graphics::Clear();
        Frame(seconds);
        screen.Save(name);
    }
}

}  // namespace ZoMobile
