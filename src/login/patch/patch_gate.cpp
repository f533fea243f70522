/*
 * Takes the app from its start to mounted content. The static methods let the downloader begin
 * before the component exists; Run then attaches to its events, builds a view only if the content
 * is not ready yet, and settles the question of a newer app before patching. The downloader
 * reports through Finish, which starts MountContent, and mounting_ keeps a second mount from
 * starting meanwhile.
 */
#include "login/patch/patch_gate.h"

#include "base/log.h"
#include "content/content_resources.h"
#include "content/patch_config.h"
#include "content/patch_downloader.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "login/patch/patch_view.h"

namespace ZoMobile {

static Ref<ZoPatchGate> instance;

// Defined here because the header only declares ZoPatchView, and destroying view_ needs the whole
// type.
ZoPatchGate::ZoPatchGate() = default;
ZoPatchGate::~ZoPatchGate() = default;

/// A version that is not known is never too old.
static bool MayBeTooOld() { return ZoApkVersion::Current() != ZoApkVersion::Unknown; }

/// Developers play without a patch server.
static bool Patches() { return ZoPatchConfig::Current().checkOnStartup && !Device::Current().developer; }

void ZoPatchGate::BeginAhead() {
    // With a known app version the check waits, since Run first has to ask whether the app itself
    // must be replaced.
    if (Patches() && !MayBeTooOld()) ZoPatchDownloader::Instance().BeginCheckAndPatch();
}

void ZoPatchGate::GoOnAhead() { ZoPatchDownloader::Instance().Step(); }

void ZoPatchGate::Bootstrap() {
    if (!instance) instance = &Scenes::MakePersistent("ZoPatchGate").Add<ZoPatchGate>();
}

bool ZoPatchGate::LoginReady() { return ZoContentResources::Ready() || Device::Current().developer; }

void ZoPatchGate::OnStarted() {
    if (Patches()) Start(Run());
}

// The downloader advances only when stepped; before this component runs, GoOnAhead does the same.
void ZoPatchGate::OnFrame() { ZoPatchDownloader::Instance().Step(); }

Routine ZoPatchGate::Run() {
    auto& downloader = ZoPatchDownloader::Instance();
    // Attached before the Step below, so that nothing it reports is missed. There is no view at
    // that point, hence the test.
    Listen(downloader.ProgressChanged, [this](const ZoPatchProgress& progress) {
        if (view_) view_->Present(progress);
    });
    Listen(downloader.Finished, [this](bool done, const std::string& code) { Finish(done, code); });
    // Mostly the content is up to date, and that is known before there is anything to see.
    BeginAhead();
    downloader.Step();
    if (LoginReady()) co_return;

    view_ = std::make_unique<ZoPatchView>(Owner(), [this] { Retry(); });

    view_->SetShown(ZoPatchConfig::Current().blockLoginUntilPatched);
    if (MayBeTooOld()) {
        co_await OfferNewerApp();
        if (!appTooOld_) downloader.BeginCheckAndPatch();
    } else if (downloader.IsReady()) {
        // Ready, yet LoginReady said no: the content is either still being mounted or could not
        // be.
        mounting_ ? view_->ShowMounting() : view_->ShowMountError();
    } else {
        view_->Present(downloader.Progress());
    }
}

Routine ZoPatchGate::OfferNewerApp() {
    ZoApkOffer offer;
    co_await CheckApk(offer);
    if (!offer.newer) co_return;
    // Kept in the object because the button opens it later, possibly after this routine has ended.
    appPage_ = offer.url;
    if (offer.required) {
        ShowRequiredApp(std::to_string(offer.latest));
        co_return;
    }
    bool later = false;
    view_->ShowAppUpdate(
        std::to_string(offer.latest), [this] { Device::Current().OpenAddress(appPage_); },
        [&later] { later = true; });
    // Opening the download page does not end the wait; patching begins only once the player puts
    // the update off.
    co_await Until([&later] { return later; });
}

void ZoPatchGate::ShowRequiredApp(const std::string& latest) {
    appTooOld_ = true;
    if (view_) view_->ShowAppUpdate(latest, [this] { Device::Current().OpenAddress(appPage_); });
}

void ZoPatchGate::Finish(bool done, const std::string& code) {
    if (done && !mounting_) Start(MountContent());
    if (!done && code == ApkTooOldMessage) {
        // An address from an earlier app check is kept. The required version is not known here, so
        // a question mark stands in its place.
        if (appPage_.empty()) appPage_ = ZoApkVersion::SafeUrl("");
        ShowRequiredApp("?");
    }
}

Routine ZoPatchGate::MountContent() {
    mounting_ = true;
    // Tested anew after each wait: Run may create the view while the mount is under way.
    if (view_) view_->ShowMounting();
    co_await ZoContentResources::Mount();
    mounting_ = false;
    if (!ZoContentResources::Ready()) {
        Log::Warn("ZOMOBILE_PATCH_MOUNT: {}", ZoContentResources::Error());
        if (view_) view_->ShowMountError();
        co_return;
    }
    if (!view_) co_return;
    view_->ShowReady();
    co_await view_->FadeOut();
    // Only after the fade has ended, because FadeOut works on the view that this destroys.
    view_ = nullptr;
}

void ZoPatchGate::Retry() {
    auto& downloader = ZoPatchDownloader::Instance();
    // Pressing again must not start a second mount or download, and neither helps an app that is
    // too old.
    if (mounting_ || appTooOld_ || downloader.IsRunning()) return;
    // What could not be opened has been damaged, and is looked for and fetched again.
    if (downloader.IsReady() && ZoPatchLocalState::LocalContentVersion() != 0)
        Start(MountContent());
    else
        downloader.BeginCheckAndPatch();
}

}  // namespace ZoMobile
