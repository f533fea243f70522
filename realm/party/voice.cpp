/*
 * Answers a client's voice requests over the Varlock opcode and tells the voice room who belongs
 * to which party. Hear sorts the requests by command, and GiveToken decides whether a token is
 * due. Channel and user names are computed afresh from the party and the hero on each use, so the
 * requests and Step agree without a stored table.
 */
#include "realm/party/voice.h"

#include "base/crypto.h"
#include "base/text.h"
#include "realm/party/parties.h"
#include "voice/service/room_protocol.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 Voice = 0xC6, Config = 1, Channel = 2, Token = 3;
constexpr u8 Ok = 1, Off = 2, Refused = 3, NoParty = 4;
constexpr u8 ToLogIn = 1, ToJoin = 2;

std::string UserOf(const Hero& hero) { return "oyuncu_" + LowerHex(AsBytes(TurkishFromText(hero.name))); }
std::string AddressOf(const std::string& name) { return RoomProtocol::Address(name, VoiceRoom::Domain); }

}  // namespace

PartyVoice::PartyVoice(GameWorld& world) : Feature(world) { On(Varlock, Voice, &PartyVoice::Hear); }

std::string PartyVoice::ChannelOf(const Hero& hero) {
    const auto members = world_.Get<Parties>().MembersWith(hero);
    // Named after whoever comes first in the party, so members share a channel only while they see
    // the same order; a first member with id 12 gives parti-12.
    return members.empty() ? "" : "parti-" + std::to_string(members.front()->id);
}

void PartyVoice::Hear(Hero& hero, ZoByteBuffer& in) {
    const u8 command = in.ReadUInt8();
    // Comes before the switchedOff check because a token's answer carries the request number,
    // which GiveToken reads, even when voice is off.
    if (command == Token) return GiveToken(hero, in);
    if (switchedOff) return hero.Say(Varlock, Voice, command, Off);
    if (command == Config)
        return hero.Say(Varlock, Voice, Config, Ok, LatinText{room.Address()}, LatinText{VoiceRoom::Domain},
                        LatinText{VoiceRoom::Issuer}, LatinText{UserOf(hero)});
    const std::string channel = ChannelOf(hero);
    if (command == Channel)
        hero.Say(Varlock, Voice, Channel, channel.empty() ? NoParty : Ok, LatinText{channel});
}

void PartyVoice::GiveToken(Hero& hero, ZoByteBuffer& in) {
    const u32 request = in.ReadUInt32();
    const u8 action = in.ReadUInt8();
    const std::string user = in.ReadZoString(), channel = in.ReadZoString(), own = ChannelOf(hero);
    const bool allowed = action == ToLogIn ? channel.empty() : action == ToJoin && channel == AddressOf(own);
    // The first match wins: a join without a party gets NoParty before the addresses count, while
    // a login needs no party. An unknown action ends as Refused.
    const u8 status = switchedOff                                  ? Off
                      : action == ToJoin && own.empty()            ? NoParty
                      : allowed && user == AddressOf(UserOf(hero)) ? Ok
                                                                   : Refused;
    hero.Say(Varlock, Voice, Token, request, status,
             LatinText{status == Ok ? room.Token(user, channel) : ""});
}

void PartyVoice::Step(double) {
    room.Follow([this](const std::string& channel) {
        VoiceRoom::Party party;
        Parties& parties = world_.Get<Parties>();
        // Compares computed names, so the id never has to be parsed out of the channel.
        const Hero* leader = parties.Leader([&](const Hero& hero) { return ChannelOf(hero) == channel; });
        if (!leader) return party;
        for (const Hero* member : parties.MembersWith(*leader))
            if (member->player)
                party.players.push_back(UserOf(*member));
            else
                party.neighbours.push_back({UserOf(*member), member->name});
        return party;
    });
}

void AddVoice(GameWorld& world) { world.Install<PartyVoice>(); }

}  // namespace ZoMobile::Realm
