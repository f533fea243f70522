#pragma once

#include "character/legacy/grips/grip_profile.h"

namespace ZoMobile {

/// How the sockets of a race are turned, by job and the socket's name.
struct ZoClientSocketFrames {
    static constexpr std::string_view ResourcePath = "WeaponGripProfiles/ZoClientSocketFrames";

    /// The job is that of the actor's model, or else that of the class; a row for any job does too.
    static std::optional<Quat> TryGet(const SceneObject* actorRoot, std::uint8_t race, std::uint16_t classId,
                                      std::string_view socket);
    /// What a "Native_12_priest" tells.
    static ZoGripJob RigJob(const SceneObject& root, std::uint8_t race);
};

}  // namespace ZoMobile
