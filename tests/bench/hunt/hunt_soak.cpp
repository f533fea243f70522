// Three archers hunt for twenty minutes (or ZO_SOAK_MINUTES), two of them in the background, while the realm
// cuts one connection every half minute, each in turn. Fails unless all hunt a minute after the last cut and
// memory stays as it was after the second minute.
#include <malloc.h>

#include <cstdio>

#include "base/numbers.h"
#include "realm/events/calendar.h"
#include "realm/servers/game_guest.h"
#include "tests/bench/hunt/hunting_party.h"

namespace ZoMobile::Driver {
namespace {

constexpr double CutEvery = 30, MostGrowth = 0.02;

double MegabytesInUse() { return double(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6; }

/// All alike, so that their kills can be compared.
void MakeArcher(Visit& visit, const std::string& name) {
    Realm::Hero model;
    visit.realm.Change("Derkan", [&](Realm::Hero& archer) { model = archer; });
    visit.realm.Change(name, [&](Realm::Hero& hero) {
        hero.characterClass = std::uint16_t(hero.nation * 100 + model.characterClass % 100);
        hero.race = hero.nation == 1 ? model.race : 12;
        hero.level = model.level;
        hero.skillPoints = model.skillPoints;
        hero.items = model.items;
        hero.mp = hero.maxMp = 2000;
        for (ZoItemSlot& item : hero.items)
            if (item.Id == Realm::Arrow) item.Count = 9000;
    });
}

Routine Until(double time) {
    while (Clock::RealSeconds() < time) co_await NextFrame();
}

Routine Play(Visit& visit) {
    const char* asked = std::getenv("ZO_SOAK_MINUTES");
    const int minutes = int(Clamp<std::int64_t>(ParseInteger(asked ? asked : "").value_or(20), 3, 600));
    HuntingParty party(visit);
    const HuntingCharacter characters[] = {{"Selvora", "deneme", "liman42"},
                                           {"Tuvarin", "deneme2", "cinar17"},
                                           {"Yelvara", "deneme3", "sahil99"}};
    for (const HuntingCharacter& who : characters) {
        MakeArcher(visit, who.name);
        co_await party.Add(who);
    }

    // The pictures of an event are loaded when it first begins, and that shall not count as growth.
    visit.realm.Do([](Realm::GameWorld& world) { world.Get<Realm::Calendar>().BeginAll(); });

    const int before[] = {party.Kills(0), party.Kills(1), party.Kills(2)};
    const double start = Clock::RealSeconds();
    double settled = 0, most = 0;
    for (int cut = 1; cut <= 2 * minutes; ++cut) {
        co_await Until(start + cut * CutEvery);
        party.Refresh();
        visit.realm.TakeHeard(WizGenie);  // the realm shares the process, and remembers what it hears
        if (cut == 4) settled = MegabytesInUse();
        if (cut >= 4) most = std::max(most, MegabytesInUse());
        std::printf("%4.1f min: %.1f MB in use, kills %d %d %d\n", cut / 2.0, MegabytesInUse(),
                    party.Kills(0), party.Kills(1), party.Kills(2));
        std::fflush(stdout);
        visit.realm.Do([&](Realm::GameWorld& world) {
            if (Realm::Hero* hero = world.FindHero(party.names[std::size_t(cut % 3)])) hero->player->Leave();
        });
    }
    co_await Until(Clock::RealSeconds() + 60);

    for (std::size_t i = 0; i < party.names.size(); ++i)
        std::printf("%s, %s: %.1f kills a minute\n", party.names[i].c_str(), i == 2 ? "in front" : "behind",
                    (party.Kills(i) - before[i]) / double(minutes + 1));
    std::printf("memory: %.1f MB after two minutes, at most %.1f MB later (%+.1f %%)\n", settled, most,
                100 * (most / settled - 1));
    for (std::size_t i = 0; i < party.names.size(); ++i)
        Check(party.Hunts(i), party.names[i] + " hunts no more");
    Check(most <= settled * (1 + MostGrowth), "memory grows");
}

}  // namespace
}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "hunt_soak", ZoMobile::Driver::Play);
}
