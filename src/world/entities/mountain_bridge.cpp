/*
 * Turns the model of a drawbridge about a hinge and swaps a blocking wall for a walkable deck once
 * it lies. The first Apply that fits measures the model, picks the nearest lane and builds both
 * colliders; later ones only change the goal. OnAfterAnimation then moves the progress towards
 * that goal and switches the component off when it is reached. Since an opened bridge comes as a
 * new NPC, the world keeps a state for each lane, from which the newcomer learns whether it should
 * fall or already lie.
 */
#include "world/entities/mountain_bridge.h"

#include <array>

#include "base/clock.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"
#include "quality/layers.h"
#include "world/entities/npcs/npc_model.h"
#include "world/objects/castle_gates.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

namespace {

// TopAlong and TopY say where the free end of the lying bridge rests, seen from the lane's
// barrier. OpenAngle is measured in degrees from upright.
constexpr float TopAlong = 20.6f, TopY = 19, OpenAngle = 69.52487f, FallSeconds = 1.6f;
constexpr float FarthestFromLane = 40, Shortest = 15, Longest = 35, JustClosedSeconds = 6;
constexpr Vec3 Up{0, 1, 0};

// A lane runs along X or Z. The second one, with barrier 288.2 and center 847.85, turns
// Point(20.6, 19) into (308.8, 19, 847.85).
struct Lane {
    bool alongX;
    float sign, center, barrier;

    Vec3 Point(float along, float y) const {
        return alongX ? Vec3(barrier + sign * along, y, center) : Vec3(center, y, barrier + sign * along);
    }
};
constexpr Lane Lanes[] = {{false, 1, 223.95f, 624},  {true, 1, 847.85f, 288.2f},  {false, -1, 512.25f, 788},
                          {false, -1, 799.85f, 396}, {true, -1, 172.05f, 736.2f}, {false, 1, 512.05f, 236}};

/// The server opens a bridge by replacing its NPC; a world remembers enough to let the new one fall.
struct LaneStates {
    struct State {
        Ref<ZoTolvennBridge> live;
        // Far enough back that a lane without a closed bridge does not count as just closed when
        // the clock starts at 0.
        float closedAt = -100;
    };
    std::array<State, std::size(Lanes)> of;
};

// Measures to the barrier of each lane; a place 40 or more away from all of them gives -1.
int LaneAt(Vec3 place) {
    int nearest = -1;
    float least = FarthestFromLane;
    for (int i = 0; i < std::ssize(Lanes); ++i)
        if (const float distance = PlanarDistance(place, Lanes[i].Point(0, 0)); distance < least)
            least = distance, nearest = i;
    return nearest;
}

std::optional<Bounds> LocalBounds(const SceneObject& root) {
    // A recorded rest size is taken first if its diagonal is longer than 1; otherwise the boxes of
    // the meshes are joined.
    if (const auto* marker = root.Get<ZoNpcImportedAsset>(); marker && glm::length(marker->restSize) > 1)
        return Bounds{marker->restCenter, marker->restSize / 2.0f};
    std::optional<Bounds> all;
    auto include = [&](const auto& renderers) {
        for (const auto* renderer : renderers) {
            if (!renderer->mesh) continue;
            // From the renderer's space through the world into that of the root, so that all boxes
            // can be joined.
            const Bounds box = renderer->mesh->Box().Moved(root.ToLocal() * renderer->Owner().ToWorld());
            all ? all->Include(box) : void(all = box);
        }
    };
    include(root.AllBelow<MeshRenderer>(Among::All));
    include(root.AllBelow<SkinnedRenderer>(Among::All));
    return all;
}

// A unit vector if dir is level and of length 1: 0 degrees gives Up, 90 gives dir, and OpenAngle
// about 0.35 up and 0.94 along.
Vec3 Leaning(Vec3 dir, float degrees) {
    return std::cos(glm::radians(degrees)) * Up + std::sin(glm::radians(degrees)) * dir;
}

}  // namespace

void ZoTolvennBridge::Apply(std::uint8_t state) {
    if (!model_) {
        // model_ stays empty after a failure, so the next Apply tries again.
        if (!Setup()) return;
        auto& lane = InWorld().Part<LaneStates>().of[lane_];
        // The shut predecessor may be gone already, which closedAt tells, or still be there, which
        // live tells. In both cases an open bridge starts upright and falls; otherwise it appears
        // lying.
        const bool justClosed = Clock::UnscaledTime() - lane.closedAt < JustClosedSeconds ||
                                (lane.live && lane.live.Get() != this && !lane.live->open_);
        lane.live = this;
        progress_ = IsGateOpen(state) && !justClosed ? 1 : 0;
    }
    open_ = IsGateOpen(state);
    SetEnabled(true);
    Pose();
}

bool ZoTolvennBridge::Setup() {
    SceneObject* model = Owner().FindBelow("NpcModel");
    if (!model) model = Owner().FindBelow("ClientNpcModel");
    const auto bounds = model ? LocalBounds(*model) : std::nullopt;
    const int lane = LaneAt(Owner().Position());
    if (!bounds || lane < 0) return false;
    int along = 0, through = 0;
    for (const int axis : {1, 2}) {
        if (bounds->extents[axis] > bounds->extents[along]) along = axis;
        if (bounds->extents[axis] < bounds->extents[through]) through = axis;
    }
    const Vec3 scale = model->WorldScale(), size = 2.0f * bounds->extents * glm::abs(scale);
    if (along == through || size[along] < Shortest || size[along] > Longest) return false;
    // The axis numbers add up to 3, so what is left is the width: with along 1 and through 2 it is
    // axis 0.
    const float length = size[along], thickness = size[through], width = size[3 - along - through];

    // It hinges at the end that is nearer to its own origin.
    const bool atMin = std::abs(bounds->Min()[along]) <= std::abs(bounds->Max()[along]);
    Vec3 longAxis(0), shortAxis(0), hinge = bounds->center;
    longAxis[along] = atMin ? 1 : -1;
    shortAxis[through] = 1;
    hinge[along] = (atMin ? bounds->Min() : bounds->Max())[along];
    pivot_ = hinge * scale;
    // Undoes the model's own choice of axes, so that Pose can turn it as if its length pointed up.
    basis_ = glm::inverse(LookRotation(shortAxis, longAxis));

    dir_ = Lanes[lane].alongX ? Vec3(Lanes[lane].sign, 0, 0) : Vec3(0, 0, Lanes[lane].sign);
    side_ = glm::cross(Up, dir_);
    const Vec3 slope = Leaning(dir_, OpenAngle), normal = glm::cross(slope, side_);
    // Reckoned back from the resting end. A bridge 22 long gets its hinge almost at the barrier,
    // at a height of about 11.3.
    hinge_ = Lanes[lane].Point(TopAlong, TopY) - length * slope;
    wall_ =
        &Box("BridgeWall", hinge_ + length / 2 * Up, LookRotation(dir_, Up), {width + 1.4f, length, 1.2f});
    wall_->Owner().SetLayer(MapObjectLayer);  // the deck is none: skills aimed at the ground cross its end
    // Half of the deck's 0.6 is taken off, which brings its upper face level with that of the
    // model. At a thickness of 0.8 the centre lies 0.1 above the middle.
    deck_ = &Box("BridgeDeck", hinge_ + length / 2 * slope + (thickness / 2 - 0.3f) * normal,
                 LookRotation(slope, normal), {width, 0.6f, length});
    WorldGround::AddOverlay(*deck_);
    // Set only after everything has been built, because a filled model_ tells the other methods
    // that wall and deck exist.
    model_ = model;
    lane_ = lane;
    return true;
}

Collider& ZoTolvennBridge::Box(const char* name, Vec3 position, const Quat& rotation, Vec3 size) {
    SceneObject& object = SceneObject::Make(name, &Owner());
    object.SetPosition(position);
    object.SetRotation(rotation);
    auto& box = object.Add<BoxCollider>();
    box.Set(Vec3(0), size);
    // Pose decides which of the two blocks.
    box.SetEnabled(false);
    return box;
}

void ZoTolvennBridge::Pose() {
    // The square makes the fall start slowly: at half the progress it leans only a quarter of the
    // angle, about 17 degrees.
    const Vec3 up = Leaning(dir_, OpenAngle * progress_ * progress_);
    const Quat rotation = LookRotation(glm::cross(side_, up), up) * basis_;
    model_->SetRotation(rotation);
    // Takes off the turned pivot, which holds the hinge in place at every angle.
    model_->SetPosition(hinge_ - rotation * pivot_);
    // The wall stays until the bridge lies fully, and is back at once when it begins to close.
    const bool down = open_ && progress_ >= 1;
    deck_->SetEnabled(down);
    wall_->SetEnabled(!down);
}

void ZoTolvennBridge::OnAfterAnimation() {
    if (!model_) return SetEnabled(false);
    const float goal = open_ ? 1 : 0;
    progress_ = MoveTowards(progress_, goal, Clock::FrameTime() / FallSeconds);
    Pose();
    if (progress_ == goal) SetEnabled(false);
}

void ZoTolvennBridge::OnDestroyed() {
    // Only a bridge that was set up and shut leaves its time for the successor.
    if (lane_ >= 0 && !open_) InWorld().Part<LaneStates>().of[lane_].closedAt = Clock::UnscaledTime();
}

}  // namespace ZoMobile
