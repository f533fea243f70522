/*
 * Keeps one looping background track playing and crossfades when another is wanted. OnFrame calls
 * Check about twice a second; Check compares the name from Wanted with playing_ and passes a
 * difference to Switch, which swaps two sources so that the old one fades out under the new. The
 * player's choices live in Settings and are read again as they are needed, so a new volume is
 * heard on the next frame. Times are unscaled, so the game's time scale does not stretch a fade.
 */
#include "music/bgm_player.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "content/content_resources.h"
#include "core/multi_client.h"
#include "engine/sound/sound.h"
#include "engine/sound/sound_source.h"
#include "music/zone_bgm.h"
#include "session/nearby/states.h"
#include "session/self/self.h"
#include "session/self/zones.h"

namespace ZoMobile {

namespace {

constexpr float Fade = 1.5f, BattleHold = 12, CheckEvery = 0.5f;
constexpr const char *KeyOn = "ZO.Sound.Bgm", *KeyVol = "ZO.Sound.BgmVolume", *KeyFxOn = "ZO.Sound.Effect",
                     *KeyFxVol = "ZO.Sound.EffectVolume", *KeyMuted = "ZO.Sound.Muted";

Ref<ZoBgmPlayer> instance;

// NaN fails the comparison and gives 0, as a negative value does; 1.7 gives 1.
float Share(float value) { return value > 0 ? std::min(value, 1.0f) : 0; }

/// Tables name files with their endings or without; assets have none.
Ref<SoundClip> LoadTrack(const std::string& file) {
    // The name is tried as given first, then without what follows its last dot: "a.b.mp3" becomes
    // "a.b". A name with no dot has just the one try.
    if (auto clip = ZoContentResources::Load<SoundClip>("Audio/ZO/" + file)) return clip;
    const std::size_t dot = file.rfind('.');
    return dot == std::string::npos ? nullptr
                                    : ZoContentResources::Load<SoundClip>("Audio/ZO/" + file.substr(0, dot));
}

}  // namespace

// ---- The player's choices

bool ZoBgmPlayer::Enabled() { return Settings::GetInt(KeyOn, 1) != 0; }
float ZoBgmPlayer::Volume() { return Share(Settings::GetFloat(KeyVol, 0.5f)); }
bool ZoBgmPlayer::EffectsEnabled() { return Settings::GetInt(KeyFxOn, 1) != 0; }
float ZoBgmPlayer::EffectsVolume() { return Share(Settings::GetFloat(KeyFxVol, 0.7f)); }

void ZoBgmPlayer::SetEnabled(bool on) {
    Settings::SetInt(KeyOn, on);
    // A master volume of zero would keep the music silent although it is switched on, so it is
    // raised and the stored mute cleared with it.
    if (on && Sound::Volume() <= 0) {
        Sound::SetVolume(1);
        Settings::SetInt(KeyMuted, 0);
    }
    Settings::Save();
    // Brings the next check forward to the coming frame instead of up to half a second later.
    if (instance) instance->nextCheck_ = 0;
}
void ZoBgmPlayer::SetVolume(float volume) { Settings::SetFloat(KeyVol, Share(volume)); }
void ZoBgmPlayer::SetEffectsEnabled(bool on) { Settings::SetInt(KeyFxOn, on); }
void ZoBgmPlayer::SetEffectsVolume(float volume) { Settings::SetFloat(KeyFxVol, Share(volume)); }

// ---- Playing

void ZoBgmPlayer::Bootstrap() {
    if (!instance) instance = &Scenes::MakePersistent("ZoBgmPlayer").Add<ZoBgmPlayer>();
}

void ZoBgmPlayer::NotePlayerFight() {
    if (instance) instance->lastPlayerFight_ = Clock::UnscaledTime();
}

// playing_ keeps its name even when the file failed to load, so the clip decides whether there is
// something to report.
std::string ZoBgmPlayer::Playing() { return instance && instance->active_->clip ? instance->playing_ : ""; }

void ZoBgmPlayer::OnCreated() {
    for (Ref<SoundSource>* source : {&active_, &other_}) {
        *source = &Owner().Add<SoundSource>();
        (*source)->loop = true;
        (*source)->volume = 0;
    }
}

void ZoBgmPlayer::Bind(TarrowOnlineSession& session) {
    Listen(session.States().OnPlayerFight, NotePlayerFight);
}

void ZoBgmPlayer::OnFrame() {
    // Checking before the fade step lets a new track take its first step in the same frame. With a
    // volume of 0.5, both sources stand at 0.25 after 0.75 s.
    if (Clock::UnscaledTime() >= nextCheck_) Check();
    fadeT_ = std::min(fadeT_ + Clock::UnscaledFrameTime() / Fade, 1.0f);
    const float volume = Volume();
    active_->volume = fadeT_ * volume;
    other_->volume = (1 - fadeT_) * volume;
    // The old clip is let go only once the fade is complete; its null then keeps this from running
    // again until the next switch.
    if (fadeT_ < 1 || !other_->clip) return;
    other_->Stop();
    other_->clip = nullptr;
}

void ZoBgmPlayer::Check() {
    nextCheck_ = Clock::UnscaledTime() + CheckEvery;
    // A client in the back that has the screen for its move does not begin the music anew.
    const ZoMultiClient* clients = ZoMultiClient::Instance();
    if (!clients || clients->Played() == clients->Foreground()) {
        const std::string wanted = Enabled() ? Wanted() : "";
        // After a failed load playing_ already equals the wanted name, so the comparison alone
        // would never try again; awaitsContent_ allows that one retry when the content is ready.
        if (wanted != playing_ || (awaitsContent_ && ZoContentResources::Ready())) Switch(wanted);
    }
    SyncSceneMusic();
}

std::string ZoBgmPlayer::Wanted() const {
    const ZoneBgmTable& table = ZoneBgmTable::Current();
    if (!Session() || Session()->Stage() != SessionStage::InWorld) return table.File(ZoneBgmTable::Outside);
    // A fight noted at 100 s asks for the battle track until 112 s, and each further fight extends
    // that.
    return table.File(table.Track(Session()->Zones().SelectedZone(), Session()->Self().OwnNation(),
                                  Clock::UnscaledTime() - lastPlayerFight_ < BattleHold));
}

void ZoBgmPlayer::Switch(const std::string& file) {
    // Set before loading and kept on failure; otherwise a missing file would be loaded and logged
    // anew at every check.
    playing_ = file;
    std::swap(active_, other_);
    active_->clip = file.empty() ? nullptr : LoadTrack(file);
    const bool missing = !file.empty() && !active_->clip;
    if (missing) Log::Warn("ZOMOBILE_BGM: dosya yok Audio/ZO/{}", file);
    // Once the content is ready a missing file is final, until another one is wanted.
    awaitsContent_ = missing && !ZoContentResources::Ready();
    active_->volume = fadeT_ = 0;
    active_->Play();
}

/// A scene's own music plays only while the table gives none.
void ZoBgmPlayer::SyncSceneMusic() const {
    // Runs with every Check, even when the client test skips the switch, so a newly loaded world
    // gets its volume within about half a second.
    const float volume = Enabled() && !active_->clip ? Volume() : 0;
    for (const World* world : World::All()) {
        if (!world->Find<SoundSource>()) continue;  // spares the walk through a silent one
        for (SoundSource* source : world->FindAll<SoundSource>())
            if (source->Owner().Name() == "AmbientMusic") source->volume = volume;
    }
}

}  // namespace ZoMobile
