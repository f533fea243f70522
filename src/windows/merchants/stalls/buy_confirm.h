#pragma once

#include "ui/window_frame.h"

namespace ZoMobile {

/// Asks before a purchase from a stall. It needs nothing of the content, and paints its own art.
class ZoMerchantBuyConfirm {
public:
    explicit ZoMerchantBuyConfirm(float maxScale);

    void Show(std::uint32_t itemId, std::string name, std::uint64_t unitPrice, int count, bool cash,
              std::function<void()> confirm);
    bool Visible() const { return frame_.Visible(); }
    void Hide() { Close(false); }
    void Close(bool ok);

private:
    void Build(UiRect& window);

    WindowFrame frame_;
    Ref<Image> icon_;
    Ref<Label> name_, unit_, total_, question_;
    std::function<void()> confirm_;
};

}  // namespace ZoMobile
