// hunt_trial archer|mage: that class, a warrior and a priest hunt side by side. Each has to kill while it is
// in the background and again after a lost connection; they form a party, and one changes its zone and dies.
#include <cstdio>

#include "autohunt/stats_panel.h"
#include "control/targets/target_selector.h"
#include "realm/party/parties.h"
#include "realm/servers/game_guest.h"
#include "session/party/party.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "tests/bench/hunt/hunting_party.h"

namespace ZoMobile::Driver {
namespace {

// The order in which Run adds the clients, as the values index both the names and the slots of the
// party. Clients is their number, 3.
enum Client : std::size_t { Warrior, Priest, Third, Clients };

class Trial {
public:
    explicit Trial(Visit& visit) : visit_(visit), party_(visit) {}

    // The order matters: ComeBack demands kills from before the connection was lost, so each
    // client has to have killed once already, and the second round shows that they still can
    // afterwards. The zone change comes last because it takes the third client away from the
    // party's ground.
    Routine Run(std::string third) {
        visit_.realm.Do([](Realm::GameWorld& world) {
            // The neighbours would be too far from here for a phone to show them.
            for (const auto& [id, being] : world.Everybody())
                if (dynamic_cast<Realm::Hero*>(being)) being->zone = 0;
        });
        // Changed before the login, since the skills that Add puts into the slots are those the
        // character has when it enters.
        visit_.realm.Change("Ildemar", [](Realm::Hero& priest) {
            priest.nation = 1;
            priest.race = 4;
            priest.characterClass = 104;
            priest.level = 31;
        });
        co_await party_.Add({"Selvora", "deneme", "liman42"});
        co_await party_.Add({"Ildemar", "deneme2", "cinar17"}, true);
        co_await party_.Add({third, "deneme3", "sahil99"}, true);
        // Each Add turns both on again, so this has to follow the last of them.
        Graphics::Watched = Graphics::DrawsEmpty = false;  // for the pictures
        co_await EachKillsBehind();
        if (third == "Orvane")
            co_await Step("the mage's guard", [] {
                return FirstTarget([](const NetworkTarget& each) { return each.DropProtoId == 8850; });
            });
        co_await ComeBack();
        co_await EachKillsBehind();
        co_await FormAParty();
        co_await ChangeZoneAndDie();
    }

private:
    // Prints how long the condition took to come true, and flushes so that the progress can be
    // read while the trial still runs. The condition may refer to the caller's locals, as the
    // caller stays suspended until the step is over.
    Routine Step(std::string what, std::function<bool()> condition, double patience = 40) {
        const double start = Clock::RealSeconds();
        co_await Await(what, std::move(condition), patience);
        std::printf("%4.1f s: %s\n", Clock::RealSeconds() - start, what.c_str());
        std::fflush(stdout);
    }
    // Waits until the switch is done, because the steps after it rely on which client is in front.
    Routine Front(std::size_t client) {
        ZoMultiClient::Ensure().Select(&party_.Slot(client));
        co_await Await("the switch", [] { return !ZoMultiClient::Ensure().Busy(); });
    }
    /// It gets a monster at its side, so that the others leave it one.
    Routine Kills(std::size_t client, std::string when) {
        visit_.realm.Do([&](Realm::GameWorld& world) {
            const Realm::Hero& hero = *world.FindHero(party_.names[client]);
            auto monster = Realm::MakeCreature("", 101, 0, hero.position + Vec3(0, 0, 3), 300, 0);
            monster.zone = hero.zone;
            world.Add(monster);
        });
        // Full life and mana first, then the count is taken: only a kill beyond it ends the step,
        // so earlier ones prove nothing.
        party_.Refresh();
        const int before = party_.Kills(client);
        co_await Step(party_.names[client] + " kills " + when, [&] { return party_.Kills(client) > before; });
    }

    Routine EachKillsBehind() {
        for (std::size_t client = 0; client < Clients; ++client) {
            // The next client comes to the front, which puts this one behind: 0 hunts behind 1, 1
            // behind 2, and 2 behind 0.
            co_await Front((client + 1) % Clients);
            co_await Kills(client, "in the background");
        }
    }

    Routine ComeBack() {
        // The sum of three truth values, so 0 means that none hunts and 3 that all do.
        auto hunting = [&] { return party_.Hunts(Warrior) + party_.Hunts(Priest) + party_.Hunts(Third); };
        auto counted = [&](std::size_t client) { return party_.Part<ZoGenieStatsPanel>(client).Run().kills; };
        const std::int64_t before[] = {counted(Warrior), counted(Priest), counted(Third)};
        visit_.realm.DropEverybody();
        // The stop has to be seen before the return is awaited. Otherwise the next condition could
        // hold at once, while the clients have not yet noticed the loss.
        co_await Step("all stand without a connection", [&] { return hunting() == 0; });
        co_await Step(
            "all hunt again", [&] { return hunting() == Clients; }, 90);
        // These are the figures of each client's own panel, not the realm's tally. They must have
        // been above zero and may not have dropped, so a panel that starts anew at zero fails.
        for (std::size_t client = 0; client < Clients; ++client)
            Check(before[client] > 0 && counted(client) >= before[client],
                  party_.names[client] + " has lost its figures");
    }

    Routine FormAParty() {
        // The warrior leads, and its target is set further down through the selector of the client
        // in front.
        co_await Front(Warrior);
        visit_.realm.Do([&](Realm::GameWorld& world) {
            for (const std::size_t guest : {Priest, Third})
                world.Get<Realm::Parties>().Join(*world.FindHero("Selvora"),
                                                 *world.FindHero(party_.names[guest]));
        });
        // The realm knows the party at once, but the priest's client has to have heard of all
        // three members before the hunt can follow the leader.
        co_await Step("the party",
                      [&] { return party_.Slot(Priest).Session->Party().PartyMembers().size() == Clients; });

        // One that lasts, and farther away than all that the others would choose.
        std::uint16_t giant = 0;
        // Nine units from the warrior's origin and with 1,000,000 life, where the other monsters
        // have 300, so that it outlives the steps below.
        const Vec3 place = party_.Part<ZoGenieWindow>(Warrior).Hunter().Origin() + Vec3(0, 0, 9);
        visit_.realm.Do([&](Realm::GameWorld& world) {
            giant = world.Add(Realm::MakeCreature("", 101, 0, place, 1'000'000, 0)).id;
        });
        for (std::size_t client = 0; client < Clients; ++client) {
            // The range grows from the 12 of SetUp to 40. Recovery by potion is turned off because
            // it could fill the leader's life before the priest does.
            GenieSettings& settings = party_.Part<ZoGenieWindow>(client).Options();
            settings.actionRange = 40;
            settings.Switch(GenieSwitch::PartyLeader);
            settings.Switch("btn_hp_recovery_off");
        }
        // The id is copied into the lambda, so it must have been assigned by then.
        auto seen = [giant] {
            return FirstTarget([giant](const NetworkTarget& each) { return each.Id == giant; });
        };
        co_await Await("the giant", seen);
        TargetSelector::Current()->SetTarget(seen());
        co_await Step("both take the leader's target", [&] {
            return std::ranges::all_of(std::array{Priest, Third}, [&](std::size_t client) {
                // Inside the scope, the lookups of seen and of the selector go to this client's
                // world instead of the one in front. The test for seen() comes first, since two
                // missing targets would otherwise compare as equal.
                World::Scope scope(party_.Slot(client).InScene()->InWorld());
                return seen() && TargetSelector::Current()->CurrentNetworkTarget() == seen();
            });
        });

        // Gives the priest mana for the heal, and must precede the wounding of the leader, which
        // it would undo.
        party_.Refresh();
        auto own = [&](std::size_t client) { return party_.Slot(client).Session->Self().OwnUserId(); };
        bool healed = false;
        // Subscribed before the leader is wounded, so that a quick heal is not missed.
        Subscription heard = party_.Slot(Warrior).Session->Magic().OnMagicProcess.Subscribe(
            [&](const MagicProcessInfo& magic) {
                const auto* skill = ZoSkillCatalog::TryGet(magic.SkillId);
                // Stays true once set. Only the effect stage of a cast by the priest on the
                // warrior counts, with a known skill whose Type3FirstDamage is positive.
                healed |= magic.Stage == SkillStep::Effect && magic.CasterId == own(Priest) &&
                          magic.TargetId == own(Warrior) && skill && skill->Type3FirstDamage > 0;
            });
        visit_.realm.Do([&](Realm::GameWorld& world) {
            Realm::Hero& leader = *world.FindHero("Selvora");
            // Multiplied before it is divided: of 1000 life, 400 remain. The clients learn of it
            // through TellLife.
            leader.hp = leader.maxHp * 2 / 5;
            world.TellLife(leader);
        });
        co_await Step("the priest heals the leader", [&] { return healed; });
        // The handler refers to locals of this routine, so it ends before they do.
        heard.End();
        visit_.Picture("hunt-trial-party");
    }

    Routine ChangeZoneAndDie() {
        visit_.realm.Do([&](Realm::GameWorld& world) {
            world.ChangeZone(*world.FindHero(party_.names[Third]), 48, {120, 5, 120});
        });
        co_await Step("the hunt goes on in another zone", [&] {
            const ClientSlot& slot = party_.Slot(Third);
            // The name shows that the new world is there, the other two that the client is awake
            // in it and hunting.
            return slot.WorldName() == "World_Arena_Zone48" && !slot.Suspended && party_.Hunts(Third);
        });
        // The warrior is still in front here, so this kill too happens in the background. Only
        // then does the third client come forward, as the script below waits for its buttons.
        co_await Kills(Third, "there");
        co_await Front(Third);
        co_await visit_.Do("wait btn_genie_stop\nwait ZoGenieStats\npause 1\npicture hunt-trial-arena");
        visit_.realm.Do([&](Realm::GameWorld& world) {
            Realm::Hero& victim = *world.FindHero(party_.names[Third]);
            // Twice the life that is left, so that one hit kills.
            world.Hit(*world.FindHero("Korhen"), victim, 2 * victim.hp, false);
        });
        co_await Step("the dead hunt no more", [&] { return !party_.Hunts(Third); });
        co_await visit_.Do("tap \"Kasabada doğ\"");
        co_await Step("the hunt goes on after death",
                      [&] { return !party_.Slot(Third).Suspended && party_.Hunts(Third); });
    }

    Visit& visit_;
    HuntingParty party_;
};

Routine Play(Visit& visit, std::string third) {
    Trial trial(visit);
    co_await trial.Run(third);
}

}  // namespace
}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    using namespace ZoMobile::Driver;
    // The text belongs to the arguments of main, which outlive the run, so a view of it may be
    // kept in the lambda.
    const std::string_view third = count > 1 ? arguments[1] : "";
    if (third != "archer" && third != "mage")
        return std::fputs("hunt_trial archer|mage [options]\n", stderr), 2;
    // The class is taken off: Run gets one argument less, and the class stands where it expects
    // the program's name.
    return Run(count - 1, arguments + 1, "hunt_trial",
               [third](Visit& visit) { return Play(visit, third == "archer" ? "Derkan" : "Orvane"); });
}
