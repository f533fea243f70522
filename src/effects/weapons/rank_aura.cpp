/*
 * Builds and animates the discs and rings that mark a high monthly rank. Apply turns the rank into
 * a tier, and SetTier builds that tier's layers under one root object, all transparent at first.
 * After the animation of each frame the layers are turned, placed and faded in by the time since
 * they were built. A rank outside the range, or the setting switched off, clears them again.
 */
#include "effects/weapons/rank_aura.h"

#include "actors/character_stats.h"
#include "actors/network_target.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "effects/bundles/fx_player.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/draw/renderers/board_renderer.h"
#include "quality/performance_visual.h"

namespace ZoMobile {

namespace {

struct LayerSpec {
    const char* Texture;
    float Size, Gap, Rotation;
    bool Mirror;  ///< the picture is a quarter of the disc
};
struct BillboardSpec {
    const char* Texture;
    float Size, Rotation;
};

constexpr LayerSpec Tiers[3][2] = {
    {{"boss_casting_redvior", 2, 0.05f, 0.2f, true}, {"vosker_groung_red_y01_hdr", 2.7f, 0.1f, -0.2f, true}},
    {{"vosker_groung_red_y01_hdr", 2.5f, 0.1f, -0.2f, true}, {"2020circle_l", 5, 0.15f, 1, false}},
    {{"boss_casting_g01", 2.3f, 0.1f, 0.1f, true}, {"2020circle_l", 4.5f, 0.06f, 1, false}}};
// Tiers with four rings leave the fifth entry without a texture, and SetTier stops at that gap.
// Entries must therefore be filled from the front.
constexpr BillboardSpec BillboardTiers[3][5] = {{{"2020circle_u_cen", 4.5f, -3.7f},
                                                 {"2021circle_k_big", 3.6f, 3.7f},
                                                 {"2021circle_k_big", 3.6f, 4},
                                                 {"2020circle_g", 4, 2.4f},
                                                 {"2021circle_a", 3.9f, -0.6f}},
                                                {{"2020circle_m", 3.6f, 3.7f},
                                                 {"2020circle_m", 3.6f, 4},
                                                 {"2020circle_u", 3.4f, -3.3f},
                                                 {"2020circle_g", 3.6f, 2.4f}},
                                                {{"2020circle_u", 3.6f, -3.7f},
                                                 {"2020circle_u", 3.6f, -3.7f},
                                                 {"2020circle_u", 3.4f, -3.7f},
                                                 {"2020circle_g", 3.6f, 2.4f}}};
// Each layer adds its index: discs get 3010 and 3011, rings 3015 to 3019. More than five discs
// would run into the rings' numbers.
constexpr int GroundOrder = 3010, RingOrder = 3015;
constexpr float RingHeight = 1.3f, GroundFade = 0.2f, RingFade = 1;

Ref<Mesh> GroundFan(bool mirror) {
    MeshData data;
    // The centre, then eight points round a square one unit wide. The points in the middle of the
    // sides are needed for mirrored pictures: the coordinates fold there, and with corners alone
    // both ends of a side would get the same one.
    for (Vec2 at : {Vec2(0, 0), {-1, -1}, {0, -1}, {1, -1}, {1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}}) {
        at *= 0.5f;
        data.vertices.emplace_back(at.x, 0, at.y);
        // Mirrored, the centre reads (0.98, 0.02) and a corner (0.02, 0.98), because 1.92 times a
        // half is 0.96. All four quarters thus show the same picture, a little inside its border.
        data.uvs.push_back(mirror ? Vec2(0.98f - 1.92f * std::abs(at.x), 0.02f + 1.92f * std::abs(at.y))
                                  : at + 0.5f);
    }
    // The remainder closes the fan: the last triangle is 0, 8, 1.
    for (std::uint32_t i = 1; i <= 8; ++i) data.indices.insert(data.indices.end(), {0, i, i % 8 + 1});
    return Mesh::Make(std::move(data));
}

}  // namespace

void ZoRankAura::Apply(SceneObject& actor, std::uint8_t rank) {
    // Rank 1 gets tier 0, ranks 2 to 4 tier 1 and ranks 5 to 10 tier 2.
    if (Settings::GetInt("ZO.RankAura") && rank >= 1 && rank <= 10)
        actor.GetOrAdd<ZoRankAura>().SetTier(rank == 1 ? 0 : rank <= 4 ? 1 : 2);
    else if (auto* aura = actor.Get<ZoRankAura>())
        aura->Clear();
}

void ZoRankAura::SetTier(int tier) {
    // Being told the same tier again must not restart the fade and the turning.
    if (tier == tier_ && root_) return;
    Clear();
    tier_ = tier;
    startedAt_ = Clock::Time();
    root_ = &SceneObject::Make("MonthlyRankAura", &Owner());
    auto add = [this](std::string name, const std::string& texture, int order, Ref<Mesh> fan, float height,
                      Vec3 scale, float spin) {
        auto picture = ZoQ5FxPlayer::LoadTexture(texture + "_0000");
        // A layer without its picture is left out, and the others still show.
        if (!picture) return;
        SceneObject& object = SceneObject::Make(std::move(name), root_.Get());
        object.SetLocalPosition(UpAxis * height);
        object.SetLocalScale(scale);
        auto& renderer = BoardRenderer::Make(object, FxMaterial({.order = order}), fan);
        renderer.picture = picture;
        renderer.color.a = 0;
        // Having a fan is what marks a layer as lying on the ground; rings pass no mesh.
        layers_.push_back({&renderer, spin, bool(fan), height});
    };
    for (int i = 0; const LayerSpec& disc : Tiers[tier]) {
        add("Ground_" + std::to_string(i), std::string("bossmode_gro_a011__") + disc.Texture, GroundOrder + i,
            GroundFan(disc.Mirror), disc.Gap, {disc.Size, 1, disc.Size}, disc.Rotation);
        ++i;
    }
    for (int i = 0; const BillboardSpec& ring : BillboardTiers[tier]) {
        if (!ring.Texture) break;
        add("CharacterRing_" + std::to_string(i), std::string("0000cen__") + ring.Texture, RingOrder + i,
            nullptr, RingHeight, {ring.Size, ring.Size, 1}, ring.Rotation);
        ++i;
    }
    RefreshVisibility();
    // It must not give away somebody who is hidden.
    if (auto* visual = Owner().Get<ZoPerformanceVisual>()) visual->Refresh();
}

void ZoRankAura::Clear() {
    tier_ = -1;
    layers_.clear();
    if (root_) root_->Destroy();
}

void ZoRankAura::RefreshVisibility() {
    const auto* target = Owner().Get<NetworkTarget>();
    const auto* stats = Owner().Get<CharacterStats>();
    // An actor that lacks one of these components counts as alive for it. Needs a root, so callers
    // make or check it first.
    root_->SetActive((!target || target->IsAlive()) && (!stats || stats->IsAlive()));
}

void ZoRankAura::OnAfterAnimation() {
    if (!root_ || !Drawing::Visible(InWorld())) return;
    // Comes before the check of the root, or an aura switched off at death would not return when
    // the actor lives again.
    RefreshVisibility();
    if (!root_->Active()) return;
    const float elapsed = Clock::Time() - startedAt_;
    const Camera* camera = EffectCamera();
    // Half of the largest disc size, 5, since the fan reaches half a unit to each side.
    constexpr float widest = 2.5f;
    slope_.Follow(root_->Position(), widest);
    for (const Layer& layer : layers_) {
        SceneObject& object = layer.renderer->Owner();
        if (layer.ground) {
            object.SetLocalPosition(UpAxis * (layer.height + slope_.Lift()));
            // Read from the right: the disc spins about its own axis, then turns with the root,
            // then leans with the slope. The spin is in radians a second, so 1 takes about 6.3
            // seconds for a full turn.
            object.SetRotation(slope_.Lean() * root_->Rotation() *
                               glm::angleAxis(elapsed * layer.spin, UpAxis));
        } else {
            // Rings take the camera's rotation and spin in the plane of the screen.
            object.SetRotation((camera ? camera->Owner().Rotation() : NoTurn) *
                               glm::angleAxis(elapsed * layer.spin, ForwardAxis));
        }
        // After a tenth of a second the discs are half visible and the rings a tenth.
        layer.renderer->color.a = Clamp01(elapsed / (layer.ground ? GroundFade : RingFade));
    }
}

}  // namespace ZoMobile
