#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/bytes.h"
#include "base/vectors.h"

namespace ZoMobile {

/// Classic layouts: trees of nodes that say where the parts of a window lie and what they show. Windows know
/// the parts by their ids.
class ZoUif {
public:
    enum class NodeType : std::uint32_t {
        Base = 0,
        Button = 1,
        Static = 2,
        Progress = 3,
        Image = 4,
        ScrollBar = 5,
        String = 6,
        TrackBar = 7,
        Edit = 8,
        Area = 9,
        List = 14,
        Tree = 15,
        TreeItem = 16,
        HpLayer = 17
    };

    // Bits of a node's style.
    static constexpr std::uint32_t StyleTextRight = 0x00400000, StyleTextCenter = 0x00800000;
    static constexpr std::uint32_t StyleTextBottom = 0x02000000, StyleTextMiddle = 0x04000000;
    static constexpr std::uint32_t StyleEditPassword = 0x10000000;
    static constexpr std::uint32_t StyleFillFromRight = 0x20000000;

    /// In units of the whole layout, not of the parent; y grows downwards.
    struct Area {
        int x = 0, y = 0, width = 0, height = 0;
        friend bool operator==(const Area&, const Area&) = default;
    };

    struct Node {
        NodeType type = NodeType::Base;
        std::string id;
        Area rect;
        std::uint32_t style = 0;
        std::uint32_t reserved = 0;  ///< of a button's pictures: the state that it is for
        std::string texture;         ///< with folders and ending, as its author wrote it
        Rect uv;                     ///< shares of the texture, from its upper left corner
        int fontHeight = 0;
        int areaType = 0;
        Color color{1};
        std::string text;
        std::vector<Node> children;

        /// The first below this one, parents before children, whatever the case of its letters.
        const Node* Find(std::string_view childId) const;
    };

    /// Reads either compact form. Throws DataError.
    static Node Load(ByteSpan bytes);
    /// The newer compact form. It has no letters beyond ASCII: throws DataError for those.
    static Bytes Write(const Node& root);
    /// A layout of the content, compact or JSON. Throws DataError when it is missing or broken.
    static Node Open(const std::string& resource);
    /// The same, moved so that its own corner is at 0, 0: for windows that place its nodes themselves.
    static Node OpenInCorner(const std::string& resource);

    /// From the form in which files keep colours: alpha, red, green and blue from the highest byte down.
    static Color ToColor(std::uint32_t stored);
};

/// The same trees as JSON:
///
///   { "type": "button", "id": "btn_ok", "rect": [left, top, right, bottom], "style": 0, "reserved": 0,
///     "tex": "frame.png", "uv": [left, top, right, bottom], "fontH": 12, "color": 4294967295, "text": "",
///     "areaType": 0, "children": [ … ] }
class ZoUifJson {
public:
    static bool IsJson(ByteSpan resource);
    /// Throws DataError.
    static ZoUif::Node Load(std::string_view json);
};

}  // namespace ZoMobile
