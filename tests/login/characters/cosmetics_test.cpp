/*
 * Runs the cosmetics lookup against a local web server and checks when it may ask and what it
 * finds. The deployment text tells the lookup which addresses and certificate to use, so a test
 * changes that text, steps the Routine to its end and looks at the wing handed to the callback.
 * Both tests end by setting an empty deployment, since the setting would otherwise outlast them.
 */
#include "login/characters/character_cosmetics.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "base/deployment.h"
#include "base/text.h"
#include "realm/servers/frame_guest.h"
#include "realm/servers/tls_guest.h"
#include "realm/servers/web_server.h"
#include "realm/servers/website.h"

namespace ZoMobile {

TEST(Cosmetics, NeitherPasswordNorNameGoesToAPlainAddress) {
    // Atomic, so that the handler may count from a thread other than the one that reads it.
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

TEST(Cosmetics, ComeFromAWebsiteThatCanProveItself) {
    const Realm::Certificate own, foreign;
    Realm::Common common;
    common.accounts[0].Find("Marisk")->items[Realm::WingSlot].Id = 810179123;
    Realm::ServerLoop loop;
    const JsonValue website = Realm::OpenWebsite(loop, own, common);
    const std::string site = ToJsonText(JsonValue::Members{{"website", website}});
    // Works on a copy of the website, so one case's change does not reach the next.
    auto with = [&](const char* key, const std::string& value) {
        JsonValue changed = website;
        changed.Set(key, value);
        return ToJsonText(JsonValue::Members{{"website", changed}});
    };
    // With characterUrl emptied a wrong password finds nothing. With it in place the same wrong
    // password still yields wing 810179123, but an empty password yields 0.
    const struct {
        const char* what;
        std::string deployment, password;
        std::uint32_t wing;
    } cases[] = {{"the endpoint", with("characterUrl", ""), "liman42", 810179123},
                 {"refused", with("characterUrl", ""), "wrong", 0},
                 {"refused, but public", site, "wrong", 810179123},
                 {"no password", site, "", 0},
                 {"unknown to the system", with("certificate", ""), "liman42", 0},
                 {"another certificate", with("certificate", foreign.Pem()), "liman42", 0},
                 {"another host", Replaced(site, "localhost", "127.0.0.1"), "liman42", 0}};
    for (const auto& one : cases) {
        Deployment::Use(one.deployment);
        // Zeros stand for "nothing reported", since the callback may not run at all. The character
        // is in slot 1, so the slot number has to come back right too.
        std::uint32_t wings[2] = {};
        Routine lookUp =
            LookUpCosmetics("deneme", one.password, {{}, {.IsEmpty = false, .CharId = "Marisk"}},
                            [&](int slot, const CharacterSlot& found) { wings[slot] = found.WingItemId; });
        while (lookUp.Step()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_EQ(wings[1], one.wing) << one.what;
    }
    Deployment::Use("{}");
}

}  // namespace ZoMobile
