#pragma once

#include "ui/layout/layout_style.h"

namespace ZoMobile {

/// The classic layout of the login page, with its nodes as this page shows them: buttons have one white
/// caption, texts stand in the middle of their height, and what is typed fills its field. Throws DataError.
ZoUif::Node OpenLoginLayout();
LayoutStyle LoginStyle();

}  // namespace ZoMobile
