#pragma once

#include <array>
#include <string>

#include "base/json.h"
#include "base/object.h"

namespace ZoMobile {
inline namespace Engine {

enum class HumanBone {
    Hips,
    Chest,
    UpperChest,
    Neck,
    Head,
    LeftUpperArm,
    LeftLowerArm,
    LeftHand,
    RightUpperArm,
    RightLowerArm,
    RightHand,
    LeftUpperLeg,
    LeftLowerLeg,
    LeftFoot,
    RightUpperLeg,
    RightLowerLeg,
    RightFoot,
    Count
};

/// Says which bone of a model has which role in a human body. A file ends in .avatar.json, and names the
/// bones: { "bones": { "Hips": "Pelvis", "LeftHand": "LeftWrist" } }. That of a thing names none.
class Avatar final : public Object {
public:
    Avatar(std::string name, const JsonValue& json);

    const std::string& Name() const { return name_; }
    /// Empty for a role that no bone has.
    const std::string& NameOf(HumanBone bone) const { return bones_[std::size_t(bone)]; }
    bool IsHuman() const { return !NameOf(HumanBone::Hips).empty(); }
    /// Half a body is neither a human nor a thing.
    bool IsValid() const { return IsHuman() || bones_ == decltype(bones_){}; }

private:
    std::string name_;
    std::array<std::string, std::size_t(HumanBone::Count)> bones_;
};

}  // namespace Engine
}  // namespace ZoMobile
