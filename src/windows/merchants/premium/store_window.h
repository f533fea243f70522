#pragma once

#include "session/merchants/premium.h"
#include "ui/window.h"

namespace ZoMobile {

class StoreArt;

/// The premium store. It never changes a balance itself: the server's next one is its only answer.
class ZoPowerUpStore final : public ZoWindow {
public:
    ZoPowerUpStore();
    ~ZoPowerUpStore() override;
    void OnFrame() override;

private:
    static constexpr std::size_t CategoryButtons = 5, BasketRows = 7;
    enum PriceType : std::uint8_t { Cash, Lira, Points };
    struct Category {
        Ref<Image> face;
        Ref<Label> name;
        std::uint32_t id = 0;
    };
    struct BasketRow {
        Ref<Image> row, icon;
        Ref<Label> text;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    void Build(LayoutView& view) override;
    void OnOpened() override;
    void OnClosed() override { HideConfirm(); }

    std::uint64_t Available(std::uint8_t priceType) const;
    static const char* Currency(std::uint8_t priceType);
    void Refresh();
    void ShowBalances();
    void ShowCategories();
    void ShowCards();
    void ItemCard(const PusItemEntry& entry, int index);
    void ShowPage(int page);

    // store_purchase.cpp
    void BuildBasket(UiRect& panel);
    void RefreshBasket();
    void AddToBasket(const PusItemEntry& entry);
    std::uint64_t BasketSum() const;
    void Select(const PusItemEntry& entry);
    /// For the basket where there is no entry.
    void ShowConfirm(std::optional<PusItemEntry> entry);
    void HideConfirm();
    void ChangeQuantity(int by);
    void UpdateConfirm();
    /// Only what the catalog still offers as it was shown.
    bool Send(const PusItemEntry& shown, int quantity);
    void PurchaseBasket();
    void PurchaseSelected();
    void FinishPurchaseRequest();
    void BalancesChanged();

    std::unique_ptr<StoreArt> art_;
    Ref<UiRect> list_;
    Ref<Label> cash_, lira_, points_, pageText_, emptyText_, basketTotal_;
    Ref<InputField> search_;
    std::array<Category, CategoryButtons> categories_;
    std::uint32_t category_ = 0;  ///< 0 shows all
    bool categoryChosen_ = false;
    int page_ = 0;
    std::uint64_t cardsFor_ = 0;  ///< the national points that the cards were drawn for

    std::vector<PusItemEntry> basket_;
    std::array<BasketRow, BasketRows> basketRows_;
    std::optional<PusItemEntry> selected_;
    int quantity_ = 1;
    Ref<SceneObject> confirmLayer_;
    Ref<Label> confirmQuantity_, confirmTotal_;
    Ref<Button> confirmBuy_;
    std::optional<float> requestAt_;  ///< while an answer is awaited
};

}  // namespace ZoMobile
