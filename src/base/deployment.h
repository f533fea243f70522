#pragma once

#include <filesystem>
#include <string_view>

#include "base/record.h"

namespace ZoMobile::Deployment {

/// What differs from one installation of the game to another (addresses, keys, cipher constants) stands in
/// one JSON file, described in docs/deployment.md. Each room reads its own section into a record.
void Open(const std::filesystem::path& file);
/// Throws JsonError on a text that is no object.
void Use(std::string_view json);
const JsonValue& Section(std::string_view name);

template <class T>
T Read(std::string_view section) {
    T record{};
    if (const JsonValue& json = Section(section); json.IsObject()) FromJson(json, record);
    return record;
}

}  // namespace ZoMobile::Deployment
