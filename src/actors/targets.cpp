#include "actors/targets.h"

#include <algorithm>

namespace ZoMobile {

bool IsAlive(const SceneObject& actor) {
    const auto* life = actor.Get<IDamageable>();
    return !life || life->IsAlive();
}

void Targetables::Register(ITargetable& target) {
    auto& all = Here();
    if (std::find(all.begin(), all.end(), &target) == all.end()) all.emplace_back(&target);
}

void Targetables::Unregister(ITargetable& target) {
    // One that is being destroyed reads as none by now.
    std::erase_if(Here(), [&](const Ref<ITargetable>& one) { return !one || one == &target; });
}

}  // namespace ZoMobile
