/*
 * Draws a column of bars in the upper right corner from the session's premiums and event notes,
 * with a list beside it for switching premium. Session events, taps and a 30-second timer lead to
 * Refresh, which makes the scene objects when first needed and stacks the bars downwards, handing
 * a running top from step to step. The final top becomes listHeight_, from which ApplyViewport
 * works out how much fits on the screen. The premium, the clan and the notes share one text box,
 * content_, so open_ and openNote_ exclude each other.
 */
#include "windows/merchants/premium/premium_bar.h"

#include <algorithm>

#include "autohunt/genie_window.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "base/text.h"
#include "content/content_resources.h"
#include "core/client_instance.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/effects.h"
#include "engine/canvas/safe_area.h"
#include "session/events/schedule.h"
#include "session/merchants/premium.h"
#include "session/session.h"
#include "ui/hud_place.h"
#include "ui/information/information_box.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "windows/merchants/premium/premium_texts.h"

namespace ZoMobile {

namespace {

constexpr float Width = 169, RowHeight = 23;
constexpr const char *ClanTitle = "CLAN PREMIUM", *CapeTitle = "Cape Bonus",
                     *FoldKey = "ZO.Titles.CapeFolded";
constexpr std::uint32_t Yellow = 0xFFFF00, Red = 0xFF3B3B;

bool IsType(std::uint8_t type) { return type >= 1 && type <= 12; }

Label& AddText(Parent parent, const Place& place, TextStyle style) {
    style.bold = true;
    Label& label = AddLabel(parent, "Text", place, "", style);
    label.Owner().Add<Outline>().Set({0, 0, 0, 0.8f}, {1, -1});
    return label;
}

Label& AddTextBox(Parent parent, const char* name, const Place& place, Color back, Color text) {
    Image& box = AddImage(parent, name, place, {.color = back});
    box.Owner().SetActive(false);
    return AddText(box, Place::Fill(5, 4, 5, 4), {.size = 11, .color = text, .align = Corner::TopLeft});
}

SceneObject& BoxOf(const Label& text) { return *text.Owner().Parent(); }

}  // namespace

void ZoPremiumBar::Bind(TarrowOnlineSession& session) {
    Listen(session.Premium().OnPremiumChanged, [this] { Refresh(); });
    Listen(session.Schedule().OnEventNotesChanged, [this] { Refresh(); });
    Listen(session.Premium().OnPremiumSwitchResult, [&session](bool ok) {
        if (!ok) return ZoInformationBox::Write("Premium değiştirilemedi. Tekrar dene.", Red);
        ZoInformationBox::Write(std::string(Trimmed(PremiumText::Label(session.Premium().PremiumInUse()))) +
                                    " servisi uygulandı.",
                                Yellow);
    });
    // Forgets the note unfolded under the former session and draws the new one at once, without
    // waiting for an event.
    Unbind();
}

void ZoPremiumBar::Unbind() {
    openNote_.reset();
    Refresh();
}

void ZoPremiumBar::OnDestroyed() {
    // The column hangs on the canvas root rather than on this object, so it has to be destroyed
    // separately.
    if (column_) column_->Owner().Destroy();
}

// ---- Building

void ZoPremiumBar::Bar::Put(float top) const { UiRect::Of(face->Owner())->SetPosition({0, -top}); }

ZoPremiumBar::Bar ZoPremiumBar::MakeBar(Parent parent, std::string name, const Look& look, float size,
                                        std::function<void()> tap) {
    Button& button =
        AddButton(parent, std::move(name), Place::TopLeft(0, 0, Width, RowHeight),
                  {.sprite = look.normal, .color = look.normal ? Color(1) : look.plain}, std::move(tap));
    button.SetLook(ControlSprites{.pressed = look.down});
    return {button.Owner().Get<Image>(),
            &AddText(button, Place::Fill(4, 0, 4, 0), {.size = size, .wrap = false, .fits = true})};
}

ZoPremiumBar::Note ZoPremiumBar::MakeNote(std::size_t index) {
    const Bar bar =
        MakeBar(*scroll_->Content(), "re_EventNotice" + std::to_string(index), noteLook_, 12, [this, index] {
            // The title is read at the moment of the tap, because ShowNotes reuses the row for
            // whatever note comes at this index. The index is captured, not a reference, since
            // notes_ may move its elements as it grows.
            if (const std::string& title = notes_[index].label->Text(); !title.empty()) Unfold(title);
        });
    Button& fold = AddButton(*bar.face, "btn_fold", Place::At(Corner::Right, {-4, 0}, Vec2(17)),
                             {.color = Rgb(0x2896BE, 0.96f)}, [this] {
                                 Settings::SetInt(FoldKey, capeFolded_ = !capeFolded_);
                                 Refresh();
                             });
    fold.Target()->SetTouchMargin(4);
    AddText(fold, Place::Fill(), {.size = 14});
    return {bar, &fold};
}

bool ZoPremiumBar::Build() {
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) return false;
    capeFolded_ = Settings::GetInt(FoldKey) != 0;
    const auto bars = ZoContentResources::Load<Texture>("UI/ZO/ak_channelpremium_bars");
    auto look = [&](float top, std::uint32_t plain) {
        auto cut = [&](float at) {
            // The offset counts from the top of the texture, the sprite rectangle from the bottom.
            // In a texture 256 high, the strip at 1 gets y = 256 - 1 - 23 = 232.
            return bars ? Sprite::Make(bars, {1, bars->Size().y - at - RowHeight, Width, RowHeight})
                        : nullptr;
        };
        return Look{cut(top), cut(top + RowHeight + 1), Rgb(plain, 0.92f)};
    };
    const Look green = look(1, 0x465C1E);
    noteLook_ = look(100, 0x145A64);

    column_ =
        &AddElement(canvas->Root(), "ZoPremiumBar", Place::At(Corner::TopRight, {0, 0}, {Width, RowHeight}));
    RaiseAbove(*column_, 1);
    scroll_ = &AddScrollView(*column_, "TitleViewport", Place::Fill(), {.wheelStep = 12});
    UiRect& list = *scroll_->Content();
    list.Owner().SetName("TitleList");
    StandOnHud(scroll_->Rectangle(), HudPlace::PremiumBar);
    premium_ = MakeBar(list, "btn_premium", green, 12, [this] { SetOpen(!open_); });
    clan_ = MakeBar(list, "btn_clan_premium", look(201, 0xB07000), 12, [this] { Unfold(ClanTitle); });
    clan_.label->SetText(ClanTitle);
    content_ = &AddTextBox(list, "co_EventContent", Place::TopLeft(0, 0, Width, 60),
                           {0.04f, 0.06f, 0.1f, 0.88f}, Color(1));
    // A child of the column and not of the list, so it does not scroll along. 171 is the width and
    // a gap of 2; 138 is six rows of 23.
    switchBox_ = &AddElement(*column_, "EventSwitch", Place::TopLeft(-171, 0, Width, 138));
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        rows_[i] = {MakeBar(*switchBox_, "row" + std::to_string(i), green, 11, [this, i] { Pick(i); })};
        rows_[i].Put(RowHeight * float(i));
    }
    tip_ = &AddTextBox(*column_, "Tip", Place::TopLeft(-342, 0, Width, 138), {0, 0, 0, 0.82f}, Rgb(0xFFF0B4));
    return true;
}

// ---- What it shows

int ZoPremiumBar::HoursLeft(int hours) const {
    // The time since the list arrived is taken off and the rest rounded up: 5 hours received 90
    // minutes ago give ceil(3.5) = 4. The floor of 0 keeps an expired premium apart from -1, which
    // FillRows uses for one not owned.
    return std::max(
        0, RoundToInt(
               std::ceil(hours - (Clock::RealSeconds() - Session()->Premium().PremiumReceivedAt()) / 3600)));
}

int ZoPremiumBar::ClanMinutesLeft() const {
    const PremiumFamily& premium = Session()->Premium();
    return std::max(0, RoundToInt(std::ceil(premium.ClanPremiumMinutes() -
                                            (Clock::RealSeconds() - premium.ClanPremiumReceivedAt()) / 60)));
}

void ZoPremiumBar::Refresh() {
    nextRefresh_ = Clock::UnscaledTime() + 30;
    const std::uint8_t type = Session() ? Session()->Premium().PremiumInUse() : 0;
    const int clanMinutes = Session() ? ClanMinutesLeft() : 0;
    if (!IsType(type)) open_ = false;
    if (!open_) tipType_.reset();
    // Past this point there is a session: without one, type and minutes are both 0 and this branch
    // returns. ShowNotes and FillRows rely on that. While the column is hidden OnFrame does
    // nothing, so a session event has to bring it back.
    if (!IsType(type) && clanMinutes < 1 && (!Session() || Session()->Schedule().EventNotes().empty())) {
        openNote_.reset();
        if (column_) column_->Owner().SetActive(false);
        return;
    }
    if (!column_ && !Build()) return;
    column_->Owner().SetActive(true);
    premium_.face->Owner().SetActive(IsType(type));
    clan_.face->Owner().SetActive(clanMinutes > 0);
    switchBox_->Owner().SetActive(open_);
    BoxOf(*tip_).SetActive(tipType_.has_value());
    // Hidden first, so that finding the box active later means this pass has already used it.
    BoxOf(*content_).SetActive(false);

    premium_.label->SetText(PremiumText::Label(type));
    float top = IsType(type) ? RowHeight : 0;
    if (open_) {
        std::string remaining;
        for (PremiumEntry owned : Session()->Premium().Premiums())
            if (owned.Type == type) remaining = PremiumText::Remaining(HoursLeft(owned.Hours));
        top = ShowContent(remaining, top);
        FillRows();
    }
    if (clanMinutes > 0) {
        clan_.Put(top);
        top += RowHeight;
        if (openNote_ == ClanTitle) top = ShowContent(PremiumText::ClanRemaining(clanMinutes), top);
    }
    listHeight_ = ShowNotes(top);
    // No box was shown, so the note named here has gone or lies below the folded cape note. It is
    // forgotten, and will not spring open if it returns.
    if (!BoxOf(*content_).Active()) openNote_.reset();
    scroll_->SetContentHeight(listHeight_);
    PlaceColumn();
}

float ZoPremiumBar::ShowContent(const std::string& text, float top) {
    content_->SetText(text);
    // Measured after the text is set. A text 15 high would need 25 with its margins, and gets the
    // least height of 30.
    const float height = std::max(content_->PreferredHeight() + 10, 30.0f);
    SceneObject& box = BoxOf(*content_);
    UiRect::Of(box)->SetPlace(Place::TopLeft(0, top, Width, height));
    box.SetActive(true);
    box.SetSiblingIndex(-1);
    return top + height;
}

float ZoPremiumBar::ShowNotes(float top) {
    std::size_t shown = 0;
    for (const EventNote& note : Session()->Schedule().EventNotes()) {
        if (shown == notes_.size()) notes_.push_back(MakeNote(shown));
        const Note& view = notes_[shown++];
        const bool folds = SameIgnoringCase(Trimmed(note.Title), CapeTitle);
        view.label->SetText(note.Title);
        view.fold->Owner().SetActive(folds);
        view.fold->Owner().GetBelow<Label>(Among::All)->SetText(capeFolded_ ? "+" : "−");
        view.Put(top);
        top += RowHeight;
        // Of several notes with the same title, the check on the box lets just the first unfold.
        if (openNote_ == note.Title && !BoxOf(*content_).Active()) top = ShowContent(note.Text, top);
        // A folded cape note hides the notes after it: as the third of five, it leaves rows 0 to 2
        // visible.
        if (folds && capeFolded_) break;
    }
    for (std::size_t i = 0; i < notes_.size(); ++i) notes_[i].face->Owner().SetActive(i < shown);
    return top;
}

void ZoPremiumBar::FillRows() {
    // Six distinct valid types, enough to fill the six rows when nothing is owned. Owned types
    // come first and are not repeated: with 5 and 12 owned, the rows read 5, 12, 10, 11, 7, 3.
    constexpr std::uint8_t Advertised[] = {10, 11, 12, 7, 3, 5};
    auto next = rows_.begin();
    auto add = [&](std::uint8_t type, int hours) {
        if (next == rows_.end() || !IsType(type) || std::ranges::count(rows_.begin(), next, type, &Row::type))
            return;
        Row& row = *next++;
        row.type = type;
        row.hours = hours;
        row.label->SetText(type == 1 ? " PREMIUM" : PremiumText::Label(type));
        row.label->SetColor(Color(Vec3(hours < 0 ? 0.5f : 1), 1));
        if (row.face->GetSprite()) row.face->SetColor(Color(Vec3(hours < 0 ? 0.6f : 1), 1));
    };
    for (PremiumEntry owned : Session()->Premium().Premiums()) add(owned.Type, HoursLeft(owned.Hours));
    for (std::uint8_t type : Advertised) add(type, -1);
}

// ---- Taps

void ZoPremiumBar::SetOpen(bool open) {
    open_ = open;
    // The list and the notes share content_, so opening the list closes the note. Refresh shuts
    // the list again if no premium is in use.
    if (open) openNote_.reset();
    Refresh();
}

void ZoPremiumBar::Unfold(std::string title) {
    // A second tap on the same title closes it; another title takes its place.
    openNote_ = openNote_ == title ? std::nullopt : std::optional(title);
    SetOpen(false);
}

void ZoPremiumBar::Pick(std::size_t index) {
    const Row& row = rows_[index];
    // The first tap on a type shows its tip, the second acts on it. The type is compared rather
    // than the row, since a refresh may put another premium at the same index.
    if (std::exchange(tipType_, row.type) != row.type) {
        tip_->SetText(PremiumText::Tip(row.type, row.hours));
        return BoxOf(*tip_).SetActive(true);
    }
    if (row.hours < 0)
        return ZoInformationBox::Write("Bu premium PUS'tan satın alındıktan sonra kullanılabilir.", Yellow);
    if (row.type == Session()->Premium().PremiumInUse())
        return ZoInformationBox::Write("Şu anda kullandığın premium bu.", Yellow);
    Session()->Premium().SwitchPremium(row.type);
    SetOpen(false);
}

// ---- Where it stands

void ZoPremiumBar::OnFrame() {
    if (!column_ || !column_->Owner().Active()) return;
    Clock::UnscaledTime() >= nextRefresh_ ? Refresh() : PlaceColumn();
}

void ZoPremiumBar::PlaceColumn() {
    if (column_->Owner().LocalScale().x != ZoTouchUi::ScaleBoost())
        column_->SetScale(ZoTouchUi::ScaleBoost());
    // The strips to the right and above that the safe area leaves out. With anchorMax.x at 0.95
    // and a parent 1000 wide this is 50, and a margin of 4 puts the column at x = -54.
    const Vec2 hidden = (1.0f - SafeAreaPlace().anchorMax) * UiRect::Of(*column_->Owner().Parent())->Size();
    const Vec2 place = -BelowGenie(hidden + (ZoTouchUi::Active() ? Vec2(12, 20) : Vec2(4)));
    if (place != column_->Position()) column_->SetPosition(place);
    ApplyViewport();
}

Vec2 ZoPremiumBar::BelowGenie(Vec2 margins) const {
    const auto* genie = ZoClientInstance<ZoGenieWindow>::Current();
    const UiRect* quick = genie ? genie->QuickWindow() : nullptr;
    if (!quick || !quick->Owner().ActiveInHierarchy()) return margins;
    const UiRect& parent = *UiRect::Of(*column_->Owner().Parent());
    const Rect panel = parent.AreaOf(*quick);
    // From the upper right corner.
    const Vec2 near = parent.Area().Max() - panel.Max(), far = parent.Area().Max() - panel.Min();
    // The column's upper two rows decide whether the panel is in the way. With margins of 4 and
    // scale 1 they take 173 by 50; a panel from 10 to 110 across and 10 to 60 down overlaps them,
    // and the upper margin becomes 62.
    const Vec2 head = Vec2(Width, 2 * RowHeight) * ZoTouchUi::ScaleBoost() + margins;
    if (far.x > margins.x && near.x < head.x && near.y < head.y) margins.y = std::max(margins.y, far.y + 2);
    return margins;
}

void ZoPremiumBar::ApplyViewport() {
    ScanHotbar();
    const float unit = std::max(0.0001f, column_->InCanvas()->Root().Factor());
    const Rect area = column_->ScreenArea();
    const float top = area.y + area.height;
    float lowest = 8 * unit;
    if (hotbar_ && hotbar_->x < area.x + area.width && hotbar_->x + hotbar_->width > area.x &&
        top > hotbar_->y + hotbar_->height)
        lowest = std::max(lowest, hotbar_->y + hotbar_->height + 6 * unit);
    // Pixels are turned into the column's own units. With unit 2, no boost, the top at 700 and the
    // hotbar's upper edge at 188, lowest is 200 and 250 units fit, so a list of 300 is cut to 250
    // and scrolls.
    const float shown =
        std::min(listHeight_, std::max(2 * RowHeight, (top - lowest) / (unit * ZoTouchUi::ScaleBoost())));
    if (std::abs(shown - column_->Height()) > 0.5f) column_->SetHeight(shown);
    const bool scrolls = listHeight_ > shown + 0.5f;
    // Once the list fits again its offset goes back to 0; with dragging off, the player could not
    // bring a scrolled list back.
    if (std::exchange(scroll_->settings.drag, scrolls) && !scrolls) scroll_->SetOffset(0);
}

void ZoPremiumBar::ScanHotbar() {
    if (Clock::UnscaledTime() < nextHotbarScan_) return;
    nextHotbarScan_ = Clock::UnscaledTime() + 0.5f;
    hotbar_.reset();
    const SceneObject* hotbar = column_->Owner().Parent()->Child("ZoSkillHotbar");
    if (!hotbar || !hotbar->Active()) return;
    // The bounds start inverted, so without a visible graphic low stays above high and hotbar_
    // remains empty.
    Vec2 low(1e9f), high(-1e9f);
    for (const Graphic* graphic : hotbar->AllBelow<Graphic>()) {
        if (!graphic->Enabled() || graphic->GetColor().a < 0.02f) continue;
        const Rect area = UiRect::Of(graphic->Owner())->ScreenArea();
        low = glm::min(low, Vec2(area.x, area.y));
        high = glm::max(high, Vec2(area.x + area.width, area.y + area.height));
    }
    if (low.x < high.x) hotbar_ = Rect{low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace ZoMobile
