/*
 * Declares the board window, which holds the last received page, the filter for the next request
 * and the state of the own entry's dialogs side by side.
 */
#pragma once

#include <optional>

#include "session/owed_answers.h"
#include "session/party/party_board.h"
#include "ui/window.h"

namespace ZoMobile {

/// The party board: twelve entries a page, three filters, and a dialog each for entering oneself or one's
/// party.
class ZoPartyBoardWindow final : public ZoWindow {
public:
    ZoPartyBoardWindow();

private:
    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void OnOpened() override;
    void OnClosed() override;

    void Drop(std::string_view group);
    std::string DropLabel(std::string_view group, int entry);
    void Labels();
    void Query(int page);
    void Listed(std::uint16_t page, int pages, const std::vector<PartyBoardRow>& rows);
    void Render();
    std::string ZoneName(std::uint8_t zone);

    const PartyBoardRow* Selected() const;
    bool IsOwn(const PartyBoardRow& row) const;
    const PartyBoardRow* Mine() const;
    bool InParty() const;
    void Request(const PartyBoardRow* row);
    void AutoEnter();

    void Register(bool change);
    void BuildDialog(LayoutView& view, WindowFrame& dialog);
    void SyncMask();
    void Send(WindowFrame& dialog);

    WindowFrame leader_, solo_;
    PartyBoardFilter filter_;
    // Selected() and Mine() return pointers into this, which the next answer replaces.
    std::vector<PartyBoardRow> rows_;
    OwedAnswers<std::uint16_t> asked_;  ///< pages
    // Pages count from zero. shownPage_ is the page on screen, while filter_.Page may already be
    // ahead; selected_ is -1 without a choice.
    int shownPage_ = 0, pages_ = 1, selected_ = -1, location_ = 0;
    std::string_view openDrop_;
    // Bit i stands for family i, as in a party's row.
    std::uint16_t wantedMask_ = 0;
    bool changing_ = false;
};

}  // namespace ZoMobile
