#pragma once

#include <memory>

#include "core/session_follower.h"
#include "ui/hud_parts.h"
#include "ui/layout/layout_view.h"

namespace ZoMobile {

/// A page of the character window. It is made from its layout when it is first opened.
class ZoCharacterTabPage : public SessionFollower {
public:
    /// The current client's.
    template <class Page>
    static void Show() {
        if (Page* page = HudParts::Current<Page>()) page->Open();
    }
    void Open();
    /// The window is open, and shows this page.
    bool PageOpen() const { return view_ && view_->Object() && view_->Object()->ActiveInHierarchy(); }

protected:
    struct Source {
        std::string resource, name;
        std::string_view activeTab, tag = "ZOMOBILE_TAB_UIF";
    };
    explicit ZoCharacterTabPage(Source source) : source_(std::move(source)) {}

    /// Changes the layout before it is built, and tells its style.
    virtual LayoutStyle Prepare(ZoUif::Node& /*layout*/) { return {}; }
    /// Once; the tabs and "btn_close" work already.
    virtual void Built(LayoutView& view) = 0;
    /// On every opening, before Refresh.
    virtual void Opened() = 0;
    virtual void Refresh() = 0;
    /// Another page is shown in its place, or the window was closed.
    virtual void Left(bool /*forOtherPage*/) {}

    /// Null until the page was opened.
    LayoutView* View() const { return view_.get(); }
    void RefreshIfOpen() {
        if (PageOpen()) Refresh();
    }
    void Unbind() override { RefreshIfOpen(); }

private:
    Source source_;
    std::unique_ptr<LayoutView> view_;
};

}  // namespace ZoMobile
