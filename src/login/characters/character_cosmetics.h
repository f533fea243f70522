#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/routine.h"
#include "session/entry/entry.h"

namespace ZoMobile {

/// The game's website; the deployment file's section "website". Each address may be missing.
struct WebsiteSettings {
    std::string cosmeticsUrl;  ///< tells what the characters of an account wear beyond their armour
    std::string characterUrl;  ///< the public page of a character, without its name
    std::string supportUrl;    ///< where players find help
    std::string brandAddress;  ///< as it is written on the loading screen
    template <class Visitor>
    void Fields(Visitor& field) {
        field("cosmeticsUrl", cosmeticsUrl);
        field("characterUrl", characterUrl);
        field("supportUrl", supportUrl);
        field("brandAddress", brandAddress);
    }
    static WebsiteSettings Read();
};

/// Asks the website for wings, hand effects, fairies and tattoos, which the game server does not list.
/// `dress` gets each character's place and the slot with what was found. Decoration only: failures change
/// nothing.
Routine LookUpCosmetics(std::string account, std::string password, std::vector<CharacterSlot> slots,
                        std::function<void(int, const CharacterSlot&)> dress);

/// The same from a character's public page; one that does not tell changes nothing.
void DressFromPage(const std::string& page, CharacterSlot& slot);

}  // namespace ZoMobile
