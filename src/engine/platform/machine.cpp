/*
 * Reads the hardware's description from system files and calls once, and the heap's size anew on
 * each request.
 */
#include "engine/platform/machine.h"

#include <malloc.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <fstream>

#include "base/text.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

/// Of the first line of a file that begins so, what follows a colon, or all of it.
std::string Entry(const char* file, std::string_view start, const std::string& fallback) {
    std::ifstream in(file);
    // "model name : X" gives "X". Without a colon, find gives npos, and npos + 1 wraps to 0, which
    // keeps the whole line. A file that does not open has no lines and gives the fallback.
    for (std::string line; std::getline(in, line);)
        if (line.starts_with(start) && !IsBlank(line))
            return std::string(Trimmed(line.substr(line.find(':') + 1)));
    return fallback;
}

}  // namespace

const Machine& Machine::This() {
    static const Machine machine = [] {
        utsname names{};
        uname(&names);
        // The product is taken in 64 bits before the shift: 1048576 pages of 4096 bytes make 4096
        // megabytes.
        return Machine{
            .model = Entry("/sys/class/dmi/id/product_name", "",
                           Entry("/proc/cpuinfo", "Hardware", names.machine)),
            .system = std::string(names.sysname) + " " + names.release,
            .processor = Entry("/proc/cpuinfo", "model name", names.machine),
            .cores = int(sysconf(_SC_NPROCESSORS_CONF)),
            .memoryMegabytes = std::int64_t(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE) >> 20};
    }();
    return machine;
}

std::int64_t Machine::HeapBytes() {
#ifdef __GLIBC__
    const auto heap = mallinfo2();
    // Large blocks that malloc maps on their own are counted apart, in hblkhd.
    return std::int64_t(heap.uordblks + heap.hblkhd);
#else
    return std::int64_t(mallinfo().uordblks);
#endif
}

}  // namespace Engine
}  // namespace ZoMobile
