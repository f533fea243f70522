#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/scene/scene_object.h"
#include "quality/performance_visual.h"

namespace ZoMobile {

class ZoCleanCharacterRig;

/// The light around the hands of whoever wears pathos items. Side 0 is the left hand.
class ZoPathosAppearance final : public Component {
public:
    static constexpr int AfterAnimationOrder = WornThingsOrder;

    static void Apply(SceneObject& actor, std::uint32_t leftItem, std::uint32_t rightItem);
    /// The same item on the same hand costs nothing.
    void Set(int side, std::uint32_t item);
    /// Builds both anew.
    void Refresh();
    SceneObject* Effect(int side) const { return hands_[side].effect.Get(); }

    /// "attack" or "defense"; empty for any other item, as is the colour.
    static std::string Variant(std::uint32_t item);
    static std::string ColorOf(std::uint32_t item);
    /// Plug 1 is the left hand, 2 the right one.
    static std::vector<std::string> PlugBundles(const std::string& variant, const std::string& color,
                                                int plug);

    void OnAfterAnimation() override;

private:
    struct Hand {
        std::uint32_t item = 0;
        Ref<SceneObject> effect, visibleBone;
        bool follows = false;  ///< is carried along that bone, instead of hanging on it
    };

    void Build(int side);
    /// Of a figure without a rig.
    SceneObject* PlainWrist(int side) const;
    bool HandsChanged() const;
    void UpdateSize(Hand& hand);

    std::array<Hand, 2> hands_;
    float appliedSize_ = -1, nextHandCheck_ = 0;
    ZoHiddenCheck hiddenCheck_;
};

}  // namespace ZoMobile
