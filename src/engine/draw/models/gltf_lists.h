#pragma once

#include <vector>

#include "base/bytes.h"
#include "base/errors.h"
#include "engine/scene/space.h"

namespace tinygltf {
class Model;
}

namespace ZoMobile {
inline namespace Engine {

template <class T>
const T& ItemOf(const std::vector<T>& list, int index, const char* what) {
    if (index < 0 || std::size_t(index) >= list.size())
        throw DataError(std::string("a model refers to a missing ") + what);
    return list[std::size_t(index)];
}

/// The numbers of a glTF file, by the places of their lists. Every step is checked against the bytes that are
/// there.
class GltfLists {
public:
    explicit GltfLists(const tinygltf::Model& file) : file_(file) {}

    /// Of a buffer view.
    ByteSpan BytesOf(int view) const;
    /// Values of up to four numbers; what a value lacks is taken from `rest`.
    std::vector<Vec4> Vectors(int list, Vec4 rest = Vec4(0)) const;
    std::vector<Mat4> Matrices(int list) const;
    /// Whole numbers, one after the other.
    std::vector<std::uint32_t> Whole(int list) const;

    /// Many places may name one list, and each gets a copy: a small file could ask for all memory. So what is
    /// made of it is counted, in numbers; the lists above count themselves. Throws DataError for too many.
    void Count(std::size_t numbers) const;
    /// Of the file and its buffers, by which the limit grows.
    std::size_t fileBytes = 0;

private:
    const tinygltf::Model& file_;
    mutable std::size_t counted_ = 0;
};

}  // namespace Engine
}  // namespace ZoMobile
