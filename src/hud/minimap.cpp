/*
 * Shows a live picture of the ground around the own character, seen from straight above, with an
 * arrow for where it looks, its position and the name of its zone. Build binds the parts of the
 * layout, has a camera made that draws into a texture, and lays that texture and the arrow into
 * the map area. OnAfterAnimation drives the rest: it switches the camera off, renews texts and
 * arrow, and calls Film, which switches the camera on again when a picture is due. Toggle and Zoom
 * set nextPicture_ to 0, so that their change does not wait for the interval.
 */
#include "hud/minimap.h"

#include "actors/local_player.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "core/client_instance.h"
#include "core/game_session.h"
#include "engine/draw/camera.h"
#include "engine/scene/scene_object.h"
#include "hud/zone_names.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "ui/hud_actions.h"
#include "ui/hud_place.h"

namespace ZoMobile {

namespace {

// Interval is in unscaled seconds, which makes at most five pictures a second. Nearest and
// Farthest bound span_.
constexpr float Interval = 0.2f, Height = 300, Nearest = 40, Farthest = 480, ZoomStep = 1.5f;
constexpr Vec2 Size{240, 245};

/// What the layout of the larger edition has for wars, notes and lists.
constexpr const char* unused[] = {"Group_NpcList",
                                  "Group_WarMap",
                                  "Group_Battle",
                                  "Group_Note",
                                  "Group_Toggle",
                                  "Group_Mark",
                                  "btn_battle_a",
                                  "btn_battle_p",
                                  "btn_battle_n",
                                  "btn_paper",
                                  "btn_paper_re",
                                  "Btn_WarMap",
                                  "btn_NpcListopen",
                                  "scroll_Alpah_line",
                                  "area_note",
                                  "Img_WarMap",
                                  "flagbase",
                                  "a00",
                                  "a01",
                                  "a02",
                                  "a03",
                                  "a04",
                                  "a05",
                                  "a06"};

/// Points to where the character looks.
class Marker final : public Graphic {
public:
    void Fill(Triangles& out) const override {
        // Four corners with a notch in the base, split into two triangles along the line from tip
        // to notch. In the 11 by 14 area that Build gives it, the tip lies 7 above the middle, or
        // 9.5 when grown by 2.5.
        auto arrow = [&](float grown, const Color& color) {
            const Vec2 middle = out.area.Center(), half = out.area.Size() * 0.5f + grown;
            const auto tip = out.Vertex(middle + Vec2(0, half.y), color),
                       left = out.Vertex(middle + Vec2(-half.x * 0.75f, -half.y), color),
                       right = out.Vertex(middle + Vec2(half.x * 0.75f, -half.y), color),
                       notch = out.Vertex(middle - Vec2(0, half.y * 0.5f), color);
            out.Triangle(tip, left, notch);
            out.Triangle(tip, notch, right);
        };
        // The dark arrow goes first, so that the coloured one covers its middle and leaves a rim.
        arrow(2.5f, {0, 0, 0, 0.9f});
        arrow(0, GetColor());
    }
};

}  // namespace

ZoMiniMapWindow::ZoMiniMapWindow()
    : frame_({.resource = "UI/FarholtZO/Menu/ak_re_minimap",
              .maxScale = 1.3f,
              .mayLackPictures = true,
              .tag = "ZOMOBILE_MINIMAP_UIF"},
             [this](LayoutView& view) { Build(view); }) {}

void ZoMiniMapWindow::Build(LayoutView& view) {
    for (const char* id : unused) view.Active(id, false);
    position_ = view.Get<Label>("Text_Position");
    zone_ = view.Get<Label>("str_zoneid");
    view.Click("Btn_ZoomIn", [this] { Zoom(1 / ZoomStep); });
    view.Click("Btn_ZoomOut", [this] { Zoom(ZoomStep); });
    view.Click("Btn_globalmap", [] { HudActions::Run(HudAction::WorldMap); });
    view.Click("btn_StateBar", [this] { Fold(); });
    StandOnHud(view.Root(), HudPlace::Minimap);

    AddCamera();
    SceneObject* area = view.Element("Img_MiniMap");
    // Without the map area marker_ stays empty, which OnAfterAnimation allows for; texts and
    // buttons still work.
    if (!area) return;
    if (auto* own = area->Get<Image>()) own->SetEnabled(false);
    TextureImage& picture = AddTexture(*area, "MiniMapView", Place::Fill(), camera_->target);
    // First among its siblings, so that it lies behind whatever else the area holds.
    picture.Owner().SetSiblingIndex(0);
    marker_ = &AddElement(picture, "Me", Place::At(Corner::Center, {0, 0}, {11, 14}));
    marker_->Owner().Add<Marker>().SetColor({1, 0.9f, 0.24f, 1});
}

void ZoMiniMapWindow::AddCamera() {
    constexpr int Pixels = 256;
    // An object of its own outside the window, which is why OnDestroyed has to destroy it. It
    // stays off until Film wants a picture.
    camera_ = &SceneObject::Make("ZoMiniMapCamera").Add<Camera>();
    camera_->SetEnabled(false);
    // With the camera 300 above the character, these planes take in what lies from 299 above it to
    // 300 below it.
    camera_->Use({.orthographic = true,
                  .nearest = 1,
                  .farthest = 600,
                  .clear = ClearTo::Color,
                  .background = {0.05f, 0.06f, 0.05f, 1},
                  .target = RenderTexture::Make(Pixels, Pixels)});
    // Straight down, with +z at the top of the picture. This does not change when the character
    // turns, so the marker turns instead.
    camera_->Owner().SetRotation(LookRotation({0, -1, 0}, {0, 0, 1}));
}

void ZoMiniMapWindow::Toggle() {
    if (Visible()) return frame_.Hide();
    if (!frame_.Show()) return;
    // In the upper right corner, below what stands there.
    constexpr float Right = 12, Top = 150;
    UiRect& root = frame_.View()->Root();
    const float scale = root.Owner().LocalScale().x;
    const Vec2 room = UiRect::Of(*root.Owner().Parent())->Size();
    // Half the room leads from the middle to the corner, and half the scaled window back to its
    // own middle. With a room of 1920 by 1080 and scale 1 that gives 828 and 267.5.
    root.SetPosition(room * 0.5f - Size * 0.5f * scale - Vec2(Right, Top));
    nextPicture_ = 0;
}

void ZoMiniMapWindow::Zoom(float factor) {
    // From 120, zooming in gives 80, 53.3 and then 40, as 35.6 would be too near; zooming out
    // gives 180, 270, 405 and 480.
    span_ = Clamp(span_ * factor, Nearest, Farthest);
    nextPicture_ = 0;
}

void ZoMiniMapWindow::Fold() {
    folded_ = !folded_;
    for (const char* id : {"Group_MiniMap", "Btn_ZoomIn", "Btn_ZoomOut", "Btn_globalmap"})
        frame_.View()->Active(id, !folded_);
    // What lies below the part that is gone can be touched again.
    if (auto* ground = frame_.View()->Object()->Get<Image>()) ground->SetEnabled(!folded_);
}

void ZoMiniMapWindow::OnAfterAnimation() {
    // Comes before the early return, so that a camera switched on in an earlier frame also goes
    // off once the window is hidden or the player is gone.
    if (camera_) camera_->SetEnabled(false);
    const LocalPlayer* player = Visible() ? LocalPlayer::Find() : nullptr;
    if (!player) return;
    const SceneObject& body = player->Owner();
    const Vec3 at = body.Position();
    const auto& session = GameSession::Current().ActiveSession();
    if (position_)
        position_->SetText(std::to_string(RoundToInt(at.x)) + " " + std::to_string(RoundToInt(at.z)));
    if (zone_) zone_->SetText(ShortZoneName(session ? session->Zones().SelectedZone() : 0));
    if (marker_) marker_->SetTurn(-ToEuler(body.Rotation()).y);
    Film(at);
}

void ZoMiniMapWindow::Film(Vec3 player) {
    // Folded, the window takes no pictures, though its texts go on.
    if (!camera_ || folded_ || !InWorld().Shown() || Clock::UnscaledTime() < nextPicture_) return;
    nextPicture_ = Clock::UnscaledTime() + Interval;
    // Half the span to either side of the middle: 60 for a span of 120.
    camera_->halfHeight = span_ / 2;
    camera_->Owner().SetPosition(player + Vec3(0, Height, 0));
    camera_->SetEnabled(true);
}

void ZoMiniMapWindow::OnDestroyed() {
    if (camera_) camera_->Owner().Destroy();
}

}  // namespace ZoMobile
