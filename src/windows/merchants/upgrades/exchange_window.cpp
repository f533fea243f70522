/*
 * Shows two kinds of server offer in one window: an item to exchange, with a paged grid of
 * rewards, and a voucher to confirm. A nonzero voucherId_ or sourceId_ tells Exchange which of
 * them is open. Every offer gets a new number in offer_, and exchanges_ records it with each
 * request, so that Result can tell an answer to an earlier offer from one to the offer on screen.
 * Closing the window declines a voucher that has not been accepted.
 */
#include "windows/merchants/upgrades/exchange_window.h"

#include <fmt/format.h>

#include "base/clock.h"
#include "base/numbers.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "session/entry/heartbeat.h"
#include "ui/information/information_box.h"
#include "ui/touch_ui.h"
#include "ui/widgets/art_parts.h"

namespace ZoMobile {

namespace {

constexpr Vec2 Size{457.5f, 454};
// Slots lie 4 apart (66.5 - 62.5), and the icon is centred in its slot: 8 + 46.5 + 8 = 62.5.
constexpr float Step = 66.5f, SlotSize = 62.5f, IconInset = 8, IconSize = 46.5f;
constexpr const char* Warning =
    "It is not possible to return after this process. Be careful when making your choice.";

// The tighter side decides. A room of 800 by 480 allows 1.70 by width and 0.91 by height, so the
// scale is 0.91.
void Fit(UiRect& window, Vec2 room) {
    window.SetScale(Clamp(std::min((room.x - 20) / Size.x, room.y * 0.86f / Size.y), 0.5f,
                          ZoTouchUi::Active() ? 2 : 1.4f));
}

Label& AddText(Parent parent, const char* name, const Place& place, std::string text, float size,
               std::uint32_t color, Vec2 align = Corner::Center) {
    Label& label =
        AddLabel(parent, name, place, std::move(text),
                 {.size = size, .color = Rgb(color), .align = align, .bold = true, .lineSpacing = 0.95f});
    label.Owner().Add<Shadow>().Set({0, 0, 0, 0.85f}, {0.6f, -0.6f});
    return label;
}

/// Without its art a frame still takes touches.
void ShowFrame(Image& frame, const Ref<Sprite>& art) {
    // The image stays in place with zero colour, so the slot's button keeps its target.
    frame.SetSprite(art);
    frame.SetColor(Color(art ? 1.0f : 0.0f));
}

}  // namespace

ZoRightClickExchangeWindow::ZoRightClickExchangeWindow() : ZoWindow({.size = Size, .fit = Fit}) {}

void ZoRightClickExchangeWindow::Info(std::string_view message) {
    ZoInformationBox::Write(message, 0xFFF2AB);
}

void ZoRightClickExchangeWindow::Bind(TarrowOnlineSession& session) {
    // Before the new session's events are wired: a voucher still open is declined through
    // offeredBy_, the session that offered it.
    Close();
    // Requests of the former session will get no answer in this one.
    exchanges_.Clear();
    ExchangeFamily& exchange = session.Exchange();
    Listen(exchange.OnRightClickExchangeOptions, [this](auto... offer) { OpenOptions(offer...); });
    Listen(exchange.OnVoucherExchangeConfirmation, [this](auto... offer) { OpenVoucher(offer...); });
    Listen(exchange.OnRightClickExchangeResult, [this](bool success) { Result(success); });
}

void ZoRightClickExchangeWindow::Build(LayoutView& view) {
    // Only this picture is required; ShowFrame copes with missing slot art.
    const Ref<Sprite> art = WholePicture("UI/ZO/rce_window");
    if (!art) throw DataError("rce_window is missing");
    slotSprite_ = WholePicture("UI/ZO/rce_slot");
    slotSelSprite_ = WholePicture("UI/ZO/rce_slot_sel");
    UiRect& panel = view.Root();
    panel.Owner().SetName("ZO_RightClickExchange");
    AddImage(panel, "Art", Place::Fill(), {.sprite = art});
    title_ = &AddText(panel, "ExchangeTitle", Place::TopLeft(88.5f, 68, 278, 24), "", 15, 0xF7E896);
    AddText(panel, "ExchangeWarning", Place::TopLeft(73.5f, 98, 319, 26), Warning, 12, 0xF0EC80,
            Corner::TopLeft);
    sourceIcon_ = &AddIcon(panel, "SourceIcon", Place::TopLeft(209.5f, 141, 42.5f, 42.5f));
    ShowFrame(AddImage(panel, "SourceFrame", Place::TopLeft(195.5f, 126.5f, 65.5f, 64)),
              WholePicture("UI/ZO/rce_base"));

    // 332.5 by 199.5 is five steps by three.
    UiRect& grid = AddElement(panel, "ChoiceView", Place::TopLeft(63.5f, 196.5f, 332.5f, 199.5f));
    for (int k = 0; k < PageSize; ++k) {
        const Vec2 at = Vec2(k % Columns, k / Columns) * Step;
        const std::string number = std::to_string(k + 1);
        slots_[k].icon =
            &AddIcon(grid, "ChoiceIcon_" + number, Place::TopLeft(at + IconInset, Vec2(IconSize)));
        // Keeps the button's image, which ShowPage repaints to mark the choice and hides when the
        // slot is empty.
        slots_[k].frame = AddButton(grid, "Choice_" + number, Place::TopLeft(at, Vec2(SlotSize)), {},
                                    [this, k] { SelectSlot(k); })
                              .Owner()
                              .Get<Image>();
    }

    // Returns the button so that the two paging ones can be kept and hidden by ShowPage.
    auto button = [&](const char* name, const Place& place, const char* text, float size, std::uint32_t color,
                      std::function<void()> click) {
        Button& made = AddClearButton(panel, name, place, std::move(click));
        AddText(made, "Label", Place::Fill(), text, size, color);
        return &made;
    };
    prevPage_ = button("Previous", Place::TopLeft(112, 138, 52, 40), "<<", 20, 0xF6D678,
                       [this] { ShowPage(page_ - 1); });
    nextPage_ =
        button("Next", Place::TopLeft(293, 138, 52, 40), ">>", 20, 0xF6D678, [this] { ShowPage(page_ + 1); });
    pageLabel_ =
        &AddText(panel, "PageLabel", Place::TopLeft(330, 176, 70, 18), "", 12, 0xF0D680, Corner::Right);
    button("Confirm", Place::TopLeft(90, 401.5f, 132, 35), "Confirm", 12, 0xF0D680, [this] { Exchange(); });
    button("Cancel", Place::TopLeft(234, 401.5f, 132.5f, 35), "Cancel", 12, 0xF0D680, [this] { Close(); });
    // Last, as it touches the slots, the paging buttons and the page label made above.
    ShowPage(0);
}

// Nothing of the previous offer is changed unless the window opens.
void ZoRightClickExchangeWindow::OpenOptions(std::uint32_t source, const ExchangeFamily::Choices& choices,
                                             bool mustChoose) {
    if (!Open()) return;
    // From here on, results of earlier offers no longer match.
    ++offer_;
    voucherId_ = selectedId_ = 0;
    // The wait belonged to the previous offer; this one may be confirmed at once.
    askedUntil_ = 0;
    sourceId_ = source;
    requiresSelection_ = mustChoose;
    options_.assign(choices.begin(), choices.end());
    // 0 stands for an empty slot and for no choice, so it can't be an entry: 12, 0, 15 becomes 12,
    // 15.
    std::erase(options_, 0u);
    ShowItemIcon(sourceIcon_.Get(), source);
    // After the fields above, which it reads for the entries and the marked frame.
    ShowPage(0);
    title_->SetText(ZoItemTooltipCatalog::DisplayName(source) + " Exchange");
}

// Has no rewards to pick: the grid is emptied, and what the voucher is worth goes to the
// information box.
void ZoRightClickExchangeWindow::OpenVoucher(std::uint32_t voucher, std::uint32_t count, std::int32_t reward,
                                             std::uint8_t unit) {
    if (!Open()) return;
    ++offer_;
    voucherId_ = voucher;
    // The refusal may have to be sent when Session() is already another one.
    offeredBy_ = Session();
    // With this at 0, a second Confirm after the voucher was accepted finds nothing to send.
    sourceId_ = 0;
    options_.clear();
    ShowItemIcon(sourceIcon_.Get(), voucher);
    ShowPage(0);
    title_->SetText("Voucher Exchange");
    Info(fmt::format("{} kupon → {} {}", count, reward, unit == 0 ? "TC" : unit == 1 ? "TL" : "NP"));
}

// Clamps the page, so the buttons may step past the ends; an empty list still counts as one page.
// Paging buttons are shown only where there is a page to go to.
void ZoRightClickExchangeWindow::ShowPage(int page) {
    const int count = int(options_.size()), pages = std::max(1, (count + PageSize - 1) / PageSize);
    page_ = Clamp(page, 0, pages - 1);
    for (int k = 0; k < PageSize; ++k) {
        const int entry = page_ * PageSize + k;
        const std::uint32_t item = entry < count ? options_[entry] : 0;
        ShowItemIcon(slots_[k].icon.Get(), item);
        slots_[k].frame->Owner().SetActive(item != 0);
        // The choice is marked by item id, so it shows again when the player pages back to it.
        ShowFrame(*slots_[k].frame, requiresSelection_ && item == selectedId_ ? slotSelSprite_ : slotSprite_);
    }
    prevPage_->Owner().SetActive(page_ > 0);
    nextPage_->Owner().SetActive(page_ < pages - 1);
    pageLabel_->SetText(pages > 1 ? fmt::format("{} / {}", page_ + 1, pages) : "");
}

// Every filled slot shows its tooltip, but only an offer that asks for a choice records one.
void ZoRightClickExchangeWindow::SelectSlot(int slot) {
    const auto entry = std::size_t(page_ * PageSize + slot);
    if (entry >= options_.size()) return;
    // Beside the window, whose buttons lead on.
    tip_.Show({.Id = options_[entry], .Count = 1}, {.session = Session(), .slot = &View().Root()});
    tip_.BringToFront();
    if (!requiresSelection_) return;
    selectedId_ = options_[entry];
    // Redraws the same page to move the mark.
    ShowPage(page_);
}

// Sends the answer to the open offer and leaves the window open; Result closes it on success.
void ZoRightClickExchangeWindow::Exchange() {
    if (!Session()) return;
    ExchangeFamily& exchange = Session()->Exchange();
    if (voucherId_ != 0) {
        // A failed send keeps voucherId_, so the player can confirm again or close and decline.
        if (!exchange.RespondVoucherExchange(voucherId_, true)) return Info("Onay gönderilemedi.");
        // Cleared only once sent; otherwise closing the window would also decline the accepted
        // voucher.
        voucherId_ = 0;
        exchanges_.Add(offer_);
    } else if (sourceId_ != 0) {
        if (requiresSelection_ && selectedId_ == 0) return Info("Önce bir ödül seç.");
        constexpr float patience = 8;
        const float now = Clock::UnscaledTime();
        // Confirm is ignored for 8 seconds after a request, or until Result clears the wait: sent
        // at 100, it works again at 108.
        if (now < askedUntil_) return;
        // selectedId_ is 0 here when the offer asks for no choice.
        if (!exchange.RequestRightClickExchange(sourceId_, selectedId_))
            return Info("Değişim isteği gönderilemedi.");
        askedUntil_ = now + patience;
        exchanges_.Add(offer_);
    }
}

// The player is told of each result, but only one that belongs to the current offer changes the
// window.
void ZoRightClickExchangeWindow::Result(bool success) {
    const auto offer = exchanges_.Take(Session()->Heartbeat().AnsweredBefore());
    Info(success ? "Değişim tamamlandı." : "Değişim yapılamadı.");
    if (offer != offer_) return;
    // After a refusal the player may try again without sitting out the wait.
    askedUntil_ = 0;
    if (success) Close();
}

// Does nothing for a voucher already accepted, and clearing both fields keeps a second call from
// answering twice.
void ZoRightClickExchangeWindow::DeclineVoucher() {
    if (voucherId_ != 0 && offeredBy_) offeredBy_->Exchange().RespondVoucherExchange(voucherId_, false);
    voucherId_ = 0;
    offeredBy_ = nullptr;
}

// Runs for Cancel as well as for closings by Bind or Result.
void ZoRightClickExchangeWindow::OnClosed() {
    DeclineVoucher();
    tip_.Hide();
}

}  // namespace ZoMobile
