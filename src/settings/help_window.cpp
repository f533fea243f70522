/*
 * Fits the classic options layout to the settings that exist here. Building hides or disables what
 * has no use, copies one button into a menu, and ties sliders and buttons to small edits of the
 * options. An edit is stored at once, and the change event then leads to Refresh, which reads the
 * current values back into the controls. Sound and turn speed live outside those options, so their
 * handlers call Refresh themselves.
 */
#include "settings/help_window.h"

#include "base/numbers.h"
#include "base/settings.h"
#include "base/text.h"
#include "control/walking/gyro_look.h"
#include "engine/scene/templates.h"
#include "music/bgm_player.h"
#include "quality/performance_manager.h"
#include "settings/option_edits.h"
#include "ui/hud_actions.h"
#include "ui/information/information_box.h"

namespace ZoMobile {

namespace {

using Options = ZoPerformanceOptions;
using Tilt = ZoCameraMotionSettings;

// The index here is the page number and must match the first five menu names.
constexpr const char* Groups[] = {"group_option_grapic", "group_option_grapic2", "group_option_effect",
                                  "group_option_sound", "group_option_font"};
constexpr const char* MenuNames[] = {"Graphic", "Graphic 2",   "Effect",     "Sound",
                                     "Font",    "Size / Zoom", "Performance"};
// Also the index of the first menu row that opens another window instead of a page: 5 is the
// settings, 6 the performance window.
constexpr std::size_t Pages = std::size(Groups);
constexpr const char* Unused[] = {"txt_talk",           "group_questlist",       "group_help",
                                  "group_story",        "group_questguide",      "tree_list",
                                  "group_option_subhp", "group_option_Looting",  "group_option_pet",
                                  "group_option_game",  "group_option_language", "group_option_font2",
                                  "group_option_game2", "txt_frame_ver"};
constexpr const char* SwitchedOff[] = {
    "btn_state_windowmode", "btn_state_movie",   "btn_font_clean", "Btn_Classic",      "btn_mopballoon",
    "btn_zoom_lock",        "btn_fx_earthquake", "btn_target_fx",  "btn_keyboard_tip", "btn_newfont",
    "btn_tool_bold",        "btn_tool_back",     "Btn_tooltip_cr", "btn_tool_down",    "btn_tool_up",
    "btn_id_bold",          "btn_clan_bold"};
constexpr const char* Detail[] = {"Low", "Mid", "High"};
/// The beginnings of the ids of three buttons each.
constexpr std::pair<const char*, int Options::*> FontSizes[] = {{"btn_id", &Options::nickFontSize},
                                                                {"btn_clan", &Options::clanFontSize}};

void Tell(std::string_view text) { ZoInformationBox::Write(text, 0xFFF2AB); }

// Stops at both ends instead of wrapping: level 2 raised by 1 gives 3 and is held at 2. The way
// through int lets it serve enums and plain numbers alike.
template <class Level>
OptionEdit Step(Level Options::*level, int by) {
    return [=](Options& options) { options.*level = Level(Clamp(int(options.*level) + by, 0, 2)); };
}
template <class Value>
OptionEdit Put(Value Options::*field, Value value) {
    return [=](Options& options) { options.*field = value; };
}
OptionEdit StepHeight(int by) {
    // A height that is not in the list goes to entry 0, the screen's own, whichever way it was
    // stepped. Otherwise the index moves and stops at the ends: 720 is at index 2, so one step up
    // gives 900, while 1080 stays.
    return [by](Options& options) {
        constexpr int count = std::size(RenderHeights);
        const int at = int(std::ranges::find(RenderHeights, options.renderHeight) - RenderHeights);
        options.renderHeight = RenderHeights[at == count ? 0 : Clamp(at + by, 0, count - 1)];
    };
}

void HideOtherGroups(const SceneObject& object) {
    for (SceneObject* child : object.Children()) {
        const std::string name = LowerInvariant(child->Name());
        // The name is in lower case by now, so these patterns must be too. The option pages and
        // the frames around them are spared, and ShowPage later picks the one page to show.
        if (name.starts_with("group_") && name != "group_option" && name != "group_help_menu" &&
            !name.starts_with("group_option_"))
            child->SetActive(false);
        // Hidden children are searched as well, so a group inside them is already off if its
        // parent is shown later.
        HideOtherGroups(*child);
    }
}

float FrameRate() {
    const int fps = ZoPerformanceSettings::Current().fps;
    // The slider ends at 120, so a negative rate and rates such as 144 are both shown as 120.
    return float(fps < 0 ? 120 : Clamp(fps, 30, 120));
}
void SetFrameRate(float value) {
    // Rounds to the nearest multiple of 30: 100 / 30 is about 3.3, which gives 3 and so 90. A rate
    // the device does not support leaves the old one in place.
    ChangeOptions([fps = 30 * RoundToInt(value / 30)](Options& options) {
        if (ZoPerformanceSettings::FpsSupported(fps)) options.fps = fps;
    });
}
void SetTurnSpeed(float value) {
    // The values are set as a whole, so the current ones are copied first to keep the rest
    // unchanged.
    Tilt::Values values = Tilt::Current();
    values.horizontal = value;
    Tilt::Set(values);
}

}  // namespace

ZoSeedHelperWindow::ZoSeedHelperWindow()
    : ZoWindow({.resource = "UI/ZO/re_seed_helper",
                .order = 4,
                .maxScale = 1.1f,
                .touchScale = 1.5f,
                .mayLackPictures = true,
                .tag = "ZOMOBILE_SEEDHELPER_UIF"}) {}

// Nothing is applied here, because each change took effect when it was made.
void ZoSeedHelperWindow::OnClosed() { Settings::Save(); }

// ---- Building

void ZoSeedHelperWindow::Build(LayoutView& view) {
    for (const char* id : Unused) view.Active(id, false);
    HideOtherGroups(*view.Object());
    view.Text("txt_frame_ver", "");
    for (const char* id : SwitchedOff) view.Enable(id, false);
    BuildMenu(view);
    // The getters and setters are kept as plain function pointers, so these lambdas must not
    // capture anything. The numbers are lowest, highest and step.
    const Scale scales[] = {
        {"scroll_sight", 50, 500, 10, [] { return ZoPerformanceSettings::Current().viewDistance; },
         [](float value) { ChangeOptions(Put(&Options::viewDistance, value)); }},
        {"scroll_frame", 30, 120, 30, FrameRate, SetFrameRate},
        {"scroll_mouse_roate", 0.1f, 3, 0.1f, [] { return Tilt::Current().horizontal; }, SetTurnSpeed},
        {"btn_state_bgm_vol", 0, 1, 0.05f, ZoBgmPlayer::Volume, ZoBgmPlayer::SetVolume},
        {"btn_state_effectsound_vol", 0, 1, 0.05f, ZoBgmPlayer::EffectsVolume,
         ZoBgmPlayer::SetEffectsVolume}};
    for (const Scale& scale : scales) BindSlider(view, scale);
    BindButtons(view);
    // Catches changes to the performance options made elsewhere too, such as in the performance
    // rows.
    Listen(ZoPerformanceSettings::Changed, [this] { Refresh(); });
}

void ZoSeedHelperWindow::BuildMenu(LayoutView& view) {
    // The layout has a single sample button. It is hidden and copied once per name, and without it
    // the window simply has no menu.
    SceneObject* pattern = view.Element("btn_help_menu_default");
    if (!pattern) return;
    pattern->SetActive(false);
    for (std::size_t i = 0; i < std::size(MenuNames); ++i) {
        SceneObject& row = ObjectTemplate::CopyOf(*pattern, pattern->Parent());
        row.SetName("menu_" + std::to_string(i));
        row.SetActive(true);
        // Rows are 27 high and start 28 apart, which leaves a gap of 1: row 2 begins at 39 + 56 =
        // 95.
        UiRect::Of(row)->SetPlace(Place::TopLeft(17, 39 + 28 * float(i), 130, 27));
        for (Label* label : row.AllBelow<Label>(Among::All)) label->SetText(MenuNames[i]);
        if (auto* button = row.Get<Button>())
            button->SetClick([this, i] {
                // A page is switched inside the window. The last two rows close it first, so that
                // it does not stay open with the one they call up.
                if (i < Pages) return ShowPage(i);
                Close();
                HudActions::Run(i == Pages ? HudAction::Settings : HudAction::Performance);
            });
        // Kept in menu order, since ShowPage compares the index with the page number.
        menuRows_.emplace_back(&row);
    }
}

void ZoSeedHelperWindow::BindSlider(LayoutView& view, const Scale& scale) {
    const SceneObject* node = view.Element(scale.id);
    if (!node) return;
    std::vector<Button*> buttons;
    SceneObject* track = nullptr;
    for (SceneObject* child : node->Children()) {
        // The arrows are recognised by having a Button and the track by how its name begins, so
        // their order among the children does not matter.
        if (auto* button = child->Get<Button>()) buttons.push_back(button);
        if (StartsIgnoringCase(child->Name(), "track")) track = child;
    }
    // Without a track the arrows are not bound either.
    if (!track) return;

    // Copies the scale, because the table in Build is gone by the time somebody touches the
    // control. Limits are applied here for arrows and slider alike: a view distance of 495 plus a
    // step of 10 gives 505 and is held at 500.
    auto set = [this, scale](float value) {
        scale.set(Clamp(value, scale.lowest, scale.highest));
        Refresh();
    };
    if (buttons.size() >= 2) {
        // Sorted by horizontal position, so the left button always lowers the value, however the
        // layout lists them.
        std::ranges::stable_sort(buttons, {},
                                 [](Button* button) { return button->Rectangle().GetPlace().position.x; });
        // The value is read at the click, so a change made elsewhere in the meantime is the
        // starting point.
        buttons[0]->SetClick([=] { set(scale.get() - scale.step); });
        buttons[1]->SetClick([=] { set(scale.get() + scale.step); });
    }

    const auto images = track->AllBelow<Image>(Among::All);
    // Something has to take the touches, so a track without a picture gets an image of its own.
    Image& target = images.empty() ? track->Add<Image>() : *images.front();
    target.SetTakesTouches(true);
    auto& slider = track->Add<Slider>();
    slider.SetTarget(&target);
    slider.SetLook(PlainLook{});
    // The first image is the touch target and the last one the handle. With a single image both
    // would be the same object, so then there is no handle.
    if (images.size() >= 2) {
        UiRect& handle = images.back()->Rectangle();
        handle.SetPlace({.anchorMin = Corner::Left, .anchorMax = Corner::Left, .size = handle.Size()});
        slider.SetHandle(&handle);
    }
    slider.SetRange(scale.lowest, scale.highest);
    // Whole steps snap to multiples counted from zero: with a step of 10, 247 becomes 250. Finer
    // scales keep the exact value and use their step for the arrows alone.
    Listen(slider.OnChanged, [set, step = scale.step](float value) {
        set(step >= 1 ? step * RoundEven(value / step) : value);
    });
    // The getter is stored next to the slider so that Refresh can set it without knowing what it
    // stands for.
    sliders_.emplace_back(&slider, scale.get);
}

void ZoSeedHelperWindow::BindButtons(LayoutView& view) {
    // Has nothing of its own to store: closing leads to OnClosed, which saves.
    view.Click("btn_save", [this] {
        Close();
        Tell("Ayarlar kaydedildi.");
    });
    for (const char* id : {"btn_help", "btn_story", "btn_questguide"})
        view.Click(id, [] { Tell("Bu sekme mobilde yok."); });
    view.Click("btn_questlist", [this] {
        Close();
        // Null until somebody outside sets it, in which case the window just closes.
        if (ToggleJournal) ToggleJournal();
    });
    view.Click("btn_option", [this] { ShowPage(page_); });

    // The edit is copied into the click handler, because this helper ends with the method.
    auto edits = [&](std::string_view id, OptionEdit edit) {
        view.Click(id, [edit] { ChangeOptions(edit); });
    };
    edits("btn_state_shadow", Flip(&Options::shadows));
    // The side buttons set a fixed state, unlike the flip above, so pressing one twice changes
    // nothing more.
    edits("Btn_Shadow_left", Put(&Options::shadows, false));
    edits("Btn_Shadow_right", Put(&Options::shadows, true));
    edits("btn_state_weaponeffect", Flip(&Options::hideItemGlow));
    edits("btn_left_resolution", StepHeight(-1));
    edits("btn_right_resolution", StepHeight(1));
    edits("Btn_LOD_left", Step(&Options::environment, -1));
    edits("Btn_LOD_right", Step(&Options::environment, 1));
    edits("btn_Lod_auto", Flip(&Options::enabled));
    edits("Btn_Sha_left", Step(&Options::mapWater, -1));
    edits("Btn_Sha_right", Step(&Options::mapWater, 1));
    edits("btn_Sha", Flip(&Options::mapReflections));
    edits("btn_Trr", Flip(&Options::mapShowDecor));
    edits("btn_fxnpc_view", Flip(&Options::hideSkillFx));
    // A switch over three levels: Low goes to High, while Mid and High go to Low. Refresh shows
    // anything above Low as checked.
    edits("btn_local_effect", [](Options& options) {
        options.distantEffects = options.distantEffects == ZoDetail::Low ? ZoDetail::High : ZoDetail::Low;
    });
    // Joins beginning and ending into ids, so btn_id_min sets the nick size to 12 and btn_clan_max
    // the clan size to 20.
    for (const auto& [id, field] : FontSizes)
        for (const auto& [ending, size] : {std::pair("_min", 12), {"_mid", 16}, {"_max", 20}})
            edits(std::string(id) + ending, Put(field, size));

    view.Click("btn_state_hdr", [] {
        const auto* manager = ZoPerformanceManager::Instance();
        // Asked at the click, not while building, since the manager may not exist yet.
        if (!manager || !manager->DynamicResolutionSupported()) return Tell("Bu cihazda desteklenmiyor.");
        ChangeOptions(Flip(&Options::dynamicResolution));
    });
    view.Click("btn_state_bgm", [this] {
        ZoBgmPlayer::SetEnabled(!ZoBgmPlayer::Enabled());
        // The sound is not part of the performance options, so the listener set up in Build is not
        // what updates this check mark.
        Refresh();
    });
    view.Click("btn_state_effectsound", [this] {
        ZoBgmPlayer::SetEffectsEnabled(!ZoBgmPlayer::EffectsEnabled());
        Refresh();
    });
}

// ---- Showing

void ZoSeedHelperWindow::ShowPage(std::size_t page) {
    // Remembered so that opening the window again returns to the same page.
    page_ = page;
    for (std::size_t i = 0; i < Pages; ++i) View().Active(Groups[i], i == page);
    // Pages end at 4, so the two rows that open other windows are never highlighted.
    for (std::size_t i = 0; i < menuRows_.size(); ++i)
        if (auto* image = menuRows_[i]->Get<Image>())
            image->SetColor(i == page ? Color(1, 0.9f, 0.6f, 1) : Color(1));
    Refresh();
}

void ZoSeedHelperWindow::Refresh() {
    // The listener can call this while the window is closed. Nothing is lost by leaving, because
    // opening goes through ShowPage, which refreshes.
    if (!Visible()) return;
    const LayoutView& view = View();
    const Options& options = ZoPerformanceSettings::Current();
    // Options that hide something are negated below, so that a check mark means the thing is
    // visible.
    view.Check("btn_state_shadow", options.shadows);
    view.Check("btn_state_weaponeffect", !options.hideItemGlow);
    view.Check("btn_state_hdr", options.dynamicResolution);
    view.Text("str_output_resolution",
              options.renderHeight ? std::to_string(options.renderHeight) + "p" : "Screen");
    // The clamp keeps a stored level outside 0 to 2 from reading past the three names.
    view.Text("str_LOD", Detail[Clamp(options.environment, 0, 2)]);
    view.Check("btn_Lod_auto", options.enabled);
    view.Text("str_Shadow", options.shadows ? "High" : "Off");
    view.Text("str_Sha", Detail[Clamp(int(options.mapWater), 0, 2)]);
    view.Check("btn_Sha", options.mapReflections);
    view.Check("btn_Trr", options.mapShowDecor);
    view.Check("btn_fxnpc_view", !options.hideSkillFx);
    view.Check("btn_local_effect", options.distantEffects != ZoDetail::Low);
    view.Text("text_speed", Fixed(Tilt::Current().horizontal, 1));
    view.Check("btn_state_bgm", ZoBgmPlayer::Enabled());
    view.Check("btn_state_effectsound", ZoBgmPlayer::EffectsEnabled());
    for (const auto& [id, field] : FontSizes) {
        // Ranges instead of exact sizes, because the performance rows change the size by 2: a size
        // of 14 still marks the middle button, and one of the three is checked for any size.
        const int size = options.*field;
        view.Check(std::string(id) + "_min", size < 13);
        view.Check(std::string(id) + "_mid", size >= 13 && size <= 19);
        view.Check(std::string(id) + "_max", size > 19);
    }
    view.Text("str_tool_size", "11");
    // Set quietly, since the usual change event would call the setter, which calls Refresh again.
    for (const auto& [slider, get] : sliders_) slider->SetQuietly(get());
}

}  // namespace ZoMobile
