#include "world/entities/players/foot_settle.h"

#include <cmath>
#include <limits>

#include "character/rig/character_rig.h"
#include "character/rig/shown_skins.h"
#include "engine/scene/world.h"
#include "quality/performance_visual.h"

namespace ZoMobile {

namespace {

/// A skin is called after its file, or else the piece that it belongs to is.
bool IsBoot(const SceneObject& skin, const SceneObject& model) {
    for (const SceneObject* part = &skin; part != &model; part = part->Parent())
        if (part->Name().find("_50_") != std::string::npos) return true;
    return false;
}

/// Infinity without boots.
float SoleHeight(const SceneObject& model) {
    float lowest = std::numeric_limits<float>::infinity();
    std::vector<Vec3> vertices;
    for (const SkinnedRenderer* skin : ShownSkins(model)) {
        if (!IsBoot(skin->Owner(), model)) continue;
        skin->ReadPose(vertices);
        const Mat4 toWorld = skin->Owner().ToWorld();
        for (const Vec3& vertex : vertices) lowest = std::min(lowest, TransformPoint(toWorld, vertex).y);
    }
    return lowest;
}

}  // namespace

Routine ZoFootSettle::Settle() {
    co_await Seconds(1.5f);
    const Ref<ZoCleanCharacterRig> rig = Owner().Get<ZoCleanCharacterRig>();
    if (!rig || !rig->IsReady()) co_return;
    // A figure that nobody sees is not posed, and keeps whatever pose it had last.
    auto stands = [&] {
        const auto* visual = Owner().Get<ZoPerformanceVisual>();
        return !rig || (rig->IsAuthoredGripIdle() && InWorld().Shown() && (!visual || visual->Visible()));
    };
    do {
        co_await Until(stands);
        co_await Seconds(0.25f);  // distant ones are posed a few times a second
    } while (!stands());

    const SceneObject* model = Owner().Child("CharacterModel");
    if (!rig || !model) co_return;
    const float scale = std::max(Owner().WorldScale().y, 0.01f);
    const float offset = SoleHeight(*model) - Owner().Position().y;
    if (std::abs(offset) >= 0.01f && std::abs(offset) <= MaxShiftMetres * scale)
        rig->ShiftHip(-offset / scale);
}

}  // namespace ZoMobile
