/*
 * Sets up hunting clients in one process against a realm of its own, for the programs that measure
 * or try the hunt. The constructor clears the ground, places monsters and installs a tally; each
 * Add then logs a client in, fills its genie and waits until it hunts. Names and client slots
 * share one index, so clients must be added one after another and stay in that order.
 */
#pragma once

#include "autohunt/genie_window.h"
#include "base/clock.h"
#include "base/settings.h"
#include "control/skills/skill_casting.h"
#include "core/multi_client.h"
#include "engine/draw/graphics.h"
#include "realm/realm.h"
#include "realm/world/feature.h"
#include "realm/world/rules.h"
#include "tests/driver/visit.h"
#include "ui/hud_parts.h"
#include "world/objects/loot_reward.h"

namespace ZoMobile::Driver {

struct HuntingCharacter {
    std::string name, account, password;
};

/// Clients that hunt before the town, each among monsters of its own, with all skills that its class has.
class HuntingParty {
public:
    explicit HuntingParty(Visit& visit) : visit_(visit) {
        visit.realm.Do([this](Realm::GameWorld& world) {
            // Beings whose home lies below z = 430 move back by 100, home included, which empties
            // the ground that the new monsters are to have.
            for (const auto& [id, being] : world.Everybody())
                if (being->home.z < 430) being->position = being->home = being->home - Vec3(0, 0, 100);
            // Six around each ground in two rows: x is -4, 0 or 4 from the middle, z is -4 for the
            // first three and 4 for the rest.
            for (const Vec3& ground : Grounds)
                for (int i = 0; i < 6; ++i)
                    world.Add(Realm::MakeCreature("", std::int16_t(101 + i % 3), 0,
                                                  ground + Vec3(4 * (i % 3 - 1), 0, i < 3 ? -4 : 4), 300, 0));
            // The tally shares the map with this object, so either may go first.
            world.Install<Tally>().kills = kills_;
        });
    }

    /// It is in front afterwards.
    Routine Add(HuntingCharacter who, bool besideTheFirst = false) {
        // The first character uses the client that is already there; each later one needs a new
        // account slot, ready before Enter.
        if (!names.empty()) {
            ZoMultiClient::Ensure().AddAccount();
            co_await Await("the login", [] { return !ZoMultiClient::Ensure().Busy(); });
        }
        Settings::SetText("ZO.TempItems.Skip." + who.name, Clock::LocalTime("%Y-%m-%d"));
        // The name is not in the list yet, so its size is the newcomer's index: the third client
        // stands on Grounds[2], or two units beside Grounds[0]. There are three grounds, so no
        // more than three clients may be added without besideTheFirst.
        visit_.StandAt(who.name,
                       besideTheFirst ? Grounds[0] + Vec3(names.size(), 0, 0) : Grounds[names.size()]);
        co_await visit_.Enter(who.name, who.account, who.password);
        names.push_back(who.name);
        ZoLootRewardComet::SetAutoLootEnabled(true);
        SetUp(*HudParts::Current<ZoGenieWindow>());
        co_await Await("the hunt", [this] { return Hunts(names.size() - 1); });
        Graphics::Watched = Graphics::DrawsEmpty = true;
    }

    static ClientSlot& Slot(std::size_t client) { return *ZoMultiClient::Ensure().Slots()[client]; }
    template <class T>
    static T& Part(std::size_t client) {
        // Current looks in the world of the scope, which makes this work for clients in the
        // background too. The client must be in a scene that has the part, as neither is checked.
        World::Scope scope(Slot(client).InScene()->InWorld());
        return *HudParts::Current<T>();
    }
    static bool Hunts(std::size_t client) { return Part<ZoGenieWindow>(client).Hunter().Running(); }
    /// As the realm has counted them.
    int Kills(std::size_t client) const {
        int kills = 0;
        // Read within Do, where the realm's own state is handled. A name without a kill yet is
        // entered with 0.
        visit_.realm.Do([&](Realm::GameWorld&) { kills = (*kills_)[names[client]]; });
        return kills;
    }
    /// The realm gives neither life nor mana back by itself.
    void Refresh() {
        visit_.realm.Do([](Realm::GameWorld& world) {
            for (Realm::Hero* hero : world.Players()) {
                hero->hp = hero->maxHp;
                hero->mp = hero->maxMp;
                world.TellLife(*hero);
            }
        });
    }

    std::vector<std::string> names;

private:
    // The last two are 28 apart, so circles of the action range 12 around them do not meet.
    static constexpr Vec3 Grounds[] = {{790, 5, 402}, {840, 5, 414}, {840, 5, 386}};
    using Counts = std::shared_ptr<std::map<std::string, int>>;

    struct Tally final : Realm::Feature {
        explicit Tally(Realm::GameWorld& world) : Feature(world) {}
        void OnKilled(Realm::Being& killer, Realm::Being&) override { ++(*kills)[killer.name]; }
        Counts kills;
    };

    static void SetUp(ZoGenieWindow& genie) {
        GenieSettings& settings = genie.Options();
        // The slot moves on only when a skill has been placed, and the next skill is tested
        // against the new one, so no gaps arise within a group.
        for (int slot : {GenieSlot::Attack, GenieSlot::Assist, GenieSlot::Party})
            for (const auto& skill : SkillCasting::Current()->Skills())
                if (skill.Unlocked && GenieSlot::Fits(slot, skill)) *settings.Slot(slot++) = skill.Id;
        settings.recoveryItems = {Realm::LifePotion, 0, Realm::ManaPotion};
        settings.actionRange = 12;
        using namespace GenieSwitch;
        for (std::string_view id :
             {AutoAttack, BasicAttack, Assist, PartySkill, HpRecovery, MpRecovery, Combo})
            genie.Click(std::string(id));
        // Last, so that the hunt starts with its slots, potions and switches in place.
        genie.Click("btn_genie_start");
    }

    Visit& visit_;
    Counts kills_ = std::make_shared<Counts::element_type>();
};

}  // namespace ZoMobile::Driver
