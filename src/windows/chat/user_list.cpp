/*
 * Shows one page of the nearby players, sorted by name, in a fixed set of rows taken from the chat
 * panel's layout. The constructor collects the rows, then Arrange sets the switches and Fill
 * writes the names; Tick refills as time passes, and OnButton changes page, filter or visibility
 * and runs both again. Filter and visibility persist in Settings, the page does not. Rows copy
 * name and id, so opening a menu does not depend on the player pointers that Fill gathers.
 */
#include "windows/chat/user_list.h"

#include <algorithm>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "base/text.h"
#include "session/nearby/nearby.h"
#include "session/self/self.h"
#include "ui/widgets/art_parts.h"
#include "windows/chat/chat_panel.h"
#include "windows/social/social_window.h"

namespace ZoMobile {

namespace {

constexpr const char *ShownKey = "ZO.Chat.UIF.UserList", *ClanOnlyKey = "ZO.Chat.UIF.UserListConnect";
constexpr int UserRows = 7;
constexpr float UserListRefresh = 1;
constexpr Color DorvakName = Rgb(0xFF6060), HumanName = Rgb(0x6EAFFF);

}  // namespace

ChatUserList::ChatUserList(ChatPanel& panel, const SessionFollower& owner)
    : panel_(panel),
      owner_(owner),
      list_(panel.View().Part("base_mapuserlist")),
      shown_(Settings::GetInt(ShownKey, 1) == 1),
      clanOnly_(Settings::GetInt(ClanOnlyKey) == 1) {
    if (!list_.Object()) return;
    BuildRows();
    Arrange();
    Fill();
}

void ChatUserList::BuildRows() {
    constexpr std::string_view prefix = "base_num";
    for (SceneObject* child : list_.Object()->Children()) {
        if (!child->Name().starts_with(prefix)) continue;
        // A suffix that is no number counts as 7 and is hidden with the surplus rows: base_num6
        // stays, base_num7 goes.
        if (ParseInteger(child->Name().substr(prefix.size())).value_or(UserRows) < UserRows)
            rows_.push_back({list_.Part(child->Name())});
        else
            child->SetActive(false);
    }
    // Fill hands out names in the order of rows_, so this sort decides where on the screen the
    // first name lands.
    auto height = [](const Row& row) { return UiRect::Of(*row.part.Object())->Position().y; };
    std::stable_sort(rows_.begin(), rows_.end(),
                     [&](const Row& a, const Row& b) { return height(a) < height(b); });

    for (const Row& row : rows_) {
        Restyle(row.part.Get<Label>("str_name"), [](TextStyle& style) {
            style.align = Corner::Left;
            style.cut = true;
        });
        for (const char* unused : {"img_userbg", "img_1", "img_3"}) row.part.Active(unused, false);
        row.part.Object()->Add<Clip>();
        // The handler keeps a reference to the element of rows_, so this must follow the sort, and
        // the vector must not grow or be reordered afterwards.
        list_.Click(row.part.Object()->Name(), [this, &row] { OpenMenu(row); });
    }
    if (auto* page = list_.Get<Label>("str_pagenum")) page->SetAlign(Corner::Center);
}

void ChatUserList::Arrange() {
    panel_.Check("btn_location", !clanOnly_);
    panel_.Check("btn_connect", clanOnly_);
    panel_.Check("btn_check_userinfo", shown_);
    if (list_.Object()) list_.Object()->SetActive(shown_);
    panel_.ShowPlayersColumn(shown_);
}

void ChatUserList::Fill() {
    filledAt_ = Clock::UnscaledTime();
    players_.clear();
    if (const auto& session = owner_.Session()) {
        // Clan 0 means none, also while the own info has not arrived; the clan filter then lists
        // nobody.
        const std::uint16_t clan = session->Self().HasSelfInfo() ? session->Self().SelfInfo().ClanId : 0;
        for (const auto& [id, player] : session->Nearby().NearbyPlayers())
            if (!player.Name.empty() && (!clanOnly_ || (clan != 0 && player.ClanId == clan)))
                players_.push_back(&player);
    }
    std::sort(players_.begin(), players_.end(),
              [](auto* a, auto* b) { return CompareIgnoringCase(a->Name, b->Name) < 0; });
    const int count = static_cast<int>(players_.size());
    // OnButton may step page_ to -1 or past the end, and players may have left, so it is clamped
    // here. With 15 players the last page is 14 / 7 = 2, with 14 it is 13 / 7 = 1, with none 0.
    page_ = Clamp(page_, 0, std::max(count - 1, 0) / UserRows);
    list_.Text("str_pagenum", std::to_string(page_ + 1));

    // Page 2 of 15 players starts at index 14: the first row takes that player, the other rows are
    // emptied and hidden.
    for (int index = page_ * UserRows; Row & row : rows_) {
        const PlayerSpawnInfo* player = index < count ? players_[index++] : nullptr;
        row.player = player ? player->Name : "";
        row.id = player ? player->UserId : 0;
        row.part.Object()->SetActive(player != nullptr);
        if (!player) continue;
        row.part.Text("str_name", row.player);
        if (auto* name = row.part.Get<Label>("str_name"))
            name->SetColor(player->Nation == 1 ? DorvakName : HumanName);
        row.part.Active("img_0", player->Nation == 1);
        row.part.Active("img_2", player->Nation != 1);
        row.part.Active("img_clan", player->ClanId != 0);
    }
}

// A hidden list is not refilled; OnButton fills it at once when it is shown again.
void ChatUserList::Tick() {
    if (shown_ && !rows_.empty() && Clock::UnscaledTime() - filledAt_ >= UserListRefresh) Fill();
}

bool ChatUserList::OnButton(std::string_view id) {
    if (id == "btn_left" || id == "btn_right") {
        page_ += id == "btn_left" ? -1 : 1;
    } else if (id == "btn_location" || id == "btn_connect") {
        clanOnly_ = id == "btn_connect";
        // The other filter gives a list of another length, so reading starts at its first page.
        page_ = 0;
        Settings::SetInt(ClanOnlyKey, clanOnly_);
    } else if (id == "btn_check_userinfo") {
        shown_ = !shown_;
        Settings::SetInt(ShownKey, shown_);
    } else {
        return false;
    }
    Arrange();
    if (shown_) Fill();
    return true;
}

void ChatUserList::OpenMenu(const Row& row) const {
    const Rect area = UiRect::Of(*row.part.Object())->ScreenArea();
    ZoSocialWindow::ShowPlayerMenuAt(row.id, row.player, {area.Max().x, area.Center().y});
}

}  // namespace ZoMobile
