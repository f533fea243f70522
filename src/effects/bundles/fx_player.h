#pragma once

#include <memory>
#include <string>
#include <vector>

#include "character/worn/item_looks.h"
#include "effects/bundles/fx_bundle.h"
#include "effects/fx_drawing.h"

namespace ZoMobile {

inline namespace Engine {
class BoardRenderer;
}

/// Plays effect bundles below its object: for loot boxes, cosmetics, plugs of NPCs and effects of maps.
class ZoQ5FxPlayer final : public BundlePlayer {
public:
    using Part = ZoQ5FxBundle::Part;

    /// Without `partOffsets` all parts stay at the player; `mirrorZ` is for files whose z points the other
    /// way.
    static ZoQ5FxPlayer& Create(SceneObject& parent, std::string name,
                                const std::vector<std::string>& bundles, bool partOffsets = false,
                                bool mirrorZ = true);
    void Build(std::shared_ptr<const ZoQ5FxBundle> bundle);
    void Restart() override;
    void TickCosmetic(const SceneObject& actor) override;
    void TickParts();
    void AddPathosSmokeTrail(const std::string& color) override;

    static Ref<Material> SharedMaterial(const Ref<Texture>& texture, Blend source, Blend target);
    static Ref<Texture> LoadTexture(const std::string& key);
    /// Up to the first that is missing. The first answer for a key stays, whatever count is asked later.
    static const Frames& LoadFrames(const std::string& key, int count);
    /// None when it is missing. Throws DataError for one that is broken, which is logged the first time.
    static Ref<Mesh> LoadMesh(const std::string& key);
    /// Beyond so many metres from the camera a phone does without boards, and every device without a map's
    /// effects.
    static float Range();

    void OnCreated() override;
    void OnAfterAnimation() override;

private:
    struct Live {
        const Part* part;
        Ref<BoardRenderer> renderer;
        Frames frames;
    };
    void BuildBoard(const Part& part);
    void BuildMesh(const Part& part);
    void BuildParticles(const Part& part);
    SceneObject& AddLive(const Part& part, std::string name, Frames frames, Ref<Mesh> mesh);
    Vec3 PartPosition(const Part& part, float seconds) const;
    void Pose(const Part& part, SceneObject& node, float seconds, const Camera* camera) const;
    static void PoseCosmetic(const Part& part, SceneObject& node, float seconds, const Camera* camera);

    std::vector<std::shared_ptr<const ZoQ5FxBundle>> bundles_;
    std::vector<Live> lives_;
    float startTime_ = 0;
    bool partOffsets_ = false, mirrorZ_ = true, cosmeticAnchorDriven_ = false;
};

}  // namespace ZoMobile
