/*
 * Builds the byte records that describe items, heroes, creatures and character slots, and converts
 * positions and angles to and from their packed form. Put writes its arguments from left to right,
 * and each argument's type decides how many bytes it takes, so the casts and the order of fields
 * are the format itself. Gap stands for zero bytes where the realm has nothing to say.
 */
#include "realm/records.h"

#include <cmath>

namespace ZoMobile::Realm {

namespace {

using u8 = std::uint8_t;
using u16 = std::uint16_t;
using u32 = std::uint32_t;

struct Gap {
    int size;
};
// Not a template, so overload resolution prefers it for a Gap over the general Append below.
void Append(ZoByteBuffer& out, Gap gap) { out.Append(Bytes(static_cast<std::size_t>(gap.size))); }
template <class T>
void Append(ZoByteBuffer& out, const T& field) {
    out.Write(field);
}

template <class... Fields>
void Put(ZoByteBuffer& out, const Fields&... fields) {
    (Append(out, fields), ...);
}

}  // namespace

// Writes x, z and then height as tenths in 16 bits, low byte first: 81.5 becomes 815, or 0x032F,
// sent as 2F 03. ReadPosition takes the numbers as unsigned, so a negative value would not survive
// the round trip.
std::array<std::uint8_t, 6> PackedPosition(const Vec3& position) {
    std::array<std::uint8_t, 6> packed;
    std::size_t at = 0;
    for (float value : {position.x, position.z, position.y}) {
        auto tenths = static_cast<int>(std::lround(value * 10));
        packed[at++] = static_cast<u8>(tenths);
        packed[at++] = static_cast<u8>(tenths >> 8);
    }
    return packed;
}

std::int16_t PackedFacing(float radians) { return static_cast<std::int16_t>(std::lround(radians * 100)); }

Vec3 ReadPosition(ZoByteBuffer& in) {
    // Declarators are initialised one after another, so the reads keep the order of the bytes; as
    // arguments of Vec3 they could be evaluated in any order.
    float x = in.ReadUInt16(), z = in.ReadUInt16(), height = in.ReadUInt16();
    return Vec3(x / 10, height / 10, z / 10);
}

ZoByteBuffer ItemRecord(const Item& item) {
    // Always zero here; their types give the record its 11 closing bytes.
    u8 flag = 0;
    u16 rentalMinutes = 0;
    u32 serial = 0, expiration = 0;
    return ZoByteBuffer::Of(item.id, item.duration, item.count, flag, rentalMinutes, serial, expiration);
}

ZoByteBuffer SelfRecord(const Hero& hero) {
    ZoByteBuffer out;
    Put(out, hero.id, ShortLatinText{hero.name}, Gap{6}, hero.nation, hero.race, hero.characterClass, Gap{9});
    Put(out, hero.level, hero.freeStatPoints, hero.nextLevelAt, hero.experience, u32(1200), u32(300));
    constexpr int noClan = 7, clanMarkAndCape = 10;
    Put(out, Gap{noClan + clanMarkAndCape}, Gap{4});
    Put(out, u16(hero.maxHp), u16(hero.hp), u16(hero.maxMp), u16(hero.mp), u32(5000), u32(350));
    for (u8 stat : hero.stats) Put(out, stat, u8(0));
    Put(out, u16(180), u16(140), Gap{6}, hero.gold, Gap{1}, u8(0), u8(0), ByteSpan(hero.skillPoints));
    for (const Item& item : hero.items) Put(out, ItemRecord(item).View());
    constexpr int noPremiums = 2, tail = 41;
    Put(out, Gap{noPremiums + tail});
    return out;
}

ZoByteBuffer PlayerRecord(const Hero& hero) {
    constexpr int noClan = 8, clanMarkAndCape = 11, costume = 7 * 7;
    ZoByteBuffer out;
    Put(out, ShortLatinText{hero.name}, hero.nation, Gap{noClan}, Gap{clanMarkAndCape});
    Put(out, hero.level, hero.race, hero.characterClass, PackedPosition(hero.position), Gap{5});
    constexpr u8 player = 1;
    Put(out, hero.restState, u32(1), Gap{1}, player, Gap{1}, u8(0), Gap{3});
    Put(out, PackedFacing(hero.facing), Gap{4}, u8(0), u8(0));
    for (std::size_t slot : {4, 10, 1, 12, 13, 5, 6, 8}) Put(out, hero.items[slot].id, Gap{3});
    constexpr int hiddenFlags = 3, rebirth = 1, title = 2;
    Put(out, Gap{costume}, Gap{8}, Gap{hiddenFlags + rebirth + title});
    return out;
}

ZoByteBuffer CreatureRecord(const Creature& creature) {
    constexpr u8 named = 15;
    ZoByteBuffer out;
    Put(out, creature.prototype, creature.kind, creature.picture, creature.sellingGroup, creature.type);
    Put(out, Gap{4}, std::int16_t(100), Gap{8});
    // Other types leave both strings out entirely, so the fields after them move forward.
    if (creature.type == named) Put(out, ShortLatinText{""}, ShortLatinText{creature.name});
    Put(out, creature.nation, creature.level, PackedPosition(creature.position), u8(0), Gap{3}, u8(0),
        Gap{4});
    Put(out, PackedFacing(creature.facing));
    return out;
}

ZoByteBuffer SlotRecord(const std::optional<Hero>& slot) {
    // An empty slot is written from a default hero, which keeps the record's shape the same.
    static const Hero nobody;
    const Hero& hero = slot ? *slot : nobody;
    ZoByteBuffer out;
    Put(out, LatinText{hero.name}, hero.race, hero.characterClass, hero.level, hero.face, hero.hair,
        hero.zone);
    for (std::size_t worn : {1, 4, 5, 6, 8, 10, 12, 13})
        Put(out, hero.items[worn].id, hero.items[worn].duration);
    return out;
}

}  // namespace ZoMobile::Realm
