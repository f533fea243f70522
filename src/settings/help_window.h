#pragma once

#include <vector>

#include "ui/window.h"

namespace ZoMobile {

/// The classic window of help and options. Of its layout only five pages of options are used; every change
/// counts at once.
class ZoSeedHelperWindow final : public ZoWindow {
public:
    /// What its button for quests does.
    static inline void (*ToggleJournal)() = nullptr;

    ZoSeedHelperWindow();

private:
    /// What a slider stands for.
    struct Scale {
        const char* id;
        float lowest, highest, step;
        float (*get)();
        void (*set)(float);
    };

    void Bind(TarrowOnlineSession&) override {}
    void Build(LayoutView& view) override;
    void OnOpened() override { ShowPage(page_); }
    void OnClosed() override;

    void BuildMenu(LayoutView& view);
    void BindSlider(LayoutView& view, const Scale& scale);
    void BindButtons(LayoutView& view);
    void ShowPage(std::size_t page);
    void Refresh();

    std::size_t page_ = 0;
    std::vector<Ref<SceneObject>> menuRows_;
    std::vector<std::pair<Ref<Slider>, float (*)()>> sliders_;
};

}  // namespace ZoMobile
