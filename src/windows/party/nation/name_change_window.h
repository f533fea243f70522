#pragma once

#include "ui/window.h"

namespace ZoMobile {

/// Renames the own character or clan: a name is typed, confirmed, and answered by the server.
class ZoNameChangeWindow final : public ZoWindow {
public:
    static bool IsScroll(std::uint32_t itemId);
    /// For the current client; false when the item is no renaming scroll.
    static bool OpenForItem(std::uint32_t itemId);

    ZoNameChangeWindow();

private:
    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void OpenFor(bool clan);
    void Ask();
    void Answer(bool yes);
    void NameResult(std::uint8_t code, const std::string& name);
    void ClanResult(std::uint8_t code, const std::string& name);
    void Message(const std::string& text);

    WindowFrame check_, result_;
    bool clanMode_ = false;
    std::string pendingName_;
};

}  // namespace ZoMobile
