/*
 * Takes one item out of the shown bag, lets random pictures spin until the player stops them, and
 * then asks the server to break the item up. The path runs through Put, StartSpinning, Stop and
 * Result, and state_, placed_ and waitUntil_ decide which clicks count along it. Each request sent
 * is also kept in requests_, so that an answer can be matched even after the window has given up
 * waiting or been closed. Changes end in Refresh, which redraws everything from these fields, and
 * Reset leads back to the empty start.
 */
#include "windows/items/loot/disassemble_window.h"

#include <glm/geometric.hpp>

#include "actors/local_player.h"
#include "actors/network_target.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "session/entry/heartbeat.h"
#include "session/items/items.h"
#include "session/quests/quests.h"
#include "ui/information/information_box.h"
#include "ui/widgets/art_parts.h"

namespace ZoMobile {

namespace {

constexpr const char *PutItem = "Please put an item to disassemble.", *PressStop = "Press Stop. ",
                     *NotThisItem = "This item cannot be disassembled.";

// A single item shows no number, and neither does an empty place.
std::string CountText(int count) { return count > 1 ? std::to_string(count) : ""; }

}  // namespace

ZoDisassembleWindow::ZoDisassembleWindow()
    : ZoWindow({.resource = "UI/ZO/re_divide",
                .order = 1,
                .maxScale = 1.1f,
                .touchScale = 1.5f,
                .tag = "ZOMOBILE_DIVIDE_UIF"}) {}

const char* ZoDisassembleWindow::Refusal(const ZoItemSlot& item) {
    constexpr int LastKind = 199, PetKind = 151;
    if (item.Count != 1 || ZoItemTooltipCatalog::IsStackable(item.Id)) return NotThisItem;
    if (item.Flag || item.RentalMinutes || item.Expiration)
        return "You cannot either distribute or disassemble event item.";
    const int kind = ZoItemTooltipCatalog::KindOf(item.Id);
    // The pet kind lies within the allowed range and needs its own test: 150 passes, 151 is
    // refused, and so is 200.
    return kind > LastKind || kind == PetKind ? "You only can disassemble a weapon and an armor." : nullptr;
}

void ZoDisassembleWindow::Bind(TarrowOnlineSession& session) {
    constexpr std::uint8_t MenuFlag = 27;
    // Requests of the former session will get no answer in this one.
    requests_.Clear();
    Listen(session.Quests().OnQuestMenu, [this](const QuestsFamily::QuestMenu& menu) {
        if (menu.Flag != MenuFlag) return;
        // Must be stored before NpcNear runs, which looks for exactly this id.
        npcId_ = menu.NpcId;
        if (!NpcNear()) return Leave();
        if (Open()) Reset();
    });
    Listen(session.Upgrades().OnDisassembleResult,
           [this](std::uint16_t code, std::uint32_t, std::uint8_t, const auto& got) { Result(code, got); });
    Listen(session.Items().Inventory().Changed, [this](bool) { InventoryChanged(); });
}

void ZoDisassembleWindow::Build(LayoutView& view) {
    for (std::size_t i = 0; i < BagPlaces; ++i)
        bagIcons_[i] = view.Icon("a_slot_" + std::to_string(i), [this, i] { Put(int(i)); });
    for (std::size_t i = 0; i < Results; ++i)
        resultIcons_[i] = view.Icon("a_m_" + std::to_string(i), [this, i] {
            // One click on any filled result takes them all: Reset empties hold_, and the bag then
            // shows what had been held back.
            if (state_ == State::Results && i < got_.size()) Reset();
        });
    crashIcon_ = view.Icon("a_crash");
    view.Click("btn_start", [this] { StartSpinning(); });
    view.Click("btn_stop", [this] { Stop(); });
    view.Click("btn_cancel", [this] {
        // Once the request is out, the item must stay placed, since Result compares the answer
        // with it.
        if (placed_ && !waitUntil_) Reset();
    });
    for (const char* id : {"txt_itemcrash", "txt_itemcrash_sub"})
        Restyle(view.Get<Label>(id), [](TextStyle& style) { style.wrap = true; });
}

// ---- From putting an item in to taking what it gave

void ZoDisassembleWindow::Put(int position) {
    // The session is tested first because Bag reads through it. A place in hold_ is closed until
    // the results have been taken.
    if (!Session() || waitUntil_ || placed_ || hold_.contains(position) || Bag(position).IsEmpty()) return;
    if (const char* refusal = Refusal(Bag(position))) {
        text_ = refusal;
        return Refresh();
    }
    // Comes before the new item is set, as it would clear that again.
    Reset();
    placed_ = {position, Bag(position).Id};
    // The pool for the spinning pictures holds every item in the bag, the placed one included. So
    // it is never empty when Spin divides by its size.
    pool_.clear();
    for (int i = 0; i < int(BagPlaces); ++i)
        if (!Bag(i).IsEmpty()) pool_.push_back(Bag(i).Id);
    text_ = "Press Start. ";
    Refresh();
}

void ZoDisassembleWindow::StartSpinning() {
    if (!placed_ || state_ != State::Idle || waitUntil_) return;
    text_ = PressStop;
    // Makes the next frame spin at once.
    nextSpin_ = 0;
    state_ = State::Spinning;
    Refresh();
}

void ZoDisassembleWindow::Stop() {
    constexpr float AnswerSeconds = 8;
    if (state_ != State::Spinning || !placed_ || waitUntil_ || !Session()) return;
    if (!NpcNear()) return Leave();
    // The deadline is set only when the request went out. Otherwise waitUntil_ stays empty, the
    // text still says to press Stop, and the player can try again. The pictures keep spinning
    // while the answer is awaited.
    if (Session()->Upgrades().RequestDisassemble(npcId_, placed_->id, std::uint8_t(placed_->position))) {
        waitUntil_ = Clock::UnscaledTime() + AnswerSeconds;
        requests_.Add(*placed_);
    }
    text_ = waitUntil_ ? "" : PressStop;
    Refresh();
}

void ZoDisassembleWindow::Result(std::uint16_t code, const std::vector<Got>& got) {
    enum { Done = 1, BagFull = 2, NoRoom = 3, Refused = 4, TooFar = 5, Nothing = 6 };
    // Taken before the window's visibility is looked at, so that the answer to a closed window
    // also uses up its request and is not left for a later one.
    const auto asked = requests_.Take(Session()->Heartbeat().AnsweredBefore());
    if (!Visible() || !asked) return;
    // Compares position and item. It also holds after GiveUp, which leaves placed_ alone, so a
    // late answer still counts for the item that lies there.
    const bool awaited = asked == placed_;
    if (awaited) waitUntil_.reset();
    // A failure of an earlier request must not disturb the item now placed.
    if (code == Nothing || (code != Done && !awaited)) return Refresh();
    if (code == TooFar) return Leave();
    if (code != Done) {
        Reset();
        text_ = code == BagFull   ? "Your inventory is full. "
                : code == NoRoom  ? "You are not eligible for a reward as your bag is full."
                : code == Refused ? NotThisItem
                                  : "";
    } else if (awaited) {
        state_ = State::Results;
        // With an item still placed, InventoryChanged could find it gone from the bag and fall
        // back to Idle, and clicks on the results would no longer take them.
        placed_.reset();
        got_ = got;
        // Several results may come into the same place, so the counts add up.
        for (const Got& entry : got) hold_[entry.Pos] += entry.Count;
    } else {
        // The item of an earlier request is done, but another may be placed by now. Only a line
        // tells of it, and the window keeps its state.
        ZoInformationBox::Write("Parçalama tamamlandı.", 0x7EE787);
    }
    Refresh();
}

void ZoDisassembleWindow::InventoryChanged() {
    // While an answer is awaited the item may already leave the bag as part of the disassembly,
    // and that must not cancel it.
    if (placed_ && !waitUntil_ && !StillInBag()) {
        placed_.reset();
        state_ = State::Idle;
    }
    Refresh();
}

void ZoDisassembleWindow::GiveUp() {
    waitUntil_.reset();
    // The request stays in requests_. If the item is still in its place, Stop can be pressed
    // again.
    text_ = StillInBag() ? PressStop : PutItem;
    ZoInformationBox::Write("Parçalama yanıt vermedi: çantanı kontrol edip yeniden dene.", 0xFFD166);
    Refresh();
}

void ZoDisassembleWindow::Leave() {
    ZoInformationBox::Write("Either you are far from NPC or information is wrong.", 0xFF8080);
    Close();
}

void ZoDisassembleWindow::Reset() {
    state_ = State::Idle;
    placed_.reset();
    waitUntil_.reset();
    got_.clear();
    hold_.clear();
    spin_ = {};
    text_ = PutItem;
    Refresh();
}

const ZoItemSlot& ZoDisassembleWindow::Bag(int position) const {
    return Session()->Items().Inventory().BagSlot(position);
}

bool ZoDisassembleWindow::StillInBag() const {
    return placed_ && Session() && Bag(placed_->position).Id == placed_->id;
}

bool ZoDisassembleWindow::NpcNear() const {
    constexpr float Reach = 12;
    const LocalPlayer* player = LocalPlayer::Find();
    // Without a player there is nothing to measure, and the window stays. An NPC that is not found
    // counts as too far away.
    if (!player) return true;
    for (const auto& any : Targetables::All())
        if (const auto* npc = dynamic_cast<const NetworkTarget*>(any.Get());
            npc && npc->IsNpc && npc->Id == npcId_)
            return glm::distance(npc->Owner().Position(), player->Owner().Position()) <= Reach;
    return false;
}

void ZoDisassembleWindow::OnFrame() {
    if (!Visible()) return;
    if (state_ == State::Spinning && Clock::UnscaledTime() >= nextSpin_) Spin();
    if (waitUntil_ && Clock::UnscaledTime() >= *waitUntil_) GiveUp();
    // The search runs through all targets, so it is done only on every thirtieth frame.
    if (Clock::FrameNumber() % 30 == 0 && !NpcNear()) Close();
}

// ---- Drawing

void ZoDisassembleWindow::Spin() {
    // Twenty changes a second at most.
    nextSpin_ = Clock::UnscaledTime() + 0.05f;
    for (std::uint32_t& item : spin_) item = pool_[random_() % pool_.size()];
    DrawResults();
}

void ZoDisassembleWindow::Refresh() {
    if (!Visible() || !Session()) return;
    for (int i = 0; i < int(BagPlaces); ++i) {
        const bool away = Bag(i).IsEmpty() || (placed_ && placed_->position == i);
        // A place with 5 items of which 3 have just come shows 2 until the player takes the
        // results. The placed item's own place looks empty, as the item is shown in the middle
        // icon instead.
        const int remaining = away ? 0 : Bag(i).Count - (hold_.contains(i) ? hold_[i] : 0);
        ShowItemIcon(bagIcons_[std::size_t(i)].Get(), remaining > 0 ? Bag(i).Id : 0);
        View().Text("s_count_" + std::to_string(i), CountText(remaining));
    }
    ShowItemIcon(crashIcon_.Get(), placed_ ? placed_->id : 0);
    DrawResults();
    for (const char* id : {"txt_itemcrash", "txt_itemcrash_sub"}) View().Text(id, text_);
    View().Text("text_gold", Grouped(Session()->Items().Inventory().Gold(), NumberStyle::Turkish));
}

void ZoDisassembleWindow::DrawResults() {
    for (std::size_t i = 0; i < Results; ++i) {
        // Places beyond the end of the results are drawn empty. More than nine results are not all
        // drawn, though each is still counted in hold_.
        const Got shown = state_ == State::Spinning ? Got{spin_[i]} : i < got_.size() ? got_[i] : Got();
        ShowItemIcon(resultIcons_[i].Get(), shown.Id);
        View().Text("r_count_" + std::to_string(i), CountText(shown.Count));
    }
}

}  // namespace ZoMobile
