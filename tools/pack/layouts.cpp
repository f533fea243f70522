#include <algorithm>
#include <map>
#include <tuple>

#include "base/json.h"
#include "base/numbers.h"
#include "base/text.h"
#include "tools/drawing/skin.h"
#include "tools/pack/recipes.h"
#include "ui/layout/uif.h"

// clang-format off
// Sources of layouts are layouts in JSON (ui/layout/uif.h) with a few words more, so that a window is short
// to write:
//
//   "paint": "window"      the node shows that part of the house's style (tools/drawing/skin.h); a button
//                          gets a picture for each of its states
//   "text": "Tamam"        on a button: its caption; on an edit: makes the text that is typed
//   "inPicture": true      the caption belongs to the button's first picture, for windows that look for it
//                          there
//   "align": "center"      of texts: left, center or right, each with top or bottom if not in the middle
//   "color": "gold"        text, gold, muted, error or dark of the palette (ui/farholt_theme.h), or "#E3B341"
//   "repeat": 5, "step": [0, 24], "id": "row#"
//                          so many copies, each moved by a step further; # becomes the copy's number from 0,
//                          ## the same in two digits
//   "columns": 7, "first": 1
//                          copies stand in rows of so many; they are counted from that number
//
// The pictures of a layout lie in one texture of its own, so that a window is drawn in one go.
// "atlas" at the root names it, for a window that asks for its texture by name;
// "staysJson" there is for one that reads the JSON itself.
// clang-format on

namespace ZoMobile::Tools {

namespace {

/// A texture that fills up while a layout is made.
class Atlas {
public:
    explicit Atlas(std::string name) : name_(std::move(name)) {}

    using Key = std::tuple<std::string, int, int, SkinState>;
    struct Piece {
        Painting picture;
        int x = 0, y = 0;
    };
    /// Each is painted once.
    const Piece& Get(const Key& key) {
        auto known = pieces_.find(key);
        if (known != pieces_.end()) return known->second;
        auto [name, width, height, state] = key;
        return pieces_.emplace(key, Piece{PaintSkin(name, width, height, state)}).first->second;
    }

    /// In rows, the highest first.
    void Arrange() {
        std::vector<Piece*> pieces;
        for (auto& [key, piece] : pieces_) pieces.push_back(&piece);
        std::stable_sort(pieces.begin(), pieces.end(),
                         [](auto* a, auto* b) { return a->picture.Height() > b->picture.Height(); });
        for (Piece* piece : pieces) width_ = std::max(width_, piece->picture.Width() + 2 * Rim);
        int x = 0, y = 0, row = 0;
        for (Piece* piece : pieces) {
            if (x + piece->picture.Width() + 2 * Rim > width_) {
                x = 0;
                y += std::exchange(row, 0);
            }
            piece->x = x + Rim;
            piece->y = y + Rim;
            x += piece->picture.Width() + 2 * Rim;
            row = std::max(row, piece->picture.Height() + 2 * Rim);
        }
        height_ = y + row;
    }

    bool Empty() const { return pieces_.empty(); }
    const std::string& Name() const { return name_; }
    /// Of a part of a piece in units of the layout, from its upper left corner.
    JsonValue Uv(const Piece& piece, int left, int top, int right, int bottom) const {
        auto x = [&](int at) { return double(piece.x + at * SkinPixels) / width_; };
        auto y = [&](int at) { return double(piece.y + at * SkinPixels) / height_; };
        return JsonValue::Array{x(left), y(top), x(right), y(bottom)};
    }

    Bytes Png() const {
        Painting all(width_, height_);
        for (const auto& [key, piece] : pieces_) {
            // The rim repeats the edge, which else would fade where the picture is scaled.
            auto source = piece.picture;
            int width = source.Width(), height = source.Height();
            for (int y = -Rim; y < height + Rim; ++y)
                for (int x = -Rim; x < width + Rim; ++x)
                    all.At(piece.x + x, height_ - 1 - (piece.y + y)) =
                        source.At(Clamp(x, 0, width - 1), height - 1 - Clamp(y, 0, height - 1));
        }
        return all.Png();
    }

private:
    static constexpr int Rim = 1;
    std::string name_;
    std::map<Key, Piece> pieces_;
    int width_ = 512, height_ = 1;
};

struct Edges {
    int left = 0, top = 0, right = 0, bottom = 0;

    static Edges Of(const JsonValue& node) {
        const JsonValue& rect = node["rect"];
        if (!rect.IsArray() || rect.Items().size() != 4) throw DataError("\"rect\" needs four numbers");
        auto at = [&](int i) { return RoundToInt(rect.Items()[i].AsNumber()); };
        return {at(0), at(1), at(2), at(3)};
    }
    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    JsonValue Json() const { return JsonValue::Array{left, top, right, bottom}; }
};

class Maker {
public:
    explicit Maker(Atlas& atlas) : atlas_(atlas) {}

    JsonValue Make(const JsonValue& source) {
        JsonValue node = source;
        JsonValue::Array children;
        if (source["color"].IsText()) node.Set("color", ColorOf(source["color"].AsString()));
        if (const JsonValue* align = source.Find("align"))
            node.Set("style", Style(source) | Align(align->AsString()));
        std::string type = source["type"].IsText() ? source["type"].AsString() : "";
        if (const JsonValue* paint = source.Find("paint")) Paint(node, type, paint->AsString(), children);
        if (type == "button" || type == "edit") AddText(node, type, children);
        if (source["children"].IsArray())
            for (const JsonValue& child : source["children"].Items()) AddCopies(child, children);
        node.Set("children", std::move(children));
        return node;
    }

private:
    static std::int64_t Style(const JsonValue& node) {
        return node["style"].IsNumber() ? static_cast<std::int64_t>(node["style"].AsNumber()) : 0;
    }
    static std::int64_t Align(const std::string& words) {
        std::int64_t style = 0;
        auto has = [&](std::string_view word) { return words.find(word) != std::string::npos; };
        if (has("center")) style |= ZoUif::StyleTextCenter;
        if (has("right")) style |= ZoUif::StyleTextRight;
        if (has("bottom")) style |= ZoUif::StyleTextBottom;
        if (!has("top") && !has("bottom")) style |= ZoUif::StyleTextMiddle;
        return style;
    }

    static std::int64_t ColorOf(const std::string& name) {
        static const std::map<std::string, std::int64_t> palette = {{"text", 0xE8E6E1},
                                                                    {"gold", 0xE3B341},
                                                                    {"muted", 0x9A968C},
                                                                    {"error", 0xF87171},
                                                                    {"dark", 0x1A1404}};
        constexpr std::int64_t Opaque = 0xFF000000;
        auto known = palette.find(name);
        if (known != palette.end()) return Opaque | known->second;
        if (name.size() != 7 || name[0] != '#') throw DataError("there is no colour \"" + name + "\"");
        return Opaque | std::stoll(name.substr(1), nullptr, 16);
    }

    JsonValue Picture(const Edges& place, const JsonValue& uv, int state = 0) const {
        return JsonValue::Members{{"type", "image"},
                                  {"rect", place.Json()},
                                  {"reserved", state},
                                  {"tex", atlas_.Name()},
                                  {"uv", uv}};
    }

    void Paint(JsonValue& node, const std::string& type, const std::string& name,
               JsonValue::Array& children) {
        Edges place = Edges::Of(node);
        if (type == "button") {
            for (int state = 0; state < 4; ++state) {
                const auto& piece = atlas_.Get({name, place.Width(), place.Height(), SkinState{state}});
                children.push_back(
                    Picture(place, atlas_.Uv(piece, 0, 0, place.Width(), place.Height()), state));
            }
        } else if (SkinBorder(name) > 0) {
            if (type == "image") node.Set("type", "");
            PaintFrame(place, name, children);
        } else {
            const auto& piece = atlas_.Get({name, place.Width(), place.Height(), SkinState::Normal});
            JsonValue uv = atlas_.Uv(piece, 0, 0, place.Width(), place.Height());
            if (type == "image") {
                node.Set("tex", atlas_.Name());
                node.Set("uv", uv);
            } else {
                children.push_back(Picture(place, uv));
            }
        }
    }

    /// Corners keep their size; edges and the inside are stretched.
    void PaintFrame(const Edges& place, const std::string& name, JsonValue::Array& children) {
        int border = std::min({SkinBorder(name), place.Width() / 2, place.Height() / 2});
        constexpr int Inside = 16;
        int size = 2 * SkinBorder(name) + Inside;
        const auto& piece = atlas_.Get({name, size, size, SkinState::Normal});
        const int xs[] = {place.left, place.left + border, place.right - border, place.right};
        const int ys[] = {place.top, place.top + border, place.bottom - border, place.bottom};
        const int cuts[] = {0, border, size - border, size};
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column) {
                Edges part{xs[column], ys[row], xs[column + 1], ys[row + 1]};
                if (part.Width() > 0 && part.Height() > 0)
                    children.push_back(Picture(
                        part, atlas_.Uv(piece, cuts[column], cuts[row], cuts[column + 1], cuts[row + 1])));
            }
    }

    static void AddText(const JsonValue& node, const std::string& type, JsonValue::Array& children) {
        if (!node["text"].IsText()) return;
        constexpr int Margin = 6;
        bool edit = type == "edit";
        Edges place = Edges::Of(node);
        if (edit) {
            place.left += Margin;
            place.right -= Margin;
        }
        bool golden = node["paint"].IsText() && node["paint"].AsString() == "primary";
        JsonValue text = JsonValue::Members{{"type", "string"},
                                            {"rect", place.Json()},
                                            {"style", Align(edit ? "left" : "center")},
                                            {"fontH", 11},
                                            {"color", ColorOf(golden ? "dark" : "text")}};
        for (const char* key : {"fontH", "color", "text"})
            if (const JsonValue* own = node.Find(key)) text.Set(key, *own);
        if (node.Find("align")) text.Set("style", Align(node["align"].AsString()));
        if (node.Find("inPicture")) return void(children.front().Set("children", JsonValue::Array{text}));
        children.push_back(std::move(text));
    }

    void AddCopies(const JsonValue& child, JsonValue::Array& children) {
        const JsonValue* repeat = child.Find("repeat");
        if (!repeat) return children.push_back(Make(child));
        const auto& step = child["step"].Items();
        if (step.size() != 2) throw DataError("\"step\" needs two numbers");
        auto number = [&](const char* name) {
            return child[name].IsNumber() ? RoundToInt(child[name].AsNumber()) : 0;
        };
        const int columns = number("columns");
        for (int i = 0; i < repeat->AsInteger(); ++i)
            children.push_back(Make(Copy(child, number("first") + i,
                                         RoundToInt(step[0].AsNumber()) * (columns ? i % columns : i),
                                         RoundToInt(step[1].AsNumber()) * (columns ? i / columns : i))));
    }
    /// What is repeated in a copy counts by itself.
    static JsonValue Copy(const JsonValue& node, int number, int x, int y, bool counted = true) {
        JsonValue copy = node;
        if (node["rect"].IsArray()) {
            Edges place = Edges::Of(node);
            copy.Set("rect", Edges{place.left + x, place.top + y, place.right + x, place.bottom + y}.Json());
        }
        if (counted && node["id"].IsText()) {
            std::string two = (number < 10 ? "0" : "") + std::to_string(number);
            copy.Set("id", Replaced(Replaced(node["id"].AsString(), "##", two), "#", std::to_string(number)));
        }
        if (counted && node["tex"].IsText())
            copy.Set("tex", Replaced(node["tex"].AsString(), "#", std::to_string(number)));
        if (node["children"].IsArray()) {
            JsonValue::Array children;
            for (const JsonValue& child : node["children"].Items())
                children.push_back(Copy(child, number, x, y, counted && !child.Find("repeat")));
            copy.Set("children", std::move(children));
        }
        return copy;
    }

    Atlas& atlas_;
};

}  // namespace

Bytes MakeLayout(ByteSpan source, const std::string& path, Pack& pack) {
    JsonValue root = ParseJson(AsText(source));
    Atlas atlas(root["atlas"].IsText() ? root["atlas"].AsString() : "skin_" + Replaced(path, "/", "_"));
    // The first round tells which pictures there are, the second where they lie.
    Maker(atlas).Make(root);
    atlas.Arrange();
    std::string json = ToJsonText(Maker(atlas).Make(root));
    if (!atlas.Empty()) pack.Add("UI/ZO/" + atlas.Name() + ".png", atlas.Png());

    ZoUif::Node layout = ZoUifJson::Load(json);
    // The compact form has only letters of ASCII.
    bool plain = std::none_of(json.begin(), json.end(), [](char c) { return (c & 0x80) != 0; });
    return plain && !root.Find("staysJson") ? ZoUif::Write(layout) : Bytes(json.begin(), json.end());
}

}  // namespace ZoMobile::Tools
