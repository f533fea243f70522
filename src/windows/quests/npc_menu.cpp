/*
 * Turns what the session reports about NPCs, quests and the tower into one shared panel of text
 * and choices. Session events arrive through the listeners set in Bind, and other code enters
 * through the static Show methods; both end in Open, which fills the panel. Choices send their
 * answer back to the session, and the next event then replaces the panel. Two pieces of state link
 * a request to its answer: questActionAt_ for quest changes and voskerNpc_ with clickedForVosker_
 * for the tower list.
 */
#include "windows/quests/npc_menu.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/text.h"
#include "session/events/event_basics.h"
#include "session/events/tower.h"
#include "session/items/items.h"
#include "session/merchants/services.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/hud_parts.h"
#include "ui/information/information_box.h"
#include "windows/character/pet_window.h"
#include "windows/quests/quest_catalog.h"
#include "windows/quests/quest_journal.h"
#include "windows/quests/quest_texts.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t PetHatchSelectFlag = 9, NpcShopSelectFlag = 14, QuenbyFlag = 18, DisassembleFlag = 27,
                       VoskerSelectFlag = 54;
constexpr auto Leave = "Uzaklaş.";

// A name without a portrait of its own gets the plain one.
Ref<Sprite> PortraitOr(const std::string& name) {
    Ref<Sprite> own = QuestTexts::Portrait(name);
    return own ? own : QuestTexts::Portrait(QuestTexts::PlainPortrait);
}

Ref<Sprite> SpeakerOf(int talk) {
    const std::string* name = QuestTexts::TalkImage(talk);
    return PortraitOr(name ? *name : "");
}

// One hit in any of the texts is enough. Words match inside longer ones and in either case, so
// "Rifts" counts.
bool IsVoskerNpc(std::initializer_list<std::string_view> texts) {
    for (std::string_view text : texts)
        for (std::string_view word : {"vosker", "rift", "dimension"})
            if (ContainsIgnoringCase(text, word)) return true;
    return false;
}

std::string TowerStandings(const VoskerTowerInfo& info) {
    // These values mean "none". A time of 3600 in room 1 is no record, but the same time in room 3
    // is one, and a rank of 255 is left out of the line.
    constexpr std::uint32_t NoTime = 3600, NoRank = 255;
    const VoskerRankRow& own = info.Own;
    std::string text = "Henüz kayıtlı derecen yok.", top;
    if (own.Time != NoTime || own.Room > 1)
        text = fmt::format("En iyi derecen: {}. oda, {}{}", own.Room, VoskerClock(own.Time),
                           own.Rank == NoRank ? "" : fmt::format(", sıra {}", own.Rank));
    for (const VoskerRankRow& row : info.Top)
        if (!row.Name.empty())
            top += fmt::format("{}. {} — {}. oda, {}\n", row.Rank, row.Name, row.Room, VoskerClock(row.Time));
    return text + "\n\nSınıf sıralaması:\n" + (top.empty() ? "Henüz kayıt yok.\n" : top);
}

}  // namespace

// The title is given, so the id 0 has no effect on the heading.
void ZoQuestMenuWindow::ShowTitled(const std::string& title, std::string body, std::vector<MenuItem> items) {
    ShowCore(0, title, "", std::move(body), std::move(items));
}

void ZoQuestMenuWindow::ShowCustom(std::uint16_t npcId, std::string body, std::vector<MenuItem> items) {
    ShowCore(npcId, std::nullopt, "", std::move(body), std::move(items));
}

void ZoQuestMenuWindow::ShowCustom(std::uint16_t npcId, const std::string& portrait, std::string body,
                                   std::vector<MenuItem> items) {
    ShowCore(npcId, std::nullopt, portrait, std::move(body), std::move(items));
}

void ZoQuestMenuWindow::ShowCore(std::uint16_t npcId, const std::optional<std::string>& title,
                                 const std::string& portrait, std::string body, std::vector<MenuItem> items) {
    auto* window = HudParts::Current<ZoQuestMenuWindow>();
    // Without a usable panel the first choice is carried out as if it had been picked. Callers
    // must therefore put first what may happen without asking.
    if (!window || !window->panel_.Ensure()) {
        if (!items.empty() && items[0].action) items[0].action();
        return;
    }
    // Added after the fallback above, so the way out is never taken for the first choice. It
    // carries no action.
    items.push_back({title ? "İptal" : Leave});
    window->Open(title.value_or(window->NameOf(npcId)), std::move(body), PortraitOr(portrait),
                 std::move(items));
}

void ZoQuestMenuWindow::Bind(TarrowOnlineSession& session) {
    QuestsFamily& quests = session.Quests();
    Listen(quests.OnQuestMenu, [this](const QuestsFamily::QuestMenu& menu) { ShowMenu(menu); });
    // Ids without a text are dropped. If none is left, the panel stays as it is.
    Listen(quests.OnNpcSay, [this](const QuestsFamily::SayTexts& ids) {
        std::vector<int> pages;
        for (const int id : ids)
            if (QuestTexts::Talk(id)) pages.push_back(id);
        if (!pages.empty()) ShowSay(std::move(pages));
    });
    Listen(quests.OnQuestNpcMessage, [this](std::uint32_t talk, std::uint16_t npc, std::uint16_t entity) {
        ShowNpcQuests(static_cast<int>(talk), npc, entity);
    });
    Listen(quests.OnQuestStateChanged,
           [this](std::uint16_t quest, std::uint8_t state) { QuestStateChanged(quest, state); });
    Listen(session.Tower().OnVoskerList, [this](const VoskerTowerInfo& info) { ShowVosker(info); });
    // Forgetting the NPC also makes ShowVosker ignore a list that arrives late.
    Listen(session.States().OnNpcForgotten, [this] {
        voskerNpc_.reset();
        Close();
    });
    Close();
}

void ZoQuestMenuWindow::Open(const std::string& title, std::string body, Ref<Sprite> portrait,
                             std::vector<MenuItem> items) {
    // Any newly opened text cancels the wait for a tower list, so a late answer cannot cover it.
    // Code that still wants the list must set voskerNpc_ after this call.
    voskerNpc_.reset();
    panel_.Open(title, std::move(body), std::move(portrait), std::move(items));
}

std::string ZoQuestMenuWindow::NameOf(std::uint16_t npcId) const {
    return Session() ? Session()->Nearby().EntityName(npcId) : "";
}

std::string ZoQuestMenuWindow::Spoken(const std::string* text) const {
    if (!text) return "";
    const SelfFamily& self = Session()->Self();
    // The bars become line breaks before the name is put in, so a bar within a name would stay.
    // "Hi <selfname>|Go" gives two lines.
    return Replaced(Replaced(*text, "|", "\n"), "<selfname>", self.HasSelfInfo() ? self.SelfInfo().Name : "");
}

void ZoQuestMenuWindow::ShowMenu(const QuestsFamily::QuestMenu& menu) {
    if (!panel_.Ensure()) return;
    std::vector<MenuItem> items;
    // The answer is the button's place in the full list, not among those shown. With ids 5, -1 and
    // 7 the two choices send 0 and 2.
    for (std::uint8_t button = 0; button < menu.ButtonTextIds.size(); ++button) {
        const int id = menu.ButtonTextIds[button];
        if (id < 0) continue;
        const std::string* caption = QuestTexts::Menu(id);
        if (!caption) Log::Warn("ZOMOBILE_QUEST_MENU: Quest_Menu metni yok id={}", id);
        // A missing caption still gives a choice, labelled with its id, so the menu can be
        // answered. The script's name is copied because the menu may be gone by the time of the
        // click.
        items.push_back(
            {caption ? Spoken(caption) : "#" + std::to_string(id), [this, button, script = menu.LuaFile] {
                 questActionAt_ = Clock::UnscaledTime();
                 Session()->Quests().SendQuestMenuSelect(button, script);
             }});
    }
    const std::string* talk = QuestTexts::Talk(menu.HeaderTextId);
    if (!talk) Log::Warn("ZOMOBILE_QUEST_MENU: Quest_Talk metni yok id={}", menu.HeaderTextId);
    const std::string name = NameOf(menu.NpcId), body = Spoken(talk);
    // OpenInstead either hands over to something else, and the panel closes, or fills items for
    // the panel opened below.
    if (items.empty() && OpenInstead(menu, name, body, items)) return Close();
    Open(name, body, SpeakerOf(menu.HeaderTextId), std::move(items));
}

// Handles menus without buttons. True means that another window takes over or a tower list has
// been asked for; false means items now holds at least a closing choice.
bool ZoQuestMenuWindow::OpenInstead(const QuestsFamily::QuestMenu& menu, const std::string& name,
                                    const std::string& body, std::vector<MenuItem>& items) {
    Log::Info("ZOMOBILE_QUEST_MENU: düğmesiz menü flag={} npc={} lua={}", menu.Flag, name, menu.LuaFile);
    if (menu.Flag == PetHatchSelectFlag && menu.LuaFile.starts_with("13016")) {
        ZoPetWindow::OpenFromNpc();
        return true;
    }
    // Their own windows open by themselves; an empty panel would only cover those.
    if (menu.Flag == QuenbyFlag || menu.Flag == DisassembleFlag) return true;
    // If the shop cannot be opened, the code goes on to the checks below, and the player still
    // gets a panel.
    if (menu.Flag == NpcShopSelectFlag) {
        if (Session()->Services().OpenClickedNpcMerchant()) return true;
        Log::Warn("ZOMOBILE_QUEST_MENU: NPC dükkânı açılamadı (satış grubu yok) lua={}", menu.LuaFile);
    }
    if (menu.Flag == VoskerSelectFlag || IsVoskerNpc({name, body, menu.LuaFile})) {
        if (AskForVosker(menu.NpcId)) return true;
        // The request was not sent, so this choice lets the player try it again.
        items.push_back({"Vosker Kulesi'ne gir", [this, npc = menu.NpcId] { AskForVosker(npc); }});
    }
    items.push_back({"Kapat"});
    return false;
}

// npc selects the quests in the catalog, while entity finds the name for the heading.
void ZoQuestMenuWindow::ShowNpcQuests(int talk, std::uint16_t npc, std::uint16_t entity) {
    constexpr std::uint8_t Choose = 7;
    std::vector<MenuItem> items;
    for (const auto& row : ZoQuestHelperCatalog::Eligible(Session().Get(), npc)) {
        const std::string* said = QuestTexts::Talk(row.Talk);
        // The caption is the catalog's title, else the spoken text, else the quest's number.
        std::string caption =
            ZoQuestHelperCatalog::Title(row).value_or(said ? Spoken(said) : "#" + std::to_string(row.Index));
        if (row.Status == QuestState::UnderWay) caption += "  (sürüyor)";
        if (row.Status == QuestState::Ready) caption += "  (tamamlanmaya hazır)";
        items.push_back({std::move(caption), [this, index = row.Index] {
                             questActionAt_ = Clock::UnscaledTime();
                             Session()->Quests().RequestQuestOp(Choose, index);
                         }});
    }
    items.push_back({Leave});
    Open(NameOf(entity), Spoken(QuestTexts::Talk(talk)), SpeakerOf(talk), std::move(items));
}

void ZoQuestMenuWindow::QuestStateChanged(std::uint16_t quest, std::uint8_t state) {
    constexpr const char* Headings[] = {"Görev alındı", "Görev tamamlandı", "Görev tamamlanmaya hazır",
                                        "Görevden vazgeçildi"};
    constexpr float AnswerSeconds = 5;
    // Keeps the index below within the four headings, whose order must follow the state numbers
    // starting at 1.
    if (state < QuestState::UnderWay || state > QuestState::GivenUp) return;
    const std::string heading = Headings[state - 1];
    std::string body = ZoQuestHelperCatalog::TitleOf(quest).value_or("Görev " + std::to_string(quest));
    ZoInformationBox::Write(heading + ": " + body, state == QuestState::GivenUp ? 0xFF8080 : 0xADFF2F);

    // The panel opens just for a quest taken or completed within 5 seconds of a choice made here.
    // Other changes leave only the line in the information box, so they do not interrupt play.
    if (state > QuestState::Completed || Clock::UnscaledTime() - questActionAt_ > AnswerSeconds) return;
    if (state == QuestState::UnderWay)
        if (const auto progress = ZoQuestHelperCatalog::Progress(Session().Get(), quest))
            body += "\n\n" + *progress;
    Open(heading, std::move(body), SpeakerOf(-1),
         {{"Görevlerim", ZoQuestViewerWindow::ToggleJournal}, {"Tamam"}});
}

// Shows the first page and hands the rest to the next button: 10, 11, 12 shows 10 and passes on 11
// and 12. The list must not be empty, since front() would then be undefined; both callers check
// this.
void ZoQuestMenuWindow::ShowSay(std::vector<int> pages) {
    const int page = pages.front();
    pages.erase(pages.begin());
    MenuItem next{"Tamam"};
    if (!pages.empty()) next = {"İleri", [this, pages] { ShowSay(pages); }};
    // An NPC may begin to speak without a menu, while the panel still has another's name.
    const std::string speaker = NameOf(Session()->States().LastClickedNpcId());
    Open(speaker.empty() ? panel_.Title() : speaker, Spoken(QuestTexts::Talk(page)), SpeakerOf(page), {next});
}

// When the request is not sent, the earlier state stays untouched. Otherwise the last clicked NPC
// is noted too, so that the answer can be matched to it.
bool ZoQuestMenuWindow::AskForVosker(std::uint16_t npcId) {
    if (!Session()->Tower().RequestVoskerList()) return false;
    voskerNpc_ = npcId;
    clickedForVosker_ = Session()->States().LastClickedNpcId();
    return true;
}

void ZoQuestMenuWindow::ShowVosker(const VoskerTowerInfo& info) {
    // Copied because opening the panel below resets the member. The list is dropped if nobody
    // waits for it or another NPC has been clicked since.
    const auto npc = voskerNpc_;
    if (!npc || clickedForVosker_ != Session()->States().LastClickedNpcId()) return;
    // Certificates may lie in several stacks, so the counts of all bag places are added up.
    int certificates = 0;
    for (int place = 0; place < ZoInventory::HaveMax; ++place)
        if (const ZoItemSlot& slot = Session()->Items().Inventory().BagSlot(place);
            slot.Id == TowerFamily::VoskerCertificate)
            certificates += slot.Count;
    std::string body =
        fmt::format("Kalan giriş hakkı: {} (her gün 18:00'de yenilenir)\nCertificate of Vosker: {} adet\n{}",
                    info.EntranceLimit, certificates, TowerStandings(info));
    // With no free entries left, each entry costs a certificate. With 0 entries, 2 certificates
    // and 3 floors there are three choices, each marked with the cost and sending true; with 0
    // certificates no floor is offered.
    const bool needed = info.EntranceLimit == 0;
    std::vector<MenuItem> items;
    if (needed && certificates == 0)
        body += "\nGiriş hakkın bitti; girmek için Certificate of Vosker gerekir.";
    else
        for (std::uint8_t floor = 1; floor <= info.MaxDungeon; ++floor)
            items.push_back(
                {fmt::format("{}. kattan gir{}", floor, needed ? " (sertifika harcar)" : ""),
                 [this, floor, needed] { Session()->Tower().RequestVoskerEnter(floor, needed); }});
    // A list that cannot be shown must not take the player in.
    if (panel_.Ensure()) ShowCustom(*npc, std::move(body), std::move(items));
    // Open has cleared this. Setting it again lets a further list refresh the panel while the same
    // NPC is the last one clicked.
    voskerNpc_ = npc;
}

}  // namespace ZoMobile
