#pragma once

#include <optional>

#include "session/one_request.h"
#include "ui/window.h"
#include "windows/party/clan/cape_table.h"

namespace ZoMobile {

/// What the cape NPC offers: its menu, and the shop in which a clan picks a pattern and a colour. Who may buy
/// is the server's to say.
class ZoCapeShopWindow final : public ZoWindow {
public:
    ZoCapeShopWindow();

private:
    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void OnOpened() override;
    void NpcMenu(std::uint16_t npcId);
    void Refresh();
    void Buy(bool byTicket);
    bool Buying() const;

    std::vector<CapeRow> sellable_, colors_;
    std::vector<int> patterns_;
    int patternPage_ = 0, colorPage_ = 0, pattern_ = -1;
    std::optional<CapeRow> selected_;
    OneRequest purchase_;
};

}  // namespace ZoMobile
