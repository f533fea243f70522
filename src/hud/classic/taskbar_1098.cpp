/*
 * Builds the taskbar of the classic profile and the menu beside the state bar, both from layouts
 * chosen by nation. The bar is created at a fixed size at the bottom of the canvas, has the parts
 * it does not use hidden, and is then scaled to the screen; the height it really takes is passed
 * to bottomHud_. After that, each frame only watches for a new screen width and an outdated
 * notice. Presses in either view arrive as ids at a static Click, which runs a HUD action or shows
 * a notice.
 */
#include "hud/classic/taskbar_1098.h"

#include <map>

#include "base/clock.h"
#include "base/log.h"
#include "content/client_profile.h"
#include "hud/hud_layout.h"
#include "ui/hud_actions.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

namespace {

// The bar fills the width of the screen until the scale reaches its limit: 1539 units give 1.5,
// while 2052 would give 2 and are held at 1.6.
constexpr float BarWidth = 1026, BarHeight = 62, MaxScale = 1.6f;

// Throws DataError when the layout cannot be used; both callers catch it.
std::unique_ptr<LayoutView> MakeView(const char* name, Parent parent) {
    return std::make_unique<LayoutView>(NationLayout1098(name), parent,
                                        LayoutStyle{.textures = std::string(ZoClientProfile::Ui1098Root)});
}

}  // namespace

// ---- The bar

void ZoTaskbar1098::OnCreated() {
    // Done before the steps that can fail, so the taskbar can be found even if it stays without a
    // view.
    ZoClientInstance<ZoTaskbar>::Set(this);
    auto* canvas = Owner().GetAbove<Canvas>(Among::All);
    if (!canvas) return Log::Warn("ZOMOBILE_TASKBAR1098: Canvas yok");
    canvas_ = &canvas->Root();
    bottomHud_.Collect(canvas_->Owner());
    root_ = &AddElement(*canvas_, "ZoTaskbar1098", Place::At(Corner::Bottom, {0, 0}, {BarWidth, BarHeight}));
    ZoUiCanvas::PlaceWindowAboveHotbar(*root_);
    try {
        view_ = MakeView("taskbar_main", *root_);
    } catch (const DataError& error) {
        // Leaves line_ unset, and OnFrame does nothing without it.
        return Log::Warn("ZOMOBILE_TASKBAR1098: {}", error.what());
    }
    Listen(view_->OnClick, Click);
    view_->Root().SetPlace(Place::At(Corner::Bottom, {0, 0}, view_->Root().Size()));
    // Hidden ahead of ApplyScale, which measures what the view draws.
    for (const char* id :
         {"img_backboard", "str_exp", "btn_option2", "base_menu", "base_TaskBar", "base_state00",
          "base_state01", "base_Exp", "base_uimenu", "btn_run", "btn_stand", "btn_disband"})
        view_->Active(id, false);
    // Starts at 64, just above the bar's 62. As a child of root_ it is scaled with the bar.
    line_ = &Outlined(AddLabel(*root_, "Notice", Place::At(Corner::Bottom, {0, 64}, {600, 22}), "",
                               {.size = 15, .color = Rgb(0xFFDC78)}));
    ApplyScale();
}

// The scale has to be set before the measuring, because the areas are compared in screen
// coordinates.
void ZoTaskbar1098::ApplyScale() {
    const UiRect& screen = canvas_->Rectangle();
    appliedWidth_ = screen.Width();
    const float scale = std::min(MaxScale, appliedWidth_ / BarWidth);
    root_->SetScale(scale);
    // It covers what is really drawn, not the box of its layout.
    float top = 0;
    for (const Graphic* graphic : view_->Object()->AllBelow<Graphic>()) {
        const auto* image = dynamic_cast<const Image*>(graphic);
        // Graphics that are switched off, all but transparent, or images without a sprite show
        // nothing and must not raise the height.
        if (graphic->Enabled() && graphic->GetColor().a >= 0.02f && (!image || image->GetSprite()))
            top = std::max(top, screen.AreaOf(graphic->Rectangle()).Max().y - screen.Area().y);
    }
    // A result of zero, or of half the screen and more, is not believed; the nominal height is
    // taken instead, such as 93 at a scale of 1.5.
    reservedHeight_ = top > 0 && top < screen.Height() / 2 ? top : scale * BarHeight;
    bottomHud_.Lift(reservedHeight_);
}

void ZoTaskbar1098::OnFrame() {
    if (!line_) return;
    if (canvas_->Size().x != appliedWidth_) ApplyScale();
    if (!LineTaken()) line_->SetText("");
}

// The bar hangs on the root canvas and not on this component's object, so it has to be removed
// separately.
void ZoTaskbar1098::OnDestroyed() { DestroyElements(root_); }

void ZoTaskbar1098::Click(const std::string& id) {
    using namespace HudAction;
    static const std::map<std::string_view, std::string_view> actions = {{"btn_sit", Sit},
                                                                         {"btn_stand", Sit},
                                                                         {"btn_exit", Exit},
                                                                         {"btn_skill", Skills},
                                                                         {"btn_trade", Vendor},
                                                                         {"btn_control", Vendor},
                                                                         {"btn_invite", PartyBoard},
                                                                         {"btn_option", Commands},
                                                                         {"btn_command", Commands},
                                                                         {"btn_character", Character},
                                                                         {"btn_inventory", Inventory}};
    // Ids outside the table end in a notice: the map has its own, the others say that touch
    // controls do this on a phone.
    if (actions.contains(id)) return HudActions::Run(actions.at(id));
    Notify(id == "btn_map" ? "Harita penceresi 1098'de henüz yok"
                           : "Mobilde bu işlem dokunmatik kontrollerle yapılır");
}

// ---- The life menu

void ZoHpMenu1098::Attach(UiRect& statePanel, float scale) {
    // Makes repeated calls for the same panel harmless; a menu that is hidden counts too.
    if (statePanel.Owner().GetBelow<ZoHpMenu1098>(Among::All)) return;
    // Just right of the panel, with gaps that grow with the scale. The size is zero until the
    // layout has been read and its own size is known.
    UiRect& place = AddElement(statePanel, "ZoHpMenu1098",
                               Place::TopLeft(statePanel.Width() + 4 * scale, 2 * scale, 0, 0));
    place.SetScale(scale);
    auto& menu = place.Owner().Add<ZoHpMenu1098>();
    try {
        menu.view_ = MakeView("hpmenu", place);
    } catch (const DataError& error) {
        Log::Warn("ZOMOBILE_HPMENU1098: {}", error.what());
        // Takes the menu component along with its place, so `menu` must not be used after this.
        return place.Owner().Destroy();
    }
    menu.Listen(menu.view_->OnClick, Click);
    UiRect& root = menu.view_->Root();
    root.SetPlace(Place::TopLeft(Vec2(0), root.Size()));
    place.SetSize(root.Size());
}

// Unlike in the bar, an id that is not listed here does nothing.
void ZoHpMenu1098::Click(const std::string& id) {
    if (id == "btn_pus") HudActions::Run(HudAction::Store);
    if (id == "btn_ticket") HudActions::Run(HudAction::SupportReport);
    if (id == "btn_scheduler") HudActions::Run(HudAction::EventList);
    if (id == "btn_searchdrop") HudActions::Run(HudAction::DropSearch);
    if (id == "btn_wof") ZoTaskbar::Notify("Şans çarkı mobilde henüz yok");
    if (id == "btn_dailyrank") ZoTaskbar::Notify("Günlük sıralama mobilde henüz yok");
}

}  // namespace ZoMobile
