/*
 * Plays a clan's leader from managing the members to leaving the clan. Two scripts work on the
 * clan page, and between them the session's clan data is checked for results that the page does
 * not spell out. The rows btn_selected0 to btn_selected3 stand for the members in order, so
 * removing, appointing and handing over depend on who is in which row at that moment.
 */
#include "session/party/clan.h"
#include "session/session.h"
#include "tests/driver/visit.h"
#include "ui/hud_actions.h"

// Runs a clan: roster, ranks, memo, notice and points.

namespace ZoMobile::Driver {

static Routine Tour(Visit& visit) {
    co_await visit.Enter();
    // A reference to the session's live data, so the later checks see what the scripts have
    // changed.
    const ClanFamily& clan = visit.session->Clan();
    HudActions::Run(HudAction::Clan);
    // The member in row 3 is removed before the one in row 2 is promoted, which leaves the rows
    // above unchanged. A donation is saved in two taps: the first asks to press again, and the
    // second follows after a pause of 0.8.
    co_await visit.Do(R"(
        wait "Halvard"
        tap btn_selected3
        tap btn_Clan_party
        wait "çevrimdışı"
        picture clan-page
        tap btn_clan_remove
        picture clan-question
        tap btn_purge_ok
        gone "Halvard"
        tap btn_selected2
        tap btn_clan_appoint
        tap btn_purge_ok
        tap btn_clan_memo
        type "Kapıdayım"
        key Return
        picture clan-memo
        tap btn_memo_ok
        wait "Memo güncellendi"
        tap btn_clan_notice
        type " Geç kalmayın."
        picture clan-notice
        tap btn_notice_ok
        wait "Geç kalmayın"

        tap btn_clan_point
        tap edit_point
        type "1500"
        key Return
        tap btn_save
        wait "tekrar bas"
        picture clan-donation
        pause 0.8
        tap btn_save
        wait "sunucuda doğrulandı"
        wait "18.800"
        tap btn_cancel
        tap btn_clan_save
        picture clan-points
        tap btn_list
        wait "12.000"
        picture clan-donors
        tap btn_confirm
        tap btn_clan_save
        tap btn_method
        pause 0.3
        picture clan-method
        tap btn_autosave
        tap btn_confirm)");
    // The script ends with the tap itself, so the new method has to be awaited before going on.
    co_await Await("the other method", [&] { return clan.ClanPointMethod() == 0; });
    Check(clan.ClanMembers()[2].DutyCode == ClanDuty::ViceChief, "the officer was appointed");
    // Leadership goes to row 1 first. Only then does the hero choose its own row 0, where removing
    // turns into the question about leaving.
    co_await visit.Do(R"(
        tap btn_selected1
        tap btn_clan_transfer
        tap btn_purge_ok
        wait "liderliği devredildi"
        tap btn_selected0
        tap btn_clan_remove
        wait "Klandan ayrılmak"
        tap btn_purge_ok
        wait "Klandan ayrıldın"
        gone "Ondrec"
        picture clan-none)");
}

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "clan_tour", ZoMobile::Driver::Tour);
}
