/*
 * Drives the two menus that share one set of five buttons, one for the election and one for the
 * treasury, and the boxes that answer them. An event from KingFamily sets treasuryMode_ and
 * isKing_ and fills the menu; MainClick reads these flags to decide what a button means. Most
 * steps send a request, and its answer comes back through a listener from Bind as a message, a box
 * or another dialog. Steps that need a yes go through Confirm.
 */
#include "windows/party/nation/king_window.h"

#include "base/log.h"
#include "base/numbers.h"
#include "session/entry/heartbeat.h"
#include "session/party/king.h"
#include "session/self/self.h"
#include "ui/information/information_box.h"
#include "ui/widgets/long_text.h"
#include "ui/widgets/questions.h"
#include "windows/party/nation/king_words.h"

namespace ZoMobile {

namespace {

// The server's tariff runs from 0 to 10, and the player sees it with BaseRate added: 5 is shown as
// 15 percent.
constexpr int MenuEntries = 5, HighestTariff = 10, BaseRate = 10;

WindowLayout FrameOf(const char* layout, int order) {
    return {.resource = std::string("UI/ZO/") + layout,
            .order = order,
            .maxScale = 1.2f,
            .touchScale = 1.7f,
            .tag = "ZOMOBILE_KING_UIF"};
}

// The frame is captured by reference, as it is still being constructed when its own member
// initialiser calls this. The buttons are copied, because the list is gone by the time the layout
// is built.
std::function<void(LayoutView&)> ClosedBy(WindowFrame& frame, std::vector<const char*> buttons) {
    return [&frame, buttons](LayoutView& view) {
        for (const char* id : buttons) view.Click(id, [&frame] { frame.Hide(); });
    };
}

std::string Coins(std::uint32_t amount) { return Grouped(amount, NumberStyle::Turkish) + " Gildra"; }

}  // namespace

ZoKingWindow::ZoKingWindow()
    : ZoWindow(FrameOf("re_king_electionmain", 1)),
      recommend_(FrameOf("re_king_memberrecommend", 2), [this](LayoutView& view) { BuildRecommend(view); }),
      board_(FrameOf("re_king_electionboard", 2),
             [this](LayoutView& view) {
                 view.Click("btn_close", [this] { board_.Hide(); });
                 view.Click("btn_ok", [this] { OpenRegist(); });
                 // Tells BoardTextResult that there is a board to write on.
                 boardMade_ = true;
             }),
      regist_(FrameOf("re_king_electionregist", 3), [this](LayoutView& view) { BuildRegist(view); }),
      vote_(FrameOf("re_king_election_vote", 2), ClosedBy(vote_, {"btn_close"})),
      okbox_(FrameOf("re_king_election_okbox", 4), ClosedBy(okbox_, {"btn_ok"})),
      msg_(FrameOf("re_msgboxok_king", 7), ClosedBy(msg_, {"btn_ok", "btn_close"})) {}

void ZoKingWindow::Bind(TarrowOnlineSession& session) {
    KingFamily& king = session.King();
    // Votes still owed by an earlier session would be paired with the results of this one.
    votes_.Clear();
    Listen(king.OnKingNpcOpened, [this](const std::string& name) {
        // Set before the menu opens, since the same buttons mean something else in the treasury.
        treasuryMode_ = false;
        OpenMenu("Seçim Görevlisi",
                 name.empty()
                     ? "Ulusumuzun henüz bir kralı yok. Seçim takvimini buradan öğrenebilirsin."
                     : "Ulusumuzun kralı " + name + ". Seçimle ilgili işlemleri buradan yapabilirsin.",
                 {"Seçim Tarihi", "Aday Göster", "Vaat Panosu", "Oy Ver", "Adaylıktan Çekil"});
    });
    // The two amounts depend on the role. For the king, role 1, they are the collected tribute and
    // the treasury; for others the first is the treasury and the second is not used.
    Listen(king.OnKingTreasuryOpened, [this](std::uint16_t role, std::uint32_t first, std::uint32_t second) {
        treasuryMode_ = true;
        isKing_ = role == 1;
        if (isKing_)
            OpenMenu("Baş Mabeyinci",
                     "Majesteleri, toplanan haraç " + Coins(first) + ", ulusal hazine " + Coins(second) + ".",
                     {"Vergiyi Topla", "Vergi Oranı", "Kral Asası"});
        else
            OpenMenu("Baş Mabeyinci",
                     "Ulusal hazine " + Coins(first) + ". Hazine işlemlerini yalnız kral yapabilir.", {});
    });
    Listen(king.OnKingSchedule, [this](auto... date) {
        // The date is written into the menu itself, so it is dropped when the menu has been closed
        // in the meantime.
        if (Visible()) Say(KingWords::Schedule(date...));
    });
    Listen(king.OnKingNominateResult, [this](int result) { Message(KingWords::Nomination(result)); });
    Listen(king.OnKingBoardWriteResult, [this](int result) { Message(KingWords::Pledge(result)); });
    Listen(king.OnKingBoardListResult, [this](std::int16_t result) { BoardListResult(result); });
    Listen(king.OnKingBoardTextResult,
           [this](std::int16_t result, const std::string& text) { BoardTextResult(result, text); });
    Listen(king.OnKingCandidatesChanged, [this] { CandidatesChanged(); });
    Listen(king.OnKingVoteResult, [this](int result) {
        // The result carries only a number; the name comes from the votes that were sent. Without
        // a match the name is empty.
        const auto candidate = votes_.Take(Session()->Heartbeat().AnsweredBefore());
        Message(KingWords::Vote(result, candidate.value_or("")));
    });
    Listen(king.OnKingResignResult, [this](int result) { Message(KingWords::Resignation(result)); });
    Listen(king.OnKingImpeachmentUi,
           [this](int kind, int result) { Message(KingWords::Impeachment(kind, result)); });
    Listen(king.OnKingTax, [this](auto... answer) { Tax(answer...); });
    Listen(king.OnKingEventResult,
           [this](int command, int result) { Message(KingWords::CommandRefusal(command, result)); });
}

void ZoKingWindow::Build(LayoutView& view) {
    for (const char* id : {"ImperachmentList", "scroll", "textmain_half", "textmain_half_up",
                           "textmain_half_down", "textsub_full", "textsub_ext"})
        view.Active(id, false);
    // Wired once for btn00 to btn04. The meaning is looked up at the click, so reopening with
    // another menu needs no new handlers.
    for (int entry = 0; entry < MenuEntries; ++entry)
        view.Click("btn0" + std::to_string(entry), [this, entry] { MainClick(entry); });
}

void ZoKingWindow::OpenMenu(const char* npc, const std::string& text,
                            const std::vector<const char*>& entries) {
    if (!Open()) return;
    ShowSpeaker(View(), npc);
    Say(text);
    // Goes over all five buttons and not just the entries, so that the three of the king's
    // treasury hide the last two of the election menu. An empty list hides them all.
    for (std::size_t i = 0; i < MenuEntries; ++i) {
        const std::string number = std::to_string(i);
        View().Active("btn0" + number, i < entries.size());
        View().Active("btnstr0" + number, i < entries.size());
        if (i < entries.size()) View().Text("btnstr0" + number, entries[i]);
    }
}

void ZoKingWindow::ShowSpeaker(const LayoutView& view, const char* npc) const {
    // Without a session the picture falls to the second nation's, as for any nation other than 1.
    const bool dorvak = Session() && Session()->Self().OwnNation() == 1;
    view.Text("str_npcname", npc);
    view.Active("image_dorvak", dorvak);
    view.Active("image_aurenth", !dorvak);
}

void ZoKingWindow::Write(const LayoutPart& part, const char* id, const std::string& text) {
    // The element may have been hidden before, so it is switched on each time.
    part.Active(id, true);
    if (auto* label = part.Get<Label>(id)) label->SetAlign(Corner::TopLeft);
    ShowLongText(part.Get<Label>(id), text);
}

void ZoKingWindow::Say(const std::string& text) { Write(View(), "textmain_full", text); }

// The numbers are positions in the lists given to OpenMenu in Bind, so both places must change
// together. In the treasury, anyone but the king gets no action.
void ZoKingWindow::MainClick(int entry) {
    if (!Session()) return;
    KingFamily& king = Session()->King();
    if (!treasuryMode_) {
        if (entry == 0) king.RequestKingSchedule();
        if (entry == 1) OpenRecommend();
        if (entry == 2) king.RequestKingBoardList();
        if (entry == 3) king.RequestKingCandidates();
        // A member function stands in for the callback here; it is called on the session's
        // KingFamily and its result is ignored.
        if (entry == 4) Confirm("Adaylıktan çekilmek istediğine emin misin?", &KingFamily::RequestKingResign);
    } else if (isKing_) {
        if (entry == 0) Confirm("Toplanan haraç hazineye aktarılsın mı?", &KingFamily::RequestKingTaxCollect);
        if (entry == 1) king.RequestKingTariff();
        if (entry == 2) Confirm("Kral asası alınsın mı?", &KingFamily::RequestKingScepter);
    }
}

void ZoKingWindow::Message(const std::string& text) {
    // If the box cannot be shown, the text goes to the information box, so the player still gets
    // to read it.
    if (!msg_.Show()) return ZoInformationBox::Write(text, 0xFFF2AB);
    msg_.View()->Text("text_msg", text);
}

void ZoKingWindow::OkBox(const std::string& text) {
    // Falls back to Message, which has a fallback of its own.
    okbox_.Show() ? Write(*okbox_.View(), "str_msg", text) : Message(text);
}

// Both the window and the session may be gone when the player says yes. So the window is held by a
// Ref and the KingFamily is fetched only then, never kept from the time of asking.
void ZoKingWindow::Confirm(const std::string& text, std::function<void(KingFamily&)> yes) {
    ZoNpcMenusConfirm::Ask(text, [self = Ref<ZoKingWindow>(this), yes] {
        if (self && self->Session()) yes(self->Session()->King());
    });
}

void ZoKingWindow::Tax(std::uint8_t operation, std::int16_t result, std::uint8_t value) {
    // Both 0 and 1 count as success; every other result is a refusal whose words depend on the
    // operation.
    if (result != 0 && result != 1) return Message(KingWords::TaxRefusal(operation, result));
    if (operation == KingFamily::Collect) Message("Haraç hazineye aktarıldı.");
    // The current tariff has arrived, and only now can the king be asked for a new one.
    if (operation == KingFamily::Tariff) AskTariff(value);
    if (operation == KingFamily::SetTariff)
        ZoInformationBox::Write(fmt::format("Kral vergi oranını %{} olarak belirledi.", value + BaseRate),
                                0xFFFF00);
    if (operation == KingFamily::Scepter) Message("Kral asası çantana kondu.");
}

// The prompt is made on first use and kept. If that throws, tariffPrompt_ stays null, the return
// keeps it from being used below, and the next call tries again.
void ZoKingWindow::AskTariff(int current) {
    try {
        if (!tariffPrompt_)
            tariffPrompt_ = ZoClientCountPrompt::OnCanvas([this] {
                const auto tariff = tariffPrompt_->Number(HighestTariff);
                // The prompt stays open after a bad number, so that the king can correct it.
                if (!tariff) return Message("Vergi oranı 0 ile 10 arasında olmalı.");
                tariffPrompt_->Hide();
                if (Session()) Session()->King().RequestKingSetTariff(std::uint8_t(*tariff));
            });
    } catch (const std::exception& error) {
        return Log::Warn("ZOMOBILE_KING_TARIFF: {}", error.what());
    }
    // The label shows the rate with BaseRate, the field starts with the bare tariff: for 5 they
    // read %15 and "5".
    tariffPrompt_->Ask(fmt::format("Vergi oranı (şimdi %{}; 0-10)", current + BaseRate),
                       std::to_string(current));
}

}  // namespace ZoMobile
