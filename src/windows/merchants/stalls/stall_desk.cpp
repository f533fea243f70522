/*
 * Gives the windows of the stalls their common tools: access to the session, helpers for fields
 * and slots, a tooltip and three prompts. An Ask method shows its prompt and stores what to do
 * with the answer; the prompt's buttons take that callback out, hide the prompt and only then call
 * it. Cancelling forgets the callback without calling it. The helpers for layouts pass over
 * elements that a layout does not have.
 */
#include "windows/merchants/stalls/stall_desk.h"

#include <algorithm>

#include "base/numbers.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "engine/canvas/effects.h"
#include "session/items/items.h"
#include "session/session.h"
#include "ui/information/information_box.h"
#include "ui/touch_ui.h"

namespace ZoMobile {

constexpr Vec2 PromptOffset{0, 60};

StallDesk::StallDesk()
    : count_(Layout("ak_re_tradecount", 2, PromptOffset),
             [this](LayoutView& view) {
                 view.Edit("edit_count", {.limit = 4, .kind = InputKind::Integer});
                 view.Click("btn_cancel", [this] { DropPrompts(); });
                 view.Click("btn_ok", [this, &view] {
                     // The callback is taken out and the prompt hidden before the call, so that
                     // the callback may open a prompt again without having it closed or its own
                     // callback wiped. Text that is no number becomes 0, which the range test from
                     // AskCount refuses.
                     const auto done = std::exchange(onCount_, nullptr);
                     count_.Hide();
                     if (done) done(ParseInteger(TextOf(view, "edit_count")).value_or(0));
                 });
             }),
      price_(Layout("ak_re_tradeprice", 2, PromptOffset),
             [this](LayoutView& view) {
                 view.Active("text_money", true);
                 view.Edit("edit_money", {.limit = 10, .kind = InputKind::Integer});
                 view.Click("btn_istc", [this] { price_.Check("btn_istc", inCash_ = !inCash_); });
                 view.Click("btn_ok", [this] { FinishPrice(true); });
                 view.Click("btn_cancel", [this] { FinishPrice(false); });
             }),
      message_(Layout("ak_re_trademessagebox", 2, PromptOffset), [this](LayoutView& view) {
          // Every button first gets the dismissal, then btn_ok its own click. In the other order
          // the loop would overwrite the confirmation.
          for (Button* button : view.Object()->AllBelow<Button>(Among::All))
              button->SetClick([this] { DropPrompts(); });
          view.Click("btn_ok", [this] {
              const auto yes = std::exchange(onYes_, nullptr);
              message_.Hide();
              if (yes) yes();
          });
      }) {}

// These three go through the session without a test, so they may be called only while there is
// one.
StallsFamily& StallDesk::Stalls() const { return session->Stalls(); }
ZoItemSlot StallDesk::Bag(int position) const { return session->Items().Inventory().BagSlot(position); }
std::uint64_t StallDesk::Gold() const { return session->Items().Inventory().Gold(); }

float StallDesk::MaxScale() { return ZoTouchUi::Active() ? 1.7f : 1.2f; }

WindowLayout StallDesk::Layout(const char* name, int order, Vec2 offset) {
    return {.resource = std::string("UI/FarholtZO/Merchant/") + name,
            .order = order,
            .maxScale = MaxScale(),
            .offset = offset,
            .tag = "ZOMOBILE_MERCHANT_UIF"};
}

std::string StallDesk::Fmt(std::uint64_t amount) { return Grouped(static_cast<std::int64_t>(amount)); }

std::string StallDesk::TextOf(const LayoutPart& view, std::string_view id) {
    const auto* field = view.Get<InputField>(id);
    return field ? field->Text() : "";
}

void StallDesk::Type(const LayoutPart& view, std::string_view id, std::string_view text) {
    if (auto* field = view.Get<InputField>(id)) field->SetTextQuietly(text);
}

std::uint64_t StallDesk::DigitsOf(const LayoutPart& view, std::string_view id) {
    std::string digits = TextOf(view, id);
    // All but the digits is dropped before parsing, so "1,250" gives 1250. What ParseInteger
    // refuses counts as 0.
    std::erase_if(digits, [](char letter) { return letter < '0' || letter > '9'; });
    return std::uint64_t(ParseInteger(digits).value_or(0));
}

void StallDesk::Info(std::string_view text) { ZoInformationBox::Write(text, 0xFF3C3C); }

void StallDesk::ShowInFront(const LayoutPart& view, std::string_view id) {
    SceneObject* panel = view.Element(id);
    if (!panel) return;
    // What lies behind it must not change while it asks.
    if (!panel->Get<Graphic>()) panel->Add<Image>().SetStyle({.color = Color(0), .touch = true});
    panel->SetActive(true);
    // Index -1 moves the panel in front of its siblings, as in TextsInFront.
    panel->SetSiblingIndex(-1);
}

// ---- Slots

StallDesk::Slots StallDesk::SlotsOf(const LayoutPart& view, const std::string& prefix, int count,
                                    const std::function<void(MerchantSlot&, int)>& prepare) {
    // A missing area keeps its place as an empty entry, so an index always means the same number
    // in the layout: without area 2, slots[3] is still area 3. The texts are raised only in the
    // parent of the first slot found, which the slots are taken to share.
    Slots slots;
    for (int i = 0; i < count; ++i)
        if (const auto& slot = slots.emplace_back(view.Slot(prefix + std::to_string(i)))) prepare(*slot, i);
    const auto made = std::ranges::find_if(slots, [](const auto& slot) { return bool(slot); });
    if (made != slots.end()) TextsInFront(*(*made)->Owner().Parent());
    return slots;
}

void StallDesk::TextsInFront(const SceneObject& group) {
    // The children are copied first because SetSiblingIndex reorders the list they come from.
    // Raising the texts one after another keeps their order among themselves.
    std::vector<SceneObject*> texts(group.Children().begin(), group.Children().end());
    std::erase_if(texts, [](const SceneObject* child) { return !child->Get<Label>(); });
    for (SceneObject* text : texts) text->SetSiblingIndex(-1);
}

void StallDesk::Put(const Slots& slots, int index, std::uint32_t itemId, int count) {
    if (index < std::ssize(slots) && slots[std::size_t(index)]) slots[std::size_t(index)]->Set(itemId, count);
}

void StallDesk::PutWithCount(const LayoutPart& view, const Slots& slots, int index, const ZoItemSlot& item,
                             const std::string& textId) {
    // The slot gets no count, since the separate text shows it, and only from 2 upward. GetOrAdd
    // keeps repeated calls from piling up outlines.
    Put(slots, index, item.Id);
    if (auto* count = view.Get<Label>(textId)) count->Owner().GetOrAdd<Outline>().Set({0, 0, 0, 1}, {1, -1});
    view.Text(textId, !item.IsEmpty() && item.Count > 1 ? std::to_string(item.Count) : "");
}

void StallDesk::Tip(const MerchantSlot& slot, const ZoItemSlot& item, std::string priceLine,
                    ZoItemTooltipWindow::Action action) {
    // Nothing is shown or hidden in this case; a tooltip that is already open stays.
    if (item.IsEmpty() || !session) return;
    tooltip_.Show({item.Id, item.Duration, item.Count}, {.session = session,
                                                         .slot = &slot.Area(),
                                                         .priceLine = std::move(priceLine),
                                                         .action = std::move(action)});
}

// ---- Prompts

void StallDesk::AskCount(std::uint32_t itemId, int most, std::function<void(std::uint16_t)> done) {
    DropPrompts();
    // Without a choice the callback runs at once, before AskCount returns, so callers must be
    // ready for it by then.
    if (most < 2 || !ZoItemTooltipCatalog::IsStackable(itemId)) return done(1);
    if (!count_.Show()) return;
    Type(*count_.View(), "edit_count", std::to_string(most));
    // The limit is the one from the time of asking. With a most of 20, an answer of 25 closes the
    // prompt and calls nothing.
    onCount_ = [most, done](std::int64_t count) {
        if (count >= 1 && count <= most) done(std::uint16_t(count));
    };
}

void StallDesk::AskPrice(std::function<void(std::uint32_t, bool)> done) {
    if (!price_.Show()) return;
    Type(*price_.View(), "edit_money", "");
    // Each question starts unticked, whatever the last answer was; the flag and the mark are set
    // together.
    price_.Check("btn_istc", inCash_ = false);
    onPrice_ = std::move(done);
}

void StallDesk::FinishPrice(bool ok) {
    const auto done = std::exchange(onPrice_, nullptr);
    price_.Hide();
    const std::uint64_t price = DigitsOf(*price_.View(), "edit_money");
    // The field takes ten digits, more than the result can hold: 5000000000 is above 4294967295,
    // so it is dropped like 0. The prompt is closed by then in either case.
    if (ok && done && price > 0 && price <= UINT32_MAX) done(std::uint32_t(price), inCash_);
}

void StallDesk::AskOk(const std::string& text, std::function<void()> yes) {
    if (!message_.Show()) return;
    message_.View()->Text("text_message", text);
    // Stored only once the prompt is up, so a failed Show does not leave this callback waiting.
    onYes_ = std::move(yes);
}

void StallDesk::AskToQuit() {
    AskOk("Do you want to quit vendor mode?", [this] { Stalls().RequestMerchantClose(); });
}

void StallDesk::DropPrompts() {
    // The callbacks go first, so hiding the prompts cannot lead to an answer. Cancelling one
    // prompt closes all three.
    onCount_ = nullptr;
    onPrice_ = nullptr;
    onYes_ = nullptr;
    for (WindowFrame* prompt : {&count_, &price_, &message_}) prompt->Hide();
}

}  // namespace ZoMobile
