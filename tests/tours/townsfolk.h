/*
 * Gives the tours their dealings with the world: taps on places and NPCs, and kills made on the
 * realm's side. The realm's world is reached only inside realm.Do. TapNpc takes an id from there,
 * waits for the client's figure with that id and hands its position to TapAt, which turns it into
 * a pixel.
 */
#pragma once

#include "actors/network_target.h"
#include "base/log.h"
#include "core/client_context.h"
#include "engine/draw/camera.h"
#include "realm/realm.h"
#include "realm/world/game_world.h"
#include "tests/driver/visit.h"
#include "world/entities/world_sync.h"

namespace ZoMobile::Driver {

/// On a point of the world.
inline Routine TapAt(Visit& visit, Vec3 place) {
    // The pixel is worked out once, so a camera still turning would make the tap miss.
    co_await Seconds(0.3f);
    const auto pixel = ZoClientContext::Camera()->ToScreen(place);
    const std::string step = fmt::format("tap {},{}", int(pixel.x), int(pixel.y));
    co_await visit.Do(step);
}

/// The first of that prototype, once it stands there.
inline Routine TapNpc(Visit& visit, std::int16_t prototype) {
    std::uint16_t id = 0;
    visit.realm.Do([&](Realm::GameWorld& world) {
        for (const auto& [number, being] : world.Everybody())
            if (auto* npc = dynamic_cast<Realm::Creature*>(being); npc && npc->prototype == prototype)
                id = number;
    });
    // Looked up again on each call, because the client's figure may appear later than the realm's
    // being.
    auto actor = [&] { return NetworkWorldSync::ResolveSkillActor(*visit.session, id); };
    co_await Await("the NPC", [&] { return actor() && actor()->Get<NetworkTarget>(); });
    // One unit above the figure's own position, so the tap lands on the body and not at its feet.
    co_await TapAt(visit, actor()->Position() + Vec3(0, 1, 0));
}

/// Selvora kills so many monsters of a kind, wherever they are.
inline void Slay(Visit& visit, std::int16_t prototype, int count) {
    visit.realm.Do([&](Realm::GameWorld& world) {
        for (const auto& [number, being] : world.Everybody()) {
            auto* monster = dynamic_cast<Realm::Creature*>(being);
            // The count is lowered last, so only living monsters of the kind use it up. With a
            // count of 2, others are passed over, two die and the third finds 0. One blow may not
            // kill, so the hits are repeated.
            if (!monster || monster->prototype != prototype || !monster->Alive() || count-- <= 0) continue;
            while (monster->Alive()) world.Hit(*world.FindHero("Selvora"), *monster, 10'000);
        }
    });
}

}  // namespace ZoMobile::Driver
