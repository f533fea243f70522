/*
 * Shows one list of timed items in two panels: a reminder after the character has entered, and a
 * window with the ways out of the game. A new list only sets a flag, and OnFrame opens the
 * reminder once loading is over. Names already reminded are held for the whole run, while a wish
 * not to be told today is kept in the settings under the character. Both panels are built at first
 * use, then hidden and refilled, and they share a tooltip.
 */
#include "windows/items/timed/temp_item_list.h"

#include <algorithm>
#include <set>

#include "base/clock.h"
#include "base/settings.h"
#include "core/multi_client.h"
#include "login/characters/character_switch_window.h"
#include "login/loading/loading_screen.h"
#include "login/page/login_controller.h"
#include "session/items/items.h"
#include "session/items/timed_items.h"
#include "session/self/kept.h"
#include "session/self/names.h"
#include "session/self/self.h"
#include "ui/hud_parts.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/plain_parts.h"
#include "ui/widgets/questions.h"
#include "windows/items/timed/temp_item_panel.h"
#include "windows/quests/npc_menu.h"

namespace ZoMobile {

namespace {

constexpr const char* UseAccounts =
    "Birden fazla hesap açıkken karakter değişimi için Hesaplar panelini kullan.";
/// Names of characters, whichever client plays them.
std::set<std::string> shownThisRun;

std::string Today() { return Clock::LocalTime("%Y-%m-%d"); }
bool Visible(const Ref<TempItemPanel>& panel) { return panel && panel->Owner().Active(); }

void SwitchCharacter() {
    if (ZoMultiClient::MultipleAccounts()) return ZoRebirthWindow::Info(UseAccounts);
    ZoCharacterSwitchWindow::Open(GameSession::Current().ActiveSession());
}

void AskToQuit() {
    ZoRebirthWindow::Ask("Çıkış", "Oyundan çıkmak istiyor musun?", "Evet", "Hayır",
                         [] { HudActions::Run(HudAction::Quit); });
}

}  // namespace

void ZoTempItemListWindow::ResetStatics() { shownThisRun.clear(); }

void ZoTempItemListWindow::Bind(TarrowOnlineSession& session) {
    // The list may have come before this listener was there, so what the session already holds
    // counts as waiting too.
    pending_ = !session.TimedItems().TempItems().empty();
    Listen(session.TimedItems().OnTempItems, [this] {
        pending_ = true;
        // A panel in view is refilled at once; a hidden one gets its rows when it is next opened.
        for (const auto& panel : {loginPanel_, exitPanel_})
            if (Visible(panel)) Open(*panel);
    });
    Listen(session.Names().OnNameChangeResult, [this](std::uint8_t code, const std::string& name) {
        if (code != NamesFamily::Renamed || name.empty()) return;
        // A reminded name is replaced by the new one, so that a rename brings no second reminder.
        // A name not yet reminded is not added and stays due.
        if (shownThisRun.erase(character_)) shownThisRun.insert(name);
        character_ = name;
    });
}

void ZoTempItemListWindow::OnFrame() {
    if (!Session()) return;
    Session()->TimedItems().RequestTempItems();
    // The flag stays set until all of this holds, so the reminder is put off and not lost.
    // ShowLogin reads the self info and Build dereferences the canvas without checks of their own.
    if (!pending_ || ZoLoadingScreen::Visible() || !Session()->Self().HasSelfInfo() || !ZoUiCanvas::Find())
        return;
    pending_ = false;
    ShowLogin();
}

void ZoTempItemListWindow::ShowLogin() {
    character_ = Session()->Self().SelfInfo().Name;
    // The insert comes last because it records the name: an empty list, today's skip or an open
    // exit panel does not use up the one reminder of this run.
    if (Session()->TimedItems().TempItems().empty() || Settings::GetText(SkipKey()) == Today() ||
        Visible(exitPanel_) || !shownThisRun.insert(character_).second)
        return;
    if (!loginPanel_) {
        loginPanel_ = &Build("ZoTempItemList", "Window");
        loginPanel_->AddHit("Close", {470, 17, 44, 44}, [this] { Close(loginPanel_); });
        loginPanel_->AddHit("Skip", {446, 444, 38, 40}, [this] { ToggleSkip(); });
        check_ = &loginPanel_->AddMark({457, 456});
    }
    // Past the check above the stored date is not today's, so the box starts without its tick,
    // whatever the last showing left.
    check_->SetActive(false);
    Open(*loginPanel_);
}

bool ZoTempItemListWindow::OpenExit() {
    auto* window = HudParts::Current<ZoTempItemListWindow>();
    if (!window || !window->Session() || !ZoUiCanvas::Find()) return false;
    window->Close(window->loginPanel_);
    if (!window->exitPanel_) window->BuildExit();
    window->Open(*window->exitPanel_);
    return true;
}

void ZoTempItemListWindow::OpenExitMenu() {
    if (OpenExit()) return;
    ZoQuestMenuWindow::ShowTitled("Çıkış", "Ne yapmak istiyorsun?",
                                  {{"Karakter seçimine dön", SwitchCharacter}, {"Oyundan çık", AskToQuit}});
}

TempItemPanel& ZoTempItemListWindow::Build(const char* name, const char* art) {
    TempItemPanel& panel = TempItemPanel::Make(*ZoUiCanvas::Find(), name, art);
    panel.Selected = [this](const TempItem& item, UiRect& frame) { Select(item, frame); };
    return panel;
}

void ZoTempItemListWindow::BuildExit() {
    exitPanel_ = &Build("ZoTempItemExit", "ExitWindow");
    exitPanel_->AddCaptioned("Cancel", 47, 108, [this] { Close(exitPanel_); });
    exitPanel_->AddCaptioned("Chr", 159, 108, [this] { ToCharacterSelect(); });
    exitPanel_->AddCaptioned("Switch Chr", 271, 108, [this] {
        Close(exitPanel_);
        SwitchCharacter();
    });
    exitPanel_->AddCaptioned("Exit Game", 383, 110, [] { HudActions::Run(HudAction::Quit); });
}

void ZoTempItemListWindow::Open(TempItemPanel& panel) {
    // Fill destroys the rows, and the tooltip may be standing beside one of them.
    tooltip_.Hide();
    panel.Fill(Session()->TimedItems().TempItems());
    ShowInFront(panel.Owner());
}

void ZoTempItemListWindow::Close(const Ref<TempItemPanel>& panel) {
    tooltip_.Hide();
    if (panel) panel->Owner().SetActive(false);
}

void ZoTempItemListWindow::Select(const TempItem& item, UiRect& frame) {
    constexpr int LastCarriedPlace = 2;
    if (!Session()) return;
    const auto& slots = Session()->Items().Inventory().Slots();
    // Id and expiration must both match. For places 0 to 2 a match shows the real slot with its
    // details; for place 3, or without a match, a slot with one piece is made up.
    const auto carried = std::ranges::find_if(slots, [&](const ZoItemSlot& slot) {
        return slot.Id == item.ItemId && slot.Expiration == item.Expiration;
    });
    tooltip_.Show(item.Place <= LastCarriedPlace && carried != slots.end()
                      ? *carried
                      : ZoItemSlot{.Id = item.ItemId, .Count = 1, .Expiration = item.Expiration},
                  {.session = Session(), .slot = &frame});
}

std::string ZoTempItemListWindow::SkipKey() const { return KeptUnder(Kept::TimedItemsTold, character_); }

void ZoTempItemListWindow::ToggleSkip() {
    check_->SetActive(!check_->Active());
    // The mark was flipped first, so its new state decides. A date stored yesterday no longer
    // equals Today() and lapses by itself.
    check_->Active() ? Settings::SetText(SkipKey(), Today()) : Settings::Delete(SkipKey());
    Settings::Save();
}

void ZoTempItemListWindow::ToCharacterSelect() {
    Close(exitPanel_);
    if (!LoginController::ReturnToCharacterSelect(Session()))
        ZoRebirthWindow::Info(ZoMultiClient::MultipleAccounts() ? UseAccounts
                                                                : "Karakter seçimine dönülemedi.");
}

// The panels were made on the canvas and their callbacks hold this object, so they must go with
// it.
void ZoTempItemListWindow::OnDestroyed() { DestroyElements(loginPanel_, exitPanel_); }

}  // namespace ZoMobile
