#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/record.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

/// Component types by the names that scene and template files use. A type that declares
/// `template <class V> void Fields(V& field)` has its fields read from the file (see base/record.h).
class ComponentTypes {
public:
    template <std::derived_from<Component> T>
    static void Register(const std::string& name);
    static Component* Add(SceneObject& object, std::string_view name, const JsonValue& fields);
};

/// A tree of objects to be copied: what a model or scene file holds. Two copies of one file have the same
/// template.
class ObjectTemplate final : public Object {
public:
    static Ref<ObjectTemplate> Parse(std::string name, const JsonValue& tree);
    /// Made from objects that exist; canvas elements lose their run-time listeners.
    static Ref<ObjectTemplate> Of(const SceneObject& object);

    const std::string& Name() const { return name_; }
    SceneObject& Copy(SceneObject* parent = nullptr) const;
    /// Copies in a later frame, a few a frame at most; dropping the result cancels it.
    class Copying {
    public:
        bool Done() const;
        SceneObject* Result() const;

    private:
        friend class ObjectTemplate;
        std::shared_ptr<struct CopyState> state_;
    };
    Copying CopyLater(SceneObject* parent) const;

private:
    template <class T, class... Args>
    friend Ref<T> ZoMobile::MakeAsset(Args&&...);
    ObjectTemplate() = default;
    std::string name_;
    JsonValue tree_;
};

/// Objects of one template that are used again: a use counter tells a reused one from the old.
class ObjectPool;

}  // namespace Engine
}  // namespace ZoMobile
