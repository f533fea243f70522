/*
 * Bakes planted trees into binary chunk files whose vertices already stand in place. AddForest
 * sorts the plants into chunks and these into squares of 64, with bark and crown apart.
 * SubCell::Add copies, turns and packs the triangles, and Written lays the finished squares out
 * behind a table of entries. AddTreeAtlas stacks the pictures that the packed slice numbers point
 * into.
 */
#include "tools/zones/forest.h"

#include <fmt/format.h>
#include <glm/gtc/packing.hpp>
#include <glm/packing.hpp>
#include <map>

#include "base/numbers.h"
#include "tools/zones/files.h"
#include "tools/zones/pictures.h"
#include "world/terrain/trees/tree_file.h"

namespace ZoMobile::Tools {

namespace {

constexpr int Step = 64;  ///< between sub-cells; smaller ones would cost draw calls
// A name's position here is the slice number in the vertices and the layer in the atlas. The
// materials in AddForest's text follow the same order, so all of them change together.
constexpr std::array<std::string_view, 4> Slices = {"bark", "leaves", "birch_leaves", "needles"};

using Square = std::pair<int, int>;
Square SquareOf(Vec3 place, float size) { return {int(place.x / size), int(place.z / size)}; }
std::string Ending(Square square) { return fmt::format("_{}_{}", square.first, square.second); }

/// The bark or the leaves of the trees in a square. The tree shader tells what the vertices mean.
struct SubCell {
    // The corner of the square. Vertices and their pivots are stored relative to it, while `box`
    // and `pivots` keep places in the zone.
    Vec3 origin{0};
    std::vector<TreeFile::Vertex> vertices;
    std::array<std::vector<std::uint16_t>, TreeFile::Parts> parts;
    std::optional<Bounds> box, pivots;
    float height = 0;

    static void Grow(std::optional<Bounds>& bounds, Vec3 place) {
        // The first place starts the bounds, so that they don't reach to the zone's corner for
        // nothing.
        if (!bounds) bounds = Bounds{place};
        bounds->Include(place);
    }

    /// The triangles of a tree between those indices, which have their vertices to themselves.
    void Add(const Planted& plant, std::span<const std::uint32_t> indices, int slice, int part) {
        const MeshData& mesh = plant.tree->mesh;
        const auto [first, last] = std::ranges::minmax(indices);
        // Indices have 16 bits, so a square can hold just so many vertices. `indices` must not be
        // empty here.
        if (vertices.size() + last - first >= TreeFile::MostVertices)
            throw DataError("too many trees stand in one square");
        // This has to run before the vertices are added, as it counts from the old size: with 100
        // there and `first` at 40, index 43 becomes 103.
        for (std::uint32_t index : indices)
            parts[std::size_t(part)].push_back(std::uint16_t(vertices.size() + index - first));
        // The last part is new: smaller twigs between the others.
        const bool twig = part == 2;
        const Quat turn = FromEuler(plant.turn + Vec3(0, twig ? 26 : 0, 0));
        // The first and third vertex are taken as opposite corners of a leaf card, so this is its
        // middle.
        const Vec3 card = (mesh.vertices[first] + mesh.vertices[first + 2]) / 2.0f;
        auto placed = [&](Vec3 at) {
            return glm::round((plant.place + turn * at * plant.scale) * 64.0f) / 64.0f;
        };
        for (std::uint32_t i = first; i <= last; ++i) {
            // Bark vertices are their own middle, while the corners of a card share one, so that
            // they have a common pivot.
            const Vec3 middle = slice == 0 ? mesh.vertices[i] : card,
                       out = twig ? mesh.normals[i] * 0.2f : Vec3(0);
            // Twigs shrink to three quarters around the middle of their card and move out along
            // the normal: a corner 1 from the middle ends at 0.75, plus 0.2 outwards.
            const Vec3 place = placed(glm::mix(middle, mesh.vertices[i], twig ? 0.75f : 1) + out);
            // Dividing by 1.5 lets tints up to 1.5 fit the range of 0 to 1 that the packing below
            // can hold.
            const Vec3 tint = Vec3(mesh.tints[i]) * (twig ? 1.08f : 1) / 1.5f;
            TreeFile::Vertex& vertex = vertices.emplace_back();
            vertex.position = place - origin;
            vertex.normal =
                std::bit_cast<decltype(vertex.normal)>(glm::packSnorm4x8(Vec4(turn * mesh.normals[i], 0)));
            vertex.uv = std::bit_cast<decltype(vertex.uv)>(glm::packHalf2x16(mesh.uvs[i]));
            // Slice and part share the last byte: needles, slice 3, as twigs, part 2, give 3 + 32
            // = 35.
            vertex.data = std::bit_cast<decltype(vertex.data)>(
                glm::packUnorm4x8(Vec4(tint, float(slice + 16 * part) / 255)));
            // The fourth number is the height of the middle in the tree's own measure, before its
            // scale, and not below 0.
            vertex.pivot = std::bit_cast<decltype(vertex.pivot)>(
                glm::packHalf4x16(Vec4(placed(middle + out) - origin, std::max(middle.y, 0.0f))));
            Grow(box, place);
            height = std::max(height, place.y - plant.place.y);
        }
        Grow(pivots, plant.place);
    }
};
/// By their square, and whether they are bark.
using Chunk = std::map<std::pair<Square, bool>, SubCell>;

template <class T>
ByteSpan BytesOf(const std::vector<T>& list) {
    // This looks straight into the list's memory, so the list must live and stay unchanged while
    // the span is used.
    return {reinterpret_cast<const std::uint8_t*>(list.data()), list.size() * sizeof(T)};
}

Bytes Written(const Chunk& chunk) {
    ByteWriter head, data;
    head.Append(AsBytes(TreeFile::Magic)).Put(TreeFile::Version).Put<std::uint16_t>(0);
    head.Put(std::uint16_t(chunk.size())).Put<std::uint16_t>(Step).Put<std::uint32_t>(0);
    // Offsets count from the start of the file. The table's length is known from the number of
    // squares, so they can be written before head and data are joined.
    auto offset = [&] {
        return std::int32_t(TreeFile::HeaderSize + TreeFile::EntrySize * chunk.size() + data.Data().size());
    };
    for (const auto& [key, cell] : chunk) {
        const auto& [square, bark] = key;
        head.Put<std::uint8_t>(bark ? TreeFile::BarkKind : 0)
            .Put(std::uint8_t(square.first))
            .Put(std::uint8_t(square.second))
            .Put<std::uint8_t>(0);
        // Cards grow and sway a little.
        for (Vec3 corner :
             {cell.box->Min() - 1.0f, cell.box->Max() + 1.0f, cell.pivots->Min(), cell.pivots->Max()})
            head.Put(corner.x).Put(corner.y).Put(corner.z);
        head.Put(cell.height).Put(std::int32_t(cell.vertices.size()));
        for (const auto& part : cell.parts) head.Put(std::int32_t(part.size()));
        // Each offset is taken just before its data is appended; the other way round it would
        // point past them.
        head.Put(offset());
        data.Append(BytesOf(cell.vertices));
        head.Put(offset());
        for (const auto& part : cell.parts) data.Append(BytesOf(part));
    }
    return head.Append(data.Data()).Release();
}

}  // namespace

// The chunk's numbers end the name: with chunks of 128, a tree at x 300 and z 70 gets "_2_0".
// AddForest needs the same `chunkSize`, or names and files would not match.
std::string ObjectNameOf(const Planted& plant, float chunkSize) {
    return plant.tree->name + Ending(SquareOf(plant.place, chunkSize));
}

void AddForest(Pack& pack, const std::string& map, std::span<const Planted> plants, float chunkSize,
               const Rect& heart) {
    std::map<Square, Chunk> chunks;
    for (const Planted& plant : plants) {
        const MeshData& mesh = plant.tree->mesh;
        // The mesh's first part is the wood and all further indices are leaves.
        const auto wood = std::span(mesh.indices).first(mesh.parts[0].indexCount),
                   leaves = std::span(mesh.indices).subspan(wood.size());
        if (wood.empty()) continue;
        const Square square = SquareOf(plant.place, Step);
        Chunk& chunk = chunks[SquareOf(plant.place, chunkSize)];
        // Both references hold because a map does not move its entries when another is added.
        SubCell &bark = chunk[{square, true}], &crown = chunk[{square, false}];
        bark.origin = crown.origin = Vec3(square.first * Step, 0, square.second * Step);
        bark.Add(plant, wood, 0, 0);
        const int slice = int(std::ranges::find(Slices, plant.tree->leaves) - Slices.begin());
        const bool fine = heart.Contains({plant.place.x, plant.place.z});
        // A card is two triangles, so six indices. Even cards go to part 0 and odd ones to part 1.
        for (std::size_t card = 0; card < leaves.size() / 6; ++card) {
            crown.Add(plant, leaves.subspan(card * 6, 6), slice, int(card % 2));
            // Within the heart two of three cards are added once more as twigs: of cards 0 to 5
            // these are 1, 2, 4 and 5.
            if (fine && card % 3 != 0) crown.Add(plant, leaves.subspan(card * 6, 6), slice, 2);
        }
    }
    const std::string stem = "ZoTrees/" + map + "_trees";
    for (const auto& [square, chunk] : chunks) pack.Add(stem + Ending(square) + ".bytes", Written(chunk));
    if (!chunks.empty())
        AddText(pack, stem + ".txt",
                "atlas atlas\nmaterials bark leaves birch_leaves needles\ncut 0.42 15 70\n");
}

void AddTreeAtlas(Pack& pack) {
    std::vector<Painting*> slices;
    for (std::string_view name : Slices) slices.push_back(&ZonePicture(std::string(name)));
    pack.Add("ZoTrees/atlas.slices.png", Stacked(slices).Png());
}

}  // namespace ZoMobile::Tools
