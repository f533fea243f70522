#pragma once

#include <array>
#include <set>

#include "engine/assets/asset_store.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderers/mesh_renderer.h"

namespace ZoMobile {

/// Draws a map's trees from chunk files, with two materials for all. The scene's own trees stay until their
/// chunk is built, and for good where it has no file.
class ZoTerrainTrees {
public:
    /// For tools: a profile in the place of the player's choice, -1 for none, and how far it is seen.
    static inline int PreviewProfile = -1;
    static inline float PreviewLimit = 300;

    /// None for a map without a whole configuration.
    static std::unique_ptr<ZoTerrainTrees> Create(const std::string& map, const MeshRenderer& ground);
    ~ZoTerrainTrees();

    /// The names of the materials whose renderers it stands in for.
    const std::set<std::string, std::less<>>& Owned() const { return owned_; }
    /// Follows the player's options.
    void Apply();
    void Collect(SceneObject& root);
    /// Builds a little, or all when forced, and chooses the levels.
    void Tick(Vec3 eye, bool force);
    std::string Stats(const Camera& camera) const;

private:
    struct Profile {
        float finest, near, middle, wind, swayRange, glow, shine, cut;
    };
    struct Cell {
        Ref<MeshRenderer> renderer;
        Bounds pivots;
        float height = 0;
        bool bark = false;
        int level = -1;  ///< how many parts are drawn; -1 before that is chosen
    };
    struct Chunk {
        int key = 0;
        Ref<SceneObject> root, container;
        Ref<DataAsset> file;  ///< until it is built
        int built = 0, count = 0;
        std::vector<Cell> cells;
        std::vector<Ref<MeshRenderer>> hidden;
    };

    void ReadLine(std::span<const std::string_view> words);
    Chunk* Known(int key);
    std::string FileOf(int key) const;
    Chunk* Get(int key, SceneObject& root);
    void Build(int budget);
    void AddCell(Chunk& chunk);
    void Level(Cell& cell, Vec3 eye) const;
    static void Release(Chunk& chunk);
    void ReleaseOrphans();
    /// Leaves have smooth borders where pixels have several samples.
    void FollowSamples();

    std::array<Profile, 3> profiles_{{{10, 26, 50, 0, 0, 0.2f, 0, 0.3f},
                                      {18, 42, 75, 0.7f, 35, 0.3f, 0.02f, 0.3f},
                                      {30, 65, 110, 1, 60, 0.4f, 0.04f, 0.32f}}};
    Vec4 size_{8, 2, 0.25f, 10}, wind_{0.85f, 0.53f, 1, 1}, sway_{0.006f, 0.03f, 0.02f, 60},
        tint_{1, 1, 1, 0.06f};
    Vec2 light_{1};
    Vec3 cut_{0.5f, 15, 70};

    std::string map_;
    std::set<std::string, std::less<>> owned_;
    Ref<Material> leaf_, bark_;
    std::vector<Chunk> chunks_;
    std::set<int> missing_;
    Vec4 lod_{0};
    bool shown_ = true, finest_ = false;
    float next_ = 0;
    Vec3 lastEye_{0};
};

}  // namespace ZoMobile
