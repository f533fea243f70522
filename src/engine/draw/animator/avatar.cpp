/*
 * Reads from JSON which bone has which role in a human body; a role that is left out keeps an
 * empty name.
 */
#include "engine/draw/animator/avatar.h"

namespace ZoMobile {
inline namespace Engine {

Avatar::Avatar(std::string name, const JsonValue& json) : name_(std::move(name)) {
    constexpr const char* roles[] = {
        "Hips",         "Chest",    "UpperChest",    "Neck",          "Head",      "LeftUpperArm",
        "LeftLowerArm", "LeftHand", "RightUpperArm", "RightLowerArm", "RightHand", "LeftUpperLeg",
        "LeftLowerLeg", "LeftFoot", "RightUpperLeg", "RightLowerLeg", "RightFoot"};
    // This catches a missing name, not a swapped one: the names must stand in the order of
    // HumanBone.
    static_assert(std::size(roles) == std::size_t(HumanBone::Count));
    for (std::size_t i = 0; i < bones_.size(); ++i)
        if (const JsonValue* bone = json["bones"].Find(roles[i])) bones_[i] = bone->AsString();
}

}  // namespace Engine
}  // namespace ZoMobile
