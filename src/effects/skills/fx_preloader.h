#pragma once

#include <cstdint>

#include "engine/scene/component.h"

namespace ZoMobile {

/// Loads what effects need before they are first played, a small step each frame.
class ZoSkillFxPreloader {
public:
    static void Skill(std::uint32_t skillId);
    /// Each is prepared once. While 64 wait, more are dropped.
    static void Queue(int effect);
    static void Tick();
    static bool Busy();
};

/// One in each client's world: it keeps the loading going, and empties the pools when they are not wanted.
class SkillFxUpkeep final : public Component {
public:
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;
};

}  // namespace ZoMobile
