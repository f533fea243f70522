#include "engine/draw/pictures.h"
#include "realm/realm.h"
#include "session/events/gm_panel.h"
#include "session/session.h"
#include "tests/driver/visit.h"

// The game master gives coins, confirms an order, switches an event, and is sent an address that is no
// picture's.

namespace ZoMobile::Driver {

namespace {

Routine Play(Visit& visit) {
    co_await visit.Enter("Yelvara", "deneme3", "sahil99");
    co_await visit.Do(R"(
        tap GmPanelButton
        wait gm_toggle
        picture gm-players
        tap gm_search_text
        type "Korhen"
        key Return
        wait "1/1"
        tap gm_toggle
        wait "Gildra ver"
        pause 0.8
        tap gm_toggle
        wait "Gildra verildi."
        wait "Gönder"
        picture gm-player)");

    // The question is about the row that was pressed, wherever the panel has gone since.
    co_await visit.Do(
        "tap \"Gönder\"\nwait \"Korhen meydana gönderilsin mi?\"\ntap btn_Section_5\ntap btn_yes\nwait "
        "\"Korhen meydanda.\"");
    co_await visit.Do(R"(
        tap str_Category_1
        wait "Sınır Savunması"
        tap gm_toggle
        wait "[ACIK]"
        picture gm-events)");

    visit.session->GmPanel().OnGmPanelScreenshot(1, "Korhen", "file:///etc/hostname");
    co_await visit.Do("wait \"alinamadi (HTTP 0)\"\ntap gm_shot\ngone gm_shot");

    const Bytes png = WritePng(4, 3, Bytes(4 * 3 * 4, 200));
    visit.realm.Patches().Publish("shot.png", std::string(AsText(png)));
    visit.session->GmPanel().OnGmPanelScreenshot(2, "Korhen", visit.realm.Patches().Address() + "shot.png");
    co_await visit.Do(
        "wait \"kapatmak icin dokun\"\npicture gm-shot\ntap gm_shot\ntap btn_exit\ngone GmPanel");
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "gm_tour", ZoMobile::Driver::Play);
}
