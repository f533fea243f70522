/*
 * Cuts armour sets out of the reference body, layer by layer, and supplies what turns them into
 * painted, moving meshes. Shapes are functions of a place that are negative inside, so a layer is
 * mostly the body grown a little and clipped to a region. ArmorCut gives the garments of a set,
 * PieceOf melts one garment's layers into a single body, GarmentPaint colours it and ShiningFirst
 * sorts its triangles. The melted mesh no longer knows its layers, so NearestLayer finds them
 * again from a place. Hence one garment, with its layers in the same order, has to go to all
 * three.
 */
#include "tools/figures/armor.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "base/errors.h"
#include "base/numbers.h"
#include "tools/drawing/painting.h"
#include "tools/figures/anatomy.h"
#include "tools/figures/paints.h"

namespace ZoMobile::Tools {

namespace {

using Anatomy::OnArm;

// Negative within the two heights, as deep as the nearer one is away: Between(0.84, 1.07) gives
// max(-0.16, -0.07) = -0.07 at y = 1.0, and 0.03, which is outside, at y = 1.10.
Body Between(float low, float high) {
    return [=](Vec3 p) { return std::max(low - p.y, p.y - high); };
}
/// A stretch of both arms, from the shoulder.
Body OnArms(float from, float to) {
    return OnBothSides(Common(Beyond(OnArm(from), ArmDirection), Beyond(OnArm(to), -ArmDirection)));
}
/// The body and the arms up to the wrists, without hands that hang beside the hips.
Body UpperRegion(float low) {
    // The sleeves end 0.015 before the wrist. Within 0.27 of the middle the arms' cut is replaced
    // by -1, which never wins against the two heights, so that the cut takes nothing from the
    // trunk.
    const Body arms = OnBothSides(Beyond(OnArm(Anatomy::WristAt - 0.015f), -ArmDirection));
    return [=](Vec3 p) {
        return std::max({low - p.y, p.y - 1.49f, std::abs(p.x) < 0.27f ? -1.0f : arms(p)});
    };
}
// The figure has its arms on, so the limit of 0.27 to each side keeps them out of the leggings and
// boots.
Body LegRegion(float low, float high) {
    return [=](Vec3 p) { return std::max({low - p.y, p.y - high, std::abs(p.x) - 0.27f}); };
}
const Body& Arms() {
    static const Body arms = Anatomy::Arms();
    return arms;
}

/// A skirt that the hips do not show through.
Body OverHips(std::vector<Cut> cuts) {
    // Hips and thighs are grown by 0.019, more than the 0.009 or 0.010 of the layer beneath, and
    // melted into the column. Where the column is narrower than the hips, the skirt bulges instead
    // of letting them through.
    const Body hips =
        Common(Grown(Joined(Anatomy::Trunk(), Anatomy::Legs(), 0.03f), 0.019f), Between(0.84f, 1.07f));
    return Joined(Column(std::move(cuts)), hips, 0.03f);
}

/// A moon that lies on its back, over a star: the sign of both peoples' smiths.
Body Crescent(Vec2 middle) {
    // The moon is a disc of radius 0.034 without a disc of 0.030 that lies 0.014 higher, which
    // leaves 0.018 at the bottom and nothing at the top. The star is a diamond, 0.015 high to each
    // side of its middle. Behind the body the result is 1, so the back stays unpainted.
    return [=](Vec3 p) {
        const Vec2 from = Vec2(p) - middle;
        const float moon = std::max(glm::length(from) - 0.034f, 0.030f - glm::length(from - Vec2(0, 0.014f)));
        const float star = std::abs(from.x) * 1.6f + std::abs(from.y - 0.016f) - 0.015f;
        return p.z > 0 ? std::min(moon, star) : 1.0f;
    };
}
/// Two lines that part on the breast.
float Filigree(Vec3 p) {
    // The absolute x mirrors one line to both sides. It starts at y = 1.20 and climbs with the
    // root of x: at x = 0.09 it is at 1.20 + 0.3 * 0.42 = 1.326. A short stem runs down from the
    // start to 1.09.
    const float x = std::abs(p.x), line = std::abs(p.y - 1.20f - std::sqrt(x) * 0.42f) - 0.0035f;
    const float middle = std::max(x - 0.004f, std::max(1.09f - p.y, p.y - 1.20f));
    return p.z > 0 && x < 0.15f ? std::min(line, middle) : 1.0f;
}

// Stiff parts move as one place of the body does.
Vec3 AsTrunk(Vec3 p) { return {p.x * 0.45f, p.y, p.z}; }
// Whatever the point, the answer is one place near the shoulder, mirrored for negative x. So all
// of a shoulder plate gets the same weights and doesn't bend with the arm.
Vec3 AsShoulder(Vec3 p) { return OnArm(0.02f) * Vec3(p.x < 0 ? -1 : 1, 1, 1); }

std::array<Garment, 5> Plate() {
    const Body& figure = Anatomy::Figure();
    const Body armholes = Without(Between(1.075f, 1.452f), Grown(Arms(), 0.014f));
    const Body breast =
        Joined(Grown(Anatomy::Trunk(), 0.019f), Egg({0, 1.30f, 0.080f}, {0.050f, 0.13f, 0.052f}), 0.05f);
    const Body skirt = OverHips({{0.80f, 0.212f, 0.178f, 0},
                                 {0.90f, 0.196f, 0.158f, 0},
                                 {1.0f, 0.174f, 0.130f, 0},
                                 {1.09f, 0.150f, 0.112f, 0.006f}});
    const Body tabard = Common(Common(Grown(skirt, 0.010f), [](Vec3 p) { return std::abs(p.x) - 0.062f; }),
                               [](Vec3 p) { return -p.z; });
    const Body tabardLong = Common(
        Block({0, 0.80f, 0.168f}, {0.060f, 0.24f, 0.012f}, 0.008f, FromEuler({-7, 0, 0})), Above(0.58f));
    const Body pauldron = Egg(OnArm(0.035f, 0.022f), {0.094f, 0.084f, 0.092f}, FromEuler({0, 0, -35}));
    const Body lame = Egg(OnArm(0.075f, 0.008f), {0.080f, 0.086f, 0.082f}, FromEuler({0, 0, -45}));
    const Body pauldronCut = Beyond(OnArm(0.060f), -ArmDirection + Vec3(0.25f, 0.25f, 0)),
               lameCut = Beyond(OnArm(0.128f), -ArmDirection);

    // How far a layer is grown decides what is seen. On the breastplate's surface, 0.019 off the
    // trunk, its own value is 0 but that of the mail, grown by 0.009, is 0.010, so NearestLayer
    // picks the metal. In the same way the belt (0.013) lies over the tabard (0.010) and that over
    // the skirt. Keep such gaps when changing a number.
    Garment top = {
        {.shape = Common(Grown(figure, 0.009f), UpperRegion(0.92f)), .stuff = Stuff::Mail},
        {.shape = Common(breast, armholes, 0.006f),
         .stuff = Stuff::Metal,
         .rim = armholes,
         .emblem = Filigree,
         .moves = AsTrunk},
        {.shape = Common(skirt, Between(0.80f, 1.06f)),
         .stuff = Stuff::Metal,
         .rim = Above(0.80f),
         .lames = 0.058f},
        {.shape = Joined(Common(tabard, Between(0.78f, 1.05f)), tabardLong),
         .stuff = Stuff::Cloth,
         .rim = Joined(Above(0.58f), [](Vec3 p) { return std::abs(p.x) - 0.060f; }),
         .accent = true,
         .emblem = Crescent({0, 0.83f})},
        {.shape = Common(Grown(skirt, 0.013f), Between(1.045f, 1.085f)), .stuff = Stuff::Leather},
        {.shape = Ball({0, 1.065f, 0.126f}, 0.030f), .stuff = Stuff::Trim},
        {.shape = OnBothSides(Common(lame, lameCut)), .stuff = Stuff::Metal, .rim = OnBothSides(lameCut)},
        {.shape = OnBothSides(Common(pauldron, pauldronCut)),
         .stuff = Stuff::Metal,
         .rim = OnBothSides(pauldronCut),
         .moves = AsShoulder},
        {.shape = Common(Grown(Anatomy::Neck(), 0.016f), Between(1.43f, 1.515f)),
         .stuff = Stuff::Metal,
         .rim = Below(1.515f)},
        {.shape = OnBothSides(Egg(OnArm(Anatomy::ElbowAt, 0.002f, -0.012f), {0.052f, 0.052f, 0.048f})),
         .stuff = Stuff::Metal}};

    // The rim below is the cap itself, shrunk by 0.004. On the cap's surface the distance to the
    // rim is then about -0.004, under the band's width of 0.014, so the whole cap is painted as
    // trim.
    const Body knee = OnBothSides(Egg({0.102f, 0.505f, 0.036f}, {0.056f, 0.062f, 0.046f}));
    // The mail reaches up to 1.0 and that of the top down to 0.92, so they overlap at the waist.
    // The top's is grown by 0.002 more and covers it.
    Garment legs = {{.shape = Common(Grown(figure, 0.007f), LegRegion(0.09f, 1.0f)), .stuff = Stuff::Mail},
                    {.shape = Common(Grown(Anatomy::Legs(), 0.016f), LegRegion(0.57f, 0.84f)),
                     .stuff = Stuff::Metal,
                     .rim = Between(0.57f, 0.84f)},
                    {.shape = knee, .stuff = Stuff::Metal, .rim = Grown(knee, -0.004f)}};

    const Body dome =
        Joined(Egg({0, 1.707f, -0.006f}, {0.101f, 0.112f, 0.123f}),
               Common(Egg({0, 1.645f, 0.004f}, {0.099f, 0.130f, 0.120f}), Above(1.575f)), 0.02f);
    const Body opening = Joined(Egg({0, 1.655f, 0.135f}, {0.056f, 0.056f, 0.10f}),
                                Egg({0, 1.575f, 0.13f}, {0.040f, 0.085f, 0.10f}), 0.02f);
    const Body crest = Egg({0, 1.795f, -0.030f}, {0.011f, 0.060f, 0.125f}, FromEuler({-12, 0, 0}));
    const Body wings =
        OnBothSides(Common(Egg({0.112f, 1.765f, -0.060f}, {0.010f, 0.042f, 0.095f}, FromEuler({52, -14, 0})),
                           [](Vec3 p) { return 1.70f - p.y; }));
    // The rim is the face opening turned inside out. PieceOf turns the sign once more, so the
    // distance grows away from the opening and the band runs around the face.
    Garment helmet = {{.shape = Without(dome, opening, 0.006f),
                       .stuff = Stuff::Metal,
                       .rim = [opening](Vec3 p) { return -opening(p); }},
                      {.shape = Common(Grown(dome, 0.006f), Without(Between(1.722f, 1.742f), opening)),
                       .stuff = Stuff::Trim},
                      {.shape = crest, .stuff = Stuff::Trim},
                      {.shape = wings, .stuff = Stuff::Metal, .rim = Grown(wings, -0.002f)}};

    // The cuff stops at 0.55 along the arm but its rim at 0.7, too far off to be painted. So just
    // the edge near the elbow gets a band.
    const Body cuff =
        OnBothSides(Strand({{OnArm(0.385f), 0.064f}, {OnArm(0.47f), 0.052f}, {OnArm(0.545f), 0.040f}}));
    Garment gloves = {
        {.shape = Grown(Anatomy::Hands(), 0.0035f), .stuff = Stuff::Leather},
        {.shape = Common(cuff, OnArms(0.385f, 0.55f)), .stuff = Stuff::Metal, .rim = OnArms(0.385f, 0.7f)},
        {.shape = OnBothSides(
             Egg(OnArm(0.600f, 0.018f, 0.002f), {0.014f, 0.046f, 0.040f}, FromTo({0, 1, 0}, ArmDirection))),
         .stuff = Stuff::Metal}};

    const Body greave = Joined(
        Anatomy::Legs(),
        OnBothSides(Strand({{{0.102f, 0.43f, 0.03f}, 0.030f}, {{0.1f, 0.12f, 0.012f}, 0.026f}})), 0.03f);
    Garment boots = {
        {.shape =
             Common(Grown(Joined(Anatomy::Feet(), Anatomy::Legs(), 0.03f), 0.010f), LegRegion(-0.01f, 0.30f)),
         .stuff = Stuff::Leather},
        {.shape = Common(Grown(greave, 0.015f), LegRegion(0.115f, 0.455f)),
         .stuff = Stuff::Metal,
         .rim = Between(0.115f, 0.455f)},
        {.shape = OnBothSides(Common(
             Egg({0.107f, 0.045f, 0.085f}, {0.056f, 0.046f, 0.092f}, FromEuler({8, 5, 0})), Above(0.016f))),
         .stuff = Stuff::Metal,
         .rim = Above(0.016f)}};
    return {top, legs, helmet, gloves, boots};
}

std::array<Garment, 5> Coat() {
    const Body& figure = Anatomy::Figure();
    const Body armholes = Without(Between(0.98f, 1.46f), Grown(Arms(), 0.010f));
    const Body skirt = OverHips({{0.50f, 0.262f, 0.228f, -0.012f},
                                 {0.66f, 0.238f, 0.202f, -0.008f},
                                 {0.84f, 0.204f, 0.164f, -0.002f},
                                 {1.0f, 0.174f, 0.130f, 0},
                                 {1.08f, 0.152f, 0.112f, 0.006f}});
    // Open in front, wider towards the hem.
    const Body slit = [](Vec3 p) {
        // The slit is 0.24 times as wide to each side as the place is below 0.95: at y = 0.52 that
        // is 0.43 * 0.24 = 0.103. From 0.95 up the width is 0 and the coat is closed.
        return p.z < 0 ? 1.0f : std::abs(p.x) - std::max(0.0f, 0.95f - p.y) * 0.24f;
    };
    const Body cut = Without(Between(0.52f, 1.04f), slit);
    const Body collar = Column({{1.425f, 0.150f, 0.118f, -0.012f},
                                {1.465f, 0.118f, 0.104f, -0.012f},
                                {1.51f, 0.086f, 0.084f, -0.014f}});
    const Body pads =
        OnBothSides(Egg(OnArm(0.035f, 0.016f), {0.080f, 0.072f, 0.076f}, FromEuler({0, 0, -35})));
    const Body padCut = OnBothSides(Beyond(OnArm(0.066f), -ArmDirection));
    // The second layer's rim makes a button band: in front its distance is |x| - 0.010, which
    // stays below the band's 0.014 up to |x| = 0.024. At the back it is 1, so nothing is painted
    // there.
    Garment top = {
        {.shape = Common(Grown(figure, 0.010f), UpperRegion(0.92f)), .stuff = Stuff::Cloth, .accent = true},
        {.shape = Common(Grown(Anatomy::Trunk(), 0.018f), armholes, 0.004f),
         .stuff = Stuff::Cloth,
         .rim = [](Vec3 p) { return p.z > 0 ? 0.010f - std::abs(p.x) : -1.0f; }},
        {.shape = Common(skirt, cut, 0.004f),
         .stuff = Stuff::Cloth,
         .rim = [cut](Vec3 p) { return p.z < 0.04f ? std::max(0.50f - p.y, -1.0f) : cut(p); }},
        {.shape = Common(Grown(skirt, 0.012f), Between(1.02f, 1.07f)), .stuff = Stuff::Leather},
        {.shape = Block({0, 1.045f, 0.128f}, {0.030f, 0.028f, 0.012f}, 0.006f), .stuff = Stuff::Trim},
        {.shape =
             Joined(Block({0.142f, 0.99f, 0.075f}, {0.034f, 0.042f, 0.024f}, 0.012f, FromEuler({0, 55, 0})),
                    Block({-0.165f, 1.0f, 0.01f}, {0.022f, 0.036f, 0.034f}, 0.010f)),
         .stuff = Stuff::Leather},
        {.shape = Common(pads, padCut), .stuff = Stuff::Leather, .rim = padCut},
        {.shape = Common(collar, Between(1.425f, 1.51f), 0.012f), .stuff = Stuff::Cloth, .accent = true}};

    Garment legs = {
        {.shape = Common(Grown(figure, 0.009f), LegRegion(0.09f, 1.0f)),
         .stuff = Stuff::Cloth,
         .accent = true},
        {.shape = Common(Grown(Anatomy::Legs(), 0.014f), LegRegion(0.47f, 0.55f)), .stuff = Stuff::Leather}};

    const Body head = Joined(
        Egg({0, 1.706f, -0.022f}, {0.110f, 0.120f, 0.126f}),
        Strand(
            {{{0, 1.775f, -0.085f}, 0.062f}, {{0, 1.765f, -0.150f}, 0.034f}, {{0, 1.735f, -0.205f}, 0.010f}}),
        0.05f);
    const Body cape = Column({{1.435f, 0.176f, 0.134f, -0.018f},
                              {1.50f, 0.132f, 0.118f, -0.018f},
                              {1.58f, 0.104f, 0.108f, -0.014f},
                              {1.66f, 0.100f, 0.110f, -0.018f}});
    const Body opening = Joined(Egg({0, 1.672f, 0.135f}, {0.068f, 0.076f, 0.115f}),
                                Egg({0, 1.605f, 0.13f}, {0.052f, 0.055f, 0.10f}), 0.02f);
    // Below y = 1.625 the rim's distance grows by five times the drop. At 1.60 that adds 0.125,
    // far more than the band is wide, so the trim ends beneath the chin.
    Garment helmet = {
        {.shape = Without(Joined(head, Common(cape, Between(1.44f, 1.66f)), 0.03f), opening, 0.012f),
         .stuff = Stuff::Cloth,
         .rim = [opening](Vec3 p) { return -opening(p) - std::max(0.0f, 1.625f - p.y) * 5; }}};

    const Body bracer =
        OnBothSides(Strand({{OnArm(0.37f), 0.060f}, {OnArm(0.46f), 0.051f}, {OnArm(0.545f), 0.040f}}));
    Garment gloves = {{.shape = Grown(Anatomy::Hands(), 0.003f), .stuff = Stuff::Leather},
                      {.shape = Common(bracer, OnArms(0.375f, 0.55f)),
                       .stuff = Stuff::Leather,
                       .rim = OnArms(0.375f, 0.54f),
                       .accent = false}};

    Garment boots = {
        {.shape =
             Common(Grown(Joined(Anatomy::Feet(), Anatomy::Legs(), 0.03f), 0.012f), LegRegion(-0.01f, 0.43f)),
         .stuff = Stuff::Leather},
        {.shape = Common(Grown(Anatomy::Legs(), 0.025f), LegRegion(0.375f, 0.445f), 0.01f),
         .stuff = Stuff::Leather,
         .rim = Above(0.375f)},
        {.shape = Common(Grown(Anatomy::Legs(), 0.020f), LegRegion(0.135f, 0.160f)), .stuff = Stuff::Trim}};
    return {top, legs, helmet, gloves, boots};
}

// Inside several layers the values are negative and the least one wins, which is the layer the
// place lies deepest in. Between equal values the earlier layer wins. An empty garment gives 0,
// though there is no layer to use then.
int NearestLayer(const Garment& garment, Vec3 place) {
    int nearest = 0;
    float least = 1e9f;
    for (std::size_t i = 0; i < garment.size(); ++i)
        if (const float away = garment[i].shape(place); away < least) {
            least = away;
            nearest = int(i);
        }
    return nearest;
}

bool Shines(Stuff stuff) { return stuff == Stuff::Metal || stuff == Stuff::Trim || stuff == Stuff::Mail; }

}  // namespace

// Each call builds the garments anew, so keep the result for as long as pieces made from it are in
// use. An unknown name throws.
std::array<Garment, 5> ArmorCut(const std::string& cut) {
    if (cut == "plate") return Plate();
    if (cut == "coat") return Coat();
    throw ArgumentError("there is no armour cut like " + cut);
}

// The part is the garment's index in ArmorCut's result, 0 to 4, and picks the box and fineness of
// the mesh; a shape that grows past its box needs a larger one. The layerAt and weights functions
// hold the garment by reference, so it must outlive the piece and not change meanwhile.
Piece PieceOf(const Garment& garment, int part) {
    static const struct {
        Vec3 low, high;
        float cell;
        int pixels;
    } rooms[] = {{{-0.75f, 0.45f, -0.32f}, {0.75f, 1.62f, 0.32f}, 0.0145f, 512},
                 {{-0.32f, 0.05f, -0.25f}, {0.32f, 1.05f, 0.25f}, 0.018f, 256},
                 {{-0.25f, 1.40f, -0.28f}, {0.25f, 1.95f, 0.25f}, 0.012f, 256},
                 {{-0.75f, 0.88f, -0.15f}, {0.75f, 1.30f, 0.15f}, 0.0105f, 256},
                 {{-0.28f, -0.03f, -0.20f}, {0.28f, 0.52f, 0.26f}, 0.013f, 256}};
    const auto& room = rooms[part];
    std::vector<Body> shapes;
    for (const Layer& layer : garment) shapes.push_back(layer.shape);
    const float legsApart = part == 0 ? 0.12f : 0.03f;  // the top has a skirt
    return {.body = Joined(shapes, 0.007f),
            .low = room.low,
            .high = room.high,
            .cell = room.cell,
            .pixels = room.pixels,
            .aroundHead = part == 2,
            .layerAt =
                [&garment](Vec3 place) {
                    const int layer = NearestLayer(garment, place);
                    const Body& rim = garment[std::size_t(layer)].rim;
                    // The sign is turned so that the distance counts inwards from the rim. Without
                    // a rim, 1 is far outside both the band and its groove.
                    return std::pair(layer, rim ? -rim(place) : 1.0f);
                },
            .weights =
                [&garment, legsApart](Vec3 place) {
                    const Layer& layer = garment[std::size_t(NearestLayer(garment, place))];
                    // Only the place asked for the weights is exchanged; the vertex itself stays
                    // where it is.
                    return WeightsAt(layer.moves ? layer.moves(place) : place, legsApart);
                }};
}

Paint GarmentPaint(const Garment& garment, const ArmorLook& look) {
    const Vec3 leather(0.34f, 0.22f, 0.14f);
    // Unlike the piece, the paint copies the garment and the look, so it may outlive both.
    return [=](const Spot& spot) {
        const Vec3 p = spot.place;
        const Layer& layer = garment[std::size_t(spot.layer)];
        const Vec3 own = layer.accent ? look.second.color : look.main.color;
        Vec3 color = own;
        switch (layer.stuff) {
            case Stuff::Metal:
                color = own * (1.02f + spot.thread * 0.06f + spot.tone * 0.08f + spot.outwards.y * 0.08f);
                break;
            case Stuff::Trim:
                color = look.trim.color * (1 + spot.thread * 0.08f);
                break;
            case Stuff::Cloth:
                color = own * Weave(spot);
                break;
            case Stuff::Leather:
                color = Mixed(leather, own, 0.22f) * Weave(spot);
                break;
            case Stuff::Mail: {
                // Splits the surface into cells, 70 to a unit of height, with coordinates from
                // -0.5 to 0.5. The share of light grey is 1.3 in a cell's middle and 0 at half a
                // cell away, which gives bright dots in dark gaps. The set's colours play no part.
                const Vec2 ring = glm::fract(Vec2(std::atan2(p.x, p.z) * 11 + p.z * 20, p.y * 70)) - 0.5f;
                color = Mixed(Vec3(0.20f, 0.21f, 0.24f), Vec3(0.56f, 0.58f, 0.62f),
                              1.3f - 2.6f * glm::length(ring));
                break;
            }
        }
        if (layer.lames > 0) {  // each plate throws a shadow on the one below it
            // The share runs from 0 to 1 up each plate. With plates of 0.058 a new one starts at y
            // = 14 * 0.058 = 0.812: just above that the colour is darkened, just below it is
            // lightened.
            const float share = glm::fract(p.y / layer.lames);
            color *= 1 - 0.5f * Inside(share - 0.04f, 0.1f) + 0.15f * Inside(0.93f - share, 0.1f);
        }
        const Vec3 trim = look.trim.color * (1 + spot.thread * 0.08f);
        if (layer.emblem) color = Mixed(color, trim, Inside(layer.emblem(p), 0.003f));
        // A band of trim, with a dark groove beside it.
        const float groove = Inside(std::abs(spot.rim - 0.017f) - 0.0015f, 0.004f);
        color = Mixed(color, color * 0.45f, groove);
        color = Mixed(color, trim, Inside(spot.rim - 0.014f, 0.003f));
        // Edges are worn: they catch the light.
        const float worn = layer.stuff == Stuff::Cloth ? 0.12f : layer.stuff == Stuff::Leather ? 0.3f : 0.5f;
        // The small addend lets dark colours show wear too: at an edge of 1, black metal still
        // becomes 0.03.
        return color * (1 + worn * spot.edge) + worn * 0.06f * spot.edge;
    };
}

// A triangle belongs to the layer nearest to its center, so one that spans two layers goes wholly
// to one side. Vertices stay as they are and the triangles keep their order within each group.
MeshData ShiningFirst(const MeshData& from, const Garment& garment) {
    std::vector<std::uint32_t> shining, dull;
    for (std::size_t i = 0; i + 2 < from.indices.size(); i += 3) {
        Vec3 center(0);
        for (std::size_t corner = i; corner < i + 3; ++corner)
            center += from.vertices[from.indices[corner]] / 3.0f;
        auto& part = Shines(garment[std::size_t(NearestLayer(garment, center))].stuff) ? shining : dull;
        part.insert(part.end(), from.indices.begin() + std::ptrdiff_t(i),
                    from.indices.begin() + std::ptrdiff_t(i + 3));
    }
    MeshData mesh = from;
    // Parts are a start and a count of indices: two shining and three dull triangles give {0, 6}
    // and {6, 9}. They must be set before shining is moved from, as its size is lost then.
    mesh.parts = {{0, std::uint32_t(shining.size())},
                  {std::uint32_t(shining.size()), std::uint32_t(dull.size())}};
    mesh.indices = std::move(shining);
    mesh.indices.insert(mesh.indices.end(), dull.begin(), dull.end());
    return mesh;
}

}  // namespace ZoMobile::Tools
