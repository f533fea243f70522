/*
 * Checks what is placed on the anvil, sends previews and upgrades, and applies the outcome to the
 * bag. The kind of upgrade follows from the scroll among the placed items. Only one upgrade may
 * wait at a time: pending_ remembers its positions and upgrade_ tracks the wait, and both are
 * cleared together by ForgetUpgrade. Results come back through HandleAnvilPacket, while HandleRate
 * passes on the chance and fee of a preview.
 */
#include "session/merchants/anvil.h"

#include <algorithm>

#include "base/numbers.h"
#include "session/items/items.h"
#include "session/read_message.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t Preview = 0xDE;  // on the extension channel

// First bytes of upgrade messages: the anvil opened, or a kind of upgrade.
constexpr std::uint8_t Opened = 1;
constexpr std::uint8_t PlainUpgrade = 2;
constexpr std::uint8_t UnprotectedUpgrade = 3;

/// Scrolls that ask for another kind of upgrade.
struct ScrollKind {
    std::uint8_t kind;
    std::uint32_t firstItem, lastItem;
};
// The id ranges include both ends and do not overlap, so the order of the rows does not matter.
constexpr ScrollKind ScrollKinds[] = {
    {7, 379256000, 379256000}, {14, 810322000, 810322000}, {UnprotectedUpgrade, 379159000, 379164000}};

}  // namespace

std::uint32_t AnvilFamily::ItemAt(std::uint8_t position) const {
    if (position >= ZoInventory::HaveMax) return 0;
    return link_.Session().Items().Inventory().BagSlot(position).Id;
}

// The first place must be filled, each filled place must point at a different, occupied bag
// position, and at least one material has to join the item.
bool AnvilFamily::CanUseAnvil(std::uint16_t npcId, const Positions& positions) const {
    if (npcId == 0 || positions[0] == EmptyPlace || !link_.MayPlay(Allow::Suspended) ||
        !link_.Session().Items().Inventory().Loaded())
        return false;
    int used = 0;
    for (std::uint8_t position : positions) {
        if (position == EmptyPlace) continue;
        // The count includes the position itself, so anything above 1 means it was placed twice.
        if (ItemAt(position) == 0 || std::ranges::count(positions, position) > 1) return false;
        ++used;
    }
    return used >= 2;
}

// The first placed scroll found in the table decides. An item with id 379160000 lies between
// 379159000 and 379164000 and gives kind 3; with no scroll the kind is 2.
std::uint8_t AnvilFamily::AnvilUpgradeOpcode(const Positions& positions) const {
    for (std::uint8_t position : positions) {
        std::uint32_t item = ItemAt(position);
        for (const ScrollKind& scroll : ScrollKinds)
            if (item >= scroll.firstItem && item <= scroll.lastItem) return scroll.kind;
    }
    return PlainUpgrade;
}

// The array is taken by value, so sorting leaves the caller's order alone. The item to upgrade
// stays in front, and materials with ids 100, 300 and 200 go out as 300, 200, 100. Empty places
// have id 0 and end up last.
void AnvilFamily::WriteAnvilItems(ZoByteBuffer& payload, Positions positions) const {
    // The server compares the materials with its recipes, which list the highest item id first.
    std::stable_sort(positions.begin() + 1, positions.end(),
                     [this](std::uint8_t a, std::uint8_t b) { return ItemAt(a) > ItemAt(b); });
    // All ten places are written, empty ones too, with five bytes each.
    for (std::uint8_t position : positions) {
        payload.Write(ItemAt(position));
        payload.Write(position);
    }
}

bool AnvilFamily::RequestAnvilPreviewPanel() {
    return link_.MayPlay(Allow::Suspended) && link_.Send(Varlock, Preview);
}

bool AnvilFamily::RequestAnvilPreview(std::uint16_t npcId, const Positions& positions) {
    if (!CanUseAnvil(npcId, positions)) return false;
    // The preview carries the same kind and items as the upgrade would, but leaves pending_ and
    // upgrade_ untouched.
    auto payload = ZoByteBuffer::Of(Preview, std::uint8_t{1}, AnvilUpgradeOpcode(positions), npcId);
    WriteAnvilItems(payload, positions);
    return link_.SendPayload(Varlock, payload);
}

bool AnvilFamily::RequestAnvilUpgrade(std::uint16_t npcId, const Positions& positions) {
    if (!CanUseAnvil(npcId, positions)) return false;
    // An answer does not say which places it is about.
    if (Upgrading()) return false;
    auto payload = ZoByteBuffer::Of(AnvilUpgradeOpcode(positions), std::uint8_t{1}, npcId);
    WriteAnvilItems(payload, positions);
    // The positions are kept in the caller's order, because ReadResult has to tell the inventory
    // which places were used.
    pending_ = positions;
    upgrade_.Sent();
    return link_.SendPayload(WizItemUpgrade, payload);
}

bool AnvilFamily::Upgrading() const { return upgrade_.Waits(link_.Session().Heartbeat()); }

void AnvilFamily::ForgetUpgrade() {
    pending_.reset();
    upgrade_.Answered();
}

void AnvilFamily::HandleAnvilPacket(ZoByteBuffer& in) {
    std::string bytes;
    // Peeking leaves the bytes in place for Read.
    for (std::uint8_t byte : in.PeekRemaining()) bytes += (bytes.empty() ? "" : "-") + Hex(byte);
    Log::Info("ZO_ANVIL_DIAG WIZ_ITEM_UPGRADE paket {}", bytes);
    // A message that cannot be read ends the wait, or the next upgrade would be held back by it.
    if (!ReadMessage("ZOMOBILE_ANVIL_PARSE", [&] { Read(in); })) ForgetUpgrade();
}

void AnvilFamily::Read(ZoByteBuffer& in) {
    std::uint8_t kind = in.ReadUInt8();
    if (kind == Opened) return OnAnvilOpened(in.ReadUInt16());
    bool ofScroll = std::ranges::any_of(ScrollKinds, [kind](auto& scroll) { return scroll.kind == kind; });
    if (kind == PlainUpgrade || ofScroll) ReadResult(kind, in);
}

void AnvilFamily::ReadResult(std::uint8_t kind, ZoByteBuffer& in) {
    constexpr std::uint8_t Finished = 1, Failed = 0;
    std::uint8_t status = in.ReadUInt8();
    std::uint8_t result = in.ReadUInt8();
    // Any other status is not an outcome yet, so the upgrade goes on waiting.
    if (status != Finished) return;
    // The tests run from left to right, so the protection byte is consumed only for a failure of a
    // kind that can be protected. In other cases the item id is read from that same spot.
    bool isProtected =
        kind != UnprotectedUpgrade && result == Failed && in.Remaining() >= 1 && in.ReadUInt8() != 0;
    std::uint32_t item = in.Remaining() >= 5 ? in.ReadUInt32() : 0;
    // Results above 1 do not touch the bag, but they still end the wait and are reported.
    if (pending_ && result <= 1)
        link_.Session().Items().Inventory().ApplyAnvilResult(result, isProtected, *pending_, item);
    // The wait ends before the event, so a listener may ask for the next upgrade at once. It must
    // come after the inventory has used pending_.
    ForgetUpgrade();
    OnAnvilUpgradeResult(result);
}

void AnvilFamily::HandleRate(ByteSpan payload) {
    // One leading byte and two numbers of four bytes make nine.
    if (payload.size() < 9) return;
    auto rate = ReadAt<std::uint32_t>(payload, 1), fee = ReadAt<std::uint32_t>(payload, 5);
    Log::Info("ZO_ANVIL_DIAG UPGRADE_RATE %{} ucret {}", rate, fee);
    OnAnvilRate(rate, fee);
}

}  // namespace ZoMobile
