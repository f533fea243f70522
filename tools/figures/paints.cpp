/*
 * Colours skin, clothes, face and hair by formula, point by point. Each maker returns a function
 * holding copies of the looks it was given, so it may outlive them; `MadePiece::Painted` calls it
 * once for each spot. Shapes are distances, negative inside: `std::max` keeps what shapes have in
 * common, `std::min` joins them, and `Inside` turns the result into a share for `Mixed`. Later
 * layers are mixed over earlier ones, so the order of the steps decides what covers what.
 */
#include "tools/figures/paints.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "base/numbers.h"
#include "tools/drawing/painting.h"
#include "tools/figures/anatomy.h"

namespace ZoMobile::Tools {

// The soft edge is centred on the border: with an `edge` of 0.006, a point 3 mm inside gets 1, one
// on the border 0.5 and one 3 mm outside 0. `edge` must be above zero.
float Inside(float away, float edge) { return Clamp01(0.5f - away / edge); }

float Weave(const Spot& spot) { return 1 + spot.tone * 0.2f + spot.thread * 0.07f; }

namespace {

constexpr Vec3 Leather(0.36f, 0.23f, 0.14f), Brass(0.85f, 0.66f, 0.32f), Blood(0.82f, 0.42f, 0.36f);

Vec3 SkinTone(Vec3 skin, const Spot& spot, float red) {
    return Mixed(skin, skin * (Blood * 0.6f + 0.55f), red) * (1 + spot.tone * 0.05f);
}

}  // namespace

Paint BodyPaint(const RaceLook& race, const FigureLook& figure) {
    return [=](const Spot& spot) {
        const Vec3 p = spot.place;
        // Mirrored to the right side, so that one set of measures serves both arms.
        const Vec3 right(std::abs(p.x), p.y, p.z);
        const float weave = Weave(spot), arm = ArmShare(p);
        const float along = glm::dot(right - ReferenceBones()[RightShoulder].place, ArmDirection);
        const float knuckles = Inside(std::abs(along - Anatomy::WristAt - 0.1f) - 0.02f, 0.05f) * arm;
        const float elbow = Inside(std::abs(along - Anatomy::ElbowAt) - 0.02f, 0.06f) * arm;
        Vec3 color = SkinTone(race.skin.color, spot, 0.25f * knuckles + 0.2f * elbow);

        // Cuffs of leather around the wrists.
        const float cuff = Inside(std::abs(along - 0.475f) - 0.035f, 0.006f) * (arm > 0.9f ? 1.0f : 0.0f);
        color = Mixed(color, Leather * weave * (std::abs(along - 0.475f) > 0.027f ? 1.35f : 1.0f), cuff);

        // A shirt with short sleeves, open at the neck.
        const float neckline = 1.478f - (p.z > 0 ? std::max(0.0f, 0.10f - right.x * 1.4f) : 0.0f);
        // Off the arms, -1 is too low to win the maximum below, so only neckline and hem limit the
        // shirt there.
        const float sleeve = arm > 0.2f ? along - 0.115f : -1;
        // The hem at 0.94 m lies below the top of the trousers at 0.99 m, so no skin shows between
        // them.
        const float edge = std::max({p.y - neckline, sleeve, 0.94f - p.y});
        const float shirt = Inside(edge, 0.005f);
        const float seam = Inside(std::abs(edge + 0.008f) - 0.005f, 0.004f);
        color =
            Mixed(color, Mixed(figure.shirt.color * weave, figure.shirt.color * 1.4f + 0.06f, seam), shirt);

        // Trousers, bound below the knee, and soft shoes.
        if (arm < 0.5f && p.y < 1.02f) {
            // Each of these steps fills everything below its height, so the lower ones must come
            // later: trousers, bands from 0.415 m, shoes from 0.135 m, soles from 0.014 m.
            color = Mixed(color, figure.trousers.color * weave, Inside(p.y - 0.99f, 0.005f));
            // `std::fmod` keeps the sign of its argument, so 10 is added to stay positive on the
            // left side too. A winding is 1/22 m high, about 4.5 cm, and `p.x` slants it.
            const float winding = std::abs(std::fmod(p.y * 22 + p.x * 2 + 10, 1.0f) - 0.5f);
            const Vec3 band = (figure.trousers.color * 0.55f + Vec3(0.30f, 0.25f, 0.19f)) * weave;
            color = Mixed(color, band * (0.72f + 0.5f * winding), Inside(p.y - 0.415f, 0.006f));
            color = Mixed(color, Leather * weave, Inside(p.y - 0.135f, 0.005f));
            color = Mixed(color, Leather * 0.5f, Inside(p.y - 0.014f, 0.005f));
        }
        if (arm < 0.5f) {
            const float belt = Inside(std::abs(p.y - 1.0f) - 0.022f, 0.005f);
            color = Mixed(color, Leather * 0.8f * weave, belt);
            const float buckle = std::max(std::abs(p.x) - 0.026f, std::abs(p.y - 1.0f) - 0.026f);
            // Only the outer centimetre of the square is brass, which leaves a frame with the belt
            // showing through.
            if (p.z > 0) color = Mixed(color, Brass, Inside(std::abs(buckle + 0.005f) - 0.005f, 0.004f));
        }
        return color;
    };
}

Paint FacePaint(const RaceLook& race, const FigureLook& figure) {
    return [=](const Spot& spot) {
        const Vec3 p = spot.place, outwards = spot.outwards;
        const Vec3 skin = race.skin.color, hair = figure.hairColor.color;
        const Vec2 on(std::abs(p.x), p.y);
        const bool front = p.z > 0.02f;
        // Measured in shares of the radii, not metres: -1 in the centre, 0 on the border, 1 at
        // twice the radius. The edges given to `Inside` with it are shares too.
        const auto near = [&](Vec2 center, Vec2 radii) { return glm::length((on - center) / radii) - 1; };
        float red = 0;
        if (front) {
            red += 0.35f * Inside(near({0.048f, 1.648f}, {0.026f, 0.020f}), 1.2f);
            red += 0.30f * Inside(near({0, 1.648f}, {0.016f, 0.012f}), 0.9f);
        }
        red += 0.25f * Inside(std::abs(p.x) > 0.08f ? -1.0f : 1.0f, 0.1f);
        Vec3 color = SkinTone(skin, spot, red);
        // What follows depends on height and sideways place only; without this return the face
        // would also appear on the back of the head.
        if (!front || outwards.z < -0.2f) return color;

        // Painted marks of the people.
        const float stripe = std::max(std::abs(on.x - 0.034f - (on.y - 1.66f) * 0.1f) - 0.0055f,
                                      std::max(on.y - 1.662f, 1.612f - on.y));
        const float forehead = std::max(std::abs(on.x) - 0.005f - (on.y - 1.715f) * 0.12f,
                                        std::max(on.y - 1.765f, 1.715f - on.y));
        color = Mixed(color, race.marks.color, 0.85f * Inside(std::min(stripe, forehead), 0.003f));

        // Age draws lines over the forehead and beside the mouth.
        const float lines =
            std::max(Inside(std::abs(std::sin(on.y * 420)) - 0.25f, 0.5f) *
                         Inside(near({0, 1.735f}, {0.05f, 0.022f}), 0.4f),
                     Inside(std::abs(on.x - 0.030f - (1.64f - on.y) * 0.35f) - 0.001f, 0.004f) *
                         Inside(std::abs(on.y - 1.625f) - 0.02f, 0.01f));
        // The sine is zero every pi / 420 m, so the forehead lines lie about 7.5 mm apart. At age
        // 0 the factor is 1 and none show.
        color *= 1 - 0.4f * race.age * lines;

        // Beard shadow, lips.
        if (!race.female) {
            const float cheek =
                std::min(near({0, 1.598f}, {0.055f, 0.034f}), near({0, 1.630f}, {0.026f, 0.006f}));
            color = Mixed(color, hair * 0.5f + skin * 0.3f, 0.28f * Inside(cheek, 0.5f));
        }
        const Vec3 lip = race.female ? skin * Vec3(0.92f, 0.64f, 0.62f) : skin * Vec3(0.88f, 0.72f, 0.68f);
        const float mouth =
            near({0, 1.6145f}, {race.female ? 0.0195f : 0.0225f, race.female ? 0.0100f : 0.0095f});
        color = Mixed(color, lip, 0.9f * Inside(mouth, 0.25f));
        const float gap = std::max(std::abs(on.y - 1.6148f - on.x * on.x * 6) - 0.0012f, on.x - 0.023f);
        color = Mixed(color, lip * 0.35f, Inside(gap, 0.002f));

        // Eyes: white, iris, pupil, a spark; dark lashes above.
        const Vec2 eye(0.0325f, 1.679f);
        const Vec2 from = on - eye;
        const float tall = race.female ? 0.0118f : 0.0098f, wide = 0.0205f;
        const float slant = from.x * 0.10f;
        // The half height shrinks from `tall` in the middle to 15% of it at the corners.
        // `std::min` holds it there; otherwise the divisor would reach zero a little further out.
        const float lid = std::abs(from.y - slant) /
                              (tall * (1 - std::min(from.x * from.x / (wide * wide), 1.0f) * 0.85f)) -
                          1;
        const float opening = std::max(lid * tall, std::abs(from.x) - wide);
        const float socket = near(eye + Vec2(0, 0.003f), {0.030f, 0.020f});
        color *= 1 - 0.22f * Inside(socket, 0.6f);
        // The lashes reach about 3 mm beyond the opening above and 1 mm below. They must come
        // before the eyeball, which covers all but this rim.
        color = Mixed(color, hair * 0.25f, Inside(opening - (from.y > slant ? 0.0030f : 0.0010f), 0.002f));
        Vec3 ball(0.93f, 0.92f, 0.90f);
        const Vec2 gaze = from - Vec2(-0.001f, 0.0010f);
        const float iris = glm::length(gaze) - 0.0092f;
        const Vec3 eyeColor = figure.eyes.color;
        ball = Mixed(ball, eyeColor * 0.35f, Inside(iris - 0.0006f, 0.001f));
        ball = Mixed(ball, eyeColor * (1.0f - gaze.y * 45), Inside(iris + 0.0010f, 0.0015f));
        ball = Mixed(ball, Vec3(0.03f), Inside(glm::length(gaze) - 0.0042f, 0.0012f));
        // Not mirrored like the rest: the spark sits 3.2 mm towards the same side in both eyes, as
        // if from one light.
        const Vec2 spark(p.x - (p.x > 0 ? 1.0f : -1.0f) * 0.0325f - 0.0032f, on.y - 1.6832f);
        ball = Mixed(ball, Vec3(1), Inside(glm::length(spark) - 0.0022f, 0.001f));
        ball *= from.y > 0 ? 1 - 0.35f * Clamp01((from.y - tall * 0.35f) / (tall * 0.6f)) : 1.0f;
        color = Mixed(color, ball, Inside(opening, 0.0012f));

        // Eyebrows.
        const float arch = 1.7045f + (race.female ? 0.004f : 0) + (on.x - 0.032f) * 0.12f -
                           std::pow(std::max(on.x - 0.040f, 0.0f), 2.0f) * 22;
        const float thick = (race.female ? 0.0026f : 0.0044f) * (1 - Clamp01((on.x - 0.030f) / 0.04f) * 0.7f);
        const float brow = std::max(std::abs(on.y - arch) - thick, std::abs(on.x - 0.034f) - 0.022f);
        return Mixed(color, hair * 0.6f, 0.92f * Inside(brow, 0.003f));
    };
}

Paint HairPaint(Vec3 hair) {
    return [=](const Spot& spot) {
        const Vec3 p = spot.place, outwards = spot.outwards;
        // Strands run down from the crown; the light makes a ring around it.
        const float around = std::atan2(p.x, p.z + 0.01f);
        // The noise changes quickly around the head and slowly along its height, which stretches
        // it into strands.
        const float strands = Clouds({around * 14 + 100, p.y * 5 + 20}, 512, 3) - 0.5f;
        const float ring = std::max(0.0f, 1 - std::abs(outwards.y - 0.55f) * 3.2f);
        return hair * (0.95f + strands * 0.75f) + Vec3(0.10f, 0.09f, 0.08f) * ring * (0.6f + strands);
    };
}

void FromJson(const JsonValue& json, Hue& value) {
    const std::string& text = json.AsString();
    // Checked before the conversion because `std::stoul` would also accept blanks, a sign or 0x,
    // and would stop quietly at the first wrong character.
    if (text.size() != 7 || text[0] != '#' ||
        text.find_first_not_of("0123456789abcdefABCDEF", 1) != text.npos)
        throw JsonError("a colour is written #rrggbb, not " + text);
    value.color = Vec3(Rgb(std::uint32_t(std::stoul(text.substr(1), nullptr, 16))));
}

}  // namespace ZoMobile::Tools
