#pragma once

#include <vector>

#include "base/bytes.h"
#include "session/items/item_slot.h"
#include "session/owed_answers.h"

namespace ZoMobile {

class ZoInventory;

/// What lies on the table in one trade.
struct TradeOffers {
    static constexpr std::size_t OfferSlots = 9;

    struct Offer {
        std::uint32_t Id = 0, Count = 0;
        std::int16_t Duration = 0;
    };
    struct Side {
        std::vector<Offer> lines;
        std::uint32_t gold = 0;
        bool decided = false;

        /// Coins too; stacks of one item share a line.
        void Add(const Offer& offer);
        /// Empty where there is no such line.
        ZoItemSlot Line(std::size_t index) const;
    };
    struct Addition {
        int bagPosition;  ///< -1 for coins
        Offer offer;
    };

    Side mine, his;
    OwedAnswers<Addition> pending;
    std::vector<Addition> taken;  ///< confirmed

    /// The server has answered an addition; false when none waits. See OwedAnswers for `before`.
    bool Answered(bool accepted, double before);
    bool HasRoomFor(std::uint32_t itemId) const;
    /// What would be left in that place of the bag, and in the purse.
    ZoItemSlot ShownBag(const ZoInventory& inventory, int position) const;
    std::uint32_t GoldLeft(const ZoInventory& inventory) const;
    /// Takes the own offer out of the bag, and puts in what the server's result tells.
    void ApplyDone(ZoInventory& inventory, ByteSpan result) const;
};

}  // namespace ZoMobile
