#pragma once

#include "realm/servers/frame_guest.h"

namespace ZoMobile::Realm {

class GameWorld;

/// A client of the game server, from its login to its last step in the world.
class GameGuest final : public FrameGuest {
public:
    GameGuest(Common& common, GameWorld& world) : FrameGuest(common, common.heardByGame), world_(world) {}
    ~GameGuest() override;

    const std::string& AccountName() const { return account_->name; }
    void ChangeZone(std::uint8_t zone, const Vec3& place);

private:
    using Handler = void (GameGuest::*)(ZoByteBuffer&);
    static Handler EntryHandler(std::uint8_t opcode);
    static Handler PlayHandler(std::uint8_t opcode);
    void Take(ZoPacket& packet) override;

    // Entry (game_guest.cpp).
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

    // Play (play.cpp).
    void Ping(ZoByteBuffer& in);
    void Move(ZoByteBuffer& in);
    void Rotate(ZoByteBuffer& in);
    void Chat(ZoByteBuffer& in);
    void ChatTarget(ZoByteBuffer& in);
    void Attack(ZoByteBuffer& in);
    void TargetHp(ZoByteBuffer& in);
    void Magic(ZoByteBuffer& in);
    void Regene(ZoByteBuffer& in);
    void Home(ZoByteBuffer& in);
    void ChangeState(ZoByteBuffer& in);
    void SpendStatPoint(ZoByteBuffer& in);
    void SpendSkillPoint(ZoByteBuffer& in);
    void ShowPlayers(ZoByteBuffer& in);
    void ShowCreatures(ZoByteBuffer& in);
    void MoveItem(ZoByteBuffer& in);
    void RemoveItem(ZoByteBuffer& in);
    void OpenBundle(ZoByteBuffer& in);
    void TakeLoot(ZoByteBuffer& in);
    void UseObject(ZoByteBuffer& in);
    void Warp(ZoByteBuffer& in);
    void AnswerZoneChange(ZoByteBuffer& in);
    void SayVitals();

    GameWorld& world_;
    Account* account_ = nullptr;
    Hero* hero_ = nullptr;
    bool playing_ = false;
    /// Whom private lines go to.
    std::string partner_;
};

}  // namespace ZoMobile::Realm
