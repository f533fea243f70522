#pragma once

#include <array>
#include <deque>
#include <optional>
#include <vector>

#include "core/war_zone.h"
#include "engine/scene/templates.h"

namespace ZoMobile {

/// The war zone's props lie in a grid of chunks. This loads those near the player below its own object, one
/// at a time, and destroys those that were left behind.
class GrestanChunkStreamer final : public Component, public WarZoneScenes {
public:
    static constexpr int GridSide = 8, Cells = GridSide * GridSide;
    static constexpr float CellSize = 256;

    /// Which cells have a chunk. Throws ArgumentError unless there is a flag for each.
    void Configure(const std::vector<bool>& available);
    /// Over the ground; 0 inside it.
    static float DistanceToCell(Vec3 center, int cell);
    /// Null while it is not loaded.
    SceneObject* Chunk(int cell) const { return instances_.at(std::size_t(cell)).Get(); }
    /// Whether a lamp or the like stands there and is hidden, with all that it carries.
    bool Hides(Vec3 place) const;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("availableChunks", availableChunks_);
        field("visibleDistance", authored_.visible);
        field("preloadDistance", authored_.preload);
        field("unloadDistance", authored_.unload);
        field("updateInterval", updateInterval_);
    }
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    /// Between the last two a chunk stays as it is, so that none flickers at a border.
    struct Distances {
        float visible = 100, preload = 135, unload = 185;
    };
    void ApplyPerformanceSettings();
    std::optional<Vec3> TryGetCenter();
    bool Within(int cell, float distance);
    void RefreshAroundPlayer();
    Routine LoadQueuedChunks();
    Routine LoadChunk(int cell);
    void Register(int cell, SceneObject& chunk);

    std::vector<bool> availableChunks_;
    Distances authored_, distances_;
    float updateInterval_ = 0.3f, nextUpdate_ = 0;
    std::array<Ref<SceneObject>, Cells> instances_;
    std::deque<int> loadQueue_;  ///< the first stays until it is done
    RoutineRunner::Handle loader_;
    ObjectTemplate::Copying chunkInstantiation_;
    Ref<SceneObject> player_;
    Subscription settings_;
    bool waitingForInitialSpawn_ = true;
};

}  // namespace ZoMobile
