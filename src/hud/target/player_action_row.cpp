/*
 * Builds a row of buttons under a target bar and runs their actions on the player in focus. The
 * place is measured from the pictures of the bar, and the look is borrowed from a message box if
 * its layout can be had. The row stays hidden until its owner activates it.
 */
#include "hud/target/player_action_row.h"

#include "actors/network_target.h"
#include "quality/player_focus.h"
#include "ui/hud_actions.h"
#include "ui/widgets/message_layout.h"

namespace ZoMobile {

namespace {

// The label is both the caption and part of the object's name, as in "Btn_Party".
constexpr struct {
    const char* label;
    std::string_view action;
} Actions[] = {
    {"Party", HudAction::PartyWith}, {"Whisper", HudAction::Whisper}, {"View", HudAction::PlayerMenu}};

// The selection is looked up at the tap and not when the row is built, so the buttons need no
// update when it changes. With no target, or an NPC, nothing happens.
void RunPlayerAction(std::string_view action) {
    const auto& selected = PlayerFocus::Of(World::Current()).target;
    const auto* target = selected ? selected->Get<NetworkTarget>() : nullptr;
    if (target && !target->IsNpc) HudActions::Run(action, {target->DisplayName(), target->Id});
}

/// How far the pictures of frames and of a player's life reach down; 0 without any.
float LowestEdge(const LayoutView& bar) {
    // Counted downwards from the upper edge of the bar. Whether a group is shown is not asked, so
    // the row clears the lowest frame, whichever is switched on later.
    float lowest = 0;
    auto measure = [&](const SceneObject* group) {
        if (!group) return;
        for (const SceneObject* child : group->Children())
            if (const auto* image = child->Get<Image>(); image && image->Rectangle().Height() >= 1)
                lowest =
                    std::max(lowest, bar.Root().Area().Max().y - bar.Root().AreaOf(image->Rectangle()).y);
    };
    if (const SceneObject* states = bar.Element("base_player_hp_state"))
        for (const SceneObject* state : states->Children()) measure(state);
    for (const LayoutPart& frame : bar.Rows("frame_", 12)) measure(frame.Object());
    return lowest;
}

}  // namespace

SceneObject& BuildPlayerActions(const LayoutView& bar, float scale) {
    const float edge = LowestEdge(bar);
    // With pictures to go by, the row hangs from the top: an edge of 90 puts it 100 below.
    // Otherwise it hangs 4 below the bottom of the bar.
    const Vec2 anchor = edge >= scale ? Corner::Top : Corner::Bottom;
    UiRect& row = AddElement(bar.Root(), "PlayerActions",
                             {anchor, anchor, Corner::Top, {0, edge >= scale ? -edge - 10 : -4}, {304, 34}});
    // These plain colours remain if no model button can be made.
    ImageStyle face{.color = {0.22f, 0.21f, 0.12f, 1}};
    ControlLook look = ControlColors{};
    TextStyle text{.size = 16, .bold = true, .wrap = false};
    if (const auto model = MessageLayout::MakeModelButton(row, "ZOMOBILE_TARGET_ACTIONS_STYLE")) {
        const Button& button = model->Need<Button>("btn_yes");
        face = model->Need<Image>("btn_yes").Style();
        look = button.Look();
        if (const auto* caption = button.Owner().GetBelow<Label>(Among::All))
            text.color = caption->GetColor();
    }
    // Steps of 104 leave gaps of 8 between buttons of 96; the third ends at 304, the width of the
    // row.
    float x = 0;
    for (const auto& [label, action] : Actions) {
        Button& button =
            AddButton(row, std::string("Btn_") + label, Place::At(Corner::Left, {x, 0}, {96, 34}), face,
                      label, text, [action = action] { RunPlayerAction(action); });
        button.SetLook(look);
        button.Target()->SetTouchMargin({4, 14, 4, 8});
        x += 104;
    }
    row.Owner().SetActive(false);
    return row.Owner();
}

}  // namespace ZoMobile
