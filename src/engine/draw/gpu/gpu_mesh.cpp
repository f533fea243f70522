/*
 * Puts meshes and overlay lists into OpenGL vertex arrays and buffers, and draws from them. Bind()
 * uploads when BindArray() asks for it and returns early otherwise. SetInstances() has to fill the
 * instance buffer before a mesh is drawn, since Draw() picks a range of it; an overlay list has to
 * be bound by the caller before its batches are drawn. Upload() writes to whatever buffer is bound
 * to its target, so binding comes first.
 */
#include <GLES3/gl3.h>

#include <bit>
#include <cstddef>
#include <glm/gtc/packing.hpp>

#include "engine/draw/gpu/gpu.h"
#include "engine/draw/graphics.h"
#include "engine/draw/mesh.h"
#include "engine/draw/overlay.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// The rows take places 8 to 10, where the vertex stage declares aRow0 to aRow2.
constexpr GLuint InstancePlace = 8;

// Counts the draw even when DrawsEmpty turns it into one of 0 indices. 300 indices with 5
// instances add 500 triangles.
GLsizei Counted(std::size_t indices, std::size_t instances) {
    ++Graphics::Drawn.calls;
    Graphics::Drawn.triangles += static_cast<std::int64_t>(indices / 3 * instances);
    return Graphics::DrawsEmpty ? 0 : GLsizei(indices);
}

const void* Offset(std::size_t bytes) { return reinterpret_cast<const void*>(bytes); }

/// What changes from frame to frame gets one of a few sizes and keeps its memory. Ever new ones leave holes
/// in the driver's memory that nothing fits into again.
void Upload(GLenum target, const void* data, std::size_t bytes, bool changing) {
    if (!changing) return glBufferData(target, GLsizeiptr(bytes), data, GL_STATIC_DRAW);
    GLint held = 0;
    glGetBufferParameteriv(target, GL_BUFFER_SIZE, &held);
    // 5000 bytes ask for 8192, and a buffer of 8192 to 32768 bytes is kept for them. For 0 bytes
    // bit_ceil gives 1.
    const std::size_t size = std::bit_ceil(bytes), before = static_cast<std::size_t>(held);
    if (before < size || before > 4 * size) glBufferData(target, GLsizeiptr(size), nullptr, GL_DYNAMIC_DRAW);
    glBufferSubData(target, 0, GLsizeiptr(bytes), data);
}

/// Puts lists of a mesh one after the other into its vertex buffer.
class ListWriter {
public:
    // The pointer has to be set before the data is appended, because the size so far is the list's
    // offset. OpenGL records the bound buffer and this offset, so the contents may be uploaded
    // later.
    template <class T>
    void Add(GLuint place, const std::vector<T>& list, GLint parts, GLenum type, bool fractions = false,
             bool whole = false) {
        if (list.empty()) return glDisableVertexAttribArray(place);
        glEnableVertexAttribArray(place);
        // aBones is a uvec4, which needs the integer call; the other one would turn the numbers
        // into floats.
        if (whole)
            glVertexAttribIPointer(place, parts, type, sizeof(T), Offset(bytes_.size()));
        else
            glVertexAttribPointer(place, parts, type, fractions, sizeof(T), Offset(bytes_.size()));
        const auto* data = reinterpret_cast<const std::uint8_t*>(list.data());
        bytes_.insert(bytes_.end(), data, data + list.size() * sizeof(T));
    }
    Bytes& All() { return bytes_; }
    void Clear() { bytes_.clear(); }

private:
    Bytes bytes_;
};

void UploadPacked(const PackedMeshData& packed) {
    // Indexed by field.number, so the order has to be that of PackedMeshData::Number. From
    // SignedByte on the values are normalized, so an unsigned byte of 255 reads as 1.
    constexpr GLenum types[] = {GL_FLOAT, GL_HALF_FLOAT, GL_BYTE, GL_UNSIGNED_BYTE};
    for (const PackedMeshData::Field& field : packed.layout) {
        glEnableVertexAttribArray(GLuint(field.channel));
        glVertexAttribPointer(GLuint(field.channel), field.count, types[int(field.number)],
                              field.number >= PackedMeshData::Number::SignedByte, GLsizei(packed.stride),
                              Offset(field.offset));
    }
    Upload(GL_ARRAY_BUFFER, packed.vertices.data(), packed.vertices.size(), false);
    Upload(GL_ELEMENT_ARRAY_BUFFER, packed.indices.data(), packed.indices.size(), false);
}

}  // namespace

void Gpu::Bind(const Mesh& mesh) {
    const bool changing = mesh.Version() > 2;
    if (!BindArray(mesh.gpu, mesh.Version(), changing)) return;
    // The divisor moves these on once per instance instead of once per vertex. Where they point is
    // left to Draw(), which knows the first instance.
    for (GLuint row = 0; row < 3; ++row) {
        glEnableVertexAttribArray(InstancePlace + row);
        glVertexAttribDivisor(InstancePlace + row, 1);
    }
    if (mesh.Packed()) return UploadPacked(*mesh.Packed());
    const MeshData& data = mesh.Data();
    static ListWriter writer;
    static std::vector<std::uint32_t> normals;
    writer.Clear();
    normals.clear();
    for (const Vec3& normal : data.normals) normals.push_back(glm::packSnorm3x10_1x2(Vec4(normal, 0)));
    writer.Add(0, data.vertices, 3, GL_FLOAT);
    writer.Add(1, normals, 4, GL_INT_2_10_10_10_REV, true);
    writer.Add(2, data.uvs, 2, GL_FLOAT);
    writer.Add(3, data.tints, 4, GL_FLOAT);
    writer.Add(4, data.second, 4, GL_FLOAT);
    writer.Add(5, data.third, 4, GL_FLOAT);
    std::vector<Vec4> weights;
    std::vector<std::array<std::uint16_t, 4>> bones;
    for (const SkinWeights& skin : data.skin) {
        weights.push_back(skin.weights);
        bones.push_back(skin.bones);
        // A bone without weight may have any number, and the shader reads it all the same.
        for (int i = 0; i < 4; ++i)
            if (!(skin.weights[i] > 0)) bones.back()[std::size_t(i)] = 0;
    }
    writer.Add(6, weights, 4, GL_FLOAT);
    writer.Add(7, bones, 4, GL_UNSIGNED_SHORT, false, true);
    Upload(GL_ARRAY_BUFFER, writer.All().data(), writer.All().size(), changing);
    // Level indices follow the main ones in one buffer, and a part's firstIndex counts through
    // both.
    auto upload = [&]<class Index>(std::vector<Index>& all) {
        all.assign(data.indices.begin(), data.indices.end());
        all.insert(all.end(), data.levelIndices.begin(), data.levelIndices.end());
        Upload(GL_ELEMENT_ARRAY_BUFFER, all.data(), all.size() * sizeof(Index), changing);
    };
    static std::vector<std::uint16_t> small;
    static std::vector<std::uint32_t> large;
    // Draw() chooses the index type by the same HasShortIndices(), so the two have to agree.
    mesh.HasShortIndices() ? upload(small) : upload(large);
}

void Gpu::SetInstances(std::span<const Instance> instances) {
    BeginPainting();
    BindInstances();
    Upload(GL_ARRAY_BUFFER, instances.data(), instances.size_bytes(), true);
}

void Gpu::Draw(const Mesh& mesh, const SubMesh& part, std::size_t firstInstance, std::size_t instances) {
    Bind(mesh);
    // Bind() may leave the mesh's vertex buffer bound, and the pointers below take the buffer that
    // is bound now.
    BindInstances();
    // The range starts through the pointers, since the draw calls of OpenGL ES 3.0 take no first
    // instance. At 48 bytes an instance, row 1 of instance 10 lies at byte 496.
    for (GLuint row = 0; row < 3; ++row)
        glVertexAttribPointer(InstancePlace + row, 4, GL_FLOAT, GL_FALSE, sizeof(Instance),
                              Offset(firstInstance * sizeof(Instance) + row * sizeof(Vec4)));
    const bool small = mesh.HasShortIndices();
    // A firstIndex of 300 is byte 600 with short indices and byte 1200 with long ones.
    glDrawElementsInstanced(GL_TRIANGLES, Counted(part.indexCount, instances),
                            small ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT,
                            Offset(std::size_t(part.firstIndex) * (small ? 2 : 4)), GLsizei(instances));
}

void Gpu::Draw(const OverlayBatch& batch) {
    glDrawElements(GL_TRIANGLES, Counted(batch.indexCount, 1), GL_UNSIGNED_INT,
                   Offset(std::size_t(batch.firstIndex) * 4));
}

void Gpu::Bind(const OverlayList& list) {
    if (!BindArray(list.gpu, list.version, true)) return;
    auto add = [](GLuint place, GLint parts, std::size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, parts, GL_FLOAT, GL_FALSE, sizeof(OverlayVertex), Offset(offset));
    };
    add(0, 2, offsetof(OverlayVertex, position));
    add(2, 2, offsetof(OverlayVertex, uv));
    add(3, 4, offsetof(OverlayVertex, color));
    // Three floats are read from maskUv on, so the picture has to follow it directly in
    // OverlayVertex.
    add(4, 3, offsetof(OverlayVertex, maskUv));  // and the picture
    Upload(GL_ARRAY_BUFFER, list.vertices.data(), list.vertices.size() * sizeof(OverlayVertex), true);
    Upload(GL_ELEMENT_ARRAY_BUFFER, list.indices.data(), list.indices.size() * 4, true);
}

}  // namespace Engine
}  // namespace ZoMobile
