#pragma once

#include "ui/window.h"

namespace ZoMobile {

/// A page for each running quest: what it is about, what it wants and what it gives.
class ZoQuestViewerWindow final : public ZoWindow {
public:
    // Of the current client.
    static void ToggleJournal();
    static void ShowQuest(std::uint16_t quest);

    ZoQuestViewerWindow();

private:
    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void OpenIfAny();
    void Rebuild();
    void Refresh();
    void ShowTexts(std::uint16_t quest, std::string goalLines);
    void StackBands(int goals, int rewards);
    void Turn(int by);
    void GiveUp();

    std::vector<std::uint16_t> list_;
    int pageIndex_ = 0;
};

}  // namespace ZoMobile
