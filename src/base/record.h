/*
 * Converts C++ values to JsonValue trees and back through two sets of overloads, FromJson and
 * ToJson, picked by the static type. A record passes through its Fields method, which gets the
 * reader or the writer as its visitor; that calls the overload for each field's type, so nested
 * records, lists and maps recurse. Reading reports a bad value as JsonError, and fields read
 * before it keep their new values.
 */
#pragma once

#include <array>
#include <concepts>
#include <limits>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"

namespace ZoMobile {

// A plain record names its fields once, and is then read from and written to JSON:
//
//   struct PatchFile {
//       std::string path;
//       std::int64_t size = 0;
//       template <class Visitor>
//       void Fields(Visitor& field) {
//           field("path", path);
//           field("size", size);
//       }
//   };
//
// Unknown keys are skipped, missing and null ones keep their defaults, a value of a wrong kind throws
// JsonError. Components of scene files name their fields in the same way. For a type of yours that is
// one value in the file (a colour, a vector), write FromJson and ToJson beside it.

class JsonFieldReader;
class JsonFieldWriter;

template <class T>
concept JsonRecord = requires(T& record, JsonFieldReader& reader) { record.Fields(reader); };

inline void FromJson(const JsonValue& json, bool& value) { value = json.AsBool(); }
inline void FromJson(const JsonValue& json, std::string& value) { value = json.AsString(); }
inline void FromJson(const JsonValue& json, JsonValue& value) { value = json; }
template <std::floating_point T>
void FromJson(const JsonValue& json, T& value) {
    value = static_cast<T>(json.AsNumber());
}
// The range is checked before narrowing: for std::uint8_t 255 passes, while 256 and -1 throw. The
// unsigned branch tests the sign first, since -1 cast to std::uint64_t would be its largest number
// and pass for that type.
template <std::integral T>
void FromJson(const JsonValue& json, T& value) {
    std::int64_t number = json.AsInteger();
    bool fits = std::is_signed_v<T>
                    ? number >= static_cast<std::int64_t>(std::numeric_limits<T>::min()) &&
                          number <= static_cast<std::int64_t>(std::numeric_limits<T>::max())
                    : number >= 0 && static_cast<std::uint64_t>(number) <=
                                         static_cast<std::uint64_t>(std::numeric_limits<T>::max());
    if (!fits) throw JsonError("JSON number out of range: " + std::to_string(number));
    value = static_cast<T>(number);
}
// Only the range of the underlying type is checked, so a number without an enumerator comes
// through as it is.
template <class T>
    requires std::is_enum_v<T>
void FromJson(const JsonValue& json, T& value) {
    std::underlying_type_t<T> number{};
    FromJson(json, number);
    value = static_cast<T>(number);
}
template <JsonRecord T>
void FromJson(const JsonValue& json, T& value);
template <class T>
void FromJson(const JsonValue& json, std::vector<T>& values);
template <class T, std::size_t N>
void FromJson(const JsonValue& json, std::array<T, N>& values);
template <class T>
void FromJson(const JsonValue& json, std::map<std::string, T>& values);
template <class T>
void FromJson(const JsonValue& json, std::optional<T>& value);

inline JsonValue ToJson(bool value) { return value; }
inline JsonValue ToJson(const std::string& value) { return value; }
inline JsonValue ToJson(const JsonValue& value) { return value; }
template <std::floating_point T>
JsonValue ToJson(T value) {
    return static_cast<double>(value);
}
template <std::integral T>
JsonValue ToJson(T value) {
    return static_cast<std::int64_t>(value);
}
template <class T>
    requires std::is_enum_v<T>
JsonValue ToJson(T value) {
    return static_cast<std::int64_t>(value);
}
// The templates below must be declared ahead: for a vector of strings, argument-dependent lookup
// searches only std, so an earlier body would not find a later ToJson.
template <JsonRecord T>
JsonValue ToJson(const T& value);
template <class T>
JsonValue ToJson(const std::vector<T>& values);
template <class T, std::size_t N>
JsonValue ToJson(const std::array<T, N>& values);
template <class T>
JsonValue ToJson(const std::map<std::string, T>& values);
template <class T>
JsonValue ToJson(const std::optional<T>& value);

class JsonFieldReader {
public:
    explicit JsonFieldReader(const JsonValue& json) : json_(json) {}
    template <class T>
    void operator()(std::string_view name, T& value) {
        const JsonValue* found = json_.Find(name);
        if (!found || found->IsNull()) return;
        try {
            FromJson(*found, value);
        } catch (const JsonError& error) {
            // Every record level puts its field name in front, which gives a path such as "files:
            // size: JSON number out of range: -5". Lists and maps add no index or key.
            throw JsonError(std::string(name) + ": " + error.what());
        }
    }

private:
    const JsonValue& json_;
};

class JsonFieldWriter {
public:
    template <class T>
    void operator()(std::string_view name, const T& value) {
        json.Set(std::string(name), ToJson(value));
    }
    JsonValue json = JsonValue::Members();
};

template <JsonRecord T>
void FromJson(const JsonValue& json, T& value) {
    json.Entries();  // throws when it is no object
    JsonFieldReader reader(json);
    value.Fields(reader);
}
template <class T>
void FromJson(const JsonValue& json, std::vector<T>& values) {
    // Items go into a separate list first, so one that throws leaves the old values untouched.
    std::vector<T> read;
    read.reserve(json.Items().size());
    for (const auto& item : json.Items()) {
        T value{};
        FromJson(item, value);
        read.push_back(std::move(value));
    }
    values = std::move(read);
}
template <class T, std::size_t N>
void FromJson(const JsonValue& json, std::array<T, N>& values) {
    // The count must match exactly. Items are then read in place, so when one throws, those before
    // it are already replaced.
    if (json.Items().size() != N) throw JsonError("JSON list has not " + std::to_string(N) + " items");
    for (std::size_t i = 0; i < N; ++i) FromJson(json.Items()[i], values[i]);
}
template <class T>
void FromJson(const JsonValue& json, std::map<std::string, T>& values) {
    // Merges instead of replacing: with a=1 and b=2 as defaults, reading b=5 and c=7 gives a=1,
    // b=5, c=7. A record already under a key keeps the fields its JSON leaves out.
    for (const auto& [name, member] : json.Entries()) FromJson(member, values[name]);
}
template <class T>
void FromJson(const JsonValue& json, std::optional<T>& value) {
    // The reader skips null fields before they get here, so null empties an optional only as a
    // list item, a map member or the whole value. Otherwise emplace starts afresh and keeps
    // nothing of the old value.
    if (json.IsNull())
        value.reset();
    else
        FromJson(json, value.emplace());
}

template <JsonRecord T>
JsonValue ToJson(const T& value) {
    JsonFieldWriter writer;
    // One Fields method serves both directions and so is not const. The writer takes every field
    // as const, so a Fields that just names its fields leaves the record unchanged.
    const_cast<T&>(value).Fields(writer);
    // A member of a local variable is not moved by itself; without std::move the tree would be
    // copied.
    return std::move(writer.json);
}
template <class T>
JsonValue ToJson(const std::vector<T>& values) {
    JsonValue json = JsonValue::Array();
    for (const auto& value : values) json.Add(ToJson(value));
    return json;
}
template <class T, std::size_t N>
JsonValue ToJson(const std::array<T, N>& values) {
    JsonValue json = JsonValue::Array();
    for (const auto& value : values) json.Add(ToJson(value));
    return json;
}
template <class T>
JsonValue ToJson(const std::map<std::string, T>& values) {
    JsonValue json = JsonValue::Members();
    for (const auto& [name, value] : values) json.Set(name, ToJson(value));
    return json;
}
template <class T>
JsonValue ToJson(const std::optional<T>& value) {
    return value ? ToJson(*value) : JsonValue();
}

template <class T>
T ReadJson(std::string_view text) {
    T value{};
    FromJson(ParseJson(text), value);
    return value;
}
template <class T>
std::string WriteJson(const T& value, int indent = -1) {
    return ToJsonText(ToJson(value), indent);
}

}  // namespace ZoMobile
