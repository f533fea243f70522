#pragma once

#include <set>

#include "core/session_follower.h"
#include "ui/layout/layout_view.h"

namespace ZoMobile {

/// The running quests and their goals, small, at the upper right of the screen.
class ZoQuestTipsBox final : public SessionFollower {
public:
    /// The current client's is seen again, if the player has closed it.
    static void Reopen();

    void OnFrame() override;
    void OnDestroyed() override { view_ = nullptr; }

private:
    struct Line {
        std::uint16_t quest;
        bool title;
        std::string text;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { dirty_ = true; }
    bool Build();
    void PutAtStoredPlace(UiRect& root);
    void Click(const std::string& id);
    void RefreshAtOnce() { dirty_ = true, nextRefresh_ = 0; }
    void Refresh();
    std::vector<Line> LinesOf(const std::vector<std::uint16_t>& quests) const;
    int QuestsPerPage(const std::vector<std::uint16_t>& quests) const;
    float HeightOf(std::size_t lines) const;
    void Fill(SceneObject& row, const Line& line);

    std::unique_ptr<LayoutView> view_;
    Ref<UiRect> pattern_, pageBar_, background_;
    std::vector<Ref<SceneObject>> rows_;
    Vec2 rootSize_{0}, pageBarAt_{0};
    float backgroundHeight_ = 0;
    Color titleColor_{1};

    std::set<std::uint16_t> folded_;
    int page_ = 0, perPage_ = 0;
    bool minimized_ = false, closed_ = false, dirty_ = true;
    float nextRefresh_ = 0;
};

}  // namespace ZoMobile
