/*
 * Puts voice on the party bar and keeps it current: a header button for the microphone, another
 * for the voice panel, and a sign in the member rows. Build must run first, since the frame step
 * needs the window and the header icons. Each frame follows the current voice manager, redraws
 * when it reports a change or the redraw time is up, and animates the bars of whoever speaks.
 * Microphone and row taps reach the manager only while it is bound to this window's session.
 */
#include "windows/party/voice/voice_controls.h"

#include "base/clock.h"
#include "engine/platform/device.h"
#include "session/party/party.h"
#include "voice/voice_permission.h"
#include "voice/voice_settings.h"
#include "windows/party/party_window.h"
#include "windows/party/voice/voice_colors.h"
#include "windows/party/voice/voice_panel.h"
#include "windows/social/social_window.h"

namespace ZoMobile {

static constexpr float HeaderRight = 110, PanelOnPhones = 1.7f, RedrawSeconds = 0.15f;

// ---- Building

void PartyVoiceControls::Build(ZoPartyWindow& window, PartyBar& bar) {
    window_ = &window;
    bar_ = &bar;
    BuildVoiceHeader(HeaderRight);
    // The header sets voiceIcon_ last, so it is null when any header part threw. Then no row is
    // built, and OnFrame does nothing.
    for (int row = 0; voiceIcon_ && row < PartyBar::Rows; ++row) BuildVoiceRow(row);
}

void PartyVoiceControls::BuildVoiceHeader(float right) {
    try {
        micIcon_ = &bar_->HeaderButton("MicButton", right - 48, PartyShape::Mic, [this] { OnMicButton(); });
        micSlash_ = &bar_->Box(*micIcon_->Owner().Parent(), "Slash", {3, 3, 16, 16},
                               {ShapeSprite(PartyShape::Slash), VoiceBad});
        micSlash_->Owner().SetActive(false);
        voiceIcon_ =
            &bar_->HeaderButton("VoiceButton", right - 24, PartyShape::Headset, [this] { OnVoiceButton(); });
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_PARTYVOICE: parti çubuğu ses düğmeleri kurulamadı: {}", error.what());
    }
}

void PartyVoiceControls::BuildVoiceRow(int index) {
    try {
        BuildVoiceRowParts(index);
    } catch (const std::exception& error) {
        // A half-built row is emptied: without Root, RefreshVoice skips it, and with Speaking
        // false StepVoice leaves its missing bars alone. The other rows go on working.
        voiceRows_[index] = {};
        Log::Warn("ZOMOBILE_PARTYVOICE: parti satırı ses göstergesi kurulamadı: {}", error.what());
    }
}

void PartyVoiceControls::BuildVoiceRowParts(int index) {
    constexpr Rect Sign{20, 2, 14, 14};
    VoiceRow& row = voiceRows_[index];
    Button& button = AddButton(bar_->RowRoot(index), "Voice", bar_->At({146, 12, 36, 18}),
                               {.color = Color(0)}, [this, index] { OnVoiceRowTap(index); });
    button.Target()->SetTouchMargin(Vec4(0, 0, 10, 12) * bar_->Scale());
    row.Root = &button.Owner();
    row.Root->SetActive(false);
    // The bars are 3 wide and 4 apart: q = 0, 1, 2 gives x = 4, 8, 12.
    for (int q = 0; Ref<UiRect> & level : row.Bars) {
        level = &bar_->Box(button, "Bar" + std::to_string(q), {4.0f * q + 4, 15, 3, 11}, {.color = VoiceOn})
                     .Rectangle();
        // With the pivot at the foot, the scaling in StepVoice makes a bar grow upwards from a
        // fixed line.
        Place place = level->GetPlace();
        place.pivot = Corner::BottomLeft;
        level->SetPlace(place);
        level->Owner().SetActive(false);
        ++q;
    }
    row.Icon = &bar_->Box(button, "Mic", Sign, {ShapeSprite(PartyShape::Mic), VoiceIdle});
    row.Slash = &bar_->Box(button, "Slash", Sign, {ShapeSprite(PartyShape::Slash), VoiceBad});
    row.Slash->Owner().SetActive(false);
}

// ---- Showing

void PartyVoiceControls::OnFrame() {
    if (!voiceIcon_ || !window_) return;
    try {
        StepVoice();
    } catch (const std::exception& error) {
        // Without the icon the check above fails from the next frame on, so a lasting error is
        // logged once and not on every frame.
        voiceIcon_ = nullptr;
        Log::Warn("ZOMOBILE_PARTYVOICE: parti çubuğu ses göstergesi durduruldu: {}", error.what());
    }
}

// The panel hangs on the canvas and not under the bar, so it has to be closed when the bar is
// hidden, and destroyed below when the bar goes.
void PartyVoiceControls::OnDisabled() {
    if (voiceMenu_) voiceMenu_->Close();
}

void PartyVoiceControls::OnDestroyed() {
    if (voiceMenu_) voiceMenu_->Owner().Destroy();
}

bool PartyVoiceControls::Own() const { return voiceManager_ && voiceManager_->IsBoundTo(window_->Session()); }

void PartyVoiceControls::StepVoice() {
    if (PartyVoiceManager* manager = PartyVoiceManager::Instance(); voiceManager_ != manager) {
        // The old subscriptions end first, or a replaced manager could still mark this dirty or
        // raise the permission question.
        changed_.End();
        denied_.End();
        voiceManager_ = manager;
        if (manager) {
            changed_ = Listen(manager->Changed, [this] { MarkVoiceDirty(); });
            denied_ = Listen(manager->MicrophoneDenied, [this] { OnMicrophoneDenied(); });
        }
        voiceDirty_ = true;
    }
    const float now = Clock::UnscaledTime();
    // The exchange stands first, so the flag is cleared at every check. Without a change a redraw
    // still comes after 0.15 s, which picks up members and settings too.
    if (std::exchange(voiceDirty_, false) || now >= voiceNext_) {
        voiceNext_ = now + RedrawSeconds;
        RefreshVoice();
    }
    // Runs every frame, between redraws too. The height swings between 0.3 and 1; j sets the speed
    // (6.5, 8.9, 11.3) and i + j shifts the phase, so the bars do not move in step. At now = 0,
    // row 0, bar 1: |sin 1| = 0.84, times 0.7 plus 0.3 gives 0.89.
    for (int i = 0; i < PartyBar::Rows; ++i)
        for (int j = 0; voiceRows_[i].Speaking && j < 3; ++j)
            voiceRows_[i].Bars[j]->SetScale(
                {1, std::abs(std::sin(now * (2.4f * j + 6.5f) + i + j)) * 0.7f + 0.3f});
}

void PartyVoiceControls::RefreshVoice() {
    using enum PartyVoiceState;
    const PartyVoiceState state = Own() ? voiceManager_->State() : Off;
    // Reconnecting counts as joined, so the row signs and the mute state stay up meanwhile.
    const bool joined = state == Connected || state == Reconnecting;
    const bool micMuted = joined && voiceManager_->MicMuted();
    bool selfSpeaking = false;
    for (int i = 0; i < PartyBar::Rows; ++i) {
        VoiceRow& row = voiceRows_[i];
        if (!row.Root) continue;
        const PartyMemberInfo* member = joined ? window_->Member(i) : nullptr;
        const PartyVoiceParticipant* participant = member ? voiceManager_->Find(member->Name) : nullptr;
        row.Root->SetActive(participant != nullptr);
        bool speaking = false;
        if (participant) {
            // The own row follows the microphone, the others their local mute. A muted voice does
            // not count as speaking.
            const bool muted = participant->IsSelf ? micMuted : participant->MutedLocally;
            speaking = participant->Speaking && !muted;
            row.Slash->Owner().SetActive(muted);
            row.Icon->SetColor(muted ? VoiceDim : speaking ? VoiceOn : VoiceIdle);
            if (participant->IsSelf) selfSpeaking = speaking;
        }
        // The bars are switched only when speaking changes. For a member who left the channel
        // speaking is false here, so their bars go out as well.
        if (std::exchange(row.Speaking, speaking) == speaking) continue;
        for (const Ref<UiRect>& level : row.Bars) level->Owner().SetActive(speaking);
    }
    voiceIcon_->SetColor(Own() && voiceManager_->Available() ? VoiceColor(state, VoiceIdle, VoiceDim)
                                                             : VoiceDim);
    // The microphone button has two meanings: it connects while voice is disabled in the settings,
    // and mutes once it is enabled.
    connectOrMute_.Show(*micIcon_->Owner().Parent(), PartyVoiceSettings::Enabled());
    micSlash_->Owner().SetActive(micMuted);
    micIcon_->SetColor(!joined ? VoiceDim : selfSpeaking ? VoiceOn : VoiceIdle);
}

// ---- Taps

bool PartyVoiceControls::VoiceUsable(const PartyVoiceManager* manager) const {
    // A missing or unavailable manager is told to the player; one bound to another session refuses
    // without a message.
    if (manager && manager->Available()) return manager->IsBoundTo(window_->Session());
    window_->ShowStatus("Ses altyapısı kurulu değil");
    return false;
}

void PartyVoiceControls::OnMicButton() {
    PartyVoiceManager* manager = PartyVoiceManager::Instance();
    if (!VoiceUsable(manager)) return;
    // With voice disabled the tap only enables it and does not toggle the microphone as well.
    if (!PartyVoiceSettings::Enabled()) {
        manager->SetEnabled(true);
        MarkVoiceDirty();
        return window_->ShowStatus("Sesli sohbete bağlanılıyor");
    }
    // Read before the toggle: if the permission was missing then, no on or off message appears.
    // MicMuted is read after it, so the message names the new state.
    const bool permitted = PartyVoicePermissionManager::HasMicrophone();
    manager->ToggleMic();
    if (permitted) window_->ShowStatus(manager->MicMuted() ? "Mikrofon kapalı" : "Mikrofon açık");
}

void PartyVoiceControls::OnVoiceButton() {
    // At the bar's own scale a phone shows its texts a millimetre high.
    const float scale = bar_->Scale() * (Device::Current().phone ? PanelOnPhones : 1);
    // Created at the first tap and then kept, with font and scale as they were. The panel gets a
    // function instead of a session, so each redraw asks the window for its present one; an empty
    // window reference answers null.
    if (!voiceMenu_)
        voiceMenu_ = &PartyVoiceUI::Create(bar_->InCanvas(), bar_->TextFont(), scale, [window = window_] {
            return window ? window->Session() : nullptr;
        });
    voiceMenu_->Toggle(*UiRect::Of(Owner()));
}

void PartyVoiceControls::OnVoiceRowTap(int index) {
    const PartyMemberInfo* member = window_->Member(index);
    const PartyVoiceParticipant* participant = member && Own() ? voiceManager_->Find(member->Name) : nullptr;
    if (!participant) return;
    if (participant->IsSelf) return OnMicButton();
    // Copied before the call, as the message depends on the earlier state.
    const bool wasMuted = participant->MutedLocally;
    voiceManager_->SetMemberMuted(member->Name, !wasMuted);
    window_->ShowStatus(member->Name + (wasMuted ? " sesi açıldı" : " susturuldu (yalnız sende)"));
}

// Only the window whose session the manager follows asks, so one refusal does not raise a question
// for other sessions too.
void PartyVoiceControls::OnMicrophoneDenied() const {
    if (!Own()) return;
    ZoSocialWindow::Confirm(
        "Mikrofon izni",
        "Konuşabilmen için mikrofon izni gerekiyor. İzin vermezsen partiyi yalnız dinlersin.\n"
        "Uygulama ayarları açılsın mı?",
        PartyVoicePermissionManager::OpenAppSettings);
}

}  // namespace ZoMobile
