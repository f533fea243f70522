#pragma once

#include <array>
#include <optional>

#include "session/items/inventory.h"
#include "ui/window_frame.h"

namespace ZoMobile {

/// One of the anvil's three views. Its layout gives places and pictures; where it or a node of it is missing,
/// there are plain plates at fixed places.
class AnvilPanel {
public:
    enum class Kind { Choice, Item, Accessory };
    /// Bag positions: the item, then its materials; -1 for none.
    using Selection = std::array<int, 10>;
    enum class Command { Close, Items, Accessories, Removal, Help, Preview, Upgrade, Clear };

    struct Hands {
        std::function<void(Command)> command;
        std::function<void(int bagPosition)> tap;
        /// Places are indices of the selection, and -1 for the bag.
        std::function<void(int bagPosition, int from, std::optional<int> to)> drop;
    };
    struct Texts {
        std::string rate, cost, status;
    };

    AnvilPanel(Kind kind, Hands hands);

    bool HasLayout();
    WindowFrame& Frame() { return frame_; }
    const WindowFrame& Frame() const { return frame_; }
    void Render(const ZoInventory& inventory, const Selection& selected, std::uint32_t result,
                const Texts& texts);

    // While the server decides.
    /// From 0 to 30.
    void DrawAnimFrame(int frame);
    void SetGauge(float value);
    int EffectFrames() const { return int(effects_.size()); }
    void DrawEffectFrame(int frame);
    void ClearEffects();

private:
    struct Cell {
        Ref<MerchantSlot> slot;
        int bagPosition = -1;
    };

    void Build(LayoutView& view);
    void BuildChoice();
    void BuildItem();
    void BuildAccessory();
    void BuildBag();
    void BuildGauge();
    const ZoUif::Node* Find(std::string_view id) const;
    Rect RectOf(const ZoUif::Node& node) const;
    Rect NodeRect(std::string_view id, Rect fallback) const;
    Image* Picture(Parent parent, const ZoUif::Node& node, Rect at) const;
    void AddPlate(const char* id, Rect fallback, const char* label, Command command);
    Label& AddText(const char* name, Rect at, float size);
    void AddCell(Cell& cell, const std::string& name, Rect at, int place);
    void AddPlace(int place, const std::string& id, Rect fallback);

    Kind kind_;
    Hands hands_;
    bool read_ = false;
    std::optional<ZoUif::Node> layout_;
    std::vector<const ZoUif::Node*> effects_;
    WindowFrame frame_;

    Ref<UiRect> content_, fxRoot_;
    std::array<Cell, ZoInventory::HaveMax> bag_;
    std::array<Cell, 10> places_;
    Ref<MerchantSlot> result_;
    Ref<Label> rate_, cost_, gold_, status_;
    Ref<Image> gaugeFill_;
};

}  // namespace ZoMobile
