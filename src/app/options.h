#pragma once

#include <filesystem>
#include <span>
#include <string>

#include "engine/platform/system_device.h"

namespace ZoMobile {

/// What the command line asks for.
struct Options {
    std::filesystem::path deployment;  ///< none: nothing is known of any server
    std::filesystem::path content;     ///< folder or archive of assets; none: the one beside the program
    std::filesystem::path data;        ///< what the client keeps; none: where the system puts such files
    std::filesystem::path pictures;    ///< F12 saves what the screen shows there
    bool fullscreen = false;
    bool offscreen = false;
    bool help = false;
    SystemDevice device;  ///< what it says stands in for the answers of the real one

    /// Throws ArgumentError with a text for whoever typed it.
    void Read(std::span<const char* const> arguments);
    static std::string Help();
};

}  // namespace ZoMobile
