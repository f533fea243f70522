#pragma once

#include <string>

#include "base/async/routine.h"

namespace ZoMobile {
class TarrowOnlineSession;
}

namespace ZoMobile::Driver {

/// Another player of the practice realm, in the world of the one at the screen, but without a screen.
class Companion {
public:
    /// Comes into the world.
    static Routine Join(std::string account, std::string password);
    /// For what else a tour lets it ask for.
    static TarrowOnlineSession& Session();
    /// In a channel, by its number; a private line needs a partner first.
    static void Say(int channel, const std::string& text);
    static Routine Whisper(std::string to, std::string text);
    static void Strike(const std::string& name);
    /// Waits for a line from somebody else; one that came before counts too.
    static Routine Hear(std::string text);
};

}  // namespace ZoMobile::Driver
