/*
 * Turns taps, drags and buttons of the inventory window into requests to the server. Checks that
 * need no server come first and end in a short message; otherwise a request goes out through the
 * session, and what it changes comes back later. Destroying and locking take two steps: the first
 * notes the item in removal_ or in the seal fields, the second sends what was noted, whatever is
 * selected by then.
 */
#include <fmt/format.h>

#include "actors/local_player.h"
#include "base/clock.h"
#include "catalogs/items/equipment_names.h"
#include "session/entry/security.h"
#include "session/items/items.h"
#include "session/items/maintenance.h"
#include "session/merchants/exchange.h"
#include "session/merchants/stall_protocol.h"
#include "session/merchants/upgrades.h"
#include "session/nearby/helmet.h"
#include "session/self/self.h"
#include "ui/items/item_colors.h"
#include "ui/widgets/count_prompt.h"
#include "ui/widgets/merchant_slot.h"
#include "ui/widgets/message_box.h"
#include "windows/hotbar/hotbar.h"
#include "windows/items/bag/equipping.h"
#include "windows/items/bag/inventory_window.h"
#include "windows/items/storage/vip_window.h"
#include "windows/merchants/stalls/player_merchant_ui.h"
#include "windows/merchants/upgrades/chaotic_contents.h"
#include "windows/party/nation/name_change_window.h"
#include "world/entities/players/player_appearance.h"

namespace ZoMobile {

namespace {

using Section = ZoInventoryWindow::Section;
using Action = ZoItemTooltipWindow::Action;

/// 0 where the server knows no such move.
std::uint8_t Direction(Section from, Section to) {
    using enum ZoInventory::Direction;
    // Rows are where the item comes from, columns where it goes, both in the order equipment, bag,
    // costume, magic bag. Section must keep that order, as its values are the indices: bag to
    // magic bag is row 1, column 3.
    constexpr std::uint8_t Directions[4][4] = {
        {DirSlotSlot, DirSlotInven, 0, 0},
        {DirInvenSlot, DirInvenInven, DirInvenToTavisk, DirInvenToMbag},
        {0, DirTaviskToInven, 0, 0},
        {0, DirMbagToInven, 0, DirMbagToMbag}};
    return Directions[int(from)][int(to)];
}

constexpr const char* MagicBagStays = "Kuşanılan sihirli çanta çıkarılamaz.";
bool HoldsMagicBag(const ZoInventoryWindow::SlotView& slot) {
    const int index = slot.AbsoluteIndex(0);
    return index == ZoInventory::Bag1Slot || index == ZoInventory::Bag2Slot;
}

bool IsWorn(Section section) { return section == Section::Equip || section == Section::Cos; }

}  // namespace

// ---- Taps

void ZoInventoryWindow::Tap(SlotView& slot) {
    // The market list item opens the list in place of its info; if the list does not open, the
    // info is shown after all.
    const bool isList =
        slot.section == Section::Bag && ItemOf(slot).Id == ZoPlayerMerchantProtocol::LaretheItem;
    if (!isList || !ZoPlayerMerchantUI::OpenMarketList()) ShowItemInfo(slot, true);
}

void ZoInventoryWindow::RightClick(SlotView& slot) {
    const std::uint32_t id = slot.section == Section::Bag ? ItemOf(slot).Id : 0;
    // Tap is the way out for an empty slot, for the market list item and for an item whose
    // exchange could not be asked for.
    if (id == 0 || id == ZoPlayerMerchantProtocol::LaretheItem ||
        !Session()->Exchange().RequestRightClickExchangeOptions(id))
        Tap(slot);
}

// Answers whether something was asked for: first the exchange, then the contents. Outside the bag
// the id is 0 and nothing happens.
bool ZoInventoryWindow::Hold(SlotView& slot) {
    const std::uint32_t id = slot.section == Section::Bag ? ItemOf(slot).Id : 0;
    if (id == 0) return false;
    ExchangeFamily& exchange = Session()->Exchange();
    return exchange.RequestRightClickExchangeOptions(id) ||
           ZoChaoticContentsWindow::Request(slot.AbsoluteIndex(mbagPage_));
}

// The ring tells beforehand what Hold would do, in the same order: white for an exchange, light
// blue for contents.
std::optional<Color> ZoInventoryWindow::RingOf(const SlotView& slot) const {
    const std::uint32_t id = slot.section == Section::Bag ? ItemOf(slot).Id : 0;
    if (id != 0 && Session()->Exchange().CanRightClickExchange(id)) return Color(1);
    if (ZoChaoticContentsWindow::IsBreakable(id, slot.AbsoluteIndex(mbagPage_)))
        return Color(0.45f, 0.85f, 1, 1);
    return std::nullopt;
}

void ZoInventoryWindow::ShowItemInfo(SlotView& slot, bool pin) {
    if (Lacks(slot)) return;
    const ZoItemSlot item = ItemOf(slot);
    if (item.IsEmpty()) return tooltip_.Hide();
    // Only a pinned tooltip selects the slot and carries actions; a passing one just shows the
    // item.
    if (pin) selected_ = &slot;
    tooltip_.Show(item, {.session = Session(),
                         .slot = &slot.view->Area(),
                         .pin = pin,
                         .equipped = IsWorn(slot.section),
                         .action = pin ? FirstAction(slot, item) : Action{},
                         .action2 = pin ? SecondAction(slot, item) : Action{}});
    // Pinning a bag item also offers it to the hotbar, and the hint appears only if the hotbar
    // took it.
    if (pin && slot.section == Section::Bag && ZoHotbar::SelectInventoryItem(item.Id))
        ShowInfo("Skill bar yuvasına dokunarak ekle");
}

// The first case that fits wins. Wearing is what remains for any other bag item, even one that
// cannot be worn; EquipBagPos then gives the reason.
Action ZoInventoryWindow::FirstAction(SlotView& slot, const ZoItemSlot& item) {
    if (IsWorn(slot.section)) return {"Çıkar", [this, &slot] { Unequip(slot); }};
    if (slot.section != Section::Bag) return {};
    if (ZoNameChangeWindow::IsScroll(item.Id))
        return {"Kullan", [id = item.Id] { ZoNameChangeWindow::OpenForItem(id); }};
    if (Session()->Exchange().CanRightClickExchange(item.Id))
        return {"Kırdır",
                [this, id = item.Id] { Session()->Exchange().RequestRightClickExchangeOptions(id); }};
    return {"Giy", [this, &slot] { AutoEquip(slot); }};
}

Action ZoInventoryWindow::SecondAction(SlotView& slot, const ZoItemSlot& item) {
    if (slot.section != Section::Bag) return {};
    // An item that does not stack gets the lock action and never reaches the contents below. The
    // lock is turned around: a locked item offers unlocking.
    if (const bool lock = item.Flag != LockedItemFlag; !ZoItemTooltipCatalog::IsStackable(item.Id))
        return {lock ? "Kilitle" : "Kilidi Aç",
                [this, position = slot.pos, lock] { AskSeal(position, lock); }};
    if (const int index = slot.AbsoluteIndex(mbagPage_); ZoChaoticContentsWindow::IsBreakable(item.Id, index))
        return {"İçerik", [this, index] {
                    if (!ZoChaoticContentsWindow::Request(index)) ShowInfo("İçerik istenemedi");
                }};
    return {};
}

// ---- Moves

void ZoInventoryWindow::AutoEquip(const SlotView& slot) {
    const ZoItemSlot item = ItemOf(slot);
    // Without the character's values no requirement can be checked, so nothing is tried.
    if (item.IsEmpty() || !Session()->Self().HasSelfInfo()) return;
    if (const std::string refusal = EquipBagPos(*Session(), item.Id, slot.pos); !refusal.empty())
        ShowInfo(refusal);
}

void ZoInventoryWindow::Unequip(const SlotView& slot) {
    if (!Session()) return;
    if (HoldsMagicBag(slot)) return ShowInfo(MagicBagStays);
    // The target must be known before asking, because the request names a free bag position.
    const int free = Session()->Items().FreeBagPosition();
    if (free < 0) return ShowInfo("Çantada boş yer yok");
    if (!Session()->Items().RequestItemMove(Direction(slot.section, Section::Bag), slot.ServerPos(mbagPage_),
                                            std::uint8_t(free)))
        ShowInfo("Çıkarılamadı");
}

bool ZoInventoryWindow::BeginDrag(const SlotView& slot) {
    if (Lacks(slot)) return false;
    tooltip_.Hide();
    // While a move is pending the bag may still change, so no other drag starts.
    return !ItemOf(slot).IsEmpty() && !Inventory()->MovePending();
}

void ZoInventoryWindow::EndDrag(SlotView& slot, SceneObject* target) {
    // The trash is tested first and by its area on the screen, so it works whatever object lies
    // under the pointer.
    for (const auto& trash : {trashImage_, trashButton_})
        if (trash && trash->ScreenArea().Contains(slot.draggedTo)) return OpenTrashConfirm(&slot);
    // The warehouse window comes next; once it takes the item, no move within the inventory may
    // follow.
    if (slot.section == Section::Bag &&
        ZoVipWarehouseWindow::TryDepositFromInventory(slot.ServerPos(0), target))
        return;
    // The pointer may have hit a part inside a slot, so the slot is looked for upwards. A drop
    // outside any slot ends without a message.
    const SlotView* onto = target ? target->GetAbove<SlotView>() : nullptr;
    if (!onto) return;
    if (Lacks(slot) || Lacks(*onto)) return ShowInfo("Bu sayfayı kullanmak için sihirli çantayı kuşan.");
    if (HoldsMagicBag(slot)) return ShowInfo(MagicBagStays);
    const std::uint8_t direction = Direction(slot.section, onto->section);
    // Stops pairs such as equipment to costume, for which the table has no direction.
    if (direction == 0) return ShowInfo("Bu taşıma desteklenmiyor");
    if (!Session() ||
        !Session()->Items().RequestItemMove(direction, slot.ServerPos(mbagPage_), onto->ServerPos(mbagPage_)))
        ShowInfo("Taşıma gönderilemedi");
}

// ---- Destroying

void ZoInventoryWindow::OpenTrashConfirm(const SlotView* slot) {
    if (!slot) return ShowInfo("Silmek için eşyayı seç veya çöp ikonuna sürükle.");
    SceneObject* question = view_->Element("area_samma");
    if (!question || !Session()) return;
    // Costume and magic bag items have to go to the normal bag first, as the removal request tells
    // only equipment from bag.
    if (slot->section == Section::Cos || slot->section == Section::Mbag)
        return ShowInfo("Önce eşyayı normal çantaya taşı.");
    const ZoItemSlot item = ItemOf(*slot);
    if (item.IsEmpty() || Session()->Items().RemovePending() || Inventory()->MovePending()) return;
    // What is to go is written down now, id included, so ConfirmTrash does not depend on a
    // selection that may change while the question is open.
    removal_ = {slot->AbsoluteIndex(0), slot->section == Section::Equip, slot->ServerPos(0), item.Id};
    view_->Text("string_Destroy2", EquipmentNameCatalog::NameOf(item.Id) +
                                       (item.Count >= 2 ? fmt::format(" x{}", item.Count) : "") +
                                       "\nSilmek istediğine emin misin?");
    tooltip_.Hide();
    question->SetSiblingIndex(-1);
    question->SetActive(true);
}

void ZoInventoryWindow::ConfirmTrash() {
    // Sent before CancelTrash, which clears removal_. An index below 0 means nothing was noted,
    // and nothing is sent.
    const bool sent = Session() && removal_.index >= 0 &&
                      Session()->Items().RequestItemRemove(removal_.type, removal_.position, removal_.itemId);
    CancelTrash();
    ShowInfo(sent ? "Silme isteği gönderildi; sunucu yanıtı bekleniyor."
                  : "Eşya silinemedi; çantayı kontrol et.");
}

void ZoInventoryWindow::CancelTrash() {
    removal_ = {};
    if (view_) view_->Active("area_samma", false);
}

// ---- Locking

void ZoInventoryWindow::AskSeal(int bagPosition, bool lock) {
    if (!Session()) return;
    try {
        // The prompt is made on first use and kept. If making it fails, the pointer stays empty
        // and the next attempt tries again.
        if (!sealPrompt_)
            sealPrompt_ = std::make_unique<ZoClientCountPrompt>(*mainBlocker_->Owner().Parent(), 1,
                                                                [this] { ConfirmSeal(); });
    } catch (const std::exception& error) {
        return ShowInfo(std::string("Şifre penceresi açılamadı: ") + error.what());
    }
    sealBag_ = bagPosition;
    // The id is noted with the position so that ConfirmSeal can tell whether the same item still
    // lies there.
    sealItem_ = Inventory()->BagSlot(bagPosition).Id;
    sealLock_ = lock;
    // Below the figure, where it hides no message.
    sealPrompt_->Root().SetPosition(
        {view_->Root().AreaOf(*mainBlocker_).Center().x, -sealPrompt_->Root().Height() / 2});
    sealPrompt_->AskSecret(
        lock ? "Kilit: eşya kilit şifresi (1.000.000 Gildra)" : "Kilidi aç: eşya kilit şifresi",
        SecurityFamily::SealPasswordLength);
}

void ZoInventoryWindow::ConfirmSeal() {
    if (!Session()) return;
    const std::string password = sealPrompt_->Input().Text();
    // A password of the wrong form leaves the prompt open, so it can be corrected.
    if (!SecurityFamily::IsSealPassword(password))
        return ShowInfo("8 haneli eşya kilit şifreni gir (değiştirmek için H menüsü → Item_Lock_Password).");
    sealPrompt_->Hide();
    // If another item has come to this position meanwhile, nothing is sent and the message says
    // so. A sent request is only a beginning; HandleSealResult reports how it ended.
    const bool sent = Inventory()->BagSlot(sealBag_).Id == sealItem_ &&
                      Session()->Upgrades().RequestItemSeal(sealLock_, sealBag_, password);
    ShowInfo(!sent       ? "Kilit isteği gönderilemedi."
             : sealLock_ ? "Eşya kilitleniyor..."
                         : "Kilit açılıyor...");
}

void ZoInventoryWindow::HandleSealResult(std::uint8_t operation, std::uint8_t result) {
    // Lock is a value of the operation and Done one of the result, so both may be 1.
    enum { Lock = 1, Done = 1, TooPoor = 3, WrongPassword = 4 };
    if (result == Done) return ShowInfo(operation == Lock ? "Eşya kilitlendi." : "Eşyanın kilidi açıldı.");
    if (result == TooPoor) return ShowInfo("Kilit için 1.000.000 Gildra gerekli.");
    if (result == WrongPassword)
        return ShowInfo("Eşya kilit şifresi hatalı (H menüsü → Item_Lock_Password ile belirle/değiştir).");
    ShowInfo(
        fmt::format("Kilit işlemi reddedildi ({}): eşya kuşanılı, yığın ya da süreli olabilir.", result));
}

// ---- The bag as a whole

void ZoInventoryWindow::ToggleHelmet(bool costume) {
    if (!Session()) return;
    HelmetFamily& helmet = Session()->Helmet();
    // The request carries both settings, but only one is turned around. For the costume the first
    // comparison gives HideHelmet back unchanged and the second reverses HideTavisk; for the
    // helmet it is the other way round.
    if (!helmet.RequestHelmet(helmet.HideHelmet() == costume, helmet.HideTavisk() != costume))
        return ShowInfo("Oyunda değilken değiştirilemez");
    LocalPlayer* player = LocalPlayer::Find();
    // The own figure is redrawn at once, if there is one in the world.
    if (auto* appearance = player ? player->Owner().Get<PlayerAppearance>() : nullptr)
        appearance->RefreshEquipment();
}

void ZoInventoryWindow::ArrangeInventory() {
    constexpr float Pause = 30;
    if (!Session()) return;
    // Unscaled time keeps the pause at 30 real seconds whatever the speed of the game.
    if (Clock::UnscaledTime() < nextArrangeAt_)
        return ShowInfo("Envanter düzenleme 30 saniyede bir kullanılabilir");
    if (!Session()->Maintenance().RequestInventoryArrange()) return ShowInfo("Şu an envanter düzenlenemez");
    // Set only after a request went out, so a refused one costs no waiting: arranged at 100, the
    // next is possible from 130.
    nextArrangeAt_ = Clock::UnscaledTime() + Pause;
}

void ZoInventoryWindow::HandleMaintenancePrompt(std::uint8_t stage) {
    using Family = MaintenanceFamily;
    // Makes the function for one button, with its answer code inside. The session is the one from
    // when the question was shown, not from when the button is pressed.
    auto answer = [session = Session()](Family::Answer code) {
        return [session, code] {
            if (session) session->Maintenance().AnswerInventoryMaintenance(code);
        };
    };
    // Any other stage gets the first question. Mind the sides: there the first button is the
    // harmless one and the second deletes, while in the last warning the first deletes and the
    // second keeps everything.
    if (stage == Family::LastWarning)
        ZoUifMessageBox::Show("SON UYARI - Tüm İtemleri Sil",
                              "Tüm itemlerin kalıcı olarak silinecek. Bu işlem geri alınamaz. Saklamak "
                              "istediklerini önce bankaya at.\n\nEmin misin?",
                              "Evet", "Hayır", answer(Family::ReallyDelete), answer(Family::KeepAll));
    else
        ZoUifMessageBox::Show("Envanter İşlemi",
                              "Yapmak istediğin işlemi seç.\n\nYenile: Hiçbir itemi silmeden envanteri "
                              "yeniler.\nTüm İtemleri Sil: Envanterdeki bütün itemleri kalıcı olarak siler.",
                              "Yenile", "Tüm İtemleri Sil", answer(Family::Renew), answer(Family::DeleteAll));
}

}  // namespace ZoMobile
