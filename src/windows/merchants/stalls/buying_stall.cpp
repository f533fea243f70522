/*
 * Lets the player put together the list of items a buying stall asks for, with a count and a price
 * for each, and sends it to the server. A tap on an empty wish slot opens the finder, where a
 * search leads to a family, then to one of its variants, and Register writes the result back into
 * that slot. The wishes are summed up in a list first, and they are sent when that list is
 * confirmed. Any redraw of the wishes hides the list again.
 */
#include "windows/merchants/stalls/buying_stall.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/items/equipment_names.h"
#include "catalogs/items/item_tooltip_catalog.h"

namespace ZoMobile {

using Desk = StallDesk;
using Names = EquipmentNameCatalog;
// Slots for results in the finder. A search can find more; those beyond the first 35 are not
// shown.
constexpr int HitSlots = 35;

BuyingStall::BuyingStall(StallDesk& desk)
    : desk_(desk),
      frame_(Desk::Layout("ak_re_buystoreindex"), [this](LayoutView& view) { Build(view); }),
      finder_(Desk::Layout("ak_re_buystorefind"), [this](LayoutView& view) { BuildFinder(view); }) {}

// ---- The wishes

void BuyingStall::Build(LayoutView& view) {
    view.Active("edit_text", false);
    for (int k = 0; k < Desk::Protocol::Slots; ++k) view.Active("img_X" + std::to_string(k), false);
    // The handlers keep a reference to their wish, so wishes_ must hold its elements in place;
    // changes assign new values to them.
    wishSlots_ = Desk::SlotsOf(view, "area", Desk::Protocol::Slots, [this, &view](MerchantSlot& slot, int k) {
        Wish& wish = wishes_[std::size_t(k)];
        slot.Tap = [this, &view, &wish, k] {
            // Once the stall has left its setup, taps no longer change the wishes.
            if (desk_.Stalls().MerchantMode() != PlayerMerchantState::BuySetup) return;
            desk_.HideTip();
            view.Active("list", false);
            // An empty slot opens the finder, while a tap on a filled one clears it.
            if (!wish.ItemId) return OpenFinder(k);
            wish = {};
            Render();
        };
        slot.LongPress = [this, &slot, &wish] { desk_.Tip(slot, {wish.ItemId, 0, wish.Count}); };
    });
    // Shows the summary and sends nothing yet; that is left to btn_msg_ok.
    view.Click("btn_ok", [this] { ShowWishList(); });
    view.Click("btn_msg_ok", [this, &view] {
        view.Active("list", false);
        if (std::string error; !desk_.Stalls().RequestBuyMerchantInsert(Wishes(), error)) Desk::Info(error);
    });
    for (const char* id : {"btn_msg_cancle", "btn_msg_close"})
        view.Click(id, [&view] { view.Active("list", false); });
    for (const char* id : {"btn_close", "btn_cancle"})
        view.Click(id, [this] {
            Hide();
            desk_.Stalls().RequestMerchantClose();
        });
}

// Starts with no wishes from an earlier stall. Render needs the view, so it waits for the frame to
// show.
void BuyingStall::Begin() {
    wishes_ = {};
    if (frame_.Show()) Render();
}

void BuyingStall::Hide() {
    frame_.Hide();
    finder_.Hide();
}

void BuyingStall::Render() {
    // A list that no longer tells the wishes must not be confirmed.
    frame_.View()->Active("list", false);
    for (int k = 0; const Wish& wish : wishes_) {
        // k goes up in the line after this one, so both lines speak of the same slot. An empty
        // wish passes no price, which differs from a price of 0.
        Desk::Put(wishSlots_, k, wish.ItemId, wish.Count);
        frame_.PriceText("str" + std::to_string(k++), wish.ItemId ? std::optional(wish.Price) : std::nullopt);
    }
}

std::vector<BuyingStall::Wish> BuyingStall::Wishes() const {
    std::vector<Wish> set;
    // An item id of 0 marks an empty slot. The result closes the gaps, so its indexes are not slot
    // numbers.
    std::ranges::copy_if(wishes_, std::back_inserter(set), &Wish::ItemId);
    return set;
}

void BuyingStall::ShowWishList() {
    constexpr std::size_t Lines = 8;
    const std::vector<Wish> wishes = Wishes();
    if (wishes.empty()) return;
    LayoutView& view = *frame_.View();
    for (std::size_t line = 0; line < Lines; ++line) {
        std::string text;
        // With more than 8 wishes the last line counts the rest: for 10 wishes seven are listed
        // and the eighth line reads "... (+3)". Exactly 8 fit without it. Lines left over get an
        // empty text, which wipes what an earlier list wrote.
        if (line == Lines - 1 && wishes.size() > Lines)
            text = fmt::format("... (+{})", wishes.size() - line);
        else if (line < wishes.size())
            text = fmt::format("{} x{} : {}", Names::NameOf(wishes[line].ItemId),
                               Desk::Fmt(wishes[line].Count), Desk::Fmt(wishes[line].Price));
        view.Text("text" + std::to_string(line / 2 + line % 2 * 4), text);  // two columns, filled row by row
    }
    std::uint64_t total = 0;
    // Widened before multiplying, as price times count can exceed 32 bits.
    for (const Wish& wish : wishes) total += std::uint64_t{wish.Price} * wish.Count;
    view.Text("str_TotalPrice", Desk::Fmt(total));
    Desk::ShowInFront(view, "list");
}

// ---- The finder

void BuyingStall::BuildFinder(LayoutView& view) {
    view.Edit("edit_name", {.limit = 30, .anew = true});
    view.Edit("edit_num", {.limit = 4, .kind = InputKind::Integer});
    // Ten digits can exceed the 4,294,967,295 a price may reach, so Register still checks the
    // range.
    view.Edit("edit_gildra", {.limit = 10, .kind = InputKind::Integer});
    for (const char* id : {"edit_num", "edit_gildra"})
        if (auto* field = view.Get<InputField>(id))
            field->Listen(field->OnChanged, [this](const std::string&) { RenderFindInfo(); });
    if (auto* field = view.Get<InputField>("edit_name"))
        field->Listen(field->OnEnded, [this](const std::string&) { Search(); });
    hitSlots_ = Desk::SlotsOf(view, "area", HitSlots, [this](MerchantSlot& slot, int) {
        slot.Tap = [this, &slot] {
            if (slot.ItemId) PickFamily(slot.ItemId);
        };
        slot.LongPress = [this, &slot] { desk_.Tip(slot, {slot.ItemId, 0, 1}); };
    });
    view.Check("btn_nomal", true);
    for (const char* id : {"btn_affect", "btn_reverse"}) view.Enable(id, false);
    for (const char* id : {"base_find", "base_upgrade"}) view.Active(id, false);
    for (const char* id : {"btn_name", "btn_find_list"}) view.Click(id, [this] { Search(); });
    for (const char* id : {"btn_cancle", "btn_close"}) view.Click(id, [this] { CloseFinder(); });
    view.Click("btn_upgrade_list", [this] { NextVariant(); });
    view.Click("btn_ok", [this] { Register(); });
}

// Remembers which wish to fill and resets count and price. The last search and its choice stay, so
// the same item can be entered for another slot.
void BuyingStall::OpenFinder(int slot) {
    if (!finder_.Show()) return;
    findSlot_ = std::size_t(slot);
    Desk::Type(*finder_.View(), "edit_num", "1");
    Desk::Type(*finder_.View(), "edit_gildra", "");
    RenderFinder();
}

void BuyingStall::CloseFinder() {
    finder_.Hide();
    desk_.HideTip();
}

void BuyingStall::Search() {
    // Matches of one family collapse into a single hit, so far more are requested than there are
    // slots.
    constexpr int ShortestText = 2, MostMatches = 200;
    // The end of an edit can also call this, and it is ignored once the finder is hidden.
    if (!finder_.Visible()) return;
    const std::string text(Trimmed(Desk::TextOf(*finder_.View(), "edit_name")));
    // The old result goes first, so a text that is too short leaves an empty finder. Ids that
    // agree after division by 1000 count as one family: 12345 and 12999 both give 12, and the
    // first match stands for them.
    hits_.clear();
    variants_.clear();
    family_ = variant_ = 0;
    if (TextLength(text) >= ShortestText)
        for (const auto& match : Names::Search(text, MostMatches))
            if (!StallsFamily::IsUntradeableId(match.first) &&
                std::ranges::none_of(hits_, [&](auto hit) { return hit / 1000 == match.first / 1000; }))
                hits_.push_back(match.first);
    std::ranges::stable_sort(
        hits_, [](auto a, auto b) { return CompareIgnoringCase(Names::NameOf(a), Names::NameOf(b)) < 0; });
    // A single hit is picked at once. Either branch redraws the finder.
    hits_.size() == 1 ? PickFamily(hits_[0]) : RenderFinder();
}

void BuyingStall::PickFamily(std::uint32_t itemId) {
    family_ = itemId;
    variants_ = Names::Variants(itemId);
    std::erase_if(variants_, StallsFamily::IsUntradeableId);
    // If no variant is left after the filter, the picked item itself is offered, so variants_[0]
    // below exists.
    if (variants_.empty()) variants_ = {itemId};
    variant_ = std::ranges::count(variants_, itemId) ? itemId : variants_[0];
    RenderFinder();
}

void BuyingStall::NextVariant() {
    if (variants_.size() < 2) return;
    // Relies on variants_ being in ascending order. With 10, 12 and 15, the step from 12 leads to
    // 15 and the next one back to 10.
    const auto next = std::ranges::upper_bound(variants_, variant_);
    variant_ = next == variants_.end() ? variants_[0] : *next;
    RenderFinder();
}

void BuyingStall::RenderFinder() {
    LayoutView& view = *finder_.View();
    const MerchantSlot* chosen = nullptr;
    for (std::size_t k = 0; k < HitSlots; ++k) {
        // Slots past the last hit get item 0, which their tap handler ignores.
        Desk::Put(hitSlots_, int(k), k < hits_.size() ? hits_[k] : 0);
        if (k < hits_.size() && hits_[k] == family_) chosen = hitSlots_[k].Get();
    }
    // The mark is hidden when nothing is picked or the pick is not among the hits shown.
    view.Active("img_select", chosen != nullptr);
    if (auto* mark = view.Get<UiRect>("img_select"); mark && chosen)
        mark->SetPosition(chosen->Area().Position() + Vec2(-5, 5));
    view.Text("text_find", family_ ? Names::NameOf(family_) : "Search Result Output");
    view.Text("text_upgrade", variant_ ? Names::NameOf(variant_) : "Upgrade");
    RenderFindInfo();
}

// Text that is no number and negative counts both become 0, which Register refuses.
std::pair<std::uint64_t, std::uint64_t> BuyingStall::CountAndPrice() {
    const std::int64_t count = ParseInteger(Desk::TextOf(*finder_.View(), "edit_num")).value_or(0);
    return {std::max<std::int64_t>(0, count), Desk::DigitsOf(*finder_.View(), "edit_gildra")};
}

void BuyingStall::RenderFindInfo() {
    if (!finder_.Visible()) return;
    const auto [count, price] = CountAndPrice();
    std::uint64_t owned = 0;
    // A bag slot with a count of 0 still holds one piece: slots with 0 and 5 make 6 owned.
    for (int k = 0; k < Desk::BagSize; ++k)
        if (variant_ && desk_.Bag(k).Id == variant_) owned += std::max<std::uint64_t>(1, desk_.Bag(k).Count);
    finder_.View()->Text("text_gildra", Desk::Fmt(price * count) + "/" + Desk::Fmt(desk_.Gold()));
    // Shows pieces owned against pieces wanted, whatever the field's id says.
    finder_.View()->Text("text_weight", Desk::Fmt(owned) + "/" + Desk::Fmt(count));
}

void BuyingStall::Register() {
    if (!variant_) return;
    const auto [count, price] = CountAndPrice();
    // The order matters: with the count at most 9999 and the price within 32 bits, the product in
    // the last test cannot overflow 64 bits. The same limits let both values fit the narrower
    // types stored below.
    if (count < 1 || count > 9999 || price < 1 || price > UINT32_MAX ||
        count * price > Desk::Protocol::CoinMax)
        return Desk::Info(StallText::Unable);
    if (count != 1 && !ZoItemTooltipCatalog::IsStackable(variant_))
        return Desk::Info("Bu item yalnız 1 adet istenebilir.");
    wishes_[findSlot_] = {variant_, std::uint16_t(count), std::uint32_t(price)};
    CloseFinder();
    // Also hides the summary, which no longer matches the wishes.
    Render();
}

}  // namespace ZoMobile
