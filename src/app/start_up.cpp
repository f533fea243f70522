/*
 * Holds the start-up work of the whole program as one table of hooks, each with a phase, a name
 * for the log and a function. The client's constructor calls StartUp four times, once for each
 * phase, with the opening of the window and the loading of the login scene in between. Several
 * classes appear more than once: they reset their static state in an early phase and start in a
 * later one. A hook that fails is logged, and the others still run.
 */
#include "app/start_up.h"

#include "app/hud_list.h"
#include "app/keyboard_area.h"
#include "app/wiring.h"
#include "app/world_client.h"
#include "base/log.h"
#include "catalogs/items/item_rules.h"
#include "catalogs/lazy_table.h"
#include "character/legacy/legacy_rig.h"
#include "content/apk_version.h"
#include "content/async_cache.h"
#include "core/background_keep_alive.h"
#include "core/multi_client.h"
#include "core/picture_in_picture.h"
#include "core/ui_refresh.h"
#include "diagnostics/capture/recorder.h"
#include "diagnostics/section_test/fps_probe.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/drawing.h"
#include "engine/physics/physics.h"
#include "engine/platform/device.h"
#include "engine/platform/fullscreen.h"
#include "engine/platform/screen_keep_awake.h"
#include "engine/sound/sound.h"
#include "login/loading/loading_screen.h"
#include "login/login_scene.h"
#include "login/patch/patch_gate.h"
#include "music/bgm_player.h"
#include "quality/automatic/hd_auto.h"
#include "quality/automatic/render_scale.h"
#include "quality/display_refresh.h"
#include "quality/map_quality.h"
#include "quality/performance_settings.h"
#include "quality/visual_sizes.h"
#include "ui/layout/uif_atlas.h"
#include "ui/register.h"
#include "voice/voice_manager.h"
#include "windows/items/timed/temp_item_list.h"
#include "windows/social/hub/manager.h"
#include "world/atmosphere/zone_profile.h"
#include "world/entities/register.h"
#include "world/entities/states/ghost_renderer.h"
#include "world/entities/town/clan_flags.h"
#include "world/entities/town/statues.h"
#include "world/register.h"
#include "world/terrain/fast/ground_fast.h"
#include "world/terrain/terrain_hd.h"
#include "world/terrain/under_water.h"

namespace ZoMobile {

/// Players' logs keep warnings and errors only.
struct ZoLogCost {
    // Runs as the first hook of the first phase, so the level holds for what the later hooks log.
    // It needs the device to be in use already, which the client sees to before that phase.
    static void Apply() {
        Log::SetLowestLevel(Device::Current().developer ? LogLevel::Info : LogLevel::Warning);
    }
};

namespace {

// The function is a plain pointer, so a row can hold a static method, a free function or a lambda
// without captures. The lambdas in the table wrap calls that could not stand there directly, such
// as the one that passes on the version code.
struct Hook {
    StartPhase phase;
    const char* name;
    void (*run)();
};

// Within a phase the rows run from top to bottom, so their order matters as much as their phase.
// Resets stand before scenes because static state outlives a client, and a second one in the same
// process must not start with what the first left. What the login scene needs, its own
// registration included, must stand no later than BeforeFirstScene, as the scene is loaded right
// after it. Patches take three steps: BeginAhead before the window, GoOnAhead before the first
// scene and Bootstrap after it.
constexpr Hook hooks[] = {
    {StartPhase::BeforeWindow, "log", ZoLogCost::Apply},
    {StartPhase::BeforeWindow, "pictures and models", Drawing::Register},
    {StartPhase::BeforeWindow, "app version", [] { ZoApkVersion::Set(Device::Current().versionCode); }},
    {StartPhase::BeforeWindow, "patches", ZoPatchGate::BeginAhead},
    {StartPhase::BeforeWindow, "login pictures", PrepareLoginPictures},

    {StartPhase::BeforeScenes, "keep awake", ZoScreenKeepAwake::ResetStatics},
    {StartPhase::BeforeScenes, "keep alive", ZoBackgroundKeepAlive::ResetStatics},
    {StartPhase::BeforeScenes, "quality", ZoPerformanceSettings::ResetStatics},
    {StartPhase::BeforeScenes, "ground detail", ZoHdAuto::ResetStatics},
    {StartPhase::BeforeScenes, "render scale", RenderScaleControl::ResetSmooth},
    {StartPhase::BeforeScenes, "map quality", ZoMapQuality::ResetStatics},
    {StartPhase::BeforeScenes, "atmospheres", ZoneVisualProfile::ResetStatics},
    {StartPhase::BeforeScenes, "sizes", ZoVisualSizeSettings::ResetStatics},
    {StartPhase::BeforeScenes, "reminders", ZoTempItemListWindow::ResetStatics},
    {StartPhase::BeforeScenes, "display", ZoDisplayRefresh::ResetStatics},
    {StartPhase::BeforeScenes, "fast ground", ZoGroundFast::Register},
    {StartPhase::BeforeScenes, "high-detail ground", ZoTerrainHd::Bootstrap},
    {StartPhase::BeforeScenes, "under water", UnderWater::Bootstrap},
    {StartPhase::BeforeScenes, "layout pictures", ZoUifAtlas::Reset},
    {StartPhase::BeforeScenes, "social hub", SocialHubManager::ResetStatics},
    {StartPhase::BeforeScenes, "tables", LazyTables::ResetAll},
    {StartPhase::BeforeScenes, "party voice", PartyVoiceManager::ResetStatics},
    {StartPhase::BeforeScenes, "captures", ZoPerformanceRecorder::ResetStatics},
    {StartPhase::BeforeScenes, "section test", ZoDeviceFpsProbe::ResetStatics},
    {StartPhase::BeforeScenes, "ghosts", ZoGhostRenderer::ResetStatics},
    {StartPhase::BeforeScenes, "content", ZoContentResources::Reset},
    {StartPhase::BeforeScenes, "assets", ZoAsyncResourceCache::Reset},

    {StartPhase::BeforeFirstScene, "sounds", Sound::Register},
    {StartPhase::BeforeFirstScene, "colliders", RegisterPhysics},
    {StartPhase::BeforeFirstScene, "windows", RegisterUi},
    {StartPhase::BeforeFirstScene, "world", RegisterWorld},
    {StartPhase::BeforeFirstScene, "actors", RegisterEntities},
    {StartPhase::BeforeFirstScene, "older figures", RegisterLegacyRig},
    {StartPhase::BeforeFirstScene, "clients' worlds", FurnishWorlds},
    {StartPhase::BeforeFirstScene, "hooks", WireFloors},
    {StartPhase::BeforeFirstScene, "items", [] { ItemRules::UseTable(); }},
    {StartPhase::BeforeFirstScene, "drawing", Drawing::Start},
    {StartPhase::BeforeFirstScene, "canvases", StartCanvases},
    {StartPhase::BeforeFirstScene, "patches", ZoPatchGate::GoOnAhead},
    {StartPhase::BeforeFirstScene, "login scene", RegisterLoginScene},
    {StartPhase::BeforeFirstScene, "clients", [] { ZoMultiClient::Ensure(); }},
    {StartPhase::BeforeFirstScene, "keep alive", ZoBackgroundKeepAlive::Bootstrap},
    {StartPhase::BeforeFirstScene, "small window", ZoAndroidPictureInPicture::Bootstrap},

    {StartPhase::AfterFirstScene, "patches", ZoPatchGate::Bootstrap},
    {StartPhase::AfterFirstScene, "loading screen", ZoLoadingScreen::Bootstrap},
    {StartPhase::AfterFirstScene, "keyboard", ShowKeyboardArea},
    {StartPhase::AfterFirstScene, "full screen", ZoFullscreen::Boot},
    {StartPhase::AfterFirstScene, "social hub", SocialHubManager::Bootstrap},
    {StartPhase::AfterFirstScene, "music", ZoBgmPlayer::Bootstrap},
    {StartPhase::AfterFirstScene, "party voice", PartyVoiceManager::Bootstrap},
    {StartPhase::AfterFirstScene, "clan flags", ZoHavelmereClanFlags::Bootstrap},
    {StartPhase::AfterFirstScene, "statues", ZoHavelmereStatues::Bootstrap},
    {StartPhase::AfterFirstScene, "HUD", ListHudParts},
    {StartPhase::AfterFirstScene, "canvases after a resize", ZoUiRefreshOnResize::Bootstrap},
};

}  // namespace

// Goes through the whole table on each call. For BeforeWindow it runs the five rows from "log" to
// "login pictures" and steps over the rest. It keeps no record of what has run, so calling it
// twice with one phase runs those hooks twice.
void StartUp(StartPhase phase) {
    for (const Hook& hook : hooks) {
        // Rows are picked by phase and not by position, so the blocks in the table are there for
        // the reader; only the order among rows of the same phase has an effect.
        if (hook.phase != phase) continue;
        // The try stands inside the loop, so a failure ends just its own hook: if "music" throws,
        // "party voice" still runs. A later hook can therefore not rely on an earlier one having
        // succeeded. Something thrown that is not a std::exception passes through and ends the
        // client's constructor.
        try {
            hook.run();
        } catch (const std::exception& error) {
            // Logged as an error, so it also appears in players' logs, which start at warnings.
            // The phase is not part of the line, and some names stand in several phases, "patches"
            // in three and "social hub" in two, so the error's text has to tell which step it was.
            Log::Error("ZOMOBILE_START: {}: {}", hook.name, error.what());
        }
    }
}

}  // namespace ZoMobile
