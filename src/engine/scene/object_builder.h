#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/scene/component_types.h"
#include "engine/scene/scene.h"

namespace ZoMobile {
inline namespace Engine {

/// An object as it stands in a file; templates.h describes it.
struct ObjectRecord {
    std::optional<std::string> name, tag;
    std::optional<int> layer;
    std::optional<bool> active;
    std::optional<Vec3> position, rotation, scale;
    std::string base;
    std::vector<JsonValue> components;
    std::vector<ObjectRecord> children;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("name", name);
        field("tag", tag);
        field("layer", layer);
        field("active", active);
        field("position", position);
        field("rotation", rotation);
        field("scale", scale);
        field("template", base);
        field("components", components);
        field("children", children);
    }
};

/// What a scene or template file holds.
class SceneFile final : public Object {
public:
    explicit SceneFile(std::vector<ObjectRecord> objects) : objects(std::move(objects)) {}
    std::vector<ObjectRecord> objects;
};

/// Builds trees of objects in a scene that sleeps: their callbacks run when all of it is there.
class ObjectBuilder {
public:
    /// A scene of no world that never wakes up; templates and pooled objects are there.
    static Scene& Asleep();
    static SceneObject& Make(std::string name, Scene& scene);
    static std::vector<SceneObject*> Read(std::span<const ObjectRecord> records, Scene& scene);
    /// A copy in the sleeping scene.
    static SceneObject& Clone(const SceneObject& object);
    /// Puts an object below `parent` or into a scene; it wakes up if those are awake.
    static void Place(SceneObject& object, SceneObject* parent, Scene& scene);
    static void Wake(Scene& scene);
    /// A sleeping component of that type.
    static Component& Example(const ComponentTypes::Type& type);
    static void CountUse(SceneObject& object) { ++object.uses_; }

private:
    struct Reading;
    static SceneObject& MakeObject(const ObjectRecord& record, SceneObject* parent, Scene& scene,
                                   Reading& reading);
    struct Cloning;
    static SceneObject& CloneObject(const SceneObject& object, SceneObject* parent, Cloning& cloning);
};

}  // namespace Engine
}  // namespace ZoMobile
