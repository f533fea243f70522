/*
 * Supplies what sets fishing and mining apart: a table of areas, tools, session calls and texts
 * for each, plus a few overrides. The shared controller reaches the session through the member
 * pointers in these tables, so the same steps serve both jobs. Fishing adds a bait check and a
 * resting pose, and mining decides when the marks of a ranking may be shown.
 */
#include "base/clock.h"
#include "character/rig/character_rig.h"
#include "core/client_instance.h"
#include "session/items/items.h"
#include "session/self/self.h"
#include "session/session.h"
#include "windows/party/nation/pk_rank_window.h"
#include "windows/quests/labour_kind.h"

namespace ZoMobile {

namespace {
constexpr std::uint16_t FoundItem = 13081, GainedExperience = 13082;
}

// The controller keeps a reference to its Kind, so the lambda returns a local static, which is
// built once and outlives every controller. The arrays are static for the same reason: the Kind
// holds spans over them, not copies.
ZoFishingController::ZoFishingController()
    : LabourController([]() -> const Kind& {
          // Each rectangle is x, z, width and depth. The first spans x 850 to 935 and z 1080 to
          // 1115, in zone 2 and those grouped with it.
          static constexpr Kind::Area Areas[] = {{2, {850, 1080, 85, 35}}, {1, {1106, 915, 103, 29}}};
          static constexpr std::uint32_t Rods[] = {LabourFamily::GoldenFishingRodId};
          static constexpr const char* Actions[] = {"fishing1"};
          static const Kind fishing{
              .areas = Areas,
              .tools = Rods,
              .toolKind = 63,
              .running = &LabourFamily::SelfFishing,
              .start = &LabourFamily::SendFishingStart,
              .attempt = &LabourFamily::SendFishingAttempt,
              .stop = &LabourFamily::SendFishingStop,
              .onState = &LabourFamily::OnFishingState,
              .onResult = &LabourFamily::OnFishingResult,
              .onError = &LabourFamily::OnFishingError,
              .others = &Labourers::fishing,
              .motionSeconds = 5.2f,
              .actionId = 151,
              .actions = Actions,
              .buttonName = "ZoFishingButton",
              .caption = "BALIK",
              .hintWithTool = "Balık alanı: Balık düğmesine bas.",
              .hintWithoutTool = "Balık alanı: sağ ele olta tak.",
              .started = "Balık tutma başladı. Durdurmak için tekrar bas ya da yürü.",
              .wornOut = "Oltanın dayanıklılığı bitti.",
              .errors = {"Zaten balık tutuyorsun.", "Burası balık alanı değil.", "Hazırlanıyor.",
                         "Sağ elde olta olmalı.", "Bir şey yakalanamadı.", "Çantada Rainworm (yem) yok."},
              .failure = "Balık tutma başarısız.",
              .resultText = [](std::uint16_t effect) -> const char* {
                  // Every result other than the experience one is reported as a catch.
                  return effect == GainedExperience ? "Balık: EXP kazandın." : "Balık: bir şey yakaladın!";
              }};
          return fishing;
      }()) {}

// Called after the tool check. The returned 7 selects the last entry of errors, the one about
// missing bait.
std::uint16_t ZoFishingController::Lacks() const {
    constexpr std::uint16_t NoBait = 7;
    const ZoInventory& inventory = Session()->Items().Inventory();
    // A golden rod needs no bait. Ids are compared by their thousands, so its variants count as
    // well.
    if (inventory.Slots()[ZoInventory::RightHand].Id / 1000 == LabourFamily::GoldenFishingRodId / 1000)
        return 0;
    // One stack with at least one piece left is enough, wherever it lies in the bag.
    for (int place = 0; place < ZoInventory::HaveMax; ++place)
        if (const ZoItemSlot& slot = inventory.BagSlot(place);
            slot.Id / 1000 == LabourFamily::RainwormId / 1000 && slot.Count > 0)
            return 0;
    return NoBait;
}

// Puts the rig into its breathing action when somebody stops, the player or another. The base
// calls this for living actors, so a dead one is not made to stand.
void ZoFishingController::OnStopped(SceneObject& actor) {
    if (auto* rig = actor.GetBelow<ZoCleanCharacterRig>()) rig->TryPlayAction("breath", true);
}

ZoMiningController::ZoMiningController()
    : LabourController([]() -> const Kind& {
          // The entry for 21 serves zones 21 to 25; zones 1 and 2 have two areas each.
          static constexpr Kind::Area Areas[] = {{21, {600, 348, 66, 51}},
                                                 {2, {1408, 354, 80, 86}},
                                                 {2, {1653, 526, 80, 99}},
                                                 {1, {597, 1625, 123, 80}},
                                                 {1, {315, 1435, 100, 65}}};
          static constexpr std::uint32_t Mattocks[] = {LabourFamily::MattockId,
                                                       LabourFamily::GoldenMattockId};
          // Two spellings of one action, tried in this order until a rig knows one.
          static constexpr const char* Actions[] = {"attack_Twoblunt0_A", "attack_Twoblunt0 A"};
          static const Kind mining{
              .areas = Areas,
              .tools = Mattocks,
              .toolKind = 61,
              .running = &LabourFamily::SelfMining,
              .start = &LabourFamily::SendMiningStart,
              .attempt = &LabourFamily::SendMiningAttempt,
              .stop = &LabourFamily::SendMiningStop,
              .onState = &LabourFamily::OnMiningState,
              .onResult = &LabourFamily::OnMiningResult,
              .onError = &LabourFamily::OnMiningError,
              .others = &Labourers::mining,
              .motionSeconds = 1.4f,
              .actionId = 63,
              .actions = Actions,
              .buttonName = "ZoMiningButton",
              .caption = "KAZI",
              .hintWithTool = "Maden alanı: kazmak için Kazı düğmesine bas.",
              .hintWithoutTool = "Maden alanı: kazmak için sağ ele kazma (Mattock) tak.",
              .started = "Kazı başladı. Durdurmak için tekrar bas ya da yürü.",
              .wornOut = "Kazmanın dayanıklılığı bitti.",
              .errors = {"Zaten kazıyorsun.", "Burası maden alanı değil.", "Kazı hazırlanıyor.",
                         "Sağ elde kazma (Mattock) olmalı.", "Bir şey bulunamadı.", "Kazı başarısız."},
              .failure = "Kazı başarısız.",
              .resultText = [](std::uint16_t effect) -> const char* {
                  // Null keeps the other results silent, among them the ranking marks.
                  return effect == FoundItem          ? "Kazı: item buldun!"
                         : effect == GainedExperience ? "Kazı: EXP kazandın."
                                                      : nullptr;
              }};
          return mining;
      }()) {}

// Results outside 20201 to 20220 pass freely. A mark inside that range is limited for each user,
// and agreeing to one changes state, so this is more than a query.
bool ZoMiningController::MayPlayEffect(std::uint16_t userId, std::uint16_t effect) {
    // The marks of the PK ranking come as results of mining.
    constexpr std::uint16_t FirstRank = 20201, LastRank = 20220;
    constexpr float PauseSeconds = 30, JustOpenedSeconds = 6;
    if (effect < FirstRank || effect > LastRank) return true;
    const bool own = userId == Session()->Self().OwnUserId();
    // The own one is shown only to whoever has just opened the ranking.
    auto* ranking = own ? ZoClientInstance<ZoPkRankWindow>::Current() : nullptr;
    // With no ranking window, or one opened 6 seconds ago or more, the player's own mark is
    // refused before the pause is touched.
    if (own && (!ranking || Clock::UnscaledTime() - ranking->UserOpenedAt >= JustOpenedSeconds)) return false;
    // A user seen for the first time gets 0 here, so the first mark is not held back. One granted
    // at time 100 blocks the next until 130.
    float& until = rankEffectUntil_[userId];
    if (Clock::Time() < until) return false;
    until = Clock::Time() + PauseSeconds;
    // Uses up the opening, so the player must open the ranking again to see the mark another time.
    if (ranking) ranking->UserOpenedAt = ZoPkRankWindow::Never;
    return true;
}

}  // namespace ZoMobile
