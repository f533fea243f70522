#pragma once

#include <array>

#include "ui/window.h"

namespace ZoMobile {

/// Buying a stat reset, or being reborn with two more points for the stats.
class ZoLevelRebirthWindow final : public ZoWindow {
public:
    /// Asks the player of the current client which of the two it shall be.
    static void ShowChoice();

    ZoLevelRebirthWindow();

private:
    static constexpr int Points = 2;
    enum Row { Strength, Dexterity, Intelligence, Stamina, MagicPower, RowCount };

    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void OpenRebirth();
    void ShowPage(const char* id);
    void Give(int row, int step);
    void Save();

    std::array<std::uint8_t, RowCount> stats_{};
    int points_ = Points;
};

}  // namespace ZoMobile
