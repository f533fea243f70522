#pragma once

#include "session/merchants/stalls.h"
#include "ui/items/item_tooltip.h"
#include "ui/widgets/merchant_slot.h"
#include "ui/window_frame.h"

namespace ZoMobile {

/// What all windows of the stalls share: the session, one tooltip, and the three prompts. They are all hidden
/// while there is no session.
class StallDesk {
public:
    using Protocol = ZoPlayerMerchantProtocol;
    using Slots = std::vector<Ref<MerchantSlot>>;
    static constexpr int BagSize = 28;

    StallDesk();

    Ref<TarrowOnlineSession> session;
    StallsFamily& Stalls() const;
    ZoItemSlot Bag(int position) const;
    std::uint64_t Gold() const;

    static WindowLayout Layout(const char* name, int order = 0, Vec2 offset = Vec2(0));
    static float MaxScale();
    static std::string Fmt(std::uint64_t amount);
    static std::string Cur(std::uint64_t price, bool cash) { return Fmt(price) + (cash ? " TC" : ""); }
    /// The digits of a field as a number; 0 without any.
    static std::uint64_t DigitsOf(const LayoutPart& view, std::string_view id);
    static std::string TextOf(const LayoutPart& view, std::string_view id);
    static void Type(const LayoutPart& view, std::string_view id, std::string_view text);
    /// A refusal, in red.
    static void Info(std::string_view text);
    static void ShowInFront(const LayoutPart& view, std::string_view id);

    /// Of the areas prefix0, prefix1 and so on; `prepare` gets those that are there.
    static Slots SlotsOf(const LayoutPart& view, const std::string& prefix, int count,
                         const std::function<void(MerchantSlot&, int)>& prepare);
    /// Numbers are seen on the items of their group, wherever the layout has them.
    static void TextsInFront(const SceneObject& group);
    static void Put(const Slots& slots, int index, std::uint32_t itemId, int count = 0);
    /// A place of the bag whose count has a text of its own.
    static void PutWithCount(const LayoutPart& view, const Slots& slots, int index, const ZoItemSlot& item,
                             const std::string& textId);

    void Tip(const MerchantSlot& slot, const ZoItemSlot& item, std::string priceLine = "",
             ZoItemTooltipWindow::Action action = {});
    void HideTip() { tooltip_.Hide(); }

    /// Asks only where there is a choice.
    void AskCount(std::uint32_t itemId, int most, std::function<void(std::uint16_t)> done);
    void AskPrice(std::function<void(std::uint32_t, bool)> done);
    void AskOk(const std::string& text, std::function<void()> yes);
    void AskToQuit();
    bool Asking() const { return message_.Visible(); }
    /// Without an answer.
    void DropPrompts();

private:
    void FinishPrice(bool ok);

    ZoItemTooltipWindow tooltip_;
    WindowFrame count_, price_, message_;
    std::function<void(std::int64_t)> onCount_;
    std::function<void(std::uint32_t, bool)> onPrice_;
    std::function<void()> onYes_;
    bool inCash_ = false;
};

}  // namespace ZoMobile
