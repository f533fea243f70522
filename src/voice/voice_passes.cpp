/*
 * Runs one pass of party voice: Step wraps Reconcile, which goes through permission,
 * configuration, login and channel in that order and skips what is already in place. Each stage
 * may wait long, so the session and the player's switch are looked at again after it. A stage that
 * cannot go on sets retryAt_ or throws, and Fail turns the exception into a growing delay. When
 * voice is not wanted, Rest leaves the channel and later logs out.
 */
#include "base/clock.h"
#include "session/party/voice.h"
#include "session/self/self.h"
#include "session/session.h"
#include "voice/voice_manager.h"
#include "voice/voice_permission.h"
#include "voice/voice_settings.h"

namespace ZoMobile {

using enum PartyVoiceState;

static constexpr double PermissionSeconds = 60, ServerOffSeconds = 60, NoChannelSeconds = 1.5,
                        NotLinkedSeconds = 120, LongestRetrySeconds = 30;
static constexpr const char* OffOnServer = "Sesli sohbet sunucuda kapalı";

Routine PartyVoiceManager::Step() {
    working_ = true;
    // Outdated() compares against this, so it must be taken before the first wait.
    passBinding_ = binding_;
    try {
        co_await Reconcile();
    } catch (const std::exception& error) {
        // What was asked of the session before is called off, and that is no failure of the next one.
        if (!Outdated()) Fail(error);
    }
    working_ = false;
}

void PartyVoiceManager::Fail(const std::exception& error) {
    const std::string message = error.what();
    const bool notLinked = message.find("NotLinked") != std::string::npos;
    // Failures in a row wait 2, 4, 8, 16 and then 30 seconds each, until a pass that reaches its
    // end sets the delay back. An unlinked service waits 120 instead.
    retryAt_ = Clock::RealSeconds() + (notLinked ? NotLinkedSeconds : retryDelay_);
    retryDelay_ = std::min(retryDelay_ * 2, LongestRetrySeconds);
    // The same message in a row is logged once.
    if (std::exchange(lastError_, message) != message)
        Log::Warn("ZOMOBILE_PARTYVOICE: {}: {}",
                  dynamic_cast<const VoiceError*>(&error) ? "VoiceError" : "Exception", message);
    Set(Failed, notLinked ? "Oyun Vantor ses servisine bağlı değil" : "Bağlanamadı, yeniden denenecek");
}

Routine PartyVoiceManager::Reconcile() {
    const double now = Clock::RealSeconds();
    // Whatever becomes of this account, the microphone does not stay open in the party of the one before.
    if (HasChannel() && joinedFor_ != bound_.Id()) co_await backend_->LeaveAsync();
    if (Outdated()) co_return;

    if (Ready()) {
        // Each ready pass moves the limit on. Once passes are no longer ready, the channel is kept
        // for up to 90 seconds after the last one that was.
        holdUntil_ = now + HoldSeconds;
    } else if (PartyVoiceSettings::Enabled() && bound_ && HasChannel() && now < holdUntil_) {
        co_return Set(Reconnecting, "Oyun bağlantısı bekleniyor…");
    }
    // This stands before the retry check, so that leaving never waits for a retry delay.
    if (!Wanted()) co_return co_await Rest(now);
    idleSince_.reset();
    if (now < retryAt_) co_return;

    // Each of these may take long, and the player may have changed their mind meanwhile.
    auto overtaken = [this] { return Outdated() || !PartyVoiceSettings::Enabled(); };
    if (!permissionAsked_ && !PartyVoicePermissionManager::HasMicrophone()) co_await AskForMicrophone();
    if (overtaken()) co_return;
    // A changed character name fetches the configuration anew, since it is also the display name
    // at login.
    if (!config_ || configName_ != OwnName()) co_await Configure(now);
    if (overtaken() || !config_) co_return;
    if (!backend_->LoggedIn() || backend_->User() != config_->User) co_await LogIn();
    if (overtaken()) co_return;
    if (channelDirty_ || !HasChannel() || now >= recheckAt_) {
        co_await EnterChannel();
        // Without a channel the pass ends before the retry delay is reset.
        if (Outdated() || !HasChannel()) co_return;
    }

    lastError_.clear();
    retryDelay_ = FirstRetrySeconds;
    if (backend_->Recovering())
        Set(Reconnecting, "Yeniden bağlanıyor…");
    else
        SetConnected();
}

/// Without it the player only listens.
Routine PartyVoiceManager::AskForMicrophone() {
    permissionAsked_ = true;
    Set(Connecting, "Mikrofon izni bekleniyor…");
    const Answer<bool> answer;
    // The system may never answer, so the wait below has a limit of its own. An answer that comes
    // after it still updates the audio.
    PartyVoicePermissionManager::Request([answer, self = Ref<PartyVoiceManager>(this)](bool granted) {
        answer.Complete(granted);
        if (self) self->ApplyAudio();
    });
    const double end = Clock::RealSeconds() + PermissionSeconds;
    co_await Until([&] { return answer.Done() || Clock::RealSeconds() >= end; });
    if (!answer.Done() || !answer.Value()) MicrophoneDenied();
}

std::string PartyVoiceManager::OwnName() const {
    return bound_->Self().HasSelfInfo() ? bound_->Self().SelfInfo().Name : "";
}

Routine PartyVoiceManager::Configure(double now) {
    // Dropped first, so that after a failed or abandoned request the next pass asks again.
    config_.reset();
    configName_ = OwnName();
    Set(Connecting, "Bağlanıyor…");
    const auto reply = network_.RequestConfigAsync();
    co_await reply.Arrival();
    if (Outdated()) co_return;
    if (reply.Value().Available()) {
        config_ = reply.Value();
    } else if (reply.Value().Status == PartyVoiceOff) {
        retryAt_ = now + ServerOffSeconds;
        Set(Unavailable, OffOnServer);
    } else {
        throw VoiceError("sunucu ses ayarını göndermedi");
    }
}

Routine PartyVoiceManager::LogIn() {
    // A copy, so that the waits below do not depend on config_ staying set.
    const PartyVoiceConfig config = *config_;
    Set(Connecting, "Bağlanıyor…");
    co_await backend_->InitializeAsync(config, network_.Tokens());
    ApplyAudio();
    co_await backend_->LoginAsync(config.User, configName_.empty() ? config.User : configName_);
    // A fresh login has to look for its channel even if the recheck is not due yet.
    channelDirty_ = true;
}

Routine PartyVoiceManager::EnterChannel() {
    // Cleared before the request, so that a mark set while it runs is not lost.
    channelDirty_ = false;
    const auto reply = network_.RequestChannelAsync();
    co_await reply.Arrival();
    if (Outdated()) co_return;
    const std::uint8_t status = reply.Value().Status;
    const std::string& name = reply.Value().Name;
    if (status == PartyVoiceOk && !name.empty()) {
        recheckAt_ = Clock::RealSeconds() + RecheckSeconds;
        if (backend_->Channel() == name || !PartyVoiceSettings::Enabled()) co_return;
        Set(Connecting, "Kanala giriliyor…");
        // Set before the join: if the session changes meanwhile, the next pass sees the mismatch
        // and leaves.
        joinedFor_ = bound_.Id();
        co_await backend_->JoinAsync(name);
        co_return ApplyAudio();
    }
    // From here on there is no usable channel name, so the mark is put back before anything can
    // throw.
    channelDirty_ = true;
    const bool off = status == PartyVoiceOff;
    if (!off && status != PartyVoiceNoParty) throw VoiceError("sunucu parti kanalını göndermedi");
    // With voice off on the server, the next try starts from the configuration again.
    if (off) config_.reset();
    if (HasChannel()) co_await backend_->LeaveAsync();
    retryAt_ = Clock::RealSeconds() + (off ? ServerOffSeconds : NoChannelSeconds);
    Set(off ? Unavailable : Connecting, off ? OffOnServer : "Parti kanalı bekleniyor…");
}

/// Leaves; the login is kept a while for the next party.
Routine PartyVoiceManager::Rest(double now) {
    const bool enabled = PartyVoiceSettings::Enabled() && bound_;
    if (HasChannel()) co_await backend_->LeaveAsync();
    if (backend_->LoggedIn()) {
        // The first idle pass only starts the clock. Idle since second 500, the login ends in the
        // first pass after 620; when voice is switched off, it ends in the second idle pass.
        if (!idleSince_)
            idleSince_ = now;
        else if (now - *idleSince_ > IdleLogoutSeconds || !enabled)
            co_await backend_->LogoutAsync();
    }
    SetOff();
}

}  // namespace ZoMobile
