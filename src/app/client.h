#pragma once

#include <filesystem>
#include <memory>

#include "engine/platform/window.h"

namespace ZoMobile {

struct Options;
inline namespace Engine {
class Device;
}

/// The whole client from start to end.
class Client {
public:
    /// Throws std::runtime_error, with a text for the player, when something is missing without which there
    /// is nothing to show.
    explicit Client(Options& options);
    /// On a device of the caller's own, which outlives the client, in place of that of the options.
    Client(const Options& options, Device& device);
    /// Tells everybody, and saves the settings.
    ~Client();
    Client(const Client&) = delete;

    /// One frame; false once the client is to end.
    bool Frame();

    /// Ends the client after this frame.
    static void Quit();

private:
    std::unique_ptr<Window> window_;
    std::filesystem::path pictures_;
};

}  // namespace ZoMobile
