/*
 * Puts a copy of a figure on an actor and hangs effects on its joints. PutOn scales the copy,
 * brings its lowest point to the actor's height, sees to materials and motions, and returns the
 * height that plate and target use. Attach comes after it, since it hangs its holders on the
 * skin's bones or on the model itself, and ZoFxPlugOrient turns each holder.
 */
#include "world/entities/npcs/npc_model.h"

#include <algorithm>

#include "actors/local_player.h"
#include "base/log.h"
#include "base/text.h"
#include "catalogs/npc_tables.h"
#include "character/blob_shadow.h"
#include "effects/bundles/fx_player.h"
#include "effects/visual_switches.h"
#include "engine/draw/animator/animator.h"
#include "engine/draw/models/model_asset.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/physics/collider.h"
#include "world/entities/npcs/npc_animator_binder.h"
#include "world/entities/npcs/npc_materials.h"

namespace ZoMobile {

namespace {

constexpr float HumanHeight = 2;

void Raise(SceneObject& model, float by) { model.SetLocalPosition(model.LocalPosition() + Vec3(0, by, 0)); }

}  // namespace

float NpcModel::PutOn(SceneObject& actor) const {
    SceneObject& model = figure->Copy(&actor);
    // MakeActor and ZoNpcDeathVisual find the model by these names.
    model.SetName(anybody ? "UnconvertedNpcHumanoid" : "ClientNpcModel");
    for (Collider* collider : model.AllBelow<Collider>(Among::All)) collider->Destroy();
    const auto unscaled = BoxBelow(model, Among::All);
    const float tall = unscaled ? unscaled->extents.y * 2 : 0;
    const auto* marker = model.Get<ZoNpcImportedAsset>();
    const std::string stem = Replaced(ZoNpcLooksCatalog::FileStem(figure->Name()), ".object", "");
    if (!marker && !anybody) ZoNpcModelMaterials::Fix(model, stem);
    const bool measured = !marker && tall > 0.01f;
    // A borrowed human 1.6 tall with scale 1.5 gets 2 / 1.6 times 1.5, which is 1.875, and stands
    // 3 high.
    const float factor = measured && anybody ? scale * std::clamp(HumanHeight / tall, 0.01f, 100.0f) : scale;
    model.SetLocalScale(model.LocalScale() * factor);

    float height = HumanHeight;
    if (marker) {
        model.SetLocalRotation(FromEuler({0, 180, 0}) * model.LocalRotation());
        // Brings the bottom of the rest box to the actor's origin: size 2 and centre 0.8 reach
        // down to -0.2, so it goes up by 0.2 times the scale.
        Raise(model, (marker->restSize.y / 2 - marker->restCenter.y) * scale);
        height = marker->restSize.y * scale;
    } else if (measured) {
        // Measured anew, because the scale has moved the lowest point.
        Raise(model, actor.Position().y - BoxBelow(model, Among::All)->Min().y);
        height = std::max(tall * factor, 0.5f);
    }
    auto* animator = model.GetBelow<Animator>(Among::All);
    if (animator) animator->rootMotion = false;
    if (animator && anybody) {
        // It moves as the own character does.
        const LocalPlayer* player = LocalPlayer::Find();
        if (const auto* own = player ? player->Owner().GetBelow<Animator>() : nullptr)
            animator->SetController(own->Controller());
    } else {
        ZoNpcAnimatorBinder::Bind(model, *figure, stem);
    }
    ZoBlobShadow::Attach(&actor);
    return height;
}

void ZoNpcFxPlugCatalog::Attach(SceneObject& model, int pictureId) {
    const auto plugs = NpcFxPlugsOf(pictureId);
    if (plugs.empty()) return;
    std::span<const Ref<SceneObject>> bones;
    // Joint numbers count in the bone list of the skin with the most bones.
    for (const SkinnedRenderer* skin : model.AllBelow<SkinnedRenderer>(Among::All))
        if (skin->Bones().size() > bones.size()) bones = skin->Bones();
    // The classic client's z points the other way.
    constexpr Vec3 mirror(1, 1, -1);
    for (const NpcFxPlug& plug : plugs) {
        // A negative joint turns into a huge number here and finds no bone, so the effect hangs on
        // the model. Only a joint above 0 is reported as missing.
        SceneObject* bone =
            std::size_t(plug.Joint) < bones.size() ? bones[std::size_t(plug.Joint)].Get() : nullptr;
        if (!bone && plug.Joint > 0)
            Log::WarnOnce("ZOMOBILE_NPC_FX_JOINT_MISSING: picture=" + std::to_string(pictureId) +
                          " joint=" + std::to_string(plug.Joint));
        SceneObject& holder = SceneObject::Make("Q5FX_" + plug.Bundle, bone ? bone : &model);
        holder.SetLocalPosition(plug.Offset * mirror);
        holder.SetLocalScale(Vec3(std::clamp(plug.Scale, 0.1f, 5.0f)));
        auto& orient = holder.Add<ZoFxPlugOrient>();
        orient.Direction = plug.Direction * mirror;
        orient.Apply();
        ZoQ5FxPlayer::Create(holder, "ClientNpcFx", {plug.Bundle}, true, true);
        holder.Add<ZoMobFxSwitch>();
    }
}

void ZoFxPlugOrient::Apply() {
    constexpr Vec3 ahead(0, 0, -1);
    const SceneObject* joint = Owner().Parent();
    if (!joint) return;
    // A direction of almost no length cannot be normalized and counts as ahead.
    const Vec3 way =
        Normalized(joint->Rotation() * (glm::dot(Direction, Direction) > 1e-6f ? Direction : ahead));
    // Opposite directions have no single axis to turn about, so a half turn about y is set: at an
    // unturned joint, Direction (0, 0, 1) comes here.
    Owner().SetRotation(glm::dot(way, ahead) < -0.9999f ? FromEuler({0, 180, 0}) : FromTo(ahead, way));
}

}  // namespace ZoMobile
