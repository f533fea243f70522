#pragma once

#include "windows/merchants/stalls/stall_desk.h"

namespace ZoMobile {

/// All that the stalls of the server offer or want, ten rows to a page.
class MarketList {
public:
    explicit MarketList(StallDesk& desk);

    void Show();
    void Hide() { frame_.Hide(); }

private:
    enum class Sort { Name, Cheapest, Dearest };
    struct Row : ZoPlayerMerchantProtocol::ListRow {
        std::string itemName;
    };

    void Build(LayoutView& view);
    void BuildRow(LayoutView& view, int line);
    void Filter();
    void ShowPage(int page);
    const Row* RowAt(int line) const;

    StallDesk& desk_;
    WindowFrame frame_;
    StallDesk::Slots slots_;
    std::vector<Row> rows_;
    int page_ = 0;
    Sort sort_ = Sort::Name;
    bool buyers_ = false;
};

}  // namespace ZoMobile
