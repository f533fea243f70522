#pragma once

#include <functional>
#include <string>

#include "core/client_instance.h"
#include "core/session_follower.h"

namespace ZoMobile {

inline namespace Engine {
class Label;
class UiRect;
}  // namespace Engine

/// The bar along the bottom of the screen, as everybody else knows it; `hud` draws it. Each call means that
/// of the current client. Without one, `Notify` shows a toast, and the others do nothing.
class ZoTaskbar : public SessionFollower {
public:
    /// Tells the player something for a moment, where it is seen: in the bar's line, or in a toast when that
    /// is covered or too short. Behind a loading screen it waits. A new one takes the place of the last.
    static void Notify(std::string message);
    /// The same in a toast that does something when it is tapped.
    static void Notify(std::string message, std::function<void()> tapped);
    /// For what is told without end, such as each skill: in the line, whether it is seen there or not.
    static void Report(const std::string& message);

    /// How high it stands, in units of the HUD's canvas. What docks at the bottom stays above that.
    static float ReservedHeight() {
        ZoTaskbar* bar = ZoClientInstance<ZoTaskbar>::Current();
        return bar ? bar->reservedHeight_ : 0;
    }
    /// The box in its middle, for marks that stand beside it; null without one.
    static UiRect* InfoBox() {
        ZoTaskbar* bar = ZoClientInstance<ZoTaskbar>::Current();
        return bar ? bar->infoBox_.Get() : nullptr;
    }

protected:
    virtual void ShowLine(const std::string& message, double seconds);
    /// Somebody who looks at the screen can read it in the line.
    virtual bool CanTell(const std::string& message) const;
    /// Whether the line still shows the last of those.
    bool LineTaken() const;

    float reservedHeight_ = 0;
    Ref<UiRect> infoBox_;
    Ref<Label> line_;

private:
    friend class Telling;
    bool Tells(const std::string& message) const;

    double lineUntil_ = 0;
};

}  // namespace ZoMobile
