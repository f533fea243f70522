#include <algorithm>

#include "net/opcodes.h"
#include "realm/servers/game_guest.h"
#include "realm/world/game_world.h"
#include "realm/world/records.h"
#include "realm/world/rules.h"
#include "realm/world/skills.h"

namespace ZoMobile::Realm {

namespace {

using u8 = std::uint8_t;
using u16 = std::uint16_t;
using u32 = std::uint32_t;
using i16 = std::int16_t;

constexpr u32 GoldItem = 900'000'000;
constexpr u8 PrivateLine = 2;

struct Destination {
    u16 id;
    const char* name;
    u8 zone;
    Vec3 place;
};
const Destination Destinations[] = {{1, "Merkez", 21, TownSquare}, {2, "Arena", 48, {120, 5, 120}}};

/// The place in the inventory of a position in a move; -1 for none.
int MoveIndex(u8 position, std::size_t start, std::size_t size) {
    return position < size ? static_cast<int>(start + position) : -1;
}

/// From which part of the inventory to which a direction leads.
std::pair<int, int> MoveIndices(u8 direction, u8 from, u8 to) {
    constexpr u8 costumePlaces[] = {42, 43, 44, 45, 46, 49, 50, 47, 48};
    auto worn = [](u8 position) { return MoveIndex(position, 0, BagStart); };
    auto bag = [](u8 position) { return MoveIndex(position, BagStart, BagSize); };
    auto magic = [](u8 position) { return MoveIndex(position, MagicBagStart, 24); };
    auto costume = [&](u8 position) { return position < 9 ? costumePlaces[position] : -1; };
    switch (direction) {
        case 1:
            return {bag(from), worn(to)};
        case 2:
            return {worn(from), bag(to)};
        case 3:
            return {bag(from), bag(to)};
        case 4:
            return {worn(from), worn(to)};
        case 7:
            return {bag(from), costume(to)};
        case 8:
            return {costume(from), bag(to)};
        case 9:
            return {bag(from), magic(to)};
        case 10:
            return {magic(from), bag(to)};
        case 11:
            return {magic(from), magic(to)};
    }
    return {-1, -1};
}

}  // namespace

GameGuest::Handler GameGuest::PlayHandler(u8 opcode) {
    static const std::map<u8, Handler> handlers{
        {WizPing, &GameGuest::Ping},
        {WizMove, &GameGuest::Move},
        {WizRotate, &GameGuest::Rotate},
        {WizChat, &GameGuest::Chat},
        {WizChatTarget, &GameGuest::ChatTarget},
        {WizAttack, &GameGuest::Attack},
        {WizTargetHp, &GameGuest::TargetHp},
        {WizMagicProcess, &GameGuest::Magic},
        {WizRegene, &GameGuest::Regene},
        {WizHome, &GameGuest::Home},
        {WizStateChange, &GameGuest::ChangeState},
        {WizPointChange, &GameGuest::SpendStatPoint},
        {WizSkillptChange, &GameGuest::SpendSkillPoint},
        {WizReqUserin, &GameGuest::ShowPlayers},
        {WizReqNpcin, &GameGuest::ShowCreatures},
        {WizItemMove, &GameGuest::MoveItem},
        {WizItemRemove, &GameGuest::RemoveItem},
        {WizBundleOpenReq, &GameGuest::OpenBundle},
        {WizItemGet, &GameGuest::TakeLoot},
        {WizObjectEvent, &GameGuest::UseObject},
        {WizWarpList, &GameGuest::Warp},
        {WizZoneChange, &GameGuest::AnswerZoneChange},
    };
    auto found = handlers.find(opcode);
    return found == handlers.end() ? nullptr : found->second;
}

void GameGuest::Ping(ZoByteBuffer&) { Say(WizPing); }

void GameGuest::Move(ZoByteBuffer& in) {
    Vec3 to = ReadPosition(in);
    i16 speed = in.ReadInt16();
    world_.Walk(*hero_, to, speed, in.ReadUInt8());
}

void GameGuest::Rotate(ZoByteBuffer& in) { world_.Turn(*hero_, in.ReadInt16()); }

void GameGuest::Chat(ZoByteBuffer& in) {
    u8 type = in.ReadUInt8();
    std::string text = in.ReadZoText();
    if (type != PrivateLine) return world_.Speak(*hero_, type, text);
    Hero* partner = world_.FindHero(partner_);
    if (!partner) return;
    if (partner->player)
        partner->player->Say(WizChat, type, hero_->nation, hero_->id, ShortGameText{hero_->name},
                             GameText{text});
    else
        Say(WizChat, type, partner->nation, partner->id, ShortGameText{partner->name}, GameText{"Efendim?"});
}

void GameGuest::ChatTarget(ZoByteBuffer& in) {
    constexpr u8 choose = 1;
    if (in.ReadUInt8() != choose) return;
    std::string name = in.ReadZoText();
    const Hero* partner = world_.FindHero(name);
    partner_ = partner ? name : "";
    if (partner)
        Say(WizChatTarget, choose, i16(1), GameText{name});
    else
        Say(WizChatTarget, choose, i16(0));
}

void GameGuest::Attack(ZoByteBuffer& in) {
    in.Skip(2);
    if (Being* target = world_.Find(in.ReadUInt16()); target && target != hero_)
        world_.Hit(*hero_, *target, PlainDamage);
}

void GameGuest::TargetHp(ZoByteBuffer& in) {
    u16 id = in.ReadUInt16();
    u8 flag = in.ReadUInt8();
    if (const Being* target = world_.Find(id))
        Say(WizTargetHp, id, flag, u32(target->maxHp), u32(target->hp));
}

void GameGuest::Magic(ZoByteBuffer& in) {
    const SkillAct act = SkillAct::Read(in);
    SkillRules rules(world_, *hero_);
    if (act.step == SkillAct::CancelBuff)
        rules.CancelBuff(act.skill);
    else
        rules.Take(act);
}

void GameGuest::Regene(ZoByteBuffer&) {
    if (!hero_->Alive()) world_.Revive(*hero_, hero_->home);
}

void GameGuest::Home(ZoByteBuffer&) {
    hero_->position = hero_->home;
    Say(WizWarp, PackedPosition(hero_->home));
    world_.Walk(*hero_, hero_->home, 0, 0);
}

void GameGuest::ChangeState(ZoByteBuffer& in) {
    constexpr u8 rest = 1;
    u8 kind = in.ReadUInt8();
    u32 value = in.ReadUInt32();
    if (kind == rest) hero_->restState = static_cast<u8>(value);
    world_.Tell(*hero_, WizStateChange, hero_->id, kind, value);
}

void GameGuest::SpendStatPoint(ZoByteBuffer& in) {
    u8 type = in.ReadUInt8();
    if (type < 1 || type > hero_->stats.size() || hero_->freeStatPoints < 1) return;
    --hero_->freeStatPoints;
    u8 value = ++hero_->stats[type - 1];
    Say(WizPointChange, type, value, u8(0), u16(hero_->maxHp), u16(hero_->maxMp), u16(Hero::Attack),
        u32(Hero::MaxWeight), u16(hero_->hp), u16(hero_->mp));
}

void GameGuest::SpendSkillPoint(ZoByteBuffer& in) {
    u8 category = in.ReadUInt8();
    if (category < 5 || category >= hero_->skillPoints.size()) return;
    if (hero_->skillPoints[0] > 0) {
        --hero_->skillPoints[0];
        ++hero_->skillPoints[category];
    }
    Say(WizSkillptChange, category, hero_->skillPoints[category]);
}

void GameGuest::ShowPlayers(ZoByteBuffer& in) {
    u16 found = 0;
    ZoByteBuffer records;
    for (int left = in.ReadUInt16(); left > 0; --left) {
        auto* hero = dynamic_cast<Hero*>(world_.Find(in.ReadUInt16()));
        if (!hero) continue;
        ++found;
        records.Append(ZoByteBuffer::Of(u8(0), hero->id, PlayerRecord(*hero).View()).View());
    }
    Say(WizReqUserin, found, records.View());
}

void GameGuest::ShowCreatures(ZoByteBuffer& in) {
    u16 found = 0;
    ZoByteBuffer records;
    for (int left = in.ReadUInt16(); left > 0; --left) {
        auto* creature = dynamic_cast<Creature*>(world_.Find(in.ReadUInt16()));
        if (!creature) continue;
        ++found;
        records.Append(ZoByteBuffer::Of(creature->id, CreatureRecord(*creature).View()).View());
    }
    Say(WizReqNpcin, found, records.View());
}

void GameGuest::MoveItem(ZoByteBuffer& in) {
    in.Skip(1);
    u8 direction = in.ReadUInt8();
    u32 id = in.ReadUInt32();
    u8 source = in.ReadUInt8(), destination = in.ReadUInt8();
    auto [from, to] = MoveIndices(direction, source, destination);
    bool good = from >= 0 && to >= 0 && hero_->items[std::size_t(from)].Id == id;
    if (good) std::swap(hero_->items[std::size_t(from)], hero_->items[std::size_t(to)]);
    Say(WizItemMove, u8(1), u8(good));
}

void GameGuest::RemoveItem(ZoByteBuffer& in) {
    bool worn = in.ReadUInt8() == 1;
    u8 position = in.ReadUInt8();
    int index = worn ? MoveIndex(position, 0, BagStart) : MoveIndex(position, BagStart, BagSize);
    bool good = index >= 0 && hero_->items[std::size_t(index)].Id == in.ReadUInt32();
    if (good) hero_->items[std::size_t(index)] = {};
    Say(WizItemRemove, u8(good));
}

void GameGuest::OpenBundle(ZoByteBuffer& in) {
    u32 bundle = in.ReadUInt32();
    auto found = world_.loot.find(bundle);
    if (found == world_.loot.end()) return Say(WizBundleOpenReq, bundle, u8(0));
    auto answer = ZoByteBuffer::Of(bundle, u8(1));
    for (const ZoItemSlot& item : found->second) {
        answer.Write(item.Id);
        answer.Write(item.Count);
    }
    SayPayload(WizBundleOpenReq, answer);
}

void GameGuest::TakeLoot(ZoByteBuffer& in) {
    constexpr u8 refused = 0, taken = 1, bagFull = 6;
    u32 bundle = in.ReadUInt32(), id = in.ReadUInt32();
    u16 place = in.ReadUInt16();
    auto found = world_.loot.find(bundle);
    if (found == world_.loot.end() || place >= found->second.size() || found->second[place].Id != id ||
        id == 0)
        return Say(WizItemGet, refused);
    ZoItemSlot& item = found->second[place];
    u8 position = 0xFF;
    u16 count = item.Count;
    if (id == GoldItem) {
        hero_->gold += count;
    } else {
        auto bag = std::span(hero_->items).subspan(BagStart, BagSize);
        auto slot =
            std::find_if(bag.begin(), bag.end(), [&](const ZoItemSlot& held) { return held.Id == id; });
        if (slot == bag.end())
            slot = std::find_if(bag.begin(), bag.end(), [](const ZoItemSlot& held) { return held.Id == 0; });
        if (slot == bag.end()) return Say(WizItemGet, bagFull);
        count += slot->Count;
        *slot = {.Id = id, .Duration = item.Duration, .Count = count};
        position = static_cast<u8>(slot - bag.begin());
    }
    Say(WizItemGet, taken, bundle, position, id, count, hero_->gold, place);
    item = {};
}

void GameGuest::UseObject(ZoByteBuffer&) {
    auto list = ZoByteBuffer::Of(u8(1), u16(std::size(Destinations)));
    for (const Destination& to : Destinations) {
        constexpr u16 mostUsers = 500;
        constexpr u32 price = 0;
        list.Append(ZoByteBuffer::Of(to.id, LatinText{to.name}, LatinText{""}, u16(to.zone), mostUsers, price)
                        .View());
    }
    SayPayload(WizWarpList, list);
}

void GameGuest::Warp(ZoByteBuffer& in) {
    in.Skip(2);
    u16 id = in.ReadUInt16();
    for (const Destination& to : Destinations)
        if (to.id == id) return ChangeZone(to.zone, to.place);
    Say(WizWarpList, u8(2), u8(9));
}

void GameGuest::ChangeZone(u8 zone, const Vec3& place) {
    constexpr u8 change = 3;
    world_.Leave(*hero_);
    hero_->zone = zone;
    hero_->position = hero_->home = place;
    hero_->player = this;
    Say(WizZoneChange, change, u16(zone), PackedPosition(place));
}

void GameGuest::AnswerZoneChange(ZoByteBuffer& in) {
    // The client says 1 when it loads the zone, is told 2, and says 2 when it stands there.
    constexpr u8 loading = 1, arrived = 2;
    u8 step = in.ReadUInt8();
    if (step == loading) Say(WizZoneChange, arrived);
    if (step == arrived) world_.Enter(*hero_);
}

}  // namespace ZoMobile::Realm
