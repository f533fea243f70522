/*
 * Holds the choices for a new character and keeps them consistent. Each choice settles the ones
 * below it: a nation picks a race, a race picks a class, and a class resets the stats from the
 * starting table. Choices that do not fit are refused with false.
 */
#include "login/characters/creation_state.h"

#include <numeric>
#include <string>

#include "base/errors.h"
#include "login/characters/starting_stats.h"

namespace ZoMobile {

static bool IsNation(std::uint8_t nation) { return nation == 1 || nation == 2; }

void ZoCharacterCreationState::Open(std::uint8_t accountNation) {
    // 0 means that the account is not bound and both nations may be chosen; the page then starts
    // with nation 2.
    accountNation_ = IsNation(accountNation) ? accountNation : 0;
    SetNation(accountNation_ ? accountNation_ : 2);
}

bool ZoCharacterCreationState::SetNation(std::uint8_t nation) {
    if (!IsNation(nation) || (accountNation_ && nation != accountNation_)) return false;
    nation_ = nation;
    return SelectRace(nation == 1 ? 1 : 12);
}

void ZoCharacterCreationState::LockNation(std::uint8_t nation) {
    if (!IsNation(nation)) return;
    accountNation_ = nation;
    // If the nation already fits, race, class and spent points are kept.
    if (nation != nation_) SetNation(nation);
}

bool ZoCharacterCreationState::SelectRace(std::uint8_t race) {
    if (NationOf(race) != nation_) return false;
    // Takes the first class that suits the race: for race 4 in nation 1, 101 and 102 are refused
    // and 103 is taken.
    for (std::uint16_t job = 1; job <= 4; ++job) {
        const auto classId = static_cast<std::uint16_t>(nation_ * 100 + job);
        if (!IsValidPair(race, classId)) continue;
        race_ = race;
        return SelectClass(classId);
    }
    return false;
}

bool ZoCharacterCreationState::SelectClass(std::uint16_t classId) {
    if (!IsValidPair(race_, classId)) return false;
    classId_ = classId;
    ResetStats();
    return true;
}

bool ZoCharacterCreationState::IsValidPair(std::uint8_t race, std::uint16_t classId) {
    switch (race) {
        case 1:
            return classId == 101;
        case 2:
            return classId == 102 || classId == 104;
        case 3:
            return classId == 103;
        case 4:
            return classId == 103 || classId == 104;
        case 11:
            return classId == 201;
        case 12:
        case 13:
            return classId >= 201 && classId <= 204;
        default:
            return false;
    }
}

bool ZoCharacterCreationState::Adjust(int stat, int delta) {
    if (stat < 0 || stat >= int(stats_.size()) || (delta != 1 && delta != -1)) return false;
    int& value = stats_[std::size_t(stat)];
    // Raising needs a point left and a value below 255; lowering stops at the baseline. Points
    // only move between stat and remainder, so their sum stays the same.
    if (delta > 0 ? remaining_ == 0 || value >= 255 : value <= baseline_[std::size_t(stat)]) return false;
    value += delta;
    remaining_ -= delta;
    return true;
}

bool ZoCharacterCreationState::Complete() const {
    constexpr int Total = 300;
    // Spending all points is not enough: the five stats must also add up to 300.
    return remaining_ == 0 && std::accumulate(stats_.begin(), stats_.end(), 0) == Total;
}

void ZoCharacterCreationState::ResetStats() {
    const auto row = ZoNewChrValue::TryGet(race_, classId_);
    if (!row)
        throw DataError("Başlangıç stat tablosu eksik: " + std::to_string(race_) + "/" +
                        std::to_string(classId_));
    // The baseline is the floor for Adjust, so only bonus points can be taken back.
    stats_ = baseline_ = {row->Str, row->Sta, row->Dex, row->Int, row->Map};
    remaining_ = row->Bonus;
}

}  // namespace ZoMobile
