/*
 * Reads the bytes of a layout into a tree of nodes and writes such a tree back. Load tries the two
 * forms in turn, and a form is taken when it can be read without an error and up to the last byte.
 * Reader and writer go through a node in the same order: head, children, own data, then a tail
 * that depends on its type, so a change to one must be matched in the other. Write produces the
 * newer form with version 0. What the reader skips is not kept and comes out as zeros, or as a
 * fixed font name.
 */
#include "ui/layout/uif.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/text.h"

namespace ZoMobile {

using NodeType = ZoUif::NodeType;
using Node = ZoUif::Node;

// Both count bytes.
static constexpr int LongestText = 8192, LongestFontName = 32;
// Also low enough for the 16 bits in which the newer form stores the count.
static constexpr std::uint32_t MostChildren = 4096;
// Layouts are a dozen levels deep; a file from outside must not exhaust the stack.
static constexpr int MostLevels = 256;

// layout_view.cpp names elements from a table indexed by these numbers, so a type let in here
// needs its entry there.
static bool Known(std::uint32_t type) { return type <= 9 || (type >= 14 && type <= 17); }

// Depth first: a child is compared before what lies below it, and that before the next child. The
// node's own id is not considered.
const Node* Node::Find(std::string_view childId) const {
    for (const Node& child : children) {
        if (SameIgnoringCase(child.id, childId)) return &child;
        if (const Node* found = child.Find(childId)) return found;
    }
    return nullptr;
}

// The highest byte is the opacity: 0x80FF0000 is red at 128/255, about one half.
Color ZoUif::ToColor(std::uint32_t stored) { return Rgb(stored, static_cast<float>(stored >> 24) / 255); }

static std::uint32_t FromColor(const Color& color) {
    // Adding a half rounds to the nearest: 0.5 becomes 128, so stored colours survive reading and
    // writing.
    auto byte = [](float channel) {
        return static_cast<std::uint32_t>(std::clamp(channel, 0.f, 1.f) * 255 + 0.5f);
    };
    return byte(color.a) << 24 | byte(color.r) << 16 | byte(color.g) << 8 | byte(color.b);
}

// ---- Reading

namespace {

/// The two compact forms differ in the head of a node and in the end of its texts. Nothing in a file says
/// which one it is.
enum class Form { Newer, Old };

// Good for one reading, as it uses up its input. An error it throws may just mean that the bytes
// are of the other form.
class NodeReader {
public:
    NodeReader(ByteSpan bytes, Form form) : in_(bytes), form_(form) {}

    Node ReadRoot() {
        Node root = ReadNode(NodeType::Base, 0);
        // Bytes left over show that the form was wrong, even if each field looked valid.
        if (!in_.AtEnd()) throw DataError("uif: desteklenmeyen format");
        return root;
    }

private:
    std::string ReadString() {
        // Both -1 and 0 stand for an empty text.
        std::int32_t length = in_.I32();
        if (length < -1 || length > LongestText) throw DataError("uif: gecersiz metin uzunlugu");
        if (length <= 0) return {};
        std::string_view text = AsText(in_.Take(static_cast<std::size_t>(length)));
        // One byte above 0x7F empties the whole text, but its bytes are already consumed, so the
        // next field is read from its right place.
        if (std::any_of(text.begin(), text.end(), [](char c) { return (c & 0x80) != 0; })) return {};
        while (text.ends_with('\0')) text.remove_suffix(1);
        return std::string(text);
    }
    void SkipStrings(int count) {
        while (count-- > 0) ReadString();
    }

    /// Whether there is one.
    bool ReadFont(Node& node) {
        // Here -1 is refused, unlike in ReadString. With a length of 0 no height follows, and
        // callers go by the result to know which fields come next.
        std::int32_t length = in_.I32();
        if (length < 0 || length > LongestFontName) throw DataError("uif: gecersiz font adi");
        if (length == 0) return false;
        in_.Skip(static_cast<std::size_t>(length));
        node.fontHeight = static_cast<std::int32_t>(in_.U32());
        return true;
    }

    Node ReadNode(NodeType type, int level) {
        if (level > MostLevels) throw DataError("uif: cok derin");
        Node node;
        node.type = type;
        ReadString();
        std::uint32_t count;
        std::int16_t version = 0;
        if (form_ == Form::Newer) {
            // Widened with its sign, so a count of -1 becomes 4294967295 and fails the check
            // below.
            count = static_cast<std::uint32_t>(std::int32_t{in_.I16()});
            version = in_.I16();
        } else {
            count = in_.U32();
        }
        if (count > MostChildren) throw DataError("uif: gecersiz cocuk sayisi");
        for (std::uint32_t i = 0; i < count; ++i) {
            // The type stands before the child's own head. The root has none, which is why
            // ReadRoot supplies it.
            std::uint32_t childType = in_.U32();
            if (!Known(childType)) throw DataError("uif: bilinmeyen tip " + std::to_string(childType));
            node.children.push_back(ReadNode(NodeType{childType}, level + 1));
        }
        node.id = ReadString();
        ReadRect(node);
        in_.Skip(16);
        node.style = in_.U32();
        node.reserved = in_.U32();
        SkipStrings(3);
        // Version 3 skips three bytes in all. The old form leaves the version at 0 and skips none.
        if (version >= 2) in_.Skip(2);
        if (version >= 3) in_.Skip(1);
        ReadTail(node);
        return node;
    }

    void ReadRect(Node& node) {
        // Wraps around for corners that no screen has.
        auto left = in_.U32(), top = in_.U32(), right = in_.U32(), bottom = in_.U32();
        // Edges become a size: left -5 and right 5 give a width of 10, since the unsigned
        // difference wraps correctly.
        node.rect = {static_cast<int>(left), static_cast<int>(top), static_cast<int>(right - left),
                     static_cast<int>(bottom - top)};
    }

    // Must consume exactly what the type has, or everything after it is misread. Types without a
    // case have no tail.
    void ReadTail(Node& node) {
        switch (node.type) {
            case NodeType::Button:
                in_.Skip(16);
                SkipStrings(2);
                break;
            case NodeType::Edit:
                SkipStrings(2);
                break;
            case NodeType::Static:
                SkipStrings(1);
                break;
            case NodeType::Image: {
                node.texture = ReadString();
                // Separate declarations keep the reads in this order, which function arguments
                // would not.
                float left = in_.F32(), top = in_.F32(), right = in_.F32(), bottom = in_.F32();
                node.uv = {left, top, right - left, bottom - top};
                in_.Skip(4);
                break;
            }
            case NodeType::String:
                // The four bytes belong to the font, but the colour follows with or without one.
                // In a list the colour too depends on the font.
                if (ReadFont(node)) in_.Skip(4);
                node.color = ZoUif::ToColor(in_.U32());
                node.text = ReadString();
                if (form_ == Form::Newer) in_.Skip(4);
                break;
            case NodeType::Area:
                node.areaType = in_.I32();
                break;
            case NodeType::List:
                if (ReadFont(node)) {
                    node.color = ZoUif::ToColor(in_.U32());
                    in_.Skip(8);
                }
                break;
            default:
                break;
        }
    }

    ByteReader in_;
    Form form_;
};

std::optional<Node> Try(ByteSpan bytes, Form form) {
    try {
        return NodeReader(bytes, form).ReadRoot();
    } catch (const DataError&) {
    } catch (const ShortRead&) {
    }
    return std::nullopt;
}

}  // namespace

// The newer form goes first, so bytes that fit both are read as that. If neither fits, the reasons
// of the two attempts are dropped for one common error.
Node ZoUif::Load(ByteSpan bytes) {
    for (Form form : {Form::Newer, Form::Old})
        if (auto root = Try(bytes, form)) return std::move(*root);
    throw DataError("uif: desteklenmeyen format");
}

// ---- Writing

namespace {

class NodeWriter {
public:
    Bytes Write(const Node& root) {
        WriteNode(root);
        return out_.Release();
    }

private:
    void WriteString(const std::string& text) {
        // Refuses what would not come back: ReadString empties texts with high bytes and cuts
        // zeros off the end.
        bool plain = std::none_of(text.begin(), text.end(), [](char c) { return (c & 0x80) != 0 || c == 0; });
        if (!plain || text.size() > LongestText)
            throw DataError("a layout cannot hold the text \"" + text + "\"");
        out_.Put(static_cast<std::int32_t>(text.size())).Append(AsBytes(text));
    }
    void WriteZeros(int bytes) {
        while (bytes-- > 0) out_.Put<std::uint8_t>(0);
    }
    // The name must not be empty, because the reader takes a length of 0 for no font and would
    // expect no height.
    void WriteFont(const Node& node) {
        WriteString("Font");
        out_.Put<std::int32_t>(node.fontHeight);
    }

    void WriteNode(const Node& node) {
        if (node.children.size() > MostChildren) throw DataError("a layout node has too many children");
        WriteString("");
        // The check above makes the count fit into 16 bits. Version 0 means that no extra bytes
        // follow the strings.
        out_.Put(static_cast<std::int16_t>(node.children.size())).Put<std::int16_t>(0);
        for (const Node& child : node.children) {
            out_.Put(static_cast<std::uint32_t>(child.type));
            WriteNode(child);
        }
        WriteString(node.id);
        const ZoUif::Area& area = node.rect;
        out_.Put(area.x).Put(area.y).Put(area.x + area.width).Put(area.y + area.height);
        WriteZeros(16);
        out_.Put(node.style).Put(node.reserved);
        // Three empty strings, each just a length of 0 in four bytes.
        WriteZeros(3 * 4);
        WriteTail(node);
    }

    void WriteTail(const Node& node) {
        switch (node.type) {
            case NodeType::Button:
                WriteZeros(16 + 2 * 4);
                break;
            case NodeType::Edit:
                WriteZeros(2 * 4);
                break;
            case NodeType::Static:
                WriteZeros(4);
                break;
            case NodeType::Image:
                WriteString(node.texture);
                out_.Put(node.uv.x)
                    .Put(node.uv.y)
                    .Put(node.uv.x + node.uv.width)
                    .Put(node.uv.y + node.uv.height);
                WriteZeros(4);
                break;
            case NodeType::String:
                WriteFont(node);
                // Stands for the bytes that the reader skips after a font; the four at the end
                // belong to the newer form.
                WriteZeros(4);
                out_.Put(FromColor(node.color));
                WriteString(node.text);
                WriteZeros(4);
                break;
            case NodeType::Area:
                out_.Put(node.areaType);
                break;
            case NodeType::List:
                // Written even for a list that was read without a font, as its colour could not be
                // stored otherwise.
                WriteFont(node);
                out_.Put(FromColor(node.color));
                WriteZeros(8);
                break;
            default:
                break;
        }
    }

    ByteWriter out_;
};

}  // namespace

Bytes ZoUif::Write(const Node& root) { return NodeWriter().Write(root); }

}  // namespace ZoMobile
