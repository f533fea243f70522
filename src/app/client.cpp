#include "app/client.h"

#include "app/options.h"
#include "app/start_up.h"
#include "base/clock.h"
#include "base/deployment.h"
#include "base/files.h"
#include "base/settings.h"
#include "content/content_resources.h"
#include "engine/assets/asset_store.h"
#include "engine/draw/graphics.h"
#include "engine/platform/folders.h"
#include "engine/platform/input.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/scene.h"
#include "engine/sound/sound.h"

namespace ZoMobile {

static bool quitting = false;

Client::Client(Options& options) : pictures_(options.pictures) {
    quitting = false;
    Files::SetPersistentFolder(options.data.empty() ? AppFolder() : options.data);
    Settings::Open(Files::PersistentFolder() / "settings.json");
    auto deployment = options.deployment.empty() ? ProgramFolder() / "deployment.json" : options.deployment;
    if (!options.deployment.empty() || std::filesystem::exists(deployment)) Deployment::Open(deployment);

    Device::Use(&options.device);
    // Developers get no patches, so for them everything is built in.
    const bool developer = options.device.developer;
    AssetStore::Mount(options.content.empty() ? ProgramFolder() / (developer ? "assets.zip" : "built_in.zip")
                                              : options.content);
    ZoContentResources::UseStreamingRoot(developer ? ProgramFolder() / "streaming" : "");
    StartUp(StartPhase::BeforeWindow);
    window_ = std::make_unique<Window>(WindowOptions{.title = "ZoMobile",
                                                     .width = static_cast<int>(options.device.screenSize.x),
                                                     .height = static_cast<int>(options.device.screenSize.y),
                                                     .fullscreen = options.fullscreen,
                                                     .offscreen = options.offscreen});
    if (!options.offscreen) Sound::OpenSpeakers();

    StartUp(StartPhase::BeforeScenes);
    StartUp(StartPhase::BeforeFirstScene);
    Scenes::Load("Login");
    StartUp(StartPhase::AfterFirstScene);
}

Client::~Client() {
    FrameLoop::Quit();
    Settings::Save();
    FrameLoop::Reset();
    AssetStore::Reset();
}

bool Client::Frame() {
    bool open = window_->Pump();
    FrameLoop::Step();
    if (!pictures_.empty() && Input::KeyPressed(Key::F12))
        Graphics::SaveScreen(pictures_ / (Clock::LocalTime("%Y-%m-%d %H.%M.%S.%f") + ".png"));
    window_->Present();
    return open && !quitting;
}

void Client::Quit() { quitting = true; }

}  // namespace ZoMobile
