/*
 * Runs the panel and the two boxes of the offline merchant from the session's answers. A request
 * only goes out here; the windows are filled when the matching event arrives, so Open leads to
 * ShowPanel and the two currency buttons lead to ShowPrice. ShowPanel keeps its data in data_,
 * from which those buttons take the amounts they ask about. remaining_ is shared by ShowStatus,
 * which raises or clears it, and OnFrame, which counts it down. Withdraw ends by asking for the
 * panel again, so the new amounts come in the same way.
 */
#include "windows/merchants/stalls/offline_merchant_window.h"

#include <fmt/format.h>

#include "base/clock.h"
#include "base/numbers.h"
#include "session/entry/heartbeat.h"
#include "session/session.h"
#include "ui/hud_parts.h"
#include "ui/information/information_box.h"
#include "ui/widgets/art_parts.h"
#include "windows/merchants/stalls/stall_desk.h"

namespace ZoMobile {

namespace {

using Family = OfflineMerchantFamily;
constexpr std::uint32_t Notice = 0xFFF2AB, Refusal = 0xFF8080;

WindowLayout Layout(const char* name, int order, float scale, float touchScale) {
    return {.resource = std::string("UI/ZO/Quorlen/") + name,
            .order = order,
            .maxScale = scale,
            .touchScale = touchScale,
            .mayLackPictures = true,
            .tag = "ZOMOBILE_SLAVE_UIF"};
}

// The spans run in parallel, so amounts must be at least as long as ids. A number is written only
// above one: amounts of 1 and 5 give an empty text and "5". The places are children named by their
// index, and a missing one is skipped.
void ShowItems(LayoutView& view, const char* group, const std::string& counts,
               std::span<const std::uint32_t> ids, std::span<const std::uint16_t> amounts) {
    const SceneObject* parent = view.Element(group);
    for (std::size_t i = 0; i < ids.size(); ++i) {
        view.Text(counts + std::to_string(i), ids[i] && amounts[i] > 1 ? std::to_string(amounts[i]) : "");
        if (SceneObject* place = parent ? parent->Child(std::to_string(i)) : nullptr)
            ShowItemIcon(&place->GetOrAdd<Image>(), ids[i]);
    }
}

}  // namespace

ZoSlaveMerchantWindow::ZoSlaveMerchantWindow()
    : panel_(Layout("slavemerchant", 2, 1, 1.2f), [this](LayoutView& view) { BuildPanel(view); }),
      price_(Layout("price", 5, 1.2f, 1.7f), [this](LayoutView& view) { BuildPrice(view); }),
      accept_(Layout("checkslave", 5, 1.2f, 1.7f), [this](LayoutView& view) { BuildAccept(view); }) {}

// Needs a session; Open checks for one before it calls this.
OfflineMerchantFamily& ZoSlaveMerchantWindow::Merchant() const { return Session()->OfflineMerchant(); }

void ZoSlaveMerchantWindow::Open() {
    const auto* self = HudParts::Current<ZoSlaveMerchantWindow>();
    if (!self) return;
    const bool sent = self->Session() && self->Merchant().RequestSlaveMerchantPanel();
    ZoInformationBox::Write(sent ? "Çırak pazar bilgisi isteniyor..." : "Çırak pazar paneli açılamadı.",
                            Notice);
}

void ZoSlaveMerchantWindow::Bind(TarrowOnlineSession&) {
    // Closes the windows and drops a scroll request still waiting from an earlier session.
    Unbind();
    Listen(Merchant().OnSlaveMerchantPanel, [this](const SlaveMerchantData& data) { ShowPanel(data); });
    Listen(Merchant().OnSlaveMerchantPrice,
           [this](std::uint32_t total, std::uint8_t currency) { ShowPrice(total, currency); });
    // Whatever the status says, it ends the wait for the scroll. That happens before ShowStatus,
    // which can return early without a view.
    Listen(Merchant().OnSlaveMerchantStatus, [this](std::uint8_t status) {
        scroll_.Answered();
        ShowStatus(status);
    });
    // The tick is cleared at each showing, so an earlier consent does not carry over to the next
    // question.
    Listen(Merchant().OnSlaveMerchantAccept, [this] {
        accept_.Show();
        accept_.Check("btn_slave", acceptChecked_ = false);
    });
}

void ZoSlaveMerchantWindow::Unbind() {
    for (WindowFrame* frame : {&panel_, &price_, &accept_}) frame->Hide();
    scroll_.Answered();
}

// ---- The panel

void ZoSlaveMerchantWindow::BuildPanel(LayoutView& view) {
    for (const char* group : {"grp_info", "grp_inventory"})
        if (const SceneObject* items = view.Element(group)) StallDesk::TextsInFront(*items);
    view.Click("btn_close", [this] { panel_.Hide(); });
    view.Click("close_merchant", [this] {
        Merchant().RequestSlaveMerchantOpen(false);
        panel_.Hide();
    });
    view.Click("btn_useslavescroll", [this, &view] {
        // A double tap uses one scroll, also when the answer comes in between.
        constexpr float DoubleTap = 0.4f;
        // The request stands last, so it goes out only when no scroll is pending and 0.4 seconds
        // have passed. scrollAskedAt_ starts at -1, so even a tap at time 0 gets through: -1 + 0.4
        // is below 0.
        if (scroll_.Waits(Session()->Heartbeat()) || Clock::UnscaledTime() < scrollAskedAt_ + DoubleTap ||
            !Merchant().RequestSlaveScroll(false))
            return;
        // Marked only after the request went out, so a refused one leaves the button usable.
        scroll_.Sent();
        scrollAskedAt_ = Clock::UnscaledTime();
        view.Text("txt_valuestate", "Scroll isteniyor...");
    });
    view.Click("btn_cash", [this] { Merchant().RequestSlavePriceBox(data_.Tc, true); });
    view.Click("btn_gold", [this] { Merchant().RequestSlavePriceBox(data_.Coins, false); });
}

void ZoSlaveMerchantWindow::ShowPanel(const SlaveMerchantData& data) {
    // If the frame cannot be shown, data_ keeps its old content and nothing is written.
    if (!panel_.Show()) return;
    data_ = data;
    LayoutView& view = *panel_.View();
    view.Text("text_cashpoint", Grouped(data.Tc));
    view.Text("text_gold", Grouped(data.Coins));
    ShowItems(view, "grp_info", "st", data.SoldId, data.SoldCount);
    ShowItems(view, "grp_inventory", "a", data.BagId, data.BagCount);
}

void ZoSlaveMerchantWindow::ShowStatus(std::uint8_t status) {
    constexpr int Hour = 3600;
    const LayoutView* view = panel_.View();
    if (!view) return;
    if (status == Family::HourAdded) {
        // Hours add up: 1800 seconds left become 5400. The first count then comes a full second
        // later.
        remaining_ += Hour;
        nextTick_ = Clock::UnscaledTime() + 1;
    }
    if (status == Family::Inactive) remaining_ = 0;
    // Active can arrive while no seconds are known; the word then takes the place of the clock.
    // With seconds left, the delay text is OnFrame's to write.
    const bool active = remaining_ > 0 || status == Family::Active;
    view->Text("txt_valuestate", active ? "Active!" : "Inactive - Use Scroll");
    if (remaining_ == 0) view->Text("txt_valuedelay", active ? "Active" : "0 minutes");
}

void ZoSlaveMerchantWindow::OnFrame() {
    if (remaining_ <= 0 || !panel_.Visible() || Clock::UnscaledTime() < nextTick_) return;
    nextTick_ = Clock::UnscaledTime() + 1;
    // Zero goes through ShowStatus, which rewrites both texts, instead of being printed as a
    // clock. A fresh hour drops from 3600 to 3599 on its first tick and reads 00:59:59.
    if (--remaining_ == 0) return ShowStatus(Family::Inactive);
    panel_.View()->Text("txt_valuedelay", fmt::format("{:02}:{:02}:{:02}", remaining_ / 3600 % 24,
                                                      remaining_ / 60 % 60, remaining_ % 60));
}

// ---- Its questions

void ZoSlaveMerchantWindow::BuildPrice(LayoutView& view) {
    // Ten digits are enough for the largest 32-bit total, 4294967295.
    view.Edit("edit_price", {.limit = 10, .kind = InputKind::Integer});
    view.Click("btn_cancel2", [this] { price_.Hide(); });
    view.Click("btn_coin2", [this] { price_.Check("btn_coin2", priceChecked_ = !priceChecked_); });
    view.Click("btn_ok", [this] { Withdraw(); });
}

void ZoSlaveMerchantWindow::ShowPrice(std::uint32_t total, std::uint8_t currency) {
    if (!price_.Show()) return;
    priceTotal_ = total;
    currency_ = currency;
    // Each showing starts at 0 and without the tick, so pressing OK straight away withdraws
    // nothing.
    StallDesk::Type(*price_.View(), "edit_price", "0");
    price_.Check("btn_coin2", priceChecked_ = false);
}

void ZoSlaveMerchantWindow::Withdraw() {
    if (!priceChecked_) return ZoInformationBox::Write("Please do not forget tick the Check box.", Refusal);
    // 64 bits hold any ten-digit entry, so one beyond the 32-bit range is still compared
    // correctly. Text that is no number becomes -1 and is refused along with negatives.
    const std::int64_t amount = ParseInteger(StallDesk::TextOf(*price_.View(), "edit_price")).value_or(-1);
    if (amount < 0 || amount > priceTotal_) return ZoInformationBox::Write("Please be careful.", Refusal);
    // Taking the whole total would leave 0, and both amounts in the request below would then be
    // zero.
    if (amount == 0 || amount == priceTotal_)
        return ZoInformationBox::Write("Çekilecek tutar 1 ile toplam−1 arasında olmalı.", Refusal);
    // The request carries what stays, not what is taken: 300 out of 1000 sends 700 for the
    // currency of the box and 0 for the other.
    const auto left = std::uint32_t(priceTotal_ - amount);
    Merchant().RequestSlaveWithdraw(currency_ == Family::Cash ? left : 0,
                                    currency_ == Family::Gold ? left : 0);
    price_.Hide();
    Merchant().RequestSlaveMerchantPanel();
}

void ZoSlaveMerchantWindow::BuildAccept(LayoutView& view) {
    view.Click("btn_slave", [this] { accept_.Check("btn_slave", acceptChecked_ = !acceptChecked_); });
    // Both buttons send an answer. OK without the tick sends false, just as Cancel does.
    for (bool ok : {true, false})
        view.Click(ok ? "btn_ok" : "btn_cancel", [this, ok] {
            Merchant().RequestSlaveMerchantOpen(ok && acceptChecked_);
            accept_.Hide();
        });
}

}  // namespace ZoMobile
