#pragma once

#include <cstdint>
#include <string>

#include "character/worn/wings/wearer.h"
#include "quality/performance_visual.h"

namespace ZoMobile {

/// The motions of a figure that rests in the air.
enum HoverAction : int { RiseIntoAir = 145, HoverInAir = 146, LeaveAir = 147 };

/// The wings of an actor: they move by what it does.
class ZoWingAppearance final : public Component {
public:
    static constexpr int AfterAnimationOrder = WornThingsOrder;
    struct WingEntry {
        std::string File;
        int Joint = 2;  ///< of the rig
    };

    /// Item 0 is none. The same again costs nothing.
    static void Apply(SceneObject& actor, std::uint32_t item);
    /// Whether it has the wings and the motions to rest in the air.
    static bool CanHover(const SceneObject& actor);
    /// Null for an item that is no wing.
    static const WingEntry* TryGetEntry(std::uint32_t item);

    void Set(std::uint32_t item);
    /// Builds them anew.
    void Refresh();
    bool SupportsHoverRest() const { return entry_.has_value(); }
    ZoWingModel* Wing() const { return wing_.Model(); }

    void OnAfterAnimation() override;
    void OnDestroyed() override { wing_.Clear(); }

private:
    void TryBuild();
    void AttachEffects();
    void ApplyScale();
    WingAction ResolveAction();
    void HideWingAtCamera();

    HungModel wing_;
    Wearer wearer_;
    ZoHiddenCheck hiddenCheck_;
    float movingUntil_ = 0, nextSocketCheck_ = 0, nextComponentLookup_ = 0;
    bool assetMissing_ = false, onlinePlayer_ = false, nearCamera_ = false;
    std::uint32_t itemId_ = 0;
    std::optional<WingEntry> entry_;
};

}  // namespace ZoMobile
