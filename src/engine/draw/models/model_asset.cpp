/*
 * Makes the engine's objects from a decoded model: textures, materials, meshes, clips and a
 * template of its figure. The constructor makes them in that order, because materials need the
 * textures and Build hands out the finished materials, meshes and clips. Nodes, surfaces and
 * pictures refer to one another by their places in lists, so these lists keep their order
 * throughout. RegisterReaders lets the asset store load a file as the whole model or as one part
 * of it, and makes collision triangles without the rest.
 */
#include "engine/draw/models/model_asset.h"

#include <memory>

#include "engine/draw/models/clip_player.h"
#include "engine/draw/models/model_data.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/physics/collision_mesh.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

std::vector<Ref<Texture>> MakePictures(ModelData& data) {
    std::vector<Ref<Texture>> pictures;
    for (ModelData::SurfacePicture& from : data.pictures) {
        // A picture without a path is made from its own pixels, which are moved out of `data`; the
        // others come from the asset store.
        Ref<Texture> picture = from.path.empty() ? Texture::Make(from.pixels.width, from.pixels.height,
                                                                 std::move(from.pixels.pixels))
                                                 : AssetStore::Load<Texture>(from.path);
        if (picture) {
            if (from.path.empty()) picture->name = from.name;
            picture->wrap = from.repeats ? TextureWrap::Repeat : TextureWrap::Clamp;
            picture->filter = from.smooth ? TextureFilter::Linear : TextureFilter::Point;
            picture->mipmaps = true;
        }
        // A picture that could not be loaded keeps its empty place, or the surfaces' numbers would
        // point to the wrong ones.
        pictures.push_back(std::move(picture));
    }
    return pictures;
}

Ref<Material> MakeMaterial(const ModelData::Surface& from, const std::vector<Ref<Texture>>& pictures) {
    auto material = Material::Make(from.unlit ? "Unlit" : "Lit");
    material->name = from.name;
    material->Set("_BaseColor", Vec4(from.color));
    // A negative number means no picture; any other must be a place in `pictures`.
    if (from.picture >= 0) material->Set("_BaseMap", pictures[std::size_t(from.picture)]);
    if (from.bothSides) material->Set("_Cull", float(Cull::None));
    if (!from.unlit) {
        material->Set("_Smoothness", from.smoothness);
        material->Set("_Metallic", from.metallic);
    }
    // A cutoff of 0 means no cut-out, and then the keyword and the draw order stay as they were.
    if (from.cutoff > 0) {
        material->Set("_AlphaClip", 1.0f);
        material->Set("_Cutoff", from.cutoff);
        material->SetKeyword("_ALPHATEST_ON", true);
        material->SetOrder(CutOutOrder);
    }
    if (from.blended) material->MakeTransparent();
    return material;
}

/// All triangles of a model where they stand in it, to be walked on and hit.
std::shared_ptr<const CollisionMesh::Triangles> SolidOf(const ModelData& data) {
    std::vector<Vec3> vertices;
    std::vector<std::uint32_t> indices;
    std::vector<Mat4> places;
    for (const ModelData::Node& node : data.nodes) {
        Mat4 place = Placement(node.position, node.rotation, node.scale);
        // A parent must come before its children in the list, as its place is looked up here. With
        // a parent at 10 along x and a child at 2, a vertex at 1 ends at 13. Nodes without a mesh
        // are entered too, so that the numbers agree.
        places.push_back(node.parent < 0 ? place : places[std::size_t(node.parent)] * place);
        if (node.mesh < 0) continue;
        const MeshData& mesh = data.figures[std::size_t(node.mesh)].mesh;
        // Indices count from the start of their own mesh; after 24 vertices of earlier meshes,
        // index 0 becomes 24. A mesh used by two nodes is added twice, once at each place.
        auto first = static_cast<std::uint32_t>(vertices.size());
        for (Vec3 vertex : mesh.vertices) vertices.push_back(TransformPoint(places.back(), vertex));
        for (std::uint32_t index : mesh.indices) indices.push_back(first + index);
    }
    return CollisionMesh::Prepare(std::move(vertices), std::move(indices));
}

}  // namespace

ModelAsset::ModelAsset(std::string name, ModelData&& data) {
    const std::vector<Ref<Texture>> pictures = MakePictures(data);
    for (const ModelData::Surface& surface : data.surfaces)
        materials.push_back(MakeMaterial(surface, pictures));
    for (ModelData::Figure& from : data.figures) {
        // The mesh data are moved out here, so Build takes the finished meshes and reads only the
        // surfaces from the figures.
        meshes.push_back(Mesh::Make(std::move(from.mesh)));
        meshes.back()->name = from.name;
    }
    for (ModelData::Motion& motion : data.motions)
        clips.push_back(MakeAsset<AnimationClip>(motion.name, std::move(motion.tracks)));
    // Comes last, since Build reads the members filled above.
    figure = ObjectTemplate::Build(std::move(name), [&](SceneObject& root) { Build(root, data); });
}

void ModelAsset::Build(SceneObject& root, const ModelData& data) const {
    std::vector<SceneObject*> objects;
    for (const ModelData::Node& node : data.nodes) {
        // Nodes without a parent hang below the root. As in SolidOf, parents must come first.
        SceneObject& object =
            SceneObject::Make(node.name, node.parent < 0 ? &root : objects[std::size_t(node.parent)]);
        object.SetLocalPosition(node.position);
        object.SetLocalRotation(node.rotation);
        object.SetLocalScale(node.scale);
        objects.push_back(&object);
    }
    if (!clips.empty()) root.Add<ModelClips>().clips = clips;
    // One material for all models, worn where a surface number is negative or beyond the list.
    static const Ref<Material> plain = Material::Make("Lit");
    // A second pass, because a node's bones may stand later in the list than the node itself; by
    // now every object exists.
    for (std::size_t i = 0; i < data.nodes.size(); ++i) {
        const ModelData::Node& node = data.nodes[i];
        if (node.mesh < 0) continue;
        std::vector<Ref<Material>> worn;
        for (int surface : data.figures[std::size_t(node.mesh)].surfaces)
            worn.push_back(surface >= 0 && std::size_t(surface) < materials.size()
                               ? materials[std::size_t(surface)]
                               : plain);
        const Ref<Mesh>& mesh = meshes[std::size_t(node.mesh)];
        if (node.bones.empty()) {
            auto& renderer = objects[i]->Add<MeshRenderer>();
            renderer.mesh = mesh;
            renderer.SetMaterials(std::move(worn));
            continue;
        }
        auto& renderer = objects[i]->Add<SkinnedRenderer>();
        renderer.mesh = mesh;
        renderer.SetMaterials(std::move(worn));
        std::vector<Ref<SceneObject>> bones;
        // A missing bone keeps its place as null, so that the others still match their bind poses.
        // SkinnedRenderer then uses its own object for it.
        for (int bone : node.bones) bones.emplace_back(bone < 0 ? nullptr : objects[std::size_t(bone)]);
        renderer.SetBones(std::move(bones));
    }
}

Ref<AnimationClip> ModelAsset::Clip(std::string_view name) const {
    // Of several clips with the same name the first is found.
    for (const Ref<AnimationClip>& clip : clips)
        if (clip->Name() == name) return clip;
    return nullptr;
}

void ModelAsset::RegisterReaders() {
    // Works in two steps: the outer function decodes the file and names the textures it needs, and
    // the one it returns makes the model and picks a part. Each type registered this way decodes
    // the file for itself.
    auto read = []<class T>(Ref<T> (*part)(const ModelAsset&)) {
        AssetStore::Register<T>({".glb", ".gltf"}, [part](const AssetFile& file) {
            // Held by a shared pointer, so that copies of the returned function share one set of
            // data. The call moves the data out, so it can make the model only once.
            auto data = std::make_shared<ModelData>(DecodeModel(file));
            for (const ModelData::SurfacePicture& picture : data->pictures)
                if (!picture.path.empty()) file.Needs<Texture>(picture.path);
            // The model is named by its path without the ending: "a/b.glb" becomes "a/b".
            return [part, data, path = file.path.substr(0, file.path.rfind('.'))] {
                return part(*MakeAsset<ModelAsset>(path, std::move(*data)));
            };
        });
    };
    // The plus turns the lambda into a plain function pointer, from which `read` can tell the
    // asset type. The cast is allowed because the model itself was not made const.
    read(+[](const ModelAsset& model) { return Ref<ModelAsset>(const_cast<ModelAsset*>(&model)); });
    read(+[](const ModelAsset& model) { return model.figure; });
    // A file without clips gives null here, and one without meshes does so below.
    read(+[](const ModelAsset& model) { return model.clips.empty() ? nullptr : model.clips.front(); });
    read(+[](const ModelAsset& model) { return model.meshes.empty() ? nullptr : model.meshes.front(); });
    // The triangles are gathered in the first step already, and the returned function only wraps
    // them. No textures, materials or meshes are made for this.
    AssetStore::Register<CollisionMesh>({".glb", ".gltf"}, [](const AssetFile& file) {
        return [solid = SolidOf(DecodeModel(file))] { return MakeAsset<CollisionMesh>(solid); };
    });
}

}  // namespace Engine
}  // namespace ZoMobile
