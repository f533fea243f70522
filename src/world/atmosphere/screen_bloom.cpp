/*
 * Runs a post-processing volume and an HDR claim while the option is chosen and the pipeline can
 * post-process. Apply follows the settings and OnFrame the current camera and zone; both work
 * through Attach and Detach. Tune turns the zone's table values into those of the volume.
 */
#include "world/atmosphere/screen_bloom.h"

#include <cmath>
#include <utility>

#include "base/log.h"
#include "base/numbers.h"
#include "core/client_context.h"
#include "engine/draw/passes/pipeline.h"
#include "quality/performance_settings.h"

namespace ZoMobile {

bool ZoScreenBloom::Supported() { return RenderPipeline::PostProcessing; }

void ZoScreenBloom::OnStarted() {
    Listen(ZoPerformanceSettings::Changed, [this] { Apply(); });
    Apply();
}

void ZoScreenBloom::Apply() {
    const bool chosen = ZoPerformanceSettings::Current().screenBloom, wanted = chosen && Supported();
    static bool warned = false;
    // The flag is spent only when the option is on and cannot be met, and the warning then appears
    // once for all instances.
    if (chosen && !wanted && !std::exchange(warned, true))
        Log::Warn(
            "[ZoScreenBloom] Çizim hattının çizicisinde post-process verisi yok; parlama (blur) kapalı.");
    // Only a change gets through, so a change of other settings does not attach again.
    if (std::exchange(active_, wanted) != wanted) wanted ? Attach() : Detach();
}

void ZoScreenBloom::OnFrame() {
    if (Camera* camera = ZoClientContext::Camera(); camera_ != camera) {
        Detach();
        camera_ = camera;
        if (active_) Attach();
    }
    if (const auto zone = active_ ? zone_.Due() : std::nullopt) {
        zone_.Done(*zone);
        Tune(ZoHdrZoneTable::For(*zone));
    }
}

void ZoScreenBloom::Attach() {
    // active_ may already be true without a camera; OnFrame attaches as soon as one appears.
    if (!camera_) return;
    if (!volume_) {
        volume_ = &SceneObject::Make("ZoScreenBloom", &Owner()).Add<PostVolume>();
        volume_->priority = 50;
        volume_->bloomScatter = 0.75f;
    }
    volume_->SetEnabled(true);
    claim_.Hold(*camera_);
    // Makes the next OnFrame tune the volume even if the zone is still the same.
    zone_.Forget();
}

void ZoScreenBloom::Detach() {
    if (volume_) volume_->SetEnabled(false);
    claim_.Release();
}

void ZoScreenBloom::Tune(const Hdr& values) {
    if (!volume_) return;
    // Thresholds from 0.1 to 0.5 become 0.55 to 0.95; the default 0.44 gives 0.89.
    volume_->bloomThreshold = 0.55f + 0.4f * Clamp01((values.Threshold - 0.1f) / 0.4f);
    // The default gives 0.05 * 0.72 * 2.5 + 0.35 = 0.44.
    volume_->bloomIntensity = Clamp(values.Bloom * values.Exposure * 2.5f + 0.35f, 0.2f, 2.0f);
    volume_->saturation = Clamp((values.Saturation - 1) * 100, -30.0f, 40.0f);
    // The lower limit keeps the logarithm away from 0. The default value gives a ratio of 1 and
    // exposure 0, half of it gives -0.5.
    const float relative = std::max(values.AfterExposure, 0.05f) / ZoHdrZoneTable::Default.AfterExposure;
    volume_->exposure = Clamp(0.5f * std::log2(relative), -0.8f, 0.5f);
}

void ZoScreenBloom::OnDestroyed() {
    Detach();
    if (volume_) volume_->Owner().Destroy();
}

}  // namespace ZoMobile
