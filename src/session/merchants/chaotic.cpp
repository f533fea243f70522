/*
 * Sends the exchange generator's requests and turns the server's messages into events.
 * HandleChaoticUpgrade stores the NPC that opened the generator, and SendChaoticExchange names
 * that NPC in its request, so the opening has to come first. A question about drops is queued with
 * its asker and item, and HandleChaoticVarlock takes it from the queue again when a list arrives.
 * The outcome of an exchange comes through HandleChaoticUpgrade.
 */
#include "session/merchants/chaotic.h"

#include <algorithm>

#include "session/entry/heartbeat.h"
#include "session/items/items.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

// On the extension channel, with their second bytes.
constexpr std::uint8_t VarlockDropRequest = 0xAE, AskDrops = 5, Drops = 0x21;
constexpr std::uint8_t VarlockChaoticExchange = 0xB4;
constexpr std::uint8_t VarlockChestBlockItem = 0xE5, SaveBlocked = 2, ResetBlocked = 3;
// Among the upgrades.
constexpr std::uint8_t Opened = 4, Exchanged = 5;

// Has to hold before a slot is narrowed to a byte: -1 would otherwise go out as 255.
bool InBag(int slot) { return slot >= 0 && slot < ZoInventory::HaveMax; }

}  // namespace

bool ChaoticFamily::SendChaoticExchange(std::uint32_t piece, int bagSlot, int count, const Options& options) {
    // The count is brought into range instead of being refused: 0 is sent as 1, and 500 as 300.
    return link_.MayPlay() && InBag(bagSlot) && piece != 0 &&
           link_.Send(Varlock, VarlockChaoticExchange, npcId_, piece, std::uint8_t(bagSlot), options.Bank,
                      options.Sell, options.VipBank, std::uint16_t(std::clamp(count, 1, MostExchanges)),
                      options.Warrior, options.Rogue, options.Mage, options.Priest);
}

bool ChaoticFamily::RequestChaoticDropList(Asker asker, int bagSlot) {
    const ZoInventory& inventory = link_.Session().Items().Inventory();
    if (!link_.MayPlay() || !InBag(bagSlot) || inventory.MovePending()) return false;
    // The item id is noted now because the request carries only the slot, whose content may be
    // another by the time the answer comes.
    dropQuestions_.Add({asker, inventory.BagSlot(bagSlot).Id});
    return link_.Send(Varlock, VarlockDropRequest, AskDrops, std::uint8_t(bagSlot));
}

bool ChaoticFamily::SaveChaoticBlockList(std::span<const std::uint32_t> items) {
    if (!link_.MayPlay()) return false;
    // Ids beyond the first 300 are dropped without notice. The cut comes before the count is
    // written, so count and list agree.
    items = items.first(std::min(items.size(), MostBlocked));
    auto payload = ZoByteBuffer::Of(VarlockChestBlockItem, SaveBlocked, std::uint16_t(items.size()));
    for (std::uint32_t item : items) payload.Write(item);
    return link_.SendPayload(Varlock, payload);
}

bool ChaoticFamily::ResetChaoticBlockList() {
    return link_.MayPlay() && link_.Send(Varlock, VarlockChestBlockItem, ResetBlocked);
}

bool ChaoticFamily::HandleChaoticUpgrade(ByteSpan payload) {
    if (payload.size() >= 3 && payload[0] == Opened) {
        npcId_ = ReadAt<std::uint16_t>(payload, 1);
        OnChaoticOpened(npcId_);
        return true;
    }
    if (payload.size() < 2 || payload[0] != Exchanged) return false;
    // A success needs 13 bytes, with the item in bytes 2 to 5 and the effect in byte 12. Any other
    // message of this kind, even a success that is too short, only raises OnChaoticFinished.
    if (payload.size() >= 13 && payload[1] == 1)
        OnChaoticResult(true, ReadAt<std::uint32_t>(payload, 2), payload[12]);
    else
        OnChaoticFinished();
    return true;
}

bool ChaoticFamily::HandleChaoticVarlock(ByteSpan payload) {
    if (payload.size() < 2) return false;
    if (payload[0] == VarlockDropRequest && payload[1] == Drops && payload.size() >= 10) {
        ByteReader in(payload.subspan(2));
        std::uint32_t first = in.U32(), count = in.U32();
        // The list ends at the count or at the last whole pair of 8 bytes: a count of 5 with 20
        // bytes left gives two drops.
        std::vector<Drop> drops;
        while (drops.size() < count && in.Remaining() >= 8) drops.push_back({in.U32(), in.U32()});
        // A list that nobody is waiting for raises no event but still counts as handled.
        if (const auto asked = dropQuestions_.Take(link_.Session().Heartbeat().AnsweredBefore()))
            OnChaoticDropList(*asked, first, drops);
        return true;
    }
    // Only a reset is reported; a message with SaveBlocked falls through and returns false.
    if (payload[0] == VarlockChestBlockItem && payload[1] == ResetBlocked) {
        OnChaoticBlockReset();
        return true;
    }
    return payload[0] == VarlockChaoticExchange;
}

}  // namespace ZoMobile
