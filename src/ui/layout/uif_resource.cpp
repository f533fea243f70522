/*
 * Opens a layout from the content with the JSON or the compact reader, whichever its first
 * characters call for, and can shift the tree to 0, 0. Rectangles are in units of the whole
 * layout, so Move takes the same offset from every node.
 */
#include "content/content_resources.h"
#include "ui/layout/uif.h"

namespace ZoMobile {

ZoUif::Node ZoUif::Open(const std::string& resource) {
    auto file = ZoContentResources::Load<DataAsset>(resource);
    if (!file) throw DataError("UIF missing: " + resource);
    try {
        return ZoUifJson::IsJson(file->Data()) ? ZoUifJson::Load(AsText(file->Data())) : Load(file->Data());
    } catch (const DataError& error) {
        // The readers see only bytes, so the name is added here.
        throw DataError(resource + ": " + error.what());
    }
}

static void Move(ZoUif::Node& node, unsigned left, unsigned up) {
    // Wraps around for corners that no screen has.
    node.rect.x = static_cast<int>(static_cast<unsigned>(node.rect.x) - left);
    node.rect.y = static_cast<int>(static_cast<unsigned>(node.rect.y) - up);
    for (ZoUif::Node& child : node.children) Move(child, left, up);
}

ZoUif::Node ZoUif::OpenInCorner(const std::string& resource) {
    Node root = Open(resource);
    // The corner goes in by value, since Move changes the root before its children.
    Move(root, static_cast<unsigned>(root.rect.x), static_cast<unsigned>(root.rect.y));
    return root;
}

}  // namespace ZoMobile
