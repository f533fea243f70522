#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {

/// Lets a piece of reborn gear glow: its renderer gets copies of its materials that give light.
class ZoRebirthGlow final : public Component {
public:
    enum SurfaceKind { Weapon, Armor };

    /// Also takes the glow off again, for an item that has none.
    static void Apply(Renderer& renderer, std::uint32_t item, SurfaceKind surface);
    /// 0 none; 1 and 3 pulse, 2 and 4 are steady; 3 and 4 are strong.
    static int ModeOf(std::uint32_t item);
    /// From 0 to 1 and back, every five and a half seconds.
    static float Pulse(float seconds);
    /// For effects that take light like solid things.
    static const Shader& LitShader();

    void OnFrame() override;
    void OnDestroyed() override { Release(); }

    /// What gives the light, shared by all with the same picture and strength.
    struct Baked;

private:
    struct Slot {
        std::shared_ptr<Baked> map;
        float gain = 0;
        std::optional<Vec4> baseColor;  ///< it darkens as the glow rises
    };
    void Set(Renderer& renderer, int mode, SurfaceKind surface);
    void Release();
    void UpdateEmission();

    Ref<Renderer> target_;
    SurfaceKind surface_ = Weapon;
    int mode_ = 0;
    std::vector<Ref<Material>> sourceMaterials_, glowMaterials_;
    std::vector<Slot> slots_;
    float appliedPower_ = -1, nextBakeCheck_ = 0;
};

}  // namespace ZoMobile
