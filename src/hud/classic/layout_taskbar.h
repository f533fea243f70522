#pragma once

#include <map>

#include "engine/canvas/elements.h"
#include "hud/state/sliding_fill.h"
#include "hud/taskbar/bottom_hud.h"
#include "hud/taskbar/taskbar_menu.h"
#include "ui/layout/uif.h"
#include "ui/taskbar.h"

namespace ZoMobile {

/// The taskbar as a classic layout tells it, for when the picture of the usual one cannot be read. Its nodes
/// stand in three groups: at the left, in the middle and at the right of the screen.
class LayoutTaskbar final : public ZoTaskbar {
public:
    void OnCreated() override;
    void OnFrame() override;

private:
    using Node = ZoUif::Node;
    /// The layout is 1280 wide and ends at 108.
    static constexpr int ZoScreenWidth = 1280, ZoBottom = 108;
    struct Group {
        Ref<UiRect> rect;
        int extent = 0;  ///< how far its nodes reach from its anchor
    };

    // Following; layout_taskbar.cpp.
    void Bind(TarrowOnlineSession& session) override;
    void ApplyScale();
    void SetExp(std::int64_t now, std::int64_t most, bool atOnce);
    void RefreshSeed(int nation);
    void HideUiMenu();

    // Building; layout_taskbar_nodes.cpp. `origin` is the x of the layout at which the parent stands.
    void BuildAll(const Node& layout, UiRect& root);
    void Build(const Node& node, Parent parent, int origin);
    static Place PlaceOf(const Node& node, int origin);
    Ref<Sprite> CreateSprite(const Node* node);
    Image* CreateImage(const Node* node, Parent parent, int origin);
    Label& CreateText(const Node& node, Parent parent, int origin);
    Image* CreateProgress(const Node& node, Parent parent, int origin);
    Button& CreateButton(const Node& node, Parent parent, int origin);
    void BindButton(const Node& node, Button& button);
    void CreateAlphaScroll(const Node& node, Parent parent, int origin);
    void AddNpLabel();

    Ref<Canvas> canvas_;
    Group left_, center_, right_;
    std::vector<int> buttonHeights_;
    std::map<std::string, Ref<Texture>> textures_;
    Ref<Image> backboard_;
    ZoUif::Area backboardRect_;
    SlidingFill expBar_;
    Ref<Label> expText_, npText_;
    Ref<SceneObject> uiMenu_, seedAurenth_, seedDorvak_;
    Ref<Slider> alphaSlider_;
    TaskbarMenu menu_;
    BottomHud bottomHud_;
    float appliedWidth_ = -1;
    Rect appliedSafeArea_;
};

}  // namespace ZoMobile
