#include "engine/scene/preload.h"

#include "base/clock.h"
#include "engine/scene/templates.h"

namespace ZoMobile {
inline namespace Engine {

static constexpr double SecondsAFrame = 0.004;

void Preload::Add(std::span<const ObjectRecord> records) {
    for (const ObjectRecord& record : records) {
        for (const JsonValue& json : record.components) {
            // Only an example of the component can name its fields. Wrong ones are told of when it is built.
            const JsonValue& name = json["type"];
            const auto* type = name.IsText() ? ComponentTypes::Find(name.AsString()) : nullptr;
            if (type) type->startLoads(ObjectBuilder::Example(*type), json, loads_);
        }
        if (!record.base.empty() && templates_.insert(record.base).second) {
            // The file first, since it names more assets; models bring all they need.
            if (AssetStore::Has<SceneFile>(record.base)) {
                loads_.push_back([this, file = AssetStore::LoadAsync<SceneFile>(record.base)] {
                    if (!file.Done()) return false;
                    if (auto read = file.Result()) Add(read->objects);
                    return true;
                });
            } else {
                loads_.push_back(
                    [model = AssetStore::LoadAsync<ObjectTemplate>(record.base)] { return model.Done(); });
            }
        }
        Add(record.children);
    }
}

void Preload::Advance() {
    double end = Clock::RealSeconds() + SecondsAFrame;
    while (!Done() && Clock::RealSeconds() <= end) {
        auto load = loads_[done_];  // it may add more
        if (!load()) return;
        ++done_;  // it keeps what has come until all of it is used
    }
}

}  // namespace Engine
}  // namespace ZoMobile
