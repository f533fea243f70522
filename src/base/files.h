#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "base/bytes.h"

namespace ZoMobile::Files {

/// The app's own folder for what it keeps: settings, patched content, captures. `app` sets it once.
const std::filesystem::path& PersistentFolder();
void SetPersistentFolder(std::filesystem::path folder);

/// The whole file, or nothing when it is missing or cannot be read.
std::optional<Bytes> Read(const std::filesystem::path& path);
std::optional<std::string> ReadText(const std::filesystem::path& path);

/// Replaces the file in one step: a crash leaves the old or the new one, never half of it. Folders are made.
/// Throws std::runtime_error when it cannot be written.
void Replace(const std::filesystem::path& path, ByteSpan content);
void Replace(const std::filesystem::path& path, std::string_view content);
/// The same, readable by this user only.
void ReplacePrivate(const std::filesystem::path& path, ByteSpan content);

/// Waits until what was written there lies on the disk itself and a device that loses its power has it still;
/// false when it could not be kept.
bool Keep(const std::filesystem::path& path);

/// Adds a line; false when that fails.
bool AppendLine(const std::filesystem::path& path, std::string_view line);

/// A folder of its own that goes with the object; for tests and tools.
class TemporaryFolder {
public:
    TemporaryFolder();
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    const std::filesystem::path& Path() const { return path_; }

private:
    std::filesystem::path path_;
};

}  // namespace ZoMobile::Files
