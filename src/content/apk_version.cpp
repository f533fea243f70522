/*
 * Fetches apk.json from the patch server and fills the offer if it names a newer version than the
 * installed one. On a timeout, a failed transfer, unreadable JSON or an unknown installed version,
 * the offer stays as the caller passed it.
 */
#include "content/apk_version.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/record.h"
#include "base/text.h"
#include "content/patch_config.h"
#include "content/web_address.h"
#include "net/http.h"

namespace ZoMobile {

static constexpr double LongestCheck = 8;

std::string ZoApkVersion::Label() { return current == Unknown ? "?" : std::to_string(current); }

std::string ZoApkVersion::SafeUrl(std::string_view url) {
    url = Trimmed(url);
    return WebAddress::Parse(url) ? std::string(url) : ZoPatchConfig::Current().downloadPage;
}

Routine CheckApk(ZoApkOffer& offer) {
    // The ticks make each address new, so a cache keyed by address holds no old answer.
    std::string address =
        ZoPatchConfig::Current().PatchBaseUrl() + "apk.json?t=" + std::to_string(Clock::UtcTicks());
    HttpTransfer transfer(
        {.url = address, .idleSeconds = static_cast<int>(LongestCheck), .redirects = PatchRedirects});
    // Limits the whole check, as the idle limit alone lets a slow trickle run on.
    double end = Clock::RunningSeconds() + LongestCheck;
    co_await Until([&] { return transfer.Done() || Clock::RunningSeconds() >= end; });
    if (!transfer.Done() || !transfer.Succeeded()) co_return;

    ZoApkInfo info;
    try {
        info = ReadJson<ZoApkInfo>(transfer.Body());
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_APK_CHECK: {}", error.what());
        co_return;
    }
    int installed = ZoApkVersion::Current();
    if (info.versionCode < 1 || installed == ZoApkVersion::Unknown || installed >= info.versionCode)
        co_return;
    // Installed 12 with minimum 13 and latest 15 is required; a minimum of 0 never is.
    offer = {true, info.minVersionCode >= 1 && installed < info.minVersionCode, info.versionCode,
             ZoApkVersion::SafeUrl(info.url)};
    Log::Info("ZOMOBILE_APK_CHECK: kurulu={} yeni={} zorunlu={}", installed, info.versionCode,
              TrueOrFalse(offer.required));
}

}  // namespace ZoMobile
