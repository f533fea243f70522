#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

/// Scenes that share a space: what stands in them, its colliders, light and fog. Each scene whose name begins
/// with "World_" is a world of its own; all others share one. The frame loop, events, routines and the canvas
/// enter the world of the component that they are about to call.
class World {
public:
    static World& Shared();
    static World& Current();
    static std::span<World* const> All();

    /// Makes a world the current one for a while. Only needed where nothing of the world calls.
    class Scope {
    public:
        explicit Scope(World& world);
        ~Scope();
        Scope(const Scope&) = delete;

    private:
        World* previous_;
    };
    /// Called on each change of the current world; `core` puts the client's identity in place here.
    static void SetSwitchHook(std::function<void(World& from, World& to)> hook);

    // A background world keeps its callbacks, events and routines, but is not drawn, heard or touched.
    bool Shown() const { return shown_; }
    bool Heard() const { return heard_; }
    bool TakesInput() const { return takesInput_; }
    void SetShown(bool shown) { shown_ = shown; }
    void SetHeard(bool heard) { heard_ = heard; }
    void SetTakesInput(bool takes) { takesInput_ = takes; }

    std::span<Scene* const> Scenes() const { return scenes_; }

    // Searches: roots in order, parents before children.
    template <class T>
    T* Find(Among among = Among::Active) const {  ///< remembered, so cheap to ask each frame
        return kinds::CastComponent<T>(FindFirst({TypeKey<T>(), kinds::IsA<T>, kinds::MayBeA<T>}, among));
    }
    template <class T>
    std::vector<T*> FindAll(Among among = Among::Active) const {
        std::vector<T*> all;
        Visit(among, [&all](Component& component) {
            if (T* found = kinds::CastComponent<T>(&component)) all.push_back(found);
        });
        return all;
    }
    SceneObject* FindTagged(std::string_view tag) const;
    SceneObject* FindNamed(std::string_view name, Among among = Among::Active) const;

    /// What other rooms keep for each world: physics, light, the client. Made on first use, with the world if
    /// its constructor takes one.
    template <class P>
    P& Part() {
        auto& part = parts_[TypeKey<P>()];
        if (!part) {
            if constexpr (std::is_constructible_v<P, World&>)
                part = std::make_shared<P>(*this);
            else
                part = std::make_shared<P>();
        }
        return *static_cast<P*>(part.get());
    }

private:
    friend class Scene;
    friend class SceneObject;
    friend class Component;
    friend class Scenes;
    friend class FrameLoop;
    friend class ObjectBuilder;
    World();
    ~World();
    struct Wanted {
        const void* type;
        bool (*test)(const Component&);
        bool (*mayBe)(std::size_t kind);
    };
    Component* FindFirst(Wanted wanted, Among among) const;
    void Visit(Among among, const std::function<void(Component&)>& visitor) const;

    bool shown_ = true, heard_ = true, takesInput_ = true;
    std::vector<Scene*> scenes_;
    std::unordered_map<const void*, std::shared_ptr<void>> parts_;
    struct Inner;
    std::unique_ptr<Inner> inner_;  ///< what the frame loop calls
};

}  // namespace Engine
}  // namespace ZoMobile
