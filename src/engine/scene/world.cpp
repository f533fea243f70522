/*
 * Keeps the list of worlds and which one is current, searches their scenes, and runs the component
 * callbacks of a frame. Callback lists hold plain pointers, so Sweep must drop outdated entries
 * before FreeBuried deletes the objects. Ended worlds likewise wait in endedWorlds until
 * FreeWorlds finds no open Scope.
 */
#include "engine/scene/world.h"

#include <algorithm>

#include "engine/scene/inner.h"

namespace ZoMobile {
inline namespace Engine {

static std::vector<World*> worlds;  // the shared one first
static std::vector<World*> endedWorlds;
// Templates that end with the process still get here, so this stays.
static std::vector<Object*>& buried = *new std::vector<Object*>;
// Null stands for the shared world.
static World* current = nullptr;
static int openScopes = 0;
static std::function<void(World&, World&)> switchHook;

World::World() : inner_(std::make_unique<Inner>()) {}
World::~World() = default;

World& World::Shared() {
    static World* shared = nullptr;
    // NewWorld calls this before adding its own, which keeps the shared world at the front.
    if (worlds.empty()) worlds.push_back(shared = new World);
    return *shared;
}

World& World::Current() { return current ? *current : Shared(); }
std::span<World* const> World::All() { return worlds; }
void World::SetSwitchHook(std::function<void(World&, World&)> hook) { switchHook = std::move(hook); }

World* World::Inner::Enter(World* world) {
    World* previous = &Current();
    if (world != previous) {
        // Changed before the hook runs, so the hook already sees the new world as current.
        // Entering the world that is current does not call it.
        current = world;
        if (switchHook) switchHook(*previous, *world);
    }
    return previous;
}

World::Scope::Scope(World& world) : previous_(Inner::Enter(&world)) { ++openScopes; }
World::Scope::~Scope() {
    --openScopes;
    // Scopes must end in reverse order, as each puts back the world it found on entry.
    Inner::Enter(previous_);
}

// ---- Searches

Component* World::FindFirst(Wanted wanted, Among among) const {
    // The last find is remembered by type, separately for active and for all. A destroyed
    // component reads as null, and one that changed worlds or is no longer present fails the check
    // below; both lead to a new search.
    Ref<Component>& known = inner_->found[among == Among::All][wanted.type];
    if (Component* component = known.Get())
        if (&component->InWorld() == this && (among == Among::All || component->present_)) return component;
    // What is not there may be asked for each frame, too.
    auto& present = inner_->present;
    // The counts in `present` can only rule out a search among active components. A search among
    // all goes through the tree whenever nothing usable is remembered.
    bool possible = among == Among::All;
    for (std::size_t kind = 0; kind < present.size() && !possible; ++kind)
        possible = present[kind] > 0 && wanted.mayBe(kind);
    if (!possible) return nullptr;
    for (Scene* scene : scenes_) {
        for (SceneObject* root : scene->roots_) {
            if (Component* found = root->FirstBelow(wanted.test, among)) {
                known = found;
                return found;
            }
        }
    }
    return nullptr;
}

void World::Visit(Among among, const std::function<void(Component&)>& visitor) const {
    for (Scene* scene : scenes_)
        for (SceneObject* root : scene->roots_) root->Visit(among, visitor);
}

static SceneObject* FirstTagged(std::span<SceneObject* const> objects, std::string_view tag) {
    for (SceneObject* object : objects) {
        // An inactive object hides everything below it, so its children are not looked at.
        if (!object->ActiveInHierarchy()) continue;
        if (object->Tag() == tag) return object;
        if (SceneObject* found = FirstTagged(object->Children(), tag)) return found;
    }
    return nullptr;
}

SceneObject* World::FindTagged(std::string_view tag) const {
    // Objects whose tag was never set have an empty one and would all match.
    if (tag.empty()) return nullptr;
    for (Scene* scene : scenes_)
        if (SceneObject* found = FirstTagged(scene->roots_, tag)) return found;
    return nullptr;
}

SceneObject* World::FindNamed(std::string_view name, Among among) const {
    for (Scene* scene : scenes_) {
        for (SceneObject* root : scene->roots_) {
            // FindBelow looks only below the root, so the root's own activity and name are tested
            // here.
            if (among == Among::Active && !root->ActiveInHierarchy()) continue;
            if (root->Name() == name) return root;
            if (SceneObject* found = root->FindBelow(name, among)) return found;
        }
    }
    return nullptr;
}

// ---- What the frame loop calls

void World::Inner::CallStarted() {
    // Those that join while others start are started in the same go.
    for (std::size_t i = 0; i < starting.size(); ++i) {
        // The list may grow during the call and move its elements, so the loop uses an index and
        // copies the pointer.
        Component* component = starting[i];
        // Passes over components that stopped before their start came, and those that already had
        // it.
        if (!component->running_ || component->started_) continue;
        // Set before the callback, so a second entry for the same component is skipped even if it
        // joins during the call.
        component->started_ = true;
        component->Call(&Component::OnStarted);
    }
    starting.clear();
}

void World::Inner::CallFrame() {
    // The number passed with a component must still equal its running_; an outdated entry is left
    // out here and removed by Sweep.
    frame.Walk([](const Component& c, std::uint32_t running) { return c.running_ == running; },
               [](Component& c) { c.CallHere(&Component::OnFrame); });
}

void World::Inner::CallAfterAnimation() {
    for (auto& [order, list] : afterAnimation)
        list.Walk([](const Component& c, std::uint32_t running) { return c.running_ == running; },
                  [](Component& c) { c.CallHere(&Component::OnAfterAnimation); });
}

void World::Inner::StepRoutines() {
    // The count is taken once, so a component that joins during the loop has its first step in the
    // next call.
    for (std::size_t i = 0, count = withRoutines.size(); i < count; ++i) {
        Component* component = withRoutines[i];
        // A component that went to another world stays listed here until the next Sweep and must
        // not be stepped from this one.
        if (component->InWorld().inner_.get() != this) continue;
        Component::Entered entered(*component);
        component->routines_.StepAll();
        // Erasing here would shift the entries still to come, so removal is left to Sweep.
        if (component->routines_.Empty()) stale = true;
    }
}

void World::Inner::Sweep() {
    if (!stale) return;
    // The flag spares the walk through the lists in frames where nothing ended.
    stale = false;
    auto running = [](const Component& c, std::uint32_t number) { return c.running_ == number; };
    frame.Sweep(running);
    for (auto& [order, list] : afterAnimation) list.Sweep(running);
    std::erase_if(starting,
                  [this](const Component* c) { return !c->running_ || c->InWorld().inner_.get() != this; });
    std::erase_if(withRoutines, [this](Component* c) {
        // For a component in another world only this entry goes; hasRoutines_ is left as it is,
        // since the routines may still be going on.
        if (c->InWorld().inner_.get() != this) return true;
        if (!c->routines_.Empty()) return false;
        c->hasRoutines_ = false;
        return true;
    });
}

void World::Inner::Bury(Object* object) { buried.push_back(object); }

void World::Inner::FreeBuried() {
    do {  // a destructor may end more
        // Sweeping reads the components it tests, so it has to come before the deletes. Ended
        // worlds are included because their lists can still point at buried objects.
        for (World* world : worlds) world->inner_->Sweep();
        for (World* world : endedWorlds) world->inner_->Sweep();
        // Taken out first, so that what destructors bury lands in the emptied list. A deleted
        // ObjectTemplate, for example, destroys its root, and the loop goes round again for
        // whatever that adds.
        auto ended = std::move(buried);
        buried.clear();
        for (Object* object : ended) delete object;
    } while (!buried.empty());
}

World& World::Inner::NewWorld() {
    Shared();  // stays the first
    return *worlds.emplace_back(new World);
}

void World::Inner::EndWorld(World& world) {
    std::erase(worlds, &world);
    // The world leaves All at once but stays in memory, as an open Scope may still hold a pointer
    // to it.
    world.inner_->ended = true;
    endedWorlds.push_back(&world);
}

void World::Inner::FreeWorlds() {
    if (openScopes > 0) return;  // one of them may return to an ended world
    // Current then falls back to the shared world instead of pointing at a deleted one. The switch
    // hook is not called for this.
    if (std::find(endedWorlds.begin(), endedWorlds.end(), current) != endedWorlds.end()) current = nullptr;
    auto ended = std::move(endedWorlds);
    endedWorlds.clear();
    for (World* world : ended) delete world;
}

}  // namespace Engine
}  // namespace ZoMobile
