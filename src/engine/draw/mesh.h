#pragma once

#include <array>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "base/object.h"
#include "engine/draw/gpu/gpu_name.h"
#include "engine/scene/space.h"

namespace ZoMobile {
inline namespace Engine {

/// The bones that move a vertex, by their places in the mesh's bone list, and how much each does.
struct SkinWeights {
    std::array<std::uint16_t, 4> bones{};
    Vec4 weights{0};
};

struct SubMesh {
    std::uint32_t firstIndex = 0, indexCount = 0;
};

/// A mesh with fewer triangles between the same vertices, for the distance.
struct MeshLevel {
    float error = 0;             ///< how far its surface strays, in the mesh's units
    std::vector<SubMesh> parts;  ///< counted on from the end of the mesh's own indices
};

/// Lists are either empty or have one entry for each vertex.
struct MeshData {
    std::vector<Vec3> vertices;
    std::vector<Vec3> normals;
    std::vector<Vec2> uvs;
    std::vector<Color> tints;
    std::vector<Vec4> second, third;  ///< for shaders that want more
    std::vector<SkinWeights> skin;

    std::vector<std::uint32_t> indices;  ///< three a triangle, clockwise from its front
    std::vector<SubMesh> parts;          ///< one for each material; empty means one of everything
    std::vector<Mat4> bindPoses;         ///< from the mesh into each bone

    std::vector<MeshLevel> levels;            ///< ever coarser
    std::vector<std::uint32_t> levelIndices;  ///< of all those
    /// All triangles are drawn while so much, in the world's metres, could be seen.
    float wholeBelow = 0;

    void ComputeNormals();
    /// Orders the triangles as a graphics card likes them and makes the levels. It takes milliseconds, so it
    /// is for whoever reads a file in the background.
    void Optimize();
};

/// Vertices as the graphics card reads them, one after the other.
struct PackedMeshData {
    /// In the order of their places in a shader.
    enum class Channel : std::uint8_t { Place, Normal, Uv, Tint, Second, Third };
    enum class Number : std::uint8_t { Float, Half, SignedByte, Byte };  ///< bytes read as fractions
    struct Field {
        Channel channel;
        Number number;
        std::uint8_t count, offset;
    };
    std::span<const Field> layout;  ///< outlives the mesh
    std::size_t stride = 0;
    Bytes vertices, indices;
    bool shortIndices = true;
    std::vector<SubMesh> parts;
    Bounds box;
};

/// Triangles to draw. What does not fit together, like an index beyond the vertices, is refused with a
/// DataError; everything else may rely on it.
class Mesh final : public Object {
public:
    explicit Mesh(MeshData data);
    static Ref<Mesh> Make(MeshData data) { return MakeAsset<Mesh>(std::move(data)); }

    /// Its Data() stays empty.
    explicit Mesh(PackedMeshData packed);
    /// Null for a mesh of lists.
    const PackedMeshData* Packed() const { return packed_.get(); }

    std::string name;

    const MeshData& Data() const { return data_; }
    std::span<const SubMesh> Parts() const { return parts_; }
    /// Those of the coarsest level that strays no farther.
    std::span<const SubMesh> Parts(float error) const {
        for (auto level = data_.levels.rbegin(); level != data_.levels.rend(); ++level)
            if (level->error <= error) return level->parts;
        return parts_;
    }
    void Set(MeshData data);
    /// Rewrites it in place, also each frame, without making the lists anew. A refused change leaves it
    /// empty.
    template <class Change>
    void Rewrite(Change change) {
        data_.levels.clear();
        data_.levelIndices.clear();
        change(data_);
        Rewritten();
    }

    const Bounds& Box() const { return box_; }
    void SetBox(const Bounds& box) { box_ = box; }

    /// Two bytes an index do for most meshes; the renderer uploads them so.
    bool HasShortIndices() const {
        return packed_ ? packed_->shortIndices : data_.vertices.size() <= 0x10000;
    }
    std::uint64_t Version() const { return version_; }
    /// Equal for meshes whose bind poses are.
    std::uint64_t BindPosesKey() const { return bindPosesKey_; }
    mutable GpuMesh gpu;

private:
    void Rewritten();
    void Adopt();

    MeshData data_;
    std::unique_ptr<PackedMeshData> packed_;
    std::vector<SubMesh> parts_;
    Bounds box_;
    std::uint64_t version_ = 0, bindPosesKey_ = 0;
};

}  // namespace Engine
}  // namespace ZoMobile
