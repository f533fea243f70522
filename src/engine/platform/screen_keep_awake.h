#pragma once

namespace ZoMobile {
inline namespace Engine {

/// Keeps the screen on, and the app running in the background, while a world is open.
class ZoScreenKeepAwake {
public:
    static void Hold();
    static void Release();
    static void ResetStatics();

private:
    static void KeepAlive(bool alive);

    static inline bool held_ = false, alive_ = false;
};

}  // namespace Engine
}  // namespace ZoMobile
