/*
 * Builds patches of grass blades and hands them to a scatter, which repeats them over the cells
 * around the player. Configure chooses the blade counts and ranges for a level and rebuilds the
 * patches only when these change; Draw passes the current origin and actor to the material and
 * lets the scatter draw. A patch comes from dice with a fixed seed, so equal arguments give an
 * equal patch. Bending and real height are left to the shader, which gets them as numbers in each
 * vertex.
 */
#include "world/terrain/layers/grass.h"

#include <glm/gtc/constants.hpp>

#include "base/numbers.h"

namespace ZoMobile {

namespace {

// Zero blades end a level's list, so a level may have fewer lods than the array holds.
struct Lod {
    int blades = 0;
    float range = 0;
};
using Lods = std::array<Lod, ZoTerrainScatter::Lods>;
// By level.
constexpr Lods Full[] = {
    {{{540, 14}, {210, 30}}}, {{{1050, 18}, {420, 38}, {150, 62}}}, {{{1800, 22}, {700, 46}, {260, 78}}}};
constexpr Lods Sparse[] = {{{{170, 10}, {70, 22}}}, {{{280, 12}, {110, 26}}}, {{{420, 14}, {170, 30}}}};
// Farther lods have fewer blades and make up for it in width; the second sparse one is 1.6 * 1.7 =
// 2.72 times as wide.
constexpr float WidthScales[] = {1, 1.6f, 2.6f}, SparseWidth = 1.7f;

struct BladeType {
    float below;                   ///< its share of all blades, with those before
    float scattered;               ///< the share that belongs to no clump
    Vec2 distance, height, width;  ///< least, and how much more at most
};
// The order must match Types, and the number is also written into the vertices as the blade's
// type.
enum { Short, Tall, Stalk, Flower };
// The shares add up as they go: a roll of 0.6 passes 0.45 and stops at 0.88, so it is Tall. That
// makes 45, 43, 9 and 3 percent.
constexpr BladeType Types[] = {{0.45f, 0.55f, {0.06f, 0.3f}, {0.14f, 0.2f}, {0.026f, 0.018f}},
                               {0.88f, 0.3f, {0.03f, 0.2f}, {0.36f, 0.38f}, {0.02f, 0.014f}},
                               {0.97f, 0.2f, {0.03f, 0.2f}, {0.55f, 0.4f}, {0.009f, 0.005f}},
                               {1, 0.2f, {0.03f, 0.2f}, {0.28f, 0.22f}, {0.012f, 0.006f}}};

Vec4 FlowerRegion(const std::string& map) { return map == "havelmere" ? Vec4(680, 290, 960, 500) : Vec4(0); }

// A blade is a ladder of vertex pairs closed by a single top vertex: 3 rows give 7 vertices and 5
// triangles.
void AddBlade(MeshData& mesh, Vec2 root, int rows, Vec3 phaseAndSize, Vec4 own) {
    const auto first = std::uint32_t(mesh.vertices.size());
    for (int i = 0; i <= 2 * rows; ++i) {
        // The whole-number division gives both vertices of a pair the same height; with 3 rows, i
        // = 2 and i = 3 lie at one third.
        mesh.vertices.emplace_back(root.x, float(i / 2) / float(rows), root.y);
        // The side is -1 for even vertices, 1 for odd ones and 0 for the top one.
        mesh.second.emplace_back(i == 2 * rows ? 0 : i % 2 * 2 - 1, phaseAndSize);
        mesh.third.push_back(own);
    }
    // The first vertex of the last pair, not the top itself, which is tip + 2.
    const std::uint32_t tip = first + 2 * std::uint32_t(rows) - 2;
    for (std::uint32_t x = first; x < tip; x += 2)
        mesh.indices.insert(mesh.indices.end(), {x, x + 2, x + 1, x + 1, x + 2, x + 3});
    mesh.indices.insert(mesh.indices.end(), {tip, tip + 2, tip + 1});
}

}  // namespace

std::unique_ptr<ZoTerrainGrass> ZoTerrainGrass::Create(const std::string& map, ZoTerrainScatter::Grid grid,
                                                       int layer, const Ref<Texture>& detail,
                                                       const Ref<Texture>& macro) {
    if (!detail) return nullptr;
    auto grass = std::make_unique<ZoTerrainGrass>();
    // Cells with less than 12 in the table stay bare. Blades are built up to 0.95 high, within the
    // headroom of 1.3.
    grass->scatter_ =
        ZoTerrainScatter::Create(std::move(grid), layer, TerrainAssets::File(map + "_grass"),
                                 TerrainAssets::Look("ZoTerrainHD/ZoTerrainGrass", "ZoMobile/TerrainGrass"),
                                 "ZO Terrain Grass (runtime)", 12, 1.3f);
    if (!grass->scatter_) return nullptr;
    Material& material = grass->scatter_->Look();
    material.Set("_DetailMap", detail);
    if (macro) material.Set("_MacroMap", macro);
    material.Set("_FlowerRegion", FlowerRegion(map));
    return grass;
}

void ZoTerrainGrass::Configure(int level, bool high, bool shadows, bool light) {
    const bool mobile = light || !high;
    // Patches are costly to build, so they are kept while nothing they depend on changes.
    if (level != level_ || mobile != mobile_) {
        level_ = level;
        mobile_ = mobile;
        // The new setting may have fewer lods, and the old ones would otherwise go on being drawn.
        scatter_->ClearLods();
        const Lods& lods = (mobile ? Sparse : Full)[Clamp(level, 1, 3) - 1];
        for (int i = 0; i < ZoTerrainScatter::Lods && lods[i].blades > 0; ++i) {
            const float width = WidthScales[i] * (mobile ? SparseWidth : 1);
            scatter_->SetLod(
                i, BuildPatch(lods[i].blades, i == 0 && !mobile ? 3 : 2, width, scatter_->CellSize()),
                lods[i].range);
        }
    }
    // Outside the check above, as shadows can change while the patches stay.
    scatter_->Look().SetKeyword("_ZOHD_HIGH", high && shadows);
}

void ZoTerrainGrass::Draw(Camera& camera, Vec3 origin, const SceneObject* actor) {
    static const Property grassOrigin("_GrassOrigin"), bender("_Bender");
    const float range = scatter_->OuterRange();
    if (range <= 0) return;
    // The last number is one over a margin of 18 percent of the range, but of at least 2: a range
    // of 78 gives 1 / 14.04.
    scatter_->Look().Set(grassOrigin, Vec4(origin.x, origin.z, range, 1 / std::max(range * 0.18f, 2.0f)));
    // Without an actor, a point far below the ground keeps the blades from being bent.
    scatter_->Look().Set(bender, actor ? Vec4(actor->Position(), 0.9f) : Vec4(0, -99999, 0, 1));
    scatter_->Draw(camera, origin);
}

Ref<Mesh> ZoTerrainGrass::BuildPatch(int blades, int rows, float widthScale, float cellSize) {
    // All numbers come from this one sequence, so adding, dropping or reordering a roll changes
    // every blade after it.
    PatchDice roll(48271);
    auto within = [&](Vec2 span) { return span.x + span.y * roll(); };
    struct Clump {
        float x, z, height, tone;
    };
    std::array<Clump, 150> clumps;
    for (Clump& clump : clumps) clump = {roll() * cellSize, roll() * cellSize, within({0.75f, 0.5f}), roll()};

    MeshData mesh;
    for (int blade = 0; blade < blades; ++blade) {
        int number = 0;
        for (const float kind = roll(); kind >= Types[number].below;) ++number;
        const BladeType& type = Types[number];
        const Clump& clump = clumps[roll.Below(int(clumps.size()))];
        const float placement = roll(), direction = roll() * glm::two_pi<float>(),
                    distance = within(type.distance);
        // Rolled even when the blade joins a clump, so that both cases use up the same number of
        // rolls.
        const Vec2 anywhere{roll(), roll()};
        Vec2 root = placement < type.scattered
                        ? anywhere * cellSize
                        : Vec2(clump.x, clump.z) + Vec2(std::cos(direction), std::sin(direction)) * distance;
        // Wraps roots that fall outside to the opposite side: in a cell of 8, x = -0.3 becomes
        // 7.7. The clamp catches rounding at the edges.
        root = glm::clamp(root - cellSize * glm::floor(root / cellSize), 0.0f, cellSize);
        const float height = within(type.height) * (number == Tall ? clump.height : 1),
                    width = within(type.width);
        const float phase = roll() * glm::two_pi<float>(), lot = roll();
        const float bend = within(number == Stalk ? Vec2(0.05f, 0.3f) : Vec2(0.15f, 0.85f));
        // Blades mostly follow their clump's tone. The sum can reach 1.1, hence the limit.
        const float tone = Clamp01(0.6f * clump.tone + 0.5f * roll());
        AddBlade(mesh, root, rows, {phase, height, width * widthScale}, {lot, bend, tone, number});
    }
    return ZoTerrainScatter::Patch(std::move(mesh), "ZO Grass Patch " + std::to_string(blades), cellSize);
}

}  // namespace ZoMobile
