/*
 * Declares the visible side of the loading screen: it holds references to the canvas elements it
 * builds, and remembers what was last shown so that unchanged texts, colours and layout are not
 * set again.
 */
#pragma once

#include <array>
#include <string>
#include <vector>

#include "login/loading/loading_screen.h"

namespace ZoMobile {

// These must be declared within the inline namespace where the engine defines them; directly in
// ZoMobile they would name different types.
inline namespace Engine {
class Canvas;
class Image;
class Label;
class Texture;
class TextureImage;
class UiGroup;
class UiRect;
}  // namespace Engine
struct LoadingPlace;

/// How the loading screen looks.
class LoadingPicture {
public:
    explicit LoadingPicture(SceneObject& parent);

    void ShowPlace(const std::string& name, const std::string& region);
    void ShowArt(const LoadingPlace& place);
    void ShowTip();
    void ShowStatus(const std::string& status, bool failed = false);
    void ShowProgress(float progress, ZoLoadingScreen::Stage stage, bool failed);
    /// At 0 it is gone.
    void SetAlpha(float alpha);
    /// Each frame; at rest nothing moves but the art.
    void Animate(double now, bool busy);

private:
    void BuildBehind();
    void BuildPanel();
    void BuildMilestones();
    void BuildTip();
    void Arrange();

    Ref<Canvas> canvas_;
    Ref<UiGroup> group_;
    Ref<TextureImage> art_;
    Ref<UiRect> safe_, brand_, panel_, milestones_, tipBox_, fill_, sheen_, spinner_;
    Ref<Label> world_, title_, region_, status_, percent_, tip_, signature_;
    float brandAspect_ = 3;
    struct Milestone {
        Ref<Label> label;
        Ref<Image> rule;
    };
    // One for each stage before Done, in the order of the stages, whose number is the index.
    std::array<Milestone, 4> steps_;

    std::vector<Ref<Texture>> frames_;
    std::size_t frame_ = 0;
    double nextFrame_ = 0, nextMove_ = 0;
    Vec2 arrangedFor_{0};
    // No real percent is -1 and a new showing starts at Bundle, not Done, so the first
    // ShowProgress sets text and colours.
    int percentShown_ = -1;
    ZoLoadingScreen::Stage stageShown_ = ZoLoadingScreen::Stage::Done;
    bool failureShown_ = false;
};

}  // namespace ZoMobile
