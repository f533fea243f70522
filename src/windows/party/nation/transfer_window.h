#pragma once

#include "session/self/names.h"
#include "ui/window.h"

namespace ZoMobile {

/// Moves all characters of the account to the other nation, each with a new race, face and hair.
class ZoNationTransferWindow final : public ZoWindow {
public:
    static std::uint8_t CycleRace(std::uint8_t race, std::uint8_t nation, int step);
    static const char* RaceName(std::uint8_t race);

    ZoNationTransferWindow();

private:
    using Character = NamesFamily::NationTransferChar;

    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void Refresh();
    void Step(std::size_t row, std::string_view what, int step);
    void Confirm();
    void Result(std::uint8_t code, bool war);

    std::vector<Character> original_, edit_;
};

}  // namespace ZoMobile
