/*
 * Prepares settings, registrations and content for the terrain tests, and offers helpers to enter
 * a zone, choose a quality tier, aim the camera and find materials by name. Deliver writes into a
 * temporary folder that is mounted as content, so it has to be called before whatever reads the
 * file is loaded. Entering opens a scope that makes the scene's world the current one, which State
 * and Shown rely on, and sets the camera that Look moves.
 */
#pragma once

#include <gmock/gmock.h>

#include "base/files.h"
#include "base/settings.h"
#include "engine/assets/asset_store.h"
#include "engine/draw/drawing.h"
#include "engine/draw/renderers/instanced_renderer.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/physics/physics.h"
#include "quality/automatic/hd_auto.h"
#include "quality/performance_settings.h"
#include "tests/engine/scene/scene_rig.h"
#include "tests/folders.h"
#include "world/register.h"
#include "world/terrain/fast/ground_fast.h"
#include "world/terrain/terrain_hd.h"
#include "world/terrain/terrain_state.h"
#include "world/terrain/under_water.h"

namespace ZoMobile {

/// The client's content, of which a test may replace files before it enters a zone.
class TerrainTest : public SceneTest {
protected:
    TerrainTest() {
        Settings::Reset();
        ZoPerformanceSettings::ResetStatics();
        ZoHdAuto::ResetStatics();
        Drawing::Register();
        RegisterPhysics();
        RegisterWorld();
        ZoGroundFast::Register();
        ZoTerrainHd::Bootstrap();
        UnderWater::Bootstrap();
        AssetStore::Mount(Tests::Assets());
        // Mounted second, so that a delivered file takes the place of the client's file at the
        // same path.
        AssetStore::Mount(delivered_.Path());
        Choose(0, 0);
    }
    ~TerrainTest() override {
        // The world is left while the frame loop and the assets are still there. The folder, being
        // a member, goes only after the store has been reset.
        inside_.reset();
        FrameLoop::Reset();
        AssetStore::Reset();
    }

    template <class Content>
    void Deliver(const std::string& path, const Content& content) {
        Files::Replace(delivered_.Path() / path, content);
    }
    static Ref<DataAsset> Text(std::string_view text) {
        return MakeAsset<DataAsset>(Bytes(text.begin(), text.end()));
    }

    static void Choose(int hd, int grass, const std::function<void(ZoPerformanceOptions&)>& more = nullptr) {
        // Starts from the defaults each time, so nothing of an earlier choice remains; `more` has
        // the last word, even over hd and grass.
        ZoPerformanceOptions options = ZoPerformanceSettings::Defaults();
        options.mapGroundHd = hd;
        options.mapGrass = grass;
        if (more) more(options);
        ZoPerformanceSettings::Set(options, true);
    }

    void Enter(const std::string& name = "World_Arena_Zone48") {
        // The old scope ends before another scene is loaded, and the main camera is looked up only
        // once the new world is current.
        inside_.reset();
        scene = &Scenes::Load(name);
        inside_.emplace(scene->InWorld());
        camera = Camera::Main();
    }
    /// With nothing in it but a camera.
    void EnterEmpty(const std::string& name = "World_Test") {
        inside_.reset();
        scene = &Scenes::Create(name);
        Scenes::SetActive(*scene);
        inside_.emplace(scene->InWorld());
        camera = &SceneObject::Make("Eye").Add<Camera>();
    }
    // Angles are in degrees; a positive pitch looks down.
    void Look(Vec3 from, float yaw, float pitch) {
        camera->Owner().SetPosition(from);
        camera->Owner().SetRotation(FromEuler({pitch, yaw, 0}));
    }

    static ZoTerrainHdState* State() { return World::Current().Find<ZoTerrainHd>()->State(); }
    static MeshRenderer& Thing(const std::string& name, Ref<Material> material,
                               SceneObject* parent = nullptr) {
        auto& renderer = SceneObject::Make(name, parent).Add<MeshRenderer>();
        renderer.SetMaterial(std::move(material));
        return renderer;
    }
    // Makes a new material at each call, so renderers share one only when they are given the same
    // Ref.
    static Ref<Material> Named(const std::string& name, const char* shader = "Lit") {
        auto material = Material::Make(shader);
        material->name = name;
        return material;
    }
    /// The first that is drawn with a material of that name; null for none.
    static Ref<Material> Shown(std::string_view name) {
        for (const Renderer* renderer : Renderer::In(World::Current()))
            for (const auto& material : renderer->Materials())
                if (material && material->name == name) return material;
        return nullptr;
    }
    /// Flat cells of 4 m from the origin on, with texture coordinates over a map of `ofCells`.
    static MeshData Cells(int columns, int rows, int ofCells) {
        MeshData mesh;
        for (int z = 0; z <= rows; ++z)
            for (int x = 0; x <= columns; ++x) {
                const auto at = std::uint32_t(mesh.vertices.size()), line = std::uint32_t(columns + 1);
                mesh.vertices.emplace_back(4 * x, 0, 4 * z);
                mesh.normals.emplace_back(0, 1, 0);
                mesh.uvs.push_back(Vec2(x, z) / float(ofCells));
                // The last column and the last row start no cell. With one column, line is 2 and
                // the triangles of the first cell are 0 2 3 and 0 3 1.
                if (x < columns && z < rows)
                    mesh.indices.insert(mesh.indices.end(),
                                        {at, at + line, at + line + 1, at, at + line + 1, at + 1});
            }
        return mesh;
    }

    Ref<Scene> scene;
    Ref<Camera> camera;

private:
    Files::TemporaryFolder delivered_;
    std::optional<World::Scope> inside_;
};

}  // namespace ZoMobile
