/*
 * Turns a clip's data into 16-bit stereo, whether it is an encoded file or plain samples. Each
 * reader keeps its own place, and for a file its own libsndfile handle, while the data is shared
 * and never changed. Measured opens a file just long enough to learn its format; the decoding is
 * left to Read.
 */
#include "engine/sound/sound_data.h"

#include <sndfile.h>

#include <algorithm>

namespace ZoMobile {
inline namespace Engine {

/// libsndfile's view of a file in memory.
struct SoundReader::File {
    explicit File(ByteSpan content) : bytes(content) {
        SF_VIRTUAL_IO access{};
        access.get_filelen = [](void* self) { return Of(self).Size(); };
        access.seek = [](sf_count_t offset, int whence, void* self) {
            File& file = Of(self);
            sf_count_t start = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? file.at : file.Size();
            // The place stays between 0 and the size, which read relies on when it subtracts.
            return file.at = std::clamp<sf_count_t>(start + offset, 0, file.Size());
        };
        access.read = [](void* out, sf_count_t count, void* self) {
            File& file = Of(self);
            // Gives what is left near the end: at 9000 of 10000 bytes, a wish for 4096 brings
            // 1000.
            count = std::clamp<sf_count_t>(count, 0, file.Size() - file.at);
            std::copy_n(file.bytes.begin() + file.at, count, static_cast<std::uint8_t*>(out));
            file.at += count;
            return count;
        };
        access.write = [](const void*, sf_count_t, void*) { return sf_count_t{0}; };
        access.tell = [](void* self) { return Of(self).at; };
        // libsndfile keeps this pointer for its callbacks, so a File must stay where it was made.
        handle = sf_open_virtual(&access, SFM_READ, &info, this);
        if (!handle) throw DataError(std::string("not a sound file: ") + sf_strerror(nullptr));
    }
    ~File() { sf_close(handle); }
    File(const File&) = delete;

    static File& Of(void* self) { return *static_cast<File*>(self); }
    sf_count_t Size() const { return static_cast<sf_count_t>(bytes.size()); }

    ByteSpan bytes;
    sf_count_t at = 0;
    SF_INFO info{};
    SNDFILE* handle = nullptr;
};

SoundReader::SoundReader(std::shared_ptr<const SoundData> data) : data_(std::move(data)) {
    // The File only views the bytes. data_ is declared before file_ and so outlives it.
    if (!data_->file.empty()) file_ = std::make_unique<File>(data_->file);
}
SoundReader::~SoundReader() = default;

std::size_t SoundReader::Read(std::span<std::int16_t> out) {
    auto channels = static_cast<std::size_t>(data_->channels);
    // Halved for mono too, because each frame fills two places in the end. The data may have no
    // more than two channels, or a file's frames would not fit into `out`.
    std::size_t frames = out.size() / 2;
    if (file_) {
        auto read = sf_readf_short(file_->handle, out.data(), static_cast<sf_count_t>(frames));
        frames = static_cast<std::size_t>(std::max<sf_count_t>(read, 0));
    } else {
        // position_ counts samples, not frames, hence the division.
        frames = std::min(frames, (data_->samples.size() - position_) / channels);
        std::copy_n(data_->samples.begin() + static_cast<std::ptrdiff_t>(position_), frames * channels,
                    out.begin());
        position_ += frames * channels;
    }
    if (channels == 1)
        for (std::size_t i = frames; i-- > 0;) out[2 * i] = out[2 * i + 1] = out[i];
    return frames * 2;
}

void SoundReader::Rewind() {
    position_ = 0;
    if (file_) sf_seek(file_->handle, 0, SEEK_SET);
}

std::shared_ptr<const SoundData> SoundReader::Measured(Bytes bytes) {
    auto data = std::make_shared<SoundData>();
    data->file = std::move(bytes);
    // Opened on the bytes in their final place, after the move. Throws if libsndfile does not know
    // them.
    File file(data->file);
    data->rate = file.info.samplerate;
    data->channels = file.info.channels;
    data->frames = file.info.frames;
    if (data->channels > 2) throw DataError("sound with more than two channels");
    return data;
}

}  // namespace Engine
}  // namespace ZoMobile
