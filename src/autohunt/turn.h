#pragma once

#include <map>

#include "actors/network_target.h"

namespace ZoMobile {

class CombatController;
class PlayerController;
class SkillCasting;
class TargetSelector;
class TarrowOnlineSession;
struct GenieSettings;

/// What one step of the hunt decides by, and acts with.
struct GenieTurn {
    const GenieSettings& settings;
    TarrowOnlineSession& session;
    PlayerController& movement;
    TargetSelector& selector;
    CombatController& combat;
    SkillCasting& casting;
    std::map<std::uint16_t, float>& leftAlone;  ///< until when, by id
    Vec3 at;                                    ///< the own character
    Vec3 origin;                                ///< where the hunt began
    float now;                                  ///< on the game clock

    /// Within the action range around the origin.
    bool InArea(Vec3 place) const;
    /// Walks there; whoever rests gets up for it.
    void Follow(SceneObject& target, float stopAt) const;
    /// There is no way to somebody, or none to strike him: for a while the hunter turns to others.
    void LeaveAlone(std::uint16_t id) const;
    bool LeavesAlone(std::uint16_t id) const;
};

/// The first of the current world's targets that passes the test, or null.
template <class Test>
NetworkTarget* FirstTarget(Test test) {
    for (const Ref<ITargetable>& each : Targetables::All())
        if (auto* target = dynamic_cast<NetworkTarget*>(each.Get()); target && test(*target)) return target;
    return nullptr;
}

/// The nearest of them; of equally near ones the first.
template <class Test>
NetworkTarget* NearestTarget(Vec3 to, Test test) {
    NetworkTarget* nearest = nullptr;
    float least = 0;
    for (const Ref<ITargetable>& each : Targetables::All()) {
        auto* target = dynamic_cast<NetworkTarget*>(each.Get());
        if (!target) continue;
        const Vec3 way = target->Owner().Position() - to;
        if (const float squared = glm::dot(way, way); (!nearest || squared < least) && test(*target)) {
            nearest = target;
            least = squared;
        }
    }
    return nearest;
}

}  // namespace ZoMobile
