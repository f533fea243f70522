#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/canvas/elements.h"

namespace ZoMobile {

class LayoutView;

/// Stands beside a window as long as that is open, and lets the player spend points one or ten at a time. It
/// asks for its texts each frame.
class ZoQuickPointPanel final : public Component {
public:
    struct Row {
        std::function<std::string()> Label;
        std::function<void()> Plus1;
        std::function<void()> Plus10{};  ///< none: there is no such button
        std::function<bool()> CanAdd{};  ///< none: always
    };
    /// Null when the window stands on no canvas. Without `visible` the panel is there whenever the window is.
    static ZoQuickPointPanel* Create(UiRect& window, std::function<std::string()> header,
                                     std::vector<Row> rows, std::function<bool()> visible = nullptr);

    void OnAfterAnimation() override;

    /// With what is seen of it, for those who keep out of its way.
    Event<UiRect&> OnBuilt;

    ZoQuickPointPanel();
    ~ZoQuickPointPanel() override;

private:
    struct Sizes;
    float Unit() const;
    void Build();
    void BuildRow(std::size_t index, const Sizes& sizes);
    Button& AddPlus(std::string caption, Vec2 at, const Sizes& sizes, std::function<void()> add);
    /// The button of the message box, if there is one, so that both look alike.
    void FindButtonStyle();
    void Refresh();
    void StandBeside();

    Ref<UiRect> window_, box_;
    Ref<Canvas> canvas_;
    std::function<std::string()> header_;
    std::function<bool()> visible_;
    std::vector<Row> rows_;

    struct Shown {
        Ref<Label> label;
        Ref<Button> plus1, plus10;
    };
    std::vector<Shown> shown_;
    Ref<Label> headerText_;
    float builtUnit_ = -1;
    bool dismissed_ = false;
    std::unique_ptr<LayoutView> buttonStyle_;
    Ref<SceneObject> buttonTemplate_;
};

}  // namespace ZoMobile
