#pragma once

#include <string_view>

#include "engine/scene/component.h"
#include "engine/scene/space.h"

namespace ZoMobile {

/// Whatever moves an actor about: the own character as well as others.
struct IWalker {
    virtual ~IWalker() = default;
    virtual bool IsMoving() const = 0;
    /// Turns it at once; degrees.
    virtual void FaceImmediately(float yaw) = 0;
};

/// Walks the own character; `control` does that. This is how the rooms below know that character, find it,
/// hold it back and put it somewhere.
class LocalPlayer : public Component, public IWalker {
public:
    static constexpr std::string_view Tag = "Player";
    /// That of the current client, or null. Cheap enough for each frame.
    static LocalPlayer* Find();

    /// While true, nothing moves the character: it sits, trades or has lost its connection.
    bool MovementLocked = false;
    /// Lets go of whom it follows.
    virtual void StopGenieMovement() = 0;
    /// Puts it there at once; it does not fall on.
    virtual void PlaceAt(Vec3 position) = 0;
};

}  // namespace ZoMobile
