#pragma once

#include <map>

#include "autohunt/monster_list.h"
#include "catalogs/skill_catalog.h"

namespace ZoMobile {

/// Switches go by the ids of their buttons. Each has a twin that ends in "_off" and says the opposite.
namespace GenieSwitch {
inline constexpr std::string_view AutoAttack = "btn_auto_attack_on";
inline constexpr std::string_view AutoRecovery = "btn_auto_recovery_on";  ///< only kept
inline constexpr std::string_view BasicAttack = "btn_auto_r_attack_on";
inline constexpr std::string_view HpRecovery = "btn_hp_recovery_on";
inline constexpr std::string_view MpRecovery = "btn_mp_recovery_on";
inline constexpr std::string_view PetRecovery = "btn_pet_recovery_on";  ///< only kept
inline constexpr std::string_view Assist = "btn_assist_on";
inline constexpr std::string_view PartyLeader = "btn_party_leader_on";
inline constexpr std::string_view HoldPosition = "btn_hold_position_on";
inline constexpr std::string_view PartySkill = "btn_party_skill_on";
inline constexpr std::string_view Combo = "btn_combo35_on";
inline constexpr std::string_view AutoParty = "btn_auto_party_on";
inline constexpr std::string_view ReturnHome = "btn_return_home_on";

/// The "_off" of an "_on" and the other way round; empty for any other id.
std::string Twin(std::string_view id);
}  // namespace GenieSwitch

/// The windows name a slot by one number.
namespace GenieSlot {
inline constexpr int Attack = 0, Assist = 12, HpPotion = 24, MpPotion = 26, MoreAttack = 30, Party = 40;
/// The hunt uses so many of each kind; further ones are only kept.
inline constexpr std::size_t Used = 8;

inline bool IsPotion(int slot) { return slot >= HpPotion && slot <= MpPotion; }
inline bool IsAssist(int slot) { return slot >= Assist && slot < HpPotion; }
/// Whether a skill is of the slot's kind.
bool Fits(int slot, const ZoSkillCatalog::Skill& skill);
bool IsGuardSummon(const ZoSkillCatalog::Skill& skill);
}  // namespace GenieSlot

/// All that the player has said about how to hunt. It is kept for each character.
struct GenieSettings {
    std::array<std::uint32_t, 18> attackSkills{};
    std::array<std::uint32_t, 12> assistSkills{};
    std::array<std::uint32_t, 8> partySkills{};
    std::array<std::uint32_t, 3> recoveryItems{};  ///< for HP, unused, for MP
    std::string partyCode;
    // Metres and percents. What is stored is taken as it is, so they may be any number.
    int attackRange = 20, actionRange = 60;
    int hpRate = 50, mpRate = 60, petRate = 50, recoveryRate = 50;
    GenieMonsterList monsters;
    std::map<std::string, bool, std::less<>> flags;
    std::string loadedFor;  ///< the character; nothing is saved without one
    int classId = 0;        ///< whose skills stand in the slots

    bool Flag(std::string_view id) const;
    /// What a click on a switch does: it is set and its twin cleared. One without a twin flips.
    void Switch(std::string_view id);

    /// Null for a number that names no slot.
    std::uint32_t* Slot(int number);
    std::uint32_t CurrentSkill(int number) { return Slot(number) ? *Slot(number) : 0; }

    void LoadLocal(std::string character);
    void SaveLocal() const;
    /// Skills of an earlier class become those of this one, where it has them. True when there were any.
    bool TakeClass(int id);
};

}  // namespace ZoMobile
