/*
 * Lists the functions that each add one kind of content to a pack.
 */
#include "tools/pack/workshop.h"

#include "tools/zones/zones.h"

namespace ZoMobile::Tools {

void AddAnvil(Pack& pack);
void AddChunks(Pack& pack);

std::vector<Generator> Generators() { return {AddAnvil, AddChunks, AddZones}; }

}  // namespace ZoMobile::Tools
