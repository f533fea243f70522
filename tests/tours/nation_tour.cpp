/*
 * Leads Tuvarin from clerk to clerk, each visit being one call of At with the clerk's prototype
 * and the script for the windows that open. A script closes its window before the next clerk is
 * addressed. Rebirth and the training clock need no clerk and are started by direct calls into the
 * client. The move to zone 31 comes last, since it takes him away from the clerks.
 */
#include "control/walking/sit_controller.h"
#include "login/loading/loading_screen.h"
#include "net/opcodes.h"
#include "realm/realm.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "tests/driver/visit.h"
#include "windows/character/self/rebirth_window.h"

// The king votes and rules; then he sees the clerks, the ranking, and what he can make of himself.

namespace ZoMobile::Driver {

namespace {

Routine At(Visit& visit, int prototype, const char* script) {
    // The talk is requested by prototype and not by a tap in the world, so neither camera nor
    // distance on screen matters. If no such NPC is nearby nothing is sent, and the script's first
    // wait is what fails.
    for (const auto& [id, npc] : visit.session->Nearby().NearbyNpcs())
        if (npc.ProtoId == prototype) visit.session->States().RequestNpcEvent(id);
    co_await visit.Do(script);
}

Routine Play(Visit& visit) {
    visit.StandAt("Tuvarin", {843, 4.8f, 496});
    co_await visit.Enter("Tuvarin", "deneme2", "cinar17");
    // More than five means at least six, as many as the different clerks addressed below; At
    // itself does not wait for them to appear.
    co_await Await("the clerks", [&] { return visit.session->Nearby().NearbyNpcs().size() > 5; });
    co_await At(visit, 1155, R"(
        wait "Ulusumuzun kralı Tuvarin"
        picture nation-official
        tap btn00
        wait "7.3  21:00"
        tap btn01
        tap edit_id
        type "Tuvarin"
        picture nation-nominate
        tap btn_ok
        wait "Aday gösterme kaydedildi."
        tap "Tamam"
        tap btn02
        wait list_board/Row0
        picture nation-board
        tap list_board/Row0
        wait "Pazarda vergi"
        tap "Vaat Yaz"
        tap edit_board
        type "Herkese bir at."
        picture nation-pledge
        tap "Panoya Yaz"
        wait "Vaadin panoya"
        tap "Tamam"
        tap btn_close
        tap btn03
        wait grp_slate_2
        picture nation-vote
        tap grp_slate_2/btn_vote
        tap btn_yes
        wait "Oyun Şevval adayına kaydedildi."
        tap "Tamam"
        tap btn_close)");
    co_await At(visit, 1156, R"(
        wait "Majesteleri"
        tap btn01
        wait "şimdi %12"
        picture nation-tariff
        tap "Tamam"
        told "%12 olarak"
        tap btn_close)");
    // The king's request must end in a refusal, so the window stays open and is left by btn_exit.
    co_await At(visit, 1159, R"(
        wait btn0_race_next
        tap btn0_race_next
        wait "Wrinkle Ormhal"
        picture nation-transfer
        tap btn_ok
        tap btn_yes
        told "Kral ulus"
        tap btn_exit)");
    co_await At(visit, 1158, R"(
        wait ZoTagChange/Input
        tap ZoTagChange/Input
        type "Bilge"
        tap Swatch7
        picture nation-tag
        tap Ok
        told "Tag değiştirildi: Bilge")");
    // The typed name is cleaned on the way: the hyphen goes, ı becomes i and ş becomes s, so
    // "Tuva-rış" must show up as "Tuvaris".
    co_await At(visit, 1157, R"(
        wait edit_id
        tap edit_id
        type "Tuva-rış"
        picture nation-name
        tap "Tamam"
        tap "Evet"
        wait "Tebrikler"
        tap "Tamam"
        gone edit_id
        wait "Tuvaris")");
    // Two ways to choose are tried: a row followed by btn_ok, refused for his level, and a second
    // tap on a row already selected, which closes the list.
    co_await At(visit, 1160, R"(
        wait "Ulu Kurt"
        tap "Ulu Kurt"
        tap btn_ok
        told "seviyen yetersiz"
        tap "Boz Kurt"
        picture nation-transform
        tap "Boz Kurt"
        gone list_monster)");

    ZoLevelRebirthWindow::ShowChoice();
    co_await visit.Do(
        "picture nation-choice\ntap btn_no\nwait rebirth_confirm\ntap rebirth_confirm\ntap btn_confirm\ntap "
        "btn_3_1\ntap "
        "btn_3_1\ntap btn_0_1\npicture nation-rebirth\ntap btn_save\nwait \"Rebirth yapilamadi\"\ntap "
        "btn_ok");
    // The realm turns the rebirth down, but what counts is the request it heard. Comparing the
    // whole list also proves that it was sent once, with the 2 in the second place after the
    // leading 7.
    Check(visit.realm.TakeHeard(WizClassChange) == std::vector<Bytes>{{7, 0, 2, 0, 0, 0}},
          "both points go to stamina");
    ZoLevelRebirthWindow::ShowChoice();
    co_await visit.Do("tap btn_yes\nwait \"sifirlandi\"\ntap btn_ok");

    PlayerSitController::Toggle();
    co_await visit.Do("wait \"00:00:02\"\npicture nation-training");
    // Toggle has no direction: the first call sat him down and started the clock, this one gets
    // him up again, so the two must stay paired.
    PlayerSitController::Toggle();
    co_await visit.Do("gone str_time");

    visit.realm.SendEverybody(31, {64, 5, 50});
    co_await Await("the war zone", [&] { return visit.session->Zones().SelectedZone() == 31; });
    co_await visit.Do("wait ZoPkRankTab");
    // The tab can already be there while the loading screen still covers it, and a tap needs it
    // uncovered.
    co_await Await("the end of loading", [] { return !ZoLoadingScreen::Visible(); });
    co_await visit.Do(
        "tap ZoPkRankTab\nwait reward0\npicture nation-ranking\ntap btn_close\ngone "
        "reward0");
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "nation_tour", ZoMobile::Driver::Play);
}
