/*
 * Keeps one table from action names to functions, which Set fills and Run looks up.
 */
#include "ui/hud_actions.h"

#include <map>
#include <string>

#include "ui/taskbar.h"

namespace ZoMobile {

static auto& Actions() {
    // The transparent comparison lets Run search by string_view without building a string.
    static std::map<std::string, std::function<void(const HudSubject&)>, std::less<>> actions;
    return actions;
}

void HudActions::Set(std::string_view name, std::function<void()> action) {
    // Wrapped to ignore the subject, so the table holds one kind of function.
    Set(name, [action = std::move(action)](const HudSubject&) { action(); });
}

void HudActions::Set(std::string_view name, std::function<void(const HudSubject&)> action) {
    Actions()[std::string(name)] = std::move(action);
}

void HudActions::Run(std::string_view name, const HudSubject& subject) {
    auto action = Actions().find(name);
    if (action == Actions().end()) return ZoTaskbar::Notify("Bu menü henüz eklenmedi");
    action->second(subject);
}

}  // namespace ZoMobile
