/*
 * Stands between the renderer and OpenGL ES 3: it builds programs, textures, buffers and
 * framebuffers when they are first needed, and uploads again only what has changed. One shared
 * record of what the context was last told lets most calls return before they reach GL. Begin has
 * to come first, as it notices a new context and deletes the names let go since. After it a target
 * is chosen, Use makes a program current, Apply fills in its values, and the Bind and Set methods
 * prepare the draw call. Code that changes bindings on its own must keep to this record or call
 * Forget.
 */
#include "engine/draw/gpu.h"

#include <GLES3/gl3.h>

#include <cstddef>
#include <glm/gtc/packing.hpp>
#include <map>
#include <stdexcept>

#include "base/log.h"
#include "engine/draw/mesh.h"
#include "engine/draw/overlay.h"
#include "engine/draw/render_texture.h"
#include "engine/draw/shader_code.h"
#include "engine/platform/window.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

using Kind = GpuName::Kind;

// Bind indexes the record of bound textures by unit without a check, so a unit has to stay below
// this.
constexpr int UnitCount = 16;

// In the order of GpuValue, since Linked stores the location of the name at i in places[i]. The
// assertion catches a missing name, but not two that are swapped.
constexpr const char* ValueNames[] = {
    "uEye",        "uTime",          "uScreen",   "uToClip",   "uToWorld",      "uFirstBone",
    "uLeastAlpha", "uPremultiplied", "uFilmed",   "uAmbient",  "uLightCount",   "uLightPlace",
    "uLightColor", "uLightCone",     "uFogColor", "uFogShape", "uSunDirection", "uSunColor"};
static_assert(std::size(ValueNames) == std::size_t(GpuValue::Count));

// What the context is known to hold. A name of 0 or a mode of -1 means unknown; the packed modes
// that are wanted are not negative, so the next call after that goes through to GL.
struct State {
    // Keyed by the shader's address, so a shader must stay where it is for as long as its programs
    // are kept. A map leaves its entries in place when others are added, which lets Use return a
    // reference.
    std::map<std::tuple<const Shader*, std::uint32_t, GpuVariant>, GpuProgram> programs;
    std::uint32_t program = 0, array = 0;
    std::array<std::uint32_t, UnitCount> textures{};
    int blending = -1, depth = -1, culling = -1;
    GpuName bones;
    int boneRows = 0;  // of the texture that holds the bones
};
State state;

GpuName Made(Kind kind, void (*make)(GLsizei, GLuint*)) {
    GLuint name = 0;
    make(1, &name);
    return GpuName(kind, name);
}

// Runs from Begin, while the context that made the names is current.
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

// Gives back a name even when the source does not compile. Linking then fails too, and Linked
// deals with both cases in one place.
GLuint Compiled(GLenum stage, const std::string& source, const std::string& shader) {
    const GLuint name = glCreateShader(stage);
    const char* text = source.c_str();
    glShaderSource(name, 1, &text, nullptr);
    glCompileShader(name);
    GLint done = 0;
    glGetShaderiv(name, GL_COMPILE_STATUS, &done);
    if (!done) {
        char message[2000] = "";
        glGetShaderInfoLog(name, sizeof message, nullptr, message);
        Log::Error("ZOMOBILE_DRAW: shader '{}' does not compile: {}", shader, message);
    }
    return name;
}

// Builds one program and asks once for all its locations and texture units, so that drawing needs
// no lookup by name. It leaves the new program current.
GpuProgram Linked(const Shader& shader, std::uint32_t keywords, GpuVariant variant) {
    const ShaderSources sources = SourcesOf(shader, keywords, variant);
    const GLuint vertex = Compiled(GL_VERTEX_SHADER, sources.vertex, shader.name);
    const GLuint fragment = Compiled(GL_FRAGMENT_SHADER, sources.fragment, shader.name);
    const GLuint name = glCreateProgram();
    glAttachShader(name, vertex);
    glAttachShader(name, fragment);
    glLinkProgram(name);
    // While attached, a shader is only marked for deletion, and goes when its program does. This
    // holds on the failing path as well.
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    GpuProgram program;
    GLint done = 0;
    glGetProgramiv(name, GL_LINK_STATUS, &done);
    if (!done) {
        // Kept without a name, so that it is reported once and its things stay undrawn.
        Log::Error("ZOMOBILE_DRAW: shader '{}' cannot be used", shader.name);
        // Linked programs are stored under their key whether they work or not, so the nameless one
        // is found next time and nothing is compiled again.
        glDeleteProgram(name);
        return program;
    }
    program.name = GpuName(Kind::Program, name);
    // glUniform writes to the current program, so this has to come before the units are set below.
    // Recording it spares Use from switching once more.
    glUseProgram(name);
    state.program = name;
    // Units are dealt out from 0 in the order of the properties, and only to pictures the linked
    // program really reads. With three pictures of which the second is unused, the first gets 0
    // and the third gets 1.
    int unit = 0;
    for (const Shader::Value& value : shader.properties) {
        const std::string& property = value.property.Name();
        GpuProgram::Slot slot{value.property, value.start, glGetUniformLocation(name, property.c_str()), -1};
        if (std::holds_alternative<Ref<Texture>>(value.start)) {
            if (slot.location < 0) continue;
            slot.unit = unit++;
            glUniform1i(slot.location, slot.unit);
            // A picture may have a companion vector, "_BaseMap_ST" for "_BaseMap". It becomes a
            // slot of its own, so it can be set like other values and is (1, 1, 0, 0) until then.
            const int tiling = glGetUniformLocation(name, (property + "_ST").c_str());
            if (tiling >= 0) program.slots.push_back({property + "_ST", Vec4(1, 1, 0, 0), tiling, -1});
        }
        if (slot.location >= 0) program.slots.push_back(std::move(slot));
    }
    // A name the program does not use gets -1, which glUniform ignores, so callers may set a value
    // without asking whether it is there.
    for (std::size_t i = 0; i < program.places.size(); ++i)
        program.places[i] = glGetUniformLocation(name, ValueNames[i]);
    glUniform1i(glGetUniformLocation(name, "uMask"), Gpu::MaskUnit);
    glUniform1i(glGetUniformLocation(name, "uBones"), Gpu::BonesUnit);
    return program;
}

// A number given for a vector fills all four parts, and a vector given for a number counts by its
// x. Anything else, such as a picture, comes out as 0.
void SetUniform(int location, const PropertyValue& value, const PropertyValue& start) {
    // The start value decides on the kind; what was set may be a number for a vector or the other way round.
    if (std::holds_alternative<std::vector<Vec4>>(start)) {
        // A list shorter than the declared one is not sent, as GL would read past its end; the
        // uniform then keeps what it had. Entries beyond the declared count are left out.
        const auto* values = std::get_if<std::vector<Vec4>>(&value);
        const auto count = std::get<std::vector<Vec4>>(start).size();
        if (!values || values->size() < count) return;
        // A list declared with exactly four vectors is sent as one matrix, column by column; other
        // lengths go as an array of vectors.
        if (count == 4)
            glUniformMatrix4fv(location, 1, GL_FALSE, &(*values)[0].x);
        else
            glUniform4fv(location, static_cast<GLsizei>(count), &(*values)[0].x);
        return;
    }
    Vec4 vector(0);
    if (const float* number = std::get_if<float>(&value)) vector = Vec4(*number);
    if (const Vec4* given = std::get_if<Vec4>(&value)) vector = *given;
    if (std::holds_alternative<float>(start))
        glUniform1f(location, vector.x);
    else
        glUniform4f(location, vector.x, vector.y, vector.z, vector.w);
}

void ActivateUnit(int unit) { glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit)); }

}  // namespace

// Names wait here until Begin, when a context is sure to be current.
std::vector<Gpu::Released>& Gpu::ReleasedNames() {
    // Never destroyed: assets in statics are let go after everything else.
    static auto& names = *new std::vector<Released>;
    return names;
}

// False when there is no context, and then nothing here may be called that reaches GL.
bool Gpu::Begin() {
    const std::uint32_t context = Window::Context();
    if (context != GpuName::context) {
        // Emptied without deleting: these names belonged to the old context, and in the new one
        // the same numbers may stand for other things.
        ReleasedNames().clear();
        GpuName::context = context;
        // Drops the programs and the bones' texture along with the record, so that they are made
        // anew on their next use.
        state = {};
        if (context) {
            // By default GL expects each row to start at a multiple of 4 bytes. A picture of one
            // byte per pixel and 5 across would then be read as 8 bytes a row and come out
            // slanted.
            glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
            glPixelStorei(GL_PACK_ALIGNMENT, 1);
            // What a mesh without such a list has at each vertex.
            glVertexAttrib4f(1, 0, 1, 0, 0);
            // Normals point up and tints are white where ListWriter has switched the list off.
            // These values belong to the context and not to a vertex array, so once per context is
            // enough.
            glVertexAttrib4f(3, 1, 1, 1, 1);
        }
    }
    if (!context) return false;
    if (!ReleasedNames().empty()) {
        for (const Released& released : ReleasedNames()) Free(released);
        ReleasedNames().clear();
        // Deleting a bound name unbinds it, and GL may hand the same number out again. The record
        // would then take a new object for one already bound.
        Forget();
    }
    return true;
}

// Null stands for the window's own framebuffer. A picture gets its framebuffer and depth on first
// use, in the size it has then. The viewport is left to the caller.
void Gpu::Target(RenderTexture* picture) {
    if (!picture) return glBindFramebuffer(GL_FRAMEBUFFER, 0);
    if (picture->framebuffer) return glBindFramebuffer(GL_FRAMEBUFFER, picture->framebuffer.Get());
    // Has to come before the framebuffer is put together: it makes the texture and gives it
    // storage, without which there is nothing to attach.
    Bind(picture, 0);
    picture->framebuffer = Made(Kind::Framebuffer, glGenFramebuffers);
    picture->depth = Made(Kind::Renderbuffer, glGenRenderbuffers);
    glBindFramebuffer(GL_FRAMEBUFFER, picture->framebuffer.Get());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture->handle.Get(), 0);
    glBindRenderbuffer(GL_RENDERBUFFER, picture->depth.Get());
    // Depth and stencil share one buffer, so a single attachment serves both.
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, picture->Width(), picture->Height());
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER,
                              picture->depth.Get());
}

// Puts the rows of all bones into one texture of floats, which the shader reads by position. Three
// rows make a bone, as DrawList::AddBones lays them out.
void Gpu::SetBones(std::span<const Vec4> rows) {
    constexpr int across = 1023;  // whole bones in each row
    if (rows.empty()) return;
    ActivateUnit(BonesUnit);
    const bool fresh = !state.bones;
    if (fresh) state.bones = Made(Kind::Texture, glGenTextures);
    glBindTexture(GL_TEXTURE_2D, state.bones.Get());
    state.textures[BonesUnit] = state.bones.Get();
    // Floats of 32 bits cannot be filtered in GLES 3, and the default filter wants mipmaps; with
    // either the texture would be incomplete and give no bones.
    if (fresh) {
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    }
    // 2500 rows make 2 whole lines and a rest of 454.
    const int whole = int(rows.size()) / across, rest = int(rows.size()) % across;
    // The storage only grows, and always has a line to spare for the rest. Making it anew loses
    // the contents, which does no harm as everything is uploaded below.
    if (whole + 1 > state.boneRows) {
        state.boneRows = whole + 1;
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, across, state.boneRows, 0, GL_RGBA, GL_FLOAT, nullptr);
    }
    // Sent in two steps, because a full last line would read beyond the end of the rows.
    if (whole) glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, across, whole, GL_RGBA, GL_FLOAT, rows.data());
    const Vec4* last = rows.data() + std::size_t(whole) * across;
    if (rest) glTexSubImage2D(GL_TEXTURE_2D, 0, 0, whole, rest, 1, GL_RGBA, GL_FLOAT, last);
}

// Makes the record unknown without touching GL, so that the next use of each thing sets it again.
// Programs and the bones' texture are kept.
void Gpu::Forget() {
    state.program = state.array = 0;
    state.textures.fill(0);
    state.blending = state.depth = state.culling = -1;
}

// Builds the program at the first call for this shader, keywords and variant, and finds it
// afterwards. If it could not be linked it has no name and the program before stays current, so
// callers must look at the name before they draw.
const GpuProgram& Gpu::Use(const Shader& shader, std::uint32_t keywords, GpuVariant variant) {
    const auto key = std::make_tuple(&shader, keywords, variant);
    auto found = state.programs.find(key);
    if (found == state.programs.end())
        found = state.programs.emplace(key, Linked(shader, keywords, variant)).first;
    const GpuProgram& program = found->second;
    if (const std::uint32_t name = program.name.Get(); name && name != state.program) {
        glUseProgram(name);
        state.program = name;
    }
    return program;
}

// The program must be the current one, as uniforms go there. Each value is looked for in the
// thing's own set, then the material, then the world, and at last in the shader's start value.
void Gpu::Apply(const GpuProgram& program, const GpuValues& values) {
    static const Property mainPicture("_BaseMap");
    for (const GpuProgram::Slot& slot : program.slots) {
        const PropertyValue* value = values.own ? values.own->Find(slot.property) : nullptr;
        if (!value && values.material) value = values.material->Values().Find(slot.property);
        if (!value && values.world) value = values.world->Find(slot.property);
        if (!value) value = &slot.start;
        // Without a unit it is a number, a vector or a list, not a picture.
        if (slot.unit < 0) {
            SetUniform(slot.location, *value, slot.start);
            continue;
        }
        // A value that holds no picture leaves null here, for which Bind takes the white one.
        const auto* given = std::get_if<Ref<Texture>>(value);
        const Texture* picture = given ? given->Get() : nullptr;
        if (slot.property == mainPicture) {
            // Wins over whatever was found above, even the thing's own value. The shader is told
            // whether the picture finally chosen was filmed, so this must come before that line.
            if (values.mainPicture) picture = values.mainPicture;
            glUniform1f(program.Place(GpuValue::Filmed), picture && picture->Filmed() ? 1.0f : 0.0f);
        }
        Bind(picture, slot.unit);
    }
}

void Gpu::SetBlending(Blend source, Blend target) {
    // There are 11 factors, so 16 leaves room for each pair to have its own number: source alpha
    // with one minus source alpha is 5 * 16 + 10 = 90.
    const int wanted = int(source) * 16 + int(target);
    if (wanted == state.blending) return;
    state.blending = wanted;
    // One and zero simply replace what is there, which is the same as no blending.
    if (source == Blend::One && target == Blend::Zero) return glDisable(GL_BLEND);
    // Indexed by Blend, so the order has to follow that enum.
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
    // Opacity has factors of its own. Where something covers, 0.5 over 0.5 gives 0.5 + 0.5 * 0.5 =
    // 0.75; otherwise the new opacity counts 0 and the old stays whole.
    glBlendFuncSeparate(factors[int(source)], factors[int(target)], covers ? GL_ONE : GL_ZERO,
                        covers ? GL_ONE_MINUS_SRC_ALPHA : GL_ONE);
}

// GL writes no depth while the test is disabled. Writing without testing therefore keeps the test
// on, with a comparison that always passes.
void Gpu::SetDepth(bool tests, bool writes) {
    const int wanted = tests * 2 + writes;
    if (wanted == state.depth) return;
    state.depth = wanted;
    tests || writes ? glEnable(GL_DEPTH_TEST) : glDisable(GL_DEPTH_TEST);
    glDepthFunc(tests ? GL_LEQUAL : GL_ALWAYS);
    // glClear heeds this mask too, so depth can only be cleared while writes are on.
    glDepthMask(writes ? GL_TRUE : GL_FALSE);
}

// Front faces run clockwise. A mirrored transform turns that round on the screen, so the winding
// is switched and the same side of the mesh is still culled.
void Gpu::SetCulling(Cull cull, bool mirrored) {
    const int wanted = int(cull) * 2 + mirrored;
    if (wanted == state.culling) return;
    state.culling = wanted;
    glFrontFace(mirrored ? GL_CCW : GL_CW);
    if (cull == Cull::None) return glDisable(GL_CULL_FACE);
    glEnable(GL_CULL_FACE);
    glCullFace(cull == Cull::Front ? GL_FRONT : GL_BACK);
}

// Brings a texture to a unit and its copy on the graphics card up to date, in the order make,
// bind, set the look, upload. The later steps act on whatever is bound, so they cannot go before
// the binding. Null means the white picture.
void Gpu::Bind(const Texture* texture, int unit) {
    if (!texture) texture = Texture::White().Get();
    // The graphics card's copy is no part of what the picture is.
    auto& picture = const_cast<Texture&>(*texture);
    const bool fresh = !picture.handle;
    if (fresh) {
        picture.handle = Made(Kind::Texture, glGenTextures);
        // A new name has no storage yet, so a changed part alone could not be uploaded.
        picture.dirty.all = true;
    }
    const std::uint32_t name = picture.handle.Get();
    // One bit each, so that a single comparison finds a change: with wrap 1, filter 0 and mipmaps
    // on it is 1 + 4 = 5.
    const int look = int(picture.wrap) | int(picture.filter) << 1 | int(picture.mipmaps) << 2;
    const bool changed = picture.dirty.all || picture.dirty.x1 > 0;
    // Returns without choosing the unit. Whoever goes on to use GL on this texture has to activate
    // the unit first.
    if (!changed && look == picture.look_ && state.textures[unit] == name) return;
    ActivateUnit(unit);
    glBindTexture(GL_TEXTURE_2D, name);
    state.textures[unit] = name;
    // A new name starts with GL's own defaults, even if look_ still matches from an earlier one.
    if (fresh || look != picture.look_) {
        const GLint wrap = picture.wrap == TextureWrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        const bool smooth = picture.filter == TextureFilter::Linear;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, smooth ? GL_LINEAR : GL_NEAREST);
        // Without mipmaps the filter must be one that does not ask for them, or the texture counts
        // as incomplete and reads as black.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                        picture.mipmaps ? (smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_NEAREST)
                        : smooth        ? GL_LINEAR
                                        : GL_NEAREST);
        picture.look_ = look;
    }
    if (!changed) return;
    const bool alphaOnly = picture.format_ == TextureFormat::Alpha8;
    const GLenum format = alphaOnly ? GL_RED : GL_RGBA;
    if (picture.dirty.all) {
        // Stored in the red channel alone and read back as white with that value for its alpha, so
        // shaders need no case of their own.
        if (alphaOnly) {
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_R, GL_ONE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_G, GL_ONE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, GL_ONE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
        }
        // With no pixels this only reserves the storage, which is all a picture that is drawn into
        // needs.
        glTexImage2D(GL_TEXTURE_2D, 0, alphaOnly ? GL_R8 : GL_RGBA8, picture.width_, picture.height_, 0,
                     format, GL_UNSIGNED_BYTE, picture.pixels_.empty() ? nullptr : picture.pixels_.data());
    } else {
        const auto& part = picture.dirty;
        // For a picture 100 across in RGBA, a part that starts at column 10 of row 2 begins at
        // byte (200 + 10) * 4 = 840. The ends x1 and y1 are not part of it.
        const std::size_t first = (std::size_t(part.y0) * picture.width_ + part.x0) * (alphaOnly ? 1 : 4);
        // Lets GL step over the rest of each full row. It has to return to 0, as other uploads
        // have their rows close together.
        glPixelStorei(GL_UNPACK_ROW_LENGTH, picture.width_);
        glTexSubImage2D(GL_TEXTURE_2D, 0, part.x0, part.y0, part.x1 - part.x0, part.y1 - part.y0, format,
                        GL_UNSIGNED_BYTE, &picture.pixels_[first]);
        glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    }
    // Smaller copies are made from the pixels just uploaded, so they come last.
    if (picture.mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
    picture.dirty = {.all = false};
    if (!picture.readable_) picture.pixels_ = {};
}

namespace {

/// Makes its vertex array the current one; true when the caller must upload.
bool BindArray(GpuMesh& mesh, std::uint64_t version) {
    // On true the new version is already noted, so a caller that does not upload leaves old
    // contents behind for good.
    const bool stale = !mesh.array || mesh.version != version;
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
    // The vertex array remembers this binding, so it must be the current one by now. The vertex
    // buffer is remembered only through the attribute pointers set afterwards.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mesh.indices.Get());
    return true;
}

// While a buffer is bound, GL takes the pointer for a distance in bytes from its start.
const void* Offset(std::size_t bytes) { return reinterpret_cast<const void*>(bytes); }

/// Puts lists of a mesh one after the other into its vertex buffer.
class ListWriter {
public:
    // The pointer is set before the list is appended, so the size so far is where the list begins.
    // Four vertices with normals and uvs put these at bytes 0, 48 and 64. GL allows pointers into
    // a buffer that is filled later.
    template <class T>
    void Add(GLuint place, const std::vector<T>& list, GLint parts, GLenum type, bool fractions = false,
             bool whole = false) {
        if (list.empty()) return glDisableVertexAttribArray(place);
        glEnableVertexAttribArray(place);
        // Keeps whole numbers whole in the shader; the other call would turn them into floats.
        if (whole)
            glVertexAttribIPointer(place, parts, type, sizeof(T), Offset(bytes_.size()));
        else
            glVertexAttribPointer(place, parts, type, fractions, sizeof(T), Offset(bytes_.size()));
        const auto* data = reinterpret_cast<const std::uint8_t*>(list.data());
        bytes_.insert(bytes_.end(), data, data + list.size() * sizeof(T));
    }
    Bytes& All() { return bytes_; }
    void Clear() { bytes_.clear(); }

private:
    Bytes bytes_;
};

}  // namespace

// Uploads only when the mesh's version has moved on. The lists must go through the writer before
// the buffer is filled, as it gathers all of them into one block.
void Gpu::Bind(const Mesh& mesh) {
    if (!BindArray(mesh.gpu, mesh.Version())) return;
    const MeshData& data = mesh.Data();
    // Static to keep their memory from mesh to mesh, hence the clearing.
    static ListWriter writer;
    static std::vector<std::uint32_t> normals;
    writer.Clear();
    normals.clear();
    // Ten signed bits per part make 4 bytes of a normal instead of 12; parts beyond -1 to 1 are
    // clamped.
    for (const Vec3& normal : data.normals) normals.push_back(glm::packSnorm3x10_1x2(Vec4(normal, 0)));
    writer.Add(0, data.vertices, 3, GL_FLOAT);
    writer.Add(1, normals, 4, GL_INT_2_10_10_10_REV, true);
    writer.Add(2, data.uvs, 2, GL_FLOAT);
    writer.Add(3, data.tints, 4, GL_FLOAT);
    writer.Add(4, data.second, 4, GL_FLOAT);
    writer.Add(5, data.third, 4, GL_FLOAT);
    std::vector<Vec4> weights;
    std::vector<std::array<std::uint16_t, 4>> bones;
    // The writer takes one attribute per list, so weights and bone numbers are taken apart first.
    for (const SkinWeights& skin : data.skin) {
        weights.push_back(skin.weights);
        bones.push_back(skin.bones);
    }
    writer.Add(6, weights, 4, GL_FLOAT);
    writer.Add(7, bones, 4, GL_UNSIGNED_SHORT, false, true);
    // A mesh past its second version is taken for one that keeps changing. This is a hint for
    // speed and does not alter the result.
    const GLenum use = mesh.Version() > 2 ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW;
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(writer.All().size()), writer.All().data(), use);
    if (mesh.HasShortIndices()) {
        static std::vector<std::uint16_t> indices;
        indices.assign(data.indices.begin(), data.indices.end());
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 2), indices.data(), use);
    } else {
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(data.indices.size() * 4), data.indices.data(), use);
    }
}

// Here the vertices go up as they are, each with all its parts together, so the stride is a whole
// vertex. The position has two parts, and GL adds z = 0 and w = 1.
void Gpu::Bind(const OverlayList& list) {
    if (!BindArray(list.gpu, list.version)) return;
    auto add = [](GLuint place, GLint parts, std::size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, parts, GL_FLOAT, GL_FALSE, sizeof(OverlayVertex), Offset(offset));
    };
    add(0, 2, offsetof(OverlayVertex, position));
    add(2, 2, offsetof(OverlayVertex, uv));
    add(3, 4, offsetof(OverlayVertex, color));
    add(4, 2, offsetof(OverlayVertex, maskUv));
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(list.vertices.size() * sizeof(OverlayVertex)),
                 list.vertices.data(), GL_DYNAMIC_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(list.indices.size() * 4), list.indices.data(),
                 GL_DYNAMIC_DRAW);
}

}  // namespace Engine
}  // namespace ZoMobile
