/*
 * Lays a flickering golden light over a clan armband. Make hangs a bent shield mesh below the
 * armband and asks for one material per painted frame, then OnFrame swaps these materials by the
 * clock. Meshes and pictures sit in tables at file scope, so glows share them. The name of the
 * armband's mesh alone decides nation and grade, and with them the shield's size and vertex order.
 */
#include "character/worn/clan/rank_fx.h"

#include <cmath>
#include <map>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "character/worn/item_looks.h"
#include "engine/draw/painted_texture.h"
#include "engine/draw/renderers/board_renderer.h"

namespace ZoMobile {

namespace {

constexpr int Corners = 10;
/// A shield that bends around the arm: the two ends of its ridge, then its rim from the left over the top.
constexpr Vec3 Shield[Corners] = {{0, 0.35f, 1},  {0, -0.35f, 1},      {-1, 0, 0.1f}, {-0.8f, 0.8f, 0.3f},
                                  {0, 1, 0.85f},  {0.8f, 0.8f, 0.3f},  {1, 0, 0.1f},  {0.8f, -0.8f, 0.3f},
                                  {0, -1, 0.85f}, {-0.8f, -0.8f, 0.3f}};

// vertexOf has to hold each number from 0 to 9 once: MakeShield writes through it, and a number
// left out would leave that vertex unfilled. The triangles count in these new numbers, not in
// corners of Shield.
struct Cut {
    std::array<int, Corners> vertexOf;  ///< each corner of the shield
    std::array<std::uint32_t, 3 * Corners> triangles;
};
// The same ten faces as OfOthers in another order: the first triangle 0, 1, 2 stands for corners
// 4, 5 and 0.
constexpr Cut OfLeaders{{2, 4, 7, 8, 0, 1, 3, 6, 5, 9}, {0, 1, 2, 2, 1, 3, 2, 3, 4, 5, 4, 6, 4, 3, 6,
                                                         7, 8, 2, 8, 0, 2, 7, 2, 4, 7, 4, 9, 9, 4, 5}};
constexpr Cut OfThird{{1, 2, 5, 0, 9, 3, 4, 7, 8, 6}, {5, 2, 1, 2, 4, 1, 9, 1, 3, 1, 4, 3, 5, 1, 0,
                                                       5, 6, 2, 6, 8, 2, 2, 7, 4, 8, 7, 2, 0, 1, 9}};
constexpr Cut OfOthers{{0, 1, 2, 3, 4, 5, 6, 7, 8, 9}, {0, 2, 3, 0, 3, 4, 0, 4, 5, 0, 5, 6, 0, 6, 1,
                                                        1, 6, 7, 1, 7, 8, 1, 8, 9, 1, 9, 2, 1, 2, 0}};

Ref<Mesh> MakeShield(const Cut& cut, Vec3 size) {
    MeshData data{.vertices = std::vector<Vec3>(Corners),
                  .uvs = std::vector<Vec2>(Corners),
                  .indices = {cut.triangles.begin(), cut.triangles.end()}};
    for (int corner = 0; corner < Corners; ++corner) {
        data.vertices[cut.vertexOf[corner]] = Shield[corner] * size;
        // Taken from x and y before sizing, so the picture covers any shield alike: x from -1 to 1
        // becomes 0 to 1, and -0.8 becomes 0.1.
        data.uvs[cut.vertexOf[corner]] = Vec2(Shield[corner]) * 0.5f + 0.5f;
    }
    data.ComputeNormals();
    return Mesh::Make(std::move(data));
}

using Pictures = std::array<Ref<Texture>, ZoClanRankFxData::FrameCount>;

/// Golden light whose rays wander.
Pictures PaintFrames() {
    constexpr int Pixels = 32;
    Pictures frames;
    for (int frame = 0; frame < std::ssize(frames); ++frame) {
        frames[frame] = PaintTexture(Pixels, Pixels, [frame](Vec2 pixel) {
            const Vec2 at = (pixel + 0.5f) * (2.0f / Pixels) - 1.0f;
            // Seven rays around the centre. 2.094 is about a third of a full turn of the sine, so
            // after three frames the pattern meets its start without a jump.
            const float rays = 0.5f + 0.5f * std::sin(7 * std::atan2(at.y, at.x) + 2.094f * float(frame));
            // Falls to 0 at distance 1 from the centre, so the corners of the picture are black
            // and add nothing to what is behind.
            const float light = Clamp01((1 - glm::length(at)) * (1.3f + 1.1f * rays));
            // The blend multiplies the picture by its own colour; the root makes up for that, and
            // the light fades evenly.
            return Color(Vec3(0.9f, 0.72f, 0.36f) * std::sqrt(light), 1);
        });
        frames[frame]->name = "clan_rank_" + std::to_string(frame);
    }
    return frames;
}

LazyTable<std::map<std::string, Ref<Mesh>>> meshes;
LazyTable<Pictures> frames{PaintFrames};

}  // namespace

Ref<Mesh> ZoClanRankFxData::MeshFor(std::string_view armband) {
    const bool aurenth = ContainsIgnoringCase(armband, "_aurenth_");
    const std::string nation = aurenth ? "aurenth" : "dorvak";
    const char last = armband.empty() ? ' ' : armband.back();
    // Any other ending, an empty name too, counts as grade 4. A name ending in "_aurenth_2" gives
    // the key "clan_fx_aurenth_2" and a height factor of 0.22 - 0.04 = 0.18.
    const int grade = last >= '1' && last <= '3' ? last - '0' : 4;
    const std::string key =
        (grade < 3 ? "clan_fx_" : "clan_") + nation + (grade < 4 ? std::string{'_', last} : "");
    Ref<Mesh>& mesh = (*meshes)[key];
    if (mesh) return mesh;
    mesh = MakeShield(grade < 3    ? OfLeaders
                      : grade == 3 ? OfThird
                                   : OfOthers,
                      {aurenth ? 0.13f : 0.14f, 0.22f - 0.02f * float(grade), 0.135f});
    mesh->name = "ClanRankFx_" + key;
    return mesh;
}

const Pictures& ZoClanRankFxData::Frames() { return *frames; }

SceneObject* ClanRankGlow::Make(SceneObject& armband, std::string_view meshName) {
    // Tested before anything is made, so a refusal leaves no empty object below the armband.
    if (!ItemLooks::EffectMaterial) return nullptr;
    SceneObject& object = SceneObject::Make("ClanRankFx", &armband);
    object.SetLayer(armband.Layer());
    auto& glow = object.Add<ClanRankGlow>();
    for (int frame = 0; frame < ZoClanRankFxData::FrameCount; ++frame)
        glow.materials_[frame] =
            ItemLooks::EffectMaterial(ZoClanRankFxData::Frames()[frame], Blend::SourceColor, Blend::One);
    glow.renderer_ = &BoardRenderer::Make(object, glow.materials_[0], ZoClanRankFxData::MeshFor(meshName));
    return &object;
}

void ClanRankGlow::OnFrame() {
    // At second 1 this is 8 % 3 = 2. All glows read the same clock and so flicker in step.
    const int frame = int(Clock::Time() * ZoClanRankFxData::Fps) % ZoClanRankFxData::FrameCount;
    // frame_ starts at -1, so the first call sets a material in any case; later ones do so when
    // the number changes.
    if (std::exchange(frame_, frame) != frame) renderer_->SetMaterial(materials_[frame]);
}

}  // namespace ZoMobile
