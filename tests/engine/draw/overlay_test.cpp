/*
 * Draws lists of textured rectangles straight to a test screen and compares single pixels with
 * colours worked out by hand. AddRectangle appends four vertices, six indices and one batch to a
 * list, Graphics::Draw paints it, and the screen is then read back. Batches are painted in the
 * order they were added, so later rectangles lie over earlier ones. Drawing shows only while a
 * TestScreen exists; the last test covers what happens between and after windows.
 */
#include <gmock/gmock.h>

#include "engine/draw/material.h"
#include "tests/engine/draw/screen.h"

namespace ZoMobile {
namespace {

// The batch comes in by value because its index range is filled in here; a range set by the caller
// is overwritten. The mask coordinates span the whole rectangle even when uv picks a part of the
// picture.
void AddRectangle(OverlayList& list, Rect place, Color color, OverlayBatch batch = {},
                  Rect uv = {0, 0, 1, 1}) {
    // Taken before the vertices are appended, since indices count from the start of the shared
    // array: the second rectangle begins at 4 and gets 4, 5, 6, 4, 6, 7.
    const auto first = static_cast<std::uint32_t>(list.vertices.size());
    for (Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)})
        list.vertices.push_back({.position = place.Min() + corner * place.Size(),
                                 .uv = uv.Min() + corner * uv.Size(),
                                 .maskUv = corner,
                                 .color = color});
    batch.firstIndex = static_cast<std::uint32_t>(list.indices.size());
    batch.indexCount = 6;
    for (std::uint32_t corner : {0, 1, 2, 0, 2, 3}) list.indices.push_back(first + corner);
    list.batches.push_back(batch);
    ++list.version;
}

const Color Red(1, 0, 0, 1), Grey(0.5f, 0.5f, 0.5f, 1), Black(0, 0, 0, 1);

TEST(Overlay, DrawsInOrderWithPicturesClipsMasksAndTints) {
    TestScreen screen;
    OverlayList list;
    AddRectangle(list, {0, 0, 160, 120}, Grey);
    AddRectangle(list, {20, 20, 100, 50}, Color(1, 0, 0, 0.5f));
    // A picture: the upper half green, the lower half blue.
    auto picture = Texture::Make(1, 2, {0, 0, 255, 255, 0, 255, 0, 255});
    picture->filter = TextureFilter::Point;
    AddRectangle(list, {200, 0, 40, 40}, Color(1), {.texture = picture});
    // The clip keeps x 220 to 230 and y 60 to 80, so (225, 70) shows blue while (225, 90) and
    // (215, 70) stay black.
    AddRectangle(list, {200, 60, 40, 40}, Color(1), {.texture = picture, .clip = {220, 60, 10, 20}});
    // Tints above 1 brighten.
    auto dark = Texture::Make(1, 1, {100, 50, 0, 255});
    AddRectangle(list, {260, 0, 40, 40}, Color(2, 2, 2, 1), {.texture = dark});
    // The right half of the mask lets nothing through.
    auto mask = Texture::Make(2, 1, {255, 0}, TextureFormat::Alpha8);
    mask->filter = TextureFilter::Point;
    AddRectangle(list, {260, 60, 40, 40}, Red, {.mask = mask});
    AddRectangle(list, {200, 120, 40, 40}, Color(1), {.texture = dark, .others = {dark, picture}});
    // The batch's own texture is dark, so green at (220, 150) proves that number 2 reached the
    // second entry of others.
    for (OverlayVertex& vertex : std::span(list.vertices).last(4)) vertex.picture = 2;
    Graphics::Draw(list);
    screen.Save("overlay");

    EXPECT_THAT(screen.At(5, 5), IsColor(Grey));
    EXPECT_THAT(screen.At(220, 150), IsColor(Color(0, 1, 0, 1)));
    // Half red over grey: 0.5 * 1 + 0.5 * 0.5 = 0.75 for red, 0.5 * 0.5 = 0.25 for green and blue.
    EXPECT_THAT(screen.At(50, 50), IsColor(Color(0.75f, 0.25f, 0.25f, 1)));
    EXPECT_THAT(screen.At(220, 30), IsColor(Color(0, 1, 0, 1)));
    EXPECT_THAT(screen.At(220, 10), IsColor(Color(0, 0, 1, 1)));
    EXPECT_THAT(screen.At(225, 70), IsColor(Color(0, 0, 1, 1)));
    EXPECT_THAT(screen.At(225, 90), IsColor(Black));
    EXPECT_THAT(screen.At(215, 70), IsColor(Black));
    EXPECT_THAT(screen.At(280, 20), IsColor(Color(200, 100, 0, 255) / 255.0f));
    EXPECT_THAT(screen.At(270, 80), IsColor(Red));
    EXPECT_THAT(screen.At(290, 80), IsColor(Black));
}

TEST(Overlay, ShowsChangesAndMaterialsOfItsOwn) {
    TestScreen screen;
    OverlayList list;
    auto glow = Material::Make("Effect");
    glow->Set("_Color", Color(0, 1, 0, 1));
    AddRectangle(list, {0, 0, 100, 100}, Red);
    AddRectangle(list, {0, 0, 50, 100}, Color(1), {.material = glow});
    Graphics::Draw(list);
    EXPECT_THAT(screen.At(20, 20), IsColor(Color(1, 1, 0, 1)));

    for (OverlayVertex& vertex : list.vertices) vertex.position.x += 150;
    // The vertices were edited directly, so the version is raised by hand, as AddRectangle does
    // for its own changes.
    ++list.version;
    Graphics::Clear(Black);
    Graphics::Draw(list);
    screen.Save("overlay_moved");
    EXPECT_THAT(screen.At(20, 20), IsColor(Black));
    EXPECT_THAT(screen.At(170, 20), IsColor(Color(1, 1, 0, 1)));
}

TEST(Overlay, PicturesOutliveAWindow) {
    const Bytes green{0, 255, 0, 255};
    auto painted = Texture::Make(1, 1, green), madeAgain = Texture::Make(1, 1, green);
    painted->ReleasePixels();
    madeAgain->ReleasePixels([green] { return green; });
    OverlayList list;
    AddRectangle(list, {0, 0, 40, 40}, Color(1), {.texture = painted});
    AddRectangle(list, {40, 0, 40, 40}, Color(1), {.texture = madeAgain});
    // Each round makes and destroys its own screen while the list and textures live on, so the
    // second window has to show textures whose pixels were released before the first.
    for (int window = 0; window < 2; ++window) {
        TestScreen screen;
        Graphics::Draw(list);
        EXPECT_THAT(screen.At(20, 20), IsColor(Color(0, 1, 0, 1)));
        EXPECT_THAT(screen.At(60, 20), IsColor(Color(0, 1, 0, 1)));
    }
    Graphics::Draw(list);  // without a window: nothing
    EXPECT_EQ(Graphics::ReadScreen(), nullptr);
}

}  // namespace
}  // namespace ZoMobile
