/*
 * Keeps the perks, the free points and the reset price as the server last told them, and sends the
 * wishes to change them. Requests leave the stored values alone; an answer comes in through
 * HandlePerks, and its mode decides whether it replaces the list or changes part of it. A change
 * is followed by OnPerksChanged, a refused raise by a chat line alone.
 */
#include "session/self/perks.h"

#include <algorithm>
#include <array>

#include "session/read_message.h"
#include "session/session.h"
#include "session/social/chat.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t PerkOperation = 0xE3;  // on the extension channel

constexpr std::uint8_t List = 0;
constexpr std::uint8_t Raise = 1;
constexpr std::uint8_t Reset = 2;
constexpr std::uint8_t ItemUsed = 3;

}  // namespace

bool PerksFamily::RequestPerkPoint(std::uint32_t perkIndex) {
    // The point is not deducted here; ReadRaise takes the new remainder from the answer.
    return remainingPoints_ > 0 && link_.MayPlay(Allow::Suspended) &&
           link_.Send(Varlock, PerkOperation, Raise, perkIndex);
}

bool PerksFamily::RequestPerkReset() {
    return !perks_.empty() && link_.MayPlay(Allow::Suspended) && link_.Send(Varlock, PerkOperation, Reset);
}

void PerksFamily::Forget() {
    perks_.clear();
    remainingPoints_ = 0;
    resetCoins_ = 0;
}

void PerksFamily::HandlePerks(ZoByteBuffer& in) {
    ReadMessage("ZOMOBILE_PERKS_PACKET", [&] { Read(in); });
}

void PerksFamily::Read(ZoByteBuffer& in) {
    in.Skip(1);
    // The mode is the second byte.
    std::uint8_t mode = in.ReadUInt8();
    if (mode == List) return ReadList(in);
    if (mode == Raise) return ReadRaise(in);
    if (mode != Reset && mode != ItemUsed) return;
    remainingPoints_ = in.ReadUInt16();
    // A used item changes the free points but leaves the points already given in place.
    if (mode == Reset)
        for (PerkEntry& perk : perks_) perk.Allocated = 0;
    Say(mode == Reset ? "Perk puanları sıfırlandı." : "Perk eşyası kullanıldı.");
    OnPerksChanged();
}

void PerksFamily::ReadList(ZoByteBuffer& in) {
    constexpr std::size_t MostPerks = 64, Levels = 13;
    std::uint16_t points = in.ReadUInt16();
    std::uint32_t coins = in.ReadUInt32();
    std::size_t count = in.ReadUInt16();
    if (count > MostPerks) return;
    // Filled apart from perks_, so that a message that breaks off midway leaves the old list,
    // points and coins together.
    std::vector<PerkEntry> perks(count);
    for (PerkEntry& perk : perks) {
        perk.Index = in.ReadUInt32();
        perk.Enabled = in.ReadUInt8() != 0;
        perk.Amount = in.ReadUInt16();
        perk.Maximum = in.ReadUInt16();
        perk.Description = in.ReadZoText();
        perk.Percentage = in.ReadUInt8() != 0;
    }
    std::array<std::uint16_t, Levels> levels;
    for (std::uint16_t& level : levels) level = in.ReadUInt16();
    // The levels come in a table of their own, found by Index and not by place in the list: a perk
    // with Index 4 takes the fifth level. From Index 13 on there is no level, and Allocated stays
    // 0.
    for (PerkEntry& perk : perks)
        if (perk.Index < Levels) perk.Allocated = levels[perk.Index];
    perks_ = std::move(perks);
    remainingPoints_ = points;
    resetCoins_ = coins;
    OnPerksChanged();
}

void PerksFamily::ReadRaise(ZoByteBuffer& in) {
    switch (in.ReadUInt8()) {
        case 0:
            return Say("Kullanılacak perk puanın yok.");
        case 1:
            return Say("Böyle bir perk bulunamadı. Daha sonra tekrar dene.");
        case 3:
            // The one code that goes on to read a level.
            break;
        default:
            return Say("Bu perk için en yüksek sayıya ulaştın.");
    }
    std::uint32_t index = in.ReadUInt32();
    std::uint16_t level = in.ReadUInt16();
    remainingPoints_ = in.ReadUInt16();
    // The remainder counts even when the perk is not in the list.
    if (auto perk = std::ranges::find(perks_, index, &PerkEntry::Index); perk != perks_.end())
        perk->Allocated = level;
    Say("Perk puanı verildi.");
    OnPerksChanged();
}

void PerksFamily::Say(const char* text) const { link_.Session().Chat().Tell(text, 0x42D1EB); }

}  // namespace ZoMobile
