#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct GmPanelEvent {
    std::uint8_t Id = 0;
    bool Active = false;
    std::array<std::uint16_t, 3> P{};
    std::string Name;
};

struct GmPanelTabInfo {
    std::uint8_t Screen = 0;
    std::string Key, Title;
};

struct GmPanelCategory {
    std::uint8_t Id = 0;
    std::string Name;
    std::vector<GmPanelTabInfo> Tabs{};
};

/// In the order of the wire.
struct GmPanelRow {
    std::string Key;
    std::uint32_t Icon = 0;
    std::uint8_t IconType = 0;
    std::string Title, Sub;
    std::uint32_t SubColor = 0;  ///< alpha, red, green, blue
    std::string Content;
    std::uint8_t Action = 0;  ///< 0 for none
    std::string Button;
    std::uint8_t Open = 0;   ///< the screen that it opens, 0 for none
    std::uint8_t Input = 0;  ///< not 0: its action takes a text
    std::string Help, Default;
    bool Danger = false;
};

struct GmPanelPage {
    std::uint8_t Screen = 0;
    std::string Key, Title;
    std::uint16_t Page = 0, Pages = 0;
    std::vector<GmPanelRow> Rows{};
};

/// The game master's panel. Its events, menu and pages are all the server's.
class GmPanelFamily {
public:
    explicit GmPanelFamily(SessionLink& link) : link_(link) {}

    /// Statuses of a row's action; every other one is an error.
    static constexpr std::uint8_t ActionDone = 1, ActionNeedsConfirmation = 2;

    /// From the first list of events on.
    bool GmPanelAvailable() const { return available_; }
    bool GmPanelMenuLoaded() const { return menuLoaded_; }
    bool GmPanelFullAdmin() const { return fullAdmin_; }
    const std::vector<GmPanelEvent>& GmPanelEvents() const { return events_; }
    const std::vector<GmPanelCategory>& GmPanelCategories() const { return categories_; }

    bool RequestGmPanelState();
    bool SendGmPanelAction(std::uint8_t event, bool open, std::uint16_t p0, std::uint16_t p1,
                           std::uint16_t p2);
    bool RequestGmPanelMenu();
    bool QueryGmPanel(std::uint8_t screen, std::string_view key, std::string_view search, std::uint16_t page,
                      std::uint8_t pageSize);
    /// The token is 0 at first, then that of the server's question.
    bool SendGmPanelRowAction(std::uint8_t screen, std::string_view key, std::string_view rowKey,
                              std::uint8_t action, std::string_view input, std::uint32_t token);

    void HandleGmPanelVarlock(ZoByteBuffer& in);

    Event<> OnGmPanelChanged, OnGmPanelMenu;
    /// The event, success, and a message.
    Event<std::uint8_t, bool, const std::string&> OnGmPanelResult;
    Event<const GmPanelPage&> OnGmPanelPage;
    /// Status, token and message.
    Event<std::uint8_t, std::uint32_t, const std::string&> OnGmPanelActionResult;
    /// The request, the player, and the picture's address.
    Event<std::uint32_t, const std::string&, const std::string&> OnGmPanelScreenshot;

private:
    bool MayAsk() const { return available_ && link_.MayPlay(); }
    void Read(ZoByteBuffer& in);
    void ReadEvents(ZoByteBuffer& in);
    void ReadMenu(ZoByteBuffer& in);
    void ReadPage(ZoByteBuffer& in);

    SessionLink& link_;
    bool available_ = false, menuLoaded_ = false, fullAdmin_ = false;
    std::vector<GmPanelEvent> events_;
    std::vector<GmPanelCategory> categories_;
};

}  // namespace ZoMobile
