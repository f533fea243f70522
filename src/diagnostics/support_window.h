#pragma once

#include "ui/window.h"

namespace ZoMobile {

/// A short report to those who run the game, of a bug or of a player who uses a bot. The server does not
/// answer. Below the form stand live figures of frames and network.
class ZoSupportReportWindow final : public ZoWindow {
public:
    ZoSupportReportWindow();

    void OnFrame() override;
    void OnDisabled() override { OnClosed(); }

private:
    enum Category : std::uint8_t { Bug, Bot };

    void Bind(TarrowOnlineSession&) override {}
    void Build(LayoutView& view) override;
    void OnOpened() override;
    void OnClosed() override;
    void SelectCategory(const LayoutView& view, Category category);
    void Send();

    Ref<Label> status_, performance_;
    Category category_ = Bug;
    float nextReportAt_ = 0, nextPerformanceRefresh_ = 0;
};

}  // namespace ZoMobile
