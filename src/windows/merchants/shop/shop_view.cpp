/*
 * Builds the merchant window from a layout resource and fills it with the state of the shop.
 * EnsureBuilt loads the layout; Arrange keeps the pictures and buttons that are wanted; Build then
 * adds cells, texts and the quantity prompt in an order that decides what lies on top. Refresh
 * redraws from products_, page_, selling_ and basket_, and ends with RefreshSums for the money and
 * weight. Both tabs exist all the time, and selling_ only switches which of them is active.
 */
#include "base/log.h"
#include "base/numbers.h"
#include "catalogs/items/item_prices.h"
#include "content/content_resources.h"
#include "session/items/items.h"
#include "session/items/warehouse.h"
#include "session/merchants/shop.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/widgets/merchant_slot.h"
#include "windows/merchants/shop/shop_window.h"

namespace ZoMobile {

namespace {

using Node = ZoUif::Node;
using NodeType = ZoUif::NodeType;
// Arrange gives the parts these names and Build and Refresh find them by the same ones. BuyGroup
// is the exception: it is an id in the loaded layout.
constexpr const char *BuyArt = "BuyTabImages", *SellArt = "SellTabImages", *BuyButtons = "BuyTabButtons",
                     *SellButtons = "SellTabButtons", *BuyGroup = "base_tab_itembuy";

/// Empty where the layout has none.
const Node& Group(const Node& layout, const char* id) {
    // Static, because a reference to it is returned and a local node would be gone by then.
    static const Node none;
    const Node* group = layout.Find(id);
    return group ? *group : none;
}

// Takes only the pictures directly under the group. Buttons, texts and cells are left out, as they
// are made separately.
Node PicturesOf(const Node& group, const char* id, const ZoUif::Area& area) {
    Node layer{.id = id, .rect = area};
    for (const Node& child : group.children)
        if (child.type == NodeType::Image && child.id != "img_realmpoint") layer.children.push_back(child);
    return layer;
}

/// Buttons have fixed places; the layout only gives their art.
Node FixedButton(const char* id, ZoUif::Area area, const Node* art) {
    Node button{.type = NodeType::Button, .id = id, .rect = area};
    if (art) button.children = art->children;
    // The pictures are stretched to the button's own area, whatever place the layout gave them.
    // Without art the button has no pictures and Wire writes a caption on it.
    for (Node& child : button.children) child.rect = area;
    return button;
}

/// The part of the layout that is shown.
Node Arrange(const Node& layout) {
    // The confirm button has one place for both tabs, so it does not move when the tab changes.
    const ZoUif::Area whole{0, 0, layout.rect.width, layout.rect.height}, action{271, 432, 60, 38};
    const Node &buy = Group(layout, BuyGroup), &sell = Group(layout, "base_tab_itemsell");
    const Node buying{.id = BuyButtons,
                      .rect = whole,
                      .children = {FixedButton("SellTab", {150, 291, 123, 32}, buy.Find("btn_tab_item_sell")),
                                   FixedButton("Action", action, buy.Find("btn_buy"))}};
    const Node selling{.id = SellButtons,
                       .rect = whole,
                       .children = {FixedButton("BuyTab", {22, 291, 128, 32}, sell.Find("btn_tab_item_buy")),
                                    FixedButton("Action", action, sell.Find("btn_sell"))}};
    // The page, close and refresh buttons hang on the root and not on a tab, so they stay when the
    // tabs switch, although the art of Refresh comes from the buying group.
    Node root = PicturesOf(layout, "", whole);
    root.children.insert(root.children.end(),
                         {PicturesOf(buy, BuyArt, whole), PicturesOf(sell, SellArt, whole), buying, selling,
                          FixedButton("PageUp", {281, 279, 24, 24}, layout.Find("btn_page_up")),
                          FixedButton("PageDown", {348, 279, 24, 24}, layout.Find("btn_page_down")),
                          FixedButton("Close", {381, 7, 34, 33}, layout.Find("btn_close")),
                          FixedButton("Refresh", {341, 434, 37, 36}, buy.Find("btn_refresh"))});
    return root;
}

void Wire(const LayoutPart& part, const char* id, const char* caption, std::function<void()> click) {
    part.Click(id, std::move(click));
    Image& face = part.Need<Image>(id);
    face.SetTouchMargin(4);
    // The caption stands in for missing art; a button with a picture needs none.
    if (face.GetSprite()) return;
    AddLabel(face, "Caption", Place::Fill(), caption, {.size = 13});
}

/// As large as its place in the layout has room for.
TextStyle Roomy(int smallest, float largest, Vec2 align = Corner::TopLeft) {
    return {.size = largest, .align = align, .wrap = false, .smallestSize = smallest};
}

Place PlaceOf(const Node& node) {
    return Place::TopLeft(Vec2(node.rect.x, node.rect.y), Vec2(node.rect.width, node.rect.height));
}

// Keeps 20 units of the room free in each direction. A window of 400 by 600 in a room of 820 by
// 620 allows 2 and 1, so its scale is 1. Below 0.42 it shrinks no further and may be larger than a
// very small room.
void Fit(UiRect& window, Vec2 room) {
    const Vec2 most = (room - Vec2(20)) / window.Size();
    window.SetScale(Clamp(std::min(most.x, most.y), 0.42f, 1.25f));
}

}  // namespace

// May be called again and again: a built window returns at once, and after a failure the next call
// tries anew.
bool ZoMerchantWindow::EnsureBuilt() {
    constexpr const char* Resource = "UI/ZO/re_transaction";
    if (frame_) return true;
    if (!ZoContentResources::Load<DataAsset>(Resource))
        return Log::Warn("ZO merchant: re_transaction.uif yok"), false;
    try {
        const Node layout = ZoUif::OpenInCorner(Resource);
        auto frame = std::make_unique<WindowFrame>(
            WindowLayout{.size = Vec2(layout.rect.width, layout.rect.height), .fit = Fit});
        if (!frame->View()) return false;
        Build(*frame->View(), layout);
        // Handed over only after Build has come through. If Build throws, frame_ stays empty and
        // the method returns false.
        frame_ = std::move(frame);
    } catch (const std::runtime_error& error) {
        Log::Warn("ZO merchant UIF: {}", error.what());
    }
    return frame_ != nullptr;
}

void ZoMerchantWindow::Build(LayoutView& frame, const Node& layout) {
    frame.Object()->SetName("ZO_Merchant_2383");
    // The layout may lack pictures without failing. The bare style then gives buttons a dark face
    // and leaves images unseen.
    LayoutStyle style{.cut = SpriteCut::Exact, .mayLackPictures = true, .staysPressed = false};
    style.bare = LayoutStyle::Bare{.button = {0.22f, 0.2f, 0.15f, 0.78f}, .image = Color(0)};
    view_ = std::make_unique<LayoutView>(Arrange(layout), frame.Root(), style);
    Wire(*view_, "PageUp", "‹", [this] { TurnPage(-1); });
    Wire(*view_, "PageDown", "›", [this] { TurnPage(1); });
    Wire(*view_, "Close", "×", [this] { Session()->Shop().CloseMerchant(); });
    Wire(*view_, "BuyTab", "AL", [this] { SwitchTab(false); });
    Wire(*view_, "SellTab", "SAT", [this] { SwitchTab(true); });
    Wire(*view_, "Refresh", "↻", [this] { ClearBasket(); });
    // Both tabs have a button called Action, so each is looked up within its own part.
    for (const char* tab : {BuyButtons, SellButtons})
        Wire(view_->Part(tab), "Action", "ONAY", [this] { CommitBasket(); });
    BuildCells(layout);
    // A layout may have its cells where the buttons are.
    for (const char* buttons : {BuyButtons, SellButtons, "PageUp", "PageDown", "Close", "Refresh"})
        view_->Element(buttons)->SetSiblingIndex(-1);
    BuildTexts(layout);
    // Added after cells and texts so that it covers them, and the prompt is added after it in
    // turn. It takes touches, so it starts switched off.
    modalBlocker_ = &AddImage(view_->Root(), "QuantityModalBlocker", Place::Fill(),
                              {.color = {0, 0, 0, 0.35f}, .touch = true})
                         .Owner();
    modalBlocker_->SetActive(false);
    prompt_ = std::make_unique<ZoClientCountPrompt>(view_->Root(), 1, [this] { Commit(); });
}

void ZoMerchantWindow::BuildCells(const Node& layout) {
    // The numbers behind CellKind have to equal the area types in the layout, because the loop
    // below compares them directly.
    static constexpr struct {
        CellKind kind;
        int count;
        const char* name;
    } Kinds[] = {{CellKind::Product, PageSize, "Product_"},
                 {CellKind::Bag, ZoInventory::HaveMax, "Bag_"},
                 {CellKind::Basket, ZoMerchantBasket::Capacity, "Basket_"}};
    // An attempt that threw may have left cells whose slots belong to a frame that no longer
    // exists.
    cells_.clear();
    for (const Node& node : layout.children)
        for (const auto& [kind, count, name] : Kinds) {
            // The id of an area is its position within its kind: a Bag area with the id 3 becomes
            // Bag_3. An id that is no number turns into -1 and is skipped, as is one beyond the
            // count.
            const std::int64_t number = ParseInteger(node.id).value_or(-1);
            if (node.type != NodeType::Area || node.areaType != int(kind) || number < 0 || number >= count)
                continue;
            auto& slot = MerchantSlot::Attach(
                AddElement(view_->Root(), name + std::to_string(number), PlaceOf(node)).Owner());
            // A copy, which the actions below copy again. A reference into cells_ would go bad as
            // soon as the vector grows.
            const Cell cell = cells_.emplace_back(Cell{kind, int(number), &slot});
            slot.CountsOne = false;
            slot.Tap = [this, cell] { SelectCell(cell); };
            slot.LongPress = [this, cell] { InspectCell(cell); };
            slot.DropOn = [this, cell](SceneObject* onto) { DropCell(cell, onto); };
        }
}

void ZoMerchantWindow::BuildTexts(const Node& layout) {
    auto add = [&](const char* name, const Place& place, const TextStyle& style) {
        return &AddLabel(view_->Root(), name, place, "", style);
    };
    auto plain = [](float size) { return TextStyle{.size = size, .align = Corner::TopLeft}; };
    // Where the layout has no place for a text it is not seen.
    auto addAt = [&](const char* id, const char* name, const TextStyle& style) {
        const Node* node = Group(layout, BuyGroup).Find(id);
        // The label is made even without a place, so that the refresh methods can write to each
        // text without testing for it.
        Label* text = add(name, node ? PlaceOf(*node) : Place(), style);
        text->Owner().SetActive(node != nullptr);
        if (!node) Log::Warn("ZO merchant UIF: there is no {}", id);
        return text;
    };
    title_ = add("ShopTitle", Place::TopLeft(131, 23, 165, 24), Roomy(15, 18, Corner::Center));
    pageLabel_ = add("Page", Place::TopLeft(304, 285, 21, 17), plain(13));
    pageMax_ = add("MaxPage", Place::TopLeft(329, 285, 21, 17), plain(13));
    balance_ = addAt("text_mypoint", "Gildra", Roomy(12, 16));
    total_ = addAt("text_totalpoint", "Total", Roomy(11, 16));
    totalLabel_ = addAt("text_totalmsg", "TotalLabel", Roomy(11, 16));
    weight_ = addAt("text_weight", "Weight", Roomy(11, 16));
    // This caption does not change, so no member keeps it.
    add("WeightLabel", Place::TopLeft(38, 455, 54, 20), Roomy(11, 15))->SetText("Ağırlık:");
    status_ = addAt("text_information", "Status",
                    {.size = 16, .color = {0.94f, 0.85f, 0.65f, 1}, .smallestSize = 7});
}

void ZoMerchantWindow::Refresh() {
    if (!Visible() || !Session()) return;
    tooltip_.Hide();
    // Rounds up, and an empty shop still has one page. With 10 to a page, 11 products would give
    // (11 + 9) / 10 = 2.
    const int pages = std::max(1, (int(products_.size()) + PageSize - 1) / PageSize);
    // The product list may have become shorter since the page was turned.
    page_ = Clamp(page_, 0, pages - 1);
    title_->SetText(Session()->Shop().MerchantName());
    pageLabel_->SetText(std::to_string(page_ + 1));
    pageMax_->SetText(std::to_string(pages));
    for (const char* part : {BuyArt, BuyButtons}) view_->Active(part, !selling_);
    for (const char* part : {SellArt, SellButtons}) view_->Active(part, selling_);
    // Only the button of the shown tab is set; the other is inactive and gets its state when its
    // tab is refreshed.
    view_->Part(selling_ ? SellButtons : BuyButtons)
        .Enable("Action", !Busy() && !basket_.Of(selling_).empty());
    for (const Cell& cell : cells_) {
        // A bag item put up for sale stays in its cell, tinted and with a faint icon. The cells
        // are reused, so the other branch has to put both back to normal.
        const bool forSale = cell.kind == CellKind::Bag && basket_.SellIndex(cell.position) >= 0;
        cell.slot->Show(ItemOf(cell));
        cell.slot->Owner().Get<Image>()->SetColor(forSale ? Color(1, 0.78f, 0.3f, 0.38f) : Color(0));
        cell.slot->Owner().Child("Icon")->Get<Image>()->SetAlpha(forSale ? 0.28f : 1);
    }
    RefreshSums();
}

void ZoMerchantWindow::RefreshSums() {
    // A merchant of the loyalty group is paid in points, the others in coins from the wallet.
    balance_->SetText(Session()->Shop().MerchantGroup() == ShopFamily::LoyaltyGroup
                          ? Grouped(Session()->Self().SelfInfo().Loyalty) + " NP"
                          : ZoItemPriceCatalog::Format(Session()->Warehouse().WalletCoins()));
    std::uint64_t total = 0;
    bool known = true;
    for (const auto& entry : basket_.Of(selling_)) {
        const std::uint64_t price = selling_ ? SellPrice(entry.ItemId()) : BuyPrice(entry.Product);
        // A price of 0 counts as unknown, and one such entry is enough to hide the sum. Two pieces
        // at 100 and three at 50 show 350; with an unpriced item beside them the text says that
        // the server knows the price.
        known = known && price > 0;
        total += price * entry.Count;
    }
    totalLabel_->SetText(selling_ ? "Satış" : "Tahmini");
    total_->SetText(known ? ZoItemPriceCatalog::Format(total) : "Sunucuda");
    // Weights are kept in tenths: 1234 stands for 123.4. Dividing by 10.0 and not by 10 keeps the
    // last digit.
    weight_->SetText(UpTo(Inventory().Weight() / 10.0, 1) + "/" + UpTo(Inventory().MaxWeight() / 10.0, 1));
}

}  // namespace ZoMobile
