/*
 * Encodes a sound file held in memory as Ogg Vorbis by way of two files in a temporary folder.
 */
#include <sndfile.h>

#include <array>
#include <memory>

#include "base/files.h"
#include "tools/pack/recipes.h"

namespace ZoMobile::Tools {

using SoundFile = std::unique_ptr<SNDFILE, decltype(&sf_close)>;

static SoundFile Open(const std::string& path, int mode, SF_INFO& info) {
    SoundFile file(sf_open(path.c_str(), mode, &info), &sf_close);
    // A failed open leaves no handle to ask, so the library is asked for its last general error.
    if (!file) throw DataError(sf_strerror(nullptr));
    return file;
}

Bytes EncodeSound(ByteSpan source) {
    Files::TemporaryFolder folder;
    std::string from = folder.Path() / "source", to = folder.Path() / "packed";
    Files::Replace(from, source);
    {
        SF_INFO info{};
        SoundFile in = Open(from, SFM_READ, info);
        // Rate and channels stay as the reader found them; only the format changes.
        info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
        SoundFile out = Open(to, SFM_WRITE, info);
        // The encoder keeps all that it is given at once on its stack.
        std::array<float, 4096> piece{};
        // Counts are in frames: with two channels a piece holds 2048. Zero means the end.
        while (sf_count_t count =
                   sf_readf_float(in.get(), piece.data(), sf_count_t(piece.size()) / info.channels))
            sf_writef_float(out.get(), piece.data(), count);
    }
    // Both handles were closed with the block above, which completes the packed file before it is
    // read.
    return *Files::Read(to);
}

}  // namespace ZoMobile::Tools
