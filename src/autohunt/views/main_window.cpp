/*
 * Builds a two-page settings window from scratch each time it is drawn: Draw works out the scale,
 * empties the frame, then lays pictures, texts and see-through buttons over the page's picture, at
 * places given in that picture's pixels. The buttons' actions change the settings that genie_
 * holds, directly or through its Click. Between draws the window itself remembers little more than
 * the page, the selected monster row and the scale. Several actions keep references into the
 * settings, so these must outlive the elements drawn.
 */
#include "autohunt/views/main_window.h"

#include "autohunt/area_ring.h"
#include "autohunt/genie_window.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "control/targets/target_selector.h"
#include "ui/widgets/art_parts.h"
#include "ui/widgets/item_icons.h"

namespace ZoMobile {

namespace {

constexpr Vec2 Page{991, 928};
// Left edges of the three columns that both pages share. A column is 252 wide and begins 291 after
// the one before it, so the first ends at 334 and the second starts at 373.
constexpr float Columns[] = {82, 373, 664};
constexpr Color Body = Rgb(0xE8E4D6), Dim = Rgb(0x969288), Orange = Rgb(0xFF8E18), TabText = Rgb(0xFFECC4),
                HeadText = Rgb(0xC4CEDE), OnText = Rgb(0xECE496), OffText = Rgb(0x767670);

constexpr const char* MiscInfo =
    "• Merkez: Genie'yi başlattığın yer. Etrafta canavar yoksa oraya döner, canavar çıkınca hemen ona "
    "gider.\n"
    "• R Attack açıkken her fırsatta normal vuruş (R) yapılır.\n"
    "• 3 - 5 Combo (yalnız okçu): canavarın dibine gider, önce 5'li sonra 3'lü atar; Attack Skills "
    "kullanılmaz.\n"
    "• Party Skill Mode: Party Skills yuvasındaki destekleri party üyelerine atar; saldırı hedefini "
    "değiştirmez.\n"
    "• Party Leader Target: açıkken başkanın vurduğu canavar öncelikli, başkan vurmuyorsa kendi canavarına "
    "vurur; "
    "kapalıyken başkanın hedefi izlenmez.\n"
    "• Auto Party: PT KODU yaz ve kutuyu işaretle. Kodu \"+kod\" olarak yazan oyuncuya party isteği gider.";

// Takes the colour before the alignment, while Plain takes the alignment first. Keep this in mind
// when changing a text from one to the other.
TextStyle Bold(float size, Color color = Color(1), Vec2 align = Corner::Center) {
    return {.size = size, .color = color, .align = align, .bold = true};
}
TextStyle Plain(float size, Vec2 align = Corner::Left, Color color = Body) {
    return {.size = size, .color = color, .align = align};
}

/// A switch's id without its "_on".
std::string Stem(std::string_view id) { return std::string(id.substr(0, id.rfind('_'))); }

// The sum is made in 64 bits, so that it cannot overflow before it is held within the bounds. With
// a step of 5 and a top of 100, 98 becomes 100, and one step down from there gives 95, not 98
// again.
int Stepped(int value, int step, int least, int most) {
    return int(Clamp<std::int64_t>(std::int64_t(value) + step, least, most));
}

/// Until it is first drawn, it has the size of its layout.
Vec2 FirstSize(const ZoUif::Node& layout, Vec2 canvas) {
    // The tighter of width and height decides. On a canvas of 1280 by 720 the width would allow
    // 1256 / 439 = 2.86, but the height only 608 * 0.65 / 598 = 0.66, so the layout is taken at
    // 0.66 of its size.
    return Vec2(layout.rect.width, layout.rect.height) *
           Clamp(std::min((canvas.x - 24) / 439, (canvas.y - 112) * 0.65f / 598), 0.4f, 0.75f);
}

}  // namespace

// The position passed to the frame counts only while none is stored under its key. It moves left
// by the quick bar's width, as x is measured from the canvas's right edge.
GenieMainWindow::GenieMainWindow(ZoGenieWindow& genie, Canvas& canvas, const ZoUif::Node& layout,
                                 float quickWidth)
    : genie_(genie),
      frame_(genie, canvas, "GenieMain_re_genie", "Main", FirstSize(layout, canvas.Size()),
             {-52 - quickWidth, -26}) {
    Show(false);
}

// The window is made active before Draw is called, because Draw does nothing while it is inactive.
// Hiding therefore leaves the old elements in place until the next showing replaces them.
void GenieMainWindow::Show(bool shown) {
    frame_.Rectangle()->Owner().SetActive(shown);
    Draw();
}

// The label is made by the first page alone, so there may be none here. The text is not lost then,
// for drawing that page reads the status afresh.
void GenieMainWindow::ShowStatus() {
    if (status_) status_->SetText(genie_.Status());
}

void GenieMainWindow::Draw() {
    if (!Visible()) return;
    // Editing must end while the field still exists, since Clear below destroys it with everything
    // else.
    if (code_ && code_->Editing()) code_->StopEditing();
    // The page may fill 62% of the parent's width and 86% of its height. In a parent of 1280 by
    // 720 that allows scales of 793.6 / 991 = 0.80 and 619.2 / 928 = 0.67; the smaller one is
    // used, so the page keeps its proportions.
    const Vec2 room = UiRect::Of(*frame_.Rectangle()->Owner().Parent())->Size() * Vec2(0.62f, 0.86f) / Page;
    scale_ = Clamp(std::min(room.x, room.y), 0.3f, 1.2f);
    // The scale has to be known by now, for the helpers that place elements all multiply by it.
    frame_.Clear(Page * scale_);

    // The picture takes touches itself, so a tap between the controls lands on the window and not
    // on what lies beneath it.
    Art("GnyBack", {0, 0, Page.x, Page.y}, misc_ ? "dg_misc" : "dg_main").SetTakesTouches(true);
    // The handle ends at x = 932, short of the close button, which begins at 940.
    frame_.AddDragHandle({42, 20, 890, 68}, scale_);
    Text("GnyTitle", "QUORLEN GENIE", {378, 30, 238, 50}, Bold(25));
    Text("TabMainText", "Main", {55, 100, 330, 38}, Bold(22, TabText));
    Text("TabMiscText", "Misc", {605, 100, 330, 38}, Bold(22, TabText));
    Hit("Close", {940, 16, 51, 56}, [this] { Show(false); });
    Img("TabGlow", {misc_ ? 604.0f : 52.0f, 96, 332, 40}, {.color = {1, 0.86f, 0.45f, 0.16f}});
    // Both tabs get a button, also the one already open. The page chosen is kept while the window
    // is hidden, but it is not stored.
    for (const bool misc : {false, true})
        Hit(misc ? "TabMisc" : "TabMain", {misc ? 599.0f : 47.0f, 90, 342, 52}, [this, misc] {
            misc_ = misc;
            Draw();
        });
    misc_ ? DrawGnyMisc() : DrawGnyMain();
}

// ---- Elements

Image& GenieMainWindow::Img(std::string name, const Rect& area, const ImageStyle& style) {
    return AddImage(*frame_.Rectangle(), std::move(name), GeniePlace(area, scale_), style);
}

// A picture that can't be found is logged at each draw, and its element is still made, without a
// sprite. Callers thus always get an image to work on.
Image& GenieMainWindow::Art(std::string name, const Rect& area, const char* art) {
    const std::string path = std::string("UI/ZO/quor_genie/") + art;
    const auto sprite = WholePicture(path);
    if (!sprite) Log::Warn("ZOMOBILE_GENIE: görsel yok {}", path);
    return Img(std::move(name), area, {.sprite = sprite});
}

Label& GenieMainWindow::Text(std::string name, std::string text, const Rect& area, TextStyle style) {
    // Small scales would make texts unreadable, hence the floor of 9. At a scale of 0.67 a size of
    // 25 becomes 17, while at 0.3 a size of 15 would be 4 and is raised to 9.
    style.size = std::max(9.0f, RoundEven(style.size * scale_));
    return Outlined(
        AddLabel(*frame_.Rectangle(), std::move(name), GeniePlace(area, scale_), std::move(text), style),
        {0, 0, 0, 0.85f});
}

// The button has no look of its own, as the page's art already shows one. All but one of its state
// colours are fully transparent; the remaining one is a faint white.
void GenieMainWindow::Hit(std::string name, const Rect& area, std::function<void()> action) {
    constexpr Color clear{1, 1, 1, 0};
    AddButton(*frame_.Rectangle(), std::move(name), GeniePlace(area, scale_), {}, std::move(action))
        .SetLook(ControlColors{clear, clear, {1, 1, 1, 0.3f}, clear, clear, 0.05f});
}

// The change comes first, then the saving, then the drawing, so that both the stored settings and
// the new elements have the changed value.
void GenieMainWindow::Edit(std::string name, const Rect& area, std::function<void()> edit) {
    Hit(std::move(name), area, [this, edit = std::move(edit)] {
        edit();
        genie_.Options().SaveLocal();
        Draw();
    });
}

// The two halves meet at x + 126 and look like one switch. The flag only picks their looks: each
// half writes its own fixed state, so tapping the lit half writes the same state again instead of
// flipping it.
void GenieMainWindow::SwitchPair(const std::string& name, int column, float y, bool on,
                                 std::function<void(bool)> write) {
    const float x = Columns[column];
    const Rect left{x + 1, y, 125, 42}, right{x + 126, y, 126, 42};
    Art(name + "L", left, on ? "dg_tl_on" : "dg_tl_off");
    Art(name + "R", right, on ? "dg_tr_off" : "dg_tr_on");
    Text(name + "OnText", "On", {left.x, y, left.width, 40}, Bold(19, on ? OnText : OffText));
    Text(name + "OffText", "Off", {right.x, y, right.width, 40}, Bold(19, on ? OffText : OnText));
    Hit(name + "On", left, [write] { write(true); });
    Hit(name + "Off", right, [write] { write(false); });
}

// The action keeps the id as a view, so its text must outlive the button. An id such as "a_on" is
// sent to Click as "a_on" or "a_off", depending on the half tapped.
void GenieMainWindow::Toggle(const std::string& name, int column, float y, std::string_view id) {
    SwitchPair(name, column, y, genie_.Options().Flag(id),
               [this, id](bool on) { genie_.Click(Stem(id) + (on ? "_on" : "_off")); });
}

// ---- The first page

void GenieMainWindow::DrawGnyMain() {
    using namespace GenieSwitch;
    // Taken by reference, because the sliders below write straight into its rates.
    GenieSettings& settings = genie_.Options();
    DrawHeadings();

    // Left edges of the four slots in a row, one set for each group of skills. Their spacing
    // varies between 72 and 74, so they are listed, not computed.
    constexpr float attackX[] = {47, 120, 192, 265}, assistX[] = {359, 433, 505, 579},
                    partyX[] = {672, 746, 819, 892};
    const bool combo = genie_.ComboActive();
    // The first four slots of a group make the upper row and the others the lower one. For i = 5
    // the attack slot lies at x = attackX[1] = 120 and y = 287. There is room for eight in a
    // group; more would land on the lower row's slots.
    for (int i = 0; i < int(GenieSlot::Used); ++i) {
        const float y = i < 4 ? 213 : 287;
        SkillSlot(GenieSlot::Attack + i, {attackX[i % 4], y, 62, 62}, combo);
        SkillSlot(GenieSlot::Assist + i, {assistX[i % 4], y, 62, 62}, false);
        SkillSlot(GenieSlot::Party + i, {partyX[i % 4], y, 62, 62}, false);
    }
    if (combo) Text("ComboOn", "3 - 5 COMBO AKTİF", {47, 274, 281, 16}, Bold(15, Rgb(0xFFD640)));
    // Unlike the combo, which darkens the attack slots, a party mode that is off is told by this
    // line alone.
    if (!settings.Flag(PartySkill))
        Text("PartyOff", "PARTY MODE DISABLE", {672, 272, 281, 19}, Bold(14, Rgb(0xF2CE5C)));

    // The order must match the headings in DrawHeadings, which lie on the same grid of three
    // columns and two rows. Entry 4 is in column 1 of the second row, both here and there.
    constexpr std::string_view modes[] = {AutoAttack, Assist, PartySkill, BasicAttack, PartyLeader, Combo};
    for (int i = 0; i < 6; ++i) Toggle(Stem(modes[i]), i % 3, i < 3 ? 426 : 524, modes[i]);

    SkillSlot(GenieSlot::HpPotion, {145, 637, 59, 60}, false);
    SkillSlot(GenieSlot::MpPotion, {224, 637, 59, 60}, false);
    // The first area holds the tick, the second one takes the touch and spans most of the label
    // too, which makes it easier to hit.
    CheckBox(HpRecovery, {294, 637, 26, 26}, {290, 630, 172, 39});
    CheckBox(MpRecovery, {294, 675, 26, 26}, {290, 669, 172, 38});
    PotSlider("Hp", 713, 746, settings.hpRate);
    PotSlider("Mp", 797, 831, settings.mpRate);
    CheckBox(AutoParty, {478, 582, 24, 24}, {472, 574, 172, 40});
    CodeField();
    MonsterList();
    // Kept so that ShowStatus can change this text without drawing the page again.
    status_ = &Text("GenieStatus", genie_.Status(), {548, 780, 294, 46}, Plain(15, Corner::BottomLeft, Dim));
    Hit("Save", {542, 835, 172, 42}, [this] { genie_.SaveSettings(); });
}

void GenieMainWindow::DrawHeadings() {
    Text("HAttack", "Attack Skills", {48, 170, 280, 30}, Bold(18, HeadText));
    Text("HSelf", "Self Skills", {360, 170, 280, 30}, Bold(18, HeadText));
    Text("HParty", "Party Skills", {674, 170, 278, 30}, Bold(18, HeadText));
    constexpr const char* modes[] = {"Attack Mode", "Self Skill Mode",     "Party Skill Mode",
                                     "R Attack",    "Party Leader Target", "3 - 5 Combo"};
    // Each heading belongs to the switch with the same index in DrawGnyMain, so the two lists must
    // be reordered together.
    for (int i = 0; i < 6; ++i)
        Text("HMode" + std::to_string(i), modes[i], {Columns[i % 3], i < 3 ? 386.0f : 482.0f, 252, 31},
             Bold(20));
    Text("HPotion", "Potion Options", {165, 580, 270, 30}, Bold(19, TabText));
    Text("HAutoParty", "Auto Party", {506, 581, 138, 30}, Bold(21, Color(1), Corner::Left));
    Text("HMonList", "Monster Attack List", {568, 624, 270, 32}, Bold(19));
    Text("HUseHp", "Use HP Pot", {330, 640, 134, 22}, Plain(16));
    Text("HUseMp", "Use MP Pot", {330, 678, 134, 22}, Plain(16));
    Text("HHpPct", "HP potion percentage", {138, 716, 244, 28}, Plain(18));
    Text("HMpPct", "MP potion percentage", {138, 801, 244, 28}, Plain(18));
    Text("HSave", "Save Settings", {546, 840, 168, 32}, Bold(17, TabText));
    Text("HDelete", "Delete From List", {722, 840, 168, 32}, Bold(17, TabText));
}

void GenieMainWindow::SkillSlot(int slot, const Rect& area, bool disabled) {
    // The number is an item's id in a potion slot and a skill's id in the others. Zero means an
    // empty slot, and a skill that the catalog doesn't know is drawn without an icon.
    const std::uint32_t id = genie_.Options().CurrentSkill(slot);
    const auto* skill = id && !GenieSlot::IsPotion(slot) ? ZoSkillCatalog::TryGet(id) : nullptr;
    const auto icon = skill                       ? GenieSkillIcon(*skill)
                      : GenieSlot::IsPotion(slot) ? ZoItemIcons::Get(id)
                                                  : nullptr;
    const Rect inside{area.x + 4, area.y + 4, area.width - 8, area.height - 8};
    const std::string number = std::to_string(slot);
    if (icon) Img("GenieSlotIcon_" + number, inside, {.sprite = icon});
    if (disabled) Img("GenieSlotOff_" + number, inside, {.color = {0, 0, 0, 0.62f}});
    // A darkened slot can still be tapped, so its skill can be changed while it is disabled.
    Hit("GenieSlot_" + number, area, [this, slot] { genie_.OpenPicker(slot); });
}

// The action asks for the opposite of the state seen at drawing. The page must therefore be drawn
// anew after the flag changes, or the next tap would ask for the state it already has.
void GenieMainWindow::CheckBox(std::string_view id, const Rect& tick, const Rect& area) {
    const bool on = genie_.Options().Flag(id);
    if (on) Art(Stem(id) + "Tick", tick, "dg_tick");
    Hit(Stem(id) + "Check", area, [this, id, on] {
        genie_.Click(Stem(id) + (on ? "_off" : "_on"));
        // Comes after the click, so that the party code is synced with the flag's new state.
        if (id == GenieSwitch::AutoParty) genie_.SyncAutoParty();
    });
}

void GenieMainWindow::PotSlider(const std::string& kind, float valueY, float trackY, int& rate) {
    // The thumb is 20 wide and starts 2 inside the track, so at 0% its middle is 12 from the
    // track's left end. Each percent moves it by 1.8.
    constexpr float perPercent = 1.8f, trackWidth = 218, noughtAt = 12;
    Text(kind + "Pct", std::to_string(rate) + "%", {382, valueY, 82, 31}, Plain(22, Corner::Right));
    // Only the thumb's place is clamped. A stored rate outside 0 to 100 would leave the thumb on
    // its track, while the number shows the rate as it is.
    Art(kind + "Thumb", {194 + RoundEven(perPercent * float(Clamp(rate, 0, 100))), trackY + 2, 20, 46},
        "dg_thumb");
    auto& input =
        Img(kind + "Track", {192, trackY, trackWidth, 50}, GenieTouchArea).Owner().Add<GenieSliderInput>();
    // Undoes the thumb's placing: in the middle of the track it gives (109 - 12) / 1.8 = 54%. The
    // ends give -7 and 114, which become 0 and 100. Nothing is redrawn here, because that would
    // destroy the track under the finger.
    input.onValue = [&rate](float at) {
        rate = Clamp(RoundToInt((trackWidth * at - noughtAt) / perPercent), 0, 100);
    };
    // With the finger lifted the track may be replaced, so the number and the thumb now catch up
    // with the rate.
    input.onFinished = [this] {
        genie_.Options().SaveLocal();
        Draw();
    };
    Edit(kind + "Less", {140, trackY, 45, 50}, [&rate] { rate = Stepped(rate, -5, 0, 100); });
    Edit(kind + "More", {413, trackY, 46, 50}, [&rate] { rate = Stepped(rate, 5, 0, 100); });
}

void GenieMainWindow::CodeField() {
    // The field is not made through Text, so the scale and the least size have to be applied here
    // as well.
    TextStyle style = Bold(std::max(9.0f, RoundEven(22 * scale_)), Orange);
    style.wrap = false;
    code_ = &AddInputField(*frame_.Rectangle(), "PtCode", GeniePlace({654, 577, 258, 34}, scale_),
                           GenieTouchArea, style, {.limit = 8, .kind = InputKind::Digits}, "PT KODU");
    // The stored code is filled in before the listener is added, so that it is not taken for an
    // edit by the player.
    code_->SetTextQuietly(genie_.Options().partyCode);
    code_->Listen(code_->OnEnded, [this](const std::string& text) {
        genie_.Options().partyCode = Trimmed(text);
        genie_.Options().SaveLocal();
        genie_.SyncAutoParty();
    });
}

void GenieMainWindow::MonsterList() {
    GenieMonsterList& list = genie_.Options().monsters;
    // The small view is drawn again as well as this window. It captures nothing but this, so the
    // actions below can keep copies of it.
    auto changed = [this] {
        genie_.Options().SaveLocal();
        genie_.DrawSmall();
        Draw();
    };
    Hit("TAdd", {855, 621, 39, 35}, [this, &list, changed] {
        const TargetSelector* selector = TargetSelector::Current();
        // Without a selector the list is given null. The outcome's status is shown either way, but
        // saving and drawing wait for a real change.
        const auto outcome = list.AddTargetFilter(selector ? selector->CurrentNetworkTarget() : nullptr);
        genie_.SetStatus(outcome.status);
        if (outcome.changed) changed();
    });
    // Moves down only for rows that are on, so no gaps appear. With filters 0 and 2 on, they stand
    // at 666 and 700, yet names, selection and deletion go by the filter's index, not by its place
    // on the screen.
    float y = 666;
    for (int i = 0; i < GenieMonsterList::Most; ++i) {
        const GenieTargetFilter& row = list.targetFilters[std::size_t(i)];
        if (!row.On) continue;
        const std::string number = std::to_string(i);
        if (i == selectedFilter_)
            Img("TSel" + number, {544, y, 300, 32}, {.color = {0.2f, 0.55f, 0.6f, 0.45f}});
        Text("TName" + number, row.Name, {554, y, 288, 32}, Plain(19));
        Hit("TRow" + number, {544, y, 300, 32}, [this, i] {
            selectedFilter_ = i;
            Draw();
        });
        y += 34;
    }
    Hit("Delete", {722, 835, 170, 42}, [this, &list, changed] {
        CanvasInput::HearOnce();
        if (!list.DeleteFilter(selectedFilter_)) return genie_.SetStatus("Liste boş");
        // The index may mean another filter or none after a deletion, so the selection is dropped
        // before the page is drawn.
        selectedFilter_ = -1;
        changed();
    });
}

// ---- The second page

void GenieMainWindow::DrawGnyMisc() {
    constexpr float headY = 180, pairY = headY + 44;
    Head("Hold Position", 0, headY);
    Toggle("Hold Position", 0, pairY, GenieSwitch::HoldPosition);
    Head("Area Ring", 1, headY);
    // The ring's state is not a flag of the settings but its own, so Toggle can't serve it. This
    // action switches it, then saves and redraws by itself; the area is previewed only when the
    // ring is turned on.
    SwitchPair("Area Ring", 1, pairY, ZoGenieAreaRing::SwitchedOn(), [this](bool on) {
        ZoGenieAreaRing::Switch(on);
        if (on) genie_.PreviewArea();
        genie_.Options().SaveLocal();
        Draw();
    });
    Head("Return To Center", 2, headY);
    Toggle("Return To Center", 2, pairY, GenieSwitch::ReturnHome);

    GenieSettings& settings = genie_.Options();
    // The four numbers are the step, the least, the most and whether a change previews the area.
    // The party rate has nothing to show on the ground, so it goes without.
    MiscStepper("Attack Range", 0, settings.attackRange, " m", {1, 1, 100, true});
    MiscStepper("Area Range", 1, settings.actionRange, " m", {5, 5, 200, true});
    MiscStepper("Party Heal %", 2, settings.recoveryRate, "%", {5, 10, 95, false});
    Text("MiscInfo", MiscInfo, {72, 460, 850, 440}, Plain(19, Corner::TopLeft));
}

// The title also begins the names of the elements, so two headings with the same title would share
// names.
void GenieMainWindow::Head(const std::string& title, int column, float y) {
    Art(title + "Head", {Columns[column] - 1, y, 255, 34}, "dg_header");
    Text(title + "Text", title, {Columns[column], y, 252, 34}, Bold(20));
}

// The value is kept by reference in the buttons' actions and must outlive them; it may not be a
// caller's local variable.
void GenieMainWindow::MiscStepper(const std::string& title, int column, int& value, const char* unit,
                                  Steps steps) {
    constexpr float y = 310;
    const float x = Columns[column];
    Head(title, column, y);
    Art(title + "Less", {x + 10, y + 42, 45, 50}, "dg_arrow_l");
    Art(title + "More", {x + 196, y + 42, 46, 50}, "dg_arrow_r");
    Text(title + "Val", std::to_string(value) + unit, {x + 56, y + 42, 140, 50}, Bold(24, Body));
    // Makes the action for one direction. This outer function is used only before MiscStepper
    // returns, so it may capture everything by reference; the inner one lives on in the button and
    // copies the steps and the sign.
    auto change = [&](int sign) {
        return [this, &value, steps, sign] {
            value = Stepped(value, sign * steps.step, steps.least, steps.most);
            // Runs after the value has changed, so the preview can show the new range. Edit then
            // saves and redraws.
            if (steps.previews) genie_.PreviewArea();
        };
    };
    // The touch areas reach some pixels beyond the arrows on each side, as these are small for a
    // finger.
    Edit(title + "-", {x + 4, y + 38, 57, 58}, change(-1));
    Edit(title + "+", {x + 190, y + 38, 58, 58}, change(1));
}

}  // namespace ZoMobile
