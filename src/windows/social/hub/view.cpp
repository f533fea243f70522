/*
 * Ties the hub's panel to its manager and to what the player sees. Each frame decides whether the
 * hub may be shown, and the static entries refuse while it may not. The panel is made on the first
 * opening, so events that come earlier find none and are passed over.
 */
#include "windows/social/hub/view.h"

#include "base/text.h"
#include "login/loading/loading_screen.h"
#include "windows/social/hub/screen/panel.h"

namespace ZoMobile {

// Both stand here because the header just declares HubPanel, and unique_ptr needs the whole type
// to delete it.
SocialHubView::SocialHubView() = default;
SocialHubView::~SocialHubView() = default;

void SocialHubView::OnCreated() {
    current = this;
    manager_ = Owner().Get<SocialHubManager>();
    if (!manager_) return;
    // The panel is looked up when the event comes, not when listening starts, as it may not exist
    // yet.
    auto toPanel = [this](auto& event, auto handler) {
        Listen(event, [this, handler](const auto&... args) {
            if (panel_) std::invoke(handler, *panel_, args...);
        });
    };
    toPanel(manager_->Changed, &HubPanel::Refresh);
    toPanel(manager_->Notice, &HubPanel::ShowNotice);
    toPanel(manager_->SayRejected, &HubPanel::OnSayRejected);
    toPanel(manager_->PmRejected, &HubPanel::OnPmRejected);
}

void SocialHubView::OnDestroyed() { panel_ = nullptr; }

void SocialHubView::OnFrame() {
    const bool shown = manager_ && manager_->InWorld() && !ZoLoadingScreen::Visible();
    // exchange gives the state of the last frame, so the panel collapses once, on the frame where
    // the hub goes out of sight.
    if (std::exchange(shown_, shown) && !shown && panel_) panel_->Collapse();
    if (shown && panel_) panel_->Tick();
}

HubPanel& SocialHubView::Panel() {
    // Needs manager_; the callers make sure of it through Available.
    if (!panel_) InOwnWorld([this] { panel_ = std::make_unique<HubPanel>(Owner(), *manager_); });
    return *panel_;
}

bool SocialHubView::Available() { return HubStore() != nullptr; }

SocialHubStore* SocialHubView::HubStore() {
    return current && current->shown_ && current->manager_ ? current->manager_->Store() : nullptr;
}

bool SocialHubView::OpenPm(std::string_view name) {
    if (!Available() || IsBlank(name)) return false;
    current->Panel().OpenThread(std::string(name));
    return true;
}

bool SocialHubView::OpenInbox() {
    if (!Available()) return false;
    current->Panel().OpenInbox();
    return true;
}

}  // namespace ZoMobile
