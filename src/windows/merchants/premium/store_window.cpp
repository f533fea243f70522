/*
 * Draws the store's frame, balances, categories and item cards from the session's catalog. Build
 * makes the fixed parts once; catalog and balance signals, paging and typing then lead through
 * Refresh, which does nothing while the window is hidden. ShowCategories may settle category_, so
 * it runs before ShowCards, which filters by it, sorts, cuts out one page and hands each entry to
 * ItemCard. Cards are thrown away and made anew at each draw, while the category buttons are
 * reused. Available is the common measure of what the player can pay, for the cards here and for
 * the purchase.
 */
#include "windows/merchants/premium/store_window.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "base/letters.h"
#include "base/numbers.h"
#include "base/text.h"
#include "content/content_resources.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/widgets/item_icons.h"
#include "windows/merchants/premium/store_art.h"

namespace ZoMobile {

// The tighter side decides, with a small margin, and the scale stops at 1.25. For the 1042 by 621
// window in a room of 1280 by 720 the width allows 1.20 and the height 1.12, so it becomes 1.12;
// in 1920 by 1080 both allow more than 1.25, so the cap holds.
static void Fit(UiRect& window, Vec2 room) {
    const Vec2 most = room * Vec2(0.98f, 0.97f) / window.Size();
    window.SetScale(std::min({most.x, most.y, 1.25f}));
}

static TextStyle Left(float size, Color color, int smallest = 0) {
    return {.size = size, .color = color, .align = Corner::Left, .smallestSize = smallest};
}

ZoPowerUpStore::ZoPowerUpStore() : ZoWindow({.size = {1042, 621}, .tag = "ZOMOBILE_PUS_UI", .fit = Fit}) {}
// Defined here and not in the header, which only declares StoreArt: the unique_ptr needs the whole
// type to delete it.
ZoPowerUpStore::~ZoPowerUpStore() = default;

void ZoPowerUpStore::Bind(TarrowOnlineSession& session) {
    Listen(session.Premium().OnBalancesChanged, [this](std::uint32_t, std::uint32_t) { BalancesChanged(); });
    Listen(session.Premium().OnPusCatalogChanged, [this] { Refresh(); });
    Listen(session.Self().OnSelfStatsChanged, [this](const SelfPlayerInfo& self) {
        if (!Visible()) return;
        points_->SetText("NP " + Grouped(self.Loyalty));
        // Self stats also change for reasons other than points. The cards are rebuilt only when
        // the points differ from those they were drawn for, as their colours and buttons depend on
        // them.
        if (cardsFor_ == self.Loyalty) return;
        ShowCards();
        UpdateConfirm();
    });
    // A new session starts from the same empty state that a lost one leaves behind.
    Unbind();
}

void ZoPowerUpStore::Unbind() {
    requestAt_.reset();
    category_ = 0;
    // The choice belongs to the catalog of one session. With the flag down, ShowCategories picks a
    // first category again.
    categoryChosen_ = false;
    HideConfirm();
    Refresh();
}

void ZoPowerUpStore::Build(LayoutView& view) {
    // One top for each of the CategoryButtons, so raising that number needs another entry here.
    constexpr float CategoryTops[] = {55.6f, 99.7f, 142.8f, 186, 229.1f};
    // Comes first, as the pictures and texts below and those of BuildBasket are made through it.
    art_ = std::make_unique<StoreArt>();
    UiRect& panel = view.Root();
    panel.Owner().SetName("ZoPowerUpStore_re_powerupstore");
    art_->Art(panel, "pus_frame", Place::TopLeft(-11, -76.6f, 1062.2f, 706.9f));
    StoreArt::Hit(panel, "PusClose", Place::TopLeft(980.7f, 10.6f, 46, 46), [this] { Close(); });
    for (std::size_t i = 0; i < CategoryButtons; ++i) {
        const float height = i == 0 ? 44.1f : 43.1f;
        Button& button = AddButton(panel, fmt::format("PusCategory{}", i),
                                   Place::TopLeft(24.8f, CategoryTops[i], 237.8f, height),
                                   art_->Look(fmt::format("pus_cat_off{}", i)), [this, i] {
                                       // The id is read at the tap and not captured, because
                                       // ShowCategories gives the buttons their ids later and may
                                       // change them.
                                       category_ = categories_[i].id;
                                       ShowPage(0);
                                   });
        categories_[i] = {
            button.Owner().Get<Image>(),
            &art_->Text(button, "Name", Place::TopLeft(57.8f, 0, 166, height), "", Left(16, Color(1), 9))};
    }
    art_->Text(panel, "PusBalances", Place::TopLeft(36, 276, 220, 20), "BAKİYE",
               Left(14, {1, 0.78f, 0.42f, 1}));
    auto balance = [&](const char* name, float y) {
        return &art_->Text(panel, name, Place::TopLeft(36, y, 220, 20), "", Left(15, StoreArt::LightText));
    };
    cash_ = balance("PusTC", 294);
    lira_ = balance("PusTL", 313);
    points_ = balance("PusNP", 332);
    BuildBasket(panel);

    Image& pill = art_->Art(panel, "pus_pill", Place::TopLeft(761, 565.2f, 229.5f, 33));
    TextStyle typed = Left(15, StoreArt::LightText);
    typed.font = art_->Letters();
    search_ = &AddInputField(pill, "PusSearch", Place::TopLeft(34, 0, 186, 33), {.color = Color(0)}, typed,
                             {.anew = true});
    TextStyle hint = Left(15, Rgb(0x968C73));
    hint.italic = true;
    search_->SetPlaceholder(&art_->Text(*search_, "Hint", Place::Fill(), "Ara...", hint));
    // Another text matches other entries, so the list goes back to its first page.
    search_->Listen(search_->OnChanged, [this](const std::string&) { ShowPage(0); });
    art_->Text(pill, "Glyph", Place::TopLeft(9, 0, 24, 33), "⌕", {.size = 20, .color = StoreArt::Glyph});

    list_ = &AddElement(panel, "PusItems", Place::TopLeft(270.8f, 87.8f, 736.2f, 463.6f));
    emptyText_ = &art_->Text(panel, "PusEmpty", Place::TopLeft(270.8f, 250, 736.2f, 40), "",
                             {.size = 17, .color = StoreArt::LightText});
    // The two arrows may ask for a page outside the list, such as -1 from the first; ShowCards
    // brings it back into range.
    StoreArt::Hit(panel, "PusPrevious", Place::TopLeft(527, 563.3f, 47.7f, 35.8f),
                  [this] { ShowPage(page_ - 1); });
    StoreArt::Hit(panel, "PusNext", Place::TopLeft(674.8f, 563.3f, 54, 35.8f),
                  [this] { ShowPage(page_ + 1); });
    pageText_ = &art_->Text(panel, "PusPage", Place::TopLeft(578.4f, 563.3f, 94.6f, 35.8f), "",
                            {.size = 18, .color = StoreArt::Sum});
}

void ZoPowerUpStore::OnOpened() {
    // The catalog is asked for only while there is none. Its arrival raises OnPusCatalogChanged,
    // which draws the store again; until then the note about waiting is shown.
    if (Session() && Session()->Premium().PusItems().empty()) Session()->Premium().RequestPusCatalog();
    Refresh();
}

// Gives 0 without a session, without self info for points, and for an unknown price type, so that
// an entry with a price then counts as too dear.
std::uint64_t ZoPowerUpStore::Available(std::uint8_t priceType) const {
    if (!Session()) return 0;
    if (priceType == Points)
        return Session()->Self().HasSelfInfo() ? Session()->Self().SelfInfo().Loyalty : 0;
    return priceType == Cash   ? Session()->Premium().TarrowCash()
           : priceType == Lira ? Session()->Premium().TlBalance()
                               : 0;
}

const char* ZoPowerUpStore::Currency(std::uint8_t priceType) {
    return priceType == Cash ? "TC" : priceType == Lira ? "TL" : priceType == Points ? "NP" : "?";
}

void ZoPowerUpStore::ShowPage(int page) {
    page_ = page;
    Refresh();
}

void ZoPowerUpStore::Refresh() {
    if (!Visible()) return;
    ShowBalances();
    ShowCategories();
    ShowCards();
}

void ZoPowerUpStore::ShowBalances() {
    const bool known = Session() && Session()->Premium().HasBalances();
    auto line = [&](PriceType type) {
        return Currency(type) + (known ? ": " + Grouped(std::int64_t(Available(type))) : " —");
    };
    cash_->SetText(line(Cash));
    lira_->SetText(line(Lira));
    // Points come from the self info and not from the premium balances, so they can be missing
    // when the others are known. A dash then stands in place of a misleading 0.
    points_->SetText(known && !Session()->Self().HasSelfInfo() ? "NP: —" : line(Points));
}

void ZoPowerUpStore::ShowCategories() {
    std::vector<PusCategoryEntry> shown;
    // The distinct category numbers that entries carry, in rising order; the pairing below counts
    // on that order.
    std::set<std::uint32_t> used;
    if (Session()) {
        std::ranges::copy_if(Session()->Premium().PusCategories(), std::back_inserter(shown),
                             &PusCategoryEntry::Status);
        for (const PusItemEntry& entry : Session()->Premium().PusItems()) used.insert(entry.Category);
    }
    std::ranges::stable_sort(shown, {}, &PusCategoryEntry::Id);
    // Some servers number categories and entries differently; then they are paired by their order.
    const bool agree =
        std::ranges::all_of(shown, [&](const auto& category) { return used.contains(category.Id); });
    // Waits until both categories and entries are there, then picks once. The flag keeps later
    // catalog changes from overriding the category that the player has tapped.
    if (!categoryChosen_ && !shown.empty() && !used.empty()) {
        category_ = agree ? shown[0].Id : *used.begin();
        categoryChosen_ = true;
    }
    for (std::size_t i = 0; i < CategoryButtons; ++i) {
        Category& button = categories_[i];
        button.face->Owner().SetActive(i < shown.size());
        if (i >= shown.size()) continue;
        // Categories 1, 2, 3 with entries numbered 10, 20, 30 do not agree, so the buttons get 10,
        // 20 and 30 in turn. The test of i against used.size() keeps std::next inside the set,
        // also when there are no entries.
        const bool own =
            agree || i >= used.size() || (used.size() < shown.size() && used.contains(shown[i].Id));
        button.id = own ? shown[i].Id : *std::next(used.begin(), std::ptrdiff_t(i));
        const bool on = button.id == category_;
        button.name->SetText(shown[i].Name);
        button.name->SetColor(on ? StoreArt::CategoryOnColor : StoreArt::LightText);
        // Without a picture the button keeps the face it had.
        if (auto sprite = art_->ArtSprite(on ? "pus_cat_on" : fmt::format("pus_cat_off{}", i)))
            button.face->SetSprite(sprite);
    }
}

// The clearing loop counts on Destroy taking the child off the list at once, or it would not end.
// Eight cards in two columns and four rows fill the list element exactly: 3 * 117.5 + 111.1 =
// 463.6 in height.
void ZoPowerUpStore::ShowCards() {
    constexpr int PageSize = 8;
    while (!list_->Owner().Children().empty()) list_->Owner().Children().back()->Destroy();
    cardsFor_ = Available(Points);
    const std::string_view text = Trimmed(search_->Text());
    std::vector<PusItemEntry> entries;
    if (Session())
        std::ranges::copy_if(
            Session()->Premium().PusItems(), std::back_inserter(entries), [&](const PusItemEntry& entry) {
                // A typed text searches the names in all categories; the chosen category counts
                // only while the field is empty.
                return text.empty() ? category_ == 0 || category_ == entry.Category
                                    : ContainsPlainly(StoreArt::ItemName(entry.ItemId), text);
            });
    std::ranges::stable_sort(entries, {}, &PusItemEntry::Id);
    // Rounds up: 17 entries give (17 + 7) / 8 = 3 pages. An empty list still has one, so the text
    // reads 1 / 1 and the clamp below has a valid range.
    const int count = int(entries.size()), pages = std::max(1, (count + PageSize - 1) / PageSize);
    page_ = Clamp(page_, 0, pages - 1);
    pageText_->SetText(fmt::format("{} / {}", page_ + 1, pages));
    for (int k = 0; k < PageSize && page_ * PageSize + k < count; ++k)
        ItemCard(entries[std::size_t(page_ * PageSize + k)], k);
    emptyText_->SetText(count          ? ""
                        : text.empty() ? "Sunucudan mağaza listesi bekleniyor."
                                       : "Aranan ürün bulunamadı.");
}

void ZoPowerUpStore::ItemCard(const PusItemEntry& entry, int index) {
    // Even numbers stand on the left and odd ones on the right: index 5 is column 1, row 2, at
    // 373.6 by 235.
    Image& card =
        art_->Art(*list_, "pus_card",
                  Place::TopLeft(Vec2(index % 2, index / 2) * Vec2(373.6f, 117.5f), {362.6f, 111.1f}));
    card.Owner().SetName(fmt::format("PusCard{}", index));
    Ref<Sprite> icon = ZoItemIcons::Get(entry.ItemId);
    if (!icon) icon = ZoContentResources::Load<Sprite>("UI/ZO/itemicon_noimage");
    // If even the substitute picture is missing, a dark square marks the place.
    AddImage(card, "Icon", Place::TopLeft(16.2f, 23.5f, 64, 64),
             {.sprite = icon, .color = Color(Vec3(icon ? 1 : 0.3f), 1)});
    const bool affordable = Available(entry.PriceType) >= entry.Price;
    art_->Text(card, "Name", Place::TopLeft(92.7f, 11, 251, 21), StoreArt::ItemName(entry.ItemId),
               Left(16, StoreArt::NameColor, 11));
    art_->Text(card, "Price", Place::TopLeft(112.9f, 43.1f, 150, 20),
               Grouped(entry.Price) + " " + Currency(entry.PriceType),
               Left(15, affordable ? StoreArt::PriceColor : StoreArt::TooDear));
    art_->Text(card, "Count", Place::TopLeft(270, 43.1f, 80.7f, 20), fmt::format("x{}", entry.BuyCount),
               {.size = 15, .color = StoreArt::LightText, .align = Corner::Right});
    // Both actions capture the entry by value. The reference points into a list that ends with
    // ShowCards, while the buttons live on.
    for (Button* area : {&StoreArt::Hit(card, "Buy", Place::TopLeft(176.3f, 72.5f, 91.8f, 30.3f),
                                        [this, entry] { Select(entry); }),
                         &StoreArt::Hit(card, "ToBasket", Place::TopLeft(272.7f, 72.5f, 82.6f, 29.4f),
                                        [this, entry] { AddToBasket(entry); })}) {
        area->SetUsable(affordable);
        area->Target()->SetTouchMargin({2, 8, 2, 14});
        // The button is drawn by the card's art and the touch area lies over it, so a dark film on
        // the area is what makes the button look disabled.
        if (!affordable) area->Target()->SetColor({0, 0, 0, 0.55f});
    }
}

}  // namespace ZoMobile
