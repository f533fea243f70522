/*
 * Draws one page that holds a sample of each kind of element and checks a few of its pixels at two
 * screen sizes. The page is built from sprites painted in code, drawn for two frames and saved as
 * a picture for the eye. The checks then look up an element by its path, turn a share of its area
 * into a pixel and compare the colour. They cover what a mask and a list cut off; the rest of the
 * page is only in the saved picture.
 */
#include "base/numbers.h"
#include "canvas_rig.h"
#include "tests/engine/draw/screen.h"

namespace ZoMobile {

namespace {

const Color Dark = Rgb(0x1C2430), Border = Rgb(0x3A4A60), Gold = Rgb(0xE0B050), Green = Rgb(0x40A060);

/// A disc with a rim of 8 pixels, for nine-slices and masks.
Ref<Sprite> Disc(int size) {
    Bytes pixels;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            // Half of an odd size must stay a fraction, hence the cast before the division. Pixels
            // are measured at their middles, so 0.5 is added to both coordinates.
            float half = static_cast<float>(size) / 2;
            float far = glm::distance(Vec2(x, y) + 0.5f, Vec2(half));
            // The outermost two pixels are white and the inside is a grey of 150, so a tinted disc
            // shows a brighter edge. The colours that the test expects of the panel come from this
            // 150.
            auto shade = static_cast<std::uint8_t>(far > half - 2 ? 255 : 150);
            // Alpha falls from full to nothing within the last pixel before the edge, which
            // smooths the circle; the corners outside it are empty.
            auto alpha = static_cast<std::uint8_t>(255 * Clamp01(half - far));
            pixels.insert(pixels.end(), {shade, shade, shade, alpha});
        }
    // The nine-slice border is one less than half the size, 11 for a disc of 24, so a middle of
    // two pixels is left to stretch.
    return Sprite::Make(Texture::Make(size, size, pixels), {0, 0, float(size), float(size)},
                        Vec4(size / 2 - 1));
}

/// One of everything.
void BuildPage(Canvas& canvas) {
    auto disc = Disc(24), round = Disc(64);
    // This sprite shares the texture of the round one but is given no border.
    auto plainDisc = Sprite::Make(round->Picture(), {0, 0, 64, 64});
    AddImage(canvas, "Back", Place::Fill(), {.color = Rgb(0x101418)});
    Image& panel = AddImage(canvas, "Panel", Place::At(Corner::TopLeft, {20, -20}, {600, 660}),
                            {.sprite = disc, .color = Border});
    AddLabel(panel, "Title", Place::Row(12, 30), "Karakter: Çağrı Işık", {.size = 22, .bold = true});
    // Each line is 40 high with 20 free at both sides, and the label is returned so that effects
    // can be added to its object.
    auto line = [&](float top, std::string text, TextStyle style) -> Label& {
        return AddLabel(panel, "Line", Place::Row(top, 40, 20), std::move(text), style);
    };
    line(50, "Small text of twelve units, left, with signs: ● · • … – — − × ‹ › ← ↑ → ↓ ▲ ▼ “ ” ± ≥ ※ ↻ ⌕",
         {.size = 12, .align = Corner::TopLeft});
    line(85, "<color=#FFD040>Colours</color>, <b>bold</b>, <i>italic</i>, <size=24>large</size> by tags",
         {.size = 15, .align = Corner::Left, .tags = true});
    // Both lines at 125 share one row: this one is aligned right and the next one left.
    line(125, "Right, with an outline", {.size = 18, .align = Corner::Right})
        .Owner()
        .Add<Outline>()
        .Set(Color(0, 0, 0, 1), {1, -1});
    line(125, "Left, with a shadow", {.size = 18, .align = Corner::Left})
        .Owner()
        .Add<Shadow>()
        .Set(Color(0, 0, 0, 0.8f), {2, -2});
    line(165, "This text is fitted into its place, which is far too narrow for the size that it asks for.",
         {.size = 40, .smallestSize = 8});

    AddButton(panel, "Button", Place::At(Corner::TopLeft, {20, -220}, {150, 40}),
              {.sprite = disc, .color = Gold}, "Kabul Et", {.size = 16, .color = Dark, .bold = true},
              nullptr);
    Button& off =
        AddButton(panel, "Off", Place::At(Corner::TopLeft, {190, -220}, {150, 40}),
                  {.sprite = disc, .color = Gold}, "Disabled", {.size = 16, .color = Dark}, nullptr);
    off.SetUsable(false);
    AddToggle(panel, "Toggle", Place::At(Corner::TopLeft, {360, -220}, {40, 40}), {.sprite = disc},
              {.sprite = plainDisc, .color = Green}, nullptr)
        .Set(true);
    AddSlider(panel, "Slider", Place::At(Corner::TopLeft, {420, -230}, {160, 20}), {.color = Dark},
              {.sprite = plainDisc, .color = Gold}, 20, nullptr)
        .SetQuietly(0.3f);

    InputField& field =
        AddInputField(panel, "Field", Place::At(Corner::TopLeft, {20, -275}, {270, 36}),
                      {.sprite = disc, .color = Dark}, {.size = 16, .align = Corner::Left}, {}, "Name");
    field.SetText("A name that is longer than its field");
    field.StartEditing();
    AddInputField(panel, "Empty", Place::At(Corner::TopLeft, {310, -275}, {270, 36}),
                  {.sprite = disc, .color = Dark}, {.size = 16, .align = Corner::Left}, {}, "Placeholder");

    ScrollView& list = AddScrollView(panel, "List", Place::At(Corner::TopLeft, {20, -325}, {270, 300}));
    AddScrollBar(list, 10, {.color = Dark}, {.color = Gold});
    // Twenty rows, one every 34 units and 32 high, make 680 units in a list of 300, so the content
    // can be scrolled.
    list.SetContentHeight(20 * 34);
    for (int i = 0; i < 20; ++i) {
        Image& row = AddImage(*list.Content(), "Row", Place::Row(float(i) * 34, 32), {.color = Dark});
        AddLabel(row, "Text", Place::Fill(8), "Row " + std::to_string(i + 1), {.align = Corner::Left});
    }
    // The view now shows 50 to 350 of the content. The eleventh row, at 340 to 372, is cut by the
    // lower edge, which the last two checks of the test rely on.
    list.SetOffset(50);

    int column = 0;
    for (Reveal reveal : {Reveal::Whole, Reveal::FromLeft, Reveal::FromTop, Reveal::Clockwise}) {
        Place place = Place::At(Corner::TopLeft, {310 + 68 * column++, -330}, {60, 60});
        AddImage(panel, "Reveal", place,
                 {.sprite = plainDisc, .color = Gold, .reveal = reveal, .amount = 0.7f});
    }
    Image& mask =
        AddImage(panel, "Mask", Place::At(Corner::TopLeft, {310, -400}, {60, 60}), {.sprite = plainDisc});
    // The children of the masked image are two plain halves, so a round outline in the result can
    // come only from the mask.
    mask.Owner().Add<Mask>();
    AddImage(mask, "Left", Place::Between({0, 0}, {0.5f, 1}), {.color = Green});
    AddImage(mask, "Right", Place::Between({0.5f, 0}, {1, 1}), {.color = Rgb(0xC04040)});
    AddImage(panel, "Aspect", Place::At(Corner::TopLeft, {378, -400}, {128, 60}),
             {.sprite = plainDisc, .keepAspect = true});
    Label& turned =
        AddLabel(panel, "Turned", Place::At(Corner::TopLeft, {480, -440}, {120, 30}), "Turned", {.size = 20});
    turned.Rectangle().SetTurn(30);
    // The group is added to the object of the image itself and the label hangs below it, so one
    // alpha is set for both.
    UiGroup& faded =
        AddImage(panel, "Faded", Place::At(Corner::TopLeft, {310, -480}, {270, 50}), {.color = Gold})
            .Owner()
            .Add<UiGroup>();
    faded.SetAlpha(0.4f);
    AddLabel(faded, "Text", Place::Fill(), "Faded group", {.size = 20, .color = Dark});
    Label& small = AddLabel(panel, "Small", Place::At(Corner::TopLeft, {310, -540}, {810, 60}),
                            "Drawn at three times its size and a third of the scale", {.size = 36});
    // 810 by 60 units shrink to 270 by 20, and the letters of size 36 come out at 12.
    small.Rectangle().SetScale(1 / 3.0f);
}

}  // namespace

struct Pages : SceneTest, testing::WithParamInterface<Vec2> {};

TEST_P(Pages, ShowOneOfEverything) {
    Vec2 size = GetParam();
    TestScreen screen(int(size.x), int(size.y));
    StartCanvases();
    // A match of 1 scales by height alone: the factor is 1 at 1280 by 720, and 1080 / 720 = 1.5 at
    // 2400 by 1080.
    Canvas& canvas = Canvas::Make("Page", 0, {.reference = {1280, 720}, .match = 1});
    BuildPage(canvas);
    Frame();
    Frame();
    screen.Save("page " + std::to_string(int(size.x)));

    // The share runs from the lower left corner of the element's area, with y upwards. Shares
    // outside 0 to 1 reach past the element, as the last check needs.
    auto color = [&](std::string_view path, Vec2 share = Vec2(0.5f)) {
        Rect area = UiRect::Of(*canvas.Owner().Path(path))->ScreenArea();
        Vec2 at = area.Min() + share * area.Size();
        return screen.At(int(at.x), int(at.y));
    };
    EXPECT_THAT(color("Panel/Mask/Left"), IsColor(Green));
    // This point lies in the upper left corner of the square but outside the disc, so the panel
    // behind must show: its own colour times the grey of 150.
    EXPECT_THAT(color("Panel/Mask/Left", {0.05f, 0.95f}),
                IsColor(Border * Color(150, 150, 150, 255) / 255.0f));
    // Rows end where their list ends.
    EXPECT_THAT(color("Panel/List", {0.5f, 0.015f}), IsColor(Dark));
    // 1.5 percent of 300 is 4.5 units. Above the edge that is still the cut row; the same distance
    // below, the row would go on if it were not clipped, so the panel's colour proves the cut.
    EXPECT_THAT(color("Panel/List", {0.5f, -0.015f}), IsColor(Border * Color(150, 150, 150, 255) / 255.0f));
}

INSTANTIATE_TEST_SUITE_P(Screens, Pages, testing::Values(Vec2(1280, 720), Vec2(2400, 1080)),
                         [](const auto& info) { return "Width" + std::to_string(int(info.param.x)); });

}  // namespace ZoMobile
