/*
 * Builds the actor of an NPC from its spawn record. TryPrepare comes first and says whether what
 * the look needs is ready. MakeActor then puts on a model, a player-like body or a placeholder,
 * and adds movement, nameplate and target around it. Describe writes the parts that can be written
 * again later on the same actor, and LabelOf finds a name to show.
 */
#include <glm/gtc/constants.hpp>

#include "actors/network_target.h"
#include "base/text.h"
#include "catalogs/npc_tables.h"
#include "character/character_prefabs.h"
#include "character/motion_source.h"
#include "content/content_resources.h"
#include "core/game_session.h"
#include "engine/draw/mesh_renderer.h"
#include "engine/draw/model_asset.h"
#include "engine/physics/collider.h"
#include "quality/performance_visual.h"
#include "session/genie.h"
#include "session/self.h"
#include "session/session.h"
#include "world/entities/nameplate.h"
#include "world/entities/npc_animator_binder.h"
#include "world/entities/npc_visuals.h"
#include "world/entities/placeholders.h"
#include "world/entities/remote_entity_mover.h"
#include "world/entities/remote_npcs.h"
#include "world/ground.h"

// How the actor of an NPC or monster is put together.

namespace ZoMobile {

namespace {

// A percentage of 0 counts as full size; 150 gives 1.5.
float ScaleOf(const NpcSpawnInfo& info) { return info.ScalePercent < 1 ? 1 : float(info.ScalePercent) / 100; }

/// The box around all that is drawn below, as it lies in the world.
std::optional<Bounds> BoxBelow(const SceneObject& object) {
    std::optional<Bounds> box;
    for (const Renderer* renderer : object.AllBelow<Renderer>(Among::All)) {
        if (box)
            box->Include(renderer->Box());
        else
            box = renderer->Box();
    }
    // Empty if nothing is drawn below, which PutOnModel has to tell from a flat box.
    return box;
}

/// A model's motions, and those of files of their own below its name.
std::vector<Ref<AnimationClip>> ClipsOf(const ObjectTemplate& model) {
    std::vector<Ref<AnimationClip>> clips;
    for (const auto& file : ZoContentResources::LoadAll<ModelAsset>(model.Name()))
        clips.insert(clips.end(), file->clips.begin(), file->clips.end());
    return clips;
}

/// Stands the model on the actor's ground; gives its height.
float PutOnModel(SceneObject& actor, const ObjectTemplate& from, float scale) {
    SceneObject& model = from.Copy(&actor);
    model.SetName("ClientNpcModel");
    model.SetLocalScale(model.LocalScale() * scale);
    // The copy keeps none of the colliders that its template brought along.
    for (Collider* collider : model.AllBelow<Collider>(Among::All)) collider->Destroy();
    // Measured after scaling, so that the height includes the scale.
    const auto box = BoxBelow(model);
    // Without a usable box the model stays where it is and counts as 2 high.
    if (!box || box->extents.y < 0.005f) return 2;
    // Brings the lowest point to the actor's height. With the actor at 10 and a box from 9.4 to
    // 11.4, the model rises by 0.6 and its height is 2.
    model.SetPosition(model.Position() + Vec3(0, actor.Position().y - box->Min().y, 0));
    return std::max(box->extents.y * 2, 0.5f);
}

/// People without a model of their own look like players; their prototype decides which.
std::pair<std::uint8_t, std::uint16_t> HumanFor(const NpcSpawnInfo& info) {
    constexpr std::pair<std::uint8_t, std::uint16_t> first[] = {{1, 101}, {2, 102}, {4, 104}, {3, 103}},
                                                     second[] = {{12, 201}, {13, 203}, {11, 201}, {12, 204}};
    // The last two bits of the prototype choose the entry: 10 gives index 2, which is race 4 with
    // class 104 outside nation 2.
    return (info.Nation == 2 ? second : first)[info.ProtoId & 3];
}

bool PutOnHuman(SceneObject& actor, const NpcSpawnInfo& info) {
    std::string error;
    const auto [race, classId] = HumanFor(info);
    if (!ZoCleanCharacterPrefabs::TryInstantiate(&actor, race, classId, error)) return false;
    // Scales the whole actor, unlike PutOnModel, which scales only the child.
    actor.SetLocalScale(Vec3(ScaleOf(info)));
    return true;
}

/// "mob_forest_wolf" is a "Forest Wolf".
std::string PrettyMobName(const std::string& stem) {
    std::string name = ZoNpcLooksCatalog::FileStem(stem);
    // Longer beginnings stand before the shorter ones they contain, and only one is taken off.
    // "mob_mon_orc" becomes "Orc"; with "mob_" tried first it would be "Mon Orc".
    for (const char* start :
         {"mob_mon_", "mob_dun_", "mob_", "mon_", "upc_mon_", "npc_mob_", "npc_", "monster_"})
        if (name.starts_with(start)) {
            name.erase(0, std::string_view(start).size());
            break;
        }
    // A single letter is no name; the empty answer lets LabelOf look further.
    if (name.size() <= 1) return "";
    std::vector<std::string> words;
    for (std::string_view word : Split(name, '_')) {
        // Drops empty pieces and those that start with a digit, so "mob_orc_02" is an "Orc" too.
        if (word.empty() || (word[0] >= '0' && word[0] <= '9')) continue;
        words.push_back(UpperInvariant(word.substr(0, 1)) + std::string(word.substr(1)));
    }
    return Join(words, " ");
}

}  // namespace

bool RemoteNpcs::TryPrepare(const NpcSpawnInfo& info, Ref<ObjectTemplate>& model) {
    if (!ZoNpcVisualCatalog::TryGetReady(info.PictureId, info.ProtoId, IsMonster(info), model)) return false;
    // Ready without a model means that there is none of its own. A monster then gets a placeholder
    // and needs nothing more, while others need a body and its motions.
    if (model || IsMonster(info)) return true;
    const auto [race, classId] = HumanFor(info);
    return ZoCleanCharacterPrefabs::TryPrepare(race, classId) &&
           ZoCleanMotionSource::TryPrepare(race, classId);
}

SceneObject& RemoteNpcs::MakeActor(const NpcSpawnInfo& info, const Ref<ObjectTemplate>& model) const {
    SceneObject& actor =
        SceneObject::Make("NetEntity_" + std::to_string(info.NpcId) + "_" + std::to_string(info.ProtoId) +
                          "_p" + std::to_string(info.PictureId));
    actor.SetPosition(WorldGround::PlaceOnTerrain(info.Position));
    // Stands for the placeholder and is the starting value for HeadHeight.
    float height = 1.9f;
    if (model) {
        height = PutOnModel(actor, *model, ScaleOf(info));
        // Finds the child by the name that PutOnModel has just given it.
        ZoNpcAnimatorBinder::Bind(*actor.Child("ClientNpcModel"), ClipsOf(*model));
    } else if (IsMonster(info) || !PutOnHuman(actor, info)) {
        // Also reached when the player-like body could not be made.
        AddPlaceholderFigure(actor, info);
    } else {
        height = ZoNameplate::HeadHeight(actor, height);
    }
    // The direction comes in hundredths of a radian: 157 is 1.57, or about 90 degrees.
    actor.Add<RemoteEntityMover>().Init(glm::degrees(float(info.Direction) / 100));
    ZoNameplate::Attach(actor, height);

    const SelfFamily& self = session_->Self();
    auto& target = actor.Add<NetworkTarget>();
    target.Id = info.NpcId;
    target.IsNpc = true;
    target.IsMonster = IsMonster(info);
    target.Nation = info.Nation;
    target.Level = info.Level;
    target.NpcType = info.NpcType;
    // As long as the own character is unknown, its nation is given as 0.
    target.Init(LabelOf(info), height, self.HasSelfInfo() ? self.SelfInfo().Nation : 0);
    // Needs the nameplate and the target, which it uses without asking whether they are there.
    Describe(actor, info);
    if (auto* visual = ZoPerformanceVisual::Attach(actor, ZoVisualKind::Npc))
        visual->BodyHeight = std::max(visual->BodyHeight, height);
    return actor;
}

void RemoteNpcs::Describe(SceneObject& actor, const NpcSpawnInfo& info) const {
    const std::string label = LabelOf(info);
    const bool spared = session_->Genie().IsGenieBlockedNpc(std::uint16_t(info.ProtoId));
    actor.Get<ZoNameplate>()->Set(spared ? "Anti AFK" : "", label,
                                  IsMonster(info) ? ZoNameplate::MonsterColor : ZoNameplate::NpcColor,
                                  ZoNameplate::AntiAfkColor);
    auto& target = *actor.Get<NetworkTarget>();
    target.SetName(label);
    // Describing an actor again also makes it count as living.
    target.Dead = false;
    target.ObjectType = info.ObjectType;
    target.ObjectEventId = target.DropProtoId = std::uint16_t(info.ProtoId);
    target.GateState = info.GateState;
}

std::string RemoteNpcs::LabelOf(const NpcSpawnInfo& info) {
    auto readable = [](const std::string* name) { return name && ZoNpcNameTable::IsReadable(*name); };
    // The name sent with the NPC goes first, then the name table by prototype and by picture.
    // After these come the model's file name made readable and the name in the looks catalog, and
    // at last a general word.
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
