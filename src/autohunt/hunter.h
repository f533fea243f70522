#pragma once

#include "autohunt/support.h"

namespace ZoMobile {

struct MagicProcessInfo;

/// Plays the own character while the server has the automatic hunt on: chooses targets around the place where
/// it began, walks up to them, attacks, and walks back. It never starts or stops the mode, and knows no
/// window.
class GenieHunter {
public:
    explicit GenieHunter(const GenieSettings& settings) : settings_(settings) {}
    GenieHunter(const GenieHunter&) = delete;

    /// Each frame, in the client's world. Without a session nothing is hunted.
    void TickCombat(TarrowOnlineSession* session);
    /// The session is another one, or none.
    void LetGo();
    /// The same for good.
    void End();
    /// A way of attacking was switched off.
    void StopAttack(bool alsoWalking);

    // What the server tells of everybody's fights.
    void LeaderAttack(TarrowOnlineSession& session, std::uint16_t attacker, std::uint16_t target);
    void LeaderMagic(TarrowOnlineSession& session, const MagicProcessInfo& magic);
    /// What the player was told, when the server has refused an attack.
    std::optional<std::string> MagicResult(TarrowOnlineSession& session, const MagicProcessInfo& magic);

    bool Running() const { return genieWasActive_; }
    Vec3 Origin() const { return genieOrigin_; }
    /// The own character; null before it is there.
    SceneObject* Player();
    /// Five arrows and three in turn, which only rogues can.
    bool ComboActive(TarrowOnlineSession* session) const;

private:
    struct Modes {
        bool skills = false, basic = false, combo = false;
    };
    struct Action {
        std::uint32_t skill = 0;  ///< 0 is the basic attack
        float reach = 0;
    };

    void Begin(Vec3 at);
    void Fight(const GenieTurn& turn);

    // Whom; hunter_targets.cpp.
    NetworkTarget* ChooseTarget(const GenieTurn& turn);
    NetworkTarget* LeaderTarget(const GenieTurn& turn) const;
    /// The nearest that a blow reaches without a step.
    NetworkTarget* TargetInTheOpen(const GenieTurn& turn, float reach) const;
    bool ValidGenieTarget(const GenieTurn& turn, const NetworkTarget& target) const;

    // How.
    bool IsArmed(const GenieTurn& turn, Modes& modes);
    std::optional<Action> ChooseAction(const GenieTurn& turn, Modes modes, const NetworkTarget& target,
                                       float distance);
    std::optional<Action> SlotAction(const GenieTurn& turn, const NetworkTarget& target,
                                     float distance) const;
    /// How far a skill reaches; nothing when it cannot work on the target from here.
    std::optional<float> ReachOf(const GenieTurn& turn, const ZoSkillCatalog::Skill& skill,
                                 const NetworkTarget& target, float distance) const;
    /// Only spells are left that find no place there.
    bool LacksPlace(const GenieTurn& turn, const NetworkTarget& target, float distance) const;
    void LookUpCombo(const GenieTurn& turn);
    std::optional<Action> ComboAction(const GenieTurn& turn, const NetworkTarget& target) const;
    void Engage(const GenieTurn& turn, Modes modes, NetworkTarget& target);
    void ReturnHome(const GenieTurn& turn);

    const GenieSettings& settings_;
    GenieSupport support_;
    Ref<TargetSelector> selector_;
    Ref<PlayerController> movement_;
    Ref<CombatController> combat_;
    Ref<SkillCasting> casting_;

    bool genieWasActive_ = false, returningHome_ = false;
    Vec3 genieOrigin_{0};
    Ref<SceneObject> homeAnchor_;
    float homeRetryAt_ = 0, nextAttackAt_ = 0, nextTargetSearch_ = 0;

    std::map<std::uint16_t, float> leftAlone_;
    std::uint32_t approachSkill_ = 0;
    std::uint16_t approachTarget_ = 0, leaderTargetId_ = 0;
    float leaderTargetAt_ = 0;

    int toldLack_ = 0;              ///< of supplies: 1 while others serve, 2 when nothing does
    std::uint16_t toldOfMana_ = 0;  ///< the target before which it lacked
    bool threeNext_ = false;
    std::uint32_t combo5Id_ = 0, combo3Id_ = 0;
    float comboLookupAt_ = 0;
};

}  // namespace ZoMobile
