#pragma once

#include <array>

#include "ui/window.h"

namespace ZoMobile {

/// Asks for the text and the colour of the own name tag.
class ZoTagChangeWindow final : public ZoWindow {
public:
    ZoTagChangeWindow();

private:
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { Close(); }
    void Build(LayoutView& view) override;
    void SelectColor(std::size_t swatch);
    void RefreshPreview();
    void Confirm();

    Ref<InputField> input_;
    Ref<Label> preview_;
    std::array<Ref<Image>, 12> swatchFrames_;
    std::uint32_t color_ = 0xFFFFFF;
};

}  // namespace ZoMobile
