/*
 * Runs the login exchange as a chain of replies, in which each answer from the login server sets
 * the session stage and triggers the next request. Login opens the connection, then version,
 * cipher, login and server list follow in HandlePacket, and the chain ends when a game server is
 * entered or the session fails. Pump must be called regularly to drive the connection, and
 * TickKickOut to repeat a login that was held up by an account still in game. The closed state of
 * the link and leaving_ silence the connection's events once the session has ended or moved on.
 */
#include "session/entry/account.h"

#include "base/log.h"
#include "base/numbers.h"
#include "net/connection.h"
#include "session/entry/entry.h"
#include "session/entry/kick_out.h"
#include "session/entry/password_codec.h"
#include "session/resets.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

// What the login server calls its packets.
constexpr std::uint8_t LsVersionReq = 0x01;
constexpr std::uint8_t LsCryption = 0xF2;
constexpr std::uint8_t LsLoginReq = 0xF3;
constexpr std::uint8_t LsServerlist = 0xF5;

enum LoginResult { Accepted = 1, NoAccount = 2, WrongPassword = 3, InGame = 5, NeedsOtp = 16 };

// Reads one entry in wire order. The unused strings and the four skipped bytes must still be
// consumed, or the next entry would start at the wrong place.
ServerListEntry ReadServer(ZoByteBuffer& in) {
    ServerListEntry server;
    in.ReadZoString();
    server.Ip = in.ReadZoString();
    server.Name = in.ReadZoText();
    server.UserCount = in.ReadInt16();
    server.ServerId = in.ReadInt16();
    server.GroupId = in.ReadInt16();
    server.PlayerCap = in.ReadInt16();
    in.Skip(4);
    for (int unused = 0; unused < 4; ++unused) in.ReadZoString();
    return server;
}

}  // namespace

AccountFamily::AccountFamily(SessionLink& link) : link_(link), kickOut_(std::make_unique<KickOut>()) {}
// Defined here, where KickOut is a complete type; the header just declares it, and unique_ptr
// cannot delete an incomplete type.
AccountFamily::~AccountFamily() = default;

void AccountFamily::Login(const std::string& address, int port, const std::string& account,
                          const std::string& password) {
    auto& session = link_.Session();
    // Must come before the connection starts, because the event handlers below stay silent while
    // the link is closed.
    link_.SetClosed(false);
    Forget::ForLogin(session);
    account_ = account;
    password_ = password;
    kickOut_->Reset(address);
    // Gives each login its own single retry with the plain password, and lets a lost connection be
    // reported again after an earlier LeaveFor.
    retriedRawPassword_ = leaving_ = false;
    try {
        // A password that cannot be encoded ends the login here, before any connection is made.
        wirePassword_ = PcPasswordCodec::Encode(password);
    } catch (const DataError& error) {
        return session.Fail(error.what());
    }
    Log::Info("ZOMOBILE_SESSION: LoginServer endpoint={}:{}", address, port);

    connection_ = std::make_shared<ZoConnection>();
    // Evaluated when an event arrives, not now, so a later Close or LeaveFor takes effect on
    // handlers that are already subscribed.
    auto silent = [this] { return link_.Closed() || leaving_; };
    connection_->OnConnected.Subscribe([this, silent] {
        if (silent()) return;
        link_.Session().SetStage(SessionStage::LoginVersionCheck);
        connection_->SendRaw(LsVersionReq);
    });
    connection_->OnPacketReceived.Subscribe([this, silent](ZoPacket& packet) {
        if (!silent()) HandlePacket(packet);
    });
    connection_->OnDisconnected.Subscribe([this, silent](const std::string& reason) {
        if (!silent()) link_.Session().Fail("LoginServer baglantisi kesildi: " + reason);
    });
    connection_->OnProtocolError.Subscribe([this, silent](const std::string& error) {
        if (!silent()) link_.Session().Fail("LoginServer protokol hatasi: " + error);
    });
    session.SetStage(SessionStage::ConnectingToLogin);
    connection_->Connect(address, port);
}

void AccountFamily::HandlePacket(ZoPacket& packet) {
    auto& session = link_.Session();
    auto& in = packet.Payload;
    switch (packet.Opcode) {
        case LsVersionReq:
            Log::Info("ZOMOBILE_SESSION: LoginServer version={}", in.ReadInt16());
            session.SetStage(SessionStage::LoginCrypto);
            return connection_->SendRaw(LsCryption);
        case LsCryption:
            // The cipher has to be on before SendLoginRequest, which sends the account and
            // password. The stage set next is also the one in which TickKickOut may repeat the
            // request.
            connection_->EnableCrypto(in.ReadUInt64());
            session.SetStage(SessionStage::LoggingIn);
            return SendLoginRequest();
        case LsLoginReq:
            return HandleLoginResult(in);
        case LsServerlist:
            return ParseServerList(in);
    }
}

void AccountFamily::SendLoginRequest() {
    connection_->SendRaw(LsLoginReq, ZoByteBuffer::Of(LatinText{account_}, LatinText{wirePassword_}));
}

void AccountFamily::HandleLoginResult(ZoByteBuffer& in) {
    in.Skip(2);
    int result = in.ReadUInt8();
    switch (result) {
        case Accepted:
            // Listeners hear of the success before the server list is requested.
            OnLoginAccepted();
            link_.Session().SetStage(SessionStage::FetchingServerList);
            return connection_->SendRaw(LsServerlist, ZoByteBuffer::Of(std::uint16_t{1}));
        case NoAccount:
            return FailWithCode("Hesap bulunamadi", result);
        case WrongPassword:
            // Old accounts are still kept with the plain password.
            if (retriedRawPassword_ || wirePassword_ == password_)
                return FailWithCode("Kullanici adi veya sifre hatali", result);
            // Set before the second attempt, so another WrongPassword fails instead of looping.
            // wirePassword_ keeps the plain form from here on, and later repeats use it too.
            retriedRawPassword_ = true;
            wirePassword_ = password_;
            return SendLoginRequest();
        case InGame:
            if (!kickOut_->HandleAccountInGame(in, account_))
                return FailWithCode("Hesap hâlâ oyunda görünüyor; biraz bekleyip tekrar deneyin", result);
            link_.Session().NoteAnswer();
            // Nothing is sent here; the login is repeated from TickKickOut when its time has come.
            return OnLoginNotice(fmt::format(
                "Bu hesap başka bir yerde açık. O oturum kapatılıyor, tekrar giriş yapılıyor… ({}/{})",
                kickOut_->Retries(), KickOut::MaxRetries));
        case NeedsOtp:
            return FailWithCode("Bu hesap OTP dogrulamasi istiyor", result);
        default:
            return FailWithCode("LoginServer girisi reddedildi", result);
    }
}

void AccountFamily::FailWithCode(const char* text, int result) {
    link_.Session().Fail(fmt::format("{} (kod: 0x{})", text, Hex(static_cast<std::uint64_t>(result))));
}

void AccountFamily::ParseServerList(ZoByteBuffer& in) {
    in.Skip(2);
    // The count is one byte, so a list holds at most 255 servers.
    int count = in.ReadUInt8();
    servers_.clear();
    while (count-- > 0) servers_.push_back(ReadServer(in));
    Log::Info("ZOMOBILE_SESSION: {} sunucu alindi", servers_.size());
    if (servers_.empty()) return link_.Session().Fail("Sunucu listesi bos");
    // Set before the listeners run, so that one of them may call ConnectToServer, which checks the
    // stage.
    link_.Session().SetStage(SessionStage::ServerListReady);

    // Taking the preference also clears it, so it steers one list. If ip and name both match an
    // entry, that server is entered and listeners are not told of the list; otherwise the normal
    // path follows.
    auto ip = std::exchange(PreferredServerIp, {}), name = std::exchange(PreferredServerName, {});
    if (!ip.empty())
        for (const auto& server : servers_)
            if (server.Ip == ip && server.Name == name)
                return link_.Session().Entry().ConnectToGameServer(server);
    OnServerListReceived(servers_);
    if (AutoSelectServer) link_.Session().Entry().ConnectToGameServer(servers_.front());
}

void AccountFamily::ConnectToServer(int index) {
    auto stage = link_.Session().Stage();
    if (index < 0 || index >= static_cast<int>(servers_.size()))
        return Log::Warn("ZOMOBILE_SESSION: ConnectToServer bad index={} count={} stage={}", index,
                         servers_.size(), NameOf(stage));
    // Ignores a choice made too early or after the session has moved on.
    if (stage != SessionStage::FetchingServerList && stage != SessionStage::ServerListReady)
        return Log::Warn("ZOMOBILE_SESSION: ConnectToServer ignored stage={} index={}", NameOf(stage), index);
    const auto& server = servers_[static_cast<std::size_t>(index)];
    Log::Info("ZOMOBILE_SESSION: ConnectToServer index={} name={} ip={}", index, server.Name, server.Ip);
    link_.Session().Entry().ConnectToGameServer(server);
}

void AccountFamily::Pump() {
    // The local copy keeps the connection alive if a handler called from Pump replaces connection_
    // by starting a new login.
    if (auto connection = connection_) connection->Pump();
}

void AccountFamily::TickKickOut() {
    // Tick stands first so that it runs on each call, even when the other conditions forbid
    // sending.
    if (kickOut_->Tick() && !link_.Closed() && link_.Session().Stage() == SessionStage::LoggingIn &&
        connection_ && connection_->Connected())
        SendLoginRequest();
}

void AccountFamily::LeaveFor(const ServerListEntry& server) {
    chosen_ = server;
    // Must precede HangUp, or the disconnect would be reported as a failed session.
    leaving_ = true;
    HangUp("moved_to_gameserver");
}

void AccountFamily::HangUp(const std::string& reason) {
    // There is no connection before the first Login.
    if (connection_) connection_->Disconnect(reason);
}

void AccountFamily::CloseKickSocket() { kickOut_->CloseSocket(); }

// The account name stays, so AccountName still answers afterwards.
void AccountFamily::Close() {
    HangUp("session_closed");
    wirePassword_.clear();
    password_.clear();
}

}  // namespace ZoMobile
