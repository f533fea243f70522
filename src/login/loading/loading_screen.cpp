/*
 * Runs the loading screen from the start of a world load until the world can be seen. Events of
 * the scene loader move it through the stages Bundle, Scene and Bind; from there OnFrame takes
 * over, waits for the world and its visuals, and ends in Done. Enter lets stages only go forward,
 * while Show starts them again. Leaving is a fade: the screen counts as visible until its alpha
 * has reached 0. One persistent instance serves all loads and is reached through static calls.
 */
#include "login/loading/loading_screen.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "core/client_context.h"
#include "core/world_bridge.h"
#include "login/loading/loading_picture.h"
#include "login/loading/loading_places.h"
#include "quality/performance_manager.h"

namespace ZoMobile {

// Seconds of real time.
static constexpr float FadeIn = 0.25f, FadeOut = 0.45f;
static constexpr double BindTimeout = 20, VisualCap = 4, VisualMin = 0.6, MinVisible = 1.2;
static constexpr double LongestShowing = 180, FailureSeconds = 2.5;
/// Of the whole, where each stage begins.
static constexpr float StageStart[] = {0, 0.2f, 0.7f, 0.85f, 1};

static constexpr const char* StageNames[] = {"Bundle", "Scene", "Bind", "Visual", "Done"};

static Ref<ZoLoadingScreen> instance;

// Defined here, where LoadingPicture is a complete type, as the owning pointer to it requires.
ZoLoadingScreen::ZoLoadingScreen() = default;
ZoLoadingScreen::~ZoLoadingScreen() = default;

void ZoLoadingScreen::Bootstrap() {
    if (!instance) instance = &Scenes::MakePersistent("Zo Loading Screen").Add<ZoLoadingScreen>();
}

void ZoLoadingScreen::OnCreated() {
    Listen(ZoSceneLoader::OnWorldLoading, [this](const std::string& scene) { Begin(scene); });
    Listen(ZoSceneLoader::OnProgress,
           [this](ZoSceneLoader::Step step, float part, const std::string& message) {
               bool bundle = step == ZoSceneLoader::Step::OpeningBundle;
               if (active_) Enter(bundle ? Stage::Bundle : Stage::Scene, part, message);
           });
    Listen(ZoSceneLoader::OnWorldActivated, [this](const std::string& scene) {
        // An activation of some other world than the awaited one is ignored.
        if (active_ && scene == target_) Enter(Stage::Bind, 0, "Karakter hazırlanıyor");
    });
    Listen(ZoSceneLoader::OnFailed, [](const std::string& reason) { Abort(reason); });
}

bool ZoLoadingScreen::Visible() { return instance && instance->active_; }

void ZoLoadingScreen::BeginEntering(const std::string& character) {
    Bootstrap();
    // The empty target marks that the world is not known yet; Begin then continues this showing
    // instead of starting a new one.
    instance->Show("");
    instance->picture_->ShowPlace("Oyuna giriliyor", character);
    instance->picture_->ShowStatus("Karakter seçiliyor");
}

void ZoLoadingScreen::Abort(const std::string& reason) {
    if (!Visible()) return;
    Log::Warn("ZOMOBILE_LOADING_SCREEN: iptal {} - {}", instance->target_, reason);
    // Done lets a later Begin start afresh, and a failedUntil_ above 0 makes Enter ignore progress
    // that still comes in, until Show clears it. EndWhenSeen starts the fade when the 2.5 seconds
    // are over.
    instance->stage_ = Stage::Done;
    instance->failedUntil_ = Clock::RunningSeconds() + FailureSeconds;
    instance->picture_->ShowStatus(reason.empty() ? "Harita yüklenemedi" : reason, true);
}

void ZoLoadingScreen::Begin(const std::string& scene) {
    bool running = active_ && stage_ != Stage::Done;
    // A repeated report of the same world must not throw the bar back.
    if (running && target_ == scene) return;
    if (!running || !target_.empty()) return Show(scene);

    // The character was chosen; now its world is known.
    target_ = scene;
    LoadingPlace place = LoadingPlace::Of(scene);
    picture_->ShowPlace(place.name, place.region);
    picture_->ShowArt(place);
    picture_->ShowStatus("Harita hazırlanıyor");
    // Unlike in Show, shown_ and shownAt_ are kept, so the bar does not fall back and the time
    // before the world was known counts towards MinVisible.
    stage_ = Stage::Bundle;
    part_ = 0;
    stageSince_ = Clock::RunningSeconds();
}

void ZoLoadingScreen::Show(const std::string& scene) {
    Log::Info("ZOMOBILE_LOADING_SCREEN: basla {}", scene.empty() ? "(giris)" : scene);
    if (!picture_) picture_ = std::make_unique<LoadingPicture>(Owner());
    target_ = scene;
    active_ = true;
    // alpha_ is not reset: a load that begins during the fade-out brightens from where the picture
    // stands, without a flash.
    leaving_ = false;
    failedUntil_ = 0;
    shownAt_ = stageSince_ = Clock::RunningSeconds();
    stage_ = Stage::Bundle;
    part_ = shown_ = 0;
    LoadingPlace place = LoadingPlace::Of(scene);
    picture_->ShowPlace(place.name, place.region);
    picture_->ShowTip();
    picture_->ShowArt(place);
    picture_->ShowStatus("Harita hazırlanıyor");
    picture_->ShowProgress(0, stage_, false);
}

void ZoLoadingScreen::Enter(Stage stage, float part, const std::string& message) {
    if (stage < stage_ || failedUntil_ > 0) return;
    // Only a change of stage restarts its clock; progress within a stage must not put off the
    // timeouts.
    if (stage != stage_) stageSince_ = Clock::RunningSeconds();
    stage_ = stage;
    part_ = Clamp01(part);
    if (!message.empty()) picture_->ShowStatus(message);
}

void ZoLoadingScreen::OnFrame() {
    if (!active_) return;
    // The order lets a stage that changes in this frame reach the picture in the same frame.
    FollowWorld();
    EndWhenSeen();
    Advance();
}

void ZoLoadingScreen::FollowWorld() {
    double now = Clock::RunningSeconds();
    if (stage_ == Stage::Bind) {
        auto* bridge = ZoClientContext::Find<WorldBridge>();
        // After 20 seconds without the signal the screen goes on anyway, so that a missing bridge
        // cannot hold the player here.
        bool waitedLong = now - stageSince_ > BindTimeout;
        if (waitedLong)
            Log::Warn("ZOMOBILE_LOADING_SCREEN: karakter hazır sinyali gelmedi, ekran açılıyor: {}", target_);
        if (waitedLong || (bridge && bridge->WorldReady())) Enter(Stage::Visual, 0, "Çevre yükleniyor");
    }
    // A last limit for the whole showing, whatever stage it hangs in, counted from Show.
    if (stage_ != Stage::Done && now - shownAt_ > LongestShowing) {
        Log::Warn("ZOMOBILE_LOADING_SCREEN: zaman asimi, ekran kapatiliyor: {} stage={}", target_,
                  StageNames[static_cast<int>(stage_)]);
        Enter(Stage::Done, 1, "");
        leaving_ = true;
    }
}

void ZoLoadingScreen::EndWhenSeen() {
    double now = Clock::RunningSeconds(), inStage = now - stageSince_;
    auto* visuals = ZoPerformanceManager::Instance();
    // Visuals are waited for during 4 seconds of the stage at most; what still loads then appears
    // in the open world.
    bool loading = visuals && visuals->VisualLoading() && inStage < VisualCap;
    // Even when nothing is loading, the stage lasts 0.6 seconds and the whole showing 1.2, so the
    // screen does not merely flicker.
    if (stage_ == Stage::Visual && !loading && inStage >= VisualMin && now - shownAt_ >= MinVisible) {
        Log::Info("ZOMOBILE_LOADING_SCREEN: hazir {} sure={}sn gorunurluk={}", target_,
                  Fixed(now - shownAt_, 1), Fixed(alpha_, 2));
        Enter(Stage::Done, 1, "Hazır");
        leaving_ = true;
    }
    if (Failed() && now >= failedUntil_) leaving_ = true;
}

void ZoLoadingScreen::Advance() {
    float frame = Clock::UnscaledFrameTime();
    auto stage = static_cast<std::size_t>(stage_);
    if (!Failed()) {
        bool done = stage_ == Stage::Done;
        // Scene half done gives 0.45, midway between 0.2 and 0.7. Done is handled apart because
        // StageStart has no entry after it.
        float wanted = done ? 1 : Lerp(StageStart[stage], StageStart[stage + 1], part_);
        // The bar glides at 0.6 of its length a second, or 2.5 once done, and never runs back,
        // even when a stage reports a smaller part. After a failure it stands still.
        shown_ = std::max(shown_, std::min(wanted, shown_ + frame * (done ? 2.5f : 0.6f)));
    }
    picture_->ShowProgress(shown_, stage_, Failed());
    picture_->Animate(Clock::RealSeconds(), !Failed() && stage_ != Stage::Done);

    alpha_ = Clamp01(leaving_ ? alpha_ - frame / FadeOut : alpha_ + frame / FadeIn);
    // The clamp ends the fade at exactly 0, so this comparison is met. The SetAlpha below must
    // still run in that frame to switch the canvas off, since OnFrame does nothing once active_ is
    // false.
    if (leaving_ && alpha_ == 0) {
        active_ = false;
        target_.clear();
        stage_ = Stage::Done;
    }
    picture_->SetAlpha(alpha_);
}

}  // namespace ZoMobile
