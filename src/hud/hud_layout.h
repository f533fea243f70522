#pragma once

#include "ui/layout/layout_view.h"

namespace ZoMobile {

/// A layout of the HUD: enlarged, with outlined texts that may run beyond their places.
std::unique_ptr<LayoutView> MakeHudLayout(const ZoUif::Node& layout, Parent parent, float scale,
                                          LayoutStyle style = {});
/// Of the classic profile, in which each nation has its own.
std::string NationLayout1098(std::string_view name);

void MakeBold(const LayoutPart& part, std::initializer_list<std::string_view> ids);
/// For texts that lie over the world.
void AddOutline(const Label& text);

}  // namespace ZoMobile
