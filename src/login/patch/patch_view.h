#pragma once

#include <array>
#include <functional>
#include <string>

#include "base/async/routine.h"
#include "base/object.h"
#include "base/vectors.h"
#include "content/patch_progress.h"

namespace ZoMobile {

inline namespace Engine {
class Button;
class Canvas;
class Label;
class Material;
class SceneObject;
class UiGroup;
class UiRect;
}  // namespace Engine

/// The screen over everything while the content is brought up to date.
class ZoPatchView {
public:
    using Action = std::function<void()>;
    ZoPatchView(SceneObject& parent, Action retry);
    ~ZoPatchView();
    ZoPatchView(const ZoPatchView&) = delete;

    void SetShown(bool shown);
    void Present(const ZoPatchProgress& progress);
    /// There is a newer app. Without `later` the player has to get it.
    void ShowAppUpdate(const std::string& latest, Action download, Action later = nullptr);
    void ShowMounting();
    void ShowMountError();
    void ShowReady();
    Routine FadeOut();

private:
    class Animation;
    void BuildBehind();
    void BuildPanel();
    void BuildFigures();
    void BuildFoot();
    void Arrange();
    void Animate();
    void SetTexts(const std::string& eyebrow, const std::string& title, const std::string& operation);
    void SetFill(float part);
    void SetBusy(bool busy);
    /// What the main button does and says; none hides it.
    void Offer(Action action, const std::string& text = "Tekrar dene", Action later = nullptr);

    Action retry_;
    Ref<Canvas> canvas_;
    Ref<UiGroup> group_;
    Ref<UiRect> safe_, logo_, panel_, spinner_, fill_, sheen_, infos_, brand_;
    Ref<Label> eyebrow_, title_, percent_, operation_, session_;
    struct Figure {
        Ref<UiRect> cell;
        Ref<Label> value;
    };
    std::array<Figure, 3> figures_;  ///< size, speed, time left
    Ref<Button> main_, later_;
    Ref<Label> mainText_;
    float filled_ = 0;
    Vec2 arrangedFor_{0};
    double nextMove_ = 0;
    bool busy_ = true;
};

/// "1 dk 5 sn"; negative and unknown times are still being measured.
std::string DurationText(double seconds);

}  // namespace ZoMobile
