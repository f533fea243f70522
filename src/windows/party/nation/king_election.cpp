/*
 * Runs the election dialogs of ZoKingWindow: nominating, the pledge board and the ballot. The
 * Build methods wire the buttons of a layout, and the Open methods show it with emptied fields.
 * Requests go out through the session's KingFamily, and the answers come back through the
 * listeners that Bind sets up, into the Result methods and CandidatesChanged. A name that was
 * voted for waits in votes_ until its result arrives.
 */
#include <fmt/format.h>

#include "base/text.h"
#include "session/party/king.h"
#include "ui/widgets/art_parts.h"
#include "ui/widgets/long_text.h"
#include "windows/party/nation/king_window.h"

namespace ZoMobile {

namespace {

// Candidates past the eighth are not shown, as the ballot has no slate for them.
constexpr std::size_t Slates = 8;
constexpr int LongestName = 20, LongestPledge = 500;

// Blanks around the text are cut, so a field with nothing but blanks counts as empty, like a
// missing field.
std::string Typed(const LayoutView& view, const char* id) {
    auto* field = view.Get<InputField>(id);
    return field ? std::string(Trimmed(field->Text())) : "";
}

void Empty(const LayoutView& view, const char* id) {
    if (auto* field = view.Get<InputField>(id)) field->SetText("");
}

}  // namespace

void ZoKingWindow::BuildRecommend(LayoutView& view) {
    view.Edit("edit_id", {.limit = LongestName, .letters = LetterSet::Latin});
    for (const char* id : {"btn_cancel", "btn_close"}) view.Click(id, [this] { recommend_.Hide(); });
    view.Click("btn_ok", [this, &view] {
        const std::string name = Typed(view, "edit_id");
        if (name.empty()) return Message("Aday göstereceğin karakterin adını yaz.");
        // The dialog closes only when the request went out; otherwise the typed name stays for
        // another try.
        if (Session() && Session()->King().RequestKingNominate(name)) recommend_.Hide();
    });
}

void ZoKingWindow::OpenRecommend() {
    if (!recommend_.Show()) return;
    const LayoutView& view = *recommend_.View();
    ShowSpeaker(view, "Seçim Görevlisi");
    Write(view, "text_main",
          "İlk 10 klanın liderleri kral adayı gösterebilir. Aday göstermek istediğin karakterin adını yaz.");
    Empty(view, "edit_id");
}

void ZoKingWindow::BuildRegist(LayoutView& view) {
    view.Edit("edit_board", {.limit = LongestPledge, .lines = true});
    if (auto* field = view.Get<InputField>("edit_board"))
        Listen(field->OnChanged, [&view](const std::string& text) {
            // Padded to three digits, which is enough for the limit of 500: 42 letters read "042".
            view.Text("str_textsize", fmt::format("{:03}", TextLength(text)));
        });
    view.Click("btn_close", [this] { regist_.Hide(); });
    view.Click("btn_ok", [this, &view] {
        const std::string pledge = Typed(view, "edit_board");
        if (pledge.empty()) return Message("Vaat metnini yaz.");
        if (Session() && Session()->King().RequestKingBoardWrite(pledge)) regist_.Hide();
    });
}

void ZoKingWindow::OpenRegist() {
    if (!regist_.Show()) return;
    Empty(*regist_.View(), "edit_board");
    // Set by hand, so that the counter is right whether or not emptying the field reports a
    // change.
    regist_.View()->Text("str_textsize", "000");
}

void ZoKingWindow::AskForPledge(const std::string& candidate) {
    if (Session()) Session()->King().RequestKingBoardText(candidate);
}

void ZoKingWindow::BoardListResult(std::int16_t result) {
    if (result != 1) return Message("Vaat panosu şu an kapalı.");
    if (!board_.Show()) return;
    const LayoutView& view = *board_.View();
    // The list is built anew for each answer. boardRows_ is emptied first, since its size serves
    // as the index of the next row below.
    for (const auto& row : std::exchange(boardRows_, {}))
        if (row) row->Destroy();
    // A pledge read earlier stands in the same label as the list's own notice and would otherwise
    // show through the names.
    ShowLongText(view.Get<Label>("str_board"), "");
    const auto& names = Session()->King().KingBoardNames;
    if (auto* list = view.Get<UiRect>("list_board"))
        for (const std::string& name : names) {
            Label& text =
                AddListRow(*list, int(boardRows_.size()), names.size(), {4, 2, list->Width() - 8, 18}, name,
                           {.size = 12, .align = Corner::Left}, false, [this, name] { AskForPledge(name); });
            // The label's parent is kept, as the later calls must hide or destroy the row and not
            // just its text.
            boardRows_.push_back(text.Owner().Parent());
        }
    if (names.empty()) Write(view, "str_board", "Panoda henüz vaat yok.");
}

void ZoKingWindow::BoardTextResult(std::int16_t result, const std::string& text) {
    if (result != 1) return Message("Bu adayın vaadi yok.");
    // A pledge asked for from the ballot opens in a box, so that the ballot stays as it is. The
    // box also serves when the board was never built or cannot be shown.
    if (vote_.Visible() || !boardMade_ || !board_.Show()) return OkBox(text);
    // The text takes the place of the names. They come back with the next BoardListResult.
    for (const auto& row : boardRows_)
        if (row) row->SetActive(false);
    Write(*board_.View(), "str_board", text);
}

void ZoKingWindow::CandidatesChanged() {
    const auto& candidates = Session()->King().KingCandidates;
    // With the ballot already open, an empty list goes on and clears the slates instead.
    if (candidates.empty() && !vote_.Visible()) return Message("Şu an seçim dönemi değil ya da aday yok.");
    if (!vote_.Show()) return;
    for (std::size_t i = 0; i < Slates; ++i) {
        const LayoutPart slate = vote_.View()->Part("grp_slate_" + std::to_string(i));
        // With three candidates, slates 0 to 2 are shown and 3 to 7 hidden, including those left
        // from a longer list.
        if (slate.Object()) slate.Object()->SetActive(i < candidates.size());
        if (i >= candidates.size()) continue;
        const std::string &name = candidates[i].Name, &clan = candidates[i].Clan;
        slate.Text("str_num", std::to_string(candidates[i].Index));
        slate.Text("str_name", clan.empty() ? name : name + " [" + clan + "]");
        // The buttons keep copies of the name, because the session's list may change before they
        // are tapped.
        slate.Click("btn_pledge", [this, name = name] { AskForPledge(name); });
        slate.Click("btn_vote", [this, name = name] {
            Confirm(name + " adayına oy vermek istiyor musun?", [this, name](KingFamily& king) {
                // Noted only when the request was sent, since each entry stands for an answer
                // still to come. The result does not name the candidate.
                if (king.RequestKingVote(name)) votes_.Add(name);
            });
        });
    }
}

}  // namespace ZoMobile
