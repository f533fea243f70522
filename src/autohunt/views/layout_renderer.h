#pragma once

#include <map>

#include "autohunt/views/parts.h"
#include "ui/layout/uif.h"

namespace ZoMobile {

/// Makes elements of the nodes of the hunt's layouts. Their ids say what they show and do.
class GenieLayoutRenderer {
public:
    /// Some switches are as large as both of their halves in the main layout.
    GenieLayoutRenderer(ZoGenieWindow& genie, const ZoUif::Node& mainLayout, float scale)
        : genie_(genie), mainLayout_(mainLayout), scale_(scale) {}
    GenieLayoutRenderer(const GenieLayoutRenderer&) = delete;

    /// With all below it. The nodes must stay where they are.
    void DrawNode(UiRect& parent, const ZoUif::Node& node);
    /// What was drawn for a text, or for a picture or a bar's fill; null when it is not there now.
    Label* LiveLabel(std::string_view id) const;
    Image* LiveImage(const ZoUif::Node& node) const;
    /// How full a bar of the hours left is.
    float HoursShare() const;

private:
    void DrawButton(UiRect& parent, const ZoUif::Node& node);
    ZoUif::Area SwitchArea(const ZoUif::Node& node, float parentWidth) const;
    void DrawProgress(UiRect& parent, const ZoUif::Node& node);
    void DrawSlider(UiRect& parent, const ZoUif::Node& node);
    void Text(Parent parent, const std::string& name, std::string text, const ZoUif::Area& area, int size);
    std::string TextOf(std::string_view id, const std::string& ownText) const;
    Ref<Sprite> SpriteFor(const ZoUif::Node* node);
    Place PlaceOf(const ZoUif::Area& area) const;

    ZoGenieWindow& genie_;
    const ZoUif::Node& mainLayout_;
    float scale_;
    std::map<const ZoUif::Node*, Ref<Sprite>> atlasSprites_;
    std::map<const ZoUif::Node*, Ref<Image>> liveImages_;
    std::map<std::string, Ref<Label>, std::less<>> liveLabels_;
};

}  // namespace ZoMobile
