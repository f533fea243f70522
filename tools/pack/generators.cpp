#include "tools/pack/generators.h"

#include "tools/zones/zones.h"

namespace ZoMobile::Tools {

void Generate(Pack& pack) {
    CopyTypefaces(pack);
    AddZones(pack);
}

}  // namespace ZoMobile::Tools
