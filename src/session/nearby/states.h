#pragma once

#include <deque>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct PlayerSpawnInfo;

/// An effect that the server plays on somebody.
struct WorldEffectInfo {
    std::uint16_t UserId = 0;
    std::uint32_t SkillId = 0;
    std::uint32_t Serial = 0;  ///< never twice in a session
    double ReceivedAt = 0;     ///< seconds since start
};

/// How characters in view act, and the clicks on NPCs and things of the world.
class StatesFamily {
public:
    explicit StatesFamily(SessionLink& link) : link_(link) {}

    /// Skill of the own transformation, 0 when none.
    std::uint32_t OwnTransformSkillId() const { return ownTransformSkillId_; }
    /// As the server told them last; 1 and 0 for a character that looks as always.
    std::uint32_t OwnAbnormal() const { return ownAbnormal_; }
    std::uint8_t OwnInvisibility() const { return ownInvisibility_; }
    void ForgetOwnLook();
    /// How far off hidden players are seen, in units; 0 when they are not.
    float StealthDetectRadius() const { return stealthDetectRadius_; }
    void ClearStealthDetection() { stealthDetectRadius_ = 0; }
    /// The newest 64, oldest first.
    const std::deque<WorldEffectInfo>& RecentWorldEffects() const { return recentWorldEffects_; }
    void ForgetWorldEffects() { recentWorldEffects_.clear(); }

    bool SendEmote(std::uint32_t emote);
    /// False when the server could not be told.
    bool SendRestState(bool sitting);
    /// Talks to an NPC; what it has to offer comes as messages of their own.
    bool RequestNpcEvent(std::uint16_t npcId);
    /// Uses a gate, an anvil or another thing of the world.
    bool RequestObjectEvent(std::uint16_t eventId, std::uint16_t npcId);
    /// The NPC last talked to, 0 for none.
    std::uint16_t LastClickedNpcId() const { return clickedNpcs_.empty() ? 0 : clickedNpcs_.back(); }
    /// All that were talked to in this zone, each once, the last one last.
    const std::vector<std::uint16_t>& ClickedNpcs() const { return clickedNpcs_; }
    void ForgetClickedNpc() {
        clickedNpcs_.clear();
        OnNpcForgotten();
    }
    std::uint16_t LastObjectEventId() const { return lastObjectEventId_; }

    /// It may tell of changes that nobody was told of, such as those while the connection was lost.
    void TakeOwnRecord(const PlayerSpawnInfo& record);

    void HandleAttack(ByteSpan payload);
    void HandleStateChange(ByteSpan payload);
    void HandleStealthDetect(ByteSpan payload);
    void HandleEffect(ByteSpan payload);

    /// Attacker and target of a basic attack, …
    Event<std::uint16_t, std::uint16_t> OnPlayerAttacked;
    /// … and then the same with its result.
    Event<std::uint16_t, std::uint16_t, std::uint8_t> OnPlayerAttackResolved;
    /// The own character fights another player.
    Event<> OnPlayerFight;
    /// 1 standing, 2 sitting.
    Event<std::uint16_t, std::uint8_t> OnPlayerRestChanged;
    /// Kind 3 a transformation, 7 invisibility, with its value.
    Event<std::uint16_t, std::uint8_t, std::uint32_t> OnPlayerVisualStateChanged;
    Event<std::uint16_t, std::uint32_t> OnPlayerEmote;
    Event<const WorldEffectInfo&> OnWorldEffect;
    /// What an NPC had offered counts no more: the character is elsewhere, or has a new connection.
    Event<> OnNpcForgotten;

private:
    void TakeState(std::uint16_t userId, std::uint8_t kind, std::uint32_t value);

    SessionLink& link_;
    std::uint32_t ownTransformSkillId_ = 0, ownAbnormal_ = 1;
    std::uint8_t ownInvisibility_ = 0;
    float stealthDetectRadius_ = 0;
    std::deque<WorldEffectInfo> recentWorldEffects_;
    std::uint32_t lastWorldEffectSerial_ = 0;
    std::vector<std::uint16_t> clickedNpcs_;
    std::uint16_t lastObjectEventId_ = 0;
};

}  // namespace ZoMobile
