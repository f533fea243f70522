#include "login/page/login_layout.h"

#include <algorithm>

#include "base/text.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/scene/scene_object.h"
#include "login/page/server_page.h"

namespace ZoMobile {

using Node = ZoUif::Node;
using NodeType = ZoUif::NodeType;

static constexpr const char* LayoutName = "UI/ZO/co_login_us";

static bool IsOneOf(const Node& node, std::initializer_list<std::string_view> ids) {
    return std::ranges::any_of(ids, [&](std::string_view id) { return SameIgnoringCase(node.id, id); });
}

/// Parts of the classic layout that this client has no use for.
static bool IsLeftOut(const Node& node) {
    return IsOneOf(node,
                   {"Premium", "Group_Notice_1", "Group_Notice_2", "Group_Notice_3", "Group_introduction",
                    "Group_introduction_aurenth", "Group_introduction_dorvak", "str_warning2"});
}
static bool IsOldBackground(const Node& node) {
    return SameIgnoringCase(std::string_view(node.id).substr(0, 9), "bg_ground") ||
           IsOneOf(node, {"img_publisher_left", "img_publisher_right", "Text_Rights"});
}

static std::vector<Node> TakePictures(Node& node) {
    std::vector<Node> pictures;
    for (Node& child : node.children)
        if (child.type == NodeType::Image) pictures.push_back(std::move(child));
    std::erase_if(node.children, [](const Node& child) { return child.type != NodeType::String; });
    return pictures;
}

static void PrepareButton(Node& button) {
    std::vector<Node> parts = TakePictures(button);
    for (Node& picture : parts) picture.children.clear();
    // Of several captions the bright one counts; the others were its shadows.
    auto& captions = button.children;
    std::erase_if(captions, [](const Node& caption) { return caption.text.empty(); });
    auto caption = std::ranges::find_if(captions, [](const Node& c) { return c.color.r > 128.0f / 255; });
    if (caption == captions.end()) caption = captions.begin();
    if (caption != captions.end()) {
        caption->style = ZoUif::StyleTextCenter | ZoUif::StyleTextMiddle;
        caption->color = Color(1);
        parts.push_back(std::move(*caption));
    }
    button.children = std::move(parts);
}

static void PrepareField(Node& field) {
    std::vector<Node> parts = TakePictures(field);
    std::erase_if(parts, [](const Node& picture) { return picture.texture.empty(); });
    Node text{.type = NodeType::String, .fontHeight = 11, .color = Rgb(0xFEF5D1)};
    if (!field.children.empty()) text = std::move(field.children.front());
    constexpr int inset = 4;
    text.rect = field.rect;
    text.rect.x += inset;
    text.rect.width -= 2 * inset;
    text.text.clear();
    parts.push_back(std::move(text));
    field.children = std::move(parts);
}

static void Prepare(Node& node) {
    if (node.type == NodeType::Button) return PrepareButton(node);
    if (node.type == NodeType::Edit) return PrepareField(node);
    if (node.type == NodeType::String)
        node.style = (node.style & ZoUif::StyleTextCenter) | ZoUif::StyleTextMiddle;
    for (Node& child : node.children) Prepare(child);
}

Node OpenLoginLayout() {
    Node root = ZoUif::Open(LayoutName);
    std::erase_if(root.children, IsOldBackground);
    // How these are written differs from file to file.
    for (Node& node : root.children)
        for (const char* id : {"Group_Login", ServerRowsGroup, ServerAreaGroup})
            if (SameIgnoringCase(node.id, id)) node.id = id;
    Prepare(root);
    return root;
}

static void Finish(const Node& node, SceneObject& element) {
    if (auto* label = element.Get<Label>()) {
        TextStyle style = label->Style();
        style.wrap = false;
        label->SetStyle(style);
    }
    if (node.type == NodeType::Edit && node.children.size() < 2)
        element.Get<Image>()->SetColor({0, 0, 0, 0.6f});
    FinishServerRow(node, element);
}

LayoutStyle LoginStyle() {
    return {.cut = SpriteCut::Exact,
            .smooth = true,
            .mayLackPictures = true,
            .staysPressed = false,
            .fontScale = 1.3f,
            .smallestFont = 9,
            .textShadow = Color(0, 0, 0, 0.8f),
            .typedLimit = 28,
            .maskPasswords = true,
            .skip = IsLeftOut,
            .finish = Finish};
}

}  // namespace ZoMobile
