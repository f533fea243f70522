/*
 * Holds one JSON object for the whole process and a table of reader functions by section name.
 * Section objects enter their readers through Know, Open or Use puts the values in place, and
 * Check then runs each section that is not null through its reader.
 */
#include "base/deployment.h"

#include "base/files.h"

namespace ZoMobile::Deployment {

static JsonValue values;
static std::string source = "the deployment";

// Made on first use, so that it exists when a Section constant in another source file registers
// itself during start-up, whatever the order.
static std::map<std::string, Reader, std::less<>>& Readers() {
    static std::map<std::string, Reader, std::less<>> readers;
    return readers;
}

void Open(const std::filesystem::path& file) {
    auto text = Files::ReadText(file);
    if (!text) throw DataError("cannot read the deployment file " + file.string());
    source = "the deployment file " + file.string();
    Use(*text);
}

void Use(std::string_view json) try {
    JsonValue read = ParseJson(json);
    // Called for its throw: a text that is no object fails here, before the earlier values are
    // replaced.
    read.Entries();
    values = std::move(read);
} catch (const DataError& error) {
    throw DataError(source + ": " + error.what());
}

void Check() {
    for (const auto& [name, section] : values.IsObject() ? values.Entries() : JsonValue::Members()) {
        const auto reader = Readers().find(name);
        if (reader == Readers().end()) throw DataError(source + ": there is no section " + name);
        try {
            if (!section.IsNull()) reader->second(section);
        } catch (const DataError& error) {
            throw DataError(source + ": " + name + ": " + error.what());
        }
    }
}

void Know(std::string_view name, Reader reader) { Readers().emplace(name, reader); }
const JsonValue& Find(std::string_view section) { return values[section]; }

}  // namespace ZoMobile::Deployment
