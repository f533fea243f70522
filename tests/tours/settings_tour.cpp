/*
 * Changes options by taps and reads the outcome back from the current performance options and the
 * music player. Options goes through the windows and leaves the preset to be chosen anew; Places
 * then runs twice, stepping the preset row until the wanted preset is current, closing the window
 * and taking pictures with the interface hidden. The runs share one session, so the second starts
 * from the preset and the place where the first ended.
 */
#include "actors/local_player.h"
#include "control/walking/camera_rig.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/scroll_view.h"
#include "engine/draw/passes/pipeline.h"
#include "music/bgm_player.h"
#include "quality/performance_settings.h"
#include "tests/driver/seen.h"
#include "tests/driver/visit.h"
#include "ui/ui_canvas.h"

// Through the three windows of settings, and to three places at the lowest and the highest preset.

namespace ZoMobile::Driver {

static const ZoPerformanceOptions& Chosen() { return ZoPerformanceSettings::Current(); }

/// The list scrolls there first.
static Routine TapRow(Visit& visit, std::string title) {
    // The window and the row are dereferenced straight away, so the performance window must be
    // open and hold a row object named exactly like the title.
    SceneObject& window = *FindSeen("ZoPerformanceWindow");
    const SceneObject& row = *window.FindBelow(title);
    auto& list = *window.GetBelow<ScrollView>();
    // Halted first, so that a scroll still under way can't carry the row away from the pixel
    // worked out below.
    list.Stop();
    // Rows further down have a lower, negative y, so the sign is turned. A row at y -540 gives the
    // offset 440, which leaves it 100 units below the top edge.
    list.SetOffset(-UiRect::Of(row)->GetPlace().position.y - 100);
    // The row's area on the screen is read a frame later, when the new offset has taken effect.
    co_await NextFrame();
    const Vec2 at = UiRect::Of(*row.Child("Value"))->ScreenArea().Center();
    const std::string step = "tap " + std::to_string(int(at.x)) + "," + std::to_string(int(at.y));
    co_await visit.Do(step);
}

static Routine Options(Visit& visit) {
    co_await visit.Do(
        "tap help\nwait btn_save\ntap btn_left_resolution\npicture settings-1-graphics\ntap menu_1\n"
        "wait btn_Sha\ntap btn_Sha\ntap menu_2\nwait btn_fxnpc_view\ntap menu_4\ntap btn_id_max\n"
        "tap menu_3\ntap btn_state_bgm_vol/TrackBar");
    // Changing single options takes the preset to Custom, so both are looked at together.
    Check(Chosen().nickFontSize == 20 && Chosen().preset == ZoPerformancePreset::Custom,
          "the options change");
    // The track has to be heard first; otherwise the silence awaited below could be met before the
    // music had begun, and the switch would prove nothing.
    co_await Await("the town's music", [] { return ZoBgmPlayer::Playing() == "hearth_and_stone.ogg"; });
    co_await visit.Do("tap btn_state_bgm");
    co_await Await("silence", [] { return ZoBgmPlayer::Playing().empty(); });
    co_await visit.Do(
        "tap btn_help\ntold \"Bu sekme mobilde yok.\"\ntap btn_questlist\ngone btn_save\ntold \"Sürmekte "
        "olan görev yok.\"\n"
        "tap help\ntap menu_5\nwait \"AYARLAR\"\npicture settings-2-panel\ntap \"Performans / FPS\"\n"
        "wait ZoPerformanceWindow\npicture settings-3-performance");
    // Remembered so that the check asks for a flip, whichever value bloom starts with.
    const bool bloom = Chosen().screenBloom;
    co_await TapRow(visit, "Parlama (Blur)");
    Check(Chosen().screenBloom != bloom, "a row far down the list");
    co_await TapRow(visit, "HD harita");
    visit.Picture("settings-4-ground");
    co_await visit.Do("tap \"Kaydet / Kapat\"\ngone ZoPerformanceWindow");
}

static Routine Places(Visit& visit, ZoPerformancePreset preset, std::string name) {
    co_await visit.Do("tap settings\ntap \"Performans / FPS\"\nwait ZoPerformanceWindow");
    // A preset that is already current needs no tap. Otherwise each tap moves it on, and the check
    // lets taps 0 to 3 through, so after four taps without a match the fifth round fails instead
    // of going round for ever.
    for (int taps = 0; Chosen().preset != preset; ++taps) {
        Check(taps < 4, "the presets come in turn");
        co_await TapRow(visit, "Genel profil");
    }
    co_await visit.Do("tap \"Kaydet / Kapat\"\ngone ZoPerformanceWindow");
    RenderPipeline::MostSamples = 4;  // as a device shows the presets
    const struct {
        const char* name;
        Vec3 at;
        float yaw;
    } places[] = {{"square", {817.5f, 4.8f, 510}, 0},
                  {"fields", {816, 5, 392}, 335},
                  {"harbour", {908, 4.8f, 496}, 70}};
    for (const auto& place : places) {
        Visit::Player().PlaceAt(place.at);
        Visit::View().SetYaw(place.yaw);
        // PlaceAt jumps at once; the view and the surroundings get a moment to follow before the
        // picture.
        co_await Seconds(1.5f);
        Canvas& hud = *ZoUiCanvas::Find();
        hud.SetEnabled(false);
        visit.Picture("settings-preset-" + std::string(place.name) + "-" + name);
        // Must come back on before the next call, whose first step taps a button of the interface.
        hud.SetEnabled(true);
    }
}

static Routine Tour(Visit& visit) {
    co_await visit.Enter();
    co_await Options(visit);
    co_await Places(visit, ZoPerformancePreset::Performance, "lowest");
    co_await Places(visit, ZoPerformancePreset::Quality, "highest");
}

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "settings_tour", ZoMobile::Driver::Tour);
}
