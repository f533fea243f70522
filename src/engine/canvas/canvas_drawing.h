#pragma once

#include <cstdint>
#include <vector>

#include "engine/canvas/graphic.h"
#include "engine/canvas/place.h"
#include "engine/draw/overlay.h"

namespace ZoMobile {
inline namespace Engine {

class Canvas;
class Clip;
class Control;
class Mask;
class UiGroup;
class UiRect;

/// What a canvas keeps of a visible element, in drawing order.
struct CanvasNode {
    UiRect* rect = nullptr;
    Graphic* graphic = nullptr;
    Control* control = nullptr;
    const UiGroup* group = nullptr;
    const Mask* mask = nullptr;
    Canvas* canvas = nullptr;
    bool clips = false, receives = false, hasEffects = false;
    std::uint32_t parent = 0, end = 0;  ///< all below it stand between itself and the end

    /// What it takes over from those above it.
    struct State {
        Vec2 size{0}, pivot{0.5f};
        Flat toScreen;
        float alpha = 1;
        Rect clip;
        std::uint32_t mask = 0;  ///< the number of the masking node plus one
        bool clipped = false, usable = true, touch = true, receives = false;
        friend bool operator==(const State&, const State&) = default;
    };
    State state;

    /// Its part of the list, with room to grow.
    struct Part {
        std::uint32_t vertex = 0, vertices = 0, vertexRoom = 0, index = 0, indexRoom = 0;
        OverlayBatch look;  ///< without its range
        float picture = 0;  ///< which of its batch's textures is its own
    };
    Part part;
    bool moved = true, redraw = true, spread = false;
};

/// The elements of a canvas as they are drawn. What did not change is kept: a change of one text rewrites
/// that text's part of the list, a new element moves the others' parts without computing them again.
class CanvasDrawing {
public:
    explicit CanvasDrawing(Canvas& canvas) : canvas_(canvas) {}

    void MarkTree() { treeChanged_ = true; }
    void MarkPlace(std::uint32_t node);
    void MarkLook(std::uint32_t node);
    void MarkAll();

    /// Follows changes of the tree and of places, here and in canvases below; draws nothing yet.
    void Refresh(const CanvasNode::State& above);
    const OverlayList& Draw();

    /// Elements that take touches at a pixel, topmost first.
    void At(Vec2 pixel, std::vector<SceneObject*>& found) const;
    /// Canvases with an order of their own that stand on this one.
    struct Inner {
        Canvas* canvas;
        std::uint32_t parent;
    };
    const std::vector<Inner>& InnerCanvases() const { return inner_; }
    /// Around all that can be seen of it, in pixels.
    static Rect InSight(const Canvas& canvas);

private:
    void Collect();
    void Collect(SceneObject& object, std::uint32_t parent);
    void Derive();
    /// Moves a node's part of the list, if the new state only puts it whole pixels away.
    bool Slide(const CanvasNode& node, CanvasNode::State to);
    CanvasNode::State StateOf(const CanvasNode& node, const CanvasNode::State& above) const;

    /// Fills the scratch triangles with what a node shows, in pixels.
    void Compute(const CanvasNode& node, OverlayBatch& look);
    /// The same in the node's own units, with its effects.
    void FillScratch(const CanvasNode& node);
    void MaskScratch(const CanvasNode& mask, OverlayBatch& look);
    bool Rewrite(CanvasNode& node);
    void Assemble();
    void Append(CanvasNode& node);
    void KeepPart(CanvasNode& node);
    void JoinBatch(CanvasNode::Part& part);

    Canvas& canvas_;
    std::vector<CanvasNode> nodes_, before_;
    std::vector<Inner> inner_;
    CanvasNode::State above_;
    OverlayList list_;
    std::vector<OverlayVertex> oldVertices_;
    std::vector<std::uint32_t> oldIndices_;
    Triangles scratch_;
    std::uint32_t glyphs_ = 0;  ///< the generation of glyphs that the list shows
    bool treeChanged_ = true, placesChanged_ = true, looksChanged_ = true, assemble_ = true;
};

}  // namespace Engine
}  // namespace ZoMobile
