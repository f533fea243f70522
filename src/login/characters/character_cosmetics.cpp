/*
 * Finds the cosmetic items of an account's characters and hands each dressed slot to a callback.
 * The account endpoint is asked first, with one request for all characters; when it gives no
 * usable list, the characters' public pages are fetched one after another and searched as text.
 * Both ways end in the same dressing step on the routine's own copy of the slots.
 */
#include "login/characters/character_cosmetics.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "net/http.h"
#include "net/website_settings.h"

namespace ZoMobile {

namespace {

struct CosmeticCharacter {
    std::string id;
    std::uint32_t wing = 0, leftPathos = 0, rightPathos = 0, fairy = 0, tattoo = 0;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("id", id);
        field("wing", wing);
        field("leftPathos", leftPathos);
        field("rightPathos", rightPathos);
        field("fairy", fairy);
        field("tattoo", tattoo);
    }
    // Writes all five ids, so one that was not found sets the slot's earlier value to 0.
    void Dress(CharacterSlot& slot) const {
        slot.WingItemId = wing;
        slot.LeftPathosItemId = leftPathos;
        slot.RightPathosItemId = rightPathos;
        slot.FairyItemId = fairy;
        slot.TattooItemId = tattoo;
    }
};
struct CosmeticResponse {
    bool ok = false;
    // Unset sends the lookup on to the public pages, while an empty list counts as an answer and
    // ends it.
    std::optional<std::vector<CosmeticCharacter>> characters;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("ok", ok);
        field("characters", characters);
    }
};

using Found = std::function<void(int, const CharacterSlot&)>;

/// Passwords and players' names go nowhere else.
bool IsHttps(std::string_view url) { return StartsIgnoringCase(url, "https://"); }

// Keeps references into the caller's frame across the wait, so the caller has to await it to the
// end. On failure the response stays as it was, with ok still false.
Routine AskEndpoint(const WebsiteSettings& website, std::string account, std::string password,
                    CosmeticResponse& response) {
    HttpTransfer transfer(
        {.url = website.cosmeticsUrl,
         .form = {{"account_id", std::move(account)}, {"account_pass", std::move(password)}},
         .idleSeconds = 10,
         .certificate = website.certificate});
    co_await Until([&] { return transfer.Done(); });
    if (!transfer.Succeeded()) {
        Log::Warn("ZOMOBILE_CHRSELECT_COSMETICS: live inventory unavailable (HTTP {}).", transfer.Status());
        co_return;
    }
    try {
        response = ReadJson<CosmeticResponse>(transfer.Body());
    } catch (const JsonError& error) {
        Log::Warn("ZOMOBILE_CHRSELECT_COSMETICS: invalid response {}", error.what());
    }
}

/// "42" : 700123 in the text; 0 when it is not there.
std::uint32_t ReadPublicSlot(std::string_view text, int key) {
    // The quotes keep key 42 from matching inside 142 or 420.
    std::string quoted = "\"" + std::to_string(key) + "\"";
    for (std::size_t at = 0; (at = text.find(quoted, at)) != std::string_view::npos;) {
        at += quoted.size();
        std::string_view rest = Trimmed(text.substr(at));
        // The same quoted digits can also stand as a value; only those followed by a colon are a
        // key.
        if (!rest.starts_with(':')) continue;
        rest = Trimmed(rest.substr(1));
        // Cuts after the leading digits, so "700123,..." leaves 700123. A value that does not
        // begin with a digit leaves nothing, and the search goes on.
        rest = rest.substr(0, rest.find_first_not_of("0123456789"));
        if (rest.empty()) continue;
        auto number = ParseInteger(rest);
        return number && *number <= UINT32_MAX ? static_cast<std::uint32_t>(*number) : 0;
    }
    return 0;
}

Routine AskPublicPages(const WebsiteSettings& website, std::vector<CharacterSlot> slots, Found dress) {
    std::string url = website.characterUrl;
    if (!IsHttps(url)) co_return;
    while (url.ends_with('/')) url.pop_back();
    for (std::size_t i = 0; i < slots.size(); ++i) {
        if (slots[i].IsEmpty || slots[i].CharId.empty()) continue;
        // The tick count makes each address a new one, so that a cache does not answer with an
        // older page.
        HttpTransfer transfer({.url = url + "/" + EscapedForUrl(Trimmed(slots[i].CharId)) +
                                      "?live=" + std::to_string(Clock::UtcTicks()),
                               .headers = {{"Cache-Control", "no-cache"}},
                               .idleSeconds = 7,
                               .certificate = website.certificate});
        co_await Until([&] { return transfer.Done(); });
        if (!transfer.Succeeded()) continue;
        DressFromPage(transfer.Body(), slots[i]);
        // Called for each page that was fetched, even if it had no equipment attribute; the slot
        // is then passed on unchanged.
        dress(static_cast<int>(i), slots[i]);
    }
}

}  // namespace

void DressFromPage(const std::string& page, CharacterSlot& slot) {
    constexpr std::string_view attribute = "data-sub-equipment=\"";
    std::size_t start = page.find(attribute);
    if (start == std::string::npos) return;
    start += attribute.size();
    std::string worn = page.substr(start, page.find('"', start) - start);
    // Quotes inside the attribute are written as entities, and ReadPublicSlot looks for real ones
    // around its keys.
    worn = Replaced(Replaced(worn, "&quot;", "\""), "&#34;", "\"");
    CosmeticCharacter{.wing = ReadPublicSlot(worn, 42),
                      .leftPathos = ReadPublicSlot(worn, 44),
                      .rightPathos = ReadPublicSlot(worn, 45),
                      .fairy = ReadPublicSlot(worn, 47),
                      .tattoo = ReadPublicSlot(worn, 48)}
        .Dress(slot);
}

Routine LookUpCosmetics(std::string account, std::string password, std::vector<CharacterSlot> slots,
                        Found dress) {
    // Without an account or password even the public pages are not asked.
    if (account.empty() || password.empty()) co_return;
    const WebsiteSettings website = WebsiteSettings::Read();
    CosmeticResponse response;
    if (IsHttps(website.cosmeticsUrl))
        co_await AskEndpoint(website, std::move(account), std::move(password), response);
    else if (!website.cosmeticsUrl.empty())
        Log::Warn("ZOMOBILE_CHRSELECT_COSMETICS: HTTPS endpoint is required.");
    if (!response.ok || !response.characters) {
        co_await AskPublicPages(website, std::move(slots), std::move(dress));
        co_return;
    }
    for (const CosmeticCharacter& character : *response.characters)
        for (std::size_t i = 0; i < slots.size(); ++i) {
            // Ids are compared without outer spaces or case, and the first slot that matches takes
            // the character. An empty id matches none.
            if (slots[i].IsEmpty || Trimmed(character.id).empty() ||
                !SameIgnoringCase(Trimmed(slots[i].CharId), Trimmed(character.id)))
                continue;
            character.Dress(slots[i]);
            dress(static_cast<int>(i), slots[i]);
            break;
        }
    Log::Info("ZOMOBILE_CHRSELECT_COSMETICS: live cosmetics updated.");
}

}  // namespace ZoMobile
