/*
 * Turns a cape's id and its wearer's race into a mesh, a plug and a material. The id's digits pick
 * cloth and pattern, while a shape table and the race make up the mesh's name, which also finds
 * the plug. For tries the plug's mesh, the built name and then the plainest cape, and remembers
 * the name it ended with. MakeMaterial relies on that name to place the clan's mark, so For has to
 * come first.
 */
#include "character/worn/clan/cape_content.h"

#include <map>

#include "base/log.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "content/async_cache.h"

namespace ZoMobile {

namespace {

const std::string Folder = "ZoCapes/";
// Shared by MeshStemFor, which puts it before the number, and SetMarkUv, which takes it off again;
// the two must agree.
constexpr std::string_view MeshStart = "cloak_";

std::vector<TableRow> RowsOf(std::string_view table) {
    auto rows = ReadTable(table);
    if (!rows) Log::Warn("ZOMOBILE_CAPE: {} table missing", table);
    // A missing table becomes an empty one, so the lookups below find nothing and take their
    // fallbacks.
    return std::move(rows).value_or(std::vector<TableRow>());
}

std::map<int, int> LoadShapes() {
    std::map<int, int> shapes;
    // Rows without exactly two numbers are passed over. When a cloak comes twice, the later row
    // wins.
    for (const TableRow& row : RowsOf("ZoCapeShapes"))
        if (const auto cloak = row.TryNumber<int>(0), shape = row.TryNumber<int>(1);
            row.Size() == 2 && cloak && shape)
            shapes[*cloak] = *shape;
    return shapes;
}

std::map<std::string, CapeContent::ClientPlug> LoadPlugs() {
    constexpr std::size_t MeshField = 12, SourceField = 13;
    std::map<std::string, CapeContent::ClientPlug> plugs;
    // Keys are trimmed and lowered, as TryGetPlug lowers what it seeks. A row must reach the mesh
    // field, which may be empty; a row without a source gets "raw".
    for (const TableRow& row : RowsOf("ZoCapePlugs"))
        if (const auto place = PlugPlace::Of(row); place && row.Size() > MeshField)
            plugs[LowerInvariant(Trimmed(row.Text(0)))] = {
                *place, std::string(Trimmed(row.Text(MeshField))),
                std::string(row.Size() > SourceField ? Trimmed(row.Text(SourceField)) : "raw")};
    return plugs;
}

LazyTable<std::map<int, int>> capeShapes{LoadShapes};
LazyTable<std::map<std::string, CapeContent::ClientPlug>> plugs{LoadPlugs};

// Registered on the first call and kept for good. A dye is multiplied by 0.55 for black cloth up
// to 1.15 for white, so light and dark survive. The pattern is laid over the dye and keeps its own
// colours, and the mark goes on top of both. The mark's height is bent in two straight halves, so
// that its middle falls on _MarkMid.
const Shader& CapeShader() {
    static const Shader& shader = Shader::Register({.name = "ZoMobile/ZoCape",
                                                    .paths = {"ZoCapes/ZoCape"},
                                                    .properties = {{"_BaseMap", Ref<Texture>()},
                                                                   {"_PatternTex", Ref<Texture>()},
                                                                   {"_PatternEnabled", 0.0f},
                                                                   {"_CapeTint", Vec4(0, 0, 0, 1)},
                                                                   {"_ClanMarkTex", Ref<Texture>()},
                                                                   {"_MarkEnabled", 0.0f},
                                                                   {"_MarkRect", Vec4(0, 0, 1, 1)},
                                                                   {"_MarkMid", 0.5f},
                                                                   {"_Cull", 0.0f}},
                                                    .code = R"(
vec4 Surface() {
    vec3 color = texture(_BaseMap, Uv).rgb;
    // A dye keeps the folds of the cloth.
    if (_CapeTint.rgb != vec3(0)) color = _CapeTint.rgb * (0.55 + 0.6 * max(color.r, max(color.g, color.b)));
    vec4 pattern = texture(_PatternTex, Uv);
    color = mix(color, pattern.rgb, pattern.a * _PatternEnabled);

    vec2 at = (Uv - _MarkRect.xy) / _MarkRect.zw;
    at.y = at.y < _MarkMid ? 0.5 * at.y / _MarkMid : 1.0 - 0.5 * (1.0 - at.y) / (1.0 - _MarkMid);
    vec4 mark = texture(_ClanMarkTex, at);
    if (at == clamp(at, 0.0, 1.0)) color = mix(color, mark.rgb, mark.a * _MarkEnabled);
    return Fogged(vec4(Lit(color, Facing(), 0.0, 0.0), 1));
}
)",
                                                    .cull = Cull::None});
    return shader;
}

Ref<Texture> LoadPicture(char kind, int number) {
    // Kind c and number 3 give ZoCapes/cloak_c_03. Null when there is no such picture; the callers
    // log it.
    auto picture = ZoAsyncResourceCache::Load<Texture>(fmt::format("{}cloak_{}_{:02}", Folder, kind, number));
    if (picture) picture->mipmaps = true;
    return picture;
}

}  // namespace

int CapeContent::NormalizeCapeRace(int race) {
    // Races 7 to 10 share the meshes of 11 to 14, so 7 becomes 11 and 10 becomes 14. Anything
    // outside 1 to 14 becomes 1.
    if (race >= 7 && race <= 10) return race + 4;
    return race >= 1 && race <= 14 ? race : 1;
}

std::string CapeContent::MeshStemFor(int cloak, std::uint8_t race) {
    // Stays 1 when the table has no row, or one outside 1 to 3.
    int shape = 1;
    if (const auto row = capeShapes->find(cloak); row == capeShapes->end())
        Log::Warn("ZOMOBILE_CAPE: no Cloak.tbl shape for cape={} race={}", cloak, race);
    else if (row->second < 1 || row->second > 3)
        Log::Warn("ZOMOBILE_CAPE: invalid Cloak.tbl shape={} for cape={}", row->second, cloak);
    else
        shape = row->second;
    // The shape is counted from zero before the two digits of the race: shape 2 and race 6 give
    // cloak_106, shape 1 and race 10 give cloak_014.
    return fmt::format("{}{}{:02}", MeshStart, shape - 1, NormalizeCapeRace(race));
}

const CapeContent::ClientPlug* CapeContent::TryGetPlug(std::string_view stem) {
    // The result points into the table and is not the caller's to free.
    const auto row = plugs->find(LowerInvariant(stem));
    return row == plugs->end() ? nullptr : &row->second;
}

CapeContent CapeContent::For(std::int16_t id, std::uint8_t race) {
    const std::string stem = MeshStemFor(CloakOf(id), race);
    // Looked up by the built name, and kept even if another mesh is loaded in the end.
    CapeContent cape{.plug = TryGetPlug(stem)};
    auto load = [&cape](const std::string& name) {
        // Written before the load is known to work, so that meshName is the last name tried and
        // fits the model whenever there is one.
        cape.meshName = name;
        return bool(cape.model = ZoAsyncResourceCache::Load<ObjectTemplate>(Folder + name));
    };
    // The order matters, since the first mesh that loads ends the search. An empty MeshStem goes
    // straight to the built name.
    if ((cape.plug && !cape.plug->MeshStem.empty() && load(cape.plug->MeshStem)) || load(stem)) return cape;
    Log::Warn("ZOMOBILE_CAPE: missing client mesh {} for cape={} race={}", stem, id, race);
    if (!load("cloak_001")) Log::Warn("ZOMOBILE_CAPE: converted cloak mesh missing for cape {}", id);
    return cape;
}

Ref<Material> CapeContent::MakeMaterial(std::int16_t id, const Color& dye) const {
    // Id 10312 is cloak 312, which is cloth 12 with pattern 3. The pattern starts out null and is
    // loaded just for numbers above 0.
    Ref<Texture> cloth = LoadPicture('c', ClothOf(id)), pattern;
    if (!cloth) {
        Log::Warn("ZOMOBILE_CAPE: missing base C_{:02} for id={}", ClothOf(id), id);
        cloth = LoadPicture('c', 1);
    }
    if (PatternOf(id) > 0 && !(pattern = LoadPicture('m', PatternOf(id))))
        Log::Warn("ZOMOBILE_CAPE: missing border M_{:02} for id={}", PatternOf(id), id);

    auto material = MakeAsset<Material>(CapeShader());
    material->Set("_BaseMap", cloth);
    material->Set("_PatternTex", pattern);
    // Switches the pattern off when it is absent or failed to load, so the cape is drawn with its
    // cloth alone.
    material->Set("_PatternEnabled", pattern ? 1.0f : 0.0f);
    material->Set("_CapeTint", dye);
    SetMarkUv(*material, meshName);
    return material;
}

void CapeContent::SetMarkUv(Material& material, std::string_view meshName) {
    struct Lines {
        float top, bottom, middle;  ///< from the picture's upper edge
    };
    // Heights of the mark's edges and middle. They have to fit how each kind of mesh is laid out
    // on the picture.
    constexpr Lines OnShort{0.25f, 0.5f, 0.375f}, OnLong{0.13769f, 0.44942f, 0.27112f},
        OnYsgar{0.16861f, 0.59162f, 0.38755f};
    // The number comes back out of the name, cloak_106 being 106. A name of another form gives 0
    // and so the short layout.
    const std::int64_t number =
        meshName.starts_with(MeshStart) ? ParseInteger(meshName.substr(MeshStart.size())).value_or(0) : 0;
    // Races 6 and 14 in the first two shapes. In the third they are 206 and 214 and take the long
    // layout.
    const bool ysgar = number == 6 || number == 14 || number == 106 || number == 114;
    const auto [top, bottom, middle] = ysgar ? OnYsgar : number > 99 ? OnLong : OnShort;
    // The lines count from the upper edge but the rectangle from the lower, hence 1 - bottom. The
    // short layout gives a start of 0.5, a height of 0.25 and a middle of 0.125 / 0.25 = 0.5,
    // which bends nothing; the long one has its middle at about 0.57.
    material.Set("_MarkRect", Vec4(0.25f, 1 - bottom, 0.5f, bottom - top));
    material.Set("_MarkMid", (bottom - middle) / (bottom - top));
}

}  // namespace ZoMobile
