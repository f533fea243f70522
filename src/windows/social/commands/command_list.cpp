/*
 * Backs the window that offers slash commands in two lists, the categories on one side and the
 * commands of the chosen one on the other. Build sets up both lists through BuildList, and a tap
 * changes category_, scroll or lastCommand_ and then calls Fill, which redraws all rows from those
 * fields. Exec turns a tapped label into a line for commands_, at once or after asking for its
 * argument. Apart from the lists, Bind listens for emotes of nearby players and lets their figures
 * play them.
 */
#include "windows/social/commands/command_list.h"

#include "actors/targets.h"
#include "base/numbers.h"
#include "base/text.h"
#include "character/rig/character_rig.h"
#include "session/nearby/states.h"
#include "session/self/self.h"
#include "ui/hud_parts.h"
#include "ui/touch_ui.h"
#include "ui/widgets/text_prompt.h"
#include "world/entities/world_sync.h"

namespace ZoMobile {

namespace {

constexpr int Rows = 12;
constexpr float RowHeight = 17.5f;

std::string Caption(std::string_view label) { return Replaced(std::string(label), "_", " "); }

/// As large as it may be, half its own width from the right edge.
void Fit(UiRect& window, Vec2 room) {
    // 16 units of the room stay free in each direction, and the tighter direction sets the limit.
    const Vec2 most = (room - 16.0f) / window.Size();
    const float scale = std::min({ZoTouchUi::Active() ? 3.0f : 2.0f, most.x, most.y});
    window.SetScale(scale);
    // The factor stays 1 up to a scale of 2 and then grows with it, so a scale of 3 moves the
    // window 1.5 widths in from the edge.
    window.SetPosition({room.x / 2 - window.Width() * std::max(1.0f, scale / 2), 0});
}

}  // namespace

ZoCommandList::ZoCommandList()
    : ZoWindow({.resource = "UI/FarholtZO/Menu/ak_re_cmdlist",
                .order = 1,
                .tag = "ZOMOBILE_CMD_UIF",
                .fit = Fit}) {}

bool ZoCommandList::Run(std::string_view line) {
    // The line goes to the current window's own commands_, so typed lines, macros and taps share
    // one waiting time for saving. Without a current window the answer is false, as for a line
    // that is no command.
    auto* list = HudParts::Current<ZoCommandList>();
    return list && list->commands_.RunLine(line);
}

void ZoCommandList::Bind(TarrowOnlineSession& session) {
    Listen(session.States().OnPlayerEmote,
           [this](std::uint16_t userId, std::uint32_t emote) { Emote(userId, emote); });
}

void ZoCommandList::Emote(std::uint16_t userId, std::uint32_t emote) const {
    const auto action = SlashCommands::EmoteAnim(emote);
    const auto* others = ZoClientContext::Find<NetworkWorldSync>();
    const SceneObject* player = userId == Session()->Self().OwnUserId()
                                    ? ZoClientContext::FindTagged("Player")
                                : others ? others->FindPlayer(userId)
                                         : nullptr;
    // An emote outside the table, a player who is not found and a dead figure all end here without
    // effect.
    if (auto* rig = action && player && IsAlive(*player) ? player->GetBelow<ZoCleanCharacterRig>() : nullptr)
        rig->TryPlayActionId(*action);
}

void ZoCommandList::Build(LayoutView& view) {
    view.Click("btn_cancel", [this] { Close(); });
    view.Translate({{"Command", "Komutlar"}});
    BuildList(view.Element("list_curtailment"), categories_, &ZoCommandList::ChooseCategory);
    BuildList(view.Element("list_content"), entries_, &ZoCommandList::Exec);
}

void ZoCommandList::BuildList(SceneObject* node, List& list, void (ZoCommandList::*tap)(int)) {
    list.rows.clear();
    if (!node) return;
    auto buttons = node->AllBelow<Button>(Among::All);
    // The climb to the direct child of node further down starts at each button's owner. Were
    // node's own button left in, that climb would start at node itself and go past it.
    std::erase_if(buttons, [&](const Button* button) { return &button->Owner() == node; });
    std::stable_sort(buttons.begin(), buttons.end(), [](Button* a, Button* b) {
        // The topmost button comes first, so that the front one scrolls up and the back one down.
        return a->Rectangle().ScreenArea().Center().y > b->Rectangle().ScreenArea().Center().y;
    });
    if (buttons.size() >= 2)
        for (int step : {-1, 1})
            (step < 0 ? buttons.front() : buttons.back())->SetClick([this, &list, step] {
                list.scroll += step;
                Fill();
            });

    // Behind the buttons, should they lie within the list.
    UiRect& rows = AddElement(*node, "Rows", Place::Fill());
    // Rows are made once and reused for whatever is scrolled into them; a tap adds the scroll of
    // that moment to the row number. Row 11 begins at 17.5 * 11 + 2 = 194.5.
    for (int row = 0; row < Rows; ++row)
        list.rows.emplace_back(rows, fmt::format("Row{}", row),
                               Place::Row(RowHeight * static_cast<float>(row) + 2, RowHeight, 2), 0,
                               [this, &list, tap, row] { (this->*tap)(list.scroll + row); });
    for (Button* button : buttons) {
        SceneObject* holder = &button->Owner();
        while (holder->Parent() != node) holder = holder->Parent();
        holder->SetSiblingIndex(-1);
    }
}

void ZoCommandList::Fill() {
    constexpr Color Chosen{1, 0.78f, 0.25f, 0.28f};
    auto fill = [](List& list, std::size_t size, auto show) {
        const int count = static_cast<int>(size);
        // The scroll buttons add their step without a check, and the range is kept here. With 24
        // commands and 12 rows scroll stays within 0 to 12; a list shorter than the rows stays at
        // 0.
        list.scroll = Clamp(list.scroll, 0, std::max(0, count - Rows));
        for (int index = list.scroll; const TextRow& row : list.rows)
            index < count ? show(row, index++) : row.Hide();
    };
    const auto cats = SlashCommands::Cats();
    fill(categories_, cats.size(), [&](const TextRow& row, int index) {
        const bool chosen = index == category_;
        row.Show(cats[index].Name, Rgb(chosen ? 0xFFFF00 : 0xC8C878), chosen ? Chosen : Color(0));
    });
    const auto& labels = cats[category_].Cmds;
    fill(entries_, labels.size(), [&](const TextRow& row, int index) {
        const bool chosen = labels[index] == lastCommand_;
        row.Show(Caption(labels[index]), chosen ? Color(1, 0.9f, 0.47f, 1) : Color(1),
                 chosen ? Chosen : Color(0));
    });
}

void ZoCommandList::ChooseCategory(int index) {
    category_ = index;
    // The old offset belonged to another category's commands.
    entries_.scroll = 0;
    lastCommand_ = "";
    Fill();
}

void ZoCommandList::Exec(int index) {
    // The label views text in the static table of Cats, so it stays valid for the prompt's answer,
    // which comes later.
    const std::string_view label = lastCommand_ = SlashCommands::Cats()[category_].Cmds[index];
    Fill();
    if (!SlashCommands::NeedsArg(label)) return void(commands_.RunLine(fmt::format("/{}", label)));
    const bool latin = label == "Add_Friend" || label == "Prize";
    // The answer goes through the static Run and does not hold this window. "Hero 5000" entered
    // for Prize becomes "/Prize Hero 5000"; a blank entry runs nothing.
    ZoTextPrompt::AskText(Caption(label),
                          [label](const std::string& entry) {
                              if (!IsBlank(entry)) Run(fmt::format("/{} {}", label, Trimmed(entry)));
                          },
                          {.limit = 64, .letters = latin ? LetterSet::Latin : LetterSet::Game});
}

}  // namespace ZoMobile
