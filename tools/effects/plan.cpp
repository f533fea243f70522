/*
 * Turns plans of effects into files held in memory. MakeEffects loads the recipes first, as the
 * other plans name them, and then passes one FxFiles through each step, which adds its files to
 * the shared map. Expanded resolves recipes into plain parts; AddFrames and AddAtlas paint
 * pictures, and an entry that is already filled counts as done.
 */
#include "tools/effects/plan.h"

#include <fmt/format.h>

#include "base/numbers.h"
#include "tools/effects/pictures.h"

namespace ZoMobile::Tools {

FxPartsPlan FxFiles::Expanded(const FxPartsPlan& parts) const {
    FxPartsPlan all;
    for (const FxPartPlan& outer : parts) {
        if (outer.use.empty()) {
            all.push_back(outer);
            continue;
        }
        if (!recipes_.contains(outer.use)) throw DataError("there is no recipe " + outer.use);
        // Recipes may use others, in chains that end in plain parts; the innermost are resolved
        // first, so scales multiply on the way out.
        for (FxPartPlan part : Expanded(recipes_.at(outer.use))) {
            if (part.color.empty()) part.color = outer.color;
            if (part.life == 0) part.life = outer.life;
            part.start += outer.start;
            part.lean += outer.lean;
            for (Vec3* length : {&part.at, &part.moves, &part.box}) *length *= outer.scale;
            for (Vec2* length : {&part.size, &part.grows, &part.brakes}) *length *= outer.scale;
            for (float* length : {&part.speed, &part.gravity, &part.ring}) *length *= outer.scale;
            // After the scaling, so the offset itself is not scaled: a part at 1, used at scale 2
            // and offset 3, ends at 5.
            part.at += outer.at;
            all.push_back(std::move(part));
        }
    }
    return all;
}

int FxFiles::AddFrames(const std::string& stem, const FxPartPlan& part, int digits) {
    const int count = FrameCount(part.picture);
    // An empty entry is one just made by the lookup, so each picture is painted once however many
    // parts share it.
    for (int i = 0; i < count; ++i)
        if (Bytes& file = files[fmt::format("{}{:0{}}.png", stem, i, digits)]; file.empty())
            file = PaintFrame(part.picture, part.color, i).Png();
    return count;
}

void FxFiles::AddAtlas(const std::string& stem, const FxPartPlan& part, int border) {
    const int count = FrameCount(part.picture);
    Bytes& file = files[fmt::format("{}{}.png", stem, count)];
    if (!file.empty()) return;
    std::optional<Painting> atlas;
    for (int i = 0; i < count; ++i) {
        Painting frame = PaintFrame(part.picture, part.color, i);
        const int cell = frame.Width() + 2 * border;
        // Sized by the first frame, whose corner pixel fills the borders.
        if (!atlas) atlas.emplace(cell * count, frame.Height() + 2 * border, frame.At(0, 0));
        for (int y = 0; y < frame.Height(); ++y)
            for (int x = 0; x < frame.Width(); ++x)
                atlas->At(cell * i + border + x, border + y) = frame.At(x, y);
    }
    file = atlas->Png();
}

JsonValue FadingColors(int count, bool cools) {
    JsonValue colors = JsonValue::Array();
    for (int i = 0; i < count; ++i) {
        const float age = float(i) / float(count - 1), heat = cools ? 1 - age : 1;
        auto byte = [](float share) { return std::uint32_t(RoundToInt(Clamp01(share) * 255)); };
        // Rises from 0.4 to full within the first 0.075 of the life and starts to fall at about
        // 0.44.
        const float alpha = std::min(0.4f + age * 8, (1 - age) * 1.8f);
        colors.Add(
            int(byte(alpha) << 24 | byte(0.55f + heat) << 16 | byte(0.25f + heat) << 8 | byte(0.1f + heat)));
    }
    return colors;
}

std::map<std::string, Bytes> MakeEffects(const std::function<std::string(const std::string&)>& read) {
    FxFiles out(read("recipes.json"));
    AddSkillEffects(out, read("skills.json"));
    AddBundles(out, read("bundles.json"));
    AddWeaponEffects(out, read("weapons.json"));
    // A member of a local is not moved by itself; without this the whole map would be copied.
    return std::move(out.files);
}

}  // namespace ZoMobile::Tools
