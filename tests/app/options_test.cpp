/*
 * Checks how command-line options fill in the simulated device and the data folder, and that each
 * wrong one is refused with an exact message. The tests go through Read, which hands the arguments
 * to Options, and then look at the fields or at the ArgumentError.
 */
#include "app/options.h"

#include <gtest/gtest.h>

#include "base/errors.h"

using namespace ZoMobile;

// Taking the vector by value lets callers write a braced list while Options still gets a named
// vector.
static void Read(Options& options, std::vector<const char*> arguments) { options.Read(arguments); }

TEST(Options, SetWhatTheDeviceAnswers) {
    Options options;
    Read(options, {"--phone", "--size", "2400x1080", "--density", "420", "--safe-area", "90,0,2250,1040",
                   "--network", "carrier", "--data", "/tmp/a b"});
    EXPECT_TRUE(options.device.phone);
    EXPECT_EQ(options.device.screenSize, Vec2(2400, 1080));
    EXPECT_EQ(options.device.density, 420);
    // The last two numbers are width and height, so this area ends at 90 + 2250 = 2340 of 2400
    // pixels.
    EXPECT_EQ(options.device.SafeArea(), (Rect{90, 0, 2250, 1040}));
    EXPECT_EQ(options.device.reachability, Reachability::Carrier);
    EXPECT_EQ(options.data, "/tmp/a b");
}

TEST(Options, WrongOnesAreNamed) {
    struct Case {
        std::vector<const char*> arguments;
        const char* message;
    };
    for (const Case& wrong : std::vector<Case>{
             {{"--colour"}, "unknown option --colour; --help lists them"},
             {{"--size"}, "--size needs a value: WIDTHxHEIGHT"},
             {{"--size", "1280"}, "--size takes WIDTHxHEIGHT, not 1280"},
             {{"--size", "0x720"}, "--size takes WIDTHxHEIGHT, not 0x720"},
             {{"--density", "much"}, "--density takes DPI, not much"},
             {{"--network", "5G"}, "--network takes none|carrier|local, not 5G"},
         }) {
        // Each case needs fresh options, so that nothing read before a throw carries over.
        Options options;
        try {
            Read(options, wrong.arguments);
            ADD_FAILURE() << wrong.message;
        } catch (const ArgumentError& error) {
            EXPECT_STREQ(error.what(), wrong.message);
        }
    }
}
