/*
 * Uploads meshes and overlay lists into vertex and index buffers and tells OpenGL how they are
 * laid out. Both Bind functions go on to upload only when BindArray returns true for the given
 * version. A mesh's lists stand one after the other in the buffer, while an overlay's vertices are
 * interleaved.
 */
#include <GLES3/gl3.h>

#include <cstddef>
#include <glm/gtc/packing.hpp>

#include "engine/draw/gpu.h"
#include "engine/draw/mesh.h"
#include "engine/draw/overlay.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

const void* Offset(std::size_t bytes) { return reinterpret_cast<const void*>(bytes); }

/// Puts lists of a mesh one after the other into its vertex buffer.
class ListWriter {
public:
    // The attribute starts where the bytes so far end, so its pointer has to be set before the
    // list is appended. After 100 positions of 12 bytes, the normals start at byte 1200.
    template <class T>
    void Add(GLuint place, const std::vector<T>& list, GLint parts, GLenum type, bool fractions = false,
             bool whole = false) {
        // The shader then reads the attribute's constant current value in place of the buffer.
        if (list.empty()) return glDisableVertexAttribArray(place);
        glEnableVertexAttribArray(place);
        // Bone numbers have to arrive as integers; the other call would turn them into floats.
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

}  // namespace

void Gpu::Bind(const Mesh& mesh) {
    if (!BindArray(mesh.gpu, mesh.Version())) return;
    const MeshData& data = mesh.Data();
    // Both keep their memory from one mesh to the next, hence the clearing. Two threads must not
    // be in here at once.
    static ListWriter writer;
    static std::vector<std::uint32_t> normals;
    writer.Clear();
    normals.clear();
    // Ten signed bits for each component make 4 bytes of a normal.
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
    }
    writer.Add(6, weights, 4, GL_FLOAT);
    writer.Add(7, bones, 4, GL_UNSIGNED_SHORT, false, true);
    // The version rises with each change, so a mesh that is set again and again gets the dynamic
    // hint.
    const GLenum use = mesh.Version() > 2 ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW;
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(writer.All().size()), writer.All().data(), use);
    if (mesh.HasShortIndices()) {
        static std::vector<std::uint16_t> indices;
        // Narrowing keeps a number only up to 65535; twelve indices then take 24 bytes, not 48.
        indices.assign(data.indices.begin(), data.indices.end());
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 2), indices.data(), use);
    } else {
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(data.indices.size() * 4), data.indices.data(), use);
    }
}

void Gpu::Bind(const OverlayList& list) {
    if (!BindArray(list.gpu, list.version)) return;
    // The stride is a whole vertex, and the offset picks the member within it.
    auto add = [](GLuint place, GLint parts, std::size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, parts, GL_FLOAT, GL_FALSE, sizeof(OverlayVertex), Offset(offset));
    };
    add(0, 2, offsetof(OverlayVertex, position));
    add(2, 2, offsetof(OverlayVertex, uv));
    add(3, 4, offsetof(OverlayVertex, color));
    add(4, 2, offsetof(OverlayVertex, maskUv));
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(list.vertices.size() * sizeof(OverlayVertex)),
                 list.vertices.data(), GL_DYNAMIC_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(list.indices.size() * 4), list.indices.data(),
                 GL_DYNAMIC_DRAW);
}

}  // namespace Engine
}  // namespace ZoMobile
