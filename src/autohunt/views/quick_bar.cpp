/*
 * Builds and redraws a small hunt bar on the HUD from a layout tree. Draw sizes the frame for the
 * number of target rows and draws the nodes anew, then sets the hours, swaps the header art and
 * adds the drag handle. Start and stop share one spot: the state picks the button, and QuickHeader
 * composes the header with the matching sign. Sizes are in layout units, multiplied by scale_
 * where they are used.
 */
#include "autohunt/views/quick_bar.h"

#include "autohunt/genie_window.h"
#include "base/numbers.h"
#include "ui/hud_place.h"
#include "ui/layout/uif_atlas.h"
#include "ui/widgets/art_parts.h"

namespace ZoMobile {

namespace {

constexpr float Width = 189, HeaderHeight = 35, WithoutRows = 45, RowHeight = 24;

/// The sheet has both signs side by side; this is its header with one of them, in their middle.
Ref<Sprite> QuickHeader(bool active) {
    constexpr int left = 305, top = 123, width = 187, height = 35;
    constexpr int bandFrom = 109, bandTo = 154, play = 111, stop = 135, middle = 123, signTop = 7,
                  signSide = 16;
    constexpr int brighterBy = 60, bytes = 4;
    const auto sheet = ZoContentResources::Load<Texture>("UI/ZO/re_auto_02");
    if (!sheet || !sheet->Readable() || sheet->Format() != TextureFormat::Rgba8) return nullptr;
    // Art pixels per layout unit, for a sheet 512 units wide: 1024 pixels give 2, anything
    // narrower gives 1. The size check below keeps the row copies inside the sheet.
    const int a = std::max(1, sheet->Width() / 512);
    if (sheet->Width() < (left + width) * a || sheet->Height() < (top + height) * a) return nullptr;

    const std::size_t row = std::size_t(width * a * bytes);
    Bytes art;
    // Rows are stored bottom up, so the block runs from Height - 158 * a up to Height - 123 * a.
    for (int y = sheet->Height() - (top + height) * a; y < sheet->Height() - top * a; ++y) {
        const auto from = sheet->Pixels().begin() + std::ptrdiff_t(y * sheet->Width() + left * a) * bytes;
        art.insert(art.end(), from, from + std::ptrdiff_t(row));
    }
    // First, so that a sign stands out also from a ground that is only the key's colour.
    ZoUifAtlas::KeyMagenta(art);

    // Reads come from art and writes go to pixels, so wiping the band leaves the signs there to
    // copy.
    Bytes pixels = art;
    for (int y = 0; y < height * a; ++y) {
        const std::size_t start = std::size_t(height * a - 1 - y) * row;
        const std::uint8_t* source = &art[start];
        auto copy = [&](int from, int to) {
            std::copy_n(source + from * bytes, bytes, &pixels[start + std::size_t(to * bytes)]);
        };
        auto light = [&](int x) { return source[x * bytes] + source[x * bytes + 1]; };
        // Wipes both signs by repeating the band's first unit across it; with a = 2, columns 218
        // and 219 alternate up to 307.
        for (int x = bandFrom * a; x < bandTo * a; ++x) copy(bandFrom * a + x % a, x);
        if (y < signTop * a || y >= (signTop + signSide) * a) continue;
        // Only pixels whose red and green together exceed the ground's by more than 60 are copied,
        // so the sign comes without its background. With a = 1 the stop sign moves from columns
        // 135-150 to 123-138.
        for (int i = 0; i < signSide * a; ++i)
            if (const int from = (active ? stop : play) * a + i;
                light(from) > light(bandFrom * a) + brighterBy)
                copy(from, middle * a + i);
    }
    return Sprite::Whole(Texture::Make(width * a, height * a, std::move(pixels)));
}

}  // namespace

// frame_ is sized from layout_ and scale_, so those must stay declared before it. A canvas 720
// high gives a scale of 1.35; 1080 would give 2.025 and is held at 1.7.
GenieQuickBar::GenieQuickBar(ZoGenieWindow& genie, Canvas& canvas, ZoUif::Node layout,
                             const ZoUif::Node& mainLayout)
    : genie_(genie),
      layout_(std::move(layout)),
      scale_(Clamp(canvas.Size().y / 720 * 1.35f, 1.25f, 1.7f)),
      frame_(genie, canvas, "GenieQuick_re_genie_sub", "Quick",
             Vec2(layout_.rect.width, layout_.rect.height) * scale_, {-36, -26}),
      renderer_(genie, mainLayout, scale_) {
    StandOnHud(*frame_.Rectangle(), HudPlace::HuntBar);
}

void GenieQuickBar::Draw() {
    if (!frame_.Rectangle()) return;
    const int rows = Clamp(genie_.Options().monsters.targetRows, 1, GenieMonsterList::Most);
    const bool active = genie_.GenieActive();
    UiRect& bar = frame_.Clear(Vec2(Width, WithoutRows + RowHeight * float(rows)) * scale_);
    for (const ZoUif::Node& node : layout_.children)
        if (node.id != (active ? "btn_genie_start" : "btn_genie_stop") &&
            !GenieMonsterList::IsHiddenTargetRow(node.id, rows))
            renderer_.DrawNode(bar, node);
    ShowHours();
    DecorateQuickButtons(bar.Owner(), active);
    if (SceneObject* button = bar.Owner().FindBelow(active ? "btn_genie_stop" : "btn_genie_start"))
        startOrStop_.Show(*button, active);

    const std::pair<const char*, bool> rowButtons[] = {{"btn_TargetOneAdd", rows == 1},
                                                       {"btn_TargetTwoAdd", rows <= 2},
                                                       {"btn_TargetOneReturn", rows >= 2},
                                                       {"btn_TargetTwoReturn", rows == 3}};
    for (const auto& [id, shown] : rowButtons)
        if (SceneObject* button = bar.Owner().FindBelow(id)) button->SetActive(shown);
    // Ends at x 105, just short of the start or stop button at 106.
    frame_.AddDragHandle({0, 1, 105, 31}, scale_);
}

void GenieQuickBar::ShowHours() {
    const ZoUif::Node* progress = layout_.Find("progress_sprits");
    // Without the layout node or a session the width stays as drawn; otherwise it is at least 4,
    // even at a share of 0.
    if (Image* fill = progress && genie_.Session() ? renderer_.LiveImage(*progress) : nullptr)
        fill->Rectangle().SetWidth(
            std::max(4.0f, renderer_.HoursShare() * scale_ * float(progress->rect.width)));
    if (Label* time = renderer_.LiveLabel("str_progress")) {
        time->Rectangle().SetPlace(GeniePlace({18, 33, 169, 13}, scale_));
        Restyle(time, [](TextStyle& style) { style.wrap = false; });
    }
}

void GenieQuickBar::DecorateQuickButtons(SceneObject& bar, bool active) {
    Ref<Sprite>& header = headers_[active];
    // A header that could not be made stays null and is tried again at the next Draw.
    if (!header) header = QuickHeader(active);
    // The strip is found by its shape: an image without a button, at the top edge and as high as
    // the header.
    const auto strip = std::ranges::find_if(bar.Children(), [this](const SceneObject* child) {
        const UiRect& place = *UiRect::Of(*child);
        return child->Get<Image>() && !child->Get<Button>() && std::abs(place.Position().y) <= 0.5f &&
               std::abs(place.Height() - HeaderHeight * scale_) <= 1;
    });
    if (header && strip != bar.Children().end()) (*strip)->Get<Image>()->SetSprite(header);

    constexpr float left = 106, width = 51, grown = 6;
    for (const std::string_view id : {"btn_genie_start", "btn_genie_stop", "btn_genie_open"}) {
        SceneObject* button = bar.FindBelow(id);
        Image* image = button ? button->Get<Image>() : nullptr;
        if (!image) continue;
        button->SetSiblingIndex(-1);
        Place place = image->Rectangle().GetPlace();
        if (id != "btn_genie_open") {
            // From 106 to 157 the button covers the whole band of 109 to 154 that holds the sign.
            place.position.x = left * scale_;
            place.size.x = width * scale_;
        }
        // Up by 6 and taller by 12, so a place held by its top edge gains 6 above and 6 below.
        place.position.y += grown * scale_;
        place.size.y += 2 * grown * scale_;
        image->Rectangle().SetPlace(place);
        image->SetSprite(nullptr);
        image->SetColor({0, 0, 0, 0.001f});
    }
}

}  // namespace ZoMobile
