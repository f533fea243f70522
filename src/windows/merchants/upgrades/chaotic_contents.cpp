/*
 * Asks the server what bag items yield in the exchange generator, remembers for each item id
 * whether the list had anything in it, and shows one such list in pages. The bag's questions wait
 * in probes_, and OnFrame sends them one at a time, spaced by nextProbe_. Received files each
 * answer, and opens the window only for the item in wanted_, which Request sets. Bind and Unbind
 * drop all of this state, so nothing learnt from one session is used in the next.
 */
#include "windows/merchants/upgrades/chaotic_contents.h"

#include <fmt/format.h>

#include "base/clock.h"
#include "base/numbers.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "session/items/items.h"
#include "ui/hud_parts.h"
#include "ui/information/information_box.h"
#include "ui/widgets/art_parts.h"
#include "ui/widgets/drag_handle.h"
#include "windows/items/bag/inventory_window.h"
#include "windows/merchants/upgrades/chaotic_window.h"

namespace ZoMobile {

namespace {

constexpr Vec2 Size{708, 790};
// Left and top edges of the 5 by 5 cells, in the units of Size.
constexpr float SlotX[] = {77, 188, 305, 421, 533}, SlotY[] = {152, 261, 370, 479, 588};
// Seconds a question may stay unanswered before the next one is sent.
constexpr float AnswerTime = 4;

Label& AddText(Parent parent, const char* name, const Place& place, std::string text, float size, Color color,
               Vec2 align = Corner::Center) {
    Label& label = AddLabel(parent, name, place, std::move(text),
                            {.size = size, .color = color, .align = align, .bold = true});
    label.Owner().Add<Shadow>().Set({0, 0, 0, 0.9f}, {1, -1});
    return label;
}

}  // namespace

ZoChaoticContentsWindow::ZoChaoticContentsWindow()
    : ZoWindow({.size = Size, .fit = [](UiRect& window, Vec2 room) {
                    // Only the height decides: a room 1080 high gives 864 / 790, a scale of about
                    // 1.09.
                    window.SetScale(Clamp(room.y * 0.8f / Size.y, 0.4f, 1.2f));
                }}) {}

// Answers from breakable_ and never waits. An unknown id is queued with the index it was first
// seen at and counts as not breakable until Received redraws the bag.
bool ZoChaoticContentsWindow::IsBreakable(std::uint32_t itemId, int index) {
    auto* window = ZoClientInstance<ZoChaoticContentsWindow>::Current();
    if (itemId == 0 || !window) return false;
    if (auto known = window->breakable_.find(itemId); known != window->breakable_.end()) return known->second;
    // One probe per id, however many slots hold it. An id already asked but not yet answered can
    // be queued again; OnFrame drops it once the answer is known.
    if (std::ranges::count(window->probes_, itemId, &Probe::item) == 0)
        window->probes_.push_back({itemId, index});
    return false;
}

// True means the question was sent or queued, not that a list will come; OnFrame reports it if
// none does.
bool ZoChaoticContentsWindow::Request(int index) {
    auto* window = ZoClientInstance<ZoChaoticContentsWindow>::Current();
    if (!window || !window->Session() || ChaoticGeneratorOpen()) return false;
    // The answer names no item, and some servers say nothing about what cannot be broken up. So it waits
    // until the last question has its answer, or will have none.
    const float turn = std::max(Clock::UnscaledTime(), window->nextProbe_);
    // An empty slot gives 0, which skips the queue and is refused by Ask.
    const std::uint32_t item = window->ItemAt(index);
    if (item != 0 && Clock::UnscaledTime() < turn)
        window->probes_.push_front({item, index});
    else if (!window->Ask(index))
        return false;
    // Replaces an earlier wish, whose answer then only updates breakable_.
    window->wanted_ = item;
    // Counted from the turn, not from now: at 10 with nextProbe_ at 12 the wait ends at 16.
    window->wantedUntil_ = turn + AnswerTime;
    return true;
}

bool ZoChaoticContentsWindow::ChaoticGeneratorOpen() {
    auto* generator = ZoClientInstance<ZoChaoticWindow>::Current();
    return generator && generator->Visible();
}

void ZoChaoticContentsWindow::Bind(TarrowOnlineSession& session) {
    Unbind();
    // Takes the answers to the generator window's questions too, so those also teach the bag.
    Listen(session.Chaotic().OnChaoticDropList,
           [this](const ChaoticFamily::DropQuestion& asked, std::uint32_t, const auto& drops) {
               Received(asked.ItemId, drops);
           });
}

// With nextProbe_ at 0 the first question of a new session need not wait. wantedUntil_ can stay,
// as it is read only while wanted_ is set.
void ZoChaoticContentsWindow::Unbind() {
    breakable_.clear();
    probes_.clear();
    nextProbe_ = 0;
    wanted_ = 0;
    Close();
}

// The session is not checked here, so callers must have one.
std::uint32_t ZoChaoticContentsWindow::ItemAt(int index) const {
    return index >= 0 && index < ZoInventory::Total ? Session()->Items().Inventory().Slot(index).Id : 0;
}

// The request counts from the start of the bag, hence the subtraction. A failed send leaves
// nextProbe_ alone and does not hold up the next question.
bool ZoChaoticContentsWindow::Ask(int index) {
    const bool sent = ItemAt(index) != 0 && Session()->Chaotic().RequestChaoticDropList(
                                                ChaoticFamily::Asker::Bag, index - ZoInventory::InventInvent);
    if (sent) nextProbe_ = Clock::UnscaledTime() + AnswerTime;
    return sent;
}

void ZoChaoticContentsWindow::OnFrame() {
    const float now = Clock::UnscaledTime();
    if (wanted_ != 0 && now > wantedUntil_) {
        wanted_ = 0;
        ZoInformationBox::Write("Sunucu içerik listesini göndermedi.", 0xFFF2AB);
    }
    if (now < nextProbe_ || probes_.empty() || !Session() || ChaoticGeneratorOpen()) return;
    const Probe probe = probes_.front();
    probes_.pop_front();
    // The slot may have changed while the probe waited, and asking then would be about another
    // item. A known item is asked again only when it is wanted, since its list is not kept.
    if (ItemAt(probe.index) == probe.item && (probe.item == wanted_ || !breakable_.contains(probe.item)))
        Ask(probe.index);
}

void ZoChaoticContentsWindow::Received(std::uint32_t item, const std::vector<ChaoticFamily::Drop>& drops) {
    // The answer is here, so the next probe may go on the next frame.
    nextProbe_ = 0;
    const auto known = breakable_.find(item);
    // True for a new id or when the stored flag contradicts the answer, for example true against
    // an empty list. Otherwise the bag is not redrawn.
    if (known == breakable_.end() || known->second == drops.empty()) {
        breakable_[item] = !drops.empty();
        ZoInventoryWindow::RefreshSlots();
    }
    if (item != wanted_) return;
    wanted_ = 0;
    // It stays where it was dragged to.
    LayoutView* view = Frame().View();
    if (!view || !Frame().Show(view->Root().Position())) return;
    items_ = drops;
    title_->SetText(ZoItemTooltipCatalog::DisplayName(item));
    statusText_->SetText(items_.empty() ? "Bu eşya Chaotic Generator'da kırdırılamaz." : "");
    ShowPage(0);
}

void ZoChaoticContentsWindow::Build(LayoutView& view) {
    const Ref<Sprite> art = WholePicture("UI/ZO/cx_window");
    if (!art) throw DataError("cx_window is missing");
    UiRect& panel = view.Root();
    panel.Owner().SetName("ZO_ChaoticContents");
    AddImage(panel, "Art", Place::Fill(), {.sprite = art});
    // An unseen strip over the heading that takes the touch and drags the whole panel.
    AddImage(panel, "Grip", Place::TopLeft(151, 0, 385, 94), {.color = Color(0), .touch = true})
        .Owner()
        .Add<SocialDragHandle>()
        .Panel = &panel;
    AddText(panel, "Heading", Place::TopLeft(170, 22, 345, 52), "Exchange List", 27, Rgb(0xD6E2EE));
    title_ = &AddText(panel, "Title", Place::TopLeft(110, 106, 488, 32), "", 22, Rgb(0x2CE82C));
    for (int c = 0; c < PageSize; ++c) {
        // Row by row: c = 7 is column 2, row 1, at 305, 261.
        const float x = SlotX[c % 5], y = SlotY[c / 5];
        cells_[c].icon = &AddIcon(panel, "Icon", Place::TopLeft(x + 10, y + 10, 78, 78));
        cells_[c].count = &AddText(panel, "Count", Place::TopLeft(x + 10, y + 58, 74, 28), "", 18, Color(1),
                                   Corner::BottomRight);
        AddClearButton(panel, "Cell" + std::to_string(c), Place::TopLeft(x, y, 98, 98),
                       [this, c] { ShowTip(c); });
    }
    pageLabel_ = &AddText(panel, "Page", Place::TopLeft(313, 700, 95, 34), "", 20, Color(1));
    statusText_ = &AddText(panel, "Status", Place::TopLeft(77, 330, 554, 60), "", 22, Rgb(0xECDCA0));
    AddClearButton(panel, "Previous", Place::TopLeft(205, 686, 66, 58), [this] { ShowPage(page_ - 1); });
    AddClearButton(panel, "Next", Place::TopLeft(435, 686, 66, 58), [this] { ShowPage(page_ + 1); });
    AddClearButton(panel, "Close", Place::TopLeft(612, 50, 66, 64), [this] { Close(); });
}

// Takes any page number, so the buttons can pass page_ - 1 or page_ + 1 unchecked. 60 drops make
// (60 + 24) / 25 = 3 pages, and an empty list still has one.
void ZoChaoticContentsWindow::ShowPage(int page) {
    const int count = int(items_.size()), pages = std::max(1, (count + PageSize - 1) / PageSize);
    page_ = Clamp(page, 0, pages - 1);
    for (int c = 0; c < PageSize; ++c) {
        const int i = page_ * PageSize + c;
        // Cells past the end get a blank drop, which clears what the previous page left there.
        const auto item = i < count ? items_[i] : ChaoticFamily::Drop{};
        ShowItemIcon(cells_[c].icon.Get(), item.ItemId);
        cells_[c].count->SetText(item.Value >= 2 ? std::to_string(item.Value) : "");
    }
    pageLabel_->SetText(fmt::format("{}/{}", page_ + 1, pages));
}

void ZoChaoticContentsWindow::ShowTip(int cell) {
    const std::size_t i = std::size_t(page_ * PageSize + cell);
    if (i >= items_.size()) return;
    // Count has 16 bits: a value of 70000 would wrap to 4464, so it is held at 65535.
    tip_.Show({.Id = items_[i].ItemId, .Count = std::uint16_t(Clamp(items_[i].Value, 1u, 0xFFFFu))},
              {.session = Session(), .slot = &cells_[cell].icon->Rectangle()});
    tip_.BringToFront();
}

}  // namespace ZoMobile
