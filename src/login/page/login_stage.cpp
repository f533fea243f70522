#include "login/page/login_stage.h"

#include "base/log.h"
#include "base/numbers.h"
#include "content/content_resources.h"
#include "engine/draw/camera.h"
#include "engine/draw/light.h"
#include "engine/draw/models/clip_player.h"
#include "engine/physics/collider.h"
#include "engine/platform/device.h"
#include "engine/scene/templates.h"
#include "login/page/login_axe.h"
#include "world/entities/npcs/npc_model.h"
#include "world/entities/npcs/npc_visuals.h"

namespace ZoMobile {

static constexpr int Layer = 31;
static constexpr int PictureId = 1098001;
static constexpr const char* FigurePath = "FarholtMobs/1098001";

Ref<RenderTexture> ZoLogin1098Stage::Create(SceneObject& owner) {
    auto figure = ZoContentResources::Load<ObjectTemplate>(FigurePath);
    // It may go by another name. The catalog remembers what it lacks, so that waits for the patched content.
    if (!figure && ZoContentResources::Ready()) figure = ZoNpcVisualCatalog::Get(PictureId, 0, true);
    if (!figure) {
        Log::Warn("ZOMOBILE_LOGIN1098: Intro modeli yok ({})", FigurePath);
        return nullptr;
    }
    auto& stage = SceneObject::Make("Login1098Stage").Add<ZoLogin1098Stage>();
    stage.owner_ = &owner;
    try {
        stage.Build(*figure);
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_LOGIN1098: sahne kurulamadı: {}", error.what());
        stage.Owner().Destroy();
        return nullptr;
    }
    return stage.camera_->target;
}

void ZoLogin1098Stage::Build(const ObjectTemplate& figure) {
    Owner().SetPosition({0, -5000, 0});
    SceneObject& model = figure.Copy(&Owner());
    model.SetName("Intro");
    model.SetLocalPosition(Vec3(0));
    model.SetLocalRotation(Quat(1, 0, 0, 0));
    model.SetLocalScale(model.LocalScale() * Vec3(1, 1, -1));
    for (Collider* collider : model.AllBelow<Collider>(Among::All)) collider->Destroy();
    const auto* marker = model.Get<ZoNpcImportedAsset>();
    const auto clip = marker && !marker->clips.empty() ? marker->clips[0]
                                                       : ZoContentResources::Load<AnimationClip>(FigurePath);
    if (clip) {
        auto& player = model.Add<ClipPlayer>();
        player.unscaled = true;
        player.Play(clip);
    }
    AttachLoginAxe(model);

    AddLight({-500, 100, -50}, {0.91f, 0.886f, 0.843f}, 2);
    AddLight({1000, -300, 50}, {0.259f, 0.267f, 0.659f}, 1);
    AddLight({-200, -800, 350}, {0.486f, 0.176f, 0.122f}, 1);

    camera_ = &SceneObject::Make("Camera", &Owner()).Add<Camera>();
    SceneObject& eye = camera_->Owner();
    eye.SetLocalPosition({0.22f, 0.91f, -1.63f});
    eye.SetLocalRotation(LookRotation(Vec3(-0.19f, 1.1f, 0.09f) - eye.LocalPosition()));
    camera_->fieldOfView = 55;
    camera_->nearest = 0.1f;
    camera_->farthest = 32;
    camera_->layers = 1u << Layer;
    camera_->order = -50;
    camera_->clear = ClearTo::Color;
    camera_->background = Color(0);
    constexpr int Height = 768;
    const Vec2 screen = Device::Current().screenSize;
    const int width = Clamp(RoundToInt(screen.x * Height / std::max(screen.y, 1.0f)), 512, 2048);
    camera_->target = RenderTexture::Make(width, Height);
    Owner().SetLayerBelow(Layer);
}

/// From a point towards the figure.
void ZoLogin1098Stage::AddLight(Vec3 from, Vec3 color, float strength) {
    auto& light = SceneObject::Make("Light", &Owner()).Add<Light>();
    light.Owner().SetLocalRotation(LookRotation(-from));
    light.color = Color(color, 1);
    light.strength = strength;
    light.layers = 1u << Layer;
}

void ZoLogin1098Stage::OnFrame() {
    if (!owner_) return Owner().Destroy();
    camera_->SetEnabled(owner_->ActiveInHierarchy());
}

}  // namespace ZoMobile
