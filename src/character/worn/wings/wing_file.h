#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/draw/material.h"
#include "engine/draw/mesh.h"

namespace ZoMobile {

class ZoCleanMotionSource;

/// All that a model file of wings, a fairy or a tattoo holds ("ZOWG"). It is read once, and its meshes and
/// materials serve every wearer.
struct WingFile {
    struct Node {
        std::string name;
        int parent = -1;  ///< an earlier one; negative for the model itself
        LocalPlacement place;
    };
    struct Piece {
        int node = 0;
        Ref<Mesh> mesh;
        Ref<Material> material;
        std::vector<int> bones;  ///< nodes; none for a rigid piece
    };
    struct Channel {
        enum Path : std::uint8_t { Position, Rotation, Scale };
        int node = 0;
        Path path = Position;
        bool step = false;
        std::vector<float> times;  ///< never empty
        std::vector<Vec4> values;
    };

    bool nativeSpace = false;  ///< its motion data places the joints too, in the model's own space
    std::vector<Node> nodes;   ///< joint j is node j + 1
    std::vector<Piece> pieces;
    std::vector<Channel> channels;
    float duration = 0;
    std::shared_ptr<const ZoCleanMotionSource> motion;  ///< null for most

    static std::string PathOf(const std::string& file) { return "ZoWings/" + file; }
    /// Null, with a warning, when it is missing or broken.
    static std::shared_ptr<const WingFile> Load(const std::string& file);
    /// Throws DataError.
    static WingFile Parse(const std::string& file, ByteSpan bytes);
};

}  // namespace ZoMobile
