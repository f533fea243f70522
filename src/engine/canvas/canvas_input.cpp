#include <algorithm>
#include <optional>
#include <ranges>

#include "base/clock.h"
#include "base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/canvas_drawing.h"
#include "engine/canvas/dragging.h"
#include "engine/canvas/input_field.h"
#include "engine/canvas/pointer.h"
#include "engine/canvas/scroll_view.h"
#include "engine/canvas/ui_rect.h"
#include "engine/platform/device.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

/// A finger or mouse button that is down.
struct Press {
    PointerEvent event;
    Ref<SceneObject> target;  ///< that the press went to, and the release will go to
    Ref<SceneObject> clicked;
    std::string names;  ///< of what will hear the click
    float time = Clock::Time();
    bool heard = true;  ///< else nobody knows of it, unless it becomes a drag
    bool dragging = false, mayDrag = true;
};
/// The last click, or what would have been one if nothing had come under the finger.
struct Tap {
    struct Spot {
        Vec2 at;
        std::string names;  ///< of what would have heard it there
    };
    Vec2 position;
    float time;
    Ref<SceneObject> heardBy;
    std::vector<Spot> around;
    float quick = 0.4f;  ///< for how long the next one belongs to it
    bool again = true;   ///< the next one may be heard there, too

    const std::string& NamesAt(Vec2 pixel) const {
        const auto away = [pixel](const Spot& spot) { return glm::distance(spot.at, pixel); };
        return std::ranges::min_element(around, {}, away)->names;
    }
};
struct Hover {
    int pointer;
    Ref<SceneObject> over;
};

struct InputState {
    std::vector<Press> presses;
    std::vector<Hover> hovers;
    std::vector<Hover> begun;  ///< this frame's presses
    std::optional<Tap> tap;
    Ref<InputField> selected;
};
InputState& State() {
    static auto& state = *new InputState;
    return state;
}

template <class Handler>
bool Handles(const SceneObject& object) {
    for (Component* component : object.Components())
        if (kinds::CastComponent<Handler>(component) && component->Running()) return true;
    return false;
}

/// The nearest object upwards that handles a kind of event.
template <class Handler>
Ref<SceneObject> Nearest(SceneObject* object) {
    while (object && !Handles<Handler>(*object)) object = object->Parent();
    return object;
}

/// Every handler of the object gets the event, unless one before it has ended it.
template <class Handler>
void Send(const Ref<SceneObject>& object, void (Handler::*callback)(PointerEvent&), PointerEvent& event) {
    if (!object) return;
    std::vector<Ref<Component>> receivers;
    for (Component* component : object->Components())
        if (kinds::CastComponent<Handler>(component)) receivers.emplace_back(component);
    for (const auto& receiver : receivers) {
        if (!receiver || !receiver->Running()) continue;
        World::Scope scope(receiver->InWorld());
        try {
            (kinds::CastComponent<Handler>(receiver.Get())->*callback)(event);
        } catch (const std::exception& error) {
            Log::Exception("ZOMOBILE_CANVAS", error);
        }
    }
}

Ref<SceneObject> Topmost(Vec2 pixel) {
    auto found = CanvasInput::At(pixel);
    return found.empty() ? nullptr : found.front();
}

// ---- Enter and exit

std::vector<Ref<SceneObject>> Chain(const Ref<SceneObject>& from) {
    std::vector<Ref<SceneObject>> chain;
    for (SceneObject* object = from.Get(); object; object = object->Parent()) chain.emplace_back(object);
    return chain;
}

void MoveHover(int pointer, const Ref<SceneObject>& over, PointerEvent event) {
    auto& hovers = State().hovers;
    auto hover =
        std::find_if(hovers.begin(), hovers.end(), [&](const Hover& h) { return h.pointer == pointer; });
    if (hover == hovers.end()) hover = hovers.insert(hovers.end(), {pointer, nullptr});
    if (hover->over == over) return;
    auto left = Chain(std::exchange(hover->over, over)), entered = Chain(over);
    auto isIn = [](const auto& chain, const auto& object) {
        return std::find(chain.begin(), chain.end(), object) != chain.end();
    };
    event.over = over;
    for (const auto& object : left)
        if (!isIn(entered, object)) Send(object, &PointerHoverHandler::OnPointerExit, event);
    for (const auto& object : entered)
        if (!isIn(left, object)) Send(object, &PointerHoverHandler::OnPointerEnter, event);
}

// ---- Press, drag, release. Handlers may start or end presses, so none is held across a call to one.

Press* Find(int pointer, PointerButton button) {
    for (Press& press : State().presses)
        if (press.event.pointer == pointer && press.event.button == button) return &press;
    return nullptr;
}

/// How many pixels a pointer moves before a drag begins. A finger trembles by more than a millimetre, however
/// small the screen's pixels are.
float DragThreshold(int pointer) {
    constexpr float Pixels = 10, Inches = 0.07f;
    return std::max(Pixels, pointer >= 0 ? Device::Current().density * Inches : 0);
}

std::string Names(const SceneObject* object) {
    std::string names;
    for (; object; object = object->Parent()) names += object->Name() + "/";
    return names;
}

/// How many pixels lie between two taps on the same place, at most.
float TapReach(int pointer) { return 2 * DragThreshold(pointer); }

std::vector<Tap::Spot> SpotsAround(const PointerEvent& click) {
    constexpr int Steps = 3;
    const float step = TapReach(click.pointer) / Steps;
    std::vector<Tap::Spot> spots;
    for (int y = -Steps; y <= Steps; ++y)
        for (int x = -Steps; x <= Steps; ++x) {
            const Vec2 at = click.position + step * Vec2(x, y);
            spots.push_back({at, CanvasInput::HeardAt(at)});
        }
    return spots;
}

/// `quick` after a tap that was not meant for what has come: a sloppy thumb often taps a third time.
constexpr float Longer = 0.6f;

/// The second of two quick taps was meant for what heard the first, or for a neighbour. If the first no
/// longer stands there, what has come under the finger since does not hear the second. Game time makes little
/// of a frame in which a window is built: nobody has seen that yet.
bool IsMeant(const PointerEvent& press) {
    auto& tap = State().tap;
    if (!tap || Clock::Time() - tap->time >= tap->quick ||
        glm::distance(tap->position, press.position) > TapReach(press.pointer))
        return true;
    if (!tap->again) return false;
    const std::string here = CanvasInput::HeardAt(press.position);
    const std::string& first = tap->NamesAt(tap->position);
    if (here == first || here == tap->NamesAt(press.position) || CanvasInput::HeardAt(tap->position) == first)
        return true;
    tap->quick = Longer;
    return false;
}

void Release(const InputEvent& input, bool cancelled);

/// Stops the list that something lies in, and tells how fast it was gliding.
float StopList(const Ref<SceneObject>& object) {
    auto* list = object ? object->GetAbove<ScrollView>() : nullptr;
    return list ? std::abs(list->Stop()) : 0;
}

/// Tells of a press.
void Begin(PointerEvent event) {
    MoveHover(event.pointer, event.over, event);
    const Ref<SceneObject> pressed = event.pressed;
    InputField* selected = CanvasInput::Selected();
    if (selected && pressed != &selected->Owner() && !(pressed && pressed->IsBelow(selected->Owner())))
        CanvasInput::Select(nullptr);
    if (event.button == PointerButton::Left)
        Control::Choose(pressed ? pressed->GetAbove<Control>() : nullptr);

    // A finger that stops a gliding list means none of its rows.
    constexpr float Gliding = 50;
    if (StopList(pressed) > Gliding) event.click = false;

    Press* press = Find(event.pointer, event.button);
    if (!press) return;
    press->heard = true;
    press->clicked = Nearest<PointerClickHandler>(pressed.Get());
    press->names = Names(press->clicked.Get());
    const Ref<SceneObject> target = Nearest<PointerDownHandler>(pressed.Get());
    press->target = target ? target : press->clicked ? press->clicked : pressed;
    Send(target, &PointerDownHandler::OnPointerDown, event);
    if (Press* now = Find(event.pointer, event.button)) now->event.click = event.click;
}

void Down(const InputEvent& input) {
    if (Find(input.pointer, input.button)) Release(input, true);
    Press press;
    PointerEvent& event = press.event;
    event.pointer = input.pointer;
    event.button = input.button;
    event.position = event.pressedAt = input.position;
    event.over = event.pressed = Topmost(input.position);
    press.heard = event.click = IsMeant(event);
    State().begun.push_back({input.pointer, press.heard ? event.over : State().tap->heardBy});
    State().presses.push_back(press);
    if (press.heard) Begin(event);
}

void BeginDrag(Press& press) {
    press.mayDrag = false;
    PointerEvent event = press.event;
    Ref<SceneObject> target = press.target;
    event.dragged = Nearest<DragHandler>(event.pressed.Get());
    while (event.dragged) {
        Ref<SceneObject> asked = event.dragged;
        event.handedOn = false;
        Send(asked, &DragHandler::OnDragBegin, event);
        if (!event.handedOn) break;
        event.dragged = asked ? Nearest<DragHandler>(asked->Parent()) : nullptr;
    }
    Press* now = Find(event.pointer, event.button);
    if (!now || !event.dragged) return;
    now->dragging = true;
    now->event.dragged = event.dragged;
    now->event.click = false;
    if (event.dragged == target) return;
    now->target = nullptr;
    Send(Nearest<PointerUpHandler>(target.Get()), &PointerUpHandler::OnPointerUp, event);
}

void Move(const InputEvent& input) {
    Ref<SceneObject> over = Topmost(input.position);
    for (std::size_t i = 0; i < State().presses.size(); ++i) {
        Press& press = State().presses[i];
        if (press.event.pointer != input.pointer) continue;
        press.event.moved = input.position - press.event.position;
        press.event.position = input.position;
        press.event.over = over;
        PointerButton button = press.event.button;
        const float still = press.heard ? DragThreshold(input.pointer) : TapReach(input.pointer);
        const bool far = glm::distance(press.event.pressedAt, input.position) >= still;
        if (far && !press.heard) Begin(press.event);
        Press* now = Find(input.pointer, button);
        if (now && !now->dragging && now->mayDrag && far) BeginDrag(*now);
        now = Find(input.pointer, button);
        if (!now || !now->dragging) continue;
        PointerEvent event = now->event;
        Send(event.dragged, &DragHandler::OnDrag, event);
    }
    PointerEvent event{.pointer = input.pointer, .position = input.position};
    MoveHover(input.pointer, over, event);
}

void Release(const InputEvent& input, bool cancelled) {
    Press* found = Find(input.pointer, input.button);
    if (!found) return;
    Press press = *found;
    State().presses.erase(State().presses.begin() + (found - State().presses.data()));
    PointerEvent& event = press.event;
    event.moved = input.position - event.position;
    event.position = input.position;
    event.over = Topmost(input.position);
    event.click = event.click && !cancelled;

    Send(Nearest<PointerUpHandler>(press.target.Get()), &PointerUpHandler::OnPointerUp, event);
    if (press.dragging) {
        if (!cancelled) Send(Nearest<DropHandler>(event.over.Get()), &DropHandler::OnDrop, event);
        Send(event.dragged, &DragHandler::OnDragEnd, event);
        // A tap that has slipped sets no list gliding, or the next one would only stop it.
        if (press.clicked && glm::distance(event.pressedAt, event.position) < TapReach(input.pointer))
            StopList(event.dragged);
    } else if (event.click && press.clicked &&
               Nearest<PointerClickHandler>(event.over.Get()) == press.clicked) {
        State().tap = {event.position, Clock::Time(), press.clicked, SpotsAround(event)};
        Send(press.clicked, &PointerClickHandler::OnPointerClick, event);
    } else if (event.click && !press.names.empty() && (!State().tap || State().tap->time < press.time)) {
        // From the press on: whoever has held a finger there for longer has seen what came.
        State().tap = {event.pressedAt, press.time, press.clicked, {{event.pressedAt, press.names}}, Longer};
    }
    // A finger that was lifted is nowhere.
    if (input.pointer >= 0) {
        MoveHover(input.pointer, nullptr, event);
        std::erase_if(State().hovers, [&](const Hover& hover) { return hover.pointer == input.pointer; });
    }
}

/// To the next or the previous field of the same window, as they are read: by rows, then from the left.
void Tab(InputField& from, bool backwards) {
    auto fields = from.Owner().GetAbove<Canvas>()->Owner().AllBelow<InputField>();
    std::erase_if(fields, [](const InputField* field) { return !field->Running() || !field->Usable(); });
    std::ranges::stable_sort(fields, {}, [](const InputField* field) {
        const Rect area = UiRect::Of(field->Owner())->ScreenArea();
        return std::pair(-std::round(area.Max().y), area.x);
    });
    const auto own = std::size_t(std::ranges::find(fields, &from) - fields.begin());
    if (fields.size() > 1)
        fields[(own + (backwards ? fields.size() - 1 : 1)) % fields.size()]->StartEditing();
}

void Wheel(const InputEvent& input) {
    PointerEvent event{.pointer = input.pointer, .position = input.position, .wheel = input.wheel};
    event.over = Topmost(input.position);
    Send(Nearest<WheelHandler>(event.over.Get()), &WheelHandler::OnWheel, event);
}

}  // namespace

// ---- What others ask

std::vector<SceneObject*> CanvasInput::At(Vec2 pixel) {
    std::vector<SceneObject*> found;
    const auto& canvases = Canvas::InOrder();
    for (std::size_t i = canvases.size(); i-- > 0;)
        if (canvases[i]->InWorld().TakesInput()) canvases[i]->drawing_->At(pixel, found);
    return found;
}

std::string CanvasInput::HeardAt(Vec2 pixel) {
    return Names(Nearest<PointerClickHandler>(Topmost(pixel).Get()).Get());
}

Ref<SceneObject> CanvasInput::PressedOn(int pointer) {
    for (const Hover& press : State().begun | std::views::reverse)
        if (press.pointer == pointer) return press.over;
    return nullptr;
}

void CanvasInput::HearOnce() {
    if (State().tap) State().tap->again = false;
}

bool Dragging(const SceneObject& element) {
    return std::ranges::any_of(State().presses, [&](const Press& press) {
        const SceneObject* pressed = press.dragging ? press.event.pressed.Get() : nullptr;
        return pressed && (pressed == &element || pressed->IsBelow(element));
    });
}

InputField* CanvasInput::Selected() { return State().selected.Get(); }

void CanvasInput::Select(InputField* field) {
    Ref<InputField> before = State().selected;
    if (before == field) return;
    State().selected = field;
    if (before) before->StopEditing();
    if (!field) return;
    World::Scope scope(field->InWorld());
    field->OnSelected();
}

bool CanvasInput::Typing() { return Selected() && Selected()->Editing(); }

void CanvasInput::Reset() { State() = {}; }

void CanvasInput::OnFrameInput() {
    using Kind = InputEvent::Kind;
    Input::BeginFrame();
    State().begun.clear();
    for (const InputEvent& input : Input::Events()) {
        switch (input.kind) {
            case Kind::PointerDown:
                Down(input);
                break;
            case Kind::PointerMove:
                Move(input);
                break;
            case Kind::PointerUp:
            case Kind::PointerCancel:
                Release(input, input.kind == Kind::PointerCancel);
                break;
            case Kind::Wheel:
                Wheel(input);
                break;
            case Kind::KeyDown:
            case Kind::KeyUp:
            case Kind::Text:
                if (InputField* field = Selected(); field && field->Running()) {
                    World::Scope scope(field->InWorld());
                    if (field->Editing()) State().tap.reset();  // whoever types has seen what came
                    if (input.kind == Kind::KeyDown && input.key == Key::Tab)
                        Tab(*field, Input::KeyHeld(Key::Shift));
                    else
                        field->OnEvent(input);
                }
        }
    }
}

}  // namespace Engine
}  // namespace ZoMobile
