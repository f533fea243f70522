/*
 * Paints a crest picture for each of the two nations and adds it to the pack. PaintCrest lays
 * shapes over each other from the largest to the smallest, so the order of the Paint calls decides
 * what stays visible.
 */
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "base/numbers.h"
#include "tools/drawing/crest.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

/// A round shield of enamel with the nation's sign, lit from the upper left.
static Bytes PaintCrest(const Nation& nation) {
    constexpr int Size = 512;
    constexpr float Radius = Size / 2.0f - 14;
    const Vec2 middle(Size / 2.0f);
    Painting picture(Size, Size);
    // Makes a brush of metal. The light is 0.55 in the middle and grows towards the upper left, as
    // y points up here; it blends from darkened metal to metal mixed with white.
    auto metal = [&](float bright) {
        return [&, bright](Vec2 p) {
            const float light = Clamp01(0.55f + glm::dot(p - middle, Vec2(-0.5f, 0.8f)) / Radius * 0.5f);
            const Vec3 shown =
                glm::mix(Vec3(nation.metal) * 0.42f, glm::mix(Vec3(nation.metal), Vec3(1), 0.45f), light);
            return Color(shown * (bright * (0.92f + 0.16f * Clouds(p / 24.0f, 32, 3))), 1);
        };
    };
    // A soft shadow around the shield: its opacity is 0.6 at the rim and falls to 0 over the 12
    // pixels outside it.
    picture.Paint(Disc(middle, Radius + 12), [&](Vec2 p) {
        return Color(0, 0, 0, 0.6f * Clamp01((Radius + 12 - glm::length(p - middle)) / 12));
    });
    picture.Paint(Disc(middle, Radius), metal(1));
    // Each smaller disc leaves a rim of the one before: 16 pixels bright, then 4 dark.
    picture.Paint(Disc(middle, Radius - 16), metal(0.5f));
    picture.Paint(Disc(middle, Radius - 20), [&](Vec2 p) {
        const float away = glm::length(p - middle - Vec2(-40, 70)) / (Radius * 1.5f);
        return Color(glm::mix(Vec3(nation.cloth) * 1.25f, Vec3(nation.clothDark) * 0.8f, Clamp01(away)), 1);
    });
    picture.Paint(Ring(Disc(middle, Radius - 36), 3), metal(0.9f));
    const float size = nation.horned ? 118 : 134;
    picture.Paint(Crest(nation, middle + Vec2(3, -5), size), Color(0, 0, 0, 0.45f));
    picture.Paint(Crest(nation, middle, size), metal(1.05f));
    return picture.Png();
}

void PaintCrests(Pack& pack) {
    for (const Nation* nation : {&Dorvak, &Aurenth})
        pack.Add("UI/ZO/crest_" + std::string(nation->name) + ".png", PaintCrest(*nation));
}

}  // namespace ZoMobile::Tools
