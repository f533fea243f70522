/*
 * Turns effect bundles into nodes below the player's object and animates them from the clock.
 * Create loads bundles by name and passes each to Build, which makes the boards, meshes and
 * particles. TickParts then works out the age of each board and mesh from startTime_ and sets its
 * visibility, pose, picture and fade anew. Pictures, meshes and materials sit in one table that
 * all players share, and failed loads are remembered there too. The live entries point into the
 * bundles, so a player holds on to every bundle it has built.
 */
#include "effects/bundles/fx_player.h"

#include <map>

#include "base/clock.h"
#include "base/log.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/draw/renderers/board_renderer.h"
#include "engine/draw/renderers/particle_system.h"
#include "engine/platform/device.h"
#include "quality/performance_settings.h"

namespace ZoMobile {

namespace {

struct Loaded {
    // A null mesh with `broken` unset means that the file is missing, which callers pass over
    // quietly. A broken one makes LoadMesh throw on every call.
    struct MeshFile {
        Ref<Mesh> mesh;
        bool broken = false;
    };
    std::map<std::string, Frames> frames;
    std::map<std::string, MeshFile> meshes;
    std::map<std::tuple<std::uint64_t, Blend, Blend>, Ref<Material>> materials;
};
LazyTable<Loaded> loaded;

/// key + 0, key + 1 and so on, up to the first that is missing.
Frames Numbered(const std::string& key, int count, int digits) {
    Frames frames;
    for (int i = 0; i < count; ++i) {
        // With the key "a" the first name is "a0000" for four digits and "a0" for one.
        auto frame = ZoQ5FxPlayer::LoadTexture(fmt::format("{}{:0{}}", key, i, digits));
        // Stopping at a gap keeps the list free of nulls, but it can be shorter than `count`.
        if (!frame) break;
        frames.push_back(std::move(frame));
    }
    return frames;
}

// The end is exclusive: fades of 0.5 with a Life of 2 show from age 0 up to just before 3.
// Cosmetic boards and particles without texLoop also end after one run of their pictures, so 8
// pictures at 10 a second are gone from 0.8 on. That run is counted with TexCount, not with the
// number of pictures that loaded.
bool Shows(const ZoQ5FxBundle::Part& part, float age) {
    if (age < 0 || (part.Life > 0 && age >= part.FadeIn + part.Life + part.FadeOut)) return false;
    const bool once = part.Cosmetic && part.Type != ZoQ5FxBundle::Mesh && !part.Cosmetic->texLoop;
    return !(once && part.TexFps > 0 && age * part.TexFps >= float(part.TexCount));
}

}  // namespace

Ref<Texture> ZoQ5FxPlayer::LoadTexture(const std::string& key) {
    return key.empty() ? nullptr : LoadFxPicture("ZoPathosFX/tex/" + key);
}

const Frames& ZoQ5FxPlayer::LoadFrames(const std::string& key, int count) {
    // The entry is made before loading, so a miss stays as an empty list and is not tried again. A
    // std::map never moves its values, so the returned reference outlasts later insertions.
    auto [place, first] = loaded->frames.try_emplace(key);
    if (first && !key.empty()) place->second = Numbered(key, count, 4);
    return place->second;
}

Ref<Mesh> ZoQ5FxPlayer::LoadMesh(const std::string& key) {
    // Only the call that inserts the entry reads the file. Later ones get the same mesh, the same
    // null or the same error, without another log line.
    auto [place, first] = loaded->meshes.try_emplace(key);
    try {
        if (first && !key.empty())
            if (auto file = ZoContentResources::Load<DataAsset>("ZoPathosFX/mesh/" + key))
                place->second.mesh = ReadEffectMesh(file->Data(), false);
    } catch (const DataError& error) {
        place->second.broken = true;
        Log::Warn("ZOMOBILE_Q5FX_PARSE_FAIL: {} {}", key, error.what());
    }
    if (place->second.broken) throw DataError("the effect mesh " + key + " is broken");
    return place->second.mesh;
}

Ref<Material> ZoQ5FxPlayer::SharedMaterial(const Ref<Texture>& texture, Blend source, Blend target) {
    if (!texture) return FxMaterial({source, target});
    Ref<Material>& material = loaded->materials[{texture.Id(), source, target}];
    if (!material) {
        // The material from FxMaterial belongs to everyone with that look, so the texture goes on
        // a copy. Setting it on the original would change the picture for all of them.
        material = FxMaterial({source, target})->Copy();
        material->Set("_MainTex", texture);
    }
    return material;
}

float ZoQ5FxPlayer::Range() {
    // A view distance of 100 gives 60 metres. Below 75 the result stays at 45, and above about 133
    // at 80.
    return Clamp(ZoPerformanceSettings::Current().viewDistance * 0.6f, 45.0f, 80.0f);
}

// ---- Building

ZoQ5FxPlayer& ZoQ5FxPlayer::Create(SceneObject& parent, std::string name,
                                   const std::vector<std::string>& bundles, bool partOffsets, bool mirrorZ) {
    auto& player = SceneObject::Make(std::move(name), &parent).Add<ZoQ5FxPlayer>();
    // Both flags have to be set before Build, because AddLive already places the nodes through
    // PartPosition, which reads them.
    player.partOffsets_ = partOffsets;
    player.mirrorZ_ = mirrorZ;
    for (const std::string& wanted : bundles) {
        if (auto bundle = ZoQ5FxBundle::Load(wanted))
            player.Build(std::move(bundle));
        else
            Log::WarnOnce("ZOMOBILE_Q5FX_MISSING: " + wanted);
    }
    return player;
}

void ZoQ5FxPlayer::Build(std::shared_ptr<const ZoQ5FxBundle> bundle) {
    // All meshes are loaded before the first node is made, so a broken one cannot leave half an
    // effect behind. BuildMesh then finds them in the table.
    try {
        for (const Part& part : bundle->Parts)
            if (part.Type == ZoQ5FxBundle::Mesh) LoadMesh(part.ShapeKey);
    } catch (const DataError&) {
        return;  // a bundle with a broken mesh shows nothing
    }
    for (const Part& part : bundle->Parts) {
        if (part.Type == ZoQ5FxBundle::Particle) BuildParticles(part);
        if (part.Type == ZoQ5FxBundle::Board || part.Type == ZoQ5FxBundle::BottomBoard) BuildBoard(part);
        if (part.Type == ZoQ5FxBundle::Mesh) BuildMesh(part);
    }
    // The entries in lives_ hold plain pointers to the parts of this bundle. Keeping the shared
    // pointer keeps them valid; moving it does not move the bundle.
    bundles_.push_back(std::move(bundle));
}

SceneObject& ZoQ5FxPlayer::AddLive(const Part& part, std::string name, Frames frames, Ref<Mesh> mesh) {
    SceneObject& node = SceneObject::Make(std::move(name), &Owner());
    node.SetLayer(Owner().Layer());
    node.SetLocalPosition(PartPosition(part, 0));
    auto& renderer = BoardRenderer::Make(node, FxMaterial({part.Src, part.Dst}), std::move(mesh));
    // Stays off until TickParts has found that the part's time has come, so one with a later
    // StartTime does not flash up at once.
    renderer.SetEnabled(false);
    lives_.push_back({&part, &renderer, std::move(frames)});
    return node;
}

void ZoQ5FxPlayer::BuildBoard(const Part& part) {
    // A TexCount of 0 still asks for picture 0000, so a board with a single picture needs no
    // count.
    const Frames& frames = LoadFrames(part.TexKey, std::max(part.TexCount, 1));
    if (frames.empty()) return;
    SceneObject& node = AddLive(part, "Board_" + part.TexKey, frames, nullptr);
    // This turn is given once. Pose returns before it sets a rotation on a bottom board, so it
    // lasts.
    if (part.Type == ZoQ5FxBundle::BottomBoard && partOffsets_) node.SetLocalRotation(FromEuler({90, 0, 0}));
}

void ZoQ5FxPlayer::BuildMesh(const Part& part) {
    constexpr int MostOfBinary = 8;
    auto mesh = LoadMesh(part.ShapeKey);
    if (!mesh) return;
    // Cosmetics name their pictures by TexKey and four digits. Binary parts take them from the
    // name of the mesh, "key__0" to "key__7".
    Frames frames = part.Cosmetic ? Numbered(part.TexKey, part.TexCount, 4)
                                  : Numbered(part.ShapeKey + "__", MostOfBinary, 1);
    // Changes the textures themselves, so every other user of these pictures sees them repeat as
    // well.
    RepeatFor(*mesh, frames);
    if (!frames.empty())
        AddLive(part, "Mesh_" + part.ShapeKey, std::move(frames), mesh).SetLocalScale(part.MeshScale);
}

// ---- The timeline

void ZoQ5FxPlayer::OnCreated() { startTime_ = Clock::Time(); }

// Boards and meshes keep no progress of their own, so a new start time is enough to rewind them.
// Particle systems have to be played again one by one.
void ZoQ5FxPlayer::Restart() {
    startTime_ = Clock::Time();
    for (ParticleSystem* system : Owner().AllBelow<ParticleSystem>(Among::All)) system->Play();
}

void ZoQ5FxPlayer::OnAfterAnimation() {
    // With the flag set nothing moves the parts from here, and TickParts has to be called from
    // elsewhere.
    if (!cosmeticAnchorDriven_) TickParts();
}

Vec3 ZoQ5FxPlayer::PartPosition(const Part& part, float seconds) const {
    if (!partOffsets_ || part.Cosmetic) return Vec3(0);
    // The mirror applies to the start and the way travelled alike: a z of 2 with 1 travelled
    // becomes -3.
    return (part.Position + Travelled(part.Velocity, part.Acceleration, seconds)) *
           Vec3(1, 1, mirrorZ_ ? -1 : 1);
}

void ZoQ5FxPlayer::TickParts() {
    if (lives_.empty() || !Drawing::Visible(InWorld())) return;
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::ItemEffects);
    const Camera* camera = EffectCamera();
    const bool far = camera && Device::Current().phone &&
                     glm::distance(camera->Owner().Position(), Owner().Position()) > Range();
    const bool off = far || ZoPerformanceSettings::Current().hideItemGlow;
    for (const Live& live : lives_) {
        BoardRenderer* renderer = live.renderer.Get();
        // Hidden renderers are skipped to save work, but not while effects are off, since then
        // each one still has to be disabled.
        if (!renderer || (!off && renderer->Hidden())) continue;
        const Part& part = *live.part;
        const float age = Clock::Time() - startTime_ - part.StartTime;
        renderer->SetEnabled(!off && Shows(part, age));
        if (!renderer->Enabled()) continue;

        // The two fades are multiplied. With FadeIn 0.5, Life 2 and FadeOut 1, age 0.25 gives 0.5
        // on the way in and age 3 gives 0.5 on the way out. An endless part never fades out.
        float fade = part.FadeIn > 0 ? Clamp01(age / part.FadeIn) : 1;
        if (part.Life > 0 && part.FadeOut > 0)
            fade *= Clamp01((part.FadeIn + part.Life + part.FadeOut - age) / part.FadeOut);
        if (part.Cosmetic)
            PoseCosmetic(part, renderer->Owner(), age, camera);
        else
            Pose(part, renderer->Owner(), age, camera);
        // BuildBoard and BuildMesh add no part without pictures, so index 0 exists even when
        // FrameAt falls back to it.
        renderer->picture = live.frames[FrameAt(age, part.TexFps, live.frames.size())];
        // Blending by source alpha already scales the colour by the opacity; dimming the colour
        // too would turn a fade of 0.5 into 0.25. Other source factors need the darker colour.
        renderer->color = Color(Vec3(part.Src == Blend::SourceAlpha ? 1 : fade), fade);
    }
}

void ZoQ5FxPlayer::Pose(const Part& part, SceneObject& node, float seconds, const Camera* camera) const {
    if (partOffsets_) node.SetLocalPosition(PartPosition(part, seconds));
    if (part.Type == ZoQ5FxBundle::Mesh)
        return node.SetLocalRotation(TurnEuler(part.RotationVelocity * seconds));
    const Vec2 size = part.BoardSize + Travelled(part.BoardScaleVelocity, part.BoardScaleAccel, seconds);
    // A shrinking board stops at zero, as a negative scale would turn it over and let it grow
    // again.
    node.SetLocalScale(Vec3(glm::max(size, Vec2(0)), 1));
    if (part.Type != ZoQ5FxBundle::Board || !camera) return;
    Quat look = camera->Owner().Rotation();
    if (part.BoardOnlyY) {
        const Vec3 away = (node.Position() - camera->Owner().Position()) * Vec3(1, 0, 1);
        // With the camera straight above or below, the flattened direction is almost zero and
        // gives no rotation to look along.
        look = glm::dot(away, away) > 1e-6f ? LookRotation(away) : NoTurn;
    }
    // The spin comes first, around the board's own forward axis, and then the board is turned to
    // the camera. Only x of RotationVelocity counts here.
    node.SetRotation(look * glm::angleAxis(part.RotationVelocity.x * seconds, ForwardAxis));
}

}  // namespace ZoMobile
