/*
 * Scenes are created, filled, found and unloaded here, each of them inside a world. Load does it
 * all in one call: it reads the file or finds the builder, unloads the old scenes if asked to, and
 * fills the new one. LoadAsync only queues a state; FinishLoads moves the queue on, reading the
 * file and its assets in the background, and hands over to Load at the end. The persistent scene
 * is left out of All, so loading another scene does not take it away.
 */
#include "engine/scene/scene.h"

#include <algorithm>
#include <map>

#include "base/errors.h"
#include "base/log.h"
#include "engine/scene/inner.h"
#include "engine/scene/object_builder.h"
#include "engine/scene/preload.h"

namespace ZoMobile {
inline namespace Engine {

Event<Scene&, LoadMode> Scenes::OnLoaded;
Event<Scene&> Scenes::OnUnloaded;

// Looked up by string_view without making a string, thanks to std::less<>.
static std::map<std::string, std::function<void()>, std::less<>> builders;
static Ref<Scene> persistent;

// A second builder of the same name replaces the first. A builder also goes before a file of that
// name.
void Scenes::Register(const std::string& name, std::function<void()> build) {
    builders[name] = std::move(build);
}

static std::string FileOf(std::string_view name) { return "scenes/" + std::string(name); }

bool Scenes::CanLoad(std::string_view name) {
    return builders.contains(name) || AssetStore::Has<SceneFile>(FileOf(name));
}

Scene& Scenes::Create(const std::string& name) {
    // A name such as "World_A" gets a world of its own; other names share one. Names are not
    // checked for duplicates.
    bool own = name.starts_with("World_");
    World& world = own ? World::Inner::NewWorld() : World::Shared();
    auto* scene = new Scene(name, world);
    scene->loaded_ = true;
    world.scenes_.push_back(scene);
    return *scene;
}

Scene& Scenes::Persistent() {
    if (!persistent) persistent = &Create("Persistent");
    return *persistent;
}

SceneObject& Scenes::MakePersistent(std::string name) {
    World::Scope scope(World::Shared());
    // In no other scene on the way: where there is none, that would make one.
    Ref<Scene>& active = World::Shared().inner_->active;
    // An object made without a parent goes to the active scene, so the persistent one takes that
    // role for a moment.
    const Ref<Scene> before = std::exchange(active, &Persistent());
    SceneObject& object = SceneObject::Make(std::move(name));
    active = before;
    return object;
}

Scene& Scenes::Active() {
    World& world = World::Current();
    Ref<Scene>& active = world.inner_->active;
    if (active) return *active;
    if (world.inner_->ended) detail::ThrowDeadReference();
    // The loop has no break, so the scene that was added last wins.
    for (Scene* scene : world.scenes_)
        if (persistent != scene) active = scene;
    if (!active) active = &Create("Untitled");
    return *active;
}

void Scenes::SetActive(Scene& scene) {
    if (!scene.Alive()) detail::ThrowDeadReference();
    scene.InWorld().inner_->active = &scene;
}

std::vector<Scene*> Scenes::All() {
    // The list is a copy, so callers may unload scenes while they go through it.
    std::vector<Scene*> all;
    for (World* world : World::All())
        for (Scene* scene : world->scenes_)
            if (persistent != scene) all.push_back(scene);
    return all;
}

// Unlike All, this finds the persistent scene too.
Scene* Scenes::Named(std::string_view name) {
    auto in = [&](World& world) -> Scene* {
        for (Scene* scene : world.scenes_)
            if (scene->Name() == name) return scene;
        return nullptr;
    };
    // Two clients may have the same zone open.
    if (Scene* scene = in(World::Current())) return scene;
    for (World* world : World::All())
        if (Scene* scene = in(*world)) return scene;
    return nullptr;
}

void Scenes::Move(SceneObject& root, Scene& scene) {
    root.RequireLiving();
    if (!scene.Alive()) detail::ThrowDeadReference();
    // SetParent leaves the object in its old scene as a root; MoveTo then changes the scene.
    if (root.parent_) root.SetParent(nullptr);
    if (root.scene_ != &scene) root.MoveTo(nullptr, scene);
}

void Scenes::Unload(Scene& scene) {
    if (!scene.Alive()) return;
    World& world = scene.InWorld();
    World::Scope scope(world);
    // Out of searches first; nothing can join it any more.
    scene.loaded_ = false;
    scene.EndLife();
    std::erase(world.scenes_, &scene);
    // A world of its own ends with its last scene, while the shared one may stay empty.
    if (&world != &World::Shared() && world.scenes_.empty()) World::Inner::EndWorld(world);
    while (!scene.roots_.empty()) scene.roots_.front()->Destroy();
    // Listeners get a scene that is no longer alive and has no objects left, but its name can
    // still be read.
    OnUnloaded(scene);
    World::Inner::Bury(&scene);
    unloaded_ = true;
}

// ---- Loading

static constexpr float ReadyProgress = 0.9f;

// A load goes through two stages: its file, if it has one, then the assets that the file names. A
// scene built by code has neither and is ready at the first Advance.
struct SceneLoad::State {
    std::string name;
    LoadMode mode;
    AssetLoad<SceneFile> file;  ///< none for a scene that code builds
    Preload assets;
    bool reading = false, held = false, done = false;
    float progress = 0;
    Ref<Scene> result;

    /// Whether all of it was read.
    bool Advance() {
        // A file that could not be read adds no assets, so the load still becomes ready, and Load
        // then reports what is wrong.
        if (reading && file.Done()) {
            reading = false;
            if (auto read = file.Result()) assets.Add(read->objects);
        }
        if (reading) return false;
        assets.Advance();
        // With 9 of 10 assets used it stands at 0.81. If 10 more turn up, the share falls to 0.45,
        // but the progress stays at 0.81.
        progress = std::max(progress, ReadyProgress * assets.Share());  // more may turn up on the way
        return assets.Done();
    }
};

std::vector<std::shared_ptr<SceneLoad::State>> Scenes::loads_;

Scene& Scenes::Load(const std::string& name, LoadMode mode) {
    // Read before anything else is given up for it.
    Ref<SceneFile> file;
    if (!builders.contains(name)) {
        file = AssetStore::Load<SceneFile>(FileOf(name));
        if (!file) throw ArgumentError("there is no scene " + name);
    }
    if (mode == LoadMode::Single)
        for (Scene* old : All()) Unload(*old);

    Scene& scene = Create(name);
    World::Scope scope(scene.InWorld());
    Ref<Scene> before = std::exchange(scene.InWorld().inner_->active, &scene);
    try {
        if (file) {
            // While the scene sleeps its objects count as inactive, so no component starts before
            // the whole tree is there.
            scene.awake_ = false;
            ObjectBuilder::Read(file->objects, scene);
            ObjectBuilder::Wake(scene);
        } else {
            // A copy, because the builder may register another one under its own name while it
            // runs.
            auto build = builders[name];
            build();
        }
    } catch (const std::exception& error) {
        // The scene stays loaded with whatever was built before the error, and OnLoaded is still
        // raised.
        Log::Exception("ZOMOBILE_SCENE", error);
    }
    // An additive scene is active only while it is being filled. If no scene was active before, it
    // stays so.
    if (mode == LoadMode::Additive && before) SetActive(*before);
    OnLoaded(scene, mode);
    return scene;
}

SceneLoad Scenes::LoadAsync(const std::string& name, LoadMode mode) {
    if (!CanLoad(name)) throw ArgumentError("there is no scene " + name);
    SceneLoad load;
    load.state_ = std::make_shared<SceneLoad::State>(SceneLoad::State{name, mode});
    if (!builders.contains(name)) {
        load.state_->reading = true;
        load.state_->file = AssetStore::LoadAsync<SceneFile>(FileOf(name));
    }
    // The queue holds one reference and the caller the other; FinishLoads tells by the count
    // whether the caller still wants the scene.
    loads_.push_back(load.state_);
    return load;
}

bool SceneLoad::Done() const { return state_ && state_->done; }
float SceneLoad::Progress() const { return state_ ? state_->progress : 0; }
// Holds back only the last step; reading goes on. Unlike the questions around it, this needs a
// load that came from LoadAsync, as does Activate.
void SceneLoad::HoldActivation() { state_->held = true; }
void SceneLoad::Activate() { state_->held = false; }
Ref<Scene> SceneLoad::Result() const { return state_ ? state_->result : nullptr; }

void Scenes::FinishLoads() {
    for (std::size_t i = 0; i < loads_.size();) {
        // Held here from now on: the load goes through even if it ends the scene that waits for it.
        auto load = loads_[i];
        // One reference is in the queue and one is `load`, so 2 means that nobody outside waits.
        // Such a load is taken out and its scene is never made.
        bool dropped = load.use_count() == 2;
        if (!dropped && (!load->Advance() || load->held)) {
            ++i;
            continue;
        }
        // Taken out before Load runs, since callbacks in there may queue more loads. The next one
        // moves to this index, so i stays.
        loads_.erase(loads_.begin() + static_cast<std::ptrdiff_t>(i));
        if (dropped) continue;
        try {
            load->result = &Load(load->name, load->mode);
        } catch (const std::exception& error) {
            Log::Exception("ZOMOBILE_SCENE", error);
        }
        load->assets = {};
        // Also set after an error; then the result stays empty.
        load->done = true;
        load->progress = 1;
    }
}

void Scenes::Reset() {
    // The queue goes first, so that no load can finish later. The persistent scene has to be
    // unloaded by itself, because All leaves it out.
    loads_.clear();
    builders.clear();
    for (Scene* scene : All()) Unload(*scene);
    if (persistent) Unload(*persistent);
}

}  // namespace Engine
}  // namespace ZoMobile
