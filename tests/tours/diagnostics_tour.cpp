/*
 * Drives the client through its diagnostic windows as one chain of coroutines: Play enters the
 * world, then awaits Report, Record and SwitchEverything in turn. The first two act by scripts of
 * taps and typed texts, then compare the outcome with what the realm heard or what the clipboard
 * holds. The last works on the scene's objects directly, so the character must already stand in
 * the world.
 */
#include "actors/local_player.h"
#include "base/text.h"
#include "diagnostics/capture/recorder.h"
#include "diagnostics/section_test/sections.h"
#include "engine/platform/device.h"
#include "net/opcodes.h"
#include "quality/performance_manager.h"
#include "realm/realm.h"
#include "tests/driver/seen.h"
#include "tests/driver/visit.h"
#include "ui/hud_actions.h"

// Sends a support report, records a capture and copies its report, and switches the town off piece by piece.

namespace ZoMobile::Driver {

namespace {

Routine Report(Visit& visit) {
    co_await visit.Do(R"(
        tap img_Reporter
        tap btn_bot
        tap edit_subject
        type " Bot var "
        tap edit_message
        type "Surda"
        tap btn_report
        wait "Rapor sunucuya gönderildi."
        tap edit_subject
        type "Kapıda takılıyorum"
        tap edit_message
        type "Batı kapısından geçerken oyun donuyor."
        tap btn_report
        wait "Rapor için 30 saniye bekle."
        wait "SetPass"
        gone "Draw: --"
        picture diagnostics-support)");
    // Both texts follow their lengths, low byte first. The subject was typed with a space at
    // either end, nine characters, but seven are expected: the client has to trim it.
    const Bytes report{0xBB, 1, 7, 0, 'B', 'o', 't', ' ', 'v', 'a', 'r', 5, 0, 'S', 'u', 'r', 'd', 'a'};
    // Asking for exactly one also rejects a doubled packet within the same batch. The second
    // report has other texts and cannot add to this count.
    co_await Await("the report",
                   [&] { return std::ranges::count(visit.realm.TakeHeard(Varlock), report) == 1; });
}

Routine Record(Visit& visit) {
    co_await visit.Do(R"(
        tap OpenFpsDiagnostics
        wait "Henüz kayıt yok.")");
    // What is told has the same words as these buttons, so they are found by their names.
    auto tap = [&](const char* button) {
        // Looked up at the moment of the tap, so the window with the button has to be open by
        // then.
        const Vec2 place = PlaceOf(button);
        return visit.Do(fmt::format("tap {},{}", int(place.x), int(place.y)));
    };
    co_await tap("30 sn kaydet");
    co_await visit.Do(R"(
        gone FPSDiagnostics
        pause 1)");
    HudActions::Run(HudAction::Performance);
    co_await visit.Do("wait \"Kaydet / Kapat\"");
    co_await tap("FPS test kutusu");
    co_await visit.Do(R"(
        tap "Bitir / sonucu göster"
        wait "ZO FPS TEŞHİSİ"
        tap "Son ölçümü referans al"
        wait "Referans kaydedildi."
        picture diagnostics-capture
        drag ReportScroll 0,150
        tap "Raporu kopyala"
        wait "Rapor panoya kopyalandı.")");
    const std::string copied = Device::Current().Clipboard();
    Check(copied == ZoPerformanceRecorder::LastReport(), "the clipboard lacks the report");
    Check(!ContainsIgnoringCase(copied, "deneme") && !ContainsIgnoringCase(copied, "liman42"),
          "the report tells of the account");
}

/// The steps of the section test, without its minutes of measuring.
Routine SwitchEverything() {
    const Vec3 place = Visit::At();
    Sections sections;
    AddObjectSections(sections, Visit::Player().Owner().InScene(), ZoPerformanceManager::Instance()->Owner());
    for (const Section& section : sections) {
        // One section is off at a time, and a frame passes before it returns, so that the client
        // really runs without it.
        section.Off();
        co_await NextFrame();
        section.On();
    }
    co_await NextFrame();
    // Catches a fall through ground that was switched off: from a height of 4.8 the character must
    // still be above 3.8, and less than a metre aside.
    Check(PlanarDistance(Visit::At(), place) < 1 && Visit::At().y > place.y - 1, "the character was moved");
}

Routine Play(Visit& visit) {
    co_await visit.Enter();
    co_await Report(visit);
    co_await Record(visit);
    co_await SwitchEverything();
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "diagnostics_tour", ZoMobile::Driver::Play);
}
