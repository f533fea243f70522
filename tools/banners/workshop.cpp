#include "tools/pack/workshop.h"

namespace ZoMobile::Tools {

// What tells of kills, missions and loot.

void PaintKillBanners(Pack& pack);
void PaintLootArt(Pack& pack);

std::vector<Generator> Generators() { return {PaintKillBanners, PaintLootArt}; }

}  // namespace ZoMobile::Tools
