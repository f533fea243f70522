/*
 * Shows castle and town gates as open or closed and blocks the way through closed ones. ZoCswGate
 * sits on the server's NPC and either hands its state to the map's own object with the same event
 * id or hides its model and switches a wall itself. ZoCswMapObject enters itself in a table of its
 * world when created, and after Bind moves its visual a little each frame towards the wanted
 * state.
 */
#include "world/objects/castle_gates.h"

#include <map>

#include "base/clock.h"
#include "core/game_session.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"
#include "quality/hidden_by.h"
#include "quality/layers.h"
#include "session/events/siege.h"
#include "session/self/zones.h"
#include "session/session.h"

namespace ZoMobile {

namespace {
struct MapObjects {
    std::map<int, Ref<ZoCswMapObject>> byEvent;
};
}  // namespace

void ZoCswGate::Apply(std::uint8_t state, bool lever) {
    auto* target = Owner().Get<NetworkTarget>();
    const auto& session = GameSession::Current().ActiveSession();
    // Stored first, because Bind below reads the state from the target.
    if (target) target->GateState = state;
    if (target && session && session->Zones().SelectedZone() == CswProtocol::CastleZone) {
        // In the castle zone town gates merely vanish. An event id without a map object falls
        // through to the handling of the NPC's own model.
        if (ZoCswMapObject::IsTownGate(target->ObjectEventId)) return HideModel(true);
        if (auto* object = ZoCswMapObject::TryGet(target->ObjectEventId)) {
            object->Bind(*target);
            return HideModel(true);
        }
    }
    if (lever) return;
    if (!blocker_) MakeBlocker();
    blocker_->SetEnabled(!IsGateOpen(state));
    HideModel(IsGateOpen(state));
}

void ZoCswGate::HideModel(bool hidden) {
    for (Renderer* renderer : Owner().AllBelow<Renderer>(Among::All)) renderer->Hide(HiddenAsGate, hidden);
}

void ZoCswGate::MakeBlocker() {
    std::optional<Bounds> seen;
    for (const Renderer* renderer : Owner().AllBelow<Renderer>(Among::All)) {
        if (!dynamic_cast<const MeshRenderer*>(renderer) && !dynamic_cast<const SkinnedRenderer*>(renderer))
            continue;
        seen ? seen->Include(renderer->Box()) : void(seen = renderer->Box());
    }
    // With no mesh to measure, the wall is 3 wide, 4 high and 1 deep, centred 2 above the owner.
    const Bounds box = seen.value_or(Bounds{Owner().Position() + Vec3(0, 2, 0), {1.5f, 2, 0.5f}});
    SceneObject& wall = SceneObject::Make("GateWall", &Owner());
    wall.SetLayer(MapObjectLayer);
    auto& blocker = wall.Add<BoxCollider>();
    // The size is divided by the owner's scale, which the child inherits: an extent of 3 at scale
    // 2 gives a local size of 3, so 6 in the world. The lower limit prevents division by zero.
    blocker.Set(TransformPoint(Owner().ToLocal(), box.center),
                2.0f * box.extents / glm::max(glm::abs(Owner().WorldScale()), 0.001f));
    blocker_ = &blocker;
}

// Searches the current world, whereas OnCreated registers in the object's own, so the right world
// must be current.
ZoCswMapObject* ZoCswMapObject::TryGet(int eventId) {
    const auto& known = World::Current().Part<MapObjects>().byEvent;
    const auto found = known.find(eventId);
    return found == known.end() ? nullptr : found->second.Get();
}

void ZoCswMapObject::OnCreated() {
    if (IsTownGate(EventId)) return Owner().SetActive(false);
    InWorld().Part<MapObjects>().byEvent[EventId] = this;
    if (!Visual) Visual = &Owner();
    closed_ = {.rotation = Visual->LocalRotation(), .position = Visual->LocalPosition()};
    for (Collider* collider : Owner().AllBelow<Collider>(Among::All)) {
        colliders_.push_back(collider);
        // The lift clears the tallest collider by 1: a half height of 2.5 gives 6.
        lift_ = std::max(lift_, 2 * collider->WorldBounds().extents.y + 1);
    }
}

void ZoCswMapObject::Bind(NetworkTarget& target) {
    // The first target sets the pose at once; later states slide into place.
    const bool first = !Target;
    Target = &target;
    Apply(target.GateState, first);
}

void ZoCswMapObject::Apply(std::uint8_t state, bool immediately) {
    wasBroken_ = false;
    desired_ = IsGateOpen(state) ? 1 : 0;
    // Colliders switch immediately, ahead of the sliding model. Those of levers stay as they are.
    if (!IsLever) Block(!IsGateOpen(state));
    if (!immediately) return;
    openAmount_ = desired_;
    Pose();
}

void ZoCswMapObject::OnFrame() {
    constexpr float Speed = 3;
    // A dead target opens the gate whatever its state says, but having no target does not. Apply
    // clears wasBroken_, so a target that is still dead opens it again on the next frame.
    if (!IsLever && !wasBroken_ && Target && !Target->IsAlive()) {
        wasBroken_ = true;
        Block(false);
    }
    const float wanted = wasBroken_ ? 1 : desired_;
    if (openAmount_ == wanted) return;
    openAmount_ = MoveTowards(openAmount_, wanted, Speed * Clock::FrameTime());
    Pose();
}

void ZoCswMapObject::Block(bool blocks) {
    for (const Ref<Collider>& collider : colliders_)
        if (collider) collider->SetEnabled(blocks);
}

// Starts from the closed pose each time, so errors do not add up: an amount of 0.5 tilts a lever
// by -27.5 degrees or raises a gate by half its lift.
void ZoCswMapObject::Pose() {
    constexpr float Tilt = -55;
    if (IsLever)
        Visual->SetLocalRotation(closed_.rotation * FromEuler({Tilt * openAmount_, 0, 0}));
    else
        Visual->SetLocalPosition(closed_.position + Vec3(0, lift_ * openAmount_, 0));
}

}  // namespace ZoMobile
