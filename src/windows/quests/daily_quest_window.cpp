/*
 * Lists the daily quests that fit the player's zone, nation and level, fifteen to a page, and
 * shows the hunts and rewards of the chosen one. Each redraw goes through Refresh, which filters
 * the session's quests anew with Fitting, corrects the page, fills the rows and then the details.
 * Button handlers change just the page or the selection and call Refresh afterwards. The selection
 * is kept as a quest id, so it survives a change in the list's order.
 */
#include "windows/quests/daily_quest_window.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "catalogs/items/equipment_names.h"
#include "session/quests/daily_quests.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "windows/quests/quest_catalog.h"

namespace ZoMobile {

namespace {

constexpr int Rows = 15, Slots = 4;

std::string ZoneName(int zone) {
    const char* name = EventZoneName(zone);
    return name ? name : std::to_string(zone);
}

// Id 0 is an empty slot and gives no text, 1 stands for killing enemies, and an id without a known
// name is shown as its number.
std::string MobName(int id) {
    if (id <= 1) return id == 0 ? "" : "<Kill Enemy>";
    const std::string* name = HuntedName(id);
    return name ? *name : std::to_string(id);
}

// The days are left out below one day. For 90061 seconds days is 1, the hours are 25 % 24 = 1, and
// 61 seconds are left for minutes and seconds, so the text begins with "01:01:".
std::string WaitingTime(int seconds) {
    const int days = seconds / 86400;
    return fmt::format("{}{:02}:{}", days > 0 ? fmt::format("{:02}:", days) : "", seconds / 3600 % 24,
                       MinutesAndSeconds(seconds % 3600));
}

std::string RowButton(int row) { return fmt::format("btn_selectquest{:02}", row); }

}  // namespace

ZoDailyQuestWindow::ZoDailyQuestWindow()
    : ZoWindow({.resource = "UI/ZO/DailyQuest/re_dailyquest",
                .maxScale = 1.3f,
                .touchScale = 2.2f,
                .tag = "ZOMOBILE_DAILY_UIF",
                .style = LayoutStyle{.staysPressed = false}}) {}

void ZoDailyQuestWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.DailyQuests().OnDailyQuestsChanged, [this] { Refresh(); });
    selected_.reset();
    page_ = 0;
}

void ZoDailyQuestWindow::Build(LayoutView& view) {
    rows_ = view.Rows<Row>("group_quest_{:02}", Rows);
    hunts_ = view.Rows<Cell>("Hunt", Slots, 1);
    rewards_ = view.Rows<Cell>("Reward", Slots, 1);
    // Handlers do not check the page's range, because Refresh clamps it. A turn by 0 keeps the
    // page and just drops the selection, which hides the details.
    auto turn = [this](int by) {
        return [this, by] {
            page_ += by;
            selected_.reset();
            Refresh();
        };
    };
    view.Click("btn_cancel", [this] { Close(); });
    view.Click("btn_close", turn(0));
    view.Click("btn_nextpage", turn(1));
    view.Click("btn_previouspage", turn(-1));
    for (int row = 0; row < Rows; ++row)
        view.Click(RowButton(row), [this, row] {
            // The list may have changed since the rows were drawn, so it is filtered again and the
            // index is checked. Row 3 on the second page is 1 * 15 + 3 = 18; a row past the end
            // leaves the selection alone.
            const auto quests = Fitting();
            if (const int index = page_ * Rows + row; index < std::ssize(quests))
                selected_ = quests[index]->Id;
            Refresh();
        });
}

// The result is empty until the session has the player's own data. The pointers are meant for use
// within the calling method; what has to last is the quest's id.
std::vector<const ZoDailyQuest*> ZoDailyQuestWindow::Fitting() const {
    std::vector<const ZoDailyQuest*> fitting;
    if (!Session() || !Session()->Self().HasSelfInfo()) return fitting;
    const SelfPlayerInfo& self = Session()->Self().SelfInfo();
    for (const auto& [id, quest] : Session()->DailyQuests().DailyQuests()) {
        // Zones 1 and 2 are the nations' own castles.
        const bool foreign = (quest.Zone == 1 || quest.Zone == 2) && quest.Zone != self.Nation;
        // Both level limits are inclusive. With nation 1, a quest of zone 1 can pass and one of
        // zone 2 cannot.
        if (quest.InZone(Session()->Zones().SelectedZone()) && !foreign && self.Level >= quest.MinLevel &&
            self.Level <= quest.MaxLevel)
            fitting.push_back(&quest);
    }
    return fitting;
}

void ZoDailyQuestWindow::Refresh() {
    if (!Visible()) return;
    LayoutView& view = View();
    const auto quests = Fitting();
    // Rounds up, with at least one page: 0 and 15 quests give 1 page, 16 give 2.
    const int count = int(quests.size()), pages = std::max(1, (count + Rows - 1) / Rows);
    // The list may have shrunk since the last draw, so this must come before page_ is used for an
    // index.
    page_ = Clamp(page_, 0, pages - 1);
    view.Text("text_page", std::to_string(page_ + 1));
    view.Enable("btn_previouspage", page_ > 0);
    view.Enable("btn_nextpage", page_ + 1 < pages);
    for (int row = 0; row < Rows; ++row) {
        const int index = page_ * Rows + row;
        if (SceneObject* group = rows_[row].part.Object()) group->SetActive(index < count);
        if (index >= count) continue;
        ShowRow(rows_[row], *quests[index]);
        view.Check(RowButton(row), selected_ == quests[index]->Id);
    }
    // A chosen quest that no longer fits hides the details but stays selected, so they return if
    // it fits again.
    const auto chosen =
        std::ranges::find_if(quests, [&](const ZoDailyQuest* quest) { return selected_ == quest->Id; });
    view.Active("quest_rewards", chosen != quests.end());
    if (chosen != quests.end()) ShowDetails(**chosen);
}

void ZoDailyQuestWindow::ShowRow(const Row& row, const ZoDailyQuest& quest) {
    // Once the remaining time reaches 0 the row reads "Ongoing" at the next redraw, even if the
    // status still says Waiting.
    const bool waiting =
        quest.Type == ZoDailyQuest::Timed && quest.Status == ZoDailyQuest::Waiting && quest.Remaining() > 0;
    const bool finished = quest.Type == ZoDailyQuest::Once && quest.Status == ZoDailyQuest::Finished;
    row.title.Show(quest.Name, quest.Premium ? std::optional(Rgb(0x00FF00)) : std::nullopt);
    row.part.Text("txt_quest_zone", ZoneName(quest.Zone));
    row.part.Text("txt_quest_type", quest.KillType == 0   ? "Solo"
                                    : quest.KillType == 1 ? "Party"
                                                          : "Solo/Party");
    row.status.Show(quest.Type == ZoDailyQuest::Repeatable ? "Repeatable"
                    : waiting                              ? "Waiting"
                    : finished                             ? "Finished"
                                                           : "Ongoing",
                    Rgb(finished ? 0xFF7A70 : 0x129603));
    row.part.Text("txt_quest_time", waiting ? WaitingTime(quest.Remaining()) : "-");
}

void ZoDailyQuestWindow::ShowDetails(const ZoDailyQuest& quest) {
    // The heading of the details is the first hunted mob, not the quest's own name.
    View().Text("text_quest_name", MobName(quest.Mobs[0]));
    View().Text("text_zone", ZoneName(quest.Zone));
    for (int slot = 0; slot < Slots; ++slot) {
        const Cell &hunt = hunts_[slot], &reward = rewards_[slot];
        hunt.part.Text("text_hunt_name", MobName(quest.Mobs[slot]));
        hunt.part.Text(
            "text_hunt_count",
            quest.Mobs[slot] ? fmt::format("{} / {}", quest.Counts[slot], quest.Targets[slot]) : "");
        hunt.icon.Show(ZoQuestHelperCatalog::MonsterItem);
        if (SceneObject* group = reward.part.Object()) group->SetActive(quest.Rewards[slot] != 0);
        if (quest.Rewards[slot] == 0) continue;
        reward.part.Text("str_name", EquipmentNameCatalog::NameOf(quest.Rewards[slot]));
        reward.part.Text("str_count", std::to_string(quest.Amounts[slot]));
        reward.icon.Show(quest.Rewards[slot]);
    }
}

void ZoDailyQuestWindow::OnFrame() {
    if (!Visible()) return;
    if (BackPressed(*this)) return Close();
    if (Clock::UnscaledTime() < nextRefresh_) return;
    // Redrawing twice a second keeps the countdowns moving and picks up changes of zone or level,
    // for which Bind has no listener.
    nextRefresh_ = Clock::UnscaledTime() + 0.5f;
    Refresh();
}

}  // namespace ZoMobile
