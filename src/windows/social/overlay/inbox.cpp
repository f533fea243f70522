/*
 * Shows waiting conversations as a pool of clickable rows in a scroll list and decides where that
 * list stands. Show fills the rows, then runs Blink for their faces and Settle for columns and
 * place. Blink and Settle return at once while the root is hidden, so Show has to set its active
 * state before it calls them. Settle either docks the list above the information box or leaves it
 * free, in one column, where the player put it.
 */
#include "windows/social/overlay/inbox.h"

#include <cmath>

#include "base/numbers.h"
#include "base/settings.h"
#include "ui/hud_place.h"
#include "ui/information/information_box.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/drag_handle.h"
#include "windows/social/hub/view.h"
#include "windows/social/overlay/overlay_look.h"

namespace ZoMobile {

using namespace OverlayLook;
using namespace WhisperArt;

namespace {

// Unscaled sizes: at scale 1 the rows repeat every 190 across and every 33 down.
constexpr float RowWidth = 189, RowHeight = 32, Gap = 1;

Place StoredPlace(Vec2 size) {
    return Place::At(Corner::TopLeft,
                     {Settings::GetFloat("ZO.PM.X", 16), Settings::GetFloat("ZO.PM.Y", -120)}, size);
}

}  // namespace

PmInbox::PmInbox(Canvas& canvas, float scale, std::function<void(const std::string&)> open)
    : scale_(scale), open_(std::move(open)) {
    const ZoUif::Node layout = Open(RowLayout);
    normalFrames_ = HeaderFrames(layout.Find("base_normal"));
    onFrames_ = HeaderFrames(layout.Find("base_on"));
    openSprite_ = SpriteOf(Child(layout.Find("btn_open"), 0));
    root_ = &AddElement(canvas, "PmInbox", StoredPlace(Vec2(RowWidth, RowHeight) * scale));
    RaiseAbove(*root_, ZoUiCanvas::Hotbar);
    StandOnHud(*root_, HudPlace::Whispers, "ZO.PM.X");
    list_ = &AddScrollView(*root_, "ACS_re_whisper_close_list", Place::Fill());
}

// The click handlers of the rows hold this inbox, so the elements must go with it.
PmInbox::~PmInbox() {
    if (root_) root_->Owner().Destroy();
}

PmInbox::Row PmInbox::MakeRow(std::size_t index) {
    auto at = [this](float x, float y, float width, float height) {
        return Place::TopLeft(Vec2(x, y) * scale_, Vec2(width, height) * scale_);
    };
    // Catches the index and not a Row, because rows_ may move its rows when it grows. The name is
    // read at the click, since Show reuses a row for other conversations.
    auto open = [this, index] { open_(std::string(rows_[index].name->Text())); };
    Button& face = AddButton(*list_->Content(), "", at(0, 0, RowWidth, RowHeight), {}, open);
    face.Owner().Add<SocialDragHandle>().Panel = root_;
    const float size = RoundEven(11 * scale_);
    Row row{
        .face = face.Owner().Get<Image>(),
        .symbol = &AddImage(face, "RankSymbol", at(6, 6, 20, 19), {.keepAspect = true}),
        .name = &AddLabel(face, "Name", at(28, 6, 117, 20), "", Text(size, Corner::Left)),
        .count = &AddLabel(face, "Count", at(141, 6, 22, 20), "", Text(size, Corner::Center, Rgb(0xFFE678)))};
    AddPush(face, "btn_open", at(160, 3, 24, 24), openSprite_ ? "" : "+", open, openSprite_);
    return row;
}

// Rows are added when needed and never removed; those beyond the entries are only switched off.
void PmInbox::Show(const std::vector<Entry>& entries, bool lit) {
    while (rows_.size() < entries.size()) rows_.push_back(MakeRow(rows_.size()));
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        Row& row = rows_[i];
        row.face->Owner().SetActive(i < entries.size());
        if (i >= entries.size()) continue;
        const auto [conversation, count] = entries[i];
        const std::uint8_t rank = conversation->ShownRank();
        row.frame = PartnerRank::FrameIndex(rank);
        row.unread = count >= 1;
        row.face->Owner().SetName("ACS_re_whisper_close_" + conversation->Name);
        // The click handler passes on this label's text, so it has to be the bare name.
        row.name->SetText(conversation->Name);
        row.name->SetColor(conversation->NameColor());
        row.count->SetText(row.unread ? std::to_string(count) : "");
        row.symbol->SetSprite(PartnerRank::Symbol(rank));
        row.symbol->SetEnabled(bool(row.symbol->GetSprite()));
    }
    shown_ = static_cast<int>(entries.size());
    root_->Owner().SetActive(!entries.empty());
    Blink(lit);
    Settle();
}

void PmInbox::Blink(bool lit) {
    if (!root_->Owner().Active()) return;
    for (const Row& row : rows_) {
        // Without a lit sprite for this frame the row keeps its normal face instead of going
        // blank.
        const bool on = lit && row.unread && onFrames_[row.frame];
        row.face->SetStyle(
            Face((on ? onFrames_ : normalFrames_)[row.frame], Rgb(0x1F1B1D, 250 / 255.0f), true));
    }
}

// Rounds up to whole lines: 5 rows in 2 columns give (5 + 1) / 2 = 3 lines, 99 high at scale 1.
float PmInbox::HeightIn(int columns) const {
    return (RowHeight + Gap) * scale_ * static_cast<float>((shown_ + columns - 1) / columns);
}

void PmInbox::LayOut(int columns) {
    const Vec2 step = Vec2(RowWidth + Gap, RowHeight + Gap) * scale_;
    // Row 3 in 2 columns lands at (1, -1): second column, second line, as y falls downwards.
    for (int i = 0; i < shown_; ++i)
        rows_[static_cast<std::size_t>(i)].face->Rectangle().SetPosition(Vec2(i % columns, -(i / columns)) *
                                                                         step);
    list_->SetContentHeight(HeightIn(columns));
    root_->SetSize({step.x * static_cast<float>(columns),
                    std::min(0.4f * UiRect::Of(*root_->Owner().Parent())->Height(), HeightIn(columns))});
}

void PmInbox::Settle() {
    constexpr float Above = 4;
    if (!root_->Owner().Active()) return;
    const UiRect* box = SocialHubView::Available() ? ZoInformationBox::VisibleArea() : nullptr;
    const bool wasDocked = std::exchange(docked_, box != nullptr);
    // A docked position counts from the middle of the screen, and would mean another place at the next start.
    for (const Row& row : rows_)
        row.face->Owner().Get<SocialDragHandle>()->PreferenceKey = docked_ ? "" : "ZO.PM";
    // The stored place is fetched only on leaving the dock; at other times a free list stays where
    // it was dragged and is merely clamped.
    if (!box) {
        LayOut(1);
        if (wasDocked) root_->SetPlace(StoredPlace(root_->Size()));
        return SocialDragHandle::Clamp(root_.Get());
    }
    const Canvas& canvas = root_->InCanvas()->Root();
    const Rect area = canvas.Rectangle().AreaOf(*box);
    const Vec2 corner = area.Max() + Vec2(0, Above);
    // Several rows would meet the stick. They do not ask for the hotbar, which makes way for them.
    const UiRect* stick = SeenOnHud(canvas, HudPlace::Stick);
    const Rect beside = stick ? canvas.Rectangle().AreaOf(*stick) : Rect();
    const float width = (RowWidth + Gap) * scale_;
    int columns = Clamp(static_cast<int>((corner.x - canvas.SafeArea().x) / width), 1, shown_);
    // Drops columns while the list would reach above the stick's lower edge and left past its
    // right edge, with a quarter column of overlap allowed. With columns 190 wide, a corner at 600
    // and the stick ending at 200, three reach 77.5 and two 267.5, so two remain. Fewer columns
    // make the list taller, hence the height is worked out anew each time.
    while (columns > 1 && corner.y + HeightIn(columns) > beside.y &&
           corner.x - width * (static_cast<float>(columns) - 0.25f) < beside.Max().x)
        --columns;
    LayOut(columns);
    // Placed again only when just docked or when the box has moved.
    const Vec2 position = corner - canvas.Rectangle().Area().Center();
    // From there it may have stepped aside.
    if (std::exchange(dockedAt_, position) != position || !wasDocked)
        root_->SetPlace({.pivot = Corner::BottomRight, .position = position, .size = root_->Size()});
}

}  // namespace ZoMobile
