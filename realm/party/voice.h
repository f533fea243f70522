#pragma once

#include "realm/servers/voice_room.h"
#include "realm/world/feature.h"

namespace ZoMobile::Realm {

/// What the game server hands out for its voice room: the address, a channel for each party, and tokens for a
/// player's own name and party only.
class PartyVoice final : public Feature {
public:
    explicit PartyVoice(GameWorld& world);

    VoiceRoom room;
    bool switchedOff = false;

private:
    void Hear(Hero& hero, ZoByteBuffer& in);
    void GiveToken(Hero& hero, ZoByteBuffer& in);
    void Step(double now) override;
    /// Empty without a party.
    std::string ChannelOf(const Hero& hero);
};

}  // namespace ZoMobile::Realm
