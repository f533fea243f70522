/*
 * Shows a scrolling list of buttons above the taskbar, built from a layout the first time it is
 * toggled. Opening it fits its height to the room left on the screen; pressing a button closes the
 * list and then runs the matching HUD action. If building fails, the player gets a notice instead.
 */
#include "hud/taskbar/taskbar_menu.h"

#include <map>

#include "base/log.h"
#include "base/numbers.h"
#include "core/game_session.h"
#include "engine/canvas/elements.h"
#include "ui/farholt_theme.h"
#include "ui/hud_actions.h"
#include "ui/layout/layout_view.h"
#include "ui/taskbar.h"

namespace ZoMobile {

namespace {

constexpr Vec2 Size{125, 445};
constexpr int Above = 5;

const std::map<std::string, std::string_view, std::less<>> actions = {
    {"btn_exit", HudAction::Exit},
    {"btn_mail", HudAction::Mail},
    {"btn_clan", HudAction::Clan},
    {"btn_inven", HudAction::Inventory},
    {"btn_macro", HudAction::Macros},
    {"btn_party", HudAction::Party},
    {"btn_skill", HudAction::Skills},
    {"btn_trade", HudAction::Trade},
    {"btn_hotkey", HudAction::Commands},
    {"btn_option", HudAction::Settings},
    {"btn_achieve", HudAction::Achievements},
    {"btn_minimap", HudAction::Minimap},
    {"btn_merchant", HudAction::Vendor},
    {"btn_userinfo", HudAction::Character},
    {"btn_chat_creat", HudAction::ChatRooms},
    {"btn_partywanted", HudAction::PartyBoard},
};

}  // namespace

TaskbarMenu::TaskbarMenu() = default;
TaskbarMenu::~TaskbarMenu() = default;

void TaskbarMenu::Toggle(UiRect& piece) {
    if (!list_) {
        try {
            Build(piece);
        } catch (const std::exception& error) {
            Log::Warn("ZOMOBILE_TASKBAR_SUB: {}", error.what());
            // Build sets list_ before the layout is loaded, so a failure in between leaves a
            // half-made list that has to go.
            if (list_) list_->Owner().Destroy();
            return ZoTaskbar::Notify("Menü yüklenemedi");
        }
    }
    SceneObject& host = list_->Owner();
    host.SetActive(!host.Active());
    if (!host.Active()) return;
    host.SetSiblingIndex(-1);
    Fit();
}

void TaskbarMenu::Close() {
    if (list_) list_->Owner().SetActive(false);
}

void TaskbarMenu::Build(UiRect& piece) {
    constexpr float JustAbove = 51;
    list_ = &AddScrollView(piece, "ZoTaskbarSubMenu", Place::At(Corner::BottomLeft, {0, JustAbove}, Size));
    list_->Owner().SetActive(false);
    RaiseAbove(*list_, Above);
    list_->SetContentHeight(Size.y);
    view_ = std::make_unique<LayoutView>("UI/ZO/fh_re_taskbar_sub", *list_->Content());
    view_->Root().SetPlace(Place::At(Corner::TopLeft, {0, 0}, Size));
    AddScrollBar(*list_, 5, {.color = Rgb(0x0E100A, 0.82f)}, {.color = FarholtTheme::PrimaryBot});
    // Each nation has its own.
    constexpr int LastOfFirstNation = 9;
    view_->Active(GameSession::Current().Race > LastOfFirstNation ? "btn_seed_dorvak" : "btn_seed_aurenth",
                  false);
    view_->OnClick.Subscribe([this](const std::string& id) { Choose(id); });
}

void TaskbarMenu::Fit() {
    constexpr float Margin = 8, MostOfRoom = 0.6f, Least = 60;
    if (!list_) return;
    UiRect& host = list_->Rectangle();
    const Canvas& canvas = host.InCanvas()->Root();
    const float scale = host.ToScreen().y.y / canvas.Factor(), bottom = host.ScreenArea().y / canvas.Factor();
    // The height is in the list's own units, hence the division by its scale. On a canvas 768 high
    // with the bottom at 60, scale 1 gives 700 * 0.6 = 420 and scale 2 gives 210. The floor of
    // 0.01 keeps a scale of zero from dividing by zero.
    host.SetHeight(
        Clamp((canvas.Size().y - bottom - Margin) / std::max(scale, 0.01f) * MostOfRoom, Least, Size.y));
    list_->SetPosition(0);
}

void TaskbarMenu::Choose(const std::string& id) {
    Close();
    // An id without an entry in the table is run as the action name itself.
    auto action = actions.find(id);
    HudActions::Run(action == actions.end() ? id : action->second);
}

}  // namespace ZoMobile
