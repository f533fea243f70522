#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "base/async/routine.h"

namespace ZoMobile {
class Client;
struct Options;
}  // namespace ZoMobile

namespace ZoMobile::Driver {

// clang-format off
/// What a player does, one step a line:
///
///   wait "Welcome"         until a text or a named element is seen: 20 seconds of the game's time, and
///                          at least 60 real ones
///   wait 60 "Welcome"      the same with more patience
///   gone "Loading"         until it is no longer seen
///   told "Lütfen"          until a notice of the information box has these words, whichever tab it shows
///   tap Login/Enter        an element by name or path, by a part of its text in quotes, or a pixel: 200,90
///   press Slot3            a long press; press Slot3 2 holds it for so many seconds
///   thumb Stick 0,80       a second finger comes down, is pulled by so many pixels if at all, and stays
///   lift                   until it is lifted
///   type "Selvora"         into the text field that was tapped
///   key Return
///   drag Map 200,-40       by so many pixels; drag Sword Belt drops it onto another element
///   pause 1.5              seconds
///   picture welcome        saves what the screen shows as welcome.png
///   end
///
/// And another player of the practice realm, who has no screen:
///
///   companion "deneme2" "…"        comes into the world, by account and password
///   says 1 "Merhaba"               in the channel of that number
///   whispers "Selvora" "Merhaba"
///   strikes "Selvora"
///   hears "Merhaba"                waits until somebody says so
///
/// Empty lines and those that begin with # are skipped.
// clang-format on
struct Step {
    int line = 0;
    std::vector<std::string> words;  ///< texts keep their opening quote
};
/// Throws DataError, beginning with the line, when it is no script.
std::vector<Step> ReadScript(std::string_view text);

/// Goes through the steps, one frame at a time. Throws DataError when a step cannot be done.
Routine Play(std::vector<Step> steps, std::filesystem::path pictures);

/// Saves what the screen shows, or would show if it were drawn.
void TakePicture(const std::filesystem::path& file);
/// Runs the client until the routine has ended, with a step of it in every frame. Throws what it throws, and
/// leaves a picture of that moment as failed.png.
void PlayOn(Client& client, Routine play, const Options& options);

}  // namespace ZoMobile::Driver
