#pragma once

#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "base/prefetch.h"
#include "engine/scene/scene.h"

// What the sources of this room share; nobody else includes it.

namespace ZoMobile {
inline namespace Engine {

/// Components that a world calls each frame, in the order of their enabling.
///
/// Callbacks may enable, disable and destroy others while the list is walked: an entry counts as long as its
/// component still has the number of that enabling, new ones wait for the next walk, and stale ones are swept
/// at the end of the frame, before the memory of destroyed components goes.
class CallList {
public:
    void Add(Component& component, std::uint32_t running) { entries_.push_back({&component, running}); }
    template <class IsRunning, class Call>
    void Walk(IsRunning isRunning, Call call) {
        for (std::size_t i = 0, count = entries_.size(); i < count; ++i) {
            if (i + 6 < count) {
                Prefetch(entries_[i + 6].component, 256);
                Prefetch(&entries_[i + 3].component->Owner(), sizeof(SceneObject));
            }
            Entry entry = entries_[i];
            if (isRunning(*entry.component, entry.running)) call(*entry.component);
        }
    }
    template <class IsRunning>
    void Sweep(IsRunning isRunning) {
        std::erase_if(entries_, [&](Entry entry) { return !isRunning(*entry.component, entry.running); });
    }

private:
    struct Entry {
        Component* component;
        std::uint32_t running;
    };
    std::vector<Entry> entries_;
};

struct World::Inner {
    CallList frame;
    std::map<int, CallList> afterAnimation;  ///< by order number
    std::vector<Component*> starting;        ///< in the order of adding
    std::vector<Component*> withRoutines;
    bool stale = false;  ///< something in the lists has ended

    std::vector<int> present;  ///< components on active objects, by kind
    std::unordered_map<const void*, Ref<Component>> found[2];
    Ref<Scene> active;
    bool ended = false;

    void CountPresent(const Component& component, int change) {
        auto kind = static_cast<std::size_t>(component.kind_->index);
        if (kind >= present.size()) present.resize(kind + 1);
        present[kind] += change;
    }

    void CallStarted();
    void CallFrame();
    void CallAfterAnimation();
    void StepRoutines();
    void Sweep();

    /// Keeps a destroyed object until the end of the frame.
    static void Bury(Object* object);
    static void FreeBuried();
    static World& NewWorld();
    static void EndWorld(World& world);
    static void FreeWorlds();
    static World* Enter(World* world);
    /// Calls all components that were created, also inactive ones.
    template <class... Args>
    static void TellAll(void (Component::*callback)(Args...), Args... args) {
        std::vector<Ref<Component>> told;
        for (World* world : World::All())
            world->Visit(Among::All, [&](Component& component) {
                if (component.kind_->application && component.created_) told.push_back(&component);
            });
        for (auto& component : told)
            if (component) component->Call(callback, args...);
    }
};

/// Work that other sources of this room do once a frame.
void DestroyWhatIsDue();
void CopyWaitingTemplates();
void ForgetDue();
void ForgetWaitingCopies();

}  // namespace Engine
}  // namespace ZoMobile
