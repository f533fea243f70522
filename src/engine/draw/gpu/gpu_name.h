#pragma once

#include <cstdint>
#include <utility>

namespace ZoMobile {
inline namespace Engine {

/// The name of a texture, buffer and so on in the graphics context. It reads as 0 when there is none, or when
/// its context is gone, so that the thing is simply made again. Letting go of it is safe at any time on the
/// main thread: the renderer frees what was let go at the start of its next frame.
class GpuName {
public:
    enum class Kind : std::uint8_t { Texture, Buffer, VertexArray, Framebuffer, Renderbuffer, Program };

    GpuName() = default;
    GpuName(Kind kind, std::uint32_t name) : name_(name), context_(context), kind_(kind) {}
    /// A copied picture or mesh is not in the graphics context yet.
    GpuName(const GpuName&) {}
    GpuName& operator=(const GpuName&) { return *this = GpuName(); }
    GpuName(GpuName&& other) noexcept
        : name_(std::exchange(other.name_, 0)), context_(other.context_), kind_(other.kind_) {}
    GpuName& operator=(GpuName&& other) noexcept {
        std::swap(name_, other.name_);
        std::swap(context_, other.context_);
        std::swap(kind_, other.kind_);
        return *this;
    }
    ~GpuName() {
        if (Get()) Release(kind_, name_);
    }

    std::uint32_t Get() const { return context_ == context ? name_ : 0; }
    explicit operator bool() const { return Get() != 0; }

    /// Counts the contexts of this process; 0 while there is none.
    static inline std::uint32_t context = 0;

private:
    static void Release(Kind kind, std::uint32_t name);

    std::uint32_t name_ = 0, context_ = 0;
    Kind kind_ = Kind::Texture;
};

struct GpuArray {
    GpuName array, vertices, indices;
};

/// Vertices and indices in the graphics context.
struct GpuMesh : GpuArray {
    std::uint64_t version = 0;  ///< of what was uploaded
    GpuArray other;             ///< of one that changes: the last frame's
};

}  // namespace Engine
}  // namespace ZoMobile
