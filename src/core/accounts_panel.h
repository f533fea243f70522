#pragma once

#include <array>
#include <string>

#include "engine/scene/component.h"

namespace ZoMobile {

inline namespace Engine {
class Button;
class Canvas;
class Image;
class Label;
class TextureImage;
class UiRect;
}  // namespace Engine
class ClientSlot;
class ZoMultiClient;

/// Over every window: the open clients with live pictures, to switch, add and close them, and a box that
/// tells of zone changes.
class ZoMultiClientPanel final : public Component {
public:
    bool OverviewVisible() const;
    void ToggleOverview();
    void HideOverview();

    void OnStarted() override;
    void OnFrame() override;

private:
    struct Card {
        Ref<Image> card;
        Ref<TextureImage> view;
        Ref<Label> label;
    };

    void BuildOverview();
    void BuildCard(std::size_t index);
    void BuildZoneBox();
    void ShowOverview(bool shown);
    void UpdateOverview(const ZoMultiClient& clients);
    void UpdateZoneBox(ZoMultiClient& clients);
    /// The second tap closes.
    void CloseTapped();
    void CopyDiagnostics();

    Ref<Canvas> canvas_;
    Ref<UiRect> safe_;
    Ref<Image> blocker_, overview_, zoneBox_;
    std::array<Card, 3> cards_;
    Ref<Label> status_, zoneTitle_, zoneMessage_;
    Ref<Button> back_, add_, retry_, closeZone_;
    float closeArmedUntil_ = 0, copiedUntil_ = 0;
    Ref<ClientSlot> closeArmed_;  ///< the client that a second tap closes
};

}  // namespace ZoMobile
