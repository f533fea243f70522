/*
 * Keeps one character's hunt settings and moves them between memory and the stored keys. LoadLocal
 * remembers the character's name and reads everything under its prefix; SaveLocal writes back
 * under the same name and does nothing before a load has supplied one. Switch, Slot and TakeClass
 * work in memory only, so their changes last only once SaveLocal has run. On loading, skills that
 * do not fit their kind of slot are dropped.
 */
#include "autohunt/settings.h"

#include <algorithm>
#include <span>

#include "base/settings.h"
#include "catalogs/combat_skill_rules.h"
#include "session/self/kept.h"

namespace ZoMobile {

namespace {

namespace Rules = ZoCombatSkillRules;

// Ties a stored key to its member, so that loading and saving walk one table and cannot disagree.
// Changing a key here abandons the values stored under the old one.
struct Number {
    const char* key;
    int GenieSettings::*value;
};
constexpr Number Numbers[] = {
    {"AttackRange", &GenieSettings::attackRange}, {"ActionRange", &GenieSettings::actionRange},
    {"HpRate", &GenieSettings::hpRate},           {"MpRate", &GenieSettings::mpRate},
    {"PetRate", &GenieSettings::petRate},         {"RecoveryRate", &GenieSettings::recoveryRate}};

/// The stored keys of one character.
struct Keys {
    std::string prefix;

    explicit Keys(const std::string& character) : prefix(KeptUnder(Kept::Hunt, character) + ".") {}
    std::string operator()(std::string_view name) const { return prefix + std::string(name); }
    // With the prefix "P." the name "Attack" and index 0 give "P.Attack0". The index is part of
    // the stored key, so reordering an array reassigns what players have saved.
    std::string operator()(std::string_view name, std::size_t index) const {
        return (*this)(name) + std::to_string(index);
    }
};

void LoadSkills(std::span<std::uint32_t> ids, const Keys& key, const char* name, int slot) {
    // A table that could not be read knows nothing, and must not cost the player all slots.
    const bool checks = !ZoSkillCatalog::Empty();
    for (std::size_t i = 0; i < ids.size(); ++i) {
        // A negative number becomes 0, the empty slot, instead of wrapping to a huge unsigned id.
        ids[i] = std::uint32_t(std::max(Settings::GetInt(key(name, i)), 0));
        const auto* skill = ZoSkillCatalog::TryGet(ids[i]);
        if (checks && (!skill || !GenieSlot::Fits(slot, *skill))) ids[i] = 0;
    }
}

void SaveIds(std::span<const std::uint32_t> ids, const Keys& key, const char* name) {
    for (std::size_t i = 0; i < ids.size(); ++i) Settings::SetInt(key(name, i), int(ids[i]));
}

}  // namespace

// Turns "x_on" into "x_off" and back; the underscore stays in the part that is kept. An id with
// neither ending gives an empty string, which Switch takes as having no twin.
std::string GenieSwitch::Twin(std::string_view id) {
    if (id.ends_with("_on")) return std::string(id.substr(0, id.size() - 2)) + "off";
    return id.ends_with("_off") ? std::string(id.substr(0, id.size() - 3)) + "on" : "";
}

// Only the last five digits count, so 110826 and 210826 both match.
bool GenieSlot::IsGuardSummon(const ZoSkillCatalog::Skill& skill) { return skill.Id % 100'000 == 10'826; }

// Assist slots are asked first, then the run of Used slots from Party on. Each number outside both
// is held to the attack rule, while a party slot looks only at whom the skill is cast on.
bool GenieSlot::Fits(int slot, const ZoSkillCatalog::Skill& skill) {
    if (IsAssist(slot)) return Rules::IsSupport(skill) || IsGuardSummon(skill);
    if (slot < Party || slot >= Party + int(Used)) return Rules::IsAttack(skill);
    return skill.Moral == Rules::OnFriend || skill.Moral == Rules::OnOtherFriend ||
           skill.Moral == Rules::OnPartyMember || skill.Moral == Rules::AroundParty;
}

// An id that was never set counts as off, and asking does not add it to the map.
bool GenieSettings::Flag(std::string_view id) const {
    const auto found = flags.find(id);
    return found != flags.end() && found->second;
}

void GenieSettings::Switch(std::string_view id) {
    const std::string twin = GenieSwitch::Twin(id);
    // One of a pair is always switched on, so pressing it twice changes nothing; an id without a
    // twin flips.
    const bool on = !twin.empty() || !Flag(id);
    flags[std::string(id)] = on;
    if (!twin.empty()) flags[twin] = false;
}

// The attack skills are one array but two runs of slot numbers: the first GenieSlot::Assist of
// them count from Attack, the rest from MoreAttack. The array must therefore hold at least that
// many. The pointer leads into these settings, so writing through it changes them directly; a
// number in no run gives null.
std::uint32_t* GenieSettings::Slot(int number) {
    const std::span attacks(attackSkills);
    const std::pair<int, std::span<std::uint32_t>> runs[] = {
        {GenieSlot::Attack, attacks.first(GenieSlot::Assist)},
        {GenieSlot::Assist, assistSkills},
        {GenieSlot::HpPotion, recoveryItems},
        {GenieSlot::MoreAttack, attacks.subspan(GenieSlot::Assist)},
        {GenieSlot::Party, partySkills}};
    for (const auto& [first, ids] : runs)
        if (number >= first && std::size_t(number - first) < ids.size())
            return &ids[std::size_t(number - first)];
    return nullptr;
}

void GenieSettings::LoadLocal(std::string character) {
    loadedFor = std::move(character);
    const Keys key(loadedFor);
    // One slot number stands for the whole array here, as Fits holds both runs of attack slots to
    // the same rule.
    LoadSkills(attackSkills, key, "Attack", GenieSlot::Attack);
    LoadSkills(assistSkills, key, "Assist", GenieSlot::Assist);
    LoadSkills(partySkills, key, "Party", GenieSlot::Party);
    partyCode = Settings::GetText(key("PtCode"));
    for (std::size_t i = 0; i < recoveryItems.size(); ++i)
        recoveryItems[i] = std::uint32_t(Settings::GetInt(key("Potion", i)));
    // A fresh object supplies the defaults, so a number without a stored value gets the member's
    // initial value.
    const GenieSettings first;
    for (const auto& [name, value] : Numbers) this->*value = Settings::GetInt(key(name), first.*value);

    using namespace GenieSwitch;
    // A stored 0 switches the twin on, which turns the id itself off. Since a paired id is set and
    // not flipped, loading again over existing flags gives the same result. With nothing stored,
    // ReturnHome starts on and the others off.
    for (std::string_view id : {AutoAttack, AutoRecovery, BasicAttack, HpRecovery, MpRecovery, PetRecovery,
                                Assist, PartyLeader, HoldPosition, PartySkill, Combo, AutoParty, ReturnHome})
        Switch(Settings::GetInt(key(id), id == ReturnHome) ? std::string(id) : Twin(id));

    // Kept within 1 to 3 whatever was stored, because the count decides how many rows are in
    // force.
    monsters.targetRows = std::clamp(Settings::GetInt(key("TargetRows"), 1), 1, GenieMonsterList::Most);
    for (std::size_t i = 0; i < monsters.targetFilters.size(); ++i)
        monsters.targetFilters[i] = {
            .ProtoId = std::uint16_t(std::max(Settings::GetInt(key("TProto", i)), 0)),
            .Name = Settings::GetText(key("TName", i)),
            .On = Settings::GetInt(key("TOn", i)) != 0};
}

bool GenieSettings::TakeClass(int id) {
    classId = id;
    bool changed = false;
    for (std::span<std::uint32_t> skills :
         {std::span<std::uint32_t>(attackSkills), {assistSkills}, {partySkills}})
        for (std::uint32_t& skill : skills) {
            const std::uint32_t own = Rules::InClass(skill, id);
            // The exchange stores the class's own id and compares the old one with it. The |=
            // evaluates its right side even when changed is already true, so no later slot is
            // skipped.
            changed |= std::exchange(skill, own) != own;
        }
    return changed;
}

void GenieSettings::SaveLocal() const {
    // Without a name the keys would belong to no character.
    if (loadedFor.empty()) return;
    const Keys key(loadedFor);
    SaveIds(attackSkills, key, "Attack");
    SaveIds(assistSkills, key, "Assist");
    SaveIds(recoveryItems, key, "Potion");
    SaveIds(partySkills, key, "Party");
    Settings::SetText(key("PtCode"), partyCode);
    for (const auto& [name, value] : Numbers) Settings::SetInt(key(name), this->*value);
    Settings::SetInt(key("TargetRows"), std::clamp(monsters.targetRows, 1, GenieMonsterList::Most));
    for (std::size_t i = 0; i < monsters.targetFilters.size(); ++i) {
        const GenieTargetFilter& row = monsters.targetFilters[i];
        Settings::SetInt(key("TOn", i), row.On);
        Settings::SetInt(key("TProto", i), row.ProtoId);
        Settings::SetText(key("TName", i), row.Name);
    }
    // Both halves of a pair are written, though LoadLocal reads just the ids it lists and derives
    // the other half from them.
    for (const auto& [id, on] : flags) Settings::SetInt(key(id), on);
    Settings::Save();
}

}  // namespace ZoMobile
