/*
 * Puts the chat window, the taskbar and the information box on a test canvas and drives them from
 * both ends. Server packets come in through Hear, keys and text through Push, which runs a frame
 * after each event so that the next line of a test can already check its effect.
 */
#pragma once

#include "base/settings.h"
#include "hud/taskbar/taskbar.h"
#include "session/items/loot.h"
#include "session/self/magic.h"
#include "session/social/chat.h"
#include "tests/hud/hud_rig.h"
#include "ui/information/information_box.h"
#include "windows/chat/chat_window.h"

namespace ZoMobile {

/// The chat of "Selvora", with the information box beside it.
struct ChatWindowTest : HudTest {
    explicit ChatWindowTest(Vec2 screen = {1280, 720}, float density = 0) : HudTest(screen, density) {
        Settings::Reset();
        HudParts::Current<WorldTaskbar>();
        box = HudParts::Current<ZoInformationBox>();
        chat = HudParts::Current<ZoChatWindow>();
        Frames(2);
        // Takes away what was sent during set-up, so that a test's first look at the packets finds
        // only its own.
        rig.Sent();
    }
    /// Another player says something.
    void Hear(u8 type, const std::string& sender, const std::string& text, u8 rank = 0) {
        rig.Receive(WizChat, type, u8(1), i16(50), ShortGameText{sender}, GameText{text}, rank, u8(0));
    }
    void Push(InputEvent event) {
        Input::Push(std::move(event));
        Frames(1);
    }
    void Hit(Key key) {
        Push({.kind = InputEvent::Kind::KeyDown, .key = key});
        Push({.kind = InputEvent::Kind::KeyUp, .key = key});
    }
    /// With Enter before and after, as on a keyboard.
    void Type(const std::string& text) {
        // On a line that is already open, this first Enter would submit in place of opening.
        if (!CanvasInput::Typing()) Hit(Key::Return);
        Push({.kind = InputEvent::Kind::Text, .text = text});
        Hit(Key::Return);
    }
    std::string Log() const { return Named("ChatHistory").Get<Label>()->Text(); }
    InputField& Line() const { return *Named("Line").Get<InputField>(); }

    Ref<ZoInformationBox> box;
    Ref<ZoChatWindow> chat;
};

}  // namespace ZoMobile
