/*
 * Turns layouts written as JSON into node trees in two passes. Parser walks the text with a single
 * position and builds JsonValues; NodeOf then copies the members it knows into nodes, going down
 * through the children. The first pass is strict and throws DataError at broken syntax. The second
 * is lenient: a member of the wrong kind gives zero, an empty text or the default of the node.
 */
#include <algorithm>
#include <cctype>

#include "base/json.h"
#include "base/numbers.h"
#include "base/text.h"
#include "ui/layout/uif.h"

namespace ZoMobile {

namespace {

// Value, Array and Object call each other for each level, so this bounds the stack: deeper texts
// end in a DataError. The root is level 0, and level 256 is still read.
constexpr int MostLevels = 256;

/// Layouts are often edited by hand; this reader says what it waited for, and takes no notice of what follows
/// the layout.
class Parser {
public:
    explicit Parser(std::string_view text) : text_(text) {
        // The byte order mark of UTF-8, three bytes long.
        if (text_.starts_with("\xEF\xBB\xBF")) at_ = 3;
    }

    // The first character after the blanks decides what is read. Each reader starts on that
    // character and leaves the position right behind its value.
    JsonValue Value(int level = 0) {
        if (level > MostLevels) Fail("cok derin");
        SkipSpace();
        if (at_ == text_.size()) Fail("beklenmeyen son");
        switch (text_[at_]) {
            case '"':
                return Text();
            case '[':
                return Array(level);
            case '{':
                return Object(level);
            case 't':
                return Word("true"), JsonValue(true);
            case 'f':
                return Word("false"), JsonValue(false);
            case 'n':
                return Word("null"), JsonValue();
            default:
                return Number();
        }
    }

private:
    [[noreturn]] static void Fail(std::string_view what) {
        throw DataError("uif json: " + std::string(what));
    }

    // Goes by code points, not bytes, so that a blank of several bytes is tested whole. The
    // position moves only past blanks.
    void SkipSpace() {
        while (at_ < text_.size()) {
            std::size_t next = at_;
            NextCodePoint(text_, next);
            if (!IsBlank(text_.substr(at_, next - at_))) break;
            at_ = next;
        }
    }
    char Next() {
        if (at_ == text_.size()) Fail("beklenmeyen son");
        return text_[at_++];
    }
    void Word(std::string_view word) {
        if (!text_.substr(at_).starts_with(word)) Fail(word);
        at_ += word.size();
    }

    /// Whether another one follows.
    bool More(char closing) {
        // Takes the comma or the bracket with it. After a comma the caller must find another
        // element, so {"a":1,} fails: the bracket is no quote.
        SkipSpace();
        char next = Next();
        if (next != ',' && next != closing) Fail("',' bekleniyordu");
        return next == ',';
    }
    // Called on the opening bracket, which it steps over. The closing one is taken only when it
    // follows at once; otherwise the position is at the first element, or at the end of the text,
    // where the next read fails.
    bool Empty(char closing) {
        ++at_;
        SkipSpace();
        if (at_ == text_.size() || text_[at_] != closing) return false;
        ++at_;
        return true;
    }

    JsonValue Object(int level) {
        JsonValue object{JsonValue::Members()};
        if (Empty('}')) return object;
        do {
            SkipSpace();
            if (at_ == text_.size() || text_[at_] != '"') Fail("metin bekleniyordu");
            std::string key = Text();
            SkipSpace();
            if (Next() != ':') Fail("':' bekleniyordu");
            object.Set(std::move(key), Value(level + 1));
        } while (More('}'));
        return object;
    }
    JsonValue Array(int level) {
        JsonValue array{JsonValue::Array()};
        if (Empty(']')) return array;
        do array.Add(Value(level + 1));
        while (More(']'));
        return array;
    }

    std::string Text() {
        std::string text;
        std::u16string units;  // of escapes in a row, since a character may take two
        auto flush = [&] {
            text += FromUtf16(units);
            units.clear();
        };
        ++at_;
        // An escaped quote doesn't end the loop, since the test sees only characters fetched by
        // the loop itself. A text without a closing quote fails in Next.
        for (char next = Next(); next != '"'; next = Next()) {
            if (next == '\\') {
                next = Next();
                if (next == 'u') {
                    units += Unit();
                    continue;
                }
                // Matched by position: n is at 2 in both. A character that isn't in the list
                // stands for itself, which covers the quote, the slash and the backslash.
                constexpr std::string_view letters = "bfnrt", meanings = "\b\f\n\r\t";
                if (auto letter = letters.find(next); letter != std::string_view::npos)
                    next = meanings[letter];
            }
            flush();
            text += next;
        }
        flush();
        return text;
    }
    // Exactly four digits, in either case. For 00e9 the last two give 14 * 16 + 9 = 233.
    char16_t Unit() {
        unsigned unit = 0;
        for (int i = 0; i < 4; ++i) {
            std::size_t digit =
                std::string_view("0123456789abcdef").find(static_cast<char>(std::tolower(Next())));
            if (digit == std::string_view::npos) Fail("\\u");
            unit = unit * 16 + static_cast<unsigned>(digit);
        }
        return static_cast<char16_t>(unit);
    }

    JsonValue Number() {
        // Takes the longest run of characters that a number may have and leaves the judgement to
        // ParseNumber. At the end of the text the search finds nothing, hence the minimum.
        std::size_t end = std::min(text_.find_first_not_of("+-0123456789.eE", at_), text_.size());
        auto number = ParseNumber(text_.substr(at_, end - at_));
        if (!number) Fail("sayi bekleniyordu");
        at_ = end;
        return *number;
    }

    std::string_view text_;
    std::size_t at_ = 0;
};

// ---- Nodes

double NumberOf(const JsonValue& value) { return value.IsNumber() ? value.AsNumber() : 0; }

std::int64_t Whole(const JsonValue& value) {
    // Just below 2 to the 63rd. Casting a double beyond the range of the integer is undefined, so
    // it is clamped first.
    constexpr double Limit = 9.2e18;
    return static_cast<std::int64_t>(Clamp(NumberOf(value), -Limit, Limit));
}
// By way of 64 bits, so that signed and unsigned spellings give the same bits: -1 and 4294967295
// both become 0xFFFFFFFF.
std::uint32_t Low32(const JsonValue& value) { return static_cast<std::uint32_t>(Whole(value)); }

std::string TextOf(const JsonValue& value) { return value.IsText() ? value.AsString() : ""; }

/// Left, top, right and bottom; null when it is none.
const JsonValue::Array* Edges(const JsonValue& value) {
    return value.IsArray() && value.Items().size() == 4 ? &value.Items() : nullptr;
}

ZoUif::NodeType TypeOf(const std::string& name) {
    // The place of a name is its NodeType, so the order must follow the enum. List has a number
    // outside this run and is tested by itself; unknown names become Base.
    constexpr std::string_view names[] = {"",          "button", "static",   "progress", "image",
                                          "scrollbar", "string", "trackbar", "edit",     "area"};
    for (std::uint32_t i = 1; i < std::size(names); ++i)
        if (name == names[i]) return ZoUif::NodeType{i};
    return name == "list" ? ZoUif::NodeType::List : ZoUif::NodeType::Base;
}

// Font heights are scaled and rounded: 12 gives 15.96, so 16. The recursion needs no limit of its
// own, since the parser has already bounded the depth.
ZoUif::Node NodeOf(const JsonValue& json) {
    ZoUif::Node node;
    node.type = TypeOf(TextOf(json["type"]));
    node.id = TextOf(json["id"]);
    if (auto* edges = Edges(json["rect"])) {
        // Unsigned, so that the differences of extreme edges wrap around instead of overflowing.
        // [10, 20, 110, 50] becomes x 10, y 20, width 100 and height 30.
        auto edge = [&](int i) { return static_cast<std::uint32_t>(RoundToInt(NumberOf((*edges)[i]))); };
        node.rect = {static_cast<int>(edge(0)), static_cast<int>(edge(1)),
                     static_cast<int>(edge(2) - edge(0)), static_cast<int>(edge(3) - edge(1))};
    }
    node.style = Low32(json["style"]);
    node.reserved = Low32(json["reserved"]);
    node.texture = TextOf(json["tex"]);
    if (auto* edges = Edges(json["uv"])) {
        // Edges become a corner and a size here too: [0.25, 0, 0.75, 0.5] gives 0.25, 0, 0.5, 0.5.
        auto edge = [&](int i) { return static_cast<float>(NumberOf((*edges)[i])); };
        node.uv = {edge(0), edge(1), edge(2) - edge(0), edge(3) - edge(1)};
    }
    // Font heights are points there.
    if (json["fontH"].IsNumber())
        node.fontHeight = RoundToInt(static_cast<float>(Whole(json["fontH"])) * 1.33f);
    // Tested first, because Low32 would turn a missing colour into 0 and so replace the default of
    // the node.
    if (json["color"].IsNumber()) node.color = ZoUif::ToColor(Low32(json["color"]));
    node.areaType = static_cast<int>(Low32(json["areaType"]));
    node.text = TextOf(json["text"]);
    // Entries that aren't objects are left out; the others keep their order.
    if (json["children"].IsArray())
        for (const JsonValue& child : json["children"].Items())
            if (child.IsObject()) node.children.push_back(NodeOf(child));
    return node;
}

}  // namespace

bool ZoUifJson::IsJson(ByteSpan resource) {
    // The bytes of the byte order mark are skipped one by one, like blanks. Only an object counts:
    // a text that starts with [ is not taken for JSON.
    auto start = AsText(resource).find_first_not_of(" \t\n\r\xEF\xBB\xBF");
    return start != std::string_view::npos && resource[start] == '{';
}

ZoUif::Node ZoUifJson::Load(std::string_view json) {
    JsonValue root = Parser(json).Value();
    if (!root.IsObject()) throw DataError("uif json: kök nesne değil");
    return NodeOf(root);
}

}  // namespace ZoMobile
