/*
 * Poses a figure in a weapon idle, sets its lowest vertex on a platform and swaps its skins for
 * plain meshes. The order matters: Freeze reads the vertices as the bones stand, so the action
 * must be sampled and the rig stopped before.
 */
#include "character/rig/statue_pose.h"

#include <optional>

#include "base/text.h"
#include "catalogs/appearance_hands.h"
#include "catalogs/items/weapon_types.h"
#include "character/rig/character_rig.h"
#include "character/rig/shown_skins.h"
#include "character/rig/weapon_idle.h"

namespace ZoMobile {

namespace {

constexpr float PoseSeconds = 0.25f;

bool HoldsStaff(std::span<const std::uint32_t> equipment) {
    using namespace AppearanceHands;
    return equipment.size() > LeftHand && (ZoWeaponTypeCatalog::KindOf(equipment[RightHand]) == StaffKind ||
                                           ZoWeaponTypeCatalog::KindOf(equipment[LeftHand]) == StaffKind);
}

// Measures posed vertices rather than bones, so soles count. Without a shown vertex there is no
// result, and Apply keeps the height.
std::optional<float> LowestPoint(const SceneObject& actor) {
    std::optional<float> lowest;
    std::vector<Vec3> pose;
    for (const SkinnedRenderer* skin : ShownSkins(actor)) {
        skin->ReadPose(pose);
        for (Vec3 vertex : pose)
            if (const float height = TransformPoint(skin->Owner().ToWorld(), vertex).y;
                !lowest || height < *lowest)
                lowest = height;
    }
    return lowest;
}

}  // namespace

std::string ZoRankerStatuePose::SelectAction(std::string_view weaponIdle, bool staff,
                                             const std::function<bool(std::string_view)>& hasAction) {
    constexpr std::string_view unarmed = "breath_Kick0";
    const bool plain = weaponIdle.empty() || SameIgnoringCase(weaponIdle, "breath");
    const std::string name(!plain ? weaponIdle : staff ? "breath_Polearm0" : unarmed);
    std::string other = name;
    if (name == "breath_Bow0") other = "breath_Bow";
    if (name == "breath_CrossBow0") other = "breath_CorossBow0";  // as the motions spell it
    if (name.ends_with('1')) other.back() = '0';
    // Tries the exact name, its variant and the unarmed stance in turn: "breath_Polearm1", then
    // "breath_Polearm0", then "breath_Kick0".
    for (const std::string& candidate : {name, other, std::string(unarmed)})
        if (hasAction(candidate)) return candidate;
    return "";
}

bool ZoRankerStatuePose::Apply(SceneObject& actor, std::span<const std::uint32_t> equipment,
                               float platformHeight) {
    auto* rig = actor.Get<ZoCleanCharacterRig>();
    if (!rig || !rig->IsReady()) return false;
    const std::string action =
        SelectAction(ZoWeaponTypeCatalog::IdleFor(equipment, false), HoldsStaff(equipment),
                     [rig](std::string_view name) { return rig->HasAction(name); });
    if (action.empty() || !rig->SetIdleAction(action) || !rig->TrySampleAction(action, PoseSeconds))
        return false;
    rig->SetEnabled(false);
    // With the platform at 1.2 and the lowest vertex at 0.9 the figure rises by 0.3.
    if (const auto lowest = LowestPoint(actor))
        actor.SetPosition(actor.Position() + Vec3(0, platformHeight - *lowest, 0));
    Freeze(actor);
    return true;
}

void ZoRankerStatuePose::Freeze(SceneObject& actor) {
    auto& baked = actor.GetOrAdd<ZoStatueBakedMeshes>();
    for (SkinnedRenderer* skin : ShownSkins(actor)) {
        SceneObject& object = skin->Owner();
        // Skins below such an animation must keep their bones, or the weapon would stop moving.
        if (object.GetAbove<ZoCleanNativeWeaponAnimation>()) continue;
        // A copy, so the mesh that other figures may share stays whole. Weights and bind poses go
        // because the vertices are already posed.
        MeshData data = skin->mesh->Data();
        data.skin.clear();
        data.bindPoses.clear();
        skin->ReadPose(data.vertices, &data.normals);

        // As a child without a placement of its own it shares the space of the skin, in which
        // ReadPose gives the vertices.
        SceneObject& copy = SceneObject::Make(object.Name() + "_Static", &object);
        copy.SetLayer(object.Layer());
        auto& still = copy.Add<MeshRenderer>();
        still.mesh = baked.Meshes.emplace_back(Mesh::Make(std::move(data)));
        still.mesh->name = skin->mesh->name + "_Statue";
        still.SetMaterials(skin->Materials());
        still.castsShadows = skin->castsShadows;
        still.receivesShadows = skin->receivesShadows;
        still.overrides = skin->overrides;
        still.Hide(HiddenBy::ForcedOff, skin->Hidden(HiddenBy::ForcedOff));
        // Comes last; a disabled skin is no longer shown, so a second Freeze passes over it.
        skin->SetEnabled(false);
    }
}

}  // namespace ZoMobile
