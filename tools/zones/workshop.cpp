#include "tools/pack/workshop.h"

#include "tools/zones/zones.h"

namespace ZoMobile::Tools {

std::vector<Generator> Generators() { return {AddZones}; }

}  // namespace ZoMobile::Tools
