/*
 * Puts a loot box on the terrain, gives it a look and an effect, and lets it go after 10.5
 * seconds. Init does this in one pass: it places the owner, adds a trigger, tries the model from
 * the content files, and builds a box of three cubes if that fails. Meshes and materials are
 * static, so later boxes share what an earlier one loaded. Taps and the box's end are passed on
 * through the Opened and Expired callbacks.
 */
#include "world/objects/loot_box.h"

#include <array>

#include "base/clock.h"
#include "base/log.h"
#include "content/content_resources.h"
#include "effects/bundles/fx_player.h"
#include "engine/draw/material.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/shapes.h"
#include "engine/physics/collider.h"
#include "quality/performance_settings.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

namespace {

/// The file counts z and v the other way round.
Ref<Mesh> ReadBoxMesh(ByteSpan file) {
    // A vertex is eight floats of 4 bytes, a triangle three 16-bit indices: 24 vertices and 12
    // triangles need 24 * 32 + 12 * 6 = 840 bytes.
    constexpr std::size_t VertexBytes = 32, TriangleBytes = 6;
    ByteReader in(file);
    // The counts lie 12 bytes past the offset with which the file begins. The second one counts
    // indices, hence the division by 3.
    in.Seek(std::size_t{in.U32()} + 12);
    const std::size_t vertices = in.U32(), triangles = in.U32() / 3;
    in.Skip(8);
    if (vertices * VertexBytes + triangles * TriangleBytes > in.Remaining())
        throw DataError("the mesh is cut short");
    MeshData data;
    for (std::size_t i = 0; i < vertices; ++i) {
        // Braces make the reads run from left to right; in parentheses their order would be open
        // and the coordinates could change places.
        data.vertices.push_back(Vec3{in.F32(), in.F32(), -in.F32()});
        data.normals.push_back(Vec3{in.F32(), in.F32(), -in.F32()});
        data.uvs.push_back(Vec2{in.F32(), 1 - in.F32()});
    }
    for (std::size_t i = 0; i < triangles; ++i) {
        const std::uint32_t a = in.U16(), b = in.U16(), c = in.U16();
        // Negating z mirrors the mesh and would turn its faces inside out; swapping b and c turns
        // them back.
        data.indices.insert(data.indices.end(), {a, c, b});
    }
    auto mesh = Mesh::Make(std::move(data));
    mesh->name = "ItemBox2022";
    return mesh;
}

SceneObject& AddPart(SceneObject& box, const char* name, const Ref<Mesh>& mesh,
                     const Ref<Material>& material) {
    SceneObject& part = SceneObject::Make(name, &box);
    auto& renderer = part.Add<MeshRenderer>();
    renderer.mesh = mesh;
    renderer.SetMaterial(material);
    return part;
}

}  // namespace

void ZoLootBundleWorldObject::Init(std::uint32_t bundleId, Vec3 position) {
    constexpr float LifeSeconds = 10.5f;
    bundleId_ = bundleId;
    Owner().SetPosition(WorldGround::PlaceOnTerrain(position));
    auto& body = Owner().Add<BoxCollider>();
    body.SetTrigger(true);
    body.Set({0, 0.3f, 0}, {0.9f, 0.7f, 0.8f});
    if (!BuildPcBox()) BuildFallbackBox();
    PlayFx();
    Owner().DestroyAfter(LifeSeconds);
}

bool ZoLootBundleWorldObject::BuildPcBox() {
    constexpr double RetrySeconds = 5;
    static Ref<Mesh> mesh;
    static Ref<Material> material;
    static double retryAt = 0;
    if (!mesh && Clock::RealSeconds() >= retryAt) {
        // Set before loading, so after a failure the files are left alone for 5 seconds, and boxes
        // made meanwhile go straight to the fallback.
        retryAt = Clock::RealSeconds() + RetrySeconds;
        const auto file = ZoContentResources::Load<DataAsset>("UI/ZO/itembox_mesh");
        const auto texture = ZoContentResources::Load<Texture>("UI/ZO/itembox2022_b01");
        try {
            if (file && texture) {
                mesh = ReadBoxMesh(file->Data());
                material = Material::Make("SimpleLit");
                material->name = "ZoItemBox2022";
                material->Set("_BaseMap", texture);
                material->Set("_AlphaClip", 1.0f);
                material->Set("_Cutoff", 0.5f);
                material->SetKeyword("_ALPHATEST_ON", true);
            }
        } catch (const std::exception& error) {
            Log::Warn("ZOMOBILE_ITEMBOX: {}", error.what());
        }
    }
    if (!mesh || !material)
        return Log::Warn("ZOMOBILE_ITEMBOX: PC kutu modeli yüklenemedi; yedek kutu çiziliyor."), false;
    AddPart(Owner(), "ClientItemBox", mesh, material);
    return true;
}

void ZoLootBundleWorldObject::BuildFallbackBox() {
    constexpr struct {
        const char* name;
        Vec3 position, scale;
        Rect picture;
    } parts[] = {{"ClientItemBox", {0, 0.39f, 0}, {0.72f, 0.52f, 0.5f}, {0, 0.02f, 0.7f, 0.52f}},
                 {"Lid", {0, 0.7f, 0}, {0.78f, 0.14f, 0.56f}, {0.02f, 0.55f, 0.6f, 0.43f}},
                 {"Latch", {0, 0.58f, 0.26f}, {0.12f, 0.16f, 0.03f}, {0.66f, 0.8f, 0.2f, 0.19f}}};
    static Ref<Material> material;
    static std::array<Ref<Mesh>, std::size(parts)> meshes;
    if (!material) {
        material = Material::Make("Lit");
        material->Set("_BaseMap", ZoContentResources::Load<Texture>("UI/ZO/itembox"));
    }
    for (std::size_t i = 0; i < meshes.size(); ++i) {
        if (!meshes[i]) {
            MeshData cube = Shapes::Cube()->Data();
            // Squeezes the cube's whole 0 to 1 range into the part's piece of the one shared
            // picture. For the lid, (1, 1) becomes (0.02 + 0.6, 0.55 + 0.43) = (0.62, 0.98).
            for (Vec2& uv : cube.uvs) uv = parts[i].picture.Min() + parts[i].picture.Size() * uv;
            meshes[i] = Mesh::Make(std::move(cube));
        }
        SceneObject& part = AddPart(Owner(), parts[i].name, meshes[i], material);
        part.SetLocalPosition(parts[i].position);
        part.SetLocalScale(parts[i].scale);
    }
}

void ZoLootBundleWorldObject::PlayFx() {
    constexpr float FxRepeat = 1.6f, Lingers = 2.5f;
    // Set even when effects are hidden, so the setting is looked at again every 1.6 seconds and
    // not in each frame.
    nextFx_ = Clock::Time() + FxRepeat;
    if (ZoPerformanceSettings::Current().hideSkillFx) return;
    // The old effect fades out under the new one: begun at 0, it is dismissed at 1.6 and gone at
    // 4.1.
    if (fx_) fx_->DestroyAfter(Lingers);
    fx_ = &ZoQ5FxPlayer::Create(Owner(), "ItemBoxFx", {"boxp01"}).Owner();
}

void ZoLootBundleWorldObject::OnFrame() {
    // The id is 0 until Init has run, which keeps effects from starting before the box is placed.
    if (bundleId_ && Clock::Time() >= nextFx_) PlayFx();
}

bool ZoLootBundleWorldObject::OnWorldTap() {
    if (Opened) Opened();
    return true;
}

void ZoLootBundleWorldObject::OnDestroyed() {
    if (Expired) Expired();
}

}  // namespace ZoMobile
