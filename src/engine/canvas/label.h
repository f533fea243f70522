#pragma once

#include <optional>
#include <string>

#include "engine/canvas/graphic.h"
#include "engine/canvas/text/text_layout.h"

namespace ZoMobile {
inline namespace Engine {

/// A text. It is drawn at the size that it has on the screen, so it stays sharp at every scale.
class Label final : public Graphic {
public:
    const std::string& Text() const { return text_; }
    void SetText(std::string text);

    TextStyle Style() const;
    void SetStyle(const TextStyle& style);
    void SetFontSize(float size);
    void SetAlign(Vec2 align);

    /// What a text field shows in its text: a caret, and a selected part; in bytes.
    struct Caret {
        std::size_t at = 0, from = 0, to = 0;
        bool visible = true;
    };
    void SetCaret(const std::optional<Caret>& caret);

    /// The width it needs on one line, and the height in a width; right after any change.
    float PreferredWidth() const;
    float PreferredHeight() const;
    float HeightAt(float width) const;
    /// As it is set in its rectangle now.
    const TextLayout& Layout() const;

    void Fill(Triangles& out) const override;

    template <class Visitor>
    void Fields(Visitor& field) {
        Graphic::Fields(field);
        field("text", text_);
        field("size", style_.size);
        field("align", style_.align);
        field("bold", style_.bold);
        field("italic", style_.italic);
        field("wrap", style_.wrap);
        field("cut", style_.cut);
        field("tags", style_.tags);
        field("fits", style_.fits);
        field("smallestSize", style_.smallestSize);
        field("lineSpacing", style_.lineSpacing);
        field("font", style_.font);
    }

private:
    const TextLayout& LayoutFor(Vec2 size) const;
    void Forget();

    void FillCaret(Triangles& out, const TextLayout& layout) const;

    std::string text_;
    std::optional<Caret> caret_;
    TextStyle style_;
    mutable TextLayout layout_;
    mutable Vec2 laidFor_{-1};
};

}  // namespace Engine
}  // namespace ZoMobile
