/*
 * Checks what Device adds around its platform calls: which addresses reach Browse, an ID that
 * outlives the object, the safe area and the keep-awake switch. Small subclasses record the calls
 * that reach them. A device given to Device::Use is a local of its test, so it is withdrawn before
 * the test ends.
 */
#include "engine/platform/device.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/files.h"
#include "base/log.h"
#include "base/settings.h"
#include "engine/platform/screen_keep_awake.h"

using namespace ZoMobile;
using testing::ElementsAre;
using testing::IsEmpty;

struct BrowsingDevice : Device {
    std::string opened;
    bool Browse(const std::string& address) override {
        opened = address;
        return true;
    }
};

TEST(Device, OpensWebAddressesOnly) {
    BrowsingDevice device;
    EXPECT_TRUE(device.OpenAddress("HTTPS://example.org/a?b=c&d"));
    EXPECT_EQ(device.opened, "HTTPS://example.org/a?b=c&d");
    device.opened.clear();
    // These have another scheme, no scheme, no host, or a space or line break inside. None may
    // reach Browse, so opened stays empty.
    for (const char* address : {"file:///etc/passwd", "javascript:alert(1)", "example.org", "https://", "",
                                "--help", "https://a b", "http://a\nb", "intent://x"})
        EXPECT_FALSE(device.OpenAddress(address)) << address;
    EXPECT_EQ(device.opened, "");
    EXPECT_FALSE(Device().OpenAddress("https://example.org")) << "nothing was opened";
}

TEST(Device, IdIsMadeOnceAndKept) {
    Files::TemporaryFolder folder;
    Settings::Open(folder.Path() / "settings.json");
    std::string id = Device().Id();
    EXPECT_EQ(id.size(), 32u);
    // Opening the same file again stands for a restart; each Device here is a new one, so the ID
    // has to come from the settings.
    Settings::Open(folder.Path() / "settings.json");
    EXPECT_EQ(Device().Id(), id);
    Settings::Reset();
}

TEST(Device, SafeAreaIsTheWholeScreenUntilSet) {
    Device device;
    device.screenSize = {800, 400};
    EXPECT_EQ(device.SafeArea(), (Rect{0, 0, 800, 400}));
    device.safeArea = {40, 0, 700, 380};
    EXPECT_EQ(device.SafeArea(), (Rect{40, 0, 700, 380}));
}

struct PhoneDevice : Device {
    std::vector<std::string> calls;
    void KeepAwake(bool awake) override { calls.push_back(awake ? "awake" : "may sleep"); }
    void KeepAlive(bool alive) override {
        calls.push_back(alive ? "alive" : "may end");
        // The failure has to end in the log and not in the caller of Hold or Release.
        throw std::runtime_error("no activity");
    }
};

TEST(Device, StaysAwakeWhileAWorldHoldsIt) {
    PhoneDevice phone;
    Device::Use(&phone);
    ZoScreenKeepAwake::ResetStatics();
    Log::Capture log;
    ZoScreenKeepAwake::Release();
    EXPECT_THAT(phone.calls, IsEmpty());
    ZoScreenKeepAwake::Hold();
    ZoScreenKeepAwake::Hold();
    ZoScreenKeepAwake::Release();
    // Holds are not counted: one Release ends both. The second Hold repeats awake but not alive.
    EXPECT_THAT(phone.calls, ElementsAre("awake", "alive", "awake", "may sleep", "may end"));
    EXPECT_TRUE(log.Has("ZOMOBILE_KEEPALIVE: Android hizmeti durdurulamadı: no activity"));
    Device::Use(nullptr);
}
