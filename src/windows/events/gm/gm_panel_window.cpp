/*
 * Builds the GM panel out of the achievements layout, and handles its HUD button, content download
 * and status line. Bind resets what belonged to the former session, and OnFrame asks the new one
 * for the panel's state until a request goes out. Once the server offers the panel, the layout is
 * built and the button with it. The first press fetches the content and then calls Toggle again,
 * which shows the frame and draws or requests the menu.
 */
#include "windows/events/gm/gm_panel_window.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "content/patch_downloader.h"
#include "ui/hud_place.h"
#include "ui/taskbar.h"
#include "windows/events/event_parts.h"
#include "windows/events/gm/gm_shot_viewer.h"

namespace ZoMobile {

ZoGmPanelWindow::ZoGmPanelWindow()
    : frame_({.resource = "UI/ZO/fh_re_achieve", .tag = "ZOMOBILE_GMPANEL_UIF"},
             [this](LayoutView& view) { Build(view); }) {}

void ZoGmPanelWindow::Bind(TarrowOnlineSession& session) {
    // Makes OnFrame ask again, now in the new session.
    requested_ = false;
    sent_.Clear();
    current_.reset();
    nav_.clear();
    GmPanelFamily& panel = session.GmPanel();
    auto changed = [this] {
        // The result is dropped: the call has the layout built, and with it the button, without
        // which the panel could not be opened.
        if (Panel().GmPanelAvailable()) frame_.View();
        if (Visible() && EventsMode()) Refresh();
    };
    Listen(panel.OnGmPanelChanged, changed);
    Listen(panel.OnGmPanelResult, [this](std::uint8_t, bool success, const std::string& message) {
        ShowStatus((success ? "Gonderildi: " : "Basarisiz: ") + message);
    });
    Listen(panel.OnGmPanelMenu, [this] { MenuChanged(); });
    Listen(panel.OnGmPanelPage, [this](const GmPanelPage& page) { PageArrived(page); });
    Listen(panel.OnGmPanelActionResult,
           [this](std::uint8_t status, std::uint32_t token, const std::string& message) {
               ActionResult(status, token, message);
           });
    Listen(panel.OnGmPanelScreenshot,
           [this](std::uint32_t, const std::string& player, const std::string& address) {
               ScreenshotReady(player, address);
           });
}

void ZoGmPanelWindow::OnDestroyed() {
    // The button stands beside the layout under the same parent, so it does not go away with the
    // layout.
    if (button_) button_->Owner().Destroy();
}

void ZoGmPanelWindow::OnFrame() {
    // Stays false while the request can't be sent, so it is tried again on the next frame.
    if (!requested_ && Session()) requested_ = Panel().RequestGmPanelState();
    if (!button_) return;
    const bool available = Session() && Panel().GmPanelAvailable();
    button_->Owner().SetActive(available);
    if (!Visible()) return;
    // The server may withdraw the panel while it is open.
    if (!available) return Hide();
    if (status_ && Clock::UnscaledTime() >= statusUntil_) status_->SetText("");
    // An open screenshot is closed first, and the panel with the next press.
    if (BackPressed(*this)) shot_ && shot_->Shown() ? shot_->CloseShot() : frame_.Hide();
}

void ZoGmPanelWindow::Build(LayoutView& view) {
    view.Object()->SetName("GmPanel");
    // Placed under the layout's parent, so it stays visible while the panel is hidden.
    button_ =
        CopyButton(view, "btn_Section_0", *view.Object()->Parent(), "GmPanelButton", [this] { Toggle(); });
    if (button_) {
        button_->SetPlace(Place::At(Corner::Top, {0, -6}, button_->Size()));
        button_->SetScale(1.2f);
        StandOnHud(*button_, HudPlace::GmButton);
        SetCaption(button_.Get(), "GM");
    }
    // The button is finished by now. An error in the rest is logged and leaves it working, though
    // parts of the panel may be missing.
    try {
        Decorate(view);
    } catch (const std::exception& error) {
        Log::Error("ZOMOBILE_GMPANEL_BUILD: {}", error.what());
    }
}

void ZoGmPanelWindow::Decorate(LayoutView& view) {
    view.Active("Base_Summary", false);
    view.Active("Base_Achieve", true);
    // A heading that the layout spells out is that of the achievements.
    if (SceneObject* heading = view.Object()->Child("String")) heading->SetActive(false);
    view.Click("btn_exit", [this] { Hide(); });
    view.Click("btn_left", [this] { Turn(-1); });
    view.Click("btn_right", [this] { Turn(1); });
    view.Click("btn_page", [this] { Search(); });
    for (int tab = 0; tab <= BackTab; ++tab)
        view.Click("btn_Section_" + std::to_string(tab), [this, tab] { TabPressed(tab); });
    for (int i = 0; i < Categories; ++i) {
        const std::string id = "str_Category_" + std::to_string(i);
        if (auto* label = view.Get<Label>(id)) {
            label->SetAlign(Corner::Left);
            // The first one is a heading for the achievements, and as wide as the page.
            const Rect own = view.RectOr(id, {}),
                       next = view.RectOr("str_Category_" + std::to_string(i + 1), own);
            if (next.y == own.y && next.x > own.x)
                label->Rectangle().SetWidth(std::min(own.width, next.x - own.x - 6));
        }
        view.Click(id, [this, i] {
            // The layout may have more labels than the server has categories.
            if (i >= int(Panel().GmPanelCategories().size())) return;
            category_ = i;
            SelectTab(0);
        });
    }
    title_ = &AddLabel(view.Root(), "gm_title", Place::TopLeft(376, 20, 590, 20), "",
                       {.size = 24, .color = {1, 0.92f, 0.7f, 1}, .align = Corner::Left, .wrap = false});
    status_ = &AddLabel(view.Root(), "gm_status", Place::TopLeft(380, 578, 640, 20), "",
                        {.size = 20, .color = {1, 0.85f, 0.45f, 1}, .align = Corner::Left, .wrap = false});
    // Without this node search_ stays null, and Search sends an empty text.
    if (SceneObject* node = view.Element("edit_page")) {
        search_ = &MakeField(*node, "gm_search_text", {.size = 13, .align = Corner::Left, .wrap = false},
                             {.limit = 21});
        Listen(search_->OnEnded, [this](const std::string&) { Search(); });
    }
    SceneObject* region = view.Element("area_region");
    if (!region) return;
    region->GetOrAdd<Clip>();
    for (int i = 0; i < PerPage; ++i) {
        // A row that fails stays null while the others are still made, so code that uses rows_
        // checks each pointer before drawing.
        try {
            rows_[i] = std::make_unique<GmRow>(view, *region, [this, i] { RowButton(i); });
        } catch (const DataError& error) {
            Log::Warn("ZOMOBILE_GMPANEL_ROW_UIF: {}", error.what());
        }
    }
}

void ZoGmPanelWindow::Hide() {
    frame_.Hide();
    if (shot_) shot_->ReleaseShot();
}

void ZoGmPanelWindow::Toggle() {
    if (!Session() || !frame_.View()) return;
    if (Visible()) return Hide();
    if (!gmContentReady_) {
        // This press opens nothing yet: PrepareContent calls Toggle again when the content is
        // there. Presses during the download are ignored.
        if (!gmContentLoading_) Start(PrepareContent());
        return;
    }
    frame_.Show();
    if (button_) button_->Owner().SetSiblingIndex(-1);
    Panel().RequestGmPanelState();
    // The frame must be shown before this, because MenuChanged returns early on a hidden panel. A
    // menu still to come is drawn by the OnGmPanelMenu listener.
    Panel().GmPanelMenuLoaded() ? MenuChanged() : void(Panel().RequestGmPanelMenu());
}

Routine ZoGmPanelWindow::PrepareContent() {
    gmContentLoading_ = true;
    // Stays true without a remote version, when there is nothing to download and the panel opens
    // right away.
    bool ready = true;
    std::string error;
    if (auto& downloader = ZoPatchDownloader::Instance(); downloader.RemoteVersion())
        co_await downloader.EnsureOnDemand(
            "res_gmpanel_",
            [this](float share) {
                // The button serves as the progress display: a share of 0.42 reads "GM %42".
                SetCaption(button_.Get(), "GM %" + std::to_string(RoundToInt(share * 100)));
            },
            [&](bool success, const std::string& why) {
                ready = success;
                error = why;
            });
    SetCaption(button_.Get(), "GM");
    gmContentLoading_ = false;
    // Set before Toggle, which would otherwise start the preparation again. After a failure it
    // stays false, so the next press makes another attempt.
    gmContentReady_ = ready;
    if (ready) co_return Toggle();
    ShowStatus("GM paketi indirilemedi: " + error);
    ZoTaskbar::Notify("GM paketi indirilemedi: " + error);
}

void ZoGmPanelWindow::ShowStatus(const std::string& text) {
    constexpr float readingTime = 6;
    // Before the layout has its status line, the text goes to the taskbar.
    if (!status_) return ZoTaskbar::Notify(text);
    status_->SetText(text);
    // Unscaled time, so the message lasts six seconds whatever the game's time scale; OnFrame
    // clears it.
    statusUntil_ = Clock::UnscaledTime() + readingTime;
}

void ZoGmPanelWindow::ScreenshotReady(const std::string& player, const std::string& address) {
    if (address.empty() || !frame_.View()) return;
    // Made for the first screenshot and reused for later ones.
    if (!shot_) shot_ = &GmShotViewer::Make(Owner(), *frame_.View()->Object());
    shot_->Show(player, address);
}

}  // namespace ZoMobile
