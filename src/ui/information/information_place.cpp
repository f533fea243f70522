/*
 * Decides where the information box stands and how large it is, and keeps that in the settings.
 * Dragging and resizing change the panel, then push it back onto the canvas, and only then save,
 * so that the corrected place is stored. Dock instead fits the box to the right of the chat on
 * each call. While docked_ is set, dragging and resizing do nothing and only the collapsed state
 * is still saved.
 */
#include <glm/geometric.hpp>

#include "base/numbers.h"
#include "base/settings.h"
#include "core/client_instance.h"
#include "ui/information/information_box.h"
#include "ui/layout/layout_view.h"

namespace ZoMobile {

// The same for all clients and characters. The place is that of the lower left corner, from the middle of the
// canvas's left edge.
static constexpr const char *KeyX = "ZoInfoBox.X", *KeyY = "ZoInfoBox.Y", *KeyScale = "ZoInfoBox.Scale",
                            *KeyCollapsed = "ZoInfoBox.Collapsed";
static constexpr float LeastScale = 0.6f, MostScale = 2;

void ZoInformationBox::Restore() {
    UiRect& panel = view_->Root();
    // By default the middle of the box lies 20 below that of the canvas: a height of 200 gives y =
    // -120, so it reaches from -120 to 80.
    const float x = Settings::GetFloat(KeyX, 8), y = Settings::GetFloat(KeyY, -panel.Height() / 2 - 20);
    panel.SetPlace({.anchorMin = Corner::Left,
                    .anchorMax = Corner::Left,
                    .pivot = {0, 0},
                    .position = {x, y},
                    .size = panel.Size()});
    panel.SetScale(Settings::GetFloat(KeyScale, 1));
    // The stored place may stem from a larger canvas. The scale must be set before, as it counts
    // in the size.
    KeepOnCanvas();
    if (Settings::GetInt(KeyCollapsed) == 1) Collapse(true);
}

/// Beside the chat it has a place that is not the player's choice.
void ZoInformationBox::SavePlace() const {
    Settings::SetInt(KeyCollapsed, collapsed_);
    if (docked_) return;
    const UiRect& panel = view_->Root();
    Settings::SetFloat(KeyX, panel.Position().x);
    Settings::SetFloat(KeyY, panel.Position().y);
    Settings::SetFloat(KeyScale, panel.Owner().LocalScale().x);
}

void ZoInformationBox::KeepOnCanvas() {
    UiRect& panel = view_->Root();
    const Vec2 room = panel.InCanvas()->Root().Size(), size = panel.Size() * panel.Owner().LocalScale().x;
    const Vec2 low{0, -room.y / 2};
    // On a canvas of 1280 by 720 a box of 400 by 200 may have x from 0 to 880 and y from -360 to
    // 160. For a box larger than the canvas the upper limit would fall below the lower one; the
    // inner max prevents that and keeps the lower left corner in view.
    panel.SetPosition(glm::clamp(panel.Position(), low, glm::max(low, low + room - size)));
}

void ZoInformationBox::Move(Vec2 by) {
    if (docked_) return;
    view_->Root().SetPosition(view_->Root().Position() + by);
    KeepOnCanvas();
    SavePlace();
}

void ZoInformationBox::Resize(Vec2 by) {
    if (docked_) return;
    UiRect& panel = view_->Root();
    // Dragging up or to the left enlarges: 10 each way at a height of 200 gives a factor of 1.1.
    const float factor = (by.y - by.x) / std::max(panel.Height(), 1.0f) + 1;
    panel.SetScale(Clamp(factor * panel.Owner().LocalScale().x, LeastScale, MostScale));
    KeepOnCanvas();
    SavePlace();
}

/// All but the button that opens it again is gone then.
void ZoInformationBox::Collapse(bool collapsed) {
    collapsed_ = collapsed;
    const SceneObject* lock = view_->Element("btn_msgwnd_lock");
    for (SceneObject* part : view_->Root().Owner().Children())
        if (part != lock) part->SetActive(!collapsed);
    // Otherwise the unseen surface would go on taking touches where the box was.
    surface_->SetEnabled(!collapsed);
    SavePlace();
}

// False, with nothing changed, when the chat is missing or hidden or leaves too little room beside
// it.
bool ZoInformationBox::Dock() {
    constexpr float Gap = 4, LeastDocked = 0.2f;
    if (!neighbour_ || !neighbour_->Owner().ActiveInHierarchy()) return false;
    UiRect& panel = view_->Root();
    const UiRect& canvas = panel.InCanvas()->Root().Rectangle();
    const Rect room = canvas.Area(), beside = canvas.AreaOf(neighbour_->Rectangle());
    const float left = beside.Max().x - room.x + Gap;
    // As high as the chat, unless the width left does not allow it. For a chat 300 high and a box
    // of 400 by 200 that is 1.5; if the chat ends at 800 of 1280, only 472 are left and the scale
    // is 1.18.
    const float scale =
        std::min(Clamp(beside.height / std::max(panel.Height(), 1.0f), LeastDocked, MostScale),
                 (room.width - left - Gap) / std::max(panel.Width(), 1.0f));
    if (scale < LeastDocked) return false;

    // Scale, place and colour are set only when they differ, so repeated calls beside a resting
    // chat change nothing.
    if (std::abs(panel.Owner().LocalScale().x - scale) > 1e-6f * scale) panel.SetScale(scale);
    // Measured from the middle of the left edge, like the place in Restore.
    const Vec2 place{left, beside.y - room.y - room.height / 2};
    if (glm::distance(panel.Position(), place) > 0.5f) panel.SetPosition(place);
    if (surface_->GetColor() != neighbour_->GetColor()) surface_->SetColor(neighbour_->GetColor());
    if (!std::exchange(everDocked_, true)) {
        // From now on it has the chat's ground, even when it is closed and opened again.
        for (const auto& own : std::exchange(ground_, {})) own->Destroy();
        // Set before Collapse, which saves: the docked place would otherwise overwrite the one the
        // player chose.
        docked_ = true;
        if (collapsed_) Collapse(false);
    }
    return true;
}

UiRect* ZoInformationBox::VisibleArea() {
    const auto* box = ZoClientInstance<ZoInformationBox>::Current();
    return box && box->view_ && box->view_->Root().Owner().ActiveInHierarchy() ? &box->view_->Root()
                                                                               : nullptr;
}

}  // namespace ZoMobile
