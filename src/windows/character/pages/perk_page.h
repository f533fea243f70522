#pragma once

#include <optional>

#include "ui/layout/layout_view.h"

namespace ZoMobile {

class TarrowOnlineSession;
struct PerkEntry;

/// Those that can be raised, by their index; none without a session.
std::vector<const PerkEntry*> EnabledPerks(const Ref<TarrowOnlineSession>& session);

/// The perks, which lie over the character sheet while they are shown.
class PerkPage {
public:
    static constexpr int Rows = 13;
    /// The layout's own section, with a cover below it and the hint of the reset above.
    static ZoUif::Node Section(std::optional<ZoUif::Node> perks, ZoUif::Area page);

    PerkPage(const LayoutView& page, const Ref<TarrowOnlineSession>& session);

    bool IsOpen() const { return section_.Object()->Active(); }
    void Show(bool show);
    void Refresh();
    void Tick();

private:
    void Raise(int row);
    void Reset();
    void Hint(std::string text, std::optional<float> confirmUntil = {});

    const Ref<TarrowOnlineSession>& session_;
    LayoutPart view_, section_;
    std::vector<LayoutPart> rows_;
    int page_ = 0;
    std::optional<float> confirmUntil_;
};

}  // namespace ZoMobile
