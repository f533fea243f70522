/*
 * Keeps ended parts of effects for reuse, stacked by key. Recycle puts a part under a shared
 * inactive root or destroys it, and TakeAny hands it out again without a parent.
 */
#include "effects/skills/fx_pools.h"

#include "core/multi_client.h"
#include "engine/scene/world.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"

namespace ZoMobile {

FxPools& FxPools::Current() { return World::Current().Part<FxPools>(); }

bool FxPools::Allowed() {
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    // Recycle relies on the manager being there when it makes the root.
    return options.enabled && options.effectPooling && ZoPerformanceManager::Instance() &&
           !ZoMultiClient::MultipleAccounts();
}

void FxPools::Clear() {
    for (FxPool* pool : {&arrivals, &sequences, &emitters, &shapes}) pool->Clear();
}

void FxPool::Clear() {
    // The stacks are emptied but stay in the map, because parts still in use point to them and
    // will return there.
    for (auto& [key, stack] : stacks_)
        for (const Ref<PooledFx>& idle : std::exchange(stack, {}))
            if (idle) idle->Owner().Destroy();
    idle_ = 0;
}

PooledFx* FxPool::TakeAny(const Key& key) {
    const auto found = idle_ > 0 && FxPools::Allowed() ? stacks_.find(key) : stacks_.end();
    while (found != stacks_.end() && !found->second.empty()) {
        PooledFx* idle = found->second.back().Get();
        found->second.pop_back();
        --idle_;
        // An idle object may have been destroyed from elsewhere; it still had to be counted out.
        if (!idle) continue;
        idle->Owner().SetParent(nullptr, Keep::Local);
        return idle;
    }
    return nullptr;
}

void PooledFx::Recycle() {
    // This comes first, so that old handles read as null whether the object is kept or destroyed.
    ++use_;
    if (!FxPools::Allowed() || Owner().Parent() || pool_->idle_ >= pool_->most_ ||
        stack_->size() >= pool_->mostOfOneKey_)
        return Owner().Destroy();
    Ref<SceneObject>& root = FxPools::Current().root;
    if (!root)
        root = &SceneObject::Make("ZO Effect Pool (bounded)", &ZoPerformanceManager::Instance()->Owner());
    Owner().SetActive(false);
    Owner().SetParent(root.Get(), Engine::Keep::Local);
    stack_->emplace_back(this);
    ++pool_->idle_;
}

}  // namespace ZoMobile
