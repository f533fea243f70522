/*
 * Holds what effects share for drawing: one shader, a material for each look, loaders for pictures
 * and meshes, and the choice of camera. FxMaterial keeps its materials in a table by FxLook and
 * passes the blend factors to the shader as numbers too, because the fog has to work differently
 * for each blend. The mesh reader checks all sizes against the file before it reads a vertex.
 */
#include "effects/fx_drawing.h"

#include <algorithm>
#include <glm/vector_relational.hpp>
#include <map>

#include "catalogs/lazy_table.h"
#include "content/async_cache.h"
#include "core/client_context.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/draw/graphics.h"

namespace ZoMobile {

namespace {

/// One program under all the names by which content knows the shaders of effects.
const Shader& EffectShader() {
    // Registered at the first use and kept from then on. The code compares _SrcBlend and _DstBlend
    // with the numeric values of Blend, so renumbering that enum would silently change how effects
    // fade in fog.
    static const Shader& shader =
        Shader::Register({.name = "ZoMobile/Q5FX",
                          .paths = {"ZoPathosFX/ZOQ5FX", "ZoItemFX/ZoOfficialWeaponFX",
                                    "ZoItemFX/FarholtAll/WeaponFX", "ZoItemFX/FarholtWindforce/WindforceFX"},
                          .properties = {{"_BaseMap", Ref<Texture>()},
                                         {"_BaseColor", Vec4(1)},
                                         {"_SrcBlend", float(Blend::SourceAlpha)},
                                         {"_DstBlend", float(Blend::One)},
                                         {"_ZWrite", 0.0f},
                                         {"_AlphaFromColor", 0.0f}},
                          .code = R"(
vec4 Surface() {
    vec4 color = texture(_BaseMap, Uv);
    color.a *= mix(1.0, max(color.r, max(color.g, color.b)), _AlphaFromColor);
    color *= _BaseColor * Tint;
    if (_SrcBlend == 1.0 && _DstBlend == 0.0) return Fogged(color);
    // Fades in fog instead of taking its colour; where the blend ignores opacity, the colour has to. One that
    // is multiplied with what lies behind it changes nothing when it is white.
    float seen = 1.0 - FogShare();
    bool filters = (_SrcBlend == 2.0 && _DstBlend == 0.0) || (_SrcBlend == 0.0 && _DstBlend == 3.0);
    return vec4(mix(vec3(filters), color.rgb, _SrcBlend == 5.0 ? 1.0 : seen), color.a * seen);
}
)",
                          .order = EffectOrder,
                          .source = Blend::SourceAlpha,
                          .target = Blend::One,
                          .cull = Cull::None,
                          .writesDepth = false});
    return shader;
}

LazyTable<std::map<FxLook, Ref<Material>>> materials;

}  // namespace

Blend BlendOfCode(int code) {
    using enum Blend;
    // The place in the list is the code minus one: code 5 gives SourceAlpha, and 0 or 11 fall
    // through to One.
    constexpr Blend factors[] = {Zero,        One,
                                 SourceColor, OneMinusSourceColor,
                                 SourceAlpha, OneMinusSourceAlpha,
                                 TargetAlpha, OneMinusTargetAlpha,
                                 TargetColor, OneMinusTargetColor};
    return code >= 1 && code <= 10 ? factors[code - 1] : One;
}

// The result is shared by all who ask for the same look. Whoever needs other properties has to
// copy it first, as ZoQ5FxPlayer::SharedMaterial does.
Ref<Material> FxMaterial(const FxLook& look) {
    constexpr int AddedOrder = EffectOrder + 10;
    // A reference to the slot in the table, so the assignment below also stores the material.
    Ref<Material>& material = (*materials)[look];
    if (material) return material;
    material = MakeAsset<Material>(EffectShader());
    material->Set("_SrcBlend", float(look.source));
    material->Set("_DstBlend", float(look.target));
    material->Set("_ZWrite", float(look.writesDepth));
    material->Set("_AlphaFromColor", float(look.alphaFromColor));
    // An order other than 0 wins. Otherwise a target of One is drawn 10 later than the rest.
    material->SetOrder(look.order ? look.order : look.target == Blend::One ? AddedOrder : EffectOrder);
    return material;
}

Ref<Texture> LoadFxPicture(const std::string& path) {
    auto picture = ZoAsyncResourceCache::Load<Texture>(path);
    if (!picture) return nullptr;
    // Has to be set before Prepare, so that the picture is made ready with its smaller copies.
    picture->mipmaps = true;
    Graphics::Prepare(*picture);
    return picture;
}

void RepeatFor(const Mesh& mesh, const Frames& pictures) {
    constexpr float Rounding = 0.01f;
    auto beyond = [](Vec2 uv) {
        // Measures from the middle of the picture, so one comparison covers both edges. 1.005 is
        // 0.505 away and passes as rounding, while 1.2 is 0.7 away and counts as beyond.
        return glm::any(glm::greaterThan(glm::abs(uv - 0.5f), Vec2(0.5f + Rounding)));
    };
    // Pictures are only ever switched to repeating here, never back, because another mesh may
    // share them.
    if (std::ranges::none_of(mesh.Data().uvs, beyond)) return;
    for (const Ref<Texture>& picture : pictures)
        if (picture) picture->wrap = TextureWrap::Repeat;
}

// The file starts with the length of a first block, followed by 28 bytes with the two counts, the
// vertices of 32 bytes and the indices of 2. With a length of 10, 4 vertices and 6 indices it
// needs 10 + 28 + 128 + 12 = 178 bytes; more is allowed.
Ref<Mesh> ReadEffectMesh(ByteSpan file, bool withinSkillLimits) {
    // The sums are done in 64 bits, since a large 32-bit count times 32 would overflow and could
    // slip past the size check.
    constexpr std::int64_t HeaderSize = 28, VertexSize = 32;
    constexpr std::int64_t LongestName = 512, MostVertices = 65'535, MostIndices = 200'000;
    const auto size = std::int64_t(file.size());
    const std::int64_t header = size >= 4 ? ReadAt<std::int32_t>(file, 0) : -1;
    if (header < 0 || (withinSkillLimits && header > LongestName)) throw DataError("mesh name");
    // Must come before the counts are read, as it proves that their bytes lie within the file.
    if (header + HeaderSize > size) throw DataError("mesh bounds");
    const std::int64_t vertices = ReadAt<std::int32_t>(file, std::size_t(header + 12));
    const std::int64_t indices = ReadAt<std::int32_t>(file, std::size_t(header + 16));
    const bool beyond = vertices < 1 || vertices > MostVertices || indices < 3 || indices > MostIndices;
    // Negative counts and those too large for the file are always refused. The fixed limits, and
    // with them the ban on empty meshes, hold only within the skill limits.
    if (vertices < 0 || indices < 0 || (withinSkillLimits && beyond) ||
        header + HeaderSize + vertices * VertexSize + indices * 2 > size)
        throw DataError("mesh bounds");

    ByteReader in(file.subspan(std::size_t(header + HeaderSize)));
    MeshData data;
    for (std::int64_t i = 0; i < vertices; ++i) {
        // The braces matter: they fix the order of the reads from left to right, which parentheses
        // would leave open.
        data.vertices.push_back(Vec3{in.F32(), in.F32(), in.F32()});
        data.normals.push_back(Vec3{in.F32(), in.F32(), in.F32()});
        // The file counts v from the opposite edge, so 0.25 becomes 0.75.
        data.uvs.push_back(Vec2{in.F32(), 1 - in.F32()});
    }
    for (std::int64_t i = 0; i < indices; ++i)
        if (data.indices.emplace_back(in.U16()) >= vertices) throw DataError("mesh index");
    return Mesh::Make(std::move(data));
}

Camera* EffectCamera() {
    Camera* found = ZoClientContext::Camera();
    if (found) return found;
    // Among cameras of equal order the first one found stays. The result is null when none fits,
    // so callers have to check it.
    for (Camera* camera : Camera::All())
        if (&camera->InWorld() == &World::Current() && camera->layers & 1 &&
            (!found || camera->order > found->order))
            found = camera;
    return found;
}

bool Unseen(const Renderer& renderer) { return renderer.Hidden() || !Drawing::Visible(renderer.InWorld()); }

}  // namespace ZoMobile
