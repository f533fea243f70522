/*
 * Gives the parts of a model materials made from costume pictures. Fix walks the renderers and
 * their materials, ResolveTexture looks for a picture for each, from exact file names down to mere
 * guesses, and SharedMaterial turns it into one material for all who use it. Such a material must
 * not be changed for one model alone, as its other wearers would show the change too.
 */
#include "world/entities/npcs/npc_materials.h"

#include <map>

#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "world/entities/npcs/npc_costumes.h"

namespace ZoMobile {

using NpcCostumes::LoadDisk;
using NpcCostumes::LoadDiskRoot;

namespace {

using Folder = std::span<const Ref<Texture>>;

// Tried in this order; the first token found both in the key and in a picture's name decides.
constexpr std::string_view PartTokens[] = {
    "head", "face",  "helmat", "helmet", "hair", "hear", "body",  "upper", "lower", "armor",  "hand", "hands",
    "foot", "foots", "feet",   "feets",  "leg",  "wing", "wings", "tail",  "horn",  "weapon", "back"};

LazyTable<std::map<std::uint64_t, Ref<Material>>> materialsByTexture;

bool Has(std::string_view text, std::string_view part) { return text.find(part) != std::string_view::npos; }

std::string LastName(std::string_view path) {
    return LowerInvariant(path.substr(path.find_last_of("/\\") + 1));
}

std::string Sanitize(std::string_view name) {
    // Not found is the largest number and so passes the test, and the whole name stays.
    // Mob/Wolf_Body.001 (Instance) ends up as wolf_body.
    if (const auto copied = name.find(" (Instance)"); copied > 0) name = name.substr(0, copied);
    std::string last = LastName(name);
    if (const auto dot = last.rfind('.'); dot > 0) last = last.substr(0, dot);
    return std::string(Trimmed(last));
}

/// Cannons and towers number their parts. Empty for all other models.
std::string FixedFile(const std::string& stem, std::string_view rendererName) {
    // Taken from the raw name, because Sanitize would cut the number off: a cw_symboltower01 part
    // ending in .1 is part 1 and gets _middledtf. Without a number it is part 0.
    const auto dot = rendererName.rfind('.');
    const auto part =
        dot == std::string_view::npos ? 0 : ParseInteger(rendererName.substr(dot + 1)).value_or(0);
    if (stem == "obj_free_canon_aurenth") return stem + "_base";
    if (stem == "obj_free_canon_dorvak") return stem + (part == 2 ? "_po" : "_base");
    if (stem == "obj_war_tower") return stem + "_body";
    if (stem == "cw_symboltower01")
        return stem + (part == 0 ? "_topsdtr" : part == 1 ? "_middledtf" : "_bottomdf");
    return "";
}

Ref<Texture> MatchByToken(Folder textures, const std::string& key) {
    // An empty key is contained in every name and would match the first picture.
    if (key.empty()) return nullptr;
    const std::string plainKey = Replaced(key, "_high", "");
    // Whole names go before tokens, with _high ignored: wolf_body_high fits mob_wolf_body. The
    // other way round, a picture's name within the key counts only for keys of three letters or
    // more.
    for (const auto& texture : textures) {
        const std::string name = LowerInvariant(texture->name), plain = Replaced(name, "_high", "");
        if (name == key || plain == plainKey || Has(name, plainKey) ||
            (plainKey.size() > 2 && Has(plainKey, plain)))
            return texture;
    }
    for (std::string_view token : PartTokens)
        if (Has(key, token))
            for (const auto& texture : textures)
                if (ContainsIgnoringCase(texture->name, token)) return texture;
    return nullptr;
}

/// Always finds one.
Ref<Texture> MatchByPartIndex(Folder textures, std::size_t part) {
    // Needs at least one picture; this one is the answer when all are collision pictures.
    Ref<Texture> found = textures.front();
    for (const auto& texture : textures) {
        // Collision pictures take no number. With a, collision and b, part 0 gets a, part 1 gets
        // b, and any higher part gets b too, as the last one.
        if (ContainsIgnoringCase(texture->name, "collision")) continue;
        found = texture;
        if (part-- == 0) break;
    }
    return found;
}

Ref<Texture> WormTexture(const std::string& stem, const std::string& part) {
    if (auto texture = LoadDiskRoot("worm" + part)) return texture;
    if (auto texture = LoadDisk(stem, "Mob_worm_" + part + "_high")) return texture;
    return LoadDisk(stem, "worm" + part);
}

// A mesh with tints of its own counts as coloured even without a picture, so Fix leaves its
// material alone when no costume fits.
bool IsColored(const Renderer& renderer, const Material& material) {
    const auto* skin = dynamic_cast<const SkinnedRenderer*>(&renderer);
    const auto* rigid = dynamic_cast<const MeshRenderer*>(&renderer);
    const Mesh* mesh = skin ? skin->mesh.Get() : rigid ? rigid->mesh.Get() : nullptr;
    return material.MainPicture() || (mesh && !mesh->Data().tints.empty());
}

}  // namespace

Ref<Texture> ZoNpcModelMaterials::ResolveTexture(const std::string& stem, std::string_view materialName,
                                                 std::string_view rendererName, Folder folder,
                                                 std::size_t part) {
    const std::string m = Sanitize(materialName), r = Sanitize(rendererName);
    for (const std::string& file : {FixedFile(stem, rendererName), m, m + "_high", "mob_" + m,
                                    "Mob_" + m + "_high", r, r + "_high", stem + "_" + m, stem + "_" + r})
        if (auto texture = LoadDisk(stem, file)) return texture;
    for (const std::string& file : {m, r})
        if (auto texture = LoadDiskRoot(file)) return texture;
    if (folder.empty())
        return Has(stem, "worm") ? WormTexture(stem, Has(m, "head") || Has(r, "head") ? "head" : "body")
                                 : nullptr;
    // The material's name says more about the costume than the part's, and the stem comes last;
    // only then does the bare number decide.
    for (const std::string& key : {m, r, stem})
        if (auto texture = MatchByToken(folder, key)) return texture;
    return MatchByPartIndex(folder, part);
}

Ref<Material> ZoNpcModelMaterials::SharedMaterial(const Ref<Texture>& texture) {
    // A reference into the map, so that the assignment below also stores the new material for the
    // next wearer.
    Ref<Material>& material = (*materialsByTexture)[texture.Id()];
    if (material) return material;
    material = Material::Make("Lit");
    material->Set("_BaseMap", texture);
    material->Set("_BaseColor", texture ? Vec4(1) : Vec4(0.55f, 0.52f, 0.48f, 1));
    material->Set("_Cull", float(Cull::None));
    material->Set("_Smoothness", 0.08f);
    return material;
}

void ZoNpcModelMaterials::Fix(SceneObject& model, std::string_view givenStem) {
    const std::string stem = LastName(givenStem.empty() ? model.Name() : givenStem);
    Folder folder = NpcCostumes::FolderTextures(stem);
    if (folder.empty()) folder = NpcCostumes::FolderTexturesFuzzy(stem);
    std::size_t number = 0;
    for (Renderer* renderer : model.AllBelow<Renderer>(Among::All)) {
        std::vector<Ref<Material>> materials = renderer->Materials();
        for (std::size_t i = 0; i < materials.size(); ++i) {
            if (!materials[i]) continue;
            // The number only matters for MatchByPartIndex. Renderer 2 with two materials asks for
            // parts 2 and 3, and renderer 3 starts at 3 again.
            const auto texture =
                ResolveTexture(stem, materials[i]->name, renderer->Owner().Name(), folder, number + i);
            if (texture || !IsColored(*renderer, *materials[i])) materials[i] = SharedMaterial(texture);
        }
        renderer->SetMaterials(std::move(materials));
        ++number;
    }
}

}  // namespace ZoMobile
