/*
 * Builds a full-screen page with groups of servers on the left and the channels of the chosen
 * group on the right. Two kinds of index run through it: positions in a group's channel list, and
 * positions in servers_, which those lists contain and which chosen_ holds. Taps change group_,
 * chosen_ or a page number and then call Redraw, which derives the whole picture from that state.
 * A new list passes through OnList, which rebuilds the groups before anything is drawn from them.
 */
#include <algorithm>
#include <array>

#include "base/numbers.h"
#include "base/settings.h"
#include "content/content_resources.h"
#include "engine/canvas/elements.h"
#include "engine/canvas/safe_area.h"
#include "engine/platform/device.h"
#include "engine/sound/sound.h"
#include "login/page/login_screen.h"
#include "login/page/server_groups.h"
#include "login/page/server_page.h"
#include "music/bgm_player.h"
#include "net/website_settings.h"

namespace ZoMobile {

namespace {

constexpr const char* Background = "UI/Login/sarvenn_server_background";
// Holds 1 when the sound is off and 0 when it is on.
constexpr const char* MuteKey = "ZO.Sound.Muted";
// Positions and sizes of the controls are given in this space; PanelFit scales the whole to the
// screen.
constexpr Vec2 PanelSize{1920, 1080};
constexpr int RowsPerPage = 5;
constexpr float TouchMargin = 8;
constexpr Color Gold = Rgb(0xDEB770), Ink = Rgb(0xECE8DC), Muted = Rgb(0xA4A4A6);

/// From the panel's upper left corner, y downwards.
Place At(float x, float y, float width, float height) {
    // Place counts y upwards, so a distance down from the top becomes negative.
    return Place::At(Corner::TopLeft, {x, -y}, {width, height});
}

// Text that does not fit may shrink by 8, though not below 16: size 27 goes down to 19 at the
// least, size 19 only to 16.
TextStyle Text(float size, Color color, Vec2 align = Corner::Left) {
    return {.size = size,
            .color = color,
            .align = align,
            .cut = true,
            .smallestSize = static_cast<int>(std::max(size - 8, 16.0f))};
}

ControlColors Tints(Color bright, float dark) {
    return {.highlighted = bright,
            .pressed = {dark, dark, dark, 1},
            .chosen = bright,
            .disabled = {0.4f, 0.4f, 0.4f, 0.6f},
            .fadeSeconds = 0.08f};
}

/// Keeps the panel inside the part of the screen that nothing covers.
class PanelFit final : public Component {
public:
    Ref<UiRect> panel;
    void OnAfterAnimation() override {
        // The place is set first, because the size read next depends on it. The smaller ratio
        // wins, so the panel fits both ways: an area of 2400 by 1080 gives 1.25 and 1, and the
        // scale is 1. An area without size leaves the scale as it was.
        UiRect& safe = *UiRect::Of(Owner());
        safe.SetPlace(SafeAreaPlace());
        Vec2 fits = safe.Size() / PanelSize;
        if (float scale = std::min(fits.x, fits.y); scale > 0) panel->SetScale(scale);
    }
};

/// One of the two lists: five rows, and arrows where there are more.
struct Choices {
    struct Row {
        Ref<Button> button;
        Ref<Image> accent;
        Ref<Label> name, detail, marker;
    };
    std::array<Row, RowsPerPage> rows;
    Ref<Button> previous, next;
    Ref<Label> pages;
    int page = 0;

    // Position in the whole list: row 1 of page 2 is entry 11. It may lie past the end on the last
    // page, so callers compare it with the size of the list.
    int Index(int row) const { return page * RowsPerPage + row; }
    // Rounds up: 5 entries need one page, 11 need three, and none need zero.
    static int PagesFor(int count) { return (count + RowsPerPage - 1) / RowsPerPage; }
    // Stops at the first and last page. An empty list has zero pages, and without the inner max
    // the upper limit would be -1.
    void Turn(int by, int count) { page = Clamp(page + by, 0, std::max(0, PagesFor(count) - 1)); }

    void ShowPages(int count, bool busy) {
        // With five entries or fewer there is nothing to turn, and the arrows and the page number
        // disappear.
        bool more = count > RowsPerPage;
        previous->Owner().SetActive(more);
        next->Owner().SetActive(more);
        pages->Owner().SetActive(more);
        previous->SetUsable(page > 0 && !busy);
        next->SetUsable(page + 1 < PagesFor(count) && !busy);
        pages->SetText(std::to_string(page + 1) + " / " + std::to_string(PagesFor(count)));
    }
    void ShowRow(int row, const std::string& name, const std::string& detail, bool chosen, bool busy) {
        Row& shown = rows[static_cast<std::size_t>(row)];
        shown.button->Owner().SetActive(true);
        shown.button->SetUsable(!busy);
        shown.name->SetText(name);
        shown.name->SetColor(chosen ? Gold : Ink);
        shown.detail->SetText(detail);
        shown.accent->Owner().SetActive(chosen);
        shown.marker->SetText(chosen ? "•" : "›");
        shown.button->Target()->SetColor(chosen ? Rgb(0x6C4F28, 160.0f / 255) : Rgb(0x1A1B20, 140.0f / 255));
    }
    void HideRow(int row) { rows[static_cast<std::size_t>(row)].button->Owner().SetActive(false); }
};

class ServerPanel final : public ServerPage {
public:
    // Redraw comes after the three Build methods, since it writes to elements that they create.
    // The page stays hidden until Take brings it a list.
    ServerPanel(ZoLoginScreen& login, const Ref<Texture>& picture) : ServerPage(login) {
        TextureImage& behind = AddTexture(login.InCanvas(), "SarvennServers", Place::Fill(), picture);
        behind.SetTakesTouches(true);
        page_ = &behind.Owner();
        UiRect& safe = AddElement(*page_, "SafeArea", Place::Fill());
        panel_ = &AddElement(safe, "ServerControls", Place::At(Corner::Center, {0, 0}, PanelSize));
        safe.Owner().Add<PanelFit>().panel = panel_;
        // A stored mute takes effect before the first Redraw, which reads the volume to caption
        // the sound button.
        if (Settings::GetInt(MuteKey)) Sound::SetVolume(0);
        BuildHead();
        BuildChoices();
        BuildFoot();
        Redraw();
        Show(false);
    }

    void Show(bool shown) override { page_->SetActive(shown); }
    bool Shown() const override { return page_->Active(); }

    std::string Fail(const std::string& error) override {
        // The old entries go away, so the player has to refresh before choosing again. The text is
        // returned, not shown here.
        Clear();
        return error + "\nTekrar denemek için listeyi yenileyin.";
    }

private:
    // ---- Building

    Label& AddText(Parent parent, std::string name, std::string text, const Place& place,
                   const TextStyle& style) {
        return AddLabel(parent, std::move(name), place, std::move(text), style);
    }
    void AddRule(Parent parent, const Place& place, Color color) {
        AddImage(parent, "Line", place, {.color = color});
    }

    // A button with a gold line along its top and bottom edges. It also enters actions_, through
    // which Redraw locks it while the page is busy; the primary one is larger in type and stronger
    // in colour.
    Button& AddAction(const std::string& name, const std::string& caption, const Place& place,
                      std::function<void()> action, bool primary = false) {
        Button& button =
            AddButton(*panel_, name, place,
                      {.color = primary ? Rgb(0x6F271B, 245.0f / 255) : Rgb(0x1E1E22, 210.0f / 255)}, caption,
                      Text(primary ? 30 : 24, Ink, Corner::Center), std::move(action));
        AddRule(button, Place::Row(0, 1), Color(Vec3(Gold), primary ? 1 : 80.0f / 255));
        AddRule(button, Place::Between({0, 0}, {1, 0}, {0, 0}, {0, 1}),
                Color(Vec3(Gold), primary ? 1 : 40.0f / 255));
        button.SetLook(Tints({1.15f, 1.12f, 1.08f, 1}, 0.65f));
        button.Target()->SetTouchMargin(TouchMargin);
        actions_.emplace_back(&button);
        return button;
    }

    // Rows stay out of actions_, because ShowRow decides on each draw whether they can be used.
    // The texts leave room for the marker: in a row 540 wide the name runs from 20 to 494 and the
    // marker from 500 to 530.
    Choices::Row AddRow(Parent parent, const std::string& name, const Place& place,
                        std::function<void()> tap) {
        float width = place.size.x;
        Button& button = AddButton(parent, name, place, {}, std::move(tap));
        button.SetLook(Tints({1.2f, 1.15f, 1.08f, 1}, 0.6f));
        // Half the margin of the actions, as rows are 58 high at steps of 66 and so only 8 apart.
        button.Target()->SetTouchMargin(TouchMargin / 2);
        return {.button = &button,
                .accent = &AddImage(button, "Accent", At(0, 7, 3, 44), {.color = Gold}),
                .name = &AddText(button, "Name", "", At(20, 3, width - 66, 30), Text(27, Ink)),
                .detail = &AddText(button, "Detail", "", At(20, 34, width - 66, 22), Text(19, Muted)),
                .marker = &AddText(button, "Marker", "›", At(width - 40, 4, 30, 48),
                                   Text(30, Gold, Corner::Center))};
    }

    void BuildHead() {
        AddText(*panel_, "Title", "SUNUCU SEÇİMİ", At(170, 288, 1150, 48), Text(36, Ink));
        AddText(*panel_, "Subtitle", "Sunucunu seç, kanalına bağlan.", At(170, 342, 1150, 32),
                Text(24, Muted));
        AddRule(*panel_, At(170, 395, 1150, 1), Color(Vec3(Gold), 100.0f / 255));
        AddText(*panel_, "ServersHeading", "01   SUNUCULAR", At(170, 413, 540, 35), Text(23, Gold));
        AddRule(*panel_, At(755, 419, 1, 375), Color(Vec3(Gold), 65.0f / 255));
        // Stands where the channels will be; Redraw shows either this or channelArea_.
        hint_ = &AddText(*panel_, "ChannelHint", "KANAL SEÇİMİ\n\nSoldan bir sunucu seçin.",
                         At(810, 470, 510, 170), Text(26, Muted));
    }

    void BuildChoices() {
        channelArea_ = &AddElement(*panel_, "Channels", At(810, 413, 510, 381)).Owner();
        AddText(*channelArea_, "ChannelsHeading", "02   KANALLAR", At(0, 0, 510, 35), Text(23, Gold));
        for (int i = 0; i < RowsPerPage; ++i) {
            float below = static_cast<float>(66 * i);
            auto row = static_cast<std::size_t>(i);
            groupRows_.rows[row] =
                AddRow(*panel_, "Server_" + std::to_string(i), At(170, 461 + below, 540, 58),
                       [this, i] { TapGroup(groupRows_.Index(i)); });
            channelRows_.rows[row] =
                AddRow(*channelArea_, "Channel_" + std::to_string(i), At(0, 48 + below, 510, 58),
                       [this, i] { TapChannel(channelRows_.Index(i)); });
        }
        // The sizes are passed as functions, because both lists are still empty now and change
        // later.
        AddPager(groupRows_, "Servers", 170, 374, 642, [this] { return static_cast<int>(groups_.size()); });
        AddPager(channelRows_, "Channels", 810, 346, 1252,
                 [this] { return static_cast<int>(Channels().size()); });
    }

    // The arrows keep a reference to the list, so it must be one of the panel's own members and
    // not a local. The count is asked for again on each press.
    void AddPager(Choices& list, const std::string& what, float x, float width, float next,
                  std::function<int()> count) {
        auto turn = [this, &list, count](int by) {
            return [this, &list, count, by] {
                list.Turn(by, count());
                // A tap before turning the page and one after it do not make a double tap.
                lastTapped_ = -1;
                Redraw();
            };
        };
        list.previous = &AddAction("Previous" + what, "‹", At(x, 798, 68, 48), turn(-1));
        list.pages = &AddText(*panel_, what + "Pages", "", At(x + 82, 800, width, 42),
                              Text(22, Muted, Corner::Center));
        list.next = &AddAction("Next" + what, "›", At(next, 798, 68, 48), turn(1));
    }

    void BuildFoot() {
        AddRule(*panel_, At(170, 861, 1150, 1), Color(Vec3(Gold), 100.0f / 255));
        selection_ = &AddText(*panel_, "Selection", "", At(170, 880, 755, 36), Text(25, Gold));
        // An empty place for the login screen's status text, which OnList moves here.
        statusSlot_ = &AddElement(*panel_, "StatusSlot", At(170, 923, 755, 54)).Owner();
        connect_ = &AddAction(
            "Connect", "BAĞLAN  ›", At(990, 888, 330, 78), [this] { Connect(); }, true);
        // The caption is a label below the button; it is kept because Redraw changes it while
        // connecting.
        connectText_ = connect_->Owner().GetBelow<Label>();
        AddAction("Back", "‹  Geri", At(170, 1000, 160, 50), [this] {
            login_.ShowLogin();
            login_.Say("");
        });
        AddAction("Refresh", "Yenile", At(346, 1000, 160, 50), [this] { Refresh(); });
        AddAction("Settings", "Ayarlar", At(810, 1000, 160, 50),
                  [this] { login_.Say("Ayarlar oyunun içinde, menüden açılır."); });
        sound_ = AddAction("Sound", "", At(986, 1000, 160, 50), [this] { SwitchSound(); })
                     .Owner()
                     .GetBelow<Label>();
        AddAction("Support", "Destek", At(1162, 1000, 158, 50),
                  [] { Device::Current().OpenAddress(WebsiteSettings::Read().supportUrl); });
    }

    // ---- Choosing

    const std::vector<int>& Channels() const {
        static const std::vector<int> none;
        return group_ >= 0 ? groups_[static_cast<std::size_t>(group_)].channels : none;
    }

    // Take calls this once servers_ is replaced and before it redraws. Groups refer to servers by
    // position, so those made from the previous list must not outlive it.
    void OnList() override {
        groups_ = ServerGroup::Of(servers_);
        group_ = -1;
        groupRows_.page = channelRows_.page = 0;
        login_.PlaceStatus(*statusSlot_, Place::Between({0.02f, 0.08f}, {0.98f, 0.92f}), Corner::TopLeft, 23,
                           18);
        login_.Say(servers_.empty() ? "Sunucu bulunamadı. Listeyi yenileyin."
                                    : "Devam etmek için soldan sunucu seçin.");
    }

    // Lists, choices and pages are reset together before the redraw, because Redraw looks up
    // servers_ and groups_ with chosen_ and group_ and would read past the end of an emptied list.
    void Clear() {
        servers_.clear();
        groups_.clear();
        group_ = chosen_ = lastTapped_ = -1;
        groupRows_.page = channelRows_.page = 0;
        Redraw();
    }

    void TapGroup(int group) {
        if (group >= static_cast<int>(groups_.size())) return;
        // Another group drops the chosen channel and starts at the first page; tapping the same
        // group again keeps both.
        if (group != group_) {
            group_ = group;
            channelRows_.page = 0;
            chosen_ = lastTapped_ = -1;
        }
        login_.Say("Sağdan kanal seçin, ardından Bağlan'a dokunun.");
        Redraw();
    }

    void TapChannel(int channel) {
        if (channel >= static_cast<int>(Channels().size())) return;
        // Said before Tap, since a second tap connects at once and this hint would then follow
        // whatever that shows.
        login_.Say("Kanal seçildi. Bağlan'a dokunun veya kanala çift dokunun.");
        Tap(Channels()[static_cast<std::size_t>(channel)]);
    }

    void Refresh() {
        // Emptied first and locked second, so nothing old can be chosen while the new list is on
        // its way; Take unlocks the page. If the login screen does not start a refresh, the player
        // goes back to the login page.
        Clear();
        SetBusy(true);
        login_.Say("Sunucu listesi yenileniyor...");
        if (!login_.Refresh()) login_.ShowLogin();
    }

    static void SwitchSoundTo(bool on) {
        Sound::SetVolume(on ? 1 : 0);
        // Written the other way round, because the setting records silence, not sound.
        Settings::SetInt(MuteKey, on ? 0 : 1);
        ZoBgmPlayer::SetEnabled(on);
        Settings::Save();
    }
    void SwitchSound() {
        // The volume itself tells the state: zero means off, so the switch turns it on.
        SwitchSoundTo(Sound::Volume() <= 0);
        Redraw();
    }

    // ---- Showing

    void Redraw() override {
        // Must come first: it treats all actions alike, arrows and Connect included. ShowPages and
        // the MayConnect line below then lock those that have nowhere to go; in the reverse order
        // they would be usable again.
        for (const auto& action : actions_) action->SetUsable(!busy_);
        for (int i = 0; i < RowsPerPage; ++i) {
            ShowGroup(i);
            ShowChannel(i);
        }
        groupRows_.ShowPages(static_cast<int>(groups_.size()), busy_);
        channelRows_.ShowPages(static_cast<int>(Channels().size()), busy_);
        channelArea_->SetActive(group_ >= 0);
        hint_->Owner().SetActive(group_ < 0);

        // From the most exact to the least: the chosen channel, else the group with a request to
        // pick a channel, else a text that says it is waiting.
        selection_->SetText(chosen_ >= 0 ? ChannelName(servers_[static_cast<std::size_t>(chosen_)])
                            : group_ >= 0
                                ? groups_[static_cast<std::size_t>(group_)].name + "  /  Kanal seçin"
                                : "Sunucu bekleniyor");
        connect_->SetUsable(MayConnect());
        connectText_->SetText(busy_ ? "BEKLEYİN..." : "BAĞLAN  ›");
        sound_->SetText(Sound::Volume() > 0 ? "Ses açık" : "Ses kapalı");
    }

    void ShowGroup(int row) {
        int index = groupRows_.Index(row);
        // Rows beyond the end of the last page are hidden: with 7 groups, page 1 shows two rows
        // and hides three.
        if (index >= static_cast<int>(groups_.size())) return groupRows_.HideRow(row);
        const ServerGroup& group = groups_[static_cast<std::size_t>(index)];
        groupRows_.ShowRow(row, group.name, std::to_string(group.channels.size()) + " kanal", index == group_,
                           busy_);
    }

    void ShowChannel(int row) {
        int index = channelRows_.Index(row);
        if (index >= static_cast<int>(Channels().size())) return channelRows_.HideRow(row);
        // From a position within the group to one in servers_; only the latter can be compared
        // with chosen_.
        int place = Channels()[static_cast<std::size_t>(index)];
        const ServerListEntry& server = servers_[static_cast<std::size_t>(place)];
        std::string name = ChannelName(server);
        // A channel without a name is numbered by its position in the group, counted from 1.
        if (name.empty()) name = "Kanal " + std::to_string(index + 1);
        channelRows_.ShowRow(row, name, PlayersText(server), place == chosen_, busy_);
    }

    Ref<SceneObject> page_, channelArea_, statusSlot_;
    Ref<UiRect> panel_;
    Ref<Label> hint_, selection_, connectText_, sound_;
    Ref<Button> connect_;
    std::vector<Ref<Button>> actions_;
    Choices groupRows_, channelRows_;
    std::vector<ServerGroup> groups_;
    // Position in groups_, or -1 while none is chosen.
    int group_ = -1;
};

}  // namespace

std::unique_ptr<ServerPage> MakeServerGroups(ZoLoginScreen& login) {
    auto picture = ZoContentResources::Load<Texture>(Background);
    return picture ? std::make_unique<ServerPanel>(login, picture) : nullptr;
}

}  // namespace ZoMobile
