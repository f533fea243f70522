/*
 * Passes offers of a duel between heroes and tells the one who offered how they were answered. An
 * offer is stored under the name of the one asked, and the answer takes it out again, so each is
 * answered at most once.
 */
#include "base/numbers.h"
#include "realm/world/feature.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 VsEvent = 0xF8, Offer = 1, Accept = 2;

/// Offers of a duel and their answers; nobody is sent anywhere to fight. A neighbour doubles the bet.
class Duels final : public Feature {
public:
    explicit Duels(GameWorld& world) : Feature(world) { On(Varlock, VsEvent, &Duels::Hear); }

private:
    void Hear(Hero& hero, ZoByteBuffer& in) {
        const u8 kind = in.ReadUInt8();
        // Whatever is neither Offer nor Accept counts as a refusal.
        if (kind != Offer) return Answer(hero, kind == Accept);
        const auto bet = static_cast<u32>(ParseInteger(in.ReadZoText()).value_or(0));
        const auto kills = static_cast<u16>(ParseInteger(in.ReadZoText()).value_or(0));
        const auto* other = dynamic_cast<const Hero*>(world_.Find(in.ReadUInt16()));
        // A neighbour turns the offer round: a bet of 500 comes back to the hero as the
        // neighbour's offer of 1000.
        if (other) other->player ? Ask(*other, hero, bet, kills) : Ask(hero, *other, 2 * bet, kills);
    }

    void Ask(const Hero& asked, const Hero& by, u32 bet, u16 kills) {
        // A newer offer replaces one still unanswered.
        offers_[asked.name] = by.name;
        asked.Say(Varlock, VsEvent, GameText{by.name}, bet, kills);
    }

    void Answer(const Hero& hero, bool accepted) {
        const auto offer = offers_.extract(hero.name);
        if (const Hero* by = offer ? world_.FindHero(offer.mapped()) : nullptr)
            by->Say(WizNoticeSend, GameText{hero.name + (accepted ? " 1v1 teklifini kabul etti."
                                                                  : " 1v1 teklifini reddetti.")});
    }

    std::map<std::string, std::string> offers_;  ///< who was asked, and by whom
};

}  // namespace

void AddDuels(GameWorld& world) { world.Install<Duels>(); }

}  // namespace ZoMobile::Realm
