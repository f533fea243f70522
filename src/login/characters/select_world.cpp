/*
 * Decides what the selection looks like for a nation: an additively loaded map with its own seats
 * and camera stations, or a small room when no map is ready. IntroReady is the switch that
 * GetSeat, ApplyCamera and FocusSlot share, so the same seat number gives other coordinates before
 * and after loading. SetNation has to come before EnsureIntroLoaded, which picks the map by
 * nation, turns it into the scene's coordinates and then updates the rooms. UnloadIntro leads back
 * to the room's values.
 */
#include "login/characters/select_world.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/record.h"
#include "base/text.h"
#include "base/vector_text.h"
#include "content/content_resources.h"
#include "core/scene_loader.h"
#include "engine/draw/camera.h"
#include "engine/draw/light.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/scene/scene.h"
#include "engine/scene/templates.h"
#include "login/characters/select_room.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t Dorvak = 1, Aurenth = 2;

// Maps have coordinates of their own, with north the other way round.
constexpr float MapSize = 256, MapHeight = 4.24f;
// The first built-in seat, (141.868, -4.179, 159.231), becomes (141.868, 0.061, 96.769). This is
// for points only; a direction must have its z negated without the offset.
Vec3 FromMap(Vec3 place) { return {place.x, place.y + MapHeight, MapSize - place.z}; }

// The names given to the visitor are the keys of the content file, so renaming one breaks the
// reading of existing files.
struct MapSeat {
    float x = 0, y = 0, z = 0;
    float yaw = 0;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("x", x);
        field("y", y);
        field("z", z);
        field("yaw", yaw);
    }
};
struct SeatFile {
    std::vector<MapSeat> slots;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("slots", slots);
    }
};
// Stand in for whatever the content file does not give. There have to be SeatCount of them, since
// seats are looked up by a clamped number without a further check.
constexpr MapSeat MapSeats[] = {{141.868f, -4.179f, 159.231f, 45},
                                {147.43f, -4.179f, 143.89f, 45},
                                {153.405f, -4.279f, 128.01f, 55},
                                {161.53f, -3.999f, 112.14f, 65}};

/// Where the camera of each seat stands, in the map's coordinates.
struct Station {
    // `eye` and `at` are points, `up` is a direction, so they are converted differently.
    Vec3 eye, at, up;
};
constexpr Station Stations[] = {
    {{144.235f, -3.5619f, 161.5779f}, {-42.0172f, 1.1201f, -27.0795f}, {0.0189f, 0.9997f, 0.012f}},
    {{149.8943f, -3.5644f, 146.0989f}, {-42.0172f, 1.1201f, -27.0795f}, {0.0189f, 0.9997f, 0.012f}},
    {{155.9474f, -3.7114f, 130.0199f}, {-43.2106f, 3.2144f, -24.9501f}, {0.0558f, 0.9979f, 0.032f}},
    {{164.5055f, -3.3719f, 113.6558f}, {-49.8408f, 3.7365f, 1.3893f}, {0.0747f, 0.9972f, -0.0023f}}};

/// Seats and camera of a room, from its root.
struct Room {
    // `cameraAcross` is a factor on the seat's x, while `cameraUp` and `cameraBack` are added to
    // its y and z.
    ZoChrSelectWorld::Seat seats[ZoChrSelectWorld::SeatCount];
    float cameraAcross, cameraUp, cameraBack;
};
constexpr Room DorvakRoom = {{{{0, -1.16f, -2.72f}, 180},
                              {{1.86f, -1.16f, -3.3400002f}, 222},
                              {{-1.9f, -1.16f, -3.3400002f}, 138},
                              {{-2.7f, -1.16f, -3.3400002f}, 138}},
                             0.55f,
                             1.35f,
                             -4.8f};
constexpr Room AurenthRoom = {{{{0, -2.3711f, -4.96f}, 180},
                               {{1.86f, -2.3711f, -5.7f}, 222},
                               {{-1.9f, -2.3711f, -5.7f}, 134},
                               {{-2.7f, -2.3711f, -5.7f}, 138}},
                              0.65f,
                              1.55f,
                              -7.8f};
const Room& RoomOf(std::uint8_t nation) { return nation == Dorvak ? DorvakRoom : AurenthRoom; }

// Keeps a seat number within the tables: -1 becomes 0, and 7 becomes 3.
std::size_t At(int seat) { return std::size_t(std::clamp(seat, 0, ZoChrSelectWorld::SeatCount - 1)); }

std::vector<ZoChrSelectWorld::Seat> ReadSeats() {
    std::vector<MapSeat> seats(std::begin(MapSeats), std::end(MapSeats));
    if (auto text = ZoContentResources::Load<DataAsset>("ZoChrSelect/fh_camera_rails")) {
        try {
            // Both readings come before the copy, so a file that cannot be parsed leaves the
            // built-in seats whole. The routes are only counted for the log.
            const auto file = ReadJson<SeatFile>(text->Text());
            const JsonValue json = ParseJson(text->Text());
            Log::Info("ZOMOBILE_CHRSELECT_SOURCE_CAMERA: routes={}",
                      json["routes"].IsArray() ? std::to_string(json["routes"].Items().size()) : "");
            // A file with two slots replaces the first two seats and keeps the other two; slots
            // beyond the fourth are ignored.
            std::copy_n(file.slots.begin(), std::min(file.slots.size(), seats.size()), seats.begin());
        } catch (const std::exception& error) {
            Log::Exception("ZOMOBILE_CHRSELECT_SOURCE_CAMERA", error);
        }
    }
    std::vector<ZoChrSelectWorld::Seat> placed;
    // Mirroring z also mirrors the heading: a yaw of 45 in the map becomes 180 - 45 = 135.
    for (const MapSeat& seat : seats) placed.push_back({FromMap({seat.x, seat.y, seat.z}), 180 - seat.yaw});
    return placed;
}

}  // namespace

void ZoChrSelectWorld::OnCreated() {
    seats_ = ReadSeats();
    // Both rooms must exist before ShowRooms, which picks one by nation.
    aurenthRoom_ = &FindAurenthRoom(Owner());
    dorvakRoom_ = &BuildDorvakRoom(Owner());
    ShowRooms();
    Log::Info("ZOMOBILE_CHRSELECT_WORLD: aurenth={} dorvak={}", TrueOrFalse(bool(aurenthRoom_)),
              TrueOrFalse(bool(dorvakRoom_)));
}

void ZoChrSelectWorld::SetNation(std::uint8_t nation) {
    nation_ = nation == Dorvak ? Dorvak : Aurenth;
    ShowRooms();
}

void ZoChrSelectWorld::ShowRooms() {
    // A map scene hides both rooms, whichever nation is set; without one exactly the nation's room
    // is active.
    if (aurenthRoom_) aurenthRoom_->SetActive(!introScene_ && nation_ == Aurenth);
    if (dorvakRoom_) dorvakRoom_->SetActive(!introScene_ && nation_ == Dorvak);
}

// ---- The map

std::string ZoChrSelectWorld::IntroScene() const {
    const std::string plain = nation_ == Dorvak ? "Map_DorvakIntro" : "Map_AurenthIntro";
    const std::string preferred = plain + "_Farholt";
    // The preferred map counts if it can be loaded directly or a bundle for it is found. The plain
    // name is returned unchecked, and a failure shows up only when loading.
    return Scenes::CanLoad(preferred) || ZoContentResources::FindSceneBundle(preferred) ? preferred : plain;
}

Routine ZoChrSelectWorld::EnsureIntroLoaded(std::function<void(const std::string&)> status) {
    const std::string name = IntroScene();
    // A map that is already there under the right name is kept, so calling this again is cheap.
    if (!introScene_ || introScene_->Name() != name) {
        UnloadIntro();
        // The callback below may set introScene_ before loading is over. Until this flag falls,
        // IntroReady stays false and seats and cameras keep to the room.
        introLoading_ = true;
        const double since = Clock::RealSeconds();
        // Holds a reference to `status`, which lives in this routine's own parameters and so
        // outlasts the wait. A part of 0.426 is shown as 43 percent if no message is given.
        auto show = [&status, since](float part, const std::string& message) {
            const int percent = Clamp(RoundToInt(part * 100), 0, 100);
            status(fmt::format("{} ({} sn)",
                               message.empty() ? fmt::format("Sahne yükleniyor: %{}", percent) : message,
                               int(Clock::RealSeconds() - since)));
        };
        if (!Scenes::CanLoad(name)) Log::Info("ZOMOBILE_CHRSELECT_INTRO_REMOTE: {}", name);
        Log::Info("ZOMOBILE_CHRSELECT_LOAD_BEGIN: {}", name);
        co_await ZoSceneLoader::Load(name, LoadMode::Additive, show,
                                     [this, &name] { introScene_ = Scenes::Named(name); });
        introLoading_ = false;
        if (introScene_) {
            status("Harita hazırlanıyor...");
            AlignIntro(*introScene_);
            Log::Info("ZOMOBILE_CHRSELECT_LOAD_DONE: {} elapsed={:.1f}s", name, Clock::RealSeconds() - since);
            Log::Info("ZOMOBILE_CHRSELECT_INTRO: {} slot0={} eye0={}", name, VectorText(seats_[0].position),
                      VectorText(FromMap(Stations[0].eye)));
        } else {
            Log::Warn("ZOMOBILE_CHRSELECT_INTRO_MISSING: {}", name);
        }
    }
    // Needed on each path: it hides the rooms once a map is there, and shows the nation's room
    // when loading gave none.
    ShowRooms();
}

/// Turns a map's own coordinates into ours. What has a light or camera is placed already.
void ZoChrSelectWorld::AlignIntro(Scene& scene) {
    const bool farholt = scene.Name().ends_with("_Farholt");
    // Copied before the anchor is made, so the anchor is not among them and moving roots does not
    // disturb the loop.
    const std::vector<SceneObject*> roots(scene.Roots().begin(), scene.Roots().end());
    SceneObject& anchor = SceneObject::Make("AkIntroMapAnchor");
    Scenes::Move(anchor, scene);
    // Together with the scale below this does the work of FromMap for whole objects: z becomes 256
    // - z. The height is added only for the "_Farholt" maps.
    anchor.SetPosition({0, farholt ? MapHeight : 0, MapSize});
    anchor.SetLocalScale({1, 1, -1});
    for (SceneObject* root : roots) {
        // Keeping the local values is what lets the anchor move and mirror a root; keeping its
        // place in the world would cancel that.
        if (!root->Get<Light>() && !root->Get<Camera>()) root->SetParent(&anchor, Keep::Local);
        // The map's own cameras would draw as well, over or under the picture of the selection's
        // camera.
        for (Camera* camera : root->AllBelow<Camera>(Among::All)) camera->SetEnabled(false);
    }
    if (!farholt) AddIntroGround(anchor);
    // The negative scale reverses the winding of triangles, so one-sided faces could vanish. It
    // runs last to include the ground that was just added.
    DrawBothSides(anchor);
}

void ZoChrSelectWorld::AddIntroGround(SceneObject& anchor) const {
    const std::string path =
        std::string("ZoChrSelect/Maps/") + (nation_ == Dorvak ? "dorvak" : "aurenth") + "_intro_atlas";
    auto model = ZoContentResources::Load<ObjectTemplate>(path);
    if (!model) return Log::Warn("ZOMOBILE_CHRSELECT_GROUND_MISSING: {}", path);
    SceneObject& ground = model->Copy(&anchor);
    ground.SetName("IntroGround");
    // Where it was drawn does not matter.
    ground.SetLocalPosition(Vec3(0));
    ground.SetLocalRotation(FromEuler(Vec3(0)));
    ground.SetLocalScale(Vec3(1));
    auto material = Material::Make("Lit");
    material->name = "IntroGround_Mat";
    material->Set("_BaseMap", ZoContentResources::Load<Texture>(path));
    // A renderer needs a material for each of its parts, so the list keeps its length and repeats
    // the same one.
    for (auto* renderer : ground.AllBelow<MeshRenderer>(Among::All))
        renderer->SetMaterials(std::vector(renderer->Materials().size(), material));
}

void ZoChrSelectWorld::DrawBothSides(SceneObject& below) {
    for (auto* renderer : below.AllBelow<MeshRenderer>(Among::All)) {
        auto materials = renderer->Materials();
        for (Ref<Material>& material : materials) {
            if (!material || material->Culling() == Cull::None) continue;
            // One copy for each original, kept in the member for later maps too. Renderers that
            // shared a material go on sharing, and the original is left unchanged for other users.
            Ref<Material>& copy = bothSided_[material];
            if (!copy) {
                copy = material->Copy();
                copy->name += "_IntroDoubleSided";
                copy->Set("_Cull", float(Cull::None));
            }
            material = copy;
        }
        renderer->SetMaterials(std::move(materials));
    }
}

void ZoChrSelectWorld::UnloadIntro() {
    if (spot_) spot_->SetEnabled(false);
    if (introScene_) Scenes::Unload(*introScene_);
    // Makes IntroReady false at once, so seats and cameras fall back to the room. The room itself
    // appears with the next ShowRooms.
    introScene_ = nullptr;
}

// ---- Seats and cameras

ZoChrSelectWorld::Seat ZoChrSelectWorld::GetSeat(int seat) const {
    // Map seats are already in the scene's coordinates, whereas room seats are relative to the
    // room. Fetch them again after a map was loaded or unloaded.
    return IntroReady() ? seats_[At(seat)] : RoomOf(nation_).seats[At(seat)];
}

void ZoChrSelectWorld::ApplyCamera(Camera& camera, int seat) const {
    SceneObject& place = camera.Owner();
    if (IntroReady()) {
        const Station& station = Stations[At(seat)];
        const Vec3 eye = FromMap(station.eye);
        place.SetPosition(eye);
        // The up direction is mirrored in z like the map, but gets no offset because it is not a
        // point.
        place.SetRotation(
            LookRotation(FromMap(station.at) - eye, {station.up.x, station.up.y, -station.up.z}));
        camera.fieldOfView = 55;
        camera.nearest = 0.7f;
        camera.farthest = 128;
        camera.clear = ClearTo::Sky;
    } else {
        const Room& room = RoomOf(nation_);
        const Vec3 at = GetSeat(seat).position;
        const Mat4& toWorld = Owner().ToWorld();
        // For the second Dorvak seat this gives x = 1.86 * 0.55 = 1.023, y = -1.16 + 1.35 = 0.19
        // and z = -3.34 - 4.8 = -8.14. The factor on x keeps the camera nearer the middle than the
        // seat.
        const Vec3 eye =
            TransformPoint(toWorld, {at.x * room.cameraAcross, at.y + room.cameraUp, at.z + room.cameraBack});
        place.SetPosition(eye);
        // Aims 1.05 above the seat, as its position marks the ground and not the body.
        place.SetRotation(LookRotation(TransformPoint(toWorld, at + Vec3(0, 1.05f, 0)) - eye));
        camera.fieldOfView = 38;
        camera.nearest = 0.05f;
        camera.farthest = 80;
        camera.clear = ClearTo::Color;
        camera.background = {0.08f, 0.07f, 0.06f, 1};
    }
    camera.order = 0;
    // Whoever wants the camera to stay dark has to disable it after this call.
    camera.SetEnabled(true);
}

void ZoChrSelectWorld::FocusSlot(int seat, bool occupied) {
    // Unlike the camera, the light does not clamp: a seat out of range turns it off instead of
    // lighting a neighbour.
    const bool lit = occupied && IntroReady() && seat >= 0 && seat < SeatCount;
    // Made at the first need and then reused, being switched and moved only.
    if (lit && !spot_) {
        spot_ = &SceneObject::Make("ChrSelectSourceSpot", &Owner()).Add<Light>();
        spot_->kind = LightKind::Spot;
        spot_->range = 6;
        spot_->innerAngle = 52;
        spot_->outerAngle = 86;
        spot_->strength = 9;
    }
    if (!spot_) return;
    spot_->SetEnabled(lit);
    if (!lit) return;
    const Vec3 at = GetSeat(seat).position;
    // Either offset is sqrt(5.5² + 2²), about 5.85 long, which just fits the light's range of 6. A
    // longer one needs more range, or the seat stays dark.
    const Vec3 from = at + (nation_ == Dorvak ? Vec3(0, 2, 5.5f) : Vec3(5.5f, 2, 0));
    spot_->Owner().SetPosition(from);
    spot_->Owner().SetRotation(LookRotation(at - from));
}

}  // namespace ZoMobile
