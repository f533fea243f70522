/*
 * Brings the frame's drawing together: Start hooks animation and drawing into the frame loop, and
 * DrawWorlds takes the cameras in order, builds a draw list for each and paints it. Film does the
 * same for a single camera at once. Visible tells ClipPlayer which worlds are worth posing, by
 * nearly the same test that chooses cameras here.
 */
#include "engine/draw/drawing.h"

#include <algorithm>

#include "engine/draw/animator/animator.h"
#include "engine/draw/gpu/gpu.h"
#include "engine/draw/graphics.h"
#include "engine/draw/models/clip_player.h"
#include "engine/draw/passes/frame_passes.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

void WorldLook::OnEnabled() { InWorld().Part<Surroundings>() = look; }

void Drawing::Start() {
    FrameLoop::Hook(FramePhase::Animation, Animator::AdvanceAll);
    FrameLoop::Hook(FramePhase::Animation, ClipPlayer::AdvanceAll);
    FrameLoop::Hook(FramePhase::Draw, DrawWorlds);
}

void Drawing::DrawWorlds() {
    static DrawList list;
    static std::vector<Ref<Camera>> cameras;
    static std::vector<std::uint64_t> filming, filmedBefore;
    // Keeps the last frame's filming cameras for comparison and starts the new list in the other
    // vector's memory.
    filmedBefore.swap(filming);
    filming.clear();
    Graphics::Clear();
    cameras.clear();
    // Collected in a list of its own, because handlers of the drawing events may enable or disable
    // cameras and so change Camera::All.
    for (Camera* camera : Camera::All())
        if (camera->InWorld().Shown() || camera->target) cameras.emplace_back(camera);
    std::sort(cameras.begin(), cameras.end(), [](const Ref<Camera>& a, const Ref<Camera>& b) {
        const bool filmsA = a->target.Get(),
                   filmsB = b->target.Get();  // pictures are ready before they are shown
        if (filmsA != filmsB) return filmsA;
        // std::sort may swap equals, so the id decides between cameras of the same order and keeps
        // their sequence steady from frame to frame.
        return a->order != b->order ? a->order < b->order : a.Id() < b.Id();
    });
    for (const Ref<Camera>& camera : cameras) {
        if (!camera || !camera->Running()) continue;
        World::Scope scope(camera->InWorld());
        Camera::OnBeforeDrawing(*camera);
        // The handlers that just ran may have stopped or removed this very camera, so it is
        // checked a second time.
        if (!camera || !camera->Running()) continue;
        list.Build(*camera);
        if (camera->target) filming.push_back(camera.Id());
        // A camera that did not film in the last frame is painted even when Graphics::Watched is
        // false, so that its new picture gets content. From the next frame on it follows Watched
        // like the others.
        const bool beginsFilm = camera->target && std::ranges::count(filmedBefore, camera.Id()) == 0;
        if (Graphics::Watched || beginsFilm) PaintFrame(*camera, list);
        Camera::OnAfterDrawing(*camera);
    }
    cameras.clear();
}

bool Drawing::Film(const Camera& camera) {
    if (!camera.target || !Gpu::Begin()) return false;
    // Separate from the list in DrawWorlds, so a call from a drawing event does not disturb that
    // one. No drawing events are raised here.
    static DrawList list;
    list.Build(camera);
    PaintFrame(camera, list);
    return true;
}

bool Drawing::Visible(const World& world) {
    if (world.Shown()) return true;
    return std::any_of(Camera::All().begin(), Camera::All().end(),
                       [&](const Camera* camera) { return &camera->InWorld() == &world && camera->target; });
}

}  // namespace Engine
}  // namespace ZoMobile
