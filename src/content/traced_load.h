#pragma once

#include "base/measuring/skill_trace.h"
#include "content/content_resources.h"

namespace ZoMobile {

/// ZoContentResources::Load, as an entry of the skill trace while a capture runs.
template <class T>
Ref<T> TracedLoad(std::string_view path) {
    auto traced = ZoSkillPerformanceTrace::Asset(path);
    Ref<T> asset = ZoContentResources::Load<T>(path);
    traced.SetFound(bool(asset));
    return asset;
}

template <class T>
std::vector<Ref<T>> TracedLoadAll(std::string_view folder) {
    auto traced = ZoSkillPerformanceTrace::Asset(std::string(folder) + " [LoadAll]");
    std::vector<Ref<T>> assets = ZoContentResources::LoadAll<T>(folder);
    traced.SetFound(!assets.empty());
    return assets;
}

}  // namespace ZoMobile
