#pragma once

#include <cstdint>
#include <string>

namespace ZoMobile {
inline namespace Engine {

/// What the system tells of the hardware, for reports. Nothing of it tells who uses it.
struct Machine {
    std::string model, system, processor;
    int cores = 0;
    std::int64_t memoryMegabytes = 0;

    static const Machine& This();
    /// What the process has allocated. It walks the heap, so it is not for every frame.
    static std::int64_t HeapBytes();
};

}  // namespace Engine
}  // namespace ZoMobile
