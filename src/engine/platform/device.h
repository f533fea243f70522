#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "base/event.h"
#include "base/vectors.h"

namespace ZoMobile {
inline namespace Engine {

enum class Reachability { None, Carrier, Local };

/// What the phone or desktop can tell and do. This form answers from plain fields, so that every answer can
/// be set by a start option or a test; a window fills them in and overrides what it can really do.
class Device {
public:
    static Device& Current();
    /// Takes the place of the current one; null brings back the plain form.
    static void Use(Device* device);
    virtual ~Device() = default;

    Vec2 screenSize{1280, 720};  ///< in pixels
    float density = 0;           ///< dots per inch, 0 when unknown
    Rect safeArea{};             ///< in pixels; empty means the whole screen
    bool phone = false;
    bool developer = false;  ///< a development build: full log, open shortcuts
    int versionCode = 2147483647;
    std::string versionName = "?";
    Reachability reachability = Reachability::Local;

    Rect SafeArea() const { return safeArea.width > 0 ? safeArea : Rect{0, 0, screenSize.x, screenSize.y}; }
    /// Random, made once and kept in the settings.
    std::string Id();

    virtual std::string Clipboard() { return clipboard_; }
    virtual void SetClipboard(const std::string& text) { clipboard_ = text; }
    /// http and https only; never through a shell. False when it could not be opened.
    virtual bool OpenAddress(const std::string& address);
    virtual void ShowKeyboard(bool shown) { keyboardShown_ = shown; }
    virtual bool KeyboardShown() const { return keyboardShown_; }
    virtual void KeepAwake(bool awake) { awake_ = awake; }
    virtual bool HasPermission(const std::string&) const { return true; }
    virtual void AskPermission(const std::string&, std::function<void(bool)> answer) { answer(true); }

    Event<> OnScreenChanged;

protected:
    std::string clipboard_;
    bool keyboardShown_ = false;
    bool awake_ = false;
};

}  // namespace Engine
}  // namespace ZoMobile
