/*
 * Runs the premium warehouse window: its life, its place beside the inventory, what it shows, and
 * the dialogue about key and password. The state lives in the session's VipStorageFamily; Bind
 * listens to its events, which open, close or redraw the window, while user actions go the other
 * way as requests. Using a key without a password takes a detour: UseKey remembers the bag
 * position, AskPassword and ConfirmPassword set the password, and OnResult calls UseKey again.
 * Build must have filled the slots and labels before Refresh can draw them.
 */
#include "windows/items/storage/vip_window.h"

#include <fmt/format.h>

#include "base/log.h"
#include "base/numbers.h"
#include "content/content_resources.h"
#include "engine/canvas/pointer.h"
#include "session/items/items.h"
#include "session/items/vip_storage.h"
#include "session/self/genie.h"
#include "ui/hud_parts.h"
#include "ui/information/information_box.h"
#include "ui/items/tooltip_model.h"
#include "ui/widgets/count_prompt.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/merchant_slot.h"
#include "windows/items/bag/inventory_window.h"
#include "windows/items/storage/vip_layout.h"

namespace ZoMobile {

static void Refuse(const std::string& text) { ZoInformationBox::Write(text, 0xFF8080); }

void ZoVipWarehouseWindow::OpenFromNpc(std::uint16_t npcId) {
    // Only a request is sent here. The window appears later, on OnVipOpened or
    // OnVipPasswordRequired, or when OnResult reports a refusal.
    if (!HudParts::Current<ZoVipWarehouseWindow>()) return;
    ZoInventoryWindow::EnsureOpen();
    const auto& session = GameSession::Current().ActiveSession();
    if (!session || !session->VipStorage().RequestVipOpen(npcId)) Refuse("VIP depo şu anda açılamıyor.");
}

void ZoVipWarehouseWindow::ToggleFromAfar() {
    // NPC id 0 stands for opening from afar; UseKey turns keys away while the storage reports that
    // id.
    if (auto* window = HudParts::Current<ZoVipWarehouseWindow>())
        window->Visible() ? window->CloseStorage() : OpenFromNpc(0);
}

// ---- Life

ZoVipWarehouseWindow::ZoVipWarehouseWindow()
    : ZoWindow({.size = {347, 525},
                .tag = "ZOMOBILE_VIP_LAYOUT",
                .inSafeArea = false,
                .fit = [this](UiRect& window, Vec2 room) {
                    // Together with the inventory.
                    const Vec2 most = (room - 20.0f) / Vec2(950, 627);
                    // The 950 by 627 cover both windows side by side. A room of 1160 by 647 leaves
                    // 1140 by 627 after the margin, thus 1.2 and 1, and the smaller one counts.
                    // Dock takes the result as its upper limit.
                    scale_ = Clamp(std::min(most.x, most.y), 0.45f, 1.35f);
                    window.SetScale(scale_);
                }}) {}
// Defined here because the header merely declares ZoClientCountPrompt, and unique_ptr needs the
// complete type to delete it.
ZoVipWarehouseWindow::~ZoVipWarehouseWindow() = default;

void ZoVipWarehouseWindow::Bind(TarrowOnlineSession& session) {
    VipStorageFamily& storage = session.VipStorage();
    Listen(storage.OnVipOpened, [this] {
        if (!ShowBesideInventory()) return;
        Choose(nullptr);
        if (passwordPrompt_) passwordPrompt_->Hide();
        // Emptied before Refresh, which writes its hint about the key only into an empty status
        // line.
        Status("");
        Refresh();
    });
    // The storage is not open yet at this point, so the slots stay empty behind the question.
    Listen(storage.OnVipPasswordRequired, [this] {
        if (ShowBesideInventory()) AskPassword(false);
    });
    Listen(storage.OnVipClosed, [this] { Close(); });
    Listen(storage.OnVipChanged, [this] { Refresh(); });
    Listen(storage.OnVipActionResult,
           [this](std::uint8_t operation, std::uint8_t result) { OnResult(operation, result); });
    // The bag matters too: a key waiting in it is shown in the key slot.
    Listen(session.Items().Inventory().Changed, [this](bool) { Refresh(); });
    Close();
}

void ZoVipWarehouseWindow::Build(LayoutView& frame) {
    const auto file = ZoContentResources::Load<DataAsset>("UI/ZO/ak_re_cash_warehouse_layout");
    if (!file) throw DataError("ak_re_cash_warehouse_layout is missing");
    SceneObject& panel = frame.Root().Owner();
    panel.SetName("ZO_VIP_Warehouse");
    panel.Get<Image>()->SetColor({0.04f, 0.04f, 0.06f, 0.9f});
    const std::function<void()> close = [this] { CloseStorage(); };
    // The layout brings its own close button; a second one, VIPClose, is added below with the same
    // handler.
    VipLayout layout = VipLayout::Build(AsText(file->Data()), panel, close);
    locks_ = std::move(layout.locks);
    // selected_ points into slots_, so the two are reset together. Once the loop below is done
    // slots_ must not grow, or such pointers would dangle.
    slots_.clear();
    selected_ = nullptr;
    for (const VipLayout::Area& area : layout.areas) {
        const Place place = Place::TopLeft(area.rect.Min(), area.rect.Size());
        // The key area becomes a button. For other areas the id is the warehouse position, and an
        // id that is no number from 0 to VipSlotCount - 1 gets no slot.
        if (area.type == VipLayout::KeyArea)
            keyIcon_ = AddButton(panel, "VipKey", place, {},
                                 [this] {
                                     CanvasInput::HearOnce();
                                     UseKey(-1);
                                 })
                           .Owner()
                           .Get<Image>();
        else if (const auto number = ParseInteger(area.id);
                 number && *number >= 0 && *number < VipStorageFamily::VipSlotCount)
            AddSlot(std::uint8_t(*number), AddElement(panel, fmt::format("Vip_{}", *number), place).Owner());
    }

    status_ = &AddLabel(panel, "VIPStatus", Place::TopLeft(15, 501, 307, 20), "",
                        {.size = 12, .color = {1, 0.8f, 0.42f, 1}, .align = Corner::Left, .smallestSize = 8});
    expiration_ = &AddLabel(panel, "VIPExpiration", Place::TopLeft(15, 480, 307, 20), "",
                            {.size = 12, .align = Corner::Left});
    AddButton(panel, "VIPClose", Place::TopLeft(300, 8, 29, 29), {.color = {0.18f, 0.12f, 0.1f, 0.9f}}, "X",
              {.size = 16}, close);
    // The window works without its prompts: transfers then take the whole stack, and AskPassword
    // can do no more than set the status. Code that uses a prompt outside its own callback
    // therefore tests for null first.
    try {
        quantityPrompt_ = std::make_unique<ZoClientCountPrompt>(panel, 1, [this] { ConfirmQuantity(); });
        passwordPrompt_ = std::make_unique<ZoClientCountPrompt>(panel, 1, [this] { ConfirmPassword(); });
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_VIP_LAYOUT: {}", error.what());
    }
}

// With a session the storage is told to close, and the window follows on OnVipClosed. Without one
// there is nobody to tell.
void ZoVipWarehouseWindow::CloseStorage() { Session() ? Storage().CloseVipWarehouse() : Close(); }

void ZoVipWarehouseWindow::OnClosed() {
    Choose(nullptr);
    if (quantityPrompt_) quantityPrompt_->Hide();
    if (passwordPrompt_) passwordPrompt_->Hide();
}

void ZoVipWarehouseWindow::OnFrame() {
    // Docking on each frame lets the panel follow the inventory when that is moved or resized.
    if (Visible()) ZoInventoryWindow::IsOpen() ? Dock() : CloseStorage();
}

// ---- Showing

bool ZoVipWarehouseWindow::ShowBesideInventory() {
    // The inventory comes first: Dock needs its rects, and OnFrame would close this window again
    // without it.
    ZoInventoryWindow::EnsureOpen();
    if (!Open()) return false;
    Dock();
    Refresh();
    return true;
}

void ZoVipWarehouseWindow::Dock() {
    const std::vector<UiRect*> inventory = ZoInventoryWindow::CollectVisibleRects();
    if (inventory.empty()) return;
    UiRect& panel = View().Root();
    const UiRect& canvas = *UiRect::Of(*panel.Owner().Parent());
    const Rect main = canvas.AreaOf(*inventory.front()), whole = canvas.Area();
    // The first and the last visible rect are compared, and the one further left is the border
    // that this window must not cross.
    const float edge = std::min(main.x, canvas.AreaOf(*inventory.back()).x);
    // Shrinks the panel to the room left of the inventory, with 4 units to spare. At a width of
    // 347 and an edge 304 from the canvas side, 300 / 347 gives about 0.86. The lower bound of 1
    // keeps the scale above zero when there is no room.
    const float scale = std::min(scale_, std::max(edge - whole.x - 4, 1.0f) / panel.Width());
    if (scale != panel.Owner().LocalScale().x) panel.SetScale(scale);
    // Positions count from the middle of the canvas. The right side of the panel touches the edge:
    // at scale 1 and edge 400 its centre lies at 400 - 173.5 = 226.5. In height it is centred on
    // the first inventory rect.
    panel.SetPosition(Vec2(edge - scale * panel.Width() / 2, main.Center().y) - whole.Center());
}

void ZoVipWarehouseWindow::Status(const std::string& text) {
    if (status_) status_->SetText(text);
}

void ZoVipWarehouseWindow::Refresh() {
    // Changes that arrive while the window is hidden are skipped without loss, since
    // ShowBesideInventory refreshes after opening.
    if (!Visible() || !Session()) return;
    const bool active = Storage().VipKeyActive();
    for (const Slot& slot : slots_) slot.view->Show(ItemOf(slot));
    for (const auto& lock : locks_) lock->SetActive(!active);
    if (keyIcon_) {
        const int waiting = Storage().VipKeyBagSlot();
        // An active key is drawn as the first of VipKeyItems, whichever kind was used; a key still
        // in the bag is drawn as itself. Zero stands for neither.
        const std::uint32_t key = active         ? VipStorageFamily::VipKeyItems[0]
                                  : waiting >= 0 ? Session()->Items().Inventory().BagSlot(waiting).Id
                                                 : 0;
        keyIcon_->SetSprite(ZoItemIcons::Get(key));
        // Full strength means active and 0.55 means waiting in the bag. Without a sprite the slot
        // is just tinted faintly.
        keyIcon_->SetColor(keyIcon_->GetSprite() ? Color(1, 1, 1, active ? 1 : 0.55f)
                                                 : Color(1, 0.8f, 0.3f, 0.18f));
        // Written only into an empty line, so that a refresh does not wipe out the result of an
        // action.
        if (!active && status_->Text().empty())
            Status(waiting < 0 ? "VIP anahtarı etkin değil: çantadaki anahtarı anahtar yuvasına sürükle."
                               : "Anahtarı etkinleştirmek için anahtar yuvasına dokun ya da sürükle.");
    }
    const std::uint32_t end = active ? Storage().VipExpiresAt() : 0;
    expiration_->SetText(end ? "VIP bitiş: " + LocalMoment(end, "%d.%m.%Y %H:%M")
                             : "VIP anahtarı etkin değil");
}

void ZoVipWarehouseWindow::OnResult(std::uint8_t operation, std::uint8_t result) {
    constexpr std::uint8_t LongEnough = 5, NoKey = 21;
    const bool done = result == 1;
    switch (operation) {
        case VipStorageFamily::VipOpen:
            // Success needs nothing here, because OnVipOpened shows the window.
            if (done) return;
            ShowBesideInventory();
            Status(result == NoKey ? "Aktif VIP anahtarı gerekli."
                                   : fmt::format("VIP depo açılamadı ({}).", result));
            return Refuse(result == NoKey
                              ? "VIP depoyu uzaktan açmak için aktif VIP anahtarı gerekli."
                              : fmt::format("VIP depo sunucu tarafından açılamadı ({}).", result));
        case VipStorageFamily::VipSetPassword:
            Status(done ? "Şifre kaydedildi." : "VIP şifresi kaydedilemedi.");
            // The exchange stands first so that the flag is cleared on failure as well. After
            // success the key that started the question is used at last.
            if (std::exchange(settingPassword_, false) && done) UseKey(keyBagPending_);
            return;
        case VipStorageFamily::VipUseKey:
            if (done) return Status("VIP anahtarı etkinleşti.");
            if (result == LongEnough) return Status("Süre 30 günden fazlayken uzatılamaz.");
            // A key refused for want of a password leads to setting one, which comes back to
            // UseKey. This must precede the general refusal below.
            if (!Storage().VipPasswordSet()) return AskPassword(true);
            Status("Anahtar kabul edilmedi: depo NPC'sine yakın ol; ticaret, pazar ve Genie kapalı olsun.");
            return Refuse(fmt::format("VIP anahtarı kullanılamadı ({}).", result));
        default:
            Status(done ? "İşlem tamamlandı." : fmt::format("Sunucu işlemi reddetti ({}).", result));
            // A wrong password brings the question up again.
            if (operation == VipStorageFamily::VipEnterPassword && !done) AskPassword(false);
    }
}

// ---- Key and password

void ZoVipWarehouseWindow::UseKey(int bagPosition) {
    if (!Session()) return;
    if (bagPosition < 0) bagPosition = Storage().VipKeyBagSlot();
    if (Storage().VipNpcId() == 0) return Status("Anahtarı kullanmak için depo NPC'sinden aç.");
    if (bagPosition < 0) return Status("Çantada [VIP] Vault Key / Safe Key yok.");
    // Remembered before the checks that follow, because the detour through AskPassword ends in a
    // new call with this position.
    keyBagPending_ = bagPosition;
    if (Session()->Genie().GenieActive()) {
        Status("Önce Genie'yi kapat, sonra anahtarı kullan.");
        return Refuse("VIP anahtarı için Genie'yi kapat.");
    }
    if (!Storage().VipPasswordSet()) return AskPassword(true);
    Status(Storage().RequestVipUseKey(bagPosition) ? "Anahtar kullanılıyor..."
                                                   : "İşlem gönderilemedi (depo NPC'sine yakın ol).");
}

void ZoVipWarehouseWindow::AskPassword(bool newOne) {
    // The flag decides which request ConfirmPassword sends, and whether OnResult goes on with the
    // key.
    settingPassword_ = newOne;
    if (newOne) Status("Anahtar için önce 4 haneli VIP şifresi belirle.");
    if (passwordPrompt_)
        passwordPrompt_->AskSecret(newOne ? "Yeni şifre girin (4 hane)" : "VIP depo şifresi",
                                   VipStorageFamily::PasswordLength);
}

void ZoVipWarehouseWindow::ConfirmPassword() {
    if (!Session()) return;
    const std::string& password = passwordPrompt_->Input().Text();
    // A request that is not sent leaves the prompt open with what was typed, so the player can try
    // again.
    if (!(settingPassword_ ? Storage().RequestVipSetPassword(password)
                           : Storage().RequestVipEnterPassword(password)))
        return Status(settingPassword_ ? "4 haneli rakam gir." : "4 haneli VIP şifresi gir.");
    passwordPrompt_->Hide();
    Status(settingPassword_ ? "Şifre kaydediliyor..." : "VIP depo yanıtı bekleniyor.");
}

}  // namespace ZoMobile
