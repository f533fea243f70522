#pragma once

#include <array>

#include "ui/window.h"

namespace ZoMobile {

/// What automatic mining and fishing have won: a line for each item, and the last five in a small window
/// below an icon of its own.
class ZoAutoDropResult final : public ZoWindow {
public:
    static std::string ItemName(std::uint32_t itemId);
    /// Says that it went to the bank, unless that was said of it within the last three seconds.
    static void TellOfBank(std::uint32_t itemId);

    ZoAutoDropResult();
    void OnFrame() override;
    void OnDestroyed() override;

private:
    static constexpr std::size_t Entries = 5;

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    void Build(LayoutView& view) override;
    void OnOpened() override;
    void HandleAutoDrop(std::uint8_t type, std::uint32_t value);
    void Add(std::uint32_t itemId);
    void Draw();
    void SetIcon(bool on);
    void BuildIcon();
    void PlaceIcon();
    void PlaceWindow();

    std::array<std::uint32_t, Entries> items_{};
    std::array<Ref<Image>, Entries> slots_;
    std::array<Ref<Sprite>, Entries> empty_;
    bool fishing_ = false;
    Ref<UiRect> icon_;
};

}  // namespace ZoMobile
