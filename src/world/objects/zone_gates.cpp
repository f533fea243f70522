/*
 * Adds to a freshly loaded scene the gates that can be used and the effects of its map. Each
 * matching table row becomes an object with a trigger sphere and a WorldObjectEvent carrying the
 * gate's name and event id. Nothing checks for gates already made, so a second call for the same
 * scene would add them twice.
 */
#include "world/objects/zone_gates.h"

#include "actors/world_object_event.h"
#include "effects/bundles/map_fx.h"
#include "engine/physics/collider.h"

namespace ZoMobile {

void FurnishZone(const Scene& scene) {
    struct Gate {
        const char *scene, *name;
        std::uint16_t event;
        Vec3 place;
    };
    // Event ids are not unique here: 4013 and 4014 appear in two scenes, each with its own places.
    static constexpr Gate gates[] = {
        {"World_Havelmere_Mobile", "Dorvak Gate", 4014, {797.696f, 4.85f, 526.879f}},
        {"World_Havelmere_Mobile", "Human Gate", 4013, {837.36f, 4.78f, 526.757f}},
        {"World_Cairnhold_Zone30", "Dorvak Gate", 4030, {460.74f, 82.12f, 248.59f}},
        {"World_Cairnhold_Zone30", "Human Gate", 4031, {553.29f, 82.42f, 252}},
        {"World_Cairnhold_Zone30", "Dorvak Castle Gate", 4032, {436.48f, 79.22f, 784.04f}},
        {"World_Cairnhold_Zone30", "Human Castle Gate", 4033, {572.05f, 79.18f, 784.04f}},
        {"World_Cairnhold_Zone30", "Dungeon Gate", 4034, {258.31f, 81.32f, 623.43f}},
        {"World_Havelmere1098", "Dorvak Gate", 4014, {282, 8.9f, 373.9f}},
        {"World_Havelmere1098", "Human Gate", 4013, {338.1f, 8.7f, 318.1f}},
        {"World_Grestan1098", "Human Gate", 4019, {622, 11.6f, 911}},
        {"World_Grestan1098", "Dorvak Gate", 4020, {1375, 11.8f, 1085}},
    };
    for (const Gate& gate : gates) {
        // The search goes on after a match, because a scene can have several rows.
        if (scene.Name() != gate.scene) continue;
        SceneObject& object = SceneObject::Make(std::string(gate.name) + "_Interaction");
        object.SetPosition(gate.place);
        auto& area = object.Add<SphereCollider>();
        area.Set({0, 0, 0}, 4.5f);
        area.SetTrigger(true);
        auto& use = object.Add<WorldObjectEvent>();
        use.DisplayName = gate.name;
        use.EventId = gate.event;
    }
    // The full name is compared, so World_Havelmere1098 gets its gates but not this effect.
    if (scene.Name() == "World_Havelmere_Mobile") ZoMapFx::Ensure("havelmere");
    if (scene.Name().starts_with("World_Grestan_Zone71"))
        ZoMapFx::Ensure("grestan", "Farholt_Grestan_GateFX");
}

}  // namespace ZoMobile
