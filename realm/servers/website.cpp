/*
 * Answers web requests for what characters wear, from the accounts as they stand at each request.
 * A login form posted to the endpoint gets JSON about all characters of the account, and a path
 * with a character's name gets a small page about that one. OpenWebsite starts the server first,
 * since the addresses it returns need the port.
 */
#include "realm/servers/website.h"

#include <fmt/core.h>

#include <algorithm>

#include "base/text.h"
#include "net/http.h"
#include "realm/servers/frame_guest.h"
#include "realm/servers/tls_guest.h"
#include "realm/servers/web_server.h"

namespace ZoMobile::Realm {

namespace {

const std::string Endpoint = "/character_cosmetics.php", Pages = "/character/";
// The names are the keys of the JSON; the page uses the slot numbers instead.
constexpr std::pair<const char*, std::size_t> Adornments[] = {{"wing", WingSlot},
                                                              {"leftPathos", LeftPathosSlot},
                                                              {"rightPathos", RightPathosSlot},
                                                              {"fairy", FairySlot},
                                                              {"tattoo", TattooSlot}};

// Compares whole fields in their escaped form, so their order and further fields don't matter, but
// the client must escape just as EscapedForUrl does.
bool Opens(std::string_view form, const Account& account) {
    const auto fields = Split(form, '&');
    return std::ranges::count(fields, "account_id=" + EscapedForUrl(account.name)) &&
           std::ranges::count(fields, "account_pass=" + EscapedForUrl(account.password));
}

std::string CosmeticsOf(const Account& account) {
    JsonValue characters = JsonValue::Array();
    for (const auto& hero : account.slots) {
        if (!hero) continue;
        JsonValue character = JsonValue::Members{{"id", hero->name}};
        for (const auto& [key, place] : Adornments) character.Set(key, std::int64_t{hero->items[place].Id});
        characters.Add(std::move(character));
    }
    return ToJsonText(JsonValue::Members{{"ok", true}, {"characters", characters}});
}

std::string PageOf(const Hero& hero) {
    std::vector<std::string> worn;
    for (const auto& [key, place] : Adornments)
        worn.push_back(fmt::format("&quot;{}&quot;: {}", place, hero.items[place].Id));
    // The quotes inside are written as entities, since the attribute itself ends at the first
    // plain quote.
    return "<div data-sub-equipment=\"{" + Join(worn, ", ") + "}\"></div>";
}

WebAnswer Answer(const Common& common, const WebRequest& request) {
    for (const Account& account : common.accounts) {
        if (request.path == Endpoint && Opens(request.body, account)) return {.body = CosmeticsOf(account)};
        for (const auto& hero : account.slots)
            if (hero && request.path == Pages + EscapedForUrl(hero->name)) return {.body = PageOf(*hero)};
    }
    // A failed login is still a 200 with "ok" false; only unknown paths get 404.
    return request.path == Endpoint ? WebAnswer{.body = R"({"ok": false})"} : WebAnswer{.status = 404};
}

}  // namespace

JsonValue OpenWebsite(ServerLoop& loop, const Certificate& certificate, const Common& common) {
    // The lambda keeps only a reference, so common must live as long as the loop serves requests.
    const int port =
        ServeWeb(loop, certificate, [&common](const WebRequest& request) { return Answer(common, request); });
    const std::string site = "https://localhost:" + std::to_string(port);
    return JsonValue::Members{{"cosmeticsUrl", site + Endpoint},
                              {"characterUrl", site + Pages},
                              {"certificate", certificate.Pem()},
                              {"brandAddress", "sarvenn.example"},
                              {"supportUrl", "https://sarvenn.example/destek"}};
}

}  // namespace ZoMobile::Realm
