/*
 * Leads a client of the game server from its login, through nation and character, into the world.
 * Take finds the handler for an opcode; the handlers fill account_ and then hero_, which points
 * into that account's slots, and EnterWorld binds the hero to this guest. From then on packets
 * also go to the world. The hero's player field tells which guest holds the character, so a later
 * connection can take it over from an earlier one.
 */
#include "realm/servers/game_guest.h"

#include "net/opcodes.h"
#include "realm/world/game_world.h"
#include "realm/world/records.h"

namespace ZoMobile::Realm {

namespace {

using u8 = std::uint8_t;
using u16 = std::uint16_t;

constexpr u8 ReconnectSub = 0xF6;

}  // namespace

GameGuest::~GameGuest() {
    // After a takeover player names the newer guest, and this late farewell must not pull its
    // character out of the world.
    if (hero_ && hero_->player == this) world_.Leave(*hero_);
}

GameGuest::Handler GameGuest::EntryHandler(u8 opcode) {
    switch (opcode) {
        case WizVersionCheck:
            return &GameGuest::Version;
        case WizLogin:
            return &GameGuest::Login;
        case WizKickout:
            return &GameGuest::KickOut;
        case WizAllcharInfoReq:
            return &GameGuest::ListCharacters;
        case WizSelNation:
            return &GameGuest::ChooseNation;
        case WizNewChar:
            return &GameGuest::CreateCharacter;
        case WizSelChar:
            return &GameGuest::SelectCharacter;
        case WizGamestart:
            return &GameGuest::StartGame;
        case Varlock:
            return &GameGuest::Extension;
    }
    return nullptr;
}

void GameGuest::Take(ZoPacket& packet) {
    if (common_.mishap && common_.mishap->opcode == packet.Opcode) {
        // The mishap is cleared before it acts, so it strikes once, and the nested Take below goes
        // straight to the handler.
        const Mishap::Kind kind = std::exchange(common_.mishap, std::nullopt)->kind;
        if (kind == Mishap::Garbage) Write(AsBytes("this is no frame"));
        if (kind == Mishap::Drop) Leave();
        if (kind != Mishap::Unsaid) return;
        mute_ = true;
        Take(packet);
        mute_ = false;
        return;
    }
    Handler handler = EntryHandler(packet.Opcode);
    bool open = packet.Opcode == WizVersionCheck || packet.Opcode == WizLogin ||
                packet.Opcode == WizKickout || packet.Opcode == Varlock;
    // Without an account only the four open opcodes are served; another one with a handler ends
    // the connection, and one without is ignored.
    if (handler && !account_ && !open) return Leave();
    if (handler) (this->*handler)(packet.Payload);
    // EnterWorld may have set playing_ just now, so the packet that enters the world reaches it
    // too. A guest whose character was taken over is no longer heard.
    if (playing_ && hero_->player == this) world_.Hear(*hero_, packet.Opcode, packet.Payload);
}

void GameGuest::Version(ZoByteBuffer&) { Say(WizVersionCheck, u8(0), u16(1098)); }

void GameGuest::Login(ZoByteBuffer& in) {
    std::string name = in.ReadZoString(), password = in.ReadZoString();
    account_ = common_.full ? nullptr : common_.Find(name, password);
    Say(WizLogin, account_ ? account_->nation : u8(0xFF), u8(0));
}

void GameGuest::KickOut(ZoByteBuffer& in) {
    std::string name = in.ReadZoString();
    for (Account& account : common_.accounts)
        if (account.name == name)
            for (auto& slot : account.slots)
                if (slot && slot->player) slot->player->Leave();
}

void GameGuest::ListCharacters(ZoByteBuffer&) {
    ZoByteBuffer list = ZoByteBuffer::Of(u8(1), u8(1));
    for (const auto& slot : account_->slots) list.Append(SlotRecord(slot).View());
    SayPayload(WizAllcharInfoReq, list);
}

void GameGuest::ChooseNation(ZoByteBuffer& in) {
    u8 nation = in.ReadUInt8();
    // The choice is final: an account of nation 1 that asks for 2 gets the answer 0 and stays at
    // 1.
    bool good = account_->nation == 0 && (nation == 1 || nation == 2);
    if (good) account_->nation = nation;
    Say(WizSelNation, good ? nation : u8(0));
}

void GameGuest::CreateCharacter(ZoByteBuffer& in) {
    constexpr u8 created = 0, full = 1, otherNation = 2, nameTaken = 3;
    auto answer = [this](u8 result) { Say(WizNewChar, result); };
    const u8 slot = in.ReadUInt8();
    const std::string name = in.ReadZoString();
    const u8 race = in.ReadUInt8();
    Hero hero = MakeHero(name.c_str(), race, in.ReadUInt16(), 1, TownSquare);
    hero.face = in.ReadUInt8();
    hero.hair = in.ReadUInt32();
    for (u8& stat : hero.stats) stat = in.ReadUInt8();
    hero.nextLevelAt = 500;
    hero.skillPoints = {hero.skillPoints[0]};  // none of them is spent yet
    // The range is tested first, as the index comes from the client. A slot out of range and a
    // taken one get the same answer.
    if (slot >= account_->slots.size() || account_->slots[slot]) return answer(full);
    if (hero.nation != account_->nation) return answer(otherNation);
    for (Account& account : common_.accounts)
        if (account.Find(hero.name)) return answer(nameTaken);
    account_->slots[slot] = std::move(hero);
    answer(created);
}

void GameGuest::SelectCharacter(ZoByteBuffer& in) {
    in.ReadZoString();  // the account, known since the login
    hero_ = account_->Find(in.ReadZoString());
    if (!hero_) return Say(WizSelChar, u8(0));
    hero_->chosenAs = hero_->name;
    Say(WizSelChar, u8(1), hero_->zone, PackedPosition(hero_->position), hero_->nation);
}

void GameGuest::StartGame(ZoByteBuffer& in) {
    if (!hero_) return;
    if (in.ReadUInt8() == 1)
        Say(WizGamestart);
    else
        EnterWorld();
}

void GameGuest::EnterWorld() {
    // The former guest is only marked to leave, so the world must let go of the hero here, before
    // player changes hands; that guest's destructor will find another player and skip it.
    if (hero_->player && hero_->player != this) {
        hero_->player->Leave();
        world_.Leave(*hero_);
    }
    playing_ = true;
    hero_->player = this;
    world_.Enter(*hero_);
}

void GameGuest::Extension(ZoByteBuffer& in) {
    if (in.ReadUInt8() == ReconnectSub) Reconnect(in);
}

void GameGuest::Reconnect(ZoByteBuffer& in) {
    constexpr u8 accepted = 1, refused = 3;
    in.Skip(1);
    std::string hero = in.ReadZoString(), account = in.ReadZoString(), password = in.ReadZoString();
    account_ = common_.Find(account, password);
    hero_ = account_ ? account_->Find(hero) : nullptr;
    if (!hero_) return Say(Varlock, ReconnectSub, refused);
    // Said before EnterWorld, so that it precedes whatever the world says on entry.
    Say(Varlock, ReconnectSub, accepted, hero_->id);
    EnterWorld();
    // The own record among those in view places the character again.
    Say(WizUserInout, u8(1), u8(0), hero_->id, PlayerRecord(*hero_).View());
}

}  // namespace ZoMobile::Realm
