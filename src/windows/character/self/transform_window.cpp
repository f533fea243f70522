/*
 * Offers the transformations of a scroll and requests the chosen one through the session. A
 * transform-list event brings the scroll's skill id, whose UseItem selects the rows, and Fill
 * draws them into one list of disguises and one of levels that filters the first. Taps change the
 * selection and draw both lists again, until a second tap on the same disguise, or the button,
 * leads to Use. The selection is a pointer into current_, so replacing that vector must also clear
 * it and rebuild the rows.
 */
#include "windows/character/self/transform_window.h"

#include <set>

#include "catalogs/skill_catalog.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "ui/information/information_box.h"
#include "ui/widgets/art_parts.h"

namespace ZoMobile {

static void Say(const char* text) { ZoInformationBox::Write(text, 0xFFF2AB); }

ZoTransformWindow::ZoTransformWindow()
    : ZoWindow({.resource = "UI/ZO/co_disguisering_us",
                .order = 1,
                .maxScale = 1.2f,
                .touchScale = 1.6f,
                .tag = "ZOMOBILE_TRANSFORM_UIF"}) {}

void ZoTransformWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.Magic().OnTransformList, [this](std::uint32_t skill) { OpenFor(skill); });
}

void ZoTransformWindow::Build(LayoutView& view) {
    view.Click("btn_ok", [this] { Use(); });
}

void ZoTransformWindow::OpenFor(std::uint32_t scrollSkill) {
    const auto* skill = ZoSkillCatalog::TryGet(scrollSkill);
    auto rows = DisguisesOf(skill ? skill->UseItem : 0);
    if (rows.empty()) return Say("Bu parşömen için dönüşüm listesi yok.");
    if (!Open()) return;
    // Replaced only once the window is open. The taps of the old rows still refer to the old
    // elements, so Fill has to follow before one of them can run.
    current_ = std::move(rows);
    selected_ = nullptr;
    selectedLevel_ = -1;
    Fill();
}

int ZoTransformWindow::OwnLevel() const { return Session() ? Session()->Self().SelfInfo().Level : 0; }

void ZoTransformWindow::AddRow(const char* list, int index, std::string text, Color color, bool chosen,
                               std::function<void()> tap) {
    if (auto* host = View().Get<UiRect>(list))
        rows_.push_back(AddListRow(*host, index, current_.size(), {2, 2, host->Width() - 18, 18},
                                   std::move(text),
                                   {.size = 11, .color = color, .align = Corner::Left, .wrap = false}, chosen,
                                   std::move(tap))
                            .Owner()
                            .Parent());
}

void ZoTransformWindow::Fill() {
    // The exchange leaves rows_ empty first, so AddRow below collects only the new rows.
    for (const auto& row : std::exchange(rows_, {}))
        if (row) row->Destroy();
    std::set<int> levels;
    int index = 0;
    for (const Disguise& row : current_) {
        // Taken before the filter, so the level list stays complete while one level is chosen.
        levels.insert(row.Level);
        if (selectedLevel_ >= 0 && row.Level != selectedLevel_) continue;
        // The exchange returns the former selection: the first tap on a row selects it and
        // redraws, the second finds it already selected and uses it.
        AddRow("list_monster", index++, row.Note.empty() ? row.Name : row.Name + " — " + row.Note, Color(1),
               &row == selected_, [this, &row] { std::exchange(selected_, &row) == &row ? Use() : Fill(); });
    }
    index = 0;
    // The set gives each level once, in rising order. At own level 50, the group for 60 gets
    // 0xFF00FF and the one for 50 gets 0x8080FF.
    for (int level : levels)
        AddRow("list_group", index++, std::to_string(level) + " seviye ve üstü",
               Rgb(level > OwnLevel() ? 0xFF00FF : 0x8080FF), level == selectedLevel_, [this, level] {
                   selected_ = nullptr;
                   selectedLevel_ = level;
                   Fill();
               });
}

void ZoTransformWindow::Use() {
    constexpr std::uint8_t effect = 3;
    if (!selected_) return Say("Önce bir dönüşüm seç.");
    if (OwnLevel() < selected_->Level) return Say("Bu dönüşüm için seviyen yetersiz.");
    // The window stays open when the request is not made, so the choice is kept.
    if (Session() && Session()->Magic().RequestSkill(
                         selected_->Skill, std::int16_t(Session()->Self().OwnUserId()), effect, 0, 0, 0))
        Close();
}

}  // namespace ZoMobile
