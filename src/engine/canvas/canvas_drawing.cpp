/*
 * Turns the tree of elements under a canvas into one list of vertices, indices and batches, and
 * does again only what a change calls for. The Mark methods set flags; Refresh acts on them by
 * collecting the tree into a flat list, parents before children, and deriving each state from the
 * one above. Draw then computes the marked nodes in the shared scratch triangles, writing them in
 * place where they fit and otherwise putting the list together anew from fresh and kept parts.
 * Refresh has to come before Draw, as drawing reads the nodes and states that it leaves.
 */
#include "engine/canvas/canvas_drawing.h"

#include <algorithm>

#include "base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/control.h"
#include "engine/canvas/cover.h"
#include "engine/canvas/effects.h"
#include "engine/canvas/image.h"
#include "engine/canvas/text/glyph_atlas.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

// ---- Changes

void CanvasDrawing::MarkPlace(std::uint32_t node) {
    // A number beyond the nodes marks none of them; the flag alone makes Derive run, which then
    // finds nothing to do for it.
    if (node < nodes_.size()) nodes_[node].moved = true;
    placesChanged_ = true;
}

// A mask's picture and its coordinates are written into the parts of what lies below it, so a
// changed mask redraws its whole range, up to but without its end.
void CanvasDrawing::MarkLook(std::uint32_t node) {
    looksChanged_ = true;
    if (node >= nodes_.size()) return;
    std::uint32_t end = nodes_[node].mask ? nodes_[node].end : node + 1;
    for (std::uint32_t i = node; i < end; ++i) nodes_[i].redraw = true;
}

void CanvasDrawing::MarkAll() {
    for (auto& node : nodes_) node.redraw = true;
    looksChanged_ = true;
}

// ---- The tree

void CanvasDrawing::Collect() {
    // The former nodes stay in before_ during the walk, so that elements still present can take
    // their states and parts from there.
    std::swap(nodes_, before_);
    nodes_.clear();
    inner_.clear();
    // The owner gets number 0 and is its own parent, which is why later steps treat node 0 apart.
    Collect(canvas_.Owner(), 0);
    treeChanged_ = false;
    // Order and numbers may have changed even if no look has, so the list is put together anew in
    // any case.
    placesChanged_ = looksChanged_ = assemble_ = true;
}

void CanvasDrawing::Collect(SceneObject& object, std::uint32_t parent) {
    UiRect* rect = UiRect::Of(object);
    // An object without a rect would break the chain of places, so it gets one that fills its
    // parent.
    if (!rect) {
        rect = &object.Add<UiRect>();
        rect->SetPlace(Place::Fill());
    }
    CanvasNode node{.rect = rect, .parent = parent};
    for (Component* component : object.Components())
        if (auto* part = kinds::CastComponent<CanvasPart>(component)) part->Join(node);

    auto index = static_cast<std::uint32_t>(nodes_.size());
    // A disabled canvas is left out with all below it. One with its own order is only noted with
    // its parent's number, as its own drawing collects what it holds.
    if (node.canvas && index > 0) {
        if (!node.canvas->Enabled()) return;
        if (node.canvas->HasOwnOrder()) return inner_.push_back({node.canvas, parent});
    }
    // The number in the rect dates from the last walk. It counts only if the rect belonged to this
    // canvas and the former node there is the same rect.
    if (rect->host_ == &canvas_ && rect->node_ < before_.size() && before_[rect->node_].rect == rect) {
        CanvasNode& old = before_[rect->node_];
        // Keeping the old state lets Derive find out whether anything differs; the node still
        // starts as moved, so it is looked at once more.
        node.state = old.state;
        node.part = std::move(old.part);
        node.redraw = old.redraw || old.graphic != node.graphic;
    }
    rect->host_ = &canvas_;
    // This may be set only after the check above, which reads the former number.
    rect->node_ = index;
    nodes_.push_back(std::move(node));
    for (SceneObject* child : object.Children())
        if (child->Active()) Collect(*child, index);
    // Reached by number, since the children's additions may have moved the nodes in memory. A node
    // 3 with two leaves, 4 and 5, gets the end 6.
    nodes_[index].end = static_cast<std::uint32_t>(nodes_.size());
}

// ---- Places

void CanvasDrawing::Refresh(const CanvasNode::State& above) {
    // The tree comes first, as the steps below need node 0 and current numbers.
    if (treeChanged_) Collect();
    if (!(above == above_)) {
        above_ = above;
        nodes_[0].moved = placesChanged_ = true;
    }
    if (placesChanged_) Derive();
    // Inner canvases follow once the states here are up to date. A mask's number means nothing
    // among their nodes, and the clip is dropped with it, so neither reaches them.
    for (const Inner& inner : inner_) {
        CanvasNode::State state = nodes_[inner.parent].state;
        state.mask = 0;
        state.clipped = false;
        state.clip = {};
        inner.canvas->drawing_->Refresh(state);
    }
}

void CanvasDrawing::Derive() {
    placesChanged_ = false;
    // Parents stand before their children, so a single pass forward is enough: a parent's spread
    // is settled by the time a child asks for it.
    for (std::size_t i = 0; i < nodes_.size(); ++i) {
        CanvasNode& node = nodes_[i];
        node.spread = false;
        if (!node.moved && (i == 0 || !nodes_[node.parent].spread)) continue;
        node.moved = false;
        CanvasNode::State state = StateOf(node, i == 0 ? above_ : nodes_[node.parent].state);
        // An equal state ends the spread here; what lies below is then derived only if it was
        // moved itself.
        if (state == node.state) continue;
        bool usableChanged = state.usable != node.state.usable;
        // Slide compares with the old state, so it runs before that is replaced. A node due for
        // redrawing anyway is not slid.
        node.redraw = node.redraw || !Slide(node, state);
        node.state = state;
        // A slid node counts as a changed look, too, or Draw would return early and not raise the
        // version.
        node.spread = looksChanged_ = true;
        if (usableChanged && node.control) node.control->ShowState();
    }
}

bool CanvasDrawing::Slide(const CanvasNode& node, CanvasNode::State to) {
    const Vec2 way = to.toScreen.origin - node.state.toScreen.origin;
    // With the origins made equal, the comparison below tells whether anything but the position
    // has changed. A way of (3, 0) slides the vertices, one of (0.5, 0) has the node drawn anew.
    to.toScreen.origin = node.state.toScreen.origin;
    // Letters meet the pixels; what cuts an element off stays where it is.
    if (!(to == node.state) || way != glm::floor(way) || to.clipped || to.mask) return false;
    for (OverlayVertex& vertex : std::span(list_.vertices).subspan(node.part.vertex, node.part.vertices))
        vertex.position += way;
    return true;
}

CanvasNode::State CanvasDrawing::StateOf(const CanvasNode& node, const CanvasNode::State& above) const {
    CanvasNode::State state = above;
    const Place& place = node.rect->GetPlace();
    // A root canvas takes its size and transform from above as they are, without a layout.
    if (node.canvas && node.canvas->IsRoot()) {
        state.pivot = Corner::Center;
    } else {
        Laid laid = LayOut(place, node.rect->Owner(), above.size, above.pivot);
        state.size = laid.size;
        state.pivot = place.pivot;
        state.toScreen = above.toScreen * laid.toParent;
    }
    // The node has to be an element of nodes_, as its address tells whether it is the first. The
    // nearest mask above replaces one further up, and the mask itself is not masked by its own
    // picture.
    if (&node != nodes_.data()) {
        const CanvasNode& parent = nodes_[node.parent];
        if (parent.mask) state.mask = node.parent + 1;
    }
    if (node.canvas) state.receives = node.receives;
    // Groups within each other multiply: 0.5 in 0.5 gives 0.25. Usable and touch can only be
    // switched off on the way down, not on again.
    if (node.group) {
        state.alpha *= node.group->Alpha();
        state.usable = state.usable && node.group->Usable();
        state.touch = state.touch && node.group->TakesTouches();
    }
    if (node.clips || node.mask) {
        // The pivot is the zero point of a node's own units: a size of 100 by 40 with the pivot
        // (0.5, 0) reaches from -50 to 50 and from 0 to 40.
        Rect area{-state.size.x * state.pivot.x, -state.size.y * state.pivot.y, state.size.x, state.size.y};
        Rect onScreen = AreaOnScreen(state.toScreen, area);
        state.clip = state.clipped ? Overlap(state.clip, onScreen) : onScreen;
        state.clipped = true;
    }
    return state;
}

void CanvasDrawing::At(Vec2 pixel, std::vector<SceneObject*>& found) const {
    // What is drawn last lies on top, so the walk goes backwards.
    for (std::size_t i = nodes_.size(); i-- > 0;) {
        const CanvasNode& node = nodes_[i];
        const CanvasNode::State& state = node.state;
        if (!node.graphic || !node.graphic->TakesTouches() || !node.graphic->Running()) continue;
        if (!state.touch || !state.receives || (state.clipped && !state.clip.Contains(pixel))) continue;
        if (node.graphic->Touches(state.toScreen.Inverse() * pixel)) found.push_back(&node.rect->Owner());
    }
}

// ---- The list

const OverlayList& CanvasDrawing::Draw() {
    // Kept parts hold coordinates of the former glyph sheet. This must stand before the early
    // return, as nothing else may have changed.
    if (glyphs_ != GlyphAtlas::Generation()) {
        glyphs_ = GlyphAtlas::Generation();
        MarkAll();
    }
    if (!looksChanged_) return list_;
    looksChanged_ = false;
    World::Scope scope(canvas_.InWorld());
    // A few changes are written in place, if they fit there.
    for (std::size_t i = 0; i < nodes_.size() && !assemble_; ++i)
        if (nodes_[i].redraw && !Rewrite(nodes_[i])) assemble_ = true;
    // Nodes rewritten before one failed to fit are no longer marked, so their new contents are
    // copied as kept parts; the one that failed is computed again.
    if (assemble_) Assemble();
    ++list_.version;
    return list_;
}

void CanvasDrawing::FillScratch(const CanvasNode& node) {
    const CanvasNode::State& state = node.state;
    const Graphic* graphic = node.graphic;
    scratch_.area = {-state.size.x * state.pivot.x, -state.size.y * state.pivot.y, state.size.x,
                     state.size.y};
    scratch_.toScreen = state.toScreen;
    constexpr float Endless = 1e9f;
    scratch_.seen = state.clipped ? AreaOnScreen(state.toScreen.Inverse(), state.clip)
                                  : Rect{-Endless, -Endless, 2 * Endless, 2 * Endless};
    try {
        std::uint32_t glyphs = GlyphAtlas::Generation();
        graphic->Fill(scratch_);
        // Coordinates from before the change belong to the old sheet, so the graphic is filled
        // once more. Since glyphs_ keeps the older number, the next Draw marks all other parts,
        // too.
        if (glyphs != GlyphAtlas::Generation()) {  // a new sheet in the middle of a text
            scratch_.Clear();
            graphic->Fill(scratch_);
        }
    } catch (const std::exception& error) {
        Log::Exception("ZOMOBILE_CANVAS", error);
        // After an error the node shows nothing and its effects are skipped, while the other nodes
        // are still drawn.
        return scratch_.Clear();
    }
    if (node.hasEffects)
        for (Component* component : graphic->Owner().Components())
            if (auto* effect = kinds::CastComponent<GraphicEffect>(component); effect && effect->Running())
                effect->Apply(scratch_);
}

void CanvasDrawing::MaskScratch(const CanvasNode& mask, OverlayBatch& look) {
    auto* image = kinds::CastComponent<Image>(mask.graphic);
    // Without a sprite the look gets no mask picture, and only the clip of the mask's area
    // remains.
    if (!image || !image->GetSprite()) return;
    look.mask = image->GetSprite()->Picture();
    Rect uv = image->GetSprite()->Uv();
    Flat toMask = mask.state.toScreen.Inverse();
    for (auto& vertex : scratch_.vertices) {
        // The share runs from 0 to 1 across the mask: at a width of 200 and a pivot of 0.5, x = 50
        // gives 0.75. With a uv from 0.2 and 0.4 wide, that becomes 0.5.
        Vec2 share = (toMask * vertex.position) / mask.state.size + mask.state.pivot;
        vertex.maskUv = uv.Min() + share * uv.Size();
    }
}

void CanvasDrawing::Compute(const CanvasNode& node, OverlayBatch& look) {
    const CanvasNode::State& state = node.state;
    const Graphic* graphic = node.graphic;
    scratch_.Clear();
    bool hidden = !graphic || !graphic->Running() || (node.mask && !node.mask->ShowsImage());
    float alpha = state.alpha * (graphic ? graphic->GetColor().a * graphic->StateColor().a : 0);
    if (hidden || alpha <= 0 || (state.clipped && (state.clip.width <= 0 || state.clip.height <= 0))) return;

    FillScratch(node);
    if (scratch_.vertices.empty()) return;

    look.texture = scratch_.texture;
    look.material = graphic->GetMaterial();
    // Plain areas take one point of the glyph sheet for all their vertices, so that they can share
    // a batch with texts.
    if (!look.texture && !look.material) {
        look.texture = GlyphAtlas::Sheet();
        for (auto& vertex : scratch_.vertices) vertex.uv = GlyphAtlas::White();
    }
    if (state.clipped) look.clip = state.clip;

    const Color tint = graphic->StateColor() * Color(1, 1, 1, state.alpha);
    Vec2 low(1e9f), high(-1e9f);
    for (auto& vertex : scratch_.vertices) {
        vertex.position = state.toScreen * vertex.position;
        vertex.color *= tint;
        low = glm::min(low, vertex.position);
        high = glm::max(high, vertex.position);
    }
    Vec2 clipEnd = state.clip.Max();
    // What lies wholly outside its clip, or only touches its edge, is emptied and so needs no room
    // in the list.
    if (state.clipped &&
        (high.x <= state.clip.x || high.y <= state.clip.y || low.x >= clipEnd.x || low.y >= clipEnd.y))
        return scratch_.Clear();

    // The mask's coordinates are found from pixels, so this has to follow the transform above.
    if (state.mask != 0) MaskScratch(nodes_[state.mask - 1], look);
}

static bool SameLook(const OverlayBatch& a, const OverlayBatch& b) {
    return a.texture == b.texture && a.mask == b.mask && a.material == b.material && a.clip == b.clip;
}

bool CanvasDrawing::Rewrite(CanvasNode& node) {
    OverlayBatch look;
    Compute(node, look);
    CanvasNode::Part& part = node.part;
    bool fits = scratch_.vertices.size() <= part.vertexRoom && scratch_.indices.size() <= part.indexRoom;
    // On failure the node stays marked, and Append computes it later. An empty result fits
    // whatever the look, as it draws nothing.
    if (!fits || (!scratch_.vertices.empty() && !SameLook(look, part.look))) return false;
    node.redraw = false;
    part.vertices = static_cast<std::uint32_t>(scratch_.vertices.size());
    for (OverlayVertex& vertex : scratch_.vertices) vertex.picture = part.picture;
    std::copy(scratch_.vertices.begin(), scratch_.vertices.end(), list_.vertices.begin() + part.vertex);
    auto at = list_.indices.begin() + part.index;
    for (std::uint32_t index : scratch_.indices) *at++ = part.vertex + index;
    // The rest of its room holds triangles without an area.
    std::fill(at, list_.indices.begin() + part.index + part.indexRoom, part.vertex);
    return true;
}

void CanvasDrawing::Assemble() {
    assemble_ = false;
    // The former arrays become the source from which KeepPart copies.
    std::swap(list_.vertices, oldVertices_);
    std::swap(list_.indices, oldIndices_);
    list_.vertices.clear();
    list_.indices.clear();
    list_.batches.clear();
    for (CanvasNode& node : nodes_) {
        if (node.redraw)
            Append(node);
        else
            KeepPart(node);
        // A part without room would only split a batch in two.
        if (node.part.indexRoom > 0) JoinBatch(node.part);
    }
}

void CanvasDrawing::Append(CanvasNode& node) {
    node.redraw = false;
    node.part = {};
    Compute(node, node.part.look);
    CanvasNode::Part& part = node.part;
    part.vertex = static_cast<std::uint32_t>(list_.vertices.size());
    part.index = static_cast<std::uint32_t>(list_.indices.size());
    // Texts get room for a few more letters.
    constexpr std::uint32_t Quad = 4, QuadIndices = 6, MoreLetters = 4;
    auto vertices = static_cast<std::uint32_t>(scratch_.vertices.size());
    auto indices = static_cast<std::uint32_t>(scratch_.indices.size());
    // Ten letters have 40 vertices: 10 / 4 + 4 makes 6 more, so there is room for 64 vertices and
    // 96 indices. A single quad gets no spare room.
    std::uint32_t more = vertices > Quad ? vertices / Quad / 4 + MoreLetters : 0;
    part.vertices = vertices;
    part.vertexRoom = vertices + more * Quad;
    part.indexRoom = indices + more * QuadIndices;

    list_.vertices.insert(list_.vertices.end(), scratch_.vertices.begin(), scratch_.vertices.end());
    list_.vertices.resize(part.vertex + part.vertexRoom);
    for (std::uint32_t index : scratch_.indices) list_.indices.push_back(part.vertex + index);
    // Spare indices all name the part's first vertex, so their triangles have no area.
    list_.indices.resize(part.index + part.indexRoom, part.vertex);
}

void CanvasDrawing::KeepPart(CanvasNode& node) {
    CanvasNode::Part& part = node.part;
    auto vertex = static_cast<std::uint32_t>(list_.vertices.size());
    auto index = static_cast<std::uint32_t>(list_.indices.size());
    auto from = oldVertices_.begin() + part.vertex;
    list_.vertices.insert(list_.vertices.end(), from, from + part.vertexRoom);
    // Indices count from the start of the whole list, so they move along with the part: 45 in a
    // part that goes from 40 to 52 becomes 57.
    for (std::uint32_t i = 0; i < part.indexRoom; ++i)
        list_.indices.push_back(oldIndices_[part.index + i] - part.vertex + vertex);
    part.vertex = vertex;
    part.index = index;
}

/// The number that a look's texture has or gets in a batch; none when it needs a batch of its own.
static std::optional<std::size_t> PictureIn(OverlayBatch& batch, const OverlayBatch& look) {
    if (SameLook(batch, look)) return 0;
    if (batch.material || look.material || batch.mask != look.mask || batch.clip != look.clip) return {};
    // What is not drawn anew may have lost its texture since.
    if (!batch.texture || !look.texture || batch.texture->Filmed() || look.texture->Filmed()) return {};
    const std::size_t known = std::ranges::find(batch.others, look.texture) - batch.others.begin();
    // A texture not found in a full list gives the list's size, which is the limit, so a new batch
    // begins.
    if (known == OverlayBatch::MostOthers) return {};
    if (known == batch.others.size()) batch.others.push_back(look.texture);
    // Number 0 is the batch's own texture, so the others count from 1.
    return known + 1;
}

void CanvasDrawing::JoinBatch(CanvasNode::Part& part) {
    auto& batches = list_.batches;
    // Only the last batch is asked, since joining an earlier one would change the order of
    // drawing.
    const auto picture = batches.empty() ? std::nullopt : PictureIn(batches.back(), part.look);
    if (!picture) {
        batches.push_back(part.look);
        batches.back().firstIndex = part.index;
    }
    // Kept parts get their number anew as well, because they may have landed in another batch than
    // before.
    part.picture = float(picture.value_or(0));
    for (OverlayVertex& vertex : std::span(list_.vertices).subspan(part.vertex, part.vertices))
        vertex.picture = part.picture;
    // Parts follow each other without gaps, so the batch reaches from its first index to the end
    // of this part's room.
    batches.back().indexCount = part.index + part.indexRoom - batches.back().firstIndex;
}

}  // namespace Engine
}  // namespace ZoMobile
