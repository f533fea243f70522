#pragma once

#include <optional>

#include "core/session_follower.h"
#include "session/self/zones.h"
#include "ui/layout/uif.h"
#include "ui/window_frame.h"

namespace ZoMobile {

/// Where a gate leads to; or, in the same panel, why the journey failed.
class ZoWarpWindow final : public SessionFollower {
public:
    ZoWarpWindow();

    /// Asks the gate for its list, unless the window is open.
    void Open(std::uint16_t eventId, std::uint16_t npcId);
    void ShowMessage(const std::string& message);
    bool IsOpen() const { return frame_.Visible(); }

private:
    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view);
    void Show(const std::vector<WarpDestination>& destinations);
    void Render();
    void Confirm();

    const ZoUif::Node* Node(std::string_view id) const;
    Place PlaceOf(std::string_view id, Rect fallback) const;
    ImageStyle LookOf(std::string_view buttonId) const;
    TextStyle Letters(float size, Color color) const;
    void AddText(std::string name, Rect fallback, float size, std::string text);
    void AddChoice(std::string name, const Place& place, float size, std::string caption,
                   const ImageStyle& look, std::function<void()> click);
    void AddClose();

    WindowFrame frame_;
    std::optional<ZoUif::Node> layout_;
    Ref<UiRect> content_;
    float scale_ = 1;
    std::uint16_t gateId_ = 0;
    std::vector<WarpDestination> destinations_;
    int selected_ = -1, page_ = 0;
};

}  // namespace ZoMobile
