#pragma once

#include <memory>
#include <string>

#include "engine/canvas/scroll_view.h"

namespace ZoMobile {

class LayoutView;

/// The list of further windows that opens above the taskbar.
class TaskbarMenu {
public:
    TaskbarMenu();
    ~TaskbarMenu();

    /// It stands on this piece of the bar, and is as large as the bar is drawn.
    void Toggle(UiRect& piece);
    void Close();
    /// The bar or the screen has got another size.
    void Fit();

private:
    void Build(UiRect& piece);
    void Choose(const std::string& id);

    Ref<ScrollView> list_;
    std::unique_ptr<LayoutView> view_;
};

}  // namespace ZoMobile
