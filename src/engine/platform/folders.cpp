/*
 * Asks SDL for the program's and the app's folder and frees the returned string once a path is
 * made; a null answer throws SDL's error text.
 */
#include "engine/platform/folders.h"

#include <SDL.h>

#include <stdexcept>

namespace ZoMobile {
inline namespace Engine {

static std::filesystem::path Taken(char* path) {
    if (!path) throw std::runtime_error(SDL_GetError());
    std::filesystem::path folder = path;
    SDL_free(path);
    return folder;
}

std::filesystem::path ProgramFolder() { return Taken(SDL_GetBasePath()); }
std::filesystem::path AppFolder() { return Taken(SDL_GetPrefPath("", "zomobile")); }

}  // namespace Engine
}  // namespace ZoMobile
