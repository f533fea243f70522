#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "engine/scene/scene_object.h"

// The older avatar rig: figures that an Animator moves. Nothing in the client starts it; it acts where a
// scene carries its components, or where its entries are called.

namespace ZoMobile {

inline namespace Engine {
class AnimationClip;
class Renderer;
}  // namespace Engine

/// What the older rig asks of the rooms above it. As it stands here it has no effects and no player.
class LegacyHost {
public:
    virtual ~LegacyHost() = default;
    static const LegacyHost& Current();
    /// It has to live from then on.
    static void Use(const LegacyHost& host);

    /// Whether the actor shows the client's own character.
    virtual bool IsOwnPlayer(const SceneObject&) const { return false; }
    /// Tells the client that its character is somebody else, and shows that.
    virtual void RedressOwnPlayer(SceneObject&, std::uint8_t /*race*/, std::uint16_t /*classId*/,
                                  std::span<const std::uint32_t> /*equipment*/) const {}
    virtual bool HasHostileTarget() const { return false; }

    /// Whether a skill has ever moved the actor, and whether one does now.
    virtual bool HasSkillMotions(const SceneObject&) const { return false; }
    virtual bool IsSkillMotionPlaying(const SceneObject&) const { return false; }
    virtual Ref<AnimationClip> MotionClip(std::uint8_t race, int motion) const;

    virtual bool HasOwnEffect(std::uint32_t /*item*/) const { return false; }
    /// Both give the effect's object, or null.
    virtual SceneObject* AttachOwnEffect(SceneObject& /*parent*/, const std::string& /*stem*/,
                                         std::uint32_t /*item*/) const {
        return nullptr;
    }
    virtual SceneObject* AttachElementEffect(SceneObject& /*parent*/, const std::string& /*stem*/,
                                             const std::string& /*element*/) const {
        return nullptr;
    }
    virtual bool IsWindforce(const std::string& /*stem*/) const { return false; }
    /// Whether the object is part of one of those effects.
    virtual bool IsEffect(const SceneObject&) const { return false; }

    enum class Surface { Weapon, Armor };
    /// The glow of a reborn item; any other item takes it off.
    virtual void Glow(Renderer&, std::uint32_t /*item*/, Surface) const {}
};

/// Lets scenes and templates name its components.
void RegisterLegacyRig();
/// Takes them off an actor that has got a figure of today's kind.
void RemoveLegacyRig(SceneObject& actor);
/// The same, with all else that the actor was seen by before: its model, and the sword that came with it.
void RemoveOlderFigure(SceneObject& actor, const SceneObject& todays);

}  // namespace ZoMobile
