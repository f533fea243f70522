/*
 * Plays the party from both ends: the board and the member menu are worked by taps, while the
 * other side is played by the realm in Tour and by a second client, the Companion, in
 * HealAnotherPlayer. Tour ends by leaving its party, because the second half starts with an
 * invitation that Yelvara must be free to accept. Hit points are set to odd values in the realm so
 * that the scripts can recognise them in the party bar.
 */
#include "actors/network_target.h"
#include "control/skills/skill_casting.h"
#include "control/targets/target_selector.h"
#include "realm/party/parties.h"
#include "realm/realm.h"
#include "session/party/party.h"
#include "session/session.h"
#include "tests/driver/companion.h"
#include "tests/driver/visit.h"
#include "ui/hud_actions.h"

// Finds a party on the board, selects a member, hands over the lead and parts; then joins another
// player and heals her.

namespace ZoMobile::Driver {

static Routine HealAnotherPlayer(Visit& visit) {
    co_await Companion::Join("deneme", "liman42");
    // Lowered before the invitation, so that the bar shows "300/" from the start and any healing
    // can be seen as a rise above 300.
    visit.realm.Change("Selvora", [](Realm::Hero& hero) { hero.hp = 300; });
    Companion::Session().Party().SendPartyInvite("Yelvara");
    co_await visit.Do(
        "wait \"Evet\"\ntap \"Evet\"\nwait \"300/\"\npause 1\ntap PartyMember0/Hit\nwait "
        "PartyMember0/Choice");
    SkillCasting& casting = *SkillCasting::Current();
    // Only the skill is passed on, no target: it goes to the member selected by the tap above.
    // Yelvara must know the skill, as the result of the search is dereferenced unchecked.
    casting.Use({.skill = *std::ranges::find(casting.Skills(), "Şifa", &SkillCasting::Skill::Name)});
    co_await Await("the healing", [&] { return visit.session->Party().PartyMembers()[0].Hp > 300; });
    visit.Picture("party-healed");
    Companion::Session().Party().LeaveParty();
    co_await visit.Do("gone PartyHeader");
}

static Routine Tour(Visit& visit) {
    co_await visit.Enter("Yelvara", "deneme3", "sahil99");
    const PartyFamily& party = visit.session->Party();
    HudActions::Run(HudAction::PartyBoard);
    co_await visit.Do(R"(
        wait "Bestrin"
        tap btn_add
        tap edit_message
        type "Av arkadaşı"
        key Return
        picture party-board-entry
        tap btn_ok
        wait "Av arkadaşı"
        pause 0.3
        tap btn_01
        tap btn_party
        wait PartyMember1
        tap btn_adjust
        tap btn_priest
        tap btn_mage
        picture party-board-wanted
        tap btn_ok
        wait "Büy Rah"
        picture party-board
        tap btn_location
        picture party-board-zones
        tap group_location/str_List_3
        gone "Ondrec"
        tap btn_delete
        gone "Av arkadaşı"
        tap btn_close)");

    visit.realm.Do([](Realm::GameWorld& world) {
        world.Get<Realm::Parties>().Invite(*world.FindHero("Yelvara"), world.FindHero("Korhen"));
        world.FindHero("Korhen")->hp = 700;
    });
    co_await visit.Do("wait PartyMember2\ntap SettingsButton\nwait \"700/\"");
    co_await visit.Do("pause 1\ntap PartyMember2/Hit\nwait PartyMember2/Choice");
    // The wait for PartyMember2/Choice comes first, because the target is dereferenced here and
    // must exist.
    Check(TargetSelector::Current()->CurrentTarget()->DisplayName() == "Korhen", "a tap selects the member");
    co_await visit.Do(R"(
        press PartyMember2/Hit 1
        picture party-menu
        tap btn_chief
        tap "Evet"
        wait "Liderlik devredildi")");
    // The leader stands first in the list, so handing over the lead moves Korhen from place 2 to
    // place 0.
    co_await Await("the new leader", [&] { return party.PartyMembers()[0].Name == "Korhen"; });
    co_await visit.Do("picture party-bar\ntap CloseParty\ntap \"Evet\"\ngone PartyHeader");
    co_await HealAnotherPlayer(visit);
}

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "party_tour", ZoMobile::Driver::Tour);
}
