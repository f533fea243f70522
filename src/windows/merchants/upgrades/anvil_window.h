#pragma once

#include "core/session_follower.h"
#include "session/merchants/anvil.h"
#include "session/owed_answers.h"
#include "windows/merchants/upgrades/anvil_panel.h"

namespace ZoMobile {

class PlayerController;

/// Upgrades at the anvil. The window collects item and scrolls and asks; chance, fee and outcome are the
/// server's.
class ZoAnvilWindow final : public SessionFollower {
public:
    static bool IsUpgradeMaterial(std::uint32_t item);
    /// It cannot be upgraded itself.
    static bool IsMaterial(std::uint32_t item);

    ZoAnvilWindow();
    bool Visible() const { return panel_->Frame().Visible(); }
    void Close();
    void OnFrame() override;

private:
    /// Bag positions with what lay there: what a chance or a question was about.
    struct Offer {
        AnvilFamily::Positions positions{};
        std::array<std::uint32_t, 10> items{};
        friend bool operator==(const Offer&, const Offer&) = default;
    };
    /// The show while the server decides.
    struct Animation {
        float start = 0;
        int shown = -1, resultStep = -1;
        std::optional<std::uint8_t> result{};  ///< came early, and waits for its moment
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { Close(); }
    AnvilPanel::Hands Hands();
    void Open(std::uint16_t npcId);
    void Show(AnvilPanel& panel);
    void ShowUpgrade(bool accessories);
    void Run(AnvilPanel::Command command);
    void Render();
    void Say(std::string status);
    /// Nobody asked for it: an outcome can be read first.
    void Hint(std::string status);
    void Log(const std::string& what) const;
    bool ShowingUpgrade() const { return panel_ != &choice_; }
    bool Ring() const { return panel_ == &accessory_; }
    ZoInventory& Inventory() const;

    // What lies on the anvil (anvil_selection.cpp).
    int MaxMaterial() const { return Ring() ? 2 : 9; }
    bool Complete() const { return selected_[0] >= 0 && selected_[1] >= 0; }
    ZoItemSlot Placed(std::size_t place) const;
    Offer CurrentOffer() const;
    void ToggleBag(int position);
    void Drop(int position, int from, std::optional<int> to);
    void Compact();
    void ForgetRate();
    void RefreshPreview();
    void ClearSelection();
    void PruneSelection();
    void InventoryChanged();

    // Asking the server (anvil_requests.cpp).
    void Preview();
    void SetRate(std::uint32_t percent, std::uint32_t cost);
    void AskConfirm();
    bool Confirming() const { return !confirming_.expired(); }
    void SendUpgrade(const Offer& asked);
    void ShowResult(std::uint8_t result);
    void TellResult(std::uint8_t result);
    void ApplyResult(std::uint8_t result);
    void TickAnim();
    void TickRing();
    void StopAnim();

    AnvilPanel choice_, item_, accessory_;
    AnvilPanel* panel_ = &choice_;
    AnvilPanel::Texts texts_;
    std::uint16_t npcId_ = 0;
    Ref<PlayerController> player_;
    Vec3 openedAt_{0};

    AnvilPanel::Selection selected_;
    std::array<ZoItemSlot, 10> remembered_;
    std::uint32_t lastCost_ = 0, resultPreview_ = 0;
    std::optional<Offer> previewed_;  ///< its chance is awaited
    OwedAnswers<Offer> previews_;     ///< also those that nobody waits for any more
    float previewAt_ = -1, previewDeadline_ = 0, holdStatusUntil_ = 0;
    /// What the open question is about. It goes with the question, however that is closed.
    std::weak_ptr<const Offer> confirming_;
    bool waiting_ = false;
    std::uint32_t upgrading_ = 0;  ///< the item, also while the player is elsewhere
    std::optional<Animation> animation_;
};

}  // namespace ZoMobile
