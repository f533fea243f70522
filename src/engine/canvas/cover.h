#pragma once

#include "engine/canvas/canvas_part.h"

namespace ZoMobile {
inline namespace Engine {

/// Cuts off what lies outside its rectangle of everything below it, for touches too.
class Clip final : public CanvasPart {
    void Join(CanvasNode& node) override;
};

/// Shows everything below it only in the shape of the sprite of the image on the same object.
class Mask final : public CanvasPart {
public:
    bool ShowsImage() const { return showsImage_; }
    void SetShowsImage(bool shows);

    template <class Visitor>
    void Fields(Visitor& field) {
        field("showsImage", showsImage_);
    }

private:
    void Join(CanvasNode& node) override;

    bool showsImage_ = false;
};

/// Fades an element with everything below it, and says how touches fare there.
class UiGroup final : public CanvasPart {
public:
    float Alpha() const { return alpha_; }
    void SetAlpha(float alpha);
    /// Whether controls below can be used.
    bool Usable() const { return usable_; }
    void SetUsable(bool usable);
    /// Whether touches stop below; else they go to what lies behind.
    bool TakesTouches() const { return touch_; }
    void SetTakesTouches(bool takes);

    template <class Visitor>
    void Fields(Visitor& field) {
        field("alpha", alpha_);
        field("usable", usable_);
        field("touch", touch_);
    }

private:
    void Join(CanvasNode& node) override;

    float alpha_ = 1;
    bool usable_ = true, touch_ = true;
};

}  // namespace Engine
}  // namespace ZoMobile
