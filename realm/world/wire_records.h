/*
 * Lays out players, NPCs, items and the own character as bytes, field after field. Nothing in the
 * bytes says which field comes next, so the order, the width of each member's type and the runs of
 * zeros are the format itself, and the reading side has to take them in the same sequence.
 * WriteClan serves both the record of other players and the own one. MyInfo joins three pieces:
 * MyInfoHead, the inventory through WriteItem, then WriteMyInfoTail.
 */
#pragma once

#include "base/text.h"
#include "net/byte_buffer.h"
#include "session/nearby/npc_records.h"
#include "session/self/self_record.h"
#include "session/wire_position.h"

namespace ZoMobile::Realm {

// Records as a game server writes them; the client's side of each stands in session/*_records.cpp.

inline void WritePosition(ZoByteBuffer& out, Vec3 position) {
    // The height comes last, after both ground coordinates, and in tenths: 12.34 goes out as 123.
    // Sixteen signed bits hold heights up to about 3276 either way.
    out.Write(PackedCoordinate(position.x));
    out.Write(PackedCoordinate(position.z));
    out.Write(static_cast<std::int16_t>(RoundToInt(position.y * 10)));
}

inline void WriteZeros(ZoByteBuffer& out, std::size_t count) { out.Append(Bytes(count)); }

/// The clan's name with what surrounds it in every record of a character; `flag` closes that of other
/// players.
inline void WriteClan(ZoByteBuffer& out, const ClanLook& clan, bool own) {
    out.Write(clan.ClanId);
    out.Write(clan.ClanFame);
    WriteZeros(out, 2);
    // Exactly one of the two conditions on `own` holds, so the flag goes out once: before the name
    // in the own record, behind the cape in that of others.
    if (own) out.Write(clan.ClanFlag);
    out.Write(ShortLatinText{clan.ClanName});
    out.Write(clan.ClanGrade);
    out.Write(clan.ClanRanking);
    out.Write(clan.ClanMarkVersion);
    out.Write(clan.CapeId);
    for (std::uint8_t value : {clan.CapeRed, clan.CapeGreen, clan.CapeBlue, clan.CapeFlag}) out.Write(value);
    if (!own) out.Write(clan.ClanFlag);
}

/// A player without the user id, which stands before the record.
inline ZoByteBuffer PlayerRecord(const PlayerSpawnInfo& player) {
    auto out = ZoByteBuffer::Of(ShortLatinText{player.Name}, player.Nation);
    WriteZeros(out, 2);
    WriteClan(out, player, false);
    out.Write(player.Level);
    out.Write(player.Race);
    out.Write(player.ClassId);
    WritePosition(out, player.Position);
    WriteZeros(out, 5);
    out.Write(player.RestState);
    out.Write(player.Abnormal);
    WriteZeros(out, 1);
    // Inverted on the wire: 0 marks a GM, 1 everybody else.
    out.Write(std::uint8_t{!player.IsGm});
    WriteZeros(out, 1);
    out.Write(player.Invisibility);
    WriteZeros(out, 3);
    out.Write(FacingToWire(player.Yaw));
    WriteZeros(out, 4);
    out.Write(player.TotalNpRank);
    out.Write(player.MonthlyNpRank);
    // An item takes seven bytes: four for its id and three zeros.
    auto item = [&](std::uint32_t id) {
        out.Write(id);
        WriteZeros(out, 3);
    };
    AppearanceItems worn = player.EquippedItemIds.value_or(AppearanceItems{});
    // The wire has its own order of places: worn[1] goes first, worn[3] second, worn[0] third.
    // Each of the eight goes out once, even when nothing is known of the equipment, so that the
    // fields behind them do not shift.
    for (std::size_t place : {1, 3, 0, 4, 5, 2, 6, 7}) item(worn[place]);
    for (std::uint32_t id :
         {player.WingItemId, player.TaviskHelmetItemId, player.LeftPathosItemId, player.RightPathosItemId,
          player.TaviskTopItemId, player.FairyItemId, player.TattooItemId})
        item(id);
    WriteZeros(out, 8);
    for (bool flag : {player.HideHelmet, player.HideTavisk, player.GenieActive}) out.Write(flag);
    out.Write(player.RebirthLevel);
    out.Write(player.CoverTitleId);
    return out;
}

/// An NPC without its id, which stands before the record.
inline ZoByteBuffer NpcRecord(const NpcSpawnInfo& npc) {
    auto out = ZoByteBuffer::Of(npc.ProtoId, npc.Kind, npc.PictureId, npc.SellingGroup, npc.NpcType);
    WriteZeros(out, 4);
    out.Write(npc.ScalePercent);
    WriteZeros(out, 8);
    // Only this type carries the two texts, so a reader must look at NpcType, sent earlier, before
    // it can find the nation.
    if (npc.NpcType == NpcSpawnInfo::NamedType) {
        out.Write(ShortLatinText{""});
        out.Write(ShortLatinText{npc.Name});
    }
    out.Write(npc.Nation);
    out.Write(npc.Level);
    WritePosition(out, npc.Position);
    out.Write(npc.GateState);
    WriteZeros(out, 3);
    out.Write(npc.ObjectType);
    WriteZeros(out, 4);
    out.Write(npc.Direction);
    return out;
}

/// An item of an inventory or a bag; one with a serial number has a text and, behind it, a gap.
inline void WriteItem(ZoByteBuffer& out, const ZoItemSlot& slot, std::uint32_t serial = 0,
                      std::string_view text = {}, std::size_t gap = 7) {
    out.Write(slot.Id);
    out.Write(slot.Duration);
    out.Write(slot.Count);
    out.Write(slot.Flag);
    out.Write(slot.RentalMinutes);
    out.Write(serial);
    // Without a serial number `text` and `gap` are ignored, and the expiration follows the zero
    // serial directly.
    if (serial) {
        out.Write(LatinText{text});
        WriteZeros(out, gap);
    }
    out.Write(slot.Expiration);
}

/// The own character up to the inventory, …
inline ZoByteBuffer MyInfoHead(const SelfPlayerInfo& self) {
    auto out = ZoByteBuffer::Of(self.UserId, ShortLatinText{self.Name});
    WriteZeros(out, 6);
    out.Write(self.Nation);
    out.Write(self.Race);
    out.Write(self.ClassId);
    WriteZeros(out, 9);
    out.Write(self.Level);
    out.Write(self.BonusPoints);
    out.Write(self.MaxExp);
    out.Write(self.Exp);
    out.Write(self.Loyalty);
    out.Write(self.MonthlyLoyalty);
    WriteClan(out, self, true);
    WriteZeros(out, 4);
    // Each maximum goes before its current value. Only the low sixteen bits travel, so 65535 is
    // the most that arrives unchanged.
    for (std::int32_t value : {self.MaxHP, self.HP, self.MaxMP, self.MP})
        out.Write(static_cast<std::uint16_t>(value));
    out.Write(self.MaxWeight);
    out.Write(self.ItemWeight);
    for (std::uint8_t value : {self.Strength, self.StrengthBonus, self.Stamina, self.StaminaBonus,
                               self.Dexterity, self.DexterityBonus, self.Intelligence, self.IntelligenceBonus,
                               self.MagicAttack, self.MagicAttackBonus})
        out.Write(value);
    out.Write(static_cast<std::uint16_t>(self.Attack));
    out.Write(static_cast<std::uint16_t>(self.Defense));
    for (std::uint8_t value : {self.FireResist, self.IceResist, self.LightningResist, self.MagicResist,
                               self.CurseResist, self.PoisonResist})
        out.Write(value);
    out.Write(self.Gold);
    WriteZeros(out, 1);
    out.Write(self.TotalNpRank);
    out.Write(self.MonthlyNpRank);
    // Unknown skill points still take nine zero bytes.
    for (std::uint8_t points : self.SkillPoints.value_or(std::array<std::uint8_t, 9>{})) out.Write(points);
    return out;
}

/// … what follows it, …
inline void WriteMyInfoTail(ZoByteBuffer& out, const SelfPlayerInfo& self) {
    auto premiums = self.Premiums.value_or(std::vector<PremiumTime>{});
    out.Write(std::uint8_t{0});
    // The count tells the reader how many pairs of type and hours follow; one byte allows for 255.
    out.Write(static_cast<std::uint8_t>(premiums.size()));
    for (PremiumTime premium : premiums) {
        out.Write(premium.Type);
        out.Write(premium.Hours);
    }
    out.Write(self.PremiumInUse);
    WriteZeros(out, 13);
    out.Write(self.RebirthLevel);
    WriteZeros(out, 13);
    out.Write(self.CoverTitleId);
    WriteZeros(out, 11);
}

/// … and the whole of it, with the 75 places of the inventory.
inline ZoByteBuffer MyInfo(const SelfPlayerInfo& self) {
    ZoByteBuffer out = MyInfoHead(self);
    // Every place is written, as no count goes with them: with 3 items, places 3 to 74 go out as
    // default slots, and items past the 75th are left out.
    for (std::size_t i = 0; i < 75; ++i) WriteItem(out, i < self.Items.size() ? self.Items[i] : ZoItemSlot());
    WriteMyInfoTail(out, self);
    return out;
}

}  // namespace ZoMobile::Realm
