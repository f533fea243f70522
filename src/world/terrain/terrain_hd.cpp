/*
 * Gives the roots of loaded maps their detailed terrain and keeps it in step with the settings.
 * Bootstrap adds the component when a scene loads; enabling it creates the state that the other
 * methods work on, and disabling drops it. Changed settings go through Apply, while
 * OnAfterAnimation ticks the state and draws what grows on the land around who is played.
 */
#include "world/terrain/terrain_hd.h"

#include "base/clock.h"
#include "base/measuring/timing.h"
#include "core/client_context.h"
#include "engine/platform/device.h"
#include "quality/automatic/hd_auto.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"
#include "quality/player_focus.h"
#include "world/terrain/terrain_state.h"

namespace ZoMobile {

ZoTerrainHd::ZoTerrainHd() = default;
ZoTerrainHd::~ZoTerrainHd() = default;

void ZoTerrainHd::Bootstrap() {
    static Subscription loads;
    // Ends the earlier subscription, so that a second call does not have each load handled twice.
    loads.End();
    loads = Scenes::OnLoaded.Subscribe([](Scene& scene, LoadMode) {
        // Goes through a copy, so that a change to the scene's roots while components are added
        // cannot upset the loop.
        for (SceneObject* root : std::vector(scene.Roots().begin(), scene.Roots().end()))
            if (ZoTerrainHdState::MapKey(*root)) root->GetOrAdd<ZoTerrainHd>();
    });
}

void ZoTerrainHd::MapRootLoaded(SceneObject& root) {
    World::Scope inside(root.InWorld());
    for (const SceneObject* other : root.InScene().Roots())
        if (const auto* terrain = other->Get<ZoTerrainHd>(); terrain && terrain->state_)
            terrain->state_->MapRootLoaded(root);
}

std::unique_ptr<ZoTerrainHdState> ZoTerrainHd::EditorPreview(const Scene& scene, int hd, int grass,
                                                             bool shadows) {
    World::Scope inside(scene.InWorld());
    for (SceneObject* root : scene.Roots())
        if (auto state = ZoTerrainHdState::Create(*root)) {
            state->PreviewTrees(EditorTrees, EditorTreeLimit);
            state->Apply(hd, grass, shadows, false);
            return state;
        }
    return nullptr;
}

void ZoTerrainHd::OnCreated() {
    Listen(ZoPerformanceSettings::Changed, [this] { Apply(); });
    Listen(ZoHdAuto::Changed, [this] { Apply(); });
}

void ZoTerrainHd::OnEnabled() {
    state_ = ZoTerrainHdState::Create(Owner());
    // Without a state the component turns itself off and Apply is not reached.
    if (!state_) return SetEnabled(false);
    Apply();
}

void ZoTerrainHd::OnDisabled() { state_ = nullptr; }

void ZoTerrainHd::Apply() {
    if (!state_) return;
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    // The choice of shadows counts only while the options are enabled; otherwise shadows are on.
    state_->Apply(ZoHdAuto::Hd(options), ZoHdAuto::Grass(options), !options.enabled || options.shadows,
                  ZoHdAuto::Active(options) && Device::Current().phone);
}

void ZoTerrainHd::OnAfterAnimation() {
    if (!state_ || !InWorld().Shown()) return;
    const ZoPerformanceManager* manager = ZoPerformanceManager::Instance();
    // Without a manager nothing counts as loading. The automatic choice is ticked even when this
    // is false, and is told so.
    const bool measuring = focused_ && !Measuring::SectionTest && !(manager && manager->VisualLoading());
    ZoHdAuto::Tick(ZoPerformanceSettings::Current(), Clock::UnscaledTime(), measuring);
    state_->Tick();
    // Stands after the state's Tick, which a map with neither scatter nor trees gets as well.
    if (!state_->HasScatter() && !state_->HasTrees()) return;
    Camera* camera = manager && manager->WorldCamera() ? manager->WorldCamera() : ZoClientContext::Camera();
    if (!camera || !camera->Running()) return;
    const Vec3 eye = camera->Owner().Position();
    state_->TickTrees(eye, false);
    const SceneObject* actor = PlayerFocus::Of(InWorld()).self.Get();
    // With nobody played, the eye takes the place of the actor's position, and the actor passed on
    // is null.
    state_->Draw(*camera, actor ? actor->Position() : eye, actor);
}

}  // namespace ZoMobile
