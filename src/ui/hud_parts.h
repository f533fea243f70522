#pragma once

#include <concepts>

#include "core/client_context.h"
#include "core/client_instance.h"
#include "ui/hud_actions.h"

namespace ZoMobile {

/// The HUD of a client's world. It lies on the canvas where that client's windows belong.
class HudHost : public Component {
public:
    virtual void SetPlayerIdentity(const std::string& /*name*/, const std::string& /*clan*/,
                                   const std::string& /*className*/, bool /*online*/) {}
    /// While there is a hotbar, the scene's own buttons for attack and skills make way for it.
    virtual void SetMobileSkillWheelActive(bool /*active*/) {}
};

/// Windows, bars and managers of which every world's HUD has one each. `app` lists them all, in the order of
/// their coming:
///
///   HudParts::Add<ZoMailWindow>();
class HudParts {
public:
    template <std::derived_from<Component> T>
    static void Add() {
        Add([](SceneObject& hud) { Attach<T>(hud); });
    }
    /// The same for a window that buttons of the HUD open and close by that name:
    ///
    ///   HudParts::Add<ZoMailWindow>(HudAction::Mail);
    template <std::derived_from<Component> T>
    static void Add(std::string_view action) {
        Add<T>();
        HudActions::Set(action, [] {
            if (T* window = Current<T>()) window->Toggle();
        });
    }
    /// The current client's; put on its HUD if that has none yet. Null without a HUD.
    template <std::derived_from<Component> T>
    static T* Current() {
        if (T* part = ZoClientInstance<T>::Current()) return part;
        auto* hud = ZoClientContext::Find<HudHost>();
        return hud ? &Attach<T>(hud->Owner()) : nullptr;
    }
    /// From now on each world that is loaded gets its parts. A start-up hook.
    static void Boot();
    /// Empties the list; worlds keep the parts that they have.
    static void Clear();

private:
    template <class T>
    static T& Attach(SceneObject& hud) {
        World::Scope scope(hud.InWorld());
        T* part = hud.Get<T>();
        if (!part) part = &hud.Add<T>();
        ZoClientInstance<T>::Set(part);
        return *part;
    }
    static void Add(void (*attach)(SceneObject& hud));
};

}  // namespace ZoMobile
