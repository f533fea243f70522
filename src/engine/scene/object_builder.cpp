#include "engine/scene/object_builder.h"

#include "base/log.h"
#include "base/numbers.h"
#include "engine/scene/inner.h"
#include "engine/scene/templates.h"

namespace ZoMobile {
inline namespace Engine {

static constexpr int DeepestTemplates = 32;

static const bool readsTemplates = [] {
    AssetStore::Register<ObjectTemplate>({".object.json"}, [](const AssetFile& file) {
        return [name = file.path, tree = ParseJson(AsText(file.bytes))] {
            return ObjectTemplate::Parse(name, tree);
        };
    });
    AssetStore::Register<SceneFile>({".scene.json", ".object.json"}, [](const AssetFile& file) {
        JsonValue tree = ParseJson(AsText(file.bytes));
        std::vector<ObjectRecord> objects;
        if (file.path.ends_with(".scene.json"))
            FromJson(tree["objects"], objects);
        else
            FromJson(tree, objects.emplace_back());
        return [objects = std::move(objects)] { return MakeAsset<SceneFile>(objects); };
    });
    return true;
}();

Scene& ObjectBuilder::Asleep() {
    static Scene* scene = [] {
        auto* made = new Scene("", *new World);
        made->awake_ = false;
        return made;
    }();
    return *scene;
}

SceneObject& ObjectBuilder::Make(std::string name, Scene& scene) {
    auto* object = new SceneObject(std::move(name));
    object->Link(nullptr, scene);
    return *object;
}

void ObjectBuilder::Place(SceneObject& object, SceneObject* parent, Scene& scene) {
    object.MoveTo(parent, scene);
}

void ObjectBuilder::Wake(Scene& scene) {
    scene.awake_ = true;
    SceneObject::RefreshActivity(scene.roots_);
}

Component& ObjectBuilder::Example(const ComponentTypes::Type& type) {
    static std::unordered_map<const ComponentKind*, Ref<Component>> examples;
    Ref<Component>& example = examples[type.kind];
    if (!example) {
        auto made = type.make();
        example = made.get();
        Make(type.name, Asleep()).Attach(std::move(made), *type.kind);
    }
    return *example;
}

// ---- From files

struct ObjectBuilder::Reading {
    struct Fields {
        Component* component;
        const ComponentTypes::Type* type;
        const JsonValue* json;
    };
    std::vector<SceneObject*> roots;
    std::vector<Fields> fields;
};

static std::function<SceneObject*(std::string_view)> objectAt;

std::vector<SceneObject*> ObjectBuilder::Read(std::span<const ObjectRecord> records, Scene& scene) {
    Reading reading;
    for (const ObjectRecord& record : records)
        reading.roots.push_back(&MakeObject(record, nullptr, scene, reading));
    // Fields may name any object of the file, so they come when all are there.
    auto outer = std::exchange(objectAt, [&](std::string_view path) -> SceneObject* {
        if (&scene == &Asleep()) return reading.roots.front()->Path(path);
        std::string_view first = path.substr(0, path.find('/'));
        for (SceneObject* root : reading.roots)
            if (root->Name() == first)
                return root->Path(path.substr(std::min(first.size() + 1, path.size())));
        return nullptr;
    });
    for (auto [component, type, json] : reading.fields) {
        try {
            type->read(*component, *json);
            if (const JsonValue* enabled = json->Find("enabled")) component->enabled_ = enabled->AsBool();
        } catch (const std::exception& error) {
            Log::Warn("ZOMOBILE_SCENE: {} of {} is left out: {}", type->name, component->Owner().Name(),
                      error.what());
            component->Destroy();
        }
    }
    objectAt = std::move(outer);
    return reading.roots;
}

SceneObject& ObjectBuilder::MakeObject(const ObjectRecord& record, SceneObject* parent, Scene& scene,
                                       Reading& reading) {
    SceneObject* object = nullptr;
    if (!record.base.empty()) {
        static int depth = 0;  // a template may contain itself
        struct Deeper {
            Deeper() { ++depth; }
            ~Deeper() { --depth; }
        } deeper;
        auto base = depth > DeepestTemplates ? nullptr : AssetStore::Load<ObjectTemplate>(record.base);
        if (base)
            object = &Clone(base->Root());
        else
            fields::WarnOfMissing(record.base);
    }
    if (!object) object = &Make("", Asleep());
    object->Unlink();
    object->Link(parent, scene);

    if (record.name) object->SetName(*record.name);
    if (record.tag) object->SetTag(*record.tag);
    if (record.layer) object->SetLayer(Clamp(*record.layer, 0, 31));
    if (record.active) object->active_ = *record.active;
    if (record.position) object->SetLocalPosition(*record.position);
    if (record.rotation) object->SetLocalRotation(FromEuler(*record.rotation));
    if (record.scale) object->SetLocalScale(*record.scale);

    for (const JsonValue& json : record.components) {
        try {
            const auto& type = ComponentTypes::Named(json["type"].AsString());
            auto component = type.make();
            reading.fields.push_back({component.get(), &type, &json});
            object->Attach(std::move(component), *type.kind);
        } catch (const std::exception& error) {
            Log::Warn("ZOMOBILE_SCENE: a component of {} is left out: {}", object->Name(), error.what());
        }
    }
    for (const ObjectRecord& child : record.children) MakeObject(child, object, scene, reading);
    return *object;
}

SceneObject* fields::ObjectAt(const std::string& path) {
    SceneObject* object = objectAt ? objectAt(path) : nullptr;
    if (!object) WarnOfMissing(path);
    return object;
}

void fields::WarnOfMissing(const std::string& path) { Log::Warn("ZOMOBILE_SCENE: there is no {}", path); }

// ---- From other objects

struct ObjectBuilder::Cloning {
    struct Pair {
        Component *from, *to;
        const ComponentTypes::Type* type;
    };
    std::vector<Pair> components;
    fields::Counterparts counterparts;
};

SceneObject& ObjectBuilder::Clone(const SceneObject& object) {
    Cloning cloning;
    SceneObject& copy = CloneObject(object, nullptr, cloning);
    for (auto [from, to, type] : cloning.components) type->copy(*from, *to, cloning.counterparts);
    return copy;
}

SceneObject& ObjectBuilder::CloneObject(const SceneObject& object, SceneObject* parent, Cloning& cloning) {
    object.RequireLiving();
    SceneObject& copy = Make(object.name_, Asleep());
    if (parent) {
        copy.Unlink();
        copy.Link(parent, Asleep());
    }
    copy.tag_ = object.tag_;
    copy.layer_ = object.layer_;
    copy.active_ = object.active_;
    copy.ownLocal_ = *object.local_;
    cloning.counterparts[object.InstanceId()] = &copy;
    for (Component* component : object.components_) {
        const ComponentTypes::Type* type = ComponentTypes::Of(*component);
        if (!type) {
            Log::Warn("ZOMOBILE_SCENE: a component of {} cannot be copied", object.name_);
            continue;
        }
        auto made = type->make();
        made->enabled_ = component->enabled_;
        cloning.components.push_back({component, made.get(), type});
        cloning.counterparts[component->InstanceId()] = made.get();
        copy.Attach(std::move(made), *type->kind);
    }
    for (SceneObject* child : object.children_) CloneObject(*child, &copy, cloning);
    return copy;
}

}  // namespace Engine
}  // namespace ZoMobile
