/*
 * Turns the bytes of a glTF file, text or binary, into plain ModelData in the engine's mirrored
 * space. A reader serves one call: its constructor checks the description and lets the library
 * parse it into file_, then Read fills data_ and moves it out. Nodes come first, as meshes and
 * motions refer to them through numbers_, and pictures come before the materials that look them
 * up. Lists of numbers are fetched through lists_, which is also told how much the model takes up.
 * Input that breaks the rules ends in a DataError.
 */
#include "engine/draw/models/model_data.h"

#include <tiny_gltf.h>

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <map>

#include "base/errors.h"
#include "base/json.h"
#include "base/text.h"
#include "engine/draw/models/gltf_lists.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// glTF looks at the same things in a mirror: its x runs to the left, fronts are counter-clockwise, and v
// grows downwards.
Vec3 Mirrored(Vec3 v) { return {-v.x, v.y, v.z}; }
// A mirror in x keeps the part of a turn about x and reverses those about y and z: a quarter turn
// about y, (0, 0.71, 0, 0.71), becomes (0, -0.71, 0, 0.71).
Vec4 MirroredTurn(Vec4 v) { return {v.x, -v.y, -v.z, v.w}; }
// The mirror stands on both sides because points both come in and leave mirrored; it is its own
// inverse. A move by (3, 1, 2) becomes (-3, 1, 2), while a scale of 2 along x stays 2.
Mat4 Mirrored(const Mat4& matrix) {
    Mat4 mirror(1);
    mirror[0][0] = -1;
    return mirror * matrix * mirror;
}

// A root counts as 1, so a node at depth 257 is refused.
constexpr int DeepestNodes = 256;
/// Of all pictures in one model together: as many as the largest picture has.
constexpr std::size_t MostPixels = 8192 * 8192;

/// What the library takes on trust: how deep the text is nested, that the data lies within the file, and
/// views within their buffers.
void CheckDescription(ByteSpan file, bool binary) {
    // A binary file has a header of 12 bytes, then chunks made of a length, a type of 4 bytes and
    // the content. The first holds the JSON text; the second is taken for its length alone and its
    // bytes are dropped.
    if (binary) {
        ByteReader in(file);
        in.Take(12);
        const std::uint32_t length = in.U32();
        in.Take(4);
        file = in.Take(length);
        if (!in.AtEnd()) {
            const std::uint32_t dataLength = in.U32();
            in.Take(4);
            in.Take(dataLength);
        }
    }
    const JsonValue description = ParseJson(AsText(file));
    const JsonValue &views = description["bufferViews"], &buffers = description["buffers"];
    if (!views.IsArray()) return;
    auto number = [](const JsonValue& value) { return value.IsNull() ? 0 : value.AsNumber(); };
    for (const JsonValue& view : views.Items()) {
        const double buffer = number(view["buffer"]), start = number(view["byteOffset"]),
                     length = number(view["byteLength"]);
        // Doubles keep huge numbers from wrapping round. In a buffer of 100 bytes a view from 60
        // may have 40 bytes but not 41. An empty view counts as one byte, so it too must start
        // inside.
        if (buffer < 0 || buffer >= double(buffers.Items().size()) || start < 0 || length < 0 ||
            start + std::max(length, 1.0) > number(buffers.Items()[std::size_t(buffer)]["byteLength"]))
            throw DataError("a view of a model lies outside its buffer");
    }
}

/// Files write blanks and letters beyond ASCII in names as "%20".
std::string DecodedName(std::string_view uri) {
    std::string name;
    for (std::size_t i = 0; i < uri.size(); ++i) {
        unsigned code = 0;
        const std::string_view digits = uri.substr(i + 1, 2);
        const char* end = digits.data() + digits.size();
        // Both digits must be used up, or the sign stays as written: "%20" gives a blank, while
        // "%4g" and a "%" at the end are kept.
        if (uri[i] == '%' && digits.size() == 2 && std::from_chars(digits.data(), end, code, 16).ptr == end) {
            name += char(code);
            i += 2;
        } else {
            name += uri[i];
        }
    }
    return name;
}

class ModelReader {
public:
    explicit ModelReader(const AssetFile& file) : folder_(std::filesystem::path(file.path).parent_path()) {
        tinygltf::TinyGLTF loader;
        // Pictures are read by our own reader; those in the file itself are found through their views.
        loader.SetImageLoader(
            [](tinygltf::Image* image, int, std::string*, std::string*, int, int, const unsigned char* bytes,
               int size, void*) {
                // For a picture written into the text, image holds the still encoded file, not
                // pixels, until ReadPicture decodes it. Returning true lets the library go on as
                // if it had decoded the picture.
                if (image->bufferView < 0) image->image.assign(bytes, bytes + size);
                return true;
            },
            nullptr);
        tinygltf::FsCallbacks files{};
        // Denying that pictures exist keeps the library from reading them; ReadPicture later
        // passes on their paths instead. Files of buffers are still read below.
        files.FileExists = [](const std::string& path, void*) { return !IsPicture(path); };
        files.ExpandFilePath = [](const std::string& path, void*) { return path; };
        files.ReadWholeFile = [](std::vector<unsigned char>* out, std::string*, const std::string& path,
                                 void*) {
            // The store gets a path without detours: "models/../shared/a.bin" becomes
            // "shared/a.bin".
            auto bytes =
                AssetStore::ReadFile(std::filesystem::path(path).lexically_normal().generic_string());
            if (bytes) *out = std::move(*bytes);
            return bytes.has_value();
        };
        loader.SetFsCallbacks(files);
        std::string error, warning;
        const auto size = static_cast<unsigned>(file.bytes.size());
        const bool binary = AsText(file.bytes).starts_with("glTF");
        // Must come before the load, which relies on what is checked here.
        CheckDescription(file.bytes, binary);
        const bool read =
            binary
                ? loader.LoadBinaryFromMemory(&file_, &error, &warning, file.bytes.data(), size, folder_)
                : loader.LoadASCIIFromString(&file_, &error, &warning,
                                             reinterpret_cast<const char*>(file.bytes.data()), size, folder_);
        if (!read) throw DataError("glTF: " + std::string(Trimmed(error)));
        lists_.fileBytes = size;
        for (const tinygltf::Buffer& buffer : file_.buffers) lists_.fileBytes += buffer.data.size();
    }

    ModelData Read() {
        ReadNodes();
        for (const tinygltf::Image& image : file_.images) ReadPicture(image);
        for (const tinygltf::Material& material : file_.materials) ReadSurface(material);
        for (const tinygltf::Animation& animation : file_.animations) ReadMotion(animation);
        return std::move(data_);
    }

private:
    static bool IsPicture(const std::string& path) {
        return path.ends_with(".png") || path.ends_with(".jpg") || path.ends_with(".jpeg");
    }

    // ---- Nodes

    void ReadNodes() {
        // -1 marks a node that the chosen scene does not reach; ReadMotion skips such nodes.
        numbers_.assign(file_.nodes.size(), -1);
        std::vector<int> roots;
        if (!file_.scenes.empty()) {
            // A file that names no default scene has -1 there and gets its first one.
            roots = ItemOf(file_.scenes, std::max(file_.defaultScene, 0), "scene").nodes;
        } else {
            // Without scenes, the roots are the nodes that are nobody's child. Two nodes that are
            // each other's child are then both left out.
            std::vector<bool> below(file_.nodes.size());
            for (const auto& node : file_.nodes)
                for (int child : node.children)
                    if (std::size_t(child) < below.size()) below[std::size_t(child)] = true;
            for (std::size_t i = 0; i < below.size(); ++i)
                if (!below[i]) roots.push_back(int(i));
        }
        std::vector<std::pair<int, int>> waiting;  // node and parent
        for (int root : roots) waiting.emplace_back(root, -1);
        std::vector<int> depths;
        // Goes through the tree level by level while the list grows, so parents get lower numbers
        // than their children and deep trees need no recursion. The pair is copied, since
        // emplace_back may move the list's memory. Each round adds one node, so depths and
        // data_.nodes share their numbering and parent fits both.
        for (std::size_t i = 0; i < waiting.size(); ++i) {
            const auto [index, parent] = waiting[i];
            depths.push_back(parent < 0 ? 1 : depths[std::size_t(parent)] + 1);
            if (depths.back() > DeepestNodes) throw DataError("the nodes of a model hang too deep");
            const tinygltf::Node& node = ItemOf(file_.nodes, index, "node");
            int& number = numbers_[std::size_t(index)];
            // This also ends the walk when children lead back to a node above them.
            if (number >= 0) throw DataError("a node of a model hangs at two places");
            number = int(data_.nodes.size());
            for (int child : node.children) waiting.emplace_back(child, number);
            AddNode(node, parent);
        }
        // A second pass, because a skin may name bones anywhere in the tree and numbers_ must be
        // complete for that.
        for (std::size_t i = 0; i < numbers_.size(); ++i)
            if (numbers_[i] >= 0 && file_.nodes[i].mesh >= 0)
                AddFigure(file_.nodes[i], data_.nodes[numbers_[i]]);
    }

    void AddNode(const tinygltf::Node& from, int parent) {
        ModelData::Node node{.name = from.name.empty() ? "Node" : from.name, .parent = parent};
        auto vector = [](const std::vector<double>& numbers, Vec4 usual) {
            for (std::size_t i = 0; i < std::min<std::size_t>(numbers.size(), 4); ++i)
                usual[int(i)] = float(numbers[i]);
            return usual;
        };
        // A matrix has to be taken apart into position, scale and rotation. The file lists it
        // column by column, so numbers 12 to 14 are the position and the lengths of the first
        // three columns are the scales.
        if (from.matrix.size() == 16) {
            Mat4 matrix;
            for (int i = 0; i < 16; ++i) matrix[i / 4][i % 4] = float(from.matrix[std::size_t(i)]);
            matrix = Mirrored(matrix);
            node.position = Vec3(matrix[3]);
            glm::mat3 shape(matrix);
            for (int axis = 0; axis < 3; ++axis) node.scale[axis] = glm::length(shape[axis]);
            // A quaternion cannot hold a reflection, so x takes the minus sign. For a diagonal of
            // -2, 1, 1 the lengths are 2, 1, 1 and the determinant is -2; the scale becomes (-2,
            // 1, 1) and the rotation none.
            if (glm::determinant(shape) < 0) node.scale.x = -node.scale.x;
            // A column of length 0 stays as it is, as dividing by it would give no numbers.
            for (int axis = 0; axis < 3; ++axis)
                if (node.scale[axis] != 0) shape[axis] /= node.scale[axis];
            node.rotation = glm::normalize(glm::quat_cast(shape));
        } else {
            // The file keeps w last, while Quat takes it first. Scale needs no mirroring.
            const Vec4 turn = MirroredTurn(vector(from.rotation, {0, 0, 0, 1}));
            node.position = Mirrored(Vec3(vector(from.translation, Vec4(0))));
            node.rotation = glm::normalize(Quat(turn.w, turn.x, turn.y, turn.z));
            node.scale = Vec3(vector(from.scale, Vec4(1)));
        }
        data_.nodes.push_back(std::move(node));
    }

    // Walks up to the root and puts each name in front, as in "Body/Arm/Hand". It ends because a
    // parent's number is lower than its child's.
    std::string PathOf(int number) const {
        std::string path;
        for (; number >= 0; number = data_.nodes[std::size_t(number)].parent) {
            const std::string& name = data_.nodes[std::size_t(number)].name;
            path = path.empty() ? name : name + "/" + path;
        }
        lists_.Count(path.size() / 4);
        return path;
    }

    // ---- Meshes

    void AddFigure(const tinygltf::Node& from, ModelData::Node& node) {
        // Bones belong to the node, not to the shared figure, so they are filled in before the
        // early return below.
        if (from.skin >= 0)
            for (int joint : ItemOf(file_.skins, from.skin, "skin").joints)
                node.bones.push_back(ItemOf(numbers_, joint, "bone"));
        lists_.Count(node.bones.size());
        // Nodes with the same mesh and skin share one figure. The same mesh under another skin
        // needs its own, as bind poses differ and a figure without a skin drops its weights.
        const auto [known, fresh] = figures_.try_emplace({from.mesh, from.skin}, int(data_.figures.size()));
        node.mesh = known->second;
        if (!fresh) return;
        const tinygltf::Mesh& mesh = ItemOf(file_.meshes, from.mesh, "mesh");
        ModelData::Figure& figure = data_.figures.emplace_back();
        figure.name = mesh.name;
        // The starts count within one figure's vertices and mean nothing in the next.
        starts_.clear();
        for (const tinygltf::Primitive& part : mesh.primitives) AddPart(figure, part);
        MeshData& data = figure.mesh;
        if (data.normals.empty()) data.ComputeNormals();
        if (from.skin < 0) {
            data.skin.clear();
            return data.Optimize();
        }
        const int poses = file_.skins[std::size_t(from.skin)].inverseBindMatrices;
        if (poses >= 0)
            for (const Mat4& pose : lists_.Matrices(poses)) data.bindPoses.push_back(Mirrored(pose));
        lists_.Count(16 * node.bones.size());
        // One pose for each bone: a missing or short list is filled up with identity matrices, and
        // a long one is cut.
        data.bindPoses.resize(node.bones.size(), Mat4(1));
        data.Optimize();
    }

    void AddPart(ModelData::Figure& figure, const tinygltf::Primitive& part) {
        // An unset mode of -1 means triangles. Parts of points, lines or strips are passed over
        // and get no surface either, which keeps parts and surfaces in step.
        if (part.mode != TINYGLTF_MODE_TRIANGLES && part.mode != -1) return;
        MeshData& mesh = figure.mesh;
        // Parts mostly share their vertices.
        const auto [known, fresh] =
            starts_.try_emplace(part.attributes, static_cast<std::uint32_t>(mesh.vertices.size()));
        // Parts with the same lists add their vertices once. If the first lists gave 100 vertices,
        // a part with other lists starts at 100, and its index 5 becomes 105.
        if (fresh) AddVertices(mesh, part.attributes);
        const std::size_t first = mesh.indices.size();
        if (part.indices >= 0) {
            for (std::uint32_t index : lists_.Whole(part.indices))
                mesh.indices.push_back(known->second + index);
        } else {
            lists_.Count(mesh.vertices.size() - known->second);
            for (std::size_t i = known->second; i < mesh.vertices.size(); ++i)
                mesh.indices.push_back(static_cast<std::uint32_t>(i));
        }
        // The mirror turns the winding round, so corners 0, 1, 2 become 0, 2, 1. Starting at first
        // keeps earlier parts from being swapped back; one or two left-over corners are not
        // touched.
        for (std::size_t corner = first; corner + 2 < mesh.indices.size(); corner += 3)
            std::swap(mesh.indices[corner + 1], mesh.indices[corner + 2]);
        mesh.parts.push_back({std::uint32_t(first), std::uint32_t(mesh.indices.size() - first)});
        figure.surfaces.push_back(part.material);
    }

    void AddVertices(MeshData& mesh, const std::map<std::string, int>& attributes) {
        // A missing attribute comes back as an empty list, which add takes as a sign to use the
        // usual value.
        auto list = [&](const char* name, Vec4 rest = Vec4(0)) {
            auto found = attributes.find(name);
            return found == attributes.end() ? std::vector<Vec4>() : lists_.Vectors(found->second, rest);
        };
        const std::size_t before = mesh.vertices.size();
        for (const Vec4& place : list("POSITION")) mesh.vertices.push_back(Mirrored(Vec3(place)));
        const std::size_t count = mesh.vertices.size();
        // A list that only some parts have is filled up for the others.
        auto add = [&](auto& to, const std::vector<Vec4>& from, auto usual, auto convert) {
            // If 100 vertices came without normals and 50 now have them, the first 100 get the
            // usual one before the 50 follow. The last resize fits the list to the positions,
            // whether it was too short or too long.
            if (from.empty() && to.empty()) return;
            to.resize(before, usual);
            for (const Vec4& value : from) to.push_back(convert(value));
            to.resize(count, usual);
        };
        add(mesh.normals, list("NORMAL"), Vec3(0, 1, 0), [](Vec4 v) { return Mirrored(Vec3(v)); });
        add(mesh.uvs, list("TEXCOORD_0"), Vec2(0), [](Vec4 v) { return Vec2(v.x, 1 - v.y); });
        add(mesh.tints, list("COLOR_0", Vec4(1)), Color(1), [](Vec4 v) { return Color(v); });
        AddSkin(mesh, attributes, list("WEIGHTS_0"), before);
    }

    void AddSkin(MeshData& mesh, const std::map<std::string, int>& attributes,
                 const std::vector<Vec4>& weights, std::size_t before) const {
        const SkinWeights usual{.weights = {1, 0, 0, 0}};
        auto found = attributes.find("JOINTS_0");
        if (found == attributes.end() && mesh.skin.empty()) return;
        mesh.skin.resize(before, usual);
        const std::vector<std::uint32_t> bones =
            found == attributes.end() ? std::vector<std::uint32_t>() : lists_.Whole(found->second);
        // Four bones go with each set of weights: 50 sets need 200 bones. Without this check the
        // loop below could read past the end of bones.
        if (bones.size() != weights.size() * 4)
            throw DataError("a model whose bones and weights differ in number");
        for (std::size_t i = 0; i < weights.size(); ++i) {
            SkinWeights skin;
            const float sum = weights[i].x + weights[i].y + weights[i].z + weights[i].w;
            // Makes the weights add up to 1: (1, 1, 0, 0) becomes (0.5, 0.5, 0, 0). A sum of 0
            // falls back on the usual weights instead of a division by zero.
            skin.weights = sum > 0 ? weights[i] / sum : usual.weights;
            // Clamped, as a plain cast would wrap: 70000 would become bone 4464 instead of 65535.
            for (std::size_t j = 0; j < 4; ++j)
                skin.bones[j] = std::uint16_t(std::min<std::uint32_t>(bones[i * 4 + j], 0xFFFF));
            mesh.skin.push_back(skin);
        }
        mesh.skin.resize(mesh.vertices.size(), usual);
    }

    // ---- Surfaces

    void ReadPicture(const tinygltf::Image& image) {
        ModelData::SurfacePicture picture{.name = image.name};
        // Checked before decoding, so the picture that reaches the limit is still read and the
        // next one throws. Pictures in files of their own do not count.
        if (pixels_ >= MostPixels && (image.bufferView >= 0 || !image.image.empty()))
            throw DataError("a model with too many pixels");
        // Pixels come from a view or from the bytes kept by the image loader; otherwise a path is
        // passed on without its ending. In the folder "figures", "My%20Skin.png" becomes
        // "figures/My Skin".
        if (image.bufferView >= 0)
            picture.pixels = DecodePicture(lists_.BytesOf(image.bufferView));
        else if (!image.image.empty())
            picture.pixels = DecodePicture(image.image);
        else
            picture.path = (std::filesystem::path(folder_) / DecodedName(image.uri))
                               .lexically_normal()
                               .replace_extension()
                               .generic_string();
        pixels_ += picture.pixels.pixels.size() / 4;
        data_.pictures.push_back(std::move(picture));
    }

    void ReadSurface(const tinygltf::Material& from) {
        ModelData::Surface surface;
        const tinygltf::PbrMetallicRoughness& look = from.pbrMetallicRoughness;
        surface.name = from.name;
        for (std::size_t i = 0; i < std::min<std::size_t>(look.baseColorFactor.size(), 4); ++i)
            surface.color[int(i)] = float(look.baseColorFactor[i]);
        surface.smoothness = 1 - float(look.roughnessFactor);
        surface.metallic = float(look.metallicFactor);
        surface.blended = from.alphaMode == "BLEND";
        // A cutoff of 0 is what surfaces without a mask have, so a masked one stays just above it.
        if (from.alphaMode == "MASK") surface.cutoff = std::max(float(from.alphaCutoff), 0.001f);
        surface.bothSides = from.doubleSided;
        surface.unlit = from.extensions.contains("KHR_materials_unlit");
        if (look.baseColorTexture.index >= 0) {
            const tinygltf::Texture& texture = ItemOf(file_.textures, look.baseColorTexture.index, "texture");
            // Called for its check alone, before source serves as an index below.
            ItemOf(data_.pictures, texture.source, "picture");
            surface.picture = texture.source;
            // The file keeps these settings with the texture, but here they belong to the picture:
            // if two textures share one, the material read last decides. Without a sampler the
            // picture repeats and is smooth.
            if (texture.sampler >= 0) {
                const tinygltf::Sampler& sampler = ItemOf(file_.samplers, texture.sampler, "sampler");
                auto& picture = data_.pictures[std::size_t(texture.source)];
                picture.repeats = sampler.wrapS != TINYGLTF_TEXTURE_WRAP_CLAMP_TO_EDGE;
                picture.smooth = sampler.magFilter != TINYGLTF_TEXTURE_FILTER_NEAREST;
            }
        }
        data_.surfaces.push_back(std::move(surface));
    }

    // ---- Motions

    void ReadMotion(const tinygltf::Animation& from) {
        ModelData::Motion motion{.name = from.name};
        for (const tinygltf::AnimationChannel& channel : from.channels) {
            if (channel.target_node < 0 || channel.target_path == "weights") continue;
            const int node = ItemOf(numbers_, channel.target_node, "node");
            if (node < 0) continue;
            const tinygltf::AnimationSampler& sampler = ItemOf(from.samplers, channel.sampler, "sampler");
            ClipTrack track{.path = PathOf(node), .steps = sampler.interpolation == "STEP"};
            for (const Vec4& time : lists_.Vectors(sampler.input)) track.times.push_back(time.x);
            track.values = lists_.Vectors(sampler.output);
            if (sampler.interpolation == "CUBICSPLINE") {
                // Each time has its value between two slopes, which straight ways do without.
                std::vector<Vec4> values;
                // The output runs slope, value, slope for each time, so two times have six
                // entries, of which 1 and 4 are kept.
                for (std::size_t i = 1; i < track.values.size(); i += 3) values.push_back(track.values[i]);
                track.values = std::move(values);
            }
            if (channel.target_path == "rotation") {
                track.kind = ClipTrack::Kind::Rotation;
                for (Vec4& value : track.values) value = MirroredTurn(value);
            } else if (channel.target_path == "scale") {
                track.kind = ClipTrack::Kind::Scale;
            } else {
                // What is left is a translation, which keeps the kind a new track starts with.
                // Scales above need no mirroring.
                for (Vec4& value : track.values) value = Vec4(Mirrored(Vec3(value)), 0);
            }
            motion.tracks.push_back(std::move(track));
        }
        data_.motions.push_back(std::move(motion));
    }

    std::string folder_;
    tinygltf::Model file_;
    // Made from file_ before the load fills it, so file_ must stay declared above.
    GltfLists lists_{file_};
    ModelData data_;
    std::size_t pixels_ = 0;
    std::vector<int> numbers_;                                    // from the file's nodes to ours
    std::map<std::pair<int, int>, int> figures_;                  // by mesh and skin
    std::map<std::map<std::string, int>, std::uint32_t> starts_;  // of shared vertices, by their lists
};

}  // namespace

ModelData DecodeModel(const AssetFile& file) { return ModelReader(file).Read(); }

}  // namespace Engine
}  // namespace ZoMobile
