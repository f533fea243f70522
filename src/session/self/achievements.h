#pragma once

#include <array>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

/// First bytes of messages about achievements.
namespace AchieveSub {
constexpr std::uint8_t Completed = 1, Gift = 2, Summary = 4, StartChallenge = 6, StopChallenge = 7;
constexpr std::uint8_t CoverTitle = 16, SkillTitle = 17, ResetCoverTitle = 18, ResetSkillTitle = 19;
constexpr std::uint8_t Tables = 64, States = 65;
}  // namespace AchieveSub

struct AchieveDefinition {
    static constexpr std::uint8_t Conditions = 3;  ///< the type that counts nothing

    std::uint16_t Id = 0;
    std::uint8_t Type = 0, Tab = 0;
    std::uint16_t TitleId = 0, Point = 0;
    std::uint32_t ItemNum = 0, ItemCount = 0;  ///< the reward
    std::uint16_t ReqTime = 0;                 ///< seconds of a challenge
    std::uint32_t Need0 = 0, Need1 = 0;
    std::string Name, Description;
};

struct AchieveTitle {
    std::uint16_t Id = 0;
    std::string Name;
    std::uint16_t Str = 0, Hp = 0, Dex = 0, Int = 0, Mp = 0, Attack = 0;
    std::int16_t Defence = 0;
    std::uint16_t LoyaltyBonus = 0, ExpBonus = 0;  ///< percent
};

struct AchieveState {
    static constexpr std::uint8_t Open = 0, Challenged = 1, Completed = 4, Rewarded = 5;

    std::uint8_t Status = Open;
    std::uint32_t Count0 = 0, Count1 = 0;

    bool Done() const { return Status == Completed || Status == Rewarded; }
};

/// Achievements and the titles that they give. The cover title is the one that others see; the skill title is
/// the one whose bonuses count.
class AchievementsFamily {
public:
    static constexpr std::size_t Tabs = 5;
    struct Worn {
        std::uint16_t CoverAchieveId = 0, CoverTitleId = 0, SkillAchieveId = 0, SkillTitleId = 0;
    };
    struct Summary {
        enum Counter { Minutes, Hunts, Kills, Deaths, Score };
        std::array<std::uint32_t, 5> Counters{};
        std::array<std::uint16_t, 3> Recent{};
        std::array<std::uint16_t, Tabs> TabDone{};
    };

    explicit AchievementsFamily(SessionLink& link) : link_(link) {}

    const std::map<std::uint16_t, AchieveDefinition>& AchieveDefinitions() const { return definitions_; }
    const std::map<std::uint16_t, AchieveTitle>& AchieveTitles() const { return titles_; }
    const std::map<std::uint16_t, AchieveState>& AchieveStates() const { return states_; }
    /// Null for an unknown one; good until the next packet or request.
    const AchieveDefinition* FindDefinition(std::uint16_t id) const;
    const AchieveTitle* FindTitle(std::uint16_t titleId) const;
    AchieveState StateOf(std::uint16_t id) const;
    /// The ids of a tab's achievements, ascending.
    std::span<const std::uint16_t> OfTab(int tab) const;
    const Worn& Titles() const { return worn_; }
    const Summary& AchieveSummary() const { return summary_; }

    bool AchieveDefsReady() const { return definitionsComplete_ && titlesComplete_; }
    bool AchieveStateReady() const { return statesComplete_; }
    bool Ready() const { return AchieveDefsReady() && AchieveStateReady(); }
    /// What was asked for is long overdue.
    bool AchieveServerSilent() const;

    /// The tables only while they are incomplete.
    bool RequestAchieveData();
    bool RequestAchieveGift(std::uint16_t id);
    bool StartAchieveChallenge(std::uint16_t id);
    bool StopAchieveChallenge(std::uint16_t id);
    bool SetCoverTitle(std::uint16_t achieveId);
    bool SetSkillTitle(std::uint16_t achieveId);
    bool ResetCoverTitle();
    bool ResetSkillTitle();

    void HandleAchievePacket(ZoByteBuffer& in);

    Event<> OnAchieveChanged;
    /// An AchieveSub, the achievement, and whether it was done.
    Event<std::uint8_t, std::uint16_t, bool> OnAchieveResult;
    Event<std::uint16_t> OnAchieveCompleted;

private:
    template <class... Fields>
    bool SendAchieve(std::uint8_t sub, const Fields&... fields);
    void SetAchieveStatus(std::uint16_t id, std::uint8_t status);
    void Read(ZoByteBuffer& in);
    void ReadSummary(ZoByteBuffer& in);
    void ReadTablePart(ZoByteBuffer& in);
    void ReadStates(ZoByteBuffer& in);
    void Store(AchieveDefinition definition);

    SessionLink& link_;
    std::map<std::uint16_t, AchieveDefinition> definitions_;
    std::map<int, std::vector<std::uint16_t>> byTab_;
    std::map<std::uint16_t, AchieveTitle> titles_;
    std::map<std::uint16_t, AchieveState> states_;
    Worn worn_;
    Summary summary_;
    bool definitionsComplete_ = false, titlesComplete_ = false, statesComplete_ = false;
    std::optional<double> askedAt_;
};

}  // namespace ZoMobile
