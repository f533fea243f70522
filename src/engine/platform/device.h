#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "base/vectors.h"
#include "engine/scene/space.h"

namespace ZoMobile {
inline namespace Engine {

enum class Reachability { None, Carrier, Local };

/// What the phone or desktop can tell and do. This form answers from plain fields, so that every answer can
/// be set by a start option or a test; SystemDevice overrides what a desktop can really do, and a phone's
/// shell the rest (docs/phone.md).
class Device {
public:
    static Device& Current();
    /// Takes the place of the current one; null brings back the plain form.
    static void Use(Device* device);
    virtual ~Device() = default;

    Vec2 screenSize{1280, 720};  ///< in pixels
    float density = 0;           ///< dots per inch, 0 when unknown
    Rect safeArea{};             ///< in pixels; empty means the whole screen
    double refreshRate = 60;     ///< of the display, in Hz
    /// All that it could show at the current size; empty when it cannot tell.
    std::vector<float> refreshRates;
    bool phone = false;
    bool developer = false;  ///< a development build: full log, no patches
    int versionCode = 2147483647;
    std::string versionName = "?";
    Reachability reachability = Reachability::Local;
    virtual Reachability Network() const { return reachability; }
    /// How the device is held; none without a sensor.
    std::optional<Quat> attitude;
    /// The sensor costs power, so it runs only while somebody wants it.
    virtual void UseAttitudeSensor(bool /*on*/) {}
    int screenTurns = 0;  ///< quarter turns of the picture against the device

    /// The window has found the screen's size: the time to fill in safe area, turns and refresh rates.
    virtual void Measured() {}

    /// Where the archives lie that came with the program.
    virtual std::filesystem::path AssetFolder() const { return {}; }
    /// Where the system lets this app keep its files.
    virtual std::filesystem::path DataFolder() const { return {}; }
    /// The text of the deployment file that came with the program.
    virtual std::optional<std::string> DeploymentText() const { return std::nullopt; }
    /// The file or folder of the certificates that the system trusts; empty where the TLS library knows them.
    virtual std::filesystem::path CertificateStore() const { return {}; }

    Rect SafeArea() const { return safeArea.width > 0 ? safeArea : Rect{0, 0, screenSize.x, screenSize.y}; }
    /// Random, made once and kept in the settings.
    std::string Id();

    virtual std::string Clipboard() { return clipboard_; }
    virtual void SetClipboard(const std::string& text) { clipboard_ = text; }
    /// http and https only; never through a shell. False when it could not be opened.
    bool OpenAddress(const std::string& address);
    /// Where the text field stands that the keyboard is for, in pixels.
    Rect typingArea{};
    virtual void ShowKeyboard(bool shown) { keyboardShown_ = shown; }
    virtual bool KeyboardShown() const { return keyboardShown_; }
    float keyboardShare = 0;  ///< of the screen's height; 0 where the keyboard is none of the screen
    /// What the keyboard covers right now, in pixels.
    Rect KeyboardArea() const {
        return KeyboardShown() ? Rect{0, 0, screenSize.x, screenSize.y * keyboardShare} : Rect{};
    }
    /// Asks the display for one of its rates; false when it takes no wishes.
    virtual bool AskRefreshRate(float /*hertz*/) { return false; }
    virtual void KeepAwake(bool awake) { awake_ = awake; }
    bool KeptAwake() const { return awake_; }
    /// Whether the system may suspend the app in the background; only phones do.
    virtual void KeepAlive(bool /*alive*/) {}
    /// Bars of the system that cover the screen and can be hidden; only phones have them.
    virtual bool HasSystemBars() const { return false; }
    virtual void HideSystemBars() {}
    /// A small window in which the game goes on while the player uses another app; only phones have it.
    struct SmallWindow {
        bool supported = false, allowed = false, shown = false;
    };
    virtual SmallWindow GetSmallWindow() { return {}; }
    /// Whether the player wants it, and whether the game is at a place where it may open.
    virtual void OfferSmallWindow(bool /*wanted*/, bool /*ready*/) {}
    bool permitted = true;
    virtual bool HasPermission(const std::string& /*name*/) const { return permitted; }
    /// Asks for all in one question. Each is named to `answered` on the main thread, granted or not.
    virtual void AskPermissions(const std::vector<std::string>& names,
                                std::function<void(const std::string&)> answered) {
        for (const std::string& name : names) answered(name);
    }
    /// The system's page for this app, where a refused permission can be given; false without one.
    virtual bool OpenAppSettings() { return false; }

    Event<> OnScreenChanged;

protected:
    /// Opens an address that was found to be one of the web.
    virtual bool Browse(const std::string& /*address*/) { return false; }

    std::string clipboard_;
    bool keyboardShown_ = false;
    bool awake_ = false;
};

}  // namespace Engine
}  // namespace ZoMobile
