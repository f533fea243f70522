/*
 * Collects nodes, materials, meshes and clips in a tinygltf model and writes them as one binary
 * file. Numeric data goes through AddBytes into buffer 0, and a view and an accessor describe each
 * piece; other entries refer to them by number. Everything with a direction or place is mirrored
 * along x on the way in, so callers stay in the engine's space. Nodes come first: children need
 * their parent's number, meshes need their node, and clips look nodes up by path.
 */
#include "tools/drawing/model.h"

#include <tiny_gltf.h>

#include <algorithm>
#include <glm/common.hpp>
#include <sstream>

#include "base/errors.h"

namespace ZoMobile::Tools {

// glTF looks at the same things in a mirror: its x runs to the left, fronts are counter-clockwise, and v
// grows downwards.
static Vec3 Mirrored(Vec3 v) { return {-v.x, v.y, v.z}; }
// Mirroring along x keeps turns around x and reverses those around y and z: a quarter turn (0,
// 0.707, 0, 0.707) becomes (0, -0.707, 0, 0.707).
static Vec4 MirroredTurn(Vec4 turn) { return {turn.x, -turn.y, -turn.z, turn.w}; }
// Mirrors the input back, applies the matrix and mirrors the result, so it does in glTF's space
// what the original does in the engine's. A shift of 2 along x becomes -2.
static Mat4 Mirrored(const Mat4& matrix) {
    Mat4 mirror(1);
    mirror[0][0] = -1;
    return mirror * matrix * mirror;
}

template <class T>
static std::vector<double> Numbers(const T& vector) {
    std::vector<double> numbers;
    // On glm types length() is the number of components, not the magnitude.
    for (int i = 0; i < vector.length(); ++i) numbers.push_back(vector[i]);
    return numbers;
}

static int AddBytes(tinygltf::Model& file, ByteSpan bytes) {
    auto& data = file.buffers[0].data;
    // glTF wants values to start at a multiple of their component size, and 4 suits the floats and
    // integers used here. After 10 bytes the next piece starts at 12; the padding belongs to no
    // view.
    data.resize((data.size() + 3) / 4 * 4);
    tinygltf::BufferView view;
    view.buffer = 0;
    view.byteOffset = data.size();
    view.byteLength = bytes.size();
    data.insert(data.end(), bytes.begin(), bytes.end());
    file.bufferViews.push_back(view);
    return static_cast<int>(file.bufferViews.size()) - 1;
}

// Copies the values just as they lie in memory, so T must consist of exactly the components that
// type and number announce, without gaps.
template <class T>
static int AddValues(tinygltf::Model& file, const std::vector<T>& values, int type, int number) {
    tinygltf::Accessor accessor;
    accessor.bufferView =
        AddBytes(file, {reinterpret_cast<const std::uint8_t*>(values.data()), values.size() * sizeof(T)});
    accessor.type = type;
    accessor.componentType = number;
    accessor.count = values.size();
    file.accessors.push_back(accessor);
    return static_cast<int>(file.accessors.size()) - 1;
}

template <class T>
static int AddFloats(tinygltf::Model& file, const std::vector<T>& values, int type) {
    return AddValues(file, values, type, TINYGLTF_COMPONENT_TYPE_FLOAT);
}

template <class To, class T, class Change>
static std::vector<To> Changed(const std::vector<T>& values, Change change) {
    std::vector<To> changed(values.size());
    std::transform(values.begin(), values.end(), changed.begin(), change);
    return changed;
}

// AddBytes and AddNode count on buffer 0 and scene 0 being there.
Model::Model() : file_(std::make_unique<tinygltf::Model>()) {
    file_->asset.version = "2.0";
    file_->buffers.emplace_back();
    file_->scenes.emplace_back();
    file_->defaultScene = 0;
}
Model::~Model() = default;

// Nodes and paths_ grow together, so one number fits both; AddClip depends on that. The parent has
// to be added before its children. A node "Hand" under "Body/Arm" gets the path "Body/Arm/Hand".
int Model::AddNode(const Node& node) {
    tinygltf::Node added;
    added.name = node.name;
    added.translation = Numbers(Mirrored(node.position));
    added.rotation =
        Numbers(MirroredTurn({node.rotation.x, node.rotation.y, node.rotation.z, node.rotation.w}));
    // Scale stays as it is, since a mirror does not change sizes along the axes.
    added.scale = Numbers(node.scale);
    const int number = static_cast<int>(file_->nodes.size());
    file_->nodes.push_back(added);
    paths_.push_back(node.parent < 0 ? node.name
                                     : paths_.at(static_cast<std::size_t>(node.parent)) + "/" + node.name);
    (node.parent < 0 ? file_->scenes[0].nodes
                     : file_->nodes.at(static_cast<std::size_t>(node.parent)).children)
        .push_back(number);
    return number;
}

int Model::AddMaterial(const Material& material) {
    tinygltf::Material added;
    added.name = material.name;
    added.doubleSided = material.bothSides;
    if (material.blended) added.alphaMode = "BLEND";
    // Comes after the check for blending, so a material with a cutoff is masked even if it is also
    // blended.
    if (material.alphaCutoff > 0) {
        added.alphaMode = "MASK";
        added.alphaCutoff = material.alphaCutoff;
    }
    added.pbrMetallicRoughness.baseColorFactor = Numbers(material.color);
    added.pbrMetallicRoughness.metallicFactor = material.metallic;
    // glTF has the opposite measure: a smoothness of 0.3 is a roughness of 0.7.
    added.pbrMetallicRoughness.roughnessFactor = 1 - material.smoothness;
    if (material.unlit) {
        const char* unlit = "KHR_materials_unlit";
        added.extensions[unlit] = tinygltf::Value(tinygltf::Value::Object());
        // The list names an extension once for the whole file. Testing for empty is enough, as
        // this is the only one added here.
        if (file_->extensionsUsed.empty()) file_->extensionsUsed.push_back(unlit);
    }
    if (!material.texture.empty() || !material.picture.empty()) {
        tinygltf::Image image;
        image.name = material.name;
        image.uri = material.picture;
        // The bytes of a texture travel inside the file and need their type named; a picture is
        // only referred to by its name.
        if (!material.texture.empty()) {
            image.mimeType = "image/png";
            image.bufferView = AddBytes(*file_, material.texture);
        }
        file_->images.push_back(image);
        tinygltf::Texture texture;
        texture.source = static_cast<int>(file_->images.size()) - 1;
        file_->textures.push_back(texture);
        added.pbrMetallicRoughness.baseColorTexture.index = static_cast<int>(file_->textures.size()) - 1;
    }
    file_->materials.push_back(added);
    return static_cast<int>(file_->materials.size()) - 1;
}

// All parts share one set of attributes and differ in their indices and material. The mesh needs
// at least one vertex, or at(0) throws.
void Model::AddMesh(int node, const MeshData& mesh, const std::vector<int>& materials,
                    const std::vector<int>& bones) {
    std::map<std::string, int> attributes;
    auto mirror = [](Vec3 v) { return Mirrored(v); };
    auto positions = Changed<Vec3>(mesh.vertices, mirror);
    const int place = attributes["POSITION"] = AddFloats(*file_, positions, TINYGLTF_TYPE_VEC3);
    // glTF requires the bounds of positions. They are taken after mirroring, because an x range of
    // 1 to 3 turns into -3 to -1.
    Vec3 low = positions.at(0), high = low;
    for (Vec3 position : positions) {
        low = glm::min(low, position);
        high = glm::max(high, position);
    }
    file_->accessors[static_cast<std::size_t>(place)].minValues = Numbers(low);
    file_->accessors[static_cast<std::size_t>(place)].maxValues = Numbers(high);
    if (!mesh.normals.empty())
        attributes["NORMAL"] = AddFloats(*file_, Changed<Vec3>(mesh.normals, mirror), TINYGLTF_TYPE_VEC3);
    if (!mesh.uvs.empty())
        attributes["TEXCOORD_0"] =
            AddFloats(*file_, Changed<Vec2>(mesh.uvs, [](Vec2 uv) { return Vec2(uv.x, 1 - uv.y); }),
                      TINYGLTF_TYPE_VEC2);
    if (!mesh.tints.empty()) attributes["COLOR_0"] = AddFloats(*file_, mesh.tints, TINYGLTF_TYPE_VEC4);
    if (!mesh.skin.empty()) {
        // These numbers point into the list of bones given to this method, not into the nodes of
        // the model.
        attributes["JOINTS_0"] = AddValues(*file_,
                                           Changed<std::array<std::uint16_t, 4>>(
                                               mesh.skin, [](const SkinWeights& skin) { return skin.bones; }),
                                           TINYGLTF_TYPE_VEC4, TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT);
        attributes["WEIGHTS_0"] =
            AddFloats(*file_, Changed<Vec4>(mesh.skin, [](const SkinWeights& skin) { return skin.weights; }),
                      TINYGLTF_TYPE_VEC4);
    }

    std::vector<SubMesh> parts = mesh.parts;
    // A mesh without parts counts as one part with all its indices, and so needs exactly one
    // material.
    if (parts.empty()) parts.push_back({0, static_cast<std::uint32_t>(mesh.indices.size())});
    if (parts.size() != materials.size())
        throw ArgumentError("a model's mesh needs a material for each part");
    tinygltf::Mesh added;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        auto first = mesh.indices.begin() + parts[i].firstIndex;
        std::vector<std::uint32_t> indices(first, first + parts[i].indexCount);
        for (std::size_t corner = 0; corner + 2 < indices.size(); corner += 3)
            std::swap(indices[corner + 1], indices[corner + 2]);
        tinygltf::Primitive part;
        part.attributes = attributes;
        part.indices = AddValues(*file_, indices, TINYGLTF_TYPE_SCALAR, TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT);
        part.material = materials[i];
        part.mode = TINYGLTF_MODE_TRIANGLES;
        added.primitives.push_back(part);
    }
    tinygltf::Node& owner = file_->nodes.at(static_cast<std::size_t>(node));
    added.name = owner.name;
    // A node holds one mesh; adding another to the same node replaces this number.
    owner.mesh = static_cast<int>(file_->meshes.size());
    file_->meshes.push_back(added);
    if (bones.empty()) return;
    tinygltf::Skin skin;
    skin.joints = bones;
    // Bind poses must be in the order of bones, one for each, since glTF pairs them by position.
    skin.inverseBindMatrices =
        AddFloats(*file_, Changed<Mat4>(mesh.bindPoses, [](const Mat4& pose) { return Mirrored(pose); }),
                  TINYGLTF_TYPE_MAT4);
    owner.skin = static_cast<int>(file_->skins.size());
    file_->skins.push_back(skin);
}

void Model::AddClip(const std::string& name, const std::vector<ClipTrack>& tracks) {
    using Kind = ClipTrack::Kind;
    tinygltf::Animation clip;
    clip.name = name;
    for (const ClipTrack& track : tracks) {
        // Searches whole paths from the root, and the first match wins if siblings share a name.
        auto node = std::find(paths_.begin(), paths_.end(), track.path);
        if (node == paths_.end()) throw ArgumentError("no node of the model is called " + track.path);
        tinygltf::AnimationSampler sampler;
        sampler.interpolation = track.steps ? "STEP" : "LINEAR";
        sampler.input = AddFloats(*file_, track.times, TINYGLTF_TYPE_SCALAR);
        // This reference is good only until the output below adds another accessor, which may move
        // the list; the range is therefore set first. Times must not be empty and must ascend, as
        // the first and last serve as bounds.
        auto& range = file_->accessors.back();
        range.minValues = {track.times.at(0)};
        range.maxValues = {track.times.back()};
        sampler.output =
            track.kind == Kind::Rotation
                ? AddFloats(*file_, Changed<Vec4>(track.values, MirroredTurn), TINYGLTF_TYPE_VEC4)
                : AddFloats(
                      *file_,
                      Changed<Vec3>(
                          track.values,
                          [&](Vec4 v) { return track.kind == Kind::Position ? Mirrored(Vec3(v)) : Vec3(v); }),
                      TINYGLTF_TYPE_VEC3);
        tinygltf::AnimationChannel channel;
        // Taken before the sampler is added, so it is the number that the sampler is about to get.
        channel.sampler = static_cast<int>(clip.samplers.size());
        channel.target_node = static_cast<int>(node - paths_.begin());
        channel.target_path = track.kind == Kind::Position   ? "translation"
                              : track.kind == Kind::Rotation ? "rotation"
                                                             : "scale";
        clip.samplers.push_back(sampler);
        clip.channels.push_back(channel);
    }
    // Reached only when every track has found its node, so a failed call adds no animation.
    file_->animations.push_back(clip);
}

Bytes Model::Glb() const {
    std::ostringstream out;
    tinygltf::TinyGLTF writer;
    writer.SetImageWriter(nullptr, nullptr);  // pictures are in the buffer, or stay beside the model
    // The last two arguments ask for no pretty printing and for the binary form.
    if (!writer.WriteGltfSceneToStream(file_.get(), out, false, true))
        throw DataError("the model cannot be written");
    std::string bytes = out.str();
    return {bytes.begin(), bytes.end()};
}

}  // namespace ZoMobile::Tools
