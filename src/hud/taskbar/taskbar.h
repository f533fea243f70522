#pragma once

#include "hud/state/sliding_fill.h"
#include "hud/taskbar/bottom_hud.h"
#include "hud/taskbar/taskbar_menu.h"
#include "ui/taskbar.h"

namespace ZoMobile {

inline namespace Engine {
class Canvas;
class Label;
class Sprite;
}  // namespace Engine

/// Buttons for the game's windows along the bottom of the screen, with experience, frame rate and the time of
/// day between them. Its picture is cut into pieces, of which only the middle ones stretch.
class WorldTaskbar final : public ZoTaskbar {
public:
    void OnCreated() override;
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;

    void Build(Canvas& canvas);
    UiRect& AddPiece(const char* name, const Ref<Sprite>& sprite, float width, float row = 0,
                     float height = 50);
    void AddButtons();
    /// Fits the pieces to the screen.
    void Arrange();
    void ShowExperience(std::int64_t now, std::int64_t most, bool atOnce);
    void ShowFigures();

    Ref<Canvas> canvas_;
    Ref<UiRect> strip_, left_, leftOrnament_, rightOrnament_, right_, fill_;
    BottomHud bottomHud_;
    SlidingFill experience_;
    Ref<Label> experienceText_;
    TaskbarMenu menu_;
    Vec2 arrangedFor_{0};
    Rect safeArea_;
    float frameRate_ = 60;
    double figuresAt_ = 0;
};

}  // namespace ZoMobile
