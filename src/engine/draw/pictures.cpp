/*
 * Reads PNG and JPEG files into RGBA pixels, makes textures of them and writes PNG files. Rows are
 * kept from the bottom up, so readers and writer turn them round. An asset is decoded at once,
 * unless it is an awaited PNG whose chunks are intact: then its size is read ahead and decoding is
 * left to the texture. Bad files end in a DataError.
 */
#include "engine/draw/pictures.h"

// libjpeg's header needs this one before it.
#include <cstdio>

#include <jpeglib.h>
#include <png.h>
#include <zlib.h>

#include <csetjmp>
#include <cstring>

#include "base/errors.h"
#include "engine/assets/asset_store.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// Called before the pixels are allocated, so that a size claimed by a header cannot ask for huge
// memory.
void CheckSize(std::uint64_t width, std::uint64_t height, std::uint64_t most) {
    if (width == 0 || height == 0 || width > most || height > most)
        throw DataError("a picture of " + std::to_string(width) + " x " + std::to_string(height));
}

Picture ReadPng(ByteSpan file, int most) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size()))
        throw DataError(std::string("PNG: ") + image.message);
    // The size check and the allocation may throw between the two halves of reading; this frees
    // the library's state then as well.
    struct Guard {
        png_image* image;
        ~Guard() { png_image_free(image); }
    } guard{&image};
    CheckSize(image.width, image.height, most);
    image.format = PNG_FORMAT_RGBA;
    Bytes pixels(PNG_IMAGE_SIZE(image));
    // A negative stride turns the rows the other way round.
    if (!png_image_finish_read(&image, nullptr, pixels.data(), -PNG_IMAGE_ROW_STRIDE(image), nullptr))
        throw DataError(std::string("PNG: ") + image.message);
    return {int(image.width), int(image.height), std::move(pixels)};
}

/// The library ends an error with a jump, past frames of C: what such a jump passes must not need to be
/// destroyed, so all of that stands here.
struct JpegReader {
    jpeg_decompress_struct info{};
    jpeg_error_mgr errors{};
    jpeg_progress_mgr progress{};
    // Set anew by both methods, since a jump back is valid only while the function that called
    // setjmp is still running.
    std::jmp_buf failed;
    char message[JMSG_LENGTH_MAX] = "";
    Bytes pixels;

    // `info` starts out zeroed, so this also works when creation failed or was not reached.
    ~JpegReader() { jpeg_destroy_decompress(&info); }

    bool ReadSize(ByteSpan file) {
        // The error handler and the client data come before creation, which may fail itself and
        // keeps these two fields.
        info.err = jpeg_std_error(&errors);
        info.client_data = this;
        errors.error_exit = [](j_common_ptr common) {
            auto* reader = static_cast<JpegReader*>(common->client_data);
            common->err->format_message(common, reader->message);
            std::longjmp(reader->failed, 1);
        };
        // Warnings are dropped; what the library can recover from does not fail the picture.
        errors.emit_message = [](j_common_ptr, int) {};
        if (setjmp(failed)) return false;
        jpeg_create_decompress(&info);
        jpeg_mem_src(&info, file.data(), file.size());
        jpeg_read_header(&info, TRUE);
        return true;
    }

    // Needs a successful ReadSize, and `pixels` already large enough for the whole picture.
    bool ReadPixels() {
        if (setjmp(failed)) return false;
        // Every scan walks the whole picture, however few bytes it has; real files have about ten.
        info.progress = &progress;
        // The library calls this while it reads, which allows leaving in the midst of a file with
        // the same jump as its errors.
        progress.progress_monitor = [](j_common_ptr common) {
            constexpr int MostScans = 64;
            auto* reader = static_cast<JpegReader*>(common->client_data);
            if (reader->info.input_scan_number <= MostScans) return;
            std::strcpy(reader->message, "too many scans");
            std::longjmp(reader->failed, 1);
        };
        info.out_color_space = JCS_EXT_RGBA;
        jpeg_start_decompress(&info);
        while (info.output_scanline < info.output_height) {
            const std::size_t row = info.output_height - 1 - info.output_scanline;
            JSAMPROW start = &pixels[row * info.output_width * 4];
            jpeg_read_scanlines(&info, &start, 1);
        }
        return true;
    }
};

Picture ReadJpeg(ByteSpan file, int most) {
    JpegReader reader;
    bool good = reader.ReadSize(file);
    if (good) {
        // Checking and allocating happen between the two methods, outside the reach of their
        // jumps, because both may throw.
        CheckSize(reader.info.image_width, reader.info.image_height, most);
        // Begins with size_t so that the product is not worked out in 32 bits.
        reader.pixels.resize(std::size_t(4) * reader.info.image_width * reader.info.image_height);
        good = reader.ReadPixels();
    }
    if (!good) throw DataError(std::string("JPEG: ") + reader.message);
    return {int(reader.info.image_width), int(reader.info.image_height), std::move(reader.pixels)};
}

}  // namespace

Picture DecodePicture(ByteSpan file, int mostAcross) {
    // The kind is told by the first bytes, whatever the file is called.
    constexpr std::uint8_t png[] = {0x89, 'P', 'N', 'G'}, jpeg[] = {0xFF, 0xD8, 0xFF};
    if (file.size() > sizeof png && std::memcmp(file.data(), png, sizeof png) == 0)
        return ReadPng(file, mostAcross);
    if (file.size() > sizeof jpeg && std::memcmp(file.data(), jpeg, sizeof jpeg) == 0)
        return ReadJpeg(file, mostAcross);
    throw DataError("a picture that is neither PNG nor JPEG");
}

// The four bytes must lie within the file; 00 00 01 00 gives 256.
static std::uint32_t BigEndianAt(ByteSpan file, std::size_t at) {
    return std::uint32_t(file[at]) << 24 | file[at + 1] << 16 | file[at + 2] << 8 | file[at + 3];
}

// Gives the size if the sums of all chunks up to IEND are right. Otherwise the caller decodes at
// once, so a damaged file fails there and not when the texture asks for its pixels.
std::optional<std::pair<int, int>> SizeAhead(const AssetFile& awaited) {
    const ByteSpan file = awaited.bytes;
    if (!awaited.awaited) return {};
    constexpr std::size_t signature = 8, around = 12;  // length, type and sum of each chunk
    // 13 is the length of the header chunk's data, so the reads of width at 16 and height at 20
    // stay inside the file.
    if (file.size() < signature + around + 13 || png_sig_cmp(file.data(), 0, signature) != 0) return {};
    for (std::size_t at = signature; file.size() - at >= around;) {
        const std::size_t length = BigEndianAt(file, at);
        // Compared by subtraction, as adding a huge length could overflow. It also keeps `at`
        // within the file, so the loop's own subtraction cannot wrap.
        if (length > file.size() - at - around) return {};
        // The sum covers the type and the data but not the length field.
        const ByteSpan summed = file.subspan(at + 4, length + 4);
        if (crc32(0, summed.data(), uInt(summed.size())) != BigEndianAt(file, at + 8 + length)) return {};
        if (AsText(summed).starts_with("IEND")) {
            const auto width = BigEndianAt(file, signature + 8), height = BigEndianAt(file, signature + 12);
            // A zero wraps round to the largest number and is refused with the too large ones; the
            // limit itself passes.
            if (width - 1 >= Texture::MostPixelsAcross || height - 1 >= Texture::MostPixelsAcross) return {};
            return std::pair(int(width), int(height));
        }
        at += length + around;
    }
    return {};
}

// The returned function makes the texture. `finish`, if given, may alter the decoded pixels and
// filter first.
std::function<Ref<Texture>()> ReadPictureAsset(const AssetFile& file, PictureFinish finish) {
    auto decode = [finish = std::move(finish)](ByteSpan bytes) {
        Picture picture = DecodePicture(bytes);
        Texture::Decoded decoded{std::move(picture.pixels)};
        if (finish) finish(decoded, picture.width, picture.height);
        return std::pair(Vec2(picture.width, picture.height), std::move(decoded));
    };
    // The path without its ending, "ui/a" for "ui/a.png"; KeepOnCardOnly finds the file again by
    // this name.
    auto named = [name = file.path.substr(0, file.path.rfind('.'))](Ref<Texture> texture) {
        texture->name = name;
        return texture;
    };
    if (const auto size = SizeAhead(file))
        return [=, bytes = file.bytes] {
            return named(MakeAsset<Texture>(size->first, size->second,
                                            [decode, bytes] { return decode(bytes).second; }));
        };
    // Shared, so that copies of the returned function do not copy the pixels. They are moved out
    // when it runs, so it is good for one call.
    auto picture = std::make_shared<std::pair<Vec2, Texture::Decoded>>(decode(file.bytes));
    return [=] {
        auto& [size, decoded] = *picture;
        auto texture = Texture::Make(int(size.x), int(size.y), std::move(decoded.pixels));
        texture->filter = decoded.filter.value_or(texture->filter);
        return named(texture);
    };
}

Ref<Texture> ReadPicture(ByteSpan file) {
    Picture picture = DecodePicture(file);
    return Texture::Make(picture.width, picture.height, std::move(picture.pixels));
}

void KeepOnCardOnly(Texture& loaded) {
    if (loaded.name.empty()) return;  // there is no file to read it from again
    // The path is copied into the function, which may run long after this call. It tries the
    // endings in turn and gives empty bytes if no file is found.
    loaded.ReleasePixels([path = loaded.name + (loaded.Slices() > 0 ? ".slices" : "")] {
        for (const char* ending : {".png", ".jpg", ".jpeg"})
            if (const auto file = AssetStore::ReadFile(path + ending)) return DecodePicture(*file).pixels;
        return Bytes();
    });
}

std::string_view PlainName(const Texture& picture) {
    // Without a slash rfind gives the largest number, and adding 1 makes it 0: the whole name. The
    // view is valid while the picture's name is unchanged.
    return std::string_view(picture.name).substr(picture.name.rfind('/') + 1);
}

Bytes WritePng(int width, int height, ByteSpan pixels) {
    if (width <= 0 || height <= 0 || pixels.size() != std::size_t(4) * width * height)
        throw ArgumentError("pixels of a picture do not fit its size");
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(width);
    image.height = static_cast<png_uint_32>(height);
    image.format = PNG_FORMAT_RGBA;
    // An upper bound for the file. Writing replaces it with the true size, to which the buffer is
    // then cut.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    Bytes file(size);
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, pixels.data(), -width * 4, nullptr))
        throw DataError(std::string("PNG: ") + image.message);
    file.resize(size);
    return file;
}

}  // namespace Engine
}  // namespace ZoMobile
