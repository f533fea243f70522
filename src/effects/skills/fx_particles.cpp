/*
 * Turns the particle spec of a part into a running emitter. Spawn takes an idle emitter with the
 * same key or builds one, with its material, picture and settings; Init then sets what differs
 * from launch to launch and starts it. While it runs, OnAfterAnimation moves the emitter by way of
 * FxPart, and OnBorn adjusts single particles where the spec asks for it.
 */
#include "effects/skills/fx_particles.h"

#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "effects/skills/fx_sequence.h"
#include "quality/budgeted_particles.h"

namespace ZoMobile {

namespace {

/// One number counts for both ends.
Vec2 RangeOf(const Numbers& numbers, float least, float most) {
    // Without numbers both ends are 0.1, and a pair in the wrong order is swapped, so the first is
    // never above the second. Both are then clamped: {5, 2} within 0.01 to 30 gives 2 to 5.
    const float a = numbers.empty() ? 0.1f : numbers[0], b = numbers.size() < 2 ? a : numbers[1];
    return {Clamp(std::min(a, b), least, most), Clamp(std::max(a, b), least, most)};
}

ParticleSettings SettingsOf(const ZoSkillFxPartExtra& extra) {
    const ZoSkillParticleSpec& spec = *extra.particle;
    const Vec2 life = RangeOf(spec.life, 0.05f, 10), size = RangeOf(spec.size, 0.01f, 30);
    const Vec3 low = VectorOf(spec.rangeMin), high = VectorOf(spec.rangeMax);
    // The size at the end is a factor, so growth is multiplied by the longest life and divided by
    // the mean size. Growth 0.5, a longest life of 2 and sizes from 1 to 3 give 1 + 0.5 * 2 / 2 =
    // 1.5; shrinking stops at 0.
    const Vec2 growth(spec.sizeVelocityX, spec.sizeVelocityY);
    ParticleSettings settings{
        .perSecond = Clamp(float(spec.createCount) / std::max(spec.createDelay, 0.02f), 0.0f, 2000.0f),
        .most = Clamp(spec.max, 1, 200),
        .shape = {.kind = EmitterShape::Kind::Box,
                  .position = (low + high) * 0.5f,
                  .size = glm::max(glm::abs(high - low), Vec3(0.001f)),
                  .randomDirection = spec.emitType == spec.Spread ? Clamp01(spec.emitAngle / 180) : 0},
        .life = life,
        .size = size,
        .speed = spec.emitType == spec.Gather ? 0 : spec.velocity,
        .gravity = spec.gravity,
        .spin = spec.textureRotation,
        .sizeAtEnd = glm::max(1.0f + growth * (life.y * 2 / (size.x + size.y)), Vec2(0))};
    for (std::int64_t code : spec.colors) settings.palette.push_back(ColorOfCode(code));
    // Fades count only without colors of the spec's own. They become shares of the longest life:
    // with a life of 2, fades of 0.5 each give full opacity from 0.25 to 0.75.
    if (spec.colors.empty() && (extra.fadeIn > 0 || extra.fadeOut > 0)) {
        float risen = Clamp01(extra.fadeIn / life.y), sinks = Clamp01(1 - extra.fadeOut / life.y);
        // Fades that overlap meet in the middle: 1.5 each in a life of 2 gives 0.75 and 0.25, so
        // both become 0.5.
        if (sinks < risen) risen = sinks = (risen + sinks) / 2;
        // Keeps the inner keys strictly between those at 0 and 1.
        risen = Clamp(risen, 0.001f, 0.998f);
        constexpr Color clear(1, 1, 1, 0), full(1);
        settings.colors = {{0, clear},
                           {risen, full},
                           {Clamp(sinks, risen, 0.999f), full},
                           {1, extra.fadeOut > 0 ? clear : full}};
    }
    return settings;
}

}  // namespace

std::string ZoSkillParticleRenderer::AtlasPath(const std::string& prefix, int count) {
    return fmt::format("ZoEffects/ParticleAtlases/{}_atlas_{}", prefix, count);
}

ZoSkillParticleRenderer* ZoSkillParticleRenderer::Spawn(const PartLaunch& launch) {
    const auto& part = launch.part;
    FxPool& pool = FxPools::Current().emitters;
    // The spec's address is the key, so an idle emitter already has settings made from this very
    // spec and needs only Init.
    const FxPool::Key key{{}, part.Extra.get()};
    if (auto* idle = pool.Take<ZoSkillParticleRenderer>(key)) {
        idle->Init(launch);
        return idle;
    }
    int count = Clamp(part.Count, 1, FxSequence::MostFrames);
    auto atlasOf = [&] { return count < 2 ? nullptr : LoadFxPicture(AtlasPath(part.Prefix, count)); };
    Ref<Texture> atlas = atlasOf(), single;
    if (!atlas) {
        const Frames& frames = FxSequence::FramesOf(part.Prefix, count);
        if (frames.empty()) return nullptr;
        count = int(frames.size());
        // The lambda reads `count` by reference, so this second try asks for the atlas of as many
        // frames as were really found. If 12 were named and 8 exist, it looks for the one of 8.
        // Failing that, the first frame serves as a still picture.
        atlas = atlasOf();
        single = frames[0];
    }
    auto& made = pool.Make<ZoSkillParticleRenderer>("ZO_SkillParticles", key);
    const FxLook look{BlendOfCode(part.Extra->sourceBlend), BlendOfCode(part.Extra->destinationBlend)};
    auto& system = BudgetedParticles::Make(made.Owner(), FxMaterial(look), atlas ? atlas : single);
    system.settings = SettingsOf(*part.Extra);
    if (atlas) {
        system.settings.frames = count;
        // Whole rounds through the frames in the longest life: 1 s at 30 frames a second with 10
        // frames gives 3. A short life still gets one round.
        system.settings.cycles = std::max(RoundEven(system.settings.life.y * part.Fps / float(count)), 1.0f);
    }
    if (part.Extra->emitterShape || part.Extra->particle->emitType == ZoSkillParticleSpec::Gather)
        system.onBorn = [&made](Particle& particle) { made.OnBorn(particle); };
    made.emitter_ = &system;
    made.Init(launch);
    return &made;
}

void ZoSkillParticleRenderer::Init(const PartLaunch& launch) {
    ParticleSettings& settings = emitter_->settings;
    // The duration has to be set before Begin, since the part's life is the duration plus the
    // longest life of a particle: 2 s and 0.5 s make 2.5 s after the delay. Begin in turn sets the
    // delay and rotation used below, and Play comes last to start with all of it.
    settings.duration = launch.duration > 0 ? std::min(launch.duration, 60.0f) : 10;
    Begin(launch, settings.duration + settings.life.y);
    settings.startDelay = delay_;
    const Vec3 way = VectorOf(Extra().particle->direction);
    baseRotation_ = rotation_ * (glm::dot(way, way) > 0.001f ? FromTo(ForwardAxis, Normalized(way)) : NoTurn);
    Owner().SetRotation(baseRotation_);
    emitter_->Play();
}

void ZoSkillParticleRenderer::OnBorn(Particle& particle) const {
    const ZoSkillFxPartExtra& extra = Extra();
    if (extra.particle->emitType == ZoSkillParticleSpec::Gather) {
        const Vec3 way =
            TransformPoint(Owner().ToWorld(), VectorOf(extra.particle->gather)) - particle.position;
        if (glm::dot(way, way) > 1e-4f) particle.velocity = Normalized(way) * extra.particle->velocity;
    }
    if (extra.emitterShape) {
        // The emitter's age when this particle was born, so that particles born within one frame
        // spread along the moving shape instead of sharing a point.
        const float bornAt = std::max(emitter_->Age() - particle.age, 0.0f);
        particle.position +=
            TransformDirection(Owner().ToWorld(), extra.emitterShape->Point(extra.meshFps * bornAt));
    }
}

void ZoSkillParticleRenderer::OnAfterAnimation() {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::FxParticles);
    const auto age = Advance();
    if (!age) return;
    const Quat turn = Turn();
    Owner().SetPosition(PlaceAt(*age, *age / std::max(emitter_->settings.duration, 0.001f), turn));
    Owner().SetRotation(turn * baseRotation_);
}

}  // namespace ZoMobile
