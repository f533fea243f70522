#pragma once

#include <optional>

#include "windows/character/pages/tab_page.h"

namespace ZoMobile {

class ClanActions;
class ClanFamily;
class ClanPointPanels;
struct ClanMemberInfo;

/// The clan's page of the character window: who it is, and its roster. What can be done with members stands
/// in ClanActions, donations in ClanPointPanels.
class ZoClanWindow final : public ZoCharacterTabPage {
public:
    /// The current client's.
    static void Show() { ZoCharacterTabPage::Show<ZoClanWindow>(); }
    void Toggle();

    /// Null without a session, and for a character without a clan.
    ClanFamily* OwnClan() const;
    /// Null when nobody is selected.
    const ClanMemberInfo* SelectedMemberInfo() const;
    /// How the page and its dialogs are drawn.
    static LayoutStyle Style(int smallestFont);

    ZoClanWindow();
    ~ZoClanWindow() override;
    void OnFrame() override;

private:
    static constexpr int RowCount = 5;

    void Bind(TarrowOnlineSession& session) override;
    LayoutStyle Prepare(ZoUif::Node& layout) override;
    void Built(LayoutView& view) override;
    void BindButton(Button& button);
    void Opened() override { RequestFreshData(); }
    void Left(bool forOtherPage) override;
    void RequestFreshData();
    void Refresh() override;
    void RefreshRow(int row);
    std::span<const ClanMemberInfo> Members() const;

    std::unique_ptr<ClanActions> actions_;
    std::unique_ptr<ClanPointPanels> points_;
    std::vector<LayoutPart> rows_;
    Ref<Sprite> rowSprites_[RowCount];  ///< while they are not selected
    int rosterPage_ = 0;
    std::optional<std::string> selected_;  ///< by name, since a roster may come in another order
};

/// Gives the buttons of the lists' scroll bars these ids.
inline constexpr const char *PageBack = "page_back", *PageOn = "page_on";
void NamePagingButtons(ZoUif::Node& node);

}  // namespace ZoMobile
