/*
 * Asks the device for leave to record and keeps whether the last answer was a refusal.
 */
#include "voice/voice_permission.h"

#include "base/log.h"
#include "engine/platform/device.h"

namespace ZoMobile {

static constexpr const char *RecordAudio = "android.permission.RECORD_AUDIO",
                            *BluetoothConnect = "android.permission.BLUETOOTH_CONNECT";

static bool denied = false;

bool PartyVoicePermissionManager::HasMicrophone() { return Device::Current().HasPermission(RecordAudio); }
bool PartyVoicePermissionManager::Denied() { return denied; }

void PartyVoicePermissionManager::Request(std::function<void(bool)> done) {
    auto finish = [done = std::move(done),
                   answered = std::make_shared<bool>(false)](const std::string& about) {
        // The flag is shared by all copies of the callback, so `done` runs at most once. An answer
        // about Bluetooth is ignored, because listening and speaking do not wait for it.
        if (about != RecordAudio || std::exchange(*answered, true)) return;
        // The device is asked for the present state, as the callback brings just a permission's
        // name.
        denied = !HasMicrophone();
        done(!denied);
    };
    if (HasMicrophone()) return finish(RecordAudio);
    Device::Current().AskPermissions({RecordAudio, BluetoothConnect}, finish);
}

void PartyVoicePermissionManager::OpenAppSettings() {
    try {
        if (!Device::Current().OpenAppSettings()) throw std::runtime_error("bu cihazda yok");
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_PARTYVOICE: ayar sayfası açılamadı: {}", error.what());
    }
}

}  // namespace ZoMobile
