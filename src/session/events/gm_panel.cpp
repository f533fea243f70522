/*
 * Sends the requests of a game master's panel under one Varlock code and sorts the answers by
 * their kind byte. The first event list sets available_, and until then MayAsk holds back every
 * request but the one for that list. Events and menu are stored first and then signalled without
 * data, so listeners fetch them through the accessors. Pages, results and screenshots travel
 * inside their events and are not kept.
 */
#include "session/events/gm_panel.h"

#include "session/read_message.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t VarlockGmPanel = 0x91;
enum class Kind : std::uint8_t { Events = 1, Switch = 2, Menu = 3, Page = 4, Action = 5, Screenshot = 7 };

}  // namespace

bool GmPanelFamily::RequestGmPanelState() {
    // MayAsk would be wrong here: it needs available_, which is set only by the answer to this
    // kind of message.
    return link_.MayPlay() && link_.Send(Varlock, VarlockGmPanel, Kind::Events);
}

bool GmPanelFamily::SendGmPanelAction(std::uint8_t event, bool open, std::uint16_t p0, std::uint16_t p1,
                                      std::uint16_t p2) {
    return MayAsk() && link_.Send(Varlock, VarlockGmPanel, Kind::Switch, event, open, p0, p1, p2);
}

bool GmPanelFamily::RequestGmPanelMenu() {
    return MayAsk() && link_.Send(Varlock, VarlockGmPanel, Kind::Menu);
}

bool GmPanelFamily::QueryGmPanel(std::uint8_t screen, std::string_view key, std::string_view search,
                                 std::uint16_t page, std::uint8_t pageSize) {
    return MayAsk() && link_.Send(Varlock, VarlockGmPanel, Kind::Page, screen, GameText{key},
                                  GameText{search}, page, pageSize);
}

bool GmPanelFamily::SendGmPanelRowAction(std::uint8_t screen, std::string_view key, std::string_view rowKey,
                                         std::uint8_t action, std::string_view input, std::uint32_t token) {
    // A first call sends token 0. If the answer has status ActionNeedsConfirmation and token 77,
    // the same call repeated with 77 confirms it.
    return MayAsk() && link_.Send(Varlock, VarlockGmPanel, Kind::Action, screen, GameText{key},
                                  GameText{rowKey}, action, GameText{input}, token);
}

void GmPanelFamily::HandleGmPanelVarlock(ZoByteBuffer& in) {
    ReadMessage("ZOMOBILE_GMPANEL_PARSE", [&] { Read(in); });
}

void GmPanelFamily::Read(ZoByteBuffer& in) {
    in.Skip(1);
    // The enum has a fixed underlying type, so any byte may be cast to it; one without a case
    // falls through and the message is ignored.
    switch (Kind{in.ReadUInt8()}) {
        case Kind::Events:
            return ReadEvents(in);
        case Kind::Menu:
            return ReadMenu(in);
        case Kind::Page:
            return ReadPage(in);
        case Kind::Switch: {
            // Read into locals first, because C++ leaves the order of function arguments open and
            // two reads within one call could swap. The last read may stay in the call, being the
            // only one there.
            std::uint8_t event = in.ReadUInt8();
            bool success = in.ReadUInt8() != 0;
            return OnGmPanelResult(event, success, in.ReadZoText());
        }
        case Kind::Action: {
            std::uint8_t status = in.ReadUInt8();
            std::uint32_t token = in.ReadUInt32();
            return OnGmPanelActionResult(status, token, in.ReadZoText());
        }
        case Kind::Screenshot: {
            std::uint32_t request = in.ReadUInt32();
            std::string player = in.ReadZoText();
            return OnGmPanelScreenshot(request, player, in.ReadZoText());
        }
    }
}

void GmPanelFamily::ReadEvents(ZoByteBuffer& in) {
    std::vector<GmPanelEvent> events;
    // Initialisers in braces run from left to right, so the reads keep the order of the wire. The
    // list is built aside, and a read that throws leaves the old events in place.
    for (int left = in.ReadUInt8(); left > 0; --left)
        events.push_back({in.ReadUInt8(),
                          in.ReadUInt8() != 0,
                          {in.ReadUInt16(), in.ReadUInt16(), in.ReadUInt16()},
                          in.ReadZoText()});
    events_ = std::move(events);
    // Set even by an empty list, and not cleared again by this class.
    available_ = true;
    OnGmPanelChanged();
}

void GmPanelFamily::ReadMenu(ZoByteBuffer& in) {
    fullAdmin_ = in.ReadUInt8() != 0;
    // Each menu replaces the one before; without this a second answer would append its categories
    // to the first.
    categories_.clear();
    for (int left = in.ReadUInt8(); left > 0; --left) {
        GmPanelCategory category{in.ReadUInt8(), in.ReadZoText()};
        for (int tabs = in.ReadUInt8(); tabs > 0; --tabs)
            category.Tabs.push_back({in.ReadUInt8(), in.ReadZoText(), in.ReadZoText()});
        categories_.push_back(std::move(category));
    }
    menuLoaded_ = true;
    OnGmPanelMenu();
}

void GmPanelFamily::ReadPage(ZoByteBuffer& in) {
    GmPanelPage page{in.ReadUInt8(), in.ReadZoText(), in.ReadZoText(), in.ReadUInt16(), in.ReadUInt16()};
    // C++ wants designators in the order of declaration, so moving a field of GmPanelRow also
    // means moving its read, which must not leave the order of the wire.
    for (int left = in.ReadUInt8(); left > 0; --left)
        page.Rows.push_back({.Key = in.ReadZoText(),
                             .Icon = in.ReadUInt32(),
                             .IconType = in.ReadUInt8(),
                             .Title = in.ReadZoText(),
                             .Sub = in.ReadZoText(),
                             .SubColor = in.ReadUInt32(),
                             .Content = in.ReadZoText(),
                             .Action = in.ReadUInt8(),
                             .Button = in.ReadZoText(),
                             .Open = in.ReadUInt8(),
                             .Input = in.ReadUInt8(),
                             .Help = in.ReadZoText(),
                             .Default = in.ReadZoText(),
                             .Danger = in.ReadUInt8() != 0});
    OnGmPanelPage(page);
}

}  // namespace ZoMobile
