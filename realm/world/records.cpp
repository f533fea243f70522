/*
 * Turns heroes and creatures into the records that clients receive, and packs and reads positions.
 * Each record function copies the fields of a being into a plain description and lets a writer
 * from wire_records put it into bytes; SlotRecord writes its bytes itself. Nothing here changes
 * the being. Values that are not stored on a hero, such as attack and defense, are worked out from
 * its items for each record.
 */
#include "realm/world/records.h"

#include <cmath>

#include "realm/world/rules.h"
#include "realm/world/wire_records.h"

namespace ZoMobile::Realm {

std::array<std::uint8_t, 6> PackedPosition(const Vec3& position) {
    ZoByteBuffer packed;
    WritePosition(packed, position);
    std::array<std::uint8_t, 6> bytes;
    // Copies all that was written, so WritePosition must give no more than the six bytes that the
    // array holds.
    std::copy(packed.View().begin(), packed.View().end(), bytes.begin());
    return bytes;
}

// Hundredths of a radian, rounded and not cut off: 1.5708 becomes 157.
std::int16_t PackedFacing(float radians) { return static_cast<std::int16_t>(std::lround(radians * 100)); }

Vec3 ReadPosition(ZoByteBuffer& in) {
    // The reader looks at the bytes without consuming them. The Skip below then moves the packet
    // on by as much as was read; without it the next field would be read from the position again.
    ByteReader reader(in.PeekRemaining());
    Vec3 position = ReadWirePosition(reader);
    in.Skip(static_cast<int>(reader.Position()));
    return position;
}

ZoByteBuffer SelfRecord(const Hero& hero) {
    SelfPlayerInfo self;
    self.UserId = hero.id;
    self.Name = hero.name;
    self.Nation = hero.nation;
    self.Race = hero.race;
    self.ClassId = hero.characterClass;
    self.Level = hero.level;
    self.BonusPoints = hero.freeStatPoints;
    self.MaxExp = hero.nextLevelAt;
    self.Exp = hero.experience;
    self.Loyalty = hero.loyalty;
    self.MonthlyLoyalty = hero.monthlyLoyalty;
    self.CoverTitleId = hero.coverTitle;
    // Assigns only the clan part that the record inherits, and leaves its other fields alone.
    static_cast<ClanLook&>(self) = hero.clan;
    self.MaxHP = hero.maxHp;
    self.HP = hero.hp;
    self.MaxMP = hero.maxMp;
    self.MP = hero.mp;
    self.MaxWeight = Hero::MaxWeight;
    // A fixed figure; it does not follow what the hero carries.
    self.ItemWeight = 350;
    // The same order that spending a point uses: type 1 raises stats[0], strength, and type 5
    // stats[4], magic attack.
    self.Strength = hero.stats[0];
    self.Stamina = hero.stats[1];
    self.Dexterity = hero.stats[2];
    self.Intelligence = hero.stats[3];
    self.MagicAttack = hero.stats[4];
    self.Attack = AttackOf(hero);
    self.Defense = DefenseOf(hero);
    self.RebirthLevel = hero.rebirths;
    self.Gold = hero.gold;
    self.SkillPoints = hero.skillPoints;
    self.Items.assign(hero.items.begin(), hero.items.end());
    return MyInfo(self);
}

ZoByteBuffer PlayerRecord(const Hero& hero) {
    PlayerSpawnInfo player;
    player.Name = hero.name;
    player.Nation = hero.nation;
    player.Level = hero.level;
    player.Race = hero.race;
    player.ClassId = hero.characterClass;
    player.Position = hero.position;
    // Goes through the packed form first, so the angle has the same rounding as one sent in
    // hundredths.
    player.Yaw = DegreesFromWire(PackedFacing(hero.facing));
    player.RestState = hero.restState;
    player.CoverTitleId = hero.coverTitle;
    static_cast<ClanLook&>(player) = hero.clan;
    player.Abnormal = hero.abnormal;
    player.Invisibility = hero.invisibility;
    player.HideHelmet = hero.hidesHelmet;
    player.HideTavisk = hero.hidesCostume;
    player.GenieActive = hero.hunts;
    player.RebirthLevel = hero.rebirths;
    AppearanceItems& worn = player.EquippedItemIds.emplace();
    // Equip fills the same slots through the same table, so both agree on what is worn. Only ids
    // are sent.
    for (std::size_t i = 0; i < worn.size(); ++i) worn[i] = hero.items[AppearanceSlots[i]].Id;
    player.WingItemId = hero.items[WingSlot].Id;
    player.LeftPathosItemId = hero.items[LeftPathosSlot].Id;
    player.RightPathosItemId = hero.items[RightPathosSlot].Id;
    player.FairyItemId = hero.items[FairySlot].Id;
    player.TattooItemId = hero.items[TattooSlot].Id;
    player.TaviskHelmetItemId = hero.items[CostumeHelmetSlot].Id;
    player.TaviskTopItemId = hero.items[CostumeTopSlot].Id;
    // Not a recursion: the argument is a PlayerSpawnInfo, which selects the overload that writes
    // the bytes.
    return PlayerRecord(player);
}

ZoByteBuffer CreatureRecord(const Creature& creature) {
    NpcSpawnInfo npc;
    npc.ProtoId = creature.prototype;
    npc.PictureId = creature.picture;
    npc.Kind = creature.kind;
    npc.NpcType = creature.type;
    npc.GateState = creature.gateState;
    npc.SellingGroup = creature.sellingGroup;
    npc.Name = creature.name;
    npc.Nation = creature.nation;
    npc.Level = creature.level;
    npc.Position = creature.position;
    // Stays in packed hundredths, where a player's record has degrees.
    npc.Direction = PackedFacing(creature.facing);
    return NpcRecord(npc);
}

ZoByteBuffer SlotRecord(const std::optional<Hero>& slot) {
    // Stands in for an empty place, so that its record has the same fields in the same order as a
    // filled one. Both sides of the choice below are const, so no hero is copied.
    static const Hero nobody;
    const Hero& hero = slot ? *slot : nobody;
    auto out = ZoByteBuffer::Of(LatinText{hero.name}, hero.race, hero.characterClass, hero.level, hero.face,
                                hero.hair, hero.zone);
    // Eight of the worn places, in the order they are written; 6 and 8 are the right and the left
    // hand.
    for (std::size_t worn : {1, 4, 5, 6, 8, 10, 12, 13}) {
        out.Write(hero.items[worn].Id);
        out.Write(hero.items[worn].Duration);
    }
    return out;
}

}  // namespace ZoMobile::Realm
