/*
 * Builds four-legged monsters out of rounded shapes and gives each as a glb file with skin and
 * motions. A Beast holds joints, shapes and a painting rule; BonesOf turns the joints into a
 * skeleton, and BeastMesh covers the shapes with triangles, ties each corner to bones and colours
 * it. This happens at size 1. Glb then scales bones and mesh alike before it makes the clips,
 * whose strides depend on the length of the legs.
 */
#include "tools/figures/beasts.h"

#include <algorithm>
#include <functional>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "base/numbers.h"
#include "tools/drawing/model.h"
#include "tools/drawing/painting.h"
#include "tools/figures/beast_motions.h"
#include "tools/figures/surface.h"

namespace ZoMobile::Tools {

namespace {

/// An animal to be made. Everything is drawn for the right side and mirrored.
struct Beast {
    std::string path;
    // Applied in Glb only; the joints, shapes and colour borders are given for size 1.
    float size = 1;
    Vec3 hips, chest, neck, head, jaw, tail, tailEnd;
    std::array<Vec3, 3> frontLeg, backLeg;  ///< where each part begins
    // Jaw and eyes are kept apart because each follows a single bone, while the body blends
    // several.
    Body body, jawBody, eyes;
    std::function<Vec3(Vec3 place, float noise)> paint;
    Vec3 eyeColor;
};

Vec3 Mirrored(Vec3 place) { return {-place.x, place.y, place.z}; }

std::vector<BeastBone> BonesOf(const Beast& beast) {
    // Parents are given as BeastJoint values, so this order and that of the legs below must match
    // the enum.
    std::vector<BeastBone> bones{{"Hips", "", -1, beast.hips},
                                 {"Chest", "", BeastHips, beast.chest},
                                 {"Neck", "", BeastChest, beast.neck},
                                 {"Head", "", BeastNeck, beast.head},
                                 {"Jaw", "", BeastHead, beast.jaw},
                                 {"Tail", "", BeastHips, beast.tail},
                                 {"TailEnd", "", BeastTail, beast.tailEnd}};
    for (int leg = 0; leg < 4; ++leg) {
        const bool front = leg < 2, left = leg % 2 == 0;
        for (int part = 0; part < 3; ++part) {
            const Vec3 place = (front ? beast.frontLeg : beast.backLeg)[std::size_t(part)];
            // The first part hangs from the chest or the hips, a later one from the part before
            // it: leg 3, part 1 gives 7 + 9 + 1 - 1 = 16, the upper part of the same leg.
            const int above = part ? BeastLegs + leg * 3 + part - 1 : front ? BeastChest : BeastHips;
            bones.push_back(
                {std::string(front ? "Front" : "Back") + (left ? "Left" : "Right") + std::to_string(part), "",
                 above, left ? Mirrored(place) : place});
        }
    }
    // One pass is enough as parents come first. substr(6) cuts "Beast/" off the parent's path, so
    // "Beast/Hips/Chest" leads to "Beast/Hips/Chest/Neck".
    for (BeastBone& bone : bones)
        bone.path = "Beast/" + (bone.parent < 0 ? "" : bones[std::size_t(bone.parent)].path.substr(6) + "/") +
                    bone.name;
    return bones;
}

float DistanceToBone(Vec3 place, Vec3 from, Vec3 to) {
    const Vec3 way = to - from;
    // Clamped to the ends of the bone. The lower limit of the divisor covers a bone without
    // length, which then counts as a point.
    const float share = Clamp01(glm::dot(place - from, way) / std::max(glm::dot(way, way), 1e-6f));
    return glm::distance(place, from + way * share);
}

/// How far a last bone reaches.
Vec3 TipOf(int joint) {
    if (joint == BeastHead) return {0, -0.03f, 0.28f};
    if (joint == BeastTailEnd) return {0, -0.1f, -0.12f};
    return joint >= BeastLegs ? Vec3(0, -0.1f, 0.04f) : Vec3(0);
}

/// The nearest bones pull; those of the other side's legs never do.
SkinWeights WeightsAt(Vec3 place, const std::vector<BeastBone>& bones) {
    std::vector<std::pair<float, int>> near;
    for (int i = 0; i < int(bones.size()); ++i) {
        const BeastBone& bone = bones[std::size_t(i)];
        // The jaw has a surface of its own and must not pull on the body. Points at x = 0 may take
        // legs of both sides.
        if (i == BeastJaw || (i >= BeastLegs && bone.place.x * place.x < 0)) continue;
        Vec3 end = bone.place + TipOf(i);
        // A bone ends where the next one begins. Hips and chest have several children; leaving out
        // legs and tail makes their lines follow the spine, and without the jaw the head ends at
        // its tip.
        for (int j = 0; j < int(bones.size()); ++j)
            if (bones[std::size_t(j)].parent == i && j != BeastJaw && (i >= BeastLegs || j < BeastLegs) &&
                j != BeastTail)
                end = bones[std::size_t(j)].place;
        // The extra 0.03 puts the upper legs behind trunk bones at a similar distance, so the
        // flanks move less with the legs.
        near.emplace_back(
            DistanceToBone(place, bone.place, end) + (i >= BeastLegs && (i - BeastLegs) % 3 == 0 ? 0.03f : 0),
            i);
    }
    std::sort(near.begin(), near.end());
    SkinWeights weights;
    float sum = 0;
    for (int i = 0; i < 4; ++i) {
        // The nearest bone gets 1 and the others fall off steeply: with distances of 0.03 and 0.08
        // the second gets (0.05 / 0.1)^5, about 0.03. The added 0.02 prevents a division by zero
        // right on a bone.
        const float pull =
            std::pow(near[0].first + 0.02f, 5.0f) / std::pow(near[std::size_t(i)].first + 0.02f, 5.0f);
        weights.bones[std::size_t(i)] = std::uint16_t(near[std::size_t(i)].second);
        weights.weights[i] = pull;
        sum += pull;
    }
    weights.weights /= sum;
    return weights;
}

/// 1 in the open, less in hollows.
float Openness(const Body& body, Vec3 place, Vec3 outwards) {
    float open = 1;
    // Probes three points outwards and reads body() as the distance to the surface. Open space
    // returns the full way and costs nothing; finding 0.025 at 0.05 costs 0.15.
    for (float away : {0.02f, 0.05f, 0.1f}) open -= 0.3f * Clamp01(1 - body(place + outwards * away) / away);
    return Clamp01(open);
}

class BeastMesh {
public:
    // Appends three surfaces to one mesh, with finer cells for smaller shapes. The beast is kept
    // by reference and has to outlive this object.
    explicit BeastMesh(const Beast& beast) : beast_(beast), bones_(BonesOf(beast)) {
        AddSkin(
            beast.body, 0.028f, [this](Vec3 place) { return WeightsAt(place, bones_); }, beast.paint);
        AddSkin(
            beast.jawBody, 0.015f, [](Vec3) { return Only(BeastJaw); }, beast.paint);
        AddSkin(
            beast.eyes, 0.007f, [](Vec3) { return Only(BeastHead); },
            [this](Vec3, float) { return beast_.eyeColor; });
    }
    Bytes Glb() const {
        Model model;
        const int root = model.AddNode({.name = "Beast"});
        std::vector<BeastBone> bones = bones_;
        for (BeastBone& bone : bones) bone.place *= beast_.size;
        MeshData mesh = mesh_;
        for (Vec3& vertex : mesh.vertices) vertex *= beast_.size;
        // Bind poses undo only the resting place, since bones rest without rotation, as the clips
        // also assume. Bind poses, nodes and the bone numbers in the skin must share one order.
        for (const BeastBone& bone : bones)
            mesh.bindPoses.push_back(Placement(-bone.place, Quat(1, 0, 0, 0), Vec3(1)));
        std::vector<int> nodes;
        for (const BeastBone& bone : bones)
            nodes.push_back(model.AddNode(
                {.name = bone.name,
                 .parent = bone.parent < 0 ? root : nodes[std::size_t(bone.parent)],
                 .position =
                     bone.parent < 0 ? bone.place : bone.place - bones[std::size_t(bone.parent)].place}));
        const int hide = model.AddMaterial({.name = "Hide"});
        model.AddMesh(model.AddNode({.name = "Skin", .parent = root}), mesh, {hide}, nodes);
        for (const BeastClip& clip : MakeBeastClips(bones)) model.AddClip(clip.name, clip.tracks);
        return model.Glb();
    }

private:
    static SkinWeights Only(int joint) { return {.bones = {std::uint16_t(joint)}, .weights = {1, 0, 0, 0}}; }

    void AddSkin(const Body& body, float cell, const std::function<SkinWeights(Vec3)>& weights,
                 const std::function<Vec3(Vec3, float)>& paint) {
        const Surface skin = Simplified(SkinOf(body, {-0.6f, -0.05f, -1.1f}, {0.6f, 1.5f, 1.2f}, cell),
                                        cell * 0.08f, cell * 5);
        // Each surface counts its corners from 0, so its indices have to be moved past the corners
        // already in the mesh.
        const auto first = std::uint32_t(mesh_.vertices.size());
        for (std::size_t i = 0; i < skin.places.size(); ++i) {
            const Vec3 place = skin.places[i];
            // Adding 40 keeps both coordinates positive within the box above. The share of x makes
            // the pattern differ between left and right.
            const Vec2 grain(place.z * 14 + place.x * 5 + 40, place.y * 14 + 40);
            const float open = Openness(body, place, skin.normals[i]);
            mesh_.vertices.push_back(place);
            mesh_.normals.push_back(skin.normals[i]);
            // Openness runs from 0.1 to 1, so hollows darken the colour to no less than 0.595 of
            // its value.
            mesh_.tints.emplace_back(paint(place, Clouds(grain, 128, 3) - 0.5f) * (0.55f + 0.45f * open), 1);
            mesh_.skin.push_back(weights(place));
        }
        for (const auto& triangle : skin.triangles)
            for (std::uint32_t corner : triangle) mesh_.indices.push_back(first + corner);
    }

    const Beast& beast_;
    std::vector<BeastBone> bones_;
    MeshData mesh_;
};

Body LegsOf(const Beast& beast, std::array<float, 4> front, std::array<float, 4> back, float paw) {
    auto leg = [&](const std::array<Vec3, 3>& joints, const std::array<float, 4>& thick) {
        // Straight below the foot joint at a height of 0.035, however high that joint is.
        const Vec3 end = joints[2] - Vec3(0, joints[2].y - 0.035f, 0);
        return Joined(
            Strand({{joints[0], thick[0]}, {joints[1], thick[1]}, {joints[2], thick[2]}, {end, thick[3]}}),
            Egg(end + Vec3(0, 0, paw * 0.6f), {paw * 0.8f, paw * 0.7f, paw * 1.3f}), 0.02f);
    };
    return OnBothSides(Joined(leg(beast.frontLeg, front), leg(beast.backLeg, back)));
}

Beast Wolf(const std::string& path, float size, Vec3 back, Vec3 belly) {
    Beast wolf{.path = path, .size = size};
    wolf.hips = {0, 0.7f, -0.34f}, wolf.chest = {0, 0.7f, 0.14f}, wolf.neck = {0, 0.78f, 0.34f};
    wolf.head = {0, 0.95f, 0.54f}, wolf.jaw = {0, 0.915f, 0.6f};
    wolf.tail = {0, 0.72f, -0.47f}, wolf.tailEnd = {0, 0.58f, -0.68f};
    wolf.frontLeg = {{{0.1f, 0.62f, 0.24f}, {0.11f, 0.38f, 0.16f}, {0.11f, 0.13f, 0.22f}}};
    wolf.backLeg = {{{0.1f, 0.64f, -0.34f}, {0.12f, 0.42f, -0.22f}, {0.12f, 0.2f, -0.46f}}};
    const Body trunk = Strand({{{0, 0.68f, -0.42f}, 0.135f},
                               {{0, 0.68f, -0.16f}, 0.14f},
                               {{0, 0.645f, 0.12f}, 0.19f},
                               {{0, 0.69f, 0.28f}, 0.17f}});
    const Body neck =
        Strand({{{0, 0.76f, 0.26f}, 0.165f}, {{0, 0.86f, 0.42f}, 0.135f}, {{0, 0.95f, 0.53f}, 0.095f}});
    const Body skull = Joined(Egg({0, 0.97f, 0.57f}, {0.08f, 0.075f, 0.1f}),
                              Strand({{{0, 0.955f, 0.64f}, 0.05f}, {{0, 0.935f, 0.8f}, 0.03f}}), 0.03f);
    const Body ears = OnBothSides(Strand({{{0.045f, 1.02f, 0.53f}, 0.03f}, {{0.06f, 1.11f, 0.52f}, 0.006f}}));
    const Body tail = Strand({{wolf.tail, 0.05f},
                              {{0, 0.65f, -0.58f}, 0.06f},
                              {wolf.tailEnd, 0.055f},
                              {{0, 0.48f, -0.8f}, 0.012f}});
    wolf.body = Joined({trunk, neck, skull, ears, tail,
                        LegsOf(wolf, {0.085f, 0.05f, 0.032f, 0.03f}, {0.11f, 0.07f, 0.034f, 0.03f}, 0.04f)},
                       0.035f);
    wolf.jawBody = Strand({{wolf.jaw, 0.032f}, {{0, 0.9f, 0.76f}, 0.018f}});
    wolf.eyes = OnBothSides(Ball({0.05f, 0.985f, 0.635f}, 0.013f));
    wolf.eyeColor = {0.95f, 0.7f, 0.15f};
    wolf.paint = [back, belly](Vec3 at, float noise) {
        // The height bound leaves out the tip of the jaw, which uses the same paint but lies
        // lower, around y = 0.9.
        if (at.z > 0.775f && at.y > 0.925f) return Vec3(0.06f, 0.05f, 0.05f);  // the nose
        // Goes over to the belly colour downwards: without noise half at y = 0.56 and fully at
        // 0.46, but only to 0.8 from 0.3 down.
        const float low = Clamp01((0.66f - at.y) * 5 + noise) * (at.y > 0.3f ? 1 : 0.8f);
        const float face = at.z > 0.6f && std::abs(at.x) > 0.02f ? 0.6f : 0;
        return glm::mix(back, belly, std::max(low, face)) * (1 + 0.7f * noise);
    };
    return wolf;
}

Beast Boar(const std::string& path) {
    Beast boar{.path = path, .size = 1.1f};
    boar.hips = {0, 0.6f, -0.3f}, boar.chest = {0, 0.64f, 0.12f}, boar.neck = {0, 0.66f, 0.34f};
    boar.head = {0, 0.66f, 0.5f}, boar.jaw = {0, 0.57f, 0.56f};
    boar.tail = {0, 0.66f, -0.5f}, boar.tailEnd = {0, 0.56f, -0.56f};
    boar.frontLeg = {{{0.13f, 0.48f, 0.22f}, {0.14f, 0.28f, 0.16f}, {0.14f, 0.1f, 0.2f}}};
    boar.backLeg = {{{0.13f, 0.5f, -0.32f}, {0.14f, 0.32f, -0.24f}, {0.14f, 0.15f, -0.38f}}};
    const Body trunk = Strand({{{0, 0.56f, -0.36f}, 0.19f},
                               {{0, 0.57f, -0.08f}, 0.22f},
                               {{0, 0.62f, 0.18f}, 0.25f},
                               {{0, 0.62f, 0.36f}, 0.19f}});
    const Body mane =
        Strand({{{0, 0.74f, -0.2f}, 0.05f}, {{0, 0.86f, 0.14f}, 0.045f}, {{0, 0.83f, 0.38f}, 0.03f}});
    const Body skull = Joined(
        Egg({0, 0.64f, 0.5f}, {0.12f, 0.13f, 0.15f}),
        Strand({{{0, 0.6f, 0.6f}, 0.08f}, {{0, 0.53f, 0.8f}, 0.055f}, {{0, 0.525f, 0.83f}, 0.057f}}), 0.05f);
    const Body ears = OnBothSides(Strand({{{0.09f, 0.76f, 0.44f}, 0.035f}, {{0.15f, 0.84f, 0.4f}, 0.008f}}));
    const Body tail = Strand({{boar.tail, 0.022f}, {boar.tailEnd, 0.016f}, {{0, 0.46f, -0.56f}, 0.022f}});
    // Used twice: in the shape of the jaw, so that they move with it, and in paint, which holds a
    // copy because it outlives this function.
    const Body tusks = OnBothSides(Strand({{{0.055f, 0.51f, 0.74f}, 0.014f},
                                           {{0.085f, 0.545f, 0.79f}, 0.012f},
                                           {{0.09f, 0.6f, 0.8f}, 0.004f}}));
    boar.body = Joined({trunk, mane, skull, ears, tail,
                        LegsOf(boar, {0.1f, 0.06f, 0.04f, 0.036f}, {0.13f, 0.075f, 0.04f, 0.036f}, 0.042f)},
                       0.04f);
    boar.jawBody = Joined(Strand({{boar.jaw, 0.055f}, {{0, 0.49f, 0.74f}, 0.032f}}), tusks);
    boar.eyes = OnBothSides(Ball({0.088f, 0.69f, 0.578f}, 0.014f));
    boar.eyeColor = {0.6f, 0.12f, 0.08f};
    boar.paint = [tusks](Vec3 at, float noise) {
        // Tested first, as the jaw around the tusks has the same paint. The margin catches corners
        // that lie slightly off the exact shape.
        if (tusks(at) < 0.004f) return Vec3(0.85f, 0.8f, 0.66f);
        if (at.z > 0.81f) return Vec3(0.42f, 0.26f, 0.22f);  // the snout
        // Darkens the back from y = 0.72 upwards, fully at about 0.89 without noise, and the feet
        // below 0.2.
        const float dark = Clamp01((at.y - 0.72f) * 6 + noise) + (at.y < 0.2f ? 0.7f : 0);
        return glm::mix(Vec3(0.36f, 0.25f, 0.17f), Vec3(0.13f, 0.1f, 0.09f), Clamp01(dark)) *
               (1 + 0.8f * noise);
    };
    return boar;
}

}  // namespace

std::map<std::string, Bytes> MakeBeasts() {
    std::map<std::string, Bytes> files;
    // The list lives until the loop ends, so the reference inside BeastMesh stays valid. Both
    // wolves have the same shape and differ in size and colours.
    for (const Beast& beast :
         {Wolf("FarholtMobs/101", 1.1f, {0.34f, 0.33f, 0.33f}, {0.72f, 0.68f, 0.6f}), Boar("FarholtMobs/102"),
          Wolf("FarholtMobs/103", 1.3f, {0.11f, 0.1f, 0.12f}, {0.3f, 0.22f, 0.19f})})
        files[beast.path + ".glb"] = BeastMesh(beast).Glb();
    return files;
}

}  // namespace ZoMobile::Tools
