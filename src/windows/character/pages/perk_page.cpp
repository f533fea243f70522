/*
 * Lists the enabled perks page by page in a section laid over the character sheet, and asks the
 * session to raise or reset them. Section prepares the layout nodes before the view is built; the
 * constructor then finds the parts again by the same ids and wires them. Points are never changed
 * here: Refresh draws what the session holds.
 */
#include "windows/character/pages/perk_page.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/clock.h"
#include "base/numbers.h"
#include "engine/canvas/pointer.h"
#include "session/self/perks.h"
#include "session/session.h"
#include "windows/character/pages/page_parts.h"

namespace ZoMobile {

static constexpr const char *Whole = "PerkPage", *Blocker = "PerkInputBlocker", *ResetHint = "PerkResetHint";

// The pointers lead into the session's own list, so they are fetched for each use and not kept.
// Sorting by index gives Refresh and Raise the same order, which is what ties a row to its perk.
std::vector<const PerkEntry*> EnabledPerks(const Ref<TarrowOnlineSession>& session) {
    std::vector<const PerkEntry*> perks;
    if (session)
        for (const PerkEntry& perk : session->Perks().Perks())
            if (perk.Enabled) perks.push_back(&perk);
    std::ranges::stable_sort(perks, {}, &PerkEntry::Index);
    return perks;
}

ZoUif::Node PerkPage::Section(std::optional<ZoUif::Node> perks, ZoUif::Area page) {
    ZoUif::Node section{.id = Whole, .rect = page};
    // Reads the perks' area before the next line moves them away; a layout without perks gets a
    // fixed area.
    section.children.push_back({.id = Blocker, .rect = perks ? perks->rect : ZoUif::Area{15, 98, 301, 493}});
    if (perks) section.children.push_back(std::move(*perks));
    section.children.push_back({.type = ZoUif::NodeType::String,
                                .id = ResetHint,
                                .rect = {27, 566, 270, 21},
                                .style = ZoUif::StyleTextCenter | ZoUif::StyleTextMiddle,
                                .fontHeight = 12,
                                .color = Rgb(0xD2C49A)});
    return section;
}

PerkPage::PerkPage(const LayoutView& page, const Ref<TarrowOnlineSession>& session)
    : session_(session), view_(page), section_(page.Part(Whole)), rows_(section_.Rows("bonus", Rows, 1)) {
    section_.Object()->SetActive(false);
    // Does nothing on purpose: it takes the presses that land between the perks' own buttons.
    section_.Click(Blocker, [] {});
    view_.Click("back_character_page", [this] { Show(false); });
    view_.Click("btn_reset_perks", [this] { Reset(); });
    for (auto [id, step] : {std::pair("btn_left", -1), {"btn_right", 1}})
        view_.Click(id, [this, step = step] {
            // May leave the range; Refresh clamps it.
            page_ += step;
            Refresh();
        });
    for (int row = 0; row < Rows; ++row) rows_[row].Click("btn_plus", [this, row] { Raise(row); });
}

void PerkPage::Show(bool show) {
    section_.Object()->SetActive(show);
    Refresh();
}

void PerkPage::Refresh() {
    if (!session_) return;
    const int points = session_->Perks().RemainingPerkPoints();
    const auto perks = EnabledPerks(session_);
    const int pages = PageCount(perks.size(), Rows);
    // There is at least one page even without perks, so the upper bound is never below 0.
    page_ = Clamp(page_, 0, pages - 1);
    view_.Text("str_remPerkCount", std::to_string(points));
    view_.Text("str_page", PageOf(page_, pages));
    // The points and page number above lie outside the section and are kept current while it is
    // closed; the rows are not.
    if (!IsOpen()) return;
    for (int at = page_ * Rows; const LayoutPart& row : rows_) {
        const PerkEntry* perk = at < std::ssize(perks) ? perks[at] : nullptr;
        // Counted before the row can be skipped, so a row without its label does not shift the
        // perks of the rows after it.
        ++at;
        if (!row.Get<Label>("str_descp")) continue;
        row.Object()->SetActive(perk != nullptr);
        if (!perk) continue;
        row.Text("str_descp",
                 fmt::format("{}{} {}", perk->Percentage ? "%" : "", perk->Amount, perk->Description));
        row.Text("str_perk", std::to_string(perk->Allocated));
        row.Text("str_maxPerk", "max:" + std::to_string(perk->Maximum));
        row.Active("btn_plus", perk->Allocated < perk->Maximum && points != 0);
    }
}

void PerkPage::Raise(int row) {
    const auto perks = EnabledPerks(session_);
    // Without a session the list is empty, so the check of the range also guards the session.
    if (const int at = row + page_ * Rows; at < std::ssize(perks))
        session_->Perks().RequestPerkPoint(perks[at]->Index);
}

// Needs two presses within five seconds. One at 100 asks and sets the limit to 105; a second at
// 103 sends the request, but at 106 it would only ask again.
void PerkPage::Reset() {
    constexpr float SecondPressWithin = 5;
    CanvasInput::HearOnce();
    if (!session_) return;
    PerksFamily& perks = session_->Perks();
    const float now = Clock::UnscaledTime();
    // With no points allocated there is nothing to confirm, and this hint also drops a
    // confirmation that was waiting.
    if (std::ranges::none_of(perks.Perks(), &PerkEntry::Allocated))
        return Hint("Sıfırlanacak perk puanı yok.");
    if (!confirmUntil_ || now > *confirmUntil_)
        return Hint("Onay icin tekrar bas: " + Thousands(perks.PerkResetCoins()) + " Gildra",
                    now + SecondPressWithin);
    perks.RequestPerkReset();
    Hint("");
}

// Text and time limit change together, so a new hint without a limit cancels a waiting
// confirmation.
void PerkPage::Hint(std::string text, std::optional<float> confirmUntil) {
    section_.Text(ResetHint, std::move(text));
    confirmUntil_ = confirmUntil;
}

void PerkPage::Tick() {
    // Clears only a question that has run out; a hint without a limit stays until the next one.
    if (confirmUntil_ && Clock::UnscaledTime() > *confirmUntil_) Hint("");
}

}  // namespace ZoMobile
