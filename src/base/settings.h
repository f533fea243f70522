#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace ZoMobile::Settings {

/// Stored key/value settings. Keys are opaque texts. Setting is cheap and touches no disk; Save writes
/// what changed. `app` also saves on pause and quit.
int GetInt(std::string_view key, int fallback = 0);
float GetFloat(std::string_view key, float fallback = 0);
std::string GetText(std::string_view key, std::string_view fallback = "");
bool Has(std::string_view key);

void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);
void SetText(std::string_view key, std::string_view value);
void Delete(std::string_view key);
/// Takes what stands under a key, and under longer ones that go on with a point, to another key, in place of
/// what stood there.
void Move(std::string_view from, std::string_view to);

/// Reads the settings of that file and keeps them there from now on. A broken file is kept beside it
/// under ".broken", and the settings start empty.
void Open(std::filesystem::path file);
void Save();
/// Forgets everything in memory and the file; tests start so.
void Reset();

}  // namespace ZoMobile::Settings
