#pragma once

#include <string>
#include <vector>

#include "engine/draw/camera.h"
#include "quality/automatic/render_scale.h"
#include "quality/performance_visual.h"

namespace ZoMobile {

/// Puts the player's choice into effect in one client's world: it decides each frame which actors and effects
/// are shown and how often they are posed. What belongs to the whole process, such as the frame rate, only
/// the manager of the client in front changes.
class ZoPerformanceManager final : public Component {
public:
    static constexpr int AfterAnimationOrder = CullingOrder;

    /// The current client's, or null.
    static ZoPerformanceManager* Instance();
    static void Ensure(SceneObject& world);

    /// Something visible is being built; a loading screen stays until that has ended.
    void MarkVisualLoading();
    bool VisualLoading() const;

    /// Whether the actor is the player's own, or part of it.
    bool IsLocal(const SceneObject& actor) const;
    /// Where distances are measured from.
    Vec3 ViewOrigin() const;
    Camera* WorldCamera() const { return camera_.Get(); }
    float ResolutionScale() const { return resolution_ ? resolution_->Scale() : 1; }
    /// The size of the picture of the world, such as "1620x720 (%75)".
    std::string RenderResolutionLabel() const;

    std::size_t RegisteredCount() const { return visuals_.size(); }
    /// Of the last frame.
    struct Counts {
        int players = 0, bots = 0, npcs = 0, all = 0;  ///< shown
        int throttled = 0;                             ///< posed less often
        int skeletons = 0;                             ///< of the players that are shown
        int suspendedNpcs = 0, activeNpcs = 0;         ///< with an animation
    };
    const Counts& Visible() const { return counts_; }

    // Of the last half second.
    float FramesPerSecond() const { return framesPerSecond_; }
    float FrameMilliseconds() const { return frameMilliseconds_; }
    float WorstFrameMilliseconds() const { return worstFrameMilliseconds_; }
    /// Measured only while somebody asks for them; -1 otherwise, and for what this device cannot tell.
    struct DetailedMetrics {
        double MainThreadMilliseconds = -1, GpuMilliseconds = -1;
        std::int64_t DrawCalls = -1, SetPassCalls = -1, AllocatedBytes = -1;
    };
    void SetDetailedMetrics(bool enabled);
    const DetailedMetrics& Detailed() const { return detailed_; }

    bool DynamicResolutionSupported() const { return resolution_.has_value(); }
    /// The figures that are shown within 35 metres.
    void CollectWeatherActors(std::vector<SceneObject*>& result, Vec3 center) const;

    /// Counts the effects that are alive into that sample of the skill trace.
    void CaptureSkillTrace(std::size_t sample) const;

    void Register(ZoPerformanceVisual& visual);
    void Unregister(ZoPerformanceVisual& visual);

    void OnCreated() override;
    void OnFrame() override;
    void OnAfterAnimation() override;
    void OnFocus(bool focused) override;
    void OnDestroyed() override;

private:
    struct Pass;
    void ApplySettings();
    void ApplyFrameCap();
    void ApplyDetailBias();
    void ApplyShadows();
    void ApplyCamera();
    void ApplyMapQuality();
    ScaleFrame ThisFrame() const;
    void FindCamera();
    bool Lists(const ZoPerformanceVisual& visual) const;
    void RemoveAt(std::size_t place);
    void RefreshNext();
    void MeasureFrames();
    void RestartMeasuring();
    /// The farthest crowd rank that is still shown.
    float CrowdLimit(Vec3 origin);
    void Decide(ZoPerformanceVisual& visual, const Pass& pass);

    std::vector<Ref<ZoPerformanceVisual>> visuals_;
    std::vector<float> crowd_;
    std::size_t refreshed_ = 0;
    std::optional<RenderScaleControl> resolution_;
    std::optional<ZoPerformanceOptions> applied_;
    Ref<Camera> camera_;
    float cameraFarthest_ = 0;  ///< before we changed it
    float nextDiscovery_ = 0, loadingUntil_ = 0;
    double refreshRate_ = 0;
    bool wasShown_ = false, counted_ = false;

    Counts counts_;
    DetailedMetrics detailed_;
    std::optional<double> workedSince_;  ///< of the main thread, while details are wanted
    double measuredSince_ = 0;
    int frames_ = 0;
    float worst_ = 0, framesPerSecond_ = 0, frameMilliseconds_ = 0, worstFrameMilliseconds_ = 0;
};

}  // namespace ZoMobile
