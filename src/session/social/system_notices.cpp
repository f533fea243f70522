/*
 * Reads the server's notices about loot, upgrades and plain coloured text, and hands them on as
 * events and chat lines. A notice is published only if its fields end exactly where the message
 * ends, so a layout that does not match is dropped in silence. The text builders at the end fall
 * back to the item's number when the catalog has no name.
 */
#include <fmt/format.h>

#include "catalogs/items/item_tooltip_catalog.h"
#include "session/read_message.h"
#include "session/social/chat.h"

namespace ZoMobile {

namespace {

/// What others found and made, and what the server says to everybody.
constexpr std::uint8_t Shout = 2, Found = 4, Upgraded = 5, Colored = 1;

}  // namespace

void ChatFamily::HandleSystemNotice(ZoByteBuffer& in) {
    ReadMessage("ZOMOBILE_NOTICE", [&] {
        // The length is tested first, so a short message is left before its first byte is read.
        if (in.Remaining() < 7 || in.ReadUInt8() != Shout) return;
        in.SByte();
        switch (in.ReadUInt8()) {
            case Found:
                return ReadFind(in);
            case Upgraded:
                return ReadUpgrade(in);
            case Colored:
                return ReadColored(in);
            default:
                return;
        }
    });
}

void ChatFamily::ReadFind(ZoByteBuffer& in) {
    const std::string name = in.ReadZoText();
    const std::uint32_t item = in.ReadUInt32();
    const std::int8_t rank = in.ReadInt8();
    if (in.Remaining() == 0 && !name.empty() && item != 0) OnLootNotice(name, item, rank);
}

void ChatFamily::ReadUpgrade(ZoByteBuffer& in) {
    const bool success = in.ReadUInt8() == 1;
    const std::string name = in.ReadZoText();
    const std::uint32_t item = in.ReadUInt32();
    const std::int8_t rank = in.ReadInt8();
    if (in.Remaining() != 0 || name.empty() || item == 0) return;
    OnUpgradeNotice(name, item, success, rank);
    // Colours are packed as 0xRRGGBB: light blue for success, magenta for failure.
    OnInfoMessage(UpgradeText(name, item, success), success ? 0x8080FF : 0xFF00FF, InfoChannel::Notice);
}

void ChatFamily::ReadColored(ZoByteBuffer& in) {
    // The declarations run from left to right, which matches the byte order, and 32-bit values
    // leave room for the shifts below: 255, 128, 0 becomes 0xFF8000.
    const std::uint32_t red = in.ReadUInt8(), green = in.ReadUInt8(), blue = in.ReadUInt8();
    in.Skip(1);
    const std::string text = in.ReadZoText();
    if (in.Remaining() != 0) return;
    PublishSystemChat(text);
    OnInfoMessage(text, red << 16 | green << 8 | blue, InfoChannel::Notice);
}

void ChatFamily::HandleLoginNotice(ZoByteBuffer& in) {
    ReadMessage("ZOMOBILE_NOTICE", [&] {
        const std::string text = in.ReadZoText();
        if (in.Remaining() != 0) return;
        PublishSystemChat(text);
        OnInfoMessage(text, 0x64C8FF, InfoChannel::Notice);
    });
}

static std::string NameOf(std::uint32_t item) {
    const std::string name = ZoItemTooltipCatalog::DisplayName(item);
    // An item 1234 without a name is shown as #1234.
    return name.empty() ? "#" + std::to_string(item) : name;
}

std::string ChatFamily::LootText(std::string_view name, std::uint32_t item) {
    return fmt::format("{} has obtained {}.", name, NameOf(item));
}

std::string ChatFamily::UpgradeText(std::string_view name, std::uint32_t item, bool success) {
    // The middle part brings its own spaces, so the name must come without any.
    return fmt::format("{}{}{}.", name,
                       success ? " has successfully upgraded to the " : " has failed to upgrade ",
                       NameOf(item));
}

}  // namespace ZoMobile
