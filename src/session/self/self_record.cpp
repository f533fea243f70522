/*
 * Turns the bytes of the own-character message into a SelfPlayerInfo, or into nothing if they do
 * not make a believable record. ReadSelf walks forward from the start through identity, clan and
 * vitals, then through stats and inventory if enough bytes follow. Plausible then judges the
 * result, and the fields that stand at fixed distances from the end are read last. The forward
 * reads depend on each other: one wrong length shifts all that comes after it.
 */
#include "session/self/self_record.h"

#include <fmt/core.h>

#include "base/text.h"
#include "session/items/item_records.h"

namespace ZoMobile::PlayerPacketParser {

namespace {

// These stand at fixed places before the end of the record.
constexpr std::size_t PremiumFromEnd = 41, RebirthFromEnd = 27, TitleFromEnd = 13;
// Serves both as the longest list and as the highest premium type accepted.
constexpr std::size_t MostPremiums = 13;

// Consumes 44 bytes, the amount ReadSelf checks for. The pointer lists follow the wire order, in
// which each stat is followed by its bonus, so they must not be sorted.
void ReadStats(ByteReader& in, SelfPlayerInfo& self) {
    self.MaxWeight = in.U32();
    self.ItemWeight = in.U32();
    for (std::uint8_t* value : {&self.Strength, &self.StrengthBonus, &self.Stamina, &self.StaminaBonus,
                                &self.Dexterity, &self.DexterityBonus, &self.Intelligence,
                                &self.IntelligenceBonus, &self.MagicAttack, &self.MagicAttackBonus})
        *value = in.U8();
    self.Attack = in.U16();
    self.Defense = in.U16();
    for (std::uint8_t* value : {&self.FireResist, &self.IceResist, &self.LightningResist, &self.MagicResist,
                                &self.CurseResist, &self.PoisonResist})
        *value = in.U8();
    self.Gold = in.U32();
    in.Skip(1);
    self.TotalNpRank = in.U8();
    self.MonthlyNpRank = in.U8();
    // The array comes into being here, so SkillPoints stays empty for a record without this block,
    // and the skill point code tests for that.
    for (std::uint8_t& points : self.SkillPoints.emplace()) points = in.U8();
}

void TakeInventory(InventoryBlock block, SelfPlayerInfo& self) {
    self.Items = std::move(block.Slots);
    self.InventoryNote = std::move(block.Note);
    // Items must have at least 49 entries from here on, because slots up to 48 are indexed
    // directly.
    if (self.Items.empty()) return;
    auto pathos = [&](std::size_t slot) {
        return IsPathosItem(self.Items[slot].Id) ? self.Items[slot].Id : 0;
    };
    // These slots can hold other items too, so the id is taken just for a pathos item and is 0
    // otherwise.
    self.LeftPathosItemId = pathos(44);
    self.RightPathosItemId = pathos(45);
    self.WingItemId = self.Items[42].Id;
    self.FairyItemId = self.Items[47].Id;
    self.TattooItemId = self.Items[48].Id;
}

/// The premium list ends with its length and has no other mark of its start: the longest that fits is taken.
void ReadPremiumTail(ByteSpan data, SelfPlayerInfo& self) {
    if (data.size() < PremiumFromEnd + 2) return;
    std::size_t end = data.size() - PremiumFromEnd;
    self.PremiumInUse = data[end];
    // Runs from 13 down to 0. A count of 0 can match as well and gives an empty list, which
    // differs from Premiums left unset when nothing matches.
    for (std::size_t count = MostPremiums + 1; count-- > 0;) {
        // Before the entries stand a byte of at most 3 and then the count. With end at 200 and two
        // entries, the count is at 193, that byte at 192 and the entries at 194 and 197. The first
        // test keeps the unsigned subtractions from wrapping.
        if (end < 3 * count + 2 || data[end - 3 * count - 1] != count || data[end - 3 * count - 2] > 3)
            continue;
        std::vector<PremiumTime> premiums;
        for (std::size_t at = end - 3 * count; at < end; at += 3)
            if (data[at] >= 1 && data[at] <= MostPremiums)
                premiums.push_back({data[at], ReadAt<std::uint16_t>(data, at + 1)});
        // One entry with a type outside 1 to 13 rejects this length, and a shorter one is tried.
        if (premiums.size() != count) continue;
        self.Premiums = std::move(premiums);
        return;
    }
}

SelfPlayerInfo ReadSelf(ByteSpan data, const std::optional<AppearanceItems>& known) {
    ByteReader in(data);
    SelfPlayerInfo self;
    self.UserId = in.U16();
    std::size_t nameLength = in.U8();
    if (nameLength < 1 || nameLength > 32) throw DataError("own name");
    self.Name = TextFromLatin(AsText(in.Take(nameLength)));
    in.Skip(6);
    self.Nation = in.U8();
    self.Race = in.U8();
    self.ClassId = in.U16();
    in.Skip(9);
    self.Level = in.U8();
    self.BonusPoints = in.I16();
    self.MaxExp = in.I64();
    self.Exp = in.I64();
    self.Loyalty = in.U32();
    self.MonthlyLoyalty = in.U32();

    self.ClanId = in.U16();
    self.ClanFame = in.U8();
    in.Skip(2);
    self.ClanFlag = in.U8();
    std::size_t clanNameLength = in.U8();
    // Without a clan no name bytes are taken, though the length byte has been read; the fields
    // after it are still read to keep the position, and some are then zeroed.
    if (self.ClanId) {
        if (clanNameLength > 48) throw DataError("own clan name");
        self.ClanName = TextFromLatin(AsText(in.Take(clanNameLength)));
    }
    self.ClanGrade = in.U8();
    self.ClanRanking = in.U8();
    self.ClanMarkVersion = in.U16();
    if (!self.ClanId) {
        self.ClanFlag = self.ClanGrade = self.ClanRanking = 0;
        self.ClanMarkVersion = 0;
    }
    self.CapeId = in.I16();
    self.CapeRed = in.U8();
    self.CapeGreen = in.U8();
    self.CapeBlue = in.U8();
    self.CapeFlag = in.U8();

    in.Skip(4);
    self.MaxHP = in.U16();
    self.HP = in.U16();
    self.MaxMP = in.U16();
    self.MP = in.U16();
    if (in.Remaining() >= 44) {
        ReadStats(in, self);
        // Gets the whole message and a start position, with the known equipment as a help in
        // finding a displaced block.
        TakeInventory(ParseInventoryBlock(data, in.Position(), known), self);
    } else {
        self.InventoryNote = fmt::format("MYINFO {} bayt: MP sonrasi blok kisa", data.size());
    }
    return self;
}

// Catches records that were read without an error but out of step. HP of 0 passes, so a dead
// character is accepted.
bool Plausible(const SelfPlayerInfo& self) {
    return self.UserId && (self.Nation == 1 || self.Nation == 2) && self.Level && self.ClassId >= 100 &&
           self.ClassId <= 499 && self.MaxHP && self.HP <= self.MaxHP && self.MP <= self.MaxMP;
}

}  // namespace

std::optional<SelfPlayerInfo> TryParseMyInfo(ByteSpan data, const std::optional<AppearanceItems>& known) {
    // Also keeps the distances from the end, 27 and 13, from reaching before the start of the
    // data.
    if (data.size() < 80) return {};
    try {
        SelfPlayerInfo self = ReadSelf(data, known);
        if (!Plausible(self)) return {};
        self.RebirthLevel = data[data.size() - RebirthFromEnd];
        self.CoverTitleId = ReadAt<std::uint16_t>(data, data.size() - TitleFromEnd);
        ReadPremiumTail(data, self);
        return self;
    } catch (const std::runtime_error&) {  // cut off, or no such record
        return {};
    }
}

bool IsPathosItem(std::uint32_t id) {
    constexpr std::uint32_t million = 1'000'000;
    std::uint32_t kind = id / million;
    auto anyOf = [kind](std::uint32_t first) { return kind >= first && kind < first + 4; };
    // The id splits into a kind, a middle part and the last three digits. 502573123 has kind 502
    // and middle 573, so it matches; 506573123 does not, as each group spans four kinds, here 502
    // to 505.
    return id % million / 1000 == 573 && (anyOf(502) || anyOf(511) || anyOf(802) || anyOf(811));
}

}  // namespace ZoMobile::PlayerPacketParser
