/*
 * Changes how a figure's body parts look according to the equipment it wears. One pass puts bare
 * skins in empty slots, another swaps worn pieces for those of the item's family, and a third
 * passes the items to the host for their glow. The first two sew a skin from another template onto
 * the figure's bones, matched by path, and hide the original renderer. The family pass keeps a
 * state component on the model, so that it works again only when the equipment or the template has
 * changed.
 */
#include "character/legacy/looks/armor_variants.h"

#include <algorithm>

#include "base/log.h"
#include "base/numbers.h"
#include "catalogs/character_models.h"
#include "catalogs/items/equipment_names.h"
#include "character/legacy/legacy_rig.h"
#include "content/content_resources.h"
#include "engine/draw/renderers/mesh_renderer.h"

namespace ZoMobile {

namespace {

using namespace Legacy;

struct Part {
    ArmorSlot slot;
    std::string_view name;
    std::string_view basicCode, exactCode;
    std::string_view item;  ///< in the name of a worn piece
};
// The two codes number the slots differently, so they must not be mixed: _30_0 is the gloves in
// the basic column but the helmet in the exact one.
constexpr Part Parts[] = {{HelmetSlot, "hair", "_50_0", "_30_0", "_helmet"},
                          {UpperSlot, "upper", "_10_0", "_10_0", "_chest"},
                          {LowerSlot, "lower", "_20_0", "_20_0", "_legs"},
                          {GlovesSlot, "hands", "_30_0", "_40_0", "_gloves"},
                          {BootsSlot, "feet", "_40_0", "_50_0", "_boots"}};

bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

/// Whether a name in small letters says in words that it is this part.
bool Names(std::string_view name, const Part& part) {
    // The part's word has to end the name, as in "body_upper"; for hair it may also stand in the
    // middle.
    return name.ends_with("_" + std::string(part.name)) ||
           (part.slot == HelmetSlot && Contains(name, "_hair"));
}

std::vector<SkinnedRenderer*> SkinsOf(const SceneObject& model) {
    return model.AllBelow<SkinnedRenderer>(Among::All);
}

/// Without the folders of its path.
std::string_view FileName(const ObjectTemplate& prefab) { return Split(prefab.Name(), '/').back(); }

/// Hangs skins of other templates on a model's bones.
class Tailor {
public:
    explicit Tailor(const SceneObject& model) {
        // Paths are kept in small letters, so templates that differ just in case still match.
        for (SceneObject* bone : Everything(model)) bones_[LowerInvariant(BonePath(model, *bone))] = bone;
    }
    /// Ours for those of a skin; none unless all are there.
    std::vector<Ref<SceneObject>> BonesFor(const ObjectTemplate& prefab, const SkinnedRenderer& skin) const {
        std::vector<Ref<SceneObject>> bones;
        for (const auto& bone : skin.Bones()) {
            const auto found =
                bone ? bones_.find(LowerInvariant(BonePath(prefab.Root(), *bone))) : bones_.end();
            // One bone that is null or not found gives up the whole skin. The result keeps the
            // source's order, because the mesh refers to its bones by index.
            if (found == bones_.end()) return {};
            bones.emplace_back(found->second);
        }
        return bones;
    }
    static void Sew(SceneObject& object, const SkinnedRenderer& source, std::vector<Ref<SceneObject>> bones,
                    int layer) {
        const SceneObject& from = source.Owner();
        // The source's local placement is copied, so the new object sits under its parent as the
        // source did under its own.
        Place(object, from.LocalPosition(), from.LocalRotation(), from.LocalScale());
        object.SetLayer(layer);
        auto& skin = object.Add<SkinnedRenderer>();
        skin.mesh = source.mesh;
        skin.SetMaterials(source.Materials());
        skin.SetBones(std::move(bones));
    }

private:
    std::map<std::string, SceneObject*> bones_;
};

/// The first of the catalog's that is made for this very race.
Ref<ObjectTemplate> ModelOfFamily(std::uint8_t race, int classGroup, std::string_view family) {
    // An item of no known family has no model to look for, and the caller then leaves the figure's
    // own piece alone.
    if (family.empty()) return nullptr;
    for (const auto* entry : CharacterModelCatalog::Current().ForRace(race, classGroup)) {
        if (entry->race != race || !ContainsIgnoringCase(entry->setName, family)) continue;
        const auto prefab = ZoContentResources::Load<ObjectTemplate>(entry->prefab);
        if (prefab && FileName(*prefab).starts_with("Race")) return prefab;
    }
    return nullptr;
}

void Exchange(SkinnedRenderer& own, const Part& part, const ObjectTemplate& prefab, const Tailor& tailor) {
    const auto skins = SkinsOf(prefab.Root());
    const auto source = std::ranges::find_if(
        skins, [&](auto* skin) { return Contains(skin->Owner().Name(), part.exactCode); });
    if (source == skins.end()) return;
    auto bones = tailor.BonesFor(prefab, **source);
    // This comes before anything is made or hidden, so a skeleton that does not match leaves the
    // own piece showing.
    if (bones.empty()) return;
    // The holder's fixed name is what the next dressing searches for to take the replacement away;
    // the skin's own object below it keeps the source's name.
    SceneObject& holder =
        SceneObject::Make(std::string(ZoExactArmorAppearance::ReplacementName), own.Owner().Parent());
    Tailor::Sew(SceneObject::Make((*source)->Owner().Name(), &holder), **source, std::move(bones),
                own.Owner().Layer());
    own.SetEnabled(false);
}

}  // namespace

// Walks from the bone up to the root, which is left out, and puts each name in front. A number and
// hyphen before a name are cut, and numbered end sites lose their number: "16-LeftHip" below
// "Hips" gives "Hips/LeftHip", and "End_Site.003" gives "End_Site".
std::string Legacy::BonePath(const SceneObject& root, const SceneObject& bone) {
    std::vector<std::string> names;
    for (const SceneObject* each = &bone; each && each != &root; each = each->Parent()) {
        std::string_view name = each->Name();
        if (const auto hyphen = name.find('-'); hyphen != name.npos && ParseInteger(name.substr(0, hyphen)))
            name.remove_prefix(hyphen + 1);
        names.emplace(names.begin(), StartsIgnoringCase(name, "end_site.") ? EndSite : name);
        // Stopping at the hips keeps the objects above them out of the path, so skeletons under
        // different parents can still match.
        if (SameIgnoringCase(name, JointNames[HipsJoint])) break;
    }
    return Join(names, "/");
}

// ---- Bare parts

std::string_view ZoArmorAppearance::PartOf(const SkinnedRenderer& renderer) {
    // The object's name is tried against the whole table before the materials are looked at, so a
    // code in the name wins over a material's wording.
    for (const Part& part : Parts)
        if (renderer.Owner().Name().ends_with(part.basicCode)) return part.name;
    for (const auto& material : renderer.Materials())
        for (const Part& part : Parts)
            if (material && Names(LowerInvariant(material->name), part)) return part.name;
    return "";
}

void ZoArmorAppearance::Apply(SceneObject* actor, const ObjectTemplate* selectedPrefab,
                              const ObjectTemplate* basicPrefab, Appearance equipment) {
    // With the same template on both sides there is nothing to exchange, and a list shorter than
    // the armor slots could not be indexed below.
    if (!actor || !selectedPrefab || !basicPrefab || selectedPrefab == basicPrefab ||
        equipment.size() < ArmorSlots)
        return;
    const auto basics = SkinsOf(basicPrefab->Root());
    const Tailor tailor(*actor);
    // The skins are gathered before the loop, so those sewn on inside it are not visited.
    for (SkinnedRenderer* own : SkinsOf(*actor)) {
        const Part* part = std::ranges::find(Parts, PartOf(*own), &Part::name);
        // An item number other than nought means that the slot is worn, and its skin is left to
        // the other passes.
        if (part == std::end(Parts) || equipment[part->slot]) continue;
        const auto basic = std::ranges::find(basics, part->name, [](auto* skin) { return PartOf(*skin); });
        if (basic == basics.end()) continue;
        auto bones = tailor.BonesFor(*basicPrefab, **basic);
        if (bones.empty()) {
            Log::Warn("ZOMOBILE_ARMOR: basic {} rig does not match {}", part->name, actor->Name());
            continue;
        }
        Tailor::Sew(SceneObject::Make("ZoBasic_" + std::string(part->name), own->Owner().Parent()), **basic,
                    std::move(bones), actor->Layer());
        own->SetEnabled(false);
    }
}

// ---- Parts by family

int ZoExactArmorAppearance::SlotOf(std::string_view name) {
    for (const Part& part : Parts)
        if (Contains(name, part.exactCode)) return part.slot;
    return NoSlot;
}

std::string_view ZoExactArmorAppearance::FamilyOf(std::uint32_t itemId) {
    const std::string name = EquipmentNameCatalog::NameOf(itemId);
    // The first family found in the item's name wins, and the result is the table's own spelling,
    // whatever the case in the name.
    for (std::string_view family : {"Legend Tarrow", "Holy Tarrow", "Drevik", "Shell"})
        if (ContainsIgnoringCase(name, family)) return family;
    return "";
}

void ZoExactArmorAppearance::Apply(SceneObject* model, const Ref<ObjectTemplate>& selectedPrefab,
                                   std::uint8_t race, int classGroup, Appearance equipment) {
    // The underscore after the number keeps race 1 from accepting a "Race12_" file.
    if (!model || !selectedPrefab || equipment.size() < ArmorSlots ||
        !FileName(*selectedPrefab).starts_with(fmt::format("Race{}_", race)))
        return;
    auto& state = model->GetOrAdd<ZoExactArmorState>();
    if (state.Matches(equipment, selectedPrefab)) return;
    while (SceneObject* replacement = model->FindBelow(ReplacementName)) replacement->Destroy();

    // Earlier replacements are destroyed before this search, because their objects keep names with
    // the same codes and could be taken for the figure's own skins.
    std::array<SkinnedRenderer*, ArmorSlots> own{};
    for (SkinnedRenderer* skin : SkinsOf(*model)) {
        const int slot = SlotOf(skin->Owner().Name());
        // The first skin found for a slot stands for it; later ones with the same code are left as
        // they are.
        if (slot == NoSlot || own[std::size_t(slot)]) continue;
        own[std::size_t(slot)] = skin;
        // An earlier dressing may have hidden this skin, so it is shown again before the new
        // choice is made.
        skin->SetEnabled(true);
    }
    if (CharacterModelCatalog::Current().entries.empty()) {
        // Remembering an empty list makes the next comparison fail, so the work is tried again
        // once the catalog has entries.
        state.Remember({}, nullptr);
        return;
    }
    const Tailor tailor(*model);
    const bool wears =
        std::ranges::any_of(Parts, [&](const Part& part) { return equipment[part.slot] != 0; });
    for (const Part& part : Parts) {
        if (!own[part.slot]) continue;
        // As soon as one slot is worn, the own skins of empty slots are hidden: with just a chest
        // piece on, hair, legs, hands and feet go. With nothing worn they stay visible.
        if (!equipment[part.slot])
            own[part.slot]->SetEnabled(!wears);
        else if (auto prefab = ModelOfFamily(race, classGroup, FamilyOf(equipment[part.slot]));
                 prefab && prefab != selectedPrefab)
            Exchange(*own[part.slot], part, *prefab, tailor);
    }
    state.Remember(equipment, selectedPrefab);
}

bool ZoExactArmorState::Matches(Appearance equipment, const Ref<ObjectTemplate>& selected) const {
    // Both lists must reach the number of armor slots before they are compared, and entries after
    // those slots do not count as a change.
    return prefab_ == selected && std::min(itemIds_.size(), equipment.size()) >= ArmorSlots &&
           std::equal(equipment.begin(), equipment.begin() + ArmorSlots, itemIds_.begin());
}

void ZoExactArmorState::Remember(Appearance equipment, const Ref<ObjectTemplate>& selected) {
    itemIds_.assign(equipment.begin(), equipment.end());
    prefab_ = selected;
}

// ---- Glow

int ZoRebirthArmorAppearance::SlotOf(std::string_view anyCase) {
    const std::string name = LowerInvariant(anyCase);
    // Names that start with 2_ or 3_ are read by the exact codes first. So "2_a_30_0" is a helmet,
    // while "a_30_0" falls through to the basic codes and is gloves.
    if (name.starts_with("2_") || name.starts_with("3_"))
        for (const Part& part : Parts)
            if (name.ends_with(part.exactCode)) return part.slot;
    for (const Part& part : Parts)
        if (Contains(name, part.item) || Names(name, part) || name.ends_with(part.basicCode))
            return part.slot;
    return NoSlot;
}

int ZoRebirthArmorAppearance::SlotOfMaterial(const SkinnedRenderer& renderer) {
    for (const auto& material : renderer.Materials())
        if (const int slot = material ? SlotOf(material->name) : NoSlot; slot != NoSlot) return slot;
    return NoSlot;
}

void ZoRebirthArmorAppearance::Apply(SceneObject* actor, Appearance equipment) {
    if (!actor || equipment.size() < ArmorSlots) return;
    for (SkinnedRenderer* skin : SkinsOf(*actor)) {
        int slot = SlotOf(skin->Owner().Name());
        // Materials are asked only when the object's name tells no slot.
        if (slot == NoSlot) slot = SlotOfMaterial(*skin);
        // Empty slots are passed on as well, since an item without a glow is what takes an old one
        // off.
        if (slot != NoSlot)
            LegacyHost::Current().Glow(*skin, equipment[std::size_t(slot)], LegacyHost::Surface::Armor);
    }
}

}  // namespace ZoMobile
