/*
 * Turns the bytes of a ZOWG file into nodes, meshes, materials and channels, and keeps the result
 * for all who wear it. Load looks in the shared cache first, then has WingReader parse the asset
 * and adds the motion source. The reader goes through the bytes once from front to back, so the
 * order of its reads is the format: header, nodes, images, materials, pieces, channels. Pieces and
 * channels name nodes and materials by index, so those must be there before them.
 */
#include "character/worn/wings/wing_file.h"

#include <algorithm>
#include <map>

#include "base/log.h"
#include "catalogs/lazy_table.h"
#include "character/rig/motion_source.h"
#include "content/content_resources.h"
#include "engine/draw/pictures.h"

namespace ZoMobile {

namespace {

// A root has depth 0, so a chain of 257 nodes passes and one more throws.
constexpr int DeepestNode = 256;
// The least that a record takes, in bytes.
constexpr std::size_t NodeSize = 46, ImageSize = 4, MaterialSize = 26, PieceSize = 20, VertexSize = 32,
                      BoneSize = 68, ChannelSize = 10, KeySize = 16;

const Shader& WingShader() {
    static const Shader& shader = Shader::Register({.name = "ZoMobile/ZoWing",
                                                    .paths = {"ZoWings/ZoWing"},
                                                    .properties = {{"_BaseMap", Ref<Texture>()},
                                                                   {"_BaseColor", Vec4(1)},
                                                                   {"_Cutoff", 0.4f},
                                                                   {"_SrcBlend", float(Blend::One)},
                                                                   {"_DstBlend", float(Blend::Zero)},
                                                                   {"_Cull", float(Cull::None)}},
                                                    .code = R"(
vec4 Surface() {
    vec4 color = texture(_BaseMap, Uv) * _BaseColor;
    if (color.a < _Cutoff) discard;
    // They are thin: light comes through from behind.
    return Fogged(vec4(color.rgb * 0.4 + Lit(color.rgb, Facing(), 0.0, 0.0) * 0.6, 1));
}
)",
                                                    .order = CutOutOrder,
                                                    .cull = Cull::None});
    return shader;
}

// Serves for one Read, which moves the wing out at its end. It holds the file name by reference,
// so the name must outlive it.
class WingReader {
public:
    WingReader(const std::string& file, ByteSpan bytes) : file_(file), in_(bytes) {}

    WingFile Read() {
        if (in_.Remaining() < 4 || AsText(in_.Take(4)) != "ZOWG") throw DataError("bad magic");
        const std::uint32_t version = in_.U32();
        if (version != 1 && version != 2) throw DataError("unsupported ZOWG version");
        // Both versions have the same layout; the number only sets this flag.
        wing_.nativeSpace = version == 2;
        ReadNodes();
        ReadMaterials();
        for (std::size_t left = Count(PieceSize); left > 0; --left) ReadPiece();
        for (std::size_t left = Count(ChannelSize); left > 0; --left) ReadChannel();
        return std::move(wing_);
    }

private:
    // The record size is the sum of the fixed fields and must change with them. A node takes at
    // least 46 bytes: 2 for the length of its name, 4 for the parent, 12 for the position, 16 for
    // the rotation and 12 for the scale. A negative count is refused before the cast, which would
    // make it huge.
    std::size_t Count(std::size_t recordSize) {
        const std::int32_t count = in_.I32();
        if (count < 0) throw DataError("a negative count");
        return in_.Count(std::uint64_t(count), recordSize);
    }
    // Each node index of a piece, bone or channel comes through here, so users of the finished
    // file can index nodes with it.
    int NodeIndex() {
        const std::int32_t node = in_.I32();
        if (node < 0 || node >= std::ssize(wing_.nodes))
            throw DataError(fmt::format("there is no node {}", node));
        return node;
    }
    // The braces matter: they fix the order of the reads from left to right, which the arguments
    // of a call in parentheses do not have.
    Vec3 Vector3() { return Vec3{in_.F32(), in_.F32(), in_.F32()}; }
    Vec4 Vector4() { return Vec4{in_.F32(), in_.F32(), in_.F32(), in_.F32()}; }

    void ReadNodes() {
        std::vector<int> depths;
        for (std::size_t left = Count(NodeSize); left > 0; --left) {
            WingFile::Node node{std::string(AsText(in_.Take(in_.U16()))), in_.I32()};
            // Depths holds one value for each node read so far, so node 3 may only name 0, 1 or 2
            // as its parent. That rules out circles and lets nodes be built from front to back.
            if (node.parent >= std::ssize(depths)) throw DataError("a node comes before its parent");
            if (depths.emplace_back(node.parent < 0 ? 0 : depths[node.parent] + 1) > DeepestNode)
                throw DataError("nodes are nested too deeply");
            node.place.position = Vector3();
            const Vec4 turn = Vector4();
            // The file has x, y, z, w, while the constructor takes w first.
            node.place.rotation = glm::normalize(Quat(turn.w, turn.x, turn.y, turn.z));
            node.place.scale = Vector3();
            wing_.nodes.push_back(std::move(node));
        }
    }

    Ref<Texture> Decode(ByteSpan image, int number) const {
        try {
            const Ref<Texture> picture = ReadPicture(image);
            picture->name = fmt::format("{}_{}", file_, number);
            picture->mipmaps = true;
            picture->wrap = TextureWrap::Repeat;
            // The function owns a copy of the encoded bytes, as the span points into data that may
            // be gone when the pixels are wanted again.
            picture->ReleasePixels(
                [file = Bytes(image.begin(), image.end())] { return DecodePicture(file).pixels; });
            return picture;
        } catch (const DataError&) {
            return nullptr;  // the material shows its plain colour
        }
    }

    void ReadMaterials() {
        std::vector<ByteSpan> images(Count(ImageSize));
        // Images are only marked here and decoded when a material names them.
        for (ByteSpan& image : images) image = in_.Take(Count(1));
        std::map<int, Ref<Texture>> pictures;
        for (std::size_t left = Count(MaterialSize); left > 0; --left) {
            const std::int32_t image = in_.I32();
            in_.Skip(6);  // alpha mode, cut-off and sides: all wings are cut out, and seen from both sides
            // Materials that share an image share its texture. A failed decode is kept as null, so
            // it is not tried again for the next material.
            if (image >= 0 && image < std::ssize(images) && !pictures.contains(image))
                pictures[image] = Decode(images[image], image);
            auto material = MakeAsset<Material>(WingShader());
            material->name = fmt::format("{}_{}", file_, materials_.size());
            if (pictures.contains(image)) material->Set("_MainTex", pictures[image]);
            material->Set("_Color", Vector4());
            materials_.push_back(std::move(material));
        }
    }

    // A wrong index gives the first material, so the piece can still be drawn; without any
    // materials it gives null.
    Ref<Material> MaterialAt(int index, const std::string& node) const {
        if (index >= 0 && index < std::ssize(materials_)) return materials_[index];
        Log::Warn("ZOMOBILE_WING: {} parca={} materyal yok (index={}/{}){}", file_, node, index,
                  materials_.size(), materials_.empty() ? "" : ", ilk materyal kullanildi");
        return materials_.empty() ? nullptr : materials_.front();
    }

    SkinWeights ReadWeights(std::size_t bones) {
        // The four bones come first in the file, then the four weights, hence two loops. The bones
        // are places in the piece's own list, not nodes.
        std::array<std::pair<float, std::uint16_t>, 4> pairs;
        for (auto& pair : pairs)
            if ((pair.second = in_.U16()) >= bones)
                throw DataError("a vertex hangs on a bone that is not there");
        // A NaN has no order, and the sort below needs one.
        for (auto& pair : pairs)
            if (!std::isfinite(pair.first = in_.F32())) throw DataError("a weight is no number");
        // The heaviest comes first and takes its bone along: weights 0.2, 0.7, 0, 0.1 become 0.7,
        // 0.2, 0.1, 0.
        std::ranges::sort(pairs, std::greater());
        SkinWeights skin;
        for (int i = 0; i < 4; ++i) std::tie(skin.weights[i], skin.bones[i]) = pairs[i];
        return skin;
    }

    void ReadPiece() {
        WingFile::Piece piece{.node = NodeIndex()};
        // The reference holds because no nodes are added after ReadNodes.
        const std::string& node = wing_.nodes[piece.node].name;
        const std::int32_t material = in_.I32();
        // Both counts stand before the first vertex.
        const std::size_t vertices = Count(VertexSize), indices = Count(4);
        MeshData data;
        for (std::size_t i = 0; i < vertices; ++i) {
            data.vertices.push_back(Vector3());
            data.normals.push_back(Vector3());
            data.uvs.push_back(Vec2{in_.F32(), in_.F32()});
        }
        for (std::size_t i = 0; i < indices; ++i) data.indices.push_back(in_.U32());
        piece.material = MaterialAt(material, node);
        for (std::size_t left = Count(BoneSize); left > 0; --left) {
            piece.bones.push_back(NodeIndex());
            data.bindPoses.push_back(Mat4{Vector4(), Vector4(), Vector4(), Vector4()});
        }
        // Weights come after the bones that they point to. A rigid piece has none in the file, so
        // reading them would eat into the next record.
        if (!piece.bones.empty())
            for (std::size_t i = 0; i < vertices; ++i) data.skin.push_back(ReadWeights(piece.bones.size()));
        piece.mesh = Mesh::Make(std::move(data));
        piece.mesh->name = file_ + "_" + node;
        wing_.pieces.push_back(std::move(piece));
    }

    void ReadChannel() {
        using Channel = WingFile::Channel;
        // A path byte above 2 is taken as Scale. The fields are filled in the order of the file:
        // node, path, step.
        Channel channel{.node = NodeIndex(),
                        .path = std::min(Channel::Path(in_.U8()), Channel::Scale),
                        .step = in_.U8() == 1};
        // All times come before all values. A key takes at least 16 bytes, 4 for the time and 12
        // for three numbers; a rotation has four.
        channel.times.resize(Count(KeySize));
        for (float& time : channel.times) time = in_.F32();
        for (std::size_t key = 0; key < channel.times.size(); ++key)
            channel.values.push_back(channel.path == Channel::Rotation ? Vector4() : Vec4(Vector3(), 0));
        // Dropped only here, once its bytes are read, so that the next channel starts at the right
        // place.
        if (channel.times.empty()) return;
        // The last key of the longest channel counts: ends at 1.5 and 2 give 2.
        wing_.duration = std::max(wing_.duration, channel.times.back());
        wing_.channels.push_back(std::move(channel));
    }

    const std::string& file_;
    ByteReader in_;
    WingFile wing_;
    std::vector<Ref<Material>> materials_;
};

LazyTable<std::map<std::string, std::shared_ptr<const WingFile>>> sharedCache;

}  // namespace

WingFile WingFile::Parse(const std::string& file, ByteSpan bytes) { return WingReader(file, bytes).Read(); }

std::shared_ptr<const WingFile> WingFile::Load(const std::string& file) {
    // Only wings that loaded are kept. A missing or broken file is looked for anew at each call,
    // so callers should remember a failure, as ZoWingAppearance does.
    if (const auto known = sharedCache->find(file); known != sharedCache->end()) return known->second;
    const auto asset = ZoContentResources::Load<DataAsset>(PathOf(file));
    if (!asset) {
        Log::Warn("ZOMOBILE_WING: missing Resources/ZoWings/{}", file);
        return nullptr;
    }
    try {
        auto wing = std::make_shared<WingFile>(Parse(file, asset->Data()));
        // Set before the wing is shared, since others get it as const.
        wing->motion = ZoCleanMotionSource::TryLoadWing(file);
        return (*sharedCache)[file] = wing;
    } catch (const std::runtime_error& error) {
        Log::Warn("ZOMOBILE_WING: failed to build {}: {}", file, error.what());
        return nullptr;
    }
}

}  // namespace ZoMobile
