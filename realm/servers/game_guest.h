/*
 * Holds what one connection to the game server knows: its account, its chosen character and
 * whether it plays.
 */
#pragma once

#include "realm/servers/frame_guest.h"

namespace ZoMobile::Realm {

class GameWorld;

/// A client of the game server, from its login to its last step in the world.
class GameGuest final : public FrameGuest {
public:
    GameGuest(Common& common, GameWorld& world) : FrameGuest(common, common.heardByGame), world_(world) {}
    ~GameGuest() override;

    // Needs a successful login: account_ is null before it.
    const std::string& AccountName() const { return account_->name; }

private:
    using Handler = void (GameGuest::*)(ZoByteBuffer&);
    // Returns null for an opcode that has no handler here.
    static Handler EntryHandler(std::uint8_t opcode);
    void Take(ZoPacket& packet) override;

    void Version(ZoByteBuffer& in);
    void Login(ZoByteBuffer& in);
    void ListCharacters(ZoByteBuffer& in);
    void ChooseNation(ZoByteBuffer& in);
    void CreateCharacter(ZoByteBuffer& in);
    void SelectCharacter(ZoByteBuffer& in);
    void StartGame(ZoByteBuffer& in);
    void KickOut(ZoByteBuffer& in);
    void Extension(ZoByteBuffer& in);
    void Reconnect(ZoByteBuffer& in);
    void EnterWorld();

    GameWorld& world_;
    Account* account_ = nullptr;
    // Points into a slot of the account, which owns the character; null until SelectCharacter or
    // Reconnect finds one.
    Hero* hero_ = nullptr;
    bool playing_ = false;
};

}  // namespace ZoMobile::Realm
