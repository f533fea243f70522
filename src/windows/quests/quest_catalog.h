#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace ZoMobile {

class TarrowOnlineSession;

/// As the server numbers them.
namespace QuestState {
inline constexpr std::uint8_t NotTaken = 0, UnderWay = 1, Completed = 2, Ready = 3, GivenUp = 4;
}

/// All that the player reads about quests. The server only tells their states and kills.
class ZoQuestHelperCatalog {
public:
    static constexpr std::uint32_t CoinItem = 900000000, ExpItem = 900001000;
    /// Among the wanted items it stands for a hunt; its count is the hunting table.
    static constexpr std::uint32_t MonsterItem = 900005000;

    struct Row {
        std::uint32_t Index = 0;  ///< what requests name
        std::uint8_t Status = 0, Level = 0;
        std::uint8_t Class = 0;   ///< 1 to 4, or 5 for all
        std::uint8_t Nation = 0;  ///< 3 for both
        std::uint16_t Quest = 0, Npc = 0, Prereq = 0;
        int Talk = 0, Guide = 0, Exchange = 0, NpcMain = 0;
        std::int64_t Exp = 0;
    };
    struct Reward {
        std::uint32_t Item = 0;
        int Count = 0;
    };
    struct Goal {
        std::uint32_t Item = 0;  ///< 0 for a hunt
        std::string Name{}, Source{}, Image{};
        int Have = 0, Need = 0;
        /// "Gri Kurt : 1/3".
        std::string Line() const;
    };

    /// What that NPC offers now: one row a quest at most.
    static std::vector<Row> Eligible(TarrowOnlineSession* session, std::uint16_t npc);
    static std::uint8_t State(TarrowOnlineSession* session, std::uint16_t quest);
    /// Those under way or ready, by id.
    static std::vector<std::uint16_t> Running(TarrowOnlineSession* session);

    static std::optional<std::string> Title(const Row& row);
    static std::optional<std::string> TitleOf(std::uint16_t quest);
    static std::optional<std::string> SummaryOf(std::uint16_t quest);
    /// Empty when there is none.
    static std::string NpcImageOf(std::uint16_t quest);
    /// The row that the journal reads and gives up by; it may be one that is too short to be offered.
    static const Row* FindHelper(std::uint16_t quest);

    static std::vector<Goal> Goals(TarrowOnlineSession* session, std::uint16_t quest);
    static std::vector<Reward> Rewards(std::uint16_t quest);
    /// A line for each goal; nothing without goals.
    static std::optional<std::string> Progress(TarrowOnlineSession* session, std::uint16_t quest);

    static std::string ItemName(std::uint32_t item);
    /// In the bag and the magic bags.
    static int Owned(TarrowOnlineSession* session, std::uint32_t item);
};

}  // namespace ZoMobile
