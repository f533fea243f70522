/*
 * Builds a window's view on demand, shows and hides it, and keeps it fitted to the screen. View
 * makes the layout and adds a fitting component to its root; ShowAt activates that root, passes it
 * the anchor and offset and, if the window was hidden, lets the component hold it back until its
 * pictures are ready. After that OnFrame fits it again each frame. A view whose scene object is
 * gone is dropped and built anew by the next View.
 */
#include "ui/window_frame.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "engine/canvas/cover.h"
#include "engine/canvas/elements.h"
#include "engine/canvas/safe_area.h"
#include "engine/draw/renderers/sprite.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"

namespace ZoMobile {

/// Keeps a window as large as it may be, and all of it on the screen.
struct WindowFitting final : Component {
    float maxScale = 1;
    bool inSafeArea = true;
    std::function<void(UiRect&, Vec2)> ownFit;

    void Put(Vec2 anchor, Vec2 offset) {
        anchor_ = anchor;
        UiRect& window = *UiRect::Of(Owner());
        window.SetPlace(Place::At(anchor, offset, window.GetPlace().size));
        anchoredAt_ = anchor;
        // No real room is negative, so the next Fit takes this for a change and calls ownFit again
        // even on an unchanged screen.
        room_ = Vec2(-1);
        Fit();
    }

    /// Unseen until its pictures are decoded, so that no frame waits for them.
    void AwaitPictures() {
        // At the first opening both are null and the test passes; later it passes while the group
        // is the one made here. A window with a group of its own is shown at once, since its alpha
        // is not ours to set.
        if (!WindowFrame::AwaitsPictures || Owner().Get<UiGroup>() != unseen_.Get()) return;
        const bool complete = PicturesComplete();
        if (!complete && !unseen_) {
            unseen_ = &Owner().Add<UiGroup>();
            shield_ = &AddImage(*this, "Unseen", Place::Fill(), {.color = Color(0), .touch = true});
        }
        if (unseen_) SetSeen(complete);
        // Making it may have taken much of this frame.
        seenAt_ = Clock::RealSeconds() + MostSeconds;
    }

    void OnFrame() override {
        // Alpha 0 means that it is still held back. A picture that never completes delays the
        // window until seenAt_ at the latest.
        if (unseen_ && unseen_->Alpha() == 0 && (PicturesComplete() || Clock::RealSeconds() >= seenAt_))
            SetSeen(true);
        Fit();
    }

private:
    static constexpr double MostSeconds = 0.4;

    /// A finger that comes down before the player sees the window does not mean what is in it.
    void SetSeen(bool seen) {
        unseen_->SetAlpha(seen ? 1 : 0);
        shield_->Owner().SetActive(!seen);
        shield_->Owner().SetSiblingIndex(-1);
    }

    bool PicturesComplete() const {
        // An image without a sprite or picture has nothing to wait for and counts as complete.
        return std::ranges::all_of(Owner().AllBelow<Image>(), [](const Image* image) {
            const Ref<Sprite>& sprite = image->GetSprite();
            return !sprite || !sprite->Picture() || sprite->Picture()->Complete();
        });
    }

    void Fit() {
        constexpr Vec2 Margins(16);
        UiRect& window = *UiRect::Of(Owner());
        const Place area = inSafeArea ? SafeAreaPlace() : Place::Fill();
        // The anchor is meant within the area: if that spans 0.1 to 1 across, share is 0.9 and an
        // anchor of 0.5 becomes 0.1 + 0.5 * 0.9 = 0.55.
        const Vec2 share = area.anchorMax - area.anchorMin, anchor = area.anchorMin + anchor_ * share;
        const Vec2 room = UiRect::Of(*Owner().Parent())->Size() * share;
        // Moves the window only while it still has the anchor that was set here; a place given to
        // it by other code since then stays.
        if (Place place = window.GetPlace(); anchor != anchoredAt_ && place.anchorMin == anchoredAt_) {
            place.anchorMin = place.anchorMax = anchoredAt_ = anchor;
            window.SetPlace(place);
        }
        if (ownFit) {
            if (std::exchange(room_, room) != room) ownFit(window, room);
            return;
        }
        // The tighter side decides: a room of 816 x 616 and a window of 1000 x 500 give 0.8 and
        // 1.2, so with a maxScale of 1 the scale is 0.8.
        const Vec2 most = (room - Margins) / window.Size();
        const float scale = std::min({maxScale, most.x, most.y});
        if (scale != Owner().LocalScale().x) window.SetScale(scale);
    }

    // The anchor asked for, the one last written to the window, and the room last given to ownFit.
    Vec2 anchor_{0.5f}, anchoredAt_{0.5f}, room_{-1};
    Ref<UiGroup> unseen_;
    Ref<Image> shield_;
    double seenAt_ = 0;
};

static std::unique_ptr<LayoutView> MakeView(const WindowLayout& layout, Canvas& canvas) {
    const std::string& resource = layout.resource;
    try {
        // The style's folder keeps its slash: "a/b/shop" gives "a/b/". Without a slash, rfind
        // returns npos, npos + 1 wraps to 0 and the folder is empty.
        if (!resource.empty())
            return std::make_unique<LayoutView>(
                resource, canvas,
                layout.style.value_or(LayoutStyle{.textures = resource.substr(0, resource.rfind('/') + 1),
                                                  .mayLackPictures = layout.mayLackPictures}));
    } catch (const DataError& error) {
        if (!layout.mayLackLayout) throw;
        Log::Warn("{}: {}: {}", layout.tag, resource, error.what());
    }
    return std::make_unique<LayoutView>(layout.size, canvas);
}

// Made at the first call, so a frame that is itself a static object can register whatever the
// order of initialization.
static std::vector<WindowFrame*>& Frames() {
    static auto& frames = *new std::vector<WindowFrame*>;  // outlives windows that end with the process
    return frames;
}

const std::vector<WindowFrame*>& WindowFrame::All() { return Frames(); }

WindowFrame::WindowFrame(WindowLayout layout, std::function<void(LayoutView&)> build)
    : layout_(std::move(layout)), build_(std::move(build)) {
    Frames().push_back(this);
}

WindowFrame::~WindowFrame() { std::erase(Frames(), this); }

LayoutView* WindowFrame::View() {
    if (view_ && view_->Object()) return view_.get();
    view_ = nullptr;
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) return nullptr;
    try {
        auto view = MakeView(layout_, *canvas);
        SceneObject& root = view->Root().Owner();
        if (!layout_.resource.empty()) root.SetName(layout_.resource.substr(layout_.resource.rfind('/') + 1));
        Image& backdrop = root.Add<Image>();
        backdrop.SetColor(Color(0));
        backdrop.SetTakesTouches(true);
        ZoUiCanvas::PlaceWindowAboveHotbar(view->Root(), layout_.order);
        // A touchScale of 0 means that none was set, and maxScale then holds on touch screens too.
        bool touch = ZoTouchUi::Active() && layout_.touchScale > 0;
        auto& fitting = root.Add<WindowFitting>();
        fitting.maxScale = touch ? layout_.touchScale : layout_.maxScale;
        fitting.inSafeArea = layout_.inSafeArea;
        fitting.ownFit = layout_.fit;
        if (build_) build_(*view);
        root.SetActive(false);
        // Stored only once everything has succeeded. An exception before this destroys the
        // half-made view and leaves view_ null, so the next call tries again.
        view_ = std::move(view);
    } catch (const std::exception& error) {
        const std::string_view what = error.what();
        const bool named = what.starts_with(layout_.resource);
        Log::Error("{}: {}{}", layout_.tag, named ? "" : layout_.resource + ": ", what);
    }
    return view_.get();
}

bool WindowFrame::Visible() const { return view_ && view_->Object() && view_->Object()->Active(); }

bool WindowFrame::Show() { return ShowAt(layout_.anchor, layout_.offset); }
bool WindowFrame::Show(Vec2 offset) { return ShowAt(layout_.anchor, offset); }

bool WindowFrame::ShowAt(Vec2 anchor, Vec2 offset) {
    if (!View()) return false;
    UiRect& root = view_->Root();
    auto& fitting = *root.Owner().Get<WindowFitting>();
    // Must be read before the root is activated. A window that is already open is only moved, and
    // does not vanish again to await pictures.
    const bool opens = !root.Owner().Active();
    root.Owner().SetActive(true);
    root.Owner().SetSiblingIndex(-1);
    fitting.Put(anchor, offset);
    if (opens) fitting.AwaitPictures();
    return true;
}

void WindowFrame::Hide() {
    if (view_ && view_->Object()) view_->Object()->SetActive(false);
}

void WindowFrame::Crop(float height) {
    if (!View()) return;
    view_->Root().SetHeight(height);
    view_->Root().Owner().GetOrAdd<Clip>();
}

void WindowFrame::Check(std::string_view id, bool on) {
    if (view_) view_->Check(id, on);
}

void WindowFrame::PriceText(std::string_view id, std::optional<std::uint64_t> price, bool cash) {
    constexpr Color Cash = Rgb(0xFFF2AB), Gold = Color(1);
    constexpr std::uint64_t Long = 1'000'000;
    auto* label = view_ ? view_->Get<Label>(id) : nullptr;
    // Does not make the window: before View has succeeded there is no label and the price is not
    // kept.
    if (!label) return;
    if (!price) return label->SetText("");
    // 999,999 is still written in full, 1,000,000 is shortened; below that limit the cast to a
    // signed number cannot overflow.
    label->SetText(*price < Long ? Grouped(static_cast<std::int64_t>(*price)) : Shortened(*price));
    label->SetColor(cash ? Cash : Gold);
}

}  // namespace ZoMobile
