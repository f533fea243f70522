/*
 * Checks the overlay list that a canvas makes from its elements: which quads it holds, in what
 * order, and with which positions, colours, clips and textures. The tests change elements and ask
 * for canvas.Drawing() again, comparing its version or reading its vertices through its indices
 * and batches. Most boxes carry a red share of their own, by which Quads tells them apart. Several
 * tests draw first and change something afterwards, so they also cover updates of a list that
 * already exists.
 */
#include "canvas_rig.h"
#include "engine/scene/templates.h"

namespace ZoMobile {

using testing::ElementsAre;

struct Drawings : CanvasTest {
    Image& Box(Parent parent, Vec2 at, Color color = Color(1)) {
        return AddImage(parent, "Box", Place::At(Corner::BottomLeft, at, {10, 10}), {.color = color});
    }
    /// Red shares of the corners that make up the visible triangles, in drawing order, one for each quad.
    static std::vector<float> Quads(Canvas& on) {
        std::vector<float> quads;
        const OverlayList& list = on.Drawing();
        // A quad takes six indices. Where the first two are equal, the triangle has no area, so
        // the quad holds a place in the list without being seen and is left out.
        for (const auto& batch : list.batches)
            for (std::uint32_t i = batch.firstIndex; i < batch.firstIndex + batch.indexCount; i += 6)
                if (list.indices[i] != list.indices[i + 1])
                    quads.push_back(list.vertices[list.indices[i]].color.r);
        return quads;
    }
    std::vector<float> Quads() { return Quads(canvas); }
};

TEST_F(Drawings, ChangeOnlyWithTheirElements) {
    Image& box = Box(canvas, {0, 0});
    Label& label = AddLabel(canvas, "Text", Place::Fill(), "12");
    std::uint64_t version = canvas.Drawing().version;
    Frame();
    // Setting a value that is already there must not count as a change.
    box.SetColor(Color(1));
    label.SetText("12");
    EXPECT_EQ(canvas.Drawing().version, version);
    label.SetText("345");
    EXPECT_NE(canvas.Drawing().version, version);
    EXPECT_EQ(Quads().size(), 4u);
    label.SetText("A text that needs more room than the numbers before");
    // One quad for the box and one for each of the 42 letters; spaces make none.
    EXPECT_EQ(Quads().size(), 1 + 42u);
    label.SetText("");
    EXPECT_EQ(Quads().size(), 1u);
}

TEST_F(Drawings, FollowTheTree) {
    UiRect& panel = AddElement(canvas, "Panel", Place::Fill());
    Image& first = Box(panel, {0, 0}, Color(0.1f));
    Image& second = Box(panel, {0, 0}, Color(0.2f));
    Box(canvas, {0, 0}, Color(0.3f));
    EXPECT_THAT(Quads(), ElementsAre(0.1f, 0.2f, 0.3f));
    // An index of -1 puts the object last among its siblings, still inside the panel and therefore
    // before the third box.
    first.Owner().SetSiblingIndex(-1);
    EXPECT_THAT(Quads(), ElementsAre(0.2f, 0.1f, 0.3f));
    second.SetEnabled(false);
    EXPECT_THAT(Quads(), ElementsAre(0.1f, 0.3f));
    second.SetEnabled(true);
    panel.Owner().SetActive(false);
    EXPECT_THAT(Quads(), ElementsAre(0.3f));
    panel.Owner().SetActive(true);
    first.Owner().Destroy();
    EXPECT_THAT(Quads(), ElementsAre(0.2f, 0.3f));
    // A new child goes behind those already there, so it is now drawn after the third box.
    second.Owner().SetParent(&canvas.Owner(), Keep::Local);
    EXPECT_THAT(Quads(), ElementsAre(0.3f, 0.2f));
    // With an order of its own it is drawn by itself.
    Canvas& raised = RaiseAbove(second, 1);
    EXPECT_THAT(Quads(), ElementsAre(0.3f));
    EXPECT_THAT(Quads(raised), ElementsAre(0.2f));
    EXPECT_THAT(Canvas::InOrder(), ElementsAre(&canvas, &raised));
    // Hiding the outer canvas takes the raised one inside it out of the order too.
    canvas.InWorld().SetShown(false);
    EXPECT_TRUE(Canvas::InOrder().empty());
}

TEST_F(Drawings, WhatWasMovedLooksAsIfItHadAlwaysStoodThere) {
    auto corners = [&] {
        std::vector<Vec4> all;
        const OverlayList& list = canvas.Drawing();
        for (std::size_t i = 0; i < list.indices.size(); i += 3)
            if (const OverlayVertex& vertex = list.vertices[list.indices[i]];
                list.indices[i] != list.indices[i + 1])
                all.emplace_back(vertex.position, vertex.uv);
        return all;
    };
    Label& label = AddLabel(canvas, "Name", Place::At(Corner::BottomLeft, {50, 50}, {200, 30}), "Selvora");
    auto& outline = label.Owner().Add<Outline>();
    const std::size_t outlined = corners().size();
    for (Vec2 place : {Vec2(57, 41), Vec2(60.4f, 44.5f)}) {
        label.Rectangle().SetPosition(place);
        // Taken before Redraw, so this is the list as the move left it. The comparison is exact:
        // shifting the text must give the same corners as building it anew, at whole and at broken
        // positions.
        const auto moved = corners();
        label.Redraw();
        EXPECT_EQ(moved, corners()) << place.x;
    }
    outline.Destroy();
    EXPECT_LT(corners().size(), outlined);
}

TEST_F(Drawings, FollowPlacesAboveThem) {
    UiRect& panel = AddElement(canvas, "Panel", Place::At(Corner::BottomLeft, {0, 0}, {100, 100}));
    Box(panel, {10, 20});
    auto corner = [&] { return canvas.Drawing().vertices[0].position; };
    EXPECT_EQ(corner(), Vec2(10, 20));
    panel.SetPosition({5, 5});
    EXPECT_EQ(corner(), Vec2(15, 25));
    panel.Owner().SetLocalScale({2, 2, 1});
    // The panel grows from its own position: 5 + 2 * 10 = 25 and 5 + 2 * 20 = 45. The canvas
    // factor below then doubles both.
    EXPECT_EQ(corner(), Vec2(25, 45));
    canvas.SetScaling({.factor = 2});
    EXPECT_EQ(corner(), Vec2(50, 90));
}

TEST_F(Drawings, FadeAndTintWithoutALimit) {
    UiGroup& group = AddElement(canvas, "Panel", Place::Fill()).Owner().Add<UiGroup>();
    Image& box = Box(group, {0, 0}, Color(1.2f, 1, 1, 1));
    box.SetStateColor(Color(1.5f, 1, 1, 1));
    group.SetAlpha(0.5f);
    // Colour and state colour are multiplied to a red of 1.8, which isn't cut to 1, while the
    // group's alpha changes only the last share.
    EXPECT_EQ(canvas.Drawing().vertices[0].color, Color(1.2f * 1.5f, 1, 1, 0.5f));
    group.SetAlpha(0);
    EXPECT_TRUE(Quads().empty());
}

TEST_F(Drawings, JoinNeighboursOfOtherTexturesWhileThereAreUnits) {
    std::vector<Image*> images;
    for (std::size_t i = 0; i < OverlayBatch::MostOthers + 2; ++i)
        images.push_back(&AddImage(canvas, "Icon", Place::Fill(),
                                   {.sprite = Sprite::Whole(Texture::Make(1, 1, {0, 0, 0, 255}))}));
    // One batch holds its own texture and MostOthers more, so the last of the images needs a
    // second batch.
    ASSERT_EQ(canvas.Drawing().batches.size(), 2u);
    images[3]->SetColor(Color(0.5f));  // written in place
    const OverlayList& list = canvas.Drawing();
    // Each image has four vertices, so these belong to images[3]. Picture 0 means the batch's own
    // texture and n means others[n - 1], hence others[2] on the next line.
    EXPECT_EQ(list.vertices[3 * 4].picture, 3);
    EXPECT_EQ(list.batches[0].others[2], images[3]->GetSprite()->Picture());
    EXPECT_EQ(list.vertices.back().picture, 0);
}

TEST_F(Drawings, OutliveTheTextureOfAnElement) {
    const auto texture = Texture::Make(1, 1, {0, 0, 0, 255});
    Box(canvas, {0, 0});
    AddImage(canvas, "Icon", Place::Fill(), {.sprite = Sprite::Whole(texture)});
    ASSERT_EQ(Quads().size(), 2u);
    DestroyAsset(texture);
    // The new box makes the canvas update its drawing after the texture is gone.
    Box(canvas, {20, 0}, Color(0.5f));
    EXPECT_EQ(Quads().back(), 0.5f);
}

TEST_F(Drawings, CutClippedAndMaskedElements) {
    UiRect& view = AddElement(canvas, "View", Place::At(Corner::BottomLeft, {0, 0}, {100, 50}));
    view.Owner().Add<Clip>();
    // This box spans 95 to 105 and crosses the edge, so it stays and the batch's clip cuts it. The
    // next one lies wholly outside and makes no quad.
    Box(view, {95, 0});
    Box(view, {200, 0});
    const OverlayList& list = canvas.Drawing();
    ASSERT_EQ(list.batches.size(), 1u);
    EXPECT_EQ(list.batches[0].clip, (Rect{0, 0, 100, 50}));
    EXPECT_EQ(Quads().size(), 1u);

    auto shape = Texture::Make(1, 1, {255, 255, 255, 255});
    Image& mask = AddImage(canvas, "Mask", Place::At(Corner::BottomLeft, {200, 200}, {20, 20}),
                           {.sprite = Sprite::Whole(shape)});
    mask.Owner().Add<Mask>();
    Box(mask, {5, 10});
    const OverlayList& masked = canvas.Drawing();
    ASSERT_EQ(masked.batches.size(), 2u);
    EXPECT_EQ(masked.batches[1].mask, shape);
    // The box starts at (5, 10) in a mask of 20 by 20, which gives 5 / 20 and 10 / 20.
    EXPECT_EQ(masked.vertices[masked.indices[masked.batches[1].firstIndex]].maskUv, Vec2(0.25f, 0.5f));
}

TEST_F(Drawings, RevealPicturesByTheirAmount) {
    // Returns the visible area, not a width: half the cross product of each triangle's sides,
    // summed up. The box covers 100, so an amount of 0.25 must leave 25 whichever way it is
    // revealed. Destroying the image keeps it out of the next measurement.
    auto width = [&](Reveal reveal, float amount) {
        Image& image = Box(canvas, {0, 0});
        image.SetStyle({.reveal = reveal, .amount = amount});
        float area = 0;
        const OverlayList& list = canvas.Drawing();
        for (std::size_t i = 0; i + 2 < list.indices.size(); i += 3) {
            Vec2 a = list.vertices[list.indices[i]].position, b = list.vertices[list.indices[i + 1]].position,
                 c = list.vertices[list.indices[i + 2]].position;
            area += std::abs((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x)) / 2;
        }
        image.Owner().Destroy();
        return area;
    };
    for (Reveal reveal : {Reveal::FromLeft, Reveal::FromTop, Reveal::Clockwise, Reveal::Counterclockwise})
        for (float amount : {0.0f, 0.125f, 0.25f, 0.5f, 0.875f, 1.0f})
            EXPECT_NEAR(width(reveal, amount), 100 * amount, 0.01f) << int(reveal) << " " << amount;
}

TEST_F(Drawings, KeepNineSliceBordersByTheirPixelsPerUnit) {
    auto texture = Texture::Make(30, 30, Bytes(30 * 30 * 4, 255));
    auto sprite = Sprite::Make(texture, {0, 0, 30, 30}, Vec4(10), 200);
    AddImage(canvas, "Frame", Place::At(Corner::BottomLeft, {0, 0}, {100, 60}), {.sprite = sprite});
    const OverlayList& list = canvas.Drawing();
    EXPECT_EQ(Quads().size(), 9u);
    // At 200 pixels per unit, the border of 10 pixels is 5 wide on the canvas. In the texture it
    // is still 10 of 30 pixels, hence the uv of 1/3.
    EXPECT_EQ(list.vertices[2].position, Vec2(5, 5));
    EXPECT_EQ(list.vertices[2].uv, Vec2(1 / 3.0f));
}

TEST_F(Drawings, GoOnWithoutAGraphicThatFails) {
    struct Broken : Graphic {
        // The triangle names three vertices that were never added. The canvas must leave out this
        // graphic alone, log it and still draw the box.
        void Fill(Triangles& out) const override { out.Triangle(0, 1, 2); }
    };
    AddElement(canvas, "Broken", Place::Fill()).Owner().Add<Broken>();
    Box(canvas, {0, 0}, Color(0.1f));
    Log::Capture log;
    EXPECT_THAT(Quads(), ElementsAre(0.1f));
    EXPECT_TRUE(log.Has("ZOMOBILE_CANVAS"));
}

TEST_F(Drawings, PutEffectsBehindTheirText) {
    Label& label = AddLabel(canvas, "Text", Place::Fill(), "a", {.color = Color(0.5f, 1, 1, 1)});
    label.Owner().Add<Outline>().Set(Color(0, 0, 0, 1), {1, -1});
    // The outline draws the letter four times in its own colour before the text; the shadow below
    // does so once.
    EXPECT_THAT(Quads(), ElementsAre(0, 0, 0, 0, 0.5f));
    label.Owner().Get<Outline>()->Destroy();
    label.Owner().Add<Shadow>();
    EXPECT_THAT(Quads(), ElementsAre(0, 0.5f));
}

TEST_F(Drawings, CopiesOfElementsStandOnTheirOwn) {
    int clicks = 0;
    Button& button = AddButton(canvas, "Button", Place::At(Corner::BottomLeft, {0, 0}, {80, 20}), {}, "One",
                               {.size = 10}, [&] { ++clicks; });
    UiRect& row = AddElement(canvas, "Row", Place::Fill());
    SceneObject& copy = ObjectTemplate::CopyOf(button.Owner(), &row.Owner());
    auto* text = copy.GetBelow<Label>();
    EXPECT_EQ(text->Text(), "One");
    text->SetText("Two");
    EXPECT_EQ(button.Owner().GetBelow<Label>()->Text(), "One");
    // Moves the copy clear of the button, which is 80 wide, so that each tap meets just one of
    // them.
    UiRect::Of(copy)->SetPosition({100, 0});
    Tap(*UiRect::Of(copy));
    EXPECT_EQ(clicks, 0);  // what listens to the old one does not listen to the copy
    Tap(button);
    EXPECT_EQ(clicks, 1);
}

}  // namespace ZoMobile
