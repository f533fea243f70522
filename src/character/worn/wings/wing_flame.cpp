/*
 * Lets a wing burn with particles born along its joints. Attach puts the component on the wing,
 * and Build lists the segments between joints and makes one particle system for each layer. In
 * each frame OnAfterAnimation works out a strength from visibility, settings and distance, tints
 * the wing by it and has Emit bear particles where Sample picks a point. Measure fits sizes and
 * segment lengths to the wing once a second. It must run before the first Sample, which draws by
 * those lengths; Build sees to that by setting nextSizeCheck_ to 0.
 */
#include "character/worn/wings/wing_flame.h"

#include <algorithm>
#include <numbers>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/random.h"
#include "catalogs/lazy_table.h"
#include "character/worn/item_looks.h"
#include "character/worn/wings/wing_model.h"
#include "core/client_context.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/draw/painted_texture.h"
#include "engine/draw/renderers/particle_system.h"
#include "engine/platform/device.h"
#include "quality/performance_settings.h"

namespace ZoMobile {

namespace {

// Counts for each layer by itself. A frame of 0.5 s would otherwise bear 130 tongues at once.
constexpr int MostAFrame = 24;

// ---- Pictures: how much there is at a point of the unit square.

float TongueShape(Vec2 at) {
    // Narrows from 0.44 at the foot to 0.02 at the tip. The 0.02 keeps the division below from
    // being one by zero at the top.
    const float halfWidth = 0.42f * std::pow(1 - at.y, 0.7f) + 0.02f;
    // 0 on the middle line, which bends a little to the side, and 1 or -1 at the edges.
    const float out = (at.x - 0.5f - 0.03f * std::sin(3.1f * at.y)) / halfWidth;
    // Fades to the edges, loses a third of its strength towards the tip and fades in over the
    // lowest 0.18, so the foot has no hard rim.
    return (1 - 0.35f * at.y) * Clamp01(1 - out * out) * glm::smoothstep(0.0f, 0.18f, at.y);
}
// 1 in the middle and 0 from a distance of 0.5 on, so the corners stay empty. Halfway out it gives
// 0.5, and SparkShape 0.25.
float Round(Vec2 at) { return Clamp01(1 - 2 * glm::distance(at, Vec2(0.5f))); }
float SparkShape(Vec2 at) { return Round(at) * Round(at); }
float SmokeShape(Vec2 at) {
    // The two waves move the factor between 0.5 and 1, which makes the disc patchy.
    return (0.75f + 0.25f * std::sin(17 * at.x + 9 * at.y) * std::sin(13 * at.y - 5 * at.x)) * Round(at);
}

Ref<Texture> Paint(const char* name, float (*shape)(Vec2)) {
    constexpr int Pixels = 64;
    const auto picture = PaintTexture(Pixels, Pixels, [shape](Vec2 pixel) {
        // White throughout, with the shape in the opacity alone, so the layers can colour it.
        // Adding 0.5 takes the middle of the pixel.
        return Color(1, 1, 1, std::floor(shape((pixel + 0.5f) / float(Pixels)) * 255) / 255);
    });
    picture->name = name;
    picture->mipmaps = true;
    return picture;
}

// Painted at the first use and shared by all flames.
struct Pictures {
    Ref<Texture> tongue = Paint("ZoFlame_Tongue", TongueShape), spark = Paint("ZoFlame_Spark", SparkShape),
                 smoke = Paint("ZoFlame_Smoke", SmokeShape);
};
LazyTable<Pictures> pictures;

// ---- Layers. Lengths are for a wing of size 1; a pair is the range of a value left to chance.

struct LayerPlan {
    const char* name;
    // Points to the member and not to a texture, so the plans can be constants while nothing is
    // painted yet.
    Ref<Texture> Pictures::*picture;
    // One adds to what is behind, as fire does; OneMinusSourceAlpha covers it, as smoke does.
    Blend target;
    int mostOnPhones, most;
    float perSecond;
    float lift, scatter;  ///< of the place of birth
    float aside;          ///< the greatest speed over the ground
    Vec2 up, life, size;
};
// The rows must keep the order of LayerKind, which indexes them in Build, Measure and
// OnAfterAnimation.
constexpr LayerPlan Plans[] = {{"FlameSmoke",
                                &Pictures::smoke,
                                Blend::OneMinusSourceAlpha,
                                24,
                                48,
                                14,
                                0.35f,
                                0,
                                0.06f,
                                {0.3f, 0.55f},
                                {1.4f, 2.2f},
                                {0.3f, 0.5f}},
                               {"FlameTongues",
                                &Pictures::tongue,
                                Blend::One,
                                170,
                                320,
                                260,
                                0,
                                0.03f,
                                0.05f,
                                {0.35f, 0.8f},
                                {0.55f, 1.05f},
                                {0.24f, 0.48f}},
                               {"FlameCore",
                                &Pictures::spark,
                                Blend::One,
                                50,
                                100,
                                70,
                                0,
                                0,
                                0,
                                {0.15f, 0.35f},
                                {0.18f, 0.38f},
                                {0.08f, 0.15f}},
                               {"FlameEmbers",
                                &Pictures::spark,
                                Blend::One,
                                30,
                                60,
                                22,
                                0,
                                0,
                                0.35f,
                                {0.6f, 1.2f},
                                {1, 2.2f},
                                {0.04f, 0.08f}}};

using Keys = std::vector<ParticleSettings::ColorKey>;

/// Colours and opacities, which change at times of their own, as one list. Both begin at 0 and end at 1.
Keys Gradient(const Keys& colors, const std::vector<Vec2>& opacities) {
    Keys clear, keys = colors;
    for (Vec2 key : opacities) clear.push_back({key.x, Color(key.y)});
    // The first and last opacity are left out, since the colours already have keys at 0 and 1.
    keys.insert(keys.end(), clear.begin() + 1, clear.end() - 1);
    std::ranges::sort(keys, {}, &Keys::value_type::at);
    auto at = [](const Keys& of, float share) {
        // Starting at the second key means that there is always one before. The end is never
        // reached, as the last key is at 1.
        const auto to = std::ranges::lower_bound(of.begin() + 1, of.end(), share, {}, &Keys::value_type::at);
        return glm::mix(to[-1].color, to->color, (share - to[-1].at) / (to->at - to[-1].at));
    };
    // Each key gets both values at its time. For the tongues the opacity key at 0.08 lies 0.32 of
    // the way from the colour at 0 to that at 0.25, so its green is 0.69 and its opacity 0.62.
    for (auto& key : keys) key.color = Color(Vec3(at(colors, key.at)), at(clear, key.at).a);
    return keys;
}

void ConfigureColors(ZoWingFlameFx::LayerKind kind, ParticleSettings& settings) {
    switch (kind) {
        case ZoWingFlameFx::Tongues:
            settings.colors = Gradient({{0, {1, 0.78f, 0.38f, 1}},
                                        {0.25f, {1, 0.5f, 0.1f, 1}},
                                        {0.55f, {0.9f, 0.2f, 0.03f, 1}},
                                        {1, {0.35f, 0.03f, 0, 1}}},
                                       {{0, 0}, {0.08f, 0.62f}, {0.5f, 0.5f}, {1, 0}});
            settings.sizes = {{0, 0.55f}, {0.35f, 1}, {1, 0.45f}};
            // The strength is not set here: it goes with the wing's size, so Measure sets it.
            settings.noise = {.frequency = 1.4f, .scroll = 0.8f};
            settings.facing = ParticleSettings::Facing::Upright;
            break;
        case ZoWingFlameFx::Cores:
            // Opacity falls evenly along with the colour here, so no Gradient is needed.
            settings.colors = {{0, {1, 0.92f, 0.6f, 0.75f}}, {1, {1, 0.6f, 0.2f, 0}}};
            break;
        case ZoWingFlameFx::Embers:
            settings.colors = Gradient({{0, {1, 0.85f, 0.45f, 1}}, {1, {1, 0.35f, 0.05f, 1}}},
                                       {{0, 1}, {0.6f, 0.8f}, {1, 0}});
            settings.noise = {.frequency = 2};
            break;
        // This is the smoke.
        default:
            settings.colors = Gradient({{0, {0.09f, 0.07f, 0.06f, 1}}, {1, {0.12f, 0.11f, 0.1f, 1}}},
                                       {{0, 0}, {0.35f, 0.28f}, {1, 0}});
            settings.sizeAtEnd = Vec2(2.4f);
            settings.rotation = {0, 2 * std::numbers::pi_v<float>};
    }
}

// Draws from the cube until a point falls into the ball, which spreads the points evenly. About
// half of the draws do, so it takes two on average.
Vec3 InUnitBall() {
    for (;;)
        if (const Vec3 at{Random::Between(-1, 1), Random::Between(-1, 1), Random::Between(-1, 1)};
            glm::dot(at, at) <= 1)
            return at;
}

}  // namespace

ZoWingFlameFx& ZoWingFlameFx::Attach(ZoWingModel& wing, float density) {
    auto& flame = wing.Owner().GetOrAdd<ZoWingFlameFx>();
    // A density of 0 still burns at 0.2, and 5 is held at 3.
    flame.density_ = Clamp(density, 0.2f, 3.0f);
    flame.Build(wing);
    return flame;
}

void ZoWingFlameFx::Build(ZoWingModel& wing) {
    wing_ = &wing;
    nextSizeCheck_ = 0;
    segments_.clear();
    std::vector<SceneObject*> joints;  // parents come first
    while (SceneObject* joint = wing.GetJoint(int(joints.size()))) {
        SceneObject* parent = joint->Parent();
        // A joint whose parent is no joint of the wing makes no segment, nor does one that lies on
        // its parent.
        if (std::ranges::count(joints, parent) &&
            glm::distance(parent->Position(), joint->Position()) > 0.001f)
            segments_.push_back({parent, joint});
        joints.push_back(joint);
    }
    for (int kind = 0; kind < LayerCount; ++kind) {
        // Attaching again renews the segments but keeps the systems that are there.
        if (layers_[kind]) continue;
        const LayerPlan& plan = Plans[kind];
        SceneObject& object = SceneObject::Make(plan.name, &Owner());
        object.SetLayer(Owner().Layer());
        auto& system = object.Add<ParticleSystem>();
        system.settings = {.looping = true,
                           .most = Device::Current().phone ? plan.mostOnPhones : plan.most,
                           .life = plan.life};
        ConfigureColors(LayerKind(kind), system.settings);
        // This hook may be unset.
        if (ItemLooks::EffectMaterial)
            system.SetMaterial(
                ItemLooks::EffectMaterial((*pictures).*plan.picture, Blend::SourceAlpha, plan.target));
        system.castsShadows = system.receivesShadows = false;
        // The plan is a constant, so the reference stays good after the loop. The size is read at
        // each birth, so new particles follow the latest Measure.
        system.onBorn = [this, &plan](Particle& particle) {
            particle.position += size_ * (Vec3(0, plan.lift, 0) + plan.scatter * InUnitBall());
            particle.velocity =
                size_ * Vec3{Random::Between(-plan.aside, plan.aside), Random::Between(plan.up.x, plan.up.y),
                             Random::Between(-plan.aside, plan.aside)};
        };
        system.Play();
        layers_[kind] = &system;
    }
}

void ZoWingFlameFx::Measure() {
    float total = 0, span = 0;
    for (Segment& segment : segments_) {
        const float length =
            segment.from && segment.to ? glm::distance(segment.from->Position(), segment.to->Position()) : 0;
        // A running sum: lengths 0.3 and 0.5 give 0.3 and 0.8. The least length keeps it rising
        // even where joints meet or are gone.
        segment.cumulative = total += std::max(length, 0.0001f);
    }
    // The widest box over the ground counts; height does not.
    for (const auto& visual : wing_->Visuals())
        if (visual) span = std::max({span, 2 * visual->Box().extents.x, 2 * visual->Box().extents.z});
    // A span of 4 gives size 1, while 0.4 would give 0.1 and is held at 0.15.
    size_ = Clamp(span * 0.25f, 0.15f, 2.0f);
    for (int kind = 0; kind < LayerCount; ++kind) layers_[kind]->settings.size = Plans[kind].size * size_;
    Layer(Tongues).settings.gravity = -0.9f * size_;
    Layer(Tongues).settings.noise.strength = 0.35f * size_;
    Layer(Embers).settings.noise.strength = 0.5f * size_;
}

bool ZoWingFlameFx::Visible() const {
    return Drawing::Visible(InWorld()) &&
           std::ranges::any_of(wing_->Visuals(), [](const Ref<Renderer>& visual) {
               // One visible part of the wing is enough.
               return visual && visual->Running() && !visual->Hidden();
           });
}

float ZoWingFlameFx::DistanceScale() const {
    const Camera* camera = ZoClientContext::Camera();
    if (!camera) return 1;
    const float away = glm::distance(camera->Owner().Position(), Owner().Position());
    // Falls in steps: 1 at a distance of 10, 0.55 at 20, 0.25 at 35 and nothing from 60 on.
    return away < 18 ? 1 : away < 35 ? 0.55f : away < 60 ? 0.25f : 0;
}

void ZoWingFlameFx::Tint(bool on) {
    static const Property color("_Color");
    // Off after off has nothing to do. On runs each frame for the flicker, and the first off takes
    // the overrides away.
    if (!std::exchange(tinted_, on) && !on) return;
    const float flicker = 1 + 0.05f * std::sin(11 * Clock::Time()) + 0.03f * std::sin(23.3f * Clock::Time());
    for (const auto& visual : wing_->Visuals()) {
        if (!visual) continue;
        const Material* material = visual->Materials().empty() ? nullptr : visual->Materials()[0].Get();
        // Taken from the material and not from the last override, so the tint does not pile up
        // from frame to frame.
        const Color own = material && material->Has(color) ? material->Vector(color) : Color(1);
        on ? visual->overrides.Set(color, own * Color(flicker * 1.08f, flicker * 0.9f, 0.78f, 1))
           : visual->overrides.Remove(color);
    }
}

void ZoWingFlameFx::OnAfterAnimation() {
    // Sample needs at least one segment, and while time stands still nothing is born.
    if (segments_.empty() || Clock::FrameTime() <= 0) return;
    const float strength = Visible() && !ZoPerformanceSettings::Current().hideItemGlow ? DistanceScale() : 0;
    // Before the return, so that a flame that goes out also gives the wing its own colour back.
    Tint(strength > 0);
    if (strength <= 0) return;
    if (Clock::UnscaledTime() >= nextSizeCheck_) {
        nextSizeCheck_ = Clock::UnscaledTime() + 1;
        Measure();
    }
    const float amount = strength * density_ * (Device::Current().phone ? 0.6f : 1);
    for (LayerKind kind : {Tongues, Cores, Embers, Smoke})
        Emit(kind, amount * Plans[kind].perSecond * Clock::FrameTime());
}

void ZoWingFlameFx::Emit(LayerKind kind, float count) {
    float whole = 0;
    // The fraction waits for the next frame: 260 a second at 0.016 s make 4.16, so 4 are born and
    // 0.16 is kept. What goes beyond MostAFrame is dropped, not made up for later.
    due_[kind] = std::modf(due_[kind] + count, &whole);
    for (int left = int(std::min(whole, float(MostAFrame))); left > 0; --left) Layer(kind).EmitAt(Sample());
}

Vec3 ZoWingFlameFx::Sample() const {
    // A point on the summed length, so long segments get more particles than short ones.
    const float along = Random::Share() * segments_.back().cumulative;
    // With sums 0.3 and 0.8, a point at 0.5 falls into the second segment. The search leaves out
    // the last one, so not finding any earlier means that one and never the end.
    const Segment& segment =
        *std::ranges::lower_bound(segments_.begin(), segments_.end() - 1, along, {}, &Segment::cumulative);
    // A joint may have gone since Build.
    if (!segment.from || !segment.to) return Owner().Position();
    return glm::mix(segment.from->Position(), segment.to->Position(), Random::Share());
}

}  // namespace ZoMobile
