#pragma once

#include <string>

#include "engine/scene/component.h"
#include "session/entry/entry.h"

namespace ZoMobile {

inline namespace Engine {
class Label;
class RenderTexture;
class UiRect;
}  // namespace Engine
class TarrowOnlineSession;

/// Lets a player go on with another character of the account, without the way through the login page.
class ZoCharacterSwitchWindow final : public Component {
public:
    /// Tells the player when there is no list of characters. There is one window at most.
    static void Open(const Ref<TarrowOnlineSession>& session);
    void Close();

    void OnDestroyed() override;

private:
    void Build();
    void AddFrame(int columns);
    void AddCard(int column, const CharacterSlot& character);
    Ref<RenderTexture> FilmPortrait(const CharacterSlot& character);
    void SwitchTo(const std::string& name);

    Ref<TarrowOnlineSession> session_;
    Ref<UiRect> window_;
    Ref<Label> status_;
    Ref<SceneObject> studio_;  ///< where the portraits are filmed, far away
};

}  // namespace ZoMobile
