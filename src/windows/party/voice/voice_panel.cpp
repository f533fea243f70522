/*
 * Builds and redraws the voice panel: status, three switches, up to eight member rows, and a tail
 * with volumes and sound options. Create builds it all once and hides it; Toggle shows it,
 * refreshes it and puts it beside the bar. While it is shown, OnFrame follows the current manager
 * and lets Refresh copy manager, settings and party into the widgets. Taps on switches, chips and
 * mutes repaint nothing themselves: they change the manager or the settings, and the next redraw
 * shows the result. Rectangles are given in panel units, which At multiplies by unit_.
 */
#include "windows/party/voice/voice_panel.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "session/party/party.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/ui_canvas.h"
#include "voice/voice_settings.h"
#include "windows/party/party_shapes.h"
#include "windows/party/voice/voice_colors.h"

namespace ZoMobile {

namespace {

using Stored = PartyVoiceSettings;

constexpr float Width = 248, Pad = 8, MemberLine = 28, Top = 126, Bottom = 76, RedrawSeconds = 0.2f;
constexpr Color Back{0.06f, 0.058f, 0.055f, 0.96f}, Edge{0.62f, 0.5f, 0.3f, 0.9f},
    Ink = Rgb(0xF4E0B1), Soft{0.72f, 0.7f, 0.66f, 1}, Track{0.16f, 0.15f, 0.14f, 1}, Knob = VoiceIdle,
    OnFill{0.2f, 0.42f, 0.22f, 1}, OffFill{0.3f, 0.16f, 0.14f, 1};

// The top edge of a member row and, given the member count, of the tail below the rows: TopOf(3) =
// 126 + 3 * 28 = 210.
constexpr float TopOf(int row) { return Top + static_cast<float>(row) * MemberLine; }
ImageStyle Round(Color color) { return {ShapeSprite(PartyShape::Round), color}; }

}  // namespace

// ---- Building

PartyVoiceUI& PartyVoiceUI::Create(Canvas& canvas, Ref<Font> font, float scale, SessionSource session) {
    UiRect& root =
        AddImage(canvas, "ZoPartyVoiceMenu", {}, {ShapeSprite(PartyShape::Round), Back, true}).Rectangle();
    auto& panel = root.Owner().Add<PartyVoiceUI>();
    panel.canvas_ = &canvas;
    panel.root_ = &root;
    panel.font_ = std::move(font);
    panel.session_ = std::move(session);
    // The scale is cut so that the panel fits the canvas even with all eight rows, 248 by 426
    // units, with 12 to spare. On a canvas of 800 by 480, most is 3.18 by 1.10, so a scale of 1.7
    // becomes 1.10. On a very small canvas the floor of 0.55 wins over the fit.
    const Vec2 most = (canvas.Size() - 12.0f) / Vec2(Width, TopOf(MaxMembers) + Bottom);
    panel.unit_ = std::max(0.55f, std::min({scale, most.x, most.y}));
    // Needs root_, font_ and unit_ from above, since the widgets are placed and lettered through
    // them.
    panel.Build();
    panel.Close();
    return panel;
}

Place PartyVoiceUI::At(Rect rect) const {
    return Place::TopLeft(Vec2(rect.x, rect.y) * unit_, Vec2(rect.width, rect.height) * unit_);
}

Label& PartyVoiceUI::Text(Parent parent, std::string name, Rect rect, std::string text,
                          TextStyle style) const {
    // Scaled, rounded to a whole number and kept at 9 or more: 8 at unit 1 becomes 9, and 12 at
    // unit 1.7 (20.4) becomes 20.
    style.size = std::max(9.0f, RoundEven(style.size * unit_));
    style.wrap = false;
    style.font = font_;
    return AddLabel(parent, std::move(name), At(rect), std::move(text), style);
}

PartyVoiceUI::Pill PartyVoiceUI::MakePill(Parent parent, std::string name, std::string labelName, Rect rect,
                                          float size, std::function<void()> action) const {
    // The green fill is only a start, and the label stays empty here: Paint sets both for a switch
    // or a mute, while Chip writes its own text.
    Button& button = AddButton(parent, std::move(name), At(rect), Round(OnFill), std::move(action));
    button.Target()->SetTouchMargin(Vec4(2, 3, 2, 3) * unit_);
    return {button.Owner().Get<Image>(),
            &Text(button, std::move(labelName), {0, 0, rect.width, rect.height}, "", {.size = size})};
}

PartyVoiceUI::Pill PartyVoiceUI::Switch(const std::string& title, float y,
                                        void (*action)(PartyVoiceManager&)) {
    Text(*root_, title, {Pad, y, 120, 22}, title, {.size = 11, .color = Ink, .align = Corner::Left});
    // manager_ is read at the tap and not at building, since Bind may have replaced or cleared it.
    // Without a manager the tap does nothing.
    return MakePill(*root_, title + "Switch", "State", {166, y + 1, 74, 20}, 10, [this, action] {
        if (manager_) action(*manager_);
    });
}

PartyVoiceUI::Pill PartyVoiceUI::Chip(const std::string& title, int column, bool (*stored)(),
                                      void (*store)(bool)) {
    // Three chips and two gaps of 4 fill the width between the pads: 224 + 8 = 232 = 248 - 2 * 8.
    constexpr float Wide = 224.0f / 3;
    // The tap flips the stored value directly and so, unlike a switch, needs no manager.
    const Pill chip =
        MakePill(*tail_, title + "Chip", "Text",
                 {Pad + static_cast<float>(column) * (Wide + 4), 48, Wide, 20}, 8, [=] { store(!stored()); });
    chip.label->SetText(title);
    return chip;
}

Slider& PartyVoiceUI::MakeSlider(Parent parent, std::string name, Vec2 at, float width,
                                 std::function<void(int)> changed) const {
    // The transparent area takes touches over 22 units of height, though the track shows only 4.
    // The handle's area is inset by 7 at each end, half the handle's 14, so a width of 132 leaves
    // 118 for its travel.
    Image& area =
        AddImage(parent, std::move(name), At({at.x, at.y, width, 22}), {.color = Color(0), .touch = true});
    AddImage(area, "Track", At({0, 9, width, 4}), {.color = Track});
    Image& fill =
        AddImage(AddElement(area, "FillArea", At({0, 9, width, 4})), "Fill", Place::Fill(), {.color = Edge});
    // A little lower than its row, or those of two rows would look like one.
    Image& handle = AddImage(AddElement(area, "HandleArea", At({7, 0, width - 14, 22})), "Handle",
                             {.anchorMin = {0, 0}, .anchorMax = {0, 1}, .size = Vec2(14, -4) * unit_},
                             {ShapeSprite(PartyShape::Round), Knob, true});
    auto& slider = area.Owner().Add<Slider>();
    slider.SetTarget(&handle);
    slider.SetHandle(&handle.Rectangle());
    slider.SetFilling(&fill.Rectangle());
    slider.SetRange(0, 100, true);
    slider.OnChanged.Subscribe([changed = std::move(changed)](float value) { changed(RoundToInt(value)); });
    return slider;
}

PartyVoiceUI::Level PartyVoiceUI::MakeLevel(const std::string& name, std::string caption, float y,
                                            void (*store)(int)) {
    // These hang on tail_, so Build has to create it before any level or chip.
    Text(*tail_, name + "Label", {Pad, y, 62, 22}, std::move(caption),
         {.size = 10, .color = Ink, .align = Corner::Left});
    return {&MakeSlider(*tail_, name, {72, y + 1}, 132, store),
            &Text(*tail_, name + "Value", {208, y, 32, 22}, "",
                  {.size = 10, .color = Soft, .align = Corner::Right})};
}

void PartyVoiceUI::Build() {
    // The height for no members; Refresh sets the real one once it has counted the party.
    root_->SetPlace(At({0, 0, Width, Top + Bottom}));
    AddImage(*root_, "Frame", Place::Fill(), {ShapeSprite(PartyShape::Frame), Edge});
    ZoUiCanvas::PlaceWindowAboveHotbar(*root_);
    Text(*root_, "Title", {Pad, 4, 150, 20}, "SESLİ SOHBET",
         {.size = 12, .color = Ink, .align = Corner::Left, .bold = true});
    AddButton(*root_, "Close", At({220, 4, 20, 20}), {ShapeSprite(PartyShape::Close), Knob},
              [this] { Close(); })
        .Target()
        ->SetTouchMargin(Vec4(20, 18, 8, 10) * unit_);
    statusDot_ = &AddImage(*root_, "StatusDot", At({9, 31, 8, 8}), Round(Soft));
    statusText_ =
        &Text(*root_, "Status", {22, 26, 218, 18}, "", {.size = 10, .color = Soft, .align = Corner::Left});

    enabled_ = Switch("Sesli sohbet", 46,
                      [](PartyVoiceManager& manager) { manager.SetEnabled(!Stored::Enabled()); });
    mic_ = Switch("Mikrofon", 72, [](PartyVoiceManager& manager) { manager.ToggleMic(); });
    speaker_ = Switch("Parti sesi", 98, [](PartyVoiceManager& manager) { manager.ToggleSpeaker(); });
    for (int i = 0; i < MaxMembers; ++i) BuildMember(i);

    // Everything below the rows hangs on this one element, so Refresh moves it all by a single
    // placing when the member count changes.
    tail_ = &AddElement(*root_, "Tail", At({0, Top, Width, Bottom}));
    output_ = MakeLevel("Output", "Ses", 0, Stored::SetOutputVolume);
    input_ = MakeLevel("Input", "Mikrofon", 22, Stored::SetInputVolume);
    noise_ = Chip("Gürültü önleme", 0, Stored::NoiseSuppression, Stored::SetNoiseSuppression);
    echo_ = Chip("Yankı önleme", 1, Stored::EchoCancellation, Stored::SetEchoCancellation);
    gain_ = Chip("Oto. seviye", 2, Stored::AutoGain, Stored::SetAutoGain);
}

void PartyVoiceUI::BuildMember(int index) {
    // The callbacks below keep a reference to the row, which holds because members_ is a fixed
    // array inside the component. They read row.Member when used, since a row can pass to another
    // member as the party changes.
    MemberRow& row = members_[index];
    UiRect& root =
        AddElement(*root_, "Member" + std::to_string(index), At({0, TopOf(index), Width, MemberLine}));
    row.Root = &root.Owner();
    row.Dot = &AddImage(root, "Dot", At({9, 10, 8, 8}), Round(Soft));
    row.Name =
        &Text(root, "Name", {22, 1, 86, 15}, "", {.size = 10, .align = Corner::Left, .smallestSize = 9});
    row.State = &Text(root, "State", {22, 14, 86, 12}, "", {.size = 8, .color = Soft, .align = Corner::Left});
    row.Mute = MakePill(root, "Mute", "MuteLabel", {110, 4, 44, 20}, 9, [this, &row] {
        if (!manager_ || row.Member.empty()) return;
        // The own row is the microphone's also before it is in the channel.
        if (!row.Volume->Owner().Active()) return manager_->ToggleMic();
        manager_->SetMemberMuted(row.Member, !Stored::IsMemberMuted(row.Member));
    });
    row.Volume = &MakeSlider(root, "Volume", {160, 3}, 80, [this, &row](int volume) {
        if (manager_) manager_->SetMemberVolume(row.Member, volume);
    });
    // Hidden until Refresh has a member for it.
    row.Root->SetActive(false);
}

// ---- Showing

void PartyVoiceUI::Toggle(const UiRect& beside) {
    if (Owner().Active()) return Close();
    Owner().SetActive(true);
    dirty_ = true;
    // The refresh comes before the placing, because the height follows the number of members and
    // KeepOnCanvas needs the final size.
    OnFrame();
    const Vec2 at = beside.Position();
    // The panel goes right of the bar with a gap of 6, or left of it if the canvas ends too soon.
    // A bar at x = 10, 190 wide at scale 1, gives 206, and a panel 248 wide ends at 454. That fits
    // a canvas of 800; on one of 400 it goes left to -244, which KeepOnCanvas brings back to 0.
    const float right = at.x + beside.Width() * beside.Owner().LocalScale().x + 6;
    root_->SetPosition(
        {canvas_->Size().x < right + root_->Width() ? at.x - root_->Width() - 6 : right, at.y});
    KeepOnCanvas();
}

void PartyVoiceUI::KeepOnCanvas() const {
    // Down is negative, so y may run from -room.y to 0. A canvas 480 high and a panel of 426 leave
    // 54, and y = -100 becomes -54. A panel larger than the canvas gets no room and sits in the
    // top left corner.
    const Vec2 room = glm::max(canvas_->Size() - root_->Size(), 0.0f), at = root_->Position();
    root_->SetPosition({Clamp(at.x, 0.0f, room.x), Clamp(at.y, -room.y, 0.0f)});
}

void PartyVoiceUI::Bind(PartyVoiceManager* manager) {
    if (manager_ == manager) return;
    // Ended before the switch, so a former manager can no longer cause redraws. With null the
    // panel stays unsubscribed, and the redraw shows that there is no voice.
    changed_.End();
    manager_ = manager;
    if (manager) changed_ = Listen(manager->Changed, [this] { dirty_ = true; });
    dirty_ = true;
}

void PartyVoiceUI::OnFrame() {
    Bind(PartyVoiceManager::Instance());
    // A dirty panel redraws at once, any other after 0.2 s. The timed redraw is what shows changes
    // in settings and party, to which the panel does not subscribe.
    if (!std::exchange(dirty_, false) && Clock::UnscaledTime() < next_) return;
    next_ = Clock::UnscaledTime() + RedrawSeconds;
    Refresh();
}

void PartyVoiceUI::Paint(const Pill& pill, bool on, const char* onText, const char* offText) {
    pill.back->SetColor(on ? OnFill : OffFill);
    // Chips pass no texts and keep their title, so only the colour shows their state.
    if (onText) pill.label->SetText(on ? onText : offText);
}

void PartyVoiceUI::Refresh() {
    const Ref<TarrowOnlineSession> session = session_();
    const bool bound = manager_ && manager_->IsBoundTo(session);
    statusText_->SetText(bound      ? manager_->Status()
                         : manager_ ? "Bu hesap önde değil"
                                    : "Ses altyapısı hazır değil");
    statusDot_->SetColor(bound ? VoiceColor(manager_->State(), Soft, Soft) : Soft);

    // Unbound, the switch shows the stored choice, since the manager's own state belongs to
    // another session.
    const bool micMuted = bound ? manager_->MicMuted() : Stored::MicMuted();
    Paint(enabled_, Stored::Enabled(), "AÇIK", "KAPALI");
    // A blocked microphone is named only while it counts as muted, because the second text is the
    // one for off.
    Paint(mic_, !micMuted, "AÇIK", bound && manager_->MicBlocked() ? "İZİN YOK" : "KAPALI");
    Paint(speaker_, !Stored::SpeakerMuted(), "AÇIK", "KAPALI");
    Paint(noise_, Stored::NoiseSuppression());
    Paint(echo_, Stored::EchoCancellation());
    Paint(gain_, Stored::AutoGain());
    for (auto [level, volume] :
         {std::pair(&output_, Stored::OutputVolume()), {&input_, Stored::InputVolume()}}) {
        level->slider->SetQuietly(static_cast<float>(volume));
        level->value->SetText(std::to_string(volume));
    }

    const bool inParty = session && session->Party().InParty();
    // Without a session or a party this is 0, so the loop never reaches into a null session.
    // Members past the eighth are not shown.
    const int count =
        inParty ? std::min(static_cast<int>(session->Party().PartyMembers().size()), MaxMembers) : 0;
    for (int i = 0; i < MaxMembers; ++i) {
        members_[i].Root->SetActive(i < count);
        if (i < count)
            ShowMember(members_[i], session->Party().PartyMembers()[i], bound, micMuted);
        else
            members_[i].Member.clear();
    }
    // The layout changes only with the count. Three members put the tail at 210 and make the panel
    // 286 units high.
    if (std::exchange(shownMembers_, count) == count) return;
    tail_->SetPlace(At({0, TopOf(count), Width, Bottom}));
    root_->SetHeight((TopOf(count) + Bottom) * unit_);
    // A panel that grew may now reach below the canvas and is pushed back up.
    KeepOnCanvas();
}

void PartyVoiceUI::ShowMember(MemberRow& row, const PartyMemberInfo& member, bool bound,
                              bool micMuted) const {
    const PartyVoiceParticipant* participant = bound ? manager_->Find(member.Name) : nullptr;
    // The session is used unchecked: Refresh calls this only for rows below its count, which is 0
    // without a session.
    const SelfFamily& own = session_()->Self();
    // In the channel the participant tells whether the row is the own one. Outside it the own user
    // id is compared with the low 16 bits of the member's Id, and only once the own info is there.
    const bool self = participant
                          ? participant->IsSelf
                          : own.HasSelfInfo() && own.OwnUserId() == static_cast<std::uint16_t>(member.Id);
    // The mute of others comes from the settings by name, so it is known for members outside the
    // channel too.
    const bool muted = self ? micMuted : Stored::IsMemberMuted(member.Name);
    using Look = std::pair<const char*, Color>;
    // The first match wins: outside the channel, then muted, then speaking. Someone muted who
    // speaks is therefore shown as muted.
    const auto [state, dot] = !participant ? Look("seste değil", Track)
                              : muted      ? Look(self ? "mikrofon kapalı" : "susturuldu", VoiceBad)
                              : participant->Speaking ? Look("konuşuyor", VoiceOn)
                                                      : Look("bağlı", Soft);
    row.Member = member.Name;
    row.Name->SetText(member.Name);
    row.State->SetText(state);
    row.Dot->SetColor(dot);
    // The own pill keeps the same word and changes only its colour.
    Paint(row.Mute, !muted, self ? "Mikrofon" : "Sustur", self ? "Mikrofon" : "Aç");
    // Hiding the slider also marks the own row: the mute tap looks at it to choose ToggleMic.
    row.Volume->Owner().SetActive(!self);
    row.Volume->SetQuietly(static_cast<float>(Stored::MemberVolume(member.Name)));
}

}  // namespace ZoMobile
