/*
 * Decides after the animation of a frame whether the disc is wanted, fades it in or out, and lays
 * a round mesh over the ground. The mesh is built again when radius or centre has changed or when
 * it has grown old; between builds its object is shifted and its picture turned. The window
 * supplies the hunter, the range and the end of the preview, and the settings hold the player's
 * choice.
 */
#include "autohunt/area_ring.h"

#include <numbers>

#include "autohunt/genie_window.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "content/content_resources.h"
#include "control/planar.h"
#include "effects/fx_drawing.h"
#include "engine/draw/drawing.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

namespace {

constexpr std::string_view PrefKey = "ZoGenie.AreaCircle", TextureResource = "UI/ZO/genie_circle_03";
constexpr float Lift = 0.08f, TurnSeconds = 40, FadePerSecond = 4, FullTurn = 2 * std::numbers::pi_v<float>;
/// The picture's rim lies a little inside its edge.
constexpr float TextureScale = 64.0f / 63;
constexpr std::uint32_t Segments = 96;
constexpr int Order = 3004;

// The second coordinate of the place is the world's z. Where no ground is known the fallback
// serves, and the lift keeps the disc clear of the surface.
float Height(Vec2 at, float fallback) {
    float height = 0;
    return (WorldGround::TryGetHeight(at.x, at.y, height) ? height : fallback) + Lift;
}

}  // namespace

bool ZoGenieAreaRing::SwitchedOn() { return Settings::GetInt(PrefKey, 1) != 0; }

void ZoGenieAreaRing::Switch(bool on) {
    Settings::SetInt(PrefKey, on);
    Settings::Save();
}

void ZoGenieAreaRing::OnAfterAnimation() {
    const float now = Clock::UnscaledTime();
    const SceneObject* player = Window ? Window->Hunter().Player() : nullptr;
    const bool running = player && Window->Hunter().Running();
    const float radius = player ? float(Window->Options().actionRange) : 0;
    // A preview shows the disc without a hunt, but a suspended client or the player's switch hides
    // it in both cases.
    const bool wanted =
        radius > 0 && (running || now < Window->AreaPreviewUntil()) && !Window->Suspended() && SwitchedOn();
    // At 4 per second a full fade takes a quarter of a second, and until it has ended an unwanted
    // disc is still drawn.
    fade_ = Clamp01(fade_ + (wanted ? 1 : -1) * FadePerSecond * Clock::UnscaledFrameTime());
    if (fade_ <= 0 || !player || !Drawing::Visible(InWorld())) {
        if (zone_) zone_->Owner().SetActive(false);
        // Forces a build at the next showing, as the centre or the ground may have changed
        // meanwhile.
        builtRadius_ = 0;
        return;
    }
    if (!MakeObjects()) return;

    // The ground may come later than the ring, so that is laid anew now and then.
    constexpr float moved = 0.05f, previewEvery = 0.15f, atLeastEvery = 2;
    const Vec3 center = running ? Window->Hunter().Origin() : player->Position();
    const float age = now - rebuiltAt_;
    // A running hunt rebuilds as soon as its centre has moved by more than 0.05; a preview, which
    // goes along with the player, waits at least 0.15 seconds between such builds.
    if (radius != builtRadius_ || age > atLeastEvery ||
        (glm::distance(center, builtCenter_) > moved && age > (running ? 0 : previewEvery)))
        Build(center, radius);
    // The vertices are in world coordinates, so the object stays at zero while hunting; in a
    // preview the offset carries the old mesh along until the next build.
    zone_->Owner().SetPosition(running ? Vec3(0) : Planar(center - builtCenter_));
    TurnTexture();
    static const Property tint("_BaseColor");
    zone_->overrides.Set(tint, Vec4(1, 1, 1, fade_));
    zone_->Owner().SetActive(true);
}

bool ZoGenieAreaRing::MakeObjects() {
    // A missing texture is remembered, so loading and warning happen once and not in each frame.
    if (zone_ || textureMissing_) return !textureMissing_;
    const auto texture = ZoContentResources::Load<Texture>(TextureResource);
    textureMissing_ = !texture;
    if (textureMissing_) {
        Log::Warn("ZOMOBILE_GENIE_RING: doku yok: {}", TextureResource);
        return false;
    }
    texture->wrap = TextureWrap::Clamp;
    texture->mipmaps = true;
    zone_ = &SceneObject::Make("ZoGenieAreaZone").Add<MeshRenderer>();
    zone_->mesh = Mesh::Make({});
    zone_->mesh->name = "ZO Genie Area Zone";
    zone_->SetMaterial(FxMaterial({.target = Blend::OneMinusSourceAlpha, .order = Order}));
    zone_->overrides.Set("_BaseMap", texture);
    zone_->castsShadows = zone_->receivesShadows = false;
    return true;
}

void ZoGenieAreaRing::Build(Vec3 center, float radius) {
    builtCenter_ = center;
    builtRadius_ = radius;
    rebuiltAt_ = Clock::UnscaledTime();
    // One ring for each 4 units of radius, within limits: 45 gives 12, 20 gives the least of 8,
    // and 120 the most of 24.
    const auto rings = std::uint32_t(Clamp(std::ceil(radius / 4), 8.0f, 24.0f));
    zone_->mesh->Rewrite([&](MeshData& mesh) {
        mesh.vertices.clear();
        mesh.indices.clear();
        polar_.clear();
        for (std::uint32_t ring = 0; ring <= rings; ++ring)
            for (std::uint32_t step = 0; step <= Segments; ++step) {
                const float angle = float(step) * FullTurn / Segments;
                const Vec2 out = Vec2(std::cos(angle), std::sin(angle)) * (float(ring) / float(rings));
                // A radius of 63 puts the outermost vertices at 64, which brings the picture's rim
                // to 63.
                const Vec2 at = Vec2(center.x, center.z) + out * radius * TextureScale;
                // A ring has 97 vertices, the last in the same direction as the first, so the same
                // step one ring further out is 97 on.
                const auto v = std::uint32_t(mesh.vertices.size()), beyond = v + Segments + 1;
                mesh.vertices.emplace_back(at.x, Height(at, center.y), at.y);
                polar_.push_back(out * 0.5f);
                if (ring == rings || step == Segments) continue;
                // The vertices of ring 0 all lie in the centre, where a second triangle would have
                // no area.
                mesh.indices.insert(mesh.indices.end(), {v, beyond + 1, beyond});
                if (ring > 0) mesh.indices.insert(mesh.indices.end(), {v, v + 1, beyond + 1});
            }
        // Only makes room; TurnTexture fills it in the same frame and relies on both lists being
        // equally long.
        mesh.uvs.resize(polar_.size());
    });
}

void ZoGenieAreaRing::TurnTexture() {
    // One turn takes 40 seconds, so after 10 the picture stands at a quarter turn.
    const float angle = std::fmod(Clock::UnscaledTime(), TurnSeconds) * FullTurn / TurnSeconds;
    const float cos = std::cos(angle), sin = std::sin(angle);
    zone_->mesh->Rewrite([&](MeshData& mesh) {
        std::ranges::transform(polar_, mesh.uvs.begin(), [&](Vec2 p) {
            return Vec2(cos * p.x - sin * p.y + 0.5f, sin * p.x + cos * p.y + 0.5f);
        });
    });
}

void ZoGenieAreaRing::OnDestroyed() {
    if (zone_) zone_->Owner().Destroy();
}

}  // namespace ZoMobile
