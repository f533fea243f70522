#pragma once

#include <array>
#include <optional>

#include "engine/draw/light.h"
#include "world/terrain/layers/floors.h"
#include "world/terrain/layers/grass.h"
#include "world/terrain/layers/rocks.h"
#include "world/terrain/layers/stones.h"
#include "world/terrain/layers/water.h"
#include "world/terrain/trees/trees.h"

namespace ZoMobile {

/// A map's text "MAP_hd".
struct TerrainConfiguration {
    std::string layerSet = "ground";
    std::array<Vec4, 4> layerTints{Vec4(1), Vec4(1), Vec4(1), Vec4(1)};
    /// Factors: the ground's ambient light and sun, those of grass and stones, and of the classic ground's
    /// values.
    std::array<float, 5> light{1, 1, 1, 1, 1};
    float lightMapHigh = 0.45f;  ///< how much the baked shadows count beside the sun's own
    Vec4 grassTint{1, 1, 1, 0.45f};

    static TerrainConfiguration Read(const DataAsset* file);
};

/// What the high-detail ground has made of one map. Each layer is made when a tier first needs it; its end
/// leaves the scene as it came.
class ZoTerrainHdState {
public:
    static constexpr std::string_view GroundPrefix = "Ground_Farholt_";

    /// The name under which a terrain's assets lie; nothing for a root that is no such terrain.
    static std::optional<std::string> MapKey(const SceneObject& root);
    /// None for a map that has only its classic ground.
    static std::unique_ptr<ZoTerrainHdState> Create(SceneObject& root);
    ~ZoTerrainHdState();

    /// Tier 0 is the classic ground, 1 is for phones, 2 has relief, rocks and the sun's shadows.
    void Apply(int hd, int grassLevel, bool shadows, bool lightGrass);
    void MapRootLoaded(SceneObject& root);
    void Tick();
    void TickTrees(Vec3 eye, bool force);
    /// Grass and stones around the origin; they give way to the actor.
    void Draw(Camera& camera, Vec3 origin, const SceneObject* actor);

    int Tier() const { return tier_; }
    bool HasGrass() const { return grass_ != nullptr; }
    bool HasScatter() const { return grass_ || stones_; }
    bool HasTrees() const { return bool(trees_.made); }

    // For tools.
    void Draw(Camera& camera);
    std::string TreeStats(const Camera& camera) const;
    /// Mode 0 has no trees; from 1 on, the profiles.
    void PreviewTrees(int mode, float limit);

private:
    /// What is looked for once.
    template <class Layer>
    struct Once {
        std::unique_ptr<Layer> made;
        bool tried = false;
        template <class Make>
        void Try(Make make) {
            if (!std::exchange(tried, true)) made = make();
        }
        explicit operator bool() const { return made != nullptr; }
        Layer* operator->() const { return made.get(); }
    };

    bool BuildMaterial(bool high);
    void SetGround(const Ref<Material>& material);
    void ApplyScatter(int grassLevel, bool shadows, bool lightGrass);
    void ApplyDressing();
    void ShadeUnderGrass(int grassLevel, bool lightGrass);
    void ApplySun(bool shadows);
    Light* FindSun() const;

    std::string map_;
    Ref<SceneObject> root_;
    Ref<MeshRenderer> ground_;
    std::vector<Ref<MeshRenderer>> grounds_;
    Ref<Material> original_, material_;
    const Shader* shader_ = nullptr;
    Ref<Texture> splat_, floorMap_, macro_, detail_, layers_;
    TerrainConfiguration configuration_;
    float mapSize_ = 0;
    int tier_ = 0, treePreview_ = -1;

    Ref<Light> sun_;
    bool sunTouched_ = false;
    std::shared_ptr<const ZoTerrainGrid> grid_;
    bool gridTried_ = false;
    std::unique_ptr<ZoTerrainGrass> grass_;
    std::unique_ptr<ZoTerrainStones> stones_;
    Once<ZoTerrainRocks> rocks_;
    Once<ZoTerrainFloors> floors_;
    Once<ZoTerrainTrees> trees_;
    Once<ZoTerrainWater> water_;
};

}  // namespace ZoMobile
