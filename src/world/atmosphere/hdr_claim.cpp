/*
 * Counts the holders of a camera in a component beside it, so the saved flags do not depend on
 * which claim came first or leaves last.
 */
#include "world/atmosphere/hdr_claim.h"

#include "engine/draw/passes/pipeline.h"
#include "engine/scene/world.h"

namespace ZoMobile {

namespace {

/// Beside the camera.
class Claims final : public Component {
public:
    int count = 0;
    bool postProcessing = false, hdr = false, pipelineHdr = false;  ///< before the first
};

}  // namespace

void HdrClaim::Hold(Camera& camera) {
    auto& pipeline = camera.InWorld().Part<RenderPipeline>();
    // Holding the same camera again must not count twice, or a single Release would no longer
    // bring the count back to 0.
    if (camera_ != &camera) {
        Release();
        camera_ = &camera;
        if (Claims& claims = camera.Owner().GetOrAdd<Claims>(); claims.count++ == 0) {
            claims.postProcessing = camera.postProcessing;
            claims.hdr = camera.hdr;
            claims.pipelineHdr = pipeline.hdr;
        }
    }
    camera.postProcessing = camera.hdr = pipeline.hdr = true;
}

void HdrClaim::Release() {
    // The reference is emptied before anything else, so a second Release finds no camera and
    // cannot take away another holder's count.
    Camera* camera = camera_.Get();
    camera_ = nullptr;
    Claims* claims = camera ? camera->Owner().Get<Claims>() : nullptr;
    if (!claims || --claims->count > 0) return;
    camera->postProcessing = claims->postProcessing;
    camera->hdr = claims->hdr;
    camera->InWorld().Part<RenderPipeline>().hdr = claims->pipelineHdr;
}

}  // namespace ZoMobile
