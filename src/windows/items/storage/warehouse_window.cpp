/*
 * Shows a page of the warehouse or clan bank together with the bag, and turns taps, drops and coin
 * amounts into requests. Build keeps the parts of the layout that IsUsed accepts and registers a
 * cell for each usable area; Bind ties the window to the session's events. Two taps or one drop
 * end in Move, which settles the goal and sends the request. What is displayed comes from the
 * session through Refresh, so nothing moves on screen until a change is reported. Selected cells
 * are held as pointers into cells_, which must not grow after Build.
 */
#include "windows/items/storage/warehouse_window.h"

#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/items/equipment_names.h"
#include "session/items/items.h"
#include "session/items/warehouse.h"
#include "ui/information/information_box.h"
#include "ui/items/item_colors.h"
#include "ui/taskbar.h"
#include "ui/widgets/count_prompt.h"
#include "ui/widgets/merchant_slot.h"

namespace ZoMobile {

namespace {

using Node = ZoUif::Node;
using NodeType = ZoUif::NodeType;

constexpr int BankArea = 3, BagArea = 11;
constexpr const char *PageText = "string_page", *BagName = "string_item_name",
                     *BankName = "string_wareitem_name";
constexpr const char *ChooseGoal = "Hedef yuvaya dokun", *Waiting = "Sunucu yaniti bekleniyor";

// Buttons and images pass unseen, strings by their id, and areas by type and number. An area of
// another type has 0 places, so that no number fits it.
bool IsUsed(const Node& node) {
    if (node.type == NodeType::String)
        return std::ranges::any_of(std::array{PageText, BagName, BankName},
                                   [&](const char* id) { return SameIgnoringCase(id, node.id); });
    if (node.type != NodeType::Area) return node.type == NodeType::Button || node.type == NodeType::Image;
    const int places = node.areaType == BankArea  ? WarehouseFamily::WarehousePageSize
                       : node.areaType == BagArea ? ZoInventory::HaveMax
                                                  : 0;
    const auto number = ParseInteger(node.id);
    return number && *number >= 0 && *number < places;
}

// The stack must fit as a whole: 6000 onto 3999 gives 9999 and passes, 6000 onto 4000 does not. A
// source that expires is not merged.
bool CanMerge(const ZoItemSlot& source, const ZoItemSlot& target) {
    constexpr int TooMany = 10000;
    return !target.IsEmpty() && target.Id == source.Id && ZoItemTooltipCatalog::IsStackable(source.Id) &&
           source.Expiration == 0 && source.Count + target.Count < TooMany;
}

void FitWarehouse(UiRect& window, Vec2 room) {
    // The size is held at 1 or more, so that a window without one does not divide by zero.
    const Vec2 most = (room - 20.0f) / glm::max(window.Size(), Vec2(1));
    window.SetScale(Clamp(std::min(most.x, most.y), 0.45f, 1.35f));
}

}  // namespace

ZoWarehouseWindow::ZoWarehouseWindow() : ZoWindow({.tag = "ZOMOBILE_WAREHOUSE", .fit = FitWarehouse}) {}
// The prompt is complete only in this file, and its unique_ptr needs that here.
ZoWarehouseWindow::~ZoWarehouseWindow() = default;

void ZoWarehouseWindow::Bind(TarrowOnlineSession& session) {
    WarehouseFamily& warehouse = session.Warehouse();
    Listen(warehouse.OnWarehouseOpened, [this] { Begin(); });
    Listen(warehouse.OnWarehouseClosed, [this] { Close(); });
    Listen(warehouse.OnWarehouseChanged, [this] { Refresh(); });
    Listen(warehouse.OnWarehouseActionResult,
           [this](std::uint8_t operation, bool success) { OnResult(operation, success); });
    // Reported in the information box, as the window need not be open when this fails.
    Listen(warehouse.OnClanWarehouseFailed, [] {
        ZoInformationBox::Write("Klan bankası açılamadı (klan, klan premium veya sunucu ayarı).", 0xFF8080);
    });
    Listen(session.Items().Inventory().Changed, [this](bool) { Refresh(); });
    Close();
}

void ZoWarehouseWindow::Build(LayoutView& frame) {
    Node layout = ZoUif::Open("UI/ZO/re_warehouse");
    // This drops unused nodes directly under the root; what lies deeper is sorted out by the
    // finish handler.
    std::erase_if(layout.children, [](const Node& node) { return !IsUsed(node); });
    // Cleared before the view is made, because the handler below fills cells_ while LayoutView is
    // being built.
    cells_.clear();
    auto finish = [this](const Node& node, SceneObject& object) {
        // IsUsed also makes sure that the id is a number in range, which the dereference and the
        // narrowing to a byte depend on.
        if (node.type == NodeType::Area && IsUsed(node))
            AddCell(node.areaType == BankArea, std::uint8_t(*ParseInteger(node.id)), object);
    };
    view_ = std::make_unique<LayoutView>(
        layout, frame.Root(),
        LayoutStyle{
            .cut = SpriteCut::Exact, .mayLackPictures = true, .staysPressed = false, .finish = finish});
    UiRect& root = view_->Root();
    frame.Root().Owner().SetName("ZO_Warehouse_2383");
    // The outer window takes the size of the layout, which is what FitWarehouse measures.
    frame.Root().SetSize(root.Size());

    if (auto* page = view_->Get<Label>(PageText)) page->SetStyle({.size = 13, .wrap = false, .fits = true});
    for (const char* id : {BagName, BankName})
        if (auto* name = view_->Get<Label>(id))
            name->SetStyle({.size = 11, .align = Corner::Left, .wrap = false, .fits = true});
    const TextStyle coins{.size = 13, .align = Corner::Left, .wrap = false};
    status_ = &AddLabel(root, "Status", Place::TopLeft(32, 40, 355, 32), "",
                        {.size = 13, .color = {1, 0.78f, 0.42f, 1}, .wrap = false});
    wallet_ = &AddLabel(root, "WalletGildra", Place::TopLeft(55, 547, 310, 21), "", coins);
    stored_ = &AddLabel(root, "BankGildra", Place::TopLeft(55, 286, 310, 20), "", coins);

    // With a session the window waits for OnWarehouseClosed instead of closing itself.
    view_->Click("btn_close", [this] { Session() ? Session()->Warehouse().CloseWarehouse() : Close(); });
    view_->Click("btn_page_up", [this] { Turn(-1); });
    view_->Click("btn_page_down", [this] { Turn(1); });
    view_->Click("btn_gold_warehouse", [this] { ShowCoinPrompt(false); });
    view_->Click("btn_gold", [this] { ShowCoinPrompt(true); });
    // Without the prompt the rest of the window still works; the coin buttons then just set the
    // direction.
    try {
        coinPrompt_ = std::make_unique<ZoClientCountPrompt>(root, 1, [this] { ConfirmCoin(); });
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_WAREHOUSE: {}", error.what());
    }
}

void ZoWarehouseWindow::AddCell(bool bank, std::uint8_t position, SceneObject& area) {
    area.SetName((bank ? "Slot_Bank_" : "Slot_Bag_") + std::to_string(position));
    MerchantSlot& view = MerchantSlot::Attach(area);
    // The handlers look the cell up by index, since later push_backs may move the elements.
    const std::size_t index = cells_.size();
    cells_.push_back({bank, position, &view});
    // A right click acts as a tap: it selects, or completes a move already begun.
    view.Tap = view.RightClick = [this, index] { Select(cells_[index]); };
    view.LongPress = [&view] { view.LetTapFollow(); };
    // A drag that begins drops the selection and its tooltip, so that a later tap is not taken for
    // the second half of a move.
    view.MayDrag = [this] {
        OnClosed();
        return true;
    };
    view.DropOn = [this, index](SceneObject* target) { Drop(cells_[index], target); };
}

// ---- Showing

void ZoWarehouseWindow::Begin() {
    // The page is reset after opening and before Refresh, as ItemOf reads it for the bank cells.
    if (!Open()) return;
    page_ = 0;
    if (coinPrompt_) coinPrompt_->Hide();
    Status(Session()->Warehouse().WarehouseIsClan() ? "Klan Bankası" : "");
    Refresh();
}

void ZoWarehouseWindow::OnClosed() {
    tooltip_.Hide();
    // Serves as a general deselect as well, called by Refresh and at the start of a drag. The
    // status is cleared only while it still asks for a goal, so the outcome of an action stays
    // readable.
    if (std::exchange(selected_, nullptr) && status_->Text() == ChooseGoal) Status("");
}

void ZoWarehouseWindow::Status(const char* text) {
    if (status_) status_->SetText(text);
}

const ZoItemSlot& ZoWarehouseWindow::ItemOf(const Cell& cell) const {
    // Bank positions count within the page: position 5 on page_ 2 is item 2 * WarehousePageSize +
    // 5. The bag has no pages.
    return cell.bank ? Session()
                           ->Warehouse()
                           .WarehouseItems()[page_ * WarehouseFamily::WarehousePageSize + cell.position]
                     : Session()->Items().Inventory().BagSlot(cell.position);
}

void ZoWarehouseWindow::Refresh() {
    if (!Visible() || !Session()) return;
    // The contents may have changed under the selection, so it is given up before the cells are
    // redrawn.
    OnClosed();
    const WarehouseFamily& warehouse = Session()->Warehouse();
    for (const Cell& cell : cells_) cell.view->Show(ItemOf(cell));
    view_->Text(BagName, "");
    view_->Text(BankName, "");
    view_->Text(PageText, std::to_string(page_ + 1));
    stored_->SetText((warehouse.WarehouseIsClan() ? "Klan Gildra: " : "Depo Gildra: ") +
                     Grouped(std::int64_t(warehouse.WarehouseCoins())));
    wallet_->SetText("Gildra: " + Grouped(std::int64_t(warehouse.WalletCoins())));
}

void ZoWarehouseWindow::Turn(int pages) {
    // Adding PageCount keeps the sum from going negative: from page 0, -1 gives PageCount - 1, the
    // last page. From the last page, +1 wraps to 0.
    page_ = std::uint8_t((page_ + WarehouseFamily::PageCount + pages) % WarehouseFamily::PageCount);
    Refresh();
}

void ZoWarehouseWindow::OnResult(std::uint8_t operation, bool success) {
    const char* text = success ? "Islem tamamlandi"
                       : operation == WarehouseFamily::WarehouseOpen
                           ? "Depo acilamadi; Gildra ve konumu kontrol et"
                           : "Sunucu islemi reddetti";
    // A failure while the window is hidden goes to the taskbar, since nobody would see the status
    // line.
    Visible() || success ? Status(text) : ZoTaskbar::Notify(text);
    Refresh();
}

// ---- Items

void ZoWarehouseWindow::Select(const Cell& cell) {
    if (!Session()) return;
    // The selection is taken out before anything else, so it is gone whatever comes of the move.
    // Tapping the same cell again just cancels.
    if (const Cell* from = std::exchange(selected_, nullptr)) {
        tooltip_.Hide();
        return from == &cell ? Status("") : Move(*from, &cell);
    }
    const ZoItemSlot& item = ItemOf(cell);
    if (item.IsEmpty()) return;
    selected_ = &cell;
    if (auto* name = view_->Get<Label>(cell.bank ? BankName : BagName)) {
        name->SetText(EquipmentNameCatalog::NameOf(item.Id));
        name->SetColor(ColorOfItem(item.Id));
    }
    tooltip_.Show(item, {.session = Session(), .slot = &cell.view->Area()});
    Status(ChooseGoal);
}

void ZoWarehouseWindow::Drop(const Cell& from, SceneObject* target) {
    if (!target || !Session()) return;
    const MerchantSlot* view = target->GetAbove<MerchantSlot>();
    const auto to = std::ranges::find_if(cells_, [&](const Cell& cell) { return cell.view.Get() == view; });
    // A drop on something that is no cell of this window gives Move a null goal, which lets it
    // choose a place on the other side.
    Move(from, to == cells_.end() ? nullptr : &*to);
}

// The first cell that can take the whole stack wins at once, else the first empty one, else null.
// For the bank this searches the page on display and no other.
const ZoWarehouseWindow::Cell* ZoWarehouseWindow::AutoTarget(const Cell& from, bool bank) const {
    const Cell* empty = nullptr;
    for (const Cell& cell : cells_) {
        if (cell.bank != bank || &cell == &from) continue;
        if (CanMerge(ItemOf(from), ItemOf(cell))) return &cell;
        if (!empty && ItemOf(cell).IsEmpty()) empty = &cell;
    }
    return empty;
}

void ZoWarehouseWindow::Move(const Cell& from, const Cell* to) {
    const ZoItemSlot& item = ItemOf(from);
    if (item.IsEmpty()) return;
    if (!to) {
        // No goal was named, so the item crosses to the other side.
        to = AutoTarget(from, !from.bank);
    } else if (to->bank == from.bank) {
        if (!from.bank) return Status("Canta icinde tasima icin envanteri kullan");
        // Within the bank an item moves to an empty cell and does not merge.
        if (!ItemOf(*to).IsEmpty()) return Status("Bos bir yuva sec");
    } else if (!CanMerge(item, ItemOf(*to))) {
        // A stack that takes it goes before an empty place.
        const Cell* other = AutoTarget(from, to->bank);
        // An occupied goal that cannot merge is given up for the other cell, which may be null. An
        // empty goal gives way only to a stack: dropped on empty cell 7 while cell 2 can merge,
        // the item goes to 2. AutoTarget returns no other kind of occupied cell, so "not empty"
        // suffices as the test.
        if (!ItemOf(*to).IsEmpty() || (other && !ItemOf(*other).IsEmpty())) to = other;
    }
    if (!to) return Status(from.bank ? "Cantada yer yok" : "Bu sayfada yer yok");

    WarehouseFamily& warehouse = Session()->Warehouse();
    // A transfer names the bank position first and the bag position second in both directions, so
    // the two are sorted out here.
    const Cell &stored = from.bank ? from : *to, &carried = from.bank ? *to : from;
    // Both cells in the bank mean a move within the page; otherwise the whole count crosses over,
    // without a question about the amount.
    const bool sent = from.bank && to->bank
                          ? warehouse.RequestWarehouseSlotMove(page_, from.position, to->position)
                          : warehouse.RequestWarehouseTransfer(!from.bank, page_, stored.position,
                                                               carried.position, item.Count);
    Status(sent ? Waiting : "Islem gonderilemedi");
}

// ---- Coins

void ZoWarehouseWindow::ShowCoinPrompt(bool deposit) {
    // Kept until ConfirmCoin, as the prompt hands back an amount but no direction.
    depositCoins_ = deposit;
    if (coinPrompt_) coinPrompt_->Ask(deposit ? "Gildra yatır" : "Gildra çek");
}

void ZoWarehouseWindow::ConfirmCoin() {
    const auto amount = coinPrompt_->Number();
    // The tests run from left to right, so the amount and the session are used only once they are
    // known to exist. On failure the prompt stays open for another try.
    if (!amount || !Session() || !Session()->Warehouse().RequestWarehouseCoinTransfer(depositCoins_, *amount))
        return Status("Gecerli Gildra miktari gir");
    coinPrompt_->Hide();
    Status(Waiting);
}

}  // namespace ZoMobile
