/*
 * Gathers input events as they come and turns them into one steady picture per frame. Push only
 * appends to the waiting list; BeginFrame makes that list the frame's events and applies them in
 * order to the touches, the pointer and the keys that the queries read. Everything lives in one
 * shared state without a lock, so the calls belong on one thread.
 */
#include "engine/platform/input.h"

#include <algorithm>
#include <array>
#include <utility>

namespace ZoMobile {
inline namespace Engine {

namespace {

struct InputState {
    std::vector<InputEvent> waiting;
    std::vector<InputEvent> events;
    std::vector<Touch> touches;
    Vec2 pointer{0};
    std::array<bool, std::size_t(Key::Count)> held{}, pressed{};
};
InputState state;

Touch* TouchOf(int pointer) {
    // The last one: a finger that was lifted and put down again within a frame has two.
    auto found = std::find_if(state.touches.rbegin(), state.touches.rend(),
                              [&](const Touch& touch) { return touch.pointer == pointer && !touch.ended; });
    // Points into the vector, so it holds only until touches are next added or erased.
    return found == state.touches.rend() ? nullptr : &*found;
}

void Apply(const InputEvent& event) {
    using Kind = InputEvent::Kind;
    switch (event.kind) {
        case Kind::PointerDown:
            state.pointer = event.position;
            // Other buttons move the pointer but start no touch, and a pointer that is already
            // down gets no second one.
            if (event.button == PointerButton::Left && !TouchOf(event.pointer))
                state.touches.push_back(
                    {.pointer = event.pointer, .position = event.position, .began = true});
            break;
        case Kind::PointerMove:
        case Kind::PointerUp:
        case Kind::PointerCancel: {
            state.pointer = event.position;
            Touch* touch = TouchOf(event.pointer);
            if (!touch) break;
            touch->moved += event.position - touch->position;
            touch->position = event.position;
            // Letting go of the right button must not end the touch that the left one began.
            if (event.kind == Kind::PointerMove || event.button != PointerButton::Left) break;
            touch->ended = true;
            touch->cancelled = event.kind == Kind::PointerCancel;
            break;
        }
        case Kind::KeyDown:
            state.held[std::size_t(event.key)] = true;
            // A key tapped within one frame ends up pressed but not held.
            if (!event.repeated) state.pressed[std::size_t(event.key)] = true;
            break;
        case Kind::KeyUp:
            state.held[std::size_t(event.key)] = false;
            break;
        case Kind::Wheel:
        case Kind::Text:
            break;
    }
}

}  // namespace

void Input::Push(InputEvent event) { state.waiting.push_back(std::move(event)); }

void Input::BeginFrame() {
    // Ended touches go only now, so that each could be seen for one frame.
    std::erase_if(state.touches, [](const Touch& touch) { return touch.ended; });
    for (Touch& touch : state.touches) {
        touch.began = false;
        touch.moved = Vec2(0);
    }
    state.pressed.fill(false);
    state.events.clear();
    // The old events must be cleared first, or the swap would queue them again.
    std::swap(state.events, state.waiting);
    for (const InputEvent& event : state.events) Apply(event);
}

void Input::Reset() { state = {}; }

std::span<const InputEvent> Input::Events() { return state.events; }
std::span<const Touch> Input::Touches() { return state.touches; }
Vec2 Input::PointerPosition() { return state.pointer; }
bool Input::KeyPressed(Key key) { return state.pressed[std::size_t(key)]; }
bool Input::KeyHeld(Key key) { return state.held[std::size_t(key)]; }

}  // namespace Engine
}  // namespace ZoMobile
