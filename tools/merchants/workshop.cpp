#include "tools/pack/workshop.h"

namespace ZoMobile::Tools {

// What shops, stalls and the premium store need beside their layouts.

void WriteShopCatalog(Pack& pack);
void PaintStalls(Pack& pack);
void PaintStore(Pack& pack);

std::vector<Generator> Generators() { return {WriteShopCatalog, PaintStalls, PaintStore}; }

}  // namespace ZoMobile::Tools
