#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/draw/material.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// Plays bundles of effects below its object.
class BundlePlayer : public Component {
public:
    virtual void Restart() = 0;
    /// From the first call on, the owner drives it: each frame, turned and sized as the actor is.
    virtual void TickCosmetic(const SceneObject& actor) = 0;
    /// Smoke that a hand leaves behind: "blue", or another colour's name.
    virtual void AddPathosSmokeTrail(const std::string& color) = 0;
};

/// What items show beyond their models, such as flames and glow; the room of effects fills it in.
struct ItemLooks {
    /// A weapon's model was put on its plug.
    static inline void (*OnWeapon)(SceneObject& plug, SceneObject& model, const std::string& stem,
                                   std::uint32_t item) = nullptr;
    /// A piece of armour was put on, or stands for another item now.
    static inline void (*OnArmor)(SceneObject& piece, std::uint32_t item) = nullptr;

    static inline BundlePlayer& (*PlayBundles)(SceneObject& parent, std::string name,
                                               const std::vector<std::string>& bundles) = nullptr;
    /// Seconds until the last part of a bundle has ended: 0 when one never does, nothing for a bundle that is
    /// missing. There whenever PlayBundles is.
    static inline std::optional<float> (*BundleLength)(const std::string& bundle) = nullptr;
    static inline Ref<Material> (*EffectMaterial)(const Ref<Texture>& picture, Blend source,
                                                  Blend target) = nullptr;
};

}  // namespace ZoMobile
