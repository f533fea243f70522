#include "hud/hud_layout.h"

namespace ZoMobile {

void AddOutline(const Label& text) { text.Owner().GetOrAdd<Outline>().Set({0, 0, 0, 0.85f}, {1, -1}); }

std::unique_ptr<LayoutView> MakeHudLayout(const std::string& resource, Parent parent, float scale) {
    LayoutStyle style{.scale = Vec2(scale),
                      .cut = SpriteCut::Inset,
                      .smooth = true,
                      .mayLackPictures = true,
                      .fontScale = 1.25f * scale,
                      .smallestFont = 7};
    style.finish = [](const ZoUif::Node& node, SceneObject& object) {
        if (node.type != ZoUif::NodeType::String) return;
        auto& label = *object.Get<Label>();
        TextStyle text = label.Style();
        text.wrap = false;
        label.SetStyle(text);
        AddOutline(label);
    };
    return std::make_unique<LayoutView>(resource, parent, style);
}

void MakeBold(const LayoutPart& part, std::initializer_list<std::string_view> ids) {
    for (std::string_view id : ids)
        if (auto* label = part.Get<Label>(id)) {
            TextStyle text = label->Style();
            text.bold = true;
            label->SetStyle(text);
        }
}

}  // namespace ZoMobile
