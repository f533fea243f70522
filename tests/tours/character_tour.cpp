/*
 * Walks through the character page and its neighbours in two long scripts, with checks of the
 * session's data and realm events between them. The first script spends points, then visits
 * friends, titles and achievements, and closes the page. After that a creature is killed in the
 * realm to raise the achievement banner, and the second script inspects another player, whose data
 * is requested through the session. The steps build on one another, so a changed order needs
 * changed waits.
 */
#include "realm/realm.h"
#include "session/nearby/nearby.h"
#include "session/party/party.h"
#include "session/self/achievements.h"
#include "session/self/self.h"
#include "session/session.h"
#include "tests/driver/visit.h"

// Spends points, keeps friends, wears a title, earns an achievement and looks at a neighbour.

namespace ZoMobile::Driver {

static Routine Tour(Visit& visit) {
    co_await visit.Enter();
    // The perk reset has to be tapped twice: the first tap brings the request to confirm, and
    // after a pause of 0.8 the second one carries it out. The friend is added and deleted again,
    // so the list ends as it began. The achievement from section 4 is started as a challenge
    // before the kill below.
    co_await visit.Do(R"(
        wait "Lv 2"
        picture character-burning
        key U
        wait CharacterPage
        picture character-state
        tap StatTouch_STR
        tap AddTen
        wait "3 puan sunucuda"
        picture character-points
        tap btn_perks
        tap bonus2/btn_plus
        pause 0.4
        tap btn_reset_perks
        wait "Onay icin"
        picture character-perks
        pause 0.8
        tap btn_reset_perks
        tap back_character_page

        tap btn_friends
        wait "Ondrec"
        tap btn_add
        type "Bestrin"
        key Return
        picture character-friend-prompt
        tap box/Ekle
        wait "listene eklendi"
        tap base_friend2
        picture character-friends
        tap Btn_Delete
        tap "Evet"
        wait "listeden silindi"

        tap btn_title
        wait "Can Yoldaşı"
        tap group_title_1/Img_None_0
        tap group_title_1/Img_None_1
        tap btn_apply
        wait "özellikler uygulandı"
        picture character-titles
        gone ACS_SocialStatus
        tap btn_achieve_list
        wait "saat"
        picture character-achievements
        tap btn_Section_0
        tap AchieveRow0/btn_RewardItem
        wait "Ödül verildi"
        tap AchieveRow1/btn_open
        tap AchieveRow3/btn_open
        picture character-achievement-list
        tap btn_Section_4
        tap Area_Icon
        tap "Evet"
        wait "meydan okuma sürüyor"
        tap btn_exit
        key U
        gone ZoTitleWindowPage)");
    // AddTen asks for ten points, but just three were left to give: 65 + 3 = 68.
    Check(visit.session->Self().SelfInfo().Strength == 68, "three points went into strength");
    Check(visit.session->Achievements().Titles().CoverTitleId == 2, "the title is worn");

    visit.realm.Do([](Realm::GameWorld& world) {
        // The cast passes over beings that are not creatures, and the return ends the search after
        // the first one of type 0. If there is none, nothing is hit and the wait for the banner
        // fails.
        for (auto [id, being] : world.Everybody())
            if (auto* creature = dynamic_cast<Realm::Creature*>(being); creature && creature->type == 0)
                return world.Hit(*world.FindHero("Selvora"), *creature, 1'000'000, false);
    });
    co_await visit.Do("wait AchieveBanner\npicture character-banner");

    // Takes the first player in the list, so at least one neighbour must be near.
    visit.session->Party().RequestPlayerViewInfo(visit.session->Nearby().NearbyPlayers().begin()->first);
    co_await visit.Do(R"(
        wait btn_view_perks
        tap btn_view_perks
        picture character-inspection
        tap btn_back_view
        tap ViewInfo/4
        picture character-inspected-item)");
}

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "character_tour", ZoMobile::Driver::Tour);
}
