/*
 * Builds the requests for sealing, crafting and dismantling items, and reads the answers. All of
 * them travel under WizItemUpgrade and are told apart by their first byte, which each handler
 * checks: false means that the payload is not its own, or is too short to tell. Requests are
 * checked here before they are sent, and results are passed on through events. Only a successful
 * seal changes the bag here.
 */
#include "session/merchants/upgrades.h"

#include <fmt/format.h>

#include <algorithm>

#include "session/items/items.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t ItemSealSub = 8, QuenbySub = 11, DisassembleSub = 13;
constexpr std::uint8_t Success = 1;

}  // namespace

// A plain range check depends on no locale and, unlike std::isdigit, is well defined for negative
// char values.
bool UpgradesFamily::IsSealPassword(std::string_view text) {
    return text.size() == SealPasswordLength &&
           std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

bool UpgradesFamily::RequestItemSeal(bool seal, int bagSlot, std::string_view password) {
    if (!link_.MayPlay() || bagSlot < 0 || bagSlot >= ZoInventory::HaveMax || !IsSealPassword(password))
        return false;
    const ZoItemSlot& item = link_.Session().Items().Inventory().BagSlot(bagSlot);
    // Refuses what would change nothing: sealing a sealed item or unsealing an open one. With seal
    // false and Flag 0 both sides are false, thus equal, and nothing is sent.
    if (item.IsEmpty() || seal == (item.Flag == ItemFlagSealed)) return false;
    return link_.Send(WizItemUpgrade, ItemSealSub, seal ? SealLock : SealUnlock, std::uint16_t{0}, item.Id,
                      std::uint8_t(bagSlot), LatinText{password});
}

bool UpgradesFamily::RequestQuenby(std::uint16_t npcId, int shadowSlot, std::span<const Material> materials) {
    auto outside = [](const Material& material) { return material.BagSlot >= ZoInventory::HaveMax; };
    if (!link_.MayPlay() || materials.empty() || materials.size() > MostMaterials ||
        shadowSlot >= ZoInventory::HaveMax || std::ranges::any_of(materials, outside))
        return false;
    // Without a shadow piece both the item and its slot go out as 0. Slot 0 is also a real bag
    // place, so the item id tells the two apart: -1 gives 0 and 0, while 5 gives ShadowPieceItem
    // and 5.
    auto payload = ZoByteBuffer::Of(QuenbySub, npcId, shadowSlot < 0 ? 0u : ShadowPieceItem,
                                    std::uint8_t(std::max(shadowSlot, 0)), std::uint8_t(materials.size()));
    for (const Material& material : materials) payload.Write(material.BagSlot);
    payload.WriteUInt8(0);
    const ZoInventory& inventory = link_.Session().Items().Inventory();
    // Twelve digits for each material, in the order of the slots above: id 123456789 with a count
    // of 5 becomes "123456789005". The count is capped at 999, since a fourth digit would shift
    // all that follows.
    for (const Material& material : materials)
        payload.Append(AsBytes(fmt::format("{:09}{:03}", inventory.BagSlot(material.BagSlot).Id,
                                           std::min<int>(material.Count, MostOfAMaterial))));
    return link_.SendPayload(WizItemUpgrade, payload);
}

bool UpgradesFamily::RequestDisassemble(std::uint16_t npcId, std::uint32_t item, std::uint8_t bagSlot) {
    return link_.MayPlay() && npcId != 0 && item != 0 &&
           link_.Send(WizItemUpgrade, DisassembleSub, item, bagSlot, npcId);
}

bool UpgradesFamily::HandleItemSeal(ByteSpan payload) {
    if (payload.size() < 3 || payload[0] != ItemSealSub ||
        (payload[1] != SealLock && payload[1] != SealUnlock))
        return false;
    std::uint8_t operation = payload[1], result = payload[2];
    // Three leading bytes, a four byte item id and the bag slot make eight.
    if (payload.size() >= 8 && result == Success && payload[7] < ZoInventory::HaveMax) {
        ZoInventory& inventory = link_.Session().Items().Inventory();
        ZoItemSlot item = inventory.BagSlot(payload[7]);
        // The flag is set only if the bag still holds the item that the answer names, as the place
        // may have changed meanwhile.
        if (!item.IsEmpty() && item.Id == ReadAt<std::uint32_t>(payload, 3)) {
            item.Flag = operation == SealLock ? ItemFlagSealed : 0;
            inventory.SetBagSlot(payload[7], item);
        }
    }
    OnItemSealResult(operation, result);
    return true;
}

bool UpgradesFamily::HandleQuenby(ByteSpan payload) {
    if (payload.size() < 2 || payload[0] != QuenbySub) return false;
    if (payload.size() >= 9 && payload[1] == Success)
        OnQuenbyResult(Success, ReadAt<std::uint32_t>(payload, 4), payload[8]);
    else
        OnQuenbyResult(payload[1], 0, 0);
    return true;
}

bool UpgradesFamily::HandleDisassemble(ByteSpan payload) {
    // Four bytes of id, one of position and two of count.
    constexpr std::size_t record = 7;
    if (payload.size() < 3 || payload[0] != DisassembleSub) return false;
    ByteReader in(payload.subspan(1));
    std::uint16_t result = in.U16();
    DisassembleGot taken;
    std::vector<DisassembleGot> got;
    if (result == Success && in.Remaining() >= record) {
        // Braces evaluate their values from left to right, so the reads follow the wire order;
        // function arguments would not promise that. The first record is the item taken, the
        // others are what it gave.
        taken = {in.U32(), in.U8(), in.U16()};
        while (in.Remaining() >= record) got.push_back({in.U32(), in.U8(), in.U16()});
    }
    OnDisassembleResult(result, taken.Id, taken.Pos, got);
    return true;
}

}  // namespace ZoMobile
