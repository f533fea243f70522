/*
 * Holds the sub-codes, limits, records and texts that the wire format of stalls shares with the
 * session. The session passes a built packet to its link, and answers come back through the
 * readers as Stall, InOut or ListRow, which own their data and outlive the packet. Stalls that
 * sell and stalls that buy use separate sub-codes but share the slot layout.
 */
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "net/byte_buffer.h"

namespace ZoMobile {

/// Players' stalls on the wire.
struct ZoPlayerMerchantProtocol {
    // One byte wide because the value itself is written to the packet. Codes such as ItemAdd and
    // BuyInsert name both the request and its answer, so a changed number affects sending and
    // reading alike.
    enum Sub : std::uint8_t {
        Open = 1,
        Close = 2,
        ItemAdd = 3,
        ItemCancel = 4,
        ItemList = 5,
        ItemBuy = 6,
        Insert = 7,
        TradeCancel = 8,
        ItemPurchased = 9,
        BuyLookerClosed = 29,
        BuyOpen = 33,
        BuyInsert = 34,
        BuyList = 35,
        BuyBuy = 36,
        BuySold = 37,
        BuyBought = 38,
        BuyClose = 39,
        BuyRegionInsert = 40,
        MarketListRefused = 48,
        List = 49,
        ListPrices = 50
    };
    static constexpr std::uint8_t VarlockMerchant = 0xB5, VarlockMerchantList = 0xBD,
                                  VarlockViewerInfo = 0xC3;
    static constexpr int Slots = 12, MaxTitle = 40;
    /// Whoever carries it may search the market.
    static constexpr std::uint32_t LaretheItem = 810'166'000;
    /// The most that one line may bring in.
    static constexpr std::uint64_t CoinMax = 90'000'000'000;

    // Serves as an offer in a selling stall and as a wanted item in a buying one.
    struct Slot {
        std::uint32_t ItemId = 0;
        std::uint16_t Count = 0;
        // A sale to a buying stall goes out only if the item's own Duration equals this.
        std::int16_t Duration = 0;
        std::uint32_t Price = 0;
        bool IsTC = false;  ///< in premium cash instead of gold

        bool IsEmpty() const { return ItemId == 0 || Count == 0; }
        // Leaves out Count and Duration, so an offer that went from 10 pieces to 7 is still the
        // same one.
        bool SameOffer(const Slot& other) const {
            return ItemId == other.ItemId && Price == other.Price && IsTC == other.IsTC;
        }
    };
    using SlotList = std::array<Slot, Slots>;
    // The index in Items is the stall slot that requests name, so empty slots must stay in place.
    struct Stall {
        std::uint16_t Sid = 0;
        SlotList Items{};
    };
    // One line of an own buying stall. The server later names it by its index in the list sent, so
    // that order has to be kept.
    struct Wish {
        std::uint32_t ItemId = 0;
        std::uint16_t Count = 0;
        std::uint32_t Price = 0;
    };
    struct InOut {
        std::uint16_t Sid = 0;
        std::int8_t State = 0;
        bool Premium = false;
    };
    // ReadMerchantList fills this by position: the members must stay in the order of the wire.
    struct ListRow {
        std::uint16_t Sid = 0;
        std::uint32_t MerchantId = 0;
        std::string Seller;
        std::uint8_t Type = 0;  ///< 0 sells, 1 buys
        std::uint32_t ItemId = 0;
        std::uint16_t Count = 0;
        std::uint32_t Price = 0;
        bool IsTC = false;
        float X = 0, Y = 0, Z = 0;
    };

    // Builders throw ArgumentError for what is out of range.
    static ZoByteBuffer BuildItemAdd(std::uint32_t item, std::uint16_t count, std::uint32_t price,
                                     std::uint8_t bagSlot, std::uint8_t stallSlot, bool cash);
    // A title above MaxTitle is shortened and does not throw.
    static ZoByteBuffer BuildInsert(std::string_view title);
    static ZoByteBuffer BuildItemBuy(std::uint32_t item, std::uint16_t count, std::uint8_t stallSlot,
                                     std::uint8_t bagSlot);
    static ZoByteBuffer BuildBuyInsert(std::span<const Wish> wishes);
    static ZoByteBuffer BuildBuyBuy(std::uint8_t bagSlot, std::uint8_t wantedSlot, std::uint16_t count);
    static ZoByteBuffer BuildMerchantList(std::uint8_t kind, std::string_view name = {});

    // The offset is that of the Sid: 3 in an ItemList answer, after the sub-code and a two-byte
    // result, and 2 in a BuyList answer, whose result has one byte.
    static std::optional<Stall> TryReadSellerList(ByteSpan payload, std::size_t offset);
    static std::optional<Stall> TryReadBuyerList(ByteSpan payload, std::size_t offset);
    // The buffer must stand at the row count.
    static std::vector<InOut> ReadInOut(ZoByteBuffer& in);
    /// Throws ShortRead inside a row.
    static std::vector<ListRow> ReadMerchantList(ZoByteBuffer& in);
    // Gives a text for any code, with StallText::Unable for those it does not know.
    static const char* OpenError(int code);
};

/// What the session and the windows both say.
namespace StallText {
inline constexpr const char* Unable = "Unable to trade at the moment. Please try again later";
inline constexpr const char* NotTradeable = "You cannot trade this item. ";
inline constexpr const char* TooMuchGold =
    "You may not sell any more items due to your amount of Gildra possession is full.";
inline constexpr const char* WrongCount = "Adet geçersiz.";
inline constexpr const char* NeedsList = "Pazar listesi için Larethe's List gerekir.";
}  // namespace StallText

}  // namespace ZoMobile
