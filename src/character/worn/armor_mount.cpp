/*
 * Mounts skinned armour on a character's rig and hides the bare body below it. TryApply finds the
 * rig and hands over to Apply, which compares the wanted items with the last ones, shows the bare
 * body again, lets Plan choose a model for each place and has Mount attach it. The mounted pieces
 * are remembered with item and model, so that a piece whose model stays the same is kept when
 * other items change. They belong to one model root; when the rig has another, they are cleared
 * and built anew.
 */
#include "character/worn/armor_mount.h"

#include "base/text.h"
#include "character/character_class.h"
#include "character/rig/character_rig.h"
#include "character/surface_materials.h"
#include "character/worn/armor_models.h"
#include "character/worn/item_looks.h"
#include "engine/draw/animator/animator.h"
#include "engine/draw/models/clip_player.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "quality/hidden_by.h"

namespace ZoMobile {

namespace {

constexpr std::string_view SelectionModel = "SelectionModel";

/// Selection bodies of the Ysgar classes have no names for their parts: their place tells what they are.
int SlotByPlace(const Bounds& box) {
    // The order of the tests matters, as a later one relies on the earlier ones having failed. A
    // box from 0.9 to 1.2 in height and 1.6 wide fails the first three and is slot 4, the gloves;
    // a narrower one would be slot 3. Extents are half sizes, hence the doubling.
    const float top = box.Max().y, bottom = box.Min().y;
    return top > 1.8f ? 1 : bottom > 1.05f ? 0 : top < 0.5f ? 5 : 2 * box.extents.x > 1.5f ? 4 : 3;
}

}  // namespace

bool ZoCleanArmorMount::TryApply(SceneObject* actor, Appearance equipment, std::string& error) {
    error.clear();
    auto* rig = actor ? actor->Get<ZoCleanCharacterRig>() : nullptr;
    if (!rig || !rig->IsReady() || !rig->ModelRoot()) {
        error = actor ? "Clean character rig is not ready for armor" : "Actor is null";
        return false;
    }
    auto& mount = actor->GetOrAdd<ZoCleanArmorMount>();
    // Set before Apply, which takes the model root, race and class from it.
    mount.rig_ = rig;
    return mount.Apply(equipment, error);
}

bool ZoCleanArmorMount::Apply(Appearance equipment, std::string& error) {
    std::array<std::uint32_t, PieceCount> wanted{};
    bool wearing = false;
    for (std::size_t piece = 0; piece < PieceCount; ++piece) {
        wanted[piece] = ItemAt(equipment, ArmorPieces[piece].slot);
        wearing = wearing || wanted[piece];
    }
    SceneObject* root = rig_->ModelRoot();
    // Pieces under the former root are of no use to the new one, so even the same items are
    // mounted again.
    if (modelRoot_ != root) {
        for (int piece = 0; piece < PieceCount; ++piece) Clear(piece);
    } else if (wanted == worn_) {
        // The remembered error is given again, so a failed outfit keeps reporting its failure but
        // is not retried until an item or the root changes.
        error = lastError_;
        return error.empty();
    }
    // Has to precede the calls below, which look for body parts and attach armour under this root.
    modelRoot_ = root;
    worn_ = wanted;

    SetVisualMode(wearing);
    // Everything bare is shown first and Mount hides what it covers, so a piece that fails to
    // mount leaves no hole in the body.
    for (int piece = 0; piece < PieceCount; ++piece) ShowBare(piece, true);
    std::vector<std::string> errors;
    auto planned = Plan(equipment, errors);
    for (int piece = 0; piece < PieceCount; ++piece)
        Mount(piece, std::move(planned[std::size_t(piece)]), errors);
    error = lastError_ = Join(errors, "; ");
    return error.empty();
}

/// Each item shows its own model, or else the piece that belongs to the set of the others.
std::array<ZoCleanArmorMount::Piece, ZoCleanArmorMount::PieceCount> ZoCleanArmorMount::Plan(
    Appearance equipment, std::vector<std::string>& errors) const {
    const int race = ArmorRace(rig_->Race(), rig_->ClassId());
    std::array<Piece, PieceCount> pieces;
    for (int i = 0; i < PieceCount; ++i) {
        Piece& piece = pieces[std::size_t(i)];
        const std::uint32_t item = ItemAt(equipment, ArmorPieces[i].slot);
        if (!item) continue;
        const std::string stem = ArmorStem(item, race);
        // The piece keeps item id 0 here, so the second loop passes over it and does not report it
        // twice.
        if (stem.empty()) {
            errors.push_back("No client armor resource for item " + std::to_string(item));
            continue;
        }
        // Set even if no model follows: an id without a prefab marks a piece that the second loop
        // fills from the family.
        piece.itemId = item;
        if (!BorrowsChest(equipment, i, stem)) piece.prefab = LoadArmor(stem);
        if (piece.prefab) piece.stem = stem;
    }
    std::string family = pieces[ChestPiece].stem;
    for (const Piece& piece : pieces)
        if (family.empty()) family = piece.stem;
    for (int i = 0; i < PieceCount; ++i) {
        Piece& piece = pieces[std::size_t(i)];
        if (!piece.itemId || piece.prefab) continue;
        if (!family.empty()) {
            // From family a_b_10_d the boots, code 50, get a_b_50_d.
            piece.stem = ReplacePieceCode(family, ArmorPieces[i].code);
            piece.prefab = LoadArmor(piece.stem);
        }
        if (!piece.prefab)
            errors.push_back("No imported armor part for item " + std::to_string(piece.itemId) + " race " +
                             std::to_string(rig_->Race()) + " slot " +
                             std::to_string(ArmorPieces[i].inventorySlot));
    }
    return pieces;
}

void ZoCleanArmorMount::Mount(int index, Piece planned, std::vector<std::string>& errors) {
    Piece& mounted = mounted_[std::size_t(index)];
    if (!planned.prefab) return Clear(index);
    // The same model stays in place, and just its look is renewed if the item id differs.
    if (mounted.instance && mounted.prefab == planned.prefab && mounted.stem == planned.stem) {
        if (mounted.itemId != planned.itemId && ItemLooks::OnArmor)
            ItemLooks::OnArmor(*mounted.instance, planned.itemId);
        mounted.itemId = planned.itemId;
        return ShowBare(index, false);
    }
    Clear(index);
    SceneObject& instance = planned.prefab->Copy(modelRoot_.Get());
    instance.SetName("CleanArmor_" + std::to_string(ArmorPieces[index].slot) + "_" + planned.stem);
    ZoCleanSurfaceMaterials::Apply(&instance);
    // The model's own players and animators are stopped, so that they do not move the piece apart
    // from the rig.
    for (ClipPlayer* player : instance.AllBelow<ClipPlayer>(Among::All)) player->SetEnabled(false);
    for (Animator* animator : instance.AllBelow<Animator>(Among::All)) animator->SetEnabled(false);
    std::string error;
    if (!rig_->TryRegisterAdditionalSkins(instance, error)) {
        errors.push_back(planned.stem + ": " + error);
        // Clear has already emptied the entry and the bare part is still shown, so nothing else
        // needs undoing.
        return instance.Destroy();
    }
    if (ItemLooks::OnArmor) ItemLooks::OnArmor(instance, planned.itemId);
    // Recorded after the rig has accepted the skins, so Clear later unregisters a piece that was
    // really registered.
    planned.instance = &instance;
    mounted = std::move(planned);
    ShowBare(index, false);
}

void ZoCleanArmorMount::Clear(int index) {
    // Emptying the entry first makes a second Clear of the same place harmless.
    Piece piece = std::exchange(mounted_[std::size_t(index)], {});
    if (!piece.instance) return;
    // Comes before Destroy, because the rig looks for the skins below the instance.
    if (rig_) rig_->UnregisterSkinsBelow(*piece.instance);
    piece.instance->Destroy();
}

void ZoCleanArmorMount::OnDestroyed() {
    for (int piece = 0; piece < PieceCount; ++piece) Clear(piece);
}

/// Some figures have a body of one piece for the time without armour.
void ZoCleanArmorMount::SetVisualMode(bool wearing) {
    // The switch needs both bodies: for race 2, SelectionModel and BodyPart0_native_2_4. With one
    // of them absent, visibility is left as it is.
    SceneObject* whole = modelRoot_->Child(SelectionModel);
    if (!whole || !modelRoot_->Child("BodyPart0_native_" + std::to_string(rig_->Race()) + "_4")) return;
    whole->SetActive(!wearing);
    for (SceneObject* part : modelRoot_->Children())
        if (StartsIgnoringCase(part->Name(), "BodyPart") || part->Name() == "Face" || part->Name() == "Hair")
            part->SetActive(wearing);
}

// Takes a slot of the appearance, not a piece index; slot 2 has no piece and changes nothing. The
// effect lasts until Apply next shows the bare body.
void ZoCleanArmorMount::HideNativeDefault(int slot) {
    if (!rig_ || !modelRoot_) return;
    for (int piece = 0; piece < PieceCount; ++piece)
        if (ArmorPieces[piece].slot == slot) ShowBare(piece, false);
}

// Needs rig_ and modelRoot_. Ysgar figures with a selection body are matched by the place of each
// mesh, others by the inventory slot that ends the part's name, such as _12 for gloves.
void ZoCleanArmorMount::ShowBare(int index, bool visible) {
    const ArmorPiece& piece = ArmorPieces[index];
    SceneObject* whole = modelRoot_->Child(SelectionModel);
    if (whole && IsYsgar(rig_->ClassId())) {
        for (auto* skin : whole->AllBelow<SkinnedRenderer>(Among::All))
            if (skin->mesh && SlotByPlace(skin->mesh->Box()) == piece.slot)
                skin->Hide(HiddenByArmor, !visible);
        return;
    }
    const std::string ending = "_" + std::to_string(piece.inventorySlot);
    for (SceneObject* part : modelRoot_->Children()) {
        const bool bare = StartsIgnoringCase(part->Name(), "BodyPart") && part->Name().ends_with(ending);
        // Hair has no slot in its name, so it is tied to the helmet here.
        if (!bare && !(index == 0 && part->Name() == "Hair")) continue;
        for (auto* skin : part->AllBelow<SkinnedRenderer>(Among::All)) skin->Hide(HiddenByArmor, !visible);
    }
}

}  // namespace ZoMobile
