#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "base/errors.h"

namespace ZoMobile {

struct JsonError : DataError {
    using DataError::DataError;
};

/// A value of a JSON text. Members keep the order of the file. Plain records are read with ReadJson
/// (record.h); this tree is for data whose shape is not known before.
class JsonValue {
public:
    using Array = std::vector<JsonValue>;
    using Members = std::vector<std::pair<std::string, JsonValue>>;

    JsonValue() = default;
    JsonValue(std::nullptr_t) {}
    JsonValue(bool value) : value_(value) {}
    JsonValue(int value) : value_(std::int64_t{value}) {}
    JsonValue(std::int64_t value) : value_(value) {}
    JsonValue(double value) : value_(value) {}
    JsonValue(const char* value) : value_(std::string(value)) {}
    JsonValue(std::string value) : value_(std::move(value)) {}
    JsonValue(Array value) : value_(std::move(value)) {}
    JsonValue(Members value) : value_(std::move(value)) {}

    bool IsNull() const { return std::holds_alternative<std::monostate>(value_); }
    bool IsBool() const { return std::holds_alternative<bool>(value_); }
    bool IsInteger() const { return std::holds_alternative<std::int64_t>(value_); }
    bool IsNumber() const { return IsInteger() || std::holds_alternative<double>(value_); }
    bool IsText() const { return std::holds_alternative<std::string>(value_); }
    bool IsArray() const { return std::holds_alternative<Array>(value_); }
    bool IsObject() const { return std::holds_alternative<Members>(value_); }

    // Each throws JsonError when the value is of another kind.
    bool AsBool() const;
    std::int64_t AsInteger() const;
    double AsNumber() const;
    const std::string& AsString() const;
    const Array& Items() const&;
    const Members& Entries() const&;
    // Of a value that nobody keeps, the parts are handed over, so that a loop may run over them.
    Array Items() && { return static_cast<const JsonValue&>(*this).Items(); }
    Members Entries() && { return static_cast<const JsonValue&>(*this).Entries(); }

    /// The member of that exact name, or null when there is none or this is no object.
    const JsonValue* Find(std::string_view name) const&;
    const JsonValue* Find(std::string_view name) && = delete;
    /// The same, reading as an empty value when there is none.
    const JsonValue& operator[](std::string_view name) const&;
    const JsonValue& operator[](std::string_view name) && = delete;
    void Set(std::string name, JsonValue value);
    void Add(JsonValue value);

private:
    std::variant<std::monostate, bool, std::int64_t, double, std::string, Array, Members> value_;
};

/// A byte order mark at the start is skipped; nesting deeper than 256 levels is refused.
JsonValue ParseJson(std::string_view text);
std::string ToJsonText(const JsonValue& value, int indent = -1);

}  // namespace ZoMobile
