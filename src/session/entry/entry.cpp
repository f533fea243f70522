/*
 * Carries a session from a chosen game server to a character in the world, mostly as a chain in
 * which each answer handler moves the session stage on and sends the next request: version check,
 * login, character list, selection, then a game start in two steps. Creating a character branches
 * off from the list and returns to it; Tick ends that branch when no answer comes in time. The
 * stage is the shared guard: handlers compare it with what they expect, so an answer arriving too
 * late cannot pull a playing session back. Connection callbacks are guarded too, by comparing
 * their connection with the link's current one.
 */
#include "session/entry/entry.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/text.h"
#include "net/connection.h"
#include "net/server_settings.h"
#include "session/dispatch.h"
#include "session/entry/account.h"
#include "session/entry/device_id.h"
#include "session/entry/quorlen_protocol.h"
#include "session/entry/recovery.h"
#include "session/items/loot.h"
#include "session/resets.h"
#include "session/self/zones.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr int slotCount = 4;
// Five stats at 50 take 250 of the 300 points, so 50 are left to lie above the minimum in any
// split.
constexpr int leastStat = 50, allStats = 300;
constexpr float creationTimeout = 20;

float Now() { return static_cast<float>(Clock::RealSeconds()); }

// Reads one slot in wire order, so the reads must not be rearranged. The places table turns the
// order of the list into that of EquippedItemIds: the fourth item read goes to index 6, the fifth
// to 7, the sixth to 3.
CharacterSlot ReadSlot(ZoByteBuffer& in) {
    // The list has the hands before the lower armour; everyone else wants them last.
    static constexpr int places[] = {0, 1, 2, 6, 7, 3, 4, 5};
    CharacterSlot slot;
    slot.CharId = in.ReadZoString();
    // An empty name marks a free slot, yet its other fields are still read: the next slot starts
    // only behind them.
    slot.IsEmpty = slot.CharId.empty();
    slot.Race = in.ReadUInt8();
    slot.Class = in.ReadUInt16();
    slot.Level = in.ReadUInt8();
    slot.Face = in.ReadUInt8();
    slot.Hair = in.ReadUInt32();
    slot.Zone = in.ReadUInt8();
    for (int place : places) {
        slot.EquippedItemIds[static_cast<std::size_t>(place)] = in.ReadUInt32();
        // Two bytes follow each item number and are not kept; without the skip every later field
        // would be read from the wrong place.
        in.Skip(2);
    }
    return slot;
}

std::string CreationMessage(int result) {
    switch (result) {
        case 0:
            return "Karakter oluşturuldu.";
        case 1:
            return "Hesabın karakter sınırına ulaşıldı.";
        case 2:
            return "Karakter hesabın ulusuyla uyuşmuyor.";
        case 3:
            return "Bu karakter adı kullanılıyor.";
        default:
            return fmt::format("Sunucu karakter oluşturmayı reddetti (kod {}).", result);
    }
}

}  // namespace

// The sum is taken in int, so five 8-bit stats cannot wrap. 50, 50, 50, 50 and 100 pass; 49, 51,
// 50, 50 and 100 also give 300 but fail on the minimum.
bool NewCharacter::Complete() const {
    return slot < slotCount && !IsBlank(name) && std::min({str, sta, dex, intel, cha}) >= leastStat &&
           str + sta + dex + intel + cha == allStats;
}

// One event shared by all instances. As a local static it is built on first use, so a subscriber
// may come before any EntryFamily exists.
Event<const std::shared_ptr<ZoConnection>&>& EntryFamily::GameConnectionMade() {
    static Event<const std::shared_ptr<ZoConnection>&> made;
    return made;
}

// The order matters: LeaveFor comes before ChosenServer is read, and the link must be open and
// hold the new connection before Connect, because the callbacks ignore a connection that is not
// current.
void EntryFamily::ConnectToGameServer(const ServerListEntry& server) {
    auto& session = link_.Session();
    session.Account().LeaveFor(server);
    Forget::ForNewServer(session);
    link_.SetClosed(false);
    auto connection = CreateGameConnection(false);
    link_.SetGame(connection);
    session.SetStage(SessionStage::ConnectingToGame);
    connection->Connect(session.Account().ChosenServer().Ip, ServerSettings::Read().gamePort);
}

// Only builds and wires the connection. The caller must hand it to the link with SetGame before
// connecting, or its callbacks do nothing. With reconnect set it starts with gameplay suspended,
// which RecoveryFamily lifts when it resumes.
std::shared_ptr<ZoConnection> EntryFamily::CreateGameConnection(bool reconnect) {
    auto connection = std::make_shared<ZoConnection>();
    connection->SetGameplaySuspended(reconnect);
    GameConnectionMade()(connection);

    // Holds a plain pointer, used only for comparison. A shared_ptr kept in the connection's own
    // callbacks would be a cycle that never lets it be freed.
    auto current = [this, made = connection.get()] { return !link_.Closed() && link_.Game() == made; };
    connection->OnConnected.Subscribe([this, current, reconnect] {
        if (!current()) return;
        // A reconnect replaces version check, login and selection with a single authentication.
        if (reconnect) return link_.Session().Recovery().Authenticate();
        link_.Session().SetStage(SessionStage::GameVersionCheck);
        link_.Send(WizVersionCheck);
    });
    connection->OnDisconnected.Subscribe([this, current](const std::string& reason) {
        if (current()) link_.Session().Recovery().HandleLoss(reason);
    });
    connection->OnProtocolError.Subscribe([this, current](const std::string& error) {
        if (current()) link_.Session().Recovery().HandleProtocolError(error);
    });
    connection->OnPacketReceived.Subscribe([this, current](ZoPacket& packet) {
        auto& session = link_.Session();
        // Recovery sees each packet first and, while a reconnect is unconfirmed, holds back all
        // but the reply to it.
        if (current() && session.Recovery().LetsThrough(packet)) DispatchGamePacket(session, packet);
    });
    return connection;
}

// Reconnecting counts as in game, so that a list arriving then refreshes the characters without
// changing the stage.
bool EntryFamily::InGame() const {
    const SessionStage stage = link_.Session().Stage();
    return stage == SessionStage::EnteringWorld || stage == SessionStage::InWorld ||
           stage == SessionStage::Reconnecting;
}

void EntryFamily::HandleVersion(ZoByteBuffer& in) {
    if (InGame()) return;
    int result = in.ReadUInt8(), version = in.ReadUInt16();
    Log::Info("ZOMOBILE_SESSION: GameServer version={} result={}", version, result);
    auto& session = link_.Session();
    session.SetStage(SessionStage::GameLoggingIn);
    link_.Send(WizLogin, LatinText{session.Account().AccountName()},
               LatinText{session.Account().WirePassword()});
}

// The answer's first byte is read as signed: 255 becomes -1 and is a refusal, while 0 is a success
// for an account without a nation. CreateCharacter later uses that 0 to choose the nation first.
void EntryFamily::HandleLogin(ZoByteBuffer& in) {
    if (InGame()) return;
    auto& session = link_.Session();
    if (in.Size() < 2) return session.Fail("GameServer girisi reddedildi (senkron)");
    int nation = in.ReadInt8();
    if (nation < 0) return session.Fail(fmt::format("GameServer girisi reddedildi (nation={})", nation));
    Log::Info("ZOMOBILE_SESSION: GameServer login basarili, nation={}", nation);
    nation_ = static_cast<std::uint8_t>(nation);
    session.SetStage(SessionStage::FetchingCharacterList);
    link_.Send(WizAllcharInfoReq, std::uint8_t{1});
}

// Rebuilds the whole list, always with four entries, free ones included, so an index is also the
// slot number. The cosmetics are zero again afterwards until NoteCosmetics fills them.
void EntryFamily::ParseCharacterList(ZoByteBuffer& in) {
    in.Skip(2);
    characters_.clear();
    for (int i = 0; i < slotCount; ++i) {
        auto slot = ReadSlot(in);
        if (!slot.IsEmpty)
            Log::Info("ZOMOBILE_CHAR_EQUIPMENT: {} right={} left={} chest={}", slot.CharId,
                      slot.EquippedItemIds[6], slot.EquippedItemIds[7], slot.EquippedItemIds[1]);
        characters_.push_back(std::move(slot));
    }
    // In game the new data is kept, but neither the stage nor the listeners may be led back to the
    // selection.
    if (InGame()) return;
    link_.Session().SetStage(SessionStage::CharacterListReady);
    Log::Info("ZOMOBILE_SESSION: karakter listesi alindi ({} slot)", characters_.size());
    OnCharacterListReceived(characters_);
}

void EntryFamily::RefreshCharacterList() {
    if (!link_.MayPlay(Allow::AnyStage | Allow::Suspended)) return;
    link_.Session().SetStage(SessionStage::FetchingCharacterList);
    link_.Send(WizAllcharInfoReq, std::uint8_t{1});
}

// Ends in one of three ways: the nation is requested first when the account has none, the
// character is sent when its nation matches, or it is refused here without asking the server.
void EntryFamily::CreateCharacter(const NewCharacter& character) {
    if (!link_.MayPlay(Allow::AnyStage | Allow::Suspended))
        return OnCharacterCreated(false, "GameServer baglantisi yok");
    auto stage = link_.Session().Stage();
    // A second request while one is pending is dropped without an event; the pending one still
    // reports its own outcome.
    if (stage == SessionStage::CreatingCharacter) return;
    // A refused character leaves the stage at Failed, and the player among the others.
    const bool choosing = stage == SessionStage::CharacterListReady || stage == SessionStage::Failed;
    if (!choosing || !character.Complete())
        return OnCharacterCreated(false, "Karakter bilgilerini ve 10 bonus puanı kontrol et.");
    // Covers the wait for the nation. SendNewCharacter sets the time anew, so each of the two
    // steps has its own 20 seconds.
    creationRequestUntil_ = Now() + creationTimeout;
    if (nation_ == 0) {
        waitingForNation_ = std::make_unique<NewCharacter>(character);
        link_.Send(WizSelNation, character.Nation());
        link_.Session().SetStage(SessionStage::CreatingCharacter);
    } else if (nation_ == character.Nation()) {
        SendNewCharacter(character);
    } else {
        OnCharacterCreated(false, "Bu hesap diger ulusta; ayni ulustan irk secin");
    }
}

void EntryFamily::SendNewCharacter(const NewCharacter& c) {
    creationRequestUntil_ = Now() + creationTimeout;
    link_.Session().SetStage(SessionStage::CreatingCharacter);
    link_.Send(WizNewChar, c.slot, LatinText{c.name}, c.race, c.characterClass, std::uint8_t{0},
               std::uint32_t{0}, c.str, c.sta, c.dex, c.intel, c.cha);
}

void EntryFamily::HandleNation(ZoByteBuffer& in) {
    const std::uint8_t nation = in.ReadUInt8();
    const bool chosen = nation == 1 || nation == 2;
    // Also when nobody waits any more: an account chooses only once.
    if (chosen) nation_ = nation;
    if (!waitingForNation_) return;
    if (!chosen) return EndCreation(false, "Ulus secimi reddedildi");
    // Emptied before sending, so a repeated nation answer finds nobody waiting and cannot create
    // the character twice. The exchanged pointer lives until the call returns.
    SendNewCharacter(*std::exchange(waitingForNation_, nullptr));
}

// An answer may belong to the current request or to one that Tick gave up. With none owed, it
// counts only while creating. With one owed, a refusal during a new creation is ambiguous, so the
// list is fetched to find out; a success is reported even if the stage is already back at
// CharacterListReady.
void EntryFamily::HandleNewCharResponse(ZoByteBuffer& in) {
    const SessionStage stage = link_.Session().Stage();
    const bool creating = stage == SessionStage::CreatingCharacter;
    // Looks at the byte without consuming it, so that it can still be read as the result below.
    const bool created = in.Size() == 1 && in.View()[0] == 0;
    // It may belong to the one before, of which only a success says something.
    const bool late = std::exchange(creationOwed_, false);
    if (late && creating && !created) return LookForCreated();
    if (!creating && !(late && created && stage == SessionStage::CharacterListReady)) return;
    if (in.Size() != 1) return EndCreation(false, "Geçersiz karakter oluşturma yanıtı.");
    int result = in.ReadUInt8();
    EndCreation(result == 0, CreationMessage(result));
    // Must follow EndCreation, which sets CharacterListReady; the other way round the stage would
    // claim a finished list while one is still being fetched.
    if (result == 0) RefreshCharacterList();
}

// The stage is set before the event, so a listener may start another creation from within it.
void EntryFamily::EndCreation(bool success, const std::string& message) {
    waitingForNation_ = nullptr;
    link_.Session().SetStage(SessionStage::CharacterListReady);
    OnCharacterCreated(success, message);
}

// The stage check keeps an old deadline from firing after the creation has ended.
void EntryFamily::Tick() {
    if (link_.Session().Stage() != SessionStage::CreatingCharacter || Now() < creationRequestUntil_) return;
    creationOwed_ = true;
    LookForCreated();
}

void EntryFamily::LookForCreated() {
    waitingForNation_ = nullptr;
    // Set even though the refresh usually replaces it at once: if the refresh may not send, the
    // stage must still leave CreatingCharacter, or Tick would give up again on each call.
    link_.Session().SetStage(SessionStage::CharacterListReady);
    RefreshCharacterList();
    OnCharacterCreated(false, "Sunucu yanıtı alınamadı. Karakter listesi kontrol ediliyor.");
}

// The nation belongs to the account and the owed answer to the old connection, so neither may be
// carried over.
void EntryFamily::ForgetCreation() {
    nation_ = 0;
    waitingForNation_ = nullptr;
    creationRequestUntil_ = 0;
    creationOwed_ = false;
}

void EntryFamily::SelectCharacter(std::string_view name) {
    if (!link_.MayPlay(Allow::AnyStage | Allow::Suspended))
        return OnCharacterSelected(false, "GameServer baglantisi yok");
    Forget::ForNewCharacter(link_.Session());
    link_.Session().SetStage(SessionStage::SelectingCharacter);
    selectedCharacterName_ = name;
    gameStartOneSent_ = gameStartAnswered_ = false;  // each character has its own
    link_.Send(WizSelChar, LatinText{link_.Session().Account().AccountName()}, LatinText{name},
               std::uint8_t{0});
}

// A full answer has nine bytes: result, zone, x, z and y of two bytes each, and nation. A shorter
// success still counts but places nobody; an empty answer is taken as 255 and fails.
void EntryFamily::HandleSelectCharResponse(ZoByteBuffer& in) {
    if (InGame()) return;
    constexpr int success = 1, noResult = 255, lengthWithPlace = 9;
    auto& session = link_.Session();
    int result = in.Size() > 0 ? in.ReadUInt8() : noResult;
    if (result == success && in.Size() >= lengthWithPlace) {
        std::uint8_t zone = in.ReadUInt8();
        // Unsigned, like every other place in the world: the far half of a large map lies above 3276.7.
        std::uint16_t x = in.ReadUInt16(), z = in.ReadUInt16();
        // The height alone is signed, as it may lie below zero; -15 becomes -1.5. It comes after x
        // and z on the wire but stands between them in the position.
        std::int16_t y = in.ReadInt16();
        session.Zones().PlaceAt(zone, {x / 10.0f, y / 10.0f, z / 10.0f});
        Log::Info("ZOMOBILE_SESSION_SELCHAR_SUCCESS: zone={} pos=({},{},{}) nation={}", zone, x, z, y,
                  in.ReadUInt8());
    }
    session.SetStage(result == success ? SessionStage::CharacterSelected : SessionStage::Failed);
    OnCharacterSelected(result == success, fmt::format("resultByte={}", result));
    if (result != success) return;
    // Listeners of the event above still see CharacterSelected. From here on InGame holds, so a
    // second selection answer is ignored.
    session.SetStage(SessionStage::EnteringWorld);
    RequestGameStart();
}

void EntryFamily::RequestGameStart() {
    link_.SendPayload(WizGamestart, QuorlenProtocol::GameStart(1, selectedCharacterName_,
                                                               QuorlenProtocol::Phone, MobileDeviceId()));
    gameStartOneSent_ = true;
    Log::Info("ZOMOBILE_SESSION: WIZ_GAMESTART(opcode=1) gonderildi");
}

// Only the first answer sends step two; repeats stop at the flag, which SelectCharacter clears for
// the next character. The stage becomes InWorld without waiting for another answer, and the loot
// settings follow once stage and connection both stand in the game.
void EntryFamily::HandleGameStart(ZoByteBuffer&) {
    if (std::exchange(gameStartAnswered_, true)) return;
    link_.SendPayload(WizGamestart,
                      QuorlenProtocol::GameStart(2, selectedCharacterName_, QuorlenProtocol::NoPlatform, 0));
    Log::Info("ZOMOBILE_SESSION: WIZ_GAMESTART(2) gonderildi - sunucu in-game durumuna geciyor");
    link_.Session().SetStage(SessionStage::InWorld);
    link_.Game()->State().AdvanceTo(GameServerPhase::InGame);
    link_.Session().Loot().SendLootSettings();
}

void EntryFamily::RenameCharacter(const std::string& name, const std::string& to) {
    for (CharacterSlot& slot : characters_)
        if (!slot.IsEmpty && slot.CharId == name) slot.CharId = to;
    // The selected name has to follow, because a later reconnect authenticates with it.
    if (selectedCharacterName_ == name) selectedCharacterName_ = to;
}

void EntryFamily::NoteCosmetics(const CharacterSlot& found) {
    for (CharacterSlot& slot : characters_) {
        if (slot.IsEmpty || slot.CharId != found.CharId) continue;
        slot.WingItemId = found.WingItemId;
        slot.LeftPathosItemId = found.LeftPathosItemId;
        slot.RightPathosItemId = found.RightPathosItemId;
        slot.FairyItemId = found.FairyItemId;
        slot.TattooItemId = found.TattooItemId;
    }
}

}  // namespace ZoMobile
