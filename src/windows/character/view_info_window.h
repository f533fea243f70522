#pragma once

#include <array>

#include "base/bytes.h"
#include "ui/items/item_tooltip.h"
#include "ui/window.h"

namespace ZoMobile {

/// Another player's sheet, equipment and bag. It asks for nothing itself.
class ZoViewInfoWindow final : public ZoWindow {
public:
    static constexpr int Slots = 42;

    /// Shows the server's preview in the current client's window; false when that cannot be read or shown.
    static bool Show(ByteSpan payload);

    ZoViewInfoWindow();

private:
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { Close(); }
    void Build(LayoutView& view) override;
    void OnClosed() override { tooltip_.Hide(); }

    /// Throws ShortRead before anything is changed.
    void Read(ByteSpan payload);
    void ShowPerks(bool show);
    void FillPerks();

    std::array<ZoItemSlot, Slots> items_;
    std::array<Ref<MerchantSlot>, Slots> slots_;
    std::array<Ref<Label>, Slots> counts_;
    std::vector<std::uint16_t> perkPoints_;
    float fullWidth_ = 0;
    ZoItemTooltipWindow tooltip_;
};

}  // namespace ZoMobile
