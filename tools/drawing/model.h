#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "engine/draw/mesh.h"
#include "engine/draw/models/clip.h"

namespace tinygltf {
class Model;
}

namespace ZoMobile::Tools {

/// A model that a program builds, in the space of the engine. Nodes, materials and skins are known by their
/// number in the order of adding.
class Model {
public:
    struct Node {
        std::string name;
        int parent = -1;
        Vec3 position{0};
        Quat rotation{1, 0, 0, 0};
        Vec3 scale{1};
    };
    struct Material {
        std::string name;
        Color color{1};
        Bytes texture;        ///< a PNG file
        std::string picture;  ///< or the name of one beside the model
        float smoothness = 0, metallic = 0;
        float alphaCutoff = 0;
        bool blended = false;
        bool bothSides = false;
        bool unlit = false;  ///< shows its own colours, whatever light there is
    };
    Model();
    ~Model();

    int AddNode(const Node& node);
    int AddMaterial(const Material& material);
    /// One material for each part of the mesh; with bones, the mesh follows them by its weights.
    void AddMesh(int node, const MeshData& mesh, const std::vector<int>& materials,
                 const std::vector<int>& bones = {});
    /// Tracks find their nodes by path.
    void AddClip(const std::string& name, const std::vector<ClipTrack>& tracks);

    /// As a binary glTF 2.0 file.
    Bytes Glb() const;

private:
    std::unique_ptr<tinygltf::Model> file_;
    std::vector<std::string> paths_;  ///< of the nodes
};

}  // namespace ZoMobile::Tools
