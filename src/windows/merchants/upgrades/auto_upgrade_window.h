#pragma once

#include <array>

#include "session/items/auto_drop.h"
#include "session/one_request.h"
#include "session/owed_answers.h"
#include "ui/window.h"

namespace ZoMobile {

/// Upgrades everything in the bag that a scroll fits, one item after the other. The server grants it, and an
/// icon beside the state bar opens it.
class ZoAutoUpgradeWindow final : public ZoWindow {
public:
    ZoAutoUpgradeWindow();
    void OnFrame() override;
    void OnDestroyed() override;

private:
    /// A scroll button has a picture of its own size for each state.
    struct NativeButton {
        struct State {
            Ref<Sprite> sprite;
            Place place;
        };
        Ref<Image> frame;
        std::array<State, 4> states;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    void Build(LayoutView& view) override;
    void OnOpened() override;
    void OnClosed() override { StopRun(); }

    // What is chosen and shown (auto_upgrade_window.cpp).
    void BuildNativeButtons(LayoutView& view);
    void SetIcon(bool on);
    void PlaceIcon();
    void IconTapped();
    void Click(const std::string& id);
    void RefreshSelection();
    void SetLocked(bool locked);
    void ShowCounters();
    void CountFromZero(int total);
    void ShowItem(const char* id, std::uint32_t item);
    void HideResult();
    void ShowBusy(bool busy);
    static std::uint32_t ScrollItem(int scroll);
    static std::uint32_t HelperItem(int helper);

    // The run (auto_upgrade_run.cpp).
    bool HasItem(std::uint32_t item) const;
    std::string Objection() const;
    void StartRun();
    void HandleList(std::uint8_t rate, const std::vector<AutoUpgradeItem>& items);
    void HandleResult(std::uint8_t code, std::uint32_t value);
    Routine Run(std::vector<AutoUpgradeItem> items, std::uint8_t scroll, bool fast);
    void StopRun();

    /// What a list was asked for with.
    struct Order {
        int run;
        std::uint8_t scroll;
        bool fast;
    };

    static constexpr std::uint8_t ReverseType = 6, Town = 21;
    std::uint8_t scroll_ = 0, helper_ = 0, fastRate_ = 0, lastResult_ = 0;
    bool fast_ = false, running_ = false, locked_ = false;
    int run_ = 0;  ///< changes when one is stopped, also before it has begun
    OneRequest start_;
    OwedAnswers<Order> orders_;
    int upgrade_ = 0, firstCounted_ = 1;  ///< over all runs
    OwedAnswers<int> upgrades_;
    int total_ = 0, fails_ = 0, successes_ = 0;
    std::int64_t coins_ = 0;
    RoutineRunner::Handle loop_;

    Ref<UiRect> icon_;
    std::array<NativeButton, 4> natives_;
    std::array<Ref<SceneObject>, 2> animations_;
};

}  // namespace ZoMobile
