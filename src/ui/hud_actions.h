#pragma once

#include <functional>
#include <string_view>

namespace ZoMobile {

/// What buttons of the HUD do, by name. Windows enter themselves (see HudParts::Add), so that whoever has a
/// button for them need not know them. Buttons wait for "achievements", "character", "chat rooms", "clan",
/// "commands", "daily quests", "help", "inventory", "macros", "mail", "party board", "private messages",
/// "settings", "skills", "store", "support report", "target drops", "trade" and "vendor".
class HudActions {
public:
    /// Takes the place of what the name did before.
    static void Set(std::string_view name, std::function<void()> action);
    /// For the current client. Where nobody has entered anything, the taskbar says so.
    static void Run(std::string_view name);
};

}  // namespace ZoMobile
