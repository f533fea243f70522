#include "engine/draw/gpu/scene_painter.h"

#include <GLES3/gl3.h>

#include <glm/gtc/type_ptr.hpp>

#include "base/clock.h"
#include "engine/draw/gpu/gpu.h"
#include "engine/platform/device.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

/// Sets what a shader knows of its surroundings, and only what has changed since it was last used.
class ScenePainter {
public:
    ScenePainter(const Camera& camera, const DrawList& list)
        : camera_(camera),
          list_(list),
          around_(camera.InWorld().Part<Surroundings>()),
          toClip_(camera.ToClip()),
          eye_(camera.Owner().Position()) {}

    void Clear(int width, int height) {
        const Rect& part = camera_.viewport;
        glEnable(GL_SCISSOR_TEST);
        const int x = int(part.x * float(width)), y = int(part.y * float(height));
        const int right = int((part.x + part.width) * float(width)),
                  top = int((part.y + part.height) * float(height));
        glScissor(x, y, right - x, top - y);
        glViewport(x, y, right - x, top - y);
        Gpu::SetDepth(false, true);
        GLbitfield what = GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT;
        if (camera_.clear != ClearTo::Nothing) what |= GL_COLOR_BUFFER_BIT;
        const Color& color = camera_.background;
        // Filmed pictures hold their colours weighted with their opacity.
        glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
        glClear(what);
        glDisable(GL_SCISSOR_TEST);
    }

    void PaintAll() {
        Gpu::SetBones(list_.Bones());
        SetInstances();
        bool skyDrawn = camera_.clear != ClearTo::Sky || camera_.orthographic;
        for (std::size_t first = 0, count; first < list_.Size(); first += count) {
            const DrawItem& item = list_[first];
            if (!skyDrawn && item.material->Order() > CutOutOrder) {
                PaintSky();
                skyDrawn = true;
            }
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
        auto rowsOf = [](const Mat4& place) {
            const Mat4 rows = glm::transpose(place);
            return Instance{rows[0], rows[1], rows[2]};
        };
        for (std::size_t i = 0; i < list_.Size(); ++i) {
            const DrawItem& item = list_[i];
            if (item.firstBone < 0)
                all[i] = rowsOf(list_.Place(item));
            else
                all[i][0].x = float(item.firstBone);
        }
        all.back() = rowsOf(Placement(eye_, Quat(1, 0, 0, 0), Vec3(camera_.nearest * 4)));
        Gpu::SetInstances(all);
    }

    void Paint(const DrawItem& item, std::size_t first, std::size_t count) {
        const GpuVariant variant = item.firstBone < 0 ? GpuVariant::Plain : GpuVariant::Skinned;
        if (!Use(*item.material, item.overrides, variant)) return;
        Gpu::SetCulling(item.material->Culling(), item.mirrored);
        if (item.lights != lights_) SetLights(list_.Lights(item));
        lights_ = item.lights;
        Gpu::Draw(*item.mesh, item.part, first, count);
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
        Gpu::Draw(*cube, cube->Parts()[0], list_.Size(), 1);
    }

    bool Use(const Material& material, const PropertySet* overrides, GpuVariant variant) {
        if (&material == material_ && overrides == overrides_ && variant == variant_)
            return program_->name.Get() != 0;
        const GpuProgram& program = Gpu::Use(material.Look(), material.KeywordBits(), variant);
        material_ = &material;
        overrides_ = overrides;
        variant_ = variant;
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
        glUniform1f(program.Place(GpuValue::LeastAlpha), opaque ? 1 : 0);
        glUniform1f(program.Place(GpuValue::Premultiplied), blending.source == Blend::One ? 1 : 0);
        return true;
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
        set4(GpuValue::FogColor, Vec4(Vec3(around_.fogColor), float(fog)));
        set4(GpuValue::FogShape, {around_.fogStart, around_.fogEnd, around_.fogDensity, 0});
        const Light* sun = list_.Sun();
        set3(GpuValue::SunDirection, sun ? sun->Owner().Forward() : Vec3(0, -1, 0));
        set3(GpuValue::SunColor, sun ? Vec3(sun->color) * sun->strength : Vec3(0));
    }

    void SetLights(const LightSet& set) {
        Vec4 places[LightSet::Most], colors[LightSet::Most], cones[LightSet::Most];
        for (int i = 0; i < set.count; ++i) {
            const DrawnLight& light = list_.LightAt(set.lights[i]);
            places[i] = light.place;
            colors[i] = light.color;
            cones[i] = light.cone;
        }
        glUniform1i(program_->Place(GpuValue::LightCount), set.count);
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

    // What was set last.
    const Material* material_ = nullptr;
    const PropertySet* overrides_ = nullptr;
    GpuVariant variant_ = GpuVariant::Overlay;
    const GpuProgram* program_ = nullptr;
    int lights_ = -1;
};

}  // namespace

void PaintScene(const Camera& camera, const DrawList& list) {
    if (!Gpu::Begin()) return;
    ScenePainter painter(camera, list);
    RenderTexture* picture = camera.target.Get();
    const Vec2 screen = Device::Current().screenSize;
    if (picture || camera.renderScale == 1 || camera.clear == ClearTo::Nothing) {
        const Vec2 size = picture ? picture->Size() : screen;
        Gpu::Target(picture);
        painter.Clear(int(size.x), int(size.y));
        return painter.PaintAll();
    }
    // Another number of pixels than the screen has: drawn aside, then stretched to its place.
    static Ref<RenderTexture> aside;
    const Vec2 size = glm::max(glm::round(screen * std::clamp(camera.renderScale, 0.1f, 2.0f)), Vec2(1));
    if (!aside || aside->Size() != size) aside = RenderTexture::Make(int(size.x), int(size.y));
    Gpu::Target(aside.Get());
    painter.Clear(int(size.x), int(size.y));
    painter.PaintAll();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, aside->framebuffer.Get());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    auto part = [&](Vec2 whole) {
        const Rect& view = camera.viewport;
        return std::array{int(view.x * whole.x), int(view.y * whole.y), int((view.x + view.width) * whole.x),
                          int((view.y + view.height) * whole.y)};
    };
    const auto from = part(size), to = part(screen);
    glBlitFramebuffer(from[0], from[1], from[2], from[3], to[0], to[1], to[2], to[3], GL_COLOR_BUFFER_BIT,
                      GL_LINEAR);
}

}  // namespace Engine
}  // namespace ZoMobile
