/*
 * Brings one item into a hand. Equip looks up the visual and the templates, finds the bone, and
 * builds a joint frame, a plug below it and the copied model below that. PlacePlug lays the plug
 * by the first source that fits; then follow the priest's shield shift, the size limit, the grip
 * profile and the glow, in an order that the stored base placement depends on. An item that cannot
 * be shown leaves the hand without a grip, though one bow item may light up the bow of the actor's
 * own model instead.
 */
#include <algorithm>

#include "base/log.h"
#include "base/vector_text.h"
#include "character/legacy/checks/pivot_validator.h"
#include "character/legacy/legacy_rig.h"
#include "character/legacy/poses/weapon_idle.h"
#include "character/legacy/weapons/attachment_manager.h"
#include "character/legacy/weapons/weapon_appearance.h"
#include "content/content_resources.h"
#include "engine/draw/renderers/particle_system.h"
#include "engine/scene/templates.h"

// How one weapon gets into a hand.

namespace ZoMobile {

namespace {

using namespace Legacy;
using Manager = WeaponAttachmentManager;
using Plugs = ZoTesselPlugSet;

// The first item falls back to the authored bow when it has no model; the second gets extra log
// lines once it is equipped.
constexpr std::uint32_t AuthoredBowItem = 191326168, DiagnosedItem = 910144081;

bool IsNeverHeld(int kind, std::string_view type) {
    return kind == 12 || kind == 90 || SameIgnoringCase(type, "arrow") || SameIgnoringCase(type, "bolt");
}

Ref<Material> FirstMaterial(const SceneObject& model) {
    const auto* renderer = model.GetBelow<Renderer>(Among::All);
    return renderer && !renderer->Materials().empty() ? renderer->Materials()[0] : nullptr;
}

/// A native model moves, but has its surface from the converted one.
void PrepareNative(SceneObject& instance, const ObjectTemplate* converted, const std::string& path) {
    const Ref<Material> donated = converted ? FirstMaterial(converted->Root()) : nullptr;
    for (Renderer* renderer : instance.AllBelow<Renderer>(Among::All)) {
        // Switched off before any effect is made, so that AnchorOf passes over it when it looks
        // for a mesh to hang particles on.
        if (ContainsIgnoringCase(renderer->Owner().Name(), "Icosphere")) {
            renderer->Owner().SetActive(false);
        } else if (donated) {
            auto materials = renderer->Materials();
            // A renderer without materials gets one slot, so that slot 0 exists; further slots
            // keep what they had.
            materials.resize(std::max<std::size_t>(materials.size(), 1));
            materials[0] = donated;
            renderer->SetMaterials(std::move(materials));
        }
    }
    instance.Add<ZoNativeWeaponIdle>().Configure(path);
}

/// What the panel or the client's frames have placed is right as it is.
bool TakesGripProfile(std::string_view source) {
    // Matched against the source that PlacePlug writes: "ZoPanelWeaponPlugs/avatar" and anything
    // ending in "/panelDirect" contain "panel" and are refused, while "none/tessel" passes. A
    // "/tesselNative" source passes unless the row's own part holds one of the words.
    return std::ranges::none_of(std::array{"brannik", "panel", "avatar"},
                                [&](const char* word) { return ContainsIgnoringCase(source, word); });
}

}  // namespace

void ZoWeaponAppearance::Equip(std::uint32_t itemId, bool left, const Animator* animator) {
    if (!itemId) return;
    const std::string& name = Owner().Name();
    const auto visual = ZoItemVisualDatabase::TryGet(itemId);
    if (!visual || !visual->IsWeapon())
        return Log::Warn("ZOMOBILE_WEAPON: item mapping missing {} actor={}", itemId, name);
    const std::string stem = visual->ResourceStem(), nativePath = "ZoWeaponsNative/" + stem;
    const auto converted = ZoContentResources::Load<ObjectTemplate>("ZoWeapons/" + stem);
    const auto native = ZoContentResources::Load<ObjectTemplate>(nativePath);
    if (!converted && !native) {
        Log::Warn("ZOMOBILE_WEAPON: converted model missing {} item={}", stem, itemId);
        if (itemId == AuthoredBowItem) StandInAuthoredBow(*visual);
        return;
    }
    const std::string_view type = ZoWeaponTypeCatalog::TypeOf(itemId);
    const int kind = ZoWeaponTypeCatalog::KindOf(itemId);
    if (IsNeverHeld(kind, type)) return;
    if ((kind == ShieldKind || type == "shield") && !left)
        return Log::Warn("ZOMOBILE_WEAPON: shield rejected from right hand item={} actor={}", itemId, name);
    // A failed pivot check is only logged; the weapon is equipped all the same.
    if (const auto report = ItemPivotValidator::ValidateItem(itemId); !report.Ok())
        Log::Warn("ZOMOBILE_WEAPON: {} actor={}", report.Message, name);

    const std::uint8_t race = ResolveActorRace();
    const Plugs::PlugHand hand = Plugs::ResolveHand(visual->AttachPoint, kind, left);
    Origin origin{.joint = FindBone(kind, hand, animator),
                  .jointIndex = Plugs::LooksJointIndex(race, hand),
                  .nativeModel = bool(native)};
    if (!origin.joint)
        return Log::Warn("ZOMOBILE_WEAPON: Tessel joint missing index={} stem={} actor={}", origin.jointIndex,
                         stem, name);

    // FindBone may give a ranged weapon another bone than the joint index says, so its socket is
    // named after the bone itself.
    const std::string socket =
        Manager::IsRangedKind(kind) ? origin.joint->Name() : fmt::format("joint_{}", origin.jointIndex);
    SceneObject* frame = Manager::CreateJointFrame(origin.joint.Get(), &Owner(), "ZoJoint_" + socket,
                                                   &attached_, hand != Plugs::Right, kind, race, classId_);
    SceneObject& plug = SceneObject::Make("ZoWeapon_" + stem, frame);
    // The native model wins when both exist; the converted one then only lends its material.
    SceneObject& instance = (native ? native : converted)->Copy(&plug);
    instance.SetName("ClientMesh_" + stem);
    if (native) PrepareNative(instance, converted.Get(), nativePath);
    if (stem == QestrelStem) PrepareQestrelSurface(instance);
    PlacePlug(plug, instance, stem, origin);

    // Position and rotation are read before the priest's shift, but the scale only after
    // LimitSize. The base has to carry the reduced size, or ApplyGripProfile would blow an
    // oversized model up again.
    LocalPlacement base{plug.LocalRotation(), plug.LocalPosition()};
    if (hand == Plugs::LeftForearm && IsPriestClass(classId_)) {
        // Moves in world space towards the actor's left, so the distance does not depend on the
        // scale of the plug.
        plug.SetPosition(plug.Position() - Owner().Right() * PriestShieldClearanceMeters);
        plug.Add<ZoShieldLowerClearance>().Initialize(&Owner(), PriestShieldLowerTiltDegrees);
    }
    LimitSize(plug, instance, stem);
    base.scale = plug.LocalScale();
    const GripAttachment& grip = grips_.emplace_back(GripAttachment{
        itemId, stem, FamilyOf(itemId, hand), hand == Plugs::Right ? ZoGripHand::Right : ZoGripHand::Left,
        &plug, &instance, frame, frame->LocalRotation(), socket, base, plug.Get<ZoShieldForearmAnchor>(),
        plug.Get<ZoShieldLowerClearance>()});
    if (TakesGripProfile(origin.source)) ApplyGripProfile(grip);
    attached_.emplace_back(&plug);

    ApplyElementGlow(plug, *visual);
    if (stem != UnlitBowStem) ApplyRebirthGlow(instance, itemId);

    const Ref<Material> material = FirstMaterial(instance);
    const Ref<Texture> texture = material ? material->MainPicture() : nullptr;
    Log::Info(
        "ZOMOBILE_WEAPON: actor={} item={} model={} kind={} attach={} tesselJoint={} bone={} texture={} "
        "plug={} mirrorX={} height={} worldScale={}",
        name, itemId, stem, kind, visual->AttachPoint, origin.jointIndex, origin.joint->Name(),
        texture ? texture->name : "none", origin.source, TrueOrFalse(origin.plug.MirrorX),
        Fixed(ClientHeightMeters(), 3), VectorText(plug.WorldScale()));
    if (itemId != DiagnosedItem) return;
    LogLegacyWeaponDiag("equip", grip, origin);
    // Runs on after this call, so it takes copies: the reference into grips_ would dangle once
    // another weapon is added or TakeDown clears the list.
    Start(LogLegacyWeaponDiagSettled(grip, origin));
}

void ZoWeaponAppearance::StandInAuthoredBow(const ZoItemVisualDatabase::Visual& visual) {
    SceneObject* bow = Owner().FindBelow(AuthoredBow);
    // The same item in the other hand must not get past this point: the bow already glows by then,
    // and its changed materials would be saved as the ones to put back.
    if (!bow || std::ranges::count(authoredFallbacks_, Ref<SceneObject>(bow))) return;
    authoredFallbacks_.emplace_back(bow);
    for (Renderer* renderer : bow->AllBelow<Renderer>(Among::All))
        authoredMaterials_.emplace_back(renderer, renderer->Materials());
    ApplyElementGlow(*bow, visual);
    const std::string stem = visual.ResourceStem();
    if (!LegacyHost::Current().IsWindforce(stem) && stem != UnlitBowStem)
        ApplyRebirthGlow(*bow, AuthoredBowItem);
}

SceneObject* ZoWeaponAppearance::FindBone(int kind, Plugs::PlugHand hand, const Animator* animator) const {
    // Indexed by the plug hand, so the order must match that enum. The animator's bone is the last
    // resort, after the ranged attach point and the joint of the race; without an animator the
    // answer may be null, and Equip gives up.
    constexpr HumanBone roles[] = {HumanBone::RightHand, HumanBone::LeftHand, HumanBone::LeftLowerArm};
    const std::uint8_t race = ResolveActorRace();
    SceneObject* bone = Manager::ResolveRangedAttach(&Owner(), kind, race);
    if (!bone) bone = Plugs::ResolveJoint(&Owner(), race, Plugs::LooksJointIndex(race, hand));
    return bone || !animator ? bone : animator->Bone(roles[hand]);
}

void ZoWeaponAppearance::PlacePlug(SceneObject& plug, SceneObject& instance, const std::string& stem,
                                   Origin& origin) const {
    auto fitted = [&](float scale) {
        // Holds the fitted scale within bounds whatever the height and the row say: a result of 3
        // becomes 2.5, one of 0.1 becomes 0.25.
        return Clamp(Plugs::FScale(ClientHeightMeters(), scale, 1), 0.25f, 2.5f);
    };
    const ClientPlug* row = TryGetClientPlug(stem);
    if (!row) {
        if (FirstMissOf(stem))
            Log::Warn("ZOMOBILE_WEAPON: Client plug missing {}; using the raw joint origin", stem);
        Plugs::ApplyReCalcMatrix(&plug, Vec3(0), NoTurn, fitted(1));
        Place(instance, Vec3(0), NoTurn, origin.nativeModel ? Vec3(1) : Manager::MeshBasis(false));
        origin.source = "none/tessel";
        return;
    }
    // Copied, because the origin goes on into the delayed log and must not depend on the table's
    // row.
    origin.plug = *row;
    if (origin.nativeModel) {
        Plugs::ApplyReCalcMatrix(&plug, row->Position, UnitTurn(row->Rotation), fitted(row->Scale.y));
        Place(instance, Vec3(0), NoTurn, Vec3(1));
        // For a converted model the panel's own table comes first and takes only the mirroring
        // from this row; the whole row is used when the panel has no plug to apply.
        origin.source = row->Source + "/tesselNative";
    } else if (Manager::TryApplyPanelStemPlug(stem, &plug, &instance, row->MirrorX)) {
        origin.source = "ZoPanelWeaponPlugs/avatar";
    } else {
        Manager::ApplyPanelRangedPlug(&plug, &instance, row->Position, row->Rotation, row->Scale,
                                      row->MirrorX);
        origin.source = row->Source + "/panelDirect";
    }
}

void ZoWeaponAppearance::LimitSize(SceneObject& plug, const SceneObject& instance,
                                   const std::string& stem) const {
    constexpr float longest = 8, shrunk = 3;
    std::optional<Bounds> box;
    for (const Renderer* renderer : instance.AllBelow<Renderer>(Among::All)) {
        if (dynamic_cast<const ParticleSystem*>(renderer)) continue;
        // Starts from the first box instead of an empty one, which could draw the origin into the
        // span.
        if (!box) box = renderer->Box();
        box->Include(renderer->Box());
    }
    // Extents are half sizes. A largest extent of 5 gives a span of 10, which is over 8, so the
    // plug is scaled by 3/10. A model without solid renderers has span 0 and stays as it is.
    const float span = box ? 2 * std::max({box->extents.x, box->extents.y, box->extents.z}) : 0;
    if (!(span > longest)) return;
    plug.SetLocalScale(plug.LocalScale() * (shrunk / span));
    Log::Warn("ZOMOBILE_WEAPON: oversized model limited {} actor={} originalSpan={}", stem, Owner().Name(),
              span);
}

ZoGripFamily ZoWeaponAppearance::FamilyOf(std::uint32_t itemId, Plugs::PlugHand hand) const {
    const std::string_view type = ZoWeaponTypeCatalog::TypeOf(itemId);
    if (hand == Plugs::LeftForearm) return ZoGripFamily::Shield;
    // Looks at the whole equipment, which SetEquipment stores before the first Equip, so the right
    // hand already knows of the dagger in the left.
    if (type == "dagger" && Manager::IsDualDaggerLoadout(equipment_)) return ZoGripFamily::DualDagger;
    return ZoWeaponGripProfile::FamilyFor(type);
}

}  // namespace ZoMobile
