#pragma once

#include "ui/window.h"

namespace ZoMobile {

/// Eight stored lines that a tap runs or says, and the window in which they are written.
class ZoMacroList final : public ZoWindow {
public:
    /// For the current client.
    static void ShowSetup();

    ZoMacroList();

private:
    void Bind(TarrowOnlineSession&) override {}
    void Build(LayoutView& view) override;
    void OnOpened() override;
    void BuildSetup(LayoutView& view);
    void UseMacro(int slot);

    WindowFrame setup_;
};

}  // namespace ZoMobile
