/*
 * Checks and sends what the player wants of the pet: modes, chat, food, skills, item moves,
 * hatching and transformation. Commands need a summoned pet, while hatching and transformation
 * need an NPC and things in the bag. Most requests change nothing here and wait for the server's
 * message; an item move leaves a callback with the inventory, which swaps in the result once the
 * answer is known.
 */
#include "session/self/pet.h"

#include <algorithm>

#include "base/numbers.h"
#include "base/text.h"
#include "session/items/items.h"
#include "session/nearby/states.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::uint32_t SummonSkill = 500117;
constexpr std::uint32_t Foods[] = {389590000, 389580000, 389570000};  // the best first
constexpr int LongestName = 15;

// What the pet is told.
constexpr std::uint8_t Command = 1, SkillCommand = 2;
constexpr std::uint8_t Behave = 5, Feed = 16;
constexpr std::uint8_t Chat = 9;
constexpr std::uint8_t UseSkill = 3;

// Sub-operations of what the pet shares with the inventory and the anvil.
constexpr std::uint8_t MoveItem = 1;
constexpr std::uint8_t InvenToPet = 12, PetToInven = 13;
constexpr std::uint8_t Hatch = 6, Transform = 10;

}  // namespace

float ZoPetState::SatisfactionPercent() const {
    // 7550 gives 75.5; a negative value gives 0.
    return static_cast<float>(Clamp<int>(Satisfaction, 0, 10000)) / 100;
}

bool PetFamily::CanSendPet() const { return link_.MayPlay() && link_.Session().Self().HasSelfInfo(); }

bool PetFamily::RequestPetMode(std::uint8_t mode) {
    // Chat goes out with its own code in the place of the mode, so other numbers must not pass
    // here.
    bool known = mode == PetMode::Attack || mode == PetMode::Defence || mode == PetMode::Looting;
    return known && MayCommand() && link_.Send(WizPet, Command, Behave, mode);
}

bool PetFamily::RequestPetChat(std::string_view text) {
    return !text.empty() && MayCommand() && link_.Send(WizPet, Command, Behave, Chat, GameText{text});
}

int PetFamily::FindPetFood() const {
    const ZoInventory& inventory = link_.Session().Items().Inventory();
    // The order of Foods outweighs the order of the bag: with the second food at place 0 and the
    // first at place 5, the answer is 5.
    for (std::uint32_t food : Foods)
        for (int position = 0; position < ZoInventory::HaveMax; ++position)
            if (inventory.BagSlot(position).Id == food) return position;
    return -1;
}

bool PetFamily::RequestPetFeed(std::uint8_t bagPosition) {
    if (bagPosition >= ZoInventory::HaveMax || !MayCommand()) return false;
    std::uint32_t item = link_.Session().Items().Inventory().BagSlot(bagPosition).Id;
    // Looked up again, since the slot may have changed since the position was chosen.
    return std::ranges::find(Foods, item) != std::end(Foods) &&
           link_.Send(WizPet, Command, Feed, bagPosition, item);
}

bool PetFamily::RequestPetSkill(std::uint32_t skillId, std::int16_t targetId) {
    // The NPC number does not come with the summoning but with a satisfaction message, so skills
    // are refused until then.
    return pet_.NpcId != 0 && MayCommand() &&
           link_.Send(WizPet, SkillCommand, UseSkill, skillId, pet_.NpcId, targetId);
}

bool PetFamily::RequestPetUnsummon() {
    // The summoned pet is a buff of the summoning skill, and ending the buff sends it away.
    return MayCommand() && link_.Session().Magic().RequestCancelBuff(SummonSkill);
}

bool PetFamily::RequestPetItemMove(bool toPet, std::uint8_t bagPosition, std::uint8_t petPlace) {
    if (bagPosition >= ZoInventory::HaveMax || petPlace >= ZoPetState::InventorySize) return false;
    ZoInventory& inventory = link_.Session().Items().Inventory();
    // One move at a time, shared with the moves inside the inventory.
    if (!MayCommand() || inventory.MovePending()) return false;
    const std::uint32_t item = toPet ? inventory.BagSlot(bagPosition).Id : pet_.Items[petPlace].Id;
    if (item == 0) return false;
    // Set up before the request goes out. The item number is copied, because the slots may look
    // different when the answer arrives.
    inventory.BeginMove([=, this](bool success) {
        if (success)
            CompleteMove(toPet, bagPosition, petPlace, item);
        else
            OnPetMessage("Eşya taşınamadı.");
        OnPetChanged();
    });
    // The source place goes before the destination place, so the two swap with the direction.
    return link_.Send(WizItemMove, MoveItem, toPet ? InvenToPet : PetToInven, item,
                      toPet ? bagPosition : petPlace, toPet ? petPlace : bagPosition);
}

void PetFamily::CompleteMove(bool toPet, int bagPosition, int petPlace, std::uint32_t item) {
    ZoInventory& inventory = link_.Session().Items().Inventory();
    ZoItemSlot* source = &inventory.BagSlot(bagPosition);
    ZoItemSlot* destination = &pet_.Items[static_cast<std::size_t>(petPlace)];
    // From here on the direction no longer matters.
    if (!toPet) std::swap(source, destination);
    // The source holds something else by now, so the move is left out rather than applied to the
    // wrong item.
    if (source->Id != item) return;
    ZoInventory::Put(*source, *destination, true);
    inventory.NotifyChanged(false);
}

bool PetFamily::RequestPetHatch(std::uint8_t bagPosition, std::string_view name) {
    std::uint16_t npc = link_.Session().States().LastClickedNpcId();
    if (bagPosition >= ZoInventory::HaveMax || npc == 0 || name.empty() || TextLength(name) > LongestName)
        return false;
    std::uint32_t egg = link_.Session().Items().Inventory().BagSlot(bagPosition).Id;
    // CanSendPet and not MayCommand: an egg is hatched without a summoned pet.
    return egg != 0 && CanSendPet() &&
           link_.Send(WizItemUpgrade, Hatch, npc, egg, bagPosition, GameText{name});
}

bool PetFamily::RequestPetTransform(std::uint8_t petPosition, std::uint8_t imagePosition) {
    std::uint16_t npc = link_.Session().States().LastClickedNpcId();
    // The larger position stands for both in the range check.
    if (petPosition == imagePosition || std::max(petPosition, imagePosition) >= ZoInventory::HaveMax ||
        npc == 0)
        return false;
    const ZoInventory& inventory = link_.Session().Items().Inventory();
    std::uint32_t pet = inventory.BagSlot(petPosition).Id, image = inventory.BagSlot(imagePosition).Id;
    // Two more places for items, which no transformation uses.
    constexpr std::uint32_t NoItem = 0;
    constexpr std::uint8_t NoPlace = 0;
    return pet != 0 && image != 0 && CanSendPet() &&
           link_.Send(WizItemUpgrade, Transform, npc, pet, petPosition, image, imagePosition, NoItem, NoPlace,
                      NoItem, NoPlace);
}

// Name, level and items stay known. Active alone stops the commands, and the number of the old NPC
// must not be used for a skill.
void PetFamily::ResetPet() {
    pet_.Active = false;
    pet_.NpcId = 0;
}

}  // namespace ZoMobile
