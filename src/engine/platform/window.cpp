/*
 * Opens an SDL window with an OpenGL ES context and translates SDL's events for the engine. Pump
 * hands each waiting event to Inner::Take, which pushes the player's input to Input, tells
 * FrameLoop of focus, pauses and low memory, and keeps the device's measurements up to date. Inner
 * holds what SDL gave and releases it, also when the constructor throws halfway. The video
 * subsystem can outlive the window, so the constructor and HasDisplay first look at what is
 * already running.
 */
#include "engine/platform/window.h"

#include <SDL.h>

#include <algorithm>
#include <stdexcept>
#include <unordered_map>
#include <vector>

#include "base/measuring/timing.h"
#include "base/settings.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"
#include "engine/scene/frame_loop.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// contexts only counts up, while context is the current number or 0. A context made after another
// was deleted thus never gets the old one's number.
std::uint32_t contexts = 0, context = 0;

Key KeyOf(SDL_Keycode code) {
    // Works by distance, so the letters, digits and F keys in Key must stay in unbroken order:
    // SDLK_c lies 2 after SDLK_a and gives Key::A + 2, which is Key::C.
    if (code >= SDLK_a && code <= SDLK_z) return Key(int(Key::A) + (code - SDLK_a));
    if (code >= SDLK_0 && code <= SDLK_9) return Key(int(Key::Digit0) + (code - SDLK_0));
    if (code >= SDLK_F1 && code <= SDLK_F12) return Key(int(Key::F1) + (code - SDLK_F1));
    static const std::unordered_map<SDL_Keycode, Key> keys = {
        {SDLK_RETURN, Key::Return}, {SDLK_KP_ENTER, Key::KeypadEnter},
        {SDLK_ESCAPE, Key::Escape}, {SDLK_BACKSPACE, Key::Backspace},
        {SDLK_DELETE, Key::Delete}, {SDLK_TAB, Key::Tab},
        {SDLK_LEFT, Key::Left},     {SDLK_RIGHT, Key::Right},
        {SDLK_UP, Key::Up},         {SDLK_DOWN, Key::Down},
        {SDLK_HOME, Key::Home},     {SDLK_END, Key::End},
        {SDLK_PAGEUP, Key::PageUp}, {SDLK_PAGEDOWN, Key::PageDown},
        {SDLK_SPACE, Key::Space},   {SDLK_LSHIFT, Key::Shift},
        {SDLK_RSHIFT, Key::Shift},  {SDLK_LCTRL, Key::Control},
        {SDLK_RCTRL, Key::Control}, {SDLK_LALT, Key::Alt},
        {SDLK_RALT, Key::Alt},      {SDLK_AC_BACK, Key::Escape},  // a phone's back key
    };
    auto found = keys.find(code);
    // An unknown key is still pushed as an event, with Key::None.
    return found == keys.end() ? Key::None : found->second;
}

// Any button but the right and the middle one counts as left, side buttons included.
PointerButton ButtonOf(std::uint8_t button) {
    return button == SDL_BUTTON_RIGHT    ? PointerButton::Right
           : button == SDL_BUTTON_MIDDLE ? PointerButton::Middle
                                         : PointerButton::Left;
}

/// Whether SDL draws for nobody to see.
bool IsInMemory() {
    // The driver's name is null while video is not running, so callers check SDL_WasInit first.
    const std::string driver = SDL_GetCurrentVideoDriver();
    return driver == "offscreen" || driver == "dummy";
}

}  // namespace

struct Window::Inner {
    SDL_Window* window = nullptr;
    SDL_GLContext graphics = nullptr;
    Device* const device = &Device::Current();
    // Put back by the destructor, so the device has its former size once the window is gone.
    const Vec2 sizeBefore = device->screenSize;
    // A place with -1 is free for the next finger.
    std::vector<SDL_FingerID> fingers;  // a finger's place here is its number for Input
    bool closed = false;

    ~Inner() {
        device->screenSize = sizeBefore;
        // Null when the constructor failed before making it. The context goes before the window it
        // was made for.
        if (graphics) {
            SDL_GL_DeleteContext(graphics);
            context = 0;
        }
        if (window) SDL_DestroyWindow(window);
    }

    void Measure() {
        int width = 0, height = 0;
        // The drawable's size is in pixels; the window's own size may be in larger units.
        SDL_GL_GetDrawableSize(window, &width, &height);
        device->screenSize = Vec2(width, height);
        const int display = SDL_GetWindowDisplayIndex(window);
        float density = 0;
        // Asked only while the density is unknown, so a value that is already set stays.
        if (device->density == 0 && SDL_GetDisplayDPI(display, &density, nullptr, nullptr) == 0)
            device->density = density;
        SDL_DisplayMode mode;
        // SDL gives a rate of 0 when it does not know it; the former value is then kept.
        if (SDL_GetCurrentDisplayMode(display, &mode) == 0 && mode.refresh_rate > 0)
            device->refreshRate = mode.refresh_rate;
        device->Measured();
    }

    // For changes while the window is open. The constructor calls Measure alone, which sends no
    // OnScreenChanged.
    void MeasureAnew() {
        Measure();
        device->OnScreenChanged();
    }

    /// From the window's units, which may be larger than pixels, with y downwards.
    Vec2 Pixel(float x, float y) const {
        // In a window of 1280 x 720 units with 2560 x 1440 pixels, the point (320, 180) becomes
        // (2560 * 0.25, 1440 * 0.75) = (640, 1080).
        int width = 1, height = 1;
        SDL_GetWindowSize(window, &width, &height);
        return device->screenSize * Vec2(x / float(width), 1 - y / float(height));
    }

    // Gives small numbers that stay the same while a finger is down. Fingers A and B get 0 and 1;
    // when A lifts, its place is freed, so C gets 0 while B keeps 1.
    int PointerOf(SDL_FingerID finger, bool ends) {
        auto place = std::find(fingers.begin(), fingers.end(), finger);
        if (place == fingers.end()) {
            place = std::find(fingers.begin(), fingers.end(), -1);
            if (place == fingers.end()) place = fingers.insert(place, -1);
            *place = finger;
        }
        // Freed only after the place was found, so the lifting event still carries the finger's
        // number.
        if (ends) *place = -1;
        return static_cast<int>(place - fingers.begin());
    }

    void Finger(InputEvent::Kind kind, const SDL_TouchFingerEvent& event) {
        const bool ends = kind == InputEvent::Kind::PointerUp;
        // SDL gives finger positions as parts of the window from 0 to 1, so they need no window
        // size. The button stays at its default, left, which Input needs to start a touch.
        Input::Push({.kind = kind,
                     .pointer = PointerOf(event.fingerId, ends),
                     .position = device->screenSize * Vec2(event.x, 1 - event.y)});
    }

    void Take(const SDL_Event& event) {
        using Kind = InputEvent::Kind;
        switch (event.type) {
            case SDL_APP_TERMINATING:
            case SDL_QUIT:
                // Only noted here: Pump still empties the queue before it returns false.
                closed = true;
                break;
            case SDL_DISPLAYEVENT:
                // Turned upside down, a phone's screen has the same size and its notch elsewhere.
                if (event.display.event == SDL_DISPLAYEVENT_ORIENTATION) MeasureAnew();
                break;
            case SDL_WINDOWEVENT:
                if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) MeasureAnew();
                if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) FrameLoop::Focus(true);
                if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) FrameLoop::Focus(false);
                break;
            case SDL_APP_WILLENTERBACKGROUND:
                // Pausing comes before saving, so a setting that changes in the pause is written
                // too.
                FrameLoop::Pause(true);
                // The system may end the app there without another word.
                Settings::Save();
                break;
            case SDL_APP_DIDENTERFOREGROUND:
                FrameLoop::Pause(false);
                break;
            case SDL_RENDER_DEVICE_RESET:
                // A phone took the graphics context away while the game rested; here is another one.
                context = ++contexts;
                break;
            case SDL_APP_LOWMEMORY:
                FrameLoop::LowMemory();
                break;
            case SDL_MOUSEMOTION:
                // The pointer is left at its default of -1, which stands for the mouse.
                Input::Push({.kind = Kind::PointerMove,
                             .position = Pixel(float(event.motion.x), float(event.motion.y))});
                break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                Input::Push({.kind = event.type == SDL_MOUSEBUTTONDOWN ? Kind::PointerDown : Kind::PointerUp,
                             .button = ButtonOf(event.button.button),
                             .position = Pixel(float(event.button.x), float(event.button.y))});
                break;
            case SDL_MOUSEWHEEL:
                Input::Push({.kind = Kind::Wheel,
                             .position = Pixel(float(event.wheel.mouseX), float(event.wheel.mouseY)),
                             .wheel = Vec2(event.wheel.preciseX, event.wheel.preciseY)});
                break;
            case SDL_FINGERDOWN:
                Finger(Kind::PointerDown, event.tfinger);
                break;
            case SDL_FINGERMOTION:
                Finger(Kind::PointerMove, event.tfinger);
                break;
            case SDL_FINGERUP:
                Finger(Kind::PointerUp, event.tfinger);
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                Input::Push({.kind = event.type == SDL_KEYDOWN ? Kind::KeyDown : Kind::KeyUp,
                             .key = KeyOf(event.key.keysym.sym),
                             .repeated = event.key.repeat != 0});
                break;
            case SDL_TEXTINPUT:
                Input::Push({.kind = Kind::Text, .text = event.text.text});
                break;
            default:
                break;
        }
    }
};

// Inner is made first, so a throw from any later step still runs its destructor and releases what
// was made so far.
Window::Window(const WindowOptions& options) : inner_(std::make_unique<Inner>()) {
    auto need = [](bool done, const char* what) {
        if (!done) throw std::runtime_error(std::string(what) + ": " + SDL_GetError());
    };
    // Must be set before video starts, as SDL chooses the driver then. A null clears what an
    // earlier offscreen window asked for.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, options.offscreen ? "offscreen" : nullptr);
    // Else SDL would report a finger as a mouse as well, and one press would make two touches.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");
    // Else the system closes the game as well as the window that the key was meant for.
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
    // Video that already runs is kept if it is of the wanted kind; otherwise it is shut down so
    // that the next start follows the hint.
    if (SDL_WasInit(SDL_INIT_VIDEO) && IsInMemory() != options.offscreen) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    need(SDL_WasInit(SDL_INIT_VIDEO) || SDL_InitSubSystem(SDL_INIT_VIDEO) == 0, "No display");
    // These must stand before the window is made, since SDL picks its pixel format by them.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_ALPHA_SIZE, 8);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    // The drivers stay loaded after the window's end, as they like to keep memory for good.
    need(SDL_GL_LoadLibrary(nullptr) == 0, "No graphics");
    std::uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_RESIZABLE;
    if (options.fullscreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
    inner_->window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                      options.width, options.height, flags);
    need(inner_->window, "No window");
    inner_->graphics = SDL_GL_CreateContext(inner_->window);
    need(inner_->graphics, "No graphics");
    // Numbered only once the context exists, so a failed attempt leaves 0.
    context = ++contexts;
    inner_->Measure();
    // Needs the current context, which SDL_GL_CreateContext has just set. Offscreen there is no
    // display to wait for.
    SetVerticalSync(!options.offscreen);
}

// Stands here because the unique_ptr can delete Inner only where its definition is known.
Window::~Window() = default;

bool Window::Pump() {
    // Focus, pause and screen callbacks run inside this loop, while key and pointer events only
    // queue up until Input::BeginFrame.
    SDL_Event event;
    while (SDL_PollEvent(&event)) inner_->Take(event);
    return !inner_->closed;
}

void Window::Present() {
    const auto measured = ZoRuntimeTiming::Measure(FrameMarker::Present);
    SDL_GL_SwapWindow(inner_->window);
}

int Window::VerticalSync() { return SDL_WasInit(SDL_INIT_VIDEO) ? SDL_GL_GetSwapInterval() : 0; }
void Window::SetVerticalSync(bool on) { SDL_GL_SetSwapInterval(on ? 1 : 0); }

bool Window::HasDisplay() {
    // Running video answers for itself; restarting it would take an open window away.
    if (SDL_WasInit(SDL_INIT_VIDEO)) return !IsInMemory();
    SDL_SetHint(SDL_HINT_VIDEODRIVER, nullptr);
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    // What is found is kept for the window, with all that was said to the program meanwhile.
    const bool display = !IsInMemory();
    // An in-memory driver is no display. It is shut down so that the window can choose its own.
    if (!display) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return display;
}

std::uint32_t Window::Context() { return context; }

}  // namespace Engine
}  // namespace ZoMobile
