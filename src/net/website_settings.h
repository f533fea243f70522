#pragma once

#include <string>

#include "base/deployment.h"

namespace ZoMobile {

/// The game's website; the deployment file's section "website". Each address may be missing.
struct WebsiteSettings {
    std::string cosmeticsUrl;  ///< tells what the characters of an account wear beyond their armour
    std::string characterUrl;  ///< the public page of a character, without its name
    std::string supportUrl;    ///< where players find help
    std::string brandAddress;  ///< as it is written on the loading screen
    std::string certificate;   ///< PEM; vouches for the first two, in place of those that the system trusts
    template <class Visitor>
    void Fields(Visitor& field) {
        field("cosmeticsUrl", cosmeticsUrl);
        field("characterUrl", characterUrl);
        field("supportUrl", supportUrl);
        field("brandAddress", brandAddress);
        field("certificate", certificate);
    }
    static WebsiteSettings Read();
};
inline const Deployment::Section<WebsiteSettings> WebsiteSettingsSection("website");
inline WebsiteSettings WebsiteSettings::Read() { return WebsiteSettingsSection.Read(); }

}  // namespace ZoMobile
