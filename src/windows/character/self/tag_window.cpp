/*
 * Asks for a new name tag and its colour, with a preview of both. The window opens when the
 * session raises OnTagChangeRequested, and starts with an empty text and the first swatch. Typing
 * and choosing a swatch both end in RefreshPreview, which reads the field and color_. Confirm
 * checks the length, turns the colour into the order the session expects, and closes if the tag
 * could be sent. The result comes later and is written to the information box.
 */
#include "windows/character/self/tag_window.h"

#include "base/text.h"
#include "session/nearby/tags.h"
#include "ui/farholt_theme.h"
#include "ui/information/information_box.h"

namespace ZoMobile {

namespace {

constexpr std::uint32_t Palette[] = {0xFFFFFF, 0xFFD740, 0xFF8C00, 0xFF4040, 0xFF69B4, 0xBA55D3,
                                     0x6495ED, 0x00BFFF, 0x40E0D0, 0x32CD32, 0xADFF2F, 0xC0C0C0};
constexpr std::uint32_t Refusal = 0xFF8080;

TextStyle Letters(float size, Color color, bool bold = false, Vec2 align = Corner::Center) {
    return {.size = size,
            .color = color,
            .align = align,
            .bold = bold,
            .wrap = false,
            .font = FarholtTheme::Inter()};
}

}  // namespace

ZoTagChangeWindow::ZoTagChangeWindow()
    : ZoWindow({.size = {320, 250}, .touchScale = 2.2f, .offset = {0, 40}}) {}

void ZoTagChangeWindow::Bind(TarrowOnlineSession& session) {
    // A window left open would belong to the time before this session. It opens again when a
    // change is requested.
    Close();
    Listen(session.Tags().OnTagChangeRequested, [this] {
        if (!Open()) return;
        input_->SetText("");
        // Also redraws the preview through RefreshPreview, so the text just cleared does not
        // linger there.
        SelectColor(0);
    });
    // Captures nothing of the window, as Confirm has normally closed it before the answer arrives.
    Listen(session.Tags().OnTagResult, [](const std::string& message, bool success) {
        ZoInformationBox::Write(message, success ? 0x9BE7A0 : Refusal);
    });
}

void ZoTagChangeWindow::Build(LayoutView& view) {
    using Theme = FarholtTheme;
    UiRect& root = view.Root();
    root.Owner().SetName("ZoTagChange");
    AddImage(root, "Back", Place::Fill(), {.color = Theme::Panel})
        .Owner()
        .Add<Outline>()
        .Set(Theme::Border, {1.5f, -1.5f});
    AddImage(root, "Inside", Place::Fill(), {.color = Theme::Panel});
    AddLabel(root, "Title", Place::TopLeft(0, 6, 320, 24), "Tag Değiştir", Letters(15, Theme::Gold));
    AddLabel(root, "Info", Place::TopLeft(0, 30, 320, 16), "Tag kartı gerekir. En fazla 20 karakter.",
             Letters(11, Theme::Muted));
    input_ = &AddInputField(root, "Input", Place::TopLeft(20, 52, 280, 32), {.color = Theme::InputBg},
                            Letters(14, Color(1), false, Corner::Left), {.limit = TagsFamily::LongestTag},
                            "Yeni tag");
    Listen(input_->OnChanged, [this](const std::string&) { RefreshPreview(); });
    preview_ =
        &AddLabel(root, "Preview", Place::TopLeft(0, 90, 320, 24), "", Letters(16, Theme::Muted, true));
    for (std::size_t i = 0; i < swatchFrames_.size(); ++i) {
        // Six swatches to a row, by whole-number division: swatch 7 is in column 1 of row 1, at x
        // = 26 + 46 = 72 and y = 120 + 38 = 158. The palette must have an entry for each of
        // swatchFrames_.
        Button& swatch = AddButton(root, "Swatch" + std::to_string(i),
                                   Place::TopLeft(Vec2(26 + i % 6 * 46, 120 + i / 6 * 38), {38, 30}), {},
                                   [this, i] { SelectColor(i); });
        // The image of the button itself serves as the frame. The coloured image on top is a
        // little smaller, so an edge stays visible for SelectColor to tint.
        swatchFrames_[i] = swatch.Owner().Get<Image>();
        AddImage(swatch, "Color", Place::Fill(3, 1.5f, 3, 1.5f), {.color = Rgb(Palette[i])});
    }
    AddButton(root, "Ok", Place::TopLeft(40, 204, 110, 32), {.color = Theme::PrimaryTop}, "Tamam",
              Letters(13, Theme::PrimaryText, true), [this] { Confirm(); });
    AddButton(root, "Cancel", Place::TopLeft(170, 204, 110, 32), {.color = Theme::GhostBg}, "İptal",
              Letters(13, Theme::Text, true), [this] { Close(); });
}

void ZoTagChangeWindow::SelectColor(std::size_t swatch) {
    color_ = Palette[swatch];
    // Repaints all frames, so the swatch chosen before loses its gold without having to be
    // remembered.
    for (std::size_t i = 0; i < swatchFrames_.size(); ++i)
        swatchFrames_[i]->SetColor(i == swatch ? FarholtTheme::Gold : Color(0, 0, 0, 0.5f));
    RefreshPreview();
}

void ZoTagChangeWindow::RefreshPreview() {
    const std::string tag(Trimmed(input_->Text()));
    // A text of blanks counts as empty: the placeholder appears in the muted colour, not in the
    // chosen one, so it is not taken for a tag.
    preview_->SetText(tag.empty() ? "Önizleme" : tag);
    preview_->SetColor(tag.empty() ? FarholtTheme::Muted : Rgb(color_));
}

void ZoTagChangeWindow::Confirm() {
    const std::string_view tag = Trimmed(input_->Text());
    // Measured after trimming, so blanks at the ends do not help to reach two characters.
    if (TextLength(tag) < 2) return ZoInformationBox::Write("Tag en az 2 karakter olmalı.", Refusal);
    // Swaps red and blue and leaves green in place, because the colour is sent with red in the
    // lowest byte. 0xFFD740 gives 0xFF, 0xD700 and 0x400000, together 0x40D7FF.
    const std::uint32_t redFirst = color_ >> 16 | (color_ & 0xFF00) | (color_ & 0xFF) << 16;
    // Closes only if the tag was sent. Otherwise the window stays open with the text, so the
    // player can try again.
    if (Session() && Session()->Tags().SendTagChange(tag, redFirst)) return Close();
    ZoInformationBox::Write("Tag gönderilemedi.", Refusal);
}

}  // namespace ZoMobile
