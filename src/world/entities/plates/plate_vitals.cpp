/*
 * Builds a small framed box with an HP row above an MP row and keeps both in step with a
 * character's stats. A row is a dark track with a colored fill and a text over it; the component
 * on the track holds these two and redraws them whenever the stats report a change.
 */
#include "world/entities/plates/plate_vitals.h"

#include <fmt/format.h>

#include "actors/character_stats.h"
#include "base/numbers.h"
#include "engine/canvas/elements.h"

namespace ZoMobile {

namespace {

constexpr Vec2 RowSize{118, 8};

// Takes alpha from 0 to 255, as the color codes do, and scales it to the 0 to 1 of Color: 200
// becomes about 0.78.
Color Faded(std::uint32_t rgb, int alpha) {
    Color color = Rgb(rgb);
    color.a = float(alpha) / 255;
    return color;
}

class VitalsRow final : public Component {
public:
    static VitalsRow& Add(Image& box, const std::string& name, float y, std::uint32_t rgb) {
        Image& track = AddImage(box, name + "Track", Place::At(Corner::Center, {0, y}, RowSize),
                                {.color = Faded(0x05080C, 200)});
        auto& row = track.Owner().Add<VitalsRow>();
        row.name_ = name;
        row.fill_ =
            &AddImage(track, name + "Fill", Place::At(Corner::Left, {0, 0}, RowSize), {.color = Rgb(rgb)});
        row.value_ = &AddLabel(track, name + "Value", Place::Fill(), "",
                               {.size = 8, .align = Corner::Center, .wrap = false});
        row.value_->Owner().Add<Shadow>().Set({0, 0, 0, 0.9f}, {0, -1});
        return row;
    }
    void Follow(Event<int, int>& changed, int now, int most) {
        // The event tells of changes alone, so the present values are shown by hand right after;
        // without that the row would have no text until the first change.
        Listen(changed, [this](int newNow, int newMost) { Show(newNow, newMost); });
        Show(now, most);
    }

private:
    void Show(int now, int most) {
        // A maximum below 1 gives an empty bar instead of a division by zero. Otherwise 30 of 120
        // gives 118 * 0.25 = 29.5, and more than the maximum stays at 118, while the text shows
        // the numbers as they came.
        fill_->Rectangle().SetWidth(most < 1 ? 0 : RowSize.x * Clamp(float(now) / float(most), 0.0f, 1.0f));
        value_->SetText(fmt::format("{} {}/{}", name_, now, most));
    }

    std::string name_;
    Ref<Image> fill_;
    Ref<Label> value_;
};

}  // namespace

UiRect& AddVitalsBox(UiRect& plate, std::string name, const Place& place, CharacterStats& stats) {
    Image& box = AddImage(plate, std::move(name), place, {.color = Faded(0x0E1117, 194)});
    box.Owner().Add<Outline>().Set(Faded(0x89919A, 160), {0.5f, -0.5f});
    // Rows are 8 high, so centers at 4.2 and -4.2 leave a gap of 0.4 between them.
    VitalsRow::Add(box, "HP", 4.2f, 0xCF3D3E).Follow(stats.OnHPChanged, stats.CurrentHP(), stats.MaxHP());
    VitalsRow::Add(box, "MP", -4.2f, 0x3687D2).Follow(stats.OnMPChanged, stats.CurrentMP(), stats.MaxMP());
    return box.Rectangle();
}

}  // namespace ZoMobile
