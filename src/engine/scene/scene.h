#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "base/event.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

/// A tree of objects that is loaded and unloaded as one.
class Scene final : public Object {
public:
    const std::string& Name() const { return name_; }
    /// Never reused in a process.
    std::uint64_t Handle() const { return InstanceId(); }
    bool Loaded() const { return loaded_; }
    World& InWorld() const { return *world_; }
    std::span<SceneObject* const> Roots() const { return roots_; }

private:
    friend class Scenes;
    friend class SceneObject;
    friend class World;
    friend class ObjectBuilder;
    Scene(std::string name, World& world) : name_(std::move(name)), world_(&world) {}

    std::string name_;
    World* world_;
    bool loaded_ = false;
    bool awake_ = true;  ///< all objects of a sleeping scene are inactive
    std::vector<SceneObject*> roots_;
};

enum class LoadMode { Single, Additive };

/// A scene on its way in. Dropping it before the end unloads the scene on its arrival.
class SceneLoad {
public:
    bool Done() const;
    /// 0 to 0.9 while it is read, then it waits for its activation, which is allowed from the start unless
    /// HoldActivation was called.
    float Progress() const;
    void HoldActivation();
    void Activate();
    Ref<Scene> Result() const;

private:
    friend class Scenes;
    struct State;
    std::shared_ptr<State> state_;
};

class Scenes {
public:
    static bool CanLoad(std::string_view name);
    static Scene& Load(const std::string& name, LoadMode mode = LoadMode::Single);
    [[nodiscard]] static SceneLoad LoadAsync(const std::string& name, LoadMode mode = LoadMode::Single);
    /// An empty one, made by code.
    static Scene& Create(const std::string& name);
    static void Unload(Scene& scene);

    static std::vector<Scene*> All();
    static Scene* Named(std::string_view name);
    /// Receives new root objects; each world has its own.
    static Scene& Active();
    static void SetActive(Scene& scene);
    /// For objects that outlive loads.
    static Scene& Persistent();
    static SceneObject& MakePersistent(std::string name);
    static void Move(SceneObject& root, Scene& scene);

    /// Raised when the scene's objects are created and before any is started, in the scene's world.
    static Event<Scene&, LoadMode> OnLoaded;
    static Event<Scene&> OnUnloaded;

    /// A scene that is built by code instead of a file.
    static void Register(const std::string& name, std::function<void()> build);

private:
    friend class FrameLoop;
    static std::vector<std::shared_ptr<SceneLoad::State>> loads_;
    static inline bool unloaded_ = false;  ///< in this frame
    static void FinishLoads();
    static void Reset();
};

}  // namespace Engine
}  // namespace ZoMobile
