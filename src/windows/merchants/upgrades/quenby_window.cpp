/*
 * Lets the player lay bag items out as crafting materials, sends them to the NPC and shows what
 * came of it. Taps fill laid_, which holds bag positions rather than items, so the bag itself
 * changes with the inventory events. Refresh draws both sides from laid_ and the bag. Clear starts
 * a new batch_, Send notes the batch it sent in crafts_, and Result compares the two to tell
 * whether an answer still concerns what lies there now.
 */
#include "windows/merchants/upgrades/quenby_window.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "catalogs/items/equipment_names.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "session/entry/heartbeat.h"
#include "session/items/items.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/quests/quests.h"
#include "ui/information/information_box.h"
#include "ui/widgets/art_parts.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t CraftingMenu = 18, CraftsmanType = 135;
constexpr const char* CountDialog = "Input_count";

void Say(std::string_view text, std::uint32_t color = 0xFFF2AB) { ZoInformationBox::Write(text, color); }
// A single item shows no number: 1 gives an empty text, 2 gives "2".
std::string CountText(int count) { return count >= 2 ? std::to_string(count) : ""; }

}  // namespace

ZoQuenbyWindow::ZoQuenbyWindow()
    : ZoWindow({.resource = "UI/ZO/re_combinateitem",
                .order = 1,
                .maxScale = 1.1f,
                .touchScale = 1.5f,
                .tag = "ZOMOBILE_QUENBY_UIF"}) {}

void ZoQuenbyWindow::Bind(TarrowOnlineSession& session) {
    crafts_.Clear();
    Listen(session.Quests().OnQuestMenu, [this](const QuestsFamily::QuestMenu& menu) {
        if (menu.Flag == CraftingMenu) OpenFor(menu.NpcId);
    });
    Listen(session.Upgrades().OnQuenbyResult,
           [this](std::uint8_t result, std::uint32_t item, std::uint8_t) { Result(result, item); });
    Listen(session.Items().Inventory().Changed, [this](bool) { InventoryChanged(); });
    Listen(session.States().OnNpcForgotten, [this] { Close(); });
    InventoryChanged();
}

void ZoQuenbyWindow::Build(LayoutView& view) {
    for (int k = 0; k < ZoInventory::HaveMax; ++k)
        bagIcons_[k] = view.Icon("a_slot_" + std::to_string(k), [this, k] { TapBag(k); });
    // The loop runs up to and including ShadowPlace, since the shadow piece has the last place,
    // after the ordinary materials.
    for (int i = 0; i <= ShadowPlace; ++i)
        matIcons_[i] = view.Icon("area_m_" + std::to_string(i), [this, i] { TapMaterial(i); });
    resultIcon_ = view.Icon("area_m_result");
    countIcon_ = view.Icon("area_icon");
    view.Active(CountDialog, false);
    if (SceneObject* dialog = view.Element(CountDialog); dialog && !dialog->Get<Graphic>())
        view.Click(CountDialog, [] {});
    view.Edit("edit_input", {.limit = 20, .kind = InputKind::Integer});
    // The count dialog may have buttons of the same ids.
    Listen(view.OnClick, [this](const std::string& id) {
        if (id == "btn_close") Close();
        // A pending item means that the count dialog is open, so OK confirms the count then and
        // sends the craft otherwise.
        if (id == "btn_ok") pending_.bag >= 0 ? ConfirmCount() : Send();
        if (id == "btn_method") Say("Tarif kitabı mobilde yok; malzemeleri Quenby'nin söylediği gibi koy.");
        if (id != "btn_cancel") return;
        Clear();
        Refresh();
    });
}

const ZoItemSlot& ZoQuenbyWindow::InBag(int position) const {
    return Session()->Items().Inventory().BagSlot(position);
}

// An NPC that Nearby doesn't know counts as a craftsman, so the shadow place is offered. Clear and
// Refresh work on the view and therefore follow a successful Open.
void ZoQuenbyWindow::OpenFor(std::uint16_t npc) {
    npcId_ = npc;
    const NpcSpawnInfo* known = Session()->Nearby().FindNpc(npc);
    craftsman_ = !known || known->NpcType == CraftsmanType;
    if (!Open()) return;
    Clear();
    Refresh();
}

// Raising batch_ disowns answers still on their way. If batch 4 was sent and then cleared, its
// answer finds batch 5 and leaves the newly laid materials alone.
void ZoQuenbyWindow::Clear() {
    laid_ = {};
    pending_ = {};
    lastResultItem_ = 0;
    askedUntil_ = 0;
    ++batch_;
    View().Active(CountDialog, false);
}

void ZoQuenbyWindow::Refresh() {
    if (!Session()) return;
    for (int k = 0; k < ZoInventory::HaveMax; ++k) {
        // A bag slot that has been laid shows as empty even if only a part of its stack was taken.
        const ZoItemSlot item = std::ranges::count(laid_, k, &Laid::bag) ? ZoItemSlot() : InBag(k);
        ShowItemIcon(bagIcons_[k].Get(), item.Id);
        View().Text("s_count_" + std::to_string(k), item.IsEmpty() ? "" : CountText(item.Count));
    }
    for (int i = 0; i <= ShadowPlace; ++i) {
        ShowItemIcon(matIcons_[i].Get(), laid_[i].item);
        View().Text("m_count_" + std::to_string(i), CountText(laid_[i].count));
    }
    View().Active("area_m_10", craftsman_);
    ShowItemIcon(resultIcon_.Get(), lastResultItem_);
    View().Text("m_count_result", "");
    View().Text("text_gold", Grouped(Session()->Items().Inventory().Gold()));
}

// Leaves out the shadow place. Gives null when the ordinary places are full.
ZoQuenbyWindow::Laid* ZoQuenbyWindow::FreePlace() {
    for (int i = 0; i < ShadowPlace; ++i)
        if (laid_[i].bag < 0) return &laid_[i];
    return nullptr;
}

// A bag position can lie in one place only, so a second tap on it does nothing. A shadow piece
// takes its own place at a craftsman while that is free; otherwise it is treated as an ordinary
// material. AskCount returns without a Refresh, as nothing has been laid yet.
void ZoQuenbyWindow::TapBag(int position) {
    if (!Session() || std::ranges::count(laid_, position, &Laid::bag) || InBag(position).IsEmpty()) return;
    const ZoItemSlot& item = InBag(position);
    if (item.Id == UpgradesFamily::ShadowPieceItem && craftsman_ && laid_[ShadowPlace].bag < 0)
        laid_[ShadowPlace] = {position, item.Id, 1};
    else if (!FreePlace())
        return Say("En fazla 10 malzeme koyabilirsin.");
    else if (item.Count > 1 && ZoItemTooltipCatalog::IsStackable(item.Id))
        return AskCount(position);
    else
        *FreePlace() = {position, item.Id, 1};
    Refresh();
}

void ZoQuenbyWindow::AskCount(int position) {
    const ZoItemSlot& item = InBag(position);
    pending_ = {position, item.Id};
    View().Text("text_title", EquipmentNameCatalog::NameOf(item.Id));
    View().Text("text_count", std::to_string(item.Count));
    if (auto* field = View().Get<InputField>("edit_input"))
        field->SetText(std::to_string(std::min<int>(item.Count, UpgradesFamily::MostOfAMaterial)));
    ShowItemIcon(countIcon_.Get(), item.Id);
    if (SceneObject* dialog = View().Element(CountDialog)) {
        dialog->SetActive(true);
        dialog->SetSiblingIndex(-1);
    }
}

void ZoQuenbyWindow::ConfirmCount() {
    // Emptying pending_ first means that the early return below leaves the dialog closed and gives
    // OK its sending role back. The bag is compared again because the slot may have changed while
    // the dialog was open.
    Laid material = std::exchange(pending_, {});
    View().Active(CountDialog, false);
    if (!Session() || InBag(material.bag).Id != material.item || !FreePlace()) return;
    auto* field = View().Get<InputField>("edit_input");
    std::int64_t typed = field ? ParseInteger(field->Text()).value_or(1) : 1;
    // Unreadable input and numbers outside 1 to 65535 become 1, so 70000 gives 1. A number in
    // range is cut down instead: 500 of a stack of 3 gives at most 3.
    if (typed < 1 || typed > 0xFFFF) typed = 1;
    material.count = std::uint16_t(
        std::min<std::int64_t>({typed, InBag(material.bag).Count, UpgradesFamily::MostOfAMaterial}));
    *FreePlace() = material;
    Refresh();
}

void ZoQuenbyWindow::TapMaterial(int place) {
    if (laid_[place].bag < 0) return;
    laid_[place] = {};
    // Moves the emptied place behind the ordinary ones, so the rest close up in order. With places
    // 0 to 3 filled, a tap on 1 shifts 2 and 3 to 1 and 2. The shadow place is the end of the
    // range and stays put.
    if (place < ShadowPlace) std::rotate(&laid_[place], &laid_[place + 1], &laid_[ShadowPlace]);
    Refresh();
}

void ZoQuenbyWindow::Send() {
    if (!Session()) return;
    std::vector<UpgradesFamily::Material> materials;
    // InventoryChanged can leave gaps, so empty places are skipped here.
    for (int i = 0; i < ShadowPlace; ++i)
        if (laid_[i].bag >= 0) materials.push_back({std::uint8_t(laid_[i].bag), laid_[i].count});
    if (materials.empty()) return Say("Önce malzeme koy.");
    bool room = false;
    for (int k = 0; k < ZoInventory::HaveMax; ++k) room |= InBag(k).IsEmpty();
    if (!room) return Say("Çantada boş yer yok.");
    constexpr float patience = 8;
    const float now = Clock::UnscaledTime();
    // Within 8 seconds of a sent request another tap only repeats the wait text. A request that
    // couldn't be sent sets no time and adds no batch, so it can be tried again at once.
    if (now >= askedUntil_) {
        if (!Session()->Upgrades().RequestQuenby(npcId_, laid_[ShadowPlace].bag, materials))
            return Say("İstek gönderilemedi.");
        askedUntil_ = now + patience;
        crafts_.Add(batch_);
    }
    Say("Lütfen bekle...");
}

void ZoQuenbyWindow::Result(std::uint8_t result, std::uint32_t item) {
    const auto batch = crafts_.Take(Session()->Heartbeat().AnsweredBefore());
    // An empty batch equals no number, so an answer that matches no craft is dropped below. The
    // wait ends even if the window is hidden. For an older batch, wrong material is passed over,
    // while a gained item or lost materials are still told.
    const bool lies = batch == batch_;
    if (lies) askedUntil_ = 0;
    if (!Visible() || !batch || (!lies && result == 0)) return;
    if (result == 1) {
        Say(EquipmentNameCatalog::NameOf(item) + " alındı.", 0x7EE787);
        if (!lies) return;
        Clear();
        // Set after Clear, which zeroes it.
        lastResultItem_ = item;
    } else {
        Say(result == 0 ? "Yanlış malzeme." : "Üretim başarısız; malzemeler kayboldu.", 0xF87171);
    }
    Refresh();
}

void ZoQuenbyWindow::InventoryChanged() {
    if (!Visible()) return;
    for (Laid& laid : laid_) {
        if (laid.bag < 0) continue;
        // The count only shrinks: 20 laid from a stack that falls to 12 become 12, and stay 12 if
        // the stack grows to 30.
        if (InBag(laid.bag).Id == laid.item)
            laid.count = std::min(laid.count, std::max<std::uint16_t>(InBag(laid.bag).Count, 1));
        else
            laid = {};
    }
    Refresh();
}

}  // namespace ZoMobile
