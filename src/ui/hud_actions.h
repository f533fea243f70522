#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace ZoMobile {

/// What buttons of the HUD can ask for. A button is called by its action's name.
namespace HudAction {
inline constexpr std::string_view Achievements = "achievements";
inline constexpr std::string_view Character = "character";
inline constexpr std::string_view ChatRooms = "chat rooms";
inline constexpr std::string_view Clan = "clan";
inline constexpr std::string_view Commands = "commands";
inline constexpr std::string_view DailyQuests = "daily quests";
inline constexpr std::string_view DropSearch = "drop search";
inline constexpr std::string_view EventList = "event list";
inline constexpr std::string_view Exit = "exit";
inline constexpr std::string_view Help = "help";
inline constexpr std::string_view Hotbar = "hotbar";
inline constexpr std::string_view Inbox = "inbox";
inline constexpr std::string_view Inventory = "inventory";
inline constexpr std::string_view Macros = "macros";
inline constexpr std::string_view Mail = "mail";
inline constexpr std::string_view Menu = "menu";
inline constexpr std::string_view Minimap = "minimap";
inline constexpr std::string_view Party = "party";
inline constexpr std::string_view PartyBoard = "party board";
inline constexpr std::string_view PartyPanel = "party panel";
inline constexpr std::string_view PartyWith = "party with";
inline constexpr std::string_view Performance = "performance";
inline constexpr std::string_view PlayerMenu = "player menu";
inline constexpr std::string_view PrivateMessages = "private messages";
inline constexpr std::string_view Quit = "quit";
inline constexpr std::string_view Settings = "settings";
inline constexpr std::string_view Sit = "sit";
inline constexpr std::string_view Skills = "skills";
inline constexpr std::string_view Store = "store";
inline constexpr std::string_view SupportReport = "support report";
inline constexpr std::string_view TargetDrops = "target drops";
inline constexpr std::string_view Town = "town";
inline constexpr std::string_view Trade = "trade";
inline constexpr std::string_view Vendor = "vendor";
inline constexpr std::string_view Whisper = "whisper";
inline constexpr std::string_view WorldMap = "world map";
}  // namespace HudAction

/// Whom or what an action is about, where it needs that.
struct HudSubject {
    std::string name{};
    int id = 0;
};

/// What buttons of the HUD do. Windows enter themselves (see HudParts::Add) and app/wiring.cpp enters the
/// rest, so that whoever has a button for them need not know them.
class HudActions {
public:
    /// Takes the place of what the name did before.
    static void Set(std::string_view name, std::function<void()> action);
    static void Set(std::string_view name, std::function<void(const HudSubject&)> action);
    /// For the current client. Where nobody has entered anything, the taskbar says so.
    static void Run(std::string_view name, const HudSubject& subject = {});
};

}  // namespace ZoMobile
