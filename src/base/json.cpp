/*
 * Turns JSON text into a tree of JsonValue and back, with the nlohmann library reading and writing
 * the text. ParseJson lets the library's event parser drive a Builder, which keeps unfinished
 * lists and objects on a stack of its own and hangs each finished value into the innermost one.
 * ToJsonText copies the tree into the library's ordered type, so that members keep their order.
 * The typed accessors throw through Wrong on a value of another kind, while Find and operator[]
 * answer with null.
 */
#include "base/json.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <unordered_map>

namespace ZoMobile {

namespace {

// Also bounds how deep ToLibrary calls itself for a tree that was parsed here.
constexpr std::size_t DeepestNesting = 256;

/// Builds the tree while the text is read, so that a hostile nesting never reaches a recursive call.
struct Builder : nlohmann::json_sax<nlohmann::json> {
    JsonValue root;
    struct Container {
        bool object;
        std::string name;  ///< in the one above
        JsonValue::Array items{};
        JsonValue::Members members{};
        std::unordered_map<std::string, std::size_t> places{};  ///< of the members, once they are many
    };
    // The containers begun and not yet ended, the innermost at the back.
    std::vector<Container> open;
    // The name read last, waiting for its value.
    std::string member;

    /// A name that comes again takes the place of the earlier one.
    static std::size_t PlaceOf(const std::string& name, Container& in) {
        // Below this many members a plain search does; from then on the map is used. Either way
        // the result is members.size() when the name is new.
        constexpr std::size_t Few = 32;
        if (in.members.size() < Few)
            return std::size_t(std::ranges::find(in.members, name, &JsonValue::Members::value_type::first) -
                               in.members.begin());
        // Catches up with the members added since the last look. Names in members are unique and
        // entered in order, so the size of the map is the first place it lacks: with 32 members
        // the first call enters 0 to 31, and with 33 the next enters only 32.
        for (std::size_t i = in.places.size(); i < in.members.size(); ++i)
            in.places.emplace(in.members[i].first, i);
        const auto found = in.places.find(name);
        return found == in.places.end() ? in.members.size() : found->second;
    }
    // Puts a finished value where it belongs: at the root, at the end of a list, or under `member`
    // in an object. A repeated name keeps its first position and takes the last value, so
    // {"a":1,"b":2,"a":3} gives a = 3, then b = 2.
    bool Place(JsonValue value) {
        if (open.empty())
            root = std::move(value);
        else if (Container& in = open.back(); !in.object)
            in.items.push_back(std::move(value));
        else if (const std::size_t place = PlaceOf(member, in); place < in.members.size())
            in.members[place].second = std::move(value);
        else
            in.members.emplace_back(std::move(member), std::move(value));
        return true;
    }
    bool Open(bool object) {
        // The 256th container still opens; one more inside it throws.
        if (open.size() >= DeepestNesting) throw JsonError("JSON nested too deeply");
        // The names inside overwrite `member`, so the container carries its own. In {"a":{"b":1}},
        // "a" waits here while "b" is read, and Close brings it back.
        open.push_back({object, std::move(member)});
        return true;
    }
    bool Close() {
        Container done = std::move(open.back());
        // Must go before Place, which hangs the value into the back of the stack: by then that has
        // to be the container above.
        open.pop_back();
        member = std::move(done.name);
        return Place(done.object ? JsonValue(std::move(done.members)) : JsonValue(std::move(done.items)));
    }

    bool null() override { return Place({}); }
    bool boolean(bool value) override { return Place(value); }
    bool number_integer(number_integer_t value) override { return Place(std::int64_t{value}); }
    bool number_unsigned(number_unsigned_t value) override {
        // The library reports whole numbers without a minus sign as unsigned. Those up to
        // 9,223,372,036,854,775,807 stay integers; larger ones become doubles and may lose their
        // last digits.
        if (value > INT64_MAX) return Place(static_cast<double>(value));
        return Place(static_cast<std::int64_t>(value));
    }
    bool number_float(number_float_t value, const string_t&) override { return Place(value); }
    bool string(string_t& value) override { return Place(std::move(value)); }
    bool binary(binary_t&) override { return false; }
    bool start_object(std::size_t) override { return Open(true); }
    bool key(string_t& name) override {
        member = std::move(name);
        return true;
    }
    bool start_array(std::size_t) override { return Open(false); }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }
    // Throwing takes bad text straight out of sax_parse, which is why ParseJson does not look at
    // its result.
    bool parse_error(std::size_t, const std::string&, const nlohmann::detail::exception& error) override {
        throw JsonError(error.what());
    }
};

[[noreturn]] void Wrong(const char* wanted) { throw JsonError(std::string("JSON value is not ") + wanted); }

nlohmann::ordered_json ToLibrary(const JsonValue& value) {
    if (value.IsBool()) return value.AsBool();
    if (value.IsInteger()) return value.AsInteger();
    if (value.IsNumber()) return value.AsNumber();
    if (value.IsText()) return value.AsString();
    if (value.IsArray()) {
        auto array = nlohmann::ordered_json::array();
        for (const auto& item : value.Items()) array.push_back(ToLibrary(item));
        return array;
    }
    if (value.IsObject()) {
        // Its own way in looks through all earlier members each time.
        nlohmann::ordered_json::object_t object;
        object.reserve(value.Entries().size());
        for (const auto& [name, member] : value.Entries()) object.emplace_back(name, ToLibrary(member));
        return object;
    }
    return nullptr;
}

}  // namespace

bool JsonValue::AsBool() const {
    if (!IsBool()) Wrong("true or false");
    return std::get<bool>(value_);
}
std::int64_t JsonValue::AsInteger() const {
    // Some writers put ".0" behind every number.
    constexpr double ExactUpTo = 1LL << 53;
    // Up to 2^53 a double holds every whole number exactly; beyond that, neighbours run together.
    // So 5.0 gives 5, while 5.5 and 1e300 are refused below.
    if (const double* decimal = std::get_if<double>(&value_);
        decimal && std::abs(*decimal) <= ExactUpTo && std::trunc(*decimal) == *decimal)
        return static_cast<std::int64_t>(*decimal);
    if (!IsInteger()) Wrong("a whole number");
    return std::get<std::int64_t>(value_);
}
double JsonValue::AsNumber() const {
    if (IsInteger()) return static_cast<double>(std::get<std::int64_t>(value_));
    if (!IsNumber()) Wrong("a number");
    return std::get<double>(value_);
}
const std::string& JsonValue::AsString() const {
    if (!IsText()) Wrong("a text");
    return std::get<std::string>(value_);
}
const JsonValue::Array& JsonValue::Items() const& {
    if (!IsArray()) Wrong("a list");
    return std::get<Array>(value_);
}
const JsonValue::Members& JsonValue::Entries() const& {
    if (!IsObject()) Wrong("an object");
    return std::get<Members>(value_);
}

const JsonValue* JsonValue::Find(std::string_view name) const& {
    if (!IsObject()) return nullptr;
    for (const auto& [key, value] : std::get<Members>(value_))
        if (key == name) return &value;
    return nullptr;
}

const JsonValue& JsonValue::operator[](std::string_view name) const& {
    // One shared null that outlives the call, so the reference stays valid when the name is
    // missing. Lookups can be chained: value["a"]["b"] is null when there is no "a".
    static const JsonValue none;
    const JsonValue* found = Find(name);
    return found ? *found : none;
}

void JsonValue::Set(std::string name, JsonValue value) {
    // A null becomes an object on the first Set, as it becomes a list on the first Add, so a fresh
    // value can be filled at once. Other kinds throw.
    if (IsNull()) value_ = Members();
    if (!IsObject()) Wrong("an object");
    for (auto& [key, member] : std::get<Members>(value_))
        if (key == name) {
            member = std::move(value);
            return;
        }
    std::get<Members>(value_).emplace_back(std::move(name), std::move(value));
}

void JsonValue::Add(JsonValue value) {
    if (IsNull()) value_ = Array();
    if (!IsArray()) Wrong("a list");
    std::get<Array>(value_).push_back(std::move(value));
}

JsonValue ParseJson(std::string_view text) {
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    Builder reader;
    nlohmann::json::sax_parse(text.begin(), text.end(), &reader);
    return std::move(reader.root);
}

std::string ToJsonText(const JsonValue& value, int indent) {
    // Bytes that are no valid UTF-8 are written as the replacement character, where the library
    // would throw by default. A negative indent puts everything on one line.
    return ToLibrary(value).dump(indent, ' ', false, nlohmann::ordered_json::error_handler_t::replace);
}

}  // namespace ZoMobile
