/*
 * Turns short, steady touches on the game world into actions. OnFrame follows each pointer from
 * its beginning to its end, and End checks time, distance and the interface. A ground skill that
 * is being aimed gets the tap first. Otherwise Tap casts a ray and tries castle parts and usable
 * things before people, and the first to accept ends the tap. Select passes a person on to the
 * TargetSelector, and TalkTo sends the server the request that belongs to an NPC.
 */
#include "control/targets/world_taps.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>

#include "actors/network_target.h"
#include "actors/tappable.h"
#include "actors/world_object_event.h"
#include "base/clock.h"
#include "control/skills/ground_skill_target.h"
#include "control/targets/target_search.h"
#include "control/targets/target_selector.h"
#include "control/walking/camera_drag.h"
#include "core/client_context.h"
#include "engine/draw/camera.h"
#include "engine/physics/physics.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"
#include "session/nearby/states.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "world/objects/castle_gates.h"

namespace ZoMobile {

namespace {

constexpr float LongestTap = 0.6f;
// The finger may stray 25 pixels on a screen 1080 high, or 50 on one of 2160.
constexpr float FarthestTap = 25.0f / 1080;  // of the screen's height

const Ref<TarrowOnlineSession>& Session() { return GameSession::Current().ActiveSession(); }

/// Uses the thing that was hit, if it is one.
bool Use(const RayHit& hit) {
    // The answer of a Tappable is final: if it declines, the same hit is not tried as a
    // WorldObjectEvent.
    if (auto* thing = hit.Object().GetAbove<Tappable>()) return thing->OnWorldTap();
    const auto* gate = hit.Object().GetAbove<WorldObjectEvent>();
    // The hook may be unset. If it accepts, no request goes to the server.
    if (gate && WorldTaps::OpenWarp && WorldTaps::OpenWarp(*gate)) return true;
    return gate && Session() && Session()->States().RequestObjectEvent(gate->EventId, gate->NpcId);
}

}  // namespace

void WorldTaps::OnFrame() {
    // Forgetting the presses keeps a finger that was down when manual input ended from counting as
    // a tap once it is back.
    if (!ZoClientContext::HasManualInput()) return presses_.clear();
    for (const Touch& touch : Input::Touches()) {
        auto press = std::find_if(presses_.begin(), presses_.end(),
                                  [&](const Press& known) { return known.pointer == touch.pointer; });
        if (touch.began) {
            // A pointer has at most one press, so a leftover under the same number makes way for
            // the new one.
            if (press != presses_.end()) presses_.erase(press);
            // Whether the touch began on the world is settled now, because the interface may look
            // different by the time it ends.
            presses_.push_back({touch.pointer, touch.position, Clock::UnscaledTime(),
                                BeganOnWorld(touch.pointer, touch.position)});
            // Adding may move the vector's contents, so the iterator is taken anew. A touch that
            // begins and ends in the same frame is then handled just below.
            press = presses_.end() - 1;
        }
        if (press == presses_.end() || !(touch.ended || touch.cancelled)) continue;
        // Copied first, since erasing invalidates the iterator.
        const Press ended = *press;
        presses_.erase(press);
        if (!touch.cancelled) End(ended, touch.position);
    }
}

/// A button may have moved away under a finger that was quick.
bool WorldTaps::BeganOnWorld(int pointer, Vec2 pixel) {
    const Ref<SceneObject> pressed = CanvasInput::PressedOn(pointer);
    // An id without an object means that the pressed element has been destroyed since. The touch
    // still belonged to the interface and does not reach the world.
    if (pressed.Id() && !(pressed && pressed->GetAbove<CameraDragArea>())) return false;
    return OnWorld(pixel);
}

/// Nothing of the interface lies there but the area that turns the camera.
bool WorldTaps::OnWorld(Vec2 pixel) {
    if (const auto* shield = ZoClientContext::Find<TapShield>(); shield && shield->Covers(pixel))
        return false;
    // With nothing under the pixel the list is empty and the test holds, so bare world passes.
    const auto under = CanvasInput::At(pixel);
    return std::all_of(under.begin(), under.end(), [](const SceneObject* element) {
        return element->GetAbove<CameraDragArea>() != nullptr;
    });
}

void WorldTaps::End(const Press& press, Vec2 pixel) {
    // The place of release is checked as well as that of the press, so letting go over a button is
    // no tap on the world. Unscaled time keeps the limit of 0.6 seconds independent of the game's
    // time scale.
    if (!press.onWorld || Clock::UnscaledTime() - press.time > LongestTap ||
        glm::distance(press.position, pixel) > Device::Current().screenSize.y * FarthestTap ||
        !OnWorld(pixel))
        return;
    auto* aim = Owner().Get<ZoGroundSkillTarget>();
    if (!(aim && aim->Tap(pixel))) Tap(pixel);
}

void WorldTaps::Tap(Vec2 pixel) {
    const Camera* camera = ZoClientContext::Camera();
    if (!camera) return;
    const TargetSearch search(Owner(), camera);
    std::array<RayHit, 64> room;
    // Triggers are included so that things without a solid body can be tapped too.
    const std::size_t count =
        Physics::Here().RaycastAll(camera->RayThrough(pixel), search.ViewRange(), room,
                                   {.layers = AllLayers, .triggers = Triggers::Include});
    const std::span hits(room.data(), count);
    // Both the loop below and FirstOf take the first match, so the nearest hit has to come first.
    std::sort(hits.begin(), hits.end(),
              [](const RayHit& a, const RayHit& b) { return a.distance < b.distance; });
    // Things come before people, even before those who stand in front of them.
    for (const RayHit& hit : hits) {
        const auto* part = hit.Object().GetAbove<ZoCswMapObject>();
        // Ends the tap in any case, even if the part then does nothing. A part without a target
        // goes on to Use like other things.
        if (part && part->Target) return UseOfCastle(*part);
        if (Use(hit)) return;
    }
    IDamageable* target = search.FirstOf(hits);
    // The search around the pixel helps with people who are small or far away and were missed by
    // the ray.
    Select(target ? target : search.NearPixel(pixel));
}

/// Levers are pulled, gates attacked: neither talks.
void WorldTaps::UseOfCastle(const ZoCswMapObject& part) {
    NetworkTarget& target = *part.Target;
    if (part.IsLever) {
        if (Session()) Session()->States().RequestObjectEvent(std::uint16_t(part.EventId), target.Id);
    } else if (target.IsAlive()) {
        auto& selector = Owner().GetOrAdd<TargetSelector>();
        // A gate that has fallen never gets here, and the earlier selection stays.
        selector.SetTarget(&target);
        selector.OnTargetTapped(&target);
    }
}

void WorldTaps::Select(IDamageable* target) {
    // A thing that was only found near the tap is used as if it had been hit.
    if (auto* thing = target ? target->DamageOrigin().Get<Tappable>() : nullptr; thing && thing->OnWorldTap())
        return;
    auto& selector = Owner().GetOrAdd<TargetSelector>();
    if (!target) {
        // A tap on empty ground clears the selection, and listeners hear of it only if there was
        // one.
        if (selector.CurrentTarget()) selector.SetTarget(nullptr);
        return;
    }
    if (selector.CurrentTarget() == target) {
        // SetTarget is not called, so neither the turn nor OnTargetChanged starts again. TalkTo
        // still runs below, so an NPC can be addressed again by another tap.
        selector.OnTargetRetapped(target);
    } else {
        selector.SetTarget(target);
        // Comes after SetTarget, so listeners already find the new target in the selector, and
        // OnTargetChanged has been raised before.
        selector.OnTargetTapped(target);
    }
    if (const auto* known = dynamic_cast<const NetworkTarget*>(target)) TalkTo(*known);
}

/// What NPCs and things do when they are tapped.
void WorldTaps::TalkTo(const NetworkTarget& target) {
    constexpr std::uint16_t firstGate = 5001, secondGate = 5002;
    constexpr int prison = 92;  // where monsters talk, too
    if (!target.IsNpc || !Session()) return;
    StatesFamily& states = Session()->States();
    // Asked first, so that these objects send their object event even if they are marked as
    // monsters. Other NPCs send an NPC event, monsters only in the one zone named above.
    if (target.ObjectEventId == firstGate || target.ObjectEventId == secondGate ||
        target.NpcType == NetworkTarget::GateLever)
        states.RequestObjectEvent(target.ObjectEventId, target.Id);
    else if (!target.IsMonster || Session()->Zones().SelectedZone() == prison)
        states.RequestNpcEvent(target.Id);
}

}  // namespace ZoMobile
