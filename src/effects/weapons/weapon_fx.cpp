/*
 * Builds the effect of an item below its plug: an animated shell from the model's mesh, and tails
 * that live within the box of that mesh. TryAttach looks up and checks what the shell needs before
 * it makes the first object, so a null result leaves nothing behind under the plug. Windforce
 * models are handed to a class of their own.
 */
#include "effects/weapons/weapon_fx.h"

#include "base/log.h"
#include "effects/visual_switches.h"
#include "effects/weapons/weapon_shell.h"
#include "effects/weapons/weapon_tails.h"
#include "effects/weapons/windforce_fx.h"

namespace ZoMobile {

namespace {

using Source = ZoFarholtItemFxSource;

void AddTails(SceneObject& object, const Source::Effect& effect, const Bounds& bounds) {
    for (const Source::Part& part : effect.tails)
        for (int bundle : {0, 1}) {
            // Called only once a part is known to show something, so that the others leave no
            // empty child.
            auto child = [&]() -> SceneObject& {
                return SceneObject::Make(fmt::format("ClientTail_{}_{}", effect.tailId, bundle), &object);
            };
            if (part.type == part.Board || part.type == part.Shape)
                child().Add<ZoFarholtTailShapeFx>().Configure(part, bounds, bundle);
            if (const Frames frames = part.type == part.Sparks ? Source::Frames(part) : Frames();
                !frames.empty())
                child().Add<ZoFarholtTailFx>().Configure(part, bounds, frames, effect.tailDep);
        }
}

}  // namespace

bool ZoFarholtWeaponFx::HasSourceRow(std::uint32_t item) { return Source::HasRow(item); }

SceneObject* ZoFarholtWeaponFx::TryAttach(SceneObject& plug, const std::string& stem, std::uint32_t item,
                                          int fallbackEffect) {
    if (stem.empty()) return nullptr;
    // This answer is final: a Windforce item that is refused there does not get the fallback
    // effect.
    if (ZoFarholtWindforceFx::IsWindforce(stem)) return ZoFarholtWindforceFx::TryAttach(plug, item);
    const Source::Effect* effect = Source::TryGet(item);
    // The item's own row wins; the fallback counts only without one, and only if its number is
    // above 0.
    if (!effect && fallbackEffect > 0) effect = Source::TryGetEffect(fallbackEffect);
    const FxMeshData* data = effect ? FxMeshData::Of(stem) : nullptr;
    // A model file that did not parse arrives here without numbers and fails Valid.
    if (!data || !data->Valid() || !data->Textured()) return nullptr;
    Frames frames = Source::Frames(effect->main);
    if (frames.empty()) return nullptr;
    Ref<Mesh> mesh;
    try {
        mesh = data->ToMesh();
    } catch (const DataError& error) {
        Log::Error("Farholt item FX {} failed for {}: {}", effect->id, stem, error.what());
        return nullptr;
    }
    SceneObject& object = SceneObject::Make("FarholtWeaponFX_" + std::to_string(effect->id), &plug);
    object.Add<ZoFarholtWeaponFx>().HitId = effect->hitId;
    object.Add<ZoOfficialWeaponFxAnimator>().Configure("ClientShell_", 3, mesh, effect->main.Look(),
                                                       std::move(frames), effect->main.texFps, true);
    AddTails(object, *effect, mesh->Box());
    object.Add<ZoItemGlowSwitch>();
    return &object;
}

}  // namespace ZoMobile
