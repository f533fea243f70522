/*
 * Describes the login scene to the engine and starts reading its first pictures. Registration only
 * stores BuildLogin under the scene's name; the objects are made when the scene is built.
 */
#include "login/login_scene.h"

#include "engine/assets/asset_store.h"
#include "engine/draw/texture.h"
#include "engine/scene/component_types.h"
#include "engine/scene/scene.h"
#include "login/characters/character_selection.h"
#include "login/characters/hall_air.h"
#include "login/characters/selection_screens.h"
#include "login/characters/standing_figure.h"
#include "login/page/login_controller.h"
#include "login/page/login_screen.h"

namespace ZoMobile {

static void BuildLogin() {
    SceneObject& login = SceneObject::Make("Login");
    // One object carries all three components, so the selection goes on with the session that the
    // controller beside it owns.
    login.Add<LoginController>();
    login.Add<CharacterSelection>().Use(SelectionScreens());
    login.Add<ZoLoginScreen>();
}

void PrepareLoginPictures() {
    for (const char* path : {"UI/ZO/login_land", "UI/ZO/moon", "UI/ZO/skin_UI_ZO_co_login_us",
                             "UI/ZO/login_name", "UI/Login/sarvenn_server_background"})
        AssetStore::Prepare<Texture>(path);
}

void RegisterLoginScene() {
    RegisterHallAir();
    ComponentTypes::Register<StandingFigure>("StandingFigure");
    Scenes::Register("Login", BuildLogin);
}

}  // namespace ZoMobile
