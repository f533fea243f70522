/*
 * Films the surroundings into six squares side by side, one each time the animation is done, and
 * gives shaders the code to look up a direction in them. Render sets the count of faces left, and
 * OnAfterAnimation works it off. Two pictures take turns, so that readers keep the last finished
 * one during a round.
 */
#include "engine/draw/passes/reflection_probe.h"

#include "base/numbers.h"
#include "engine/draw/drawing.h"
#include "engine/draw/passes/pipeline.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

// The faces look along +x, -x, +y, -y, +z and -z.
const char* const ReflectionProbe::Code = R"(
vec3 Around(sampler2D faces, vec3 way) {
    vec3 size = abs(way);
    vec3 at = size.x >= size.y && size.x >= size.z ? vec3(-way.z / way.x, way.y / size.x, way.x > 0.0 ? 0.0 : 1.0)
              : size.y >= size.z ? vec3(way.x / size.y, -way.z / way.y, way.y > 0.0 ? 2.0 : 3.0)
                                 : vec3(way.x / way.z, way.y / size.z, way.z > 0.0 ? 4.0 : 5.0);
    vec2 uv = 0.5 + at.xy * (0.5 - 0.5 / float(textureSize(faces, 0).y));
    return textureLod(faces, vec2((at.z + uv.x) / 6.0, uv.y), 0.0).rgb;
}
)";

void ReflectionProbe::OnAfterAnimation() {
    // A probe that does not wait for requests begins its next round as soon as the last has ended.
    if (!onRequest && !Rendering()) Render();
    // The count is left alone here, so a round that is held up goes on later with the same face.
    if (!Rendering() || !RenderPipeline::RealtimeProbes || !InWorld().Shown()) return;
    // In the order of the columns that Around reads: +x is column 0 and -z is column 5.
    static const Vec3 turns[Faces] = {{0, 90, 0}, {0, -90, 0}, {-90, 0, 0},
                                      {90, 0, 0}, {0, 0, 0},   {0, 180, 0}};
    // Six left gives face 0, one left gives face 5.
    const int face = Faces - facesLeft_;
    const auto size = float(Clamp(resolution, 16, 1024));
    RenderTexture::Fit(filming_, {size * Faces, size}, {.halfFloat = true});
    if (!camera_) {
        camera_ = &SceneObject::Make("Probe Camera", &Owner()).Add<Camera>();
        // Switched off, as it is filmed by hand below when a face is due.
        camera_->SetEnabled(false);
    }
    // A hair to the right, so that rounding down gives each face its own pixels.
    camera_->Use({.fieldOfView = 90,
                  .nearest = nearest,
                  .farthest = farthest,
                  .layers = layers,
                  .viewport = {float(face) / Faces + 1e-5f, 0, 1.0f / Faces, 1},
                  .target = filming_});
    camera_->Owner().SetRotation(FromEuler(turns[face]));
    Drawing::Film(*camera_);
    // Swapped after the sixth face alone, so Picture does not show a half-filmed round. The older
    // picture is filmed over next.
    if (--facesLeft_ == 0) std::swap(filming_, finished_);
}

}  // namespace Engine
}  // namespace ZoMobile
