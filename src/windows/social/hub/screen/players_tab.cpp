/*
 * Shows the players as a scrolled list with a search field and three filters. Typing starts a
 * delay; when it runs out, or another filter is pressed, Query hands the text and the filter to
 * the manager. Refresh compares the manager's roster with what was shown last and reloads or
 * rebinds the rows. Tick runs the waiting search, asks for the range of rows in view and renews
 * the roster at intervals.
 */
#include "windows/social/hub/screen/players_tab.h"

#include "base/clock.h"
#include "windows/social/hub/screen/player_look.h"
#include "windows/social/hub/screen/sheets.h"
#include "windows/social/hub/widgets.h"

namespace ZoMobile {

using namespace SocialHubUi;
namespace Skin = SocialHubSkin;

namespace {

constexpr float PlayerRowHeight = 92;
// Both are in seconds, as they are added to Clock::RealSeconds().
constexpr double SearchDelay = 0.35, RosterRefresh = 10;

}  // namespace

HubPlayersTab::HubPlayersTab(HubPanel& panel, UiRect& page)
    : panel_(panel),
      list_(
          page, "List", Place::Fill(0, 6, 0, 152), [this](UiRect& row) { return MakeRow(row); },
          [](int) { return PlayerRowHeight; }) {
    BuildSearch(page);
    BuildFilters(page);
    count_ = &Text(page, "Count", Top(92, 48, 300, 22), "", {21, Skin::Soft, Corner::Right});
    hint_ = &Hint(list_.Host(), "");
}

void HubPlayersTab::BuildSearch(UiRect& page) {
    search_ = &Field(page, "Search", Top(14, 66, 18, 18), "Oyuncu ara…", SocialHubProtocol::NameMax, 64);
    Icon(*search_, SocialGlyph::Search, 30, Skin::Soft, {18, 0}, Corner::Left);
    Button& clear = Press(*search_, "Clear", Place::At(Corner::Right, {-4, 0}, {58, 58}), nullptr, Unseen,
                          [this] { search_->SetText(""); });
    Icon(clear, SocialGlyph::Close, 20, Skin::Soft);
    clear.Owner().SetActive(false);
    // A change moves the deadline on, so the query waits for a pause: letters typed at 10.0 and
    // 10.2 lead to one query at 10.55. Until then Refresh sends none either, because searchAt_ is
    // not 0.
    search_->OnChanged.Subscribe([this, clear = Ref<Button>(&clear)](const std::string& text) {
        searchAt_ = Clock::RealSeconds() + SearchDelay;
        clear->Owner().SetActive(!text.empty());
    });
}

void HubPlayersTab::BuildFilters(UiRect& page) {
    float x = 18;
    for (std::uint8_t i = 0; const char* caption : {"Tümü", "Bu harita", "Sohbette"}) {
        Button& button = Press(page, fmt::format("Filter{}", i), {}, Skin::Round(16), Skin::Field, [this, i] {
            // exchange stores the new filter and returns the old one, so pressing the active
            // filter sends nothing.
            if (std::exchange(filter_, i) == i) return;
            ApplyFilterLook();
            Query();
        });
        // The label has to exist before the button can be placed, since its text sets the width. A
        // text 100 wide gives a button of 144, and after the first one, at 18, the next starts at
        // 172.
        const float width =
            Text(button, "Label", Place::Fill(), caption, {21, Skin::Soft, Corner::Center, true})
                .PreferredWidth() +
            44;
        button.Rectangle().SetPlace(Place::TopLeft(x, 92, width, 48));
        button.Target()->SetTouchMargin({5, 12, 5, 12});
        x += width + 10;
        filters_[i++] = &button;
    }
    ApplyFilterLook();
}

void HubPlayersTab::ApplyFilterLook() {
    for (std::size_t i = 0; i < filters_.size(); ++i) {
        filters_[i]->Target()->SetColor(i == filter_ ? Color{0.50f, 0.38f, 0.12f, 1} : Skin::Field);
        filters_[i]->Owner().GetBelow<Label>(Among::All)->SetColor(i == filter_ ? Skin::Ink : Skin::Soft);
    }
}

SocialHubList::Binder HubPlayersTab::MakeRow(UiRect& row) {
    row.Owner().SetName("Player");
    // The press handler and the binder share this string. A row is bound to one index after
    // another, so the handler has to read the name at the time of the press.
    auto shown = std::make_shared<std::string>();
    Press(row, "Back", Place::Fill(12, 3, 12, 3), Skin::Round(12), Skin::Row,
          [this, shown] { panel_.Sheets().OpenActions(*shown); });
    const HubClassDisc disc(row, Place::At(Corner::Left, {30, 0}, {62, 62}), 26);
    Ref<Label> name =
        &Text(row, "Name", Place::Fill(110, 44, 84, 10), "", {27, Skin::Body, Corner::Left, true});
    Ref<Label> info = &Text(row, "Info", Place::Fill(110, 12, 84, 48), "", {20, Skin::Soft});
    Ref<Image> inHub = &Icon(row, SocialGlyph::Chat, 30, Skin::Gold, {-34, 0}, Corner::Right);
    return [=, this](int index) {
        const SocialHubManager& manager = panel_.Manager();
        // Null while the entry for this index has not arrived. The row then shows an ellipsis and
        // keeps an empty name, for which the sheet does not open.
        const SocialHubPlayer* player = manager.Store() ? manager.Roster()->TryGet(index) : nullptr;
        *shown = player ? player->Name : "";
        // The order matters: an own character that is a GM gets the GM mark.
        const char* mark = !player                          ? "…"
                           : player->IsGm()                 ? "   GM"
                           : manager.Store()->IsOwn(*shown) ? "   (sen)"
                                                            : "";
        name->SetText(*shown + mark);
        name->SetColor(player ? NameColor(*player) : Skin::Faint);
        info->SetText(player ? PlayerInfo(*player) : "");
        inHub->Owner().SetActive(player && player->InHub());
        player ? disc.Show(*player) : disc.ShowBlank("");
    };
}

void HubPlayersTab::Enter() {
    panel_.Manager().RefreshRoster();
    refreshAt_ = Clock::RealSeconds() + RosterRefresh;
}

void HubPlayersTab::Query() {
    // Clears the waiting search, so a filter pressed during the delay takes the typed text along
    // and no second query follows.
    searchAt_ = 0;
    panel_.Manager().SetRosterQuery(search_->Text(), filter_);
}

void HubPlayersTab::Refresh() {
    const SocialHubManager& manager = panel_.Manager();
    const SocialHubRoster* roster = manager.Roster();
    if (!roster) return;
    // Another client or character has a query of its own; what the tab shows holds.
    if (searchAt_ == 0) Query();

    const bool online = manager.State() == SocialHubLinkState::Online;
    // A negative total means that it is still loading; it counts as no rows here and picks the
    // loading hint below.
    const int total = roster->Total(), rows = online ? std::max(total, 0) : 0;
    if (roster != shownRoster_ || roster->Revision() != revision_ || rows != list_.Count()) {
        shownRoster_ = roster;
        revision_ = roster->Revision();
        rows == list_.Count() ? list_.Rebind() : list_.Reload(rows, false);
        // A new generation sends the list back to its top, while a mere new revision leaves the
        // scroll position to Rebind or Reload.
        if (std::exchange(generation_, roster->Generation()) != roster->Generation()) list_.ToTop();
    }
    count_->SetText(online && total >= 0 ? fmt::format("{} oyuncu", total) : "");
    hint_->Owner().SetActive(rows == 0);
    if (online)
        hint_->SetText(total < 0 ? "Yükleniyor…" : "Eşleşen oyuncu yok.");
    else if (manager.State() == SocialHubLinkState::Unsupported)
        hint_->SetText(
            "Sunucu oyuncu listesini henüz desteklemiyor.\nSunucu güncellenince kendiliğinden açılır.");
    else
        hint_->SetText("Bağlanılıyor…");
}

void HubPlayersTab::Tick() {
    const double now = Clock::RealSeconds();
    if (searchAt_ > 0 && now >= searchAt_) Query();
    list_.Tick();
    SocialHubManager& manager = panel_.Manager();
    if (!manager.Roster()) return;
    // Without a total there are no rows to take a range from, so index 0 is asked for to get
    // things going.
    if (manager.Roster()->Total() < 0)
        manager.NeedRoster(0, 0);
    else if (list_.First() >= 0)
        manager.NeedRoster(list_.First(), list_.Last());
    // Enter sets refreshAt_ anew, which makes this repeat every ten seconds or so while the tab is
    // ticked.
    if (now >= refreshAt_) Enter();
}

}  // namespace ZoMobile
