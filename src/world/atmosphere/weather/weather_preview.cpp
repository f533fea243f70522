/*
 * Runs a rainy evening from the press of a button until the ground is dry. Toggle captures the dry
 * state once; after that each frame moves amount_ and wetness_ towards what was asked for, and
 * blends light and fog from the saved state rather than from the previous frame, so errors cannot
 * add up. saved_ doubles as the sign that the weather is running. Restore undoes everything when
 * all is dry, and at once when the component is disabled or destroyed, its world is hidden, or
 * camera and player cannot be found again.
 */
#include "world/atmosphere/weather/weather_preview.h"

#include "actors/local_player.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "core/client_context.h"
#include "core/client_instance.h"
#include "engine/canvas/elements.h"
#include "quality/performance_manager.h"
#include "quality/player_focus.h"
#include "quality/weather_values.h"
#include "world/atmosphere/weather/weather_looks.h"

namespace ZoMobile {

namespace {

constexpr int AbovePremiumBar = 2;  ///< which lies in the same corner

// In seconds.
constexpr float RainBegins = 2.5f, Soaks = 7, Dries = 30;

}  // namespace

void ZoWeatherPreview::RegisterMapRoot(const SceneObject& root) {
    auto* preview = ZoClientInstance<ZoWeatherPreview>::Current();
    // Before the weather starts there is nothing to do, since Capture goes through all roots
    // itself. Without a player no origin is passed, and actors are then taken at any distance.
    if (!preview || !preview->Captured()) return;
    const Ref<SceneObject>& player = preview->player_;
    preview->materials_.Add(root, player ? std::optional(player->Position()) : std::nullopt);
}

// ---- The button

void ZoWeatherPreview::OnCreated() {
    // A second preview in the same world gives way before it becomes the current one or makes a
    // button, so the first stays in charge.
    if (const auto* other = ZoClientInstance<ZoWeatherPreview>::Current();
        other && &other->InWorld() == &InWorld())
        return Destroy();
    ZoClientInstance<ZoWeatherPreview>::Set(this);
    const auto* canvas = Owner().GetAbove<Canvas>(Among::All);
    // Without a canvas the preview works but has no button, which is why later uses of button_
    // test it first.
    if (!canvas) return;
    button_ = &AddButton(canvas->Root(), "WeatherPreviewButton",
                         Place::At(Corner::TopRight, {-136, -16}, {158, 44}), {}, [this] { Toggle(); });
    RaiseAbove(*button_, AbovePremiumBar);
    AddLabel(*button_, "Label", Place::Fill(), "", {.size = 17, .color = {0.82f, 0.91f, 1, 1}, .bold = true});
    ShowButton();
}

// Shows what was asked for, not what is still visible: the label offers rain again while the
// ground is drying.
void ZoWeatherPreview::ShowButton() {
    if (!button_) return;
    const SceneObject& button = button_->Owner();
    button.GetBelow<Label>(Among::All)->SetText(requested_ ? "Hava • Kapat" : "Yağmur • Dene");
    button.Get<Image>()->SetColor(requested_ ? Color(0.22f, 0.36f, 0.48f, 0.96f)
                                             : Color(0.13f, 0.2f, 0.29f, 0.96f));
}

void ZoWeatherPreview::OnEnabled() {
    if (button_) button_->Owner().SetActive(true);
}

void ZoWeatherPreview::OnDisabled() {
    // Puts the dry look back at once, without the slow drying.
    Restore();
    if (button_) button_->Owner().SetActive(false);
}

void ZoWeatherPreview::OnDestroyed() {
    Restore();
    if (button_) button_->Owner().Destroy();
}

void ZoWeatherPreview::Toggle() {
    World::Scope scope(InWorld());
    // Pressed again while the ground dries, the button keeps the first capture. A new one would
    // save the half-wet light as the dry state.
    if (!Captured() && !Capture()) return;
    requested_ = !requested_;
    ShowButton();
}

// ---- Beginning and end

bool ZoWeatherPreview::ResolveReferences() {
    // Prefers the performance manager's camera and the focused player, then falls back on those of
    // the client. Both references are overwritten even if the result is false.
    const auto* manager = ZoPerformanceManager::Instance();
    camera_ = manager && manager->WorldCamera() ? manager->WorldCamera() : ZoClientContext::Camera();
    player_ = PlayerFocus::Of(InWorld()).self;
    if (const auto* walker = player_ ? nullptr : ZoClientContext::Find<LocalPlayer>())
        player_ = &walker->Owner();
    return camera_ && player_;
}

bool ZoWeatherPreview::Capture() {
    // All checks come before the first change, so a false result leaves the scene as it was. The
    // wet surface shader is not among them: without it materials_ adds nothing, and rain falls on
    // ground that stays dry.
    if (!ResolveReferences()) {
        Log::Warn("ZO_WEATHER: Oyuncu ve oyun kamerasi hazir olmali.");
        return false;
    }
    if (!Shader::Named(RainShader) || !Shader::Named(OvercastSkyShader)) {
        Log::Warn("ZO_WEATHER: Yagmur/gokyuzu shader'i yuklenemedi.");
        return false;
    }
    auto& around = InWorld().Part<Surroundings>();
    // Must come before the sky and the camera's clearing are changed below, or the overcast sky
    // would be saved as the one to return to.
    saved_ = {around, &Scenes::Active(), camera_->clear, camera_->background};
    for (Light* light : InWorld().FindAll<Light>())
        if (light->Enabled() && light->kind == LightKind::Directional)
            saved_->lights.push_back({light, light->color, light->strength});

    around.sky = Material::Make(OvercastSkyShader);
    around.sky->name = "Weather Overcast Sky";
    // At amount 0 the new sky shows this colour above the haze, so the clouds can grow out of the
    // old background.
    around.sky->Set("_DayColor", camera_->background);
    camera_->clear = ClearTo::Sky;
    rain_.Create(*player_);
    for (const Scene* scene : InWorld().Scenes())
        for (const SceneObject* root : scene->Roots()) materials_.Add(*root, player_->Position());
    return true;
}

void ZoWeatherPreview::Restore() {
    if (!Captured()) return;
    // Emptying saved_ first makes Captured false, so a second call, as when disabling is followed
    // by destruction, returns at once.
    const Saved saved = *std::exchange(saved_, std::nullopt);
    requested_ = false;
    amount_ = wetness_ = 0;
    auto& around = InWorld().Part<Surroundings>();
    // These are not in the list of restored fields below, so they are set to dry by hand.
    around.shaderValues.Set(WeatherValue::Amount, 0.0f);
    around.shaderValues.Set(WeatherValue::Wetness, 0.0f);
    reflection_.Dispose();
    environment_.Dispose();
    actors_.clear();
    materials_.Dispose();
    for (const auto& [light, color, strength] : saved.lights) {
        if (!light) continue;
        light->color = color;
        light->strength = strength;
    }
    // Skipped when another scene has become the active one, whose surroundings the old values
    // would overwrite.
    if (saved.scene && saved.scene == &Scenes::Active()) {
        auto restore = [&](auto... values) { ((around.*values = saved.around.*values), ...); };
        using S = Surroundings;
        // Any further field that ApplyAtmosphere or Capture changes has to be listed here too, or
        // it stays changed after the rain.
        restore(&S::ambientSky, &S::ambientSide, &S::ambientGround, &S::ambientStrength,
                &S::reflectionStrength, &S::sky, &S::fog, &S::fogColor, &S::fogDensity, &S::fogStart,
                &S::fogEnd);
    }
    if (camera_) {
        camera_->clear = saved.clear;
        camera_->background = saved.background;
    }
    rain_.Dispose();
    ShowButton();
}

// ---- Each frame

void ZoWeatherPreview::OnAfterAnimation() {
    if (!Captured()) return;
    if (!InWorld().Shown()) return Restore();
    // Between two searches the look stays as the last frame left it. If a search fails, the
    // weather ends.
    if (!camera_ || !player_) {
        if (!IsDue(nextSearch_, 1)) return;
        if (!ResolveReferences()) return Restore();
    }
    // The cap keeps the weather from jumping after a long frame: a stall of 2 seconds counts as
    // 0.1, which moves amount_ by 0.04 and wetness_ by about 0.014 while soaking.
    const float step = std::min(Clock::UnscaledFrameTime(), 0.1f), target = requested_ ? 1 : 0;
    amount_ = MoveTowards(amount_, target, step / RainBegins);
    wetness_ = MoveTowards(wetness_, target, step / (requested_ ? Soaks : Dries));
    ApplyAtmosphere();
    rain_.Update(*player_, camera_->Owner().Position().y, amount_);
    WetActors();
    // Unlit surfaces follow the shared wetness value, written in every frame. Shiny materials each
    // need their own number set, so they are updated less often.
    if (IsDue(nextMaterials_, 0.1f)) materials_.UpdateWetness(wetness_);
    if (wetness_ > 0.03f) Reflect();
    // requested_ is tested as well, since both values are still 0 if the first step after a press
    // is 0.
    if (!requested_ && amount_ == 0 && wetness_ == 0) Restore();
}

void ZoWeatherPreview::ApplyAtmosphere() {
    auto& around = InWorld().Part<Surroundings>();
    const Surroundings& dry = saved_->around;
    auto towards = [this](const Color& from, Vec3 to) { return glm::mix(from, Color(to, 1), amount_); };
    around.shaderValues.Set(WeatherValue::Amount, amount_);
    around.shaderValues.Set(WeatherValue::Wetness, wetness_);
    around.ambientSky = towards(dry.ambientSky, {0.32f, 0.39f, 0.53f});
    around.ambientSide = towards(dry.ambientSide, {0.21f, 0.26f, 0.35f});
    around.ambientGround = towards(dry.ambientGround, {0.13f, 0.16f, 0.22f});
    around.ambientStrength = Lerp(dry.ambientStrength, 0.75f, amount_);
    around.reflectionStrength = Lerp(dry.reflectionStrength, 0.85f, amount_);
    for (const auto& [light, color, strength] : saved_->lights) {
        if (!light) continue;
        light->color = towards(color, {0.6f, 0.73f, 0.95f});
        // A light of strength 1 sinks to 0.24 and one of 2 to 0.4 instead of 0.48, while one of
        // 0.5 stops at 0.16 instead of 0.12.
        light->strength = Lerp(strength, Clamp(0.24f * strength, 0.16f, 0.4f), amount_);
    }
    around.fog = FogKind::ExponentialSquared;
    around.fogColor = towards(dry.fogColor, {0.12f, 0.16f, 0.22f});
    // The kind of fog changes at once, so a scene without fog has to start from density 0 to avoid
    // a jump.
    around.fogDensity = Lerp(dry.fog == FogKind::None ? 0 : dry.fogDensity, 0.006f, amount_);
}

void ZoWeatherPreview::WetActors() {
    const Vec3 origin = player_->Position();
    if (IsDue(nextActors_, 2)) {
        std::vector<SceneObject*> near;
        if (const auto* manager = ZoPerformanceManager::Instance())
            manager->CollectWeatherActors(near, origin);
        // Reversed, because the actors are taken from the back: the first one collected is wetted
        // first, one in each frame to spread the work.
        actors_.assign(near.rbegin(), near.rend());
        // Repeating this is cheap and picks up renderers the player has gained since; those
        // already swapped are skipped.
        materials_.Add(*player_, origin);
    }
    if (actors_.empty()) return;
    if (actors_.back()) materials_.Add(*actors_.back(), origin);
    actors_.pop_back();
}

void ZoWeatherPreview::Reflect() {
    if (MapReflectionsAllowed()) {
        reflection_.Tick(*camera_, *player_, rain_.GroundHeight());
        return environment_.Tick(*player_);
    }
    // Tells the shaders to stop reading both pictures when the option goes off during rain, or the
    // last ones would stay on the ground.
    WeatherValue::Of(InWorld()).Set(WeatherValue::EnvironmentReady, 0.0f);
    WeatherValue::Of(InWorld()).Set(WeatherValue::ReflectionPlane, Vec4(0));
}

}  // namespace ZoMobile
