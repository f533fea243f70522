/*
 * Films the renderers submitted for a frame with a second camera and blends that film over the
 * marks they leave in the source camera's picture. Submit() gathers them; the rest hangs on the
 * camera events. Before the capture camera draws, Capture() moves the renderers to its layer;
 * before the source camera draws, Veil() swaps their materials for marks and turns on the screen
 * triangles. Restore() takes both back after each camera. The film has to be finished before the
 * source camera begins, which the order of the cameras sees to.
 */
#include "world/entities/states/ghost_renderer.h"

#include <array>
#include <cmath>

#include "base/clock.h"
#include "base/numbers.h"
#include "engine/draw/camera.h"
#include "engine/draw/passes/pipeline.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/scene/scene.h"

namespace ZoMobile {

namespace {

constexpr int MarkOrder = 3100, SmallestSide = 16;

// Adds zero and keeps all of what is there, so no colour changes: only the stencil bit is left
// behind.
const Shader& VeilShader() {
    static const Shader& shader = Shader::Register({.name = "Hidden/ZoMobile/GhostVeil",
                                                    .paths = {"ZoFx/ZoGhostVeil"},
                                                    .properties = {{"_ZoGhostBit", 0.0f}},
                                                    .code = "vec4 Surface() { return vec4(0); }\n",
                                                    .source = Blend::One,
                                                    .target = Blend::OneMinusSourceAlpha,
                                                    .cull = Cull::None,
                                                    .writesDepth = false,
                                                    .stencil = Stencil::Marks,
                                                    .stencilBit = "_ZoGhostBit"});
    return shader;
}

// The blend expects colour already multiplied by alpha: at 0.5 an opaque pixel of the film gives
// half its colour and keeps half of the background.
const Shader& CompositeShader() {
    static const Shader& shader = Shader::Register(
        {.name = "Hidden/ZoMobile/GhostComposite",
         .paths = {"ZoFx/ZoGhostComposite"},
         .properties = {{"_ZoGhostBit", 0.0f}, {"_ZoGhostAlpha", 0.5f}, {"_ZoGhostTex", Ref<Texture>()}},
         .code = R"(
vec4 Surface() { return texture(_ZoGhostTex, Second.xy / Second.w * 0.5 + 0.5) * _ZoGhostAlpha; }
)",
         // The mesh lies on the screen. A little larger and well away from the eye, rounding uncovers no
         // edge.
         .vertexCode = R"(
void Shape(inout Vertex vertex) {
    vec4 place = inverse(uToClip) * vec4(aPlace.xy * 1.5, 0.9, 1);
    vertex.place = place.xyz / place.w;
    Second = uToClip * vec4(vertex.place, 1);
}
)",
         .source = Blend::One,
         .target = Blend::OneMinusSourceAlpha,
         .cull = Cull::None,
         .writesDepth = false,
         .testsDepth = false,
         .stencil = Stencil::OnlyOnMarked,
         .stencilBit = "_ZoGhostBit"});
    return shader;
}

Ref<Material> Make(const Shader& shader, std::string name, int order, int bit) {
    auto material = MakeAsset<Material>(shader);
    material->name = std::move(name);
    material->SetOrder(order);
    material->Set("_ZoGhostBit", float(bit));
    return material;
}

/// Those who hide, or those who blink.
struct Kind {
    const char* name;
    Ref<Material> mark, composite;
    Ref<MeshRenderer> screen;
};

class Ghosts {
public:
    Ghosts() {
        kinds_[0] = {"Stealth", Make(VeilShader(), "ZoGhostMark", MarkOrder, ZoGhostRenderer::StealthBit),
                     Make(CompositeShader(), "ZoGhostComposite", MarkOrder + 1, ZoGhostRenderer::StealthBit)};
        kinds_[1] = {
            "Blink", Make(VeilShader(), "ZoGhostMarkBlink", MarkOrder, ZoGhostRenderer::BlinkBit),
            Make(CompositeShader(), "ZoGhostCompositeBlink", MarkOrder + 2, ZoGhostRenderer::BlinkBit)};
        items_.reserve(64);
        begins_ =
            Camera::OnBeforeDrawing.Subscribe([this](Camera& camera) { Guarded(&Ghosts::Begin, camera); });
        ends_ = Camera::OnAfterDrawing.Subscribe([this](Camera& camera) { Guarded(&Ghosts::End, camera); });
    }
    ~Ghosts() {
        begins_.End();
        ends_.End();
    }

    bool Submit(Camera& camera, std::span<const Ref<Renderer>> look, float alpha) {
        if (failed_) return false;
        // The first to submit in a frame chooses the camera for it and empties the list of the
        // frame before.
        if (!Submitted()) {
            source_ = &camera;
            submitFrame_ = Clock::FrameNumber();
            items_.clear();
        }
        if (source_ != &camera) return false;
        // A blink that passes within 0.005 of 0.5, say 0.498, is drawn with the stealthed for that
        // frame. Their composite keeps the 0.5 it was registered with, so only the other kind
        // needs its alpha set.
        const bool blink = std::abs(alpha - ZoGhostRenderer::StealthAlpha) > 0.005f;
        if (blink) kinds_[1].composite->Set("_ZoGhostAlpha", Clamp01(alpha));
        for (const auto& renderer : look)
            if (renderer) items_.push_back({renderer, blink});
        EnsureCamera();
        EnsureTexture();
        // Last, because EnsureTexture() turns the camera off whenever it replaces the picture.
        capture->SetEnabled(true);
        submittedAt_ = Clock::UnscaledTime();
        return true;
    }

    void Remove() {
        Restore();
        if (capture) capture->Owner().Destroy();
    }

    Ref<Camera> capture;
    Ref<RenderTexture> picture;
    int captured = 0, veiled = 0;

private:
    struct Item {
        Ref<Renderer> renderer;
        // captured tells whether the film shows it. Veil() passes over the rest, which would
        // otherwise vanish behind a mark without a picture.
        bool blink, captured = false;
    };
    struct Veiled {
        Ref<Renderer> renderer;
        // Marks before the swap, and the renderer's own materials from then until Restore() swaps
        // again.
        std::vector<Ref<Material>> materials;
    };

    bool Submitted() const { return submitFrame_ == Clock::FrameNumber() && source_; }

    void EnsureCamera() {
        if (!capture) {
            SceneObject& object = SceneObject::Make("ZO Ghost Capture");
            capture = &object.Add<Camera>();
            capture->clear = ClearTo::Color;
            capture->background = Color(0);
            capture->layers = 1u << ZoGhostRenderer::CaptureLayer;
            // One triangle covers the square from -1 to 1: its long edge runs along x + y = 2 and
            // touches the corner (1, 1). The shader's factor of 1.5 moves that edge to x + y = 3.
            auto mesh = Mesh::Make({.vertices = {{-1, -1, 0}, {3, -1, 0}, {-1, 3, 0}}, .indices = {0, 1, 2}});
            mesh->name = "ZoGhostScreen";
            // The shader places the vertices on the screen wherever the camera is, so the box has
            // to be big enough that culling by it does not drop the triangle.
            mesh->SetBox({Vec3(0), Vec3(50000)});
            for (Kind& kind : kinds_) {
                kind.screen =
                    &SceneObject::Make(std::string("ZO Ghost ") + kind.name, &object).Add<MeshRenderer>();
                kind.screen->mesh = mesh;
                kind.screen->SetMaterial(kind.composite);
                kind.screen->castsShadows = kind.screen->receivesShadows = false;
                kind.screen->SetEnabled(false);
            }
        }
        if (Scene& scene = source_->Owner().InScene(); &capture->Owner().InScene() != &scene)
            Scenes::Move(capture->Owner(), scene);
        // Lower draws first: Veil() wants the film of this same frame.
        capture->order = source_->order - 1;
    }

    // Rounds the render scale up to quarters: 0.7 gives ceil(2.796) / 4 = 0.75. Taking off 0.001
    // keeps a 0.75 with a rounding error from becoming 1. Below 0.5 it stays at 0.5.
    void EnsureTexture() {
        // In steps, so that a render scale that glides does not make a new picture each time.
        const float scale = Clamp(
            std::ceil((source_->InWorld().Part<RenderPipeline>().renderScale - 0.001f) * 4) / 4, 0.5f, 1.0f);
        const Rect pixels = source_->Pixels();
        const int width = std::max(RoundToInt(pixels.width * scale), SmallestSide),
                  height = std::max(RoundToInt(pixels.height * scale), SmallestSide);
        if (!picture || picture->Width() != width || picture->Height() != height) {
            ReleaseTexture();
            picture = RenderTexture::Make(width, height);
            picture->name = "ZoGhostCapture";
            for (Kind& kind : kinds_) kind.composite->Set("_ZoGhostTex", Ref<Texture>(picture));
        }
        capture->target = picture;
    }

    void ReleaseTexture() {
        // The camera must not draw into a picture that is gone; the next Submit() makes a new one
        // and turns it on.
        if (capture) capture->SetEnabled(false);
        DestroyAsset(picture);
    }

    // An exception in either step ends ghosts until Shutdown(): Submit() answers false from then
    // on, and the figures are drawn with their own layers and materials.
    void Guarded(void (Ghosts::*step)(Camera&), Camera& camera) {
        try {
            (this->*step)(camera);
        } catch (const std::exception& error) {
            failed_ = true;
            Restore();
            items_.clear();
            if (capture) capture->SetEnabled(false);
            Log::Warn("ZOMOBILE_GHOST: yarı saydam çizim kapatıldı (parçalar opak çizilir): {}",
                      error.what());
        }
    }

    void Begin(Camera& camera) {
        Restore();
        if (capture == &camera)
            Capture();
        else if (source_ == &camera && Submitted())
            Veil();
        else if (picture && Clock::UnscaledTime() - submittedAt_ > ZoGhostRenderer::IdleSeconds)
            ReleaseTexture();
    }

    void End(Camera& camera) {
        // Asked before Restore() empties the list. Without this stamp Veil() does nothing, so
        // figures that were not filmed in this frame are drawn as always.
        if (capture == &camera && !moved_.empty()) capturedFrame_ = Clock::FrameNumber();
        Restore();
    }

    void Capture() {
        capturedFrame_ = -1;
        captured = veiled = 0;
        if (!Submitted()) return capture->SetEnabled(false);
        capture->Owner().SetPosition(source_->Owner().Position());
        capture->Owner().SetRotation(source_->Owner().Rotation());
        capture->orthographic = source_->orthographic;
        capture->halfHeight = source_->halfHeight;
        capture->fieldOfView = source_->fieldOfView;
        capture->ownView = source_->ownView;
        // The source's finished projection, not one worked out from the size of the picture, since
        // rounding its sides can change their ratio and shift the film against the marks.
        capture->ownProjection = source_->Projection();
        capture->nearest = source_->nearest;
        capture->farthest = source_->farthest;
        for (Item& item : items_) {
            item.captured = item.renderer && item.renderer->Running() && !item.renderer->Hidden();
            if (!item.captured) continue;
            SceneObject& object = item.renderer->Owner();
            // Two renderers on one object of layer 8 leave 8 and then 31 here; undone backwards,
            // the object ends on 8.
            moved_.emplace_back(&object, object.Layer());
            object.SetLayer(ZoGhostRenderer::CaptureLayer);
            ++captured;
        }
    }

    void Veil() {
        if (capturedFrame_ != Clock::FrameNumber() || !capture) return;
        for (const Item& item : items_) {
            if (!item.captured || !item.renderer || item.renderer->Materials().empty()) continue;
            const Ref<Material>& first = item.renderer->Materials()[0];
            // Submitted twice in this frame. A second swap would store the marks as the renderer's
            // own, and Restore(), which goes through the veils forwards, would leave it with them.
            if (first == kinds_[0].mark || first == kinds_[1].mark) continue;
            // The lists of earlier frames are used again, and change places with the renderer's.
            if (veiling_ == veils_.size()) veils_.emplace_back();
            Veiled& veil = veils_[veiling_++];
            Kind& kind = kinds_[item.blink];
            veil.renderer = item.renderer;
            veil.materials.assign(item.renderer->Materials().size(), kind.mark);
            item.renderer->SwapMaterials(veil.materials);
            // The source camera has to draw the screen too, so it goes to the layer of the first
            // figure veiled, which is back from the capture layer by now.
            kind.screen->Owner().SetLayer(veils_[0].renderer->Owner().Layer());
            kind.screen->SetEnabled(true);
        }
        veiled = int(veiling_);
    }

    void Restore() {
        // Backwards: an object with two renderers was moved twice.
        for (; !moved_.empty(); moved_.pop_back())
            if (moved_.back().first) moved_.back().first->SetLayer(moved_.back().second);
        if (veiling_ == 0) return;
        for (Veiled& veil : std::span(veils_).first(std::exchange(veiling_, 0)))
            if (veil.renderer) veil.renderer->SwapMaterials(veil.materials);
        for (Kind& kind : kinds_)
            if (kind.screen) kind.screen->SetEnabled(false);
    }

    std::array<Kind, 2> kinds_;
    std::vector<Item> items_;
    std::vector<std::pair<Ref<SceneObject>, int>> moved_;  ///< with the layer that it had
    std::vector<Veiled> veils_;
    std::size_t veiling_ = 0;  ///< so many of them are in use
    Ref<Camera> source_;
    std::int64_t submitFrame_ = -1, capturedFrame_ = -1;
    float submittedAt_ = 0;
    bool failed_ = false;
    Subscription begins_, ends_;
};

/// One for the process, as one client is in front.
std::unique_ptr<Ghosts> ghosts;

}  // namespace

bool ZoGhostRenderer::Submit(Camera* camera, std::span<const Ref<Renderer>> look, float alpha) {
    if (!camera || look.empty() || !camera->InWorld().Shown()) return false;
    if (!ghosts) ghosts = std::make_unique<Ghosts>();
    return ghosts->Submit(*camera, look, alpha);
}

void ZoGhostRenderer::Shutdown() {
    if (ghosts) ghosts->Remove();
    // Drops a failure as well: the next Submit() starts with a new object.
    ghosts = nullptr;
}

Camera* ZoGhostRenderer::CaptureCamera() { return ghosts ? ghosts->capture.Get() : nullptr; }
RenderTexture* ZoGhostRenderer::Texture() { return ghosts ? ghosts->picture.Get() : nullptr; }
int ZoGhostRenderer::LastCaptured() { return ghosts ? ghosts->captured : 0; }
int ZoGhostRenderer::LastVeiled() { return ghosts ? ghosts->veiled : 0; }

}  // namespace ZoMobile
