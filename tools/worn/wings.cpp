/*
 * Builds two pairs of wings, each with a painted sheet, a skinned model and a set of motions. A
 * painter returns the picture; AddPair lays a grid over it for each side, binds the grid to a
 * chain of joints and writes the model, then samples TurnsAt for the motion files. Edge ties this
 * together, since the painted front edge and the joints both come from it. Joints are ordered as
 * middle, right chain, left chain, and the lists indexed by joint rely on that.
 */
#include <fmt/format.h>

#include <numbers>

#include "base/numbers.h"
#include "base/record.h"
#include "character/rig/motion_data.h"
#include "tools/drawing/icon_brush.h"
#include "tools/worn/sheets.h"
#include "tools/worn/wing_writer.h"

// Two pairs of wings. Each is painted as a right one, on a sheet of 32 units that bends with the bones of its
// front edge.
namespace ZoMobile::Tools {

namespace {

// Leads from sheet units to metres: a whole sheet is 1.3 metres across.
constexpr float Metres = 1.3f / IconBrush::Units;
constexpr int Links = 4;
constexpr Vec2 Edge[Links] = {{1, 16}, {7, 24}, {15, 29}, {30, 27}};  ///< shoulder, elbow, wrist and tip
constexpr Vec3 OnBack{0, 0.08f, -0.2f};                               ///< from the chest

Vec2 Towards(float degrees) { return {std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees))}; }

Painting Feathers() {
    IconBrush brush(256);
    auto feather = [&](Vec2 from, Vec2 way, float width, Color root, Color tip) {
        const Shape shape = Both(Taper(from, from + way * 0.72f, width * 0.5f, width),
                                 Taper(from + way * 0.72f, from + way, width, 0.5f));
        brush.Fill(shape, [&](Vec2 p) {
            // Cubing this below keeps the tip's colour near the end: halfway along, only an eighth
            // of it is mixed in.
            const float along = Clamp01(glm::dot(p - from, way) / glm::dot(way, way));
            return Toned(glm::mix(root, tip, along * along * along), -0.3f * Clamp01(1 + shape(p) / 0.45f));
        });
    };
    // Long ones first, and ever shorter rows over them; inner ones hang, outer ones reach out.
    struct Row {
        int count;
        float length, width;
        Color tip;
    };
    for (const Row& row :
         {Row{15, 1, 3.1f, Rgb(0xE9BE55)}, Row{14, 0.6f, 2.8f, Rgb(0xC9DAF2)}, Row{16, 0.3f, 2.3f, Color(1)}})
        for (int i = 0; i < row.count; ++i) {
            const float out = float(i) / float(row.count - 1);
            // The first 0.3 of a row spreads from shoulder to elbow, the next 0.45 from elbow to
            // wrist; from 0.75 on, the feathers all start at the wrist and just fan out.
            const Vec2 from = out < 0.3f ? glm::mix(Edge[0] + Vec2(1.5f, 1), Edge[1], out / 0.3f)
                                         : glm::mix(Edge[1], Edge[2], Clamp01((out - 0.3f) / 0.45f));
            const float length = 12 + 9.5f * std::sin(out * 2.65f);
            // Squaring keeps the inner feathers hanging: the angle is -88 degrees at the start of
            // the row, -65.5 halfway and 2 at its end.
            feather(from, Towards(-88 + 90 * out * out) * length * row.length, row.width, Rgb(0xF4F6FB),
                    row.tip);
        }
    brush.Flat(Curve({Edge[0], Edge[1], Edge[2], {19, 29.4f}}, 2.6f, 1), Rgb(0xF7E3A8));
    return brush.Picture();
}

Painting Skin() {
    constexpr Vec2 Tips[] = {{31, 26}, {29, 13}, {20, 5}, {9, 5}, {1.5f, 10}};
    IconBrush brush(256);
    Shape skin = Polygon({Edge[0], Edge[1], Edge[2], Tips[0], Tips[1], Tips[2], Tips[3], Tips[4]});
    for (std::size_t i = 1; i < std::size(Tips); ++i) {
        const Vec2 middle = (Tips[i - 1] + Tips[i]) / 2.0f, way = Tips[i] - Tips[i - 1];
        // Hollows the edge between two tips. The disc's centre lies 0.4 of the gap outside and its
        // radius is 0.63 of it, so it bites 0.23 deep, while the tips, at 0.64 from the centre,
        // survive.
        skin = Without(skin, Disc(middle + Vec2(-way.y, way.x) * 0.4f, glm::length(way) * 0.63f));
    }
    brush.Fill(skin, [&](Vec2 p) {
        const float heat = Clamp01(1 + skin(p) / 5) * Clamp01(glm::distance(p, Edge[2]) / 16);
        return Toned(glm::mix(Rgb(0x6E1418), Rgb(0xFF8A26), heat * heat),
                     0.4f * Clouds(p / 4.0f, 8, 3) - 0.25f);
    });
    constexpr Color Bone = Rgb(0x33191B);
    for (int i = 0; i < 4; ++i) brush.Flat(Taper(Edge[2], Tips[i], 1.4f, 0.4f), Bone);
    brush.Flat(Curve({Edge[0], Edge[1], Edge[2]}, 2.4f, 1.9f), Bone);
    brush.Flat(Taper(Edge[2], {14, 31.6f}, 1.5f, 0.2f), Rgb(0xE8D9B8));
    return brush.Picture();
}

struct Beat {
    int id;
    const char* name;
    float seconds;
    // In degrees: how far back and how far up they are held, and how far they swing from there.
    float back, up, swingBack, swingUp;
};
constexpr int Death = 5;
// The first beat also gives the resting pose in AddPair, so idle must stay at the head.
constexpr Beat Beats[] = {{1, "idle", 3.2f, 32, 0, 11, 4},
                          {0, "move", 0.9f, 46, -4, 20, 9},
                          {2, "hit", 0.4f, 18, -14, 8, 5},
                          {3, "act", 0.8f, 14, 14, 16, 10},
                          {Death, "death", 1.2f, 32, 0, 0, 0}};

/// How each joint is turned against its parent: the middle, then the right wing's, then the left one's.
std::vector<Quat> TurnsAt(const Beat& beat, float share) {
    std::vector<Quat> turns{Quat(1, 0, 0, 0)};
    // Over the death beat this goes from 0 to 1: the first link moves from 32 back and 0 up to -4
    // and -38, and the outer links straighten.
    const float sunk = beat.id == Death ? glm::smoothstep(0.0f, 1.0f, share) : 0;
    for (float side : {1.0f, -1.0f})
        for (int link = 0; link < Links; ++link) {
            // Outer bones follow later.
            const float angle = 2 * std::numbers::pi_v<float> * share - 0.7f * float(link);
            const float back = link == 0 ? beat.back - 36 * sunk : -7 * (1 - sunk),
                        up = link == 0 ? beat.up - 38 * sunk : 0;
            const float swing = link == 0 ? 1 : 0.6f;
            // Negating both angles mirrors the turn for the left wing. Idle at share 0 gives the
            // first link 32 and 4 degrees on the right, -32 and -4 on the left.
            turns.push_back(FromEuler(Vec3(0, back + swing * beat.swingBack * std::sin(angle),
                                           up + swing * beat.swingUp * std::cos(angle)) *
                                      side));
        }
    return turns;
}

// Only the height is measured from the shoulder; x counts from the sheet's edge, which lies at the
// middle of the back. The tip {30, 27} lands at about x 1.22, y 0.53 on the right.
Vec3 InModel(Vec2 at, float side) {
    return OnBack + Vec3((at - Vec2(0, Edge[0].y)) * Vec2(side, 1) * Metres, 0);
}

void AddPair(Pack& pack, const std::string& file, std::uint32_t version, const Painting& picture) {
    WingSource wing{.version = version, .images = {picture.Png()}, .materials = {{}}};
    WingSource::Piece piece;
    MotionHeader motion{.rate = 30};
    std::vector<Vec3> places;
    const auto resting = TurnsAt(Beats[0], 0);
    // Joint, bone, node and place are added together, and places must grow last, because its size
    // is this joint's index until then. Nodes sit one higher, after Root.
    auto addJoint = [&](const std::string& name, int parent, Vec3 place) {
        const Vec3 offset = parent < 0 ? place : place - places[std::size_t(parent)];
        motion.rotJ.push_back(int(places.size()));
        motion.joints.push_back(MakeMotionJoint(name, parent, offset, Quat(1, 0, 0, 0)));
        piece.bones.push_back(int(wing.nodes.size()));
        // No joint is turned while binding, so moving back by its place is the whole inverse.
        piece.mesh.bindPoses.push_back(Placement(-place, Quat(1, 0, 0, 0), Vec3(1)));
        wing.nodes.push_back({name, parent + 1, {resting[places.size()], offset}});
        places.push_back(place);
    };
    addJoint("Middle", -1, OnBack);
    for (float side : {1.0f, -1.0f}) {
        const int first = int(places.size());
        for (int link = 0; link < Links; ++link)
            addJoint(fmt::format("{}{}", side > 0 ? "Right" : "Left", link), link ? first + link - 1 : 0,
                     InModel(Edge[link], side));
        AddSheet(piece.mesh, 7, 4, [&](int column, int row) {
            const Vec2 uv(float(column) / 6, 1 - float(row) / 3), at = uv * IconBrush::Units;
            // The weights made from these two add up to 1. At x 16 elbow is 1 and wrist about
            // 0.43, which gives 0, 0.57 and 0.43.
            const float elbow = glm::smoothstep(3.0f, 12.0f, at.x),
                        wrist = glm::smoothstep(11.0f, 22.0f, at.x);
            const auto bone = [&](int link) { return std::uint16_t(first + link); };
            piece.mesh.skin.push_back(
                {{bone(0), bone(1), bone(2), 0}, {1 - elbow, elbow * (1 - wrist), elbow * wrist, 0}});
            // Hollow towards the front.
            return SheetPoint{InModel(at, side) - Vec3(0, 0, 0.35f * uv.x * uv.y * (1 - uv.y)), uv};
        });
    }
    piece.mesh.ComputeNormals();
    wing.pieces.push_back(std::move(piece));
    pack.Add("ZoWings/" + file + ".bytes", wing.File());

    std::vector<MotionFrame> frames;
    for (const Beat& beat : Beats) {
        // Both end frames are kept: idle has 96 steps and so 97 frames, 0 to 96, and move starts
        // at 97.
        const int count = RoundToInt(beat.seconds * 30);
        const auto start = float(frames.size());
        for (int frame = 0; frame <= count; ++frame)
            frames.push_back({OnBack, TurnsAt(beat, float(frame) / float(count))});
        motion.actions.push_back({beat.id, beat.name, start, start + float(count), 30, 0.3f});
    }
    motion.n = int(frames.size());
    AddText(pack, "ZoWingMotion/" + file + ".json", WriteJson(motion));
    pack.Add("ZoWingMotion/" + file + "_data.bytes", PackMotion(frames));
}

}  // namespace

void AddWings(Pack& pack) {
    AddPair(pack, "fh_dawn", 1, Feathers());
    AddPair(pack, "fh_ember", 2, Skin());
    AddText(pack, "ZoWings/manifest_v2.txt",
            "# item, file, joint\n810178000\tdawn\t2\n810179000\tember\t2\n");
    AddText(
        pack, "ZoWings/effects.txt",
        "# file, bundle, joint, position, direction, scale\nember\tproc:flame\t0\t0\t0\t0\t0\t0\t0\t0.6\n");
}

}  // namespace ZoMobile::Tools
