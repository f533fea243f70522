/*
 * Offers the composing of the music as this workshop's only generator.
 */
#include "tools/pack/workshop.h"

namespace ZoMobile::Tools {

void ComposePieces(Pack& pack);

std::vector<Generator> Generators() { return {ComposePieces}; }

}  // namespace ZoMobile::Tools
