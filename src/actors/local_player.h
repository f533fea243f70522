#pragma once

#include <cstdint>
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

/// Why the own character may not move. Whoever holds it lets go for this reason alone.
enum class Hold : std::uint8_t { Rest = 1, Death = 2, Connection = 4, Trade = 8, Stall = 16 };
class Holds {
public:
    void Set(Hold reason, bool on) {
        const auto bit = std::uint8_t(reason);
        reasons_ = std::uint8_t(on ? reasons_ | bit : reasons_ & ~bit);
    }
    operator bool() const { return reasons_ != 0; }
    /// For any other reason, too.
    bool Besides(Hold reason) const { return (reasons_ & ~unsigned(reason)) != 0; }

private:
    std::uint8_t reasons_ = 0;
};

/// Walks the own character; `control` does that. This is how the rooms below know that character, find it,
/// hold it back and put it somewhere.
class LocalPlayer : public Component, public IWalker {
public:
    static constexpr std::string_view Tag = "Player";
    /// That of the current client, or null. Cheap enough for each frame.
    static LocalPlayer* Find();

    /// While there is any reason, nothing moves the character.
    Holds MovementLocked;
    /// Lets go of whom it follows.
    virtual void StopGenieMovement() = 0;
    /// Puts it there at once; it does not fall on.
    virtual void PlaceAt(Vec3 position) = 0;
};

}  // namespace ZoMobile
