#pragma once

#include <memory>

#include "core/session_follower.h"

namespace ZoMobile {

inline namespace Engine {
class UiRect;
}
class LayoutView;

/// How many were killed in a row, for three seconds.
class ZoKillStreakBanner final : public SessionFollower {
public:
    /// That of the current client.
    static void HideNow();

    ZoKillStreakBanner();
    ~ZoKillStreakBanner() override;
    void OnCreated() override;
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Show(std::uint32_t count, const std::string& name, std::uint8_t nation);
    void Hide();

    std::unique_ptr<LayoutView> view_;
    std::uint32_t lastKillCount_ = 0;
    float hideAt_ = 0;
};

/// The same for kills that the player has helped with.
class ZoAssistCountBanner final : public SessionFollower {
public:
    ZoAssistCountBanner();
    ~ZoAssistCountBanner() override;
    /// While the current client's is seen; else null.
    static const UiRect* Seen();
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    bool Build();
    void Show(std::uint32_t count, std::uint8_t grade);

    std::unique_ptr<LayoutView> view_;
    float hideAt_ = 0;
};

}  // namespace ZoMobile
