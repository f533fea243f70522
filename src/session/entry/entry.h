#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct ServerListEntry;

/// A place of the character selection.
struct CharacterSlot {
    bool IsEmpty = true;
    std::string CharId;  ///< the character's name
    std::uint8_t Race = 0;
    std::uint16_t Class = 0;
    std::uint8_t Level = 0, Face = 0;
    std::uint32_t Hair = 0;
    std::uint8_t Zone = 0;
    /// Helmet, upper armour, shoulder, lower armour, gloves, boots, right hand, left hand.
    std::array<std::uint32_t, 8> EquippedItemIds{};
    /// Not part of the list: for those who dress a figure by a slot.
    std::uint32_t WingItemId = 0, LeftPathosItemId = 0, RightPathosItemId = 0, FairyItemId = 0,
                  TattooItemId = 0;
};

/// What the player chose for a new character.
struct NewCharacter {
    std::uint8_t slot = 0;
    std::string name;
    std::uint8_t race = 0;
    std::uint16_t characterClass = 0;
    std::uint8_t str = 0, sta = 0, dex = 0, intel = 0, cha = 0;

    /// 1 or 2; the races below 10 belong to the first.
    std::uint8_t Nation() const { return race < 10 ? 1 : 2; }
    /// Every stat at its least value or above, and all points spent.
    bool Complete() const;
};

/// The way from a chosen game server into the world: characters, their selection, the game start.
class EntryFamily {
public:
    explicit EntryFamily(SessionLink& link) : link_(link) {}

    /// Raised for each new connection to a game server, before it connects; for the background keep-alive.
    static Event<const std::shared_ptr<ZoConnection>&>& GameConnectionMade();

    const std::vector<CharacterSlot>& Characters() const { return characters_; }
    /// The server's list tells no wings, pathos, fairy or tattoo: takes them for the character of that name.
    void NoteCosmetics(const CharacterSlot& found);
    void RenameCharacter(const std::string& name, const std::string& to);
    const std::string& SelectedCharacterName() const { return selectedCharacterName_; }
    /// The server has let that character in. Answers that belong to the way there come too late.
    bool InGame() const;
    /// The account's nation: 1 or 2, 0 while it has none.
    std::uint8_t Nation() const { return nation_; }
    void SetNation(std::uint8_t nation) { nation_ = nation; }
    bool GameStartOneSent() const { return gameStartOneSent_; }
    bool GameStartAcknowledged() const { return gameStartAnswered_; }
    bool GameStartTwoSent() const { return gameStartAnswered_; }

    void ConnectToGameServer(const ServerListEntry& server);
    /// A connection whose callbacks count only as long as it is the session's current one.
    std::shared_ptr<ZoConnection> CreateGameConnection(bool reconnect);
    void RefreshCharacterList();
    /// The outcome comes through OnCharacterCreated. While a list is on its way then, only that can tell.
    void CreateCharacter(const NewCharacter& character);
    void SendNewCharacter(const NewCharacter& character);
    /// The outcome comes through OnCharacterSelected; the world follows by itself.
    void SelectCharacter(std::string_view name);
    void RequestGameStart();

    /// Gives up a creation that the server does not answer.
    void Tick();
    void ForgetCreation();

    void HandleVersion(ZoByteBuffer& in);
    void HandleLogin(ZoByteBuffer& in);
    void HandleNation(ZoByteBuffer& in);
    void ParseCharacterList(ZoByteBuffer& in);
    void HandleNewCharResponse(ZoByteBuffer& in);
    void HandleSelectCharResponse(ZoByteBuffer& in);
    void HandleGameStart(ZoByteBuffer& in);

    Event<const std::vector<CharacterSlot>&> OnCharacterListReceived;
    Event<bool, const std::string&> OnCharacterCreated;
    Event<bool, const std::string&> OnCharacterSelected;

private:
    void EndCreation(bool success, const std::string& message);
    void LookForCreated();

    SessionLink& link_;
    std::vector<CharacterSlot> characters_;
    std::string selectedCharacterName_;
    std::unique_ptr<NewCharacter> waitingForNation_;
    float creationRequestUntil_ = 0;
    bool creationOwed_ = false;  ///< the answer to one that was given up
    std::uint8_t nation_ = 0;
    bool gameStartOneSent_ = false;
    bool gameStartAnswered_ = false;
};

}  // namespace ZoMobile
