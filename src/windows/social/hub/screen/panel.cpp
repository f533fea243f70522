/*
 * Owns the canvas of the hub and drives its parts. Changes mostly just set refresh_; Tick then
 * runs layout, slide and redraw in that order and passes the frame on to the current tab and the
 * composer. The open state, the tab and the shown thread together decide what the manager is told
 * is being read, so each change of them has to end in ShowWhatIsRead. Closing only starts the
 * slide out, and the canvas is switched off when that has finished.
 */
#include "windows/social/hub/screen/panel.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "engine/canvas/safe_area.h"
#include "engine/platform/device.h"
#include "ui/farholt_theme.h"
#include "windows/social/hub/screen/composer.h"
#include "windows/social/hub/screen/global_tab.h"
#include "windows/social/hub/screen/players_tab.h"
#include "windows/social/hub/screen/pm_tab.h"
#include "windows/social/hub/screen/sheets.h"
#include "windows/social/hub/widgets.h"

namespace ZoMobile {

using namespace SocialHubUi;
namespace Skin = SocialHubSkin;

namespace {

constexpr int SortingOrder = 30;
constexpr float HeaderHeight = 92, TabHeight = 78, PanelGap = 10, PanelPad = 14, Rim = 3;
constexpr float OpenSeconds = 0.22f, NoticeSeconds = 3.5f;
constexpr float PanelScale = 0.8f, PanelHeightShare = 0.6f, PanelTopShare = 0.08f;

/// How much of the safe area's height the keyboard takes, in units of the canvas.
float KeyboardInset(float canvasHeight) {
    const Device& device = Device::Current();
    const float keyboard = device.phone ? device.KeyboardArea().height : 0;
    if (keyboard <= 0 || device.screenSize.y <= 0) return 0;
    // The keyboard's height is counted from the screen's edge, so the part below the safe area is
    // taken off. A keyboard of 480 on a screen of 1080 with 48 below the safe area gives 432 /
    // 1080 = 0.4, which is 400 on a canvas 1000 high. The cap of 0.7 keeps some room for the
    // panel.
    return Clamp((keyboard - device.SafeArea().y) / device.screenSize.y, 0.0f, 0.7f) * canvasHeight;
}

}  // namespace

// ---- Building

HubPanel::HubPanel(SceneObject& owner, SocialHubManager& manager) : manager_(manager) {
    canvas_ = &Canvas::Make("Social Hub Canvas", SortingOrder, {.reference = {1920, 1080}});
    canvas_->Owner().SetParent(&owner);
    safe_ = &AddElement(*canvas_, "Safe", Place::Fill());
    panel_ =
        &Box(*safe_, "Panel", Place::TopLeft(0, 0, 700, 700), Skin::Round(18), Skin::Back, true).Rectangle();
    panel_->SetScale(PanelScale);
    group_ = &panel_->Owner().Add<UiGroup>();
    BuildHeader();
    BuildTabs();
    body_ = &AddElement(*panel_, "Body", Place::Fill());
    for (std::size_t i = 0; const char* name : {"Global", "Players", "Pm"})
        tabs_[i++].page = &AddElement(*body_, name, Place::Fill());
    global_ = std::make_unique<HubGlobalTab>(*this, *tabs_[0].page);
    players_ = std::make_unique<HubPlayersTab>(*this, *tabs_[1].page);
    pm_ = std::make_unique<HubPmTab>(*this, *tabs_[2].page);
    composer_ = std::make_unique<HubComposer>(*this, *panel_);
    BuildNotice();
    Box(*panel_, "Frame", Place::Fill(), Skin::Frame(18), Skin::Edge);
    sheets_ = std::make_unique<HubSheets>(*this, *panel_);
    canvas_->Owner().SetActive(false);
}

HubPanel::~HubPanel() {
    if (canvas_) canvas_->Owner().Destroy();
}

void HubPanel::BuildHeader() {
    UiRect& header = AddElement(*panel_, "Header", Top(Rim, HeaderHeight - Rim, Rim, Rim));
    Box(header, "Back", Place::Fill(), Skin::Round(16), Skin::Head);
    Box(header, "Line", Bottom(0, 2, PanelPad, PanelPad), nullptr, Skin::EdgeSoft);
    AddLabel(header, "Title", Place::Fill(28, 0, 90, 0), "SOSYAL MERKEZ",
             {.size = 31,
              .color = Skin::Ink,
              .align = Corner::Left,
              .wrap = false,
              .font = FarholtTheme::Cinzel()});
    onlineText_ = &Text(header, "Online", Place::Fill(300, 0, 96, 0), "", {22, Skin::Soft, Corner::Right});
    onlineDot_ =
        &Box(*onlineText_, "Dot", Place::At(Corner::Right, {0, 0}, {12, 12}), Skin::Disc(), Skin::Wait);
    Press(header, "Close", Place::At(Corner::Right, {-16, 0}, {62, 62}), SocialGlyph::Close, 28, Skin::Ink,
          [this] { Close(); })
        .Target()
        ->SetColor(Skin::ActionOff);
}

void HubPanel::BuildTabs() {
    constexpr std::pair<const char*, SocialGlyph> captions[] = {
        {"GLOBAL", SocialGlyph::Chat}, {"OYUNCULAR", SocialGlyph::People}, {"ÖZEL MESAJ", SocialGlyph::Mail}};
    UiRect& bar = AddElement(*panel_, "Tabs", Top(HeaderHeight, TabHeight, Rim, Rim));
    Box(bar, "Line", Bottom(0, 2, 0, 0), nullptr, Skin::EdgeSoft);
    for (int i = 0; i < 3; ++i) {
        TabParts& tab = tabs_[i];
        Button& button =
            Press(bar, "Tab" + std::to_string(i), Place::Between({i / 3.0f, 0}, {(i + 1) / 3.0f, 1}), nullptr,
                  Unseen, [this, i] {
                      // A press on the tab that is already current does nothing, so it is not
                      // entered a second time.
                      if (tab_ != HubTab{i}) SelectTab(HubTab{i});
                  });
        tab.label = &Text(button, "Label", Place::Fill(34, 0, 0, 0), captions[i].first,
                          {23, Skin::Soft, Corner::Center, true});
        // The label's area starts 34 in from the left, so its centre lies 17 right of the
        // button's. For a text 100 wide the icon is centred at -56 and the badge at 86, which puts
        // them just outside the text's ends at -33 and 67.
        const float half = tab.label->PreferredWidth() / 2;
        tab.icon = &Icon(button, captions[i].second, 30, Skin::Soft, {-6 - half, 0});
        tab.line = &Box(button, "Line", Bottom(0, 4, 22, 22), nullptr, Skin::Gold);
        tab.badge = &Badge(button, Place::At(Corner::Center, {half + 36, 14}, {32, 32}));
    }
}

void HubPanel::BuildNotice() {
    noticeBar_ = &AddElement(*panel_, "Notice", Place::Fill());
    Box(*noticeBar_, "Back", Place::Fill(), Skin::Round(12), {0.16f, 0.12f, 0.05f, 0.97f});
    Box(*noticeBar_, "Frame", Place::Fill(), Skin::Frame(12), Skin::EdgeSoft);
    noticeText_ = &Text(*noticeBar_, "Text", Place::Fill(16, 0, 16, 0), "",
                        {.size = 21, .color = Skin::Ink, .align = Corner::Center, .wrap = true});
    noticeBar_->Owner().SetActive(false);
}

// ---- Opening and closing

void HubPanel::Open() {
    if (open_) return;
    open_ = true;
    canvas_->Owner().SetActive(true);
    ApplyLayout();
    // Unread private messages take precedence over the tab that was last used. The thread is left
    // first, so that ApplyTab does not report an old conversation as being read.
    if (manager_.Store()->PmUnread() > 0) {
        pm_->LeaveThread();
        tab_ = HubTab::Pm;
    }
    ApplyTab();
}

void HubPanel::OpenThread(const std::string& name) {
    Open();
    // Has to follow Open, which may leave the thread when there are unread messages.
    pm_->ShowThread(name);
}

void HubPanel::OpenInbox() {
    // Before it opens, so that what nobody gets to see does not count as read.
    pm_->LeaveThread();
    tab_ = HubTab::Pm;
    // Open returns at once when the panel is already open, so the tab is applied directly in that
    // case; otherwise Open does it.
    open_ ? ApplyTab() : Open();
}

void HubPanel::Close() {
    // Only the flag falls here. The canvas stays active so that Tick can slide the panel out, yet
    // nothing counts as visible from this moment.
    if (!std::exchange(open_, false)) return;
    composer_->Blur();
    sheets_->Close();
    ShowWhatIsRead();
}

void HubPanel::Collapse() {
    open_ = false;
    openT_ = 0;
    ShowWhatIsRead();
    // Puts the panel at its hidden place right away, so the next opening starts from outside.
    PlacePanel();
    canvas_->Owner().SetActive(false);
}

void HubPanel::ShowWhatIsRead() {
    // Both reports depend on open_, so messages that arrive while the panel slides out are not
    // taken as seen.
    manager_.SetGlobalVisible(open_ && tab_ == HubTab::Global);
    const auto thread = open_ && tab_ == HubTab::Pm ? pm_->ShownThread() : nullptr;
    // Once more when the same partner has a thread with the client that has come to the front.
    const std::string name = thread ? thread->Name : "";
    if (name != manager_.PmVisible() || (thread && thread->Unread > 0)) manager_.SetPmVisible(name);
}

void HubPanel::SelectTab(HubTab tab) {
    tab_ = tab;
    ApplyTab();
}

void HubPanel::ApplyTab() {
    for (int i = 0; i < 3; ++i) {
        const bool current = tab_ == HubTab{i};
        tabs_[i].page->Owner().SetActive(current);
        tabs_[i].line->Owner().SetActive(current);
        tabs_[i].label->SetColor(current ? Skin::Ink : Skin::Soft);
        tabs_[i].icon->SetColor(current ? Skin::Gold : Skin::Soft);
    }
    // The input line and the read state follow the new tab at once; the contents are drawn by the
    // next RefreshPanel.
    LayoutBody();
    ShowWhatIsRead();
    if (tab_ == HubTab::Players) players_->Enter();
    refresh_ = true;
}

// ---- Its place

void HubPanel::ApplyLayout() {
    const Vec2 size = canvas_->Size();
    const Rect safe = Device::Current().SafeArea();
    // A press beside the field closes the keyboard; the button must still be under the finger when that
    // lifts.
    const bool held = keyboardInset_ > 0 && !Input::Touches().empty();
    const float inset = held ? keyboardInset_ : KeyboardInset(size.y);
    // Leaves unless something has moved by a unit or more, since a new layout also asks for a full
    // redraw.
    if (std::abs(inset - keyboardInset_) < 1 && size == laidFor_ && safe == laidSafe_) return;
    keyboardInset_ = inset;
    laidFor_ = size;
    laidSafe_ = safe;

    safe_->SetPlace(SafeAreaPlace());
    const Vec2 room = safe_->Size() - 2.0f * Vec2(PanelGap, PanelPad);
    // A canvas 1920 wide gives 768 * 0.8 = 614.4, and one 2400 wide is held at 840 * 0.8 = 672.
    // panelWidth_ is the width as seen on the canvas, which is why the place below is divided by
    // PanelScale.
    panelWidth_ = std::min(Clamp(size.x * 0.4f, 700.0f, 840.0f) * PanelScale, room.x);
    // Without a keyboard the panel takes 0.6 of the room and starts 0.08 down. With one it moves
    // to the top and fills what is left above the keys.
    const float top = PanelPad + (inset > 0 ? 0 : room.y * PanelTopShare);
    const float height = inset > 0 ? room.y - inset : room.y * PanelHeightShare;
    panel_->SetPlace(Place::TopLeft({0, top}, Vec2(panelWidth_, height) / PanelScale));
    PlacePanel();
    refresh_ = true;
}

void HubPanel::LayoutBody() {
    // Follow comes first because its answer decides whether the body gives up the lower 100 units.
    // The notice floats 12 above the input line, or above the bottom edge when there is none.
    const bool typing = composer_->Follow();
    const float above = typing ? HubComposer::Height : 0;
    body_->SetPlace(Place::Fill(Rim, above + Rim, Rim, HeaderHeight + TabHeight));
    noticeBar_->SetPlace(Bottom(above + 12, 62, 22, 22));
}

void HubPanel::Animate(float step) {
    // The exact comparison works because Clamp01 ends on 0 or 1 itself.
    if (openT_ == (open_ ? 1 : 0)) return;
    // A full slide takes 0.22 s, so a frame of 0.022 s moves it by a tenth. Reversing midway goes
    // on from the current place.
    openT_ = Clamp01(openT_ + (open_ ? step : -step) / OpenSeconds);
    PlacePanel();
}

void HubPanel::PlacePanel() {
    // Fast at first and slow at the end: halfway in time, left is 0.5 and the panel has covered 1
    // - 0.125 = 0.875 of the way. It is fully opaque from openT_ = 0.625.
    const float left = 1 - openT_;
    panel_->SetPosition({Lerp(-40 - panelWidth_, PanelGap, 1 - left * left * left), panel_->Position().y});
    group_->SetAlpha(Clamp01(openT_ * 1.6f));
}

// ---- Each frame

void HubPanel::Tick() {
    if (!canvas_->Owner().Active()) return;
    ApplyLayout();
    Animate(Clock::UnscaledFrameTime());
    // Reached when the slide out has ended; from then on Tick returns at its first line until Open
    // activates the canvas again.
    if (!open_ && openT_ == 0) return canvas_->Owner().SetActive(false);
    // The flag is cleared before the redraw, so a request made during it is kept for the next
    // frame.
    if (std::exchange(refresh_, false)) RefreshPanel();

    if (tab_ == HubTab::Global) global_->Tick();
    if (tab_ == HubTab::Players) players_->Tick();
    if (tab_ == HubTab::Pm) pm_->Tick();
    if (Clock::RealSeconds() >= noticeUntil_) noticeBar_->Owner().SetActive(false);
    if (tab_ != HubTab::Players) composer_->Tick();
}

void HubPanel::RefreshPanel() {
    const SocialHubStore* store = manager_.Store();
    if (!store) return;
    const bool online = manager_.State() == SocialHubLinkState::Online;
    const bool unsupported = manager_.State() == SocialHubLinkState::Unsupported;
    onlineText_->SetText(online        ? fmt::format("{} çevrimiçi", manager_.Online())
                         : unsupported ? "sunucu desteklemiyor"
                                       : "bağlanıyor…");
    onlineDot_->SetColor(online ? Skin::Good : unsupported ? Skin::Faint : Skin::Wait);
    onlineDot_->Rectangle().SetPosition({-12 - onlineText_->PreferredWidth(), 0});

    // A closed thread has to be forgotten before LayoutBody, whose Follow would otherwise take up
    // its draft. The badges come after ShowWhatIsRead, so they read the counts once the manager
    // knows what is on show.
    pm_->ForgetClosedThread();
    LayoutBody();
    ShowWhatIsRead();
    ShowBadge(*tabs_[0].badge, tab_ == HubTab::Global ? 0 : store->GlobalUnread, 99);
    ShowBadge(*tabs_[2].badge, store->PmUnread(), 99);
    if (tab_ == HubTab::Global) global_->Refresh(*store);
    if (tab_ == HubTab::Players) players_->Refresh();
    if (tab_ == HubTab::Pm) pm_->Refresh(*store);
    sheets_->Refresh();
}

void HubPanel::ShowNotice(const std::string& text) {
    if (!open_ || text.empty()) return;
    noticeText_->SetText(text);
    noticeBar_->Owner().SetActive(true);
    noticeBar_->Owner().SetSiblingIndex(-1);
    // A second notice replaces the first and starts the 3.5 seconds again.
    noticeUntil_ = Clock::RealSeconds() + NoticeSeconds;
}

void HubPanel::OnSayRejected(const std::string& text) { composer_->TakeBackGlobal(text); }

// The text returns to the draft of the thread it was meant for, even if another is open by now. If
// that thread no longer exists, the text is dropped.
void HubPanel::OnPmRejected(const std::string& target, const std::string& text) {
    if (const auto thread = manager_.Store()->FindThread(target)) composer_->TakeBack(thread->Draft, text);
}

}  // namespace ZoMobile
