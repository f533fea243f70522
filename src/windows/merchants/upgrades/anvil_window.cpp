/*
 * Runs the anvil window: it switches between the choice, item and accessory panels, routes their
 * commands and drives the timed work. Session events enter through the listeners set in Bind, and
 * panel input through the callbacks made by Hands. panel_ points at the current panel and decides
 * how many scroll places there are and which animation ticks. OnFrame closes the window when the
 * player moves, gives up on late answers and sends a scheduled preview once nothing else is
 * pending.
 */
#include "windows/merchants/upgrades/anvil_window.h"

#include <fstream>

#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "control/walking/player_controller.h"
#include "core/client_context.h"
#include "session/items/items.h"
#include "session/nearby/states.h"

namespace ZoMobile {

using Kind = AnvilPanel::Kind;
using Command = AnvilPanel::Command;

ZoAnvilWindow::ZoAnvilWindow()
    : choice_(Kind::Choice, Hands()), item_(Kind::Item, Hands()), accessory_(Kind::Accessory, Hands()) {
    selected_.fill(-1);
}

// The callbacks capture this, so the panels holding them must not outlive the window; as its
// members they do not.
AnvilPanel::Hands ZoAnvilWindow::Hands() {
    return {[this](Command command) { Run(command); }, [this](int position) { ToggleBag(position); },
            [this](int position, int from, std::optional<int> to) { Drop(position, from, to); }};
}

void ZoAnvilWindow::Bind(TarrowOnlineSession& session) {
    Close();
    // Answers owed by the earlier session are forgotten, so the first answer here is not paired
    // with an old question.
    previews_.Clear();
    Listen(session.Anvil().OnAnvilOpened, [this](std::uint16_t npcId) { Open(npcId); });
    Listen(session.Anvil().OnAnvilRate,
           [this](std::uint32_t percent, std::uint32_t cost) { SetRate(percent, cost); });
    Listen(session.Anvil().OnAnvilUpgradeResult, [this](std::uint8_t result) { ShowResult(result); });
    Listen(session.Items().Inventory().Changed, [this](bool) { InventoryChanged(); });
    Listen(session.States().OnNpcForgotten, [this] { Close(); });
}

ZoInventory& ZoAnvilWindow::Inventory() const { return Session()->Items().Inventory(); }

void ZoAnvilWindow::Open(std::uint16_t npcId) {
    npcId_ = npcId;
    player_ = ZoClientContext::Find<PlayerController>();
    // OnFrame measures the player's distance from this point to decide when to close.
    openedAt_ = player_ ? player_->Owner().Position() : Vec3(0);
    texts_.status = "Yükseltme türünü seç.";
    Show(choice_);
}

void ZoAnvilWindow::Show(AnvilPanel& panel) {
    // Close hides whatever panel_ points at, so it has to run before the pointer moves to the new
    // panel.
    Close();
    waiting_ = false;
    panel_ = &panel;
    panel.Frame().Show();
    Render();
}

void ZoAnvilWindow::ShowUpgrade(bool accessories) {
    // The places are emptied directly because ClearSelection does nothing while waiting_ is set,
    // and Show resets that flag only later.
    selected_.fill(-1);
    ForgetRate();
    previewed_.reset();
    texts_.status = accessories ? "Önce takıyı (küpe, kolye, yüzük, kemer), sonra takı parşömenini seç."
                                : "Önce yükseltilecek eşyayı, sonra parşömeni seç.";
    // If the accessory panel has no layout, the item panel serves instead. Ring() is then false,
    // so nine scroll places apply rather than two.
    Show(accessories && accessory_.HasLayout() ? accessory_ : item_);
}

void ZoAnvilWindow::Close() {
    // An outcome that was only waiting for the show is not kept from the player.
    const auto kept = animation_ ? animation_->result : std::nullopt;
    // The result was copied out beforehand, so it can still be applied once the animation has been
    // stopped.
    StopAnim();
    if (kept && Session()) ApplyResult(*kept);
    confirming_.reset();
    panel_->Frame().Hide();
}

void ZoAnvilWindow::Run(Command command) {
    switch (command) {
        case Command::Close:
            return Close();
        case Command::Items:
            return ShowUpgrade(false);
        case Command::Accessories:
            return ShowUpgrade(true);
        case Command::Removal:
            return Say("Takı sökme bu sunucuda kapalı.");
        case Command::Help:
            return Say(
                "Eşya Yükseltme: eşya + parşömen. Takı Yükseltme: takı + takı parşömeni. Başarısızlıkta eşya "
                "yanabilir.");
        case Command::Preview:
            // The player asked for this, so a held outcome text may be replaced at once.
            holdStatusUntil_ = 0;
            return Preview();
        case Command::Upgrade:
            return AskConfirm();
        case Command::Clear:
            return ClearSelection();
    }
}

void ZoAnvilWindow::Render() {
    // During an upgrade the expected result is passed as 0, even if a preview has already filled
    // it in.
    if (Visible() && Session()) panel_->Render(Inventory(), selected_, waiting_ ? 0 : resultPreview_, texts_);
}

void ZoAnvilWindow::Say(std::string status) {
    texts_.status = std::move(status);
    Render();
}

// Until holdStatusUntil_ the new text is dropped, not queued; the window is only redrawn with the
// old one.
void ZoAnvilWindow::Hint(std::string status) {
    Clock::UnscaledTime() < holdStatusUntil_ ? Render() : Say(std::move(status));
}

void ZoAnvilWindow::OnFrame() {
    constexpr float farthest = 0.05f;
    const float now = Clock::UnscaledTime();
    if (Visible() && player_) {
        const Vec3 way = player_->Owner().Position() - openedAt_;
        // Squares are compared to avoid a root: the limit is 0.05 * 0.05 = 0.0025. Height is
        // ignored, so only movement across the ground counts.
        if (player_->HasMovementInput() || way.x * way.x + way.z * way.z > farthest * farthest) Close();
    }
    // This runs even with the window hidden, since a preview left open would hold back the next
    // one below. Only the message needs a visible upgrade panel.
    if (previewed_ && now >= previewDeadline_ && Session()) {
        previewed_.reset();
        Log("oran yaniti 5 sn icinde gelmedi");
        if (Visible() && ShowingUpgrade() && !waiting_)
            Say("Oran yanıtı alınamadı. İşlem onayından sonra eşleşmeyi sunucu doğrular.");
    }
    if (!Visible() || !ShowingUpgrade()) return;
    // An outcome already stored in the animation is not lost, only waiting to be shown, so it is
    // excluded here.
    if (waiting_ && !(animation_ && animation_->result) && !Session()->Anvil().Upgrading()) {
        // This must come before PruneSelection, because ClearSelection refuses to work while
        // waiting_ is set.
        waiting_ = false;  // the outcome was lost
        StopAnim();
        PruneSelection();
    }
    if (animation_) Ring() ? TickRing() : TickAnim();
    // A due preview is kept, not dropped, while another answer, an upgrade or a question is open;
    // it goes out in the first frame that finds none of them.
    if (previewAt_ >= 0 && now >= previewAt_ && !previewed_ && !waiting_ && !Confirming()) {
        previewAt_ = -1;
        Preview();
    }
}

void ZoAnvilWindow::Log(const std::string& what) const {
    std::string line = "ZO_ANVIL_DIAG " + what;
    for (std::size_t i = 0; i < selected_.size(); ++i) {
        if (selected_[i] < 0) continue;
        const ZoItemSlot item = Placed(i);
        line += fmt::format("\n  [{}] canta {} adet {} bayrak {} {}",
                            i == 0 ? "esya" : "malzeme " + std::to_string(i), selected_[i], item.Count,
                            item.Flag, ZoItemTooltipCatalog::Diag(item.Id));
    }
    Log::Info("{}", line);
    // The stream is a temporary opened in append mode for each call, so the entry is flushed and
    // the file closed when the statement ends.
    std::ofstream(Files::PersistentFolder() / "anvil_diag.log", std::ios::app)
        << Clock::LocalTime("%H:%M:%S ") << line << '\n';
}

}  // namespace ZoMobile
