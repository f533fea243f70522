#include "login/characters/character_cosmetics.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "base/deployment.h"
#include "base/text.h"
#include "realm/servers/web_server.h"

namespace ZoMobile {

TEST(Cosmetics, NeitherPasswordNorNameGoesToAPlainAddress) {
    std::atomic<int> requests = 0;
    Realm::ServerLoop loop;
    const int port = Realm::ServeWeb(loop, 0, [&](const Realm::WebRequest&) {
        ++requests;
        return Realm::WebAnswer{};
    });
    for (const char* scheme : {"http://", "HTTP://", ""}) {
        Deployment::Use(Replaced(R"({"website": {"cosmeticsUrl": "@", "characterUrl": "@"}})", "@",
                                 scheme + ("127.0.0.1:" + std::to_string(port)) + "/https://"));
        Routine lookUp = LookUpCosmetics("deneme", "liman42", {{.IsEmpty = false, .CharId = "Selvora"}},
                                         [](int, const CharacterSlot&) {});
        while (lookUp.Step()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_EQ(requests, 0) << scheme;
    }
    Deployment::Use("{}");
}

}  // namespace ZoMobile
