#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/json.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

/// A tree of objects to be copied: what a model or template file holds. Loading a file twice gives the same
/// template, so that templates can be compared and be keys.
///
///   { "name": "Lamp", "position": [0, 1, 0], "rotation": [0, 90, 0], "scale": [1, 1, 1],
///     "tag": "", "layer": 0, "active": true, "template": "props/pole",
///     "components": [ { "type": "Light", "enabled": true, "range": 5 } ], "children": [ … ] }
///
/// Each key may be missing. With "template" the object begins as a copy of that one. Template files end in
/// .object.json; scene files hold `{ "objects": [ … ] }` and are scenes/NAME.scene.json. See
/// component_types.h for the components.
class ObjectTemplate final : public Object {
public:
    static Ref<ObjectTemplate> Parse(std::string name, const JsonValue& tree);
    /// Made by code from what `build` puts on and below the root. No callback runs for it.
    static Ref<ObjectTemplate> Build(std::string name, const std::function<void(SceneObject& root)>& build);
    /// Made from an object that exists. What is no field is not copied, so run-time listeners are left out.
    static Ref<ObjectTemplate> Of(const SceneObject& object);
    ~ObjectTemplate() override;

    const std::string& Name() const { return name_; }
    const SceneObject& Root() const { return *root_; }

    /// A copy below `parent`, or a root object in the active scene of the current world.
    SceneObject& Copy(SceneObject* parent = nullptr) const { return CopyOf(*root_, parent); }
    static SceneObject& CopyOf(const SceneObject& object, SceneObject* parent = nullptr);

    /// Copies in a later frame, a few a frame at most; dropping the result cancels it.
    class Copying {
    public:
        bool Done() const;
        SceneObject* Result() const;

    private:
        friend class ObjectTemplate;
        std::shared_ptr<struct CopyState> state_;
    };
    [[nodiscard]] Copying CopyLater(SceneObject* parent = nullptr) const;

private:
    template <class T, class... Args>
    friend Ref<T> ZoMobile::MakeAsset(Args&&...);
    ObjectTemplate(std::string name, SceneObject& root) : name_(std::move(name)), root_(&root) {}

    std::string name_;
    Ref<SceneObject> root_;
};

/// Objects of one template that are used again. SceneObject::Uses tells a reused one from the old.
class ObjectPool {
public:
    explicit ObjectPool(Ref<ObjectTemplate> of) : template_(std::move(of)) {}
    ~ObjectPool();
    ObjectPool(const ObjectPool&) = delete;

    SceneObject& Take(SceneObject* parent = nullptr);
    /// It leaves its scene and sleeps until it is taken again.
    void Return(SceneObject& object);

private:
    Ref<ObjectTemplate> template_;
    std::vector<Ref<SceneObject>> resting_;
};

}  // namespace Engine
}  // namespace ZoMobile
