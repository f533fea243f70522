#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "base/bytes.h"

namespace ZoMobile {
inline namespace Engine {

/// What a clip holds: the bytes of its file, or plain samples.
struct SoundData {
    int rate = 44100, channels = 1;
    std::int64_t frames = 0;  ///< a frame is one sample of each channel
    Bytes file;
    std::vector<std::int16_t> samples;
};

/// Reads a clip from its start to its end. Several may read the same data at once.
class SoundReader {
public:
    /// Throws DataError when the file cannot be read.
    explicit SoundReader(std::shared_ptr<const SoundData> data);
    ~SoundReader();
    SoundReader(const SoundReader&) = delete;

    /// Always two channels, side by side. Returns how many samples came; fewer only at the end.
    std::size_t Read(std::span<std::int16_t> out);
    void Rewind();

    /// A file with its rate, channels and length. Throws DataError when it is none that can be played.
    static std::shared_ptr<const SoundData> Measured(Bytes file);

private:
    struct File;
    std::shared_ptr<const SoundData> data_;
    std::unique_ptr<File> file_;
    std::size_t position_ = 0;
};

}  // namespace Engine
}  // namespace ZoMobile
