/*
 * Sorts chat lines by their type: private ones go to a chosen partner, party and clan lines to the
 * players concerned, and all others to the world's Speak. A partner must be chosen with ChatTarget
 * before whispering works. The choice is kept as a name and looked up anew for each line.
 */
#include "realm/party/parties.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 PrivateLine = 2, PartyLine = 3, ClanLine = 6;

/// Lines said aloud, to the own party or clan, and whispered.
class Talk final : public Feature {
public:
    explicit Talk(GameWorld& world) : Feature(world) {
        On(WizChat, &Talk::Chat);
        On(WizChatTarget, &Talk::ChatTarget);
    }

private:
    static constexpr u8 Choose = 1;

    void Chat(Hero& hero, ZoByteBuffer& in) {
        u8 type = in.ReadUInt8();
        std::string text = in.ReadZoText();
        if (type == PrivateLine) return Whisper(hero, text);
        if (type != PartyLine && type != ClanLine) return world_.Speak(hero, type, text);
        const auto party = world_.Get<Parties>().MembersWith(hero);
        for (Hero* other : world_.Players())
            if (other == &hero ||
                (type == PartyLine ? std::ranges::count(party, other) > 0
                                   : hero.clan.ClanId && other->clan.ClanId == hero.clan.ClanId))
                other->SayPayload(WizChat, GameWorld::Line(hero, type, text));
    }

    void Whisper(Hero& hero, std::string_view text) {
        const Hero* partner = world_.FindHero(partners_[hero.id]);
        // Whoever has left the world since being chosen is answered like a failed choice.
        if (!partner) return hero.Say(WizChatTarget, Choose, i16(0));
        if (partner->player)
            partner->SayPayload(WizChat, GameWorld::Line(hero, PrivateLine, text));
        else
            hero.SayPayload(WizChat, GameWorld::Line(*partner, PrivateLine, "Efendim?"));
    }

    void ChatTarget(Hero& hero, ZoByteBuffer& in) {
        if (in.ReadUInt8() != Choose) return;
        std::string name = in.ReadZoText();
        const Hero* partner = world_.FindHero(name);
        // A failed choice also clears the earlier partner.
        partners_[hero.id] = partner ? name : "";
        if (partner)
            hero.Say(WizChatTarget, Choose, i16(1), GameText{name});
        else
            hero.Say(WizChatTarget, Choose, i16(0));
    }

    /// Whom the private lines of each hero go to.
    std::map<u16, std::string> partners_;
};

}  // namespace

void AddChat(GameWorld& world) { world.Install<Talk>(); }

}  // namespace ZoMobile::Realm
