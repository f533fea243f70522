/*
 * Brings the whole client up in its constructor, runs it one frame at a time and takes it down in
 * its destructor. The constructor first settles folders, settings, deployment and certificates,
 * then the device and the assets, and opens the window between the first two start-up phases. The
 * login scene loads between the last two. Frame is then called until it returns false, which a
 * closed window or Quit brings about.
 */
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
#include "engine/draw/passes/graphics_time.h"
#include "engine/platform/input.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/scene.h"
#include "engine/sound/sound.h"
#include "net/certificates.h"
#include "ui/window_frame.h"

namespace ZoMobile {

static bool quitting = false;

// The device is a member of the options, so these must outlive the client: its address stays in
// use until the destructor clears it.
Client::Client(Options& options) : Client(options, options.device) {}

Client::Client(const Options& options, Device& device) : pictures_(options.pictures) {
    // The flag is static and outlives a client, so without this a second client in the same
    // process would end after its first frame.
    quitting = false;
    // Must come before the settings are opened, since their path is built from this folder.
    Files::SetPersistentFolder(options.data.empty() ? device.DataFolder() : options.data);
    Settings::Open(Files::PersistentFolder() / "settings.json");
    // A file named in the options wins; the device is asked for its text only when none is named,
    // and may have none.
    if (!options.deployment.empty())
        Deployment::Open(options.deployment);
    else if (auto text = device.DeploymentText())
        Deployment::Use(*text);
    Deployment::Check();
    Certificates::Use(device.CertificateStore());

    // From here on Device::Current can answer, which hooks of the first phase need for the log
    // level and the version code.
    Device::Use(&device);
    // Developers get no patches, so for them everything is built in.
    const bool developer = device.developer;
    AssetStore::Mount(options.content.empty()
                          ? device.AssetFolder() / (developer ? "assets.zip" : "built_in.zip")
                          : options.content);
    ZoContentResources::UseStreamingRoot(developer ? device.AssetFolder() / "streaming" : "");
    StartUp(StartPhase::BeforeWindow);
    window_ = std::make_unique<Window>(WindowOptions{.title = "ZoMobile",
                                                     .width = static_cast<int>(device.screenSize.x),
                                                     .height = static_cast<int>(device.screenSize.y),
                                                     .fullscreen = options.fullscreen,
                                                     .offscreen = options.offscreen});
    if (!options.offscreen) Sound::OpenSpeakers();
    WindowFrame::AwaitsPictures = true;

    StartUp(StartPhase::BeforeScenes);
    StartUp(StartPhase::BeforeFirstScene);
    // Hooks of the phase before have registered the login scene by now, so that it can be loaded
    // by name.
    Scenes::Load("Login");
    StartUp(StartPhase::AfterFirstScene);
}

Client::~Client() {
    FrameLoop::Quit();
    // Saved after FrameLoop::Quit, so that settings changed while quitting are kept as well.
    Settings::Save();
    FrameLoop::Reset();
    AssetStore::Reset();
    window_.reset();
    Device::Use(nullptr);
}

bool Client::Frame() {
    // The answer is held until the end, so the frame in which the window closes is still stepped
    // and presented.
    bool open = window_->Pump();
    FrameLoop::Step();
    GraphicsTime::EndFrame();
    // Without a folder for pictures F12 does nothing. The picture is taken once the frame has
    // ended and before it is presented.
    if (!pictures_.empty() && Input::KeyPressed(Key::F12))
        Graphics::SaveScreen(pictures_ / (Clock::LocalTime("%Y-%m-%d %H.%M.%S.%f") + ".png"));
    window_->Present();
    return open && !quitting;
}

void Client::Quit() { quitting = true; }

}  // namespace ZoMobile
