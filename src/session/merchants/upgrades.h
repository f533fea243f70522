#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

/// Sealing, crafting and dismantling, which share their message with the anvil.
class UpgradesFamily {
public:
    explicit UpgradesFamily(SessionLink& link) : link_(link) {}

    static constexpr std::uint8_t SealLock = 1, SealUnlock = 2, ItemFlagSealed = 4;
    static constexpr int SealPasswordLength = 8;
    static constexpr std::uint32_t ShadowPieceItem = 700009000;
    static constexpr int MostMaterials = 10, MostOfAMaterial = 999;

    struct Material {
        std::uint8_t BagSlot = 0;
        std::uint16_t Count = 0;
    };
    struct DisassembleGot {
        std::uint32_t Id = 0;
        std::uint8_t Pos = 0;
        std::uint16_t Count = 0;
        friend bool operator==(const DisassembleGot&, const DisassembleGot&) = default;
    };

    /// Exactly eight digits.
    static bool IsSealPassword(std::string_view text);

    bool RequestItemSeal(bool seal, int bagSlot, std::string_view password);
    /// A negative `shadowSlot` is no shadow piece.
    bool RequestQuenby(std::uint16_t npcId, int shadowSlot, std::span<const Material> materials);
    bool RequestDisassemble(std::uint16_t npcId, std::uint32_t item, std::uint8_t bagSlot);

    bool HandleItemSeal(ByteSpan payload);
    bool HandleQuenby(ByteSpan payload);
    bool HandleDisassemble(ByteSpan payload);

    /// SealLock or SealUnlock, and 1 for success.
    Event<std::uint8_t, std::uint8_t> OnItemSealResult;
    /// 0 for wrong materials, 1 with the item and its bag slot, else the materials are lost.
    Event<std::uint8_t, std::uint32_t, std::uint8_t> OnQuenbyResult;
    /// 1 with the item, its bag slot and what it gave; 5 when too far away.
    Event<std::uint16_t, std::uint32_t, std::uint8_t, const std::vector<DisassembleGot>&> OnDisassembleResult;

private:
    SessionLink& link_;
};

}  // namespace ZoMobile
