/*
 * Takes an anvil upgrade from the first price request to its result. Preview asks the server for
 * rate and cost, SetRate accepts an answer if it fits what lies on the anvil now, and AskConfirm
 * puts the question whose yes leads to SendUpgrade. From then on waiting_ blocks new requests
 * while TickAnim or TickRing plays, and ApplyResult ends the wait. Offers are compared by value,
 * because the selection may change between a request and its answer.
 */
#include <fmt/format.h>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "catalogs/items/item_upgrades.h"
#include "session/entry/heartbeat.h"
#include "ui/information/information_box.h"
#include "ui/widgets/message_box.h"
#include "windows/merchants/upgrades/anvil_window.h"

namespace ZoMobile {

namespace {

constexpr const char *Heading = "Yükseltme", *Incomplete = "Eşya ve parşömen seçmelisin.";
constexpr const char* ResultTexts[] = {
    "Yükseltme başarısız.",           "Yükseltme başarılı!",
    "İşlem sırasında kullanılamaz.",  "Gildra yetersiz.",
    "Eşya veya parşömen eşleşmiyor.", "Kilitli/kiralık eşya yükseltilemez."};
// Codes up to Succeeded are outcomes, 0 for failure; higher ones are refusals.
constexpr std::uint8_t Succeeded = 1, TooPoor = 3;

std::string Shortfall(std::uint32_t missing) {
    return "Gildra yetersiz: " + Grouped(missing) + " Gildra eksik.";
}

std::string ResultText(std::uint8_t result) {
    return result < std::size(ResultTexts) ? ResultTexts[result]
                                           : fmt::format("Yükseltme sonucu: {}", result);
}

/// 0 where the tables know no next level.
std::uint32_t Upgraded(std::uint32_t item) {
    // The next level is looked for at the next id. It must have a name and a plus exactly one
    // higher, so the last level does not run into an unrelated item.
    const bool known = item != 0 && !ZoItemTooltipCatalog::DisplayName(item + 1).empty() &&
                       ZoItemUpgradeCatalog::PlusOf(item + 1) == ZoItemUpgradeCatalog::PlusOf(item) + 1;
    return known ? item + 1 : 0;
}

}  // namespace

void ZoAnvilWindow::Preview() {
    constexpr float answerTime = 5;
    if (waiting_ || Confirming() || previewed_) return;
    if (!Complete()) return Say(Incomplete);
    const Offer offer = CurrentOffer();
    if (!Session()->Anvil().RequestAnvilPreview(npcId_, offer.positions)) {
        Log(fmt::format("onizleme GONDERILEMEDI npc {}", npcId_));
        return Say("Önizleme isteği gönderilemedi; envanteri kontrol et.");
    }
    Log(fmt::format("onizleme istendi npc {}", npcId_));
    // Set after the request went out; a failed one must not block the next try through the guard
    // above.
    previewed_ = offer;
    previews_.Add(offer);
    previewAt_ = -1;
    previewDeadline_ = Clock::UnscaledTime() + answerTime;
    Hint("Oran sunucudan bekleniyor...");
}

void ZoAnvilWindow::SetRate(std::uint32_t percent, std::uint32_t cost) {
    // Taken before the view is checked, so an answer that comes while the upgrade is not showing
    // is still matched to its request.
    const auto asked = previews_.Take(Session()->Heartbeat().AnsweredBefore());
    if (!ShowingUpgrade() || !asked) return;
    if (asked == previewed_) previewed_.reset();
    const bool matches = asked == CurrentOffer();
    Log(fmt::format("oran %{} ucret {} eslesme {}", percent, cost, TrueOrFalse(matches)));
    if (!matches) {
        // If the earlier request never gets an answer, this was the current one's, which is asked for again
        // when its time is up.
        if (previewed_ == CurrentOffer()) previewAt_ = Clock::UnscaledTime();
        return;
    }
    const std::uint32_t gold = Inventory().Gold();
    previewAt_ = -1;
    lastCost_ = cost;
    resultPreview_ = Upgraded(Placed(0).Id);
    texts_.rate = "Oran %" + std::to_string(percent);
    texts_.cost = Grouped(cost) + " Gildra";
    if (gold < cost) texts_.cost = "<color=#FF5050>" + texts_.cost + "</color>";
    // The difference is taken only when gold is short, as unsigned numbers would wrap: a cost of
    // 5000 against 3200 names 1800.
    Hint(gold < cost ? Shortfall(cost - gold) : "Oran ve ücret GameServer tarafından hesaplandı.");
}

void ZoAnvilWindow::AskConfirm() {
    if (waiting_) return;
    if (!Complete()) return Say(Incomplete);
    if (lastCost_ > Inventory().Gold()) return Say(Shortfall(lastCost_ - Inventory().Gold()));
    const Ref<ZoAnvilWindow> self(this);
    // The answer sends this copy, so SendUpgrade can compare what was asked with what lies there
    // then.
    const auto asked = std::make_shared<const Offer>(CurrentOffer());
    confirming_ = asked;
    if (ZoUifMessageBox::Show(Heading,
                              "Yükseltme başarısız olursa eşyan yok olabilir.\nİşlemi onaylıyor musun?",
                              "Onayla", "Vazgeç", [self, asked] {
                                  if (self) self->SendUpgrade(*asked);
                              }))
        ZoUifMessageBox::AskWhile([self] { return self && self->Confirming(); });
}

void ZoAnvilWindow::SendUpgrade(const Offer& asked) {
    if (waiting_ || !Confirming()) return;
    confirming_.reset();
    // The bag may have changed under the question; only what the player was asked about may burn.
    if (asked == CurrentOffer()) {
        previewAt_ = -1;
        // If the offer has changed, this is skipped, waiting_ stays false and the player reads the
        // failure text.
        waiting_ = Session()->Anvil().RequestAnvilUpgrade(npcId_, asked.positions);
    }
    Log(fmt::format("yukselt {} npc {}", waiting_ ? "gonderildi" : "GONDERILEMEDI", npcId_));
    Say(waiting_ ? "Yükseltiliyor..." : "İstek gönderilemedi; eşya yuvalarını kontrol et.");
    if (!waiting_) return;
    upgrading_ = asked.items[0];
    animation_ = Animation{Clock::UnscaledTime()};
    if (!Ring()) TickAnim();
}

void ZoAnvilWindow::ShowResult(std::uint8_t result) {
    if (!waiting_) return TellResult(result);
    // Success and failure wait for the animation to reach its end; a refusal cuts it short.
    if (animation_ && result <= Succeeded) {
        animation_->result = result;
        return;
    }
    StopAnim();
    ApplyResult(result);
}

/// The player has come back since, and something else may lie on the anvil.
void ZoAnvilWindow::TellResult(std::uint8_t result) {
    // Emptied by the exchange, so a second result for the same item writes nothing.
    if (const std::uint32_t item = std::exchange(upgrading_, 0))
        ZoInformationBox::Write(ZoItemTooltipCatalog::DisplayName(item) + ": " + ResultText(result),
                                0xFFF2AB);
}

void ZoAnvilWindow::ApplyResult(std::uint8_t result) {
    constexpr float readingTime = 3;
    confirming_.reset();
    waiting_ = false;
    upgrading_ = 0;
    Log(fmt::format("sunucu sonucu {}", result));
    texts_.status = ResultText(result);
    if (result > Succeeded)
        ZoUifMessageBox::ShowOk(
            Heading,
            result == TooPoor
                ? "Gildra yetersiz.\nBu yükseltmenin ücretini karşılayacak kadar Gildra'nın yok."
                : texts_.status,
            "Tamam");
    previewed_.reset();
    holdStatusUntil_ = Clock::UnscaledTime() + readingTime;
    PruneSelection();
}

void ZoAnvilWindow::TickAnim() {
    constexpr float stepTime = 0.1f;
    constexpr int lead = 5, frames = 30, tail = 5;
    const int step = int((Clock::UnscaledTime() - animation_->start) / stepTime);
    // Steps up to 5 lead in and steps 6 to 35 show frames 1 to 30; 1.25 seconds is step 12, frame
    // 7. The result is applied from step 37 on, or later if it arrives later, and the picture is
    // cleared 5 steps after that.
    const int frame = step > lead && step <= lead + frames ? step - lead : 0;
    if (std::exchange(animation_->shown, frame) != frame) panel_->DrawAnimFrame(frame);
    if (step > lead + frames + 1 && animation_->result) {
        animation_->resultStep = step;
        ApplyResult(*std::exchange(animation_->result, std::nullopt));
    }
    if (animation_->resultStep >= 0 && step >= animation_->resultStep + tail) StopAnim();
}

void ZoAnvilWindow::TickRing() {
    constexpr float gaugeTime = 0.6f, framesPerSecond = 7;
    const float time = Clock::UnscaledTime() - animation_->start;
    panel_->SetGauge(time / gaugeTime);
    if (time < gaugeTime) return;
    // After the gauge fills, frames follow at 7 a second: at 1.1 seconds reached is 3. The last
    // frame stays until the result is there.
    const int reached = int((time - gaugeTime) * framesPerSecond), frames = panel_->EffectFrames();
    const int frame = std::min(frames - 1, reached);
    if (std::exchange(animation_->shown, frame) != frame) panel_->DrawEffectFrame(frame);
    if (reached < frames || !animation_->result) return;
    // Copied first, because StopAnim destroys animation_ and the result in it.
    const std::uint8_t result = *animation_->result;
    StopAnim();
    ApplyResult(result);
}

void ZoAnvilWindow::StopAnim() {
    animation_.reset();
    panel_->ClearEffects();
    panel_->SetGauge(0);
}

}  // namespace ZoMobile
