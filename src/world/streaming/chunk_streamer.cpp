/*
 * Keeps the chunks of a grid map loaded around the player and destroys those far away. OnFrame
 * refreshes at intervals: distant chunks go, near ones join loadQueue_, and a single loader
 * routine works through it one cell at a time. Loading spans many frames, so the distance is
 * checked again after the waits. Until the player has arrived at the server's spawn place, that
 * place is the centre. Configure must name the available cells, or nothing loads.
 */
#include "world/streaming/chunk_streamer.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "base/clock.h"
#include "base/log.h"
#include "content/content_resources.h"
#include "core/client_context.h"
#include "engine/platform/device.h"
#include "engine/scene/preload.h"
#include "quality/map_quality.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "world/atmosphere/weather/weather_preview.h"
#include "world/streaming/prop_culling.h"
#include "world/terrain/terrain_hd.h"

namespace ZoMobile {

namespace {

std::string PathOf(int cell) {
    constexpr int side = GrestanChunkStreamer::GridSide;
    // The cell number counts along z first: with a side of 8, cell 19 is Chunk_2_3.
    return fmt::format("GrestanChunks/Chunk_{}_{}", cell / side, cell % side);
}

Vec2 OnGround(Vec3 place) { return {place.x, place.z}; }

/// A template loads what it names at once, on the main thread; after this it finds it all there.
Routine ReadAhead(std::string path, Preload& parts) {
    const auto file = ZoContentResources::LoadAsync<SceneFile>(path);
    while (!file.Done()) co_await NextFrame();
    if (const auto read = file.Result()) parts.Add(read->objects);
    for (parts.Advance(); !parts.Done(); parts.Advance()) co_await NextFrame();
}

}  // namespace

void GrestanChunkStreamer::Configure(const std::vector<bool>& available) {
    if (available.size() != Cells) throw ArgumentError("Grestan chunk availability must contain 64 entries.");
    availableChunks_ = available;
}

float GrestanChunkStreamer::DistanceToCell(Vec3 center, int cell) {
    const Vec2 corner = Vec2(cell / GridSide, cell % GridSide) * CellSize, at = OnGround(center);
    // Measures to the nearest point of the cell's square, so it is 0 inside and height plays no
    // part. If cells were 100 wide, x = 130, z = 50 would be 30 from cell 0.
    return glm::distance(at, glm::clamp(at, corner, corner + CellSize));
}

bool GrestanChunkStreamer::Hides(Vec3 place) const {
    // Plain conversion to int would round -0.5 to 0 and take a place outside the grid for one in
    // the first column.
    const int column = int(std::floor(place.x / CellSize)), row = int(std::floor(place.z / CellSize));
    if (std::min(column, row) < 0 || std::max(column, row) >= GridSide) return false;
    const SceneObject* chunk = Chunk(column * GridSide + row);
    const auto* culling = chunk ? chunk->Get<GrestanPropCulling>() : nullptr;
    return culling && culling->HidesDecor(place);
}

void GrestanChunkStreamer::OnCreated() {
    availableChunks_.resize(Cells);
    if (Device::Current().phone) {
        authored_ = {64, 88, 118};
        updateInterval_ = 0.45f;
    }
    ApplyPerformanceSettings();
}

void GrestanChunkStreamer::OnEnabled() {
    settings_ = Listen(ZoPerformanceSettings::Changed, [this] { ApplyPerformanceSettings(); });
}
void GrestanChunkStreamer::OnDisabled() { settings_.End(); }

void GrestanChunkStreamer::ApplyPerformanceSettings() {
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    const float view = options.viewDistance;
    // Unloading starts well beyond preloading, so a player walking to and fro at a border does not
    // load and destroy a chunk in turns. A view of 60 gives 60, 95 and 145.
    distances_ = options.enabled ? Distances{view, view + 35, view + 85} : authored_;
    for (const auto& chunk : instances_)
        if (auto* culling = chunk ? chunk->Get<GrestanPropCulling>() : nullptr)
            culling->Configure(distances_.visible);
    // Lets the new distances take effect in the next frame.
    nextUpdate_ = 0;
}

/// On entry the player's object still stands where the scene has it, so the server's place counts until it is
/// there.
std::optional<Vec3> GrestanChunkStreamer::TryGetCenter() {
    constexpr float Arrived = 12;
    const GameSession& client = GameSession::Current();
    if (!player_) player_ = ZoClientContext::FindTagged("Player");
    std::optional<Vec3> spawn;
    if (const auto& session = client.ActiveSession(); session && session->Zones().HasServerSpawnPosition())
        spawn = session->Zones().ServerSpawnPosition();
    if (!player_) return spawn;
    if (!waitingForInitialSpawn_ || !spawn) return player_->Position();
    // Nothing here sets the flag again, so from the next call on the player's own position counts.
    if (client.IsOnlineConfirmed && glm::distance(OnGround(player_->Position()), OnGround(*spawn)) < Arrived)
        waitingForInitialSpawn_ = false;
    return spawn;
}

bool GrestanChunkStreamer::Within(int cell, float distance) {
    const auto center = TryGetCenter();
    return center && DistanceToCell(*center, cell) <= distance;
}

void GrestanChunkStreamer::OnFrame() {
    if (Clock::UnscaledTime() < nextUpdate_) return;
    nextUpdate_ = Clock::UnscaledTime() + updateInterval_;
    RefreshAroundPlayer();
}

void GrestanChunkStreamer::RefreshAroundPlayer() {
    const auto center = TryGetCenter();
    if (!center) return;
    for (int cell = 0; cell < Cells; ++cell) {
        if (!availableChunks_[std::size_t(cell)]) continue;
        const float distance = DistanceToCell(*center, cell);
        if (SceneObject* chunk = Chunk(cell)) {
            if (distance <= distances_.unload) continue;
            chunk->Destroy();
            ZoMapQuality::MarkDirty();
        } else if (distance <= distances_.preload && std::ranges::count(loadQueue_, cell) == 0) {
            loadQueue_.push_back(cell);
        }
    }
    if (!loader_.Active() && !loadQueue_.empty()) loader_ = Start(LoadQueuedChunks());
}

Routine GrestanChunkStreamer::LoadQueuedChunks() {
    while (!loadQueue_.empty()) {
        const int cell = loadQueue_.front();
        // The player may have moved on while the cell was waiting.
        const bool wanted = Within(cell, distances_.preload);
        if (wanted) co_await LoadChunk(cell);
        // Removed only after loading; sooner, a refresh in the meantime would find neither chunk
        // nor entry and queue the cell again.
        loadQueue_.pop_front();
        if (wanted) co_await NextFrame();
    }
}

Routine GrestanChunkStreamer::LoadChunk(int cell) {
    // Lives as long as this routine, so what was read ahead stays held while the template is
    // loaded and copied.
    Preload parts;
    co_await ReadAhead(PathOf(cell), parts);
    const auto load = ZoContentResources::LoadAsync<ObjectTemplate>(PathOf(cell));
    while (!load.Done()) co_await NextFrame();
    const Ref<ObjectTemplate> pattern = load.Result();
    if (!pattern) co_return Log::Warn("ZOMOBILE_GRESTAN_CHUNK_MISSING: {}", PathOf(cell));
    // Tested against the unload distance, so a chunk just outside the preload range is still
    // finished.
    if (!Within(cell, distances_.unload)) co_return;

    if (auto* manager = ZoPerformanceManager::Instance()) manager->MarkVisualLoading();
    // Kept in a member so that OnDestroyed can reach a copy that has no place in instances_ yet.
    chunkInstantiation_ = pattern->CopyLater(&Owner());
    while (!chunkInstantiation_.Done()) co_await NextFrame();
    // Emptying the member passes the chunk on to this routine.
    SceneObject* chunk = std::exchange(chunkInstantiation_, {}).Result();
    if (!chunk) co_return;
    if (Within(cell, distances_.unload))
        Register(cell, *chunk);
    else
        chunk->Destroy();
}

void GrestanChunkStreamer::Register(int cell, SceneObject& chunk) {
    instances_[std::size_t(cell)] = &chunk;
    ZoTerrainHd::MapRootLoaded(chunk);
    ZoWeatherPreview::RegisterMapRoot(chunk);
    // ApplyPerformanceSettings reaches only chunks already registered, so a new one gets the
    // current distance here.
    if (auto* culling = chunk.Get<GrestanPropCulling>()) culling->Configure(distances_.visible);
    ZoMapQuality::MarkDirty();
    ZoMapQuality::Apply();
    Log::Info("ZOMOBILE_GRESTAN_CHUNK_LOADED: {}", PathOf(cell));
}

void GrestanChunkStreamer::OnDestroyed() {
    // The loader stops first, so it cannot register another chunk while the rest are being
    // destroyed.
    loader_.Stop();
    if (SceneObject* unregistered = std::exchange(chunkInstantiation_, {}).Result()) unregistered->Destroy();
    for (const auto& chunk : instances_)
        if (chunk) chunk->Destroy();
}

}  // namespace ZoMobile
