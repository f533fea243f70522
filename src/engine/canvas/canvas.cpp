/*
 * Keeps the list of enabled canvases, sorts them from back to front and draws them at the end of
 * the frame. InOrder is the centre: it refreshes each shown root, gathers the canvases inside it
 * that have an order of their own, and sorts all by number, then by place in the tree.
 * DrawCanvases and Drawing both go through it, since lists are drawn from refreshed state. Changes
 * elsewhere only mark a CanvasDrawing, which does the work when next refreshed or drawn.
 */
#include "engine/canvas/canvas.h"

#include <algorithm>
#include <cmath>

#include "base/measuring/timing.h"
#include "engine/canvas/canvas_drawing.h"
#include "engine/canvas/over_keyboard.h"
#include "engine/canvas/pointer.h"
#include "engine/draw/graphics.h"
#include "engine/platform/device.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/scene.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// Never destroyed, so a canvas that goes while the process exits can still take itself off the
// list.
std::vector<Ref<Canvas>>& EnabledCanvases() {
    static auto& all = *new std::vector<Ref<Canvas>>;
    return all;
}

template <class List, class Item>
auto PlaceIn(const List& list, const Item& item) {
    return std::find(list.begin(), list.end(), item) - list.begin();
}

int Depth(const SceneObject* object) {
    int depth = 0;
    for (; object->Parent(); object = object->Parent()) ++depth;
    return depth;
}

/// Whether one object comes before another in the whole tree; parents before children.
bool Before(const SceneObject* a, const SceneObject* b) {
    int depthA = Depth(a), depthB = Depth(b);
    const SceneObject *highA = a, *highB = b;
    // Lifts the deeper object to the other's level: with depths 3 and 1, highA climbs two steps.
    for (int i = depthA; i > depthB; --i) highA = highA->Parent();
    for (int i = depthB; i > depthA; --i) highB = highB->Parent();
    // One stands above the other, or both are the same; equal depths then give false, as std::sort
    // demands.
    if (highA == highB) return depthA < depthB;
    // Ends at two siblings, or at two roots, whose parents are both null.
    while (highA->Parent() != highB->Parent()) {
        highA = highA->Parent();
        highB = highB->Parent();
    }
    if (highA->Parent() || &highA->InScene() == &highB->InScene())
        return highA->SiblingIndex() < highB->SiblingIndex();
    // Roots of different scenes have no common siblings, so the places of their worlds decide,
    // then those of their scenes.
    World &worldA = highA->InWorld(), &worldB = highB->InWorld();
    if (&worldA != &worldB) return PlaceIn(World::All(), &worldA) < PlaceIn(World::All(), &worldB);
    return PlaceIn(worldA.Scenes(), &highA->InScene()) < PlaceIn(worldA.Scenes(), &highB->InScene());
}

}  // namespace

Canvas::Canvas() : drawing_(std::make_unique<CanvasDrawing>(*this)) {}
// Defined here because the header only declares CanvasDrawing, which unique_ptr must know in full
// to delete it.
Canvas::~Canvas() = default;

Canvas& Canvas::Make(std::string name, int order, const CanvasScaling& scaling) {
    SceneObject& object = SceneObject::Make(std::move(name));
    object.Add<UiRect>();
    auto& canvas = object.Add<Canvas>();
    canvas.order_ = order;
    canvas.scaling_ = scaling;
    object.Add<InputReceiver>();
    return canvas;
}

// ---- Order

bool Canvas::IsRoot() const {
    const SceneObject* above = Owner().Parent();
    return !above || !above->GetAbove<Canvas>(Among::All);
}

Canvas& Canvas::Root() const {
    auto* root = const_cast<Canvas*>(this);
    while (const SceneObject* above = root->Owner().Parent()) {
        auto* next = above->GetAbove<Canvas>(Among::All);
        if (!next) break;
        root = next;
    }
    return *root;
}

// An order of 0 that was set counts as its own; only a missing one is taken from the canvas above.
int Canvas::Order() const {
    if (order_ || IsRoot()) return order_.value_or(0);
    return Owner().Parent()->GetAbove<Canvas>(Among::All)->Order();
}

void Canvas::SetOrder(int order) {
    bool isNew = !order_;
    order_ = order;
    // A later call needs no mark, as InOrder reads the number afresh each time.
    if (!isNew || IsRoot()) return;
    // From now on it draws its elements itself.
    if (UiRect* rect = UiRect::Of(Owner())) rect->Release();
    Changed(Change::Tree);
}

void Canvas::OnEnabled() {
    CanvasPart::OnEnabled();
    EnabledCanvases().emplace_back(this);
    TellAbove();
}
void Canvas::OnDisabled() {
    CanvasPart::OnDisabled();
    std::erase(EnabledCanvases(), this);
    TellAbove();
}

/// The canvas around this one keeps a list of those on it.
void Canvas::TellAbove() const {
    const SceneObject* above = Owner().Parent();
    if (const auto* around = above ? above->GetAbove<Canvas>(Among::All) : nullptr)
        around->drawing_->MarkTree();
}

// The buffers are reused, so the returned list holds only until the next call.
const std::vector<Canvas*>& Canvas::InOrder() {
    struct Entry {
        Canvas* canvas;
        int order;
    };
    static std::vector<Entry> entries;
    static std::vector<Canvas*> ordered;
    entries.clear();
    ordered.clear();
    for (std::size_t i = 0; i < EnabledCanvases().size(); ++i) {
        Canvas* canvas = EnabledCanvases()[i].Get();
        if (!canvas || !canvas->InWorld().Shown() || !canvas->IsRoot()) continue;
        std::size_t at = entries.size();
        entries.push_back({canvas, canvas->Order()});
        Laid screen = canvas->OnScreen();
        // Must come before the loop below, which reads the inner canvases that this brings up to
        // date.
        canvas->drawing_->Refresh({.size = screen.size, .toScreen = screen.toParent});
        // The list grows while it is walked, so canvases within inner ones are found too: a root
        // adds A, and A then adds B.
        for (; at < entries.size(); ++at)
            for (const auto& inner : entries[at].canvas->drawing_->InnerCanvases())
                entries.push_back({inner.canvas, inner.canvas->Order()});
    }
    auto before = [](const Entry& a, const Entry& b) {
        return a.order != b.order ? a.order < b.order : Before(&a.canvas->Owner(), &b.canvas->Owner());
    };
    std::sort(entries.begin(), entries.end(), before);
    for (const Entry& entry : entries) ordered.push_back(entry.canvas);
    return ordered;
}

// ---- Size

void Canvas::SetScaling(const CanvasScaling& scaling) { scaling_ = scaling; }

float Canvas::Factor() const {
    const CanvasScaling& scaling = Root().scaling_;
    if (scaling.reference.x <= 0 || scaling.reference.y <= 0) return scaling.factor;
    // At least one pixel each way, because the logarithm of 0 has no finite value.
    Vec2 ratio = glm::max(Device::Current().screenSize, Vec2(1)) / scaling.reference;
    // Blends the logarithms, so that doubling and halving weigh the same. Ratios of 4 and 1 with
    // match 0.5 give 2, where a plain mean would give 2.5.
    return std::exp2(std::lerp(std::log2(ratio.x), std::log2(ratio.y), scaling.match));
}

Laid Canvas::OnScreen() const {
    Vec2 screen = Device::Current().screenSize;
    float factor = Factor();
    // The origin is the middle of the screen. At 1920 by 1080 and factor 2 the canvas is 960 by
    // 540 units, and its point (1, 0) lies at pixel (962, 540).
    return {screen / factor, {{factor, 0}, {0, factor}, screen / 2.0f}};
}

Rect Canvas::SafeArea() const {
    return AreaOnScreen(Rectangle().ToScreen().Inverse(), Device::Current().SafeArea());
}

// ---- Drawing

const OverlayList& Canvas::Drawing() {
    // Called for its refreshing alone; the order is not used here.
    InOrder();
    return drawing_->Draw();
}

void Canvas::RedrawAll() {
    for (const auto& canvas : EnabledCanvases())
        if (canvas) canvas->drawing_->MarkAll();
}

void Canvas::Join(CanvasNode& node) { node.canvas = this; }

// A disabled receiver reports false, so the canvas stays visible without taking input.
void InputReceiver::Join(CanvasNode& node) { node.receives = Enabled(); }

void StartCanvases() {
    RegisterCanvasTypes();
    CanvasInput::Reset();
    FrameLoop::Hook(FramePhase::Input, [] { CanvasInput::OnFrameInput(); });
    FrameLoop::Hook(FramePhase::Draw, [] {
        KeepOverKeyboard();
        DrawCanvases();
    });
}

void DrawCanvases() {
    // Covers the whole pass, ordering and submission included, while the inner measure covers only
    // the building of each canvas's list.
    const auto prepared = ZoRuntimeTiming::Measure(FrameMarker::CanvasPrepare);
    auto batched = [](CanvasDrawing& drawing) -> const OverlayList& {
        const auto measured = ZoRuntimeTiming::Measure(FrameMarker::CanvasBatch);
        return drawing.Draw();
    };
    for (Canvas* canvas : Canvas::InOrder()) Graphics::Draw(batched(*canvas->drawing_));
}

}  // namespace Engine
}  // namespace ZoMobile
