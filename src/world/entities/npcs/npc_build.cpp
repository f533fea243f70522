/*
 * Turns the spawn data of an NPC or monster into an actor in the scene. TryPrepare gathers figure
 * and scale into an NpcModel and answers false while something is still loading; MakeActor then
 * builds the actor from that model, and Describe fills in plate and target. Describe and
 * ShowGateState overwrite values or add what is lacking, so both can run again on an actor that
 * already stands.
 */
#include "actors/network_target.h"
#include "base/measuring/skill_trace.h"
#include "base/measuring/timing.h"
#include "base/text.h"
#include "catalogs/character_models.h"
#include "catalogs/npc_tables.h"
#include "content/async_cache.h"
#include "quality/performance_visual.h"
#include "session/self/genie.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "world/entities/npcs/npc_model.h"
#include "world/entities/npcs/npc_visuals.h"
#include "world/entities/npcs/remote_npcs.h"
#include "world/entities/placeholders.h"
#include "world/entities/plates/nameplate.h"
#include "world/entities/remote_entity_mover.h"
#include "world/objects/anvil_object.h"
#include "world/terrain/ground.h"

// How the actor of an NPC or monster is put together.
#include "world/entities/mountain_bridge.h"
#include "world/objects/castle_gates.h"

namespace ZoMobile {

namespace {

constexpr float PlaceholderHeight = 1.9f;

/// "mob_forest_wolf" is a "Forest Wolf".
std::string PrettyMobName(const std::string& stem) {
    std::string name = ZoNpcLooksCatalog::FileStem(stem);
    // Only the first match is cut, so longer prefixes stand before the shorter ones they begin
    // with: mob_mon_wolf becomes wolf, while mob_ in front would leave mon_wolf.
    for (const char* start :
         {"mob_mon_", "mob_dun_", "mob_", "mon_", "upc_mon_", "npc_mob_", "npc_", "monster_"})
        if (name.starts_with(start)) {
            name.erase(0, std::string_view(start).size());
            break;
        }
    if (name.size() <= 1) return "";
    std::vector<std::string> words;
    for (std::string_view word : Split(name, '_')) {
        // Drops numbers and the gaps of doubled underscores: wolf__02 leaves just Wolf.
        if (word.empty() || (word[0] >= '0' && word[0] <= '9')) continue;
        words.push_back(UpperInvariant(word.substr(0, 1)) + std::string(word.substr(1)));
    }
    return Join(words, " ");
}

}  // namespace

// False asks the caller to try again later. True without a figure is an answer too: MakeActor then
// puts up an anvil or a placeholder.
bool RemoteNpcs::TryPrepare(const NpcSpawnInfo& info, NpcModel& model) {
    if (ZoAnvilWorldObject::IsAnvil(info)) return true;
    // Below 1 counts as not given and means full size; 150 gives 1.5.
    model.scale = info.ScalePercent < 1 ? 1 : float(info.ScalePercent) / 100;
    if (!ZoNpcVisualCatalog::TryGetReady(info.PictureId, info.ProtoId, IsMonster(info), model.figure))
        return false;
    // Only an NPC without looks of its own goes on to borrow a human figure; a monster without one
    // is ready as it is.
    if (model.figure || IsMonster(info)) return true;
    constexpr int warriors = 1;
    const auto* human = CharacterModelCatalog::SelectForEquipment(
        CharacterModelCatalog::Current().ForNation(info.Nation == 1, warriors));
    model.anybody = true;
    return !human || ZoAsyncResourceCache::TryLoad(human->prefab, model.figure);
}

SceneObject& RemoteNpcs::MakeActor(const NpcSpawnInfo& info, const NpcModel& model) const {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::MobSpawn);
    const auto traced = ZoSkillPerformanceTrace::WorldActor(
        info.NpcId, LabelOf(info), fmt::format("NPC bağla proto={} picture={}", info.ProtoId, info.PictureId),
        true);
    SceneObject& actor =
        SceneObject::Make("NetEntity_" + std::to_string(info.NpcId) + "_" + std::to_string(info.ProtoId) +
                          "_p" + std::to_string(info.PictureId));
    actor.SetPosition(WorldGround::PlaceOnTerrain(info.Position));
    const bool anvil = ZoAnvilWorldObject::IsAnvil(info);
    float height = anvil ? ZoAnvilWorldObject::Height : PlaceholderHeight;
    if (anvil)
        actor.Add<ZoAnvilWorldObject>();
    else if (model.figure)
        height = model.PutOn(actor);
    else
        AddPlaceholderFigure(actor, info);
    // PutOn gives this name only to a figure of the NPC's own, so a borrowed human gets no
    // effects. Monsters are left out as well.
    if (SceneObject* own = IsMonster(info) ? nullptr : actor.Child("ClientNpcModel"))
        ZoNpcFxPlugCatalog::Attach(*own, ZoMonsterSsCatalog::ResolvePictureId(info.PictureId, info.ProtoId));
    // Direction comes in hundredths of a radian: 157 is 1.57 radians, about 90 degrees.
    actor.Add<RemoteEntityMover>().Init(glm::degrees(float(info.Direction) / 100));
    if (!anvil) ZoNameplate::Attach(actor, height);

    // Must be there before Describe, which uses the target without a check, as ShowGateState does.
    // The plate may be missing, as with anvils.
    auto& target = actor.Add<NetworkTarget>();
    target.Id = info.NpcId;
    target.IsNpc = true;
    target.Init(LabelOf(info), height, session_->Self().OwnNation());
    if (anvil) actor.Get<ZoAnvilWorldObject>()->Init(info.NpcId, std::uint16_t(info.ProtoId));
    Describe(actor, info);
    if (auto* visual = ZoPerformanceVisual::Attach(actor, ZoVisualKind::Npc))
        visual->BodyHeight = std::max(visual->BodyHeight, height);
    return actor;
}

void RemoteNpcs::Describe(SceneObject& actor, const NpcSpawnInfo& info) const {
    const std::string label = LabelOf(info);
    const bool spared = session_->Genie().IsGenieBlockedNpc(std::uint16_t(info.ProtoId));
    if (auto* plate = actor.Get<ZoNameplate>())
        plate->Set(spared ? "Anti AFK" : "", label,
                   IsMonster(info) ? ZoNameplate::MonsterColor : ZoNameplate::NpcColor,
                   ZoNameplate::AntiAfkColor);
    auto& target = *actor.Get<NetworkTarget>();
    target.SetName(label);
    target.Revive();
    // What a war is fought over changes hands.
    target.Nation = info.Nation;
    target.IsMonster = IsMonster(info);
    target.Level = info.Level;
    target.NpcType = info.NpcType;
    target.ObjectType = info.ObjectType;
    target.ObjectEventId = target.DropProtoId = std::uint16_t(info.ProtoId);
    // Comes before ShowGateState, which gives the state to a bridge only when it finds one on the
    // actor.
    if (ZoTolvennBridge::IsBridge(info, session_->Zones().SelectedZone())) actor.GetOrAdd<ZoTolvennBridge>();
    ShowGateState(actor, info.GateState);
}

void RemoteNpcs::ShowGateState(SceneObject& actor, std::uint8_t state) {
    auto& target = *actor.Get<NetworkTarget>();
    target.GateState = state;
    const bool lever = target.NpcType == NetworkTarget::GateLever;
    // A bridge takes the state first, so an actor that has one gets no gate here, even when its
    // type says gate.
    if (auto* bridge = actor.Get<ZoTolvennBridge>())
        bridge->Apply(state);
    else if (lever || target.NpcType == NetworkTarget::Gate)
        actor.GetOrAdd<ZoCswGate>().Apply(state, lever);
}

std::string RemoteNpcs::LabelOf(const NpcSpawnInfo& info) {
    auto readable = [](const std::string* name) { return name && ZoNpcNameTable::IsReadable(*name); };
    // The first readable name wins: the one sent with the spawn, the table's by proto, the table's
    // by picture, one made from the model's file name, the looks' own, and at last a plain word.
    if (readable(&info.Name)) return info.Name;
    const int picture = ZoMonsterSsCatalog::ResolvePictureId(info.PictureId, info.ProtoId);
    for (int id : {int(info.ProtoId), picture})
        if (const std::string* name = ZoNpcNameTable::Find(id, IsMonster(info)); readable(name)) return *name;
    if (const NpcLooks* looks = ZoNpcLooksCatalog::Find(picture)) {
        if (std::string name = PrettyMobName(looks->ModelStem); !name.empty()) return name;
        if (readable(&looks->Name)) return looks->Name;
    }
    return IsMonster(info) ? "Monster" : "NPC";
}

}  // namespace ZoMobile
