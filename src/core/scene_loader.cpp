/*
 * Loads a scene by name, opening its content bundle first when the scene cannot be loaded yet. A
 * world waits until no other world is loading; then the scene is read in beside the existing ones,
 * the caller's callback runs, and a single load unloads what it replaces. The caller's progress
 * function hears of each load, while the shared events stay silent about a world that nobody waits
 * for.
 */
#include "core/scene_loader.h"

#include "base/numbers.h"
#include "content/content_resources.h"
#include "core/multi_client.h"

namespace ZoMobile {

Event<const std::string&> ZoSceneLoader::OnWorldLoading, ZoSceneLoader::OnWorldActivated;
Event<ZoSceneLoader::Step, float, const std::string&> ZoSceneLoader::OnProgress;
Event<const std::string&> ZoSceneLoader::OnFailed;

static Routine OpenBundleOf(std::string scene, ZoSceneLoader::Progress progress, bool shown) {
    auto bundle = ZoContentResources::FindSceneBundle(scene);
    if (!bundle) co_return;
    static const std::string Opening = "Harita paketi açılıyor";
    auto show = [shown](float part) {
        if (shown) ZoSceneLoader::OnProgress(ZoSceneLoader::Step::OpeningBundle, part, Opening);
    };
    progress(0.05f, Opening);
    show(0);
    co_await ZoContentResources::EnsureBundleAsync(*bundle, show);
}

/// One world comes at a time: their objects ask who is on the way.
struct Turn {
    static inline bool taken = false;
    // Tells the holder from a load that ends while still waiting, which must not give away
    // another's turn.
    bool mine = false;
    void Take() { taken = mine = true; }
    ~Turn() {
        if (mine) taken = false;
    }
};

/// Behind the login page nobody waits for a client's next world.
static bool SomebodyWaits(LoadMode mode) {
    return mode == LoadMode::Single || !ZoMultiClient::HasRetainedWorlds() ||
           ZoMultiClient::Instance()->Foreground();
}

Routine ZoSceneLoader::Load(std::string scene, LoadMode mode, Progress progress,
                            std::function<void()> activated) {
    if (!progress) progress = [](float, const std::string&) {};
    // Read before the first wait, so clients that come or go during the load do not change what is
    // unloaded at the end.
    bool besideClients = ZoMultiClient::HasRetainedWorlds();
    bool world = scene.starts_with("World_"), announced = world && SomebodyWaits(mode);
    // The loading screen may be showing another client's way.
    const bool shown = announced || !world;
    auto fail = [&](const std::string& reason) {
        progress(0, reason);
        if (shown) OnFailed(reason);
    };
    if (announced) OnWorldLoading(scene);
    // Lives until the routine ends, so a failed load passes the turn on as well.
    Turn turn;
    while (world && Turn::taken) co_await NextFrame();
    // Nothing is awaited between finding the turn free and taking it, so no other waiting routine
    // gets in between.
    if (world) turn.Take();

    if (!Scenes::CanLoad(scene) && ZoContentResources::Ready()) {
        co_await OpenBundleOf(scene, progress, shown);
        // Without an error text the check below still catches the missing scene and gives its own
        // reason.
        if (!Scenes::CanLoad(scene) && !ZoContentResources::Error().empty()) {
            fail(ZoContentResources::Error());
            co_return;
        }
    }
    if (!Scenes::CanLoad(scene)) {
        fail("Harita paketi hazır değil: " + scene);
        co_return;
    }

    // What it replaces goes last: whoever waits here may be among that.
    SceneLoad load = Scenes::LoadAsync(scene, LoadMode::Additive);
    constexpr float Ready = 0.9f;
    while (!load.Done()) {
        // Loading progress of 0.9 already counts as full: 0.45 is shown as 0.5, and 0.95 is held
        // at 1.
        float part = Clamp01(load.Progress() / Ready);
        progress(part, "Harita yükleniyor");
        if (shown) OnProgress(Step::ReadingScene, part, "Harita yükleniyor");
        co_await NextFrame();
    }
    Ref<Scene> loaded = load.Result();
    if (!loaded) {
        fail("Harita paketi hazır değil: " + scene);
        co_return;
    }
    progress(1, "Hazır");
    if (announced) OnWorldActivated(scene);
    if (activated) activated();
    if (mode == LoadMode::Additive) co_return;
    for (Scene* old : Scenes::All())
        if (loaded != old && (!besideClients || old->Name() == "Login")) Scenes::Unload(*old);
}

}  // namespace ZoMobile
