#pragma once

#include "ui/layout/uif.h"

namespace ZoMobile {

/// A login form that needs no files, for when the real layout is missing or broken.
ZoUif::Node PlainLoginLayout();

}  // namespace ZoMobile
