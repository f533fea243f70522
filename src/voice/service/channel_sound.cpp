/*
 * Carries speech both ways for a channel, one pass per call of Work: it takes over the newest
 * wishes, encodes what the microphone has recorded, and mixes the decoded speech of the seats for
 * the speakers. Follow comes first, so that Record and Play find the seats and encoder that the
 * wishes call for. Other threads touch only the fields under guard_; the rest is used without a
 * lock. Play keeps the frames it has mixed, and Record gives them to the encoder as the echo to
 * remove.
 */
#include "voice/service/channel_sound.h"

#include "base/log.h"
#include "base/numbers.h"

namespace ZoMobile {

/// A sound device takes some 25 ms at a time.
static constexpr int SpeakersAhead = SpeechRate * 30 / 1000;
static constexpr std::size_t MostHeard = 256, MostPlayed = 5;
static constexpr float LeastEnergy = 0.001f;

void ChannelSound::Wish(Wishes wishes) {
    std::lock_guard lock(guard_);
    newWishes_ = std::move(wishes);
}

void ChannelSound::Hear(std::uint16_t seat, std::uint16_t number, ByteSpan packet) {
    std::lock_guard lock(guard_);
    // When full, the oldest packet makes room for the new one.
    if (inbox_.size() == MostHeard) inbox_.pop_front();
    inbox_.push_back({seat, number, Bytes(packet.begin(), packet.end())});
}

float ChannelSound::EnergyOf(std::uint16_t seat) {
    std::lock_guard lock(guard_);
    const auto found = energies_.find(seat);
    return found == energies_.end() ? 0 : found->second;
}

float ChannelSound::OwnEnergy() {
    std::lock_guard lock(guard_);
    return ownEnergy_;
}

void ChannelSound::Work() {
    Follow();
    Record();
    Play();
    std::lock_guard lock(guard_);
    ownEnergy_ = encoder_ ? encoder_->Energy() : 0;
    std::erase_if(energies_, [&](const auto& entry) { return !seats_.contains(entry.first); });
    for (const auto& [number, seat] : seats_) energies_[number] = seat.energy;
}

void ChannelSound::Follow() {
    {
        std::lock_guard lock(guard_);
        if (!newWishes_) return;
        wishes_ = *std::exchange(newWishes_, {});
    }
    std::erase_if(seats_, [&](const auto& entry) { return !wishes_.seats.contains(entry.first); });
    // A seat that stays keeps its decoder and whatever that holds; only new seats get a fresh one.
    for (const auto& [seat, gain] : wishes_.seats) seats_.try_emplace(seat);

    if (!wishes_.inChannel || wishes_.inputMuted) {
        microphone_.reset();
        return encoder_.reset();
    }
    // The encoder stays even if no microphone was found, so later wishes do not try to open one
    // again until the input has been muted or the channel left.
    if (!encoder_) {
        encoder_.emplace();
        microphone_ = opener_(SpeechRate);
        if (!microphone_) Log::WarnOnce("ZOMOBILE_PARTYVOICE: mikrofon bulunamadı");
        played_.clear();
    }
    encoder_->Set(wishes_.processing);
}

void ChannelSound::Record() {
    SpeechFrame recorded;
    while (microphone_ && microphone_->Read(recorded)) {
        const ByteSpan packet = encoder_->Encode(recorded, played_.empty() ? SpeechFrame{} : played_.front());
        if (!played_.empty()) played_.pop_front();
        // Counts recorded frames, not sent packets, so a frame without a packet leaves a gap in
        // the numbers. After 65535 comes 0.
        ++number_;
        if (!packet.empty() && wishes_.send) wishes_.send(number_, packet);
    }
}

void ChannelSound::Play() {
    // The lock is held only to take a packet out, so Hear need not wait for a decoder.
    for (std::unique_lock lock(guard_); !inbox_.empty(); lock.lock()) {
        const Heard heard = std::move(inbox_.front());
        inbox_.pop_front();
        lock.unlock();
        if (const auto seat = seats_.find(heard.seat); seat != seats_.end())
            seat->second.decoder.Put(heard.number, heard.packet);
    }
    if (seats_.empty()) return;
    for (int waiting = speakers_.Waiting(); waiting < SpeakersAhead; waiting += SpeechFrameSamples) {
        std::array<float, SpeechFrameSamples> sum{};
        SpeechFrame frame;
        for (auto& [number, seat] : seats_) {
            // Zero stands for nobody speaking, so even a very quiet decoded frame is raised to
            // LeastEnergy. Decoding goes on while the output is muted.
            seat.energy = seat.decoder.Next(frame) ? std::max(Loudness(frame), LeastEnergy) : 0;
            if (seat.energy == 0 || wishes_.outputMuted) continue;
            // Follow keeps the same seats in both maps, so the lookup adds none.
            const float gain = wishes_.seats[number] * wishes_.outputGain;
            for (std::size_t i = 0; i < sum.size(); ++i) sum[i] += frame[i] * gain;
        }
        // Voices add up beyond 16 bits: two samples of 20000 make 40000, which is cut to 32767
        // instead of wrapping.
        for (std::size_t i = 0; i < sum.size(); ++i)
            frame[i] = static_cast<std::int16_t>(Clamp(sum[i], -32767.0f, 32767.0f));
        speakers_.Append(frame);
        // What is compared with the microphone must not be older than its echo.
        if (played_.size() == MostPlayed) played_.clear();
        played_.push_back(frame);
    }
}

}  // namespace ZoMobile
