/*
 * Chooses and dresses the ready-made model for race 12 in class group 1. MatchingPrefab hands out
 * its template when the equipment fits the table of pairs, and Apply shows, for each pair, either
 * the bare or the armoured piece below an actor. Apply also puts cut-out materials on the skinned
 * renderers; they are made on first need, one for each renderer name, and then shared.
 */
#include "character/legacy/looks/race12_avatar.h"

#include "base/log.h"
#include "catalogs/lazy_table.h"
#include "character/legacy/looks/armor_variants.h"
#include "content/content_resources.h"
#include "engine/draw/renderers/mesh_renderer.h"

namespace ZoMobile {

namespace {

using namespace Legacy;

// Item ids are compared with their last three digits dropped: 216001007 / 1000 * 1000 gives
// 216001000, so that item counts as the chest.
constexpr struct {
    ArmorSlot slot;
    std::string_view bare, worn;
    std::uint32_t baseId;
} Pairs[] = {{HelmetSlot, "Hair", "Item_216003_Helmet", 216003000},
             {UpperSlot, "Default_Chest", "Item_216001_Chest", 216001000},
             {LowerSlot, "Default_Legs", "Item_216002_Legs", 216002000},
             {GlovesSlot, "Default_Gloves", "Item_216004_Gloves", 216004000},
             {BootsSlot, "Default_Boots", "Item_216005_Boots", 216005000}};

struct Surfaces {
    std::map<std::string, Ref<Material>> byRenderer;
    bool told = false;
};
LazyTable<Surfaces> nativeMaterials;

// Works on the table's own entry, so a material made here is found next time. When the texture
// doesn't load, the entry stays null and a later call tries again.
Ref<Material> MaterialFor(const std::string& renderer) {
    Ref<Material>& material = nativeMaterials->byRenderer[renderer];
    if (material) return material;
    const auto texture = ZoContentResources::Load<Texture>(
        std::string(ZoRace12AvatarAppearance::TextureRoot) + renderer + "_2");
    if (!texture) return nullptr;
    texture->mipmaps = true;
    material = Material::Make("Lit");
    material->name = "ZO_Race12_" + renderer;
    material->Set("_BaseMap", texture);
    material->Set("_Cull", float(Cull::None));
    material->Set("_AlphaClip", 1.0f);
    material->Set("_Cutoff", 0.2f);
    material->SetKeyword("_ALPHATEST_ON", true);
    material->SetOrder(CutOutOrder);
    return material;
}

}  // namespace

Ref<ObjectTemplate> ZoRace12AvatarAppearance::MatchingPrefab(std::uint8_t race, int classGroup,
                                                             Appearance equipment) {
    // The table has no pair for shoulders, so an item there rules the model out.
    if (race != 12 || classGroup != 1 || !HasBothHands(equipment) || equipment[ShoulderSlot]) return nullptr;
    for (const auto& pair : Pairs)
        if (!Matches(equipment[pair.slot], pair.baseId)) return nullptr;
    return ZoContentResources::Load<ObjectTemplate>(ResourcePath);
}

void ZoRace12AvatarAppearance::Apply(SceneObject* actor, Appearance equipment) {
    if (!actor || equipment.size() < ArmorSlots) return;
    ApplyNativeTextures(*actor);
    // Matches accepts an empty slot too, hence the extra test for an item: without it an empty
    // slot would show the armour.
    for (const auto& pair : Pairs)
        SetPair(*actor, pair.bare, pair.worn,
                equipment[pair.slot] && Matches(equipment[pair.slot], pair.baseId));
}

void ZoRace12AvatarAppearance::SetPair(SceneObject& root, std::string_view defaultName,
                                       std::string_view itemName, bool equipped) {
    SceneObject *bare = root.FindBelow(defaultName), *worn = root.FindBelow(itemName);
    // The bare piece is hidden only if there is an armoured one to take its place; otherwise that
    // part of the body would be missing.
    if (bare) bare->SetActive(!(equipped && worn));
    if (worn) worn->SetActive(equipped);
}

void ZoRace12AvatarAppearance::ApplyNativeTextures(SceneObject& actor) {
    const auto skins = actor.AllBelow<SkinnedRenderer>(Among::All);
    int applied = 0;
    for (SkinnedRenderer* skin : skins)
        if (const auto material = MaterialFor(skin->Owner().Name())) {
            skin->SetMaterial(material);
            ++applied;
        }
    if (!std::exchange(nativeMaterials->told, true))
        Log::Info("ZOMOBILE_RACE12_TEXTURES: applied={}/{}", applied, skins.size());
}

}  // namespace ZoMobile
