#include "tools/pack/generators.h"

namespace ZoMobile::Tools {

void Generate(Pack& pack) { CopyTypefaces(pack); }

}  // namespace ZoMobile::Tools
