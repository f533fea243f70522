#include "tools/pack/generators.h"

#include "tools/zones/zones.h"

namespace ZoMobile::Tools {

void Generate(Pack& pack) {
    CopyTypefaces(pack);
    AddZones(pack);
    BuildHalls(pack);
    BuildHallAir(pack);
}

}  // namespace ZoMobile::Tools
