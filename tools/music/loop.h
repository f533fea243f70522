#pragma once

#include <vector>

#include "base/bytes.h"
#include "base/vectors.h"

namespace ZoMobile::Tools {

/// Sound in two channels whose end is joined to its start: what rings on past the end is heard at the
/// beginning, so that it repeats without a seam.
class Loop {
public:
    static constexpr int Rate = 32000;
    explicit Loop(float seconds) : samples_(std::size_t(seconds * Rate)) {}

    struct Note {
        float start, length;  ///< in seconds
        float pitch;          ///< in semitones; 69 is 440 Hz
        float loudness;
        float side = 0;  ///< from -1, left, to 1
    };
    // The instruments.
    void Harp(const Note& note);
    void Strings(const Note& note);
    void Flute(const Note& note);
    void Horn(const Note& note);
    void Drum(const Note& note);

    /// Lets it sound in a hall.
    void Reverberate(float share);
    /// As a WAV file with that mean level, where 1 is the most that a sample can be.
    Bytes Wave(float level) const;

private:
    struct Tone;
    void Sound(const Note& note, const Tone& tone);
    template <class Source>
    void Mix(const Note& note, float seconds, Source sampleAt);

    std::vector<Vec2> samples_;
};

}  // namespace ZoMobile::Tools
