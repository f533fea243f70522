/*
 * Shows the account's characters as cards with filmed portraits and passes the chosen name to the
 * login controller. Opening makes a canvas, puts the component on it and builds everything at
 * once: window and frame first, then a studio far away, then one card per character. The order
 * matters, because the frame reads the window's width and each portrait stage hangs below the
 * studio. The studio stands outside the canvas, so it is destroyed separately when the window
 * goes.
 */
#include "login/characters/character_switch_window.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "base/text.h"
#include "content/content_resources.h"
#include "core/game_session.h"
#include "engine/canvas/elements.h"
#include "engine/draw/camera.h"
#include "engine/draw/light.h"
#include "engine/draw/painted_texture.h"
#include "login/characters/preview_figure.h"
#include "login/page/login_controller.h"
#include "login/painted_parts.h"
#include "session/session.h"
#include "ui/farholt_theme.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/questions.h"

namespace ZoMobile {

namespace {

constexpr int MostColumns = 4;
// Tied to the picture cut up in AddFrame: three columns give 3 * 228 + 36 + 40 = 760, its full
// width.
constexpr float Column = 228, LeftEdge = 36, RightEdge = 40, Height = 538;
// The studio's light and cameras work on this layer, which keeps them apart from the rest of the
// scene.
constexpr int Layer = 31;

// Nothing resets this on closing; Open relies on the Ref testing false once the window is
// destroyed.
Ref<ZoCharacterSwitchWindow> open;

/// In units of the window, y down.
Place At(float x, float y, float width, float height) {
    // Callers count y downwards from the top edge, the canvas counts upwards, hence the minus.
    return Place::At(Corner::TopLeft, {x, -y}, {width, height});
}

TextStyle Text(float size, std::uint32_t color) {
    return {.size = size, .color = Rgb(color), .smallestSize = std::max(int(size) - 6, 10)};
}

/// Dark, and a little lighter towards its upper edge.
const Ref<Sprite>& ButtonFill() {
    // Painted at the first call and then shared by all cards. As pixel.y goes from 0 to 15, shade
    // goes from 18 to 46.
    static Ref<Sprite> fill;
    constexpr int Rows = 16;
    if (!fill)
        fill = Sprite::Whole(PaintTexture(1, Rows, [](Vec2 pixel) {
            const float shade = std::floor(18 + 28 * pixel.y / (Rows - 1));
            return Color(shade, shade + 1, shade - 4, 255) / 255.0f;
        }));
    return fill;
}

}  // namespace

void ZoCharacterSwitchWindow::Open(const Ref<TarrowOnlineSession>& session) {
    if (open) return;
    if (!session || session->Entry().Characters().empty()) {
        ZoRebirthWindow::Info("Karakter listesi bulunamadı.");
        return;
    }
    constexpr int OverWindows = ZoUiCanvas::Recovery - 1;
    Canvas& canvas =
        Canvas::Make("ZoCharacterSwitchWindow", OverWindows, {.reference = {1280, 720}, .match = 0.5f});
    open = &canvas.Owner().Add<ZoCharacterSwitchWindow>();
    // Build reads the characters from session_, so it has to be set first.
    open->session_ = session;
    open->Build();
}

void ZoCharacterSwitchWindow::Close() { Owner().Destroy(); }

void ZoCharacterSwitchWindow::OnDestroyed() {
    if (studio_) studio_->Destroy();
}

void ZoCharacterSwitchWindow::Build() {
    std::vector<CharacterSlot> characters;
    for (const CharacterSlot& slot : session_->Entry().Characters())
        if (!slot.IsEmpty && !IsBlank(slot.CharId) && characters.size() < MostColumns)
            characters.push_back(slot);
    // The list may hold nothing but empty slots. One column is then still drawn, 304 wide, without
    // a card.
    const int columns = std::max(1, int(characters.size()));
    const float width = float(columns) * Column + LeftEdge + RightEdge;

    AddImage(*this, "Dim", Place::Fill(), {.color = {0, 0, 0, 0.45f}, .touch = true});
    window_ = &AddElement(*this, "Window", Place::At(Corner::Center, {0, 0}, {width, Height}));
    // With at most four columns the width is 988 or less, so 1240 / 988 and 680 / 538 both exceed
    // 1 and 0.8 decides. The other two matter once the window grows.
    window_->SetScale(std::min({0.8f, 1240 / width, 680 / Height}));
    AddFrame(columns);
    // Colourless: the cross to be seen is the 40 by 40 piece that AddFrame puts in the same place.
    AddButton(*window_, "Hit", At(width - 56, 4, 40, 40), {.color = Color(0)}, [this] { Close(); });

    studio_ = &SceneObject::Make("CharSwitchStages");
    studio_->SetPosition({-4000, -500, -4000});
    auto& light = SceneObject::Make("Key", studio_.Get()).Add<Light>();
    light.Owner().SetLocalRotation(FromEuler({25, -30, 0}));
    light.strength = 0.9f;
    light.color = {1, 0.95f, 0.88f, 1};
    light.layers = 1u << Layer;
    for (int i = 0; i < int(characters.size()); ++i) AddCard(i, characters[std::size_t(i)]);
    status_ = &AddLabel(*window_, "Status", At(0, 536, width, 24), "", Text(14, 0xDEB770));
}

/// Cuts the pieces of a window of that width out of one picture, which shows three columns.
void ZoCharacterSwitchWindow::AddFrame(int columns) {
    auto art = ZoContentResources::Load<Texture>("UI/CharacterSwitch/frame");
    // Without the picture the frame and the title are missing, but the cards and the close button
    // still work.
    if (!art) return;
    const float width = window_->Width();
    constexpr float ArtWidth = 760;
    // Texture pixels per unit of the picture: a texture 1520 wide gives 2, so the cuts hold at
    // other resolutions.
    const float pixels = art->Size().x / ArtWidth;
    auto piece = [&](const Rect& from, float x, float stretched = 0) {
        // Pieces are measured from the top, texture rectangles from the bottom. At 2 pixels per
        // unit and a height of 1076, a piece at y 86 with height 396 starts at 1076 - 964 = 112.
        const Rect cut{from.x * pixels, art->Size().y - (from.y + from.height) * pixels, from.width * pixels,
                       from.height * pixels};
        AddImage(*window_, "Frame", At(x, from.y, stretched > 0 ? stretched : from.width, from.height),
                 {.sprite = Sprite::Make(art, cut)});
    };
    constexpr float Title = 86, Body = 396, Bottom = 56;
    piece({0, Title, LeftEdge, Body}, 0);
    for (int i = 0; i < columns; ++i) piece({LeftEdge, Title, Column, Body}, LeftEdge + float(i) * Column);
    piece({720, Title, RightEdge, Body}, width - RightEdge);

    constexpr float Middle = 236;
    // The title bar is a fixed middle with a corner and a stretched filler on each side. A width
    // of 760 gives side 262, corner 130, filler 132; a width of 304 gives side 34, all of it
    // corner, and no filler.
    const float side = (width - Middle) / 2, corner = std::min(side, 130.0f), filler = side - corner;
    piece({0, 0, corner, Title}, 0);
    piece({ArtWidth - corner, 0, corner, Title}, width - corner);
    if (filler > 0) {
        piece({140, 0, 110, Title}, corner, filler);
        piece({510, 0, 110, Title}, width - corner - filler, filler);
    }
    piece({262, 0, Middle, Title}, side);
    AddLabel(*window_, "Title", At(side, 26, Middle, 42), TitleLetters("Karakter Değiştir"),
             {.size = 18, .color = FarholtTheme::Gold, .font = FarholtTheme::Cinzel()});
    piece({704, 4, 40, 40}, width - 56);
    piece({0, 482, 70, Bottom}, 0);
    piece({80, 482, 600, Bottom}, 70, width - 140);
    piece({690, 482, 70, Bottom}, width - 70);
}

void ZoCharacterSwitchWindow::AddCard(int column, const CharacterSlot& character) {
    const float x = LeftEdge + float(column) * Column;
    const std::string name = character.CharId;
    AddLabel(*window_, "Name", At(x + 45, 106, 147, 28), name, Text(15, 0xE2E2D6));
    // A character whose figure cannot be made has no picture but can still be chosen.
    if (auto portrait = FilmPortrait(character))
        AddTexture(*window_, "Portrait", At(x + 30, 148, 176, 270), portrait);
    const bool current = name == GameSession::Current().CharacterName;
    // The name is captured as a copy because `character` refers to a list local to Build, which is
    // gone when the button is pressed. For the character already in play the button just closes
    // the window.
    auto& button = AddButton(*window_, "Select", At(x + 63, 434, 109, 30), {.color = Rgb(0x686A4E)},
                             [this, name, current] { current ? Close() : SwitchTo(name); });
    button.SetLook(ControlColors{.pressed = {0.7f, 0.7f, 0.7f, 1}});
    AddImage(button, "Fill", Place::Fill(2), {.sprite = ButtonFill()});
    AddLabel(button, "Label", Place::Fill(), "Select", Text(14, 0xE8E8DC));
}

Ref<RenderTexture> ZoCharacterSwitchWindow::FilmPortrait(const CharacterSlot& character) {
    constexpr std::string_view Tag = "ZOMOBILE_CHAR_SWITCH";
    constexpr float FieldOfView = 26, Apart = 20;
    SceneObject& stage = SceneObject::Make("CharSwitchStage", studio_.Get());
    // Sets the stages 20 apart by their index below the studio, so that figures do not stand in
    // each other's picture.
    stage.SetLocalPosition({-Apart * float(stage.SiblingIndex()), 0, 0});
    SceneObject* figure = MakePreviewFigure(stage, character.CharId, character.Race, character.Class, Tag);
    if (!figure) return nullptr;
    figure->SetLocalRotation(FromEuler({0, 180, 0}));
    DressPreviewFigure(*figure, character, Tag);
    // Comes after dressing, so that the worn pieces get the layer too and are filmed.
    stage.SetLayerBelow(Layer);

    Camera& camera = AddFigureCamera(stage, Layer, FieldOfView);
    // Twice the 176 by 270 of the card's picture, so the proportions match.
    camera.target = RenderTexture::Make(352, 540);
    const Bounds box =
        FigureBox(*figure, true).value_or(Bounds{stage.Position() + Vec3(0, 1, 0), Vec3(0.9f)});
    const float height = std::clamp(box.extents.y * 2, 0.8f, 4.0f);
    // At this distance the picture covers 2 * 0.62 = 1.24 times the height, which leaves a margin
    // around the figure. A height of 1.8 gives about 4.8.
    const float away = height * 0.62f / std::tan(glm::radians(FieldOfView / 2));
    camera.Owner().SetPosition(box.center + Vec3(0, height * 0.04f, -away));
    camera.Owner().SetRotation(LookRotation(box.center - camera.Owner().Position()));
    return camera.target;
}

void ZoCharacterSwitchWindow::SwitchTo(const std::string& name) {
    status_->SetText(name + " karakterine geçiliyor…");
    // On failure the window stays open, so another character can be tried.
    if (LoginController::SwitchToCharacter(session_, name))
        Close();
    else
        status_->SetText("Karakter değiştirilemedi.");
}

}  // namespace ZoMobile
