#include <algorithm>
#include <cstdio>
#include <memory>
#include <string>
#include <vector>

#include "app/client.h"
#include "app/options.h"
#include "base/clock.h"
#include "base/files.h"
#include "engine/canvas/elements.h"
#include "engine/draw/drawing.h"
#include "engine/platform/window.h"
#include "engine/scene/frame_loop.h"
#include "login/patch/patch_gate.h"
#include "realm/realm.h"

// How long the client takes from its start to a login page that can be used, compared with a window that
// shows one text. Each start is a process of its own; caches are warm and the content is up to date.

namespace ZoMobile {

/// Tells the one who waits that a player could begin.
static void SayReady() { std::puts("ready"), std::fflush(stdout); }

static void ShowText() {
    Window window({.title = "Text", .offscreen = true});
    Drawing::Register();
    Drawing::Start();
    StartCanvases();
    AddLabel(Canvas::Make("Text", 0), "Text", Place::Fill(), "Text");
    window.Pump();
    FrameLoop::Step();
    window.Present();
    SayReady();
}

static void ShowLogin(const char* deployment, const char* data) {
    Options options;
    options.Read(std::vector{"--offscreen", "--deployment", deployment, "--data", data});
    Client client(options);
    do client.Frame();
    while (!ZoPatchGate::LoginReady());
    SayReady();
}

static double Run(const std::string& arguments) {
    double start = Clock::RealSeconds();
    std::unique_ptr<FILE, int (*)(FILE*)> child(popen(("exec " + arguments).c_str(), "r"), pclose);
    char line[16];
    if (!child || !std::fgets(line, sizeof line, child.get())) throw std::runtime_error("a start failed");
    return Clock::RealSeconds() - start;
}

static void Compare(const std::string& program) {
    Realm::PracticeRealm realm;
    Files::TemporaryFolder folder;
    const std::string deployment = folder.Path() / "deployment.json", data = folder.Path() / "data";
    Files::Replace(deployment, ToJsonText(realm.DeploymentValues()));
    const std::string showsText = program + " text", showsLogin = program + " " + deployment + " " + data;
    std::vector<double> text, login;
    Run(showsLogin);  // fetches the content
    for (int i = 0; i < 15; ++i) {
        text.push_back(Run(showsText));
        login.push_back(Run(showsLogin));
    }
    auto middle = [](std::vector<double>& times) {
        std::sort(times.begin(), times.end());
        return times[times.size() / 2] * 1000;
    };
    double one = middle(text), other = middle(login);
    std::printf("A window with a text: %.0f ms. The login page: %.0f ms, %.2f times that.\n", one, other,
                other / one);
}

}  // namespace ZoMobile

int main(int count, char** arguments) {
    using namespace ZoMobile;
    try {
        if (count == 1)
            Compare(arguments[0]);
        else if (count == 2)
            ShowText();
        else
            ShowLogin(arguments[1], arguments[2]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
