#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "base/bytes.h"

namespace ZoMobile::Tools {

using Paths = std::vector<std::filesystem::path>;

/// The archive of assets that the client mounts, on its way there from editable sources.
class Pack {
public:
    /// Throws DataError when the path is taken.
    void Add(const std::string& path, Bytes content);
    /// Everything below a folder, each file made into what the client loads. Throws DataError, beginning with
    /// the file's name, when one of them is broken.
    void AddFolder(const std::filesystem::path& folder);
    /// One file of such a folder.
    void AddSource(const std::filesystem::path& folder, const std::filesystem::path& file);
    /// The same, but nothing is made of it.
    void AddAsItIs(const std::filesystem::path& folder, const std::filesystem::path& file);
    /// Takes a file out again, for what is only a source; DataError when it is not there.
    Bytes Take(const std::string& path);
    const std::map<std::string, Bytes>& Files() const { return files_; }
    void Write(const std::filesystem::path& archive) const;

private:
    std::map<std::string, Bytes> files_;
};

/// The files below a folder, but for hidden ones.
Paths SourcesIn(const std::filesystem::path& folder);
/// The paths of the files in an archive.
std::vector<std::string> ListArchive(const std::filesystem::path& archive);
/// One file of an archive; DataError when it cannot be read.
Bytes ReadFromArchive(const std::filesystem::path& archive, const std::string& path);
/// Writes the files of the archives into one, or those that are `wanted`. The same files make the same
/// archive. What an earlier group has takes the place of the same path in a later one; throws DataError when
/// a path is twice in one group.
void JoinArchives(const std::vector<Paths>& groups, const std::filesystem::path& joined,
                  const std::function<bool(const std::string& path)>& wanted = nullptr);

}  // namespace ZoMobile::Tools
