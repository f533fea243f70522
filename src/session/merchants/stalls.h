/*
 * Declares the client's side of player stalls: the own stall, the one being visited, previews of
 * stalls in view and the market list, all kept in one family object. Request methods take what the
 * player wants, and the Handle methods take the server's messages as byte buffers. What was asked
 * is held apart from what is known: the own stall has adds_, cancels_ and wishesAsked_ beside own_
 * and wishes_, and the visit has looks_ beside lookSlots_. The accessors give read-only views of
 * that state, and the events carry at most a stall's id, so a listener reads the details back
 * through them.
 */
#pragma once

#include <deque>
#include <map>

#include "base/event.h"
#include "session/items/item_slot.h"
#include "session/merchants/stall_protocol.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

// Inventory() returns it by reference, so a declaration is enough here.
class ZoInventory;

// Selling and buying each have a setup state of their own. A single mode_ holds the value, so the
// own stall is never in two of them at once.
enum class PlayerMerchantState : std::uint8_t { None, Setup, Selling, BuySetup, Buying };

// One item on offer in the own stall. A free place is an empty optional in own_, not a record with
// ItemId 0.
struct MerchantOwnSlot {
    std::uint32_t ItemId = 0;
    std::uint16_t Count = 0;  ///< still offered
    std::uint32_t Price = 0;
    bool IsTC = false;
    std::uint8_t BagPos = 0;
    std::uint16_t BagCount = 0;  ///< when it was last seen
};

/// What is seen of a stall from outside.
struct MerchantDisplay {
    static constexpr std::int8_t Sells = 0, Buys = 1;
    std::uint16_t Sid = 0;
    std::int8_t State = Sells;
    bool Premium = false, HasItems = false;
    std::string Title;
    // Parallel arrays, joined with IsTC by the index. Eight is the largest number that Visible()
    // returns, so a loop up to it stays in range.
    std::array<std::uint32_t, 8> Items{}, Prices{};
    std::array<bool, 8> IsTC{};
    // Far enough in the past that a new record does not look freshly requested: at time 1 its age
    // is already 101.
    double RequestedAt = -100;

    // The || is evaluated before the ?:, so a buying stall shows 4 even when Premium is set. Only
    // a premium stall that sells shows 8.
    int Visible() const { return State == Buys || !Premium ? 4 : 8; }
};

/// The own stall, the one that is visited, those in view, and the market list.
class StallsFamily {
public:
    using Protocol = ZoPlayerMerchantProtocol;
    explicit StallsFamily(SessionLink& link) : link_(link) {}

    bool MerchantReady() const;
    static bool MerchantTradeable(const ZoItemSlot& item);
    /// Coins, points and the like, which lie in no bag.
    static bool IsUntradeableId(std::uint32_t id) { return id > 900'000'000 && id <= 999'999'999; }
    /// The place of the bag that can take it; -1 for none.
    int FindMerchantDestination(std::uint32_t itemId, int count, bool stackable) const;
    void ResetPlayerMerchant();

    // The own stall.
    PlayerMerchantState MerchantMode() const { return mode_; }
    // Indexed by the place in the stall, not in the bag. Test each optional before reading it; the
    // bag place is in the record's BagPos.
    const std::array<std::optional<MerchantOwnSlot>, Protocol::Slots>& MerchantOwnSlots() const {
        return own_;
    }
    const std::vector<Protocol::Wish>& MerchantOwnWishes() const { return wishes_; }
    const std::string& MerchantOwnTitle() const { return title_; }
    bool MerchantOwnPremium() const { return premium_; }
    bool MerchantAddBusy() const;
    bool IsBagSlotListed(int position) const;
    // Opening to sell and opening to buy share RequestSetup() and differ only in the sub code that
    // they pass.
    bool RequestMerchantOpen() { return RequestSetup(Protocol::Open); }
    bool RequestBuyMerchantOpen() { return RequestSetup(Protocol::BuyOpen); }
    bool RequestMerchantClose();
    bool RequestMerchantAdd(std::uint8_t bagSlot, std::uint16_t count, std::uint32_t price, bool cash,
                            std::uint8_t stallSlot, std::string& error);
    bool RequestMerchantCancel(std::uint8_t stallSlot);
    bool RequestMerchantInsert(const std::string& title, std::string& error);
    bool RequestBuyMerchantInsert(const std::vector<Protocol::Wish>& wishes, std::string& error);
    /// What has left the bag was sold.
    void SyncOwnSlotsWithBag();

    // The visited one.
    std::uint16_t MerchantLookSid() const { return lookSid_; }
    bool MerchantLookIsBuying() const { return lookIsBuying_; }
    /// None until they have come.
    const std::optional<Protocol::SlotList>& MerchantLookSlots() const { return lookSlots_; }
    bool MerchantBuyBusy() const;
    bool RequestMerchantLook(std::uint16_t sid);
    bool RequestMerchantBuy(std::uint8_t stallSlot, std::uint16_t count, std::uint8_t bagSlot,
                            std::string& error);
    bool RequestBuyMerchantSell(std::uint8_t bagSlot, std::uint8_t wantedSlot, std::uint16_t count,
                                std::string& error);
    void CloseMerchantLook();

    // Those in view.
    const std::map<std::uint16_t, MerchantDisplay>& MerchantDisplays() const { return displays_; }
    void RequestMerchantDisplay(std::uint16_t sid);
    void ForgetMerchantDisplay(std::uint16_t sid);
    /// Every frame: asks for previews, eight a second at most.
    void TickPlayerMerchant();

    // The market.
    const std::vector<Protocol::ListRow>& MerchantMarketList() const { return market_; }
    bool RequestMerchantMarketList();
    bool RequestMerchantTeleport(std::string_view seller);

    void HandlePlayerMerchant(ZoByteBuffer& in);
    void HandleMerchantInOut(ZoByteBuffer& in);
    void HandleMerchantMarketList(ZoByteBuffer& in);
    void HandleMerchantViewer(ZoByteBuffer& in);

    Event<> OnPlayerMerchantChanged, OnMerchantLookChanged, OnMerchantMarketList;
    Event<std::uint16_t> OnMerchantDisplayChanged;

private:
    // Start value for the times below, so that nothing seems to have been asked just now when the
    // session begins.
    static constexpr double LongAgo = -100;
    static constexpr std::uint32_t Red = 0xFF3C3C, Yellow = 0xFFFF00;
    struct PendingAdd {
        MerchantOwnSlot slot;
        std::uint8_t destination;
    };

    const ZoInventory& Inventory() const;
    std::uint64_t Coins() const;
    bool IsOwn(std::uint16_t sid) const;
    // Needs both the readiness and the mode, so it is false whenever MerchantReady() is, even if
    // mode_ matches.
    bool IsIn(PlayerMerchantState mode) const { return MerchantReady() && mode_ == mode; }
    void MerchantInfo(const std::string& text, std::uint32_t color) const;
    /// Who came to the own stall, and who bought there: for the list alone.
    void ListCustomer(const std::string& text) const;
    bool RequestSetup(Protocol::Sub sub);
    void SetMerchantMode(PlayerMerchantState mode);
    void DropLook();
    MerchantDisplay& Display(std::uint16_t sid);
    void RefreshDisplay(MerchantDisplay& display);

    // stall_replies.cpp
    double AnsweredBefore() const;
    bool ReadOwnReply(std::uint8_t sub, ZoByteBuffer& in);
    bool ReadLookReply(std::uint8_t sub, ZoByteBuffer& in);
    void ReadDisplayReply(std::uint8_t sub, ZoByteBuffer& in);
    void ReadClosed(std::uint16_t sid);
    void ReadAdded(ZoByteBuffer& in);
    void ReadCancelled(ZoByteBuffer& in);
    void ReadOpened(ZoByteBuffer& in);
    void TakeLook(const std::optional<Protocol::Stall>& stall, bool buying);
    void SetLookCount(std::uint8_t slot, std::uint16_t count);

    // Held by reference, so the link must outlive this object.
    SessionLink& link_;
    PlayerMerchantState mode_ = PlayerMerchantState::None;
    std::array<std::optional<MerchantOwnSlot>, Protocol::Slots> own_;
    std::vector<Protocol::Wish> wishes_;
    OwedAnswers<std::vector<Protocol::Wish>> wishesAsked_;
    std::string title_;
    bool premium_ = false;
    OwedAnswers<PendingAdd> adds_;
    OwedAnswers<std::uint8_t> cancels_;  ///< slots that the server was asked to give back
    // The first two start in the far past, while nextDisplayAt_ is a time to wait for: 0 lets the
    // first preview go at once. Eight a second means steps of 0.125 seconds.
    double insertAt_ = LongAgo, buyPendingAt_ = LongAgo, nextDisplayAt_ = 0;

    OwedAnswers<std::uint16_t> looks_;
    std::uint16_t lookSid_ = 0;
    bool lookIsBuying_ = false;
    // An empty optional means that no list has come; a list whose places are all free is a
    // different state and still has a value.
    std::optional<Protocol::SlotList> lookSlots_;

    // A reference to an entry of a std::map stays valid while other entries come and go, but not
    // once its own entry is erased.
    std::map<std::uint16_t, MerchantDisplay> displays_;
    std::deque<std::uint16_t> displayQueue_;
    std::vector<Protocol::ListRow> market_;
};

}  // namespace ZoMobile
