#pragma once

#include <filesystem>

namespace ZoMobile {
inline namespace Engine {

/// Where the program and what came with it lie.
std::filesystem::path ProgramFolder();
/// Where the system lets this app keep its files; made when it is missing.
std::filesystem::path AppFolder();

}  // namespace Engine
}  // namespace ZoMobile
