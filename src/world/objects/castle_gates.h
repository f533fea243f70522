#pragma once

#include <vector>

#include "actors/network_target.h"
#include "engine/scene/space.h"

namespace ZoMobile {

inline namespace Engine {
class Collider;
}

constexpr bool IsGateOpen(std::uint8_t state) { return state == 1 || state == 2; }

/// On the NPC of a gate or lever. It hands its state to the castle's map; elsewhere a shut gate is seen and
/// blocks the way by itself.
class ZoCswGate final : public Component {
public:
    static constexpr std::uint8_t Broken = 2;
    void Apply(std::uint8_t state, bool lever);

private:
    void HideModel(bool hidden);
    void MakeBlocker();

    Ref<Collider> blocker_;
};

/// A gate of the castle's map, which rises, or a lever, which tilts.
class ZoCswMapObject final : public Component {
public:
    int EventId = 0;
    bool IsLever = false;
    Ref<SceneObject> Visual;  ///< what moves; itself when none is set
    Ref<NetworkTarget> Target;

    static constexpr bool IsTownGate(int id) { return id >= 551 && id <= 553; }
    /// That of the current world, or null.
    static ZoCswMapObject* TryGet(int eventId);

    void Bind(NetworkTarget& target);
    void Apply(std::uint8_t state, bool immediately);

    void OnCreated() override;
    void OnFrame() override;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("EventId", EventId);
        field("IsLever", IsLever);
        field("Visual", Visual);
    }

private:
    void Block(bool blocks);
    void Pose();

    std::vector<Ref<Collider>> colliders_;
    LocalPlacement closed_;
    float lift_ = 8, openAmount_ = 0, desired_ = 0;
    bool wasBroken_ = false;
};

}  // namespace ZoMobile
