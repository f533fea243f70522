/*
 * Keeps a box of falling drops above the player and scatters splashes on the ground around. Create
 * makes the two particle systems, and Update then moves the rain at each call, while the ground
 * height, the search for a roof and the splashes keep slower timers of their own through IsDue.
 * Dispose returns everything to the blank state, from which Create can start again.
 */
#include "world/atmosphere/weather/rain.h"

#include <numbers>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/random.h"
#include "engine/physics/physics.h"
#include "quality/layers.h"
#include "quality/weather_values.h"
#include "world/atmosphere/weather/reflections.h"
#include "world/atmosphere/weather/weather_looks.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

namespace {

constexpr float FallSpeed = 19;

// Where there is no ground, the height of the place itself is the answer.
float HeightBelow(Vec3 place) {
    float height = 0;
    return WorldGround::TryGetHeight(place.x, place.z, height) ? height : place.y;
}

ParticleSystem& MakeParticles(SceneObject& root, const char* name, const char* material,
                              ParticleSettings settings) {
    auto& system = SceneObject::Make(name, &root).Add<ParticleSystem>();
    system.settings = std::move(settings);
    system.castsShadows = system.receivesShadows = false;
    // Each system gets its own material, so that _Splash, which Create sets for the splashes, does
    // not change the rain.
    system.SetMaterial(Material::Make(RainShader));
    system.Materials()[0]->name = material;
    system.Play();
    return system;
}

}  // namespace

bool IsDue(float& next, float every) {
    if (Clock::UnscaledTime() < next) return false;
    // Counted from now and not from the old time, so a long pause is followed by one true and not
    // by a series of them.
    next = Clock::UnscaledTime() + every;
    return true;
}

void LocalRain::Create(const SceneObject& player) {
    groundHeight_ = HeightBelow(player.Position());
    root_ = &SceneObject::Make("Rainy Evening Preview");
    rain_ = &MakeParticles(*root_, "Local Rain", "Weather Rain",
                           {.looping = true,
                            .most = 1600,
                            .shape = {.kind = EmitterShape::Kind::Box, .size = {28, 1, 28}},
                            .life = Vec2(1.2f),
                            .size = {0.022f, 0.04f},
                            .color = {0.65f, 0.78f, 0.94f, 0.24f},
                            .facing = ParticleSettings::Facing::Stretched,
                            .lengthScale = 4,
                            .velocityScale = 0.025f,
                            .drift = {-1.5f, -FallSpeed, 0.6f}});
    splashes_ = &MakeParticles(*root_, "Ground Splashes", "Weather Splashes",
                               {.looping = true,
                                .most = 96,
                                .life = Vec2(0.35f),
                                .size = {0.18f, 0.34f},
                                .color = {0.58f, 0.72f, 0.9f, 0.28f},
                                .sizeAtEnd = Vec2(1.6f),
                                .colors = {{0, {1, 1, 1, 0.8f}}, {1, {1, 1, 1, 0}}},
                                .facing = ParticleSettings::Facing::Upwards,
                                .sizeAtBirth = Vec2(0.2f)});
    splashes_->Materials()[0]->Set("_Splash", 1.0f);
}

void LocalRain::Update(const SceneObject& player, float cameraHeight, float amount) {
    const Vec3 place = player.Position(), up(0, 1, 0);
    if (IsDue(nextGround_, 0.15f)) groundHeight_ = HeightBelow(place);
    if (IsDue(nextShelter_, 0.5f)) {
        const LayerMask roofs = LayerBit(GroundLayer) | LayerBit(MapObjectLayer) | LayerBit(DecorLayer);
        // The ray starts 2.5 above the player's position and is 30 long, so a roof counts from 2.5
        // to 32.5 above it.
        sheltered_ = bool(Physics::Here().Raycast({place + up * 2.5f, up}, 30, {.layers = roofs}));
    }
    // Written before the check below, so the origin follows the player even without particle
    // systems.
    WeatherValue::Of(player.InWorld()).Set(WeatherValue::Origin, Vec4(place.x, groundHeight_, place.z, 1));
    if (!rain_ || !splashes_) return;

    // The rain begins above the camera as well as the ground: ground at 10 and camera at 20 give
    // 26, a camera at 12 gives 22.
    const Vec3 cloud(place.x, std::max(groundHeight_ + 12, cameraHeight + 6), place.z);
    // After a jump of more than 30 the particles of the old place are removed; ordinary walking
    // keeps them.
    if (glm::distance(cloud, rain_->Owner().Position()) > 30) {
        rain_->Clear();
        splashes_->Clear();
    }
    rain_->Owner().SetPosition(cloud);
    // Long enough to reach the ground at FallSpeed, with 0.15 to spare: a cloud 12 above it gives
    // about 0.78 seconds.
    rain_->settings.life = Vec2(Clamp((cloud.y - groundHeight_) / FallSpeed + 0.15f, 0.6f, 2.0f));
    // Under a roof only new drops stop; those already falling live out their time. An amount of
    // 0.5 gives 475 a second, or 250 when frames are slow.
    rain_->settings.perSecond = sheltered_ ? 0 : amount * (FramesAreSlow() ? 500 : 950);
    // IsDue stands last, so its timer is not spent while there is a roof or too little rain. It
    // allows at most about 30 splashes a second.
    if (!sheltered_ && amount >= 0.05f && IsDue(nextSplash_, 0.1f))
        for (int i = 0; i < 3; ++i) Splash(place);
}

void LocalRain::Splash(Vec3 around) {
    // The root spreads the splashes evenly over the disc: a quarter of them fall within 4.5 of the
    // 9, which is a quarter of the area. Without it they would crowd around the player.
    const float away = 9 * std::sqrt(Random::Share()), turn = Random::Share() * 2 * std::numbers::pi_v<float>;
    Vec3 place = around + away * Vec3(std::cos(turn), 0, std::sin(turn));
    // The ground's height is written straight into the place; where there is none, no splash
    // appears. The small lift keeps the flat splash from lying in the surface.
    if (WorldGround::TryGetHeight(place.x, place.z, place.y)) splashes_->EmitAt(place + Vec3(0, 0.025f, 0));
}

void LocalRain::Dispose() {
    // Both particle systems are children of the root and go with it.
    if (root_) root_->Destroy();
    *this = {};
}

}  // namespace ZoMobile
