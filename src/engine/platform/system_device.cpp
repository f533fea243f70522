/*
 * Answers the device's questions through SDL and, for the network, through the system's list of
 * interfaces. Strings that SDL allocates are copied and freed here, so callers own what they get.
 */
#include "engine/platform/system_device.h"

#include <SDL.h>
#include <ifaddrs.h>
#include <net/if.h>

#include <stdexcept>

#include "base/files.h"
#include "base/numbers.h"

namespace ZoMobile {
inline namespace Engine {

static std::string Taken(char* text) {
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

static std::filesystem::path Folder(char* path) {
    // Tested before Taken, which would make an empty path of a null.
    if (!path) throw std::runtime_error(SDL_GetError());
    return Taken(path);
}

Reachability SystemDevice::Network() const {
    ifaddrs* first = nullptr;
    // Without a list there is nothing to check against, so the stored value stands.
    if (getifaddrs(&first) != 0) return reachability;
    bool any = false;
    // An interface may have no address. The mask wants running without loopback: a running
    // loopback interface has both bits set and does not count.
    for (const ifaddrs* one = first; one; one = one->ifa_next)
        any |= one->ifa_addr &&
               (one->ifa_addr->sa_family == AF_INET || one->ifa_addr->sa_family == AF_INET6) &&
               (one->ifa_flags & (IFF_RUNNING | IFF_LOOPBACK)) == IFF_RUNNING;
    freeifaddrs(first);
    return any ? reachability : Reachability::None;
}

std::filesystem::path SystemDevice::AssetFolder() const { return Folder(SDL_GetBasePath()); }
std::filesystem::path SystemDevice::DataFolder() const { return Folder(SDL_GetPrefPath("", "zomobile")); }

std::optional<std::string> SystemDevice::DeploymentText() const {
    return Files::ReadText(AssetFolder() / "deployment.json");
}

std::string SystemDevice::Clipboard() { return Taken(SDL_GetClipboardText()); }
void SystemDevice::SetClipboard(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

// SDL counts y from the top, typingArea from the bottom: on a screen 1080 high, a field at y 100
// with height 60 starts at 1080 - 100 - 60 = 920. The area is given before text input starts.
void SystemDevice::ShowKeyboard(bool shown) {
    keyboardShown_ = shown;
    // A phone moves the picture up so that its keyboard does not hide the field.
    const SDL_Rect field{RoundToInt(typingArea.x),
                         RoundToInt(screenSize.y - typingArea.y - typingArea.height),
                         RoundToInt(typingArea.width), RoundToInt(typingArea.height)};
    SDL_SetTextInputRect(&field);
    shown ? SDL_StartTextInput() : SDL_StopTextInput();
}

void SystemDevice::KeepAwake(bool awake) {
    awake_ = awake;
    awake ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}

bool SystemDevice::Browse(const std::string& address) { return SDL_OpenURL(address.c_str()) == 0; }

}  // namespace Engine
}  // namespace ZoMobile
