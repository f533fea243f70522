#include <future>

#include "base/numbers.h"
#include "base/record.h"
#include "base/text.h"
#include "tools/music/loop.h"
#include "tools/pack/recipes.h"

namespace ZoMobile::Tools {

namespace {

/// A piece as plans/music/pieces.json writes it. Notes are steps of its scale, from 1; 8 is the octave and 0
/// the step below the first.
struct Piece {
    std::string name;
    float tempo = 72;             ///< beats a minute
    int root = 62;                ///< the pitch of the first step
    std::vector<int> scale;       ///< the semitones of seven steps
    std::vector<int> chords;      ///< on which step each bar stands
    std::string harp;             ///< a bar, in half beats: which tone of the chord, from 0; "." is a rest
    std::string drums;            ///< the same: "O" the great drum, "o" the small one
    std::string voice = "flute";  ///< or "horn"
    std::string
        melody;  ///< a word a beat: a step, "3,4" two of them, "-" holds on, "." rests; "|" is ornament

    template <class V>
    void Fields(V& field) {
        field("name", name);
        field("tempo", tempo);
        field("root", root);
        field("scale", scale);
        field("chords", chords);
        field("harp", harp);
        field("drums", drums);
        field("voice", voice);
        field("melody", melody);
    }

    float Beat() const { return 60 / tempo; }
    float Bar() const { return Beat() * float(harp.size()) / 2; }
    float Pitch(int step) const {
        constexpr int Below = 4;  // octaves, so that nothing negative is divided
        const int from = step - 1 + 7 * Below;
        return float(root + 12 * (from / 7 - Below) + scale.at(std::size_t(from % 7)));
    }
};

void Accompany(const Piece& piece, Loop& loop) {
    for (std::size_t bar = 0; bar < piece.chords.size(); ++bar) {
        const float start = piece.Bar() * float(bar);
        const int chord = piece.chords[bar] > 4 ? piece.chords[bar] - 7 : piece.chords[bar];
        auto tone = [&](int n) { return piece.Pitch(chord + n % 3 * 2 + n / 3 * 7) - 12; };
        loop.Strings({start, piece.Bar(), tone(0) - 12, 0.2f});
        for (int n : {2, 3, 4}) loop.Strings({start, piece.Bar(), tone(n), 0.1f});
        for (std::size_t half = 0; half < piece.harp.size(); ++half) {
            const float at = start + piece.Beat() * float(half) / 2, stress = half % 2 ? 0.75f : 1;
            if (const int n = piece.harp[half] - '0'; n >= 0)
                loop.Harp({at, 2.2f, tone(n), 0.26f * stress, float(n) * 0.14f - 0.5f});
            const char drum = half < piece.drums.size() ? piece.drums[half] : '.';
            if (drum == 'O') loop.Drum({at, 0.7f, 36, 0.7f * stress});
            if (drum == 'o') loop.Drum({at, 0.4f, 48, 0.3f * stress, 0.3f});
        }
    }
}

void Sing(const Piece& piece, Loop& loop) {
    std::vector<Loop::Note> notes;
    float at = 0;
    for (std::string_view beat : Split(piece.melody, ' ')) {
        if (beat == "|") continue;
        const auto words = Split(beat, ',');
        const float length = piece.Beat() / float(words.size());
        for (std::string_view word : words) {
            if (word == "-" && !notes.empty())
                notes.back().length += length;
            else if (const auto step = ParseInteger(word))
                notes.push_back({at, length - 0.06f, piece.Pitch(int(*step)), 0.24f, 0.15f});
            else if (word != ".")
                throw DataError(piece.name + ": no note: " + std::string(word));
            at += length;
        }
    }
    if (std::abs(at - piece.Bar() * float(piece.chords.size())) > 0.01f)
        throw DataError(piece.name + ": the melody is not as long as the chords");
    for (const Loop::Note& note : notes) piece.voice == "horn" ? loop.Horn(note) : loop.Flute(note);
}

Bytes Compose(const Piece& piece) {
    Loop loop(piece.Bar() * float(piece.chords.size()));
    Accompany(piece, loop);
    Sing(piece, loop);
    loop.Reverberate(0.7f);
    return EncodeSound(loop.Wave(0.12f));
}

}  // namespace

void ComposePieces(Pack& pack) {
    const auto pieces = ReadJson<std::vector<Piece>>(AsText(pack.Files().at("plans/music/pieces.json")));
    std::vector<std::future<Bytes>> files;
    for (const Piece& piece : pieces) files.push_back(std::async(std::launch::async, Compose, piece));
    for (std::size_t i = 0; i < pieces.size(); ++i)
        pack.Add("Audio/ZO/" + pieces[i].name + ".ogg", files[i].get());
}

}  // namespace ZoMobile::Tools
