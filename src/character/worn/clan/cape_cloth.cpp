/*
 * Drives a cape's mesh from a cloth simulation that is reckoned in the space of the pin. Init
 * welds the mesh's vertices into grid points, takes its own copy of the mesh and records the shape
 * of the wearer's back. After animation the cape's visibility is checked, then the pin's recent
 * motion becomes inertia, the frame's time becomes whole simulation steps, and the points are
 * written back to the vertices. Frozen, hidden or far capes return to their rest shape, as do
 * those whose pin jumps or whose frame took too long. A budget shared by the whole process limits
 * how many capes move in one frame.
 */
#include "character/worn/clan/cape_cloth.h"

#include <algorithm>
#include <map>
#include <numeric>

#include "base/clock.h"
#include "base/log.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "character/rig/shown_skins.h"
#include "core/client_context.h"
#include "engine/draw/camera.h"

namespace ZoMobile {

namespace {

// Beyond either of these, in seconds and in units moved within one frame, motion is not simulated
// but started afresh.
constexpr float LongestFrame = 0.25f, FarthestStep = 3;
constexpr int MostSteps = 4;

/// What a world's camera sees in this frame.
struct ClothView {
    // No real frame has this number, so the first question fills the view.
    std::int64_t frame = -1;
    Vec3 eye{0};
    std::optional<Frustum> planes;  ///< none without a camera
};

/// Of the whole process.
struct {
    std::int64_t frame = -1;
    int used = 0;
} budget;

}  // namespace

void ZoCapeCloth::Init(SceneObject& body, SceneObject& pin) {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::CapeSetup);
    body_ = &body;
    pin_ = &pin;
    // May be null; MovementIn then judges by how the body's place changes.
    sourceMotion_ = body.Get<CapeMovementSource>();
    renderer_ = Owner().GetBelow<MeshRenderer>(Among::All);
    if (!renderer_ || !renderer_->mesh) {
        Log::Warn("ZOMOBILE_CAPE: cloth disabled, mesh not readable");
        return SetEnabled(false);
    }
    // Must succeed before anything else is built. On failure grid_ stays empty and the component
    // is switched off, with the mesh left as it was.
    const auto rest = Weld(renderer_->mesh->Data().vertices);
    if (!rest) return SetEnabled(false);
    // WriteMesh rewrites vertices in place, so this cape needs a mesh of its own, or others with
    // the same one would move along.
    renderer_->mesh = Mesh::Make(renderer_->mesh->Data());
    grid_.emplace(*rest);
    // Needs the grid from the line above, and the body still in the pose that Refresh holds.
    BuildBodyProfile();
    SnapToRest();
}

std::optional<ClothGrid::Points> ZoCapeCloth::Weld(std::span<const Vec3> vertices) {
    const Mat4 toPin = pin_->ToLocal() * renderer_->Owner().ToWorld();
    std::map<std::array<int, 3>, std::size_t> known;
    std::vector<Vec3> points;
    std::vector<std::size_t> pointOf;
    for (Vec3 vertex : vertices) {
        // Vertices are the same point when they agree to a ten-thousandth: 0.12344 and 0.12342
        // both give 1234. Meshes split vertices at seams, and unwelded the cloth would part there.
        const Vec3 at = TransformPoint(toPin, vertex), fine = at * 10000.0f;
        const auto [place, isNew] =
            known.try_emplace({RoundToInt(fine.x), RoundToInt(fine.y), RoundToInt(fine.z)}, points.size());
        if (isNew) points.push_back(at);
        pointOf.push_back(place->second);
    }
    // One broken coordinate makes the sum broken too. Dropping such a point leaves fewer points
    // than known places, so the test below cannot pass and the indices in pointOf never go stale.
    std::erase_if(points, [](Vec3 at) { return !std::isfinite(at.x + at.y + at.z); });
    if (points.size() != ClothGrid::Count || known.size() != ClothGrid::Count) {
        Log::Warn("ZOMOBILE_CAPE: expected {} cloth points, found {}", ClothGrid::Count, points.size());
        return std::nullopt;
    }

    std::array<std::uint8_t, ClothGrid::Count> order, sorted;
    std::iota(order.begin(), order.end(), 0);
    // Highest first, then each run of Width by x. This gives the grid's order as long as every row
    // of the rest shape lies wholly below the one before.
    std::ranges::sort(order, {}, [&](std::uint8_t point) { return -points[point].y; });
    for (auto row = order.begin(); row != order.end(); row += ClothGrid::Width)
        std::ranges::sort(row, row + ClothGrid::Width, {},
                          [&](std::uint8_t point) { return points[point].x; });
    ClothGrid::Points rest;
    for (std::uint8_t place = 0; place < ClothGrid::Count; ++place) {
        rest[place] = points[order[place]];
        // The reverse of order: if point 7 is the highest row's first, rest[0] is point 7 and
        // sorted[7] is 0, so its vertices follow particle 0.
        sorted[order[place]] = place;
    }
    for (std::size_t point : pointOf) meshToParticle_.push_back(sorted[point]);
    return rest;
}

void ZoCapeCloth::BuildBodyProfile() {
    const Mat4 toPin = pin_->ToLocal();
    std::vector<Vec3> pose;
    for (const SkinnedRenderer* skin : ShownSkins(*body_)) {
        // The cape itself must not count as body, or it would be pushed away from its own back.
        if (skin->Owner().IsBelow(Owner()) || skin->Owner().GetAbove<NoPartOfBody>()) continue;
        skin->ReadPose(pose);
        grid_->RecordBodyVertices(pose, toPin * skin->Owner().ToWorld());
    }
    grid_->FinishBodyProfile();
}

void ZoCapeCloth::OnDestroyed() {
    // The pin hangs under a joint and so would outlive the cape.
    if (pin_) pin_->Destroy();
}

void ZoCapeCloth::SetFrozen(bool frozen) {
    // Snaps just on the change to frozen. Thawing needs nothing, as the next frame begins with an
    // empty history.
    if (!std::exchange(frozen_, frozen) && frozen) SnapToRest();
}

void ZoCapeCloth::SnapToRest() {
    if (!pin_ || !grid_) return;
    grid_->SnapToRest();
    // With history and times at zero, the next frame has no frame time and starts over instead of
    // reading the gap as motion.
    pinHistory_ = 0;
    lastFrameTime_ = previousFrameTime_ = accumulated_ = 0;
    if (body_) lastBodyPosition_ = body_->Position();
    atRest_ = true;
    WriteMesh();
}

void ZoCapeCloth::WriteMesh() {
    if (!renderer_) return;
    // Points are kept in pin space but the mesh wants its renderer's, so the matrix is made anew
    // for each write.
    const Mat4 toMesh = renderer_->Owner().ToLocal() * pin_->ToWorld();
    ClothGrid::Points points = grid_->Positions();
    for (Vec3& point : points) point = TransformPoint(toMesh, point);
    renderer_->mesh->Rewrite([&](MeshData& mesh) {
        for (std::size_t i = 0; i < mesh.vertices.size(); ++i) mesh.vertices[i] = points[meshToParticle_[i]];
        mesh.ComputeNormals();
    });
}

bool ZoCapeCloth::IsVisible(Vec3 position) {
    // The first question in a new frame empties the budget for all worlds together.
    if (budget.frame != Clock::FrameNumber()) budget = {Clock::FrameNumber(), 0};
    World& world = World::Current();
    if (budget.used >= MaxCapesPerFrame || !world.Shown()) return false;
    ClothView& view = world.Part<ClothView>();
    if (view.frame != Clock::FrameNumber()) {
        const Camera* camera = ZoClientContext::Camera();
        view = {Clock::FrameNumber()};
        if (camera) view.eye = camera->Owner().Position(), view.planes = camera->Planes();
    }
    // Without a camera there are no planes, and distance and view are not tested at all. The box
    // is centred one unit above the given place.
    if (view.planes && (glm::distance(view.eye, position) > MaxDistance ||
                        !view.planes->Sees({position + Vec3(0, 1, 0), Vec3(2)})))
        return false;
    ++budget.used;
    return true;
}

CapeMovement ZoCapeCloth::MovementIn(float frameTime) {
    // Taken and stored before the source is asked, so when the source falls silent the next way
    // still spans a single frame.
    const Vec3 way = body_->Position() - lastBodyPosition_;
    lastBodyPosition_ = body_->Position();
    if (const auto told = sourceMotion_ ? sourceMotion_->CapeMovementNow() : std::nullopt) return *told;
    // Height is left out, so a fall is not taken for running. A way of 0.04 in 0.02 seconds is
    // speed 2, which is walking. The caller must pass a time above zero.
    const float speed = std::hypot(way.x, way.z) / frameTime;
    if (speed < 0.35f) return CapeMovement::Still;
    if (glm::dot(way, body_->Forward()) < -0.01f) return CapeMovement::Backwards;
    return speed < 2.5f ? CapeMovement::Walking : CapeMovement::Running;
}

void ZoCapeCloth::OnAfterAnimation() {
    if (!body_ || !pin_ || !renderer_) return;
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::CapeCloth);
    // IsVisible comes last because its yes uses up budget, which a frozen or hidden cape should
    // not do.
    if (frozen_ || renderer_->Hidden() || !IsVisible(body_->Position())) {
        if (!atRest_) SnapToRest();
        return;
    }
    const float now = Clock::Time(), frameTime = lastFrameTime_ > 0 ? now - lastFrameTime_ : 0;
    // The turn, in pin space, from the pin's own up to the body's. With it the cloth hangs by the
    // body even when the joint is bent.
    const Quat upright = FromTo({0, 1, 0}, glm::inverse(pin_->Rotation()) * body_->Up());
    const Mat4 pin = pin_->ToWorld() * glm::mat4_cast(upright);
    const bool jumped = pinHistory_ >= 1 && glm::distance(Vec3(pin[3]), Vec3(previousPin_[3])) > FarthestStep;
    if (frameTime <= 0 || frameTime > LongestFrame || jumped) {
        // A standing clock keeps the shape and just rewrites it for the pin's place; a long frame
        // or a jump resets it. The history is set after this, because SnapToRest clears it.
        jumped || frameTime > 0 ? SnapToRest() : WriteMesh();
        lastBodyPosition_ = body_->Position();
        lastFrameTime_ = now;
        previousPin_ = pin;
        pinHistory_ = 1;
        return;
    }
    // Comes before UpdateInertia, which reads the lean set here.
    grid_->LeanTo(upright);
    // Acceleration needs three pins and two frame times, so it starts in the second frame after a
    // restart.
    if (pinHistory_ >= 2 && previousFrameTime_ > 0)
        grid_->UpdateInertia(pin, previousPin_, olderPin_, frameTime, previousFrameTime_);
    lastFrameTime_ = now;
    previousFrameTime_ = frameTime;
    olderPin_ = std::exchange(previousPin_, pin);
    pinHistory_ = std::min(pinHistory_ + 1, 2);

    const CapeMovement movement = MovementIn(frameTime);
    accumulated_ += frameTime / ClothGrid::FrameStep;
    const int steps = int(accumulated_);
    // Left-over parts of a step are carried on: 2.6 runs two and keeps 0.6. At 5.3 four are run
    // and the rest is dropped, so slow frames do not pile up work.
    accumulated_ = steps > MostSteps ? 0 : accumulated_ - float(steps);
    for (int step = 0; step < std::min(steps, MostSteps); ++step) grid_->SpringTick(movement, now);
    atRest_ = false;
    if (steps > 0) WriteMesh();
}

}  // namespace ZoMobile
