/*
 * Checks how a layout read from JSON becomes elements on a canvas. The first part prepares
 * pictures: magenta is keyed out, edges bleed, names are resolved and sprites cut. The second
 * builds a LayoutView from short layouts and looks at positions, buttons, text fields and the
 * search by id. Layouts count y downwards from the upper left corner, while elements and sprites
 * count upwards, so many expected values have their sign or origin turned.
 */
#include "ui/layout/layout_view.h"

#include "engine/draw/pictures.h"
#include "ui/layout/uif_atlas.h"
#include "ui_rig.h"

namespace ZoMobile {

namespace {

// Splits each number into four bytes, red first and opacity last, so that the cases can write a
// pixel as 0xRRGGBBAA.
Bytes Pixels(std::initializer_list<std::uint32_t> rgba) {
    Bytes bytes;
    for (std::uint32_t pixel : rgba)
        for (int shift : {24, 16, 8, 0}) bytes.push_back(static_cast<std::uint8_t>(pixel >> shift));
    return bytes;
}

Vec2 PositionOf(const SceneObject* object) { return UiRect::Of(*object)->Position(); }

class LayoutViewTest : public UiTest {
protected:
    /// A texture of 256 by 128 pixels in the folder of layouts.
    void AddPicture(const std::string& path) {
        // Static, so that a second call adds to the same folder and both pictures are found, and
        // so that the folder outlives the case that mounted it.
        static Files::TemporaryFolder folder;
        Files::Replace(folder.Path() / (path + ".png"), WritePng(256, 128, Bytes(256 * 128 * 4, 200)));
        AssetStore::Mount(folder.Path());
    }
    static ZoUif::Node Read(const std::string& json) { return ZoUifJson::Load(json); }
};

}  // namespace

// ---- Pictures

TEST(UifAtlas, MagentaIsTransparent) {
    // The bounds lie close together: red and blue of 0x97 with green of 0x46 is cleared, but green
    // of 0x64, or a red or blue of 0x96, keeps the pixel. Cleared means all four bytes, the colour
    // of a pixel that was transparent before included.
    Bytes pixels = Pixels({0xFF00FFFF, 0x974697FF, 0xFF00FF00, 0xC864C8FF, 0x9600FFFF, 0xFF0096FF});
    ZoUifAtlas::KeyMagenta(pixels);
    EXPECT_EQ(pixels, Pixels({0, 0, 0, 0xC864C8FF, 0x9600FFFF, 0xFF0096FF}));
}

TEST(UifAtlas, EdgesBleedOnePixelDeep) {
    // Rows from the first: the empty one in the middle takes its right neighbour's colour before that of the
    // row before.
    Bytes pixels = Pixels({0x0A0A0AFF, 0x141414FF, 0,  //
                           0, 0, 0x1E1E1EFF,           //
                           0, 0, 0});
    ZoUifAtlas::BleedEdges(pixels, 3, 3);
    // The opacity stays 0; only the colour is filled in. The first two pixels of the last row stay
    // empty, since colour comes neither from pixels filled just now nor across a corner.
    EXPECT_EQ(pixels, Pixels({0x0A0A0AFF, 0x141414FF, 0x14141400,  //
                              0x0A0A0A00, 0x1E1E1E00, 0x1E1E1EFF,  //
                              0, 0, 0x1E1E1E00}));
}

TEST_F(LayoutViewTest, PicturesAreFoundByTheirBareNames) {
    AddPicture("UI/ZO/bar");
    AddPicture("ZoSkillIcons/skillicon_7");
    ZoUif::Node node = Read(R"({"type":"image", "uv":[0, 0, 0.5, 0.25]})");
    // The folder is only a hint. Paths, endings and the additions _US and ak_ are dropped until a
    // picture of that name is found, even in another folder.
    const std::pair<const char*, const char*> cases[] = {{"bar", "UI/ZO/"},
                                                         {"ui\\gfx\\bar_US.dxt", "UI/ZO/"},
                                                         {"bar.tga", "UI/Elsewhere/"},
                                                         {"some/ak_bar.png", "UI/Elsewhere/"},
                                                         {"skillicon_7", "UI/Elsewhere/"}};
    for (auto [name, folder] : cases) {
        node.texture = name;
        Ref<Sprite> sprite = CutSprite(node, {.textures = folder});
        ASSERT_TRUE(sprite) << name;
        // The upper quarter of 128 rows is 32 high and, counted from below, begins at 96.
        EXPECT_EQ(sprite->Pixels(), (Rect{0, 96, 128, 32}));
    }
    EXPECT_EQ(ZoUifAtlas::Load("UI/ZO/bar"), ZoUifAtlas::Load("UI/ZO/bar"));
    // Loading with the flag set gives a texture of its own, so the two kinds must not share one
    // cache entry.
    EXPECT_NE(ZoUifAtlas::Load("UI/ZO/bar"), ZoUifAtlas::Load("UI/ZO/bar", true));
}

TEST_F(LayoutViewTest, SpritesAreCutAsTheStyleSays) {
    AddPicture("UI/ZO/bar");
    // In pixels this is 16.05 to 26.01 across and 16 to 26 down. Rounded it gives 10 by 10,
    // beginning at 128 - 26 = 102 from below. Inset takes half a pixel off each side, and Exact
    // does not round.
    ZoUif::Node node = Read(R"({"tex":"bar", "uv":[0.0627, 0.125, 0.1016, 0.2031]})");
    EXPECT_EQ(CutSprite(node)->Pixels(), (Rect{16, 102, 10, 10}));
    EXPECT_EQ(CutSprite(node, {.cut = SpriteCut::Inset})->Pixels(), (Rect{16.5f, 102.5f, 9, 9}));
    EXPECT_FLOAT_EQ(CutSprite(node, {.cut = SpriteCut::Exact})->Pixels().x, 0.0627f * 256);
    // A sprite of the whole picture has no neighbours to keep out and is not inset.
    node.uv = {0, 0, 1, 1};
    EXPECT_EQ(CutSprite(node, {.cut = SpriteCut::Inset})->Pixels(), (Rect{0, 0, 256, 128}));
    // 0.001 of 256 is about a quarter of a pixel. That rounds to nothing, and so there is no
    // sprite.
    node.uv.width = 0.001f;
    EXPECT_FALSE(CutSprite(node));
}

// ---- Elements

TEST_F(LayoutViewTest, PlacesChildrenWhereTheLayoutHasThem) {
    // The root begins at 112, 84. The group at 100, 50 is therefore 12 to the left of it and 34
    // above, and the child is placed relative to the group.
    ZoUif::Node root = Read(R"({"rect":[112, 84, 912, 684], "children":[
        {"id":"group", "rect":[100, 50, 300, 250], "children":[{"id":"child", "rect":[120, 60, 180, 80]}]}]})");
    LayoutView own(root, canvas);
    EXPECT_EQ(own.Root().Size(), Vec2(800, 600));
    EXPECT_EQ(PositionOf(own.Element("group")), Vec2(-12, 34));
    EXPECT_EQ(PositionOf(own.Element("child")), Vec2(20, -10));
    EXPECT_EQ(UiRect::Of(*own.Element("child"))->Size(), Vec2(60, 20));

    // Without its own bounds the view takes the full page of 1024 by 768, and the group counts
    // from the corner of that.
    LayoutView page(root, canvas, {.ownBounds = false});
    EXPECT_EQ(page.Root().Size(), Vec2(1024, 768));
    EXPECT_EQ(PositionOf(page.Element("group")), Vec2(100, -50));
}

TEST_F(LayoutViewTest, WindowsThatPlaceNodesThemselvesCountFromTheLayoutsCorner) {
    Files::TemporaryFolder folder;
    Files::Replace(folder.Path() / "UI/Test/elsewhere.json", AsBytes(R"({"rect":[112, 84, 912, 684],
        "children":[{"rect":[100, 90, 300, 250], "children":[{"id":"child", "rect":[120, 94, 180, 114]}]}]})"));
    AssetStore::Mount(folder.Path());
    const ZoUif::Node root = ZoUif::OpenInCorner("UI/Test/elsewhere");
    EXPECT_EQ(root.rect, (ZoUif::Area{0, 0, 800, 600}));
    // Counted from the root's corner and not from the parent: 120 - 112 = 8 and 94 - 84 = 10.
    EXPECT_EQ(root.Find("child")->rect, (ZoUif::Area{8, 10, 60, 20}));
}

TEST_F(LayoutViewTest, ButtonsShowTheirStatesAndReportTheirId) {
    AddPicture("UI/ZO/bar");
    LayoutView view(Read(R"({"children":[{"type":"button", "id":"Btn_OK", "rect":[0, 0, 100, 40], "children":[
        {"type":"image", "reserved":0, "tex":"bar", "uv":[0, 0, 0.5, 1], "children":[{"id":"mark"}]},
        {"type":"image", "reserved":1, "tex":"bar", "uv":[0.5, 0, 1, 1]},
        {"type":"string", "id":"caption", "text":"Tamam"}]}, {"id":"area", "rect":[0, 100, 50, 150]}]})"),
                    canvas);
    auto& button = *view.Get<Button>("btn_ok");
    // The images with reserved 0 and 1 become the normal and the pressed look and are no children
    // of the button any more. What lies inside such an image, like the mark, is still found.
    const auto& look = std::get<ControlSprites>(button.Look());
    EXPECT_EQ(button.Owner().Get<Image>()->GetSprite()->Pixels().x, 0);
    EXPECT_EQ(look.pressed->Pixels().x, 128);
    EXPECT_FALSE(look.highlighted);
    EXPECT_EQ(button.Owner().Children().size(), 2u);
    EXPECT_TRUE(view.Element("mark"));
    EXPECT_EQ(view.Get<Label>("caption")->Text(), "Tamam");

    std::vector<std::string> clicks;
    view.OnClick.Subscribe([&](const std::string& id) { clicks.push_back(id); });
    Tap(button);
    // From here on the button's own action takes the place of OnClick, so the second tap adds just
    // "own". The third tap hits a disabled button and adds nothing. The area is no button in the
    // layout and can be tapped once it has an action.
    view.Click("btn_ok", [&] { clicks.push_back("own"); });
    Tap(button);
    view.Enable("btn_ok", false);
    Tap(button);
    view.Click("area", [&] { clicks.push_back("area"); });
    Tap(*UiRect::Of(*view.Element("area")));
    EXPECT_EQ(clicks, (std::vector<std::string>{"btn_ok", "own", "area"}));
}

TEST_F(LayoutViewTest, EveryCopyOfAButtonDoesTheSame) {
    LayoutView view(Read(R"({"children":[
        {"id":"tab0", "children":[{"type":"button", "id":"btn_up", "rect":[0, 0, 100, 40]}]},
        {"id":"tab1", "children":[{"type":"button", "id":"btn_up", "rect":[0, 50, 100, 90]}]},
        {"id":"tab2", "children":[{"type":"button", "id":"btn_up", "rect":[0, 100, 100, 140]}]}]})"),
                    canvas);
    std::string clicks;
    // The first call reaches all three copies. The second goes through a part and replaces the
    // action of that one copy, which gives "aba".
    view.Click("btn_up", [&] { clicks += 'a'; });
    view.Part("tab1").Click("btn_up", [&] { clicks += 'b'; });
    for (const char* tab : {"tab0", "tab1", "tab2"}) Tap(*view.Part(tab).Get<Button>("btn_up"));
    EXPECT_EQ(clicks, "aba");
}

TEST_F(LayoutViewTest, TextsLieAsTheLayoutAlignsThem) {
    LayoutView view(Read(R"({"children":[
        {"type":"string", "id":"small", "style":12582912}, {"type":"string", "id":"low", "style":104857600}]})"),
                    canvas);
    EXPECT_EQ(view.Get<Label>("small")->Style().align, Vec2(0.5f, 1));
    // The layout names no font height, and the size is still 1 and not 0.
    EXPECT_EQ(view.Get<Label>("small")->Style().size, 1);
    EXPECT_EQ(view.Get<Label>("low")->Style().align, Vec2(1, 0.5f));
}

TEST_F(LayoutViewTest, TextFieldsTakeWhatIsTyped) {
    LayoutView view(Read(R"({"children":[{"type":"edit", "id":"name", "rect":[0, 0, 200, 40],
        "children":[{"type":"string", "rect":[4, 0, 196, 40], "fontH":12}]}]})"),
                    canvas);
    view.Edit("name", {.limit = 4});
    auto& field = *view.Get<InputField>("name");
    // The tap gives the field the focus; what is typed goes there and is cut at the limit.
    Tap(field);
    Type("Selvora");
    EXPECT_EQ(field.Text(), "Selv");
}

TEST_F(LayoutViewTest, TextFieldsMayDoWithoutTheLayoutsTexts) {
    // One field has no text element and the other one of 9 by 9. With margins given, both get a
    // single label of 200 - 2 * 8 by 40 - 2 * 3. Without them, a field that lacks its text cannot
    // be built at all.
    LayoutView view(Read(R"({"children":[{"type":"edit", "id":"bare", "rect":[0, 0, 200, 40]},
        {"type":"edit", "id":"tiny", "rect":[0, 50, 200, 90],
         "children":[{"type":"string", "rect":[0, 50, 9, 59], "text":"Yaz"}]}]})"),
                    canvas, {.typedMargins = Vec2(8, 3)});
    for (const char* id : {"bare", "tiny"}) {
        const auto& field = view.Get<InputField>(id)->Owner();
        ASSERT_EQ(field.AllBelow<Label>().size(), 1u) << id;
        EXPECT_EQ(field.GetBelow<Label>()->Rectangle().Size(), Vec2(184, 34)) << id;
    }
}

TEST_F(LayoutViewTest, IdsFindTheRightOneOfSeveral) {
    LayoutView view(Read(R"({"children":[
        {"id":"row0", "rect":[0, 0, 9, 9], "children":[
            {"id":"text"}, {"type":"string", "id":"text", "text":"a"}, {"type":"string", "id":"text", "text":"b"}]},
        {"id":"row1", "children":[{"type":"string", "id":"text", "text":"c"}]},
        {"type":"area", "id":"slot", "areaType":1}, {"type":"area", "id":"slot", "areaType":2}]})"),
                    canvas);
    auto rows = view.Rows("row", 3);
    // The first "text" of the row is no label and is passed over; of the two labels the first
    // wins. In the whole view it is the last one, "c", just as the last slot is found by its id
    // alone.
    EXPECT_EQ(rows[0].Get<Label>("text")->Text(), "a");
    EXPECT_EQ(rows[1].Get<Label>("text")->Text(), "c");
    EXPECT_EQ(rows[2].Object(), nullptr);
    // A row the layout does not have is an empty part. Writing to it does nothing, so callers can
    // ask for more rows than there are.
    rows[2].Text("text", "nobody there");
    EXPECT_EQ(view.Get<Label>("text")->Text(), "c");
    EXPECT_NE(view.Find(ZoUif::NodeType::Area, "slot", 2), view.Find(ZoUif::NodeType::Area, "slot"));
    EXPECT_EQ(view.Element("slot"), view.Find(ZoUif::NodeType::Area, "slot", 2));
    EXPECT_EQ(view.Element("SLOT"), view.Element("slot"));
}

TEST_F(LayoutViewTest, LeavesNothingWhenItCannotBeBuilt) {
    std::size_t before = canvas.Owner().Children().size();
    // Node "a" comes before the image that fails, so a view that gives up halfway has to remove
    // what it has already built.
    ZoUif::Node root = Read(R"({"children":[{"id":"a"}, {"type":"image", "tex":"nowhere.png"}]})");
    EXPECT_THROW(LayoutView(root, canvas), DataError);
    EXPECT_THROW(LayoutView("UI/ZO/nothing", canvas), DataError);
    EXPECT_THROW(LayoutView(Read(R"({"children":[{"type":"edit"}]})"), canvas), DataError);
    EXPECT_EQ(canvas.Owner().Children().size(), before);

    Log::Capture log;
    { LayoutView view(root, canvas, {.mayLackPictures = true}); }
    EXPECT_TRUE(log.Has("ZOMOBILE_UIF_TEXTURE_MISSING: nowhere.png"));
    EXPECT_EQ(canvas.Owner().Children().size(), before);
}

}  // namespace ZoMobile
