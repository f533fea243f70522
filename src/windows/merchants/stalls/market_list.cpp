/*
 * Shows a searchable, sorted and paged view of the market offers held by the session. A change of
 * search text, sort order or side refills rows_ in Filter, which ends by drawing the first page;
 * turning a page only moves page_ over the same rows. The buttons and pictures of a line find
 * their offer through RowAt at the moment of the tap, so they follow page_ without being bound
 * again.
 */
#include "windows/merchants/stalls/market_list.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/letters.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/items/equipment_names.h"
#include "session/self/self.h"
#include "session/session.h"
#include "windows/social/social_window.h"

namespace ZoMobile {

using Desk = StallDesk;
constexpr int Lines = 10, PageButtons = 8;
constexpr const char* SearchField = "edit_result_serch";

static std::string Numbered(const char* id, int line) { return fmt::format("{}{:02}", id, line); }

MarketList::MarketList(StallDesk& desk)
    : desk_(desk), frame_(Desk::Layout("ak_co_supermaket_main"), [this](LayoutView& view) { Build(view); }) {}

void MarketList::Build(LayoutView& view) {
    view.Active("group_serch", false);
    view.Active("list_select", false);
    view.Edit(SearchField, {.limit = 30, .anew = true});
    if (auto* field = view.Get<InputField>(SearchField))
        field->Listen(field->OnEnded, [this](const std::string&) { Filter(); });
    slots_.clear();
    for (int line = 0; line < Lines; ++line) BuildRow(view, line);
    // Couples a change of the settings with a fresh Filter. The handler keeps its own copy of
    // change, as the parameter is gone by the time of the click.
    auto filtering = [&](const char* id, std::function<void()> change) {
        view.Click(id, [this, change] {
            change();
            Filter();
        });
    };
    filtering("btn_resultserch", [] {});
    filtering("btn_reserch", [&view] { Desk::Type(view, SearchField, ""); });
    filtering("btn_namesort", [this] { sort_ = Sort::Name; });
    filtering("btn_low_sort", [this] { sort_ = Sort::Cheapest; });
    filtering("btn_hight_sort", [this] { sort_ = Sort::Dearest; });
    filtering("btn_serch_select", [this] { buyers_ = !buyers_; });
    // ShowPage clamps the number, so neither end needs a check here.
    view.Click("btn_preview_page", [this] { ShowPage(page_ - 1); });
    view.Click("btn_next_page", [this] { ShowPage(page_ + 1); });
    // The target is worked out at the tap, so the eight buttons serve later blocks of pages too:
    // on page 10, button 3 leads to 10 / 8 * 8 + 3 = 11.
    for (int i = 0; i < PageButtons; ++i)
        view.Click("btn_page" + std::to_string(i),
                   [this, i] { ShowPage(page_ / PageButtons * PageButtons + i); });
    view.Click("btn_close", [this] {
        Hide();
        desk_.HideTip();
    });
}

void MarketList::BuildRow(LayoutView& view, int line) {
    const std::string picture = Numbered("img_itemimage", line);
    if (auto* image = view.Get<Image>(picture)) image->SetStyle({.color = Color(0)});
    // The entry is added before the null check, so slots_ keeps one entry per line and its index
    // stays the line number.
    if (MerchantSlot* slot = slots_.emplace_back(view.Slot(picture)).Get())
        slot->Tap = slot->LongPress = [this, slot, line] {
            if (const Row* row = RowAt(line)) desk_.Tip(*slot, {row->ItemId, 0, row->Count});
        };
    view.Click(Numbered("btn_move", line), [this, line] {
        if (const Row* row = RowAt(line); row && !desk_.Stalls().RequestMerchantTeleport(row->Seller))
            Desk::Info(StallText::Unable);
    });
    view.Click(Numbered("btn_private", line), [this, line] {
        if (const Row* row = RowAt(line)) ZoSocialWindow::OpenWhisper(row->Seller);
    });
}

void MarketList::Show() {
    if (!frame_.Visible()) frame_.Show();
    Filter();
}

// Needs the visible frame for its view, which is why Show brings the frame up first.
void MarketList::Filter() {
    if (!frame_.Visible()) return;
    frame_.View()->Text("str_select", buyers_ ? "Buy Merchant" : "Sell Merchant");
    const std::string text(Trimmed(Desk::TextOf(*frame_.View(), SearchField)));
    rows_.clear();
    for (const auto& offer : desk_.Stalls().MerchantMarketList()) {
        // buyers_ is compared as a number: offers of type 0 pass while it is false, those of type
        // 1 while it is true.
        if (offer.ItemId == 0 || offer.Type != int(buyers_)) continue;
        Row row{offer, EquipmentNameCatalog::NameOf(offer.ItemId)};
        if (text.empty() || ContainsPlainly(row.itemName, text)) rows_.push_back(std::move(row));
    }
    // Stable, so offers that tie keep the order of the session's list.
    std::ranges::stable_sort(rows_, [this](const Row& a, const Row& b) {
        if (sort_ == Sort::Name) return CompareIgnoringCase(a.itemName, b.itemName) < 0;
        return sort_ == Sort::Cheapest ? a.Price < b.Price : a.Price > b.Price;
    });
    ShowPage(0);
}

const MarketList::Row* MarketList::RowAt(int line) const {
    const auto index = std::size_t(page_ * Lines + line);
    return index < rows_.size() ? &rows_[index] : nullptr;
}

void MarketList::ShowPage(int page) {
    LayoutView& view = *frame_.View();
    // Taking one off first keeps a full page from being followed by an empty one: 10 rows give 0,
    // 11 give 1. No rows give 0 too, and the loop below then clears the lines.
    const int last = std::max(0, int(rows_.size()) - 1) / Lines;
    page_ = Clamp(page, 0, last);
    for (int line = 0; line < Lines; ++line) {
        const Row* row = RowAt(line);
        view.Text(Numbered("str_itemname", line), row ? row->itemName + " (" + row->Seller + ")" : "");
        view.Text(Numbered("str_price_", line), row ? Desk::Cur(row->Price, row->IsTC) : "");
        Desk::Put(slots_, line, row ? row->ItemId : 0, row ? row->Count : 0);
        // Empty lines and the player's own offers get neither button.
        for (const char* id : {"btn_move", "btn_private"})
            view.Active(Numbered(id, line), row && row->Seller != desk_.session->Self().SelfInfo().Name);
    }
    for (int i = 0; i < PageButtons; ++i) {
        // Pages count from 0 and labels from 1: page 10 puts 9 to 16 on the buttons and highlights
        // 11. Buttons past the last page are hidden.
        const int number = page_ / PageButtons * PageButtons + i;
        SceneObject* button = view.Element("btn_page" + std::to_string(i));
        if (!button) continue;
        button->SetActive(number <= last);
        if (auto* label = button->GetBelow<Label>(Among::All)) {
            label->SetText(std::to_string(number + 1));
            label->SetColor(number == page_ ? Rgb(0xFFEB04) : Color(1));
        }
    }
}

}  // namespace ZoMobile
