#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/templates.h"

namespace ZoMobile {

class ZoCleanCharacterRig;

/// The figures of players, one template for each race and class. A template holds "ModelRoot": the skinned
/// figure with its skeleton, bare body parts, "Face" and "Hair".
class ZoCleanCharacterPrefabs {
public:
    /// The resource path; empty with the reason for a class without a figure.
    static std::string TryPath(std::uint8_t race, std::uint16_t classId, std::string& error);
    /// True when the template is loaded, or will never be; ask once a frame.
    static bool TryPrepare(std::uint8_t race, std::uint16_t classId);
    /// None with the reason.
    static Ref<ObjectTemplate> TryLoad(std::uint8_t race, std::uint16_t classId, std::string& error);
    /// Stands a figure with its rig on the actor's ground, as its child "CleanCharacterModel". Null with the
    /// reason; then nothing is left of it.
    static ZoCleanCharacterRig* TryInstantiate(SceneObject* actor, std::uint8_t race, std::uint16_t classId,
                                               std::string& error);
    /// Moves the model so that the lowest point of its pose, not of its boxes, is on the actor's ground.
    static void SeatByPose(SceneObject& model, const SceneObject& actor);
};

}  // namespace ZoMobile
