#pragma once

#include <deque>
#include <set>

#include "ui/window.h"

namespace ZoMobile {

class AchievementsFamily;
struct AchieveDefinition;

/// What stands in place of achievements that have not come yet.
const char* WaitingText(const AchievementsFamily* achievements);

/// Achievements: a summary, five lists, and a banner for each that is completed, also while the window is
/// closed.
class ZoAchieveWindow final : public ZoWindow {
public:
    /// The current client's.
    static void Show();

    ZoAchieveWindow();
    void OnFrame() override;

private:
    static constexpr int SummarySection = 5;
    struct Row {
        std::unique_ptr<LayoutView> view;
        std::uint16_t id = 0;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { Refresh(); }
    void Build(LayoutView& view) override;
    void BuildRow(SceneObject& region);
    void OnOpened() override;

    void Refresh();
    void RefreshSummary(const AchievementsFamily& all);
    void RefreshList();
    /// Tells its height.
    float FillRow(const LayoutPart& row, const AchieveDefinition& definition);
    void Describe(const LayoutPart& part, const AchieveDefinition& definition) const;
    void AskForChallenge(const AchieveDefinition& definition);
    void UpdateBanner();

    std::vector<Row> rows_;
    std::set<std::uint16_t> expanded_;
    int section_ = SummarySection, page_ = 0;
    float nextLoadingRefresh_ = 0;

    std::unique_ptr<LayoutView> banner_;
    std::deque<std::uint16_t> bannerQueue_;
    float bannerUntil_ = 0;
};

}  // namespace ZoMobile
