/*
 * Draws the depths that the sun sees into one square map and tells how to look them up. Paint
 * places a box around the space in front of the camera, collects what casts shadows in it, draws
 * their depths and leaves the map bound to its texture unit. The map is shared by all calls, so a
 * result holds until the next Paint that draws.
 */
#include "engine/draw/passes/sun_shadows.h"

#include <GLES3/gl3.h>
#include <glm/gtc/matrix_transform.hpp>

#include "base/numbers.h"
#include "engine/draw/gpu/gpu.h"
#include "engine/draw/gpu/scene_painter.h"
#include "engine/platform/device.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

/// How far towards the sun a thing may stand and still cast its shadow here.
constexpr float Behind = 80;

// Leaves this texture unit active.
void BindDepths(const GpuName& depths) {
    glActiveTexture(GL_TEXTURE0 + SunShadows::Unit);
    glBindTexture(GL_TEXTURE_2D, depths.Get());
}

struct ShadowMap {
    GpuName depths, framebuffer;
    int size = 0;

    void Begin(int wanted) {
        if (!depths || size != wanted) Make(wanted);
        // Takes the map off its unit, since a texture must not be readable by a shader while it is
        // drawn into.
        BindDepths({});
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Get());
        glViewport(0, 0, size, size);
        // Clearing obeys the depth mask, so the depth state is set first.
        Gpu::SetDepth(false, true);
        glClear(GL_DEPTH_BUFFER_BIT);
    }

    void Make(int wanted) {
        size = wanted;
        // The storage made below cannot change its size, so another size needs a new texture.
        depths = Gpu::Make(GpuName::Kind::Texture);
        BindDepths(depths);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT16, size, size);
        for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
        for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
        // Lookups then return the result of a comparison instead of a depth, and the linear filter
        // blends neighbouring results.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        framebuffer = Gpu::Make(GpuName::Kind::Framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Get());
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depths.Get(), 0);
    }
};

}  // namespace

int SunShadows::Size() { return Device::Current().phone ? 1024 : 2048; }

SunShadows SunShadows::Paint(const Camera& camera, const Light* sun, float distance) {
    // Written as "not greater" so that values that are not numbers end here too. The empty result
    // has strength 0.
    if (!sun || !sun->castsShadows || !(sun->shadowStrength > 0) || !(distance > 0)) return {};
    // One map for a ball in front of the camera. It keeps its size and moves by whole texels, so that the
    // shadows' edges stand still while the camera moves.
    const int size = Size();
    // For a distance of 50 the radius is 30 and the middle lies 20 ahead, so the ball reaches from
    // 10 behind the camera to 50 in front. On a map of 2048 a texel is 60 / 2048, about 0.03.
    const float radius = distance * 0.6f, texel = 2 * radius / float(size);
    const Mat4 toSun = glm::mat4_cast(glm::inverse(sun->Owner().Rotation()));
    Vec3 middle =
        TransformPoint(toSun, camera.Owner().Position() + camera.Owner().Forward() * (distance - radius));
    // Rounded in the sun's own axes, because the texels lie along those.
    middle = glm::round(middle / texel) * texel;
    const Mat4 toClip = glm::orthoLH_NO(middle.x - radius, middle.x + radius, middle.y - radius,
                                        middle.y + radius, middle.z - radius - Behind, middle.z + radius) *
                        toSun;

    static ShadowMap map;
    static DrawList casters;
    casters.BuildCasters(camera, toClip);
    map.Begin(size);
    glEnable(GL_POLYGON_OFFSET_FILL);
    // Pushes the stored depths a little away from the sun, so that lit surfaces do not shadow
    // themselves. It is switched off again for later drawing.
    glPolygonOffset(2, 2);
    PaintDepths(camera, casters, toClip);
    glDisable(GL_POLYGON_OFFSET_FILL);
    BindDepths(map.depths);
    // The clip space runs from -1 to 1; halving and adding a half makes it 0 to 1, as the lookup
    // needs.
    return {.strength = Clamp01(sun->shadowStrength),
            .toMap = Placement(Vec3(0.5f), Quat(1, 0, 0, 0), Vec3(0.5f)) * toClip,
            .texel = texel,
            .blur = sun->softShadows ? 0.7f / float(size) : 0};
}

}  // namespace Engine
}  // namespace ZoMobile
