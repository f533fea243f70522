#pragma once

#include <array>
#include <string>
#include <vector>

#include "tools/figures/looks.h"
#include "tools/figures/piece.h"

namespace ZoMobile::Tools {

enum class Stuff : std::uint8_t { Metal, Cloth, Leather, Mail, Trim };

/// A layer of a garment: what is nearest to a point gives it its colour.
struct Layer {
    Body shape;
    Stuff stuff = Stuff::Cloth;
    Body rim;                             ///< if set, a band of trim runs inside of its border
    bool accent = false;                  ///< in the set's second colour
    float lames = 0;                      ///< the height of overlapping plates
    Body emblem;                          ///< what lies in it is painted as trim
    Vec3 (*moves)(Vec3 place) = nullptr;  ///< if set, a point moves like that place of the body
};
using Garment = std::vector<Layer>;

/// Of an armour set, in the order of the item tables' part codes: 10 top, 20 legs, 30 helmet, 40 gloves,
/// 50 boots.
std::array<Garment, 5> ArmorCut(const std::string& cut);

Piece PieceOf(const Garment& garment, int part);
Paint GarmentPaint(const Garment& garment, const ArmorLook& look);
/// Puts the triangles that shine first; the result has two parts then.
MeshData ShiningFirst(const MeshData& mesh, const Garment& garment);

}  // namespace ZoMobile::Tools
