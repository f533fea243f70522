/*
 * Declares one window whose code is split by subject over two sources. They share the frames, the
 * flags and the message helpers, so a change to these touches both the election and the treasury.
 */
#pragma once

#include "session/owed_answers.h"
#include "ui/widgets/count_prompt.h"
#include "ui/window.h"

namespace ZoMobile {

class KingFamily;

/// The menus of the election official and of the chamberlain, and all that opens from them.
class ZoKingWindow final : public ZoWindow {
public:
    ZoKingWindow();

private:
    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;

    // Menus, boxes and the treasury (king_window.cpp).
    void OpenMenu(const char* npc, const std::string& text, const std::vector<const char*>& entries);
    void ShowSpeaker(const LayoutView& view, const char* npc) const;
    void Say(const std::string& text);
    void MainClick(int entry);
    void Message(const std::string& text);
    void OkBox(const std::string& text);
    // The callback gets the KingFamily of the session that is current when the player agrees.
    void Confirm(const std::string& text, std::function<void(KingFamily&)> yes);
    void Tax(std::uint8_t operation, std::int16_t result, std::uint8_t value);
    void AskTariff(int current);
    // Also switches the element on and aligns it to the top left.
    static void Write(const LayoutPart& part, const char* id, const std::string& text);

    // The election (king_election.cpp).
    void BuildRecommend(LayoutView& view);
    void BuildRegist(LayoutView& view);
    void OpenRecommend();
    void OpenRegist();
    void BoardListResult(std::int16_t result);
    void BoardTextResult(std::int16_t result, const std::string& text);
    void CandidatesChanged();
    void AskForPledge(const std::string& candidate);

    WindowFrame recommend_, board_, regist_, vote_, okbox_, msg_;
    // The names on the board, replaced with each list.
    std::vector<Ref<SceneObject>> boardRows_;
    std::unique_ptr<ZoClientCountPrompt> tariffPrompt_;
    // The first two describe the menu opened last; boardMade_ stays true once the board's layout
    // was built.
    bool treasuryMode_ = false, isKing_ = false, boardMade_ = false;
    OwedAnswers<std::string> votes_;  ///< for whom
};

}  // namespace ZoMobile
