#include "tools/pack/workshop.h"

#include "tools/zones/zones.h"

namespace ZoMobile::Tools {

void AddAnvil(Pack& pack);

std::vector<Generator> Generators() { return {AddAnvil, AddZones}; }

}  // namespace ZoMobile::Tools
