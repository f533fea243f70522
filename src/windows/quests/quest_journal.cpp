/*
 * Shows the running quests as pages, each with its title, note, goals and rewards, and lets the
 * player give one up. Rebuild takes the quest ids from the catalog and keeps the page on the quest
 * being read; Refresh then draws the quest at pageIndex_, so a changed list has to be rebuilt
 * before it is drawn. Quest changes need both steps, while page turns and inventory changes need
 * only Refresh. Refresh leaves the texts to ShowTexts and ends with StackBands, which closes the
 * gaps and crops the window.
 */
#include "windows/quests/quest_journal.h"

#include "base/numbers.h"
#include "base/text.h"
#include "session/items/items.h"
#include "session/quests/quests.h"
#include "session/session.h"
#include "ui/hud_parts.h"
#include "ui/information/information_box.h"
#include "ui/widgets/art_parts.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/long_text.h"
#include "ui/widgets/questions.h"
#include "windows/quests/quest_catalog.h"
#include "windows/quests/quest_texts.h"
#include "windows/quests/quest_tracker.h"

namespace ZoMobile {

namespace {

using Catalog = ZoQuestHelperCatalog;

// Each band holds two cells, so Cells has to stay twice Bands.
constexpr float GroupsTop = 177, HeaderHeight = 22, RowHeight = 51, BottomHeight = 85;
constexpr int Cells = 6, Bands = 3;
constexpr std::uint32_t NoticeColor = 0xFFF2AB;

void SetIcon(SceneObject* area, Ref<Sprite> sprite) {
    if (!area) return;
    Image& image = area->GetOrAdd<Image>();
    // Read the sprite before it is moved away; in the other order this could test an emptied
    // reference.
    image.SetEnabled(bool(sprite));
    image.SetSprite(std::move(sprite));
}

void ShowGoal(const LayoutPart& view, const std::string& n, const Catalog::Goal* goal) {
    for (const char* stem :
         {"btn_needs_", "area_needs_", "txt_needs_first_", "txt_needs_second_", "txt_needs_count_"})
        view.Active(stem + n, goal);
    if (!goal) return;
    view.Text("txt_needs_first_" + n, goal->Name);
    // Without a source the second line shows progress, such as "3/10" for 3 held of 10 needed.
    view.Text("txt_needs_second_" + n, goal->Source.empty()
                                           ? std::to_string(goal->Have) + "/" + std::to_string(goal->Need)
                                           : goal->Source);
    view.Text("txt_needs_count_" + n, std::to_string(goal->Have));
    SetIcon(view.Element("area_needs_" + n),
            goal->Item ? ZoItemIcons::Get(goal->Item) : QuestTexts::Portrait(goal->Image));
}

// The band is the part to search in, but the number in the names runs on across bands: reward 3 is
// "btn_return_3" within "requital_1".
void ShowReward(const LayoutPart& band, const std::string& n, const Catalog::Reward* reward) {
    for (const char* stem : {"btn_return_", "area_return_", "txt_return_first_", "txt_return_second_"})
        band.Active(stem + n, reward);
    if (!reward) return;
    band.Text("txt_return_first_" + n, Catalog::ItemName(reward->Item));
    band.Text("txt_return_second_" + n, Grouped(reward->Count));
    SetIcon(band.Element("area_return_" + n), ZoItemIcons::Get(reward->Item));
}

}  // namespace

ZoQuestViewerWindow::ZoQuestViewerWindow()
    : ZoWindow({.resource = "UI/ZO/re_quest_viewer",
                .order = 3,
                .maxScale = 0.9f,
                .touchScale = 1.1f,
                .mayLackPictures = true,
                .tag = "ZOMOBILE_QUESTVIEW_UIF"}) {}

void ZoQuestViewerWindow::ToggleJournal() {
    if (auto* journal = HudParts::Current<ZoQuestViewerWindow>())
        journal->Visible() ? journal->Close() : journal->OpenIfAny();
}

void ZoQuestViewerWindow::ShowQuest(std::uint16_t quest) {
    auto* journal = HudParts::Current<ZoQuestViewerWindow>();
    if (!journal) return;
    journal->OpenIfAny();
    const auto& list = journal->list_;
    // The list is fresh here, as OpenIfAny has just rebuilt it. Turn takes a distance, not a page:
    // from index 1 to a quest at index 4 it is 4 - 1 = 3. A quest that is not running leaves the
    // page as it was.
    if (const auto found = std::ranges::find(list, quest); journal->Visible() && found != list.end())
        journal->Turn(static_cast<int>(found - list.begin()) - journal->pageIndex_);
}

void ZoQuestViewerWindow::Bind(TarrowOnlineSession& session) {
    // A hidden journal can skip the change, because OpenIfAny rebuilds the list before showing it.
    // An open one closes with its last quest, since Refresh draws nothing for an empty list and
    // the old page would stay.
    Listen(session.Quests().OnQuestsChanged, [this] {
        if (!Visible()) return;
        Rebuild();
        list_.empty() ? Close() : Refresh();
    });
    Listen(session.Quests().OnQuestShowMap, [](std::uint32_t) {
        ZoInformationBox::Write("Görev konumu haritada gösteriliyor (mobilde görev haritası yok).",
                                NoticeColor);
    });
    Listen(session.Items().Inventory().Changed, [this](bool) { Refresh(); });
}

void ZoQuestViewerWindow::Build(LayoutView& view) {
    for (const char* unused : {"group_middle_2", "addrequital_0", "addrequital_1", "addrequital_2", "premium",
                               "btn_accept", "btn_menu_0", "btn_menu_1", "btn_hide", "btn_npc"})
        view.Active(unused, false);
    Restyle(view.Get<Label>("txt_note"), [](TextStyle& style) { style.align = Corner::TopLeft; });
    view.Click("btn_prev", [this] { Turn(-1); });
    view.Click("btn_next", [this] { Turn(1); });
    view.Click("btn_giveup", [this] { GiveUp(); });
}

// The tracker is brought back even when no quest turns out to be running, as that is checked only
// afterwards.
void ZoQuestViewerWindow::OpenIfAny() {
    ZoQuestTipsBox::Reopen();
    Rebuild();
    if (list_.empty()) return ZoInformationBox::Write("Sürmekte olan görev yok.", NoticeColor);
    if (Open()) Refresh();
}

void ZoQuestViewerWindow::Rebuild() {
    // The old list is needed to learn which quest was being read. If 30 is read at index 2 of {10,
    // 20, 30} and 10 ends, the new list {20, 30} gives index 1. If the read quest itself is gone,
    // the index stays and is only clamped.
    const auto before = std::exchange(list_, Catalog::Running(Session().Get()));
    // Quests that come and go before the one that is read must not put another under "give up".
    if (pageIndex_ < std::ssize(before))
        if (const auto read = std::ranges::find(list_, before[pageIndex_]); read != list_.end())
            pageIndex_ = int(read - list_.begin());
    // For an empty list this gives 0, which is no valid index, so users of list_[pageIndex_] must
    // check first.
    pageIndex_ = Clamp(pageIndex_, 0, std::max(0, int(list_.size()) - 1));
}

void ZoQuestViewerWindow::Turn(int by) {
    pageIndex_ = Clamp(pageIndex_ + by, 0, std::max(0, int(list_.size()) - 1));
    Refresh();
}

void ZoQuestViewerWindow::Refresh() {
    if (!Visible() || list_.empty()) return;
    LayoutView& view = View();
    const std::uint16_t quest = list_[pageIndex_];
    const auto goals = Catalog::Goals(Session().Get(), quest);
    const auto rewards = Catalog::Rewards(quest);
    std::string lines;
    // Each goal brings its own leading line break, so that the lines can follow a note directly.
    for (const auto& goal : goals) lines += "\n" + goal.Line();
    ShowTexts(quest, lines);
    view.Text("text_page", std::to_string(pageIndex_ + 1) + "/" + std::to_string(list_.size()));
    view.Enable("btn_prev", pageIndex_ > 0);
    view.Enable("btn_next", pageIndex_ + 1 < std::ssize(list_));
    if (auto* portrait = view.Get<Image>("img_npc")) {
        const Ref<Sprite> own = QuestTexts::Portrait(Catalog::NpcImageOf(quest));
        SetIcon(&portrait->Owner(), own ? own : QuestTexts::Portrait(QuestTexts::PlainPortrait));
    }
    // All cells are visited, with null past the end, so that cells filled for a longer quest are
    // hidden again. Entries beyond Cells are not shown.
    for (int i = 0; i < Cells; ++i) {
        ShowGoal(view, std::to_string(i), i < std::ssize(goals) ? &goals[i] : nullptr);
        ShowReward(view.Part("requital_" + std::to_string(i / 2)), std::to_string(i),
                   i < std::ssize(rewards) ? &rewards[i] : nullptr);
    }
    StackBands(int(goals.size()), int(rewards.size()));
}

void ZoQuestViewerWindow::ShowTexts(std::uint16_t quest, std::string goalLines) {
    auto title = Catalog::TitleOf(quest);
    std::string note = Catalog::SummaryOf(quest).value_or("");
    // The talk text is consulted only when the catalog has no title, and it then replaces the
    // summary too.
    const auto* helper = title ? nullptr : Catalog::FindHelper(quest);
    if (const std::string* talk = helper ? QuestTexts::Talk(helper->Talk) : nullptr) {
        // "Wolves|Kill ten|Come back" gives the title "Wolves" and a note of two lines. With no
        // bar, or with one at the very start, the whole text becomes the title.
        const std::size_t bar = talk->find('|');
        const bool parts = bar != std::string::npos && bar > 0;
        title = parts ? talk->substr(0, bar) : *talk;
        note = parts ? Replaced(talk->substr(bar + 1), "|", "\n") : "";
    }
    note += goalLines;
    if (Catalog::State(Session().Get(), quest) == QuestState::Ready)
        note = "(Tamamlanmaya hazır — NPC'ye git)\n" + note;
    // An empty note would otherwise begin with the break of the first goal. If nothing but breaks
    // is left, the search gives npos and the whole note is erased.
    note.erase(0, note.find_first_not_of('\n'));
    View().Text("txt_title", title.value_or("Görev " + std::to_string(quest)));
    ShowLongText(View().Get<Label>("txt_note"), std::move(note));
}

void ZoQuestViewerWindow::StackBands(int goals, int rewards) {
    float y = GroupsTop;
    // A hidden or absent band adds no height, so the next one moves up. With 3 goals and 1 reward
    // the headers lie at 177 and 301, the goal bands at 199 and 250, the reward band at 323 and
    // the bottom at 374, and the crop is at 459.
    auto stack = [&](const std::string& id, float height, bool shown) {
        SceneObject* band = View().Element(id);
        if (!band) return;
        band->SetActive(shown);
        if (!shown) return;
        UiRect& rect = *UiRect::Of(*band);
        rect.SetPosition({rect.Position().x, -y});
        y += height;
    };
    stack("group_middle_0", HeaderHeight, goals > 0);
    for (int band = 0; band < Bands; ++band)
        stack("group_" + std::to_string(band), RowHeight, 2 * band < goals);
    stack("group_middle_1", HeaderHeight, rewards > 0);
    for (int band = 0; band < Bands; ++band)
        stack("requital_" + std::to_string(band), RowHeight, 2 * band < rewards);
    stack("group_bottom", BottomHeight, true);
    Frame().Crop(y);
}

void ZoQuestViewerWindow::GiveUp() {
    if (pageIndex_ >= std::ssize(list_)) return;
    const auto* helper = Catalog::FindHelper(list_[pageIndex_]);
    if (!helper) return ZoInformationBox::Write("Görev bilgisi yok.", NoticeColor);
    // The index is copied now, so an answer given after a page turn still concerns the quest that
    // was asked about. The session is tested again when the answer comes.
    ZoNpcMenusConfirm::Ask("Bu görevden vazgeçilsin mi?", [session = Session(), index = helper->Index] {
        if (session) session->Quests().RequestQuestGiveUp(index);
    });
}

}  // namespace ZoMobile
