/*
 * Opens a page in the character window's shared panel, building its view on the first opening and
 * reusing it afterwards. Each opening shows the page, then calls Opened and Refresh in that order.
 */
#include "windows/character/pages/tab_page.h"

#include "windows/character/character_window.h"

namespace ZoMobile {

void ZoCharacterTabPage::Open() {
    auto* window = HudParts::Current<ZoCharacterStateWindow>();
    UiRect* panel = window ? window->SharedPanel() : nullptr;
    if (!panel) return;
    if (!view_) {
        try {
            ZoUif::Node layout = ZoUif::Open(source_.resource);
            const LayoutStyle style = Prepare(layout);
            view_ = std::make_unique<LayoutView>(layout, *panel, style);
        } catch (const DataError& error) {
            // The view stays null, so the next opening tries again.
            return Log::Warn("{}: {}", source_.tag, error.what());
        }
        view_->Object()->SetName(source_.name);
        view_->Root().SetPlace(Place::TopLeft({0, 0}, view_->Root().Size()));
        ZoCharacterStateWindow::WireTabs(*view_, source_.activeTab);
        view_->Click(source_.activeTab, [] {});
        Built(*view_);
        // A null page means that the window was closed, which Left is told as false.
        Listen(window->PageShown, [this](const UiRect* page) {
            if (page != &view_->Root()) Left(page != nullptr);
        });
    }
    window->ShowPage(view_->Root());
    Opened();
    Refresh();
}

}  // namespace ZoMobile
