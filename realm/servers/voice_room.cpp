/*
 * Serves a voice room: visitors log in and join channels with signed tokens, and the speech of
 * each goes to the others in its channel. Changes of channel run through Move, which has
 * TellMembers send the new list. Remember keeps speech in channels with neighbours, and Repeat,
 * called by the loop, plays it back from seat 0. Visitors enter themselves in visitors_ and leave
 * it in their destructor, so the room must outlive them.
 */
#include "realm/servers/voice_room.h"

#include "base/crypto.h"
#include "base/numbers.h"
#include "voice/service/room_protocol.h"

namespace ZoMobile::Realm {

using namespace RoomProtocol;

/// Neighbours have the seats below.
static constexpr std::uint16_t FirstPlayerSeat = 100;
static constexpr double FrameSeconds = 0.02, PauseBeforeRepeating = 0.5;
static constexpr std::size_t MostRepeated = 500, LongestName = 128;

class VoiceRoom::Visitor final : public TlsGuest {
public:
    explicit Visitor(VoiceRoom& room) : TlsGuest(room.certificate_), seat(room.nextSeat_++), room_(room) {
        room_.visitors_.push_back(this);
    }
    ~Visitor() override {
        // Gone from the list first, so that TellMembers, called by Move, no longer counts this
        // visitor or writes to it.
        std::erase(room_.visitors_, this);
        room_.Move(*this, "");
    }

    const std::uint16_t seat;
    std::string id, name, channel;

private:
    void Hear(ByteSpan plain) override { splitter_.Feed(plain, std::bind_front(&Visitor::Read, this)); }

    void Read(Kind kind, ZoByteBuffer& in) {
        // An empty id means not logged in. A second login matches none of the cases and ends in
        // the last throw.
        if (kind == Kind::Login && id.empty()) return LogIn(in);
        if (id.empty()) throw DataError("it has not logged in");
        if (kind == Kind::Ping) return Say(Message(Kind::Ping));
        if (kind == Kind::Leave) return room_.Move(*this, "");
        if (kind == Kind::Join) return Join(in);
        if (kind != Kind::Speech) throw DataError("no such message");
        const std::uint16_t number = in.ReadUInt16();
        if (channel.empty() || in.PeekRemaining().size() > LongestSpeech) return;
        room_.PassOn(channel, seat, number, in.PeekRemaining());
        room_.Remember(channel, in.PeekRemaining());
    }

    void LogIn(ZoByteBuffer& in) {
        if (room_.closed) throw DataError("the voice room is closed");
        const std::string user = in.ReadZoString();
        name = in.ReadZoText();
        // The list of members must fit a message.
        if (name.size() > LongestName) throw DataError("the name is too long");
        // The id is set only if the token holds, so a refused visitor can try again.
        if (room_.Holds(in.ReadZoString(), RoomProtocol::Address(user, Domain), "")) id = user;
        Say(Message(Kind::Answer, !id.empty()));
        // Its line from before may not have noticed yet that it is dead.
        for (Visitor* other : room_.visitors_)
            if (other != this && !id.empty() && other->id == id) room_.Move(*other, ""), other->Leave();
    }

    void Join(ZoByteBuffer& in) {
        const std::string wanted = in.ReadZoString();
        const bool agreed = room_.Holds(in.ReadZoString(), RoomProtocol::Address(id, Domain),
                                        RoomProtocol::Address(wanted, Domain));
        // The list of members thus goes out before the answer; a visitor that is refused stays in
        // its former channel.
        if (agreed) room_.Move(*this, wanted);
        Say(Message(Kind::Answer, agreed));
    }

    VoiceRoom& room_;
    Splitter splitter_;
};

VoiceRoom::VoiceRoom() : key_(RandomBytes(32)), nextSeat_(FirstPlayerSeat) {}

void VoiceRoom::Open(ServerLoop& loop) {
    port_ = loop.Listen(0, [this] { return std::make_unique<Visitor>(*this); });
    loop.Repeat([this] { Repeat(); });
}

void VoiceRoom::ForEachGuest(const std::function<void(TlsGuest&)>& work) {
    for (Visitor* visitor : visitors_) work(*visitor);
}

// ---- Tokens

std::string VoiceRoom::Token(const std::string& user, const std::string& channel, double until) const {
    // Cut to whole seconds: 125.9 gives a token that starts with 125 and no longer holds at 125.4.
    // The time is that of Now(), not of the calendar.
    const auto second = static_cast<std::int64_t>(until);
    const auto claims = ZoByteBuffer::Of(second, LatinText{user}, LatinText{channel});
    return std::to_string(second) + "." + LowerHex(HmacSha256(key_, claims.View()));
}

bool VoiceRoom::Holds(const std::string& token, const std::string& user, const std::string& channel) const {
    const auto until = ParseInteger(token.substr(0, token.find('.')));
    if (!until || *until > INT32_MAX || static_cast<double>(*until) < Now()) return false;
    // Rebuilds the entire token, so another time, user or channel does not match, nor does the
    // same time written with a leading zero.
    return SameSecret(AsBytes(token), AsBytes(Token(user, channel, static_cast<double>(*until))));
}

// ---- Channels

void VoiceRoom::Move(Visitor& visitor, const std::string& channel) {
    // Changed before anybody is told: the old channel's list then lacks the visitor and the new
    // one's has it.
    const std::string before = std::exchange(visitor.channel, channel);
    if (!before.empty()) TellMembers(before);
    if (!channel.empty()) TellMembers(channel);
}

void VoiceRoom::TellMembers(const std::string& channel) {
    // With its last visitor a channel loses its neighbours and the speech it has kept.
    if (!std::ranges::count(visitors_, channel, &Visitor::channel)) return void(channels_.erase(channel));
    ZoByteBuffer list;
    std::uint8_t count = 0;
    auto add = [&](std::uint16_t seat, const std::string& id, const std::string& name) {
        list.Append(ZoByteBuffer::Of(seat, LatinText{id}, GameText{name}).View());
        ++count;
    };
    // The count so far serves as the seat: two neighbours get 0 and 1, while visitors keep theirs,
    // say 100 and 103, and count ends at 4.
    for (const Neighbour& neighbour : channels_[channel].neighbours) add(count, neighbour.id, neighbour.name);
    for (const Visitor* visitor : visitors_)
        if (visitor->channel == channel) add(visitor->seat, visitor->id, visitor->name);
    for (Visitor* visitor : visitors_)
        if (visitor->channel == channel)
            visitor->Say(Message(Kind::Members, LatinText{channel}, visitor->seat, count, list.View()));
}

void VoiceRoom::Follow(const std::function<Party(const std::string&)>& partyOf) {
    for (Visitor* visitor : visitors_) {
        const std::string channel = visitor->channel;
        if (channel.empty()) continue;
        const Party party = partyOf(channel);
        if (!std::ranges::count(party.players, visitor->id)) {
            // Told here, because after Move the visitor is no longer among those that TellMembers
            // reaches.
            visitor->Say(Message(Kind::Members, LatinText{channel}, visitor->seat, std::uint8_t{0}));
            Move(*visitor, "");
        } else if (std::exchange(channels_[channel].neighbours, party.neighbours) != party.neighbours) {
            // The first visitor of a channel stores the new neighbours, so for the others nothing
            // differs and the list goes out once.
            TellMembers(channel);
        }
    }
}

void VoiceRoom::PassOn(const std::string& channel, std::uint16_t seat, std::uint16_t number,
                       ByteSpan packet) {
    for (Visitor* visitor : visitors_)
        if (visitor->channel == channel && visitor->seat != seat)
            visitor->Say(Message(Kind::Speech, seat, number, packet));
}

void VoiceRoom::Remember(const std::string& name, ByteSpan packet) {
    Channel& channel = channels_[name];
    // During playback no new speech is taken in, or the room would repeat without end while people
    // talk. The limit of 500 packets is 10 seconds at 0.02 each.
    if (channel.neighbours.empty() || channel.repeating || channel.toRepeat.size() == MostRepeated) return;
    channel.toRepeat.emplace_back(packet.begin(), packet.end());
    // Each packet kept moves the start on, so playback waits for half a second without a new one.
    channel.nextAt = Now() + PauseBeforeRepeating;
}

void VoiceRoom::Repeat() {
    for (auto& [name, channel] : channels_) {
        // The loop comes by irregularly, so it speaks a little ahead.
        for (; !channel.toRepeat.empty() && Now() + 2 * FrameSeconds * channel.repeating >= channel.nextAt;
             channel.nextAt += FrameSeconds) {
            // With nextAt at 10.00 and Now() at 10.01 the first packet goes; then the lead of 0.04
            // applies, and 10.05 covers 10.02 and 10.04 but not 10.06, so three go at once.
            // Visitors' seats start at 100, so seat 0 shuts nobody out and the one who spoke hears
            // it too.
            PassOn(name, 0, ++channel.number, channel.toRepeat.front());
            channel.toRepeat.pop_front();
            channel.repeating = !channel.toRepeat.empty();
        }
    }
}

}  // namespace ZoMobile::Realm
