/*
 * Makes the anvil that belongs to the map usable and gives its orb a glow. Init stores the ids for
 * the server, adds a trigger body and looks for the map's mesh nearby, which is cut by height into
 * a table and a pulsing orb. The same search finds the place where PlayResult shows its effect,
 * while Open sends the request with the stored ids. Init must therefore run before either of them.
 */
#include "world/objects/anvil_object.h"

#include <unordered_map>

#include "base/clock.h"
#include "base/log.h"
#include "base/text.h"
#include "core/game_session.h"
#include "effects/skills/skill_fx.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/physics/collider.h"
#include "engine/scene/world.h"
#include "session/nearby/states.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

/// What lies higher above the foot of the map's anvil is its orb.
constexpr float TableHeight = 2.6f;

/// On a mesh of the map that has been looked at.
struct AnvilSplit final : Component {};

// Brightness swings between 0.5 and 1, once in about 2.9 seconds. The material must be set before
// the first frame.
struct ZoAnvilOrbPulse final : Component {
    Ref<Material> material;
    void OnFrame() override {
        material->Set("_BaseColor", Color(Vec3(std::sin(Clock::Time() * 2.2f) * 0.25f + 0.75f), 1));
    }
};

// Copies only the vertices in use and numbers them by first appearance: indices 7, 9, 12, 7, 12,
// 15 become 0, 1, 2, 0, 2, 3 with four vertices. The places are world coordinates, so the new
// object must not be moved or parented under the source.
SceneObject& Build(const char* name, const std::vector<std::uint32_t>& triangles,
                   const std::vector<Vec3>& places, const MeshData& source, Ref<Material> material) {
    MeshData data;
    std::unordered_map<std::uint32_t, std::uint32_t> known;
    for (std::uint32_t index : triangles) {
        const auto [entry, added] = known.try_emplace(index, std::uint32_t(known.size()));
        data.indices.push_back(entry->second);
        if (!added) continue;
        data.vertices.push_back(places[index]);
        data.uvs.push_back(source.uvs.empty() ? Vec2(0) : source.uvs[index]);
        if (!source.tints.empty()) data.tints.push_back(source.tints[index]);
    }
    data.ComputeNormals();
    SceneObject& object = SceneObject::Make(name);
    auto& renderer = object.Add<MeshRenderer>();
    renderer.mesh = Mesh::Make(std::move(data));
    renderer.mesh->name = name;
    renderer.SetMaterial(std::move(material));
    renderer.castsShadows = false;
    return object;
}

Ref<Material> AdditiveMaterial(const Ref<Texture>& picture) {
    auto material = Material::Make("Effect");
    material->name = "AnvilOrbAdditive";
    if (picture) material->Set("_BaseMap", picture);
    material->SetOrder(3010);
    return material;
}

void SplitOrb(MeshRenderer& renderer) {
    const MeshData& source = renderer.mesh->Data();
    std::vector<Vec3> places;
    for (Vec3 vertex : source.vertices) places.push_back(Vec3(renderer.Owner().ToWorld() * Vec4(vertex, 1)));
    float foot = INFINITY;
    // Goes through the indices, so vertices that no triangle uses cannot lower the foot.
    for (std::uint32_t index : source.indices) foot = std::min(foot, places[index].y);
    std::vector<std::uint32_t> table, orb;
    for (std::size_t i = 0; i + 2 < source.indices.size(); i += 3) {
        const std::uint32_t* corners = &source.indices[i];
        // The mean height of the corners decides, which keeps each triangle whole. With the foot
        // at 10 the limit is 12.6: a mean of 12.7 belongs to the orb, one of 12.5 to the table.
        auto& part =
            (places[corners[0]].y + places[corners[1]].y + places[corners[2]].y) / 3 > foot + TableHeight
                ? orb
                : table;
        part.insert(part.end(), corners, corners + 3);
    }
    // Without an orb the map's mesh stays visible as it is.
    if (orb.empty()) return;
    const Ref<Material> material = renderer.Materials().empty() ? nullptr : renderer.Materials()[0];
    const Ref<Material> glow = AdditiveMaterial(material ? material->MainPicture() : nullptr);
    Build("AnvilTable", table, places, source, material);
    // The pulse recolours glow, which was made for this orb alone; the table keeps the map's
    // material.
    Build("AnvilOrbFx", orb, places, source, glow).Add<ZoAnvilOrbPulse>().material = glow;
    // Comes last, so that an exception while building leaves the map's mesh visible.
    renderer.Hide(HiddenBy::ForcedOff);
    Log::Info("ZOMOBILE_ANVIL_ORB: {} küre üçgen={} batch=False", renderer.Owner().Name(), orb.size() / 3);
}

}  // namespace

void ZoAnvilWorldObject::Init(std::uint16_t npcId, std::uint16_t eventId) {
    npcId_ = npcId;
    eventId_ = eventId;
    auto& body = Owner().GetOrAdd<CapsuleCollider>();
    body.SetTrigger(true);
    body.Set({0, Height / 2, 0}, 1.25f, Height);
    FixMapOrb();
}

void ZoAnvilWorldObject::FixMapOrb() {
    constexpr float reach = 8;
    // Other clients may have the same town at the same coordinates.
    const World::Scope own(InWorld());
    const Vec3 here = Owner().Position();
    for (MeshRenderer* renderer : InWorld().FindAll<MeshRenderer>(Among::Active)) {
        if (!renderer->mesh || !ContainsIgnoringCase(renderer->Owner().Name(), "itemup")) continue;
        const Bounds box = renderer->Box();
        const Vec3 middle = box.center;
        // Only the horizontal distance counts, whatever the difference in height.
        if (std::hypot(middle.x - here.x, middle.z - here.z) > reach) continue;
        // Set before the check for AnvilSplit, so that an anvil created later over a mesh already
        // split still gets its anchor.
        fxAnchor_ = Vec3(middle.x, box.Min().y, middle.z);
        if (renderer->Owner().Get<AnvilSplit>()) continue;
        // Marked before the attempt, so a mesh that fails is not tried again.
        renderer->Owner().Add<AnvilSplit>();
        try {
            SplitOrb(*renderer);
        } catch (const std::exception& error) {
            Log::Warn("ZOMOBILE_ANVIL_ORB: {}", error.what());
        }
    }
}

// The pause starts only after a request that succeeded; one that was refused may be repeated at
// once.
void ZoAnvilWorldObject::Open() {
    constexpr float pause = 0.3f;
    const auto& session = GameSession::Current().ActiveSession();
    if (Clock::UnscaledTime() >= nextOpen_ && session &&
        session->States().RequestObjectEvent(eventId_, npcId_))
        nextOpen_ = Clock::UnscaledTime() + pause;
}

void ZoAnvilWorldObject::PlayResult(std::uint8_t result) {
    ZoSkillFxRenderer::PlayAnvilResult(result, fxAnchor_.value_or(Owner().Position()));
}

}  // namespace ZoMobile
