#pragma once

#include <array>
#include <optional>

#include "base/event.h"
#include "session/one_request.h"
#include "session/session_link.h"

namespace ZoMobile {

/// Item upgrades.
class AnvilFamily {
public:
    explicit AnvilFamily(SessionLink& link) : link_(link) {}

    /// Bag positions: the item to upgrade first, then the materials; 255 for an empty place.
    using Positions = std::array<std::uint8_t, 10>;
    static constexpr std::uint8_t EmptyPlace = 255;

    bool CanUseAnvil(std::uint16_t npcId, const Positions& positions) const;
    /// The kind of upgrade that the placed items ask for.
    std::uint8_t AnvilUpgradeOpcode(const Positions& positions) const;

    bool RequestAnvilPreviewPanel();
    /// The answer is OnAnvilRate.
    bool RequestAnvilPreview(std::uint16_t npcId, const Positions& positions);
    /// One upgrade at a time.
    bool RequestAnvilUpgrade(std::uint16_t npcId, const Positions& positions);
    /// The outcome of one may still come.
    bool Upgrading() const;
    void ForgetUpgrade();

    void HandleAnvilPacket(ZoByteBuffer& in);
    void HandleRate(ByteSpan payload);

    Event<std::uint16_t> OnAnvilOpened;
    /// Chance and fee.
    Event<std::uint32_t, std::uint32_t> OnAnvilRate;
    Event<std::uint8_t> OnAnvilUpgradeResult;
    /// The anvil in the world shows the result of somebody's upgrade.
    Event<std::uint16_t, std::uint8_t> OnAnvilEffect;

private:
    std::uint32_t ItemAt(std::uint8_t position) const;
    void WriteAnvilItems(ZoByteBuffer& payload, Positions positions) const;
    void Read(ZoByteBuffer& in);
    void ReadResult(std::uint8_t kind, ZoByteBuffer& in);

    SessionLink& link_;
    std::optional<Positions> pending_;
    OneRequest upgrade_;
};

}  // namespace ZoMobile
