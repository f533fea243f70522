/*
 * Synthesizes notes into a stereo buffer that is a ring, then adds a hall and writes a WAV file.
 * Each instrument gives Mix a function that yields one sample after another, and Mix places,
 * weighs and wraps them. Held tones share Sound, while harp and drum bring their own sources.
 * Reverberate works on what the buffer holds at that moment, so all notes must be mixed before it,
 * and Wave comes last.
 */
#include "tools/music/loop.h"

#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>
#include <random>

#include "base/numbers.h"

namespace ZoMobile::Tools {

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;

// Twelve semitones double it: 81 gives 880, 57 gives 220.
float Frequency(float pitch) { return 440 * std::exp2((pitch - 69) / 12); }
// A smooth step from 0 to 1, level at both ends so that fades do not click; 0.25 gives about 0.16.
// Beyond the ends it stays put.
float Rise(float share) { return share >= 1 ? 1 : share <= 0 ? 0 : share * share * (3 - 2 * share); }

}  // namespace

/// A tone that is held.
struct Loop::Tone {
    // Strengths of the fundamental and of its multiples, in order.
    std::vector<float> partials;
    float attack, release;
    float vibrato = 0;  ///< a share of the frequency
};

// Calls the source once for each sample in rising order. The sources rely on that, as they carry
// phases and decays from call to call.
template <class Source>
void Loop::Mix(const Note& note, float seconds, Source sampleAt) {
    // The squares of both sides add up to the same wherever the note stands: the middle gives 0.71
    // and 0.71, 0.6 gives 0.45 and 0.89. The side must stay within -1 and 1, or a root turns
    // invalid.
    const Vec2 sides = Vec2(std::sqrt(0.5f - note.side / 2), std::sqrt(0.5f + note.side / 2)) * note.loudness;
    const auto first = std::size_t(note.start * Rate), count = std::size_t(seconds * Rate);
    // The remainder joins end and start: what runs past the last sample is added to the first
    // ones.
    for (std::size_t i = 0; i < count; ++i)
        samples_[(first + i) % samples_.size()] += sides * sampleAt(float(i) / Rate);
}

// The release comes after the note's length, so a held tone overlaps the one that follows.
void Loop::Sound(const Note& note, const Tone& tone) {
    const float step = Frequency(note.pitch) / Rate, end = note.length + tone.release;
    float phase = 0;
    Mix(note, end, [&](float t) {
        // Phase is counted in turns and summed up, so a wavering frequency makes no jumps. The
        // vibrato sets in after 0.2 seconds and is full at 1.2.
        phase += step * (1 + tone.vibrato * Rise(t - 0.2f) * std::sin(Turn * 5 * t));
        phase -= std::floor(phase);
        // Each partial follows from the two before it.
        const float twice = 2 * std::cos(Turn * phase);
        // sin((n+1)x) = 2 cos(x) sin(nx) - sin((n-1)x), starting with sin(0) as the one before. A
        // quarter turn gives 1, 0, -1.
        float partial = std::sin(Turn * phase), before = 0, sum = 0;
        for (float strength : tone.partials) {
            sum += strength * partial;
            before = std::exchange(partial, twice * partial - before);
        }
        return sum * Rise(t / tone.attack) * Rise((end - t) / tone.release);
    });
}

// Each player has half the loudness and a fixed place, so the note's own side is not used.
void Loop::Strings(const Note& note) {
    // Two players, never quite in tune with each other.
    for (float side : {-1.0f, 1.0f})
        Sound({note.start, note.length, note.pitch + side * 0.05f, note.loudness / 2, side * 0.6f},
              {{1, 0.45f, 0.26f, 0.12f, 0.07f, 0.03f}, 0.9f, 1.1f});
}
// After the partials come attack and release in seconds, then the vibrato.
void Loop::Flute(const Note& note) { Sound(note, {{1, 0.22f, 0.1f, 0.02f}, 0.08f, 0.2f, 0.005f}); }
void Loop::Horn(const Note& note) {
    Sound(note, {{0.8f, 0.6f, 0.36f, 0.2f, 0.1f, 0.05f, 0.02f}, 0.07f, 0.16f, 0.002f});
}

void Loop::Harp(const Note& note) {
    // Higher partials are weaker, and die sooner.
    struct Partial {
        // The last two samples and the weights that make the next one from them.
        float now, before, factor, damping;
    };
    std::vector<Partial> partials;
    for (float n = 1; n <= 7; ++n) {
        const float angle = Turn * Frequency(note.pitch) * n / Rate, kept = std::exp(-(0.9f + n) / Rate);
        // Two radians a sample are about 10 kHz. Partials above that are left out, well before 16
        // kHz, half the rate, where they would fold back as false tones.
        if (angle < 2)
            partials.push_back(
                {0, -std::sin(angle) / std::pow(n, 1.7f), 2 * kept * std::cos(angle), kept * kept});
    }
    Mix(note, note.length, [&](float t) {
        float sum = 0;
        for (Partial& p : partials) {
            // A decaying sine without calls of sin: the start values stand for the samples at
            // steps 0 and -1, so the first result is kept² · sin(angle), weakened by the partial's
            // number.
            p.before = std::exchange(p.now, p.factor * p.now - p.damping * p.before);
            sum += p.now;
        }
        return sum * Rise(t / 0.004f) * Rise((note.length - t) / 0.3f);
    });
}

void Loop::Drum(const Note& note) {
    // Seeded by the start time, so the same piece gives the same noise each time.
    std::minstd_rand dice(1 + unsigned(note.start * 100));
    float phase = 0, skin = 0;
    Mix(note, note.length, [&](float t) {
        // The pitch starts at 1.8 times its value and has almost settled after a tenth of a
        // second.
        phase += Frequency(note.pitch) * (1 + 0.8f * std::exp(-30 * t)) / Rate;
        // Noise between -1 and 1, smoothed by following it only 15 percent a step. It fades much
        // sooner than the tone.
        skin += (float(dice() % 2001) / 1000 - 1 - skin) * 0.15f;
        return (std::sin(Turn * phase) * std::exp(-8 * t) + skin * std::exp(-28 * t)) * Rise(t / 0.003f) *
               Rise((note.length - t) / 0.1f);
    });
}

// Six echo lines of unequal length for each channel, those of the second 46 samples longer, so
// that the echoes do not fall together.
void Loop::Reverberate(float share) {
    // A copy, because the echoes are added to the samples while the dry sound is still being read.
    const std::vector<Vec2> dry = samples_;
    const std::size_t size = dry.size();
    for (int channel : {0, 1})
        for (std::size_t delay : {1427, 1637, 1861, 2053, 2311, 2579}) {
            std::vector<float> line(delay + std::size_t(channel) * 46);
            // The loss of one round, chosen so that an echo falls to a thousandth in 2.4 seconds;
            // the line of 1427 keeps 0.88.
            const float kept = std::pow(0.001f, float(line.size()) / (2.4f * Rate));
            float dull = 0;
            // The hall has heard the piece once already when it begins.
            for (std::size_t i = 0; i < 2 * size; ++i) {
                float& echo = line[i % line.size()];
                // Only the second round is heard; the first fills the lines with the ringing of
                // the piece's end.
                if (i >= size) samples_[i - size][channel] += echo * share / 6;
                dull += (echo - dull) * 0.55f;
                // Must come last, as it overwrites the echo just read. The input is the opposite
                // channel, and dull has lost some of its highs, as echoes do at walls.
                echo = dry[i % size][1 - channel] + dull * kept;
            }
        }
}

Bytes Loop::Wave(float level) const {
    double power = 0;
    for (Vec2 sample : samples_) power += glm::dot(sample, sample) / 2;
    // Scales the root of the mean square of both channels to the level, which takes a loop that is
    // not silent.
    const float gain = level / float(std::sqrt(power / double(samples_.size())));
    Bytes file;
    auto text = [&](std::string_view letters) { file.insert(file.end(), letters.begin(), letters.end()); };
    // Lowest byte first, as WAV wants it: 32000 in four bytes is 00 7D 00 00.
    auto number = [&](std::size_t value, int bytes) {
        for (int i = 0; i < bytes; ++i) file.push_back(std::uint8_t(value >> 8 * i));
    };
    constexpr std::size_t Plain = 1, Channels = 2, Frame = 4, Bits = 16;
    text("RIFF");
    // Counts all that follows this number: 4 for WAVE, 24 for the format, 8 for the head of the
    // data, then the samples.
    number(36 + samples_.size() * Frame, 4);
    text("WAVEfmt ");
    number(16, 4);
    number(Plain, 2);
    number(Channels, 2);
    number(Rate, 4);
    number(Rate * Frame, 4);
    number(Frame, 2);
    number(Bits, 2);
    text("data");
    number(samples_.size() * Frame, 4);
    // tanh bends loud peaks towards 1 where they would otherwise overflow. Negative samples keep
    // their two's complement in the lower two bytes.
    for (Vec2 sample : samples_)
        for (int channel : {0, 1})
            number(std::size_t(RoundToInt(std::tanh(sample[channel] * gain) * 32767)), 2);
    return file;
}

}  // namespace ZoMobile::Tools
