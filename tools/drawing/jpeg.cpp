/*
 * Packs a painting into a JPEG file in memory, handing libjpeg one row of RGB bytes at a time; the
 * alpha of the pixels is left out.
 */
#include "tools/drawing/jpeg.h"

#include <cstdio>
#include <cstdlib>
#include <memory>

#include <jpeglib.h>

#include "base/numbers.h"

namespace ZoMobile::Tools {

Bytes Jpeg(Painting& picture, int quality) {
    jpeg_error_mgr errors{};
    jpeg_compress_struct work{};
    work.err = jpeg_std_error(&errors);
    jpeg_create_compress(&work);
    std::unique_ptr<jpeg_compress_struct, decltype(&jpeg_destroy_compress)> end(&work, jpeg_destroy_compress);
    unsigned char* made = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&work, &made, &size);
    work.image_width = static_cast<JDIMENSION>(picture.Width());
    work.image_height = static_cast<JDIMENSION>(picture.Height());
    work.input_components = 3;
    work.in_color_space = JCS_RGB;
    jpeg_set_defaults(&work);
    jpeg_set_quality(&work, quality, TRUE);
    jpeg_start_compress(&work, TRUE);
    Bytes row(static_cast<std::size_t>(picture.Width()) * 3);
    // JPEG keeps its top row first, while y = 0 is the bottom of a painting, so the rows go out
    // from Height() - 1 down to 0.
    for (int y = picture.Height(); y-- > 0;) {
        for (int x = 0; x < picture.Width(); ++x)
            for (int i = 0; i < 3; ++i)
                row[static_cast<std::size_t>(x * 3 + i)] =
                    static_cast<std::uint8_t>(RoundToInt(Clamp01(picture.At(x, y)[i]) * 255));
        JSAMPROW line = row.data();
        jpeg_write_scanlines(&work, &line, 1);
    }
    jpeg_finish_compress(&work);
    // The library allocates this buffer and settles its size in jpeg_finish_compress, so the copy
    // has to wait for that call, and free() returns the memory.
    Bytes file(made, made + size);
    std::free(made);
    return file;
}

}  // namespace ZoMobile::Tools
