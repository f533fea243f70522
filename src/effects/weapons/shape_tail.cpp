/*
 * Shows one tail part of a weapon as a flat board facing the camera or as a mesh moved by keys.
 * The shapes are read from JSON into `shapes`, with z turned round for this engine. Configure
 * picks the pictures and the mesh and makes a child object for them; without a first picture that
 * object stays switched off and has no renderer. OnAfterAnimation then picks the picture for the
 * part's age and poses the child, as a board or as a shape depending on whether `shape_` is set.
 */
#include <map>

#include "base/clock.h"
#include "base/log.h"
#include "base/record.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "effects/weapons/weapon_shell.h"
#include "effects/weapons/weapon_tails.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderers/board_renderer.h"

namespace ZoMobile {

/// As the file "shapes" tells it.
struct ZoFarholtTailShapeFx::Shape {
    /// Goes round, without blending.
    struct Track {
        int rate = 0, n = 0;  ///< keys a second, and in all
        Numbers d;

        /// Null for a track without keys.
        const float* At(float age, std::size_t width) const {
            // Width is the count of numbers in a key. Ten keys of three need 30 numbers; with 29
            // the track counts as having none, so that no key is read past the end.
            if (n <= 0 || d.size() / width < std::size_t(n)) return nullptr;
            // A rate of 0 or less counts as one key a second.
            return &d[FrameAt(age, float(std::max(rate, 1)), std::size_t(n)) * width];
        }
        Vec3 Vector(float age, Vec3 fallback) const {
            const float* key = At(age, 3);
            return key ? Vec3(key[0], key[1], key[2]) : fallback;
        }
        Quat Rotation(float age) const {
            const float* key = At(age, 4);
            // The file gives x, y, z, w, while Quat takes w first. Turning z round reverses the
            // turns about x and y and leaves the one about z.
            return key ? glm::normalize(Quat(key[3], -key[0], -key[1], key[2])) : NoTurn;
        }
        template <class Visitor>
        void Fields(Visitor& field) {
            field("rate", rate);
            field("n", n);
            field("d", d);
        }
    };
    struct Keys {
        Track pos, rot, scale;
        template <class Visitor>
        void Fields(Visitor& field) {
            field("pos", pos);
            field("rot", rot);
            field("scale", scale);
        }
    };
    struct ShapeMesh {
        Numbers v;  ///< x, y, z, u, v of each vertex
        std::vector<int> i;
        template <class Visitor>
        void Fields(Visitor& field) {
            field("v", v);
            field("i", i);
        }
    };
    struct ShapePart {
        ShapeMesh mesh;
        std::vector<std::string> tex;
        template <class Visitor>
        void Fields(Visitor& field) {
            field("mesh", mesh);
            field("tex", tex);
        }
    };

    std::string key;
    Numbers pos, scale;
    Keys keys;
    std::vector<ShapePart> parts;  ///< only the first one shows
    // Not among the fields: ReadShapes fills it in, and it stays null when the first part makes no
    // usable mesh.
    Ref<Mesh> mesh;                ///< made of that

    template <class Visitor>
    void Fields(Visitor& field) {
        field("key", key);
        field("pos", pos);
        field("scale", scale);
        field("keys", keys);
        field("parts", parts);
    }
};

namespace {

using Shape = ZoFarholtTailShapeFx::Shape;
using Shapes = std::map<std::string, std::shared_ptr<const Shape>>;

Ref<Mesh> MakeShape(const Shape::ShapeMesh& from) {
    // Three vertices of five numbers are the least for a triangle. 17 numbers are refused as well,
    // since they leave a vertex unfinished.
    if (from.v.size() < 15 || from.v.size() % 5) return nullptr;
    MeshData data;
    for (std::size_t at = 0; at < from.v.size(); at += 5) {
        data.vertices.emplace_back(from.v[at], from.v[at + 1], -from.v[at + 2]);
        // The file counts v from the other edge of the picture.
        data.uvs.emplace_back(from.v[at + 3], 1 - from.v[at + 4]);
    }
    for (std::size_t at = 0; at + 2 < from.i.size(); at += 3)
        for (std::size_t corner : {at, at + 2, at + 1}) data.indices.push_back(std::uint32_t(from.i[corner]));
    data.ComputeNormals();
    return Mesh::Make(std::move(data));
}

Shapes ReadShapes() {
    std::vector<Shape> list;
    if (auto file =
            ZoContentResources::Load<DataAsset>(std::string(ZoFarholtItemFxSource::Root) + "shapes")) {
        const JsonValue json = ParseJson(file->Text());
        JsonFieldReader{json}("shapes", list);
    }
    Shapes shapes;
    for (Shape& shape : list) {
        if (shape.key.empty()) continue;
        // Caught for each shape, so that a bad one does not cost the others. It is still listed,
        // without a mesh, and Configure passes over it.
        try {
            if (!shape.parts.empty()) shape.mesh = MakeShape(shape.parts[0].mesh);
        } catch (const DataError& error) {
            Log::Warn("ZOMOBILE_ITEM_FX_SOURCE_INVALID: {} {}", shape.key, error.what());
        }
        // Of two shapes with one key the later one counts.
        shapes[shape.key] = std::make_shared<Shape>(shape);
    }
    return shapes;
}
LazyTable<Shapes> shapes{ReadShapes};

}  // namespace

void ZoFarholtTailShapeFx::Configure(const ZoFarholtItemFxSource::Part& part, const Bounds& bounds,
                                     int bundle) {
    part_ = part;
    bounds_ = bounds;
    born_ = Clock::Time();
    // A board leaves `shape_` empty, which later selects PoseBoard and here gives the renderer no
    // mesh.
    if (part.type == part.Board) {
        frames_ = ZoFarholtItemFxSource::Frames(part);
    } else if (auto found = shapes->find(part.shape); found != shapes->end() && found->second->mesh) {
        shape_ = found->second;
        for (const std::string& name : shape_->parts[0].tex)
            frames_.push_back(LoadFxPicture(fmt::format("{}Textures/{}", ZoFarholtItemFxSource::Root, name)));
        RepeatFor(*shape_->mesh, frames_);
    }
    SceneObject& visual = SceneObject::Make("TailShape_" + std::to_string(bundle), &Owner());
    // A later picture may be missing, but the first one is what the renderer starts with. Without
    // a renderer OnAfterAnimation has nothing to do.
    if (frames_.empty() || !frames_[0]) return visual.SetActive(false);
    visual.SetLocalScale(Vec3(0));  // until it is posed
    renderer_ = &BoardRenderer::Make(visual, FxMaterial(part.Look()), shape_ ? shape_->mesh : nullptr);
    renderer_->picture = frames_[0];
}

void ZoFarholtTailShapeFx::OnAfterAnimation() {
    if (!renderer_) return;
    SceneObject& visual = renderer_->Owner();
    const float age = Clock::Time() - born_;
    // `life` merely has to be above 0; the end comes when the pictures run out. 16 of them at 8 a
    // second last two seconds.
    if (!part_.texLoop && part_.life > 0 && age * part_.texFps >= float(frames_.size()))
        return visual.SetActive(false);
    // Comes after the end check, so a part that nobody sees still ends on time. Age comes from the
    // clock, so nothing has to be caught up afterwards.
    if (Unseen(*renderer_)) return;
    Owner().SetLocalPosition(PointWithin(bounds_) + SourceVector(part_.pos));
    // A picture that is missing leaves the previous one showing.
    if (const auto& frame = frames_[FrameAt(age, part_.texFps, frames_.size())]) renderer_->picture = frame;
    shape_ ? PoseShape(visual, age) : PoseBoard(visual, age);
}

void ZoFarholtTailShapeFx::PoseBoard(SceneObject& visual, float age) const {
    // Turned to the camera first and then about the line of sight, in radians a second. Without a
    // camera the last rotation stays.
    if (const Camera* camera = EffectCamera())
        visual.SetRotation(camera->Owner().Rotation() *
                           glm::angleAxis(part_.rotVel.empty() ? 0 : -age * part_.rotVel[0], ForwardAxis));
    const Vec2 size =
        Vec2(part_.sx, part_.sy) + Travelled(Vec2(part_.svx, part_.svy), Vec2(part_.sax, part_.say), age);
    // A board that shrinks stops at nothing; a negative size would turn it over and let it grow
    // again.
    visual.SetLocalScale(Vec3(glm::max(size, Vec2(0)), 1));
}

void ZoFarholtTailShapeFx::PoseShape(SceneObject& visual, float age) const {
    const Vec3 one(1);
    // The scales multiply, and one that is not given counts as 1, which leaves the others as they
    // are.
    visual.SetLocalScale(SourceVector(shape_->scale, one) * SourceVector(part_.unitScale, one) *
                         shape_->keys.scale.Vector(age, one));
    visual.SetLocalPosition(SourceVector(shape_->pos) + shape_->keys.pos.Vector(age, Vec3(0)));
    // The turn of the keys acts first, and the steady turn is laid over it.
    visual.SetLocalRotation(TurnEuler(VectorOf(part_.rotVel) * age) * shape_->keys.rot.Rotation(age));
}

}  // namespace ZoMobile
