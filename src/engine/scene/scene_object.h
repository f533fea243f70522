#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/space.h"

namespace ZoMobile {
inline namespace Engine {

class Scene;
class Skeleton;

enum class Keep { World, Local };
/// Whether a search also looks at what is inactive.
enum class Among { Active, All };

/// A node of a scene: a name, a place, components and children. Locals may hold plain pointers and
/// references within one call; whatever is kept longer is a Ref.
class SceneObject final : public Object {
public:
    /// A child of `parent`, or a root object in the active scene of the current world.
    static SceneObject& Make(std::string name, SceneObject* parent = nullptr);

    const std::string& Name() const { return name_; }
    void SetName(std::string name);
    const std::string& Tag() const { return tag_; }
    void SetTag(std::string tag);
    int Layer() const { return layer_; }
    void SetLayer(int layer);
    void SetLayerBelow(int layer);  ///< here and on everything below

    bool Active() const { return active_; }  ///< its own flag
    bool ActiveInHierarchy() const { return activeInHierarchy_; }
    void SetActive(bool active);

    SceneObject* Parent() const { return parent_; }
    std::span<SceneObject* const> Children() const { return children_; }
    void SetParent(SceneObject* parent, Keep keep = Keep::World);
    int SiblingIndex() const;
    void SetSiblingIndex(int index);  ///< -1 for the last place
    bool IsBelow(const SceneObject& other) const;
    Scene& InScene() const { return *scene_; }
    World& InWorld() const;

    // Placement; the world's values are right on the next read after any change.
    Vec3 LocalPosition() const { return local_->position; }
    Quat LocalRotation() const { return local_->rotation; }
    Vec3 LocalScale() const { return local_->scale; }
    void SetLocalPosition(Vec3 position);
    void SetLocalRotation(const Quat& rotation);
    void SetLocalScale(Vec3 scale);
    Vec3 Position() const;
    Quat Rotation() const;
    Vec3 WorldScale() const;  ///< may be negative
    void SetPosition(Vec3 position);
    void SetRotation(const Quat& rotation);
    const Mat4& ToWorld() const;
    Mat4 ToLocal() const;
    Vec3 Right() const { return Rotation() * Vec3(1, 0, 0); }
    Vec3 Up() const { return Rotation() * Vec3(0, 1, 0); }
    Vec3 Forward() const { return Rotation() * Vec3(0, 0, 1); }
    /// Grows with every change of the place in the world, so that others can tell whether to follow.
    std::uint32_t PlacementVersion() const;

    // Components. Interfaces and subtypes count; the first one added is found first.
    template <std::derived_from<Component> T>
    T& Add() {
        auto component = std::make_unique<T>();
        T& added = *component;
        Attach(std::move(component), ComponentKind::Of<T>());
        return added;
    }
    template <class T>
    T* Get() const {
        for (Component* component : components_)
            if (T* found = kinds::CastComponent<T>(component)) return found;
        return nullptr;
    }
    template <class T>
    T& GetOrAdd() {
        T* found = Get<T>();
        return found ? *found : Add<T>();
    }
    /// Whether one of exactly this class is there; subtypes do not count.
    template <std::derived_from<Component> T>
    bool HasExactly() const {
        for (Component* component : components_)
            if (&component->Kind() == &ComponentKind::Of<T>()) return true;
        return false;
    }
    template <class T>
    std::vector<T*> GetAll() const {
        std::vector<T*> all;
        for (Component* component : components_)
            if (T* found = kinds::CastComponent<T>(component)) all.push_back(found);
        return all;
    }
    template <class T>
    T* GetAbove(Among among = Among::Active) const {  ///< here or at the nearest object above
        return kinds::CastComponent<T>(FirstAbove(kinds::IsA<T>, among));
    }
    template <class T>
    T* GetBelow(Among among = Among::Active) const {  ///< here or below, depth first
        return kinds::CastComponent<T>(FirstBelow(kinds::IsA<T>, among));
    }
    template <class T>
    std::vector<T*> AllBelow(Among among = Among::Active) const {
        std::vector<T*> all;
        Visit(among, [&all](Component& component) {
            if (T* found = kinds::CastComponent<T>(&component)) all.push_back(found);
        });
        return all;
    }
    std::span<Component* const> Components() const { return components_; }

    // Objects below, by exact name.
    SceneObject* Child(std::string_view name) const;  ///< a direct child, inactive ones too
    SceneObject* Path(std::string_view path) const;   ///< "a/b"
    SceneObject* FindBelow(std::string_view name, Among among = Among::All) const;

    /// Takes the object and all below it out of the tree, of searches and off the screen at once; references
    /// read as none from now on, and the memory goes at the end of the frame.
    void Destroy();
    void DestroyAfter(float gameSeconds);

    /// How often it was taken from an ObjectPool: tells a reused object from the old one.
    std::uint32_t Uses() const { return uses_; }

private:
    friend class Scene;
    friend class World;
    friend class Component;
    friend class Scenes;
    friend class ComponentTypes;
    friend class ObjectBuilder;
    friend class Skeleton;
    explicit SceneObject(std::string name) : name_(std::move(name)) {}

    using Test = bool (*)(const Component&);
    Component* FirstAbove(Test test, Among among) const;
    Component* FirstBelow(Test test, Among among) const;
    void Visit(Among among, const std::function<void(Component&)>& visitor) const;

    void Attach(std::unique_ptr<Component> component, const ComponentKind& kind,
                const std::function<void()>& prepare = nullptr);
    void RequireLiving() const;
    /// Puts the object at its place in the tree: below a parent, or among the roots of a scene.
    void Link(SceneObject* parent, Scene& scene);
    void Unlink();
    std::vector<SceneObject*>& Siblings() const;
    void EnterScene(Scene& scene);
    /// Changes the place in the tree with all that follows from it. `adjust` runs before the callbacks.
    void MoveTo(SceneObject* parent, Scene& scene, const std::function<void()>& adjust = nullptr);
    std::vector<Component*> ActiveComponentsBelow() const;
    void TellChildrenChanged();
    /// Brings the activity below in line with the flags, then runs the callbacks that follow from it.
    void RefreshActivity();
    static void RefreshActivity(std::span<SceneObject* const> objects);
    void SpreadActivity(std::vector<Component*>& changed);
    void EndBelow();
    void MarkMoved();
    /// Its own position, turn or scale has changed.
    void Moved();
    void UpdatePlacement() const {
        if (!placementStale_) return;
        ComputePlacement();
        placementStale_ = false;
        turnStale_ = true;
    }
    void ComputePlacement() const;
    /// Its turn is only worked out for who asks.
    void UpdateTurn() const {
        UpdatePlacement();
        if (turnStale_) ComputeTurn();
    }
    void ComputeTurn() const;
    /// Has `above` tell it when its place changes.
    void ListAt(const SceneObject& above) const;
    void LeaveList();
    /// How many placements became stale so far, anywhere.
    static inline std::uint64_t changes_ = 0;

    // What every frame needs comes first and close together.
    int layer_ = 0;
    mutable std::uint32_t placementVersion_ = 1;
    // Stale ones have only stale ones below, so that marking can stop early. Between the joints of a skeleton
    // that need not be so: there its tops mark all others.
    mutable bool placementStale_ = true, turnStale_ = true;
    bool active_ = true, activeInHierarchy_ = false, ending_ = false;
    bool tellsPlace_ = false, tellsMoved_ = false;  ///< a component wants OnPlaceChanged, OnMoved
    mutable bool listed_ = false;
    SceneObject* parent_ = nullptr;
    // The children, and joints further down, that may not be stale, as a list; marking leaves the others
    // alone.
    mutable SceneObject *firstListed_ = nullptr, *nextListed_ = nullptr;
    LocalPlacement* local_ = &ownLocal_;  ///< lies in its skeleton while it has one
    LocalPlacement ownLocal_;
    mutable Mat4 toWorld_{1};
    mutable Quat rotation_{1, 0, 0, 0};
    mutable Vec3 mirrored_{1};  ///< 1 or -1 for each axis
    std::uint32_t uses_ = 0;
    Skeleton* skeleton_ = nullptr;
    Scene* scene_ = nullptr;
    std::vector<SceneObject*> children_;
    std::vector<Component*> components_;
    std::string name_, tag_;
};

}  // namespace Engine
}  // namespace ZoMobile
