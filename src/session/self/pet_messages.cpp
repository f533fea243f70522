/*
 * Reads the server's pet messages into pet_ and tells the listeners. HandlePet picks the reader by
 * the second byte, and the summoning message fills nearly the whole state while the others renew
 * single values. Answers about food and hatching also change bag slots, so they notify the
 * inventory too. Sizes are checked before fields are read at fixed offsets from the start of the
 * payload.
 */
#include <fmt/format.h>

#include <algorithm>

#include "session/items/items.h"
#include "session/self/pet.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

// Second bytes of pet messages.
constexpr std::uint8_t State = 5;
constexpr std::uint8_t HitPoints = 7;
constexpr std::uint8_t Experience = 10;
constexpr std::uint8_t LevelUp = 11;
constexpr std::uint8_t Mana = 13;
constexpr std::uint8_t Satisfaction = 15;
constexpr std::uint8_t FeedAnswer = 16;

// Kinds of states; a behaviour mode is one too.
constexpr std::uint8_t Summoned = 1;
constexpr std::uint8_t Withdrawn = 2;
constexpr std::uint8_t Chat = 9;

std::uint16_t U16At(ByteSpan payload, std::size_t offset) { return ReadAt<std::uint16_t>(payload, offset); }
std::uint32_t U32At(ByteSpan payload, std::size_t offset) { return ReadAt<std::uint32_t>(payload, offset); }

}  // namespace

void PetFamily::HandlePet(ByteSpan payload) {
    if (payload.size() < 2 || payload[0] != 1) return;
    // Two bytes of heading and two numbers of two bytes.
    bool hasPair = payload.size() >= 6;
    switch (payload[1]) {
        case State:
            // HandleState looks at the third byte.
            if (payload.size() < 3) return;
            HandleState(payload);
            break;
        case HitPoints:
            if (!hasPair) return;
            pet_.MaxHP = U16At(payload, 2);
            pet_.HP = U16At(payload, 4);
            break;
        case Mana:
            if (!hasPair) return;
            pet_.MaxMP = U16At(payload, 2);
            pet_.MP = U16At(payload, 4);
            break;
        case Satisfaction:
            if (!hasPair) return;
            pet_.Satisfaction = ReadAt<std::int16_t>(payload, 2);
            // The place where the pet's number in the world is learned; skill requests and the
            // level-up message depend on it.
            pet_.NpcId = U16At(payload, 4);
            break;
        case Experience:
            if (payload.size() < 15) return;
            // Hundredths of a percent: 4550 is 45.5.
            pet_.ExpPercent = static_cast<float>(U16At(payload, 10)) / 100;
            pet_.Level = payload[12];
            pet_.Satisfaction = ReadAt<std::int16_t>(payload, 13);
            break;
        case LevelUp:
            // Says so only for the own pet. The new level itself comes with an experience message.
            if (payload.size() >= 4 && U16At(payload, 2) == pet_.NpcId) OnPetMessage("Pemmul seviye atladı!");
            break;
        case FeedAnswer:
            // An accepted meal reaches to byte 18, the end of the last number that HandleFed
            // reads.
            if (payload.size() < 18 || payload[2] != 1) return OnPetMessage("Pemmul bu yiyeceği yemedi.");
            HandleFed(payload);
            break;
        default:
            return;
    }
    // Reached by the cases that break; a message that is too short or unknown returns before it.
    OnPetChanged();
}

void PetFamily::HandleState(ByteSpan payload) {
    switch (payload[2]) {
        case Summoned:
            if (payload.size() >= 5 && U16At(payload, 3) == 1) ParsePetSpawn(payload);
            break;
        case Withdrawn:
            // Clears the summoned mark and the NPC number, which makes further commands fail.
            ResetPet();
            OnPetMessage("Pemmul geri çekildi.");
            break;
        case PetMode::Attack:
        case PetMode::Defence:
        case PetMode::Looting:
            // The state code is itself the mode.
            pet_.Mode = payload[2];
            break;
        case Chat:
            if (payload.size() >= 6) OnPetMessage(pet_.Name + ": " + ReadGameText(payload.subspan(5)));
            break;
    }
}

void PetFamily::HandleFed(ByteSpan payload) {
    constexpr int Full = 10000;
    // A position outside the bag skips the slot, but the satisfaction below still counts.
    if (payload[3] < ZoInventory::HaveMax) {
        ZoInventory& inventory = link_.Session().Items().Inventory();
        ZoItemSlot& slot = inventory.BagSlot(payload[3]);
        std::uint16_t left = U16At(payload, 8);
        // The count is what remains, not what was eaten; no item or none left empties the slot.
        if (U32At(payload, 4) != 0 && left != 0)
            slot.Count = left;
        else
            slot = {};
        inventory.NotifyChanged(false);
    }
    // The message tells what is missing from full: 2500 leaves 7500, and more than 10000 leaves 0.
    pet_.Satisfaction = static_cast<std::int16_t>(std::max(0, Full - U16At(payload, 16)));
}

void PetFamily::ParsePetSpawn(ByteSpan payload) {
    constexpr std::size_t Start = 5, NameAt = Start + 4;
    constexpr std::size_t BagOffset = 81, BagRecord = 21;
    constexpr std::size_t AfterName = BagOffset + BagRecord * ZoPetState::InventorySize;
    constexpr std::size_t LongestName = 20;
    // The shortest form: a length of one byte and an empty name.
    if (payload.size() < Start + 212) return;

    // Some servers write the length of the name in two bytes, others in one.
    std::size_t length = U16At(payload, NameAt);
    std::size_t whole = Start + length + 213;
    // A name of 6 bytes makes 224 bytes with the wide length and 223 with the narrow one. Read as
    // wide, a narrow 6 followed by the letter A gives 6 + 65 * 256 = 16646, far more than the
    // payload holds, so the narrow form is chosen. In a longer payload the length must also be
    // believable.
    bool wide = payload.size() == whole || (payload.size() > whole && length <= LongestName);
    if (!wide) length = payload[NameAt];
    std::size_t name = NameAt + (wide ? 2 : 1);
    std::size_t stats = name + length;
    // Checked again with the real length, before anything is stored; a bad message leaves the pet
    // as it was.
    if (payload.size() < stats + AfterName) return;

    pet_.Index = U32At(payload, Start);
    pet_.Name = ReadGameText(payload.subspan(name, length));
    // One byte between the name and the level is passed over.
    ByteReader in(payload.subspan(stats + 1));
    pet_.Level = in.U8();
    std::uint16_t experience = in.U16();
    // Here the value comes in either form: 4550 is taken as hundredths and gives 45.5, while 80 is
    // taken as 80 percent.
    pet_.ExpPercent = static_cast<float>(experience) / (experience > 100 ? 100 : 1);
    pet_.MaxHP = in.U16();
    pet_.HP = in.U16();
    pet_.MaxMP = in.U16();
    pet_.MP = in.U16();
    pet_.Satisfaction = in.I16();
    pet_.Attack = in.U16();
    pet_.Defense = in.U16();
    pet_.Resist = in.U8();
    for (std::size_t i = 0; i < pet_.Items.size(); ++i) {
        ByteReader item(payload.subspan(stats + BagOffset + i * BagRecord, BagRecord));
        // Emptied first, so that nothing of the previous item stays in fields the record does not
        // set.
        ZoItemSlot& slot = pet_.Items[i] = {};
        slot.Id = item.U32();
        slot.Count = item.U16();
        slot.Duration = item.I16();
        // With these 9 bytes the record adds up to 4 + 2 + 2 + 9 + 4 = 21.
        item.Skip(9);
        slot.Expiration = item.U32();
    }
    // Set last, once the values are in place, and it lets commands through.
    pet_.Active = true;
    OnPetMessage(fmt::format("{} çağrıldı (Lv.{}).", pet_.Name, pet_.Level));
}

bool PetFamily::HandlePetUpgrade(ByteSpan payload) {
    constexpr std::uint8_t Hatching = 6, Transformation = 10;
    constexpr std::uint8_t Hatched = 1, BadName = 2;
    // False hands the message back to the caller as not meant for pets.
    if (payload.size() < 2 || (payload[0] != Hatching && payload[0] != Transformation)) return false;
    // The failure text names this code only when the second byte is 0.
    std::uint8_t detail = payload.size() > 2 ? payload[2] : 0;
    if (payload[0] == Transformation)
        OnPetMessage("Dönüşüm başarısız.");
    else if (payload[1] == Hatched)
        HandleHatched(payload);
    else if (detail == BadName)
        OnPetMessage("Geçersiz Pemmul adı.");
    else
        OnPetMessage(fmt::format("Kuluçka başarısız (kod {}).", payload[1] != 0 ? payload[1] : detail));
    return true;
}

void PetFamily::HandleHatched(ByteSpan payload) {
    // Must come before the slot changes, as the egg is still in the bag.
    if (payload.size() >= 11 && U32At(payload, 7) == 0)
        return OnPetMessage("Kuluçka başarısız: sunucu Pemmul kaydını açamadı. Yumurta çantanda duruyor.");
    if (payload.size() >= 7 && payload[6] < ZoInventory::HaveMax) {
        ZoInventory& inventory = link_.Session().Items().Inventory();
        // The hatched pet takes over a bag slot as an item, with the number and place from the
        // message.
        ZoItemSlot& slot = inventory.BagSlot(payload[6]);
        slot.Id = U32At(payload, 2);
        slot.Count = 1;
        inventory.NotifyChanged(false);
    }
    std::size_t length = payload.size() >= 13 ? U16At(payload, 11) : 0;
    // With a name of 5 bytes, the name fills 13 to 17, the level is at 19 and the satisfaction at
    // 22 and 23, so 24 bytes are needed. If this does not fit, the stored pet keeps its values.
    if (length >= 1 && length <= 15 && payload.size() >= length + 19) {
        pet_.Index = U32At(payload, 7);
        pet_.Name = ReadGameText(payload.subspan(13, length));
        pet_.Level = payload[14 + length];
        pet_.ExpPercent = 0;
        pet_.Satisfaction = ReadAt<std::int16_t>(payload, 17 + length);
    }
    std::string born =
        pet_.Name.empty() ? "Pemmul hazır. " : fmt::format("{} doğdu (Lv.{}). ", pet_.Name, pet_.Level);
    OnPetMessage(born + "Omuz yuvasına tak, çantanda Familiar Summon varken Çağır.");
    // Active is not touched: a hatched pet still has to be summoned.
    OnPetChanged();
}

}  // namespace ZoMobile
