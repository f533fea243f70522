/*
 * Lets the player choose between a stat reset and a level rebirth, and hand out the points of the
 * rebirth. ShowChoice asks the question and sends the chosen request. When the session answers
 * with OnRebirthWindowRequested, OpenRebirth opens the layout in a fresh state. Give then moves
 * points between points_ and stats_, and Save sends the result once no point is left. The outcome
 * of either request arrives as an event and is shown in the box of ZoRebirthWindow.
 */
#include "windows/character/self/rebirth_window.h"

#include <fmt/format.h>

#include "base/numbers.h"
#include "session/self/rebirth.h"
#include "ui/hud_parts.h"
#include "ui/widgets/questions.h"

namespace ZoMobile {

// A price of 0 stands for one not known, and is shown as a question mark rather than as free.
static std::string Price(std::uint32_t coins) {
    return coins != 0 ? Grouped(coins, NumberStyle::Turkish) : "?";
}

ZoLevelRebirthWindow::ZoLevelRebirthWindow()
    : ZoWindow({.resource = "UI/ZO/Quorlen/re_rebirthsystem",
                .order = 3,
                .maxScale = 1.4f,
                .tag = "ZOMOBILE_REBIRTH_UIF",
                .style = LayoutStyle{}}) {}

void ZoLevelRebirthWindow::ShowChoice() {
    const Ref<ZoLevelRebirthWindow> window = HudParts::Current<ZoLevelRebirthWindow>();
    if (!window || !window->Session()) return;
    const std::uint32_t coins = window->Session()->Rebirth().StatResetCoins;
    // Builds the handler for an answer. The answer may come much later, so the handler holds a Ref
    // and tests both window and session again before it calls the given member function.
    auto request = [window](bool (RebirthFamily::*send)()) {
        return [window, send] {
            if (window && window->Session()) (window->Session()->Rebirth().*send)();
        };
    };
    ZoRebirthWindow::Ask("Stat / Level Rebirth",
                         "Hangi islemi yapmak istiyorsunuz?\n\nStat Sifirlama: Normal statlarinizi " +
                             Price(coins) +
                             " Gildra karsiliginda sifirlar.\nLevel Rebirth: %100 EXP, 100.000.000 Gildra ve "
                             "10.000 NP gerektirir.",
                         "Stat Sifirlama", "Level Rebirth", request(&RebirthFamily::RequestStatReset),
                         request(&RebirthFamily::RequestLevelRebirthWindow));
}

void ZoLevelRebirthWindow::Bind(TarrowOnlineSession& session) {
    RebirthFamily& rebirth = session.Rebirth();
    Listen(rebirth.OnRebirthWindowRequested, [this] { OpenRebirth(); });
    Listen(rebirth.OnStatResetResult, [](std::uint8_t result, std::uint32_t coins) {
        ZoRebirthWindow::Info(result == 1 ? "Statlariniz sifirlandi."
                                          : "Stat sifirlama yapilamadi. Uzerinizdeki itemleri cikarin ve " +
                                                Price(coins) + " Gildra oldugundan emin olun.");
    });
    Listen(rebirth.OnLevelRebirthResult, [this](bool done) {
        // Closed on failure as well as on success, before the box with the outcome appears. A new
        // try starts again from OpenRebirth.
        Close();
        ZoRebirthWindow::Info(done ? "Level Rebirth tamamlandi. Karakteriniz yeniden yukleniyor..."
                                   : "Level Rebirth yapilamadi.");
    });
}

void ZoLevelRebirthWindow::Build(LayoutView& view) {
    for (int row = 0; row < RowCount; ++row) {
        // The last digit of the id is the direction: for row 2, btn_2_1 gives a point and btn_2_0
        // takes one back.
        view.Click(fmt::format("btn_{}_1", row), [this, row] { Give(row, 1); });
        view.Click(fmt::format("btn_{}_0", row), [this, row] { Give(row, -1); });
    }
    // Pages lie over each other, and what they cover is out of reach.
    for (const char* page : {"use_helps", "use_confirm", "base_stat"}) view.Click(page, [] {});
    // These are separate tests, not a chain, because btn_confirm needs two of them: the first
    // hides the question, the next brings up the page with the stats.
    Listen(view.OnClick, [this](const std::string& id) {
        if (id == "btn_save") Save();
        if (id == "btn_close") Close();
        if (id == "btn_helps") ShowPage("use_helps");
        if (id == "btn_use_rebirth") View().Active("use_helps", false);
        if (id == "rebirth_confirm") ShowPage("use_confirm");
        if (id == "btn_canceled" || id == "btn_confirm") View().Active("use_confirm", false);
        if (id == "btn_confirm") ShowPage("base_stat");
        if (id == "btn_statclose") View().Active("base_stat", false);
    });
    // Lets the other window close this one. The comma makes the result true only if this window
    // was visible and has just been closed; the Ref covers the case that it is gone by then.
    if (auto* box = HudParts::Current<ZoRebirthWindow>())
        box->CloseRebirth = [self = Ref<ZoLevelRebirthWindow>(this)] {
            return self && self->Visible() && (self->Close(), true);
        };
}

void ZoLevelRebirthWindow::OpenRebirth() {
    if (!Open()) return ZoRebirthWindow::Info("Rebirth arayuzu bulunamadi.");
    points_ = Points;
    stats_ = {};
    // A step of 0 passes the limits and changes nothing, but writes the labels. That clears the
    // numbers left from an earlier opening.
    for (int row = 0; row < RowCount; ++row) Give(row, 0);
    for (const char* page : {"use_helps", "base_stat", "use_confirm"}) View().Active(page, false);
    View().Active("use_rebirth", true);
}

void ZoLevelRebirthWindow::ShowPage(const char* id) {
    if (SceneObject* page = View().Element(id)) {
        page->SetActive(true);
        page->SetSiblingIndex(-1);
    }
}

void ZoLevelRebirthWindow::Give(int row, int step) {
    // Keeps points_ plus the sum of stats_ equal to Points. With both points given, points_ is 0
    // and a further +1 would make it -1, so it is refused; so is taking from a stat at 0.
    if (points_ - step < 0 || stats_[row] + step < 0) return;
    stats_[row] = std::uint8_t(stats_[row] + step);
    points_ -= step;
    View().Text("str_" + std::to_string(row), std::to_string(stats_[row]));
    View().Text("str_point", std::to_string(points_));
}

void ZoLevelRebirthWindow::Save() {
    if (points_ != 0) return ZoRebirthWindow::Info("Tum rebirth puanlarini (2) dagitmalisiniz.");
    if (Session())
        Session()->Rebirth().SendLevelRebirth(stats_[Strength], stats_[Stamina], stats_[Dexterity],
                                              stats_[Intelligence], stats_[MagicPower]);
    // Does not wait for the answer, which comes through OnLevelRebirthResult.
    Close();
}

}  // namespace ZoMobile
