#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "base/bytes.h"

namespace ZoMobile::Tools {

/// The archive of assets that the client mounts, on its way there from editable sources.
class Pack {
public:
    /// Throws DataError when the path is taken.
    void Add(const std::string& path, Bytes content);
    /// Everything below a folder, each file made into what the client loads. Throws DataError, beginning with
    /// the file's name, when one of them is broken.
    void AddFolder(const std::filesystem::path& folder);
    /// Takes a file out again, for what is only a source; DataError when it is not there.
    Bytes Take(const std::string& path);
    const std::map<std::string, Bytes>& Files() const { return files_; }
    void Write(const std::filesystem::path& archive) const;

private:
    std::map<std::string, Bytes> files_;
};

}  // namespace ZoMobile::Tools
