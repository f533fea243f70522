#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/async/routine.h"
#include "control/skills/arrow_gate.h"
#include "control/skills/repeated_skills.h"
#include "control/skills/running_effects.h"
#include "core/session_follower.h"

namespace ZoMobile {

class NetworkTarget;
class PlayerController;
class TargetSelector;
enum class SessionStage : std::uint8_t;
struct MagicProcessInfo;

/// Casts the own character's skills: sees whether they can be used, walks up to the target, asks the server,
/// and shows at once what will follow. Windows, the hotbar and the automatic hunt call it. It stands on the
/// own character. Times are on the game clock.
class SkillCasting final : public SessionFollower {
public:
    using Skill = ZoSkillCatalog::Skill;

    /// That of the current client; null before its character is there.
    static SkillCasting* Current();

    struct Wish {
        Skill skill;
        std::uint32_t item = 0;  ///< that must be in the bag, for skills of items
        bool onSelf = false;
        std::optional<Vec3> point{};  ///< on the ground, once it was chosen
        /// Nobody pressed it: no walking, no aiming, and fewer notices.
        bool automated = false;
    };
    /// True when something began: the skill, the way to its target, or aiming. A refusal is told to the user.
    bool Use(const Wish& wish);
    bool CastRunning() const { return cast_.skill != 0; }
    /// A cast runs or has just ended; locked walking pauses for it.
    bool LocalCastActive() const;
    /// The character walks off, falls, or has lost its world.
    void CancelLocalCast();
    void CancelApproach(bool stopMoving);
    /// On its way to where a skill can be used.
    bool Approaching() const { return approach_.has_value(); }
    /// The user is choosing the place for a skill.
    bool Aiming() const;
    /// It was pressed a little early, and will be used when its turn has come.
    bool Waits(std::uint32_t skillId) const { return buffered_ && buffered_->wish.skill.Id == skillId; }

    /// All of the own class, with what is unlocked.
    const std::vector<Skill>& Skills() const { return skills_; }
    /// Null for one of another class.
    const Skill* Find(std::uint32_t skillId) const;
    Event<> OnSkillsChanged;

    /// What became of the last skill, for the skill window.
    const std::string& Message() const { return message_; }
    void SetMessage(std::string message);
    Event<> OnMessageChanged;

    const RunningEffects& Effects() const { return effects_; }
    RepeatedSkills& Repeats() { return repeats_; }

    struct Wait {
        float left = 0, whole = 0;  ///< seconds
    };
    /// Until the skill can be used again.
    Wait WaitFor(std::uint32_t skillId) const;

    // ---- For basic attacks and the automatic hunt

    /// Nothing is being cast, and the last action is over.
    bool ActionReady() const;
    /// The same, and the last shot of a basic attack is over, too.
    bool BasicAttackActionReady() const;
    bool RecoveryReady() const;
    bool TryUseGenieSkill(std::uint32_t skillId, bool onSelf, std::uint32_t itemId);
    /// Now, or within so many seconds.
    bool CanUseGenieSkill(std::uint32_t skillId, float within = 0) const;
    static std::optional<float> RangeOf(std::uint32_t skillId, const NetworkTarget* target);
    /// Of any class, such as those that call a pet.
    bool TryUseSelfSkill(std::uint32_t skillId);
    bool TryUseBasicBowAttack();
    std::optional<float> BasicBowRange() const;
    /// What bows shoot without a skill; null when it has not been learned.
    const Skill* BasicBowSkill() const;
    /// Has the items and the mana that a skill uses up; tells the user what is missing.
    bool Affords(const Skill& skill);

    /// Lets the user choose a buff that shall last longer; whoever shows the buffs fills it in.
    static inline std::function<bool()> BeginExtendingBuff;
    /// The current client's character does, while it is transformed and does not hunt.
    static bool DrawsBowSlowly();

    void OnCreated() override;
    void OnFrame() override;

private:
    /// Whom or what a use is aimed at.
    struct Aim {
        NetworkTarget* candidate = nullptr;
        std::uint16_t id = 0;
        bool named = false;  ///< the candidate is the one whom the server is told
        Vec3 point{0};
    };
    using WirePoint = std::array<std::int16_t, 3>;
    /// A skill on its way to the server.
    struct Shot {
        Skill skill;
        std::uint16_t target = 0;
        WirePoint point{};
        std::int16_t projectile = 0;
        bool arrow = false, magic = false;  ///< it flies
        Ref<NetworkTarget> homing;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    void Forget();
    void RefreshSkills();
    struct Known {
        int classId = 0, level = 0;
        std::array<std::uint8_t, 9> points{};
        friend bool operator==(const Known&, const Known&) = default;
    };

    // The decision; skill_casting.cpp.
    static bool IsPotion(const Skill& skill);
    bool ExtendBuff(const Wish& wish);
    bool MayStart(const Wish& wish);
    bool HasWhatItNeeds(const Wish& wish);
    bool IsItsTurn(const Wish& wish);
    bool RefuseRunningBuff(const Wish& wish);
    NetworkTarget* Candidate(const Wish& wish) const;
    bool MustChoosePoint(const Wish& wish) const;
    static bool FliesAtFoe(const Wish& wish, const Aim& aim);
    bool ChoosePoint(const Wish& wish);
    bool TakeAim(const Wish& wish, Aim& aim);
    static bool FitsTarget(const Skill& skill, const NetworkTarget& target);
    bool Sees(const Wish& wish, const Aim& aim);
    bool ArrowMayLeave(const Wish& wish);
    bool Send(const Wish& wish, const Aim& aim);
    void NoteSent(const Shot& shot, std::uint8_t stage, bool free);
    bool Block(const Skill& skill, const char* reason);
    void ShowMotion(const Skill& skill, std::uint8_t stage, bool predicted) const;

    // Walking up, and pressing a little too early; skill_patience.cpp.
    bool StartApproach(const Wish& wish, NetworkTarget& target);
    void TickApproach();
    bool Buffer(const Wish& wish, float readyAt, float window, bool forArrow);
    bool BufferForAction(const Wish& wish);
    void TickBuffer();

    // What follows until the server's last word; skill_flights.cpp.
    Routine CompleteCast(Shot shot);
    void GiveUp(std::uint32_t skill, std::uint16_t target);
    void LaunchArrow(const Shot& shot);
    void LaunchMagic(const Shot& shot);
    Routine CompleteArrow(Shot shot, std::optional<Vec3> fallsAt);
    Routine CompleteMagic(Shot shot, std::optional<Vec3> fallsAt, Ref<SceneObject> seen);
    bool StillPlays(const Ref<TarrowOnlineSession>& session) const;
    bool CastTargetAlive(std::uint16_t target, const Skill& skill) const;
    SceneObject* EffectTarget(int id) const;
    std::optional<Vec3> FallsAt(const Skill& skill, const SceneObject* target) const;
    std::optional<std::uint16_t> FannedOut(Vec3 origin, Vec3 direction, float length) const;
    bool SendFall(const Skill& skill, Vec3 point, std::int16_t projectile);
    bool Request(const Shot& shot, std::uint16_t target, std::uint8_t stage, const WirePoint& point,
                 int projectile) const;

    // What the server says; skill_answers.cpp.
    void Hear(const MagicProcessInfo& magic);
    void HearOwnEffect(const MagicProcessInfo& magic, const Skill& skill);
    void HearOwnStep(const MagicProcessInfo& magic, const Skill* skill);
    void HearRefusal(const MagicProcessInfo& magic);

    bool Hunts() const;
    float CastSeconds(const Skill& skill) const;
    static float ActionDelay(const Skill& skill);
    bool InstantWhileMoving(const Skill& skill) const;
    // Now, or still after so many seconds.
    bool CoolingDown(const Skill& skill, float after = 0) const;
    bool Pending(std::uint32_t skillId, float after = 0) const;
    PlayerController& Walker() const;
    TargetSelector& Selector() const;
    Vec3 At() const;
    friend class RepeatedSkills;

    std::vector<Skill> skills_;
    std::optional<Known> known_;  ///< what the skills were taken for
    std::string message_ = "Skill seç.";
    RunningEffects effects_;
    RepeatedSkills repeats_{*this};
    ArrowGate arrows_;

    std::map<std::uint32_t, float> lastUse_, pending_, magicFlights_;  ///< by skill
    /// Arrows that were seen and casts that have ended, by skill: until when the server may still tell of
    /// them. On a slow line several are on their way.
    std::multimap<std::uint32_t, float> arrowsShown_, givenUp_;
    float nextAction_ = 0, nextPotion_ = 0, nextBasicShot_ = 0, nextSightNotice_ = 0;
    std::uint32_t lastAction_ = 0;  ///< a skill
    std::int16_t nextProjectile_ = 1;

    struct Cast {
        int number = 0;
        std::uint32_t skill = 0;  ///< 0 when nothing is being cast
        std::uint16_t target = 0;
        float startedAt = 0;
        std::optional<float> acknowledgedAt{};
        RoutineRunner::Handle routine{};
    } cast_;
    int casts_ = 0;
    float releasedUntil_ = 0;
    struct Deaf {
        std::uint32_t skill = 0;
        float until = 0;
    };
    Deaf cancelled_, fell_;  ///< skills of which late answers mean nothing

    struct Approach {
        Wish wish;
        Ref<NetworkTarget> target;
        float until = 0;
    };
    std::optional<Approach> approach_;
    struct Buffered {
        Wish wish;
        float at = 0;
        bool forArrow = false;
    };
    std::optional<Buffered> buffered_;
};

}  // namespace ZoMobile
