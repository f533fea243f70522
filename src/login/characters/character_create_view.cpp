/*
 * Runs the character creation screen as two layouts on one canvas, a nation page and a creation
 * page. Show picks the page by whether the account already has a nation. Choices go into a
 * creation state, from which the texts, buttons and preview are then redrawn. Confirm checks name
 * and points, locks the controls and hands the new character to the callback; SetStatus unlocks
 * them again.
 */
#include "login/characters/character_create_view.h"

#include <algorithm>

#include "base/text.h"
#include "catalogs/character_class.h"
#include "content/content_resources.h"
#include "engine/canvas/effects.h"
#include "engine/canvas/elements.h"
#include "login/characters/creation_preview.h"
#include "ui/layout/layout_view.h"

namespace ZoMobile {

namespace {

// The order is that of the state's stat numbers, which Confirm reads back as str, sta, dex, intel
// and cha; "map" is the layout's key for the last.
constexpr const char* StatIds[] = {"str", "sta", "dex", "int", "map"};
constexpr const char* ClassIds[] = {"warrior", "rogue", "mage", "priest"};
struct RaceButton {
    const char* id;
    std::uint8_t race;
};
constexpr RaceButton Races[] = {{"dorvak_at", 1},   {"dorvak_tu", 2},   {"dorvak_wt", 3},  {"dorvak_pt", 4},
                                {"aurenth_ba", 11}, {"aurenth_rm", 12}, {"aurenth_rf", 13}};

std::string Id(const char* start, const char* key, const char* end = "") {
    return std::string(start) + key + end;
}

// Job counts from 0, class ids from 1 within each nation's hundred: nation 2 with job 2 gives 203.
std::uint16_t ClassOf(std::uint8_t nation, int job) {
    return static_cast<std::uint16_t>(nation * 100 + job + 1);
}

constexpr int LongestName = 20;
constexpr Vec2 RacesAt{0, -32}, ClassesAt{808, -32}, NameAt{330, -20};

void Move(const LayoutView& page, const char* id, Vec2 place) {
    auto* group = page.Get<UiRect>(id);
    if (!group) throw DataError(std::string("the creation page has no ") + id);
    group->SetPosition(place);
}

}  // namespace

// ---- Building

ZoCharacterCreateView::ZoCharacterCreateView(std::function<void()> back,
                                             std::function<void(const NewCharacter&)> create)
    : back_(std::move(back)),
      create_(std::move(create)),
      canvas_(&Canvas::Make("CharacterCreateHost", 30, {.reference = {1024, 768}})) {
    try {
        AddImage(*canvas_, "ZoCharacterCreate", Place::Fill(), {.color = Rgb(0x000000), .touch = true});
        backdrops_ = {ZoContentResources::Load<Texture>("UI/Loading/Premium/dorvak"),
                      ZoContentResources::Load<Texture>("UI/Loading/Premium/haven")};
        backdrop_ = &AddTexture(*canvas_, "NationBackdrop", Place::Fill(), nullptr);
        auto& picture = AddTexture(*canvas_, "CharacterPreview", Place::Fill(), nullptr);
        picture.SetTakesTouches(true);
        preview_ = &picture.Owner().Add<ZoCreateModelPreview>();
        BuildCreationPage();
        BuildNationPage();
    } catch (...) {
        // A destructor does not run for an object whose constructor throws, so the cleanup is
        // repeated here. The pages go before the canvas they were built on.
        page_ = nullptr;
        nationPage_ = nullptr;
        canvas_->Owner().Destroy();
        throw;
    }
    Hide();
}

ZoCharacterCreateView::~ZoCharacterCreateView() {
    page_ = nullptr;
    nationPage_ = nullptr;
    if (canvas_) canvas_->Owner().Destroy();
}

void ZoCharacterCreateView::BuildCreationPage() {
    page_ = std::make_unique<LayoutView>("UI/ZO/co_charactercreate_us", *canvas_,
                                         LayoutStyle{.ownBounds = false});
    Move(*page_, "Group_name", NameAt);
    name_ = page_->Get<InputField>("edit_name");
    if (!name_) throw DataError("the creation page has no edit_name");
    name_->SetSettings({.limit = LongestName, .letters = LetterSet::Latin});

    status_ = &AddLabel(page_->Root(), "CreateStatus", Place::At(Corner::TopLeft, {240, -712}, {544, 48}), "",
                        {.size = 18, .color = Rgb(0xFFDEA0)});
    status_->Owner().Add<Outline>().Set({0, 0, 0, 0.9f}, {1, -1});

    page_->Click("btn_cancel", [this] { Cancel(); });
    page_->Click("btn_create", [this] { Confirm(); });
    for (const RaceButton& race : Races)
        page_->Click(Id("btn_race_", race.id), [this, race] {
            state_.SelectRace(race.race);
            Refresh();
        });
    for (int job = 0; job < 4; ++job) {
        page_->Click(Id("btn_class_", ClassIds[job]), [this, job] {
            // The class id is worked out at the click, because the nation can change after the
            // buttons were made.
            state_.SelectClass(ClassOf(state_.Nation(), job));
            Refresh();
        });
        page_->Active(Id("img_", ClassIds[job]), false);
    }
    for (int stat = 0; stat < 5; ++stat)
        for (int step : {-1, 1})
            page_->Click(Id("btn_", StatIds[stat], step < 0 ? "_left" : "_right"), [this, stat, step] {
                state_.Adjust(stat, step);
                ShowStats();
            });
}

void ZoCharacterCreateView::BuildNationPage() {
    nationPage_ =
        std::make_unique<LayoutView>("UI/ZO/co_nationselect_us", *canvas_, LayoutStyle{.ownBounds = false});
    nationPage_->Text("text_notice_name", "Hesabının ulusunu seç");
    nationPage_->Text("text_notice", "Bu hesaptaki yeni karakterler de seçtiğin ulustan devam eder.");
    nationPage_->Text("text_dorvak_notice", "Dorvak\nArk Ormhal · Ormhal\nWrinkle Ormhal · Puri Ormhal");
    nationPage_->Text("text_aurenth_notice", "Aurenth\nBarbarian · Erkek · Kadın");
    // Each nation's part has buttons of its own.
    nationPage_->OnClick.Subscribe([this](const std::string& id) {
        // Only the end of the id is compared, so one handler serves the buttons of both parts.
        if (id.ends_with("_close")) {
            Leave();
        } else if (id.ends_with("_next")) {
            shownNation_ = shownNation_ == 1 ? 2 : 1;
            ShowNationPage();
        } else if (id.ends_with("_selection") && state_.SetNation(shownNation_)) {
            // When the state refuses the nation, the nation page stays open.
            ShowCreationPage();
        }
    });
}

/// On screens wider than the layout, races and classes move to the edges, clear of notches.
void ZoCharacterCreateView::SpreadOut() {
    constexpr float LayoutWidth = 1024, Gap = 12;
    const Vec2 screen = canvas_->Size();
    const Rect safe = canvas_->SafeArea();
    // The safe area is measured from the middle of the canvas. The larger of the two side insets
    // is used for both sides, so the groups move evenly.
    const float notch = std::max(safe.x + screen.x / 2, screen.x / 2 - safe.Max().x);
    const float extra = std::max(0.0f, (screen.x - LayoutWidth) / 2);
    // On a canvas 1624 wide with a notch of 40, extra is 300 and the shift 300 - 40 - 12 = 248,
    // which puts races at -248 and classes at 1056. At 1024 or less nothing moves, whatever the
    // notch.
    const float shift = extra > 0 ? std::max(0.0f, extra - notch - Gap) : 0;
    // Counted from the fixed places and not from the present ones, so calling this again does not
    // add up shifts.
    Move(*page_, "Group_race", RacesAt - Vec2(shift, 0));
    Move(*page_, "Group_class", ClassesAt + Vec2(shift, 0));
}

// ---- Pages

void ZoCharacterCreateView::Show(std::uint8_t nation) {
    state_.Open(nation);
    // An earlier visit may have ended while waiting, with the controls still locked.
    SetBusy(false);
    canvas_->Owner().SetActive(true);
    name_->SetText("");
    status_->SetText("");
    // Done at each Show, so a canvas size that changed since the last visit is taken into account.
    SpreadOut();
    state_.AccountNation() ? ShowCreationPage() : ShowNationPage();
}

void ZoCharacterCreateView::Hide() { canvas_->Owner().SetActive(false); }

void ZoCharacterCreateView::Leave() {
    Hide();
    back_();
}

void ZoCharacterCreateView::ShowNationPage() {
    // The preview is not part of either layout, so it has to be hidden and shown along with the
    // creation page.
    page_->Root().Owner().SetActive(false);
    preview_->Owner().SetActive(false);
    nationPage_->Root().Owner().SetActive(true);
    nationPage_->Active("nation_dorvak", shownNation_ == 1);
    nationPage_->Active("nation_aurenth", shownNation_ == 2);
    ShowBackdrop(shownNation_);
}

void ZoCharacterCreateView::ShowCreationPage() {
    nationPage_->Root().Owner().SetActive(false);
    page_->Root().Owner().SetActive(true);
    preview_->Owner().SetActive(true);
    Refresh();
}

void ZoCharacterCreateView::ShowBackdrop(std::uint8_t nation) {
    const auto& picture = backdrops_[nation == 1 ? 0 : 1];
    // Without a picture the image is hidden, so the other nation's backdrop does not stay behind.
    backdrop_->Owner().SetActive(bool(picture));
    if (!picture) return;
    backdrop_->SetTexture(picture);
    backdrop_->Rectangle().SetPlace(Place::Cover(picture->Size().x / picture->Size().y));
}

// Redraws the creation page from the state alone. Buttons of the other nation's races are hidden,
// and so are classes the chosen race cannot take; the handlers therefore change the state first
// and call this afterwards.
void ZoCharacterCreateView::Refresh() {
    for (const RaceButton& race : Races) {
        const std::string id = Id("btn_race_", race.id);
        page_->Active(id, ZoCharacterCreationState::NationOf(race.race) == state_.Nation());
        page_->Check(id, race.race == state_.Race());
    }
    for (int job = 0; job < 4; ++job) {
        const std::string id = Id("btn_class_", ClassIds[job]);
        const std::uint16_t classId = ClassOf(state_.Nation(), job);
        page_->Active(id, state_.IsValidPair(state_.Race(), classId));
        page_->Check(id, classId == state_.ClassId());
    }
    page_->Text("text_desc", std::string(state_.Nation() == 1 ? "Dorvak" : "Aurenth") + "\n" +
                                 CharacterClassInfo::Name(state_.ClassId()) +
                                 "\n\nBaşlangıç için 10 bonus puanını dağıt.");
    ShowBackdrop(state_.Nation());
    ShowStats();
    preview_->Show(state_.Race(), state_.ClassId());
}

void ZoCharacterCreateView::ShowStats() {
    for (std::size_t stat = 0; stat < 5; ++stat)
        page_->Text(Id("text_", StatIds[stat]), std::to_string(state_.Stats()[stat]));
    page_->Text("text_bonus", std::to_string(state_.Remaining()));
}

// ---- Asking the server

void ZoCharacterCreateView::SetBusy(bool busy) {
    busy_ = busy;
    name_->SetUsable(!busy);
    // When not busy this loop makes all the buttons it finds usable, so the face and hair buttons
    // have to be switched off after it, at each call.
    for (Button* button : page_->Root().Owner().AllBelow<Button>(Among::All)) button->SetUsable(!busy);
    // Faces and hair cannot be chosen.
    for (const char* id : {"btn_face_left", "btn_face_right", "btn_hair_left", "btn_hair_right"})
        page_->Enable(id, false);
}

void ZoCharacterCreateView::SetStatus(const std::string& status) {
    status_->SetText(status);
    SetBusy(false);
}

void ZoCharacterCreateView::Wait(const std::string& status) {
    status_->SetText(status);
    SetBusy(true);
    // SetBusy has just locked the buttons, so this has to follow it. It leaves the player a way
    // out while waiting.
    page_->Enable("btn_cancel", true);
}

void ZoCharacterCreateView::LockNation(std::uint8_t nation) {
    state_.LockNation(nation);
    // A hidden page can wait, since ShowCreationPage refreshes it before it is seen.
    if (page_->Root().Owner().Active()) Refresh();
}

// Reads as (busy_ || AccountNation()) ? Leave : ShowNationPage. The step back to the nation page
// is taken only when nothing is pending and the account has no nation yet.
void ZoCharacterCreateView::Cancel() { busy_ || state_.AccountNation() ? Leave() : ShowNationPage(); }

void ZoCharacterCreateView::Confirm() {
    const std::string name(Trimmed(name_->Text()));
    // Each refusal goes through SetStatus, which leaves the controls usable so the player can
    // correct the entry.
    if (name.empty()) return SetStatus("Karakter adı gerekli.");
    if (!state_.Complete()) return SetStatus("10 bonus puanın tamamını dağıt.");
    SetStatus("Karakter oluşturuluyor…");
    // Has to come after SetStatus, which unlocks the controls, and before create_, so that a
    // status set during that call is not followed by a new lock.
    SetBusy(true);
    const auto& stats = state_.Stats();
    auto stat = [&stats](std::size_t number) { return static_cast<std::uint8_t>(stats[number]); };
    create_({.name = name,
             .race = state_.Race(),
             .characterClass = state_.ClassId(),
             .str = stat(0),
             .sta = stat(1),
             .dex = stat(2),
             .intel = stat(3),
             .cha = stat(4)});
}

}  // namespace ZoMobile
