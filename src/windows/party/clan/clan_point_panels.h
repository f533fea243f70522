#pragma once

#include <memory>
#include <optional>

#include "ui/layout/layout_view.h"

namespace ZoMobile {

class ZoClanWindow;

/// The panels over the clan's page that are about national points: giving some, who gave how many, and how
/// the clan collects them. One is open at a time.
class ClanPointPanels {
public:
    explicit ClanPointPanels(ZoClanWindow& window) : window_(window) {}

    void StandOn(const LayoutView& page) { page_ = &page.Root(); }
    void OpenDonationPanel();
    void OpenPointShowPanel();
    void Close();
    /// The clan's data have changed.
    void Refresh();
    void DonationEnded(std::uint32_t amount, bool confirmed);

private:
    struct Source;
    bool Begin(const Source& source);
    void Click(const std::string& id);
    void OpenDonationList();
    void OpenPointMethodPanel();
    void ConfirmDonation();
    void Status(std::string text) const;
    std::uint8_t Method() const;

    ZoClanWindow& window_;
    Ref<UiRect> page_;
    Ref<SceneObject> modal_;
    std::unique_ptr<LayoutView> panel_;
    Ref<Label> status_;
    bool choosingMethod_ = false;
    std::optional<std::uint8_t> chosenMethod_;  ///< by the player; until then the clan's is shown
    std::uint32_t armed_ = 0;                   ///< by a first press of "save"
    int listPage_ = 0;
};

}  // namespace ZoMobile
