/*
 * Cuts what stands in one zone into an 8 by 8 grid of chunk objects, each listing templates with
 * their position, turn and scale. AddChunks reads the plan and its streamed part from the pack and
 * adds the props' templates first. ChunkCutter then gathers placed sites and scattered growth in
 * shared lists, one for each cell, searches the ways over all of them, and at last moves the lists
 * into the chunk files.
 */
#include <fmt/format.h>

#include <glm/common.hpp>

#include "base/text.h"
#include "tools/drawing/painting.h"
#include "tools/zones/chunk_props.h"
#include "tools/zones/files.h"
#include "tools/zones/things.h"
#include "tools/zones/trees.h"
#include "tools/zones/ways.h"

// The war zone's scene holds only its land. What stands on it is told under "streamed" in its plan, and is
// cut into the chunks that the client streams.

namespace ZoMobile::Tools {

namespace {

const std::string Scene = "World_Grestan_Zone71_Streamed";
constexpr int GridSide = 8;
constexpr float CellSize = 256;

struct Streamed {
    /// A prop within its site, or a site in the zone.
    struct Placed {
        std::string prop, site;
        std::string side;  ///< of a site: stands for the * in the names of its props
        Vec2 at{0};
        float turn = 0;
        template <class V>
        void Fields(V& field) {
            field("prop", prop);
            field("site", site);
            field("side", side);
            field("at", at);
            field("turn", turn);
        }
    };
    // Names link these: a place names a site, and a site's parts name props or trees. An unknown
    // site throws in AddTo, an unknown prop in Put.
    std::map<std::string, ZonePlan::Thing> props;
    std::map<std::string, std::vector<Placed>> sites;
    std::vector<Placed> places;             ///< each on a flat of the plan
    std::vector<std::string> woods, heath;  ///< trees and props that stand densely, and sparsely between
    template <class V>
    void Fields(V& field) {
        field("props", props);
        field("sites", sites);
        field("places", places);
        field("woods", woods);
        field("heath", heath);
    }
};

class ChunkCutter {
public:
    ChunkCutter(const ZonePlan& plan, const Streamed& streamed)
        : plan_(plan), streamed_(streamed), land_(plan) {}

    void AddTo(Pack& pack) {
        for (const auto& place : streamed_.places)
            for (const auto& part : streamed_.sites.at(place.site)) {
                // A part's offset turns with its site, but its height is that of the land under
                // the turned spot, so each part stands on its own ground.
                const Vec3 away = FromEuler({0, place.turn, 0}) * Vec3(part.at.x, 0, part.at.y);
                Put(Replaced(part.prop, "*", place.side), land_.On(place.at + Vec2(away.x, away.z)),
                    place.turn + part.turn, 1);
            }
        Scatter();
        // The ways need the full lists, so this comes after Scatter and before the loop below,
        // which moves them out.
        AddWays(pack);
        for (int cell = 0; cell < GridSide * GridSide; ++cell) {
            const std::string name = fmt::format("Chunk_{}_{}", cell / GridSide, cell % GridSide);
            JsonValue chunk = Object(name, 0, {JsonValue::Members{{"type", "GrestanPropCulling"}}});
            chunk.Set("children", std::move(cells_[std::size_t(cell)]));
            AddJson(pack, "GrestanChunks/" + name + ".object.json", chunk);
        }
    }

private:
    void AddWays(Pack& pack) const {
        JsonValue::Array all;
        for (const auto& cell : cells_) all.insert(all.end(), cell.begin(), cell.end());
        // The search gets the trees' templates too. A copy takes them, so that this step does not
        // put them into the pack itself.
        Pack templates = pack;
        AddTrees(templates);
        pack.Add(WaysFileOf(Scene), FindWays(plan_, all, templates));
    }

    void Scatter() {
        constexpr float Step = 13;
        for (float x = Step; x < plan_.size - Step; x += Step)
            for (float z = Step; z < plan_.size - Step; z += Step) {
                auto lot = [&](int number) { return LotOf({x, z}, number); };
                // With lots from 0 to 1 a plant strays at most 5.2 from its grid point, so
                // neighbours 13 apart keep at least 2.6 between them.
                const Vec2 at = Vec2(x, z) + (Vec2(lot(1), lot(2)) - 0.5f) * Step * 0.8f;
                const bool wood = lot(3) < glm::smoothstep(0.48f, 0.62f, Clouds(at / 130.0f, 1024, 2, 21));
                if ((!wood && lot(4) > 0.16f) || Levelled(at) || !land_.Wild(at, 4)) continue;
                const auto& kinds = wood ? streamed_.woods : streamed_.heath;
                // The factor 0.999 keeps a lot of 1 within the list: of 5 kinds it picks number 4,
                // the last.
                Put(kinds.at(std::size_t(lot(5) * 0.999f * float(kinds.size()))),
                    land_.On(at) - Vec3(0, 0.15f, 0), std::floor(lot(6) * 360), 0.85f + 0.5f * lot(7));
            }
    }

    // Inside is negative on both axes. On a flat of 20 by 10, a point 8 and 6 off its middle gives
    // -2 and 1, so it lies outside.
    bool Levelled(Vec2 at) const {
        return std::ranges::any_of(plan_.flats, [&](const ZonePlan::Flat& flat) {
            const Vec2 beyond = glm::abs(at - flat.at) - flat.size / 2.0f;
            return std::max(beyond.x, beyond.y) < 0;
        });
    }

    // Cells count along z first: x 600 and z 300 give 2 * 8 + 1 = 17, which AddTo names Chunk_2_1.
    // A prop goes before a tree of the same name.
    void Put(const std::string& kind, Vec3 place, float turn, float scale) {
        const bool built = streamed_.props.contains(kind);
        if (!built && !FindTree(kind)) throw DataError("no prop or tree is called '" + kind + "'");
        // The client tells what a prop is by its name.
        cells_.at(std::size_t(int(place.x / CellSize) * GridSide + int(place.z / CellSize)))
            .push_back(JsonValue::Members{{"name", built ? kind : "tree_" + kind},
                                          {"template", built ? ChunkPropPath(kind) : "Zones/Trees/" + kind},
                                          {"position", Numbers(place)},
                                          {"rotation", Numbers(Vec3(0, turn, 0))},
                                          {"scale", Numbers(Vec3(scale))}});
    }

    // Both are borrowed and have to outlive the cutter.
    const ZonePlan& plan_;
    const Streamed& streamed_;
    const Land land_;
    std::array<JsonValue::Array, GridSide * GridSide> cells_;
};

}  // namespace

void AddChunks(Pack& pack) {
    const JsonValue source = ParseJson(AsText(pack.Files().at("plans/zones/" + Scene + ".zone.json")));
    ZonePlan plan;
    Streamed streamed;
    FromJson(source, plan);
    FromJson(source["streamed"], streamed);
    AddMovingPictures(pack);
    // These have to be in the pack before the cutter copies it for the ways.
    for (const auto& [name, thing] : streamed.props) AddChunkProp(pack, name, thing);
    ChunkCutter(plan, streamed).AddTo(pack);
}

}  // namespace ZoMobile::Tools
