#include "tools/pack/workshop.h"

namespace ZoMobile::Tools {

// What is seen before the world.

void CopyTypefaces(Pack& pack);
void BuildHalls(Pack& pack);
void BuildHallAir(Pack& pack);
void PaintCrests(Pack& pack);
/// Of the world, for the screens that players wait at.
void PaintVistas(Pack& pack);
/// The game's name, the moon of the login page, and what lies behind the servers.
void PaintLoginArt(Pack& pack);

std::vector<Generator> Generators() {
    return {
        CopyTypefaces, BuildHalls, BuildHallAir, PaintCrests, PaintVistas, PaintLoginArt,
    };
}

}  // namespace ZoMobile::Tools
