#include "realm/world/feature.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 PrivateLine = 2;

/// Lines said aloud and whispered.
class Talk final : public Feature {
public:
    explicit Talk(GameWorld& world) : Feature(world) {
        On(WizChat, &Talk::Chat);
        On(WizChatTarget, &Talk::ChatTarget);
    }

private:
    void Chat(Hero& hero, ZoByteBuffer& in) {
        u8 type = in.ReadUInt8();
        std::string text = in.ReadZoText();
        if (type != PrivateLine) return world_.Speak(hero, type, text);
        Hero* partner = world_.FindHero(partners_[hero.name]);
        if (!partner) return;
        if (partner->player)
            partner->Say(WizChat, type, hero.nation, hero.id, ShortGameText{hero.name}, GameText{text});
        else
            hero.Say(WizChat, type, partner->nation, partner->id, ShortGameText{partner->name},
                     GameText{"Efendim?"});
    }

    void ChatTarget(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 choose = 1;
        if (in.ReadUInt8() != choose) return;
        std::string name = in.ReadZoText();
        const Hero* partner = world_.FindHero(name);
        partners_[hero.name] = partner ? name : "";
        if (partner)
            hero.Say(WizChatTarget, choose, i16(1), GameText{name});
        else
            hero.Say(WizChatTarget, choose, i16(0));
    }

    /// Whom the private lines of each hero go to.
    std::map<std::string, std::string> partners_;
};

}  // namespace

void AddChat(GameWorld& world) { world.Install<Talk>(); }

}  // namespace ZoMobile::Realm
