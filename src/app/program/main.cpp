/*
 * Reads the options, builds the client and steps it until Frame returns false, waiting between
 * frames. The exit code is 0 after a normal end or --help, 3 without a display and 1 after an
 * exception, whose text goes to stderr.
 */
#include <cstdio>
#include <exception>

#include "app/client.h"
#include "app/options.h"
#include "engine/platform/frame_pace.h"

/// What the program ends with, for scripts that know what to do then.
constexpr int NoDisplay = 3;

int main(int count, char** arguments) {
    using namespace ZoMobile;
    try {
        Options options;
        // Leaves out the first argument, which is the program's name.
        options.Read({arguments + 1, static_cast<std::size_t>(count - 1)});
        if (options.help) {
            std::fputs(Options::Help().c_str(), stdout);
            return 0;
        }
        if (!options.offscreen && !Window::HasDisplay()) {
            std::fputs("zomobile: there is no display; --offscreen draws in memory\n", stderr);
            return NoDisplay;
        }
        // Declared after the options, so it is destroyed before them and the device inside them
        // outlives it, also when an exception unwinds the block.
        Client client(options);
        while (client.Frame()) FramePace::Wait();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "zomobile: %s\n", error.what());
        return 1;
    }
}
