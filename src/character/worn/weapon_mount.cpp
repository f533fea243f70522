/*
 * Hangs weapon models in a character's two hands and keeps them there when the rig exchanges its
 * drawn bones. TryApply finds the rig and hands over to Apply, which reads the catalog of plugs,
 * clears both hands and mounts the right one, then the left. MountOne picks the joint, builds a
 * chain of anchor, GripFrame, Plug and WeaponMesh, and records bone and anchor in hands_. After
 * animation, OnAfterAnimation compares these records with the rig and calls Apply again if a hand
 * was lost or exchanged.
 */
#include "character/worn/weapon_mount.h"

#include <map>
#include <optional>

#include "base/log.h"
#include "base/text.h"
#include "catalogs/appearance_hands.h"
#include "catalogs/items/item_visuals.h"
#include "catalogs/items/weapon_types.h"
#include "catalogs/lazy_table.h"
#include "character/character_class.h"
#include "character/rig/hand_follower.h"
#include "character/rig/weapon_idle.h"
#include "character/worn/armor_models.h"
#include "character/worn/item_looks.h"
#include "character/worn/weapon_catalog.h"
#include "content/async_cache.h"
#include "engine/draw/animator/animator.h"
#include "engine/draw/models/clip_player.h"
#include "engine/draw/renderers/mesh_renderer.h"

namespace ZoMobile {

namespace {

constexpr std::string_view CatalogPath = "CharacterCleanWeaponCatalog";
using namespace AppearanceHands;
constexpr int LeftElbowJoint = 5, LeftHandJoint = 7, RightHandJoint = 12, RightGripJoint = 23;
constexpr int HiddenKinds[] = {12, 90};
constexpr float CatalogHeight = 1.8f;
const Quat HalfTurn = FromEuler({0, 180, 0});

using Plugs = std::map<std::string, WeaponPlug>;  // by stem in small letters
// The empty optional means "not read yet", which is the state that Reset brings back.
std::optional<Plugs>& LoadedPlugs() {
    static LazyTable<std::optional<Plugs>> plugs;
    return *plugs;
}

// A missing, unreadable or empty catalog throws before anything is stored, so the next call reads
// the file again. The returned reference holds until Reset.
const Plugs& EnsurePlugs() {
    auto& loaded = LoadedPlugs();
    if (loaded) return *loaded;
    auto file = ZoAsyncResourceCache::Load<DataAsset>(CatalogPath);
    if (!file) throw DataError(std::string(CatalogPath) + " is missing");
    WeaponPlugs catalog;
    try {
        catalog = ReadJson<WeaponPlugs>(file->Text());
    } catch (const JsonError& error) {
        throw DataError(std::string("Invalid weapon catalog: ") + error.what());
    }
    if (catalog.entries.empty()) throw DataError("Weapon catalog has no plugs");
    Plugs plugs;
    // Keys are in small letters, so "Sword" and "sword" are one weapon and the later entry wins.
    for (WeaponPlug& plug : catalog.entries)
        if (!plug.stem.empty()) plugs[LowerInvariant(plug.stem)] = plug;
    return loaded.emplace(std::move(plugs));
}

std::string WeaponStem(std::uint32_t item) {
    auto visual = ZoItemVisualDatabase::TryGet(item);
    return visual && visual->IsWeapon() ? visual->ResourceStem() : "";
}
std::string WeaponPath(const std::string& stem) { return "CharacterCleanWeapons/" + stem; }

// The order of the tests decides: a shield goes to the elbow in either hand, and the left hand
// comes before the class. A bow in the right-hand slot therefore hangs on joint 7, the left hand,
// but on joint 23 for a ysgar.
int JointFor(std::uint32_t item, bool left, bool ysgar) {
    const int kind = ZoWeaponTypeCatalog::KindOf(item);
    if (kind == ShieldKind) return LeftElbowJoint;
    if (left) return LeftHandJoint;
    if (ysgar) return RightGripJoint;
    return kind == BowKind || kind == LongBowKind ? LeftHandJoint : RightHandJoint;
}

void Place(SceneObject& object, const ZoCleanCharacterRig::Offset& offset) {
    object.SetLocalPosition(offset.position);
    object.SetLocalRotation(offset.rotation);
    object.SetLocalScale(offset.scale);
}

/// The meshes alone, without the places that the model gives them.
void ShowRawMeshes(SceneObject& weapon) {
    // Each copy sits directly below the weapon, which drops the offsets of the nodes in between.
    // The original is switched off, or the mesh would be drawn twice.
    for (MeshRenderer* renderer : weapon.AllBelow<MeshRenderer>(Among::All)) {
        if (!renderer->mesh) continue;
        SceneObject& raw = SceneObject::Make("RawMesh_" + renderer->Owner().Name(), &weapon);
        auto& copy = raw.Add<MeshRenderer>();
        copy.mesh = renderer->mesh;
        copy.SetMaterials(renderer->Materials());
        copy.castsShadows = renderer->castsShadows;
        copy.receivesShadows = renderer->receivesShadows;
        renderer->SetEnabled(false);
    }
}

}  // namespace

// Fails before the component is added, so an actor without a ready rig gets no mount.
bool ZoCleanWeaponMount::TryApply(SceneObject* actor, Appearance equipment, std::string& error) {
    error.clear();
    auto* rig = actor ? actor->Get<ZoCleanCharacterRig>() : nullptr;
    if (!rig || !rig->IsReady()) {
        error = actor ? "Clean character rig is not ready" : "Actor is null";
        return false;
    }
    auto& mount = actor->GetOrAdd<ZoCleanWeaponMount>();
    mount.rig_ = rig;
    return mount.Apply(equipment, error);
}

// If mounting throws, applied_ stays false and equipment_ already holds the new items, so the same
// call made again does not take the early return but mounts anew.
bool ZoCleanWeaponMount::Apply(Appearance equipment, std::string& error) {
    try {
        EnsurePlugs();
        const bool same = ItemAt(equipment, RightHand) == ItemAt(equipment_, RightHand) &&
                          ItemAt(equipment, LeftHand) == ItemAt(equipment_, LeftHand);
        // Equal items are not enough: a new model root or an exchanged bone leaves the old anchors
        // in the wrong place.
        if (applied_ && modelRoot_ == rig_->ModelRoot() && same && HandsUnchanged(equipment)) return true;
        Clear();
        applied_ = false;
        equipment_ = std::vector<std::uint32_t>(equipment.begin(), equipment.end());
        // A list that ends before entry 7 mounts neither hand, even if entry 6 is there, and still
        // counts as applied.
        if (equipment_.size() > LeftHand) {
            MountOne(equipment_[RightHand], false);
            MountOne(equipment_[LeftHand], true);
        }
    } catch (const DataError& fault) {
        error = fault.what();
        return false;
    }
    // Who sits or lies dead stays so.
    const auto* sitter = Owner().Get<Sitter>();
    if ((!sitter || !sitter->IsSitting()) && !SameIgnoringCase(rig_->IdleActionName(), "dead2"))
        rig_->SetIdleAction("breath");
    modelRoot_ = rig_->ModelRoot();
    applied_ = true;
    return true;
}

/// Where a weapon hangs: on the holder, and the drawn bone moves it.
struct ZoCleanWeaponMount::Grip {
    SceneObject *bone = nullptr, *holder = nullptr;
    ZoCleanCharacterRig::Offset offset{};
    // The holder or plug belongs to an authored socket, for which MountOne turns GripFrame by 180
    // degrees about y.
    bool authored = false;
};

// Bone and holder are the same object, so the weapon moves by parentage and needs no follower.
// Without a socket the empty Grip makes MountOne throw.
ZoCleanWeaponMount::Grip ZoCleanWeaponMount::VisibleGrip(int joint) const {
    const auto found = rig_->TryResolveVisibleSocket(joint);
    if (!found) return {};
    return {found->bone, found->bone, found->offset, found->authored};
}

// The holder is a joint of the rig, preferably its socket, such as "ZO_SOCKET_7" for joint 7,
// while the drawn bone is a separate object that a follower must track. For a mirrored weapon the
// right hand's socket decides about authored, because its plug was made for that hand.
ZoCleanWeaponMount::Grip ZoCleanWeaponMount::JointGrip(int joint, bool mirrored) const {
    SceneObject* body = rig_->TryResolveJoint(joint);
    if (!body) return {};
    const auto authored = [&](int at) { return rig_->TryResolveJoint("ZO_SOCKET_" + std::to_string(at)); };
    SceneObject* own = authored(joint);
    return {rig_->TryResolveVisibleGripJoint(joint),
            own ? own : body,
            {},
            (mirrored ? authored(RightHandJoint) : own) != nullptr};
}

// All checks come before the first object is made, so a DataError thrown here leaves no half-built
// weapon. Item 0 is an empty hand.
void ZoCleanWeaponMount::MountOne(std::uint32_t item, bool left) {
    if (!item) return;
    const std::string id = std::to_string(item), stem = WeaponStem(item);
    if (stem.empty()) throw DataError("No client weapon visual for item " + id);
    const auto plug = EnsurePlugs().find(LowerInvariant(stem));
    if (plug == EnsurePlugs().end()) throw DataError("No authored plug for " + stem);
    if (!ZoAsyncResourceCache::Load<ObjectTemplate>(WeaponPath(stem)))
        throw DataError("Weapon GLB is not imported as Node: " + stem);
    const int kind = ZoWeaponTypeCatalog::KindOf(item);
    // These kinds are checked for data like the others but not shown. Their Hand stays empty, so
    // OnAfterAnimation passes over it.
    if (std::find(std::begin(HiddenKinds), std::end(HiddenKinds), kind) != std::end(HiddenKinds)) return;
    if (kind == ShieldKind && !left) throw DataError("Shield is in the right-hand slot: " + id);

    const bool ysgar = IsYsgar(rig_->ClassId());
    const int joint = JointFor(item, left, ysgar);
    // A pair of fist daggers has one plug, made for the right hand.
    const bool mirrored = left && !ysgar && joint == LeftHandJoint && plug->second.joint == RightHandJoint &&
                          ZoWeaponTypeCatalog::IsJamadar(item);
    const Grip grip = ysgar ? VisibleGrip(joint) : JointGrip(joint, mirrored);
    if (!grip.bone)
        throw DataError("Missing visible animated socket " + std::to_string(joint) + " for " + stem);
    // A native model may lack a usable plug, since PlaceMesh then leaves the Plug object where it
    // was made.
    if (!plug->second.WellFormed() && !plug->second.nativeCharacter)
        throw DataError("Malformed authored plug for " + stem);

    SceneObject& anchor = SceneObject::Make("CleanWeapon_" + stem, grip.holder);
    Place(anchor, grip.offset);
    SceneObject& frame = SceneObject::Make("GripFrame", &anchor);
    if (grip.authored) frame.SetLocalRotation(HalfTurn);
    SceneObject& plugObject = SceneObject::Make("Plug", &frame);
    PlaceMesh(plugObject, stem, plug->second);
    if (ItemLooks::OnWeapon) ItemLooks::OnWeapon(plugObject, *plugObject.Child("WeaponMesh"), stem, item);
    anchor.SetLayerBelow(Owner().Layer());
    // The flag is the index: false is 0, the right hand, and true is 1, the left.
    hands_[left] = {grip.bone, &anchor, true};
    if (!ysgar)
        anchor.Add<ZoCleanVisibleJointFollower>().ConfigureNative(*rig_, grip.bone, joint, true,
                                                                  mirrored ? RightHandJoint : -1);
}

void ZoCleanWeaponMount::PlaceMesh(SceneObject& plugObject, const std::string& stem, const WeaponPlug& plug) {
    if (plug.WellFormed()) {
        // One size serves all axes, taken from the y scale. With a scale of 1 and a rig of 1.98 m
        // it is 1.98 / 1.8 = 1.1, and a position of (0.1, 0.2, 0.3) becomes (-0.11, 0.22, 0.33).
        const float size = plug.scale[1] * rig_->SourceHeightMeters() / CatalogHeight;
        // The catalog stores a rotation as x, y, z, w, while Quat takes w first. Mirroring in x
        // keeps w and x and negates y and z, to match the negated x of the position.
        Place(plugObject,
              {Vec3(-plug.position[0], plug.position[1], plug.position[2]) * size,
               Quat(plug.rotation[3], plug.rotation[0], -plug.rotation[1], -plug.rotation[2]), Vec3(size)});
    }
    SceneObject& weapon = ZoAsyncResourceCache::Load<ObjectTemplate>(WeaponPath(stem))->Copy(&plugObject);
    weapon.SetName("WeaponMesh");
    if (!plug.nativeCharacter) ShowRawMeshes(weapon);
    Place(weapon, {Vec3(0), HalfTurn, Vec3(1)});
    // The model's own players would move it against the plug. A native model gets its motion back
    // below, from a single idle clip.
    for (ClipPlayer* player : weapon.AllBelow<ClipPlayer>(Among::All)) player->SetEnabled(false);
    for (Animator* animator : weapon.AllBelow<Animator>(Among::All)) animator->SetEnabled(false);
    if (!plug.nativeCharacter) return;
    const auto clips = ZoContentResources::LoadAll<AnimationClip>(WeaponPath(stem));
    Ref<AnimationClip> idle = clips.empty() ? nullptr : clips.front();
    // Going backwards lets the first "breath" in the list win, as it is assigned last. Without one
    // the first clip of all is used.
    for (auto clip = clips.rbegin(); clip != clips.rend(); ++clip)
        if (SameIgnoringCase((*clip)->Name(), "breath")) idle = *clip;
    if (idle) weapon.Add<ZoCleanNativeWeaponAnimation>().Configure(idle);
}

// Must choose joint and bone just as MountOne does; otherwise HandsUnchanged would fail at each
// call and the weapons would be rebuilt each time.
SceneObject* ZoCleanWeaponMount::HoldingBone(std::uint32_t item, bool left) const {
    const bool ysgar = IsYsgar(rig_->ClassId());
    const int joint = JointFor(item, left, ysgar);
    if (!ysgar) return rig_->TryResolveVisibleGripJoint(joint);
    auto socket = rig_->TryResolveVisibleSocket(joint);
    return socket ? socket->bone : nullptr;
}

bool ZoCleanWeaponMount::HandsUnchanged(Appearance equipment) const {
    for (int left = 0; left < 2; ++left) {
        const Hand& hand = hands_[std::size_t(left)];
        const std::uint32_t item = ItemAt(equipment, left ? LeftHand : RightHand);
        if (!item) {
            if (hand.bone || hand.anchor) return false;
            continue;
        }
        const SceneObject* bone = HoldingBone(item, left);
        // A ysgar's anchor belongs on the bone itself, those of other classes below the model
        // root, where the follower carries them.
        const SceneObject* above = IsYsgar(rig_->ClassId()) ? bone : rig_->ModelRoot();
        if (!bone || hand.bone != bone || !hand.anchor || hand.anchor->Parent() != above) return false;
    }
    return true;
}

void ZoCleanWeaponMount::OnAfterAnimation() {
    if (!applied_ || !rig_ || !rig_->IsReady()) return;
    const bool ysgar = IsYsgar(rig_->ClassId());
    for (int left = 0; left < 2; ++left) {
        const Hand& hand = hands_[std::size_t(left)];
        const bool lost = !hand.bone || !hand.anchor;
        // A ysgar's weapon is looked at only when bone or anchor is gone; for the others an
        // inactive bone is also a reason.
        if (!hand.holds || (!lost && (ysgar || hand.bone->ActiveInHierarchy()))) continue;
        const SceneObject* now = HoldingBone(ItemAt(equipment_, left ? LeftHand : RightHand), left);
        // An inactive bone calls for a remount only if another, active one has taken its place.
        // Without this test a hidden figure would be rebuilt at every step.
        if (!lost && (!now || now == hand.bone.Get() || !now->ActiveInHierarchy())) continue;
        std::string error;
        // Apply overwrites equipment_ from its argument, so it is given a separate copy.
        const auto equipment = equipment_;
        // One Apply serves both hands, hence the return. If mounting throws, applied_ stays false
        // and this method rests until a later Apply succeeds.
        if (!Apply(equipment, error)) Log::Warn("CLEAN_WEAPON: {}", error);
        return;
    }
}

// Both models are asked for even if the first is not ready, so neither waits for the other. An
// item without a weapon visual counts as ready; it is Apply that reports it.
bool ZoCleanWeaponMount::TryPrepare(Appearance equipment) {
    Ref<DataAsset> catalog;
    if (!ZoAsyncResourceCache::TryLoad(CatalogPath, catalog)) return false;
    bool ready = true;
    for (int hand : {RightHand, LeftHand}) {
        const std::string stem = WeaponStem(ItemAt(equipment, hand));
        Ref<ObjectTemplate> prefab;
        if (!stem.empty() && !ZoAsyncResourceCache::TryLoad(WeaponPath(stem), prefab)) ready = false;
    }
    return ready;
}

// Resetting the whole Hand also clears holds, so OnAfterAnimation does not take an emptied hand
// for a lost one.
void ZoCleanWeaponMount::Clear() {
    for (Hand& hand : hands_) {
        if (hand.anchor) hand.anchor->Destroy();
        hand = {};
    }
}

void ZoCleanWeaponMount::Reset() { LoadedPlugs().reset(); }

}  // namespace ZoMobile
