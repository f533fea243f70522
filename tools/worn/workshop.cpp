/*
 * Hands out the generators of worn things; the declarations must match their definitions
 * elsewhere.
 */
#include "tools/pack/workshop.h"

namespace ZoMobile::Tools {

void AddCapeModels(Pack& pack);
void AddArmbands(Pack& pack);
void AddWings(Pack& pack);
void AddCosmetics(Pack& pack);

std::vector<Generator> Generators() { return {AddCapeModels, AddArmbands, AddWings, AddCosmetics}; }

}  // namespace ZoMobile::Tools
