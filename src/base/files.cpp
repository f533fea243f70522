/*
 * Reads whole files into memory and replaces files by way of a neighbour. Replace and
 * ReplacePrivate go through ReplaceAs, which fills a file with ".new" behind its name, flushes it
 * and renames it over the target. Reading reports failure as an empty optional, Keep and
 * AppendLine as false, and ReplaceAs and the constructor of TemporaryFolder by throwing.
 */
#include "base/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <fstream>
#include <system_error>

namespace ZoMobile::Files {

namespace fs = std::filesystem;

static fs::path persistentFolder;

const fs::path& PersistentFolder() { return persistentFolder; }
void SetPersistentFolder(fs::path folder) {
    std::error_code ignored;
    fs::create_directories(folder, ignored);
    persistentFolder = std::move(folder);
}

template <class Content>
static std::optional<Content> ReadWhole(const fs::path& path) {
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    std::error_code failed;
    // A folder can be opened for reading too, but has no content to read, so it is refused here.
    if (!file || !fs::is_regular_file(path, failed)) return std::nullopt;
    // The file was opened at its end, so the position is its size. An empty file gives empty
    // content, not nothing.
    Content content(static_cast<std::size_t>(file.tellg()), 0);
    file.seekg(0);
    if (!file.read(reinterpret_cast<char*>(content.data()), static_cast<std::streamsize>(content.size())))
        return std::nullopt;
    return content;
}

std::optional<Bytes> Read(const fs::path& path) { return ReadWhole<Bytes>(path); }
std::optional<std::string> ReadText(const fs::path& path) { return ReadWhole<std::string>(path); }

static void ReplaceAs(const fs::path& path, ByteSpan content, mode_t mode) {
    if (path.has_parent_path()) fs::create_directories(path.parent_path());
    fs::path fresh = path;
    fresh += ".new";
    auto fail = [&] {
        throw std::system_error(errno, std::generic_category(), "cannot write " + path.string());
    };
    int file = open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, mode);
    if (file < 0) fail();
    // The mode given to open is cut by the process's umask and ignored when a ".new" file was left
    // behind, so it is set again here.
    bool written = fchmod(file, mode) == 0;
    for (std::size_t at = 0; written && at < content.size();) {
        // May take only a part: if 60 of 100 bytes are written, the next round starts at 60 and
        // asks for 40.
        ssize_t count = write(file, content.data() + at, content.size() - at);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0)
            written = false;
        else
            at += static_cast<std::size_t>(count);
    }
    // Must come before the rename, or a power loss could leave the final name on content that
    // never reached the disk.
    written = written && fsync(file) == 0;
    // The close stands first so that it runs in every case; the rename is reached only when all
    // before it worked.
    if (close(file) != 0 || !written || rename(fresh.c_str(), path.c_str()) != 0) {
        // The unlink may change errno, which fail() reads for its message.
        int reason = errno;
        unlink(fresh.c_str());
        errno = reason;
        fail();
    }
}

void Replace(const fs::path& path, ByteSpan content) { ReplaceAs(path, content, 0644); }
void Replace(const fs::path& path, std::string_view content) { ReplaceAs(path, AsBytes(content), 0644); }
void ReplacePrivate(const fs::path& path, ByteSpan content) { ReplaceAs(path, content, 0600); }

bool Keep(const fs::path& path) {
    // Reading rights are enough for fsync, and a folder can be opened this way too, to flush its
    // entries after a rename.
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return false;
    const bool kept = fsync(file) == 0;
    close(file);
    return kept;
}

bool AppendLine(const fs::path& path, std::string_view line) {
    std::ofstream file(path, std::ios::binary | std::ios::app);
    file << line << '\n';
    // A failed open leaves the stream in its failed state, so this one test covers opening,
    // writing and flushing.
    return static_cast<bool>(file.flush());
}

TemporaryFolder::TemporaryFolder() {
    std::string pattern = (fs::temp_directory_path() / "zomobile-XXXXXX").string();
    if (!mkdtemp(pattern.data()))
        throw std::system_error(errno, std::generic_category(), "no temporary folder");
    // mkdtemp has written the real name over the X's of the pattern.
    path_ = pattern;
}

TemporaryFolder::~TemporaryFolder() {
    std::error_code ignored;
    fs::remove_all(path_, ignored);
}

}  // namespace ZoMobile::Files
