/*
 * Sets up the practice servers on one loop, publishes the values that clients need to reach them,
 * and lets the owner meddle with the running world. The constructor opens the ports first, since
 * the published values contain their numbers. The methods after it reach the shared accounts and
 * the world through the loop's Do, so a caller on another thread does not meet a server halfway
 * through its work.
 */
#include "realm/realm.h"

#include "base/deployment.h"
#include "realm/party/voice.h"
#include "realm/servers/game_guest.h"
#include "realm/servers/login_guest.h"
#include "realm/servers/website.h"
#include "session/entry/password_codec.h"

namespace ZoMobile::Realm {

/// Keys as a real deployment has them, but of no other use than here.
static JsonValue InventedValues(int loginPort, int gamePort, const std::string& patchAddress) {
    JsonValue servers, cipher, password, patch;
    servers.Set("loginHost", "127.0.0.1");
    servers.Set("loginPort", loginPort);
    servers.Set("gamePort", gamePort);
    cipher.Set("privateKey", "7AE6E356F9E957E7");
    cipher.Set("generatorSeed", 0x2B51);
    cipher.Set("generatorMultiplier", 0x6D3F);
    cipher.Set("lengthFactor", 83);
    cipher.Set("checkValue", 0x5A7E);
    JsonValue::Array bits;
    // Since 13 and 32 share no factor, each position from 0 to 31 turns up exactly once: 5, 18,
    // 31, 12 and so on.
    for (int bit = 0; bit < 32; ++bit) bits.emplace_back((bit * 13 + 5) % 32);
    password.Set("addend", 0x3D1A77C2);
    password.Set("bits", std::move(bits));
    patch.Set("patchBaseUrl", patchAddress);
    JsonValue values;
    values.Set("patch", std::move(patch));
    values.Set("servers", std::move(servers));
    values.Set("loginCipher", std::move(cipher));
    values.Set("password", std::move(password));
    return values;
}

PracticeRealm::PracticeRealm(Ports ports) {
    // Done before a port is open, while no guest can look at the accounts.
    for (Account& account : common_.accounts)
        for (auto& slot : account.slots)
            if (slot) world_.Furnish(*slot);
    loginPort_ = loop_.Listen(ports.login, [this] { return std::make_unique<LoginGuest>(common_, world_); });
    // Listen returns the port it really took, which matters when the request was 0.
    common_.gamePort =
        loop_.Listen(ports.game, [this] { return std::make_unique<GameGuest>(common_, world_); });
    patches_.Open(loop_, ports.patches);
    deployment_ = InventedValues(loginPort_, common_.gamePort, patches_.Address());
    VoiceRoom& room = world_.Get<PartyVoice>().room;
    room.Open(loop_);
    deployment_.Set("voice", JsonValue::Members{{"certificateSha256", room.GetCertificate().Fingerprint()}});
    deployment_.Set("website", OpenWebsite(loop_, room.GetCertificate(), common_));
    // Comes before CipherSettings::Read, which gets no arguments and so has to find the values
    // already in force.
    Deployment::Use(ToJsonText(deployment_));
    CipherSettings cipher = CipherSettings::Read();
    // The loop already serves its ports, so the accounts are now changed on its thread. Do waits
    // for the work, which keeps the captured locals alive.
    loop_.Do([&] {
        common_.cipher = cipher;
        for (Account& account : common_.accounts)
            account.wirePassword = PcPasswordCodec::Encode(account.password);
    });
    loop_.Repeat([this] { world_.Step(Now()); });
}

std::vector<Bytes> PracticeRealm::TakeHeard(std::uint8_t opcode) {
    std::vector<Bytes> payloads;
    loop_.Do([&] {
        // The predicate also copies each match out before it is erased. Packets of other opcodes
        // stay for a later call.
        std::erase_if(common_.heardByGame, [&](const ZoPacket& packet) {
            if (packet.Opcode != opcode) return false;
            payloads.emplace_back(packet.Payload.View().begin(), packet.Payload.View().end());
            return true;
        });
    });
    return payloads;
}

void PracticeRealm::SetLine(Line line) {
    loop_.Do([&] { common_.line = line; });
}

void PracticeRealm::Befall(Mishap mishap) {
    loop_.Do([&] { common_.mishap = mishap; });
}

void PracticeRealm::SetFull(bool full) {
    loop_.Do([&] { common_.full = full; });
}

void PracticeRealm::SayGarbage() {
    ForEachPlayer([](Hero& hero) { hero.player->Write(AsBytes("this is no frame")); });
}

void PracticeRealm::DropEverybody() {
    ForEachPlayer([](Hero& hero) { hero.player->Leave(); });
}

void PracticeRealm::SendEverybody(std::uint8_t zone, const Vec3& place) {
    ForEachPlayer([&](Hero& hero) { world_.ChangeZone(hero, zone, place); });
}

// Visits only characters that somebody is playing, on the loop's thread; empty and idle slots are
// passed over.
void PracticeRealm::ForEachPlayer(const std::function<void(Hero&)>& work) {
    loop_.Do([&] {
        for (Account& account : common_.accounts)
            for (auto& slot : account.slots)
                if (slot && slot->player) work(*slot);
    });
}

void PracticeRealm::Change(std::string_view character, const std::function<void(Hero&)>& work) {
    loop_.Do([&] {
        // A name that no account has changes nothing and raises no error.
        for (Account& account : common_.accounts)
            if (Hero* hero = account.Find(character)) work(*hero);
    });
}

void PracticeRealm::Do(const std::function<void(GameWorld&)>& work) {
    loop_.Do([&] { work(world_); });
}

}  // namespace ZoMobile::Realm
