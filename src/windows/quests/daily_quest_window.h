/*
 * Declares a paged quest window whose rows and cells wrap parts of the layout, while the page and
 * the selection live here between redraws.
 */
#pragma once

#include "ui/window.h"
#include "windows/events/event_parts.h"

namespace ZoMobile {

struct ZoDailyQuest;

/// The daily quests that fit the character; for the chosen one, its hunts and rewards.
class ZoDailyQuestWindow final : public ZoWindow {
public:
    ZoDailyQuestWindow();
    void OnFrame() override;

private:
    struct Row {
        LayoutPart part;
        // Members are initialised in the order of declaration, so part must stay above those built
        // from it.
        MarkedText title{part, "txt_quest_title"}, status{part, "txt_quest_status"};
    };
    struct Cell {
        LayoutPart part;
        GroupIcon icon{part};
    };

    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void OnOpened() override { Refresh(); }
    std::vector<const ZoDailyQuest*> Fitting() const;
    void Refresh();
    static void ShowRow(const Row& row, const ZoDailyQuest& quest);
    void ShowDetails(const ZoDailyQuest& quest);

    std::vector<Row> rows_;
    std::vector<Cell> hunts_, rewards_;
    int page_ = 0;
    // Holds a quest's id, not its row; empty when none is chosen.
    std::optional<std::uint8_t> selected_;
    float nextRefresh_ = 0;
};

}  // namespace ZoMobile
