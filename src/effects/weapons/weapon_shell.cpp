/*
 * Turns a model's stored numbers into a mesh and plays the frames of an effect on it.
 * FxMeshData::Of loads and keeps the numbers by stem, ToMesh builds the mesh from them, and
 * Configure hangs that mesh up in several passes. OnFrame then advances one clock, from which Show
 * derives the frames of passes and tails and the shift of the passes.
 */
#include "effects/weapons/weapon_shell.h"

#include <map>

#include "base/clock.h"
#include "base/random.h"
#include "base/record.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "engine/draw/renderers/board_renderer.h"
#include "engine/draw/renderers/particle_system.h"

namespace ZoMobile {

static LazyTable<std::map<std::string, std::optional<FxMeshData>>> shells;

const FxMeshData* FxMeshData::Of(const std::string& stem) {
    // The entry is made before loading, so a missing file is remembered too and not looked for
    // again. Map entries stay in place, so pointers handed out outlast later insertions.
    auto [place, first] = shells->try_emplace(stem);
    try {
        if (first)
            if (auto file = ZoContentResources::Load<DataAsset>("ZoItemFX/ClientOfficial/" + stem))
                place->second = ReadJson<FxMeshData>(file->Text());
    } catch (const JsonError&) {
        place->second.emplace();
    }
    return place->second ? &*place->second : nullptr;
}

Ref<Mesh> FxMeshData::ToMesh() const {
    if (mesh_) return mesh_;
    MeshData data;
    for (std::size_t at = 0; at < p.size() / 3; ++at) {
        data.vertices.emplace_back(p[at * 3], p[at * 3 + 1], p[at * 3 + 2]);
        data.normals.push_back(n.size() == p.size() ? Vec3(n[at * 3], n[at * 3 + 1], n[at * 3 + 2])
                                                    : ForwardAxis);
        if (Textured()) data.uvs.emplace_back(u[at * 2], u[at * 2 + 1]);
    }
    data.indices.assign(i.begin(), i.end());
    return mesh_ = Mesh::Make(std::move(data));
}

Vec3 PointWithin(const Bounds& box) {
    const Vec3 hundredths(Random::Below(50), Random::Below(50), Random::Below(50));
    // Rolls of 0 to 49 give 0.25 to 0.74 of the width; in a box from 0 to 2 that is 0.5 to 1.48.
    return box.Min() + (hundredths / 100.0f + 0.25f) * 2.0f * box.extents;
}

void ZoOfficialWeaponFxAnimator::Configure(const std::string& name, int passes, const Ref<Mesh>& mesh,
                                           const FxLook& look, Frames frames, float framesPerSecond,
                                           bool randomStart) {
    // One turn for each pass, so `passes` must not be above three.
    constexpr float Turns[] = {0, -5, 5};
    for (int pass = 0; pass < passes; ++pass) {
        SceneObject& object = SceneObject::Make(name + std::to_string(pass), &Owner());
        object.SetLocalRotation(FromEuler({0, Turns[pass], 0}));
        passes_.emplace_back(&BoardRenderer::Make(object, FxMaterial(look), mesh));
    }
    // Needs a mesh with at least one vertex, just as Show needs at least one frame to divide by.
    firstNormal_ = mesh->Data().normals.front();
    frames_ = std::move(frames);
    mainFps_ = framesPerSecond;
    if (randomStart) elapsed_ = float(Random::Below(1000)) / 100;
    Show();
}

void ZoOfficialWeaponFxAnimator::SetTails(std::vector<Ref<ParticleSystem>> tails, Frames frames,
                                          float framesPerSecond) {
    tails_ = std::move(tails);
    tailFrames_ = std::move(frames);
    tailFps_ = framesPerSecond;
}

void ZoOfficialWeaponFxAnimator::OnFrame() {
    // The clock also runs while the shell is hidden, so it reappears where it would have been.
    elapsed_ += Clock::FrameTime();
    if (!passes_.empty() && !Unseen(*passes_[0])) Show();
}

void ZoOfficialWeaponFxAnimator::Show() {
    const std::size_t frame = FrameAt(elapsed_, mainFps_, frames_.size());
    // Each pass is one frame ahead of the pass before it: at frame 4 of five they show 4, 0 and 1.
    for (std::size_t i = 0; i < passes_.size(); ++i)
        passes_[i]->picture = frames_[(frame + i) % frames_.size()];
    if (passes_.size() == 3) {
        // Slides from -0.035 to 0.035 along the normal and jumps back after 1 / 1.2, about 0.83
        // seconds. At 0.5 seconds it is 0.6 * 0.07 - 0.035 = 0.007. The first pass stays put while
        // the other two move opposite ways.
        const Vec3 shift = firstNormal_ * (Wrapped(elapsed_ * 1.2f, 1) * 0.07f - 0.035f);
        passes_[1]->Owner().SetLocalPosition(shift);
        passes_[2]->Owner().SetLocalPosition(-shift);
    }
    for (const auto& tail : tails_)
        if (tail) tail->picture = tailFrames_[FrameAt(elapsed_, tailFps_, tailFrames_.size())];
}

}  // namespace ZoMobile
