#pragma once

#include <array>
#include <string>

#include "base/event.h"
#include "session/items/item_slot.h"
#include "session/session_link.h"

namespace ZoMobile {

namespace PetMode {
constexpr std::uint8_t Attack = 3;
constexpr std::uint8_t Defence = 4;
constexpr std::uint8_t Looting = 8;
}  // namespace PetMode

/// The own pet, a Pemmul, as the server keeps it.
struct ZoPetState {
    static constexpr int InventorySize = 6;

    bool Active = false;  ///< summoned
    std::uint32_t Index = 0;
    std::string Name;
    std::uint8_t Level = 0;
    float ExpPercent = 0;
    std::uint16_t MaxHP = 0, HP = 0, MaxMP = 0, MP = 0;
    std::int16_t Satisfaction = 0;  ///< 0 to 10000
    std::uint16_t Attack = 0, Defense = 0;
    std::uint8_t Resist = 0;
    std::uint8_t Mode = PetMode::Defence;
    std::uint16_t NpcId = 0;  ///< of the summoned pet in the world
    std::array<ZoItemSlot, InventorySize> Items;

    float SatisfactionPercent() const;
};

/// The own pet.
class PetFamily {
public:
    explicit PetFamily(SessionLink& link) : link_(link) {}

    const ZoPetState& Pet() const { return pet_; }
    /// Bag position of the best food, -1 when there is none.
    int FindPetFood() const;

    bool RequestPetMode(std::uint8_t mode);
    bool RequestPetChat(std::string_view text);
    bool RequestPetFeed(std::uint8_t bagPosition);
    bool RequestPetSkill(std::uint32_t skillId, std::int16_t targetId);
    bool RequestPetUnsummon();
    bool RequestPetItemMove(bool toPet, std::uint8_t bagPosition, std::uint8_t petPlace);
    /// Both need the NPC that was talked to last.
    bool RequestPetHatch(std::uint8_t bagPosition, std::string_view name);
    bool RequestPetTransform(std::uint8_t petPosition, std::uint8_t imagePosition);
    /// The pet is gone from view; it also goes with the connection.
    void ResetPet();
    /// Another character has another pet.
    void ForgetPet() {
        ResetPet();
        pet_ = {};
    }

    void HandlePet(ByteSpan payload);
    /// Hatching and transformation share their message with upgrades.
    bool HandlePetUpgrade(ByteSpan payload);

    Event<> OnPetChanged;
    Event<const std::string&> OnPetMessage;

private:
    bool CanSendPet() const;
    bool MayCommand() const { return pet_.Active && CanSendPet(); }
    void CompleteMove(bool toPet, int bagPosition, int petPlace, std::uint32_t item);
    void HandleState(ByteSpan payload);
    void HandleFed(ByteSpan payload);
    void ParsePetSpawn(ByteSpan payload);
    void HandleHatched(ByteSpan payload);

    SessionLink& link_;
    ZoPetState pet_;
};

}  // namespace ZoMobile
