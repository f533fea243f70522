/*
 * Sets up the world in which entity tests run: flat ground, the own character and a
 * NetworkWorldSync bound to the session of the character rig. Tests announce players and monsters
 * through Appear, which calls the session directly, and then let time pass with Frames. Nothing
 * happens in the scene between those calls, so a test decides exactly what falls into one frame.
 */
#pragma once

#include "actors/local_player.h"
#include "base/files.h"
#include "catalogs/lazy_table.h"
#include "content/async_cache.h"
#include "core/game_session.h"
#include "engine/assets/asset_store.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/drawing.h"
#include "engine/physics/collider.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/scene.h"
#include "quality/player_focus.h"
#include "realm/world/wire_records.h"
#include "session/nearby/nearby.h"
#include "session/self/zones.h"
#include "tests/session/self/character_test.h"
#include "world/entities/world_sync.h"
#include "world/terrain/terrain_marker.h"

namespace ZoMobile {

/// Stands for the own character where a test needs no more of it than its place.
struct StandingPlayer final : LocalPlayer {
    bool IsMoving() const override { return false; }
    void FaceImmediately(float) override {}
    void StopGenieMovement() override {}
    void PlaceAt(Vec3 position) override { Owner().SetPosition(position); }
};

/// While it lives, an effect is one board.
struct OneBoard {
    explicit OneBoard(int effect) {
        Files::Replace(content.Path() / "ZoEffects/fx_upgrade_2383.txt",
                       std::to_string(effect) + "\t2\tflash\t1\t1\t0\t0.3\t0\t0\t0\t1\t1\t\t");
        // The caches are emptied after the mount, because a table read earlier would hide the new
        // file. The destructor keeps the same order, so that nothing read from the folder outlives
        // it.
        AssetStore::Mount(content.Path());
        Forget();
    }
    ~OneBoard() {
        AssetStore::Reset();
        Forget();
    }
    static void Forget() {
        LazyTables::ResetAll();
        ZoAsyncResourceCache::Reset();
    }
    Files::TemporaryFolder content;
};

/// A flat world, 10 m high, that follows the session of "Selvora"; the test plays the server. No models are
/// there, so everybody has a placeholder's body.
struct WorldTest : CharacterTest {
    WorldTest() {
        FrameLoop::Reset();
        Drawing::Register();
        StartCanvases();
        GameSession::Current().SetActiveSession(&*rig);
        SceneObject& ground = SceneObject::Make("Ground");
        ground.Add<WorldTerrainMarker>();
        // One square from 0 to 1000 in x and z, made of two triangles.
        ground.Add<MeshCollider>().SetMesh(CollisionMesh::Make(
            {{0, 10, 0}, {0, 10, 1000}, {1000, 10, 1000}, {1000, 10, 0}}, {0, 1, 2, 0, 2, 3}));
        sync = &SceneObject::Make("World").Add<NetworkWorldSync>();
        player = &SceneObject::Make("Player").Add<StandingPlayer>();
        player->PlaceAt({100, 10, 100});
        PlayerFocus::Of(World::Current()).self = &player->Owner();
        // Bound last, when the ground and the own character are in place.
        sync->Bind(*rig);
    }
    ~WorldTest() override {
        FrameLoop::Reset();
        // The rig belongs to the base class, so the session still exists while it is taken out of
        // use here.
        GameSession::Current().SetActiveSession(nullptr);
    }

    // Moves the clock before each step, so Frames(50) is one second at the default length. The
    // count must not be negative, or the loop would run on past zero.
    void Frames(int count, double seconds = 0.02) {
        while (count--) {
            rig.clock.Pass(seconds);
            FrameLoop::Step();
        }
    }
    // By default 5 m from the own character along +x; Monster stands as far away on the other
    // side.
    static PlayerSpawnInfo Player(std::uint16_t id, Vec3 position = {105, 10, 100}) {
        PlayerSpawnInfo info;
        info.UserId = id;
        info.Name = "Player" + std::to_string(id);
        info.Nation = info.Race = 1;
        info.ClassId = 101;
        info.Level = 60;
        info.Position = position;
        info.RestState = 1;
        return info;
    }
    static NpcSpawnInfo Monster(std::uint16_t id, Vec3 position = {95, 10, 100}) {
        return {.NpcId = id, .ProtoId = 7, .PictureId = 7, .Kind = 1, .Name = "Wolf", .Position = position};
    }
    void Appear(const PlayerSpawnInfo& info) { rig->Nearby().OnPlayerSpawned(info); }
    void Appear(const NpcSpawnInfo& info) { rig->Nearby().OnNpcSpawned(info); }

    Ref<NetworkWorldSync> sync;
    Ref<StandingPlayer> player;
};

}  // namespace ZoMobile
