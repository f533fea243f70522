/*
 * Speaks OpenGL ES 3 for the renderer: it makes and frees context objects, sets drawing state,
 * fills uniforms and uploads pictures, bones and slices. One static state remembers what the
 * context has set, so the setters compare first and return early on a match; whoever changes the
 * context without it must call Forget. Begin comes first and notices a new context, then
 * BeginFrame takes turns between two sets of per-picture memory, and BeginPainting moves to the
 * next entry before instances or bones are written. Apply sends a program's values and passes its
 * pictures to Bind, which uploads changed pixels on the way.
 */
#include "engine/draw/gpu/gpu.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <map>

#include "engine/draw/graphics.h"
#include "engine/draw/render_texture.h"
#include "engine/platform/window.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

using Kind = GpuName::Kind;

// Units 0 to 15, so that MaskUnit and BonesUnit, the last two, have their places in
// State::textures.
constexpr int UnitCount = 16;

/// What a picture is painted from: its things' places, and their bones as a texture.
struct PaintMemory {
    GpuName instances, bones;
    // Height of the bone texture as allocated. It only grows, so later pictures with fewer bones
    // reuse the storage.
    int boneRows = 0;
};

// Mirrors one graphics context. Names of 0 and settings of -1 mean unknown, and no real name or
// setting equals them, so the next call goes through to the context.
struct State {
    // Keyed by the shader's address, keywords and variant. References into a map stay valid while
    // others are added, which lets Use return one.
    std::map<std::tuple<const Shader*, std::uint32_t, GpuVariant>, GpuProgram> programs;
    std::uint32_t program = 0, array = 0;
    std::array<std::uint32_t, UnitCount> textures{};
    int blending = -1, depth = -1, culling = -1;
    bool halfFloats = false, anisotropy = false;
    // One for each picture of a frame. The card may still read those of the last frame, so they take turns.
    std::vector<PaintMemory> paintings[2];
    // The turn picks one of the two lists. The painting counts from 1 once BeginPainting has run;
    // at 0 there is no current one, and Painting() must not be called.
    std::size_t turn = 0, painting = 0;
    PaintMemory& Painting() { return paintings[turn][painting - 1]; }
    GLsync frame = nullptr;  // passed when all before the last frame is drawn
};
State state;

GpuName Made(Kind kind, void (*make)(GLsizei, GLuint*)) {
    GLuint name = 0;
    make(1, &name);
    return GpuName(kind, name);
}

// Needs the context current that made the name. Begin calls it only after it has compared
// contexts.
void Free(const Gpu::Released& released) {
    const GLuint* name = &released.name;
    switch (released.kind) {
        case Kind::Texture:
            return glDeleteTextures(1, name);
        case Kind::Buffer:
            return glDeleteBuffers(1, name);
        case Kind::VertexArray:
            return glDeleteVertexArrays(1, name);
        case Kind::Framebuffer:
            return glDeleteFramebuffers(1, name);
        case Kind::Renderbuffer:
            return glDeleteRenderbuffers(1, name);
        case Kind::Program:
            return glDeleteProgram(*name);
    }
}

void SetUniform(int location, const PropertyValue& value, const PropertyValue& start) {
    // The start value decides on the kind; what was set may be a number for a vector or the other way round.
    if (std::holds_alternative<std::vector<Vec4>>(start)) {
        const auto* values = std::get_if<std::vector<Vec4>>(&value);
        const auto count = std::get<std::vector<Vec4>>(start).size();
        // The upload reads as many vectors as the start value has, so a shorter list would be read
        // past its end. It is skipped, and the uniform keeps what it had.
        if (!values || values->size() < count) return;
        // Four vectors always go out as one matrix, column by column; a list of any other length
        // goes out as an array of vectors.
        if (count == 4)
            glUniformMatrix4fv(location, 1, GL_FALSE, &(*values)[0].x);
        else
            glUniform4fv(location, static_cast<GLsizei>(count), &(*values)[0].x);
        return;
    }
    Vec4 vector(0);
    // A plain number fills all four parts: 0.5 for a vector uniform becomes (0.5, 0.5, 0.5, 0.5).
    // A vector given for a number uniform leaves only its x.
    if (const float* number = std::get_if<float>(&value)) vector = Vec4(*number);
    if (const Vec4* given = std::get_if<Vec4>(&value)) vector = *given;
    if (std::holds_alternative<float>(start))
        glUniform1f(location, vector.x);
    else
        glUniform4f(location, vector.x, vector.y, vector.z, vector.w);
}

constexpr GLenum AnisotropyParameter = 0x84FE;

void ActivateUnit(int unit) { glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit)); }

}  // namespace

std::vector<Gpu::Released>& Gpu::ReleasedNames() {
    // Never destroyed: assets in statics are let go after everything else.
    static auto& names = *new std::vector<Released>;
    return names;
}

bool Gpu::Begin() {
    const std::uint32_t context = Window::Context();
    if (context != GpuName::context) {
        // Names from the earlier context mean nothing in this one, where the same numbers may
        // belong to other objects. They are dropped, not freed.
        ReleasedNames().clear();
        GpuName::context = context;
        state = {};
        if (context) {
            state.halfFloats =
                Offers("GL_EXT_color_buffer_half_float") || Offers("GL_EXT_color_buffer_float");
            state.anisotropy = Offers("GL_EXT_texture_filter_anisotropic");
            // Rows lie tightly packed in memory. With the default alignment of 4, a one-byte
            // picture 5 wide would be read as if each row took 8 bytes.
            glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
            glPixelStorei(GL_PACK_ALIGNMENT, 1);
            // What a mesh without such a list has at each vertex.
            glVertexAttrib4f(1, 0, 1, 0, 0);
            glVertexAttrib4f(3, 1, 1, 1, 1);
        }
    }
    if (!context) return false;
    if (!ReleasedNames().empty()) {
        for (const Released& released : ReleasedNames()) Free(released);
        ReleasedNames().clear();
        // Deleting a bound object unbinds it, and the driver may give its number to a new one. A
        // remembered number would then match wrongly and the binding would be skipped.
        Forget();
    }
    return true;
}

GpuName Gpu::Make(Kind kind) {
    // In the order of the kinds.
    void (*const makers[])(GLsizei, GLuint*) = {glGenTextures, glGenBuffers, glGenVertexArrays,
                                                glGenFramebuffers, glGenRenderbuffers};
    // The kind is the index, so a new kind needs its maker at the same position. Program has none
    // here.
    return Made(kind, makers[int(kind)]);
}

bool Gpu::Offers(std::string_view extension) {
    GLint count = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (GLint i = 0; i < count; ++i)
        if (extension == reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, GLuint(i)))) return true;
    return false;
}

bool Gpu::DrawsHalfFloats() { return state.halfFloats; }

void Gpu::BeginFrame() {
    constexpr GLuint64 second = 1'000'000'000;
    if (state.frame) {
        // The fence was set when the last frame began, so passing it means that the frame before
        // that is drawn and its memory may be written again. The flush makes sure that the fence
        // reaches the card; the wait ends after one second at the latest.
        glClientWaitSync(state.frame, GL_SYNC_FLUSH_COMMANDS_BIT, second);
        glDeleteSync(state.frame);
    }
    state.frame = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    // Comes after the wait, since the other list was last written two frames ago. Its buffers and
    // textures are kept and filled anew.
    state.turn = 1 - state.turn;
    state.painting = 0;
}

void Gpu::Target(RenderTexture* picture) {
    if (!picture) return glBindFramebuffer(GL_FRAMEBUFFER, 0);
    if (picture->framebuffer) return glBindFramebuffer(GL_FRAMEBUFFER, picture->framebuffer.Get());
    // Gives the picture a texture with storage before it is attached below. This may return early
    // and leave another unit active, which is why unit 0 is activated before the storage is
    // replaced.
    Bind(picture, 0);
    picture->framebuffer = Made(Kind::Framebuffer, glGenFramebuffers);
    // Replaces the storage with half floats where the card can draw into them. Elsewhere the
    // picture keeps the format from its upload.
    if (picture->kind.halfFloat && state.halfFloats) {
        ActivateUnit(0);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA16F, picture->Width(), picture->Height(), 0, GL_RGBA,
                     GL_HALF_FLOAT, nullptr);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, picture->framebuffer.Get());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture->handle.Get(), 0);
    if (!picture->kind.depth) return;
    picture->depth = Made(Kind::Renderbuffer, glGenRenderbuffers);
    glBindRenderbuffer(GL_RENDERBUFFER, picture->depth.Get());
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, picture->Width(), picture->Height());
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER,
                              picture->depth.Get());
}

void Gpu::SetBones(std::span<const Vec4> rows) {
    // Three texels make a bone, so 1023 texels hold 341 bones and no bone is split between rows.
    // For 400 bones there are 1200 texels: one whole row, then 177 texels in the second. The
    // shader must unfold its index with the same width.
    constexpr int across = 1023;  // whole bones in each row
    if (rows.empty()) return;
    PaintMemory& memory = state.Painting();
    const bool fresh = !memory.bones;
    if (fresh) memory.bones = Made(Kind::Texture, glGenTextures);
    ActivateUnit(BonesUnit);
    glBindTexture(GL_TEXTURE_2D, memory.bones.Get());
    // Bound without Bind, so it is recorded here; otherwise a later Bind on this unit could trust
    // an outdated name.
    state.textures[BonesUnit] = memory.bones.Get();
    if (fresh) {
        memory.boneRows = 0;
        // The default filter wants mipmaps, which this texture lacks, and 32-bit floats cannot be
        // filtered linearly without an extension. Without these settings it would not be readable.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    }
    const int whole = int(rows.size()) / across, rest = int(rows.size()) % across;
    if (whole + 1 > memory.boneRows) {
        memory.boneRows = whole + 1;
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, across, memory.boneRows, 0, GL_RGBA, GL_FLOAT, nullptr);
    }
    if (whole) glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, across, whole, GL_RGBA, GL_FLOAT, rows.data());
    const Vec4* last = rows.data() + std::size_t(whole) * across;
    if (rest) glTexSubImage2D(GL_TEXTURE_2D, 0, 0, whole, rest, 1, GL_RGBA, GL_FLOAT, last);
}

void Gpu::BeginPainting() {
    auto& paintings = state.paintings[state.turn];
    // Compares before it counts: with two entries, the third call finds 2 == 2, adds one and
    // leaves the counter at 3, so Painting() gives index 2. Adding may move the entries, so a
    // reference must not be kept across this call.
    if (state.painting++ == paintings.size()) paintings.emplace_back();
    if (!state.Painting().instances) state.Painting().instances = Made(Kind::Buffer, glGenBuffers);
}

void Gpu::BindInstances() { glBindBuffer(GL_ARRAY_BUFFER, state.Painting().instances.Get()); }

void Gpu::Forget() {
    state.program = state.array = 0;
    state.textures.fill(0);
    state.blending = state.depth = state.culling = -1;
}

const GpuProgram& Gpu::Use(const Shader& shader, std::uint32_t keywords, GpuVariant variant) {
    const auto key = std::make_tuple(&shader, keywords, variant);
    auto found = state.programs.find(key);
    if (found == state.programs.end()) {
        // A program that failed to link is stored too, without a name, so it is not linked again
        // on each use. The program in use before then stays in place.
        found = state.programs.emplace(key, GpuProgram::Linked(shader, keywords, variant)).first;
        state.program = 0;  // another one was in use while it was made
    }
    const GpuProgram& program = found->second;
    if (const std::uint32_t name = program.name.Get(); name && name != state.program) {
        glUseProgram(name);
        state.program = name;
    }
    return program;
}

void Gpu::Apply(const GpuProgram& program, const GpuValues& values) {
    static const Property mainPicture("_BaseMap");
    ++Graphics::Drawn.looks;
    for (const GpuProgram::Slot& slot : program.slots) {
        const PropertyValue* value = values.own ? values.own->Find(slot.property) : nullptr;
        if (!value && values.material) value = values.material->Values().Find(slot.property);
        if (!value && values.world) value = values.world->Find(slot.property);
        if (!value) value = &slot.start;
        if (slot.unit < 0) {
            SetUniform(slot.location, *value, slot.start);
            continue;
        }
        const auto* given = std::get_if<Ref<Texture>>(value);
        const Texture* picture = given ? given->Get() : nullptr;
        // A shader reads either plain pictures or slices.
        const Texture* start = std::get<Ref<Texture>>(slot.start).Get();
        // The start value tells which kind of sampler the shader has. A picture of the other kind
        // cannot be read through it, so the start picture takes its place.
        if ((picture && picture->Slices() > 0) != (start && start->Slices() > 0)) picture = start;
        if (slot.property == mainPicture) {
            if (values.mainPicture) picture = values.mainPicture;
            glUniform1f(program.Place(GpuValue::Filmed), picture && picture->Filmed() ? 1.0f : 0.0f);
            glUniform1f(program.Place(GpuValue::MipBias), picture ? picture->mipBias : 0);
        }
        Bind(picture, slot.unit);
    }
}

void Gpu::SetBlending(Blend source, Blend target) {
    // Sixteen exceeds the eleven factors, so each pair has its own number. The factors below stand
    // in the order of Blend.
    const int wanted = int(source) * 16 + int(target);
    if (wanted == state.blending) return;
    state.blending = wanted;
    if (source == Blend::One && target == Blend::Zero) return glDisable(GL_BLEND);
    constexpr GLenum factors[] = {GL_ZERO,
                                  GL_ONE,
                                  GL_DST_COLOR,
                                  GL_SRC_COLOR,
                                  GL_ONE_MINUS_DST_COLOR,
                                  GL_SRC_ALPHA,
                                  GL_ONE_MINUS_SRC_COLOR,
                                  GL_DST_ALPHA,
                                  GL_ONE_MINUS_DST_ALPHA,
                                  GL_SRC_ALPHA_SATURATE,
                                  GL_ONE_MINUS_SRC_ALPHA};
    glEnable(GL_BLEND);
    // What covers adds to the opacity of a filmed picture; what glows leaves it alone.
    const bool covers = target == Blend::OneMinusSourceAlpha;
    glBlendFuncSeparate(factors[int(source)], factors[int(target)], covers ? GL_ONE : GL_ZERO,
                        covers ? GL_ONE_MINUS_SRC_ALPHA : GL_ONE);
}

void Gpu::SetDepth(bool tests, bool writes) {
    const int wanted = tests * 2 + writes;
    if (wanted == state.depth) return;
    state.depth = wanted;
    // OpenGL writes no depth while the test is off. To write without testing, the test stays on
    // with a comparison that always passes.
    tests || writes ? glEnable(GL_DEPTH_TEST) : glDisable(GL_DEPTH_TEST);
    glDepthFunc(tests ? GL_LEQUAL : GL_ALWAYS);
    glDepthMask(writes ? GL_TRUE : GL_FALSE);
}

void Gpu::SetCulling(Cull cull, bool mirrored) {
    const int wanted = int(cull) * 2 + mirrored;
    if (wanted == state.culling) return;
    state.culling = wanted;
    // Mirroring turns the winding round, so the front is swapped along with it. It is set even
    // without culling, as shaders can ask which side they draw.
    glFrontFace(mirrored ? GL_CCW : GL_CW);
    if (cull == Cull::None) return glDisable(GL_CULL_FACE);
    glEnable(GL_CULL_FACE);
    glCullFace(cull == Cull::Front ? GL_FRONT : GL_BACK);
}

void Gpu::Bind(const Texture* texture, int unit) {
    if (!texture) texture = Texture::White().Get();
    // The graphics card's copy is no part of what the picture is.
    auto& picture = const_cast<Texture&>(*texture);
    picture.Arrive();
    const bool fresh = !picture.handle;
    if (fresh) {
        picture.handle = Made(Kind::Texture, glGenTextures);
        picture.dirty.all = true;
    }
    const std::uint32_t name = picture.handle.Get();
    const int anisotropy = std::clamp(picture.anisotropy, 1, 16);
    // Packs the sampling settings into one number to compare: one bit each for wrap, filter and
    // mipmaps, then anisotropy less one. With all three bits set and anisotropy 4 it is 1 + 2 + 4
    // + 24 = 31.
    const int look =
        int(picture.wrap) | int(picture.filter) << 1 | int(picture.mipmaps) << 2 | (anisotropy - 1) << 3;
    const bool changed = picture.dirty.all || picture.dirty.x1 > 0;
    // Changed pixels force a rebinding even when the name is already on this unit, because the
    // upload works on whatever the active unit holds.
    if (!changed && look == picture.look_ && state.textures[unit] == name) return;
    const GLenum kind = picture.slices_ > 0 ? GL_TEXTURE_2D_ARRAY : GL_TEXTURE_2D;
    ActivateUnit(unit);
    glBindTexture(kind, name);
    state.textures[unit] = name;
    if (fresh || look != picture.look_) {
        const GLint wrap = picture.wrap == TextureWrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        const bool smooth = picture.filter == TextureFilter::Linear;
        glTexParameteri(kind, GL_TEXTURE_WRAP_S, wrap);
        glTexParameteri(kind, GL_TEXTURE_WRAP_T, wrap);
        glTexParameteri(kind, GL_TEXTURE_MAG_FILTER, smooth ? GL_LINEAR : GL_NEAREST);
        glTexParameteri(kind, GL_TEXTURE_MIN_FILTER,
                        picture.mipmaps ? (smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_NEAREST)
                        : smooth        ? GL_LINEAR
                                        : GL_NEAREST);
        // Also sent when the last look had more than 1, so that going back to 1 takes effect.
        if ((anisotropy > 1 || picture.look_ >> 3 > 0) && state.anisotropy)
            glTexParameterf(kind, AnisotropyParameter, float(anisotropy));
        picture.look_ = look;
    }
    if (changed) UploadPixels(picture);
}

void Gpu::UploadPixels(Texture& picture) {
    const bool alphaOnly = picture.format_ == TextureFormat::Alpha8;
    const bool half = picture.format_ == TextureFormat::Half;
    const GLenum format = alphaOnly || half ? GL_RED : GL_RGBA,
                 type = half ? GL_HALF_FLOAT : GL_UNSIGNED_BYTE;
    if (picture.slices_ > 0) {
        picture.BringBackPixels();
        UploadSlices(picture);
    } else if (picture.dirty.all) {
        picture.BringBackPixels();
        if (alphaOnly) {
            // One channel is stored, in red. Shaders read it as white with that value as opacity.
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_R, GL_ONE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_G, GL_ONE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, GL_ONE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
        }
        // Without pixels this only reserves storage, with undefined contents.
        glTexImage2D(GL_TEXTURE_2D, 0,
                     alphaOnly ? GL_R8
                     : half    ? GL_R16F
                               : GL_RGBA8,
                     picture.width_, picture.height_, 0, format, type,
                     picture.pixels_.empty() ? nullptr : picture.pixels_.data());
    } else {
        const auto& part = picture.dirty;
        // Start of the changed rectangle in the full picture. At width 100 and 4 bytes a pixel, x0
        // = 10 and y0 = 2 give (200 + 10) * 4 = 840. The row length set next makes the card step
        // by whole picture rows, and it must return to 0 or later uploads would step wrongly too.
        const std::size_t first = (std::size_t(part.y0) * picture.width_ + part.x0) * picture.PixelSize();
        glPixelStorei(GL_UNPACK_ROW_LENGTH, picture.width_);
        glTexSubImage2D(GL_TEXTURE_2D, 0, part.x0, part.y0, part.x1 - part.x0, part.y1 - part.y0, format,
                        type, &picture.pixels_[first]);
        glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    }
    // Smaller levels are worked out from the first, so they are renewed after partial uploads too.
    // Pictures that bring several levels keep their own.
    if (picture.mipmaps && picture.levels_ == 1)
        glGenerateMipmap(picture.slices_ > 0 ? GL_TEXTURE_2D_ARRAY : GL_TEXTURE_2D);
    picture.dirty = {.all = false};
    if (picture.again_) picture.pixels_ = Bytes();  // and their memory
}

void Gpu::UploadSlices(const Texture& array) {
    if (array.pixels_.empty()) return;
    const std::uint8_t* pixels = array.pixels_.data();
    // Pixels lie level by level, with all slices of one level together. Each side halves but stays
    // at least 1: 256 by 64 is 2 by 1 at level 7.
    for (int level = 0; level < array.levels_; ++level) {
        const int width = std::max(array.width_ >> level, 1), height = std::max(array.height_ >> level, 1);
        glTexImage3D(GL_TEXTURE_2D_ARRAY, level, GL_RGBA8, width, height, array.slices_, 0, GL_RGBA,
                     GL_UNSIGNED_BYTE, pixels);
        pixels += array.PixelSize() * width * height * array.slices_;
    }
    // Without this limit the card expects levels down to 1 by 1, and a shorter chain would make
    // the texture incomplete under a mipmap filter.
    if (array.levels_ > 1) glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAX_LEVEL, array.levels_ - 1);
}

bool Gpu::BindArray(GpuMesh& mesh, std::uint64_t version, bool changing) {
    // Decided before the swap, since the other array may carry a different version. Whichever
    // array comes forward is then filled anew.
    const bool stale = !mesh.array || mesh.version != version;
    if (stale && changing) std::swap<GpuArray>(mesh, mesh.other);
    if (!mesh.array) {
        mesh.array = Made(Kind::VertexArray, glGenVertexArrays);
        mesh.vertices = Made(Kind::Buffer, glGenBuffers);
        mesh.indices = Made(Kind::Buffer, glGenBuffers);
    }
    if (state.array != mesh.array.Get()) {
        state.array = mesh.array.Get();
        glBindVertexArray(state.array);
    }
    if (!stale) return false;
    mesh.version = version;
    glBindBuffer(GL_ARRAY_BUFFER, mesh.vertices.Get());
    // The index buffer binding belongs to the vertex array, so it must follow the binding of that
    // array; before it, it would change another mesh's.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mesh.indices.Get());
    return true;
}

}  // namespace Engine
}  // namespace ZoMobile
