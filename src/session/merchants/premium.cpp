/*
 * Keeps the premium services, the store's catalog and the balances as the server last told them,
 * and sends purchases and switches. Arriving lists replace the stored ones and raise an event. A
 * switch waits in switches_ until HandlePremiumPacket settles it, either by the list that shows
 * which type is in use or by a message of the kind Switch.
 */
#include "session/merchants/premium.h"

#include <algorithm>

#include "base/clock.h"
#include "session/entry/heartbeat.h"
#include "session/read_message.h"
#include "session/self/burning.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t PusStore = 0xA8;  // on the extension channel
constexpr std::uint8_t BalancesAndLoyalty = 0xA9;
enum PremiumKind : std::uint8_t { Owned = 1, OfClan = 2, Switch = 4 };

}  // namespace

bool PremiumFamily::RequestPusCatalog() {
    return link_.MayPlay() && link_.Send(Varlock, PusStore, std::uint8_t{0});
}

bool PremiumFamily::PurchasePusItem(std::uint32_t catalogId, std::uint8_t quantity) {
    auto offer = std::ranges::find(items_, catalogId, &PusItemEntry::Id);
    // The offer has to be in the catalog already received, since its price is needed for the next
    // check.
    if (quantity < 1 || quantity > 28 || offer == items_.end()) return false;
    // The total must fit into 32 bits, and is worked out in 64 so that it cannot wrap. At a price
    // of 200000000, 21 pieces make 4200000000 and pass, while 28 make 5600000000 and are refused.
    if (std::uint64_t{offer->Price} * quantity > 0xFFFFFFFF) return false;
    return link_.MayPlay() && link_.Send(Varlock, PusStore, std::uint8_t{1}, catalogId, quantity);
}

// Empties the store and the balances only; the premium services and their times stay.
void PremiumFamily::Forget() {
    items_.clear();
    categories_.clear();
    balances_.reset();
}

bool PremiumFamily::SwitchPremium(std::uint8_t type) {
    if (!link_.MayPlay()) return false;
    switches_.Add(type);
    return link_.Send(WizPremium, Switch, type);
}

void PremiumFamily::SeedPremiumsFromMyInfo(const SelfPlayerInfo& self) {
    // Stores the new name and compares the old one: the clan's minutes belong to the previous
    // character and must not carry over to another.
    if (std::exchange(owner_, self.Name) != self.Name) clanMinutes_ = 0;
    if (!self.Premiums) return;
    premiums_.clear();
    for (PremiumTime premium : *self.Premiums) premiums_.push_back({premium.Type, premium.Hours});
    inUse_ = self.PremiumInUse;
    receivedAt_ = Clock::RealSeconds();
    OnPremiumChanged();
}

void PremiumFamily::HandlePremiumPacket(ZoByteBuffer& in) {
    if (in.Size() == 0) return;
    const std::uint8_t kind = in.ReadUInt8();
    ReadMessage("ZOMOBILE_PREMIUM_PARSE", [&] {
        if (kind == Owned && in.Size() >= 2) {
            // Behind the entries come the type in use and four more bytes.
            constexpr int EntryAndTail = 3 + 5;
            premiums_.clear();
            // An entry is read only while the tail still fits behind it. With a count of 3 and 11
            // bytes left, two entries are read and the loop stops at 5, which are the tail.
            for (int count = in.ReadUInt8(); count > 0 && in.Remaining() >= EntryAndTail; --count)
                premiums_.push_back({in.ReadUInt8(), in.ReadUInt16()});
            inUse_ = in.ReadUInt8();
            receivedAt_ = Clock::RealSeconds();
            const double answered = link_.Session().Heartbeat().AnsweredBefore();
            // A switch to the type now in use is looked for first and has succeeded. Failing that,
            // a switch still owed has failed, as another type is in use. With none owed, there is
            // no result to report.
            if (switches_.Take(answered, [this](std::uint8_t asked) { return asked == inUse_; }))
                OnPremiumSwitchResult(true);
            else if (switches_.Take(answered))
                OnPremiumSwitchResult(false);
            OnPremiumChanged();
        } else if (kind == OfClan && in.Size() >= 6) {
            // A leading 0 means no clan premium, and the minutes are then not read.
            clanMinutes_ = in.ReadUInt8() ? in.ReadUInt32() : 0;
            clanReceivedAt_ = Clock::RealSeconds();
            OnPremiumChanged();
        } else if (kind == Switch) {
            // The waiting switch is dropped, and the failure is reported even if none was waiting.
            switches_.Take(link_.Session().Heartbeat().AnsweredBefore());
            OnPremiumSwitchResult(false);
        }
    });
}

void PremiumFamily::HandlePusItems(ZoByteBuffer& in) {
    constexpr std::uint32_t MostItems = 10000, EntrySize = 22;
    ReadMessage("ZOMOBILE_PUS_ITEMS", [&] {
        in.Skip(1);
        std::uint32_t count = in.ReadUInt32();
        // The count is capped before it is multiplied, so the product stays at 220000 or less, and
        // no memory is taken for offers that the packet does not hold.
        if (count > MostItems || static_cast<std::uint32_t>(in.Remaining()) < count * EntrySize) return;
        std::vector<PusItemEntry> items(count);
        for (PusItemEntry& item : items) {
            item.Id = in.ReadUInt32();
            item.ItemId = in.ReadUInt32();
            item.Price = in.ReadUInt32();
            item.Category = in.ReadUInt8();
            item.BuyCount = in.ReadUInt32();
            item.PriceType = in.ReadUInt8();
            item.ExpirationDays = in.ReadUInt32();
        }
        // Filled aside and moved in whole, so the old catalog stands until each offer has been
        // read.
        items_ = std::move(items);
        OnPusCatalogChanged();
    });
}

void PremiumFamily::HandlePusCategories(ZoByteBuffer& in) {
    constexpr std::uint32_t MostCategories = 1000;
    ReadMessage("ZOMOBILE_PUS_CATEGORIES", [&] {
        in.Skip(1);
        std::uint32_t count = in.ReadUInt32();
        // Names differ in length, so the bytes needed cannot be told from the count as with the
        // offers; the list grows entry by entry instead.
        if (count > MostCategories) return;
        std::vector<PusCategoryEntry> categories;
        while (categories.size() < count) {
            PusCategoryEntry& category = categories.emplace_back();
            category.Id = in.ReadUInt32();
            category.Name = in.ReadZoText();
            category.Status = in.ReadUInt8();
        }
        categories_ = std::move(categories);
        OnPusCatalogChanged();
    });
}

bool PremiumFamily::HandleBalances(ByteSpan payload) {
    balances_ = Balances{ReadAt<std::uint32_t>(payload, 1), ReadAt<std::uint32_t>(payload, 5)};
    OnBalancesChanged(balances_->cash, balances_->tl);
    link_.Session().Burning().ReadBurning(payload);
    SelfFamily& self = link_.Session().Self();
    // Only this message carries loyalty, in bytes 9 to 12, and it can be stored only once the
    // player's own data is there.
    if (payload[0] == BalancesAndLoyalty && payload.size() >= 13 && self.HasSelfInfo()) {
        self.SelfInfo().Loyalty = ReadAt<std::uint32_t>(payload, 9);
        self.NotifyStats();
    }
    return false;
}

}  // namespace ZoMobile
