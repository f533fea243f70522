#pragma once

#include <span>
#include <vector>

#include "base/event.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

/// The exchange generator, which turns pieces into items by chance.
class ChaoticFamily {
public:
    explicit ChaoticFamily(SessionLink& link) : link_(link) {}

    static constexpr int MostExchanges = 300;
    static constexpr std::size_t MostBlocked = 300;

    /// Where the results go, and which classes they shall suit.
    struct Options {
        bool Bank = false, Sell = false, VipBank = false;
        bool Warrior = false, Rogue = false, Mage = false, Priest = false;
    };
    /// What a piece can yield. The generator's window takes the value for a chance, the list of contents for
    /// a count.
    struct Drop {
        std::uint32_t ItemId = 0, Value = 0;
        friend bool operator==(const Drop&, const Drop&) = default;
    };

    /// Who wants to know what a piece can yield, and which piece.
    enum class Asker { Generator, Bag };
    struct DropQuestion {
        Asker By = Asker::Bag;
        std::uint32_t ItemId = 0;
    };

    std::uint16_t ChaoticNpcId() const { return npcId_; }

    bool SendChaoticExchange(std::uint32_t piece, int bagSlot, int count, const Options& options);
    /// Of what lies in that place of the bag. False also while a move may have put something else there.
    bool RequestChaoticDropList(Asker asker, int bagSlot);
    bool SaveChaoticBlockList(std::span<const std::uint32_t> items);
    bool ResetChaoticBlockList();

    bool HandleChaoticUpgrade(ByteSpan payload);
    bool HandleChaoticVarlock(ByteSpan payload);

    Event<std::uint16_t> OnChaoticOpened;
    /// Success, the item and its effect.
    Event<bool, std::uint32_t, std::uint8_t> OnChaoticResult;
    Event<> OnChaoticFinished;
    /// What was asked, the number before the list, as it came, and the list.
    Event<const DropQuestion&, std::uint32_t, const std::vector<Drop>&> OnChaoticDropList;
    Event<> OnChaoticBlockReset;

private:
    SessionLink& link_;
    std::uint16_t npcId_ = 0;
    OwedAnswers<DropQuestion> dropQuestions_;
};

}  // namespace ZoMobile
