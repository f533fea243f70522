/*
 * Films a character on a stage of its own and shows the picture on the object's texture image.
 * Each new race and class starts a routine that waits for the models, then replaces the figure;
 * the stage, camera and light are made once and kept. The picture's size is checked each frame,
 * while the camera's place is set only when a figure is built. The stage stands outside the object
 * and therefore follows its enabling, disabling and destruction by hand.
 */
#include "login/characters/creation_preview.h"

#include <cmath>

#include "base/clock.h"
#include "base/numbers.h"
#include "catalogs/new_character_set.h"
#include "character/character_prefabs.h"
#include "character/rig/character_rig.h"
#include "character/worn/armor_mount.h"
#include "character/worn/weapon_mount.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/ui_rect.h"
#include "engine/draw/camera.h"
#include "engine/draw/light.h"
#include "login/characters/preview_figure.h"

namespace ZoMobile {

static constexpr int Layer = 29;

void ZoCreateModelPreview::Show(std::uint8_t race, std::uint16_t classId) {
    // The same pair again does nothing while it is loading or done, so repeated calls do not
    // restart the routine.
    if (race == race_ && classId == classId_ && (current_ || loading_.Active())) return;
    race_ = race;
    classId_ = classId;
    current_ = false;
    // An old figure stays in view until the new one is ready; only without one is the image made
    // invisible.
    if (!figure_) Owner().Get<TextureImage>()->SetColor(Color(0));
    loading_.Stop();
    loading_ = Start(Load());
}

Routine ZoCreateModelPreview::Load() {
    const auto equipment = ZoNewCharSet::EquipmentFor(classId_);
    co_await Until([this] { return ZoCleanCharacterPrefabs::TryPrepare(race_, classId_); });
    if (equipment) {
        // What takes longer is left out.
        constexpr double Patience = 8;
        const double until = Clock::RunningSeconds() + Patience;
        co_await Until([&] {
            // The weapon is asked for only once the armour is ready. Both share the 8 seconds,
            // whereas the wait for the body above has no limit.
            return (ZoCleanArmorMount::TryPrepare(race_, classId_, *equipment) &&
                    ZoCleanWeaponMount::TryPrepare(*equipment)) ||
                   Clock::RunningSeconds() > until;
        });
    }
    Build();
    co_await NextFrame();
    if (figure_) Owner().Get<TextureImage>()->SetColor(Color(1));
}

void ZoCreateModelPreview::Build() {
    if (!stage_) {
        stage_ = &SceneObject::Make("CreatePreviewStage");
        stage_->SetPosition({8000, -5000, 8000});
        camera_ = &AddFigureCamera(*stage_, Layer, 30);
        auto& light = SceneObject::Make("CreatePreviewLight", stage_.Get()).Add<Light>();
        light.Owner().SetLocalPosition({0, 3, 3});
        light.kind = LightKind::Point;
        light.strength = 1.5f;
        light.range = 12;
        light.layers = 1u << Layer;
    }
    if (figure_) figure_->Destroy();
    constexpr std::string_view Tag = "CHARACTER_CREATE";
    figure_ = MakePreviewFigure(*stage_, "CreationCharacter", race_, classId_, std::string(Tag) + "_PREVIEW");
    // Set even when no figure could be made, so Show does not try the same pair again and again.
    current_ = true;
    if (!figure_) return;
    yaw_ = -15;
    figure_->SetLocalRotation(FromEuler({0, yaw_, 0}));
    if (auto equipment = ZoNewCharSet::EquipmentFor(classId_)) DressPreviewFigure(*figure_, *equipment, Tag);
    figure_->SetLayerBelow(Layer);
    auto* rig = figure_->GetBelow<ZoCleanCharacterRig>();
    rig->SetIdleAction("breath");
    rig->TrySampleAction("breath", 0.2f);
    Film();
    Frame();
}

/// Keeps the filmed picture in the proportions of the screen.
void ZoCreateModelPreview::Film() {
    constexpr int Height = 792;
    const Vec2 size = UiRect::Of(Owner())->Size();
    const float aspect = size.y > 1 ? size.x / size.y : 1.3f;
    // A 600 by 400 area gives 1.5 * 792 = 1188. An area without height yet counts as 1.3, which
    // gives 1030.
    const int width = Clamp(RoundToInt(aspect * Height), 600, 2048);
    // OnFrame comes here every frame; a new target is made only when the width changes.
    if (camera_->target && camera_->target->Width() == width) return;
    camera_->target = RenderTexture::Make(width, Height);
    Owner().Get<TextureImage>()->SetTexture(camera_->target);
}

void ZoCreateModelPreview::Frame() {
    constexpr float BodyShare = 0.716f;  // of the picture's height
    constexpr float Drop = 0.055f;       // so far below the middle
    const auto box = FigureBox(*figure_, false);
    if (!box) return;
    const float slope = std::tan(glm::radians(camera_->fieldOfView) / 2);
    // extents.y is half the body, and half the visible height is away * slope. With 0.9 and a
    // field of view of 30 degrees, away is 0.9 / 0.716 / 0.268, about 4.7.
    const float away = std::max(1.0f, box->extents.y / BodyShare / slope);
    camera_->Owner().SetPosition(box->center + Vec3(0, 2 * away * slope * Drop, away));
    camera_->Owner().SetRotation(FromEuler({0, 180, 0}));
}

void ZoCreateModelPreview::OnFrame() {
    if (camera_) Film();
}

void ZoCreateModelPreview::OnDrag(PointerEvent& event) {
    constexpr float DegreesPerPixel = -0.5f;
    // Dragging 100 pixels to the right turns the figure by -50 degrees. Build sets the angle back
    // to -15.
    yaw_ += event.moved.x * DegreesPerPixel;
    if (figure_) figure_->SetLocalRotation(FromEuler({0, yaw_, 0}));
}

void ZoCreateModelPreview::OnEnabled() {
    if (stage_) stage_->SetActive(true);
}

void ZoCreateModelPreview::OnDisabled() {
    if (stage_) stage_->SetActive(false);
}

void ZoCreateModelPreview::OnDestroyed() {
    if (stage_) stage_->Destroy();
}

}  // namespace ZoMobile
