#pragma once

#include <string>
#include <vector>

#include "base/bytes.h"
#include "engine/draw/mesh.h"

namespace ZoMobile::Tools {

/// A model in the format of wings ("ZOWG"). Node 0 is no joint.
struct WingSource {
    struct Node {
        std::string name;
        int parent = -1;
        LocalPlacement place{};
    };
    struct Material {
        int image = 0;
        Color color{1};
    };
    struct Piece {
        int node = 0, material = 0;
        MeshData mesh;
        std::vector<int> bones{};  ///< a node for each bind pose
    };
    struct Channel {
        enum Path : std::uint8_t { Position, Rotation, Scale };
        int node = 0;
        Path path = Position;
        bool step = false;
        std::vector<float> times{};
        std::vector<Vec4> values{};
    };

    std::uint32_t version = 1;
    std::vector<Node> nodes{{"Root"}};
    std::vector<Bytes> images{};
    std::vector<Material> materials{};
    std::vector<Piece> pieces{};
    std::vector<Channel> channels{};

    Bytes File() const;
};

}  // namespace ZoMobile::Tools
