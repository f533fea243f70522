#pragma once

#include <functional>
#include <optional>
#include <string>

#include "base/bytes.h"
#include "tools/figures/bones.h"
#include "tools/figures/field.h"

namespace ZoMobile::Tools {

/// A point to be painted: where it is on the reference figure and where the surface faces there.
struct Spot {
    std::uint32_t pixel;
    Vec3 place, outwards;
    float open;          ///< 1 in the open, less in hollows
    float edge;          ///< 1 on sharp edges, 0 on flat places
    float tone, thread;  ///< soft and fine noise around 0, for skin, folds and grain
    int layer;           ///< what the piece's `layerAt` says
    float rim;
};
using Paint = std::function<Vec3(const Spot&)>;

/// A part of a figure to be made: a body, and how finely.
struct Piece {
    Body body;
    Vec3 low{-1, -0.05f, -0.5f}, high{1, 2.2f, 0.5f};  ///< what lies outside is left out
    Body only;                                         ///< if set, so is what lies outside of this
    float cell = 0.02f;
    float tolerance = 0.0015f;  ///< how much may be cut off from it to save triangles, in metres
    int pixels = 256;
    bool aroundHead = false;  ///< painted as part of the head, wherever it hangs
    /// For painters: which layer of the piece shows there, and how far it is to its border.
    std::function<std::pair<int, float>(Vec3)> layerAt;
    /// How it follows the joints, if not like skin.
    std::function<SkinWeights(Vec3)> weights = [](Vec3 place) { return WeightsAt(place); };
};

/// A piece on the reference figure, to be shaped and painted. One picture fits all shapes.
struct MadePiece {
    MeshData mesh;
    int pixels = 0;
    std::vector<Spot> spots;

    /// A PNG file.
    Bytes Painted(const Paint& paint) const;
};
MadePiece Make(const Piece& piece);

}  // namespace ZoMobile::Tools
