#pragma once

#include <map>
#include <random>

#include "net/packet.h"
#include "realm/world/beings.h"

namespace ZoMobile::Realm {

/// Everybody in the practice realm, and what they do to each other.
class GameWorld {
public:
    GameWorld();

    void Enter(Hero& hero);
    void Leave(Hero& hero);
    bool IsPlaying(std::string_view account) const;

    void Walk(Being& being, const Vec3& to, std::int16_t speed, std::uint8_t flag);
    void Turn(Being& being, std::int16_t facing);
    void Speak(const Being& being, std::uint8_t type, std::string_view text);
    /// A blow or the effect of a skill. It may miss, and is never twice the same; who is hit strikes back, if
    /// the realm plays it.
    void Hit(Being& attacker, Being& target, int damage, bool blow = true);
    /// How much life it has now.
    void TellLife(const Being& being);
    /// Everybody alive around a place, but for the hero.
    std::vector<Being*> Near(const Hero& hero, Vec3 place, float radius);
    void Revive(Hero& hero, const Vec3& place);
    /// Everything that the hero sees, as after entering the zone.
    void ShowZone(Hero& hero);

    /// To everyone who plays in the being's zone, but for `except`.
    void TellPayload(const Being& about, std::uint8_t opcode, const ZoByteBuffer& payload,
                     const Being* except = nullptr);
    template <class... Fields>
    void Tell(const Being& about, std::uint8_t opcode, const Fields&... fields) {
        TellPayload(about, opcode, ZoByteBuffer::Of(fields...));
    }

    Being* Find(std::uint16_t id);
    Hero* FindHero(std::string_view name);

    /// Items on the ground, by bundle.
    std::map<std::uint32_t, std::array<ZoItemSlot, 8>> loot;

    /// Lets those act that no client plays.
    void Step(double now);

private:
    void Add(Being& being, std::uint16_t id);
    void Act(Being& being, double now);
    void Stroll(Being& being, double now);
    void Fight(Being& being, double now);
    void Die(Being& killer, Being& victim);
    void DropLoot(Hero& killer, const Being& victim);
    void Appear(const Being& being);
    void Vanish(const Being& being);
    float Random(float most) { return std::uniform_real_distribution<float>(-most, most)(random_); }

    std::vector<Hero> neighbours_ = FirstNeighbours();
    std::vector<Creature> creatures_ = FirstCreatures();
    std::map<std::uint16_t, Being*> everybody_;
    std::uint16_t nextHeroId_ = 1;
    std::uint32_t nextBundle_ = 1;
    std::mt19937 random_{7};
};

}  // namespace ZoMobile::Realm
