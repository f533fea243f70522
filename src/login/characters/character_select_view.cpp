/*
 * Shows the character selection panel. SetSlots and SetBusy store what the owner hands over, and
 * Refresh turns it into texts and usable buttons. The arrows only call the owner's actions, so the
 * highlight moves when the owner calls SetSlots again.
 */
#include "login/characters/character_select_view.h"

#include <algorithm>

#include "base/text.h"
#include "catalogs/character_class.h"
#include "content/client_profile.h"
#include "engine/canvas/effects.h"
#include "engine/canvas/elements.h"
#include "ui/layout/layout_view.h"

namespace ZoMobile {

// A blank id counts as free even if the slot is not marked empty, so such a slot cannot be started
// but does allow creating.
static bool IsFree(const CharacterSlot& slot) { return slot.IsEmpty || IsBlank(slot.CharId); }

ZoCharacterSelectUifView::ZoCharacterSelectUifView(Actions actions)
    : canvas_(&Canvas::Make("Classic1098CharacterSelect", 11, {.reference = {1024, 768}})) {
    try {
        // Held in a variable so that it lasts until the layout is built; it ends with the try
        // block.
        const auto classic = ZoClientProfile::ClassicUi();
        view_ = std::make_unique<LayoutView>("UI/ZO/co_CharacterSelect_us", *canvas_);
    } catch (...) {
        canvas_->Owner().Destroy();
        throw;
    }
    UiRect& layout = view_->Root();
    layout.SetPlace(Place::At(Corner::Bottom, {0, 0}, layout.Size()));

    view_->Click("btn_left", std::move(actions.left));
    view_->Click("btn_right", std::move(actions.right));
    view_->Click("btn_create", std::move(actions.create));
    view_->Click("btn_start", std::move(actions.start));
    view_->Click("btn_delete", [this] { SetStatus("Karakter silme henüz mevcut değil"); });
    // Copied here because the next line moves the same action away.
    view_->Click("btn_back", actions.back);
    view_->Click("btn_exit", std::move(actions.back));

    // Reports of several lines grow upwards, on a ground of their own.
    ground_ =
        &AddImage(*canvas_, "StatusGround", Place::At(Corner::Bottom, {0, layout.Height() + 4}, {0, 0}));
    status_ = &AddLabel(*canvas_, "Status", Place::At(Corner::Bottom, {0, layout.Height() + 6}, {900, 28}),
                        "", {.size = 15, .color = Rgb(0xFFDC78), .align = Corner::Bottom});
    status_->Owner().Add<Outline>().Set({0, 0, 0, 0.9f}, {1, -1});
    Refresh();
    Show(false);
}

ZoCharacterSelectUifView::~ZoCharacterSelectUifView() {
    // The layout goes before the canvas it was built on.
    view_ = nullptr;
    if (canvas_) canvas_->Owner().Destroy();
}

void ZoCharacterSelectUifView::Show(bool shown) { canvas_->Owner().SetActive(shown); }

void ZoCharacterSelectUifView::SetSlots(const std::vector<CharacterSlot>& slots, int highlighted) {
    slots_ = slots;
    // An index outside the list becomes -1, which Selected relies on before it reads slots_.
    selected_ = highlighted >= 0 && highlighted < int(slots.size()) ? highlighted : -1;
    Refresh();
}

void ZoCharacterSelectUifView::SetBusy(bool busy, bool mayGoBack) {
    if (busy == busy_ && mayGoBack == mayGoBack_) return;
    busy_ = busy;
    mayGoBack_ = mayGoBack;
    Refresh();
}

void ZoCharacterSelectUifView::SetStatus(const std::string& status) {
    status_->SetText(status);
    // A line break marks a report; for a single line the ground is fully transparent.
    const bool report = status.find('\n') != std::string::npos;
    ground_->SetColor({0, 0, 0, report ? 0.55f : 0});
    // Measured after the new text is set. A text of 300 by 40 gets a ground of 324 by 48.
    ground_->Rectangle().SetSize({status_->PreferredWidth() + 24, status_->PreferredHeight() + 8});
}

// Null when nothing is highlighted or the slot is free. The pointer leads into slots_, so it must
// not be kept past the next SetSlots.
const CharacterSlot* ZoCharacterSelectUifView::Selected() const {
    return selected_ >= 0 && !IsFree(slots_[std::size_t(selected_)]) ? &slots_[std::size_t(selected_)]
                                                                     : nullptr;
}

void ZoCharacterSelectUifView::Refresh() {
    const CharacterSlot* shown = Selected();
    view_->Text("str_id", shown ? shown->CharId : "");
    view_->Text("str_lev", shown ? std::to_string(shown->Level) : "");
    view_->Text("str_job", shown ? CharacterClassInfo::Name(shown->Class) : "");

    view_->Enable("btn_start", !busy_ && shown);
    view_->Enable("btn_delete", !busy_ && shown);
    // With no slots at all any_of is false, so creating is off until a list with a free slot
    // arrives.
    view_->Enable("btn_create", !busy_ && std::any_of(slots_.begin(), slots_.end(), IsFree));
    for (const char* arrow : {"btn_left", "btn_right"}) view_->Enable(arrow, !busy_ && slots_.size() > 1);
    // Going back depends on mayGoBack_ alone, so it can stay possible while busy.
    for (const char* back : {"btn_back", "btn_exit"}) view_->Enable(back, mayGoBack_);
}

}  // namespace ZoMobile
