#pragma once

#include <optional>

#include "ui/layout/layout_view.h"

namespace ZoMobile {

// What the pages of the character window do to their layouts, before and after these are built.

/// Parents before children.
void ForEachNode(ZoUif::Node& root, const std::function<void(ZoUif::Node&)>& change);
/// Takes the first of that id out of the tree.
std::optional<ZoUif::Node> TakeNode(ZoUif::Node& root, std::string_view id);
/// Lays a button's captions over all of it, in its middle.
void CenterCaptions(ZoUif::Node& button);

/// Nothing for null.
void SetAlign(Label* label, Vec2 align);
/// The highest button of a scroll bar steps by -1, the lowest by 1.
void WireScrollButtons(const LayoutPart& bar, const std::function<void(int)>& step);
/// An image that is seen only while `shown`, and takes touches anyway.
void ShowFaintly(Image* image, bool shown);

/// Of a list with so many entries.
inline int PageCount(std::size_t entries, int perPage) {
    return std::max(1, (static_cast<int>(entries) + perPage - 1) / perPage);
}
/// "2/5".
std::string PageOf(int page, int pages);
/// "12.345".
std::string Thousands(std::int64_t value);

}  // namespace ZoMobile
