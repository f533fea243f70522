#pragma once

#include <vector>

#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {

inline namespace Engine {
class Collider;
}

/// Shows what skills have made of a player: a giant, a dwarf, one who blinks, or one who hides. The hidden
/// are ghosts, but for enemies that the user does not detect: of those nothing is left. It rests while there
/// is nothing to show.
class ZoStateVisual final : public Component {
public:
    static constexpr int AfterAnimationOrder = StateVisualsOrder;
    static constexpr float TickSeconds = 0.25f;

    static ZoStateVisual& For(SceneObject& actor) { return actor.GetOrAdd<ZoStateVisual>(); }

    void SetHostile(bool hostile);
    /// 1 and 7 as always, 2 and 6 a giant, 3 a dwarf, 4 blinking; others change nothing.
    void ApplyAbnormal(std::uint32_t value);
    /// Anything but 0 hides.
    void ApplyInvisibility(std::uint8_t value);
    void Refresh();

    void OnEnabled() override { ApplyState(); }
    void OnDisabled() override;
    void OnAfterAnimation() override;

private:
    void ApplyState();
    void Tick();
    /// The user stands near enough to see through its stealth.
    bool Detected() const;
    void SetHidden(bool hidden);
    /// Also what was put on it meanwhile.
    void AssertHidden();
    void SetTargetable(bool on);
    void SetBlobShadow(bool hide);
    void CollectLook();
    void AddLook(const SceneObject& figure);
    /// True once for each change of the number of objects below the actor.
    bool HierarchyChanged();

    float scale_ = 1, wantedScale_ = 1;
    bool blinking_ = false, stealthed_ = false, hostile_ = false, hidden_ = false, blobHidden_ = false;
    float nextTick_ = 0, nextCover_ = 0;
    int hierarchyCount_ = -1;
    std::vector<Ref<Renderer>> look_;  ///< what is drawn as a ghost
    std::vector<Ref<Collider>> disabledColliders_;
};

}  // namespace ZoMobile
