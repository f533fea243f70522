/*
 * Simulates a cape as a grid of points joined by springs, in the space of the pin it hangs from.
 * The first points are fixed and the rest are free. Before ticking, the body's vertices are
 * recorded and the profile is finished once; each frame may then lean the cloth and set its
 * inertia. A tick adds wind, waves and inertia to the speeds, lets the springs pull, moves the
 * points while keeping them behind the back, and last shortens what hangs too long. Positions and
 * speeds carry over from tick to tick until SnapToRest.
 */
#include "character/worn/clan/cloth_grid.h"

#include <algorithm>
#include <cmath>
#include <glm/matrix.hpp>
#include <limits>

#include "base/numbers.h"
#include "base/random.h"

namespace ZoMobile {

namespace {

/// From speeds and forces to the way of one step.
constexpr float SourceStep = 0.01f;
// Damping is applied per tick and halves a free speed in about 58 of them. Weight is negative
// because up is positive y. A point may hang 6 percent further from the one above than at rest.
constexpr float SpringDamping = 0.98803246f, Stiffness = 16.5f, Weight = -70, MostStretch = 1.06f;
constexpr float ProfileBand = 0.05f, ProfileMargin = 0.035f, MostBands = 1000;
// Rise, hold and fall take 2.9 of the 3.9 seconds, which leaves one second of calm.
constexpr float GustCycle = 3.9f, GustRise = 1, GustHold = 1, GustFall = 0.9f;
/// A full one outweighs the cloth, and would hold the cape of a standing wearer out level.
constexpr float GustStrength = 0.3f;
// Below every real depth, so the first vertex replaces it, a margin added to it changes nothing,
// and no point is ever pushed out by it.
constexpr float NoBody = -std::numeric_limits<float>::infinity();

struct Weather {
    float windPeriod, rearPush, positionScale;
};
constexpr Weather WeatherOf(CapeMovement movement) {
    // Indexed by the enumerator's value, so the rows must keep the order of CapeMovement.
    constexpr Weather all[] = {{2, 0.2f, 0.2f}, {3, 1, 0.1f}, {1, 2, 0.2f}, {3, 0.05f, 0.1f}};
    return all[int(movement)];
}

// Starts and ends without a jolt: 0.25 gives about 0.16, and 0.5 gives 0.5. Input outside 0 to 1
// is held at the ends.
float Ease(float t) { return t = Clamp01(t), t * t * (3 - 2 * t); }

}  // namespace

// The random offset lets capes hanging side by side gust at different times.
ClothGrid::ClothGrid(const Points& rest) : rest_(rest), gustOffset_(Random::Between(0, GustCycle)) {
    BuildSprings();
    float top = rest[0].y, bottom = top;
    for (Vec3 point : rest) {
        top = std::max(top, point.y);
        bottom = std::min(bottom, point.y);
        halfWidth_ = std::max(halfWidth_, std::abs(point.x));
    }
    profileTop_ = top + 0.1f;
    // The bands reach from 0.1 above the cape to 0.6 below it, leaving room for a hem that swings
    // or stretches. A cape 1.22 high needs 1.92 / 0.05 = 38.4, so 39 bands. The upper limit keeps
    // a broken or huge mesh from asking for endless memory.
    const float bands = std::ceil((profileTop_ - bottom + 0.6f) / ProfileBand);
    bodyBack_.assign(std::size_t(bands < MostBands ? bands : MostBands), NoBody);
    SnapToRest();
}

/// To the eight neighbours, and to the next ones behind those.
void ClothGrid::BuildSprings() {
    // Just points earlier in the grid are named, so each pair gets one spring and is not pulled
    // twice. Doubled, the offsets reach two rows up, so at least two rows must be fixed.
    constexpr int earlier[][2] = {{0, -1}, {-1, -1}, {-1, 0}, {-1, 1}};
    auto apart = [this](int a, int b) { return glm::distance(rest_[a], rest_[b]); };
    springs_.reserve(8 * (Count - Fixed));
    // Pairs of two fixed points get no spring, as neither could move.
    for (int point = Fixed; point < Count; ++point) {
        const int row = point / Width, column = point % Width;
        for (int far : {1, 2})
            for (const auto& [down, aside] : earlier)
                if (const int there = column + far * aside; there >= 0 && there < Width) {
                    const int other = (row + far * down) * Width + there;
                    springs_.push_back({std::uint8_t(point), std::uint8_t(other), apart(point, other)});
                }
        hangLength_[point] = apart(point, point - Width);
        // The one by which its speed is judged: along the rim, and across within.
        const int first = column == 0 ? -Width : row == Height - 1 ? -1 : column == Width - 1 ? Width : 1;
        firstSpring_[point] = apart(point, point + first);
    }
}

// ---- The body

int ClothGrid::BandOf(float y) const {
    // Bands count downwards: with the top at 0.1, a height of -0.03 is 0.13 below it, 2.6 bands,
    // and so in band 2. Heights outside the profile give -1.
    const float band = (profileTop_ - y) / ProfileBand;
    return band >= 0 && band < float(bodyBack_.size()) ? int(band) : -1;
}

float ClothGrid::BodyBack(float y) const {
    const int band = BandOf(y);
    return band < 0 ? NoBody : bodyBack_[band];
}

void ClothGrid::RecordBodyVertices(std::span<const Vec3> vertices, const Mat4& toPin) {
    // Vertices further aside than the cape reaches, such as those of spread arms, would otherwise
    // push it back.
    const float limit = halfWidth_ + 0.03f;
    for (Vec3 vertex : vertices) {
        const Vec3 at = TransformPoint(toPin, vertex);
        if (const int band = BandOf(at.y); band >= 0 && std::abs(at.x) <= limit)
            bodyBack_[band] = std::max(bodyBack_[band], at.z);
    }
}

void ClothGrid::FinishBodyProfile() {
    // Holds the untouched value of the band before, since that band has been overwritten by now.
    float above = NoBody;
    for (std::size_t band = 0; band < bodyBack_.size(); ++band) {
        const float own = bodyBack_[band], below = band + 1 < bodyBack_.size() ? bodyBack_[band + 1] : NoBody;
        // Each band takes the outermost of itself and its neighbours, so the cloth does not catch
        // on steps. Depths 0.05, 0.10 and 0.02 all become 0.135. A second call would widen the
        // body again.
        bodyBack_[band] = std::max({above, own, below}) + ProfileMargin;
        above = own;
    }
}

// ---- Moving

void ClothGrid::SnapToRest() {
    position_ = rest_;
    velocity_.fill(Vec3(0));
    inertia_.fill(Vec3(0));
    upright_ = {1, 0, 0, 0};
    wind_ = {0, Weight, 0};
    // A due time of zero makes the next tick choose a new wind; until then there is just weight.
    nextWind_ = windAngle_ = 0;
    inertiaStarted_ = false;
}

void ClothGrid::LeanTo(const Quat& upright) {
    // The new lean times the old one's inverse, so just the change is applied to points already
    // leaning. Fixed points stay as they are, being held by the pin.
    const glm::mat3 turn(upright * glm::inverse(std::exchange(upright_, upright)));
    for (int point = Fixed; point < Count; ++point)
        for (Points* values : {&position_, &velocity_, &inertia_}) (*values)[point] = turn * (*values)[point];
}

void ClothGrid::UpdateInertia(const Mat4& pin, const Mat4& previous, const Mat4& older, float frameTime,
                              float previousFrameTime) {
    constexpr float Strongest = 20;
    // The change between two speeds over the mean of the two frame times. Ways of 0.02 and then
    // 0.04 in frames of 0.02 seconds are speeds 1 and 2, thus an acceleration of 50. As whole
    // matrices are used, turning counts too, and more for points further out.
    const Mat4 speeding = ((pin - previous) / frameTime - (previous - older) / previousFrameTime) *
                          (2 / (previousFrameTime + frameTime));
    const glm::mat3 lean(upright_);
    // Takes a point into the leaning frame, finds its acceleration in the world and brings that
    // back into pin space. The minus makes the cloth lag behind. An acceleration of 50 gives a
    // force of 25, which is cut to 20 below.
    const Mat4 toForce(lean * glm::inverse(glm::mat3(pin)) * glm::mat4x3(speeding) *
                       Mat4(glm::transpose(lean)) * -0.5f);
    for (int point = Fixed; point < Count; ++point) {
        Vec3 force = TransformPoint(toForce, position_[point]);
        if (const float squared = glm::dot(force, force); squared > Strongest * Strongest)
            force *= Strongest / std::sqrt(squared);
        // The mean with the last force smooths uneven frames. After a reset there is no last one,
        // so the first is taken whole.
        inertia_[point] = inertiaStarted_ ? (inertia_[point] + force) * 0.5f : force;
    }
    inertiaStarted_ = true;
}

void ClothGrid::ChangeWind(CapeMovement movement, float now) {
    const Weather weather = WeatherOf(movement);
    nextWind_ = now + weather.windPeriod;
    const float veer = Random::Between(-2, 2), strength = Random::Between(0.3f, 0.8f);
    // The extra half keeps each turn at 0.5 or more, so a new wind differs from the last.
    windAngle_ += veer + (veer >= 0 ? 0.5f : -0.5f);
    // Zero or less in every case, so the wind's z below points away from the back. Strength 0.5 at
    // a full sine with a rearPush of 1 gives -1.5, and so 52.5; the limit of -2 caps it at 70.
    const float push = std::max(-std::abs(std::sin(windAngle_)) * strength - weather.rearPush, -2.0f);
    wind_ = {7 * strength * std::cos(windAngle_), Weight, -35 * push};
}

/// Waves that run down the cloth: always while it is carried along, and in gusts while it hangs.
std::array<Vec3, ClothGrid::Height> ClothGrid::BuildRowForces(CapeMovement movement, float now) const {
    struct Flapping {
        float frequency, up, aside, back;
    };
    const bool still = movement == CapeMovement::Still;
    Flapping flap = movement == CapeMovement::Running ? Flapping{8, 280, 16, 200} : Flapping{6, 300, 12, 220};
    float gust = 0;
    if (still) {
        // At t = 0.5 the gust is half risen, 0.15; from 1 to 2 it holds 0.3; at 2.45 it is back at
        // 0.15, and from 2.9 on it is zero.
        const float t = Clamp(std::fmod(gustOffset_ + now, GustCycle), 0.0f, GustCycle);
        gust = GustStrength * (Ease(t / GustRise) - Ease((t - GustRise - GustHold) / GustFall));
        flap = {4.6f, 58 * gust, 10, 0};
    }
    std::array<Vec3, Height> forces{};
    for (int row = Fixed / Width; row < Height; ++row) {
        // Zero in row 2 and one in row 8, so the waves grow towards the hem. Each row lags 1.05
        // behind the one above, which makes the wave travel down.
        const float low = float(row - 2) / 6, angle = flap.frequency * now - 1.05f * float(row);
        const float wave = low * std::sin(angle);
        forces[row] = {flap.aside * low * std::sin(angle / 2 + 1.3f),
                       flap.up * wave + gust * (30 * low * low + 76),
                       112 * gust + (still ? 14 * low * std::cos(angle) : flap.back * wave)};
    }
    return forces;
}

void ClothGrid::SpringTick(CapeMovement movement, float now) {
    // The new movement is stored before the time is looked at, so a change brings its own wind at
    // once.
    if (std::exchange(movement_, movement) != movement || now >= nextWind_) ChangeWind(movement, now);
    // Move multiplies speeds by scale again, so dividing by it here gives inertia the same reach
    // in all movements: 0.0001 / 0.36 units a tick for each unit of force.
    const float scale = WeatherOf(movement).positionScale, byInertia = SourceStep / (scale * 0.36f);
    const auto rowForce = BuildRowForces(movement, now);

    for (int row = Fixed / Width; row < Height; ++row) {
        // Wind and waves are reckoned upright and turned into pin space here, so weight pulls down
        // along the body and not along the bent joint.
        const Vec3 push = upright_ * (wind_ + rowForce[row]) * SourceStep;
        for (int point = row * Width; point < (row + 1) * Width; ++point)
            velocity_[point] = SpringDamping * velocity_[point] + push + inertia_[point] * byInertia;
    }
    // The springs read places from before this tick's move. The stretch limit has to come last, as
    // it corrects the places that Move has set.
    PullSprings();
    Move(movement, scale * SourceStep);
    LimitStretch();
}

/// Runs ten thousand times a frame in a crowd. What the fixed points get of it is never read.
void ClothGrid::PullSprings() {
    const Vec3* const places = position_.data();
    Vec3* const speeds = velocity_.data();
    for (const Spring& spring : springs_) {
        const Vec3 &from = places[spring.from], &to = places[spring.to];
        const float x = to.x - from.x, y = to.y - from.y, z = to.z - from.z;
        const float length = std::sqrt(x * x + y * y + z * z);
        // Two points in one place give no direction, and would divide by zero.
        if (length < 0.000001f) continue;
        // Stretched springs pull and pressed ones push. At length 0.12 with 0.10 at rest, both
        // ends gain 0.02 * 16.5 = 0.33 of speed, in opposite directions.
        const float pull = (length - spring.length) * Stiffness / length;
        Vec3 &pulled = speeds[spring.from], &pulling = speeds[spring.to];
        pulled.x += x * pull, pulled.y += y * pull, pulled.z += z * pull;
        pulling.x -= x * pull, pulling.y -= y * pull, pulling.z -= z * pull;
    }
}

void ClothGrid::Move(CapeMovement movement, float scale) {
    // The points run in grid order, so when the middle of the hem is reached its first corner has
    // moved and its last has not. The inward nudge thus acts on the last corner in this tick and
    // on the first in the next.
    constexpr int HemFirst = Count - Width, HemMiddle = HemFirst + Width / 2, HemLast = Count - 1;
    for (int point = Fixed; point < Count; ++point) {
        Vec3 speed = velocity_[point];
        // A step longer than the point's reference spring is slowed. With scale 0.002 and a spring
        // of 0.1 that begins above speed 50.
        if (movement != CapeMovement::Running && firstSpring_[point] < scale * glm::length(speed))
            speed *= 0.7f;
        Vec3 place = position_[point] + speed * scale;
        // The ends of the first free row keep their x, which holds the cape's width at the
        // shoulders.
        if (point == Fixed || point == Fixed + Width - 1) place.x = position_[point].x;
        // The corners of a hanging hem must not curl outwards.
        if (movement == CapeMovement::Still && point == HemMiddle && place.z < position_[HemFirst].z &&
            place.y < position_[HemFirst].y)
            for (int corner : {HemFirst, HemLast}) velocity_[corner].z -= 0.3f;
        // Asked at the new height, as the back differs from band to band. Speed into the body is
        // dropped but speed away from it stays, so the cloth can lift off again.
        if (const float back = BodyBack(place.y); place.z < back) {
            place.z = back;
            speed.z = std::max(speed.z, 0.0f);
        }
        position_[point] = place;
        velocity_[point] = speed;
    }
}

void ClothGrid::LimitStretch() {
    // Runs from top to bottom, so each point is measured from one already corrected.
    for (int point = Fixed; point < Count; ++point) {
        const Vec3 above = position_[point - Width], way = position_[point] - above;
        const float length = glm::length(way), most = MostStretch * hangLength_[point];
        if (length <= 0.000001f || length <= most) continue;
        // Brings the point back along its own direction: with 0.1 at rest, one at 0.12 ends at
        // 0.106. Its speed is cut as well, or it would overshoot again in the next tick.
        position_[point] = above + way * (most / length);
        velocity_[point] *= 0.85f;
    }
}

}  // namespace ZoMobile
