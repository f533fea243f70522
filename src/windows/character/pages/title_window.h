#pragma once

#include <array>

#include "windows/character/pages/tab_page.h"

namespace ZoMobile {

/// The titles that were earned, of which the player marks one to be seen and one to count. They are chosen by
/// the ids of their achievements.
class ZoTitleWindow final : public ZoCharacterTabPage {
public:
    ZoTitleWindow();
    void OnFrame() override;

private:
    enum Column { Cover, Skill };
    using Choice = std::array<std::uint16_t, 2>;

    void Bind(TarrowOnlineSession& session) override;
    LayoutStyle Prepare(ZoUif::Node& layout) override;
    void Built(LayoutView& view) override;
    void BuildRow(int index);
    void Opened() override;
    void Refresh() override;
    void RefreshDetails();

    /// What the server has.
    Choice Worn() const;
    void ResetPending();
    /// 0 for an empty row.
    std::uint16_t InRow(int row) const;
    std::string TitleName(std::uint16_t achieveId) const;
    void Apply();
    void Remove(Column column);

    std::vector<LayoutPart> rows_;
    std::vector<std::uint16_t> earned_;
    Choice pending_{};
    bool pendingDirty_ = false;
    std::uint16_t selected_ = 0;
    int page_ = 0, explainScroll_ = 0;
    float nextLoadingRefresh_ = 0;
};

}  // namespace ZoMobile
