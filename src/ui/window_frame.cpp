#include "ui/window_frame.h"

#include "base/log.h"
#include "base/numbers.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"

namespace ZoMobile {

/// Keeps a window as large as it may be, and all of it on the screen.
struct WindowFitting final : Component {
    float maxScale = 1;

    void OnFrame() override { Fit(); }
    void Fit() {
        constexpr Vec2 Margins(16);
        auto& window = *UiRect::Of(Owner());
        Vec2 room = (UiRect::Of(*Owner().Parent())->Size() - Margins) / window.Size();
        float scale = std::min({maxScale, room.x, room.y});
        if (scale != Owner().LocalScale().x) window.SetScale(scale);
    }
};

WindowFrame::WindowFrame(WindowLayout layout, std::function<void(LayoutView&)> build)
    : layout_(std::move(layout)), build_(std::move(build)) {}
WindowFrame::~WindowFrame() = default;

LayoutView* WindowFrame::View() {
    if (view_ && view_->Object()) return view_.get();
    view_ = nullptr;
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) return nullptr;
    try {
        const std::string& resource = layout_.resource;
        auto view = resource.empty()
                        ? std::make_unique<LayoutView>(layout_.size, *canvas)
                        : std::make_unique<LayoutView>(
                              resource, *canvas,
                              LayoutStyle{.textures = resource.substr(0, resource.rfind('/') + 1),
                                          .mayLackPictures = layout_.mayLackPictures});

        SceneObject& root = view->Root().Owner();
        Image& backdrop = root.Add<Image>();
        backdrop.SetColor(Color(0));
        backdrop.SetTakesTouches(true);
        ZoUiCanvas::PlaceWindowAboveHotbar(view->Root(), layout_.order);
        bool touch = ZoTouchUi::Active() && layout_.touchScale > 0;
        root.Add<WindowFitting>().maxScale = touch ? layout_.touchScale : layout_.maxScale;
        if (build_) build_(*view);
        root.SetActive(false);
        view_ = std::move(view);
    } catch (const std::exception& error) {
        Log::Error("{}: {}: {}", layout_.tag, layout_.resource, error.what());
    }
    return view_.get();
}

bool WindowFrame::Visible() const { return view_ && view_->Object() && view_->Object()->Active(); }

bool WindowFrame::Show() { return ShowAt(layout_.anchor, layout_.offset); }
bool WindowFrame::Show(Vec2 offset) { return ShowAt(layout_.anchor, offset); }

bool WindowFrame::ShowAt(Vec2 anchor, Vec2 offset) {
    if (!View()) return false;
    UiRect& root = view_->Root();
    root.SetPlace(Place::At(anchor, offset, root.GetPlace().size));
    root.Owner().SetActive(true);
    root.Owner().SetSiblingIndex(-1);
    root.Owner().Get<WindowFitting>()->Fit();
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
    if (!label) return;
    if (!price) return label->SetText("");
    label->SetText(*price < Long ? Grouped(static_cast<std::int64_t>(*price)) : Shortened(*price));
    label->SetColor(cash ? Cash : Gold);
}

}  // namespace ZoMobile
