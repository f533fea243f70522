/*
 * Keeps finished archives in a folder, each named by a hash of the running program and of its
 * sources, so that a changed tool or source leads to another file. The constructor hashes the
 * program and clears out old entries; ArchiveOf then finds an archive or has it made. The time of
 * last write serves as the time of last use.
 */
#include "tools/pack/kept_work.h"

#include <cstdio>

namespace ZoMobile::Tools {

namespace fs = std::filesystem;

KeptWork::KeptWork(fs::path folder) : folder_(std::move(folder)) {
    const auto program = Sha256::OfFile("/proc/self/exe");
    if (!program) throw DataError("the program cannot read itself");
    program_ = *program;
    fs::create_directories(folder_);
    std::error_code gone;  // others tidy up at the same time
    const auto longAgo = fs::file_time_type::clock::now() - std::chrono::weeks(1);
    // When the time cannot be read, the call returns the earliest time there is, which would pass
    // for old; so `gone` is checked as well.
    for (const auto& entry : fs::directory_iterator(folder_))
        if (entry.last_write_time(gone) < longAgo && !gone) fs::remove(entry, gone);
}

fs::path KeptWork::ArchiveOf(const Pack& sources, const std::function<Pack()>& make) const {
    Sha256 key;
    key.Add(program_);
    // Path and content are hashed apart first, so that "a" with "bc" and "ab" with "c" give
    // different keys.
    for (const auto& [path, content] : sources.Files())
        key.Add(Sha256::Of(AsBytes(path))).Add(Sha256::Of(content));
    const fs::path archive = folder_ / (LowerHex(key.Finish()) + ".zip");
    if (fs::exists(archive))
        fs::last_write_time(archive, fs::file_time_type::clock::now());
    else
        make().Write(archive);
    return archive;
}

int RunTool(int count, char** arguments, int least, const std::function<void(const Paths&)>& work) {
    try {
        // The count includes the program's name: with `least` 2, a count of 3 is enough.
        if (count <= least) throw DataError("too few arguments");
        work({arguments + 1, arguments + count});
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", arguments[0], error.what());
        return 1;
    }
}

}  // namespace ZoMobile::Tools
