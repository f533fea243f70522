#pragma once

#include <functional>
#include <string>

#include "engine/canvas/input_field.h"

namespace ZoMobile {

/// Asks the player of the current client for one line. A new question takes the place of an open one.
class ZoTextPrompt {
public:
    /// `done` gets the text as it was typed, also an empty one; it is not called when the player gives up.
    static void AskText(std::string title, std::function<void(const std::string&)> done,
                        const InputField::Settings& settings = {.limit = 64});
};

}  // namespace ZoMobile
