/*
 * Builds the tools of the hotbar's edit mode and carries out what they ask of slots and buttons.
 * One selection steers them: editedControl_ names a chosen button, and while it is empty
 * editedSlot_ is the index of a chosen slot on the shown page, or -1. Slots are changed in the
 * page held in memory, which is then written to the settings, while the places and sizes of
 * buttons go through HotbarPages by name. Arrow taps, resizing and finished drags meet in Move,
 * which turns a place as seen into the one that is kept.
 */
#include <fmt/format.h>

#include <algorithm>

#include "base/numbers.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/taskbar.h"
#include "windows/hotbar/hotbar.h"

// Arranging the hotbar: while it is edited, taps choose and drags move. Every change is saved at once.

namespace ZoMobile {

namespace {

using ZoCombatSkillRules::ClassLine;
using ZoCombatSkillRules::Repeated;

/// What the user reads about a skill that can be left repeating.
struct RepeatWords {
    // AddRepeated shows missing when there is no such skill to cast, twice when the shown page
    // already has such a slot, and added once the slot is in.
    const char *button, *missing, *twice, *added;
    const char* control;
    // The longer CRY ECHO caption alone replaces these, with 180 and 100.
    float x = 170, width = 80;
};
// The default also catches None, so a caller must rule that out first, as BuildEditing does.
constexpr RepeatWords WordsOf(Repeated kind) {
    switch (kind) {
        case Repeated::Minor:
            return {"MİNÖR", "Minor Healing skilli açık değil.", "Bu sayfada zaten minör slotu var.",
                    "Minör slotu eklendi; bastığında seri minör başlar, tekrar basınca durur.", "AddMinor"};
        case Repeated::Sorvel:
            return {"SORVEL", "Sorvel skilli açık değil.", "Bu sayfada zaten oto Sorvel slotu var.",
                    "Oto Sorvel slotu eklendi; basınca seri Sorvel başlar, tekrar basınca ya da başka skill "
                    "kullanınca durur.",
                    "AddSorvel"};
        default:
            return {"CRY ECHO",
                    "Cry Echo skilli açık değil.",
                    "Bu sayfada zaten oto Cry Echo slotu var.",
                    "Oto Cry Echo slotu eklendi; basınca seri Cry Echo başlar, tekrar basınca durur.",
                    "AddCry",
                    180,
                    100};
    }
}

Repeated RepeatedOf(ClassLine line) {
    return line == ClassLine::Rogue     ? Repeated::Minor
           : line == ClassLine::Priest  ? Repeated::Sorvel
           : line == ClassLine::Warrior ? Repeated::CryEcho
                                        : Repeated::None;
}

// Both lists are indexed by HotbarSlot::shape, so their order and length must agree with the
// modulo in ChangeShape and the limits in HotbarPages::Read.
constexpr const char* ShapeButtons[] = {"YUVARLAK", "KÖŞELİ", "KARE"};
constexpr const char* ShapeNames[] = {"yuvarlak", "köşeleri yuvarlatılmış", "kare"};

}  // namespace

void ZoHotbar::BuildEditing() {
    if (!editing_) return;
    const HotbarSlot* slot = Slot(editedSlot_);
    // Place works out stand_.editing, which shifts all these tools together when something open
    // would cover them.
    auto at = [this](float x, float y) { return Vec2(x, y) + stand_.editing; };
    AddTextControl("AddSlot", "+ SLOT", at(-155, 205), 78,
                   [this] { AddSlot({}, "Yeni slot eklendi; sürükleyerek konumunu ayarla."); });
    AddTextControl("RemoveSlot", "SİL", at(-70, 205), 65, [this] { RemoveSlot(); });
    AddTextControl("ResizeMinus", "−", at(0, 205), 40, [this] { Resize(-8); });
    AddControlLabel("SizeLabel", SizeLabel(), 10, at(58, 205), {48, 26});
    AddTextControl("ResizePlus", "+", at(115, 205), 40, [this] { Resize(8); });
    // In units of the bar, where y grows upwards.
    constexpr float step = 12;
    AddTextControl("NudgeLeft", "←", at(-215, 250), 40, [this] { Nudge({-step, 0}); });
    AddTextControl("NudgeUp", "↑", at(-165, 250), 40, [this] { Nudge({0, step}); });
    AddTextControl("NudgeDown", "↓", at(-115, 250), 40, [this] { Nudge({0, -step}); });
    AddTextControl("NudgeRight", "→", at(-65, 250), 40, [this] { Nudge({step, 0}); });
    // The caption names the shape the slot has now, not the one a tap brings.
    AddTextControl("Shape", slot ? ShapeButtons[slot->shape] : "ŞEKİL", at(55, 250), 110,
                   [this] { ChangeShape(); });
    // Without self info the class is unknown, and the button for repeating is left out.
    const bool known = Session() && Session()->Self().HasSelfInfo();
    const Repeated kind =
        known ? RepeatedOf(ZoCombatSkillRules::LineOf(Session()->Self().SelfInfo().ClassId)) : Repeated::None;
    if (kind == Repeated::None) return;
    const RepeatWords words = WordsOf(kind);
    AddTextControl(words.control, words.button, at(words.x, 250), words.width,
                   [this, kind] { AddRepeated(kind); });
}

void ZoHotbar::ToggleEditing() {
    editing_ = !editing_;
    editedControl_.clear();
    // The first slot is chosen on entering, so the tools have something to work on at once; an
    // empty page leaves -1.
    editedSlot_ = editing_ && !pages_.Shown().empty() ? 0 : -1;
    Redraw();
    ZoTaskbar::Notify(editing_
                          ? "Düzen: Hedef, Saldır veya skill yuvasını seç; +/− ile boyutlandır, sürükleyerek "
                            "taşı."
                          : "Bar düzeni kaydedildi.");
}

// ---- Slots

void ZoHotbar::AddSlot(HotbarSlot slot, const char* notice) {
    auto& slots = pages_.Shown();
    editedControl_.clear();
    if (pages_.Character().empty()) return;
    if (int(slots.size()) >= HotbarPages::MostSlots)
        return ZoTaskbar::Notify(
            fmt::format("Bu sayfada en fazla {} slot olabilir.", HotbarPages::MostSlots));
    // This points into the vector, so size and shape are copied before push_back, which may move
    // the slots. With a round slot of 96 chosen the new one is round and 96 wide; with none it is
    // square and 80.
    const HotbarSlot* like = Slot(editedSlot_);
    slot.size = like ? like->size : HotbarPages::GridSize;
    slot.shape = like ? like->shape : HotbarPages::GridShape;
    // Asked before the slot is added, or its own default position would count as taken.
    slot.position = pages_.FreePosition();
    slots.push_back(slot);
    editedSlot_ = int(slots.size()) - 1;
    pages_.Save();
    Redraw();
    ZoTaskbar::Notify(notice);
}

void ZoHotbar::AddRepeated(Repeated kind) {
    const Skill* skill = casting_ ? casting_->Repeats().SkillOf(kind) : nullptr;
    const RepeatWords words = WordsOf(kind);
    const auto& slots = pages_.Shown();
    if (!skill) return ZoTaskbar::Notify(words.missing);
    // Only the shown page is searched, so every page may have one slot of the kind.
    if (std::any_of(slots.begin(), slots.end(), [kind](const auto& slot) { return slot.repeated == kind; }))
        return ZoTaskbar::Notify(words.twice);
    AddSlot({.skill = skill->Id, .repeated = kind}, words.added);
}

void ZoHotbar::RemoveSlot() {
    CanvasInput::HearOnce();
    // Must come before the erase, since an index of -1 would point in front of the first slot.
    if (!Slot(editedSlot_)) return ZoTaskbar::Notify("Önce kaldırılacak slotu seç.");
    auto& slots = pages_.Shown();
    slots.erase(slots.begin() + editedSlot_);
    // The same index now means the slot that followed. With the last of six removed, min(5, 4)
    // chooses the new last one; with the only slot removed, min(0, -1) leaves none chosen.
    editedSlot_ = std::min(editedSlot_, int(slots.size()) - 1);
    pages_.Save();
    Redraw();
    ZoTaskbar::Notify("Slot kaldırıldı.");
}

void ZoHotbar::ChangeShape() {
    HotbarSlot* slot = Slot(editedSlot_);
    if (!slot) return ZoTaskbar::Notify("Önce şekli değişecek slotu seç.");
    slot->shape = (slot->shape + 1) % 3;
    pages_.Save();
    Redraw();
    ZoTaskbar::Notify(std::string("Slot şekli: ") + ShapeNames[slot->shape]);
}

// ---- Slots and buttons

void ZoHotbar::SelectControl(const std::string& control) {
    // A button and a slot are not chosen together: this drops the slot, and Move drops the button
    // when it places a slot.
    editedControl_ = control;
    editedSlot_ = -1;
    Redraw();
}

void ZoHotbar::Resize(float by) {
    HotbarSlot* slot = Slot(editedSlot_);
    if (!editedControl_.empty()) {
        if (pages_.Character().empty()) return;
        // SaveControlSize limits the sum, so at either end of the range a further tap changes
        // nothing.
        pages_.SaveControlSize(editedControl_, pages_.ControlSize(editedControl_) + by);
    } else if (slot) {
        // Changed in memory only; the Nudge below leads to Move, which saves the page and redraws.
        // From 108 a tap on plus gives 112, not 116.
        slot->size = Clamp(slot->size + by, HotbarPages::SmallestSlot, HotbarPages::LargestSlot);
    } else {
        return ZoTaskbar::Notify("Önce boyutu değişecek slotu seç.");
    }
    Nudge(Vec2(0));  // a larger one may reach over the edge
}

void ZoHotbar::Nudge(Vec2 by) {
    const HotbarSlot* slot = Slot(editedSlot_);
    if (!editedControl_.empty()) {
        const SceneObject* button = panel_->Owner().Child(editedControl_);
        // The button on the panel already stands where it is seen. Index -1 makes Move go by the
        // name.
        if (button) Move(-1, editedControl_, UiRect::Of(*button)->Position() + by);
    } else if (slot) {
        // The kept position refers to the bar at home, so it is turned into the seen one before
        // the push is added.
        Move(editedSlot_, "", Seen(slot->position, slot->size) + by);
    } else {
        ZoTaskbar::Notify("Önce konumu değişecek slotu seç.");
    }
}

/// An element was dragged or pushed there.
void ZoHotbar::Move(int index, const std::string& control, Vec2 position) {
    // A drag can end after editing was switched off; its place is then not saved.
    if (!editing_) return;
    if (HotbarSlot* slot = Slot(index)) {
        // Within works on the place as seen, so it comes before Kept turns that into the place at
        // home.
        slot->position = Kept(Within(position, slot->size));
        editedControl_.clear();
        editedSlot_ = index;
        pages_.Save();
    } else if (!control.empty()) {
        // Other buttons have no stored size to hold within the edges, so their place goes to Kept
        // as it is.
        const bool resizable = HotbarPages::Resizable(control);
        pages_.SaveControlPosition(
            control, Kept(resizable ? Within(position, pages_.ControlSize(control)) : position));
        if (resizable) SelectControl(control);
    }
    Redraw();
}

// A button gives two lines, such as SALDIR above 132; a slot gives its number alone, and BOY
// stands there when nothing is chosen.
std::string ZoHotbar::SizeLabel() {
    if (!editedControl_.empty())
        return (editedControl_ == "AutoTarget" ? "HEDEF\n" : "SALDIR\n") +
               std::to_string(RoundToInt(pages_.ControlSize(editedControl_)));
    const HotbarSlot* slot = Slot(editedSlot_);
    return slot ? std::to_string(RoundToInt(slot->size)) : "BOY";
}

}  // namespace ZoMobile
