#pragma once

#include <array>

#include "session/items/inventory.h"
#include "session/merchants/upgrades.h"
#include "session/owed_answers.h"
#include "ui/window.h"

namespace ZoMobile {

/// Crafting: up to ten materials of the bag, and at a craftsman a shadow piece, become a new item.
class ZoQuenbyWindow final : public ZoWindow {
public:
    ZoQuenbyWindow();

private:
    static constexpr int ShadowPlace = UpgradesFamily::MostMaterials;
    /// It goes back as soon as its place in the bag holds something else.
    struct Laid {
        int bag = -1;
        std::uint32_t item = 0;
        std::uint16_t count = 0;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;

    const ZoItemSlot& InBag(int position) const;
    void OpenFor(std::uint16_t npc);
    void Clear();
    void Refresh();
    void TapBag(int position);
    void TapMaterial(int place);
    Laid* FreePlace();
    void AskCount(int position);
    void ConfirmCount();
    void Send();
    void Result(std::uint8_t result, std::uint32_t item);
    void InventoryChanged();

    std::uint16_t npcId_ = 0;
    bool craftsman_ = true;
    std::array<Laid, ShadowPlace + 1> laid_;
    Laid pending_;  ///< in the count dialog
    std::uint32_t lastResultItem_ = 0;
    int batch_ = 0;            ///< counts what was laid
    OwedAnswers<int> crafts_;  ///< the batches that were sent
    float askedUntil_ = 0;     ///< another tap would use up as much again

    std::array<Ref<Image>, ZoInventory::HaveMax> bagIcons_;
    std::array<Ref<Image>, ShadowPlace + 1> matIcons_;
    Ref<Image> resultIcon_, countIcon_;
};

}  // namespace ZoMobile
