/*
 * Turns the particle parts of an effect bundle into running particle systems. BuildParticles makes
 * a node with a budgeted system, fills the settings from the part, then lets the fades and, for
 * cosmetics, a second pass replace some of them before it starts the system. The smoke trail is
 * built the same way from fixed figures instead of a part. Without its texture an effect is left
 * out, before a node is made.
 */
#include <algorithm>
#include <numbers>

#include "base/numbers.h"
#include "effects/bundles/fx_player.h"
#include "quality/budgeted_particles.h"

namespace ZoMobile {

// The particle systems of effect bundles.

namespace {

using Part = ZoQ5FxBundle::Part;

// Compared with squared limits to spare the root: 1e-10 stands for a length of 0.00001.
float Squared(Vec3 vector) { return glm::dot(vector, vector); }
Vec2 Ordered(Vec2 pair) { return {std::min(pair.x, pair.y), std::max(pair.x, pair.y)}; }

// Chooses where particles start. A range with a corner away from zero makes a box, an angle alone
// makes a cone, and with neither the default shape stays.
EmitterShape BinaryShape(const Part& part, bool mirrorZ) {
    const Vec3 low = part.ParticleRangeMin, high = part.ParticleRangeMax;
    const bool box = Squared(low) >= 1e-10f || Squared(high) >= 1e-10f;
    if (!box && !(part.ParticleEmitAngle > 0)) return {};
    // A direction too short to normalize counts as forward.
    Quat turn = Squared(part.ParticleEmitDir) > 1e-6f ? FromTo(ForwardAxis, Normalized(part.ParticleEmitDir))
                                                      : NoTurn;
    // The range is measured in the frame of the emit direction, so its middle has to turn with it.
    Vec3 middle = turn * ((low + high) * 0.5f);
    if (mirrorZ) {
        // A mirrored turn takes the way out backwards, which half a turn more sets right.
        constexpr Quat HalfTurn(0, 0, 1, 0);
        // Reversing x and y of the turn mirrors it across the plane z = 0. From no turn at all,
        // the half turn about Y is what remains, so that what left along +Z now leaves along -Z.
        turn = Quat(turn.w, -turn.x, -turn.y, turn.z) * HalfTurn;
        middle.z = -middle.z;
    }
    // The part gives the full opening and the cone wants half: 60 becomes 30. For a box the same
    // angle tells how random the direction is, 90 giving a quarter. A flat range is kept at least
    // 0.01 thick.
    return {.kind = box ? EmitterShape::Kind::Box : EmitterShape::Kind::Cone,
            .position = middle,
            .rotation = turn,
            .size = glm::max(glm::abs(high - low), Vec3(0.01f)),
            .radius = 0.001f,
            .angle = Clamp(part.ParticleEmitAngle / 2, 0.0f, 90.0f),
            .randomDirection = box ? Clamp01(part.ParticleEmitAngle / 360) : 0};
}

// Gives four keys over a life counted from 0 to 1. With a usual life of 2, a fade in of 0.5 and a
// fade out of 1, the colour is full from 0.25 to 0.5. The usual life divides here and must be
// above zero.
std::vector<ParticleSettings::ColorKey> Fades(const Part& part, float usualLife) {
    float risen = Clamp01(part.FadeIn / usualLife), sinks = Clamp01(1 - part.FadeOut / usualLife);
    // Fades that overlap meet halfway: 0.75 and 0.25 both become 0.5.
    if (sinks < risen) risen = sinks = (risen + sinks) / 2;
    // Added light that ignores opacity fades in brightness.
    const bool grey = part.Dst == Blend::One && part.Src != Blend::SourceAlpha;
    const Color clear = grey ? Color(0) : Color(1, 1, 1, 0), full(1);
    return {{0, part.FadeIn > 0 ? clear : full},
            {std::max(risen, 0.001f), full},
            {std::min(sinks, 0.999f), full},
            {1, part.FadeOut > 0 ? clear : full}};
}

// Replaces the shape that BinaryShape chose with a box, even where the part has no range, and adds
// a push along the emit direction.
void ConfigureCosmeticParticles(ParticleSystem& system, const Part& part) {
    ParticleSettings& settings = system.settings;
    const Vec3 way = Squared(part.ParticleEmitDir) > 1e-4f ? part.ParticleEmitDir : ForwardAxis;
    settings.shape = {.kind = EmitterShape::Kind::Box,
                      .position = (part.ParticleRangeMin + part.ParticleRangeMax) * 0.5f,
                      .rotation = LookRotation(way),
                      .size = glm::abs(part.ParticleRangeMax - part.ParticleRangeMin),
                      .randomDirection = Clamp01(part.ParticleEmitAngle / 360)};
    settings.force = Normalized(way) * part.ParticleAcceleration;
    // The atlas takes the place of the first picture if it loads and there is more than one frame;
    // otherwise the system keeps the texture it was made with.
    if (auto atlas = ZoQ5FxPlayer::LoadTexture(part.Cosmetic->atlasKey); atlas && part.TexCount > 1) {
        system.picture = atlas;
        settings.frames = part.TexCount;
        settings.framesPerSecond = std::max(part.TexFps, 1.0f);
    }
}

}  // namespace

void ZoQ5FxPlayer::BuildParticles(const Part& part) {
    auto texture = LoadTexture(part.TexKey + "0000");
    if (!texture) return;
    SceneObject& node = SceneObject::Make("Particle_" + part.TexKey, &Owner());
    node.SetLayer(Owner().Layer());
    node.SetLocalPosition(part.Cosmetic ? part.Cosmetic->pos : PartPosition(part, 0));
    auto& system = BudgetedParticles::Make(node, FxMaterial({part.Src, part.Dst}), texture);

    // The fades lengthen the life instead of eating into it. A life of 1 to 2 with fades of 0.2
    // and 0.3 lasts 1.5 to 2.5, and its usual value is 2.
    const float fades = std::max(part.FadeIn, 0.0f) + std::max(part.FadeOut, 0.0f);
    const Vec2 life = glm::max(Ordered(part.ParticleLife) + fades, Vec2(0.05f)),
               size = Ordered(part.ParticleSize);
    // Both are kept above zero because they are divided by below and in Fades.
    const float usualLife = (life.x + life.y) / 2, usualSize = std::max(0.001f, (size.x + size.y) / 2);
    // Growth is per second, but the settings want a factor at the end of life. A growth of 0.5
    // over 2 seconds on a size of 0.5 gives 1 + 0.5 * 4 = 3; shrinking stops at zero.
    const Vec2 growth(part.ParticleSizeVelocity, part.ParticleSizeVelocityY);
    // Assigned as a whole, so whatever changes single settings has to follow. Three particles
    // every 0.1 seconds make 30 a second; the delay counts as at least 0.02, which also avoids
    // dividing by zero. A part without a life loops.
    system.settings = {
        .looping = part.Life <= 0,
        .duration = part.Life > 0 ? part.Life : std::max(part.ParticleCreateDelay, 0.1f),
        .startDelay = part.StartTime,
        .perSecond = float(std::max(part.ParticleCreateCount, 1)) / std::max(part.ParticleCreateDelay, 0.02f),
        .most = std::max(part.ParticleMax, 1),
        .shape = BinaryShape(part, mirrorZ_),
        .scalesWithParents = true,
        .life = life,
        .size = size,
        .speed = part.ParticleVelocity,
        .gravity = part.ParticleGravity,
        .spin = part.ParticleTextureRotationVelocity,
        .sizeAtEnd = glm::max(1.0f + growth * (usualLife / usualSize), Vec2(0))};
    if (fades > 0) system.settings.colors = Fades(part, usualLife);
    if (part.Cosmetic) ConfigureCosmeticParticles(system, part);
    system.Play();
}

// Blue is the colour without a word in the texture's name: "red" asks for
// "meny_04__meny_01_red_0000", "blue" for "meny_04__meny_01_0000". Particles come both with time
// and with the distance covered, so the trail thickens when its owner moves.
void ZoQ5FxPlayer::AddPathosSmokeTrail(const std::string& color) {
    auto texture = LoadTexture("meny_04__meny_01_" + (color == "blue" ? "" : color + "_") + "0000");
    if (!texture) return;
    SceneObject& node = SceneObject::Make("PathosSmokeTrail", &Owner());
    node.SetLayer(Owner().Layer());
    auto& system =
        BudgetedParticles::Make(node, FxMaterial({Blend::SourceAlpha, Blend::OneMinusSourceAlpha}), texture);
    constexpr Color clear(1, 1, 1, 0);
    system.settings = {.looping = true,
                       .perSecond = 2,
                       .perMetre = 13,
                       .most = 32,
                       .shape = {.kind = EmitterShape::Kind::Sphere, .radius = 0.06f},
                       .scalesWithParents = true,
                       .life = {0.35f, 0.62f},
                       .size = {0.34f, 0.58f},
                       .rotation = {0, 2 * std::numbers::pi_v<float>},
                       .speed = 0.05f,
                       .color = {1, 1, 1, 0.62f},
                       .gravity = -0.012f * 9.81f,
                       .colors = {{0, clear}, {0.15f, Color(1)}, {1, clear}}};
    system.Play();
}

}  // namespace ZoMobile
