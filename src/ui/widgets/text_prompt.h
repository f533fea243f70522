#pragma once

#include <functional>
#include <string>

namespace ZoMobile {

/// Asks the player of the current client for one line. A new question takes the place of an open one.
class ZoTextPrompt {
public:
    /// `done` gets the text as it was typed, also an empty one; it is not called when the player gives up.
    static void AskText(std::string title, std::function<void(const std::string&)> done);
};

}  // namespace ZoMobile
