#pragma once

#include <optional>

#include "base/event.h"
#include "session/merchants/basket.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

/// Trade with an NPC on the wire.
struct ZoMerchantProtocol {
    struct Result {
        bool success = false;
        std::uint8_t error = 0;
        std::uint32_t balance = 0;
    };
    /// Throws ArgumentError for what no server would take.
    static ZoByteBuffer Build(bool selling, std::int32_t group, std::uint16_t npc,
                              const ZoMerchantBasket::Entries& lines);
    static std::optional<Result> TryReadResult(ByteSpan payload);
    /// A confirmed trade; places that hold something else by now are left alone.
    static void Apply(ZoInventory& inventory, bool selling, const ZoMerchantBasket::Entries& lines);
};

/// The shop of an NPC. One request at a time waits for its answer, for as long as there may be one.
class ShopFamily {
public:
    explicit ShopFamily(SessionLink& link) : link_(link) {}

    /// This group takes national points instead of coins.
    static constexpr std::int32_t LoyaltyGroup = 249000;

    bool MerchantIsOpen() const { return open_; }
    std::int32_t MerchantGroup() const { return group_; }
    bool MerchantBusy() const;
    bool MerchantResponseDelayed() const;
    std::string MerchantName() const;
    bool CanTradeMerchant() const;

    /// Of the tapped NPCs the one whose goods these are.
    std::uint16_t SellerOf(std::int32_t group) const;
    /// Closes the warehouse first. Nothing happens while an answer is awaited, or without a group and an NPC.
    bool Open(std::int32_t group, std::uint16_t npc);
    bool RequestMerchantBasket(const ZoMerchantBasket& basket, bool selling, std::string& error);
    bool RequestMerchantBuy(const ZoMerchantCatalog::Product& product, std::uint8_t position,
                            std::uint16_t count);
    bool RequestMerchantSell(std::uint8_t position, std::uint16_t count);
    void CloseMerchant();
    /// The stalls too.
    void ResetMerchant();

    void HandleMerchantNpc(ByteSpan payload);
    void HandleMerchantResult(ByteSpan payload);

    Event<std::int32_t> OnMerchantOpened;
    Event<> OnMerchantClosed;
    /// Whether it was done, and else the server's code.
    Event<bool, std::uint8_t> OnMerchantResult;

private:
    struct Pending {
        bool selling;
        std::int32_t group;
        ZoMerchantBasket::Entries lines;
    };

    ZoInventory& Inventory() const;
    bool MayBuy(const ZoMerchantBasket::Entry& line) const;
    bool SendLines(bool selling, ZoMerchantBasket::Entries lines, std::string& error);

    SessionLink& link_;
    bool open_ = false;
    std::int32_t group_ = 0;
    std::uint16_t npcId_ = 0;
    OwedAnswers<Pending> pending_;
};

}  // namespace ZoMobile
