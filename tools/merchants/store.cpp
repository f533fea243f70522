/*
 * Paints the premium store's pictures and adds them to the pack. Window, card, dialog and category
 * buttons are laid out on sheets, whose y runs down from the top, while the bars are painted
 * directly in pixels with y running up. The lettering is part of the pictures, so a changed
 * caption needs them painted anew.
 */
#include "tools/merchants/sheet.h"
#include "tools/pack/pack.h"
#include "ui/farholt_theme.h"

namespace ZoMobile::Tools {

namespace {

using Theme = FarholtTheme;

/// The window's own corner lies at (11, 77) of it.
Painting Frame(const Bytes& font) {
    Sheet sheet(1062, 707);
    // Later parts cover earlier ones, so the window comes first and each text follows its button,
    // with the same place and size.
    sheet.Lay("window", 11, 77, 1042, 621).Lay("close", 992, 87, 46, 46).Lay("title", 480, 92, 340, 50);
    sheet.Write(font, "Premium Mağaza", 26, Theme::Gold, 480, 92, 340, 50)
        .Write(font, "Raflar", 18, Theme::Muted, 36, 92, 238, 36);
    sheet.Lay("list", 36, 431, 240, 116).Write(font, "Sepet", 15, Theme::Muted, 44, 547, 80, 24);
    sheet.Lay("primary", 65, 590, 179, 40).Write(font, "Sepeti al", 17, Theme::PrimaryText, 65, 590, 179, 40);
    sheet.Lay("button", 65, 635, 179, 36).Write(font, "Sepeti boşalt", 15, Theme::Text, 65, 635, 179, 36);
    return sheet.Lay("left", 544, 640, 36, 36).Lay("right", 694, 640, 36, 36).art;
}

Painting Card(const Bytes& font) {
    Sheet sheet(363, 111);
    sheet.Lay("panel", 0, 0, 363, 111).Lay("slot", 12, 19, 72, 72).Lay("sign-store", 92, 44, 18, 18);
    sheet.Lay("primary", 176, 72, 92, 31).Write(font, "Satın al", 15, Theme::PrimaryText, 176, 72, 92, 31);
    return sheet.Lay("button", 273, 72, 82, 31).Write(font, "Sepete", 15, Theme::Text, 273, 72, 82, 31).art;
}

/// Cut as assets/UI/ZO/farholt_pus_layout_flat.json says.
Painting Dialog() {
    Sheet sheet(512, 512);
    sheet.Lay("window", 0, 0, 330, 286);
    // One row per skin state, 40 apart: wide buttons from 0, small ones from 128, so the last
    // small one starts at 208.
    for (int state = 0; state < 3; ++state)
        sheet.Lay("button", 340, 40 * state, 145, 34, SkinState{state})
            .Lay("button", 340, 128 + 40 * state, 24, 24, SkinState{state});
    return sheet.art;
}

/// The bar's look and, below it, the pressed one; a pixel is a unit here.
Painting Bars() {
    constexpr int Height = 256;
    Painting art(176, Height);
    // Tops are counted from the upper edge, and the pressed look lies 24 lower. The bar at 73 has
    // none: it would start at 97 and run into the bar at 100.
    for (auto [top, tint] : {std::pair(1, 0x2F4A22u), {73, 0x30333Au}, {100, 0x17434Du}, {201, 0x6B4A10u}})
        for (int pressed = 0; pressed < (top == 73 ? 1 : 2); ++pressed) {
            // Turns the top into a lower edge: the first bar, top 1, stands at 256 - 1 - 23 = 232.
            const float bottom = float(Height - top - 24 * pressed - 23);
            art.Paint(Box({1, bottom, 169, 23}, 4), Color(Vec3(Theme::Gold) * 0.6f, 0.95f));
            // One pixel smaller on each side, which leaves the gold as a rim. The face brightens
            // from 0.6 below to nearly 1.3 above; pressed, it is an even 0.6.
            art.Paint(Box({2, bottom + 1, 167, 21}, 3), [&, face = Vec3(Rgb(tint))](Vec2 at) {
                return Color(face * (pressed ? 0.6f : 0.6f + 0.7f * (at.y - bottom) / 23), 1);
            });
        }
    return art;
}

}  // namespace

void PaintStore(Pack& pack) {
    const Bytes font = pack.Take("UI/FarholtZO/Fonts/Cinzel-ExtraBold.ttf");
    auto add = [&](const std::string& name, const Painting& art) {
        pack.Add("UI/ZO/pus2/" + name + ".png", art.Png());
    };
    auto category = [](const char* part) {
        // The return type is a plain Painting, so the picture is copied out before the temporary
        // sheet is gone. The part is 2 lower than the sheet and leaves a clear line above and
        // below.
        return Sheet(238, 43).Lay(part, 0, 1, 238, 41).Lay("sign-store", 16, 8, 27, 27).art;
    };
    add("pus_frame", Frame(font));
    add("pus_card", Card(font));
    add("pus_cat_on", category("button"));
    // All five are painted by the same call; only the number in their names differs.
    for (int i = 0; i < 5; ++i) add("pus_cat_off" + std::to_string(i), category("panel"));
    add("pus_row", PaintSkin("row", 64, 16));
    add("pus_pill", PaintSkin("field", 64, 32));
    pack.Add("UI/ZO/pus_dialog.png", Dialog().Png());
    pack.Add("UI/ZO/ak_channelpremium_bars.png", Bars().Png());
}

}  // namespace ZoMobile::Tools
