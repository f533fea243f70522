#include "engine/scene/scene.h"

#include <algorithm>
#include <map>

#include "base/errors.h"
#include "base/log.h"
#include "engine/scene/inner.h"

namespace ZoMobile {
inline namespace Engine {

Event<Scene&, LoadMode> Scenes::OnLoaded;
Event<Scene&> Scenes::OnUnloaded;

static std::map<std::string, std::function<void()>, std::less<>> builders;
static Ref<Scene> persistent;

void Scenes::Register(const std::string& name, std::function<void()> build) {
    builders[name] = std::move(build);
}

bool Scenes::CanLoad(std::string_view name) { return builders.contains(name); }

Scene& Scenes::Create(const std::string& name) {
    bool own = name.starts_with("World_");
    World& world = own ? *new World(false) : World::Shared();
    auto* scene = new Scene(name, world);
    scene->loaded_ = true;
    world.scenes_.push_back(scene);
    return *scene;
}

Scene& Scenes::Persistent() {
    if (!persistent) persistent = &Create("Persistent");
    return *persistent;
}

Scene& Scenes::Active() {
    World& world = World::Current();
    Ref<Scene>& active = world.inner_->active;
    if (active) return *active;
    if (world.inner_->ended) detail::ThrowDeadReference();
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
    std::vector<Scene*> all;
    for (World* world : World::All())
        for (Scene* scene : world->scenes_)
            if (persistent != scene) all.push_back(scene);
    return all;
}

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
    if (root.parent_) root.SetParent(nullptr);
    if (root.scene_ == &scene) return;
    root.Unlink();
    root.Link(nullptr, scene);
    root.RefreshActivity();
}

void Scenes::Unload(Scene& scene) {
    if (!scene.Alive()) return;
    World& world = scene.InWorld();
    World::Scope scope(world);
    // Out of searches first; nothing can join it any more.
    scene.loaded_ = false;
    scene.EndLife();
    std::erase(world.scenes_, &scene);
    if (&world != &World::Shared() && world.scenes_.empty()) World::Inner::EndWorld(world);
    while (!scene.roots_.empty()) scene.roots_.front()->Destroy();
    OnUnloaded(scene);
    World::Inner::Bury(&scene);
}

// ---- Loading

struct SceneLoad::State {
    std::string name;
    LoadMode mode;
    bool held = false, done = false;
    Ref<Scene> result;
};

std::vector<std::shared_ptr<SceneLoad::State>> Scenes::loads_;

Scene& Scenes::Load(const std::string& name, LoadMode mode) {
    auto builder = builders.find(name);
    if (builder == builders.end()) throw ArgumentError("there is no scene " + name);
    return Arrive(name, mode, builder->second);
}

Scene& Scenes::Arrive(const std::string& name, LoadMode mode, const std::function<void()>& build) {
    if (mode == LoadMode::Single)
        for (Scene* old : All()) Unload(*old);

    Scene& scene = Create(name);
    World::Scope scope(scene.InWorld());
    Ref<Scene> before = std::exchange(scene.InWorld().inner_->active, &scene);
    try {
        build();
    } catch (const std::exception& error) {
        Log::Exception("ZOMOBILE_SCENE", error);
    }
    if (mode == LoadMode::Additive && before) SetActive(*before);
    OnLoaded(scene, mode);
    return scene;
}

SceneLoad Scenes::LoadAsync(const std::string& name, LoadMode mode) {
    if (!CanLoad(name)) throw ArgumentError("there is no scene " + name);
    SceneLoad load;
    load.state_ = std::make_shared<SceneLoad::State>(SceneLoad::State{name, mode});
    loads_.push_back(load.state_);
    return load;
}

bool SceneLoad::Done() const { return state_ && state_->done; }
float SceneLoad::Progress() const { return !state_ ? 0 : state_->done ? 1 : 0.9f; }
void SceneLoad::HoldActivation() { state_->held = true; }
void SceneLoad::Activate() { state_->held = false; }
Ref<Scene> SceneLoad::Result() const { return state_ ? state_->result : nullptr; }

void Scenes::FinishLoads() {
    for (std::size_t i = 0; i < loads_.size();) {
        // Held from here on: the load goes through even if it ends the scene that waits for it.
        auto load = loads_[i];
        bool dropped = load.use_count() == 2;
        if (!dropped && load->held) {
            ++i;
            continue;
        }
        loads_.erase(loads_.begin() + static_cast<std::ptrdiff_t>(i));
        if (dropped) continue;
        load->result = &Load(load->name, load->mode);
        load->done = true;
    }
}

void Scenes::Reset() {
    loads_.clear();
    for (Scene* scene : All()) Unload(*scene);
    if (persistent) Unload(*persistent);
}

}  // namespace Engine
}  // namespace ZoMobile
