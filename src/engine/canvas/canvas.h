#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/canvas/ui_rect.h"

namespace ZoMobile {
inline namespace Engine {

class CanvasDrawing;
struct OverlayList;

/// How many pixels a unit of a canvas takes.
struct CanvasScaling {
    /// The canvas is about that many units wide and high on every screen; none for a fixed factor.
    Vec2 reference{0};
    float match = 1;  ///< 0 keeps the reference's width, 1 its height, between them a blend of both ratios
    float factor = 1;
};

/// Puts the canvases into the frame loop: their input before the frame callbacks, their drawing at the end.
/// Called once at the start, and by tests after FrameLoop::Reset.
void StartCanvases();
/// Lays all canvases over what the screen shows; the frame loop does so at the end of each frame.
void DrawCanvases();
/// Makes fonts readable, and elements usable in scene and template files. Part of StartCanvases.
void RegisterCanvasTypes();

/// A surface over the whole screen on which elements stand, or a part of one with an order of its own.
/// Everything on screen follows one order: the canvas's number, then the tree, later siblings in front. Input
/// goes the other way round, and only to canvases with an InputReceiver on the same object. Canvases of a
/// world that is not shown are not drawn.
class Canvas final : public CanvasPart {
public:
    /// A new root canvas that takes input.
    static Canvas& Make(std::string name, int order, const CanvasScaling& scaling = {});

    /// That of the nearest canvas upwards that has one.
    int Order() const;
    /// On a canvas within another: from now on it has a place of its own in the order, and the clips and
    /// masks around it do not cut it.
    void SetOrder(int order);
    bool HasOwnOrder() const { return order_ || IsRoot(); }

    bool IsRoot() const;
    Canvas& Root() const;

    const CanvasScaling& Scaling() const { return scaling_; }
    void SetScaling(const CanvasScaling& scaling);
    /// Pixels a unit.
    float Factor() const;
    /// The whole screen in units of a root canvas, and the way to its pixels.
    Laid OnScreen() const;
    Vec2 Size() const { return Rectangle().Size(); }
    /// The part of the screen that no notch or rounded corner hides, in this canvas's own units.
    Rect SafeArea() const;

    /// What it shows now, brought up to date. Canvases with an order of their own below it have their own
    /// list.
    const OverlayList& Drawing();
    /// Draws everything anew, as after the screen or the graphics context changed.
    static void RedrawAll();

    /// Those that are shown, from the back to the front.
    static const std::vector<Canvas*>& InOrder();

    void OnEnabled() override;
    void OnDisabled() override;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("order", order_);
        field("reference", scaling_.reference);
        field("match", scaling_.match);
        field("factor", scaling_.factor);
    }

    Canvas();
    ~Canvas() override;

private:
    friend class CanvasDrawing;
    friend class CanvasPart;
    friend class CanvasInput;
    friend void DrawCanvases();
    void TellAbove() const;
    void Join(CanvasNode& node) override;

    std::optional<int> order_;
    CanvasScaling scaling_;
    std::unique_ptr<CanvasDrawing> drawing_;
};

/// Lets the canvas on its object take touches.
class InputReceiver final : public CanvasPart {
    void Join(CanvasNode& node) override;
};

}  // namespace Engine
}  // namespace ZoMobile
