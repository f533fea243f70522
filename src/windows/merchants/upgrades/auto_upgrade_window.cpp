/*
 * Builds the automatic upgrade window and its icon on the canvas, and turns clicks into a choice
 * of scroll, helper and speed. The server's grant shows or removes the icon, and tapping the icon
 * opens or closes the window. Clicks change scroll_, helper_ and fast_, and RefreshSelection draws
 * the buttons from these. Running locks the choices through SetLocked, while the counters and item
 * pictures are filled in by the run's code.
 */
#include "windows/merchants/upgrades/auto_upgrade_window.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "engine/platform/input.h"
#include "hud/state/state_bar.h"
#include "session/self/zones.h"
#include "ui/information/information_box.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/art_parts.h"
#include "ui/widgets/item_icons.h"

namespace ZoMobile {

namespace {

constexpr const char* Uif = "UI/ZO/re_autoupgrade";
// The order matters: scroll type n is entry n - 1 here and in ScrollIds, so type 2 is 379205000
// and button "sc2". The reverse scroll has its own type and stays outside the array.
constexpr std::uint32_t Scrolls[] = {379221000, 379205000, 379021000, 379016000}, ReverseScroll = 379257000;
constexpr std::uint32_t Helpers[] = {700002000, 379258000, 890092000};
constexpr const char* ScrollIds[] = {"sc1", "sc2", "sc3", "sc4"};
constexpr const char* HelperIds[] = {"btn_marisk", "btn_malzeth", "btn_logos"};
constexpr const char* HelperFrames[] = {"sel_marisk", "sel_malzeth", "sel_logos"};

// The scale is the largest that leaves 16 units of room, within a cap and a floor of 0.5. A 400 x
// 300 window in 816 x 466 could grow by 2.0 and 1.5, so touch gets 1.5 and other input its cap of
// 1.2.
void Fit(UiRect& window, Vec2 room) {
    const Vec2 most = (room - 16.0f) / window.Size();
    window.SetScale(std::max(0.5f, std::min({ZoTouchUi::Active() ? 2.2f : 1.2f, most.x, most.y})));
}

void ButtonIcon(LayoutView& view, const char* id, std::uint32_t item) {
    auto* button = view.Get<Button>(id);
    const Ref<Sprite> sprite = button ? ZoItemIcons::Get(item) : nullptr;
    // Without a button or an icon nothing is changed, so the button keeps the look from the
    // layout.
    if (!sprite) return;
    AddImage(*button, "ItemIcon", Place::At(Corner::BottomLeft, {0, 0}, {45, 45}), {.sprite = sprite});
    button->SetLook(ControlColors{});
}

}  // namespace

ZoAutoUpgradeWindow::ZoAutoUpgradeWindow()
    : ZoWindow({.resource = Uif,
                .tag = "ZOMOBILE_AUTOUP_UIF",
                .style = LayoutStyle{.cut = SpriteCut::Inset, .mayLackPictures = true},
                .fit = Fit}) {}

// Valid for types 1 to 4 and ReverseType. Type 0 means nothing chosen and must be ruled out by the
// caller, as Objection does.
std::uint32_t ZoAutoUpgradeWindow::ScrollItem(int scroll) {
    return scroll == ReverseType ? ReverseScroll : Scrolls[scroll - 1];
}
// Takes helpers 1 to 3; callers check for 0, which means none.
std::uint32_t ZoAutoUpgradeWindow::HelperItem(int helper) { return Helpers[helper - 1]; }

void ZoAutoUpgradeWindow::Bind(TarrowOnlineSession& session) {
    constexpr std::uint8_t upgradeTool = 23;
    AutoDropFamily& family = session.AutoDrop();
    Listen(family.OnAutoDrop, [this](std::uint8_t code, std::uint32_t value) {
        if (code != upgradeTool) return;
        // Losing the grant also closes the window, and with it ends a run in progress.
        if (value == 0) Close();
        SetIcon(value != 0);
    });
    Listen(family.OnAutoUpgradeList,
           [this](std::uint8_t rate, const auto& items) { HandleList(rate, items); });
    Listen(family.OnAutoUpgradeResult,
           [this](std::uint8_t code, std::uint32_t value) { HandleResult(code, value); });
    Close();
    // The listeners only hear what comes later, so the icon takes its first state from the family.
    SetIcon(family.AutoUpgradeEquipped());
}

void ZoAutoUpgradeWindow::Unbind() {
    Close();
    SetIcon(false);
}

void ZoAutoUpgradeWindow::OnDestroyed() {
    // The icon hangs on the canvas and not in the window, so it has to be destroyed separately.
    if (icon_) icon_->Owner().Destroy();
}

void ZoAutoUpgradeWindow::Build(LayoutView& view) {
    BuildNativeButtons(view);
    ButtonIcon(view, "sc5", ReverseScroll);
    for (int i = 0; i < 3; ++i) ButtonIcon(view, HelperIds[i], Helpers[i]);
    animations_ = {view.Element("img_succeed2"), view.Element("img_burn")};
    Listen(view.OnClick, [this](const std::string& id) { Click(id); });
}

// Reads the layout a second time to collect up to four pictures for each scroll button, with their
// own sizes and positions. If reading fails, the error is logged and buttons without a frame are
// passed over by RefreshSelection.
void ZoAutoUpgradeWindow::BuildNativeButtons(LayoutView& view) {
    try {
        const ZoUif::Node layout = ZoUif::Open(Uif);
        for (std::size_t i = 0; i < natives_.size(); ++i) {
            const ZoUif::Node* node = layout.Find(ScrollIds[i]);
            auto* button = view.Get<Button>(ScrollIds[i]);
            if (!node || !button) continue;
            auto& states = natives_[i].states;
            // The reserved value of an image child serves as its state index, and values of 4 or
            // more are ignored. Child positions are made relative to the button: a child at x 130
            // in a button at x 100 is placed at 30.
            for (const ZoUif::Node& child : node->children)
                if (child.type == ZoUif::NodeType::Image && child.reserved < states.size())
                    states[child.reserved] = {
                        CutSprite(child, {.mayLackPictures = true}),
                        Place::TopLeft(Vec2(child.rect.x - node->rect.x, child.rect.y - node->rect.y),
                                       Vec2(child.rect.width, child.rect.height))};
            // State 0 is the fallback for the others. Without it the button keeps its ordinary
            // look.
            if (!states[0].sprite) continue;
            for (auto& state : states)
                if (!state.sprite) state = states[0];
            button->SetLook(PlainLook{});
            // The added frame takes over the drawing, so the button's own picture is coloured out.
            button->Target()->SetColor(Color(0));
            natives_[i].frame = &AddImage(*button, "Frame", states[0].place, {.sprite = states[0].sprite});
            natives_[i].frame->Owner().SetSiblingIndex(0);
        }
    } catch (const DataError& error) {
        Log::Warn("ZOMOBILE_AUTOUP_FRAMES: {}", error.what());
    }
}

void ZoAutoUpgradeWindow::OnOpened() {
    // Totals restart on opening, which also shuts out late results from earlier upgrades.
    CountFromZero(0);
    ShowItem("img_succeed", 0);
    // The rate comes with a list answer, so the multiple appears only on an opening after the
    // first list has arrived.
    View().Text("fastestcount",
                fastRate_ != 0
                    ? fmt::format("Click for Fast Upgrade, but you lost [{}x] as much money.", fastRate_)
                    : "Click for Fast Upgrade.");
    StopRun();
}

// ---- The icon

void ZoAutoUpgradeWindow::SetIcon(bool on) {
    // The icon is created on the first grant only. If no canvas is found, nothing is stored and
    // the next call tries again; switching off merely hides it.
    if (Canvas* canvas = on && !icon_ ? ZoUiCanvas::Find() : nullptr) {
        Button& button = AddButton(*canvas, "ZoAutoUpgradeIcon", Place::At(Corner::Left, {0, 0}, {48, 48}),
                                   {.color = {0.08f, 0.07f, 0.05f, 0.85f}}, [this] { IconTapped(); });
        RaiseAbove(button, 1);
        ShowItemIcon(&AddIcon(button, "Scroll", Place::Fill(2)), Scrolls[3]);
        icon_ = &button.Rectangle();
    }
    if (icon_) icon_->Owner().SetActive(on);
}

void ZoAutoUpgradeWindow::IconTapped() {
    if (Visible()) return Close();
    if (!Session() || !Frame().View()) return;
    if (Session()->Zones().SelectedZone() != Town)
        return ZoInformationBox::Write("Otomatik upgrade için Havelmere'de olmalısın.", 0xFF8080);
    Open();
}

// Follows an active drop icon if there is one, otherwise the FPS display, otherwise the reporter.
// OnFrame calls it each frame, so the icon keeps up when its neighbour moves or disappears.
void ZoAutoUpgradeWindow::PlaceIcon() {
    const SceneObject& canvas = *icon_->Owner().Parent();
    const SceneObject* drops = canvas.Child("ZoDropResultIcon");
    const UiRect* neighbour = drops && drops->Active() ? UiRect::Of(*drops) : nullptr;
    const UiRect* fps = neighbour ? nullptr : ZoStateBar::FpsRect();
    const UiRect* reference = neighbour ? neighbour : fps ? fps : ZoStateBar::ReporterRect();
    if (!reference) return;
    const UiRect& room = *UiRect::Of(canvas);
    const Rect beside = room.AreaOf(*reference), all = room.Area();
    // Beside a drop icon at x 100, 48 wide and 48 high, x becomes 100 + 48 + 7.2 = 155.2. For the
    // FPS display it starts at 82 percent of the width, and the icon is made 15 percent smaller
    // than its height.
    const float x = beside.x + (fps ? beside.width * 0.82f : beside.width + beside.height * 0.15f);
    const Place place =
        Place::At(Corner::Left, {x - all.x, beside.y + beside.height / 2 - all.y - all.height / 2},
                  Vec2(beside.height * (fps ? 0.85f : 1)));
    // Assigned only on a real change, so an unmoved icon is not placed anew every frame.
    if (place != icon_->GetPlace()) icon_->SetPlace(place);
}

void ZoAutoUpgradeWindow::OnFrame() {
    if (icon_ && icon_->Owner().Active()) PlaceIcon();
    if (!running_) return;
    for (const Ref<SceneObject>& animation : animations_) {
        if (!animation || !animation->Active()) continue;
        const int frames = int(animation->Children().size());
        // Shows one child at a time, from last to first, about seven a second. With 4 frames at
        // 0.3 s, int(2.1) is 2, so child 4 - 1 - 2 = 1 is active. Animations with fewer than two
        // children are left alone.
        for (int i = 0; frames >= 2 && i < frames; ++i)
            animation->Children()[i]->SetActive(i == frames - 1 - int(7 * Clock::UnscaledTime()) % frames);
    }
    if (Input::KeyPressed(Key::Escape) && InWorld().TakesInput()) StopRun();
}

// ---- Choosing

void ZoAutoUpgradeWindow::Click(const std::string& id) {
    if (id == "btn_exit") return Close();
    if (id == "btn_stop") return StopRun();
    if (id == "btn_start") return StartRun();
    // Exit, stop and start are handled above, so during a run only the choices below are blocked.
    if (running_) return;
    std::uint32_t named = 0;
    if (id == "btn_fast") fast_ = !fast_;
    if (id == "sc5") named = ScrollItem(scroll_ = ReverseType);
    for (std::uint8_t type = 1; type <= 4; ++type)
        if (id == ScrollIds[type - 1]) named = ScrollItem(scroll_ = type);
    for (std::uint8_t helper = 1; helper <= 3; ++helper)
        if (id == HelperIds[helper - 1]) {
            // A second tap on the chosen helper takes it back, though its name is still displayed.
            // Scrolls have no such toggle; another tap keeps them chosen.
            helper_ = helper_ == helper ? 0 : helper;
            named = HelperItem(helper);
        }
    RefreshSelection();
    if (named != 0) ZoInformationBox::Write(ZoItemTooltipCatalog::DisplayName(named), 0xFFF2AB);
}

void ZoAutoUpgradeWindow::RefreshSelection() {
    for (std::size_t i = 0; i < natives_.size(); ++i) {
        if (!natives_[i].frame) continue;
        // Picture 1 marks the chosen scroll even while locked, 3 a locked one and 0 a free one.
        // With scroll_ at 2, natives_[1] gets picture 1; the reverse type matches none of the
        // four.
        const auto& state = natives_[i].states[scroll_ == i + 1 ? 1 : locked_ ? 3 : 0];
        natives_[i].frame->SetSprite(state.sprite);
        natives_[i].frame->Rectangle().SetPlace(state.place);
    }
    View().Active("sel_sc5", scroll_ == ReverseType);
    for (int i = 0; i < 3; ++i) View().Active(HelperFrames[i], helper_ == i + 1);
    View().Check("btn_fast", fast_);
}

void ZoAutoUpgradeWindow::SetLocked(bool locked) {
    locked_ = locked;
    for (const char* id : ScrollIds) View().Enable(id, !locked);
    for (const char* id : HelperIds) View().Enable(id, !locked);
    for (const char* id : {"sc5", "btn_fast", "btn_exit", "btn_start"}) View().Enable(id, !locked);
    // Stop is the opposite of the rest: it can be pressed only while the choices are locked.
    View().Enable("btn_stop", locked);
    RefreshSelection();
}

void ZoAutoUpgradeWindow::CountFromZero(int total) {
    total_ = total;
    fails_ = successes_ = 0;
    coins_ = 0;
    // Upgrade numbers are never reset, so this moves the threshold past all requests sent so far.
    // With upgrade_ at 12, HandleResult counts from 13.
    firstCounted_ = upgrade_ + 1;
    ShowCounters();
}

void ZoAutoUpgradeWindow::ShowCounters() {
    View().Text("totalup", Grouped(total_));
    View().Text("totalfail", Grouped(fails_));
    View().Text("totalsuccess", Grouped(successes_));
    View().Text("totalcoast", Grouped(coins_));
}

void ZoAutoUpgradeWindow::ShowItem(const char* id, std::uint32_t item) {
    auto* image = View().Get<Image>(id);
    if (!image) return;
    image->SetSprite(ZoItemIcons::Get(item));
    // An image without a sprite stays visible but faint, at a quarter of full opacity.
    image->SetColor({1, 1, 1, image->GetSprite() ? 1 : 0.25f});
    ShowLevel(image->Owner(), item);
}

void ZoAutoUpgradeWindow::HideResult() {
    for (const char* id : {"img_succeed", "img_succeed2", "img_burn"}) View().Active(id, false);
}

// Switched on as soon as the list is requested, before a run exists, so an empty list has to
// switch it off again just as StopRun does.
void ZoAutoUpgradeWindow::ShowBusy(bool busy) {
    View().Active("yananime", busy);
    View().Active("itemanime", busy);
}

}  // namespace ZoMobile
