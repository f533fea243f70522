/*
 * Hands the registered visuals their budgets after a frame's animation, and steers frame cap,
 * detail, shadows, resolution and far plane by the options. Visuals enter through Register;
 * OnAfterAnimation gathers the frame's common values in a Pass, and Decide judges each visual
 * against it. ApplySettings runs when the options change and when the world comes to the front,
 * and process-wide values wait until the world is shown. MeasureFrames closes a measurement about
 * every half second and uses that beat to apply the map options and notice a changed refresh rate.
 * The managers of all worlds share a count, by which the last one restores the frame cap.
 */
#include "quality/performance_manager.h"

#include <fmt/format.h>

#include <algorithm>
#include <glm/geometric.hpp>
#include <limits>

#include "base/clock.h"
#include "base/measuring/skill_trace.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "core/client_instance.h"
#include "core/picture_in_picture.h"
#include "engine/draw/drawing.h"
#include "engine/draw/graphics.h"
#include "engine/platform/device.h"
#include "engine/platform/frame_pace.h"
#include "quality/display_refresh.h"
#include "quality/map_quality.h"
#include "quality/performance_policy.h"
#include "quality/performance_settings.h"
#include "quality/player_focus.h"

namespace ZoMobile {

namespace {

constexpr float NearEffect = 30;        ///< nearer effects are always shown, with all their particles
constexpr float KeptInView = 0.2f;      ///< seconds that something stays shown after it left the picture
constexpr float NewcomersHandicap = 4;  ///< metres that a shown actor keeps its place against

/// What a world is drawn with before the options take from it.
constexpr RenderPipeline SourcePipeline{.samples = 4, .shadowDistance = 50};

/// How many worlds have a manager, and the frame cap from before the first.
int managers = 0;
int originalFrameCap = 0;

// The rank is a distance in metres, smaller being better. Somebody shown at 10 metres ranks as 6,
// so a hidden newcomer has to come nearer than that to take the place. Without this, two actors at
// about the same distance would swap in and out.
float CrowdRank(const ZoPerformanceVisual& visual, float distance) {
    return visual.Visible() ? std::max(distance - NewcomersHandicap, 0.0f) : distance;
}

bool OfTheCrowd(const ZoPerformanceVisual& visual) {
    return visual.Kind == ZoVisualKind::Player || visual.Kind == ZoVisualKind::Bot;
}

// True for the whole itself and for anything below it; false if there is no whole.
bool Within(const SceneObject& object, const Ref<SceneObject>& whole) {
    return whole && (whole == &object || object.IsBelow(*whole));
}

}  // namespace

/// What stays the same for all visuals of a frame.
struct ZoPerformanceManager::Pass {
    const ZoPerformanceOptions& options;
    Frustum frustum;
    Vec3 origin;
    const PlayerFocus& focus;
    float crowdLimit, now;
};

ZoPerformanceManager* ZoPerformanceManager::Instance() {
    return ZoClientInstance<ZoPerformanceManager>::Current();
}

void ZoPerformanceManager::Ensure(SceneObject& world) {
    if (!Instance()) world.Add<ZoPerformanceManager>();
}

void ZoPerformanceManager::OnCreated() {
    // Counted before the test for another instance, because a surplus manager destroys itself and
    // OnDestroyed takes one off for it too. Only the first reads the cap, while no manager has
    // changed it yet.
    if (managers++ == 0) originalFrameCap = FramePace::Cap();
    counted_ = true;
    if (Instance()) return Destroy();
    ZoClientInstance<ZoPerformanceManager>::Set(this);
    resolution_.emplace(InWorld().Part<RenderPipeline>(), SourcePipeline);
    visuals_.reserve(256);
    crowd_.reserve(128);
    RestartMeasuring();
    Listen(ZoPerformanceSettings::Changed, [this] { ApplySettings(); });
    Listen(ZoAndroidPictureInPicture::OnActiveChanged, [this] { ApplyFrameCap(); });
}

void ZoPerformanceManager::OnDestroyed() {
    // The list is moved out first. Applying a budget may make a visual unregister, and that would
    // otherwise change the list under the loop; with the member empty, Lists answers no.
    for (const auto& visual : std::vector(std::move(visuals_)))
        if (visual) visual->Apply({});
    if (camera_ && cameraFarthest_ > 0) camera_->farthest = cameraFarthest_;
    if (resolution_) InWorld().Part<RenderPipeline>() = {};
    // Frame cap and detail bias belong to the whole process, so they go back only with the last
    // manager.
    if (counted_ && --managers == 0) {
        FramePace::SetCap(originalFrameCap);
        Graphics::DetailBias = 1;
    }
    Settings::Save();
}

// Each call moves the end to 0.75 seconds from now, so parts that are built in quicker succession
// than that count as one stretch of loading.
void ZoPerformanceManager::MarkVisualLoading() { loadingUntil_ = Clock::UnscaledTime() + 0.75f; }
bool ZoPerformanceManager::VisualLoading() const { return Clock::UnscaledTime() < loadingUntil_; }

void ZoPerformanceManager::CollectWeatherActors(std::vector<SceneObject*>& result, Vec3 center) const {
    constexpr float Reach = 35;
    result.clear();
    for (const auto& visual : visuals_)
        if (visual && visual->Kind != ZoVisualKind::Effect && visual->Visible() &&
            glm::distance(visual->Owner().Position(), center) <= Reach)
            result.push_back(&visual->Owner());
}

void ZoPerformanceManager::CaptureSkillTrace(std::size_t sample) const {
    for (const auto& visual : visuals_)
        if (visual && visual->Kind == ZoVisualKind::Effect && visual->Running())
            ZoSkillPerformanceTrace::Live(sample, visual->SkillTrace, visual->Visible());
}

bool ZoPerformanceManager::IsLocal(const SceneObject& actor) const {
    return Within(actor, PlayerFocus::Of(InWorld()).self);
}

// The own character comes first, then the camera, and the world's origin if there is neither.
Vec3 ZoPerformanceManager::ViewOrigin() const {
    if (const auto& self = PlayerFocus::Of(InWorld()).self) return self->Position();
    return camera_ ? camera_->Owner().Position() : Vec3(0);
}

// At a scale of 0.75 a screen of 2160 by 960 gives 1620x720 (%75).
std::string ZoPerformanceManager::RenderResolutionLabel() const {
    const float scale = ResolutionScale();
    const Vec2 screen = Device::Current().screenSize;
    return fmt::format("{}x{} (%{})", RoundToInt(scale * screen.x), RoundToInt(scale * screen.y),
                       RoundToInt(scale * 100));
}

// A visual that was removed keeps its old place number, so the number alone proves nothing; the
// entry there must also be this visual. That makes repeated calls of Register and Unregister
// harmless.
bool ZoPerformanceManager::Lists(const ZoPerformanceVisual& visual) const {
    return visual.place_ < visuals_.size() && visuals_[visual.place_] == &visual;
}

void ZoPerformanceManager::Register(ZoPerformanceVisual& visual) {
    if (Lists(visual)) return;
    visual.place_ = visuals_.size();
    visuals_.emplace_back(&visual);
}

void ZoPerformanceManager::Unregister(ZoPerformanceVisual& visual) {
    if (Lists(visual)) RemoveAt(visual.place_);
}

/// In a large fight thousands come and go each second, so the last one takes the place.
void ZoPerformanceManager::RemoveAt(std::size_t place) {
    std::swap(visuals_[place], visuals_.back());
    // The moved visual must learn its new place, or it could no longer be found. The entry may be
    // empty if its visual has gone.
    if (visuals_[place]) visuals_[place]->place_ = place;
    visuals_.pop_back();
}

// ---- The player's choice

void ZoPerformanceManager::ApplySettings() {
    ApplyFrameCap();
    ApplyDetailBias();
    ApplyCamera();
    // The camera above belongs to this world and is set even in the background. The rest waits:
    // OnFrame calls ApplySettings again once the world is shown.
    if (!InWorld().Shown()) return;
    ApplyShadows();
    resolution_->ApplyResolutionSettings(ZoPerformanceSettings::Current(), ThisFrame());
    ApplyMapQuality();
}

void ZoPerformanceManager::ApplyMapQuality() {
    auto ofTheMap = [](const ZoPerformanceOptions& o) {
        return std::tuple(o.enabled, o.mapWater, o.mapObjectHd, o.mapReflections, o.mapShowProps,
                          o.mapShowTrees, o.mapShowBuildings, o.mapShowDecor);
    };
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    // A new search of the scenes is costly, so it is asked for only if a map option differs from
    // the last ones applied, or none were applied yet.
    if (!applied_ || ofTheMap(*applied_) != ofTheMap(options)) ZoMapQuality::MarkDirty();
    ZoMapQuality::Apply();
    applied_ = options;
}

void ZoPerformanceManager::ApplyShadows() {
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    float& distance = InWorld().Part<RenderPipeline>().shadowDistance;
    // Starts from the source value each time, so that an earlier, shorter distance does not stick:
    // a view distance of 30 gives 30, and a later one of 80 gives 50 again.
    distance = SourcePipeline.shadowDistance;
    if (options.enabled) distance = options.shadows ? std::min(distance, options.viewDistance) : 0;
}

ScaleFrame ZoPerformanceManager::ThisFrame() const {
    return {.now = Clock::UnscaledTime(),
            .milliseconds = Clock::UnscaledFrameTime() * 1000,
            .graphics = GraphicsTime::Latest(),
            .screen = Device::Current().screenSize,
            .refreshRate = float(ZoDisplayRefresh::Current()),
            .frameCap = FramePace::Cap(),
            .loading = VisualLoading(),
            .probing = Measuring::SectionTest};
}

void ZoPerformanceManager::ApplyDetailBias() {
    if (!InWorld().Shown()) return;
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    const bool own = options.enabled && !options.preserveVisualQuality;
    // With the options off, or visual quality preserved, the bias is neutral whatever the
    // environment option says.
    Graphics::DetailBias = !own || options.environment == 1 ? 1 : options.environment == 0 ? 0.65f : 1.5f;
}

void ZoPerformanceManager::ApplyFrameCap() {
    if (!InWorld().Shown()) return;
    const int fps = ZoPerformanceSettings::Current().fps;
    // The request goes first, as the rate read next is the one that MeasureFrames compares with.
    // If the display changes later, the difference shows there and the cap is set again.
    ZoDisplayRefresh::Request(fps);
    refreshRate_ = ZoDisplayRefresh::Current();
    FramePace::SetCap(ZoAndroidPictureInPicture::LimitFrameRate(ZoPerformanceSettings::FrameCap(fps)));
}

void ZoPerformanceManager::ApplyCamera() {
    if (!camera_) return;
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    // A view distance of 60 gives 85, one of 20 gives the minimum of 50. Distances are measured
    // from the own character, not from the camera, so the far plane needs the margin.
    camera_->farthest = options.enabled ? std::max(50.0f, options.viewDistance + 25) : cameraFarthest_;
}

// ---- Each frame

void ZoPerformanceManager::OnFrame() {
    // The flag starts out false, so the first frame in which the world is shown also applies the
    // settings for the first time.
    if (InWorld().Shown() != wasShown_) {
        wasShown_ = !wasShown_;
        if (wasShown_) ApplySettings();
    }
    MeasureFrames();
}

// Time spent in the background would otherwise count as one very long frame.
void ZoPerformanceManager::OnFocus(bool) { RestartMeasuring(); }

void ZoPerformanceManager::RestartMeasuring() {
    measuredSince_ = Clock::RealSeconds();
    frames_ = 0;
    worst_ = 0;
}

void ZoPerformanceManager::MeasureFrames() {
    if (workedSince_) GraphicsTime::Capture();
    ++frames_;
    worst_ = std::max(worst_, Clock::UnscaledFrameTime() * 1000);
    const double elapsed = Clock::RealSeconds() - measuredSince_;
    if (elapsed < 0.5) return;
    worstFrameMilliseconds_ = worst_;
    // 30 frames in 0.5 seconds make 60 frames a second and 16.7 milliseconds a frame.
    framesPerSecond_ = static_cast<float>(frames_ / elapsed);
    frameMilliseconds_ = static_cast<float>(elapsed * 1000 / frames_);
    if (workedSince_) {
        const double worked = Clock::ThreadSeconds();
        detailed_ = {.MainThreadMilliseconds = (worked - *workedSince_) * 1000 / frames_,
                     .DrawCalls = Graphics::LastFrame.calls,
                     .SetPassCalls = Graphics::LastFrame.looks};
        // The assignment above has put the time back to -1, which stays if the device gives no
        // usable answer.
        if (const auto timing = GraphicsTime::Latest(); timing && timing->milliseconds > 0)
            detailed_.GpuMilliseconds = timing->milliseconds;
        workedSince_ = worked;
    }
    RestartMeasuring();
    ZoMapQuality::Apply();
    if (!Measuring::SectionTest && std::abs(ZoDisplayRefresh::Current() - refreshRate_) > 0.5)
        ApplyFrameCap();
}

void ZoPerformanceManager::SetDetailedMetrics(bool enabled) {
    // Asking again for what is already so must not throw away the running measurement.
    if (enabled == workedSince_.has_value()) return;
    detailed_ = {};
    workedSince_ = enabled ? std::optional(Clock::ThreadSeconds()) : std::nullopt;
    RestartMeasuring();
}

void ZoPerformanceManager::FindCamera() {
    if (Clock::UnscaledTime() < nextDiscovery_) return;
    nextDiscovery_ = Clock::UnscaledTime() + 0.5f;
    Camera* found = Camera::Main();
    if (camera_ == found) return;
    // The old camera gets its own far plane back before it is let go, and that of the new one is
    // noted before ApplyCamera changes it. In another order our value would pass for the original.
    if (camera_) camera_->farthest = cameraFarthest_;
    camera_ = found;
    if (!found) return;
    cameraFarthest_ = found->farthest;
    ApplyCamera();
}

// One visual takes its turn per frame, which spreads the work: with 120 visuals at 60 frames a
// second, each comes up about every two seconds. The index starts over when it reaches the end or
// the list has shrunk below it.
void ZoPerformanceManager::RefreshNext() {
    if (visuals_.empty()) return;
    if (refreshed_ >= visuals_.size()) refreshed_ = 0;
    const Ref<ZoPerformanceVisual> visual = visuals_[refreshed_++];
    if (visual && Clock::UnscaledTime() >= visual->nextRefresh_) visual->Refresh();
}

// Takes the rank of the last place instead of sorting everybody. With two places and ranks of 3,
// 12 and 8, the limit is 8 and only the 12 exceeds it. The own character takes no place. A maximum
// of 0 or less means no limit, and neither is there one while all fit.
float ZoPerformanceManager::CrowdLimit(Vec3 origin) {
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    const auto most = static_cast<std::size_t>(std::max(options.maxCharacters, 0));
    crowd_.clear();
    if (options.enabled && most > 0)
        for (const auto& entry : visuals_) {
            const ZoPerformanceVisual* visual = entry.Get();
            if (!visual || !OfTheCrowd(*visual) || IsLocal(visual->Owner())) continue;
            const float distance = glm::distance(visual->Owner().Position(), origin);
            if (distance <= options.viewDistance) crowd_.push_back(CrowdRank(*visual, distance));
        }
    if (crowd_.size() <= most || most == 0) return std::numeric_limits<float>::infinity();
    // The last place is at most - 1, which needs a maximum of at least 1; the return above sees to
    // that.
    auto last = crowd_.begin() + static_cast<std::ptrdiff_t>(most) - 1;
    std::nth_element(crowd_.begin(), last, crowd_.end());
    return *last;
}

void ZoPerformanceManager::OnAfterAnimation() {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::Visibility);
    FindCamera();
    counts_ = {};
    // Nobody sees this world, so its visuals rest and the counts stay at zero.
    if (!Drawing::Visible(InWorld())) {
        for (const auto& visual : visuals_)
            if (ZoPerformanceVisual* living = visual.Get()) living->Rest();
        return;
    }
    // Without a camera there is no view to judge by, so the visuals keep their last budgets.
    if (!camera_) return;
    RefreshNext();
    const Vec3 origin = ViewOrigin();
    const Pass pass{ZoPerformanceSettings::Current(), camera_->Planes(),  origin,
                    PlayerFocus::Of(InWorld()),       CrowdLimit(origin), Clock::UnscaledTime()};
    // From the end, as whoever hears that it is shown again may take it out of the list.
    for (std::size_t i = visuals_.size(); i-- > 0;) {
        // Several visuals may leave during one step, so the index can lie beyond the new end. When
        // an empty entry is removed, the one that takes its place comes from further back and has
        // already had its turn.
        if (i >= visuals_.size()) continue;
        if (ZoPerformanceVisual* visual = visuals_[i].Get())
            Decide(*visual, pass);
        else
            RemoveAt(i);
    }
    if (InWorld().Shown()) resolution_->UpdateResolution(pass.options, ThisFrame());
}

// Narrows down in steps: range, view, hidden skill effects, then the crowd. What is forced passes
// the range, view and crowd tests. The budget is complete before Apply, as that may change what
// CrowdRank reads from the visual.
void ZoPerformanceManager::Decide(ZoPerformanceVisual& visual, const Pass& pass) {
    const ZoPerformanceOptions& options = pass.options;
    const SceneObject& actor = visual.Owner();
    const float distance = glm::distance(actor.Position(), pass.origin);
    const bool local = Within(actor, pass.focus.self);
    const bool effect = visual.Kind == ZoVisualKind::Effect;
    const bool near = effect && (distance <= NearEffect || visual.ProtectedEffect);
    const bool forced = !options.enabled || local || near;

    float range = options.viewDistance;
    if (effect) range = ZoPerformancePolicy::EffectRange(range, options.distantEffects);
    // With a view distance of 60, bots reach only 54 metres.
    if (visual.Kind == ZoVisualKind::Bot) range *= 0.9f;
    visual.inDistance_ = ZoPerformancePolicy::InRange(distance * distance, range, visual.inDistance_);

    bool shown = forced || visual.inDistance_;
    // What is forced counts as seen now, so the next test cannot hide it. Others last seen at 10.0
    // seconds stay shown until 10.2, which keeps things at the picture's edge from flickering.
    if (forced || (shown && pass.frustum.Sees(visual.Box()))) visual.lastInFrustum_ = pass.now;
    if (pass.now - visual.lastInFrustum_ >= KeptInView) shown = false;
    // Not softened by the forced cases, so it hides near and own skill effects as well.
    if (visual.SkillEffect && options.hideSkillFx) shown = false;
    // Uses the same rank as CrowdLimit, or the two could not be compared. Equal ranks at the limit
    // all stay, and so does the figure that is the player's target or holds it.
    if (shown && !forced && OfTheCrowd(visual) && CrowdRank(visual, distance) > pass.crowdLimit &&
        !(pass.focus.target && Within(*pass.focus.target, &visual.Owner())))
        shown = false;

    VisualBudget budget{.visible = shown};
    if (!forced) {
        const ZoDetail detail = OfTheCrowd(visual) ? ZoDetail::High : options.characterDetail;
        budget.sampleInterval =
            ZoPerformancePolicy::SampleInterval(distance, shown, options.animationLod, detail);
    }
    if (options.enabled) budget.particleDensity = ZoPerformancePolicy::ParticleScale(options.particles);
    // The second scale multiplies the first: two halves would leave a quarter of the particles.
    if (distance > NearEffect && !local && !near)
        budget.particleDensity *= ZoPerformancePolicy::ParticleScale(options.distantEffects);
    // Those who hear of the change may remove the visual, so the reference tells afterwards
    // whether it may still be read.
    const Ref<ZoPerformanceVisual> kept = &visual;
    visual.Apply(budget);
    if (!kept) return;

    // Counted before the return for hidden visuals, because suspended NPCs are among those.
    const int skeletons = visual.AnimatedSkeletonCount();
    if (visual.Kind == ZoVisualKind::Npc && skeletons > 0)
        ++(visual.Visible() ? counts_.activeNpcs : counts_.suspendedNpcs);
    if (budget.sampleInterval > 0) ++counts_.throttled;
    if (!visual.Visible()) return;
    ++counts_.all;
    if (OfTheCrowd(visual)) counts_.skeletons += skeletons;
    if (visual.Kind == ZoVisualKind::Player) ++counts_.players;
    if (visual.Kind == ZoVisualKind::Bot) ++counts_.bots;
    if (visual.Kind == ZoVisualKind::Npc) ++counts_.npcs;
}

}  // namespace ZoMobile
