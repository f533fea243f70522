#pragma once

#include <filesystem>
#include <string_view>

#include "base/record.h"

namespace ZoMobile::Deployment {

/// What differs from one installation of the game to another (addresses, keys, cipher constants) stands in
/// one JSON file, described in docs/deployment.md.
void Open(const std::filesystem::path& file);
/// Throws DataError on a text that is no object.
void Use(std::string_view json);
/// Throws DataError with the first mistake, by section and value: one of a wrong kind, or that nobody reads.
void Check();

/// Throws DataError when that cannot be read.
using Reader = void (*)(const JsonValue& section);
void Know(std::string_view name, Reader reader);
const JsonValue& Find(std::string_view section);

/// The section of one room, which reads it into a record. Stands beside it as a constant, so that it is known
/// from the start.
template <class T>
class Section {
public:
    explicit Section(std::string_view name) : name_(name) {
        Know(name, [](const JsonValue& section) {
            T record{};
            FromJson(section, record);
            const JsonValue known = ToJson(record);
            for (const auto& [value, json] : section.Entries())
                if (!known.Find(value)) throw DataError("there is no value " + value);
        });
    }
    T Read() const {
        T record{};
        if (const JsonValue& json = Find(name_); json.IsObject()) FromJson(json, record);
        return record;
    }

private:
    std::string_view name_;
};

}  // namespace ZoMobile::Deployment
