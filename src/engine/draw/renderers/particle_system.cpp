/*
 * Simulates particles and draws each as one quad in a batch shared by material and picture. Once a
 * frame, OnAfterAnimation advances the clock, moves the living particles and removes the old, lets
 * Emit add new ones, and measures the box around them; Collect then only reads the result. Emit
 * carries fractions of a particle over in `due_`, so that low rates work at any frame rate. The
 * scale is refreshed before emission, because Born uses it.
 */
#include "engine/draw/renderers/particle_system.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/random.h"
#include "engine/draw/drawing.h"
#include "engine/draw/gpu/draw_list.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

constexpr float FullTurn = 2 * std::numbers::pi_v<float>;
/// Limits come from files; no picture gains by more.
constexpr float MostOfOneSystem = 20'000;

Vec3 AnyDirection() {
    const float height = Random::Between(-1, 1), around = Random::Share() * FullTurn;
    const float out = std::sqrt(1 - height * height);
    return {out * std::cos(around), height, out * std::sin(around)};
}

/// One of `count`, for a share from 0 to 1.
std::size_t StepOf(float share, std::size_t count) {
    // A share of 0.5 among 4 gives 2; a share of 1 would give 4 and is held to 3. Zero, less and
    // NaN give 0.
    return share > 0 ? std::min(std::size_t(std::min(share, 1.0f) * float(count)), count - 1) : 0;
}

// The keys must be sorted by x. Before the first and after the last the end value holds; between
// two it eases: keys (0, 1) and (1, 0) give 0.84 at a share of 0.25. The upper key lies strictly
// above the share, so the span is never zero.
float FactorAt(const std::vector<Vec2>& keys, float share) {
    if (keys.empty()) return 1;
    const auto to = std::ranges::upper_bound(keys, share, {}, [](Vec2 key) { return key.x; });
    if (to == keys.begin()) return to->y;
    if (to == keys.end()) return keys.back().y;
    return glm::mix(to[-1].y, to->y, glm::smoothstep(to[-1].x, to->x, share));
}

/// Smooth, from -1 to 1 along each axis.
Vec3 Eddy(Vec3 at, float time) {
    // Each axis depends only on the other two, so the flow swirls without drawing particles
    // together or apart.
    return glm::sin(Vec3(at.y + 0.7f * at.z + time, at.z + 0.7f * at.x - time, at.x + 0.9f * at.y - time) *
                    3.1f);
}

}  // namespace

void ParticleSystem::Play() {
    StopAndClear();
    emitting_ = true;
    lastPlace_.reset();
}

void ParticleSystem::StopAndClear() {
    particles_.clear();
    emitting_ = false;
    time_ = due_ = 0;
}

void ParticleSystem::OnEnabled() {
    Renderer::OnEnabled();
    particles_.clear();  // they would hang where it once was
    lastPlace_.reset();
}

// Shape offsets and directions are scaled and then turned with the emitter, while `drift` is added
// afterwards along the world's axes. A kind without a branch here starts at one point, along z.
Particle ParticleSystem::Born(Vec3 at, const Quat& turn) const {
    const EmitterShape& shape = settings.shape;
    Vec3 place(0), way(0, 0, 1);
    if (shape.kind == EmitterShape::Kind::Box) {
        place = (Vec3(Random::Share(), Random::Share(), Random::Share()) - 0.5f) * shape.size;
    } else if (shape.kind == EmitterShape::Kind::Cone) {
        // The root spreads particles evenly over the disc: a quarter of them fall within half the
        // radius. The lean grows with the distance, so the middle goes straight and the rim takes
        // the full angle.
        const float out = std::sqrt(Random::Share()), around = Random::Share() * FullTurn;
        const Vec3 side(std::cos(around), std::sin(around), 0);
        const float lean = glm::radians(shape.angle) * out;
        place = side * out * shape.radius;
        way = side * std::sin(lean) + way * std::cos(lean);
    } else if (shape.kind == EmitterShape::Kind::Sphere) {
        way = AnyDirection();
        // The cube root does the same for a volume: a share of 0.125 lands at half the radius.
        place = way * shape.radius * std::cbrt(Random::Share());
    }
    if (shape.randomDirection > 0) way = Normalized(glm::mix(way, AnyDirection(), shape.randomDirection));
    return {.position = at + turn * (scale_ * (shape.position + shape.rotation * place)),
            .velocity = turn * (scale_ * (shape.rotation * way)) * settings.speed + settings.drift,
            .life = Random::Between(settings.life.x, settings.life.y),
            .size = Random::Between(settings.size.x, settings.size.y),
            .rotation = Random::Between(settings.rotation.x, settings.rotation.y)};
}

// Takes velocity, life and size from Born but puts the particle exactly at `place`, without the
// shape's offset. At the limit nothing is born.
void ParticleSystem::EmitAt(Vec3 place) {
    if (std::ssize(particles_) >= settings.most) return;
    particles_.push_back(Born(place, Owner().Rotation()));
    particles_.back().position = place;
    if (onBorn) onBorn(particles_.back());
}

void ParticleSystem::Emit(float seconds) {
    // Whoever gets farther in a frame was put there, and leaves nothing on the way.
    constexpr float Leap = 20;
    const Vec3 place = Owner().Position();
    if (lastPlace_ && glm::distance(*lastPlace_, place) > Leap) lastPlace_.reset();
    const Vec3 from = lastPlace_.value_or(place);
    // Noted even when no time is emitted, so that a way made while paused is not filled with
    // particles later.
    lastPlace_ = place;
    if (!(seconds > 0)) return;
    due_ += density * (settings.perSecond * seconds + settings.perMetre * glm::distance(from, place));
    // The frames of a short life add up to a whole one only nearly.
    constexpr float Whole = 0.999f;
    if (!(due_ >= Whole)) {
        // The negated comparisons also catch NaN, which would otherwise stay in the sum for good.
        // A tiny debt from rounding up is dropped too.
        if (!(due_ > 0)) due_ = 0;
        return;
    }
    const float most = Clamp(std::ceil(density * float(settings.most)), 1.0f, MostOfOneSystem);
    // A sum of 0.9995 counts as 1, and 2.5 gives 2 and leaves 0.5 for later frames.
    const float whole = std::floor(due_ + 1 - Whole);
    // Taken off before the limit applies, so births that find no room are dropped and do not burst
    // out later.
    due_ -= whole;
    // Below zero when there are already more than the limit; the loop then does nothing.
    const int count = int(std::min(whole, most - float(particles_.size())));
    const Quat turn = Owner().Rotation();
    for (int i = 0; i < count; ++i) {
        // Spread over the frame and its way, so that a quick emitter leaves a line and no beads.
        const float share = float(i + 1) / float(count);
        Particle particle = Born(glm::mix(from, place, share), turn);
        // Of four births, the first has lived three quarters of the frame and the last, at the
        // present place, none of it. The cap keeps a long frame from ageing them much.
        particle.age = (1 - share) * std::min(seconds, 0.05f);
        // Called before the particle moves, so that a velocity changed here also counts for the
        // way it has already gone.
        if (onBorn) onBorn(particle);
        particle.position += particle.velocity * particle.age;
        particles_.push_back(particle);
    }
}

void ParticleSystem::OnAfterAnimation() {
    if (!IsPlaying()) return;
    const float step = Clock::FrameTime(), before = std::max(Age(), 0.0f);
    time_ += step;
    const bool ends = !settings.looping && Age() >= settings.duration;
    // Only the part of the step within the duration emits: an age going from 0.98 to 1.01 with a
    // duration of 1 gives 0.02 seconds. An age still below zero gives a negative time, for which
    // Emit adds nothing.
    const float emitted = emitting_ ? (ends ? settings.duration : Age()) - before : 0;
    if (ends) emitting_ = false;
    // The clock has already moved on, so a hidden system still ends on time. It just keeps no
    // particles, and forgets its place so that no trail spans the gap.
    if (!Drawing::Visible(InWorld())) {
        particles_.clear();
        return lastPlace_.reset();
    }

    scale_ = settings.scalesWithParents ? Owner().WorldScale() : Owner().LocalScale();
    Vec3 pull(0, -settings.gravity, 0);
    if (settings.force != Vec3(0)) pull += Owner().Rotation() * settings.force;
    std::erase_if(particles_, [&](Particle& particle) {
        particle.age += step;
        particle.velocity += pull * step;
        particle.position += particle.velocity * step;
        if (const auto& noise = settings.noise; noise.strength > 0)
            particle.position +=
                Eddy(particle.position * noise.frequency, time_ * noise.scroll) * (noise.strength * step);
        // Written so that a NaN age or life also removes the particle.
        return !(particle.age < particle.life);
    });
    // After the movement above, because Emit already moves newborns by their own part of the
    // frame.
    Emit(emitted);
    if (particles_.empty()) return;

    Vec3 low = particles_[0].position, high = low;
    for (const Particle& particle : particles_) {
        low = glm::min(low, particle.position);
        high = glm::max(high, particle.position);
    }
    // The box so far holds only the centres. A square of side 1 reaches about 0.71 from its middle
    // to a corner, whichever way it is turned.
    const float widest = std::max(settings.size.x, settings.size.y) * std::abs(scale_.x) *
                         std::max({1.0f, settings.sizeAtEnd.x, settings.sizeAtEnd.y});
    box_ = {(low + high) * 0.5f, (high - low) * 0.5f + widest * 0.71f};
}

// Without particles `box_` may be from an earlier frame, so the emitter's own place stands in.
Bounds ParticleSystem::Box() const { return particles_.empty() ? Bounds{Owner().Position()} : box_; }

Color ParticleSystem::ColorAt(float share) const {
    const Color color =
        settings.palette.empty() ? settings.color : settings.palette[StepOf(share, settings.palette.size())];
    const auto& keys = settings.colors;
    if (keys.empty()) return color;
    std::size_t next = 0;
    while (next < keys.size() && keys[next].at <= share) ++next;
    // The end colours hold outside the keys, which must be sorted by `at`. Between keys at 0 and
    // 0.5, a share of 0.125 is a quarter of the way. Two keys at one place cause no division by
    // zero, as the next one lies above the share.
    if (next == 0 || next == keys.size()) return color * keys[next ? next - 1 : 0].color;
    const auto &from = keys[next - 1], &to = keys[next];
    return color * glm::mix(from.color, to.color, (share - from.at) / (to.at - from.at));
}

void ParticleSystem::Collect(DrawList& list) const {
    if (particles_.empty() || Materials().empty() || !Materials()[0]) return;
    Batches::Batch& batch = list.BatchFor(Materials()[0], picture);
    const bool lies = settings.facing == ParticleSettings::Facing::Upwards;
    Vec3 right = lies ? Vec3(1, 0, 0) : list.Right(), up = lies ? Vec3(0, 0, 1) : list.Up();
    if (settings.facing == ParticleSettings::Facing::Upright) {
        // Without its vertical part the camera's right keeps the quads standing straight when the
        // camera looks up or down.
        right = Normalized(right * Vec3(1, 0, 1));
        up = {0, 1, 0};
    }
    const Vec2 halfScale = glm::abs(Vec2(scale_)) * 0.5f;
    const auto frames = std::size_t(std::max(settings.frames, 1));
    // The frames lie side by side in one row, so four of them are each a quarter of the picture
    // wide.
    Rect uv{0, 0, 1 / float(frames), 1};
    for (const Particle& particle : particles_) {
        const float share = particle.age / particle.life;
        const Vec2 half = halfScale * particle.size * FactorAt(settings.sizes, share) *
                          glm::mix(settings.sizeAtBirth, settings.sizeAtEnd, share);
        if (frames > 1) {
            // Counts rounds through all frames, of which only the fraction matters: 8 frames at 16
            // a second and an age of 0.3 give 0.6 rounds, which is frame 4 and starts at 0.5 of
            // the width.
            const float rounds = settings.framesPerSecond > 0
                                     ? particle.age * settings.framesPerSecond / float(frames)
                                     : share * settings.cycles;
            uv.x = float(StepOf(rounds - std::floor(rounds), frames)) * uv.width;
        }
        if (settings.facing == ParticleSettings::Facing::Stretched) {
            const Vec3 way = Normalized(particle.velocity);
            // At right angles to both the movement and the line of sight, so that the streak shows
            // its broad side to the eye.
            const Vec3 across = Normalized(glm::cross(way, particle.position - list.Eye()));
            const Vec3 along =
                way * half.y * settings.lengthScale + particle.velocity * (settings.velocityScale / 2);
            batch.AddQuad(particle.position, across * half.x, along, ColorAt(share), uv);
            continue;
        }
        const float turn = particle.rotation + settings.spin * particle.age;
        // Unturned particles are spared the sine and cosine.
        const float cosine = turn == 0 ? 1 : std::cos(turn), sine = turn == 0 ? 0 : std::sin(turn);
        batch.AddQuad(particle.position, (right * cosine - up * sine) * half.x,
                      (up * cosine + right * sine) * half.y, ColorAt(share), uv);
    }
}

}  // namespace Engine
}  // namespace ZoMobile
