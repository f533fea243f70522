/*
 * Turns the classic login layout into one that this client's canvas can show. OpenLoginLayout
 * reads the node tree, drops old backgrounds, unifies the group names and lets Prepare reduce
 * buttons and fields to the parts they need. LoginStyle supplies the matching rules for building
 * elements: which nodes to skip, where pictures come from, and Finish for the last touches.
 * Pictures of the intro get their colour key removed on loading.
 */
#include "login/page/login_layout.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "content/content_resources.h"
#include "engine/canvas/image.h"
#include "engine/canvas/input_field.h"
#include "engine/canvas/label.h"
#include "engine/draw/texture.h"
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
    // The first is a prefix, so "bg_ground2" goes too; the others have to match as a whole.
    return StartsIgnoringCase(node.id, "bg_ground") ||
           IsOneOf(node, {"img_publisher_left", "img_publisher_right", "Text_Rights"});
}

static std::vector<Node> TakePictures(Node& node) {
    std::vector<Node> pictures;
    for (Node& child : node.children)
        if (child.type == NodeType::Image) pictures.push_back(std::move(child));
    // Moving a node leaves its type as it was, so the emptied pictures still count as images and
    // go here, along with everything else that is not text.
    std::erase_if(node.children, [](const Node& child) { return child.type != NodeType::String; });
    return pictures;
}

/// Of several pictures for a state the last counts. Where there is none for rest, the others are not meant to
/// be seen either.
static std::vector<Node> ButtonPictures(std::vector<Node> all) {
    constexpr std::uint32_t States = 4;
    std::vector<Node> pictures;
    // Pictures with states 0, 1, 1 and 3 give three: 0, the second 1, and 3. A missing state
    // leaves no gap, so a place in the result is not the state. With only 1 and 2 the loop ends at
    // once and the result is empty.
    for (std::uint32_t state = 0; state < States; ++state) {
        auto last = std::find_if(all.rbegin(), all.rend(),
                                 [state](const Node& picture) { return picture.reserved == state; });
        if (last != all.rend())
            pictures.push_back(std::move(*last));
        else if (state == 0)
            break;
    }
    return pictures;
}

static void PrepareButton(Node& button) {
    std::vector<Node> parts = ButtonPictures(TakePictures(button));
    for (Node& picture : parts) picture.children.clear();
    // Of several captions the bright one counts; the others were its shadows.
    auto& captions = button.children;
    // Empty captions go first, or a bright one without text could win over the real one.
    std::erase_if(captions, [](const Node& caption) { return caption.text.empty(); });
    auto caption = std::ranges::find_if(captions, [](const Node& c) { return c.color.r > 128.0f / 255; });
    // With no bright caption the first is taken. If there are none at all, this is still the end,
    // and the button gets pictures only.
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
    // What has no texture would only be an empty box; Finish gives such a field a dark ground
    // instead.
    std::erase_if(parts, [](const Node& picture) { return picture.texture.empty(); });
    // Used when the layout has no text node for the field; otherwise the first one lends its font
    // and colour.
    Node text{.type = NodeType::String, .fontHeight = 11, .color = Rgb(0xFEF5D1)};
    if (!field.children.empty()) text = std::move(field.children.front());
    constexpr int inset = 4;
    // The text takes the field's area rather than its own, less the inset on both sides: x 20 and
    // width 100 become 24 and 92.
    text.rect = field.rect;
    text.rect.x += inset;
    text.rect.width -= 2 * inset;
    text.text.clear();
    parts.push_back(std::move(text));
    field.children = std::move(parts);
}

static void Prepare(Node& node) {
    // Buttons and fields return here, so their rebuilt children are not visited again and a
    // caption keeps the style just given to it.
    if (node.type == NodeType::Button) return PrepareButton(node);
    if (node.type == NodeType::Edit) return PrepareField(node);
    if (node.type == NodeType::String)
        node.style = (node.style & ZoUif::StyleTextCenter) | ZoUif::StyleTextMiddle;
    // Scroll bars and the like have nothing to do here.
    const bool holdsOthers =
        node.type == NodeType::Base || node.type == NodeType::Static || node.type == NodeType::Image;
    if (!holdsOthers) node.children.clear();
    for (Node& child : node.children) Prepare(child);
}

Node OpenLoginLayout() {
    Node root = ZoUif::Open(LayoutName);
    // Looks at the top level only, as does the renaming below.
    std::erase_if(root.children, IsOldBackground);
    // How these are written differs from file to file.
    for (Node& node : root.children)
        for (const char* id : {"Group_Login", ServerRowsGroup, ServerAreaGroup})
            if (SameIgnoringCase(node.id, id)) node.id = id;
    // Comes last, when the backgrounds are gone and need no preparing.
    Prepare(root);
    return root;
}

static void Finish(const Node& node, SceneObject& element) {
    if (auto* label = element.Get<Label>()) {
        TextStyle style = label->Style();
        // LoginStyle enlarges the fonts, so a text that once fitted its area could otherwise break
        // into a second line.
        style.wrap = false;
        label->SetStyle(style);
    }
    // A field can be seen even without a picture.
    if (auto* field = element.Get<InputField>())
        if (auto* ground = dynamic_cast<Image*>(field->Target()); ground && !ground->GetSprite())
            ground->SetColor({0, 0, 0, 0.6f});
    FinishServerRow(node, element);
}

/// Only the intro's pictures have a colour key, of another shade than those of the windows. Their colour
/// bleeds two pixels far into it.
static Ref<Texture> KeyedIntro(const Texture& source) {
    const int width = source.Width(), height = source.Height();
    Bytes pixels = source.Pixels();
    std::vector<bool> keyed(pixels.size() / 4);
    for (std::size_t i = 0; i < keyed.size(); ++i) {
        const int red = pixels[4 * i], green = pixels[4 * i + 1], blue = pixels[4 * i + 2];
        // Pure magenta (255, 0, 255) is keyed. (160, 100, 160) is not, since its green is not
        // below 160 - 70 = 90.
        keyed[i] = red > 150 && blue > 150 && green < 110 && std::abs(red - blue) <= 69 && green < red - 70;
        // Clears alpha along with the colour, which makes the pixel transparent.
        if (keyed[i]) std::fill_n(&pixels[4 * i], 4, std::uint8_t{0});
    }
    for (int pass = 0; pass < 2; ++pass) {
        // Each pass looks at the state before it, so colour moves one pixel at a time. Without the
        // copy it would run along the scan through a whole row. Of six keyed pixels between two
        // others, the outer two on each side are filled and the middle two stay black.
        const std::vector<bool> before = keyed;
        for (int i = 0; i < width * height; ++i) {
            const int x = i % width, y = i / width;
            // At an edge the missing neighbour is replaced by the pixel itself. As that is keyed,
            // it is passed over, and nothing outside the picture is read.
            for (int from : {x > 0 ? i - 1 : i, x + 1 < width ? i + 1 : i, y > 0 ? i - width : i,
                             y + 1 < height ? i + width : i}) {
                if (!keyed[i] || before[from]) continue;
                // Only three bytes are copied, so alpha stays 0. The pixel remains invisible, but
                // smoothing at the edge mixes in a fitting colour instead of black.
                std::copy_n(&pixels[4 * from], 3, &pixels[4 * i]);
                // Ends the search for this pixel: the first usable neighbour counts, in the order
                // left, right, above, below.
                keyed[i] = false;
            }
        }
    }
    return Texture::Make(width, height, std::move(pixels));
}

static Ref<Texture> LoadPicture(const std::string& name) {
    constexpr std::string_view intro = "re_login_intro";
    auto texture = ZoContentResources::Load<Texture>("UI/ZO/" + name);
    if (!texture) Log::Warn("ZOMOBILE_ZOLOGIN: doku yok UI/ZO/{}", name);
    // A missing picture is returned as null, which the style allows through mayLackPictures.
    return texture && StartsIgnoringCase(name, intro) ? KeyedIntro(*texture) : texture;
}

LayoutStyle LoginStyle() {
    // The cache is shared so that copies of this function use the same one. Each call of
    // LoginStyle begins with an empty cache.
    auto picture = [known =
                        std::make_shared<std::map<std::string, Ref<Texture>>>()](const std::string& name) {
        auto [place, first] = known->try_emplace(name);
        // A failed load is kept as well, so a missing picture is looked for and logged only once.
        if (first) place->second = LoadPicture(name);
        return place->second;
    };
    return {.cut = SpriteCut::Exact,
            .mayLackPictures = true,
            .bare = LayoutStyle::Bare{.button = Color(0), .image = Color(0)},
            .staysPressed = false,
            .fontScale = 1.3f,
            .smallestFont = 9,
            .textShadow = Color(0, 0, 0, 0.8f),
            .typedLimit = 28,
            .maskPasswords = true,
            .picture = picture,
            .skip = IsLeftOut,
            .finish = Finish};
}

}  // namespace ZoMobile
