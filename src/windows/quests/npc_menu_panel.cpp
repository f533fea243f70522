/*
 * Lays out the panel in which an NPC speaks and resizes it to the menu it is given. Build makes
 * the fixed parts and keeps references to those that change. Open then replaces the rows, works
 * out the heights from the number of items, fills in portrait, title and words, and shows the
 * frame. The last item sits in a holder of its own below the scrolling column. Where an atlas
 * cannot be loaded, plain colours take the place of its art.
 */
#include "windows/quests/npc_menu_panel.h"

#include <glm/geometric.hpp>

#include "base/numbers.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "engine/canvas/pointer.h"
#include "engine/draw/painted_texture.h"
#include "engine/draw/renderers/sprite.h"
#include "ui/farholt_theme.h"
#include "ui/layout/uif_atlas.h"
#include "ui/touch_ui.h"
#include "ui/widgets/destroy_children.h"

namespace ZoMobile {

namespace {

// RowRight is the right edge of a row's background, 16 + 357, so the scrolling column ends where
// the art does.
constexpr float W = 389, TopH = 178, RowH = 32, BottomH = 45, BottomOverlap = 9, RowRight = 373,
                ScrollStep = 32;
// Counts the fixed last row too, so at most eleven rows show in the scrolling column at once.
constexpr int MostRows = 12;
constexpr Color Wood = Rgb(0x342818, 245 / 255.0f), DarkWood = Rgb(0x281E12, 245 / 255.0f);

/// Left, top, right and bottom, as shares of the atlas.
constexpr Vec4 TopArt{.00195f, .00195f, .75586f, .33984f}, BottomArt{.00195f, .3418f, .73633f, .42969f};
constexpr Vec4 RowArt{.00195f, .51563f, .69922f, .5625f};
// The plain colour is used only when the atlas is missing.
struct ButtonArt {
    Vec4 normal, pressed;
    Color plain;
};
constexpr ButtonArt LineArt{
    {.00195f, .56445f, .67188f, .61914f}, {.00195f, .62109f, .67188f, .67578f}, Rgb(0x3C465A)};
constexpr ButtonArt UpArt{
    {.75781f, .01758f, .79688f, .05664f}, {.83984f, .01758f, .87891f, .05664f}, Rgb(0x5A4628)};
constexpr ButtonArt DownArt{
    {.75781f, .05859f, .79688f, .09766f}, {.83984f, .05859f, .87891f, .09766f}, Rgb(0x5A4628)};
// Shares of another atlas than the ones above; Build loads that one for the close button alone.
constexpr ButtonArt CloseArt{
    {.52344f, .79102f, .58984f, .85547f}, {.66016f, .79102f, .72656f, .85547f}, Rgb(0x78281E)};

Ref<Texture> LoadAtlas(const std::string& path) {
    Ref<Texture> keyed = ZoUifAtlas::Load(path);
    return keyed ? keyed : ZoContentResources::Load<Texture>(path);
}

// The shares count from the top, the sprite's rectangle from the bottom, hence 1 - edge. One pixel
// is cut from each side so that neighbouring art does not bleed in. In an atlas 512 wide, TopArt
// runs from pixel 1 to 387 and gives x = 2 and width 384.
Ref<Sprite> Uv(const Ref<Texture>& atlas, Vec4 edges) {
    if (!atlas) return nullptr;
    const float width = float(atlas->Width()), height = float(atlas->Height());
    const float x0 = RoundEven(edges[0] * width), x1 = RoundEven(edges[2] * width);
    const float y0 = RoundEven((1 - edges[3]) * height), y1 = RoundEven((1 - edges[1]) * height);
    return Sprite::Make(atlas, {x0 + 1, y0 + 1, std::max(1.0f, x1 - x0 - 2), std::max(1.0f, y1 - y0 - 2)});
}

// White leaves the art untinted; without an atlas the sprite is null and the plain colour fills
// the shape.
ImageStyle Art(const Ref<Texture>& atlas, Vec4 edges, Color plain) {
    return {.sprite = Uv(atlas, edges), .color = atlas ? Color(1) : plain};
}

Button& AddArtButton(Parent parent, std::string name, const Place& place, const Ref<Texture>& atlas,
                     const ButtonArt& art, std::function<void()> click) {
    Button& button =
        AddButton(parent, std::move(name), place, Art(atlas, art.normal, art.plain), std::move(click));
    if (atlas) button.SetLook(ControlSprites{nullptr, Uv(atlas, art.pressed), nullptr, nullptr});
    return button;
}

Label& Outlined(Label& label) {
    label.Owner().Add<Outline>().Set({0, 0, 0, 0.75f}, {1, -1});
    return label;
}

// A white disc whose alpha falls from 1 to 0 over the last pixel of the radius: a pixel centre
// 31.5 from the middle gets 0.5. It serves as the round mask of the portrait.
LazyTable<Ref<Sprite>> circle{[] {
    return Sprite::Whole(PaintTexture(64, 64, [](Vec2 pixel) {
        return Color(1, 1, 1, Clamp01(32 - glm::distance(pixel + 0.5f, Vec2(32))));
    }));
}};

// The tightest of three limits wins, but never less than half size. In a room of 1280 by 720 with
// no boost (1), a panel 310 high could grow to 3.03 by width and 2.09 by height, so 1.6 applies;
// one 598 high gets 1.08.
void FitScreen(UiRect& panel, Vec2 room) {
    panel.SetScale(std::max(0.5f, std::min({room.x * 0.92f / W, room.y * 0.9f / panel.Height(),
                                            ZoTouchUi::ScaleBoost() * 1.6f})));
}

}  // namespace

NpcMenuPanel::NpcMenuPanel()
    : frame_({.size = {W, TopH}, .order = 3, .inSafeArea = false, .fit = FitScreen},
             [this](LayoutView& view) { Build(view); }) {}

// Loads the atlas before anything else, since the images below and later AddRow take their art
// from it. The rows stay empty and without height until Open.
void NpcMenuPanel::Build(LayoutView& view) {
    view.Object()->SetName("re_Quest_Npc_Menu");
    atlas_ = LoadAtlas("UI/ZO/re_quest_npc_menu01");
    const Ref<Font> font = FarholtTheme::Inter();
    UiRect& frame = AddElement(view.Root(), "Frame", Place::Fill());
    AddImage(frame, "img_top", Place::TopLeft(1, 1, 386, 173), Art(atlas_, TopArt, Wood));
    // Bridges the gap between the top art, which ends at 174, and the first row at TopH.
    AddImage(frame, "img_middle", Place::TopLeft(16, 171, 357, 7), Art(atlas_, RowArt, DarkWood));

    // The mask shows its own image as well, so a dark disc remains when there is no portrait.
    Image& round = AddImage(frame, "img_npc", Place::TopLeft(14, 50, 98, 98),
                            {.sprite = *circle, .color = Rgb(0x14100A)});
    round.Owner().Add<Mask>().SetShowsImage(true);
    face_ = &AddImage(round, "face", Place::Fill());
    title_ = &Outlined(AddLabel(frame, "txt_title", Place::TopLeft(61, 20, 242, 16), "",
                                {.size = 13, .color = Rgb(0xFBE175), .font = font}));
    scroll_ = &AddScrollView(frame, "txt_talk", Place::TopLeft(122, 65, 197, 76));
    talk_ = &AddLabel(*scroll_->Content(), "Talk", Place::Fill(), "",
                      {.size = 12, .color = Rgb(0x3A2A10), .align = Corner::TopLeft, .font = font});

    // Makes the click handler for one direction. Words that overflow by no more than one unit
    // count as fitting and do not move; otherwise the offset is kept between 0 and the furthest
    // one.
    auto scroll = [this](float by) {
        return [this, by] {
            if (scroll_->MostOffset() > 1)
                scroll_->SetOffset(Clamp(scroll_->Offset() + by, 0.0f, scroll_->MostOffset()));
        };
    };
    AddArtButton(frame, "btn_up", Place::TopLeft(324, 63, 20, 20), atlas_, UpArt, scroll(-ScrollStep))
        .Target()
        ->SetTouchMargin(8);
    AddArtButton(frame, "btn_down", Place::TopLeft(324, 119, 20, 20), atlas_, DownArt, scroll(ScrollStep))
        .Target()
        ->SetTouchMargin(8);
    AddArtButton(frame, "btn_close", Place::TopLeft(337, 9, 34, 33), LoadAtlas("UI/ZO/ak_re_page_state"),
                 CloseArt, [this] { Close(); });
    rows_ = &AddScrollView(frame, "rows", Place::TopLeft(0, TopH, RowRight, 0), {.wheelStep = RowH});
    AddScrollBar(*rows_, 8, {.color = Rgb(0x0E100A, 0.82f)}, {.color = Rgb(0xC8A05A)});
    last_ = &AddElement(frame, "last", Place::TopLeft(0, TopH, W, RowH));
    bottom_ = UiRect::Of(
        AddImage(frame, "img_bottom", Place::TopLeft(7, TopH, 376, BottomH), Art(atlas_, BottomArt, Wood))
            .Owner());
}

// `place` is the position within the column, `number` the index in the whole menu. They differ for
// the last item, which is at place 0 of its own holder but keeps its menu number in the element
// names.
void NpcMenuPanel::AddRow(Parent column, int place, int number, MenuItem item) {
    const std::string n = std::to_string(number);
    UiRect& row = AddElement(column, "group_menu_" + n, Place::TopLeft(0, RowH * float(place), W, RowH));
    AddImage(row, "bg", Place::TopLeft(16, 0, 357, RowH), Art(atlas_, RowArt, DarkWood));
    Button& button = AddArtButton(row, "btn_" + n, Place::TopLeft(22, 3, 343, 28), atlas_, LineArt,
                                  [this, action = std::move(item.action)] {
                                      CanvasInput::HearOnce();
                                      // Closing comes first because the action may open this panel
                                      // again with another menu; closing afterwards would hide
                                      // that one.
                                      Close();
                                      if (action) action();
                                  });
    Outlined(AddLabel(button, "str_menu" + n, Place::TopLeft(3, 3, 337, 22), std::move(item.caption),
                      {.size = 12, .smallestSize = 8, .font = FarholtTheme::Inter()}));
}

// Without a view the references from Build can't be used, so nothing happens then. With 3 items,
// two rows scroll in 64 units and the root becomes 178 - 9 + 96 + 45 = 310 high. With 15, the
// column shows 352 units of a content of 448.
void NpcMenuPanel::Open(const std::string& title, std::string body, Ref<Sprite> portrait,
                        std::vector<MenuItem> items) {
    if (!Ensure()) return;
    UiRect& column = *rows_->Content();
    DestroyChildren(column.Owner());
    DestroyChildren(last_->Owner());
    const int count = int(items.size()), last = count - 1;
    for (int i = 0; i < last; ++i) AddRow(column, i, i, std::move(items[std::size_t(i)]));
    if (last >= 0) AddRow(*last_, 0, last, std::move(items.back()));
    const float rows = RowH * float(std::min(count, MostRows)), scrolled = std::max(rows - RowH, 0.0f);
    rows_->Rectangle().SetHeight(scrolled);
    rows_->SetContentHeight(RowH * float(last));
    rows_->SetPosition(1);
    // Positions count upwards, so places further down are negative.
    last_->SetPosition({0, -(TopH + scrolled)});
    // The bottom art reaches 9 units up into the last row; the root's height leaves out the same
    // overlap.
    bottom_->SetPosition({bottom_->Position().x, -(TopH - BottomOverlap + rows)});
    frame_.View()->Root().SetHeight(TopH - BottomOverlap + rows + BottomH);

    // Must come before the portrait is moved away on the next line. Without one the face is made
    // transparent, since an image without a sprite would show as a plain square.
    face_->SetColor(Color(portrait ? 1.0f : 0.0f));
    face_->SetSprite(std::move(portrait));
    title_->SetText(title.empty() ? "NPC" : title);
    talk_->SetText(std::move(body));
    // Measured only now, because the height depends on the words just set.
    scroll_->SetContentHeight(talk_->PreferredHeight());
    scroll_->SetPosition(1);
    frame_.Show();
}

}  // namespace ZoMobile
