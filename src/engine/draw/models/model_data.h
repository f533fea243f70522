#pragma once

#include "engine/assets/asset_store.h"
#include "engine/draw/mesh.h"
#include "engine/draw/models/clip.h"
#include "engine/draw/pictures.h"

namespace ZoMobile {
inline namespace Engine {

/// What a glTF 2.0 file holds, as plain data in the engine's own space.
struct ModelData {
    struct Node {
        std::string name;
        int parent = -1;  ///< always before its children
        Vec3 position{0}, scale{1};
        Quat rotation{1, 0, 0, 0};
        int mesh = -1;
        std::vector<int> bones;
    };
    struct Surface {
        std::string name;
        Color color{1};
        int picture = -1;
        float cutoff = 0, smoothness = 0, metallic = 0;
        bool blended = false, bothSides = false, unlit = false;
    };
    struct SurfacePicture {
        std::string name;  ///< may be empty
        std::string path;  ///< of a picture file beside the model; else the pixels are here
        Picture pixels;
        bool repeats = true, smooth = true;
    };
    struct Figure {
        std::string name;
        MeshData mesh;
        std::vector<int> surfaces;  ///< of each part; -1 for the plain one
    };
    struct Motion {
        std::string name;
        std::vector<ClipTrack> tracks;
    };
    std::vector<Node> nodes;
    std::vector<Surface> surfaces;
    std::vector<SurfacePicture> pictures;
    std::vector<Figure> figures;
    std::vector<Motion> motions;
};

/// Throws DataError on a file that breaks the rules. From any thread.
ModelData DecodeModel(const AssetFile& file);

}  // namespace Engine
}  // namespace ZoMobile
