/*
 * Wires the character selection to its concrete screens: each factory receives the selection and
 * returns a view whose buttons call straight into it, or a stage component on a new scene object.
 * The callbacks hold the selection by reference, so it must outlive the views made here.
 */
#include "login/characters/selection_screens.h"

#include "engine/scene/scene.h"
#include "login/characters/character_create_view.h"
#include "login/characters/character_select_view.h"
#include "login/characters/character_selection.h"
#include "login/characters/select_stage.h"

namespace ZoMobile {

SelectionParts SelectionScreens() {
    return {.view =
                [](CharacterSelection& selection) {
                    return std::make_unique<ZoCharacterSelectUifView>(ZoCharacterSelectUifView::Actions{
                        .left = [&selection] { selection.Step(-1); },
                        .right = [&selection] { selection.Step(1); },
                        .create = [&selection] { selection.OpenCreation(); },
                        .start = [&selection] { selection.StartGame(); },
                        .back = [&selection] { selection.BackToLogin(); }});
                },
            .creation =
                [](CharacterSelection& selection) {
                    return std::make_unique<ZoCharacterCreateView>(
                        [&selection] { selection.CloseCreation(); },
                        [&selection](const NewCharacter& character) { selection.Create(character); });
                },
            .stage =
                [](CharacterSelection& selection) {
                    // The root is moved to the scene of the selection's owner, so the stage
                    // belongs to that scene, wherever the new object was first put.
                    SceneObject& root = SceneObject::Make("PreviewWorld");
                    Scenes::Move(root, selection.Owner().InScene());
                    return Ref<CharacterStage>(&root.Add<SelectStage>());
                }};
}

}  // namespace ZoMobile
