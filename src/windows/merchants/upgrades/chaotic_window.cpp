/*
 * Runs the generator window: the player picks a bag piece, a count and options, starts the
 * exchange and sees the latest results. Session events wired in Bind open and close it and bring
 * results, while Build routes the layout's clicks to Click and the cell handlers. The selection is
 * a slot together with the id seen there, and RefreshBag drops it when the two no longer agree.
 * running_ holds back a second exchange until the server reports the end, the player stops or the
 * window closes.
 */
#include "windows/merchants/upgrades/chaotic_window.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "session/items/items.h"
#include "session/nearby/states.h"
#include "ui/information/information_box.h"
#include "ui/widgets/art_parts.h"

namespace ZoMobile {

namespace {

// In the order of Option, which indexes this table.
constexpr const char* Toggles[] = {"btn_bank",  "btn_vipbank", "btn_sell",  "btn_warrior",
                                   "btn_rogue", "btn_mage",    "btn_priest"};
constexpr const char* CountField = "txt_gift_name";
constexpr std::uint32_t Refusal = 0xFF8080;

}  // namespace

ZoChaoticWindow::ZoChaoticWindow()
    : ZoWindow({.resource = "UI/ZO/Quorlen/re_piecechange",
                .maxScale = 1.4f,
                .tag = "ZOMOBILE_CHAOTIC_UIF",
                .style = LayoutStyle{.mayLackPictures = true}}) {}

void ZoChaoticWindow::Bind(TarrowOnlineSession& session) {
    Unbind();
    ChaoticFamily& chaotic = session.Chaotic();
    // A window that is already open is closed first, then opened anew.
    Listen(chaotic.OnChaoticOpened, [this](std::uint16_t) {
        Close();
        if (!Open()) ZoInformationBox::Write("Chaotic Generator arayüzü yüklenemedi.", Refusal);
    });
    // A failure changes nothing on screen, and running_ waits for OnChaoticFinished in either
    // case.
    Listen(chaotic.OnChaoticResult, [this](bool success, std::uint32_t item, std::uint8_t) {
        if (success) Result(item);
    });
    Listen(chaotic.OnChaoticFinished, [this] { running_ = false; });
    Listen(chaotic.OnChaoticDropList,
           [this](const ChaoticFamily::DropQuestion& asked, std::uint32_t gold, const auto& drops) {
               // The bag's questions are answered through the same event. Since SelectPiece clears
               // resultsOf_, a late list for an earlier piece is dropped here as well.
               if (asked.By == ChaoticFamily::Asker::Generator && asked.ItemId == resultsOf_)
                   DropList(gold, drops);
           });
    Listen(chaotic.OnChaoticBlockReset, [this] { BlockReset(); });
    Listen(session.States().OnNpcForgotten, [this] { Close(); });
}

// The flag must go with the list: left set, it would keep LoadBlocked from reading the next
// player's list.
void ZoChaoticWindow::Unbind() {
    blockList_.clear();
    blockUpdated_ = false;
    Close();
}

void ZoChaoticWindow::Build(LayoutView& view) {
    for (int p = 0; p < ZoInventory::HaveMax; ++p) {
        const std::string number = std::to_string(p);
        slotIcons_[p] = view.Icon("a_slot_" + number);
        // The click goes to the slot's own element if the layout has one, otherwise to its icon.
        view.Click((view.Element("s" + number) ? "s" : "a_slot_") + number, [this, p] { SelectPiece(p); });
    }
    pieceIcon_ = view.Icon("a_piece");
    for (std::size_t i = 0; i < results_.size(); ++i)
        results_[i].icon = view.Icon("a_m_" + std::to_string(i));
    for (int i = 0; i < DropCells; ++i) {
        // The layout counts these from 1, the cells from 0.
        const std::string number = std::to_string(i + 1);
        dropCells_[i].icon = view.Icon("ar_" + number, [this, i] { DropTapped(i); });
        view.Text("ar_count_" + number, "");
    }
    for (int i = 0; i < BlockCells; ++i)
        blockCells_[i].icon =
            view.Part("base" + std::to_string(i + 1)).Icon("area", [this, i] { BlockTapped(i); });
    view.Edit(CountField, {.limit = 3, .kind = InputKind::Integer});
    view.Text("reqoah", "0");
    view.Text("strpagex", "1/1");
    view.Text("strpagex3", "1/1");
    Listen(view.OnClick, [this](const std::string& id) { Click(id); });
}

// Borrows OnClosed to clear toggles, run and side lists, then resets what a closed window may
// keep: the selection, the count and the results.
void ZoChaoticWindow::OnOpened() {
    OnClosed();
    selectedSlot_ = -1;
    selectedId_ = 0;
    SetCount(1);
    // The assignment in the argument clears the cell's id along with its icon.
    for (Cell& cell : results_) ShowItemIcon(cell.icon.Get(), cell.item = 0);
    LoadBlocked();
    RefreshBag();
}

void ZoChaoticWindow::OnClosed() {
    toggled_.reset();
    // After the reset, as it draws the buttons from toggled_.
    Paint();
    running_ = false;
    dropSlot_ = -1;
    resultsOf_ = 0;
    View().Active("resultx", false);
    View().Active("blockx", false);
}

void ZoChaoticWindow::OnFrame() {
    // The bag is polled, at 60 frames a second four times each second.
    if (Visible() && Clock::FrameNumber() % 15 == 0) RefreshBag();
}

void ZoChaoticWindow::RefreshBag() {
    if (!Session()) return;
    const ZoInventory& inventory = Session()->Items().Inventory();
    // The piece was used up or moved. Without this an exchange would name an id the slot no longer
    // holds. dropSlot_ is left as it is.
    if (selectedSlot_ >= 0 && inventory.BagSlot(selectedSlot_).Id != selectedId_) {
        selectedSlot_ = -1;
        selectedId_ = 0;
    }
    for (int p = 0; p < ZoInventory::HaveMax; ++p) {
        const ZoItemSlot& item = inventory.BagSlot(p);
        // The chosen piece is faded in the bag while pieceIcon_ shows it.
        ShowItemIcon(slotIcons_[p].Get(), item.Id, {1, 1, 1, p == selectedSlot_ ? 0.35f : 1});
        View().Text("s_count_" + std::to_string(p),
                    !item.IsEmpty() && item.Count >= 2 ? std::to_string(item.Count) : "");
    }
    ShowItemIcon(pieceIcon_.Get(), selectedId_);
    View().Text("text_gold", Grouped(inventory.Gold()));
}

// Tapping an empty slot keeps the current selection.
void ZoChaoticWindow::SelectPiece(int position) {
    const std::uint32_t item = Session() ? Session()->Items().Inventory().BagSlot(position).Id : 0;
    if (item == 0) return;
    selectedSlot_ = dropSlot_ = position;
    selectedId_ = item;
    // An answer still under way for the previous piece no longer matches.
    resultsOf_ = 0;
    RefreshBag();
}

// An empty or unreadable field counts as 0, as does a missing one.
int ZoChaoticWindow::Count() {
    auto* field = View().Get<InputField>(CountField);
    return field ? int(ParseInteger(field->Text()).value_or(0)) : 0;
}

void ZoChaoticWindow::SetCount(int count) {
    if (auto* field = View().Get<InputField>(CountField)) field->SetText(std::to_string(count));
}

// Each id is compared in turn, and an unknown one does nothing beyond ending the edit of the
// count.
void ZoChaoticWindow::Click(const std::string& id) {
    if (auto* field = View().Get<InputField>(CountField)) field->StopEditing();
    if (id == "btn_start") BeginExchange();
    // Sends nothing; it only lets another exchange begin.
    if (id == "btn_stop") running_ = false;
    // The buttons step between 1 and 100: 99 still goes up, 100 does not.
    if (id == "btn_plus" && Count() <= 99) SetCount(Count() + 1);
    if (id == "btn_down" && Count() >= 2) SetCount(Count() - 1);
    // The request is sent inside the condition, so resultsOf_ changes only when it went out.
    if (id == "btn_result" && dropSlot_ >= 0 && Session() &&
        Session()->Chaotic().RequestChaoticDropList(ChaoticFamily::Asker::Generator, dropSlot_))
        resultsOf_ = Session()->Items().Inventory().BagSlot(dropSlot_).Id;
    if (id == "btn_nextes") ShowDrops(dropPage_ + 1);
    if (id == "btn_prives") ShowDrops(dropPage_ - 1);
    if (id == "btn_nextes3") ShowBlocked(blockPage_ + 1);
    if (id == "btn_prives3") ShowBlocked(blockPage_ - 1);
    if (id == "btn_save") Save();
    if (id == "btn_reset") AskReset();
    if (id == "btn_close2") View().Active("resultx", false);
    if (id == "btn_close3") View().Active("blockx", false);
    for (int option = 0; option < OptionCount; ++option)
        if (id == Toggles[option]) Switch(Option(option));
}

void ZoChaoticWindow::BeginExchange() {
    if (!Session()) return;
    // Checks the selection against the bag as it is now, not as it was up to 15 frames ago.
    RefreshBag();
    if (selectedId_ == 0) return ZoInformationBox::Write("Place one of the 7 pieces.", Refusal);
    if (running_) return;
    // A failed send leaves running_ false, so the player can try again at once.
    running_ = Session()->Chaotic().SendChaoticExchange(selectedId_, selectedSlot_, Count(),
                                                        {.Bank = toggled_[Bank],
                                                         .Sell = toggled_[Sell],
                                                         .VipBank = toggled_[VipBank],
                                                         .Warrior = toggled_[Warrior],
                                                         .Rogue = toggled_[Rogue],
                                                         .Mage = toggled_[Mage],
                                                         .Priest = toggled_[Priest]});
}

// Turning an option off affects no other. Turning one on clears those it excludes: the two banks
// exclude each other, and Sell excludes the four classes, which may be combined. With Sell on,
// Mage clears Sell, and Rogue can then join Mage.
void ZoChaoticWindow::Switch(Option option) {
    if (toggled_.flip(option)[option]) {
        if (option == Bank) toggled_.reset(VipBank);
        if (option == VipBank) toggled_.reset(Bank);
        if (option == Sell) toggled_.reset(Warrior).reset(Rogue).reset(Mage).reset(Priest);
        // Relies on the classes being the last options in the enum.
        if (option >= Warrior) toggled_.reset(Sell);
    }
    Paint();
}

void ZoChaoticWindow::Paint() {
    for (int option = 0; option < OptionCount; ++option) {
        auto* button = View().Get<Button>(Toggles[option]);
        if (!button) continue;
        View().Check(Toggles[option], toggled_[option]);
        const auto* sprites = std::get_if<ControlSprites>(&button->Look());
        // Without a pressed picture the button can't show its state, so a golden tint does.
        if (!sprites || !sprites->pressed)
            button->Target()->SetColor(toggled_[option] ? Color(1, 0.82f, 0.3f, 1) : Color(1));
        else if (sprites->highlighted)  // a mouse over it would hide its state
            button->SetLook(
                ControlSprites{.highlighted = {}, .pressed = sprites->pressed, .chosen = {}, .disabled = {}});
    }
}

// Each swap puts the carried item in and takes the old one on to the next cell: A, B, C with a new
// D become D, A, B, and C falls out.
void ZoChaoticWindow::Result(std::uint32_t item) {
    for (Cell& cell : results_) {
        std::swap(cell.item, item);
        ShowItemIcon(cell.icon.Get(), cell.item);
    }
}

}  // namespace ZoMobile
