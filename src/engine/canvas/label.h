#pragma once

#include <string>

#include "engine/canvas/graphic.h"
#include "engine/canvas/text_layout.h"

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

    /// The width it needs on one line, and the height in a width; right after any change.
    float PreferredWidth() const;
    float PreferredHeight() const;
    float HeightAt(float width) const;
    /// As it is set in its rectangle now.
    const TextLayout& Layout() const;

    void Fill(Triangles& out) const override;

private:
    void CopyTo(SceneObject& copy) const override;
    const TextLayout& LayoutFor(Vec2 size) const;
    void Forget();

    std::string text_;
    TextStyle style_;
    mutable TextLayout layout_;
    mutable Vec2 laidFor_{-1};
};

}  // namespace Engine
}  // namespace ZoMobile
