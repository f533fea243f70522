#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/async/routine.h"
#include "session/entry/entry.h"

namespace ZoMobile {

/// Asks the website for wings, hand effects, fairies and tattoos, which the game server does not list.
/// `dress` gets each character's place and the slot with what was found. Decoration only: failures change
/// nothing.
Routine LookUpCosmetics(std::string account, std::string password, std::vector<CharacterSlot> slots,
                        std::function<void(int, const CharacterSlot&)> dress);

/// The same from a character's public page; one that does not tell changes nothing.
void DressFromPage(const std::string& page, CharacterSlot& slot);

}  // namespace ZoMobile
