/*
 * Holds the inventory window's life and display: it maps slots to places in the session's
 * inventory, opens and closes, follows the session's events and redraws. Nearly everything visible
 * goes through Refresh, which reads the session anew for each slot instead of keeping a copy of
 * the items. Events from the session mostly end in that call, after questions and tooltips that
 * may no longer fit have been taken away. The static functions let other code ask about the
 * current client's window, which may be missing or closed.
 */
#include "windows/items/bag/inventory_window.h"

#include "base/numbers.h"
#include "base/text.h"
#include "engine/platform/input.h"
#include "session/items/items.h"
#include "session/items/maintenance.h"
#include "session/items/vip_storage.h"
#include "session/merchants/exchange.h"
#include "session/merchants/upgrades.h"
#include "ui/hud_parts.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/count_prompt.h"
#include "ui/widgets/merchant_slot.h"

namespace ZoMobile {

// Only the magic bag depends on the page. Its slot 3 on page 1 is InventMbag + MbagMax + 3; slots
// of the other sections ignore mbagPage.
int ZoInventoryWindow::SlotView::AbsoluteIndex(int mbagPage) const {
    switch (section) {
        case Section::Equip:
            return pos;
        case Section::Bag:
            return ZoInventory::InventInvent + pos;
        case Section::Cos:
            return ZoInventory::TaviskIndex(pos);
        default:
            return ZoInventory::InventMbag + ServerPos(mbagPage);
    }
}

// Magic bag positions run on across the pages, so the second page starts at MbagMax. The result is
// one byte, and larger positions would wrap.
std::uint8_t ZoInventoryWindow::SlotView::ServerPos(int mbagPage) const {
    return std::uint8_t(section == Section::Mbag ? pos + ZoInventory::MbagMax * mbagPage : pos);
}

// ---- For others

UiRect* ZoInventoryWindow::OpenPanel() {
    auto* window = ZoClientInstance<ZoInventoryWindow>::Current();
    return window && window->Visible() ? &window->View().Root() : nullptr;
}

void ZoInventoryWindow::EnsureOpen() {
    if (auto* window = HudParts::Current<ZoInventoryWindow>(); window && !window->Visible()) window->Open();
}

void ZoInventoryWindow::RefreshSlots() {
    if (auto* window = ZoClientInstance<ZoInventoryWindow>::Current()) window->Refresh();
}

std::vector<UiRect*> ZoInventoryWindow::CollectVisibleRects() {
    // IsOpen also makes sure that there is a current window, which the next line dereferences.
    if (!IsOpen()) return {};
    const auto& window = *ZoClientInstance<ZoInventoryWindow>::Current();
    // The costume blocker sits inside base_cos, so whether it runs tells whether that panel is
    // open.
    if (window.cosBlocker_ && window.cosBlocker_->Running())
        return {window.mainBlocker_.Get(), window.cosBlocker_.Get()};
    return {window.mainBlocker_.Get()};
}

// May be asked often, even before the window was opened. Null means that there is no picture to be
// had now.
Ref<Sprite> ZoInventoryWindow::SideButtonSprite() {
    auto* window = ZoClientInstance<ZoInventoryWindow>::Current();
    if (!window || window->lacksLayout_) return nullptr;
    if (!window->Frame().View()) {
        // A failure counts as final only if a canvas exists. Without one the flag stays false, and
        // a later call tries again.
        window->lacksLayout_ = ZoUiCanvas::Find() != nullptr;
        return nullptr;
    }
    const Image* button = window->view_->Get<Image>("btn_open_cos");
    return button ? button->GetSprite() : nullptr;
}

// ---- Life

static void FitInventory(UiRect& window, Vec2 room) {
    constexpr float MaxScale = 1.6f;
    // Height alone decides, with 24 units left free. A window 600 high in a room of 624 gets scale
    // 1, and from 984 upwards it stays at 1.6. If the room is not known yet, 1.5 is used.
    window.SetScale(room.y > 0 ? std::min((room.y - 24) / window.Height(), MaxScale) : 1.5f);
}

ZoInventoryWindow::ZoInventoryWindow()
    : ZoWindow(
          {.anchor = Corner::Right, .offset = {-12, 0}, .tag = "ZOMOBILE_INVENTORY", .fit = FitInventory}) {}
ZoInventoryWindow::~ZoInventoryWindow() = default;

void ZoInventoryWindow::OnFrame() {
    // The check for typing keeps an "i" written into a text field from toggling the window.
    if (Input::KeyPressed(Key::I) && ZoClientContext::HasManualInput() && !CanvasInput::Typing()) Toggle();
}

void ZoInventoryWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.Items().Inventory().Changed, [this](bool) { HandleInventoryChanged(); });
    Listen(session.Items().OnItemRemoveResult, [this](bool removed) {
        // After a refusal the item is still there, so the selection stays.
        if (removed) selected_ = nullptr;
        ShowInfo(removed ? "Eşya silindi." : "Sunucu eşyayı silmeyi reddetti.");
    });
    Listen(session.Maintenance().OnInventoryMaintenancePrompt,
           [this](std::uint8_t stage) { HandleMaintenancePrompt(stage); });
    Listen(session.Exchange().OnRightClickExchangeItemsChanged, [this] { Refresh(); });
    Listen(session.Upgrades().OnItemSealResult,
           [this](std::uint8_t operation, std::uint8_t result) { HandleSealResult(operation, result); });
    // Clears what an earlier session left, such as an open question or its items, and draws the
    // slots from the new one.
    Unbind();
}

void ZoInventoryWindow::Unbind() {
    // The prompt may not have been created yet.
    if (sealPrompt_) sealPrompt_->Hide();
    tooltip_.Hide();
    CancelTrash();
    Refresh();
}

void ZoInventoryWindow::OnOpened() {
    const ZoInventory* inventory = Inventory();
    // The empty message in the last case hides the box, along with anything it said before.
    ShowInfo(!inventory             ? "Oturum yok"
             : !inventory->Loaded() ? "Envanter okunamadi:\n" + inventory->Note()
                                    : "");
    Refresh();
}

void ZoInventoryWindow::OnClosed() {
    if (Session()) Session()->VipStorage().CloseVipWarehouse();
    if (sealPrompt_) sealPrompt_->Hide();
    tooltip_.Hide();
    CancelTrash();
}

// Relies on a session being present, as it is called for that session's own Changed.
void ZoInventoryWindow::HandleInventoryChanged() {
    ZoInventory& inventory = *Inventory();
    tooltip_.Hide();
    // The delete question is dropped only if its slot now holds something else; other changes
    // leave it open. An index of -1 means that nothing is being asked.
    if (removal_.index >= 0 && inventory.Slot(removal_.index).Id != removal_.itemId) CancelTrash();
    Refresh();
    // What is worn is put on by PlayerAppearance, which listens itself.
}

// ---- Showing

ZoInventory* ZoInventoryWindow::Inventory() const {
    return Session() ? &Session()->Items().Inventory() : nullptr;
}

// Without a session each slot counts as empty, so Refresh clears the window after a disconnect.
ZoItemSlot ZoInventoryWindow::ItemOf(const SlotView& slot) const {
    return Session() ? Inventory()->Slot(slot.AbsoluteIndex(mbagPage_)) : ZoItemSlot{};
}

bool ZoInventoryWindow::MagicBagPageEquipped() const {
    // The two bags are worn in neighbouring slots: page 0 looks at Bag1Slot, page 1 at the one
    // after it.
    return Session() && !Inventory()->Slot(ZoInventory::Bag1Slot + mbagPage_).IsEmpty();
}

void ZoInventoryWindow::Refresh() {
    // Changes that come while the window is closed are not drawn; OnOpened calls this again to
    // catch up.
    if (!Visible()) return;
    for (const auto& slot : slots_) {
        slot->view->Show(ItemOf(*slot));
        slot->view->SetRing(RingOf(*slot), float(slot->pos) * 13);
    }
    const ZoInventory* inventory = Inventory();
    view_->Text("text_gold", inventory ? Grouped(inventory->Gold()) : "");
    // Weights are kept in tenths, so 1234 stands for 123.4. Dividing by 10.0 rather than 10 keeps
    // the last digit.
    view_->Text("text_weight", inventory ? Fixed(inventory->Weight() / 10.0, 1) + "/" +
                                               Fixed(inventory->MaxWeight() / 10.0, 1)
                                         : "");
    view_->Active("img_hide", !MagicBagPageEquipped());
    UpdateToggles();
}

void ZoInventoryWindow::UpdateToggles() {
    // States are asked for again each time instead of being stored, so changes made elsewhere show
    // up at the next refresh.
    for (const TwoStates& toggle : toggles_) view_->Check(toggle.id, toggle.on());
}

void ZoInventoryWindow::SetCosOpen(bool open) {
    // Without a costume panel the button that opens it is left as it is.
    if (!cosBlocker_) return;
    view_->Active("base_cos", open);
    view_->Active("btn_open_cos", !open);
}

void ZoInventoryWindow::ShowInfo(const std::string& message) {
    constexpr int LongMessage = 81;
    constexpr float Margins = 12;
    // There is no label before Build has run; such messages are dropped.
    if (!info_) return;
    info_->SetText(message);
    // Up to 80 characters are shown in size 12, longer messages in size 9. Text and size have to
    // be set before the height is measured below.
    info_->SetFontSize(TextLength(message) < LongMessage ? 12 : 9);
    SceneObject& box = *info_->Owner().Parent();
    box.SetActive(!message.empty());
    // No higher than its text, since it lies over the figure.
    UiRect::Of(box)->SetHeight(info_->PreferredHeight() + Margins);
}

}  // namespace ZoMobile
