#pragma once

#include <vector>

#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

/// Makes assets that a program makes better than a hand. It finds the sources that its workshop reads in the
/// pack, as they are written, and adds its files. Generators run side by side, each with a pack of its own.
using Generator = void (*)(Pack& pack);

/// A workshop is a folder of tools/ and a program (see tools/CMakeLists.txt); its workshop.cpp lists what it
/// makes.
std::vector<Generator> Generators();

}  // namespace ZoMobile::Tools
