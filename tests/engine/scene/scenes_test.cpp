/*
 * Builds scenes and object templates from JSON files and checks how they are created, copied,
 * pooled, loaded in the background and kept in worlds. The fixture writes the files into a
 * temporary folder and mounts it in the asset store. Lamps append their owner's name and a letter
 * to a shared string when they are created, started and destroyed, so that whole sequences can be
 * compared. Background loads need both real time and frames, which Wait gives them. World_Village
 * gets a world of its own, while Login goes into the shared one.
 */
#include <thread>

#include "base/files.h"
#include "engine/assets/asset_store.h"
#include "engine/scene/component_types.h"
#include "engine/scene/templates.h"
#include "scene_rig.h"

namespace ZoMobile {

namespace {
std::string calls;

struct Lamp : Component {
    float range = 1;
    Vec3 color{1};
    Ref<SceneObject> pole;
    std::vector<Ref<Lamp>> others;
    Ref<DataAsset> manual;
    std::vector<Ref<DataAsset>> notes;
    // Not among the Fields, so a copy of a Lamp has its values but none of its listeners.
    Event<> OnSwitched;

    template <class V>
    void Fields(V& field) {
        field("range", range);
        field("color", color);
        field("pole", pole);
        field("others", others);
        field("manual", manual);
        field("notes", notes);
    }
    void OnCreated() override { calls += Owner().Name() + "c"; }
    void OnStarted() override { calls += Owner().Name() + "s"; }
    void OnDestroyed() override { calls += Owner().Name() + "x"; }
};

// Holds the cases a load must cope with: a path to an object further down that is inactive, a
// component type that is not registered, a template placed elsewhere by the scene, and text where
// a number belongs.
const char* Village = R"({"objects": [
    {"name": "a", "position": [1, 2, 3], "components": [{"type": "Lamp", "range": 5, "pole": "b/pole"}],
     "children": [{"name": "in", "components": [{"type": "Lamp"}, {"type": "Unheard"}]}]},
    {"name": "b", "active": false, "components": [{"type": "Lamp"}], "children": [{"name": "pole"}]},
    {"name": "c", "template": "props/lamp", "position": [9, 0, 0]},
    {"name": "d", "components": [{"type": "Lamp", "range": "far"}]}
]})";
const char* LampFile = R"({"name": "lamp", "rotation": [0, 90, 0], "layer": 4,
    "components": [{"type": "Lamp", "pole": "pole", "others": ["", "pole"]}],
    "children": [{"name": "pole", "components": [{"type": "Lamp", "enabled": false}]}]})";

struct SceneFiles : SceneTest {
    SceneFiles() {
        calls.clear();
        ComponentTypes::Register<Lamp>("Lamp");
        Files::Replace(folder.Path() / "scenes/World_Village.scene.json", Village);
        Files::Replace(folder.Path() / "scenes/Login.scene.json", R"({"objects": [{"name": "login"}]})");
        Files::Replace(folder.Path() / "scenes/Broken.scene.json", R"({"objects": [)");
        Files::Replace(folder.Path() / "props/lamp.object.json", LampFile);
        Files::Replace(folder.Path() / "props/endless.object.json", R"({"template": "props/endless"})");
        AssetStore::Reset();
        AssetStore::Mount(folder.Path());
    }
    ~SceneFiles() override {
        // Ends the objects while the store and the folder are still there; the base class does it
        // only after the folder is deleted.
        FrameLoop::Reset();
        AssetStore::Reset();
    }
    // Each try sleeps a real millisecond for work on other threads and passes 0.1 seconds on the
    // test's clock. A load that does not end fails here after 5000 tries instead of hanging.
    void Wait(const std::function<bool()>& over) {
        for (int i = 0; i < 5000 && !over(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Frame();
        }
        EXPECT_TRUE(over());
    }
    Files::TemporaryFolder folder;
};
}  // namespace

TEST_F(SceneFiles, AreCreatedWholeThenToldThenStarted) {
    auto listening = Scenes::OnLoaded.Subscribe([](Scene& scene, LoadMode) {
        calls += "!";
        EXPECT_EQ(&World::Current(), &scene.InWorld());
    });
    Scene& scene = Scenes::Load("World_Village");
    // Made up of ac, inc, cc, polec and the listener's mark. b is inactive and d lost its
    // component, so neither shows up, while the disabled Lamp on c's pole is created all the same.
    EXPECT_EQ(calls, "acincccpolec!");
    Frame();
    // Starting waits for the first frame and passes over the disabled pole: as, ins, cs.
    EXPECT_EQ(calls, "acincccpolec!asinscs");
    listening.End();

    EXPECT_NE(&scene.InWorld(), &World::Shared());
    ASSERT_EQ(scene.Roots().size(), 4u);
    SceneObject& a = *scene.Roots()[0];
    EXPECT_EQ(a.Position(), Vec3(1, 2, 3));
    EXPECT_EQ(a.Get<Lamp>()->range, 5);
    EXPECT_EQ(a.Get<Lamp>()->pole, scene.Roots()[1]->Child("pole"));
    SceneObject& c = *scene.Roots()[2];
    // The layer comes from the template, the position from the scene's own entry.
    EXPECT_EQ(c.Layer(), 4);
    EXPECT_EQ(c.Position(), Vec3(9, 0, 0));
    EXPECT_FALSE(c.Child("pole")->Get<Lamp>()->Enabled());
    EXPECT_TRUE(scene.Roots()[3]->Components().empty()) << "a component with a broken field is left out";
}

TEST_F(SceneFiles, CopiesOfATemplateReferToTheirOwnParts) {
    auto lamp = AssetStore::Load<ObjectTemplate>("props/lamp");
    ASSERT_TRUE(lamp);
    EXPECT_EQ(AssetStore::Load<ObjectTemplate>("props/lamp"), lamp);
    SceneObject& first = lamp->Copy();
    first.Get<Lamp>()->range = 7;
    first.Get<Lamp>()->OnSwitched.Subscribe([] {});
    SceneObject& second = ObjectTemplate::CopyOf(first);
    Lamp& copied = *second.Get<Lamp>();
    EXPECT_EQ(copied.range, 7);
    EXPECT_EQ(copied.pole, second.Child("pole"));
    ASSERT_EQ(copied.others.size(), 2u);
    EXPECT_EQ(copied.others[1], second.Child("pole")->Get<Lamp>());
    EXPECT_FALSE(copied.OnSwitched.HasListeners());
    // The 7 was set on the first copy only; the file gives no range, so a fresh copy has the
    // default.
    EXPECT_EQ(lamp->Copy().Get<Lamp>()->range, 1);
    EXPECT_TRUE(AssetStore::Load<ObjectTemplate>("props/endless"))
        << "a template inside itself ends somewhere";
}

TEST_F(SceneFiles, TemplatesAreCopiedLaterAFewAFrame) {
    auto lamp = AssetStore::Load<ObjectTemplate>("props/lamp");
    SceneObject& parent = SceneObject::Make("parent");
    std::vector<ObjectTemplate::Copying> copies;
    for (int i = 0; i < 6; ++i) copies.push_back(lamp->CopyLater(&parent));
    // Dropping its handle calls a copy off. Erasing moves the others forward by assignment, so
    // assigning over a handle must drop its copy too.
    copies.erase(copies.begin());
    EXPECT_FALSE(copies.front().Done());
    Frame();
    EXPECT_EQ(parent.Children().size(), 4u);
    Frame();
    EXPECT_EQ(parent.Children().size(), 5u) << "the dropped one never comes";
    EXPECT_EQ(copies.back().Result(), parent.Children().back());
}

TEST_F(SceneFiles, PooledObjectsSleepAndCountTheirUses) {
    ObjectPool pool(AssetStore::Load<ObjectTemplate>("props/lamp"));
    SceneObject& lamp = pool.Take();
    auto uses = lamp.Uses();
    pool.Return(lamp);
    EXPECT_EQ(World::Shared().Find<Lamp>(Among::All), nullptr);
    EXPECT_EQ(&pool.Take(), &lamp);
    // It is the same object, but whoever remembers the earlier count can tell that it has been
    // given out again.
    EXPECT_NE(lamp.Uses(), uses);
    EXPECT_NE(&pool.Take(), &lamp);
}

TEST_F(SceneFiles, LoadInTheBackgroundAndWaitForTheirActivation) {
    EXPECT_TRUE(Scenes::CanLoad("Login"));
    EXPECT_FALSE(Scenes::CanLoad("../Login"));
    EXPECT_THROW(Scenes::Load("Nowhere"), ArgumentError);
    Scenes::Load("World_Village");
    Ref<Scene> village = Scenes::Named("World_Village");
    SceneObject& kept = SceneObject::Make("kept");
    Scenes::Move(kept, Scenes::Persistent());

    auto dropped = std::make_unique<SceneLoad>(Scenes::LoadAsync("Login", LoadMode::Additive));
    // The handle goes before any frame has run, so Login must not appear.
    dropped.reset();
    // The file breaks off in the middle, so this load ends without a scene. It would have replaced
    // the village, which therefore must stay.
    SceneLoad broken = Scenes::LoadAsync("Broken");
    Wait([&] { return broken.Done(); });
    EXPECT_FALSE(broken.Result());
    EXPECT_TRUE(village) << "a load that fails gives up nothing";
    EXPECT_EQ(Scenes::Named("Login"), nullptr);

    SceneLoad load = Scenes::LoadAsync("Login");
    load.HoldActivation();
    // A held load gets this far and waits: a further frame does not finish it, and only the frame
    // after Activate does.
    Wait([&] { return load.Progress() >= 0.9f; });
    Frame();
    EXPECT_FALSE(load.Done());
    load.Activate();
    Frame();
    EXPECT_TRUE(load.Done());
    EXPECT_EQ(load.Result(), Scenes::Named("Login"));
    EXPECT_FALSE(village);
    EXPECT_TRUE(kept.Alive());
    // The village's world went with it, which leaves the shared one.
    EXPECT_EQ(World::All().size(), 1u);
}

TEST_F(SceneFiles, WhatOutlivesThemAllMakesNoneForItself) {
    const auto before = Scenes::All();
    Scenes::MakePersistent("Kept");
    EXPECT_EQ(Scenes::All(), before);
    EXPECT_EQ(Scenes::Persistent().Roots().back()->Name(), "Kept");
}

TEST_F(SceneFiles, HaveTheirAssetsReadBeforeTheyAreBuilt) {
    Files::Replace(folder.Path() / "scenes/Library.scene.json", R"({"objects": [
        {"components": [{"type": "Lamp", "notes": ["texts/a", "texts/b"]}]}, {"template": "props/shelf"}]})");
    Files::Replace(folder.Path() / "props/shelf.object.json",
                   R"({"children": [{"components": [{"type": "Lamp", "manual": "texts/c"}]}]})");
    for (std::string name : {"a", "b", "c"}) Files::Replace(folder.Path() / "texts" / (name + ".txt"), name);
    SceneLoad load = Scenes::LoadAsync("Library");
    load.HoldActivation();
    Wait([&] { return load.Progress() >= 0.9f; });
    // With the texts deleted before activation, the notes can only come from what was read ahead,
    // also for the template that the scene refers to.
    std::filesystem::remove_all(folder.Path() / "texts");
    load.Activate();
    Frame();
    ASSERT_TRUE(load.Result());
    auto lamps = World::Shared().FindAll<Lamp>();
    ASSERT_EQ(lamps.size(), 2u);
    EXPECT_EQ(lamps[0]->notes[1]->Text(), "b");
    EXPECT_EQ(lamps[1]->manual->Text(), "c");
}

TEST_F(SceneFiles, ASingleLoadGoesThroughThoughItEndsWhoeverWaitsForIt) {
    Scenes::Register("Old", [] {});
    Scenes::Load("Old");
    // Takes the name by value, since the routine goes on after the call has returned and needs its
    // own copy.
    auto travel = [](std::string to) -> Routine {
        SceneLoad load = Scenes::LoadAsync(to);
        co_await Until([&] { return load.Done(); });
        calls += "never";
    };
    // The load ends the old scene with the traveller in it, and so the routine and the handle that
    // it holds. Unlike a handle dropped before any frame, this one must not take the load with it.
    SceneObject::Make("traveller").Add<Lamp>().Start(travel("World_Village"));
    Wait([] { return Scenes::Named("World_Village") != nullptr; });
    EXPECT_EQ(Scenes::Named("Old"), nullptr);
    EXPECT_EQ(calls.find("never"), std::string::npos);
}

TEST_F(SceneFiles, EachWorldHasItsOwnObjectsAndSwitchesAround) {
    std::string switches;
    World::SetSwitchHook([&](World&, World& to) { switches += &to == &World::Shared() ? "s" : "w"; });
    Scenes::Load("Login");
    Scene& one = Scenes::Load("World_Village", LoadMode::Additive);
    Scene& two = Scenes::Load("World_Village", LoadMode::Additive);
    EXPECT_NE(&one.InWorld(), &two.InWorld());
    EXPECT_EQ(&World::Current(), &World::Shared());
    EXPECT_EQ(World::Shared().Find<Lamp>(), nullptr);
    EXPECT_EQ(&one.InWorld().Find<Lamp>()->InWorld(), &one.InWorld());
    {
        World::Scope scope(two.InWorld());
        SceneObject& made = SceneObject::Make("made");
        EXPECT_EQ(&made.InScene(), &two);
        // Whoever moves to another world goes on there, and is found there.
        Lamp& lamp = made.Add<Lamp>();
        // The first run only gets as far as the wait, so one frame later the count is 1. It would
        // be 2 if the routine ran in both worlds, and 0 if the move had ended it.
        auto steps = [](int& steps) -> Routine {
            for (;; ++steps) co_await NextFrame();
        };
        int count = 0;
        lamp.Start(steps(count));
        Scenes::Move(made, *Scenes::Named("Login"));
        EXPECT_EQ(World::Shared().Find<Lamp>(), &lamp);
        Frame();
        EXPECT_EQ(count, 1);
        // The routine holds a reference to count, so its object is destroyed before the block
        // ends.
        made.Destroy();
    }
    Event<> event;
    one.Roots()[0]->Get<Lamp>()->Listen(event, [&] { EXPECT_EQ(&World::Current(), &one.InWorld()); });
    switches.clear();
    event();
    // The event is raised in the shared world, so there is one switch to the listener's world and
    // one back.
    EXPECT_EQ(switches, "ws");
    Scenes::Unload(one);
    EXPECT_EQ(World::All().size(), 2u);
    Frame();
    // The hook refers to a local string and must not outlive it.
    World::SetSwitchHook(nullptr);
}

}  // namespace ZoMobile
