/*
 * Fills the screen with as many panels as possible and then checks that they can still be tapped.
 * The quest is taken first, by talking to an NPC; party and events are then started in the realm,
 * and PutBuffsOn feeds the buffs straight into the client's session. The closing script folds,
 * closes and reopens panels, and a button covered by a neighbour makes it fail.
 */
#include <set>

#include "catalogs/combat_skill_rules.h"
#include "catalogs/skill_catalog.h"
#include "control/walking/camera_rig.h"
#include "realm/events/calendar.h"
#include "realm/party/parties.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "session/session.h"
#include "tests/tours/townsfolk.h"

// A busy evening: a party, buffs, a quest, the automatic hunt and an event at once.

namespace ZoMobile::Driver {

namespace {

void PutBuffsOn(Visit& visit, int count) {
    std::set<int> types;
    for (int line : {111, 112, 104, 110, 101, 102, 103, 107, 500, 490})
        for (const auto& skill : ZoSkillCatalog::For(line, 80, {})) {
            const int seconds = ZoCombatSkillRules::Type4Duration(skill);
            // The order of these tests matters. A skill under 60 seconds is dropped before it can
            // claim its buff type, and only a new type uses up the count. With 10, the tenth new
            // type sees 1 and passes, the eleventh sees 0 and is skipped; fewer appear if the
            // lines run out.
            if (seconds < 60 || !types.insert(skill.Type4BuffType).second || count-- <= 0) continue;
            const auto self = std::int16_t(visit.session->Self().OwnUserId());
            // Caster and target are both the player, as if she had cast it on herself. The session
            // handles it like a message received; the realm's hero is not changed.
            visit.session->Magic().OnMagicProcess({.Stage = SkillStep::Effect,
                                                   .SkillId = skill.Id,
                                                   .CasterId = self,
                                                   .TargetId = self,
                                                   .Y = 1,
                                                   .DurationSeconds = std::int16_t(seconds)});
        }
}

Routine Evening(Visit& visit) {
    visit.StandAt("Yelvara", {806, 4.8f, 515});
    co_await visit.Enter("Yelvara", "deneme3", "sahil99");
    visit.View().SetYaw(0);
    co_await TapNpc(visit, 1181);
    co_await visit.Do(
        "wait \"Kapıdaki Kurtlar\"\ntap btn_0\nwait \"Kabul\"\npause 0.8\ntap btn_0\nwait "
        "\"Görevlerim\"\ntap "
        "btn_1\ngone \"Görevlerim\"");
    visit.realm.Do([](Realm::GameWorld& world) {
        Realm::Hero& own = *world.FindHero("Yelvara");
        // A name missing from the world is passed over, so the party may be smaller, but Yelvara
        // herself must have entered.
        for (const char* name : {"Korhen", "Bestrin", "Selvora", "Marisk", "Derkan", "Ondrec"})
            if (Realm::Hero* other = world.FindHero(name)) world.Get<Realm::Parties>().Join(own, *other);
        world.Get<Realm::Calendar>().BeginAll();
    });
    PutBuffsOn(visit, 10);
    // A tap fails on what lies below something else.
    co_await visit.Do(R"(
        pause 1
        picture panels-1-all
        tap BorderExpand
        pause 0.5
        picture panels-2-folded
        tap btn_list_title_close
        gone "Gri Kurt : 0/2"
        tap PartyMember2/Hit
        tap ZoCollectionRace/btn_close
        wait CollectionRaceReopen
        pause 0.3
        tap CollectionRaceReopen
        wait ZoCollectionRace/btn_close
        tap GmPanelButton
        wait gm_toggle
        tap btn_exit
        key Return
        type "Selam"
        pause 0.5
        picture panels-3-typing
        tap SendButton
        wait "Selam")");
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "panels_tour", ZoMobile::Driver::Evening);
}
