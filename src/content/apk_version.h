#pragma once

#include <string>
#include <string_view>

#include "base/async/routine.h"

namespace ZoMobile {

/// The installed app, whose version code the device tells; `app` sets it once.
class ZoApkVersion {
public:
    static constexpr int Unknown = 2147483647;
    static int Current() { return current; }
    static void Set(int versionCode) { current = versionCode >= 1 ? versionCode : Unknown; }
    /// "?" when the code is not known.
    static std::string Label();
    /// A web address that may be opened: the given one, or the known download page in place of any other
    /// kind.
    static std::string SafeUrl(std::string_view url);

private:
    static inline int current = Unknown;
};

/// The patch server's word on newer apps.
struct ZoApkInfo {
    int versionCode = 0, minVersionCode = 0;
    std::string url;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("versionCode", versionCode);
        field("minVersionCode", minVersionCode);
        field("url", url);
    }
};

struct ZoApkOffer {
    bool newer = false;     ///< there is a newer app to offer
    bool required = false;  ///< this one may not play any more
    int latest = 0;
    std::string url;
};

/// Asks the patch server whether there is a newer app. No answer within seconds counts as none.
Routine CheckApk(ZoApkOffer& offer);

}  // namespace ZoMobile
