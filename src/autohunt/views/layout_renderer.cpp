/*
 * Builds the widgets of the genie window from a tree of layout nodes. DrawNode walks the tree and
 * hands buttons, progress bars and sliders to their own methods, while the tables at the top tie
 * node ids to words and settings. Values are read from and written to genie_.Options(), so the
 * widgets keep no settings of their own. Labels and pictures are also noted in liveLabels_ and
 * liveImages_, through which a single one can be found and changed without drawing everything
 * again. Node rectangles are in layout units and go through PlaceOf, which applies scale_.
 */
#include "autohunt/views/layout_renderer.h"

#include "autohunt/genie_window.h"
#include "base/numbers.h"
#include "ui/layout/uif_atlas.h"
#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

namespace {

using Type = ZoUif::NodeType;

constexpr std::string_view Pages[] = {"attack", "recovery", "assist", "etc", "explain"};

struct Words {
    std::string_view id;
    const char* text;
};
// These words take precedence over the text in the layout, because TextOf looks here first.
constexpr Words Texts[] = {
    {"str_hp", "HP"},
    {"str_mp", "MP"},
    {"str_pet", "PET"},
    {"str_rc_mode", "Recovery"},
    {"str_explain", "Genie yalnız sunucu onayıyla başlar. Saldırı skilleri hedef seçiliyken çalışır."},
    {"hg_sub_title", "Tarrow Genie"},
    {"str_att_mode", "Otomatik saldırı"},
    {"str_party_set", "Grup hedefleri"},
    {"str_act_range", "Hareket mesafesi"},
    {"str_add_skill", "Saldırı skilleri"},
    {"str_att_range", "Saldırı mesafesi"},
    {"str_etc_title", "Ek seçenekler"},
    {"str_genie_name", "TARROW GENIE"},
    {"str_skill_rate", "Recovery eşiği"},
    {"str_ass_use_set", "Destek skilleri"},
    {"str_hp_recovery", "HP pot"},
    {"str_mp_recovery", "MP pot"},
    {"str_pet_recovery", "Pet pot"},
    {"str_explain_title", "Genie Bilgi"}};
/// The rows' monsters, whose names may be long.
constexpr std::string_view NameTexts[] = {"str_NameOne", "str_NameTwo", "str_NameSam"};
// A button without a row gets no caption. The one-button switches are not listed, as their caption
// follows their state.
constexpr Words Captions[] = {{"btn_etc", "AYAR"},
                              {"btn_assist", "DESTEK"},
                              {"btn_attack", "ATAK"},
                              {"btn_explan", "BİLGİ"},
                              {"btn_recovery", "POT"},
                              {"btn_assist_on", "AÇ"},
                              {"btn_assist_off", "KAPAT"},
                              {"btn_hp_recovery_on", "AÇ"},
                              {"btn_hp_recovery_off", "KAPAT"},
                              {"btn_mp_recovery_on", "AÇ"},
                              {"btn_mp_recovery_off", "KAPAT"},
                              {"btn_pet_recovery_on", "AÇ"},
                              {"btn_pet_recovery_off", "KAPAT"}};

/// A setting with its slider and the text that shows it.
struct Gauge {
    std::string_view slider, text;
    // The setting that the slider reads and writes; through this pointer one DrawSlider serves
    // every row.
    int GenieSettings::*value;
    int most = 100;
    bool metres = false;

    /// The value at the track's left end; it cannot be set below 1.
    float First() const { return metres ? 1 : 0; }
};
// Rows that leave out the last two fields are percents with a track from 0 to 100.
constexpr Gauge Gauges[] = {
    {"scr_att_range", "Attack_range_str", &GenieSettings::attackRange, 100, true},
    {"scr_act_range", "Attack_actrange_str", &GenieSettings::actionRange, 200, true},
    {"scr_autorecovery_rate", "Attack_autorecovery_str", &GenieSettings::recoveryRate},
    {"scr_hp_recovery_rate", "RecoveryHp_str", &GenieSettings::hpRate},
    {"scr_mp_recovery_rate", "RecoveryMp_str", &GenieSettings::mpRate},
    {"scr_pet_recovery_rate", "RecoveryPet_str", &GenieSettings::petRate}};

template <class Row, std::size_t Count>
const Row* RowOf(const Row (&table)[Count], std::string_view Row::*column, std::string_view id) {
    // The result points into the table itself, or is null for an unknown id. The tables live as
    // long as the program, so a callback may keep the pointer.
    const Row* row = std::ranges::find(table, id, column);
    return row == std::end(table) ? nullptr : row;
}

/// One button stands for both of its halves.
bool IsOneButtonSwitch(std::string_view id) {
    // Only the "_on" halves are named. DrawButton skips a button whose twin is one of them and
    // draws the "_on" half across the room of both.
    return id == GenieSwitch::AutoAttack || id == GenieSwitch::BasicAttack;
}

// Buttons and bars hold their pictures as image children, told apart by the number in reserved: 0
// for the button face or the bar's back, 1 for the bar's filling.
const ZoUif::Node* PictureOf(const ZoUif::Node& node, std::uint32_t state) {
    for (const ZoUif::Node& child : node.children)
        if (child.type == Type::Image && child.reserved == state) return &child;
    return nullptr;
}

ImageStyle PictureOr(const Ref<Sprite>& sprite, Color plain) {
    // A colour of all ones leaves the sprite as it is; the plain colour is for a node whose
    // picture is missing.
    return {.sprite = sprite, .color = sprite ? Color(1) : plain};
}

}  // namespace

void GenieLayoutRenderer::DrawNode(UiRect& parent, const ZoUif::Node& node) {
    // The page nodes are the tabs' contents. Returning here drops a closed page with all its
    // children.
    if (std::ranges::count(Pages, node.id) && node.id != genie_.Tab()) return;
    // Buttons and bars return before the children are walked, since they choose among their
    // pictures themselves.
    if (node.type == Type::Button) return DrawButton(parent, node);
    if (node.type == Type::Progress) return DrawProgress(parent, node);
    // Pictures for other states are left out here, and so is an image without a sprite. The map is
    // keyed by the node's address, so the layout must stay in place while its entries are used.
    if (node.type == Type::Image && node.reserved == 0)
        if (const auto sprite = SpriteFor(&node))
            liveImages_[&node] =
                &AddImage(parent, "UIF " + node.texture, PlaceOf(node.rect), {.sprite = sprite});
    if (node.type == Type::String)
        Text(parent, node.id, TextOf(node.id, node.text), node.rect, Clamp(node.fontHeight, 11, 18));
    // Children get the same parent as the node, so their rectangles are not taken relative to it.
    for (const ZoUif::Node& child : node.children) DrawNode(parent, child);
    if ((node.type == Type::ScrollBar || node.type == Type::TrackBar) && node.id.starts_with("scr_"))
        DrawSlider(parent, node);
}

Label* GenieLayoutRenderer::LiveLabel(std::string_view id) const {
    // An id may have no entry, for instance when its text was empty, so callers have to check for
    // null.
    const auto found = liveLabels_.find(id);
    return found == liveLabels_.end() ? nullptr : found->second.Get();
}

Image* GenieLayoutRenderer::LiveImage(const ZoUif::Node& node) const {
    const auto found = liveImages_.find(&node);
    return found == liveImages_.end() ? nullptr : found->second.Get();
}

Place GenieLayoutRenderer::PlaceOf(const ZoUif::Area& area) const {
    return GeniePlace({float(area.x), float(area.y), float(area.width), float(area.height)}, scale_);
}

// ---- Buttons

void GenieLayoutRenderer::DrawButton(UiRect& parent, const ZoUif::Node& node) {
    const std::string& id = node.id;
    // Skips the "_off" half of a one-button switch; its "_on" half stands for both.
    if (IsOneButtonSwitch(GenieSwitch::Twin(id))) return;
    const bool isSwitch = IsOneButtonSwitch(id), on = genie_.Options().Flag(id);
    const ZoUif::Area area = isSwitch ? SwitchArea(node, parent.Width()) : node.rect;
    ImageStyle style = PictureOr(SpriteFor(PictureOf(node, 0)), {0.18f, 0.17f, 0.16f, 0.85f});
    if (isSwitch) style.color = on ? Color(0.4f, 0.85f, 0.5f, 1) : Color(0.6f, 0.6f, 0.6f, 1);

    // The id is captured by value, so the callback does not depend on the node's string.
    Button& button = AddButton(parent, id, PlaceOf(area), style, [this, id, isSwitch] {
        // The state is read at the click, not taken from the drawing. A one-button switch that is
        // on sends its "_off" id and otherwise its own; a separate half sends its own id.
        genie_.Click(isSwitch && genie_.Options().Flag(id) ? GenieSwitch::Twin(id) : id);
        if (!GenieSwitch::Twin(id).empty()) genie_.DrawSmall();
    });
    button.SetLook(ControlColors{.pressed = {0.6f, 0.6f, 0.6f, 1}, .disabled = {0.35f, 0.35f, 0.35f, 0.65f}});
    if (id == "btn_genie_start" || id == "btn_genie_stop") button.SetUsable(genie_.MayRequest());
    // The outline marks a switch that is set or a monster filter that is on.
    if (on || genie_.Options().monsters.IsTargetFilterOn(id)) Outlined(button, {0.2f, 1, 0.35f, 0.9f}, 1.5f);
    const Words* caption = RowOf(Captions, &Words::id, id);
    Text(button, id + "_Caption",
         isSwitch  ? (on ? "AÇIK" : "KAPALI")
         : caption ? caption->text
                   : "",
         {0, 0, area.width, area.height}, 13);
}

ZoUif::Area GenieLayoutRenderer::SwitchArea(const ZoUif::Node& node, float parentWidth) const {
    constexpr Vec2 finger{72, 44};
    // Takes the smallest rectangle around both halves, or the node's own when it has no twin.
    const ZoUif::Node* twin = mainLayout_.Find(GenieSwitch::Twin(node.id));
    const ZoUif::Area &one = node.rect, &other = twin ? twin->rect : one;
    Vec2 low = glm::min(Vec2(one.x, one.y), Vec2(other.x, other.y));
    const Vec2 both = glm::max(Vec2(one.x, one.y) + Vec2(one.width, one.height),
                               Vec2(other.x, other.y) + Vec2(other.width, other.height)) -
                      low;
    // The finger size is divided by the scale to get layout units and rounded up, so that the
    // drawn button is not smaller than 72 by 44. At scale 1.5 that asks for 48 by 30.
    const Vec2 size = glm::max(both, glm::ceil(finger / scale_));
    // Keeps the widened button inside the parent; the inner max stops the upper limit from falling
    // below 0 when the button is wider than the parent.
    low.x = Clamp(low.x, 0.0f, std::max(0.0f, std::floor(parentWidth / scale_) - size.x));
    // Extra height is shared above and below: halves 20 high at y 100, grown to 44, start at 88.
    low.y -= std::floor((size.y - both.y) / 2);
    return {RoundToInt(low.x), RoundToInt(low.y), RoundToInt(size.x), RoundToInt(size.y)};
}

// ---- Bars and sliders

float GenieLayoutRenderer::HoursShare() const {
    constexpr float fullAt = 120;
    // 30 hours fill a quarter of the bar, and 120 or more fill it.
    return std::min(1.0f, float(genie_.GenieHours()) / fullAt);
}

void GenieLayoutRenderer::DrawProgress(UiRect& parent, const ZoUif::Node& node) {
    const ZoUif::Node *back = PictureOf(node, 0), *front = PictureOf(node, 1);
    if (back)
        AddImage(parent, node.id + "_bg", PlaceOf(node.rect),
                 PictureOr(SpriteFor(back), {0.15f, 0.12f, 0.1f, 0.85f}));
    // Without a picture for the filling the back is used again, cut to the share of hours from the
    // left.
    ImageStyle fill = PictureOr(SpriteFor(front ? front : back), {0.95f, 0.75f, 0.25f, 0.95f});
    fill.reveal = Reveal::FromLeft;
    fill.amount = HoursShare();
    liveImages_[&node] = &AddImage(parent, node.id, PlaceOf(node.rect), fill);
}

void GenieLayoutRenderer::DrawSlider(UiRect& parent, const ZoUif::Node& node) {
    const Gauge* gauge = RowOf(Gauges, &Gauge::slider, node.id);
    // An action range of 60 on its track from 1 to 200 gives 59 / 199, about 0.3. Stored settings
    // may be any number, so the share is clamped to keep the thumb on the track. A bar without a
    // row has its thumb at the left end and changes nothing.
    const float fraction = gauge ? Clamp01((float(genie_.Options().*gauge->value) - gauge->First()) /
                                           (float(gauge->most) - gauge->First()))
                                 : 0;
    Image& touch = AddImage(parent, node.id + "_Touch", PlaceOf(node.rect), GenieTouchArea);
    // Measured on the created widget, as the thumb is placed in drawn units rather than layout
    // units.
    const Vec2 track = touch.Rectangle().Size();
    auto& input = touch.Owner().Add<GenieSliderInput>();
    input.marker = &AddImage(touch, "GenieSliderThumb",
                             Place::At(Corner::Left, {fraction * track.x, 0},
                                       glm::max(Vec2(5, 9), Vec2(7 * scale_, track.y))),
                             {.color = {1, 0.82f, 0.42f, 0.88f}})
                        .Rectangle();
    input.onValue = [this, gauge](float at) {
        if (!gauge) return;
        // The way back from share to value: 0.25 on the action range gives 1 + 199 * 0.25 = 50.75,
        // so 51. The left end of a percent track gives 0 and is raised to 1.
        genie_.Options().*gauge->value =
            Clamp(RoundToInt(Lerp(gauge->First(), float(gauge->most), at)), 1, gauge->most);
        if (gauge->metres) genie_.PreviewArea();
        // While the thumb moves, just this text is replaced. Saving and redrawing the main window
        // wait for onFinished.
        if (Label* shown = LiveLabel(gauge->text)) shown->SetText(TextOf(gauge->text, ""));
    };
    input.onFinished = [this] {
        genie_.Options().SaveLocal();
        genie_.DrawMain();
    };
}

// ---- Texts and pictures

void GenieLayoutRenderer::Text(Parent parent, const std::string& name, std::string text,
                               const ZoUif::Area& area, int size) {
    // An empty text makes no label and no entry in liveLabels_.
    if (text.empty()) return;
    constexpr int smallest = 11;
    // The size follows the scale but stops at 11: 13 at scale 0.7 would be 9 and becomes 11.
    const TextStyle style{.size = std::max(float(smallest), RoundEven(float(size) * scale_)),
                          .color = {1, 0.91f, 0.72f, 1},
                          .smallestSize = std::ranges::count(NameTexts, name) ? smallest : 0};
    liveLabels_[name] =
        &Outlined(AddLabel(parent, name, PlaceOf(area), std::move(text), style), {0, 0, 0, 1});
}

std::string GenieLayoutRenderer::TextOf(std::string_view id, const std::string& ownText) const {
    const GenieSettings& settings = genie_.Options();
    if (const Words* words = RowOf(Texts, &Words::id, id)) return words->text;
    if (const Gauge* gauge = RowOf(Gauges, &Gauge::text, id))
        return std::to_string(settings.*gauge->value) + (gauge->metres ? "m" : "%");
    if (const auto* name = std::ranges::find(NameTexts, id); name != std::end(NameTexts)) {
        // The place in NameTexts is the index of the filter row, so the order of those ids must
        // match targetFilters.
        const GenieTargetFilter& row = settings.monsters.targetFilters[std::size_t(name - NameTexts)];
        return row.On ? row.Name : "";
    }
    if (id == "str_hp_rate") return fmt::format("HP: {}%", settings.hpRate);
    if (id == "str_mp_rate") return fmt::format("MP: {}%", settings.mpRate);
    if (id == "str_pet_rate") return fmt::format("Pet: {}%", settings.petRate);
    if (id == "str_progress") return genie_.GenieTimeLeft();
    constexpr std::string_view prefix = "str_";
    const auto number = id.starts_with(prefix) ? ParseInteger(id.substr(prefix.size())) : std::nullopt;
    // A numbered id shows its number: "str_20" becomes "20". An id without a number compares as
    // not greater than 0, since an empty optional is less than any value, and so keeps the
    // layout's text.
    return number > 0 ? std::to_string(*number) : ownText;
}

Ref<Sprite> GenieLayoutRenderer::SpriteFor(const ZoUif::Node* node) {
    if (!node || node->texture.empty()) return nullptr;
    // One sprite is kept for each node. A failed load leaves the entry null, so the next drawing
    // tries again.
    Ref<Sprite>& sprite = atlasSprites_[node];
    if (sprite) return sprite;
    // Only the file name counts, whichever slash the path uses; without a slash find_last_of gives
    // npos, and adding 1 makes that 0. The extension is dropped below.
    const std::string file = node->texture.substr(node->texture.find_last_of("/\\") + 1);
    const auto texture = ZoUifAtlas::Load("UI/ZO/" + file.substr(0, file.rfind('.')));
    if (!texture) return nullptr;
    const Rect& uv = node->uv;
    // The node's v runs from the top and the sprite's y from the bottom, so it is turned over. In
    // a texture 256 high, v from 0 to 0.25 gives a low edge of 192 and a height of 64.
    const Vec2 low = Vec2(Clamp01(uv.x), 1 - Clamp01(uv.Max().y)) * texture->Size();
    const Vec2 size = Vec2(Clamp01(uv.Max().x), 1 - Clamp01(uv.y)) * texture->Size() - low;
    // An area of less than one pixel either way makes no sprite, and the caller gets null as for a
    // missing texture.
    if (size.x >= 1 && size.y >= 1) sprite = Sprite::Make(texture, {low.x, low.y, size.x, size.y});
    return sprite;
}

}  // namespace ZoMobile
