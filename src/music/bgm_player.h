#pragma once

#include <string>

#include "core/session_follower.h"

namespace ZoMobile {

inline namespace Engine {
class SoundSource;
}

/// The one player of music, which follows the client in front, and the player's four choices about sound.
class ZoBgmPlayer final : public SessionFollower {
public:
    /// A start-up hook.
    static void Bootstrap();

    static bool Enabled();
    static float Volume();
    static bool EffectsEnabled();
    static float EffectsVolume();
    /// Switching it on also ends the mute of the login page.
    static void SetEnabled(bool on);
    static void SetVolume(float volume);
    static void SetEffectsEnabled(bool on);
    static void SetEffectsVolume(float volume);

    /// The battle track plays for a while.
    static void NotePlayerFight();
    /// The file that plays or fades in; empty for none.
    static std::string Playing();

    void OnCreated() override;
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Check();
    std::string Wanted() const;
    void Switch(const std::string& file);
    void SyncSceneMusic() const;

    Ref<SoundSource> active_, other_;
    std::string playing_;
    bool awaitsContent_ = false;  ///< its file may still come with the catalog
    float fadeT_ = 1, nextCheck_ = 0, lastPlayerFight_ = -999;
};

}  // namespace ZoMobile
