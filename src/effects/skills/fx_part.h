#pragma once

#include <optional>

#include "effects/skills/fx_pools.h"
#include "effects/skills/fx_tables.h"

namespace ZoMobile {

/// How one part of an effect sets out.
struct PartLaunch {
    int effect;
    const SkillFxTables::Part& part;
    Vec3 start;
    Vec3 offset;           ///< the part's own, before the turn
    Quat rotation;         ///< of the whole effect
    SceneObject* anchor;   ///< what it stays with, or null
    SceneObject* heading;  ///< with whom it turns, or null
    std::optional<Vec3> destination;
    float duration;  ///< 0 or less leaves it to the kind of part
};

/// What boards, shapes and emitters share: they wait, stay with an anchor or fly, turn with their owner, and
/// end.
class FxPart : public PooledFx {
protected:
    void Begin(const PartLaunch& launch, float life);
    /// Seconds since its delay; nothing before that, in a world that nobody sees, and once it has ended.
    std::optional<float> Advance();
    /// By how much its owner has turned since it began.
    Quat Turn() const;
    /// `flown` is the share of the way to its destination.
    Vec3 PlaceAt(float age, float flown, const Quat& turn) const;

    /// Empty for a part without.
    const ZoSkillFxPartExtra& Extra() const;

    std::optional<Vec3> destination_;
    Quat rotation_ = NoTurn;
    float delay_ = 0, life_ = 0;

private:
    std::shared_ptr<const ZoSkillFxPartExtra> extra_;
    Ref<SceneObject> anchor_, heading_;
    bool hadAnchor_ = false;
    Vec3 origin_{0}, anchorOffset_{0}, velocity_{0}, acceleration_{0};
    float born_ = 0;
};

}  // namespace ZoMobile
