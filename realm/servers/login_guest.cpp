/*
 * Answers the four requests that a client makes of the login server: version, cipher key, login
 * and list of servers. Take picks the answer by opcode and ignores other packets. A login is
 * checked against the shared accounts and against the world, which knows who is playing.
 */
#include "realm/servers/login_guest.h"

#include "realm/world/game_world.h"

namespace ZoMobile::Realm {

namespace {

constexpr std::uint8_t Version = 0x01, Cryption = 0xF2, Login = 0xF3, ServerList = 0xF5;
constexpr std::uint8_t Accepted = 1, NoSuchAccount = 2, WrongPassword = 3, StillInGame = 5;

}  // namespace

void LoginGuest::Take(ZoPacket& packet) {
    switch (packet.Opcode) {
        case Version:
            return Say(Version, std::int16_t{1098});
        case Cryption: {
            constexpr std::uint64_t key = 0x1F2E3D4C5B6A7988;
            // The key must go out before StartCipher, or it would be enciphered with itself and
            // the client could not read it.
            Say(Cryption, key);
            return StartCipher(key);
        }
        case Login:
            return AnswerLogin(packet.Payload);
        case ServerList:
            return ListServers();
    }
}

void LoginGuest::AnswerLogin(ZoByteBuffer& in) {
    std::string name = in.ReadZoString(), password = in.ReadZoString();
    auto answer = [this](std::uint8_t result) { Say(Login, std::uint16_t{0}, result); };
    bool known = std::any_of(common_.accounts.begin(), common_.accounts.end(),
                             [&](const Account& account) { return account.name == name; });
    // The order matters: an unknown name gives 2, a wrong password 3, and only when both are right
    // does the answer 5 show that the account is playing.
    if (!known) return answer(NoSuchAccount);
    if (!common_.Find(name, password)) return answer(WrongPassword);
    if (!world_.IsPlaying(name)) return answer(Accepted);
    Say(Login, std::uint16_t{0}, StillInGame, LatinText{"127.0.0.1"},
        static_cast<std::uint16_t>(common_.gamePort), LatinText{name});
}

void LoginGuest::ListServers() {
    constexpr std::int16_t users = 7, group = 1, cap = 300;
    const LatinText none{""};
    auto list = ZoByteBuffer::Of(std::uint16_t{1}, std::uint8_t{2});
    std::int16_t id = 0;
    for (const char* name : {"Tarrow", "Gümüşay"})
        list.Append(ZoByteBuffer::Of(none, LatinText{"127.0.0.1"}, GameText{name}, users, ++id, group, cap,
                                     std::int16_t{0}, std::uint16_t{0}, none, none, none, none)
                        .View());
    SayPayload(ServerList, list);
}

}  // namespace ZoMobile::Realm
