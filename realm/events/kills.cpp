/*
 * Keeps a streak of kills and a count of assists for each hero, in memory and by id, and announces
 * the kills that count. All of it happens in OnKilled: a fallen hero loses both numbers first,
 * then the killer, the helpers nearby and the zone are told.
 */
#include "realm/world/feature.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

/// Counts kills and assists, and tells the zone of those with great weapons. Since few players are here to
/// fight, monsters count too when they fall to such a weapon.
class Kills final : public Feature {
public:
    explicit Kills(GameWorld& world) : Feature(world) {}

private:
    void OnKilled(Being& killer, Being& victim) override {
        constexpr float Helping = 15;
        if (auto* fallen = dynamic_cast<Hero*>(&victim)) {
            // This comes before the killer is looked at, so a hero who falls to a monster loses
            // the streak too. Assists are told as zero if there were some to lose.
            streaks_.erase(fallen->id);
            if (assists_.erase(fallen->id)) TellAssists(*fallen, 0);
        }
        auto* hero = dynamic_cast<Hero*>(&killer);
        // Goes on for a hero who killed another hero with any weapon, or anything at all with a
        // great one.
        if (!hero || !(HasGreatWeapon(*hero) || dynamic_cast<Hero*>(&victim))) return;
        hero->Say(WizKillassist, u8(1), u8(1), u32(0), GameText{hero->name}, hero->nation,
                  ++streaks_[hero->id]);
        for (Being* near : world_.Near(*hero, hero->position, Helping))
            if (auto* helper = dynamic_cast<Hero*>(near); helper && helper->nation == hero->nation)
                TellAssists(*helper, ++assists_[helper->id]);
        TellDeath(*hero, victim);
    }

    static u32 WeaponOf(const Hero& hero) { return hero.items[6].Id; }
    static bool HasGreatWeapon(const Hero& hero) {
        // An item that is not found is no great weapon, and its upgrade is then not asked for.
        return FindItem(WeaponOf(hero)) && UpgradeOf(WeaponOf(hero)) >= 8;
    }

    static void TellAssists(const Hero& hero, u16 count) {
        // The last field falls by one for every three assists and stops at 1: it is 4 up to two
        // assists, 3 from three, 2 from six and 1 from nine.
        hero.Say(WizKillassist, u8(2), u8(1), Bytes(3), count, u8(std::max(4 - count / 3, 1)));
    }

    void TellDeath(const Hero& killer, const Being& victim) {
        constexpr u8 deathNotice = 26, defeated = 1;
        const u32 weapon = WeaponOf(killer);
        const auto* kind = FindItem(weapon);
        // The victim may be a nameless monster, which gets a general name, and the weapon may be
        // unknown, which sends kind 0.
        world_.Tell(killer, WizChat, deathNotice, victim.nation, defeated, killer.id,
                    ShortGameText{killer.name}, victim.id,
                    ShortGameText{victim.name.empty() ? "Canavar" : victim.name.c_str()},
                    u16(victim.position.x), u16(victim.position.z), Bytes{'M', 'K', 'F', '1', 1}, weapon,
                    u8(kind ? kind->kind : 0), killer.nation);
    }

    std::map<u16, u32> streaks_;
    std::map<u16, u16> assists_;
};

}  // namespace

void AddKills(GameWorld& world) { world.Install<Kills>(); }

}  // namespace ZoMobile::Realm
