#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "effects/weapons/element_fx.h"

namespace ZoMobile {

class SparkRenderer;

/// The effect of one model of a bow: a shell, a stream of sparks, and for reborn ones a glow of the bow
/// itself.
class ZoFarholtWindforceFx final : public Component {
public:
    static constexpr std::string_view Root = "ZoItemFX/FarholtWindforce/";
    /// A file that asks for more is refused.
    static constexpr int MostEmitters = 64, MostSparks = 1000;

    static bool IsWindforce(std::string_view stem);
    static bool IsEligible(std::uint32_t item);
    /// The effect's object, below the plug, or null.
    static SceneObject* TryAttach(SceneObject& plug, std::uint32_t item);

    /// The pictures of its shell, for an icon; none for an item without the effect.
    static ZoOfficialWeaponFx::UiFrames UiFrames(std::uint32_t item);

    void OnFrame() override { UpdateRebirth(); }
    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    struct RebirthTarget {
        Ref<Renderer> renderer;
        std::vector<Ref<Material>> originals, copies;
    };
    void PrepareRebirth(SceneObject& plug);
    void UpdateRebirth();

    std::vector<Ref<SparkRenderer>> emitters_;
    Bounds bounds_;
    std::vector<RebirthTarget> rebirthTargets_;
    int rebirthMode_ = 0;
    float rebirthBorn_ = 0;
};

}  // namespace ZoMobile
