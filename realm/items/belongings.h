#pragma once

#include "realm/world/feature.h"

namespace ZoMobile::Realm {

// What several features do with a hero's bag and purse.

/// Null for a position that is none.
inline ZoItemSlot* BagPlace(Hero& hero, std::size_t position) {
    return position < BagSize ? &hero.items[BagStart + position] : nullptr;
}

/// Onto a stack of its kind, else into a free place, without a word to the client. -1 when there is no room.
int Stow(Hero& hero, const ZoItemSlot& item);
/// What lies in that place of the bag now.
void TellBagPlace(const Hero& hero, int position);
/// All places of the bag.
void TellBag(const Hero& hero);
/// More coins or, below 0, fewer; the client hears of it.
void ChangeGold(Hero& hero, i64 by);

}  // namespace ZoMobile::Realm
