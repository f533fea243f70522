/*
 * Films the player's own figure into a texture shown in a window. After each animation step the
 * view finds the actor, makes sure of camera and texture, measures the figure now and then, and
 * places the camera before it. Around its own camera's drawing it moves the figure's parts to a
 * layer that this camera alone is set to film, and then gives them back their layers, so other
 * cameras see them as before.
 */
#include "windows/items/bag/character_view.h"

#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "base/clock.h"
#include "base/numbers.h"
#include "engine/canvas/elements.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "quality/player_focus.h"

namespace ZoMobile {

constexpr int PreviewLayer = 31;
constexpr float FieldOfView = 26;

ZoInventoryCharacterView& ZoInventoryCharacterView::Attach(SceneObject& area) {
    TextureImage& image = AddTexture(area, "CharView", Place::Fill(), nullptr);
    // Stays off until OnAfterAnimation finds an actor to show.
    image.SetEnabled(false);
    auto& view = image.Owner().Add<ZoInventoryCharacterView>();
    view.image_ = &image;
    return view;
}

void ZoInventoryCharacterView::OnCreated() {
    // The events come for every camera, so both listeners pick out their own.
    Listen(Camera::OnBeforeDrawing, [this](Camera& camera) {
        if (&camera == camera_.Get()) BeginCamera();
    });
    Listen(Camera::OnAfterDrawing, [this](Camera& camera) {
        if (&camera == camera_.Get()) EndCamera();
    });
}

void ZoInventoryCharacterView::OnDisabled() {
    if (camera_) camera_->SetEnabled(false);
}

// The camera is an object of its own outside the window, so it has to be switched off and
// destroyed by hand.
void ZoInventoryCharacterView::OnDestroyed() {
    if (camera_) camera_->Owner().Destroy();
}

void ZoInventoryCharacterView::OnAfterAnimation() {
    constexpr float FitEvery = 0.5f;
    // Filmed in a client behind the others, it would keep that whole world moving for nobody.
    const SceneObject* actor = InWorld().Shown() ? PlayerFocus::Of(InWorld()).self.Get() : nullptr;
    image_->SetEnabled(actor);
    if (!actor) return OnDisabled();
    EnsureCamera();
    camera_->SetEnabled(true);
    // What was taken off is gone, and what came in its place shall be seen at once.
    if (Clock::Time() >= nextFit_ ||
        std::ranges::any_of(parts_, [](const Part& part) { return !part.object; })) {
        nextFit_ = Clock::Time() + FitEvery;
        Fit(*actor);
    }
    Follow(*actor);
}

void ZoInventoryCharacterView::EnsureCamera() {
    if (!camera_) {
        camera_ = &SceneObject::Make("ZoInvCharCamera").Add<Camera>();
        camera_->Use({.fieldOfView = FieldOfView,
                      .nearest = 0.1f,
                      .farthest = 30,
                      .layers = 1u << PreviewLayer,
                      .order = -30,
                      .clear = ClearTo::Color,
                      .background = Color(0),
                      .target = nullptr});
    }
    const UiRect& area = image_->Rectangle();
    const Vec2 size = area.ScreenArea().Size() / area.InCanvas()->Root().Factor();
    // Two pixels for each canvas unit, within bounds: an area of 200 by 300 gets 400 by 600, one
    // 500 wide stops at 768. A new texture is made only when the size changes.
    const int width = Clamp(RoundToInt(2 * size.x), 64, 768),
              height = Clamp(RoundToInt(2 * size.y), 64, 1024);
    if (camera_->target && camera_->target->Width() == width && camera_->target->Height() == height) return;
    camera_->target = RenderTexture::Make(width, height);
    image_->SetTexture(camera_->target);
}

void ZoInventoryCharacterView::Fit(const SceneObject& actor) {
    struct Span {
        float low = INFINITY, high = -INFINITY;
    } skins, meshes;
    parts_.clear();
    // Switched-off renderers are listed too, since their layers are also changed, but only running
    // ones are measured.
    for (Renderer* renderer : actor.AllBelow<Renderer>(Among::All)) {
        if (renderer->Owner().Name() == "BlobShadow") continue;
        parts_.push_back({&renderer->Owner()});
        Span* span = kinds::IsA<SkinnedRenderer>(*renderer) ? &skins
                     : kinds::IsA<MeshRenderer>(*renderer)  ? &meshes
                                                            : nullptr;
        if (!span || !renderer->Running()) continue;
        const Bounds box = renderer->Box();
        *span = {std::min(span->low, box.Min().y), std::max(span->high, box.Max().y)};
    }
    const float feet = actor.Position().y;
    // Skinned parts decide the height, and rigid meshes only where no skinned one was measured. An
    // untouched span has its low above its high; if both are so, half a metre around one metre
    // above the feet is taken.
    const Span span = skins.low <= skins.high     ? skins
                      : meshes.low <= meshes.high ? meshes
                                                  : Span{feet + 0.75f, feet + 1.25f};
    const float height = std::max(span.high - span.low, 1.2f);
    // Breathing does not move the camera.
    if (fitHeight_ >= 0 && std::abs(height - fitHeight_) <= 0.15f * fitHeight_) return;
    fitHeight_ = height;
    fitCenterY_ = (span.low + span.high) / 2 - feet;
}

void ZoInventoryCharacterView::Follow(const SceneObject& actor) {
    const Vec3 target = actor.Position() + Vec3(0, fitCenterY_, 0), level = actor.Forward() * Vec3(1, 0, 1);
    // A figure facing straight up or down has no level direction, and normalizing zero would fail.
    const Vec3 direction = glm::dot(level, level) < 0.001f ? Vec3(0, 0, 1) : glm::normalize(level);
    // The distance at which the height fills the view, and a tenth more: 1.8 gives about 4.29.
    const float distance = fitHeight_ / (2 * std::tan(glm::radians(FieldOfView / 2))) * 1.1f;
    const Vec3 eye = target + direction * distance + Vec3(0, 0.04f * fitHeight_, 0);
    camera_->Owner().SetPosition(eye);
    camera_->Owner().SetRotation(LookRotation(target - eye));
}

void ZoInventoryCharacterView::BeginCamera() {
    for (Part& part : parts_) {
        if (!part.object) continue;
        // For an object listed twice the second entry saves the preview layer, so only the first
        // holds the true one.
        part.ownLayer = part.object->Layer();
        part.object->SetLayer(PreviewLayer);
    }
}

void ZoInventoryCharacterView::EndCamera() {
    // Backwards: an object with two renderers stands in the list twice.
    for (auto part = parts_.rbegin(); part != parts_.rend(); ++part)
        if (part->object) part->object->SetLayer(part->ownLayer);
}

}  // namespace ZoMobile
