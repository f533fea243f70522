/*
 * Draws a list of items as a camera sees them, or from another view for their depths alone. Each
 * pass makes its own ScenePainter, which uploads the instances and bones, walks through the list
 * in runs of alike items and puts the sky in between. Use() comes before each draw: it takes the
 * program and sets its uniforms, and it remembers what was set last so that repeats are skipped.
 * State outside the programs, such as the alpha mask, has to be put back at the end.
 */
#include "engine/draw/gpu/scene_painter.h"

#include <GLES3/gl3.h>

#include <glm/gtc/type_ptr.hpp>

#include "base/clock.h"
#include "engine/draw/gpu/gpu.h"
#include "engine/draw/gpu/stencil.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

/// Sets what a shader knows of its surroundings, and only what has changed since it was last used.
class ScenePainter {
public:
    // A negative determinant means that the camera's own view mirrors, which turns the winding of
    // the triangles round.
    ScenePainter(const Camera& camera, const DrawList& list, const Mat4& toClip, const SunShadows& shadows)
        : camera_(camera),
          list_(list),
          around_(camera.InWorld().Part<Surroundings>()),
          toClip_(toClip),
          eye_(camera.Owner().Position()),
          shadows_(shadows),
          mirrors_(camera.ownView && glm::determinant(*camera.ownView) < 0) {
        if (around_.veilAt && !camera.orthographic && !list.OfCasters()) veil_ = around_.veilAt(eye_);
        const Light* sun = list.Sun();
        // The veil is lit by the ambient sky and half the sun. White ambient light of strength 0.5
        // and a white sun of strength 1 give 0.5 + 0.5, and its colour stays as it was.
        if (veil_)
            veil_->color *= Vec3(around_.ambientSky) * around_.ambientStrength +
                            (sun ? Vec3(sun->color) * sun->strength * 0.5f : Vec3(0));
    }

    void Clear(const Rect& pixels) {
        const glm::ivec4 part(pixels.x, pixels.y, pixels.width, pixels.height);
        // glClear heeds the scissor but not the viewport, so without it the whole target would be
        // cleared.
        glEnable(GL_SCISSOR_TEST);
        glScissor(part.x, part.y, part.z, part.w);
        glViewport(part.x, part.y, part.z, part.w);
        // Depth writing has to be on, or glClear leaves the depths alone.
        Gpu::SetDepth(false, true);
        GLbitfield what = GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT;
        if (camera_.clear != ClearTo::Nothing) what |= GL_COLOR_BUFFER_BIT;
        // Who films a figure alone wants nothing behind it.
        const bool veiled = veil_ && camera_.clear == ClearTo::Sky;
        const Color color = veiled ? Color(veil_->color, 1) : camera_.background;
        // Filmed pictures hold their colours weighted with their opacity.
        glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
        glClear(what);
        glDisable(GL_SCISSOR_TEST);
    }

    // A new painter takes masking to be off, and a closed alpha mask would also hold for the next
    // clear.
    ~ScenePainter() { SetMasking(false); }

    void PaintAll() {
        SetInstances();
        Gpu::SetBones(list_.Bones());
        // Starts as true where there is to be no sky. With a veil, Clear() has already put the
        // veil's colour there instead.
        bool skyDrawn = camera_.clear != ClearTo::Sky || camera_.orthographic || list_.OfCasters() || veil_;
        for (std::size_t first = 0, count; first < list_.Size(); first += count) {
            const DrawItem& item = list_[first];
            // The sky comes after solid and cut out things, and before the later ones, which may
            // blend with it.
            if (!skyDrawn && item.material->Order() > CutOutOrder) {
                PaintSky();
                skyDrawn = true;
            }
            // Runs of 3 and 2 alike items make two draws, starting at instances 0 and 3. A count
            // of 0 would never end the loop.
            count = list_.Alike(first);
            Paint(item, first, count);
        }
        if (!skyDrawn) PaintSky();
    }

private:
    /// One for each item, in their order, and the sky's behind them.
    void SetInstances() {
        static std::vector<Instance> all;
        all.resize(list_.Size() + 1);
        // glm keeps columns, so the transposed matrix gives rows. A shift by (5, 6, 7) lands in
        // the w of the three rows, and the fourth row, 0 0 0 1, is left out.
        auto rowsOf = [](const Mat4& place) {
            const Mat4 rows = glm::transpose(place);
            return Instance{rows[0], rows[1], rows[2]};
        };
        for (std::size_t i = 0; i < list_.Size(); ++i) {
            const DrawItem& item = list_[i];
            // Of a skinned item's instance the shader reads this one number, so the rest may keep
            // what an earlier list left there.
            if (item.firstBone < 0)
                all[i] = rowsOf(list_.Place(item));
            else
                all[i][0].x = float(item.firstBone);
        }
        // The cube reaches from -1 to 1, so with a near plane at 0.1 its sides stand 0.4 from the
        // eye, beyond that plane.
        all.back() = rowsOf(Placement(eye_, Quat(1, 0, 0, 0), Vec3(camera_.nearest * 4)));
        Gpu::SetInstances(all);
    }

    void Paint(const DrawItem& item, std::size_t first, std::size_t count) {
        const GpuVariant variant = item.firstBone < 0 ? GpuVariant::Plain : GpuVariant::Skinned;
        // Plain solids share one material in a pass of casters, which saves changes of program.
        // Culling and stencil still come from their own.
        const bool plain = list_.OfCasters() && IsPlainSolid(*item.material);
        static const Ref<Material> solid = Material::Make("Unlit");
        if (!Use(plain ? *solid : *item.material, plain ? nullptr : item.overrides, variant)) return;
        // Two mirrorings cancel out, so one alone turns the culling round.
        Gpu::SetCulling(item.material->Culling(), item.mirrored != mirrors_);
        // Lights are uniforms of the program, so Use() has to come first; it resets lights_ when
        // the program changes.
        if (item.lights != lights_) SetLights(list_.Lights(item));
        lights_ = item.lights;
        const StencilScope stencil(*item.material);
        Gpu::Draw(*item.mesh, item.part, first, count);
    }

    /// Neither cut out nor moved by its shader, so that one program draws the depths of all such.
    static bool IsPlainSolid(const Material& material) {
        return material.Order() < CutOutOrder && material.Look().vertexCode.empty() &&
               !material.Look().scattered && !material.Keyword("_ALPHATEST_ON");
    }

    void PaintSky() {
        static const Ref<Material> usual = Material::Make("Skybox/Procedural");
        static const Ref<Mesh> cube =
            Mesh::Make({.vertices = {{-1, -1, -1},
                                     {1, -1, -1},
                                     {-1, 1, -1},
                                     {1, 1, -1},
                                     {-1, -1, 1},
                                     {1, -1, 1},
                                     {-1, 1, 1},
                                     {1, 1, 1}},
                        .indices = {0, 2, 3, 0, 3, 1, 1, 3, 7, 1, 7, 5, 5, 7, 6, 5, 6, 4,
                                    4, 6, 2, 4, 2, 0, 2, 6, 7, 2, 7, 3, 4, 0, 1, 4, 1, 5}});
        const Material* sky = around_.sky ? around_.sky.Get() : usual.Get();
        if (!Use(*sky, nullptr, GpuVariant::Plain)) return;
        Gpu::SetCulling(Cull::None);
        // The instance after the list's last is the sky's own.
        Gpu::Draw(*cube, cube->Parts()[0], list_.Size(), 1);
    }

    bool Use(const Material& material, const PropertySet* overrides, GpuVariant variant) {
        // A program without a name is remembered too, so further items of that material are passed
        // over without another lookup.
        if (&material == material_ && overrides == overrides_ && variant == variant_)
            return program_->name.Get() != 0;
        const GpuProgram& program = Gpu::Use(
            material.Look(), material.KeywordBits() | (list_.OfCasters() ? Gpu::CasterBit : 0), variant);
        material_ = &material;
        overrides_ = overrides;
        variant_ = variant;
        // Compared with the last program alone, so coming back to an earlier one sets its
        // surroundings again.
        const bool fresh = &program != program_;
        program_ = &program;
        if (!program.name) return false;
        if (fresh) {
            SetSurroundings();
            lights_ = -1;
        }
        Gpu::Apply(program, {.own = overrides, .material = &material, .world = &around_.shaderValues});
        const BlendPair blending = material.Blending();
        Gpu::SetBlending(blending.source, blending.target);
        Gpu::SetDepth(material.Look().testsDepth, material.WritesDepth());
        const bool opaque = blending.source == Blend::One && blending.target == Blend::Zero;
        static const Property alphaToMask("_AlphaToMask");
        const bool masks = material.Number(alphaToMask) > 0 && HasSamples();
        SetMasking(masks);
        // The fragment stage raises opacity to at least this. With masking it must stay 0, as the
        // opacity decides the coverage.
        glUniform1f(program.Place(GpuValue::LeastAlpha), opaque && !masks ? 1 : 0);
        glUniform1f(program.Place(GpuValue::Premultiplied), blending.source == Blend::One ? 1 : 0);
        return true;
    }

    /// While it is on, opacity decides how many samples of a pixel are covered.
    void SetMasking(bool masks) {
        if (std::exchange(masks_, masks) == masks) return;
        (masks ? glEnable : glDisable)(GL_SAMPLE_ALPHA_TO_COVERAGE);
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, !masks);  // what it covers stays opaque
    }
    static bool HasSamples() {
        GLint samples = 0;
        glGetIntegerv(GL_SAMPLES, &samples);
        return samples > 1;
    }

    void SetSurroundings() {
        const GpuProgram& program = *program_;
        auto set3 = [&](GpuValue value, Vec3 v) { glUniform3f(program.Place(value), v.x, v.y, v.z); };
        auto set4 = [&](GpuValue value, Vec4 v) { glUniform4f(program.Place(value), v.x, v.y, v.z, v.w); };
        glUniformMatrix4fv(program.Place(GpuValue::ToClip), 1, GL_FALSE, glm::value_ptr(toClip_));
        set3(GpuValue::Eye, eye_);
        const float time = Clock::Time();
        set4(GpuValue::Time, {time, time / 20, time * 2, time * 3});
        const Vec3 ambient[] = {Vec3(around_.ambientSky) * around_.ambientStrength,
                                Vec3(around_.ambientSide) * around_.ambientStrength,
                                Vec3(around_.ambientGround) * around_.ambientStrength};
        glUniform3fv(program.Place(GpuValue::Ambient), 3, &ambient[0].x);
        // A picture without perspective is taken from nowhere, so nothing is far away.
        const FogKind fog = camera_.orthographic ? FogKind::None : around_.fog;
        // A veil takes the place of the fog. With farthest at 50 the density is 0.032; at that
        // distance exp(-2.56) leaves 0.08 of a thing, and the shader's smoothstep takes that to 0.
        if (veil_) {
            set4(GpuValue::FogColor, Vec4(veil_->color, float(FogKind::ExponentialSquared)));
            set4(GpuValue::FogShape, {0, 0, 1.6f / veil_->farthest, veil_->farthest});
        } else {
            set4(GpuValue::FogColor, Vec4(Vec3(around_.fogColor), float(fog)));
            set4(GpuValue::FogShape, {around_.fogStart, around_.fogEnd, around_.fogDensity,
                                      fog == FogKind::None ? 0 : around_.hazeEnd});
        }
        set3(GpuValue::HeightFog, camera_.orthographic || veil_ ? Vec3(0) : around_.heightFog);
        glUniform1f(program.Place(GpuValue::Reflection), around_.reflectionStrength);
        // Without strength SunShadow() returns before it reads these.
        if (shadows_.strength > 0) {
            glUniformMatrix4fv(program.Place(GpuValue::ToShadow), 1, GL_FALSE,
                               glm::value_ptr(shadows_.toMap));
            glUniform2f(program.Place(GpuValue::ShadowShape), shadows_.texel, shadows_.blur);
        }
        const Light* sun = list_.Sun();
        set3(GpuValue::SunDirection, sun ? sun->Owner().Forward() : Vec3(0, -1, 0));
        set3(GpuValue::SunColor, sun ? Vec3(sun->color) * sun->strength : Vec3(0));
    }

    void SetLights(const LightSet& set) {
        // Filled up to set.count, which may not exceed LightSet::Most; the shader's arrays have
        // room for 8.
        Vec4 places[LightSet::Most], colors[LightSet::Most], cones[LightSet::Most];
        for (int i = 0; i < set.count; ++i) {
            const DrawnLight& light = list_.LightAt(set.lights[i]);
            places[i] = light.place;
            colors[i] = light.color;
            cones[i] = light.cone;
        }
        // Sent for an empty set as well, or the lights of the set before would go on shining.
        glUniform1i(program_->Place(GpuValue::LightCount), set.count);
        glUniform1f(program_->Place(GpuValue::ShadowStrength), set.shadowed ? shadows_.strength : 0);
        if (set.count == 0) return;
        glUniform4fv(program_->Place(GpuValue::LightPlace), set.count, &places[0].x);
        glUniform4fv(program_->Place(GpuValue::LightColor), set.count, &colors[0].x);
        glUniform4fv(program_->Place(GpuValue::LightCone), set.count, &cones[0].x);
    }

    const Camera& camera_;
    const DrawList& list_;
    const Surroundings& around_;
    const Mat4 toClip_;
    const Vec3 eye_;
    const SunShadows shadows_;
    const bool mirrors_;
    std::optional<Veil> veil_;

    // What was set last.
    const Material* material_ = nullptr;
    const PropertySet* overrides_ = nullptr;
    // A variant this painter never asks for, so the first Use() cannot match it.
    GpuVariant variant_ = GpuVariant::Overlay;
    const GpuProgram* program_ = nullptr;
    int lights_ = -1;
    bool masks_ = false;
};

}  // namespace

void PaintScene(const Camera& camera, const DrawList& list, const Rect& pixels, const SunShadows& shadows) {
    ScenePainter painter(camera, list, camera.ToClip(), shadows);
    painter.Clear(pixels);
    painter.PaintAll();
}

// Neither clears nor sets a viewport, so the caller has to see to both beforehand.
void PaintDepths(const Camera& camera, const DrawList& list, const Mat4& toClip) {
    ScenePainter(camera, list, toClip, {}).PaintAll();
}

}  // namespace Engine
}  // namespace ZoMobile
