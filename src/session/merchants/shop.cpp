/*
 * Trades with NPC shops: checks a purchase or sale, writes it for the server, and changes bag and
 * balance once the server agrees. Open sets the group and NPC that later trades name. The request
 * methods all ask CanTradeMerchant and meet in SendLines, which checks the lines, has Build write
 * them and queues them in pending_. HandleMerchantResult takes them from there and applies them.
 * Until then MerchantBusy holds back further trades and the opening of another shop.
 */
#include "session/merchants/shop.h"

#include <algorithm>
#include <bitset>

#include "base/numbers.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "session/entry/heartbeat.h"
#include "session/items/items.h"
#include "session/items/warehouse.h"
#include "session/merchants/refusal.h"
#include "session/merchants/stalls.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

using Basket = ZoMerchantBasket;

// ---- The wire

ZoByteBuffer ZoMerchantProtocol::Build(bool selling, std::int32_t group, std::uint16_t npc,
                                       const Basket::Entries& lines) {
    // Throws on anything that must not be sent; SendLines turns that into a refusal for the
    // player.
    constexpr std::uint8_t Buy = 1, Sell = 2;
    if (group < 1 || npc == 0 || lines.empty() || lines.size() > ZoInventory::HaveMax)
        throw ArgumentError("Invalid NPC trade");
    auto out = ZoByteBuffer::Of(selling ? Sell : Buy, group, npc, std::uint8_t(lines.size()));
    std::bitset<ZoInventory::HaveMax> used;
    for (const Basket::Entry& line : lines) {
        // Only a purchase needs a place in the catalog. A sale leaves line and index at their
        // defaults, and they are not written.
        const bool listed = line.Product.Index < ZoMerchantCatalog::RowSlots &&
                            line.Product.Line <= ZoMerchantCatalog::LastLine;
        // The position is compared with the size before it indexes the set, which does not check
        // for itself. A place named twice is refused, so each line has a slot of its own.
        if (line.ItemId() == 0 || line.Count == 0 ||
            line.Count > (selling ? Basket::StackLimit : Basket::BuyCountLimit) ||
            line.BagPosition >= used.size() || used[line.BagPosition] || (!selling && !listed))
            throw ArgumentError("Invalid NPC trade line");
        used[line.BagPosition] = true;
        // Id, position and count make 7 bytes, which is all of a sale; a purchase adds its line
        // and index.
        out.Append(ZoByteBuffer::Of(line.ItemId(), line.BagPosition, line.Count).View());
        if (!selling) out.Append(ZoByteBuffer::Of(line.Product.Line, line.Product.Index).View());
    }
    return out;
}

std::optional<ZoMerchantProtocol::Result> ZoMerchantProtocol::TryReadResult(ByteSpan payload) {
    // A refusal is a 0 and its code. A success needs 10 bytes, of which only the balance in bytes
    // 1 to 4 is read. Anything else gives no result.
    if (payload.size() >= 2 && payload[0] == 0) return Result{.error = payload[1]};
    if (payload.size() >= 10 && payload[0] == 1)
        return Result{.success = true, .balance = ReadAt<std::uint32_t>(payload, 1)};
    return std::nullopt;
}

void ZoMerchantProtocol::Apply(ZoInventory& inventory, bool selling, const Basket::Entries& lines) {
    // The lines are worked into a copy, so the inventory gets the whole trade in one step.
    std::array<ZoItemSlot, ZoInventory::HaveMax> bag;
    std::copy_n(inventory.Slots().begin() + ZoInventory::InventInvent, bag.size(), bag.begin());
    for (const Basket::Entry& line : lines) {
        ZoItemSlot& slot = bag.at(line.BagPosition);
        // The new slot starts with a count of 0, and the bought count is added below. A slot that
        // already holds something keeps its durability.
        if (!selling && slot.IsEmpty())
            slot = {.Id = line.ItemId(), .Duration = std::int16_t(line.Product.Duration)};
        // Some of them may have been used, or found, while the answer was on its way.
        if (slot.Id != line.ItemId()) continue;
        // Selling 5 from a stack that has shrunk to 3 ends at 0, not at a wrapped count, and the
        // slot is emptied.
        slot.Count = std::uint16_t(
            Clamp(selling ? slot.Count - line.Count : slot.Count + line.Count, 0, int{UINT16_MAX}));
        if (slot.Count == 0) slot = {};
    }
    inventory.SetBag(bag);
}

// ---- The shop

ZoInventory& ShopFamily::Inventory() const { return link_.Session().Items().Inventory(); }

bool ShopFamily::MerchantBusy() const {
    // What costs waits for as long as no answered ping tells that its answer is lost.
    const HeartbeatFamily& heartbeat = link_.Session().Heartbeat();
    // As long as PingMs is negative, any queued trade keeps the shop busy.
    return pending_.Newest() && (heartbeat.PingMs() < 0 || pending_.StillDue(heartbeat.AnsweredBefore()));
}

bool ShopFamily::MerchantResponseDelayed() const {
    constexpr double Patience = 8;
    return MerchantBusy() && !pending_.Busy(Patience);
}

std::string ShopFamily::MerchantName() const {
    std::string name = link_.Session().Nearby().EntityName(npcId_);
    return name.empty() ? "NPC" : name;
}

bool ShopFamily::CanTradeMerchant() const {
    // A move or removal still under way could change the very slots that a trade names.
    return open_ && npcId_ != 0 && group_ > 0 && link_.MayPlay(Allow::Suspended) && Inventory().Loaded() &&
           !MerchantBusy() && !Inventory().MovePending() && !link_.Session().Items().RemovePending();
}

bool ShopFamily::Open(std::int32_t group, std::uint16_t npc) {
    if (group < 1 || npc == 0 || MerchantBusy()) return false;
    // Reached only after the checks, so a refused opening leaves the warehouse as it was.
    link_.Session().Warehouse().CloseWarehouse();
    group_ = group;
    npcId_ = npc;
    open_ = true;
    OnMerchantOpened(group);
    return true;
}

bool ShopFamily::RequestMerchantBasket(const Basket& basket, bool selling, std::string& error) {
    if (!CanTradeMerchant())
        return Refuse(error, MerchantBusy() ? "Önceki işlem için sunucu yanıtı bekleniyor"
                                            : "NPC bağlantısı hazır değil");
    Basket::Entries lines;
    // The plan must succeed before the lines are moved on; if it fails, its own reason stays in
    // the error.
    return basket.TryPlan(selling, Inventory(), ZoItemTooltipCatalog::IsStackable, lines, error) &&
           SendLines(selling, std::move(lines), error);
}

bool ShopFamily::RequestMerchantBuy(const ZoMerchantCatalog::Product& product, std::uint8_t position,
                                    std::uint16_t count) {
    std::string error;
    // The position is checked before the slot is read. What lies there goes along as the original,
    // by which MayBuy decides whether the purchase fits.
    return CanTradeMerchant() && position < ZoInventory::HaveMax &&
           SendLines(false, {{product, count, position, Inventory().BagSlot(position)}}, error);
}

bool ShopFamily::RequestMerchantSell(std::uint8_t position, std::uint16_t count) {
    if (!CanTradeMerchant() || position >= ZoInventory::HaveMax) return false;
    // The item is read from the bag at this moment, so id and original agree. A count of 0 does
    // not mean the whole stack here: Build refuses it.
    const ZoItemSlot item = Inventory().BagSlot(position);
    std::string error;
    return SendLines(true, {{{.ItemId = item.Id}, count, position, item}}, error);
}

bool ShopFamily::MayBuy(const Basket::Entry& line) const {
    // Item, index and line must all match an offer of the open group, so a product kept from
    // another shop does not pass unless this one lists it in the same place.
    const bool listed = std::ranges::any_of(ZoMerchantCatalog::ForGroup(group_), [&](const auto& product) {
        return product.ItemId == line.ItemId() && product.Index == line.Product.Index &&
               product.Line == line.Product.Line;
    });
    const bool stacks = ZoItemTooltipCatalog::IsStackable(line.ItemId());
    // More than one piece, or a slot already in use, needs a stackable item, and the slot must
    // hold the same one. With 9990 there, 9 more reach the limit of 9999 and pass, while 10 are
    // refused.
    return listed && (line.Count == 1 || stacks) &&
           (line.Original.IsEmpty() || (stacks && line.Original.Id == line.ItemId())) &&
           line.Count + line.Original.Count <= Basket::StackLimit;
}

bool ShopFamily::SendLines(bool selling, Basket::Entries lines, std::string& error) {
    error.clear();
    for (const Basket::Entry& line : lines) {
        const ZoItemSlot& item = line.Original;
        // The item must still be the one named, in sufficient number and free to change hands.
        if (selling &&
            (item.IsEmpty() || item.Id != line.ItemId() || item.Count < line.Count || !MayChangeHands(item)))
            return Refuse(error, "Bu eşya satılamaz");
        if (!selling && !MayBuy(line)) return Refuse(error, "Ürün veya çanta slotu uygun değil");
    }
    try {
        // Built first, because the next step moves the lines away, and because nothing may be
        // queued if this throws.
        const ZoByteBuffer payload = ZoMerchantProtocol::Build(selling, group_, npcId_, lines);
        // The group is queued too, so the answer finds the right balance even if the shop's group
        // has changed by then.
        pending_.Add({selling, group_, std::move(lines)});
        return link_.SendPayload(WizItemTrade, payload);
    } catch (const ArgumentError&) {
        return Refuse(error, "Alışveriş sepeti geçersiz");
    }
}

void ShopFamily::CloseMerchant() {
    // Group, NPC and queue stay, so a trade already sent is still applied when its answer comes
    // after the closing.
    open_ = false;
    OnMerchantClosed();
}

void ShopFamily::ResetMerchant() {
    group_ = npcId_ = 0;
    // Unlike a mere closing, this also forgets the trades under way.
    pending_.Clear();
    CloseMerchant();
    link_.Session().Stalls().ResetPlayerMerchant();
}

std::uint16_t ShopFamily::SellerOf(std::int32_t group) const {
    // Not every NPC that is tapped answers, and the goods do not say whose they are.
    const auto& tapped = link_.Session().States().ClickedNpcs();
    // Searched from the end of the list for an NPC whose record sells this group. If none does,
    // the NPC last clicked is taken, and Open refuses it if that is 0.
    const auto seller = std::find_if(tapped.rbegin(), tapped.rend(), [&](std::uint16_t id) {
        const NpcSpawnInfo* npc = link_.Session().Nearby().FindNpc(id);
        return npc && npc->SellingGroup == group;
    });
    return seller == tapped.rend() ? link_.Session().States().LastClickedNpcId() : *seller;
}

void ShopFamily::HandleMerchantNpc(ByteSpan payload) {
    if (payload.size() >= 4)
        Open(ReadAt<std::int32_t>(payload, 0), SellerOf(ReadAt<std::int32_t>(payload, 0)));
}

void ShopFamily::HandleMerchantResult(ByteSpan payload) {
    const auto result = ZoMerchantProtocol::TryReadResult(payload);
    // An unreadable result leaves the trade in the queue.
    if (!result) return;
    const auto trade = pending_.Take(link_.Session().Heartbeat().AnsweredBefore());
    if (!trade) return;
    if (result->success) {
        ZoMerchantProtocol::Apply(Inventory(), trade->selling, trade->lines);
        SelfFamily& self = link_.Session().Self();
        // The server sends the new balance, not the difference, so it is set and not added. The
        // loyalty group pays in loyalty; any other pays in coins, which the warehouse and the
        // inventory both keep.
        if (trade->group != LoyaltyGroup) {
            link_.Session().Warehouse().SetWalletCoins(result->balance);
            Inventory().SetGold(result->balance);
        } else if (self.HasSelfInfo()) {
            self.SelfInfo().Loyalty = result->balance;
            self.NotifyStats();
        }
    }
    // Raised last, so listeners already find the new bag and balance.
    OnMerchantResult(result->success, result->error);
}

}  // namespace ZoMobile
