/*
 * Builds weapon models from bars and works out how each weapon is fixed to a character.
 * WeaponModel chooses parts by the kind of weapon, and helpers such as Grip and Blade turn a few
 * measures into slices. Smith joins slices into sides and caps in Bar, which Knob uses too; Quad
 * then collects the vertices and sorts the indices by shine. Glb must come last and once, as it
 * moves the collected mesh out. PlugOf makes no mesh but chooses joint, place and turn by the same
 * kind names.
 */
#include "tools/figures/weapons.h"

#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>

#include "base/errors.h"
#include "tools/drawing/model.h"

namespace ZoMobile::Tools {

namespace {

/// A cut through a bar: half as wide and deep, around a place.
struct Slice {
    // The cut lies level, across y, even where the middles of a bar lean to one side.
    Vec3 middle;
    float width, depth;
};
// The order is also that of the parts and materials in Glb. ShineCount is no shine; it sizes the
// index lists.
enum Shine : int { Shining, Dull, Glowing, ShineCount };

/// Puts a weapon together from bars; colours lie on the vertices.
class Smith {
public:
    /// A bar through the slices. With hard edges each side is flat, as on a blade.
    void Bar(const std::vector<Slice>& slices, int sides, Vec3 color, Shine shine, bool hard = false,
             const Quat& turn = Quat(1, 0, 0, 0)) {
        // Four soft sides are turned by 45 degrees and spread by the root of 2, which puts the
        // corners at width and depth: a box. Four hard sides keep their corners on the axes and
        // make a diamond, sharp at both ends of its width. `turn` comes last and goes around the
        // origin, so it also swings a bar that lies off the axis.
        const auto corner = [&](std::size_t slice, int side) {
            const float angle =
                (float(side) + (sides == 4 && !hard ? 0.5f : 0.0f)) / float(sides) * glm::two_pi<float>();
            const float spread = sides == 4 && !hard ? 1.41421f : 1;
            const Slice& at = slices[slice];
            return turn * (at.middle +
                           Vec3(std::cos(angle) * at.width * spread, 0, std::sin(angle) * at.depth * spread));
        };
        const auto center = [&](std::size_t slice) { return turn * slices[slice].middle; };
        for (std::size_t i = 0; i + 1 < slices.size(); ++i)
            for (int side = 0; side < sides; ++side) {
                const Vec3 quad[] = {corner(i, side), corner(i + 1, side), corner(i + 1, side + 1),
                                     corner(i, side + 1)};
                // The diagonals give a normal even where one end is nearly a point. It faces
                // outwards only if the slices rise along y, so bars with flat sides must list them
                // from the bottom up.
                const Vec3 flat = Normalized(glm::cross(quad[2] - quad[0], quad[3] - quad[1]));
                // Round bars take the direction from the slice's middle to the corner. That
                // ignores any taper, but holds for slices listed in either direction.
                const bool smooth = !hard && sides > 4;
                const Vec3 normals[] = {smooth ? Normalized(quad[0] - center(i)) : flat,
                                        smooth ? Normalized(quad[1] - center(i + 1)) : flat,
                                        smooth ? Normalized(quad[2] - center(i + 1)) : flat,
                                        smooth ? Normalized(quad[3] - center(i)) : flat};
                Quad(quad, normals, color, shine);
            }
        for (const bool top : {false, true}) {
            const std::size_t end = top ? slices.size() - 1 : 0;
            // Ends this thin count as closed, such as the tip of a blade at 0.0005 or the pole of
            // a knob at 0.0002.
            if (slices[end].width < 0.001f) continue;
            // Needs at least two slices: the cap faces away from the slice next to it.
            const Vec3 out = Normalized(center(end) - center(top ? end - 1 : 1));
            // One quad covers two sides, so 8 sides take 4 quads. With an odd number, min makes
            // the last quad a mere triangle.
            for (int side = 0; side < sides; side += 2) {
                const int next = std::min(side + 2, sides);
                const Vec3 quad[] = {center(end), corner(end, top ? next : side), corner(end, side + 1),
                                     corner(end, top ? side : next)};
                const Vec3 normals[] = {out, out, out, out};
                Quad(quad, normals, color, shine);
            }
        }
    }
    void Knob(Vec3 at, Vec3 radii, Vec3 color, Shine shine) {
        std::vector<Slice> slices;
        // Seven rings from pole to pole in steps of 30 degrees; i = 3 is the widest. The added
        // 0.0002 keeps the rings at the poles from falling onto their middle, where the normals
        // would have no direction.
        for (int i = 0; i <= 6; ++i) {
            const float angle = (float(i) / 6 - 0.5f) * glm::pi<float>();
            slices.push_back({at + Vec3(0, std::sin(angle) * radii.y, 0), std::cos(angle) * radii.x + 0.0002f,
                              std::cos(angle) * radii.z + 0.0002f});
        }
        Bar(slices, 10, color, shine);
    }

    Bytes Glb() {
        Model model;
        const int root = model.AddNode({.name = "Weapon"});
        std::vector<int> materials;
        MeshData mesh = std::move(mesh_);
        for (int shine = 0; shine < ShineCount; ++shine) {
            // An unused shine gets neither part nor material, which keeps both lists in step. A
            // mace has nothing that glows and ends up with two of each.
            if (indices_[std::size_t(shine)].empty()) continue;
            // The start of the part is the present end of the index list, so this must happen
            // before the indices are appended.
            mesh.parts.push_back(
                {std::uint32_t(mesh.indices.size()), std::uint32_t(indices_[std::size_t(shine)].size())});
            mesh.indices.insert(mesh.indices.end(), indices_[std::size_t(shine)].begin(),
                                indices_[std::size_t(shine)].end());
            materials.push_back(model.AddMaterial({.name = shine == Shining ? "Metal"
                                                           : shine == Dull  ? "Grip"
                                                                            : "Glow",
                                                   .smoothness = shine == Shining   ? 0.62f
                                                                 : shine == Glowing ? 0.8f
                                                                                    : 0.15f,
                                                   .metallic = shine == Shining ? 0.45f : 0.0f}));
        }
        model.AddMesh(root, mesh, materials);
        return model.Glb();
    }

private:
    void Quad(const Vec3 (&corners)[4], const Vec3 (&normals)[4], Vec3 color, Shine shine) {
        const auto first = std::uint32_t(mesh_.vertices.size());
        for (int i = 0; i < 4; ++i) {
            // Quads share no vertices, so that neighbouring sides can differ in normal and colour.
            mesh_.vertices.push_back(corners[i]);
            mesh_.normals.push_back(normals[i]);
            mesh_.tints.emplace_back(color, 1);
        }
        // Adds up both triangles, so that one without area does not decide the result. If the
        // corners run against the normals, 3 - corner reverses them to 3 2 1 and 3 1 0.
        const Vec3 facing = glm::cross(corners[1] - corners[0], corners[2] - corners[0]) +
                            glm::cross(corners[2] - corners[0], corners[3] - corners[0]);
        const bool turned = glm::dot(facing, normals[0] + normals[1] + normals[2] + normals[3]) < 0;
        for (int corner : {0, 1, 2, 0, 2, 3})
            indices_[std::size_t(shine)].push_back(first + std::uint32_t(turned ? 3 - corner : corner));
    }

    MeshData mesh_;
    std::array<std::vector<std::uint32_t>, ShineCount> indices_;
};

void Grip(Smith& smith, float from, float to, float thick, Vec3 color) {
    std::vector<Slice> slices;  // bound with cord
    const int turns = int((to - from) / 0.022f);
    for (int i = 0; i <= turns * 2; ++i) {
        const float wide = thick * (i % 2 ? 1.0f : 0.86f);
        slices.push_back({{0, glm::mix(from, to, float(i) / float(turns * 2)), 0}, wide, wide});
    }
    smith.Bar(slices, 8, color, Dull);
}

struct BladeShape {
    // `from` is the height at which the blade starts; width and thick are half measures, as in a
    // Slice. A waist of 1 changes nothing, and 0.9 takes a tenth off the width at half length.
    float from, length, width, thick, waist = 1;  ///< narrower in the middle
};
void Blade(Smith& smith, const BladeShape& shape, Vec3 color) {
    std::vector<Slice> slices;
    for (float share : {0.0f, 0.25f, 0.5f, 0.75f, 0.9f, 1.0f}) {
        // Stays 1 up to 0.74 of the length and then falls to 0 at the tip. At share 0.9 it is
        // 0.38, its root 0.62, and the width factor 0.25 + 0.75 * 0.62, about 0.72. The root keeps
        // the blade broad for longer and rounds its outline.
        const float taper = share > 0.74f ? (1 - share) / 0.26f : 1;
        const float wide = shape.width * glm::mix(0.25f, 1.0f, std::sqrt(taper)) *
                           (1 - (1 - shape.waist) * std::sin(share * 3.1f) * (share < 0.74f ? 1.0f : 0.5f));
        slices.push_back({{0, shape.from + shape.length * share, 0},
                          share == 1 ? 0.0005f : wide,
                          share == 1 ? 0.0005f : shape.thick * (1 - share * 0.4f)});
    }
    // The strip added next shows only because it is deeper than the blade all the way: 1.12
    // against 1 times the thickness at its start, 0.92 against 0.75 at its end. Keep that so when
    // changing how the blade thins.
    smith.Bar(slices, 4, color, Shining, true);
    // A darker groove along the middle.
    smith.Bar({{{0, shape.from, 0}, shape.width * 0.16f, shape.thick * 1.12f},
               {{0, shape.from + shape.length * 0.62f, 0}, shape.width * 0.10f, shape.thick * 0.92f}},
              4, color * 0.6f, Shining, true);
}

void Guard(Smith& smith, float at, float reach, float thick, float bend, Vec3 color) {
    for (float side : {-1.0f, 1.0f})
        smith.Bar({{{0, 0, 0}, thick * 1.3f, thick},
                   {{side * bend, reach * 0.6f, 0}, thick, thick * 0.85f},
                   {{side * bend * 2.6f, reach, 0}, thick * 1.35f, thick * 0.9f}},
                  6, color, Shining, false, FromEuler({0, 0, -90 * side}));
    smith.Knob({0, at, 0}, {thick * 1.7f, thick * 1.6f, thick * 1.5f}, color, Shining);
}

}  // namespace

Bytes WeaponModel(const WeaponLook& look) {
    const Vec3 main = look.main.color, second = look.second.color, trim = look.trim.color;
    Smith smith;
    if (look.kind == "greatsword" || look.kind == "sword" || look.kind == "dagger") {
        const bool great = look.kind == "greatsword", dagger = look.kind == "dagger";
        // The lower and upper end of the grip, with the hand at 0 between them. The blade starts
        // at `above`, so the two meet.
        const float below = great ? -0.27f : dagger ? -0.055f : -0.085f, above = great ? 0.085f : 0.06f;
        Grip(smith, below, above, great ? 0.0165f : 0.0145f, second);
        smith.Knob({0, below - 0.016f, 0}, Vec3(great ? 0.032f : dagger ? 0.017f : 0.024f), trim, Shining);
        Guard(smith, above,
              great    ? 0.155f
              : dagger ? 0.055f
                       : 0.100f,
              great ? 0.017f : 0.0115f, great ? 0.012f : 0.008f, trim);
        Blade(smith,
              great    ? BladeShape{above, 1.12f, 0.052f, 0.0125f, 0.86f}
              : dagger ? BladeShape{above, 0.30f, 0.025f, 0.007f, 0.72f}
                       : BladeShape{above, 0.78f, 0.034f, 0.009f, 0.9f},
              main);
    } else if (look.kind == "mace") {
        Grip(smith, -0.12f, 0.08f, 0.0155f, second);
        smith.Knob({0, -0.135f, 0}, Vec3(0.023f), trim, Shining);
        smith.Bar({{{0, 0.08f, 0}, 0.013f, 0.013f}, {{0, 0.44f, 0}, 0.014f, 0.014f}}, 8, main * 0.7f,
                  Shining);
        smith.Knob({0, 0.50f, 0}, {0.046f, 0.070f, 0.046f}, main, Shining);
        smith.Bar({{{0, 0.42f, 0}, 0.027f, 0.027f}, {{0, 0.445f, 0}, 0.030f, 0.030f}}, 10, trim, Shining);
        // Six ridges, 60 degrees apart. Each is built beside the axis and swung around it by the
        // turn. At y = 0.485 a ridge reaches from 0.034 to 0.082, so its inner edge is sunk into
        // the head, which is about 0.045 wide there.
        for (int i = 0; i < 6; ++i)
            smith.Bar({{{0.030f, 0.435f, 0}, 0.004f, 0.006f},
                       {{0.058f, 0.485f, 0}, 0.024f, 0.008f},
                       {{0.050f, 0.53f, 0}, 0.018f, 0.007f},
                       {{0.022f, 0.572f, 0}, 0.002f, 0.003f}},
                      4, trim, Shining, true, FromEuler({0, 60.0f * float(i), 0}));
        smith.Knob({0, 0.585f, 0}, Vec3(0.018f), trim, Shining);
    } else if (look.kind == "staff") {
        std::vector<Slice> shaft;
        for (int i = 0; i <= 12; ++i) {
            // Runs from -0.78 to 0.72. The shaft strays up to 0.008 from the axis, and width and
            // depth thicken in turns, which makes it crooked and knotty.
            const float y = -0.78f + 1.5f * float(i) / 12;
            shaft.push_back({{0.008f * std::sin(float(i) * 1.3f), y, 0.008f * std::cos(float(i) * 1.7f)},
                             0.0155f + 0.003f * float(i % 2),
                             0.0155f + 0.003f * float((i + 1) % 2)});
        }
        smith.Bar(shaft, 8, main, Dull);
        Grip(smith, -0.10f, 0.10f, 0.0195f, trim * 0.45f);
        smith.Bar({{{0, -0.80f, 0}, 0.010f, 0.010f}, {{0, -0.72f, 0}, 0.021f, 0.021f}}, 8, trim, Shining);
        smith.Bar({{{0, 0.68f, 0}, 0.020f, 0.020f},
                   {{0, 0.74f, 0}, 0.030f, 0.030f},
                   {{0, 0.76f, 0}, 0.024f, 0.024f}},
                  10, trim, Shining);
        // At y = 0.87 the inner side of a claw is at 0.066 - 0.008 = 0.058, clear of the stone
        // with its 0.044.
        for (int i = 0; i < 4; ++i)  // claws around the stone
            smith.Bar({{{0.018f, 0.74f, 0}, 0.010f, 0.010f},
                       {{0.064f, 0.80f, 0}, 0.010f, 0.009f},
                       {{0.066f, 0.87f, 0}, 0.008f, 0.008f},
                       {{0.034f, 0.945f, 0}, 0.002f, 0.002f}},
                      6, trim, Shining, false, FromEuler({0, 45 + 90.0f * float(i), 0}));
        smith.Knob({0, 0.835f, 0}, {0.044f, 0.058f, 0.044f}, second * 1.5f, Glowing);
    } else if (look.kind == "bow") {
        for (float side : {-1.0f, 1.0f}) {
            std::vector<Slice> limb;
            for (int i = 0; i <= 8; ++i) {
                const float share = float(i) / 8, y = side * (0.05f + 0.60f * share);
                // The square bends the limb back, and the sixth power, felt only near the end,
                // turns the tip forward again: x is 0 at the grip, about -0.118 at share 0.94 and
                // -0.115 at the tip.
                const float away = 0.060f - 0.20f * share * share + 0.085f * std::pow(share, 6.0f);
                limb.push_back({{away - 0.060f, y, 0}, 0.0145f - 0.009f * share, 0.0185f - 0.012f * share});
            }
            // The slices of the lower limb run downwards. That works because 8 soft sides take
            // their normals from the middle of the slice.
            smith.Bar(limb, 8, main, Dull);
            smith.Bar({{{-0.012f, side * 0.10f, 0}, 0.0175f, 0.0205f},
                       {{-0.016f, side * 0.125f, 0}, 0.0165f, 0.0195f}},
                      8, trim, Shining);
        }
        Grip(smith, -0.07f, 0.07f, 0.0175f, second);
        // At y = 0.63 the limb's middle is at about x = -0.117 and its half width is 0.006, so the
        // string at -0.113 ends inside it. A change to the curve must move the string too.
        smith.Bar({{{-0.113f, -0.63f, 0}, 0.0018f, 0.0018f}, {{-0.113f, 0.63f, 0}, 0.0018f, 0.0018f}}, 4,
                  Vec3(0.85f, 0.82f, 0.72f), Dull);
    } else if (look.kind == "shield") {
        // Faces +z; the arm lies behind it.
        const auto half = [](float y) {
            // Half the width at height y. Both branches give 0.215 at 0.02, so the outline has no
            // jump. Upwards it narrows to 0.165 at 0.30; downwards it follows an ellipse that
            // closes at -0.40, just below the lowest slice. The inner max keeps the root from a
            // negative number.
            return y > 0.02f ? 0.215f - 0.05f * std::pow((y - 0.02f) / 0.28f, 4.0f)
                             : 0.215f * std::sqrt(std::max(1 - std::pow((0.02f - y) / 0.42f, 2.0f), 0.0f));
        };
        for (int ring = 0; ring < 3; ++ring) {
            // Rim, field and middle lie like steps on each other.
            const float share = ring == 0 ? 1 : ring == 1 ? 0.88f : 0.30f, lift = 0.012f * float(ring);
            const Vec3 color = ring == 0 ? trim : ring == 1 ? main : second;
            std::vector<Slice> slices;
            for (int i = 0; i <= 10; ++i) {
                const float y = glm::mix(-0.398f, 0.30f, float(i) / 10);
                // The bend uses the scaled height y * share, so the three layers curve alike and
                // each stays 0.012 in front of the one before. At the lowest slice of the rim the
                // bend is 0.25 * 0.398 * 0.398, about 0.04.
                slices.push_back({{0, y * share, 0.045f + lift - 0.25f * y * y * share * share},
                                  std::max(half(y), 0.004f) * share,
                                  0.013f});
            }
            smith.Bar(slices, 8, color, ring == 1 ? Dull : Shining, true);
        }
        smith.Knob({0, 0, 0.085f}, {0.036f, 0.036f, 0.024f}, trim, Shining);
        // Lies behind the shield, whose back is at 0.045 - 0.013 = 0.032 at this height.
        smith.Bar({{{0, -0.05f, 0.01f}, 0.05f, 0.006f}, {{0, 0.05f, 0.01f}, 0.05f, 0.006f}}, 4,
                  Vec3(0.3f, 0.2f, 0.13f), Dull);
    } else {
        // PlugOf compares the same names but does not throw: an unknown kind goes to the right
        // hand there. A new kind needs a branch here and a look at the choices there.
        throw ArgumentError("there is no weapon called " + look.kind);
    }
    return smith.Glb();
}

WeaponPlug PlugOf(const std::string& stem, const WeaponLook& look) {
    // The client turns each weapon by half around its length.
    const Quat back = FromEuler({0, -180, 0});
    WeaponPlug plug{.stem = stem,
                    .joint = look.kind == "shield" ? LeftElbow
                             : look.kind == "bow"  ? LeftHand
                                                   : RightHand};
    Vec3 place(0);
    Quat turn(1, 0, 0, 0);
    if (look.kind == "shield") {
        // On the outer side of the forearm, upright when the arm is bent in front of the body.
        const Vec3 along = ArmDirection * Vec3(-1, 1, 1), out(-0.70710678f, 0.70710678f, 0);
        // 0.15 along the arm from the joint, then 0.045 off its line; `out` has length 1, so these
        // are true distances.
        place = along * 0.15f + out * 0.045f;
        turn = LookRotation(out, Vec3(0, 0, 1));
    }
    // Held loosely: blades point to the ground, and a staff up.
    const float sinks = look.kind == "staff"        ? -42
                        : look.kind == "greatsword" ? 24
                        : look.kind == "bow"        ? 0
                                                    : 16;
    // Degrees around z; the minus makes a positive value lower the tip, while -42 lifts the staff.
    // The shield is given 16 above as well, but keeps the turn set for it.
    if (look.kind != "shield") turn = FromEuler({0, 0, -sinks});
    // The half turn acts on the model first and the tilt follows. In the other order a blade would
    // tilt to the opposite side.
    turn = turn * back;
    // Position and rotation are both mirrored in x here. For a quaternion that means negating y
    // and z and keeping x and w. Change the two lines together, or place and turn no longer fit
    // each other.
    plug.position = {-place.x, place.y, place.z};
    plug.rotation = {turn.x, -turn.y, -turn.z, turn.w};
    plug.scale = {1, 1, 1};
    return plug;
}

}  // namespace ZoMobile::Tools
